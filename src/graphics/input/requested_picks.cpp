// Waiting for the user: for a pick in a window, or a command. Commands that come from a trail or from standard input
// are looked up in the menus here, which live ones have behind them.
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/scanner.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "graphics/alarms.h"
#include "graphics/commands.h"
#include "graphics/feedback.h"
#include "graphics/input.h"
#include "graphics/input/window_input.h"
#include "graphics/menus.h"
#include "graphics/menus/display.h"
#include "graphics/menus/rows.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace {

constexpr int stops_at_each_pick = 1111; // run modes
constexpr int shows_replayed_picks = 1112;
constexpr int priority_at_once = 3; // of a menu item that runs while a pick is awaited
constexpr int all_buttons = 8191;

int current_command;

struct {
    int (*point_picked)();
    int (*user_pick)(double *pick, int *event);
} hooks;

struct {
    int last_was_found;
    int not_found;
} replayed_commands;

struct pick_request {
    double *pick;
    int *event;
    int mask;
    int *command;
    int snap;
};

// What one turn of the wait came to.
enum class turn { done, again };

turn wait_again(const pick_request &wanted) {
    set_current_cmd(input_command::pick);
    *wanted.event = 0;
    return turn::again;
}
turn give_command(const pick_request &wanted, int command) {
    set_current_cmd(command);
    *wanted.command = command;
    if (command == input_command::typed) erprompt();
    return turn::done;
}

void drop_command() {
    char dropped[256];
    pop_command_from_stack(dropped);
}

// 0 when the user wants no more of the trail.
int trail_goes_on() {
    const bool stops = get_run_mode() == stops_at_each_pick;
    if ((!stops && !get_trail_single_step()) || trl_stop()) return 1;
    process_eof();
    if (stops) set_run_mode(0);
    return 0;
}

// A window whose picks stand in for those in others.
bool take_dynamic_pick(graphic_pick *picked) {
    int window;
    vector sample;
    get_dynamic_application_window(&window, sample);
    if (window == -1 || window == picked->window) return false;
    std::copy(sample, sample + 3, picked->point);
    picked->button = pick_code::right;
    set_flag_reset_thermo_tools();
    return true;
}

// Settles in which window the user works on: the one in which he has picked, with whatever button, or which was made
// last. The trail tells of it behind the pick that brought it. Behind a command only old trails do: a replay has made
// the same windows, and comes to it by itself.
void follow_user(int command) {
    window_ref *const viewed = get_viewing_window(), *const current = get_current_window_ptr();
    if (!viewed || drawing_window(viewed) == drawing_window(current)) return;
    if (!is_window_valid(viewed) || !can_work_in(viewed, current)) return;
    enter_window(viewed);
    if (command != input_command::typed || trl_tells_all_changes()) kov_put_trail(nullptr, "CHANGE_WINDOW", 0);
}

constexpr std::string_view window_change = "CHANGE_WINDOW";

// Whether a replay is to change the window by a line of its own, behind which another one may stand.
bool has_window_change() {
    return get_current_cmd() == input_command::typed &&
           std::string_view(get_last_user_command()).starts_with(window_change);
}

void read_pick(const pick_request &wanted) {
    const int mode = get_input_mode();
    graphic_pick picked;
    do {
        mousexy(&picked, nullptr, wanted.snap);
        if (hooks.user_pick) hooks.user_pick(picked.point, &picked.button);
        const bool is_motion = get_current_cmd() == input_command::pick && !picked.button;
        if (!is_motion && !has_window_change()) follow_user(get_current_cmd());
    } while (!kovexit_() && !take_dynamic_pick(&picked) && get_current_cmd() == input_command::pick &&
             !(picked.button & wanted.mask) && get_input_mode() == mode);
    std::copy(picked.point, picked.point + 3, wanted.pick);
    *wanted.event = picked.button;
}

void change_window() {
    int id;
    const char *const id_text = get_last_user_command() + window_change.size();
    if (kov_sscanf(id_text, " %d", &id) == 1 && is_window_id_valid(id)) {
        enter_window(get_window_ptr(id));
        set_viewing_window(get_window_address(id));
        kov_put_trail(nullptr, "CHANGE_WINDOW", 0);
    }
    drop_command();
}

void skip_unknown_command(const char *command) {
    if (!user_run_mode()) {
        kov_printf("*****WARNING***** cannot find command %s\n", command);
        replayed_commands.not_found++;
        replayed_commands.last_was_found = 0;
    }
    drop_command();
}

// An item that runs at once depends on what the command before it has shown.
void check_command_before(const char *command) {
    if (replayed_commands.last_was_found || !is_unattended_run()) return;
    kov_printf("*ERR* cannot find last command before priority item: (%s)\n", command);
    kov_printf("   (in reg_test run mode - %d).\n", get_run_mode());
    crash();
}

struct replayed_item {
    int slot = -1, item = -1;
    int menu() const { return index_of_active_menu(slot); }
};

// The item of a replayed command; without a slot when nobody could have picked it.
replayed_item find_replayed_item() {
    replayed_item found;
    found.slot = find_menu_of_command(get_last_user_command_ws(), &found.item);
    const bool can_be_picked =
        found.slot >= 0 && (accessible_of_menu_item(found.menu(), found.item) || trl_vers_is_less(63));
    return can_be_picked ? found : replayed_item();
}

