// Menus come on the screen, and leave it.
#pragma once
#include "graphics/menus.h"

// Puts a menu on the screen in a column, -1 for the current one. A compound menu gives how many items and menus it has
// in all. The answer is the slot, -1 when it can't be done.
int _kovmenu_make_(int column, unsigned type, const wchar_t *menu, int total_items, int rows, int first_row,
                   int total_menus, int title_suffix);
void reset_menu(int menu); // can be seen; all its items can be picked, and none is

void trp_exit_menu(); // what is done for each menu when an error is raised

int kovmenu_done(); // leaves the newest menu: 0 when there is none
