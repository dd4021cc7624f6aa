// The table of all menus. A menu's number is its place there, and never changes.
#pragma once
#include "graphics/menus/records.h"

menu *get_kov_menu(int number); // null for a number that no menu has

int append_kov_menu(std::unique_ptr<menu> added); // answers its number
void replace_kov_menu(int number, std::unique_ptr<menu> record);

void drop_kov_menu(int number); // nobody has this number then, and those of other menus stay

// Drops all menus from this number on: 0 when there are none.
int shrink_kov_menus(int size);

// An item as it is before anybody has said anything about it. A list item takes its texts from its menu's values.
void init_item(item *record, item_kind kind);

// The key of an item, empty for none. Searches look at all keys of a menu, and so leave the template of a list menu
// alone.
const wchar_t *item_key(const menu &record, int index);

// What an item is called. The last two hand out a narrow text that the next call overwrites.
const wchar_t *menu_item_string_ws(const item &record); // its key
const wchar_t *menu_item_text_ws(const item &record);   // what its button shows
const wchar_t *menu_item_shorthelp(const item &record);
const char *menu_item_string(const item &record);
const char *menu_item_text(const item &record);

// Filling a record that nobody else knows yet, or adding to one.
class item_adder {
public:
    explicit item_adder(menu *record);

    item *find(const std::wstring &key) const; // exactly this key, among those that are no values; null for none
    void append(std::unique_ptr<item> added);

private:
    menu *record;
    std::unordered_map<std::wstring, item *> known;
};
void clear_menu_actions(menu *record); // the menu's head and tail

// The items that scroll a menu with more items than rows. They are made with the menu, and named after it.
enum scroll_item { scroll_up_item, scroll_down_item };
std::wstring form_internal_item_name(scroll_item which, const wchar_t *menu_key);
void make_internal_items(menu *record, int number);
int is_scroll_up_item(const wchar_t *key);
int is_scroll_down_item(const wchar_t *key);
int is_internal_item(const wchar_t *key);
