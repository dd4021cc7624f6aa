#include "graphics/menus/commands/action_lookup.h"

#include "base/formatter.h"
#include "graphics/commands.h"
#include "graphics/menus/access.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/commands/action_loop.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/rows.h"

namespace {

constexpr int most_repeats = 400;

struct {
    int menu = -1;
    int repeats = 0;
} last_exit;

// Whether a loop of one menu may run an item of another one that stands below it.
bool may_answer(int menu, int item, int newest_menu) {
    const int priority = priority_of_menu_item(menu, item);
    if (priority > 1 && !is_immediate_menu_mode()) return true;
    if (find_main_menu_for_menu(menu, nullptr) == find_main_menu_for_menu(newest_menu, nullptr)) return true;
    return priority == second_immediate_priority && is_allow_2nd_imm_mode() && !is_2nd_imm_menu_mode();
}

found_action action_of(const item *found, int menu, int index, bool is_ordinary) {
    if (!found) return {};
    return {true, found->actions, *get_kov_menu_head(menu), *get_kov_menu_tail(menu), menu, index, is_ordinary};
}

found_action action_of_item(int menu, int index, bool is_ordinary) {
    last_exit.repeats = 0;
    return action_of(get_kov_menu_item(menu, index), menu, index, is_ordinary);
}

// A menu whose exit action doesn't leave it would get the same command for ever.
void push_back(const wchar_t *command, int menu) {
    if (kovexit_()) return; // all loops leave their menus
    const bool is_repeated = menu == last_exit.menu && !std::wcscmp(command, what_is_previous_command());
    last_exit.menu = menu;
    last_exit.repeats = is_repeated ? last_exit.repeats + 1 : 0;
    if (last_exit.repeats > most_repeats) {
        kov_printf("W- Exit action loop on command %ws\n", command);
        last_exit.repeats = 0;
    } else {
        push_command_on_stack_ws(command, 0);
    }
}

found_action exit_action(const wchar_t *command) {
    const int menu = find_last_commands_menu();
    if (menu >= 0) push_back(command, menu);
    return action_of(get_kov_menu_title(menu), menu, -1, false);
}

} // namespace

found_action find_action_for_command(const wchar_t *command) {
    if (!std::wcscmp(command, leave_command)) return exit_action(command);
    const int newest_menu = index_of_active_menu(number_active_menus());
    int item = find_command_in_menu_num(newest_menu, command);
    if (item >= 0) return action_of_item(newest_menu, item, true);

    const int slot = find_menu_of_command(command, &item);
    if (slot < 0) {
        kov_printf("W-command %ws not on screen \n", command);
        return {};
    }
    const int menu = index_of_active_menu(slot);
    if (!may_answer(menu, item, newest_menu)) return exit_action(command);
    return action_of_item(menu, item, priority_of_menu_item(menu, item) == ordinary_priority);
}

found_action find_command_action(const wchar_t *command) {
    int item;
    const int slot = find_menu_of_command(command, &item);
    if (slot < 0) return {};
    const int menu = index_of_active_menu(slot);
    return action_of(get_kov_menu_item(menu, item), menu, item, false);
}

found_action find_internal_command_action(const wchar_t *command) {
    int row;
    const int slot = find_active_menu_of_item(command, &row);
    if (slot < 0) return {};
    const int menu = index_of_active_menu(slot);
    row_content content;
    decode_menu_item(menu, row, &content);
    if (content.kind != scroll_row) return {};
    return action_of(get_kov_menu_internal_item(menu, content.index), menu, -1, false);
}

std::wstring form_cur_command_string(const menu_row &row) {
    const int menu = index_of_active_menu(row.slot);
    row_content content;
    decode_menu_item(menu, row.row, &content);
    if (content.kind == item_row) return menu_item_to_cur_command(menu, content.index);
    return key_text_of_internal_menu_item(menu, content.index);
}
