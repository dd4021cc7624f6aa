/*
 * Keeps two records of what was picked: the current and previous item in a menu's open_menu, and
 * the active flags of the items themselves. The calls by name turn names into numbers and leave
 * the work to the helpers on top. Setting an item highlights it, makes it current, lets a stepping
 * menu move on and then marks it active; resetting takes the highlight, the flag and the current
 * item back. A pick goes through update_command_path, which puts the menu on the command path
 * first, because the current item is stored there.
 */
#include "graphics/menus/commands/current_items.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "graphics/commands.h"
#include "graphics/menus/access.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/display.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/menu_types.h"
#include "graphics/menus/modes.h"

#include <utility>

namespace {

// Another item of its set. In a data menu each item is a set of its own, and the search would take long in a list.
int active_in_set_of(int menu, int item) {
    // The answer is -1 for an item without a set, in a data menu, and also when the active item is
    // the given one, so callers can take any other answer as an item to switch off.
    const int set = set_of_menu_item(menu, item);
    int active = -1;
    if (set && !menu_is_datamenu(menu)) inquire_set_of_items(menu, set, &active);
    return active == item ? -1 : active;
}

// The former active item is cleared before the new one is marked, which keeps one active item in a
// set. Switching an item off leaves the others alone, and an item that belongs to no set has no
// active state to change.
void set_active(int menu, int item, int active) {
    if (!set_of_menu_item(menu, item)) return;
    const int before = active ? active_in_set_of(menu, item) : -1;
    if (before >= 0) set_active_of_menu_item(menu, before, 0);
    set_active_of_menu_item(menu, item, active);
}

// With item 3 current, making 5 current leaves previous_item 3 and item 5. Making 5 current once
// more gives 5 for both.
void make_current(open_menu *open, int item) {
    open->previous_item = std::exchange(open->item, item);
}

// Goes down from the newest level to the one that holds the menu, and warns at the first menu in
// between that isn't auxiliary. The menu must be on the path, since nothing else ends the loop;
// update_command_path looks for it first.
void warn_of_main_menu_above(int menu) {
    if (user_run_mode()) return;
    for (int level = num_of_commands_menu(); command_path_menu_id(level) != menu; level--) {
        if (is_auxiliary_menu_type(get_command_level(level)->type)) continue;
        kov_printf("W:update_command_path: wrong sequence of updating\n");
        return;
    }
}

// An unknown name arrives here as a negative number and gives 0, as does a menu that isn't open.
// The report of pick_item_post_action is dropped, for only its step in a stepping menu matters
// here.
int set_item(int menu, int item) {
    open_menu *open = get_open_menu(menu);
    if (!open || item < 0) return 0;
    highlight_item_in_menu(menu, item);
    make_current(open, item);
    pick_item_post_action(menu, item);
    set_active(menu, item, 1);
    return 1;
}

void reset_one(int menu, int item) {
    dehighlight_item_in_menu(menu, item);
    set_active(menu, item, 0);
    open_menu *open = get_open_menu(menu);
    if (open && open->item == item) open->item = -1;
}

// Items that are neither highlighted nor active are passed over, so the current item is cleared
// separately at the end.
int reset_items(int menu) {
    if (menu < 0) return 0;
    for (int i = 0; i < items_count_of_menu(menu); i++)
        if (highlight_of_menu_item(menu, i) || active_of_menu_item(menu, i)) reset_one(menu, i);
    if (open_menu *open = get_open_menu(menu)) open->item = -1;
    return 1;
}

int reset_item(int menu, int item) {
    if (item < 0) return 0;
    reset_one(menu, item);
    return 1;
}

} // namespace

int update_command_path(int menu, int item) {
    if (get_open_menu(menu))
        warn_of_main_menu_above(menu);
    else if (!add_menu_command(menu, 0))
        return 0;
    // Looked up again, because the menu may have been added to the path only just now.
    make_current(get_open_menu(menu), item);
    set_next_state(menu, item);
    return 1;
}

// Changes the look alone, and has to run before set_next_state: once the flags have moved on,
// active_in_set_of would no longer find the item whose highlight must go.
void show_next_state(int menu, int item) {
    const int before = active_in_set_of(menu, item);
    if (before >= 0) dehighlight_item_in_menu(menu, before);
    next_active_of_menu_item(menu, item) ? highlight_item_in_menu(menu, item) : dehighlight_item_in_menu(menu, item);
}

void set_next_state(int menu, int item) {
    set_active(menu, item, next_active_of_menu_item(menu, item));
}

// In a stepping menu the first number is the item stepped to and not a menu, so a reader of the
// report has to know the mode.
pick_report pick_item_post_action(int menu, int item) {
    if (item < 0 || mode_of_menu(menu) != stepping_toggle_menu) return {menu, item};
    const toggle_step step = set_menu_toggle_item(menu, item, 1);
    return {step.to, step.from};
}

int kovmenu_set_item_ws(const wchar_t *menu, const wchar_t *item) {
    const int number = find_menu_(menu);
    return set_item(number, find_item_in_menu_num(number, item));
}

int kovmenu_set_item(const char *menu, const char *item) {
    const int number = find_menu_named(menu);
    return item ? set_item(number, find_item_in_menu_num(number, item_name_to_ws(item).c_str())) : 0;
}

int kovmenu_set_command(const char *menu, const char *item) {
    return kovmenu_set_item(menu, item);
}

// A null item resets the whole menu, while a name that isn't found gives 0 and changes nothing.
int kovmenu_reset_item_ws(const wchar_t *menu, const wchar_t *item) {
    const int number = find_menu_(menu);
    return item ? reset_item(number, find_item_in_menu_num(number, item)) : reset_items(number);
}

int kovmenu_reset_item(const char *menu, const char *item) {
    const int number = find_menu_named(menu);
    return item ? reset_item(number, find_item_in_menu_num(number, item_name_to_ws(item).c_str()))
                : reset_items(number);
}

int kovmenu_reset_command(const char *menu) {
    return kovmenu_reset_item(menu, nullptr);
}

// The static string keeps the text alive after the return. A menu that isn't open gives an empty
// text, not a null.
const char *kovmenu_prev_command_in(const char *menu) {
    static std::string key;
    const int number = find_menu_named(menu);
    const open_menu *open = get_open_menu(number);
    return (key = open ? to_narrow(key_text_of_menu_item(number, open->previous_item)) : "").c_str();
}

int kovmenu_is_item_active(const char *menu, const char *item) {
    const int number = find_menu_named(menu);
    if (!item || !get_open_menu(number)) return 0;
    return active_of_menu_item(number, find_item_in_menu_num(number, item_name_to_ws(item).c_str()));
}

const char *const *kovmenu_active_items(const char *menu) {
    static std::vector<std::string> keys;
    static std::vector<const char *> list;
    const int number = find_menu_named(menu);
    if (!get_open_menu(number)) return nullptr;
    keys.clear();
    // All keys are collected before an address is taken, since a growing vector moves its strings
    // and would leave the pointers in the list dangling.
    for (int i = 0; i < items_count_of_menu(number); i++)
        if (active_of_menu_item(number, i)) keys.push_back(to_narrow(key_text_of_menu_item(number, i)));
    list.clear();
    for (const std::string &key : keys)
        list.push_back(key.c_str());
    list.push_back(nullptr);
    return list.data();
}
