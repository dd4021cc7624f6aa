// Forced cascading: when a column is full, its menus are laid out again so that each covers most of the one before.
#pragma once
#include "graphics/menus/layout.h"

// Reserves the place of a menu that is about to be made: 1 when the column was laid out again for it.
int check_menu_screen_place(int menu, unsigned type, int rows, int menus, int column);
int release_menu_screen_place(int menu, int column); // 1 when it was for this menu that the column had changed
void forget_menu_screen_place(int menu);             // the same, but its column stays as it is

int forced_cascading_possible(int column);
int get_forced_cascading(int column); // a cascading_direction
void init_forced_cascading();         // when the columns have changed

// How many main menus of a full column stay as they are. Negative levels count from the newest one on, 0 is never.
int set_forced_cascading_level(int level);
