/*
 * Draws and measures wide texts by cutting them into runs that share a font, and converts texts to
 * and from the forms that X and other programs take. run_finder chooses the font and the form of a
 * run, for drawing and measuring alike, so that widths agree with what is on the screen. The form
 * then decides between the Xlib calls for one byte and those for two. Latin bytes are the common
 * ground of the conversions where the language isn't Unicode.
 */
#include "graphics/backends/x11/server/texts.h"

#include "base/japanese_codes.h"
#include "base/language.h"
#include "base/text_conversions.h"
#include "files/messages/colour_escapes.h"
#include "graphics/backends/x11/server/server.h"

#include <algorithm>
#include <initializer_list>
#include <optional>

namespace {

int code_set_of(wchar_t character) {
    switch (character & codec_code_set_bits) {
    case codec_code_set_1:
        return 1;
    case codec_code_set_2:
        return 2;
    case codec_code_set_3:
        return 3;
    default:
        return 0;
    }
}

// The font of a character, and the form in which that font takes it.
struct letter_source {
    XFontStruct *font;
    enum { latin, unicode, jis } form;

    // A run ends when either the font or the form changes.
    bool operator==(const letter_source &) const = default;
};

// As many characters as have the same font.
struct text_run {
    letter_source source;
    std::wstring_view text;
    int length() const { return static_cast<int>(text.size()); }
};

// Takes a text apart. Most texts are ASCII: what the language is like is only asked when there is another letter.
class run_finder {
public:
    // The row is only pointed to, so it must outlive the finder.
    explicit run_finder(font_row row) : fonts(row) {}

    // The text must not be empty. The run has at least its first character, which lets the loops
    // of the callers advance, and its text is a view into the one given.
    text_run next(std::wstring_view text) {
        const letter_source source = source_of(text.front());
        const auto end = std::find_if(text.begin() + 1, text.end(),
                                      [&](wchar_t character) { return source_of(character) != source; });
        return {source, text.substr(0, end - text.begin())};
    }

private:
    letter_source source_of(wchar_t character) {
        if (character < 0x80) return {fonts[0], letter_source::latin};
        if (!is_unicode) is_unicode = language_is_unicode();
        // A stray byte is no Unicode character, so it skips the Unicode fonts, and latin_byte
        // later gets the byte back out of it.
        const bool is_stray_byte = (character & ~0xFF) == codec_stray_byte;
        // Null means that the plain font has the character itself, and the choice goes on by code
        // set.
        if (*is_unicode && !is_stray_byte)
            if (XFontStruct *const font = x_unicode_font(fonts[0], character)) return {font, letter_source::unicode};
        XFontStruct *const font = fonts[code_set_of(character)];
        // A code set that shares the font of code set 0 has to be sent in that font's form, one
        // byte for each character.
        return {font, font == fonts[0] ? letter_source::latin : letter_source::jis};
    }

    font_row fonts;
    std::optional<bool> is_unicode;
};

std::vector<XChar2b> unicode_bytes(std::wstring_view text) {
    std::vector<XChar2b> bytes;
    bytes.reserve(text.size());
    for (const wchar_t character : text) {
        // The code has to fit into two bytes: 0x20AC becomes 0x20 and 0xAC.
        const wchar_t code = character <= 0xFFFF ? character : L'\0'; // fonts have a box there
        bytes.push_back({static_cast<unsigned char>(code >> 8), static_cast<unsigned char>(code)});
    }
    return bytes;
}
std::vector<XChar2b> two_bytes(const text_run &run) {
    return run.source.form == letter_source::unicode ? unicode_bytes(run.text) : wctoxch2b(run.text);
}

void draw_run(Display *display, Drawable drawable, GC gc, int x, int y, const text_run &run) {
    // The context keeps the font of the last run after the text is drawn.
    XSetFont(display, gc, run.source.font->fid);
    if (run.source.form == letter_source::latin)
        XDrawString(display, drawable, gc, x, y, x_latin_text(run.text).data(), run.length());
    else
        XDrawString16(display, drawable, gc, x, y, two_bytes(run).data(), run.length());
}

int height_of(const XFontStruct &font) {
    return font.ascent + font.descent;
}
int width_of(const text_run &run) {
    return run.source.form == letter_source::latin
               ? XTextWidth(run.source.font, x_latin_text(run.text).data(), run.length())
               : XTextWidth16(run.source.font, two_bytes(run).data(), run.length());
}

bool is_one_of(int server, std::initializer_list<int> servers) {
    return std::find(servers.begin(), servers.end(), server) != servers.end();
}

char latin_byte(wchar_t character) {
    const wchar_t code = character & ~codec_code_set_bits;
    // Code set 1 lies in the upper half of the bytes: its 0x41 becomes 0xC1. A code that has these
    // bits and needs more than seven others has no byte.
    if (code != character) return code < 0x80 ? static_cast<char>(code | 0x80) : '?';
    const bool has_a_byte = code < 0x100 || (code & ~0xFF) == codec_stray_byte;
    return has_a_byte ? static_cast<char>(code) : '?';
}

} // namespace

void x_draw_string(Display *display, Drawable drawable, GC gc, font_row fonts, int x, int y, const wchar_t *text) {
    run_finder runs(fonts);
    std::wstring_view rest = text;
    while (!rest.empty()) {
        if (rest.front() == color_escape) {
            // A text may end inside an escape, and then less than its full length is left to
            // remove.
            rest.remove_prefix(std::min<std::size_t>(color_escape_length, rest.size()));
            continue;
        }
        // The run finder sees the text only up to the next escape. Without one, find gives npos
        // and substr takes the whole rest.
        const text_run run = runs.next(rest.substr(0, rest.find(color_escape)));
        draw_run(display, drawable, gc, x, y, run);
        rest.remove_prefix(run.text.size());
        // The width only places what follows, so the last run needn't be measured.
        if (!rest.empty()) x += width_of(run);
    }
}

