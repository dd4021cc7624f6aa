/*
 * Takes items out of menus and keeps, in the record of each menu, the keys that were taken out.
 * Removing by name finds the menu and the item, notes the key with its kind and then erases the
 * item; marking only notes the key, so it also works for items that the menu doesn't have.
 * check_removed_item answers from these notes whether an item may be added, and uses up those that
 * were for now. Reducing a menu lists the items of a file, leaves out those to be kept and removes
 * the rest.
 */
#include "graphics/menus/removal.h"

#include "base/memory_blocks.h"
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "graphics/menu_creation.h"
#include "graphics/menus/access.h"
#include "graphics/menus/files.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/records.h"
#include "graphics/menus/table.h"

#include <algorithm>

namespace {

// There is one entry for a key at most, because mark_menu_item_as_removed looks here before it
// adds one, so the first hit is enough. The iterator is void as soon as the list grows or loses an
// entry.
auto find_removed(std::vector<removed_item> &removed, const wchar_t *key) {
    return std::ranges::find_if(
        removed, [key](const removed_item &entry) { return is_same_key(entry.key.c_str(), key, menu_key_length); });
}

// The item isn't looked up, so a key can be noted before the menu has such an item. 0 for an
// unknown menu or a null item.
int mark_named(const char *menu, const char *item, int kind) {
    const int number = find_menu_named(menu);
    return number >= 0 && item ? mark_menu_item_as_removed(number, item, kind) : 0;
}

// The checks stand before the mark, so a call that fails in one of them leaves no note behind. An
// open menu is refused: its rows hold items by number (rows.cpp), and erasing one would shift the
// numbers behind it.
int remove_named(const char *menu, const char *item, int kind) {
    const int number = find_menu_named(menu);
    if (number < 0 || !item) return 0;
    if (is_menu_open(number)) return -1;
    const int index = find_item_in_menu_num(number, item_name_to_ws(item).c_str());
    if (index < 0) return -2;
    if (item_access_type_of_menu(number)) return 0; // its values are the caller's
    mark_menu_item_as_removed(number, item, kind);
    return menu_remove_item_(number, index);
}

// What the work answers is dropped, so a name that can't be handled doesn't stop those behind it.
// A null list counts as an empty one.
const char *for_all(const char *menu, const char *const *names, int (*work)(const char *menu, const char *item)) {
    for (; names && *names; names++)
        work(menu, *names);
    return menu;
}

// One record more than there are names holds the null at the end, so two names take three records.
// Without names the answer is a list with only that null, not a null pointer. The names are
// copies, which release_list_of_items gives back.
char **new_list(const std::vector<std::string> &names) {
    char **list = getmem_records<char *>(names.size() + 1);
    std::ranges::transform(names, list, [](const std::string &name) { return mknewstr(name.c_str()); });
    return list;
}

// In a list that ends with a null, and without regard to case.
bool holds(const char *const *list, const char *name) {
    for (; list && *list; list++)
        if (!u_strcmp(*list, name)) return true;
    return false;
}

// With A, B and C in the file and B to be kept, unwanted is A and C, and an item D from elsewhere
// stays, since it is never in the list. The menu has to be created first, as the removal finds it
// by name. Both lists own their names and are released one by one.
void reduce(const char *menu, const char *file, const char *const *keep,
            const char *(*remove)(const char *menu, const char *const *names)) {
    kovmenu_create(menu, file);
    char **items = create_list_of_builtin_items(file);
    char **unwanted = create_diff_list(items, keep);
    remove(menu, unwanted);
    release_diff_list(unwanted);
    release_list_of_items(items);
}

// The menu is created before the marking, which finds it by name and would otherwise note nothing
// for a new one. A row without an items file is passed over, and its menu isn't created here.
void mark_items_of_files(const menu_table_row *rows, int (*mark)(const char *menu, const char *item)) {
    for (; rows->menu; rows++) {
        if (!rows->items) continue;
        char **items = create_list_of_builtin_items(rows->items);
        kovmenu_create(rows->menu, rows->file);
        for_all(rows->menu, items, mark);
        release_list_of_items(items);
    }
}

} // namespace

const std::vector<removed_item> *get_remove_items_from_menu(int menu) {
    const auto *record = get_kov_menu(menu);
    return record ? &record->removed_items : nullptr;
}

// An unknown menu gives the same answer as an item that was never taken out.
int get_type_removed_item(int menu, const char *name) {
    auto *record = get_kov_menu(menu);
    if (!record) return not_removed;
    const auto entry = find_removed(record->removed_items, item_name_to_ws(name).c_str());
    return entry == record->removed_items.end() ? not_removed : entry->kind;
}

