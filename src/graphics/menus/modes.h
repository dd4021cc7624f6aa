// Menus that hold a choice instead of running commands. In a data menu each item is switched on and off by itself; a
// toggle menu shows one item, its current state, and a pick steps to the next.
#pragma once
#include "graphics/menus/records.h"

// The modes are those of menu_mode. 1, or 0 for an unknown menu or mode, or an open menu unless it is forced.
int kovmenu_set_mode(const char *menu, int mode);
int kovmenu_set_mode_ws(const wchar_t *menu, int mode, int force);
int kovmenu_set_data_mode(const char *menu, int checked); // checked: active items carry a check mark. Answers 0 or 1
int kovmenu_set_toggle_mode(const char *menu, int stepping);

// Also for an open menu: between the normal and the data mode.
int kovmenu_reset_mode(const char *menu, int mode);

int menu_is_datamenu(int menu);
int menu_is_toggle_menu(int menu);

// Items with the same set: of these, one is active at a time.
int inquire_set_of_items(int menu, int set, int *active); // how many; the active one or -1
int next_active_of_menu_item(int menu, int index);        // what a pick would make of its active state
