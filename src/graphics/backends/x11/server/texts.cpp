#include "graphics/backends/x11/server/texts.h"

#include "base/japanese_codes.h"
#include "base/language.h"
#include "base/text_codec.h"
#include "files/messages/colour_escapes.h"
#include "graphics/backends/x11/server/server.h"

#include <algorithm>
#include <initializer_list>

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

// As many characters as have the same font; at least one, unless the text is empty.
std::wstring_view next_run(font_row fonts, std::wstring_view text) {
    const XFontStruct *const font = text.empty() ? nullptr : fonts[code_set_of(text.front())];
    const auto end = std::find_if(text.begin(), text.end(),
                                  [&](wchar_t character) { return fonts[code_set_of(character)] != font; });
    return text.substr(0, end - text.begin());
}

void draw_run(Display *display, Drawable drawable, GC gc, font_row fonts, int x, int y, std::wstring_view run) {
    const XFontStruct *const font = fonts[code_set_of(run.front())];
    const int length = static_cast<int>(run.size());
    XSetFont(display, gc, font->fid);
    if (font == fonts[0])
        XDrawString(display, drawable, gc, x, y, x_latin_text(run).data(), length);
    else
        XDrawString16(display, drawable, gc, x, y, wctoxch2b(run).data(), length);
}

int width_of(font_row fonts, std::wstring_view run) {
    XFontStruct *const font = fonts[code_set_of(run.front())];
    const int length = static_cast<int>(run.size());
    return font == fonts[0] ? XTextWidth(font, x_latin_text(run).data(), length)
                            : XTextWidth16(font, wctoxch2b(run).data(), length);
}

bool is_one_of(int server, std::initializer_list<int> servers) {
    return std::find(servers.begin(), servers.end(), server) != servers.end();
}

char latin_byte(wchar_t character) {
    const wchar_t code = character & ~codec_code_set_bits;
    if (code != character) return code < 0x80 ? static_cast<char>(code | 0x80) : '?';
    const bool has_a_byte = code < 0x100 || (code & ~0xFF) == codec_stray_byte;
    return has_a_byte ? static_cast<char>(code) : '?';
}

} // namespace

void x_draw_string(Display *display, Drawable drawable, GC gc, font_row fonts, int x, int y, const wchar_t *text) {
    std::wstring_view rest = text;
    while (!rest.empty()) {
        if (rest.front() == color_escape) {
            rest.remove_prefix(std::min<std::size_t>(color_escape_length, rest.size()));
            continue;
        }
        const std::wstring_view run = next_run(fonts, rest.substr(0, rest.find(color_escape)));
        draw_run(display, drawable, gc, fonts, x, y, run);
        rest.remove_prefix(run.size());
        if (!rest.empty()) x += width_of(fonts, run);
    }
}

void x_get_text_outline(font_row fonts, const wchar_t *text, int *width, int *height) {
    *width = *height = 0;
    for (std::wstring_view rest = text; !rest.empty();) {
        const std::wstring_view run = next_run(fonts, rest);
        const XFontStruct &font = *fonts[code_set_of(run.front())];
        *width += width_of(fonts, run);
        *height = std::max(*height, font.ascent + font.descent);
        rest.remove_prefix(run.size());
    }
}

int x11_get_text_outline(graph_window *, const wchar_t *text, double *width, double *height) {
    int whole_width, whole_height;
    x_get_text_outline(x_get_all_cs_fonts(text_font), text, &whole_width, &whole_height);
    *width = whole_width;
    *height = whole_height;
    return 0;
}

int x11_get_text_outline_for_font(graph_window *, int id, const wchar_t *text, double *width, double *height) {
    *width = *height = 0;
    if (!*text) return 0;
    XFontStruct *const known = x_loaded_font(id), *const font = known ? known : XQueryFont(x_get_curr_display(), id);
    if (!font) return 0;
    const std::string latin = x_latin_text(text);
    *width = XTextWidth(font, latin.data(), static_cast<int>(latin.size()));
    *height = font->ascent + font->descent;
    if (!known) XFreeFontInfo(nullptr, font, 1);
    return 0;
}

std::string x_latin_text(std::wstring_view text) {
    std::string latin(text.size(), '\0');
    std::transform(text.begin(), text.end(), latin.begin(), latin_byte);
    return latin;
}

std::wstring x_wide_text(std::string_view latin) {
    const bool is_russian = get_language() == language_russian;
    std::wstring text(latin.size(), L'\0');
    std::transform(latin.begin(), latin.end(), text.begin(), [&](char byte) -> wchar_t {
        const wchar_t code = static_cast<unsigned char>(byte);
        return is_russian && code >= 0x80 ? codec_code_set_1 | (code & 0x7F) : code;
    });
    return text;
}

std::string x_utf8_text(std::string_view latin) {
    std::string utf8;
    for (const unsigned char code : latin) {
        if (code >= 0x80) utf8 += static_cast<char>(0xC0 | code >> 6);
        utf8 += static_cast<char>(code >= 0x80 ? 0x80 | (code & 0x3F) : code);
    }
    return utf8;
}

std::string x_latin_text_of_utf8(std::string_view utf8) {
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
    return latin;
}

std::vector<XChar2b> wctoxch2b(std::wstring_view text) {
    const bool sets_upper_bit =
        is_one_of(x_server_type(), {server::dec, server::hp, server::ibm, server::sun, server::sgi, server::datageneral,
                                    server::mips, server::hitachi});
    std::vector<XChar2b> bytes;
    bytes.reserve(text.size());
    for (wchar_t character : text) {
        const bool is_kana = code_set_of(character) == 2;
        wc32towc16(&character);
        const int code = !is_kana ? character & 0x7F7F : sets_upper_bit ? character | 0x80 : character & 0x7F;
        bytes.push_back({static_cast<unsigned char>(code >> 8), static_cast<unsigned char>(code)});
    }
    return bytes;
}