void x_get_text_outline(font_row fonts, const wchar_t *text, int *width, int *height) {
    *width = *height = 0;
    // Widths add up, while the height is that of the tallest run. An empty text leaves both at 0.
    run_finder runs(fonts);
    for (std::wstring_view rest = text; !rest.empty();) {
        const text_run run = runs.next(rest);
        *width += width_of(run);
        *height = std::max(*height, height_of(*run.source.font));
        // A Unicode font may be lower than the plain one.
        if (run.source.form == letter_source::unicode) *height = std::max(*height, height_of(*fonts[0])); // as all rows
        rest.remove_prefix(run.text.size());
    }
}

static int measure(font_row fonts, const wchar_t *text, double *width, double *height) {
    int whole_width, whole_height;
    x_get_text_outline(fonts, text, &whole_width, &whole_height);
    *width = whole_width;
    *height = whole_height;
    return 0;
}
int x11_get_text_outline(graph_window *, const wchar_t *text, double *width, double *height) {
    return measure(x_get_all_cs_fonts(text_font), text, width, height);
}

int x11_get_text_outline_for_font(graph_window *, int id, const wchar_t *text, double *width, double *height) {
    *width = *height = 0;
    if (!*text) return 0;
    if (XFontStruct *const known = x_loaded_font(id)) {
        // With one font in all four places, source_of takes it as Latin for each code set, and
        // Unicode fonts are still found beside it.
        XFontStruct *const fonts[code_set_count] = {known, known, known, known};
        return measure(fonts, text, width, height);
    }
    // This font was loaded elsewhere, so its sizes come from the server. When the server doesn't
    // know the id, both outputs stay 0.
    XFontStruct *const font = XQueryFont(x_get_curr_display(), id);
    if (!font) return 0;
    const std::string latin = x_latin_text(text);
    *width = XTextWidth(font, latin.data(), static_cast<int>(latin.size()));
    *height = height_of(*font);
    // This frees the description only. XFreeFont would also unload the font, which belongs to
    // someone else.
    XFreeFontInfo(nullptr, font, 1);
    return 0;
}

std::string x_latin_text(std::wstring_view text) {
    // One byte for each character: draw_run and width_of pass the length of the wide text along
    // with these bytes.
    std::string latin(text.size(), '\0');
    std::transform(text.begin(), text.end(), latin.begin(), latin_byte);
    return latin;
}

std::wstring x_wide_text(std::string_view latin) {
    const bool is_russian = get_language() == language_russian;
    std::wstring text(latin.size(), L'\0');
    std::transform(latin.begin(), latin.end(), text.begin(), [&](char byte) -> wchar_t {
        const wchar_t code = static_cast<unsigned char>(byte);
        // The reverse of latin_byte: in Russian 0xC1 becomes 0x41 of code set 1. Other languages
        // keep the number of the byte.
        return is_russian && code >= 0x80 ? codec_code_set_1 | (code & 0x7F) : code;
    });
    return text;
}

std::string x_utf8_text(std::wstring_view text) {
    if (language_is_unicode()) return to_narrow(std::wstring(text).c_str());
    std::string utf8;
    for (const unsigned char code : x_latin_text(text)) {
        // A byte from 0x80 up takes two in UTF-8: 0xE9 becomes 0xC3 and 0xA9.
        if (code >= 0x80) utf8 += static_cast<char>(0xC0 | code >> 6);
        utf8 += static_cast<char>(code >= 0x80 ? 0x80 | (code & 0x3F) : code);
    }
    return utf8;
}

std::wstring x_text_of_utf8(std::string_view utf8) {
    if (language_is_unicode()) return to_wide(std::string(utf8).c_str());
    constexpr unsigned char last_latin_lead = 0xC3;
    std::string latin;
    for (const unsigned char byte : utf8) {
        const bool continues = (byte & 0xC0) == 0x80, begins = byte >= 0xC0;
        if (continues && !latin.empty())
            latin.back() |= byte & 0x3F; // which a question mark has set already
        else if (begins)
            latin += byte <= last_latin_lead ? static_cast<char>(byte << 6) : '?';
        else
            latin += static_cast<char>(byte);
    }
    return x_wide_text(latin);
}

std::vector<XChar2b> wctoxch2b(std::wstring_view text) {
    // Servers differ in where their fonts have the kana: with the upper bit of the low byte, or
    // without it.
    const bool sets_upper_bit =
        is_one_of(x_server_type(), {server::dec, server::hp, server::ibm, server::sun, server::sgi, server::datageneral,
                                    server::mips, server::hitachi});
    std::vector<XChar2b> bytes;
    bytes.reserve(text.size());
    for (wchar_t character : text) {
        // This is asked before the conversion below, which changes the character in place.
        const bool is_kana = code_set_of(character) == 2;
        wc32towc16(&character);
        // Other characters lose the upper bit of both bytes: 0xB0A1 becomes 0x3021.
        const int code = !is_kana ? character & 0x7F7F : sets_upper_bit ? character | 0x80 : character & 0x7F;
        bytes.push_back({static_cast<unsigned char>(code >> 8), static_cast<unsigned char>(code)});
    }
    return bytes;
}
