// Binds functions to items, which then run them in the order of action_set (menus/records.h). Each call answers 1, or 0
// for an unknown menu or item. Names of items mean:
//
//     "#HEAD", "#TAIL"          what runs in front of and behind the items' actions (main actions only)
//     the menu's own name       its title, whose action leaves the menu
//     "#ALL"                    all values of a list menu
//     "#S^MENU", "#S!MENU"      the items that scroll the menu (main actions only)
//     any other                 the item of that key
//
// The source is menus/binding.cpp.
#pragma once
#include "graphics/menus.h"

// The main action. It also takes away the second one, and the item's own head and tail. menus.h has the most usual
// call.
int kovmenu_on_button_2(const char *menu, const char *item, menu_action function, std::intptr_t data,
                        std::intptr_t index);
int kovmenu_on_button_ws(const wchar_t *menu, const wchar_t *item, menu_action function, std::intptr_t data,
                         std::intptr_t index);
int kovmenu_on_button_ws_2(const wchar_t *menu, const wchar_t *item, menu_action function, std::intptr_t data,
                           std::intptr_t index);
int kovmenu_load_action(const char *menu, const char *item, menu_action function, std::intptr_t data,
                        std::intptr_t index, std::intptr_t arguments, std::intptr_t argument_count,
                        std::intptr_t second_data, std::intptr_t second_value);

// A whole menu at once. The first row has the menu's name, and so binds its title; one with an empty name ends them.
struct menu_button {
    const char *name;
    menu_action function;
    std::intptr_t data, index;
};
const menu_button *kovmenu_on_buttons_array(const menu_button *rows); // answers its argument
const menu_button *kovmenu_get_buttons_array_elem(const menu_button *rows, const char *name);

// The other actions of an item. It has one pre-function of this program.
int kovmenu_on_head(const char *menu, const char *item, menu_action function, std::intptr_t data, std::intptr_t index);
int kovmenu_on_tail(const char *menu, const char *item, menu_action function, std::intptr_t data, std::intptr_t index);
int kovmenu_on_tail_2(const char *menu, const char *item, menu_action function, std::intptr_t data,
                      std::intptr_t index);
int kovmenu_load_pre_func(const char *menu, const char *item, menu_action function, std::intptr_t data,
                          std::intptr_t index);
int kovmenu_load_post_func(const char *menu, const char *item, menu_action function, std::intptr_t data,
                           std::intptr_t index);

// Functions that run outside the program, which an application knows by their ids, and calls with
// "kovmenu_call_foreign_func". 0 as long as nobody has bound that. An item has a pre-function for each id.
int kovmenu_load_action_ext(const char *menu, const char *item, int id, int value);
int kovmenu_load_pre_func_ext(const char *menu, const char *item, int id, int value);
