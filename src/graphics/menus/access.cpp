/*
 * Reads and changes the records of menus and items, found either by menu number and index or by
 * slot and row on the screen. The calls for the screen turn the slot into a menu number and decode
 * the row into an item, then go on like the others. Reading and writing mostly pass through
 * value_in and exchange_in, which take a null record and answer 0 for it, so lookups can be handed
 * on unchecked. Where a menu has an item_access function, its items come from there, and a change
 * to its template has to be handed on by update_item_from_template.
 */
#include "graphics/menus/access.h"

#include "base/text_conversions.h"
#include "graphics/menus/active_menus.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/rows.h"
#include "graphics/menus/table.h"

#include <utility>

namespace {

// A member of a menu's or an item's record; 0 without one.
template <class Record, class Value> int value_in(const Record *record, Value Record::*member) {
    return record ? static_cast<int>(record->*member) : 0;
}

// The value is cast to the member's own type, so one too large for a narrow member is cut down
// before it is stored. A menu's record has no template behind it, so nothing needs to be put back
// here.
template <class Value> int exchange_in(menu *record, Value menu::*member, int value) {
    return record ? static_cast<int>(std::exchange(record->*member, static_cast<Value>(value))) : 0;
}
// The null check must come first, as update_item_from_template reads the menu number from the item
// it gets. The new value has to be in the record before that call, which hands on the template as
// it stands then.
template <class Value> int exchange_in(item *record, Value item::*member, int value) {
    if (!record) return 0;
    const Value before = std::exchange(record->*member, static_cast<Value>(value));
    update_item_from_template(record);
    return static_cast<int>(before);
}

const wchar_t *key_of(const item *record) {
    return record ? menu_item_string_ws(*record) : L"";
}

const wchar_t *text_of(const item *record) {
    return record ? menu_item_text_ws(*record) : L"";
}

// The size is cast to int so that a negative index is compared as a signed number. An index of -1,
// as a lookup without a result gives, ends in null and not in an access outside the vector.
template <class Pointer> item *element(const std::vector<Pointer> &items, int index) {
    return index >= 0 && index < static_cast<int>(items.size()) ? items[index].get() : nullptr;
}

} // namespace

const wchar_t *title_of_menu(int menu) {
    return text_of(get_kov_menu_title(menu));
}

const wchar_t *key_text_of_menu(int menu) {
    return key_of(get_kov_menu_title(menu));
}

item *get_kov_menu_title(int menu) {
    auto *record = get_kov_menu(menu);
    return record ? &record->title : nullptr;
}

action *get_kov_menu_head(int menu) {
    auto *record = get_kov_menu(menu);
    return record ? &record->head_action : nullptr;
}

action *get_kov_menu_tail(int menu) {
    auto *record = get_kov_menu(menu);
    return record ? &record->tail_action : nullptr;
}

const wchar_t *get_kov_menu_file_name(int menu) {
    const auto *record = get_kov_menu(menu);
    return record ? record->file_name.c_str() : L"";
}

// Null both without a menu and for a menu without access_info; the address points into access_info
// and is good only as long as that exists.
item *get_kov_menu_templ_item(int menu) {
    auto *record = get_kov_menu(menu);
    return record && record->access_info ? &record->access_info->template_item : nullptr;
}

int item_access_type_of_menu(int menu) {
    return value_in(get_kov_menu(menu), &menu::item_access_type);
}

// This is the number kept in the record, not the size of its items vector, whereas the internal
// items below are counted from their vector.
int items_count_of_menu(int menu) {
    return value_in(get_kov_menu(menu), &menu::item_count);
}

int internal_items_count_of_menu(int menu) {
    const auto *record = get_kov_menu(menu);
    return record ? static_cast<int>(record->internal_items.size()) : 0;
}

// Each step fetches an item through get_kov_menu_item. In a menu with an item_access function this
// may leave the template at another item, so fetch an item again after counting rather than keep
// an older pointer.
int visible_items_count_of_menu(int menu) {
    int count = 0;
    for (int i = 0; i < items_count_of_menu(menu); i++)
        count += visible_of_menu_item(menu, i) != 0;
    return count;
}

