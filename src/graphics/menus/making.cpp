/*
 * Brings menus onto the screen, singly or several in one frame, and takes them off again. Calls
 * for a single menu end in kovmenu_make_var_title_size, which sees to a place, resets the items
 * and adds a level to the command path before _kovmenu_make_ takes a slot and maps the menu.
 * Compound menus are measured by find_group first, then each part passes through make_part to the
 * same _kovmenu_make_. kovmenu_done undoes this: command path, menu, then place. Slots, command
 * path and places in the columns have to stay in step, so a failed single menu takes back its
 * steps.
 */
#include "graphics/menus/making.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "base/trap_stack.h"
#include "files/search/wide_texts.h"
#include "graphics/back_end.h"
#include "graphics/commands.h"
#include "graphics/menu_binding.h"
#include "graphics/menu_creation.h"
#include "graphics/menus/access.h"
#include "graphics/menus/active_menus.h"
#include "graphics/menus/cascading.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/menu_device.h"
#include "graphics/menus/menu_types.h"
#include "graphics/menus/records.h"
#include "graphics/menus/rows.h"
#include "graphics/menus/stack.h"
#include "graphics/menus/table.h"
#include "graphics/menus/top_rows.h"
#include "graphics/menus/user_items.h"

#include <algorithm>

namespace {

constexpr int usual_rows = 18, least_limit = 3;
constexpr int no_suffix = -1;
constexpr char dialog_prefix[] = "~PH~";

int do_nothing(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    return 0;
}

std::wstring plain_suffix(int suffix) {
    return to_wide(type_ascii_string(suffix));
}

std::wstring title_with(int menu, int suffix) {
    std::wstring title = title_of_menu(menu);
    if (suffix == no_suffix) return title;
    // This works in the string's own buffer, so the size of the string doesn't follow if the text
    // gets shorter. Reading it through c_str() below counts up to the new end.
    strip_at(title.data());
    const std::wstring word = is_bad_japanese_server() ? plain_suffix(suffix) : kovmenu_type_string(suffix, 0);
    return (title.c_str() + upper_case(word)).substr(0, menu_key_length);
}

unsigned complete_type(unsigned type) {
    // Missing attributes are filled in first, so that the check for horizontal menus sees the
    // complete type. A horizontal type that isn't allowed becomes a vertical one.
    type = fill_menu_type_def_attr(type);
    const bool is_allowed = !is_horizontal_menu_type(type) || horiz_menu_allowed_for_type(type);
    return is_allowed ? type : horiz_to_vert_menu_type(type);
}

void warn_of_rows() {
    kov_printf("W:make menu error wrong number of screen menu items\n");
}

// Everything about the slot is set before map_menu runs. give_slot_back takes back the rows and
// the slot, but the menu stays marked as visible.
void take_slot(int slot, int menu, unsigned type, int rows) {
    set_visible_of_menu(menu, 1);
    update_number_active_menus(slot);
    set_menu_number(slot, menu);
    set_qel_menu_type(slot, type);
    set_menu_items(slot, rows);
    set_num_active_items_in(menu, rows);
}

void give_slot_back(int slot) {
    set_menu_items(slot, 0);
    update_number_active_menus(slot - 1);
}

int rows_of(int menu) {
    return std::min(screen_menu_items_number(menu), usual_rows);
}

// The item that users want to run when a menu comes up with this suffix.
void push_default_item(int menu, int suffix) {
    // The default is filed under the menu's key with the suffix attached, cut like any other key.
    const std::wstring name = (key_text_of_menu(menu) + plain_suffix(suffix)).substr(0, menu_key_length);
    const wchar_t *key = get_default_item_from_array(name.c_str());
    if (!key) return;
    for (int i = 0; i < items_count_of_menu(menu); i++)
        if (highlight_of_menu_item(menu, i)) return;
    if (accessible_of_menu_item(menu, find_item_in_menu_num(menu, key))) push_command_on_stack_ws(key, 0);
}

// The parts of a compound menu.

struct menu_group {
    std::vector<int> menus;
    unsigned attributes;
    // Both are for the whole frame: rows includes the title rows between the parts, and count
    // includes the title parts as menus of their own.
    int rows = 0, count = 0;

