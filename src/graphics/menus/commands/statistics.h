// How often each item was picked, for a file that shows how menus are used.
#pragma once

int incr_statistics_of_menu_item(int menu, int item);  // answers the menu
int set_menu_statistics_filename(const wchar_t *file); // without one, or with an empty one, nothing is written
int write_statistics(int value);                       // answers its argument
