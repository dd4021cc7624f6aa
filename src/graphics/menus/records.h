// A menu, its items, and what they do.
//
// Menus and items are held by pointer: their records stay where they are when others are made. A menu that is made
// again from strings is a new record under the old number, and items can be removed, so keep numbers, not pointers,
// across whatever may run an application's function.
#pragma once
#include "graphics/menus.h"

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

constexpr int menu_key_length = 39, menu_help_length = 79; // characters, at most

// A function with the six words that it is called with.
struct action {
    int id = 0; // of a function that runs outside the program. It is called with id, value and two zeros instead
    int value = 0;
    menu_action function = nullptr; // null: nothing is bound
    std::intptr_t data = 0;
    std::intptr_t index = 0;
    std::intptr_t arguments = 0; // an address
    std::intptr_t argument_count = 0;
    std::intptr_t second_data = 0;
    std::intptr_t second_value = 0;
    short kind = 0; // 1 or 2: by which call it was bound. Nothing depends on it
};

// All that runs when an item is picked, in this order but for the last: pre-functions, head, main and second action,
// tail. A head or tail of the item takes the place of its menu's.
struct action_set {
    std::vector<action> pre_functions; // one that answers something else than 0 keeps the rest from running
    action item_head_action;
    action main_action;
    action second_action;
    action item_tail_action;
    action post_action;
    int load_kind = 0; // 0 while nothing is bound as main action
};

// What runs while the pointer enters or leaves an item.
struct browse_action {
    menu_action function = nullptr;
    std::intptr_t words[6] = {};
    short count = 0; // of the words before the first 0
};

enum item_kind : short { ordinary_item, list_item };

enum item_priority : short {
    ordinary_priority,
    immediate_priority = 2,    // runs inside whatever loop picks it, and doesn't become its menu's current item
    asynchronous_priority = 3, // runs while a pick is awaited
    immediate_toggle_priority = 4,
    second_immediate_priority = 5, // runs even inside an immediate item that allows it
};

// The texts of a list item. They belong to whoever made the menu.
struct list_item_texts {
    const wchar_t *key = nullptr;
    const wchar_t *label = nullptr;
    const wchar_t *help = nullptr;
};

struct item {
    item_kind kind = ordinary_item;
    std::wstring key;   // upper case: the command that the item issues
    std::wstring label; // on its button; empty for the key
    std::wstring help;
    list_item_texts texts; // in the place of these three in a list item. menu_item_string_ws and its like know both

    int menu = 0;         // the number of the menu that holds it
    int set = 0;          // of which one item is active, in data and toggle menus; 0 for none
    short priority = 0;   // an item_priority
    short stickiness = 0; // its command is repeated until another item is picked
    short visible = 1;    // 0 for a hidden item, which has no row
    short accessible = 1; // 0 for a greyed one, which can't be picked
    short highlight = 0;
    short active = 0;        // selected, in a data or toggle menu
    short colour = -1;       // of the swatch that it is shown with, -1 for none
    unsigned statistics = 0; // how often it was picked

    action_set actions;
    browse_action enter_action;
    browse_action exit_action;
};

// A list menu makes its items from arrays of its caller's. It has one template item, which takes the texts of a value
// when that is asked for; when all items do the same, also the state that the value had.
enum item_access_code { ordinary_menu, no_access_menu, same_action_menu };
using item_access_function = item *(*)(int menu, int index);

struct item_state {
    int set = 0;
    bool accessible = true;
    bool highlight = false;
    bool active = false;
    unsigned statistics = 0;
};

struct item_access_info {
    const wchar_t *const *keys;
    const wchar_t *const *labels;
    const wchar_t *const *helps;
    int (*put_back)(item_access_info *info); // keeps the state of the value that the template stands for
    int current = -1;                        // that value
    int count = 0;
    std::vector<item_state> states; // of same-action menus
    // Values by the capitals of their keys, once one is sought.
    std::unordered_map<std::wstring, std::vector<int>> alike;
    item template_item;
};

enum menu_mode { normal_menu, data_menu, first_toggle_menu, second_toggle_menu, stepping_toggle_menu };

// An item that a program or a user has taken out of the menu, whether the menu had it or not.
enum removal_kind { not_removed, removed_for_good, removed_for_now };
struct removed_item {
    std::wstring key;
    int kind = not_removed;
};

struct menu {
    item title;         // its key is the menu's, its label stands in the frame. Its actions leave the menu
    action head_action; // in front of and behind the actions of the items
    action tail_action;
    std::vector<std::unique_ptr<item>> internal_items; // the two that scroll the menu
    std::vector<std::unique_ptr<item>> items;          // in a list menu those that were added behind the values
    int item_count = 0;                                // with the values of a list menu

    // Of list menus.
    std::unique_ptr<item_access_info> access_info;
    item_access_function item_access = nullptr;
    int item_access_type = ordinary_menu;

    std::wstring file_name; // empty for a menu made from strings or values
    int from_strings = 0;
    int screen_items = -1; // how many rows it gets; -1 for one for each visible item
    int visible = 1;
    int browse_enabled = 0; // whether the enter and exit actions of its items run
    int highlight_type = 0; // 1: highlighted items carry a check mark
    int mode = normal_menu;
    int select_scroll = 0;     // scrolls to items that are typed
    std::wstring default_item; // its key, empty for none
    int default_index = -1;
    std::vector<removed_item> removed_items;
};
