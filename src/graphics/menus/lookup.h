// Finding menus and items by what they are called. The calls that other rooms make stand in menus.h.
//
// Keys are compared without regard to case, in their first 39 characters; where several match, one that is exactly the
// same goes first. -1 is none.
#pragma once
#include "graphics/menus/records.h"

#include <climits>

bool is_same_key(const wchar_t *a, const wchar_t *b, int length = INT_MAX); // whatever their case, in any language

int find_item_in_menu_num(int menu, const wchar_t *item_key);
int find_whole_item_in_menu_num(int menu, const wchar_t *text); // whose key is all of a text, however long that is
int find_command_in_menu_num(int menu, const wchar_t *command); // see below
int find_internal_item_in_menu_num(int menu, const wchar_t *key);
int find_menu_item_(const wchar_t *menu_key, const wchar_t *item_key);
int find_menu_item_str(const char *menu_key, const char *item_key);

// A name as it may stand in a record.
std::wstring item_name_to_ws(const char *name);
int find_menu_named(const char *menu); // also for a null name, which no menu has

// Among the menus on the screen, from the newest on. The answer is a slot.
int find_active_menu_ws_(const wchar_t *menu_key);
int find_active_menu_(const char *menu_key);
int find_menu_of_item_ws(const wchar_t *item_key, int *item); // also when the item itself isn't shown
int find_menu_of_item(const char *item_key, int *item);
int find_active_menu_item_(const wchar_t *menu_key, const wchar_t *item_key, int *slot, int *item); // 1 when found

// The same among their rows.
int find_active_item_in_menu_(int slot, const wchar_t *item_key);
int find_active_menu_of_item(const wchar_t *item_key, int *row);
int find_screen_menu_item_(const wchar_t *menu_key, const wchar_t *item_key, int *slot, int *row); // 1 when found

// A command names an item, and perhaps its menu: "ITEM" or "ITEM@MENU". One that begins with "/" is all item; so is one
// that names a file such as "a@b.txt", which only the menu can tell: look for the whole text first.
struct command_parts {
    std::wstring item, menu;
};
command_parts menu_item_from_full_command(const wchar_t *command);
std::wstring full_command_from_menu_item(const wchar_t *item_key, const wchar_t *menu_key); // the menu may be null

constexpr wchar_t leave_command[] = L"#"; // leaves the newest menu

// Without the menu where that would be found anyway. A text of a list may look like the command above.
std::wstring menu_item_to_cur_command(int menu, int item);