    bool has_titles() const { return attributes & menu_type::titled; }
};

void end_without(const char *message, const char *menu) {
    kov_printf(message, menu);
    crash();
}

bool is_end(const char *name) {
    return !name || !*name;
}

menu_group find_group(const char *const *names, unsigned attributes) {
    menu_group group{{}, attributes};
    for (; !is_end(*names); names++) {
        const int menu = find_menu_named(*names);
        if (menu < 0) end_without("Make compound menu: %s menu not found.\n", *names);
        reset_menu(menu);
        // Each part after the first adds a row for its title. Three titled menus of 4, 5 and 6
        // rows make 4 + 6 + 7 = 17. This has to come before push_back, or the first would be
        // charged for a title too.
        group.rows += rows_of(menu) + (group.has_titles() && !group.menus.empty());
        group.menus.push_back(menu);
    }
    const int parts = static_cast<int>(group.menus.size());
    if (!parts) return group;
    // Three titled parts count as 5 menus, the first having no title part. A first part without
    // rows isn't counted, which leaves 4.
    group.count = (group.has_titles() ? 2 * parts - 1 : parts) - (rows_of(group.menus[0]) == 0);
    return group;
}

// Answers whether there is one more menu in the group.
bool make_part(int menu, unsigned type, int total_rows, int rows, int count) {
    // The path gets its level first; if that fails, no menu is made. make_part doesn't clean up
    // after a failure, as its callers end with crash.
    return add_menu_command(menu, type & menu_type::base) &&
           _kovmenu_make_(-1, type, key_text_of_menu(menu), total_rows, rows, 0, count, no_suffix) >= 0;
}

// The title is a menu of one row, called "___FILES" for the menu FILES. It is created once and
// found by its name from then on.
int find_or_create_title_part(int menu) {
    const std::string name = to_narrow((L"___" + std::wstring(key_text_of_menu(menu))).c_str());
    const int known = find_menu_named(name.c_str());
    if (known >= 0) return known;
    const wchar_t *keys[] = {title_of_menu(menu), nullptr};
    const int made = kovmenu_create_from_strings(name.c_str(), keys, nullptr, nullptr, nullptr);
    // Read back from the record, as the name may have been cut there.
    const std::wstring key = key_text_of_menu(made);
    kovmenu_on_button_ws(key.c_str(), key.c_str(), leave_menu, 0, 0);
    kovmenu_on_button_ws(key.c_str(), key_text_of_menu_item(made, 0), do_nothing, 0, 0);
    // Nobody should pick a title. This lasts because title parts don't go through reset_menu,
    // which would make the row accessible again.
    set_accessible_of_menu_item(made, 0, 0);
    return made;
}

void make_further_part(const menu_group &group, int menu) {
    const std::string name = to_narrow(key_text_of_menu(menu));
    const unsigned titled_type = menu_type::further_part | group.attributes;
    // With titles, the attributes go to the title part and the menu below it gets none; without
    // titles the menu carries them itself.
    if (group.has_titles() && !make_part(find_or_create_title_part(menu), titled_type, 0, 1, 1))
        end_without("E-Make compound menu title: %s fail.\n", name.c_str());
    const unsigned type = group.has_titles() ? menu_type::further_part : titled_type;
    if (!make_part(menu, type, 0, rows_of(menu), 1)) end_without("E-Make compound menu: %s fail.\n", name.c_str());
}

void make_first_part(const menu_group &group) {
    const int menu = group.menus[0];
    const unsigned type = menu_type::first_part | (group.has_titles() ? 0 : group.attributes);
    // Room is sought for the whole frame at once, before any part is made. The totals travel with
    // the first part; further ones pass 0 for the total and 1 for the menus.
    check_menu_screen_place(menu, fill_menu_type_def_attr(type), group.rows, group.count, get_current_menu_column());
    if (!make_part(menu, type, group.rows, rows_of(menu), group.count))
        end_without("E-Make compound menu: %s fail.\n", to_narrow(key_text_of_menu(menu)).c_str());
}

} // namespace

