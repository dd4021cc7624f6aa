/*
 * Changes which items of a menu can be seen and picked, how they run and in what order they stand.
 * Names become a menu number and an index in find_named, and find_named_on_screen narrows this to
 * menus that have a slot. Access is stored and the row redrawn at once, whereas named calls that
 * would change the rows of an open menu are refused. The default item is kept as a key and an
 * index together, so moving items ends with reset_default_menu_item, which finds the index again.
 */
#include "graphics/menus/item_state.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/narrow_strings.h"
#include "graphics/menus/access.h"
#include "graphics/menus/display.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/removal.h"
#include "graphics/menus/rows.h"
#include "graphics/menus/table.h"

#include <algorithm>
#include <utility>

namespace {

// While this isn't 0, menu_set_visibility answers 1 without doing anything. Single items can still
// be shown and hidden.
int reset_override = 0;

struct named_item {
    int menu = -1, index = -1;
    // The index decides. When the menu is known and the item isn't, the number of the menu is
    // filled in but the whole counts as not found.
    explicit operator bool() const { return index >= 0; }
};

named_item find_named(const char *menu, const char *item) {
    const int number = find_menu_named(menu);
    if (number < 0 || !item) return {};
    return {number, find_item_in_menu_num(number, item_name_to_ws(item).c_str())};
}

// Only in menus on the screen.
named_item find_named_on_screen(const char *menu, const char *item) {
    const named_item found = find_named(menu, item);
    return find_active_of_menu_num(found.menu) >= 0 ? found : named_item{};
}

void redraw_row(const named_item &changed) {
    const int slot = find_active_of_menu_num(changed.menu);
    const int row = find_row_of_menu_item(changed.menu, changed.index);
    // An item that is hidden or scrolled away has no row, and a menu off the screen has no slot;
    // the stored state is then enough.
    if (slot >= 0 && row >= 0) display_one_menu_item({row, slot});
}

void change_access(const named_item &changed, int accessible) {
    // Stored first, since the colours of the row are worked out from what is stored.
    set_accessible_of_menu_item(changed.menu, changed.index, accessible);
    redraw_row(changed);
}

// Programs may speak of items that users have taken out.
void warn_unless_removed(const char *message, const char *menu, const char *item) {
    if (user_run_mode()) return;
    const int number = find_menu_named(menu);
    if (number >= 0 && item && get_type_removed_item(number, item)) return;
    // Null names are printed as empty ones, because a null pointer isn't allowed for %s.
    kov_printf(message, menu ? menu : "", item ? item : "");
}

int change_access_of_all(const char *menu, int accessible) {
    const int number = find_menu_named(menu);
    if (find_active_of_menu_num(number) < 0) return 0;
    // The menu is made visible in both directions, also when access is taken away.
    set_visible_of_menu(number, 1);
    // Items that have the wanted access already are passed over, which saves drawing their rows
    // again.
    for (int i = 0; i < items_count_of_menu(number); i++)
        if (accessible_of_menu_item(number, i) != accessible) change_access({number, i}, accessible);
    return 1;
}

const char *for_all(const char *menu, const char *const *items, int (*work)(const char *menu, const char *item)) {
    // A name that fails doesn't stop the rest, and its result is dropped. The answer is the menu's
    // name as it came in.
    for (; items && *items && **items; items++)
        work(menu, *items);
    return menu;
}

} // namespace

bool is_menu_open(int menu) {
    // Goes by the command path, while find_named_on_screen goes by slots, so the two tests can
    // differ for the same menu.
    return find_menu_in_command_path(menu, nullptr, nullptr) >= 0;
}

int kovmenu_set_visibility(const char *menu, int visible) {
    const int number = find_menu_named(menu);
    if (number < 0 || is_menu_open(number)) return 0;
    return menu_set_visibility(number, visible);
}

int kovmenu_reset_visibility(const char *menu) {
    return kovmenu_set_visibility(menu, 1);
}

int menu_set_visibility(int menu, int visible) {
    // Callers see success, so they can't tell that the call was passed over.
    if (reset_override) return 1;
    for (int i = 0; i < items_count_of_menu(menu); i++)
        set_visible_of_menu_item(menu, i, visible);
    return 1;
}

int menu_reset_visibility(int menu) {
    return menu_set_visibility(menu, 1);
}

int menu_set_reset_override(int on) {
    // The old value is handed out so that a caller can put it back afterwards.
    return std::exchange(reset_override, on);
}

int kovmenu_set_item_visible(const char *menu, const char *item, int visible) {
    const named_item found = find_named(menu, item);
    if (!found || is_menu_open(found.menu)) return 0;
    set_visible_of_menu_item(found.menu, found.index, visible);
    return 1;
}

int kovmenu_inquire_item_visible(const char *menu, const char *item) {
    const named_item found = find_named(menu, item);
    return found ? visible_of_menu_item(found.menu, found.index) : -1;
}

int kovmenu_make_item_accessible(const char *menu, const char *item) {
    const named_item found = find_named_on_screen(menu, item);
    if (!found) {
        warn_unless_removed("W-cannot find menu:%s and/or item:%s to make accessible\n", menu, item);
        return 0;
    }
    // An item that is accessible already isn't drawn again, but the answer is still 1.
    if (!accessible_of_menu_item(found.menu, found.index)) change_access(found, 1);
    return 1;
}

