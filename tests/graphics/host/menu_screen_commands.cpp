// Menus on the screen: how they are placed, drawn and moved. "#" stands for a blank, as in menu_commands.cpp.
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "graphics/commands.h"
#include "graphics/host/commands.h"
#include "graphics/menus/access.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/display.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/making.h"
#include "graphics/menus/top_rows.h"

namespace {

// The cleaning is done in place on a wide copy, and the result is read up to its first null.
std::string name_of(host_line &line) {
    std::wstring name = to_wide(line.word().c_str());
    cleanstr(name.data());
    return to_narrow(name.c_str());
}

// Turns a missing menu into an error, so the callers can use the number without a check of their
// own.
int menu_of(host_line &line) {
    const int menu = find_menu_named(name_of(line).c_str());
    if (menu < 0) throw host_error("no such menu");
    return menu;
}

void open_in_one_frame(host_line &line) {
    // The attributes stand before the names, because the names run to the end of the line.
    const unsigned attributes = line.integer();
    std::vector<std::string> names;
    while (!line.ended())
        names.push_back(name_of(line));
    // Pointers are taken only when all names are stored. While the vector grows, its strings move,
    // and the characters of short ones move with them. The null added below ends the list.
    std::vector<const char *> menus;
    for (const std::string &name : names)
        menus.push_back(name.c_str());
    menus.push_back(nullptr);
    kov_printf("%d\n", kovmenu_make_compound_attr(menus.data(), attributes));
}

// Lists the open menus by slot. The slot is turned into an index for the frame, while the names
// and items are asked for by the slot itself.
void show_places(host_line &) {
    // The count itself is still taken as a slot: if number_active_menus answers 2, slots 0, 1 and
    // 2 are printed.
    for (int slot = 0; slot <= number_active_menus(); slot++) {
        const open_menu &open = *get_open_menu(index_of_active_menu(slot));
        kov_printf("%d %ws column %d at %.4g %.4g, %.4g x %.4g:", slot, m_key_text_ws(slot), open.column, open.frame.x,
                   open.frame.bottom, open.frame.width, open.frame.height);
        // Items have no count here; the row goes up from 0 until s_m_item_exists says no. A menu
        // without items ends right after the colon.
        for (int row = 0; s_m_item_exists(slot, row); row++)
            kov_printf(" %ws", s_m_item_text_ws(slot, row));
        kov_printf("\n");
    }
}

void show_columns(host_line &) {
    for (int column = 0; column < get_menu_column_num(); column++) {
        // Only the corner is computed and printed; no menu is opened for it.
        const screen_point corner = new_menu_left_upper_corner(column, 0);
        kov_printf("%d: %.4g %.4g\n", column, corner.x, corner.y);
    }
}

const host_commands menu_screen{
    {"open_menu", "MENU [TYPE]",
     [](host_line &line) {
         // The name comes first in the line but last in the call, so it is read beforehand.
         // Without a type, 0 is passed.
         const std::string menu = name_of(line);
         kov_printf("%d\n", kovmenu_make(line.ended() ? 0 : line.integer(), menu.c_str()));
     }},
    {"open_menus", "ATTRIBUTES MENU...", open_in_one_frame},
    {"leave_menu", "", [](host_line &) { kovmenu_exit_up(); }},
    {"menu_places", "", show_places},
    {"menu_columns", "", show_columns}, // where the next menu of each goes
    {"scroll_menu", "MENU DELTA",
     [](host_line &line) {
         // The menu is checked before the delta is read, so a line with a wrong name reports the
         // menu even if its number is wrong, too.
         const int menu = menu_of(line);
         kov_printf("%d\n", _scroll_menu_num_(menu, line.integer()));
     }},
    {"highlight_item", "MENU ITEM",
     [](host_line &line) {
         const std::string menu = name_of(line), item = name_of(line);
         kov_printf("%d\n", kovmenu_highlight(menu.c_str(), item.c_str()));
     }},
    {"item_color", "MENU ITEM COLOR",
     [](host_line &line) {
         // Names first, in separate declarators; the colour is then the only word read among the
         // arguments.
         const std::string menu = name_of(line), item = name_of(line);
         kov_printf("%d\n", kovmenu_set_item_color(menu.c_str(), item.c_str(), line.integer()));
     }},
    {"refresh_menus", "", [](host_line &) { refresh_all_menus(0); }},
    {"horizontal_menus", "0|1", [](host_line &line) { set_horiz_menu_allowed(line.integer()); }},
};

} // namespace
