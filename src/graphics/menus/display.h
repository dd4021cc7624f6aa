// How the rows of menus look, and which items they show.
#pragma once
#include "graphics/menus.h"

// Draws one row as its item stands now.
void display_one_menu_item(const menu_row &row);

int kovmenu_set_highlight_type(const char *menu, int type); // 0 for a menu that is unknown or on the screen

// Brings items into view that are delta places before those that are shown, or behind them when it is negative. Answers
// which of the visible items stands in the first row then.
int _scroll_menu_num_(int menu, int delta);

// What the items that scroll a menu do: the second word is its number.
int menu_scroll_half_menu_up(std::intptr_t, std::intptr_t menu, std::intptr_t, std::intptr_t, std::intptr_t,
                             std::intptr_t);
int menu_scroll_half_menu_down(std::intptr_t, std::intptr_t menu, std::intptr_t, std::intptr_t, std::intptr_t,
                               std::intptr_t);
