#include "graphics/menu_creation.h"
#include "graphics/menus/records.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "files/search/wide_texts.h"
#include "graphics/menus/access.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/files.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/list_menus.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/removal.h"
#include "graphics/menus/rows.h"
#include "graphics/menus/table.h"
#include "graphics/menus/user_items.h"

namespace {

std::wstring cut(const wchar_t *text, int length) {
    return std::wstring(text, wcsnlen(text, length));
}

// The texts of an array one after the other. Behind its end there is nothing more, however long the others are.
class texts {
public:
    explicit texts(const wchar_t *const *array) : next(array) {}
    const wchar_t *take() {
        if (!next || !*next || !**next) next = nullptr;
        return next ? *next++ : nullptr;
    }

private:
    const wchar_t *const *next;
};

std::unique_ptr<item> item_from_strings(const wchar_t *key, const wchar_t *label, const wchar_t *help, int menu) {
    auto made = std::make_unique<item>();
    made->menu = menu;
    made->label = cut(label ? label : key, menu_key_length);
    made->key = upper_case(cut(key, menu_key_length));
    made->help = help ? cut(help, menu_help_length) : L" ";
    return made;
}

void add_items(menu *record, int number, const wchar_t *const *keys, const wchar_t *const *helps,
               const wchar_t *const *labels) {
    texts all_keys(keys), all_helps(helps);
    item_adder items(record);
    while (const wchar_t *key = all_keys.take()) {
        auto made = item_from_strings(key, labels ? *labels++ : nullptr, all_helps.take(), number);
        if (item *known = items.find(made->key))
            *known = std::move(*made);
        else if (check_removed_item(record, made->key.c_str()))
            items.append(std::move(made));
    }
}

std::unique_ptr<menu> new_menu(const std::wstring &key, const wchar_t *title, int number) {
    auto record = std::make_unique<menu>();
    record->title.menu = number;
    record->title.key = upper_case(key);
    record->title.label = title && *title ? cut(title, menu_key_length) : key;
    record->from_strings = 1;
    return record;
}

int number_for(const std::wstring &key) {
    const int known = find_menu_(key.c_str());
    return known < 0 ? number_of_menus() : known;
}

// A menu on the screen keeps its rows, which must find an item each.
bool can_replace(int number, const menu &record) {
    const auto *old = get_kov_menu(number);
    const int slot = find_active_of_menu_num(number);
    return old->from_strings && (slot < 0 || num_active_items(number) <= record.item_count);
}

// A menu that is open changes when it is left.
void apply_wishes_of_users(int number) {
    if (is_menu_open(number))
        set_menu_changed_status(number, 1);
    else
        make_run_time_menu_change(key_text_of_menu(number), apply_user_items);
}

int take_menu(std::unique_ptr<menu> record, int number) {
    if (number == number_of_menus()) {
        append_kov_menu(std::move(record));
    } else {
        if (!can_replace(number, *record)) return -1;
        replace_kov_menu(number, std::move(record));
        if (find_active_of_menu_num(number) >= 0) {
            fill_items_mapping_table(number, 0);
            display_menu_items(number);
        }
    }
    apply_wishes_of_users(number);
    return number;
}

void warn_of_unknown_menu(const char *menu) {
    kov_printf("W-can't find menu:%s to expand \n", menu);
}

} // namespace

int kovmenu_create(const char *menu_name, const char *file) {
    const std::wstring key = item_name_to_ws(menu_name);
    const int known = find_menu_(key.c_str()), number = number_of_menus();
    std::vector<removed_item> removed;
    int on_screen = 0;
    if (known >= 0) {
        const bool is_open = find_menu_in_command_path(known, nullptr, &on_screen) >= 0;
        if (on_screen) dbg_err_syserr("kovmenu_create", "menu %s is already on screen.", menu_name);
        if (!is_open || on_screen) {
            menu_reset_visibility(known);
            return known;
        }
        removed = *get_remove_items_from_menu(known);
        dbg_print_info("kovmenu_create", "creating duplicate menu %s id %d", menu_name, number);
    }

    auto record = std::make_unique<menu>();
    record->title.key = key;
    record->file_name = to_wide(file).substr(0, 255);
    if (!load_menu_file(record.get(), number, create_menu, file)) return -1;
    append_kov_menu(std::move(record));
    apply_wishes_of_users(number);

    for (const removed_item &gone : removed) {
        if (gone.kind != removed_for_good) continue;
        mark_menu_item_as_removed(number, to_narrow(gone.key.c_str()).c_str(), removed_for_good);
        menu_remove_item_(number, find_item_in_menu_num(number, gone.key.c_str()));
    }
    return number;
}

int kovmenu_expand(const char *menu_name, const char *file) {
    const int number = find_menu_named(menu_name);
    if (number < 0) {
        warn_of_unknown_menu(menu_name);
        return kovmenu_create(menu_name, file);
    }
    if (!load_menu_file(get_kov_menu(number), number, expand_menu, file)) return -1;
    apply_wishes_of_users(number);
    return number;
}

void kovmenu_expand_menus(const menu_table_row *rows) {
    for (; rows->menu; rows++) {
        if (!rows->items) continue;
        kovmenu_create(rows->menu, rows->file);
        kovmenu_expand(rows->menu, rows->items);
    }
}

int kovmenu_create_from_strings(const char *menu_name, const wchar_t *const *keys, const wchar_t *const *helps,
                                const wchar_t *const *labels, const wchar_t *title) {
    const std::wstring key = item_name_to_ws(menu_name);
    const int number = number_for(key);
    auto record = new_menu(key, title, number);
    add_items(record.get(), number, keys, helps, labels);
    make_internal_items(record.get(), number);
    return take_menu(std::move(record), number);
}

int kovmenu_expand_from_strings(const char *menu_name, const wchar_t *const *keys, const wchar_t *const *helps,
                                const wchar_t *const *labels) {
    const int number = find_menu_named(menu_name);
    if (number < 0) {
        warn_of_unknown_menu(menu_name);
        return kovmenu_create_from_strings(menu_name, keys, helps, labels, nullptr);
    }
    clear_menu_actions(get_kov_menu(number));
    return add_items_from_strings(number, keys, helps, labels) ? number : -1;
}

int add_items_from_strings(int number, const wchar_t *const *keys, const wchar_t *const *helps,
                           const wchar_t *const *labels) {
    auto *record = get_kov_menu(number);
    if (!record || !keys) return 0;
    add_items(record, number, keys, helps, labels);
    return 1;
}

int kovmenu_create_list_menu(const char *menu_name, const wchar_t *const *keys, const wchar_t *const *helps,
                             const wchar_t *const *labels, const wchar_t *title, int access_code) {
    const item_access_row *access = get_item_access_type_info(access_code);
    if (!access || !texts(keys).take()) return -1;
    const std::wstring key = item_name_to_ws(menu_name);
    const int number = number_for(key);
    auto record = new_menu(key, title, number);
    make_internal_items(record.get(), number);
    record->access_info = new_item_access_info(*access, number, keys, helps, labels);
    record->item_access = access->access;
    record->item_access_type = access_code;
    record->item_count = record->access_info->count;
    return take_menu(std::move(record), number);
}