// A stored -1 means as many rows as there are visible items: with 7 items of which 2 are hidden,
// the answer is 5. Other values are answered as they are, and so is the 0 of a missing menu.
int screen_menu_items_number(int menu) {
    const int rows = value_in(get_kov_menu(menu), &menu::screen_items);
    return rows == -1 ? visible_items_count_of_menu(menu) : rows;
}

int set_screen_menu_items_number(int menu, int rows) {
    return exchange_in(get_kov_menu(menu), &menu::screen_items, rows);
}

int highlight_type_of_menu(int menu) {
    return value_in(get_kov_menu(menu), &menu::highlight_type);
}

int set_highlight_type_of_menu(int menu, int type) {
    return exchange_in(get_kov_menu(menu), &menu::highlight_type, type);
}

int mode_of_menu(int menu) {
    return value_in(get_kov_menu(menu), &menu::mode);
}

int set_mode_of_menu(int menu, int mode) {
    return exchange_in(get_kov_menu(menu), &menu::mode, mode);
}

int select_scroll_of_menu(int menu) {
    return value_in(get_kov_menu(menu), &menu::select_scroll);
}

int set_select_scroll_of_menu(int menu, int on) {
    return exchange_in(get_kov_menu(menu), &menu::select_scroll, on);
}

int set_visible_of_menu(int menu, int visible) {
    return exchange_in(get_kov_menu(menu), &menu::visible, visible);
}

// The menu's own item_access function goes first and gets the index unchecked. Only without one is
// the items vector used, where an index out of range gives null.
item *get_kov_menu_item(int menu, int index) {
    const auto *record = get_kov_menu(menu);
    if (record && record->item_access) return record->item_access(menu, index);
    return get_kov_menu_item_(menu, index);
}

item *get_kov_menu_item_(int menu, int index) {
    const auto *record = get_kov_menu(menu);
    return record ? element(record->items, index) : nullptr;
}

item *get_kov_menu_internal_item(int menu, int index) {
    const auto *record = get_kov_menu(menu);
    return record ? element(record->internal_items, index) : nullptr;
}

// Works only on the menu's template itself, recognised by its address, so a copy of it has no
// effect. The item must not be null.
int update_item_from_template(const item *changed) {
    const auto *record = get_kov_menu(changed->menu);
    item_access_info *info = record ? record->access_info.get() : nullptr;
    // A negative current means that the template stands for no list item at the moment, so there
    // is nothing to put back. Ordinary items and titles leave here too, which lets setters call
    // this for every item.
    if (!info || changed != &info->template_item || info->current < 0 || !info->put_back) return 0;
    return info->put_back(info);
}

// The key is worked out by item_key from the menu's record and the index, while the text of the
// same item is taken from the item that get_kov_menu_item finds.
const wchar_t *key_text_of_menu_item(int menu, int index) {
    const auto *record = get_kov_menu(menu);
    return record ? item_key(*record, index) : L"";
}

const wchar_t *user_string_of_menu_item_ws(int menu, int index) {
    return text_of(get_kov_menu_item(menu, index));
}

const wchar_t *key_text_of_internal_menu_item(int menu, int index) {
    return key_of(get_kov_menu_internal_item(menu, index));
}

int visible_of_menu_item(int menu, int index) {
    return value_in(get_kov_menu_item(menu, index), &item::visible);
}

int set_visible_of_menu_item(int menu, int index, int visible) {
    return exchange_in(get_kov_menu_item(menu, index), &item::visible, visible);
}

int accessible_of_menu_item_(int menu, int index) {
    return value_in(get_kov_menu_item(menu, index), &item::accessible);
}

// A hidden item counts as inaccessible whatever its own member says; accessible_of_menu_item_
// answers that member alone.
int accessible_of_menu_item(int menu, int index) {
    const item *record = get_kov_menu_item(menu, index);
    return record && record->visible && record->accessible;
}

