// Which items the rows of a menu on the screen show.
#pragma once
#include "graphics/menus.h"

struct menu_frame;

// What a row shows: nothing, one of the menu's scroll items, or an item.
enum row_kind { empty_row, scroll_row, item_row };
struct row_content {
    int kind = empty_row;
    int index = 0; // of the item among those of its kind
};

// Lets the rows of an open menu show its visible items from this one on, with those that scroll it where there are
// more. How many items are shown, -1 when that can't be done, and the visible item behind them.
struct mapped_items {
    int shown, next;
};
mapped_items fill_items_mapping_table(int menu, int first_visible);

// Also for a menu that isn't open: its rows are empty then, and the answer is 0.
int decode_menu_item(int menu, int row, row_content *content);
int find_row_of_menu_item(int menu, int item); // -1 when no row shows it
int menu_item_mapped_to_screen(int menu, int item);

// Where its frame stands: 0 for a menu that isn't open.
int set_menu_frame_pos(int menu, const menu_frame &frame);
int get_menu_frame_pos(int menu, menu_frame *frame);

// Takes the newest menu off the screen. One that was made under the name of an older menu, while that was on the menu
// stack, can go for good.
int delete_menu_(int value, int drop_duplicate);
