// Menus come on the screen, and leave it. menus.h and commands.h have the most usual calls.
//
// Types are those of menu_types.h. A menu shows at most 18 rows, unless a call gives their number: then it may be 22.
#pragma once
#include "graphics/menus.h"

// Each answers the slot, -1 when it can't be done; a menu that is on the screen stays where it is. A suffix is a type
// of objects, whose word stands behind the menu's title; -1 for none.
int kovmenu_make_subset(unsigned type, const char *menu, int most_rows); // at least 3 are allowed
int kovmenu_make_var_title(unsigned type, const char *menu, int suffix); // runs its default item for that suffix
int kovmenu_make_var_title_subset(unsigned type, const char *menu, int suffix, int most_rows);
int kovmenu_make_var_title_size(unsigned type, const char *menu, int suffix, int rows);

// Several menus in one frame. The names end with a null or an empty one; an unknown one ends the program. Answers how
// many there are.
int kovmenu_make_compound(const char *const *menus);
int kovmenu_make_compound_titled(const char *const *menus); // a row with its title above each but the first
int kovmenu_make_compound_attr(const char *const *menus, unsigned attributes);

// Puts a menu of the command path on the screen in a column, -1 for the current one. A compound menu gives how many
// items and menus it has in all. Answers the slot, or -1.
int _kovmenu_make_(int column, unsigned type, const wchar_t *menu, int total_items, int rows, int first_row,
                   int total_menus, int title_suffix);
void reset_menu(int menu); // can be seen; all its items can be picked, and none is

int kovmenu_done();                  // leaves the newest menu: 0 when there is none
void trp_exit_menu();                // what is done for each menu when an error is raised
int kovmenu_is_up(const char *menu); // whether it is on the screen

// An action that does nothing but leave the newest menu: what titles usually do.
int leave_menu(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t);

// A menu can stand for a dialog: it has no window, and its commands come from there.
const char *kovmenu_plchldr_prefix(); // how its name begins
int kovmenu_top_cmd_from_dlg();       // whether the next command is one of a dialog

int pop_menu_window(int slot); // raises it
int pop_all_active_menus();    // -1 when there is none