int set_accessible_of_menu_item(int menu, int index, int accessible) {
    return exchange_in(get_kov_menu_item(menu, index), &item::accessible, accessible);
}

int active_of_menu_item(int menu, int index) {
    return value_in(get_kov_menu_item(menu, index), &item::active);
}

int set_active_of_menu_item(int menu, int index, int active) {
    return exchange_in(get_kov_menu_item(menu, index), &item::active, active);
}

int highlight_of_menu_item(int menu, int index) {
    return value_in(get_kov_menu_item(menu, index), &item::highlight);
}

int set_highlight_of_menu_item(int menu, int index, int highlight) {
    return exchange_in(get_kov_menu_item(menu, index), &item::highlight, highlight);
}

// Index -1 stands for no item and gives priority -1, which keeps it apart from the 0 of an item
// that can't be found.
int priority_of_menu_item(int menu, int index) {
    return index == -1 ? -1 : value_in(get_kov_menu_item(menu, index), &item::priority);
}

int set_priority_of_menu_item(int menu, int index, int priority) {
    return exchange_in(get_kov_menu_item(menu, index), &item::priority, priority);
}

int stickiness_of_menu_item(int menu, int index) {
    return value_in(get_kov_menu_item(menu, index), &item::stickiness);
}

int set_stickiness_of_menu_item(int menu, int index, int stickiness) {
    return exchange_in(get_kov_menu_item(menu, index), &item::stickiness, stickiness);
}

int color_of_menu_item(int menu, int index) {
    return value_in(get_kov_menu_item(menu, index), &item::colour);
}

int set_color_of_menu_item(int menu, int index, int colour) {
    return exchange_in(get_kov_menu_item(menu, index), &item::colour, colour);
}

int set_of_menu_item(int menu, int index) {
    return value_in(get_kov_menu_item(menu, index), &item::set);
}

int set_set_of_menu_item(int menu, int index, int set) {
    return exchange_in(get_kov_menu_item(menu, index), &item::set, set);
}

int statistics_of_menu_item(int menu, int index) {
    return value_in(get_kov_menu_item(menu, index), &item::statistics);
}

int set_statistics_of_menu_item(int menu, int index, int count) {
    return exchange_in(get_kov_menu_item(menu, index), &item::statistics, count);
}

// For items bound with bind_main_action this is the kind of their main action, 1 or 2.
int loadact_of_menu_item(int menu, int index) {
    const item *record = get_kov_menu_item(menu, index);
    return record ? record->actions.load_kind : 0;
}

// Counts the visible items before this one. If items 0 and 2 are visible and 1 is hidden, item 2
// has place 1, and item 1 has none and gives -1.
int visible_index_of_menu_item(int menu, int index) {
    if (!visible_of_menu_item(menu, index)) return -1;
    int place = 0;
    for (int i = 0; i < index; i++)
        place += visible_of_menu_item(menu, i) != 0;
    return place;
}

// The reverse of visible_index_of_menu_item. The place is counted down only at visible items,
// because the test stops early at hidden ones: with items 0 and 2 visible, place 1 becomes 0 at
// item 0, item 1 is passed over, and item 2 is the answer. A negative place never meets 0 and
// gives -1.
int menu_item_of_visible_index(int menu, int visible_index) {
    for (int i = 0, count = items_count_of_menu(menu); i < count; i++)
        if (visible_of_menu_item(menu, i) && visible_index-- == 0) return i;
    return -1;
}

// Each of the three pointers may be null when its value isn't wanted, but the six words are always
// filled.
menu_action get_process_action(const action &bound, int *id, int *value, int *kind, std::intptr_t (&words)[6]) {
    if (id) *id = bound.id;
    if (value) *value = bound.value;
    if (kind) *kind = bound.kind;
    // The order of these words is a contract with update_process_action, which puts them back by
    // position. Change both together, or data and arguments end up in each other's places.
    const std::intptr_t bound_words[] = {bound.data,           bound.index,       bound.arguments,
                                         bound.argument_count, bound.second_data, bound.second_value};
    std::ranges::copy(bound_words, words);
    return bound.function;
}

