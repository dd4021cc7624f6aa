// Menus come into being: from a file (menus/files.h), from texts, or from a list of values. Each call answers the
// menu's number, -1 when there is none. None of them shows the menu.
//
// Arrays of texts end with a null or an empty text; those of helps and labels may be null. A menu that was made from
// texts or values can be made again, which replaces it, also on the screen as long as it has enough items for its rows.
// The source is menus/creation.cpp.
#pragma once
#include "graphics/menus.h"

int kovmenu_create_from_strings(const char *menu, const wchar_t *const *keys, const wchar_t *const *helps,
                                const wchar_t *const *labels, const wchar_t *title); // the title may be null

// Add items. The first answers -1 when the file has an item that the menu has already, or that was removed.
int kovmenu_expand(const char *menu, const char *file);
int kovmenu_expand_from_strings(const char *menu, const wchar_t *const *keys, const wchar_t *const *helps,
                                const wchar_t *const *labels);

// The same without touching the menu's head and tail actions. 0 for null keys.
int add_items_from_strings(int menu, const wchar_t *const *keys, const wchar_t *const *helps,
                           const wchar_t *const *labels);

// What a program changes in menus that come from files. A row without items is skipped, one without a menu ends the
// rows.
struct menu_table_row {
    const char *menu, *file;
    const char *items; // a menu file, too
};
void kovmenu_expand_menus(const menu_table_row *rows);

// A menu of values. The texts stay the caller's, and must live as long as the menu. In a same-action menu each item has
// a state of its own; an action bound to "#ALL" is that of all of them, and gets the value's index.
int kovmenu_create_list_menu(const char *menu, const wchar_t *const *keys, const wchar_t *const *helps,
                             const wchar_t *const *labels, const wchar_t *title, int access_code);