// As if the pointer were on it.
void point_at(const replayed_item &found) {
    const menu_row before = get_current_menu();
    set_current_menu_num(found.slot);
    set_current_menu_item(find_row_of_menu_item(found.menu(), found.item));
    display_one_menu_item(before); // which is no longer shown as the one under the pointer
    enter_item_kov(get_current_menu());
    replayed_commands.last_was_found = 1;
}

turn wait_once(const pick_request &wanted) {
    const int mode = get_input_mode();
    const bool replays = mode == input_modes::trail;
    if (replays && !trail_goes_on()) return wait_again(wanted);
    read_pick(wanted);
    if (kovexit_()) return give_command(wanted, input_command::dialog); // nobody is asked any more
    if (!replays && get_input_mode() != mode) return turn::again;

    const int command = get_current_cmd();
    if (replays && command == input_command::pick && hooks.point_picked && !hooks.point_picked()) {
        if (executing_train_file()) cleanup_train_input_mode();
        return wait_again(wanted);
    }
    const bool is_command = command != input_command::pick && command != input_command::dialog;
    if (!is_command || get_input_mode() == input_modes::interactive) return give_command(wanted, command);
    if (!std::string_view(get_last_user_command()).starts_with(window_change)) return give_command(wanted, command);
    change_window();
    return give_command(wanted, input_command::pick);
}

void get_pick(const pick_request &wanted) {
    if (get_input_mode() == input_modes::interactive) delete_stop_sign();
    while (wait_once(wanted) == turn::again) {
    }
}

// Without windows there is nothing to pick in: only the menus are watched.
void wait_for_menus() {
    set_current_cmd(input_command::waiting);
    initialize_mousexy();
    window_input input = {};
    while (get_current_cmd() == input_command::waiting && !kovexit_())
        get_buttons_pointers(&input);
    terminate_mousexy();
}

// 1 for a pick, 0 for a command.
int kov_get_pick_(double *point, int *event, int mask, int snap) {
    std::fill(point, point + 3, 0.0);
    *event = 0;
    while (!kovexit_()) {
        int command = input_command::typed;
        if (!*what_is_next_command()) get_event(point, event, mask, &command, snap);
        if (command == input_command::dialog) {
            if (!kovexit_()) bound::toolkit_process_dialog_cmd();
            return 0;
        }
        if (!kovmenu_immediate()) return command == input_command::pick && *event; // not when the session ends
    }
    return 0;
}

} // namespace

void take_replayed_command() {
    if (get_current_cmd() != input_command::typed) return;
    const std::string command = get_last_user_command();
    if (command == "#" || command.starts_with(window_change)) return; // they name no item
    const replayed_item found = find_replayed_item();
    if (found.slot < 0) {
        set_current_cmd(input_command::waiting);
        skip_unknown_command(command.c_str());
    } else {
        const bool runs_at_once = priority_of_menu_item(found.menu(), found.item) == priority_at_once;
        if (runs_at_once) check_command_before(command.c_str());
        point_at(found);
        if (!runs_at_once) return;
        set_current_cmd(input_command::waiting);
        process_async_command(input_command::typed);
    }
    if (get_current_cmd() != input_command::waiting || get_input_mode() != input_modes::trail) return;
    trail_goes_on(); // else the user does
    set_current_cmd(input_command::waiting);
}

int set_current_cmd(int command) {
    return current_command = command;
}
int get_current_cmd() {
    return current_command;
}

int (*set_notify_point_picked(int (*function)()))() {
    return std::exchange(hooks.point_picked, function);
}
int (*set_get_pick_user_pick(int (*function)(double *pick, int *event)))(double *pick, int *event) {
    return std::exchange(hooks.user_pick, function);
}

int get_event(double *pick, int *event, int mask, int *command, int snap) {
    kov_check_alarm();
    const int window = kov_get_current_window();
    *event = 0;
    *command = input_command::pick;
    while (!*event && *command == input_command::pick && !kovexit_())
        get_pick({pick, event, mask, command, snap});
    start_alarm();
    const bool replays = get_input_mode() == input_modes::trail;
    if (replays && *command == input_command::pick && get_run_mode() == shows_replayed_picks)
        bound::debug_show_trail_picks(pick);
    return window;
}

int seek_command(int *command) {
    if (get_number_windows() < 0) {
        wait_for_menus();
        return *command = get_current_cmd();
    }
    *command = input_command::pick;
    while (*command == input_command::pick && !kovexit_()) {
        vector pick = {};
        int event;
        get_event(pick, &event, all_buttons, command, 0);
        if (*command == input_command::pick) process_mouse_pick(pick, event);
    }
    return *command;
}

int kov_get_pick(double *point, int *event, int mask, int snap) {
    vector picked;
    int button;
    const int is_pick = kov_get_pick_(picked, &button, mask, snap);
    if (point) std::copy(picked, picked + 3, point);
    if (event) *event = button;
    return is_pick;
}

int kovmenu_select_pick(double *x, double *y, int *event, int mask) {
    vector picked;
    const int is_pick = kov_get_pick_(picked, event, mask, 0);
    *x = picked[0];
    *y = picked[1];
    return is_pick;
}
