// The current item of each open menu, and the active one of each set of items.
#pragma once
#include "graphics/menus/records.h"

// What a pick does to an item: it becomes current in its menu, and its active state steps on. 0 when the command path
// is full.
int update_command_path(int menu, int item);

// How the item will look behind that; of its set, the one that was active looks as if it weren't. Then the state
// itself.
void show_next_state(int menu, int item);
void set_next_state(int menu, int item);

// What loops tell their callers of a pick: its menu and item. In a menu that steps through its items, a pick also shows
// the next one, and they are told that one and the picked one.
struct pick_report {
    int first, second;
};
pick_report pick_item_post_action(int menu, int item);

// By name; menus and items as in commands.h, which has the most usual calls.
int kovmenu_set_item_ws(const wchar_t *menu, const wchar_t *item);
int kovmenu_reset_item_ws(const wchar_t *menu, const wchar_t *item);
int kovmenu_set_command(const char *menu, const char *item);
int kovmenu_reset_command(const char *menu);
const char *kovmenu_prev_command_in(const char *menu); // the item that was current before; valid until the next call
int kovmenu_is_item_active(const char *menu, const char *item);
const char *const *kovmenu_active_items(const char *menu); // ends with a null; valid until the next call, or null