int _kovmenu_make_(int column, unsigned type, const wchar_t *name, int total_items, int rows, int first_row,
                   int total_menus, int title_suffix) {
    // The new slot would be one above the newest, and slots have to stay below most_active_menus.
    if (number_active_menus() + 1 >= most_active_menus) {
        kov_printf("***make menu error*** menu count %d exceeded***\n", number_active_menus());
        return -1;
    }
    const int menu = find_menu_(name);
    if (menu < 0) return -1;
    type = complete_type(type);
    set_menu_type(menu, type);

    const int visible = visible_items_count_of_menu(menu);
    if (rows > visible) warn_of_rows();
    // Clipped first, so a menu is refused for the rows it would really show: 30 asked of a menu
    // with 20 visible items gives a warning and 20 rows, while 30 of 40 fails.
    rows = std::min(rows, visible);
    if (rows > most_mapped_rows) {
        kov_printf("E:make menu error item count(%d) in menu:%ws exceeded\n", visible, name);
        return -1;
    }

    const int slot = number_active_menus() + 1;
    const std::wstring title = title_with(menu, title_suffix);
    // A menu along the top has no column. For others a negative column means the current one.
    if (is_top_menu_type(type))
        column = -1;
    else if (column < 0)
        column = get_current_menu_column();
    int refused = 0;
    // From taking the slot until the cleanup is registered nothing may interrupt, or a slot would
    // be left behind that is only half set up.
    trp_run_disabled([&] {
        take_slot(slot, menu, type, rows);
        // The first part of a compound menu may have no rows, as find_group allows for, so it
        // gives no warning.
        if (fill_items_mapping_table(menu, first_row).shown < 0 && !is_first_compound_menu_type(type)) warn_of_rows();
        // 0 stands for a menu alone in its frame, whose total is its own rows after clipping.
        if (!total_items) total_items = rows;
        set_total_menus_and_items(menu, total_menus, total_items);
        mark_menu_column(menu, column);
        refused = map_menu({menu, slot, column, type, title.c_str(), rows, total_items, total_menus});
        // A cleanup is registered just for menus that the device took; otherwise the slot is free
        // again for the next menu.
        refused ? give_slot_back(slot) : add_menu_cleanup(menu);
    });
    return refused ? -1 : slot;
}

// Wipes whatever was set on the items before, so callers who want an item barred or highlighted
// have to do it after the menu is made.
void reset_menu(int menu) {
    set_visible_of_menu(menu, 1);
    for (int i = 0; i < items_count_of_menu(menu); i++) {
        set_accessible_of_menu_item(menu, i, 1);
        set_highlight_of_menu_item(menu, i, 0);
        set_active_of_menu_item(menu, i, 0);
    }
}

int kovmenu_make(int type, const char *menu) {
    // The highest slot is below 0 while no menu is up, so the header can only be the first menu.
    // Later calls don't reach setup_header_menu.
    const bool is_header = number_active_menus() < 0 && menu && setup_header_menu(to_wide(menu).c_str());
    return kovmenu_make_subset(is_header ? menu_type::header : type, menu, usual_rows);
}

int kovmenu_make_subset(unsigned type, const char *menu, int most_rows) {
    return kovmenu_make_var_title_subset(type, menu, no_suffix, most_rows);
}

int kovmenu_make_var_title_subset(unsigned type, const char *menu, int suffix, int most_rows) {
    const int rows = screen_menu_items_number(find_menu_named(menu));
    // A limit below 3 counts as 3, but never gives more rows than there are: a limit of 1 shows 3
    // rows of a menu with 10, and both rows of a menu with 2.
    return kovmenu_make_var_title_size(type, menu, suffix, std::min(rows, std::max(most_rows, least_limit)));
}

int kovmenu_make_var_title_size(unsigned type, const char *name, int suffix, int rows) {
    const int menu = find_menu_named(name);
    if (menu < 0) return -1;
    // A menu that is up already stays as it is: no reset, no second level in the command path, and
    // its old slot is the answer.
    if (const int slot = find_active_of_menu_num(menu); slot >= 0) return slot;

    // Noted before anything changes, as the place must be released in the column where it was
    // sought.
    const int column = get_current_menu_column();
    check_menu_screen_place(menu, fill_menu_type_def_attr(type), rows, 1, column);
    reset_menu(menu);
    const bool is_open = add_menu_command(menu, type);
    const int slot = is_open ? _kovmenu_make_(-1, type, key_text_of_menu(menu), 0, rows, 0, 1, suffix) : -1;
    if (slot >= 0) return slot;
    // Undone in reverse order. The path is cleaned just when a level was added, or it would lose
    // levels that belong to other menus.
    if (is_open) clean_command_path_until(menu);
    release_menu_screen_place(menu, column);
    return -1;
}

int kovmenu_make_var_title(unsigned type, const char *menu, int suffix) {
    const int slot = kovmenu_make_var_title_subset(type, menu, suffix, usual_rows);
    if (slot >= 0 && suffix != no_suffix) push_default_item(index_of_active_menu(slot), suffix);
    return slot;
}