// Replaces the whole action, so what isn't passed in is not kept from before. The values go in by
// position and so depend on the order in which action declares its members. The cast of kind is
// needed because braces refuse to narrow an int to a short.
void update_process_action(action *bound, int id, int value, int kind, menu_action function,
                           const std::intptr_t (&words)[6]) {
    *bound = {id,       value,    function, words[0], words[1],
              words[2], words[3], words[4], words[5], static_cast<short>(kind)};
}

// The buffer belongs to this function alone, as the other narrow texts have their own. A menu's
// key and an item's text can therefore be held side by side, but not the keys of two menus.
const char *m_key_text(int slot) {
    static std::string narrow;
    return (narrow = to_narrow(m_key_text_ws(slot))).c_str();
}

const wchar_t *m_key_text_ws(int slot) {
    return key_text_of_menu(index_of_active_menu(slot));
}

// A row need not have the same number as its item, since the menu may be scrolled or have hidden
// items. Rows that scroll lead to the internal items, which have an index range of their own.
item *get_s_m_item(int slot, int row) {
    const int menu = index_of_active_menu(slot);
    row_content content;
    decode_menu_item(menu, row, &content);
    if (content.kind == scroll_row) return get_kov_menu_internal_item(menu, content.index);
    // For a row that decodes to neither an item nor a scroll row, the row number itself serves as
    // the index.
    return get_kov_menu_item(menu, content.kind == item_row ? content.index : row);
}

// The slot is compared with <= because number_active_menus answers the top slot and not a count:
// it is 0 with one menu and -1 with none.
int s_m_item_exists(int slot, int row) {
    return slot >= 0 && slot <= number_active_menus() && row >= 0 && row < get_menu_items(slot);
}

const wchar_t *s_m_item_text_ws(int slot, int row) {
    return text_of(get_s_m_item(slot, row));
}

const char *s_m_item_text(int slot, int row) {
    static std::string narrow;
    return (narrow = to_narrow(s_m_item_text_ws(slot, row))).c_str();
}

const wchar_t *s_m_item_key_text_ws(int slot, int row) {
    return key_of(get_s_m_item(slot, row));
}

const char *s_m_item_key_text(int slot, int row) {
    static std::string narrow;
    return (narrow = to_narrow(s_m_item_key_text_ws(slot, row))).c_str();
}

int s_m_item_accessible(int slot, int row) {
    const item *record = get_s_m_item(slot, row);
    return record && record->visible && record->accessible;
}

int s_m_item_color(int slot, int row) {
    return value_in(get_s_m_item(slot, row), &item::colour);
}

int s_m_item_highlight(int slot, int row) {
    return value_in(get_s_m_item(slot, row), &item::highlight);
}

int set_s_m_item_highlight(int slot, int row, int highlight) {
    return exchange_in(get_s_m_item(slot, row), &item::highlight, highlight);
}

// Unlike priority_of_menu_item, this has no special answer of -1; a row without an item gives 0.
int s_m_item_priority(int slot, int row) {
    return value_in(get_s_m_item(slot, row), &item::priority);
}

int s_m_item_prognum(int slot, int row) {
    const item *record = get_s_m_item(slot, row);
    return record ? record->actions.main_action.id : 0;
}

// Rows before the first item, such as one that scrolls, are allowed for by taking the row off the
// item's place. If row 0 scrolls and row 1 shows the item at visible place 5, the answer is 5 - 1
// = 4. A menu that isn't open has 0 rows and so gives -1.
int first_regular_item_in(int menu) {
    for (int row = 0; row < num_active_items(menu); row++) {
        row_content content;
        decode_menu_item(menu, row, &content);
        if (content.kind == item_row) return visible_index_of_menu_item(menu, content.index) - row;
    }
    return -1;
}
