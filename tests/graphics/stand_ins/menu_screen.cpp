// Stands in for whoever puts menus on the screen: they take their slots and leave them, and nothing is drawn.
#include "graphics/commands.h"
#include "graphics/menus/access.h"
#include "graphics/menus/active_menus.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/display.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/making.h"
#include "graphics/menus/stack.h"

#include "base/text_conversions.h"

#include <algorithm>

[[gnu::weak]] int _kovmenu_make_(int column, unsigned type, const wchar_t *menu, int items, int rows, int first,
                                 int menus, int) {
    const int number = find_menu_(menu), slot = update_number_active_menus(number_active_menus() + 1);
    rows = std::min(rows, visible_items_count_of_menu(number));
    set_menu_number(slot, number);
    set_qel_menu_type(slot, type);
    set_menu_items(slot, rows);
    set_num_active_items_in(number, rows);
    set_total_menus_and_items(number, menus, items);
    mark_menu_column(number, column < 0 ? 0 : column);
    makr_menu_mapped(number, 1);
    fill_items_mapping_table(number, first);
    add_menu_cleanup(number);
    return slot;
}
[[gnu::weak]] int kovmenu_make(int type, const char *menu) {
    const std::wstring name = to_wide(menu);
    const int number = find_menu_(name.c_str());
    if (number < 0) return -1;
    if (const int slot = find_active_of_menu_num(number); slot >= 0) return slot;
    add_menu_command(number, type);
    return _kovmenu_make_(-1, type, name.c_str(), 0, screen_menu_items_number(number), 0, 1, -1);
}
[[gnu::weak]] int delete_menu(int value) {
    drop_menu_cleanup(index_of_active_menu(number_active_menus()));
    update_number_active_menus(number_active_menus() - 1);
    return value;
}
[[gnu::weak]] int kovmenu_exit_up() {
    const int menu = index_of_active_menu(number_active_menus());
    clean_command_path_until(menu);
    return delete_menu(0);
}
[[gnu::weak]] void trp_exit_menu() {
    if (number_active_menus() < 1 || find_last_commands_menu() <= 0) return;
    if (index_of_active_menu(number_active_menus()) == find_last_commands_menu())
        delete_menu(0);
    else
        clear__menus_(1);
    clean_last_command_entry();
}
[[gnu::weak]] void reset_menu(int) {}
[[gnu::weak]] int decode_menu_item(int menu, int row, row_content *content) {
    const open_menu *open = get_open_menu(menu);
    *content = open && row >= 0 && row < most_menu_rows ? open->contents[row] : row_content{empty_row, row};
    return open != nullptr;
}
[[gnu::weak]] mapped_items fill_items_mapping_table(int menu, int first) {
    open_menu *open = get_open_menu(menu);
    for (int row = 0; open && row < open->rows && row < most_menu_rows; row++)
        open->contents[row] = {item_row, menu_item_of_visible_index(menu, first + row)};
    return {num_active_items(menu), first + num_active_items(menu)};
}
[[gnu::weak]] int menu_item_mapped_to_screen(int, int) {
    return 0;
}
[[gnu::weak]] int release_menu_screen_place(int, int) {
    return 0;
}
[[gnu::weak]] void display_one_menu_item(const menu_row &) {}
[[gnu::weak]] int kovmenu_set_highlight_type(const char *menu, int type) {
    const int number = find_menu_(to_wide(menu).c_str());
    if (number < 0 || find_active_of_menu_num(number) >= 0) return 0;
    set_highlight_type_of_menu(number, type);
    return 1;
}
[[gnu::weak]] int _scroll_menu_num_(int menu, int delta) {
    const int first = first_regular_item_in(menu) - delta;
    fill_items_mapping_table(menu, first);
    return first;
}
[[gnu::weak]] int menu_scroll_half_menu_up(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t,
                                           std::intptr_t) {
    return 0;
}
[[gnu::weak]] int menu_scroll_half_menu_down(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t,
                                             std::intptr_t) {
    return 0;
}
