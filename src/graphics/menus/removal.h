// Taking items out of menus, for now or for good, and lists of item keys.
//
// A menu remembers what was taken out, also items that it never had. What is gone for good stays out when the menu is
// read or expanded again; what is gone for now comes back.
#pragma once
#include "graphics/menus/records.h"

// What a menu remembers. Names are compared without regard to case.
const std::vector<removed_item> *get_remove_items_from_menu(int menu); // null for an unknown menu
int get_type_removed_item(int menu, const char *name);                 // a removal_kind
int mark_menu_item_as_removed(int menu, const char *name, int kind);   // 0 for a negative number, else 1
int remove_from_rem_items(int menu, const char *name);                 // forgets what was removed for now: 1, else 0

// Whether an item may be added. What was removed for now is forgotten.
bool check_removed_item(menu *record, const wchar_t *key);

// Removing. 1; 0 for an unknown menu, -1 for one that is open, -2 for an unknown item.
int kovmenu_remove_item(const char *menu, const char *item);
int kovmenu_remove_permanent(const char *menu, const char *item);
int menu_remove_item_(int menu, int index); // by number. 0 where it can't be done, as in list menus

// Only remember it.
int mark_to_be_removed(const char *menu, const char *item);
int mark_to_be_removed_permanent(const char *menu, const char *item);

// The same for all names of a list, which ends with a null. The answer is the menu.
const char *remove_list_of_items(const char *menu, const char *const *names);
const char *remove_list_of_items_permanent(const char *menu, const char *const *names);
const char *mark_list_of_items(const char *menu, const char *const *names);
const char *mark_list_of_items_permanent(const char *menu, const char *const *names);

// Create menus, and remember the items of a file for each of them.
struct menu_table_row; // menu_creation.h
void kovmenu_mark_remove_menus(const menu_table_row *rows);
void kovmenu_mark_remove_permanent_menus(const menu_table_row *rows);

// New lists of names, with a null at their end. The first is null for an unknown menu.
char **create_list_of_items(const char *menu);
char **list_item_keys(const menu &record);
void release_list_of_items(char **list);
char **create_diff_list(const char *const *values, const char *const *keep); // the values that aren't to be kept
void release_diff_list(char **list);

// Create a menu from its file and keep only the items of a list, and those that aren't from that file.
void kovmenu_reduce_items(const char *menu, const char *file, const char *const *keep);
void kovmenu_reduce_items_permanent(const char *menu, const char *file, const char *const *keep);

struct menu_reduction {
    const char *menu; // null ends the rows
    const char *const *keep;
    const char *file;
};
void reduce_items_in_menus(const menu_reduction *rows);
