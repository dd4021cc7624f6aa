#include "graphics/menus/commands/action_loop.h"

#include "base/formatter.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "base/trap_stack.h"
#include "graphics/commands.h"
#include "graphics/input.h"
#include "graphics/menus/access.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/commands/command_stack.h"
#include "graphics/menus/commands/current_items.h"
#include "graphics/menus/commands/running.h"
#include "graphics/menus/commands/statistics.h"
#include "graphics/menus/display.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/menu_types.h"
#include "graphics/menus/modes.h"
#include "graphics/named_functions.h"
#include "graphics/trail.h"
#include "graphics/trail/comment_actions.h"
#include "graphics/trail/reading.h"

#include <cstdlib>
#include <utility>

namespace {

std::wstring current_command, previous_command;

struct {
    bool is_requested = false;
    int value = no_exit_value;
} exit_action;

struct {
    int (*get_command)(int *state);
    int (*command_done)();
} hooks;

// When the exit flag is set, every menu is left. Menus that can't be left are given up with an error, and the program
// ends when even that doesn't help.
int passes_while_exiting;

void give_up_after_many_loops() {
    constexpr int most_passes = 62, passes_between_errors = 20;
    if (!kovexit_()) passes_while_exiting = 0;
    if ((passes_while_exiting + 1) % passes_between_errors) return;
    if (passes_while_exiting > most_passes) {
        kov_printf("W: exit from menu mgr \n");
        std::exit(1);
    }
    kov_printf("W:20 exit loop %d\n", ++passes_while_exiting);
    trp_execute(trap_memory_error);
}

// False when the loop is to end, since nobody took the error.
bool count_exit_pass(int *passes) {
    constexpr int most_passes_for_the_first_menu = 5;
    if (!kovexit_()) return true;
    passes_while_exiting++;
    if (++*passes <= (num_of_commands_menu() > 0 ? most_open_menus : most_passes_for_the_first_menu)) return true;
    kov_printf("W: exit loop %d\n", num_of_commands_menu());
    trp_execute(trap_memory_error);
    return false;
}

int default_item(int menu) {
    const wchar_t *key = get_kov_menu_default_item(menu);
    return key ? find_item_in_menu_num(menu, key) : -1;
}

// Only a wait for a pick can end with another item: one that never waits for any would run for ever.
int sticky_item(int menu) {
    const open_menu &open = *get_open_menu(menu);
    return open.item >= 0 && stickiness_of_menu_item(menu, open.item) && open.has_waited ? open.item : -1;
}

// Whether the user has given the next command already, by a key or an item that stands for several. A replay has no
// such sequence: the trail tells where one went on.
bool sequence_goes_on() {
    constexpr wchar_t mark[] = L"@ sequence";
    const bool goes_on = get_input_mode() == input_modes::trail ? trl_take_comment(mark) : command_is_buffered();
    if (goes_on) trl_comment_ws(mark);
    return goes_on;
}

// A default item has a line in the trail, which a replay uses up here: nobody waits for it. In a lesson the user may
// have something to do first; then the line is a command like any other.
bool record_default_item(const std::wstring &command) {
    const std::wstring written = leave_command + command + L"\n";
    if (get_input_mode() == input_modes::trail) {
        trail_line next;
        if (has_trl_comment_actions() || !trl_look_ws(next) || next != written) return false;
        trl_getw(next);
    }
    trl_putw(written.c_str());
    return true;
}

// A new menu begins with its default item. Later its sticky one runs again.
void push_expected_command() {
    const int menu = find_last_commands_menu();
    if (exit_action.is_requested || kovexit_() || menu < 0) return;
    const bool is_new = !get_menu_default_mark(menu);
    set_menu_default_mark(menu, 1);
    if (how_many_command_on_stack() >= 0) return;
    const int item = is_new ? default_item(menu) : sticky_item(menu);
    if (item < 0 || sequence_goes_on()) return;
    const std::wstring command = menu_item_to_cur_command(menu, item);
    if (!is_new || record_default_item(command)) push_command_on_stack_ws(command.c_str(), 0);
}

// The command that left a menu was put back for the loops outside. The loop of that menu takes it away.
void drop_exit_command(const std::wstring &command) {
    if (command == leave_command && !std::wcscmp(what_is_next_full_command(), leave_command))
        kovmenu_clear_top_command();
}

// Its item no longer looks as if it ran.
void rest_menu(int menu) {
    const open_menu *open = get_open_menu(menu);
    if (!open || open->item < 0 || is_compound_menu_type(open->type) || menu_is_datamenu(menu)) return;
    const int item = open->item;
    if (highlight_of_menu_item(menu, item)) dehighlight_item_in_menu(menu, item);
    if (highlight_of_menu_item(menu, item)) set_highlight_of_menu_item(menu, item, 0); // it can't be picked any more
}

void rest_newest_menu() {
    if (how_many_command_on_stack() < 0) rest_menu(index_of_active_menu(number_active_menus()));
}

void run_ordinary(const found_action &found, const wchar_t *command) {
    if (!found.actions.load_kind) return report_missing_action(command, !found.is_ordinary);
    if (!found.is_ordinary) {
        execute_item_action(found.actions, {}, {});
        return;
    }
    if (const open_menu *open = get_open_menu(found.menu); open && open->item != found.item) rest_menu(found.menu);
    show_next_state(found.menu, found.item);
    update_command_path(found.menu, found.item);
    if (open_menu *open = get_open_menu(found.menu)) open->has_waited = false;
    if (hooks.command_done) hooks.command_done();
    execute_item_action(found.actions, found.head, found.tail);
}

pick_report run_command(const std::wstring &command) {
    const found_action found = find_action_for_command(command.c_str());
    incr_statistics_of_menu_item(found.menu, found.item);
    const int waits_before = count_pick_waits();
    if (runs_at_once(priority_of_menu_item(found.menu, found.item)))
        run_immediate(found, command.c_str());
    else
        run_ordinary(found, command.c_str());
    open_menu *open = get_open_menu(found.menu);
    if (open && open->item == found.item) open->has_waited = count_pick_waits() != waits_before;
    return pick_item_post_action(found.menu, found.item);
}

int level_of_loop(const char *name) {
    const int slot = name && *name ? find_active_menu_(name) : -1;
    const int level = slot < 0 ? -1 : find_menu_in_command_path(index_of_active_menu(slot), nullptr, nullptr);
    return level < 0 ? num_of_commands_menu() : level;
}

} // namespace

