/*
 * Keeps the names wanted for a role and code set, the fonts that are loaded, and the pointers in
 * use. Names start from a list chosen by the server type. Loading goes through x_find_font, which
 * also serves the Unicode fonts that x_unicode_font looks up beside a plain one, so a font is
 * shared by those who ask for the same name. Loading doesn't put a font in use: x_set_window_font
 * does, and must have done so before the id or the size of that role's font is asked for.
 */
#include "graphics/backends/x11/server/fonts.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/narrow_strings.h"
#include "graphics/backends/x11/server/server.h"

#include <algorithm>
#include <array>
#include <string>
#include <string_view>
#include <unordered_map>

#include <X11/Xatom.h>

namespace {

XFontStruct *window_fonts[font_role_count][code_set_count];

bool is_role(int role) {
    return role >= 0 && role < font_role_count;
}
bool is_code_set(int code_set) {
    return code_set >= 0 && code_set < code_set_count;
}

// --- names ---

using role_names = std::array<const char *, font_role_count>;

// In this name 14 is the height in pixels, 140 the size in tenths of a point, 75-75 the resolution
// and 90 the average width in tenths of a pixel, so 9 pixels.
constexpr const char *courier = "-adobe-courier-bold-r-normal--14-140-75-75-m-90-iso8859-1",
                     *wide_courier = "-adobe-courier-bold-r-normal--14-100-100-100-m-90-iso8859-1",
                     *helvetica = "-Adobe-Helvetica-Bold-R-Normal--12-120-75-75-P-70-ISO8859-1",
                     *wide_helvetica = "-Adobe-Helvetica-Bold-R-Normal--14-100-100-100-P-82-ISO8859-1",
                     *large_helvetica = "-adobe-helvetica-bold-r-normal--14-140-75-75-p-82-iso8859-1";

// The order is that of font_role: three fonts, then the alternates of the same three. The
// alternate of menu_font is at 3 + 2 = 5, here 8x13.
constexpr role_names adobe_fonts = {courier, helvetica, helvetica, "9x15", "6x13", "8x13"},
                     plain_fonts = {"9x15", "6x13", "8x13", "6x13", "6x13", "6x13"};

constexpr struct {
    int server;
    role_names names;
} fonts_of_servers[] = {
    {server::dec, adobe_fonts},
    {server::ibm, adobe_fonts},
    {server::mitsubishi, adobe_fonts},
    {server::apollo, adobe_fonts},
    {server::sun, adobe_fonts},
    {server::datageneral, adobe_fonts},
    {server::age, adobe_fonts},
    {server::mips, adobe_fonts},
    {server::hitachi, adobe_fonts},
    {server::hp, {"iso1.20b", "iso1.16b", "iso1.16b", "9x15", "6x13", "8x13"}},
    {server::tek, {wide_courier, wide_helvetica, wide_helvetica, "9x15", "6x13", "8x13"}},
    {server::nec, {"neci16", "neci16", "neci16", "9x15", "6x13", "8x13"}},
    {server::sgi, {wide_courier, wide_courier, large_helvetica, "9x15", "6x13", "8x13"}},
};

const role_names &fonts_of(int server) {
    for (const auto &row : fonts_of_servers)
        if (row.server == server) return row.names;
    if (!user_run_mode()) kov_printf("Unknown SERVER - using default MIT fonts\n");
    return plain_fonts;
}

// Those of the server at hand, which users and languages change.
std::string (&font_names())[font_role_count][code_set_count] {
    static std::string names[font_role_count][code_set_count];
    // An empty first name means that the table isn't filled yet. The server type is asked at that
    // moment, so the display has to be open by then: without one the type is generic, which has no
    // row, and the plain names stay.
    if (names[0][0].empty()) {
        const role_names &usual = fonts_of(x_server_type());
        for (int role = 0; role < font_role_count; ++role)
            std::fill(std::begin(names[role]), std::end(names[role]), usual[role]);
    }
    return names;
}

// --- fonts that are loaded ---

struct loaded_font {
    std::string name;
    XFontStruct *font;
};
// Growing moves the entries but not the font structures, so pointers that were handed out stay
// valid.
std::vector<loaded_font> loaded_fonts;

// --- Unicode ---

// For what the family of a font lacks. They are no higher than the usual fonts; the second one has the wide letters of
// Japanese and Korean.
constexpr const char *common_unicode_fonts[] = {
    "-misc-fixed-medium-r-normal--13-120-75-75-c-80-iso10646-1",
    "-misc-fixed-medium-r-normal-ja-13-120-75-75-c-120-iso10646-1",
};

struct unicode_fonts {
    bool are_for_latin = false; // letters, too: the other font has none
    std::vector<XFontStruct *> fonts;
};

// The name in which all fields are written out; "" for a font without one.
std::string full_name(Display *display, XFontStruct *font) {
    unsigned long atom;
    // The property holds an atom, whose text Xlib allocates. It is copied before it is freed.
    char *const name = XGetFontProperty(font, XA_FONT, &atom) ? XGetAtomName(display, atom) : nullptr;
    const std::string full = name ? name : "";
    if (name) XFree(name);
    return full;
}

// The last two fields are the character set.
unicode_fonts find_unicode_fonts(XFontStruct *plain) {
    constexpr std::string_view latin_sets[] = {"-ISO8859-1", "-ISO10646-1"};
    Display *const display = x_get_curr_display();
    const std::string name = full_name(display, plain);
    // The inner search finds the last dash, the outer one the dash before it: a name that ends in
    // -90-iso8859-1 is cut in front of -iso8859-1. A name without dashes gives npos in both.
    const std::size_t set = name.rfind('-', name.rfind('-') - 1);
    unicode_fonts found;
    if (set != name.npos) {
        found.are_for_latin = std::ranges::none_of(
            latin_sets, [&](std::string_view latin) { return u_strcmp(&name[set], latin.data()) == 0; });
        // The same family and size come first, so the common fonts only fill its gaps.
        found.fonts.push_back(x_find_font(display, (name.substr(0, set) + "-ISO10646-1").c_str()));
    }
    for (const char *const common : common_unicode_fonts)
        found.fonts.push_back(x_find_font(display, common));
    // Fonts that couldn't be loaded are null here, and has_character takes a reference.
    std::erase(found.fonts, nullptr);
    return found;
}

bool has_character(const XFontStruct &font, wchar_t character) {
    // Fonts of two bytes are a table of rows and columns: 0x20AC is in row 0x20, column 0xAC. A
    // character above 0xFFFF gets a row above 0xFF, which no font reaches.
    const unsigned row = character >> 8, column = character & 0xFF;
    if (row < font.min_byte1 || row > font.max_byte1 || column < font.min_char_or_byte2 ||
        column > font.max_char_or_byte2)
        return false;
    // Without this array the characters in range all have the same size.
    if (!font.per_char) return true;
    const unsigned columns = font.max_char_or_byte2 - font.min_char_or_byte2 + 1;
    // The sizes are stored row by row. With rows from 0 and columns 0 to 255, 0x20AC is at 32 *
    // 256 + 172 = 8364.
    const XCharStruct &size = font.per_char[(row - font.min_byte1) * columns + column - font.min_char_or_byte2];
    // X marks a character that the font lacks inside its range by a size of zeros.
    return size.width || size.lbearing || size.rbearing || size.ascent || size.descent;
}

int width_of(XFontStruct *font) {
    unsigned long quad_width;
    if (XGetFontProperty(font, XA_QUAD_WIDTH, &quad_width)) return static_cast<int>(quad_width);
    return font->max_bounds.rbearing - font->min_bounds.lbearing;
}

} // namespace

