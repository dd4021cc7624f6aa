/*
 * Keeps, for each open menu, what its rows on the screen show, and draws and removes menus by
 * their slot on the menu stack. fill_items_mapping_table writes the rows, and decode_menu_item and
 * find_row_of_menu_item read them in either direction. A slot is a place among the active menus,
 * while a menu number leads to its record; the functions here turn one into the other where they
 * need both.
 */
#include "graphics/menus/rows.h"

#include "base/trap_stack.h"
#include "graphics/menus/access.h"
#include "graphics/menus/active_menus.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/display.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/menu_device.h"
#include "graphics/menus/modes.h"
#include "graphics/menus/stack.h"
#include "graphics/menus/table.h"

#include <algorithm>

namespace {

// A menu that was made while an older one of its name was on the menu stack.
bool is_duplicate(int menu) {
    for (int older = menu - 1; older >= 0; older--)
        if (get_kov_menu(older) && is_same_key(key_text_of_menu(older), key_text_of_menu(menu))) return true;
    return false;
}

// The count of active menus goes down last, so that the calls before it still work on a slot that
// counts as active. The current menu is also forgotten when it lies above this slot.
void take_off_screen(int slot) {
    call_menu_device<&graph_fns::delete_menu>(slot);
    if (get_current_menu_num() >= slot) {
        set_current_menu_item(-1);
        set_current_menu_num(-1);
    }
    set_menu_items(slot, 0);
    set_highlite(slot, -1);
    update_number_active_menus(slot - 1);
}

} // namespace

// With 10 visible items, 5 rows and first_visible 3, the rows first get items 3 to 7. Then row 0
// becomes the one that scrolls up and row 4 the one that scrolls down, so items 4 to 6 are shown
// and the answer is {3, 7}. A start that is too high is moved back until the rows are full. Two
// rows in the middle of a list would both scroll and show no item, which is refused before any row
// is changed.
mapped_items fill_items_mapping_table(int menu, int first_visible) {
    open_menu *const open = get_open_menu(menu);
    if (!open || open->rows > most_menu_rows) return {-1, 0};
    const int rows = open->rows, visible = visible_items_count_of_menu(menu);
    if (rows > visible) return {-1, 0};
    const int first = std::clamp(first_visible, 0, visible - rows);
    const bool scrolls = !menu_is_toggle_menu(menu);
    const bool up = scrolls && first > 0, down = scrolls && first + rows < visible;
    const int shown = rows - up - down;
    if (shown < 1) return {-1, 0};
    for (int row = 0; row < rows; row++)
        open->contents[row] = {item_row, menu_item_of_visible_index(menu, first + row)};
    if (up) open->contents[0] = {scroll_row, scroll_up_item};
    if (down) open->contents[rows - 1] = {scroll_row, scroll_down_item};
    return {shown, first + up + shown};
}

int decode_menu_item(int menu, int row, row_content *content) {
    const open_menu *const open = get_open_menu(menu);
    const bool known = open && row >= 0 && row < most_menu_rows;
    *content = known ? open->contents[row] : row_content{empty_row, row};
    return known;
}

// An item whose row was taken by a scroll item isn't found, although it lies in the range that the
// rows cover.
int find_row_of_menu_item(int menu, int item) {
    const open_menu *const open = get_open_menu(menu);
    for (int row = 0; open && row < open->rows; row++)
        if (open->contents[row].kind == item_row && open->contents[row].index == item) return row;
    return -1;
}

int menu_item_mapped_to_screen(int menu, int item) {
    return find_row_of_menu_item(menu, item) >= 0;
}

int set_menu_frame_pos(int menu, const menu_frame &frame) {
    open_menu *const open = get_open_menu(menu);
    if (open) open->frame = frame;
    return open != nullptr;
}

int get_menu_frame_pos(int menu, menu_frame *frame) {
    const open_menu *const open = get_open_menu(menu);
    if (open) *frame = open->frame;
    return open != nullptr;
}

int delete_menu(int value) {
    return delete_menu_(value, 0);
}

// The menu's number is read first, since the slot no longer leads to it once it is off the screen.
// Traps are held back meanwhile, so that none finds the menu half removed. The value is only
// handed through.
int delete_menu_(int value, int drop_duplicate) {
    const int slot = number_active_menus(), menu = index_of_active_menu(slot);
    if (slot < 0) return value;
    trp_run_disabled([=] {
        drop_menu_cleanup(menu);
        take_off_screen(slot);
    });
    if (drop_duplicate && is_duplicate(menu)) drop_kov_menu(menu);
    return value;
}

int display_one_menu(int slot) {
    const ignored_interrupts ignored;
    call_menu_device<&graph_fns::clear_menu>(slot);
    for (int row = 0; row < get_menu_items(slot); row++)
        display_one_menu_item({row, slot});
    return slot;
}

// Draws the menu and those stacked behind it, up to the next frame menu. If slots 2 and 4 are
// frame menus, asking for the one in slot 2 draws 2 and 3. The first is drawn without that test,
// as it may be a frame menu itself.
int display_menu_items(int menu) {
    int slot = find_active_of_menu_num(menu);
    if (slot < 0) return 0;
    do
        display_one_menu(slot++);
    while (slot <= number_active_menus() && !is_frame_menu_type(get_qel_menu_type(slot)));
    return 1;
}
