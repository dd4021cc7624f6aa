// How the rows of menus look: their colours follow from what their items are like and where the pointer is. Also what
// moves the rows of long menus, and what runs for a pick beside the menus.
#pragma once
#include "graphics/menus.h"

// Draws one row as its item stands now.
void display_one_menu_item(const menu_row &row);

// Colours of a row; -1 is none.
struct row_colours {
    int text, background;
    int mark, swatch; // in front of the text
    int face;         // of a button, and its edges
    int light, dark;
};
void put_menu_item(const menu_row &row, const row_colours &colours);

// Highlighting. Also of items that have no row at the moment. 0 for what is unknown or not on the screen.
int kovmenu_highlight(const char *menu, const char *item);
int kovmenu_dehighlight(const char *menu, const char *item);
int kovmenu_highlight_ws(const wchar_t *menu, const wchar_t *item);
int kovmenu_dehighlight_ws(const wchar_t *menu, const wchar_t *item);
int highlight_item_in_menu(int menu, int index);
int dehighlight_item_in_menu(int menu, int index);
int s_m_highlight_item(int slot, int row); // answer the slot
int s_m_dehighlight_item(int slot, int row);
int kovmenu_set_highlight_type(const char *menu, int type); // 0 for a menu that is unknown or on the screen

// The colour of the swatch in front of an item.
int kovmenu_set_item_color(const char *menu, const char *item, int colour);
int kovmenu_set_item_color_ws(const char *menu, const wchar_t *item, int colour);
int menu_reset_colors(int menu); // takes them all away

// Brings items into view that are delta places before those that are shown, or behind them when it is negative. Answers
// which of the visible items stands in the first row then.
int _scroll_menu_num_(int menu, int delta);
int menu_scroll_half_up(int menu); // 0 for a menu without rows
int menu_scroll_half_down(int menu);

// What the items that scroll a menu do: the second word is its number.
int menu_scroll_half_menu_up(std::intptr_t, std::intptr_t menu, std::intptr_t, std::intptr_t, std::intptr_t,
                             std::intptr_t);
int menu_scroll_half_menu_down(std::intptr_t, std::intptr_t menu, std::intptr_t, std::intptr_t, std::intptr_t,
                               std::intptr_t);

// Menus that ask for it scroll to the item that begins with what is typed: the text up to a tab, where it is cut. 1
// when anything moved.
int kovmenu_set_select_scroll(const char *menu, int on);
int kovmenu_set_select_scroll_ws(const wchar_t *menu, int on);
int scroll_menus_by_pattern(wchar_t *text);
int scroll_one_menu_by_pattern(int menu, const wchar_t *pattern);

// Buttons of the mouse, from 0 on: left, middle, right; -1 for others. The names are LEFT_BUTTON and so on.
int mouse_button_num(int pick_code);
int string_mouse_button_num(const char *name);
