/*
 * Binds functions to menus and their items by name. The public calls pack their arguments into an
 * action, and the helpers find the target and store it there as its main action, or as one that
 * runs beside it. Binding a main action clears some of the others, so it has to come before the
 * calls that add those. Each change ends with update_item_from_template, without which a list item
 * would lose it.
 */
#include "graphics/menu_binding.h"
#include "graphics/menus/records.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/function_registry.h"
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "graphics/menus/access.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/removal.h"
#include "graphics/menus/table.h"

#include <algorithm>

namespace {

// Members that aren't given here keep their defaults; kovmenu_load_action fills in more of them
// afterwards.
action bind(menu_action function, std::intptr_t data, std::intptr_t index, int kind) {
    action bound;
    bound.function = function;
    bound.data = data;
    bound.index = index;
    bound.kind = static_cast<short>(kind);
    return bound;
}

// Without a function while nobody can call such functions.
action bind_foreign(int id, int value) {
    action bound;
    bound.id = id;
    bound.value = value;
    bound.kind = 2;
    constexpr char caller[] = "kovmenu_call_foreign_func";
    if (kov_is_bound(caller)) bound.function = kov_call_as<std::remove_pointer_t<menu_action>>(caller);
    return bound;
}

// The menu's own key comes first and means its title, so an item with the same key can't be
// reached here. The name #ALL stands for the template, which is null for menus without
// access_info. Other names are looked up among the items.
item *find_target(int menu, const wchar_t *name) {
    if (is_same_key(name, key_text_of_menu(menu))) return get_kov_menu_title(menu);
    if (!wu_strcmp(name, L"#ALL")) return get_kov_menu_templ_item(menu);
    return get_kov_menu_item(menu, find_item_in_menu_num(menu, name));
}

// Users get no message, and neither does a name that was removed from this menu on purpose, since
// programs may go on binding it.
void warn_of_unknown_item(int menu, const wchar_t *name) {
    if (user_run_mode() || get_type_removed_item(menu, to_narrow(name).c_str())) return;
    kov_printf("W-kovmenu_on_button can not find %ws-%ws\n", key_text_of_menu(menu), name);
}

// Answers 1 when the action was stored and 0 otherwise. A number that isn't negative must belong
// to an existing menu, because the head and tail pointers are used without a test for null.
int bind_main_action(int menu, const wchar_t *name, const action &bound) {
    if (menu < 0) return 0;
    if (!wu_strcmp(name, L"#HEAD")) return *get_kov_menu_head(menu) = bound, 1;
    if (!wu_strcmp(name, L"#TAIL")) return *get_kov_menu_tail(menu) = bound, 1;

    // Internal items are tried first, so one of them hides an ordinary item, or the menu's title,
    // with the same name.
    item *target = get_kov_menu_internal_item(menu, find_internal_item_in_menu_num(menu, name));
    if (!target) target = find_target(menu, name);
    if (!target) {
        warn_of_unknown_item(menu, name);
        return 0;
    }
    action_set &actions = target->actions;
    actions.main_action = bound;
    // A new main action starts without the second, head and tail actions of the one before. Call
    // kovmenu_on_head and kovmenu_on_tail after kovmenu_on_button, or what they bound is gone.
    // Pre-functions and the post action are left alone and survive.
    actions.second_action = actions.item_head_action = actions.item_tail_action = {};
    actions.load_kind = bound.kind;
    update_item_from_template(target);
    return 1;
}

int bind_main_action(const char *menu, const char *name, const action &bound) {
    return name ? bind_main_action(find_menu_named(menu), item_name_to_ws(name).c_str(), bound) : 0;
}

// Lets work change the other actions of an item.
template <class Work> int change_actions(const char *menu, const char *name, Work work) {
    const int number = find_menu_named(menu);
    if (number < 0 || !name) return 0;
    const std::wstring key = item_name_to_ws(name);
    item *target = find_target(number, key.c_str());
    if (!target) {
        warn_of_unknown_item(number, key.c_str());
        return 0;
    }
    work(target->actions);
    update_item_from_template(target);
    return 1;
}

// Takes the member to replace as a pointer, so head, tail and post actions share one path. The
// main action and load_kind stay as they were.
int bind_other_action(const char *menu, const char *name, action action_set::*which, const action &bound) {
    return change_actions(menu, name, [&](action_set &actions) { actions.*which = bound; });
}

// Pre-functions are told apart by id alone. Binding id 7 twice leaves one entry, at its first
// place but with the newer value, while ids 7 and 8 leave two in the order they were added.
int bind_pre_function(const char *menu, const char *name, const action &bound) {
    return change_actions(menu, name, [&](action_set &actions) {
        const auto known = std::ranges::find(actions.pre_functions, bound.id, &action::id);
        if (known == actions.pre_functions.end())
            actions.pre_functions.push_back(bound);
        else
            *known = bound;
    });
}

} // namespace