int x_set_window_font(int role, int code_set, XFontStruct *font) {
    if (!is_role(role) || !is_code_set(code_set)) return 0;
    window_fonts[role][code_set] = font;
    return 1;
}
XFontStruct *x_get_window_font(int role, int code_set) {
    return is_role(role) && is_code_set(code_set) ? window_fonts[role][code_set] : window_fonts[0][0];
}
Font x_get_window_font_id(int role, int code_set) {
    return x_get_window_font(role, code_set)->fid;
}
// The row is the table itself and no copy, so a font that is set later shows through it.
font_row x_get_all_cs_fonts(int role) {
    return window_fonts[is_role(role) ? role : 0];
}

const char *get_window_font_name(int role, int code_set) {
    if (is_role(role) && is_code_set(code_set)) return font_names()[role][code_set].c_str();
    kov_printf("Cannot find window font %d.\n", role);
    return "";
}
int set_window_font_name(int role, int code_set, const char *name) {
    if (is_role(role) && is_code_set(code_set)) font_names()[role][code_set] = name;
    return role;
}

XFontStruct *x_find_font(Display *display, const char *name) {
    if (!*name) return nullptr;
    for (const loaded_font &known : loaded_fonts)
        if (u_strcmp(known.name.c_str(), name) == 0) return known.font;
    XFontStruct *const font = XLoadQueryFont(display, name);
    // A name that fails isn't remembered: the server is asked again the next time.
    if (font) loaded_fonts.push_back({name, font});
    return font;
}
XFontStruct *x_load_font(Display *display, const char *name, const char *alternate) {
    XFontStruct *font = x_find_font(display, name);
    if (!font) font = x_find_font(display, alternate);
    if (!font) kov_printf("Unable to load font %s or alternate font %s\n", name, alternate);
    return font;
}

XFontStruct *x_loaded_font(Font id) {
    for (const loaded_font &known : loaded_fonts)
        if (known.font->fid == id) return known.font;
    return nullptr;
}

XFontStruct *x_unicode_font(XFontStruct *plain, wchar_t character) {
    static std::unordered_map<const XFontStruct *, unicode_fonts> known;
    const auto [place, is_new] = known.try_emplace(plain);
    // An entry stays even when nothing was found, so the server is searched once for each plain
    // font.
    if (is_new) place->second = find_unicode_fonts(plain);
    const unicode_fonts &beside = place->second;
    // A Latin font keeps 0xE9 for itself, while one of another character set has some other letter
    // at that place and needs the Unicode font.
    if (beside.fonts.empty() || (character <= 0xFF && !beside.are_for_latin)) return nullptr;
    const auto found =
        std::ranges::find_if(beside.fonts, [&](const XFontStruct *font) { return has_character(*font, character); });
    return found == beside.fonts.end() ? beside.fonts.front() : *found; // which shows a box
}

int x_get_font_params(int role, int code_set, int *width, int *height, int *gap) {
    XFontStruct *const font = x_get_window_font(role, code_set);
    const int server = x_server_type();
    const bool needs_room = server == server::hp || server == server::apollo;
    // Whole numbers round the extra room down: a width of 9 becomes 9 + 135 / 100 = 10.
    if (const int plain = width_of(font); width) *width = needs_room ? plain + plain * 15 / 100 : plain;
    if (height) *height = font->ascent + font->descent;
    if (gap) *gap = 0;
    return 1;
}
