// The start of the back end once its display is open: fonts for the language and the server, and devices.
#include "base/diagnostics.h"
#include "base/language.h"
#include "graphics/backends/x11/devices.h"
#include "graphics/backends/x11/display.h"
#include "graphics/backends/x11/input_method.h"
#include "graphics/backends/x11/menus.h"
#include "graphics/backends/x11/resources.h"
#include "graphics/backends/x11/server/fonts.h"
#include "graphics/backends/x11/server/server.h"
#include "graphics/backends/x11/server/texts.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string_view>

namespace {

// Only names are set here, one for each role in one code set. The fonts themselves are loaded at
// the end of the start, by load_fonts.
void set_fonts(int code_set, const char *text, const char *title, const char *menu) {
    set_window_font_name(text_font, code_set, text);
    set_window_font_name(title_font, code_set, title);
    set_window_font_name(menu_font, code_set, menu);
}
void set_fonts(int code_set, const char *name) {
    set_fonts(code_set, name, name, name);
}

// Two kinds of server get fonts that suit the size of the screen, in code set 0 alone; the others
// keep the names they have. An SGI screen 1024 pixels wide gets the second choice, one 1280 wide
// doesn't.
void choose_fonts_for_screen(Display *display) {
    int height, width, entries, depth;
    x_inq_config(display, x_get_current_screen_number(), &height, &width, &entries, &depth);
    if (x_server_type() == server::hp && width == 1024 && height == 768) set_fonts(0, "9x15", "6x13", "hp8.7x10");
    if (x_server_type() == server::sgi && width < 1200)
        set_fonts(0, "9x15", "6x13", "-adobe-helvetica-medium-r-normal--12-120-75-75-p-67-iso8859-1");
}

// --- where the server looks for fonts ---

bool is_font_server(const char *element) {
    return !std::strchr(element, '/');
}

void add_font_folder(Display *display, char *folder) {
    int count = 0;
    char **const path = XGetFontPath(display, &count);
    // The vector copies the pointers, not the strings, so the list from Xlib has to live until
    // XSetFontPath has used it.
    std::vector<char *> folders(path, path + count);
    const bool is_known = std::any_of(folders.begin(), folders.end(),
                                      [&](const char *known) { return std::string_view(known) == folder; });
    // The folder goes to the end, so what the path lists already is searched first. The path stays
    // as it is when the folder is in it, or when an element has no slash.
    if (!is_known && std::none_of(folders.begin(), folders.end(), is_font_server)) {
        folders.push_back(folder);
        XSetFontPath(display, folders.data(), static_cast<int>(folders.size()));
    }
    XFreeFontPath(path);
}

void add_font_folders(Display *display) {
    // Not const, because Xlib takes the elements of a font path as plain char pointers.
    static char folders[][40] = {"/usr/lib/X11/fonts/decwin/75dpi/", "/usr/lib/X11/fonts/MIT/"};
    if (x_server_type() != server::dec) return;
    // Each call reads the path afresh, so the second folder is added to a path that has the first
    // one.
    for (char *folder : folders)
        add_font_folder(display, folder);
}

// --- languages ---

void choose_japanese_fonts() {
    static constexpr struct {
        int server;
        const char *kanji, *kana;
    } fonts[] = {
        {server::dec, "-jdecw-screen-medium-r-normal--14-140-75-75-m-140-jisx0208-kanji00",
         "-jdecw-screen-medium-r-normal--14-140-75-75-m-70-jisx0201-romankana"},
        {server::mitsubishi, "melcok16", "kana14"},
        {server::nec, "neck16", "neckana16"},
    };
    const auto row = std::find_if(std::begin(fonts), std::end(fonts),
                                  [](const auto &font) { return font.server == x_server_type(); });
    const bool is_known = row != std::end(fonts);
    // Code set 1 holds the kanji and code set 2 the kana, each in one font for all three roles. A
    // server without a row in the table gets k14 and kana14. Code set 0 keeps its choice for the
    // screen.
    set_fonts(1, is_known ? row->kanji : "k14");
    set_fonts(2, is_known ? row->kana : "kana14");
}

// An empty name leaves the font as it is, so the configuration may name fonts for just some roles
// and code sets.
void choose_configured_fonts() {
    for (int role = 0; role < used_font_role_count; ++role)
        for (int code_set = 0; code_set < code_set_count; ++code_set)
            if (const char *const name = get_generic_language_font(role, code_set); *name)
                set_window_font_name(role, code_set, name);
}

// Comes after the choice for the screen, since the fonts of a language go before it. Languages
// that aren't named here keep the fonts that they have.
void choose_fonts_for_language() {
    x11_kanji_bind();
    const int language = get_language();
    if (language == language_japanese) choose_japanese_fonts();
    if (language == language_russian && x_server_type() == server::sun)
        for (int code_set = 0; code_set < code_set_count; ++code_set)
            set_fonts(code_set, "-monotype-courierlatcyr-medium-r-normal-sans-14-140-72-72-p-82-iso8859-5");
    if (language == language_other) choose_configured_fonts();
}

// --- the font that the user wants for menus ---

// Four columns of 13 characters must find room on the screen.
bool is_narrow_enough(XFontStruct *font) {
    // The same font stands in for each code set, so the sample is measured with it, whichever set
    // its letters belong to.
    XFontStruct *const fonts[code_set_count] = {font, font, font, font};
    static constexpr wchar_t sample[] = L"WWWWWWabcdefghijklmnopqrstuvwxyz";
    int width, height;
    x_get_text_outline(fonts, sample, &width, &height);
    double x_factor, y_factor, z_factor;
    x11_get_factors(&x_factor, &y_factor, &z_factor);
    // The sample has 32 characters, and the whole division comes first: a width of 350 gives 10
    // pixels a character and 130 for a column. With 16 pixels in a world unit that is (8.125 +
    // 0.1) * 4 = 32.9, which fits. At 11 pixels a character it is about 36.2, which doesn't.
    const int item = width / static_cast<int>(std::size(sample) - 1) * 13;
    return (item / x_factor + 0.1) * 4 < 33;
}

// Each code set is judged alone: one without a name, or with a font that isn't found, is passed
// over, and the next may still get the user's font.
void choose_menu_fonts(Display *display) {
    for (int code_set = 0; code_set < code_set_count; ++code_set) {
        char name[100];
        if (!get_config_menuitem_font_name(code_set, name) || !*name) continue;
        XFontStruct *const font = x_find_font(display, name);
        if (!font) continue;
        if (is_narrow_enough(font))
            set_window_font_name(menu_font, code_set, name);
        else
            msg_put("Not using your menu item font because it is too big.");
    }
}

void load_fonts(Display *display) {
    for (int code_set = 0; code_set < code_set_count; ++code_set)
        for (int role = 0; role < used_font_role_count; ++role) {
            // The alternate name of the same role and code set goes along with the chosen one.
            // Without a font the program ends, so after this loop each role has one in each code
            // set.
            XFontStruct *const font = x_load_font(display, get_window_font_name(role, code_set),
                                                  get_window_font_name(alternate_font + role, code_set));
            if (!font) std::exit(1);
            x_set_window_font(role, code_set, font);
        }
}

} // namespace

// The order matters: names are chosen first for the screen, then for the language, then by the
// user, and only then loaded. What depends on the fonts, such as the height of menu rows, follows.
// The argument comes back unchanged, and with graphics type 0 nothing else happens.
int x11_set_sys(int value) {
    if (get_graphics_type() == 0) return value;
    Display *const display = x_get_curr_display();
    set_hardware_shading(bound::dep_get_hardware_status(0, display));
    x_check_extensions_supported(display);
    x_find_input_devices(display);
    x_open_input_devices(display);

    choose_fonts_for_screen(display);
    add_font_folders(display);
    choose_fonts_for_language();
    choose_menu_fonts(display);
    load_fonts(display);
    x_set_resource_fonts(display);

    x_fit_menu_rows_to_font();
    initialize_menu_items();
    initialize_menu_position(30 - x11_menu_constants().margin);
    return value;
}
