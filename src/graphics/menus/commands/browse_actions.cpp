#include "graphics/menus/commands/browse_actions.h"

#include "graphics/menus/access.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/table.h"

#include <algorithm>
#include <utility>

namespace {

enum { is_done = 0, is_unknown = 4, no_action = 92 };

item *find_item(const char *menu, const char *name) {
    const int number = find_menu_named(menu);
    return name ? get_kov_menu_item(number, find_item_in_menu_num(number, item_name_to_ws(name).c_str())) : nullptr;
}

int load_action(const char *menu, const char *name, browse_action item::*which, menu_action function,
                const std::intptr_t (&words)[6]) {
    item *target = find_item(menu, name);
    if (!target) return is_unknown;
    browse_action &bound = target->*which;
    bound.function = function;
    std::ranges::copy(words, bound.words);
    bound.count = static_cast<short>(std::ranges::find(words, 0) - words);
    return is_done;
}

int get_action(const char *menu, const char *name, browse_action item::*which, browse_action *out) {
    const item *source = find_item(menu, name);
    if (!source) return is_unknown;
    *out = source->*which;
    return is_done;
}

} // namespace

int kovmenu_browse_action_set(const char *menu, int on) {
    auto *record = get_kov_menu(find_menu_named(menu));
    return record ? std::exchange(record->browse_enabled, on) : -1;
}

int kovmenu_browse_action_enabled(int menu) {
    const auto *record = get_kov_menu(menu);
    return record ? record->browse_enabled : -1;
}

int kovmenu_load_item_enter_action(const char *menu, const char *item, menu_action function,
                                   const std::intptr_t (&words)[6]) {
    return load_action(menu, item, &item::enter_action, function, words);
}

int kovmenu_load_item_exit_action(const char *menu, const char *item, menu_action function,
                                  const std::intptr_t (&words)[6]) {
    return load_action(menu, item, &item::exit_action, function, words);
}

int kovmenu_get_item_enter_action(const char *menu, const char *item, browse_action *out) {
    return get_action(menu, item, &item::enter_action, out);
}

int kovmenu_get_item_exit_action(const char *menu, const char *item, browse_action *out) {
    return get_action(menu, item, &item::exit_action, out);
}

int kovmenu_exec_browse_action(const browse_action *bound) {
    if (!bound || !bound->function) return no_action;
    const std::intptr_t(&words)[6] = bound->words;
    bound->function(words[0], words[1], words[2], words[3], words[4], words[5]);
    return is_done;
}
