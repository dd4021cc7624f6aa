// What users want changed in the menus that programs bring: new items, which run a sequence of commands from the
// keyboard or a shell command, items that are to go, sticky ones and default ones. The wishes are kept, and applied to
// a menu when it is made or expanded, and, where they have changed while it was open, when it is left. menus.h has the
// calls that make them.
#pragma once

enum user_item_kind { only_attributes, item_to_remove, item_to_add, exec_button };

// Adds a wish for an item, or changes the one that there is. Texts may be null. Answers its index.
int add_user_item_def(const wchar_t *menu, const wchar_t *item, const wchar_t *help, const wchar_t *sequence, int kind);

// Applies all wishes for a menu, or takes them back: how many that could be done for, -1 for a menu that is unknown or
// open.
enum user_item_mode { apply_user_items, undo_user_items };
int make_run_time_menu_change(const wchar_t *menu, int mode);

const wchar_t *get_default_item_from_array(const wchar_t *menu); // which item users want to be the default, or null

// Lets the exec buttons of a menu run their commands; until then they refuse. How many there are, -1 for an unknown
// menu.
int kovmenu_load_execbutton(const char *menu);
