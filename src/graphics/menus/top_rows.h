// Menus that lie in a row along the top of the screen. There is one header menu, whose items head the columns of the
// others, and there are horizontal menus, whose items stand side by side up to the right end of the row.
#pragma once
#include "graphics/menus/layout.h"

int main_header_menu();   // 1 when there is to be one
int header_menu_number(); // -1 until it is there

// Makes a menu the header menu: 0 when there is none to be, or another one already, or when it doesn't fit the screen,
// which ends all attempts. The menu is then made like others.
int setup_header_menu(const wchar_t *menu);

// The row, with the height of an item, and the items in it. Those that can't be seen don't count. 0, and an empty
// outline, where there is nothing.
int get_header_menu_position(row_outline *row);
int get_header_item_outline(int index, row_outline *item);
int get_horiz_menu_position(row_outline *row);
int get_horiz_item_outline(int index, row_outline *item);
double get_header_menu_total_height(double *item_height); // the address may be null
double get_horiz_menu_total_height(double *item_height);

int horiz_menu_allowed();
int set_horiz_menu_allowed(int on); // answers the setting before
int horiz_menu_allowed_for_type(unsigned type);
int last_horiz_menu_mapped();

int map_top_menu(const menu_to_map &shown); // for map_menu
