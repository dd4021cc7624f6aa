// Entries that the framework itself puts into live menus.
#pragma once
#include "uif/types.h"

struct menu_entry {
    const char *name;
    int class_id;
    const wchar_t *label;     // with its mnemonic; null for none
    const wchar_t *help_text; // likewise
};

// Appends an entry; both texts are translated. Null when the menu refuses it. The caller completes it and then makes
// its widget (_uif_create_menu_subcomponent).
uif_component *_uif_add_btn_to_menu_low(uif_component *menu, const menu_entry &entry);

void add_separator_once(uif_component *menu, const char *name); // unless the menu has it

// Null is no entry. Hidden ones stay so when their menu opens.
void show_menu_entry(uif_component *entry, bool shown);

int _uif_menu_cont_vis_user_el(const uif_component *menu); // has it entries of the application