int kovmenu_on_button(const char *menu, const char *item, menu_action function, std::intptr_t data,
                      std::intptr_t index) {
    return bind_main_action(menu, item, bind(function, data, index, 1));
}

// Differs from kovmenu_on_button only in the kind, 2 instead of 1, which also becomes the item's
// load_kind.
int kovmenu_on_button_2(const char *menu, const char *item, menu_action function, std::intptr_t data,
                        std::intptr_t index) {
    return bind_main_action(menu, item, bind(function, data, index, 2));
}

// Wide names are used as they are, while the narrow calls pass theirs through item_name_to_ws
// first.
int kovmenu_on_button_ws(const wchar_t *menu, const wchar_t *item, menu_action function, std::intptr_t data,
                         std::intptr_t index) {
    return bind_main_action(find_menu_(menu), item, bind(function, data, index, 1));
}

int kovmenu_on_button_ws_2(const wchar_t *menu, const wchar_t *item, menu_action function, std::intptr_t data,
                           std::intptr_t index) {
    return bind_main_action(find_menu_(menu), item, bind(function, data, index, 2));
}

int kovmenu_load_action(const char *menu, const char *item, menu_action function, std::intptr_t data,
                        std::intptr_t index, std::intptr_t arguments, std::intptr_t argument_count,
                        std::intptr_t second_data, std::intptr_t second_value) {
    action bound = bind(function, data, index, 2);
    bound.arguments = arguments;
    bound.argument_count = argument_count;
    bound.second_data = second_data;
    bound.second_value = second_value;
    return bind_main_action(menu, item, bound);
}

// The first row names the menu for all rows, and an empty name ends the array. With the rows FILE,
// OPEN and an empty one, the first step binds FILE in menu FILE, which find_target takes as its
// title, and the second binds OPEN in it. A row that can't be bound doesn't stop the rest.
const menu_button *kovmenu_on_buttons_array(const menu_button *rows) {
    for (const menu_button *row = rows; *row->name; row++)
        kovmenu_on_button_2(rows->name, row->name, row->function, row->data, row->index);
    return rows;
}

// The answer points into the caller's array, at the first row with this name. The array must end
// with an empty name here too.
const menu_button *kovmenu_get_buttons_array_elem(const menu_button *rows, const char *name) {
    for (; *rows->name; rows++)
        if (!u_strcmp(rows->name, name)) return rows;
    return nullptr;
}

int kovmenu_on_head(const char *menu, const char *item, menu_action function, std::intptr_t data, std::intptr_t index) {
    return bind_other_action(menu, item, &action_set::item_head_action, bind(function, data, index, 1));
}

int kovmenu_on_tail(const char *menu, const char *item, menu_action function, std::intptr_t data, std::intptr_t index) {
    return bind_other_action(menu, item, &action_set::item_tail_action, bind(function, data, index, 1));
}

int kovmenu_on_tail_2(const char *menu, const char *item, menu_action function, std::intptr_t data,
                      std::intptr_t index) {
    return bind_other_action(menu, item, &action_set::item_tail_action, bind(function, data, index, 2));
}

int kovmenu_load_pre_func(const char *menu, const char *item, menu_action function, std::intptr_t data,
                          std::intptr_t index) {
    return bind_pre_function(menu, item, bind(function, data, index, 1));
}

int kovmenu_load_post_func(const char *menu, const char *item, menu_action function, std::intptr_t data,
                           std::intptr_t index) {
    return bind_other_action(menu, item, &action_set::post_action, bind(function, data, index, 1));
}

// Without a function to call, this answers 0 before it looks for the item, so an action that was
// bound earlier stays in place.
int kovmenu_load_action_ext(const char *menu, const char *item, int id, int value) {
    const action bound = bind_foreign(id, value);
    return bound.function ? bind_main_action(menu, item, bound) : 0;
}

int kovmenu_load_pre_func_ext(const char *menu, const char *item, int id, int value) {
    const action bound = bind_foreign(id, value);
    return bound.function ? bind_pre_function(menu, item, bound) : 0;
}