int kovmenu_action_until(const char *menu, int (*ends)(int menu, int item)) {
    const int level = level_of_loop(menu);
    give_up_after_many_loops();
    const bool has_dialogs{bound::toolkit_process_dialog_cmd};
    for (int exit_passes = 0; level >= 0 && count_exit_pass(&exit_passes);) {
        push_expected_command();
        const std::wstring command = get_a_command();
        // What a dialog has asked for is no command of a menu, and there may be none.
        if (run_internal_command(command.c_str()) || (has_dialogs && bound::toolkit_process_dialog_cmd()) ||
            command.empty())
            continue;

        const pick_report picked = run_command(command);
        if (ends && ends(picked.first, picked.second)) {
            drop_exit_command(command);
            break;
        }
        if (num_of_commands_menu() < level) {
            const bool is_from_dialog = get_current_cmd() == input_command::dialog && !exit_action.is_requested;
            if (!is_from_dialog) drop_exit_command(command);
            break;
        }
        rest_newest_menu();
    }
    return return_exit_value();
}

int kovmenu_action(const char *menu) {
    return kovmenu_action_until(menu, nullptr);
}

std::wstring get_a_command() {
    if (kovexit_()) return current_command = leave_command;
    previous_command = std::move(current_command);
    if (how_many_command_on_stack() < 0 && !exit_action.is_requested && hooks.get_command) {
        int state;
        hooks.get_command(&state);
    }
    if (exit_action.is_requested) { // other commands wait for the loops outside
        drop_exit_command(leave_command);
        return current_command = leave_command;
    }
    if (kovexit_()) return current_command = L""; // nothing begins any more, whatever an item has pushed
    const bool is_expected = get_current_cmd() != input_command::dialog;
    if (how_many_command_on_stack() < 0 && is_expected) kov_printf(" error in get a command \n");
    return current_command = take_command();
}

const wchar_t *what_is_previous_command() {
    return previous_command.c_str();
}

int kovmenu_exit_action(int value) {
    exit_action = {true, value};
    return value;
}

int set_exit_value(int value) {
    return exit_action.value = value;
}

int kovmenu_cancel_exit_action(int value) {
    exit_action = {};
    return value;
}

int return_exit_value() {
    return std::exchange(exit_action, {}).value;
}

void set_get_command_func(int (*function)(int *state)) {
    hooks.get_command = function;
}

int (*set_notify_command_exec(int (*function)()))() {
    return std::exchange(hooks.command_done, function);
}
