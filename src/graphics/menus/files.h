// Menu files, "NAME.mnu": three lines for the menu's title, and three for each item, until one begins with an empty
// line.
//
//     SAVE#ALL Alles#sichern     the key, and perhaps a translated label; "#" stands for a blank
//     Saves all open parts       help
//     Sichert alle Teile         translated help; none when it is empty or begins with "#"
#pragma once
#include "files/vzo/kov_file.h"
#include "graphics/menus/records.h"

enum menu_load_mode { create_menu, expand_menu, read_menu_items };

// Reads a file into a menu's record; null stands for the one that it was made from. Without a file or a title the
// program ends. An item that the menu has already, or that was removed for good, is left out: when that happens to a
// menu that is expanded, the answer is 0, else 1.
int load_menu_file(menu *record, int number, menu_load_mode mode, const char *file);
int load_kov_menu_ptr(menu *record, const char *file); // only its title and items

// The next three lines of an open file: 0 at the end of the menu. The second hands out the same item each time, or
// null.
int load_menu_item(item *record, KovFile *file);
item *load_tmp_item(KovFile *file);

// The keys of a file's items, for release_list_of_items; null for a null name.
char **create_list_of_builtin_items(const char *file);
