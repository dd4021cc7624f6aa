// What programs change in menus while they run: which items can be seen and picked, how a pick runs them, and their
// order. Calls that name a menu or an item answer 1, or 0 for an unknown one; "refused" is 0 as well.
#pragma once
#include "graphics/menus/records.h"

bool is_menu_open(int menu); // also while it is off the screen for a while

// Whether items can be seen. Refused for an open menu, whose rows would no longer fit.
int kovmenu_set_visibility(const char *menu, int visible);
int kovmenu_reset_visibility(const char *menu);
int menu_set_visibility(int menu, int visible); // by number, of any menu
int menu_reset_visibility(int menu);
int menu_set_reset_override(int on); // while it is on, these two change nothing. Answers the value before
int kovmenu_inquire_item_visible(const char *menu, const char *item); // -1 for an unknown one

// Whether items can be picked, in a menu on the screen. An item that can't be seen can't be picked either.
int kovmenu_make_item_accessible(const char *menu, const char *item);
int kovmenu_make_accessible(const char *menu); // all its items
int kovmenu_make_inaccessible(const char *menu);
const char *kovmenu_make_items_acc(const char *menu, const char *const *items); // a null or an empty name ends the list
const char *kovmenu_make_items_inacc(const char *menu, const char *const *items);
int kovmenu_inquire_item_access(const char *menu, const char *item); // -1 for an unknown one

// How a pick runs an item: see item_priority. Sticky items run again and again, until another one is picked; with the
// menu's own name all its items become so, which is refused for an open menu.
int kovmenu_priority(const char *menu, const char *item, int priority);
int kovmenu_set_item_immediate(const char *menu, const char *item, int on);
int menu_set_item_sticky(const char *menu, const char *item, int on);

// Moves an item to a place among the others. Negative places count from the end; those beyond an end stand for it.
int kovmenu_set_item_location(const char *menu, const char *item, int position); // refused for an open menu
int menu_set_item_location_(int menu, int index, int position);
int menu_reverse_items(int menu);

// The item that runs when its menu comes on the screen.
int set_kov_menu_default_item(int menu, const wchar_t *key); // 99 for an unknown one. Null or an empty key: none
const wchar_t *get_kov_menu_default_item(int menu);          // null also while it can't be picked
void reset_default_menu_item(int menu);                      // after items were moved or removed
