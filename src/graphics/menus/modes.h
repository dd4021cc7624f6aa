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

// The current state of a toggle menu on the screen.

const char *kovmenu_get_toggle_item(const char *menu);           // its key, valid until the next call; null without one
int kovmenu_set_toggle_item(const char *menu, const char *item); // 0 for an unknown menu or item

// A null item is the current one; with advance the next item that can be picked follows it.
int kovmenu_set_toggle_item_(const char *menu, const char *item, int advance);

struct toggle_step {
    int to, from; // items; `to` is -1 when the menu shows none that could be toggled
};
toggle_step set_menu_toggle_item(int menu, int item, int advance); // -1 is the current one

// Steps on as a pick does, and writes that to the trail; in a replay the trail says to which item.
int kovmenu_next_toggle_item(const char *menu);

// For lists that programs show as menus, with a mark at each item that is switched on.
struct toggle_list {
    const char *menu;
    int *flags;
    const char *const *commands; // the items' keys
    int (*picked)(void *data, int index);
    void *data;
};
int toggle_list_pick(toggle_list *list, int index); // switches one; answers what `picked` does
