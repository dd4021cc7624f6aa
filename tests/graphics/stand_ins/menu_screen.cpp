// Stands in for whoever makes menus and leaves them.
#include "graphics/commands.h"
#include "graphics/menus/access.h"
#include "graphics/menus/active_menus.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/layout.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/making.h"
#include "graphics/menus/stack.h"

#include "base/text_conversions.h"

#include <algorithm>

// Puts a menu on the screen by filling the tables of active menus in step and then mapping it.
// kovmenu_make is the guarded way in: it turns the name into a number, rejects an unknown name,
// reuses a menu that is already active, and otherwise registers the command before calling
// _kovmenu_make_. That function does not check the number itself, so its callers must pass the
// name of a known menu.
[[gnu::weak]] int _kovmenu_make_(int column, unsigned type, const wchar_t *menu, int items, int rows, int first,
                                 int menus, int) {
    if (column < 0) column = get_current_menu_column();
    const int number = find_menu_(menu), slot = update_number_active_menus(number_active_menus() + 1);
    // Caps the rows at what the menu can show: a request for 18 with 5 visible items becomes 5,
    // and the calls below all use the capped value.
    rows = std::min(rows, visible_items_count_of_menu(number));
    set_menu_number(slot, number);
    set_qel_menu_type(slot, type);
    set_menu_items(slot, rows);
    set_num_active_items_in(number, rows);
    // An items count of 0 means none was given, so the row count serves as the total, here and in
    // map_menu.
    set_total_menus_and_items(number, menus, items ? items : rows);
    mark_menu_column(number, column);
    fill_items_mapping_table(number, first);
    map_menu({number, slot, column, type, title_of_menu(number), rows, items ? items : rows, menus});
    add_menu_cleanup(number);
    return slot;
}
[[gnu::weak]] int kovmenu_make(int type, const char *menu) {
    const std::wstring name = to_wide(menu);
    const int number = find_menu_(name.c_str());
    if (number < 0) return -1;
    // Returning the slot in use keeps a second request from registering the command and mapping
    // the menu twice.
    if (const int slot = find_active_of_menu_num(number); slot >= 0) return slot;
    add_menu_command(number, type);
    // At most 18 rows are asked for, so 30 items give 18 and 7 give 7; the column of -1 selects
    // the current menu column.
    return _kovmenu_make_(-1, type, name.c_str(), 0, std::min(screen_menu_items_number(number), 18), 0, 1, -1);
}
[[gnu::weak]] void reset_menu(int) {}
