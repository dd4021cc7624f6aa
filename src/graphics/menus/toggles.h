// Toggle menus, which show one item as their current state.
#pragma once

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

// What a drawing is called in menus: two keys of the message catalogue, the second one for its short name. Keys of more
// than 31 characters are refused with 0.
int kovmenu_set_drawing_name(const char *name, const char *short_name);

// For lists that programs show as menus, with a mark at each item that is switched on.
struct toggle_list {
    const char *menu;
    int *flags;
    const char *const *commands; // the items' keys
    int (*picked)(void *data, int index);
    void *data;
};
int toggle_list_pick(toggle_list *list, int index); // switches one; answers what `picked` does