// Answers the number of menus named, without the title parts. The names end at a null or empty
// one; with none at all the answer is 0.
int kovmenu_make_compound_attr(const char *const *menus, unsigned attributes) {
    const menu_group group = find_group(menus, attributes);
    if (group.menus.empty()) return 0;
    make_first_part(group);
    for (std::size_t i = 1; i < group.menus.size(); i++)
        make_further_part(group, group.menus[i]);
    return static_cast<int>(group.menus.size());
}

int kovmenu_make_compound(const char *const *menus) {
    return kovmenu_make_compound_attr(menus, 0);
}

int kovmenu_make_compound_titled(const char *const *menus) {
    return kovmenu_make_compound_attr(menus, menu_type::titled);
}

const char *kovmenu_plchldr_prefix() {
    return dialog_prefix;
}

int kovmenu_is_plchldr(int menu) {
    // Menu 0 is never taken for a dialog, whatever its key.
    return menu >= 1 && menu < number_of_menus() && to_narrow(key_text_of_menu(menu)).starts_with(dialog_prefix);
}

int kovmenu_top_cmd_from_dlg() {
    // A negative number means that no command is waiting, and then the next one must not be asked
    // for.
    const int slot = how_many_command_on_stack() < 0 ? -1 : find_menu_of_command(what_is_next_full_command(), nullptr);
    return slot >= 0 && kovmenu_is_plchldr(index_of_active_menu(slot));
}

int kovmenu_is_up(const char *menu) {
    return menu && find_active_menu_(menu) >= 0;
}

int pop_menu_window(int slot) {
    return call_menu_device<&graph_fns::pop_menu>(slot);
}

int pop_all_active_menus() {
    if (number_active_menus() < 0) return -1;
    for (int slot = number_active_menus(); slot >= 0; slot--)
        pop_menu_window(slot);
    return 0;
}

int pop_menu_immediate() {
    if (number_active_menus() < 1) return -1;
    // Stops at the first menu, from the newest on, that doesn't lie to the left of slot 0. Slot 0
    // is compared with itself, so it always stays and the loop can't run past it.
    for (int slot = number_active_menus(); get_menu_position(slot, 0) < get_menu_position(0, 0); slot--)
        pop_menu_window(slot);
    return 0;
}

int kovmenu_done() {
    const int menu = index_of_active_menu(number_active_menus());
    if (number_active_menus() < 0) return 0;
    // Column, wishes and key are read while the menu still stands, as they are needed after
    // delete_menu_.
    const int column = get_menu_column(menu);
    const bool has_wishes = get_menu_changed_status(menu) > 0;
    const std::wstring key = key_text_of_menu(menu);
    clean_command_path_until(menu);
    delete_menu_(0, 1);
    // The number may no longer belong to the same menu after the deletion, so the user's changes
    // are applied only if the key is still the one noted before.
    if (has_wishes && key == key_text_of_menu(menu)) make_run_time_menu_change(key.c_str(), apply_user_items);
    release_menu_screen_place(menu, column);
    return 1;
}

int kovmenu_exit_up() {
    return kovmenu_done();
}

int leave_menu(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    return kovmenu_exit_up();
}

int kovmenu_exit_action_up(int value) {
    // Set before the menu goes, so the value is in place while kovmenu_done runs.
    set_exit_value(value);
    kovmenu_done();
    return value;
}

int kovmenu_exit_action_up2(std::intptr_t dummy, std::intptr_t value, std::intptr_t, std::intptr_t, std::intptr_t,
                            std::intptr_t) {
    // The first argument has to be 0, except in user run mode; the second is the exit value. The
    // others just fit the shape that actions of items have.
    if (dummy && !user_run_mode()) {
        kov_printf("kovmenu_exit_action_up2: dummy not NULL!\n");
        crash();
    }
    return kovmenu_exit_action_up(static_cast<int>(value));
}

int kovmenu_no_exit(int value) {
    // Commands still waiting are dropped until the call answers 0; only then is it decided whether
    // the menu goes.
    while (kovmenu_clear_top_command()) {
    }
    if (kovexit_()) kovmenu_done();
    return value;
}

// The first menu always stays.
void trp_exit_menu() {
    const int menu = find_last_commands_menu();
    if (num_of_commands_menu() > 0) {
        forget_menu_screen_place(menu);
        // If the menu of the last command is also the newest on the screen, it alone is deleted;
        // otherwise the two have come apart and clear__menus_ has to put that right.
        if (menu == index_of_active_menu(number_active_menus()))
            delete_menu(0);
        else
            clear__menus_(1);
        // Last of these steps, because the menu was looked up through this entry.
        clean_last_command_entry();
    }
    kovmenu_no_exit(0);
    return_exit_value();
}
