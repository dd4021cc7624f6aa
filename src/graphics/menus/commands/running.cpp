#include "graphics/menus/commands/running.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "graphics/commands.h"
#include "graphics/input.h"
#include "graphics/menus/access.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/commands/command_stack.h"
#include "graphics/menus/commands/current_items.h"
#include "graphics/menus/commands/statistics.h"
#include "graphics/menus/display.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/table.h"
#include "graphics/trail.h"

#include <utility>

namespace {

// How many items run at once inside each other, and how many of these were allowed to run inside another.
struct {
    int immediate = 0, second = 0, second_allowed = 0;
} depth;

// Raised until the end of a block, also when an error is raised in it.
class raised_depth {
public:
    raised_depth(int *counter, bool is_raised) : counter(is_raised ? counter : nullptr) {
        if (this->counter) ++*counter;
    }
    ~raised_depth() {
        if (counter) --*counter;
    }
    raised_depth(const raised_depth &) = delete;

private:
    int *counter;
};

int (*user_pick)(double *pick, int *event);

int call(const action &bound) {
    return bound.function(bound.data, bound.index, bound.arguments, bound.argument_count, bound.second_data,
                          bound.second_value);
}

// A function that runs outside the program is called with what it is known by.
int call_anywhere(const action &bound) {
    return bound.id ? bound.function(bound.id, bound.value, 0, 0, 0, 0) : call(bound);
}

void call_if_bound(const action &bound) {
    if (bound.function) call(bound);
}

// An item that runs at once gives way to the one that was current before, as far as that is still there.
std::wstring current_item_on_screen(int menu) {
    const open_menu *open = get_open_menu(menu);
    return open && open->on_screen ? key_text_of_menu_item(menu, open->item) : L"";
}

void run_as_current_item(const found_action &found) {
    const std::wstring menu = key_text_of_menu(found.menu), item = key_text_of_menu_item(found.menu, found.item);
    const std::wstring before = current_item_on_screen(found.menu);
    kovmenu_set_item_ws(menu.c_str(), item.c_str());
    execute_item_action(found.actions, {}, {});
    kovmenu_reset_item_ws(menu.c_str(), item.c_str());
    if (!before.empty()) kovmenu_set_item_ws(menu.c_str(), before.c_str());
}

void run_toggle(const found_action &found) {
    show_next_state(found.menu, found.item);
    set_next_state(found.menu, found.item);
    execute_item_action(found.actions, {}, {});
}

} // namespace

int execute_item_action(const action_set &actions, const action &menu_head, const action &menu_tail) {
    for (const action &before : actions.pre_functions)
        if (before.function && call_anywhere(before)) return 1;
    call_if_bound(actions.item_head_action.function ? actions.item_head_action : menu_head);
    if (actions.main_action.function) {
        call_anywhere(actions.main_action);
        if (actions.second_action.function) call_anywhere(actions.second_action);
    }
    call_if_bound(actions.item_tail_action.function ? actions.item_tail_action : menu_tail);
    call_if_bound(actions.post_action);
    return 1;
}

void report_missing_action(const wchar_t *command, bool is_exit) {
    if (is_exit)
        kov_printf("can not find %ws exit_action : execute kovmenu_exit_up \n",
                   key_text_of_menu(index_of_active_menu(number_active_menus())));
    else
        kov_printf("can not find action for command %ws \n", command);
    if (!user_run_mode()) crash();
    if (is_exit) kovmenu_exit_up();
}

bool runs_at_once(int priority) {
    const bool may_be_second = !depth.second && depth.second_allowed;
    if (priority == second_immediate_priority && may_be_second) return true;
    if (depth.immediate) return false;
    return priority == immediate_priority || priority == immediate_toggle_priority ||
           priority == second_immediate_priority;
}

void run_immediate(const found_action &found, const wchar_t *command) {
    if (!found.actions.load_kind) return report_missing_action(command, true);
    const int priority = priority_of_menu_item(found.menu, found.item);
    const raised_depth running(&depth.immediate, true);
    const raised_depth second(&depth.second, priority == second_immediate_priority && depth.second_allowed);
    priority == immediate_toggle_priority ? run_toggle(found) : run_as_current_item(found);
}

int next_command_is_immediate(int *priority) {
    int item;
    const int slot = how_many_command_on_stack() < 0 ? -1 : find_menu_of_command(what_is_next_full_command(), &item);
    if (slot < 0) return 0;
    const int found = priority_of_menu_item(index_of_active_menu(slot), item);
    if (priority) *priority = found;
    return runs_at_once(found);
}

int kovmenu_immediate() {
    if (!next_command_is_immediate(nullptr)) return 0;
    const std::wstring command = take_command();
    run_immediate(find_command_action(command.c_str()), command.c_str());
    return 1;
}

int is_immediate_menu_mode() {
    return depth.immediate;
}

int is_2nd_imm_menu_mode() {
    return depth.second > 0;
}

int is_allow_2nd_imm_mode() {
    return depth.second_allowed > 0;
}

int kovmenu_action_2nd_imm_ok() {
    int menu = -1, item = -1;
    get_command_ids(&menu, &item, num_of_commands_menu());
    const bool is_inside = depth.immediate || priority_of_menu_item(menu, item) == immediate_priority;
    const raised_depth allowed(&depth.second_allowed, is_inside);
    return kovmenu_action_until(nullptr, nullptr);
}

bool run_internal_command(const wchar_t *command) {
    if (!is_internal_item(command)) return false;
    const found_action found = find_internal_command_action(command);
    if (!found.is_found) return false;
    if (found.actions.load_kind)
        execute_item_action(found.actions, {}, {});
    else
        kov_printf("can not find action for command %ws \n", command);
    return true;
}

int kovmenu_async_action(const wchar_t *command) {
    if (run_internal_command(command)) return 1;
    const found_action found = find_command_action(command);
    if (found.is_found) incr_statistics_of_menu_item(found.menu, found.item);
    if (!found.is_found || priority_of_menu_item(found.menu, found.item) != asynchronous_priority) {
        kov_printf("W-%ws not async command\n", command);
        return 0;
    }
    highlight_item_in_menu(found.menu, found.item);
    execute_item_action(found.actions, {}, {});
    dehighlight_item_in_menu(found.menu, found.item);
    return 1;
}

int process_async_command(int state) {
    if (user_pick) user_pick(nullptr, nullptr);
    if (kovexit_()) return 0;
    const bool has_command = state != input_command::pick && state != input_command::waiting;
    if (has_command && how_many_command_on_stack() >= 0) {
        const std::wstring command = take_command();
        const int wait = get_current_cmd(), commands = how_many_command_on_stack();
        kov_put_trail(nullptr, to_narrow(command.c_str()).c_str(), 0);
        kovmenu_async_action(command.c_str());
        if (get_current_cmd() == input_command::typed && how_many_command_on_stack() > commands)
            end_pick_wait();
        else
            set_current_cmd(wait); // the item may have waited itself
    }
    return !kovexit_();
}

int (*set_proc_async_user_pick(int (*function)(double *pick, int *event)))(double *pick, int *event) {
    return std::exchange(user_pick, function);
}
