// What configuration files say about all menus; where they stand is with those who place them.
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "graphics/menus/top_rows.h"
#include "graphics/named_functions.h"

#include <array>
#include <sstream>
#include <utility>

namespace {

constexpr int default_width = 13;
constexpr std::size_t longest_font_name = 99;

// -1 means that no configuration has set the value yet; the first use puts the default in its
// place.
struct {
    int width = -1;
    int buttons = -1; // 1 with shadows
    bool has_menus = false;
    int names_in_help = 0;
} settings;

std::array<std::string, 4> item_fonts; // of each codeset; empty for none

} // namespace

int set_menu_width(int characters) {
    return settings.width = characters;
}

int config_set_init_menu_width() {
    if (settings.width < 0) settings.width = default_width;
    return bound::dep_set_menu_width(0, settings.width);
}

// Takes a font name and, if given, a codeset: "Courier 2" sets the font of codeset 2, "Courier"
// that of codeset 0. An empty text or a codeset outside 0 to 3 gives -1, a name of over 99
// characters 28, and then nothing changes.
int set_config_menuitem_font(const wchar_t *value) {
    std::wistringstream words(value);
    std::wstring name;
    if (!(words >> name)) return -1;
    int codeset;
    if (!(words >> codeset)) codeset = 0;
    if (codeset < 0 || codeset >= static_cast<int>(item_fonts.size())) return -1;
    if (name.size() > longest_font_name) return 28;
    item_fonts[codeset] = to_narrow(name.c_str());
    return 0;
}

// The destination needs room for 100 characters, the longest name and its end. 0 means that this
// codeset has no font.
int get_config_menuitem_font_name(int codeset, char *out) {
    if (codeset < 0 || codeset >= static_cast<int>(item_fonts.size()) || item_fonts[codeset].empty()) return 0;
    return store_text<char>({out, longest_font_name + 1}, item_fonts[codeset]);
}

int custom_font_installed() {
    for (const std::string &font : item_fonts)
        if (!font.empty()) return 1;
    return 0;
}

// Answers the mode before, as long as no one has asked for it. Later the change is dropped and the
// mode in force is answered.
int set_button_display_mode(int mode) {
    if (!settings.has_menus) return std::exchange(settings.buttons, mode);
    if (!user_run_mode()) kov_printf("3d_menu_buttons change ignored after initialization\n");
    return settings.buttons;
}

// Asking fixes the mode for good, so that all menus get the same buttons; call it only once the
// configuration has been read.
int button_display_mode() {
    settings.has_menus = true;
    if (settings.buttons < 0) settings.buttons = 0;
    return settings.buttons;
}

int kovmenu_use_horizontal_menu(int on) {
    return set_horiz_menu_allowed(on);
}

int set_button_name_in_help(int on) {
    return std::exchange(settings.names_in_help, on != 0);
}

int put_button_name_in_help() {
    return settings.names_in_help;
}