int kovmenu_make_item_inaccessible(const char *menu, const char *item) {
    const named_item found = find_named_on_screen(menu, item);
    if (!found) {
        warn_unless_removed("W-cannot find menu:%s and/or item:%s to make inaccessible\n", menu, item);
        return 0;
    }
    // Stored and drawn without asking for the state before, unlike in the call above.
    change_access(found, 0);
    return 1;
}

int kovmenu_make_accessible(const char *menu) {
    return change_access_of_all(menu, 1);
}

int kovmenu_make_inaccessible(const char *menu) {
    return change_access_of_all(menu, 0);
}

const char *kovmenu_make_items_acc(const char *menu, const char *const *items) {
    return for_all(menu, items, kovmenu_make_item_accessible);
}

const char *kovmenu_make_items_inacc(const char *menu, const char *const *items) {
    return for_all(menu, items, kovmenu_make_item_inaccessible);
}

int kovmenu_inquire_item_access(const char *menu, const char *item) {
    const named_item found = find_named_on_screen(menu, item);
    if (found) return accessible_of_menu_item(found.menu, found.index);
    if (!user_run_mode())
        kov_printf("W-kovmenu_inquire_item_access() - cannot find menu:%s and/or item:%s \n", menu ? menu : "",
                   item ? item : "");
    return -1;
}

int kovmenu_priority(const char *menu, const char *item, int priority) {
    const named_item found = find_named(menu, item);
    // The menu's own name is refused as an item here, even if an item has that key. In
    // menu_set_item_sticky the same name stands for the whole menu.
    if (!found || !u_strcmp(menu, item)) return 0;
    set_priority_of_menu_item(found.menu, found.index, priority);
    return 1;
}

int kovmenu_set_item_immediate(const char *menu, const char *item, int on) {
    // Switching off gives the ordinary priority, not the one that the item had before.
    return kovmenu_priority(menu, item, on ? immediate_priority : ordinary_priority);
}

int menu_set_item_sticky(const char *menu, const char *item, int on) {
    const int number = find_menu_named(menu);
    if (number < 0 || !item || is_menu_open(number)) return 0;
    // Tested before the item is looked up, so an item whose key equals the menu's name can't be
    // changed alone.
    if (!u_strcmp(menu, item)) {
        for (int i = 0; i < items_count_of_menu(number); i++)
            set_stickiness_of_menu_item(number, i, on);
        return 1;
    }
    const named_item found = find_named(menu, item);
    if (!found) return 0;
    set_stickiness_of_menu_item(number, found.index, on);
    return 1;
}

int kovmenu_set_item_location(const char *menu, const char *item, int position) {
    const named_item found = find_named(menu, item);
    if (!found || is_menu_open(found.menu)) return 0;
    return menu_set_item_location_(found.menu, found.index, position);
}

// The values of a list menu stand where its caller has put them.
int menu_set_item_location_(int menu, int index, int position) {
    auto *record = get_kov_menu(menu);
    if (!record || record->item_access || index < 0 || index >= record->item_count) return 0;
    // With 5 items, -1 becomes 4. A place of -7 becomes -2, which the clamp below lifts to 0. The
    // test of the index has made sure that there is at least one item, so the bounds of the clamp
    // are in order.
    if (position < 0) position += record->item_count;
    position = std::clamp(position, 0, record->item_count - 1);
    const auto items = record->items.begin();
    // Rotating moves one item and shifts those in between by one place. In ABCDE, moving 1 to 3
    // rotates BCD into CDB and gives ACDBE; moving 3 to 1 gives ADBCE.
    if (index < position)
        std::rotate(items + index, items + index + 1, items + position + 1);
    else
        std::rotate(items + position, items + index, items + index + 1);
    // The default item may have another index now.
    reset_default_menu_item(menu);
    return 1;
}

int menu_reverse_items(int menu) {
    auto *record = get_kov_menu(menu);
    // Answers 1 for an unknown menu and for a list menu too, though neither is changed.
    if (!record || record->item_access) return 1;
    std::ranges::reverse(record->items);
    reset_default_menu_item(menu);
    return 1;
}

int set_kov_menu_default_item(int menu, const wchar_t *key) {
    auto *record = get_kov_menu(menu);
    if (!record) return 99;
    if (!key || !*key) {
        record->default_item.clear();
        record->default_index = -1;
        return 0;
    }
    const int index = find_item_in_menu_num(menu, key);
    // An unknown key leaves the default as it was; only a null or empty key takes it away.
    if (index < 0) return 99;
    record->default_item = key_text_of_menu_item(menu, index);
    record->default_index = index;
    return 0;
}

const wchar_t *get_kov_menu_default_item(int menu) {
    const auto *record = get_kov_menu(menu);
    // Access is asked for at each call, so the default comes back as soon as it can be picked
    // again. The pointer that is answered belongs to the record and holds until the default is
    // changed.
    if (!record || record->default_index < 0 || !accessible_of_menu_item(menu, record->default_index)) return nullptr;
    return record->default_item.c_str();
}

void reset_default_menu_item(int menu) {
    const auto *record = get_kov_menu(menu);
    if (!record || record->default_index < 0) return;
    // A copy, so that the key doesn't point into the string that the call below assigns.
    const std::wstring key = record->default_item;
    // Anything but 0 means that the item is gone, and the menu is then left without a default.
    if (set_kov_menu_default_item(menu, key.c_str())) set_kov_menu_default_item(menu, nullptr);
}
