// Help for menu items. The calls that the toolkit installs stand in menus.h.
#pragma once
#include "graphics/menu_row.h"

#include <string>

int hlp_able();

// The line of help of an item; with its menu and its key in front where users want that. Null for an unknown one. Valid
// until the next call.
const wchar_t *s_m_item_shorthelp(int slot, int row);
const wchar_t *kovmenu_item_shorthelp(int menu, int index);
std::wstring hlp_get_message(const menu_row &item); // as far as the help window has room for it

// Whole texts come from the browser, from the application, or from a help file; the index "hlpfiles.txt" names that for
// a key. 1 when something was shown.
int kov_display_help(int program, const wchar_t *help_key);
int display_help_file(const wchar_t *name);
