/*
 * Lets one template item stand for a whole list of values. new_item_access_info counts the values
 * and fills in the record; after that the access function of a row writes the value asked for into
 * the template, notes its index in current and hands out a pointer to the template. The put_back
 * function files the template's state under that index again. As all values share the template,
 * what a caller got for one value is overwritten when the next is asked for.
 */
#include "graphics/menus/list_menus.h"

#include "graphics/menus/access.h"
#include "graphics/menus/table.h"

#include <algorithm>

namespace {

bool has_value(const item_access_info &info, int index) {
    return index >= 0 && index < info.count;
}

// Behind the values there may be items of the usual kind.
item *no_item_access_func(int menu, int index) {
    item_access_info *info = get_kov_menu(menu)->access_info.get();
    // With 5 values, index 7 is the usual item 2.
    if (!has_value(*info, index)) return get_kov_menu_item_(menu, index - info->count);
    info->current = index;
    // Texts and the index of the main action are all that changes from value to value; the rest of
    // the template stays as it was.
    info->template_item.texts = {info->keys[index], info->labels[index], info->helps[index]};
    info->template_item.actions.main_action.index = index;
    return &info->template_item;
}

int no_item_put_back_func(item_access_info *) {
    return 1;
}

item *same_action_access_func(int menu, int index) {
    item *found = no_item_access_func(menu, index);
    const item_access_info *info = get_kov_menu(menu)->access_info.get();
    // A usual item carries its own state, and states has no entry for an index behind the values.
    if (found != &info->template_item) return found;
    const item_state &state = info->states[index];
    found->set = state.set;
    found->accessible = state.accessible;
    found->highlight = state.highlight;
    found->active = state.active;
    found->statistics = state.statistics;
    return found;
}

int same_action_put_back_func(item_access_info *info) {
    // Unless current stands for a value there is no entry to write to.
    if (!has_value(*info, info->current)) return 0;
    const item &changed = info->template_item;
    info->states[info->current] = {changed.set, changed.accessible != 0, changed.highlight != 0, changed.active != 0,
                                   changed.statistics};
    return 1;
}

// Needs the final count, so it has to run after the keys are counted.
void same_action_item_info_init(item_access_info *info) {
    info->states.resize(info->count);
}

constexpr item_access_row item_access_type[] = {
    {no_access_menu, "no access", no_item_access_func, no_item_put_back_func, nullptr},
    {same_action_menu, "same action", same_action_access_func, same_action_put_back_func, same_action_item_info_init},
};

} // namespace

const item_access_row *get_item_access_type_info(int code) {
    const auto *row = std::ranges::find(item_access_type, code, &item_access_row::code);
    return row == std::end(item_access_type) ? nullptr : row;
}

std::unique_ptr<item_access_info> new_item_access_info(const item_access_row &access, int menu,
                                                       const wchar_t *const *keys, const wchar_t *const *helps,
                                                       const wchar_t *const *labels) {
    auto info = std::make_unique<item_access_info>();
    info->keys = keys;
    // Labels come first, because missing helps fall back on them, and so perhaps on the keys.
    info->labels = labels ? labels : keys;
    info->helps = helps ? helps : info->labels;
    info->put_back = access.put_back;
    // A null or an empty key ends the list.
    while (keys[info->count] && *keys[info->count])
        info->count++;
    if (access.initialize) access.initialize(info.get());
    info->template_item.kind = list_item;
    info->template_item.menu = menu;
    return info;
}