// An entry can only get stronger: one for now becomes one for good, but marking it for now again
// doesn't weaken one for good. The answer is 1 even when nothing has changed.
int mark_menu_item_as_removed(int menu, const char *name, int kind) {
    auto *record = get_kov_menu(menu);
    if (!record) return 0;
    const std::wstring key = item_name_to_ws(name);
    const auto entry = find_removed(record->removed_items, key.c_str());
    if (entry == record->removed_items.end())
        record->removed_items.push_back({key, kind});
    else if (kind == removed_for_good)
        entry->kind = kind;
    return 1;
}

int remove_from_rem_items(int menu, const char *name) {
    auto *record = get_kov_menu(menu);
    if (!record) return 0;
    const auto entry = find_removed(record->removed_items, item_name_to_ws(name).c_str());
    if (entry == record->removed_items.end() || entry->kind == removed_for_good) return 0;
    record->removed_items.erase(entry);
    return 1;
}

// Asking has an effect: an entry for now is erased with the first question, and the next one finds
// nothing. So ask only when the item is really about to be added.
bool check_removed_item(menu *record, const wchar_t *key) {
    const auto entry = find_removed(record->removed_items, key);
    if (entry == record->removed_items.end()) return true;
    if (entry->kind == removed_for_good) return false;
    record->removed_items.erase(entry);
    return true;
}

int kovmenu_remove_item(const char *menu, const char *item) {
    return remove_named(menu, item, removed_for_now);
}

int kovmenu_remove_permanent(const char *menu, const char *item) {
    return remove_named(menu, item, removed_for_good);
}

// Only erases and leaves no note, unlike the removal by name. item_count has to go down together
// with items. Items behind the erased one move up, so that number 3 becomes 2 when 1 goes; a
// default item kept by number would then mean another one, hence the reset.
int menu_remove_item_(int menu, int index) {
    auto *record = get_kov_menu(menu);
    if (!record || record->item_access || index < 0 || index >= record->item_count) return 0;
    record->items.erase(record->items.begin() + index);
    record->item_count--;
    reset_default_menu_item(menu);
    return 1;
}

int mark_to_be_removed(const char *menu, const char *item) {
    return mark_named(menu, item, removed_for_now);
}

int mark_to_be_removed_permanent(const char *menu, const char *item) {
    return mark_named(menu, item, removed_for_good);
}

void kovmenu_mark_remove_menus(const menu_table_row *rows) {
    mark_items_of_files(rows, mark_to_be_removed);
}
void kovmenu_mark_remove_permanent_menus(const menu_table_row *rows) {
    mark_items_of_files(rows, mark_to_be_removed_permanent);
}

const char *remove_list_of_items(const char *menu, const char *const *names) {
    return for_all(menu, names, kovmenu_remove_item);
}

const char *remove_list_of_items_permanent(const char *menu, const char *const *names) {
    return for_all(menu, names, kovmenu_remove_permanent);
}

const char *mark_list_of_items(const char *menu, const char *const *names) {
    return for_all(menu, names, mark_to_be_removed);
}

const char *mark_list_of_items_permanent(const char *menu, const char *const *names) {
    return for_all(menu, names, mark_to_be_removed_permanent);
}

char **create_list_of_items(const char *menu) {
    const int number = find_menu_named(menu);
    return number < 0 ? nullptr : list_item_keys(*get_kov_menu(number));
}

// The keys of the access info come first, then the menu's own items, all as new narrow copies. The
// menu can change afterwards without harm to the list.
char **list_item_keys(const menu &record) {
    std::vector<std::string> names;
    if (const item_access_info *info = record.access_info.get())
        for (int i = 0; i < info->count; i++)
            names.push_back(to_narrow(info->keys[i]));
    for (const auto &own : record.items)
        names.push_back(to_narrow(own->key.c_str()));
    return new_list(names);
}

// The names go before the list, which holds the pointers to them. The null at the end stops the
// loop, so a list must never be passed without it.
void release_list_of_items(char **list) {
    if (!list) return;
    for (char **name = list; *name; name++)
        relmem(name);
    relmem(&list);
}

// A null keep holds no name, so all values come out; a reduction without a keep list therefore
// removes everything that the file brings. Order and repeated names stay as they are in values.
char **create_diff_list(const char *const *values, const char *const *keep) {
    std::vector<std::string> names;
    for (; values && *values; values++)
        if (!holds(keep, *values)) names.push_back(*values);
    return new_list(names);
}

void release_diff_list(char **list) {
    release_list_of_items(list);
}

void kovmenu_reduce_items(const char *menu, const char *file, const char *const *keep) {
    reduce(menu, file, keep, remove_list_of_items);
}

void kovmenu_reduce_items_permanent(const char *menu, const char *file, const char *const *keep) {
    reduce(menu, file, keep, remove_list_of_items_permanent);
}

// These reductions are for good, so the items stay out when a menu is read again.
void reduce_items_in_menus(const menu_reduction *rows) {
    for (; rows->menu; rows++)
        kovmenu_reduce_items_permanent(rows->menu, rows->file, rows->keep);
}
