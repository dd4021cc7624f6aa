// Which items the rows of a menu on the screen show.
#pragma once
#include "graphics/menus.h"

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
int menu_item_mapped_to_screen(int menu, int item);

// Gives up what was reserved for a menu in its column: 1 when that was anything.
int release_menu_screen_place(int menu, int column);
