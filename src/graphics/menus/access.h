// What menus and items are like: all that their records hold, by menu number and item index, or by slot and row on the
// screen. Nothing is found where there is no such menu or item: texts are empty then, pointers null, numbers 0.
//
// Setters answer the value before. They also keep the state of a list item, which the next one takes away from the
// menu's template.
#pragma once
#include "graphics/menus/records.h"

// Menus.

const wchar_t *title_of_menu(int menu); // in its frame
const wchar_t *key_text_of_menu(int menu);
item *get_kov_menu_title(int menu);
action *get_kov_menu_head(int menu);
action *get_kov_menu_tail(int menu);
const wchar_t *get_kov_menu_file_name(int menu);
item *get_kov_menu_templ_item(int menu); // of list menus
int item_access_type_of_menu(int menu);

int items_count_of_menu(int menu);
int internal_items_count_of_menu(int menu);
int visible_items_count_of_menu(int menu);
int screen_menu_items_number(int menu); // how many rows it wants
int set_screen_menu_items_number(int menu, int rows);
int highlight_type_of_menu(int menu);
int set_highlight_type_of_menu(int menu, int type);
int mode_of_menu(int menu);
int set_mode_of_menu(int menu, int mode);
int select_scroll_of_menu(int menu);
int set_select_scroll_of_menu(int menu, int on);
int set_visible_of_menu(int menu, int visible);

// Items. That of a list menu is the menu's template, which the next call changes.

item *get_kov_menu_item(int menu, int index);
item *get_kov_menu_item_(int menu, int index); // among those that are no values of a list
item *get_kov_menu_internal_item(int menu, int index);
int update_item_from_template(const item *changed); // keeps the state of a list item; 0 for others

const wchar_t *user_string_of_menu_item_ws(int menu, int index); // as it is shown
const wchar_t *key_text_of_internal_menu_item(int menu, int index);

int visible_of_menu_item(int menu, int index);
int set_visible_of_menu_item(int menu, int index, int visible);
int accessible_of_menu_item_(int menu, int index); // even if it can't be seen
int set_accessible_of_menu_item(int menu, int index, int accessible);
int active_of_menu_item(int menu, int index);
int set_active_of_menu_item(int menu, int index, int active);
int highlight_of_menu_item(int menu, int index);
int set_highlight_of_menu_item(int menu, int index, int highlight);
int set_priority_of_menu_item(int menu, int index, int priority);
int stickiness_of_menu_item(int menu, int index);
int set_stickiness_of_menu_item(int menu, int index, int stickiness);
int color_of_menu_item(int menu, int index);
int set_color_of_menu_item(int menu, int index, int colour);
int set_of_menu_item(int menu, int index);
int set_set_of_menu_item(int menu, int index, int set);
int statistics_of_menu_item(int menu, int index);
int set_statistics_of_menu_item(int menu, int index, int count);
int loadact_of_menu_item(int menu, int index);

// Among the visible items, the place of one, and the one at a place; -1 for none.
int visible_index_of_menu_item(int menu, int index);
int menu_item_of_visible_index(int menu, int visible_index);

// What a function is bound to, apart from what runs it (records.h).
menu_action get_process_action(const action &bound, int *id, int *value, int *kind, std::intptr_t (&words)[6]);
void update_process_action(action *bound, int id, int value, int kind, menu_action function,
                           const std::intptr_t (&words)[6]);

// On the screen.

const char *m_key_text(int slot); // the menu's key
const wchar_t *m_key_text_ws(int slot);
item *get_s_m_item(int slot, int row); // also one that scrolls the menu
int s_m_item_exists(int slot, int row);
const char *s_m_item_text(int slot, int row); // narrow texts are valid until the next call
const char *s_m_item_key_text(int slot, int row);
const wchar_t *s_m_item_key_text_ws(int slot, int row);
int s_m_item_accessible(int slot, int row);
int s_m_item_color(int slot, int row);
int s_m_item_highlight(int slot, int row);
int set_s_m_item_highlight(int slot, int row, int highlight);
int s_m_item_priority(int slot, int row);
int s_m_item_prognum(int slot, int row); // of a function that runs outside the program

// Which of the visible items the first row of an open menu stands for; -1 when no row shows one.
int first_regular_item_in(int menu);
