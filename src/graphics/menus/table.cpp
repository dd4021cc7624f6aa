/*
 * Keeps the menus in a vector whose index is the menu's number; callers get plain pointers while
 * the vector goes on owning the records. Dropping a menu in the middle leaves an empty slot, so a
 * lookup can find null even for a number in range. The other functions work on single records:
 * they reset items, choose an item's text by its kind, index keys while a menu is filled, and make
 * the two scroll items, which are recognised later by how their keys begin.
 */
#include "graphics/menus/table.h"

#include "base/diagnostics.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "graphics/menus/display.h"

namespace {

std::vector<std::unique_ptr<menu>> menus;

constexpr struct {
    const wchar_t *start, *help;
    menu_action action;
} scroll_items[] = {
    {L"#S^", L"Scroll the menu up", menu_scroll_half_menu_up},
    {L"#S!", L"Scroll the menu down", menu_scroll_half_menu_down},
};

int is_item_of(scroll_item which, const wchar_t *key) {
    return std::wstring_view(key).starts_with(scroll_items[which].start);
}

const wchar_t *text_or_nothing(const wchar_t *text) {
    return text ? text : L"";
}

} // namespace

menu *get_kov_menu(int number) {
    // The range is checked before the slot is read, so the -1 of a failed search may be passed in.
    return number >= 0 && number < number_of_menus() ? menus[number].get() : nullptr;
}

int number_of_menus() {
    return static_cast<int>(menus.size());
}

int append_kov_menu(std::unique_ptr<menu> added) {
    menus.push_back(std::move(added));
    return number_of_menus() - 1;
}

void replace_kov_menu(int number, std::unique_ptr<menu> record) {
    // The number must be that of an existing slot, as nothing checks it. The old record is
    // destroyed here, and pointers to it end with it.
    menus[number] = std::move(record);
}

void drop_kov_menu(int number) {
    if (!get_kov_menu(number)) return;
    menus[number] = nullptr;
    // Only empty slots at the end go. Of the slots A, empty, C, dropping C leaves one slot, while
    // dropping A leaves all three, as C has to keep number 2.
    while (!menus.empty() && !menus.back())
        menus.pop_back();
}

int shrink_kov_menus(int size) {
    if (size < 0 || size >= number_of_menus()) return 0;
    dbg_print_info("shrink_kov_menus", "old_size: %d, new size: %d", number_of_menus(), size);
    menus.resize(size);
    return 1;
}

void init_item(item *record, item_kind kind) {
    // The assignment below resets the whole record, so the menu's number has to be saved first.
    const int menu_number = record->menu;
    *record = {};
    record->kind = kind;
    record->menu = menu_number;
}

const wchar_t *item_key(const menu &record, int index) {
    if (const item_access_info *info = record.access_info.get()) {
        if (index >= 0 && index < info->count) return info->keys[index];
        // Positions count the keys in access_info first and the own items after them: with 3 such
        // keys, index 4 becomes 1 and means items[1]. A negative index only gets smaller and ends
        // as an empty key.
        index -= info->count;
    }
    const bool exists = index >= 0 && index < static_cast<int>(record.items.size());
    return exists ? record.items[index]->key.c_str() : L"";
}

const wchar_t *menu_item_string_ws(const item &record) {
    return record.kind == list_item ? text_or_nothing(record.texts.key) : record.key.c_str();
}

const wchar_t *menu_item_text_ws(const item &record) {
    const wchar_t *label = record.kind == list_item ? text_or_nothing(record.texts.label) : record.label.c_str();
    return *label ? label : menu_item_string_ws(record);
}

const wchar_t *menu_item_shorthelp(const item &record) {
    return record.kind == list_item ? text_or_nothing(record.texts.help) : record.help.c_str();
}

const char *menu_item_string(const item &record) {
    static std::string narrow;
    // Each of the two narrow functions has a buffer of its own, so a key and a label can be used
    // side by side.
    return (narrow = to_narrow(menu_item_string_ws(record))).c_str();
}

const char *menu_item_text(const item &record) {
    static std::string narrow;
    return (narrow = to_narrow(menu_item_text_ws(record))).c_str();
}

item_adder::item_adder(menu *record) : record(record) {
    // With duplicate keys the first item stays the known one. The pointers outlast growth of the
    // vector, since it holds the items through unique_ptr.
    for (const auto &own : record->items)
        known.try_emplace(own->key, own.get());
}

item *item_adder::find(const std::wstring &key) const {
    const auto found = known.find(key);
    return found == known.end() ? nullptr : found->second;
}

void item_adder::append(std::unique_ptr<item> added) {
    // The key has to be indexed before the move, which leaves `added` empty.
    known.try_emplace(added->key, added.get());
    record->items.push_back(std::move(added));
    record->item_count++;
}

void clear_menu_actions(menu *record) {
    record->head_action = record->tail_action = {};
}

std::wstring form_internal_item_name(scroll_item which, const wchar_t *menu_key) {
    // The mark comes first, so cutting a long name shortens the menu's key and not the part by
    // which the item is recognised.
    return (std::wstring(scroll_items[which].start) + menu_key).substr(0, menu_key_length);
}

void make_internal_items(menu *record, int number) {
    record->internal_items.clear();
    for (const scroll_item which : {scroll_up_item, scroll_down_item}) {
        auto made = std::make_unique<item>();
        made->key = form_internal_item_name(which, record->title.key.c_str());
        made->help = scroll_items[which].help;
        made->menu = number;
        made->priority = asynchronous_priority;
        made->actions.main_action.function = scroll_items[which].action;
        made->actions.main_action.index = number;
        made->actions.main_action.kind = 1;
        made->actions.load_kind = 1;
        record->internal_items.push_back(std::move(made));
    }
}

int is_scroll_up_item(const wchar_t *key) {
    return is_item_of(scroll_up_item, key);
}

int is_scroll_down_item(const wchar_t *key) {
    return is_item_of(scroll_down_item, key);
}

int is_internal_item(const wchar_t *key) {
    return is_scroll_up_item(key) || is_scroll_down_item(key);
}
