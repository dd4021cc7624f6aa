// The wait for a pick or a command, which whatever a user does ends: live input is asked from each window in turn, a
// replay takes the next line of the trail. What ended the wait is written to the trail.
#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "base/system_info.h"
#include "graphics/commands.h"
#include "graphics/device_path.h"
#include "graphics/feedback.h"
#include "graphics/input.h"
#include "graphics/input/window_input.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/trail.h"
#include "graphics/trail/writing.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace {

struct {
    int records_motions = 0;
    vector last_point = {};
    bool button_is_down = false; // as far as the trail knows
    bool resets_keyboard = false;
    int waits = 0;         // that have begun
    bool has_line = false; // in the trail: the command that ends the wait
} state;

// What a wait comes to.
struct found_input {
    vector point = {};
    int button = pick_code::none;
    int held = 0; // a button during a motion
    int window = -1;
    bool is_pick = false;

    bool is_device_key() const { return button & pick_code::device_keys; }
};

bool is_same_point(const vector a, const vector b) {
    return std::equal(a, a + 3, b);
}

// Replayed input. A line with values of action groups goes the way that it went when it was written.
void take_actions(std::span<const fired_action> fired, found_input *found) {
    const int first = fired.empty() ? 0 : static_cast<int>(fired[0].value);
    actions_to_callback(fired);
    actions_to_trl();
    if (execute_callbacks() == action_ends_wait) found->button = first ? first : pick_code::left;
}

void read_trail(found_input *found) {
    fired_action *values = nullptr;
    const int answer = get_non_graphic_input(found->point, &found->button, &values);
    if (answer == line_answer::actions) {
        found->button = 0;
        take_actions(xar_elements(values), found);
    }
    xar_free(&values);
    if (answer == line_answer::used_up) set_current_cmd(input_command::waiting);
    if (answer != line_answer::taken) return;
    constexpr std::pair<int, int> drags[] = {{pick_code::dragged_left, pick_code::left},
                                             {pick_code::dragged_right, pick_code::right},
                                             {pick_code::dragged_middle, pick_code::middle}};
    for (const auto &[dragged, button] : drags)
        if (found->button == dragged) {
            found->button = pick_code::none;
            found->held = button;
        }
    if (get_current_cmd() == input_command::pick)
        found->window =
            found->button & pick_code::buttons ? get_window_id(get_viewing_window()) : kov_get_current_window();
    bound::reset_spin_info(get_current_window_address());
}

// Live input.

bool is_message_window(int id) {
    return id != -1 && (id == get_message_window() || id == get_help_window());
}
bool has_one_button(int button) {
    const int pressed = button & pick_code::buttons;
    return (pressed & (pressed - 1)) == 0;
}
bool takes_picks(graph_window *window) {
    graph_window *const current = get_current_window_address();
    return window == current || window->kind == window_kind::not_entered || can_work_in(window, current);
}
bool is_wanted(const found_input &found, picked_windows where) {
    return where == picked_windows::all || found.is_device_key() || found.window == kov_get_current_window();
}

void follow_pick(graph_window *window, const vector point) {
    if (window != get_viewing_window()) {
        copy_vector(point, state.last_point);
        if (!is_message_window(window->id)) {
            set_viewing_window(window);
            if (get_auto_window_pop()) pop_window(window, 0);
        }
    }
    draw_on_device<&graph_fns::enter_picked_window>(window);
}

void poll_windows(found_input *found) {
    for (int id = 0; id <= get_number_windows() && get_current_cmd() == input_command::waiting; ++id) {
        if (!is_window_id_valid(id)) continue;
        window_input input{};
        input.window = id;
        const int picked = get_buttons_pointers(&input);
        if (!is_window_id_valid(id)) continue; // whoever was told of the pick has closed it
        if (input.inside_window && !is_same_point(input.point, state.last_point))
            bound::reset_spin_info(get_window_address(id));
        if (!picked) continue;
        if (is_message_window(input.window) && !(input.button & pick_code::device_keys)) continue;
        copy_vector(input.point, found->point);
        found->button = input.button;
        found->held = input.held;
        found->window = input.window;
        found->is_pick = true;
        break;
    }
}

void ask_devices(found_input *found, bool wants_motions, picked_windows where) {
    *found = {};
    poll_windows(found);
    if (!is_wanted(*found, where)) *found = {};
    if (!found->is_pick || found->is_device_key()) return;
    if (found->button & pick_code::buttons) {
        graph_window *const window = is_window_id_valid(found->window) ? get_window_address(found->window) : nullptr;
        if (window && has_one_button(found->button) && takes_picks(window))
            follow_pick(window, found->point);
        else
            *found = {};
        return;
    }
    const bool is_release = wants_motions && state.button_is_down && !found->held;
    if (is_same_point(found->point, state.last_point) && !is_release) found->is_pick = false;
}

// From pixels to window coordinates, and to where the point snaps.
void place_point(found_input *found, int snap, bool is_live) {
    if (!is_window_id_valid(found->window)) return;
    graph_window *const window = get_window_address(found->window);
    if (get_current_cmd() == input_command::waiting) copy_vector(found->point, state.last_point);
    if (is_live && found->is_pick) map_point(window->inverse_pan_zoom_pixel, found->point, found->point);
    if (window == get_current_window_address() && window->crosshair.status) draw_mouse_crosshair_(window, found->point);
    wchar_t text[150];
    if (mousexy_adjust(window, found->point, snap, text)) msg_display_ws(text, 1);
}

// The trail. A button that goes down is followed by a line for its release, where moves matter.
void write_to_trail(const found_input &found, const char *command, bool wants_motions) {
    const auto put = [&](int code) { kov_put_trail(found.point, nullptr, code); };
    const bool presses = found.button & pick_code::buttons;
    const auto release = [&] {
        const bool has_line = std::exchange(state.button_is_down, false) && wants_motions;
        if (has_line) put(pick_code::let_go);
        return has_line;
    };
    if (presses || command || found.is_device_key()) {
        release();
        state.button_is_down = presses;
        const bool is_written_later = command && std::string_view(command).starts_with("CHANGE_WINDOW ");
        if (!is_written_later) kov_put_trail(found.point, command, found.button);
    } else if (found.held) {
        state.button_is_down = true;
        if (wants_motions) put(0x10000 << found.held);
    } else if (!release() && state.records_motions) {
        put(pick_code::none);
    }
}

bool is_waiting(const found_input &found) {
    return !found.is_pick && !found.button && get_current_cmd() == input_command::waiting && !kovexit_();
}

} // namespace

int mousexy(graphic_pick *pick, int *drag, int snap, picked_windows where) {
    ++state.waits;
    state.has_line = false;
    set_current_cmd(input_command::waiting);
    end_alarm();
    trl_report_error(); // a message during an input would be wiped with it
    if (std::exchange(state.resets_keyboard, false)) reset_select_kbd_data(0);
    const bool wants_motions = drag != nullptr;
    found_input found;
    bool is_live = true;
    while (is_waiting(found)) {
        is_live = get_input_mode() == input_modes::interactive;
        if (is_live) {
            ask_devices(&found, wants_motions, where);
        } else {
            read_trail(&found);
            take_replayed_command();
        }
        if (!is_live && found.held) break;
    }
    if (!found.is_device_key()) place_point(&found, snap, is_live);
    if (get_current_cmd() == input_command::waiting) set_current_cmd(input_command::pick);
    const int answer = get_current_cmd();
    copy_vector(found.point, pick->point);
    pick->button = found.button;
    pick->window = found.window;
    if (drag) *drag = found.held;
    if (answer == input_command::dialog) return answer;

    const bool is_command = answer == input_command::typed;
    state.resets_keyboard = is_command;
    if (!std::exchange(state.has_line, false) && (is_command || found.window != -1))
        write_to_trail(found, is_command ? get_last_user_command() : nullptr, wants_motions);
    if (!is_command && is_window_id_valid(found.window) && !found.is_device_key())
        move_into_viewport(get_window_address(found.window), pick->point);
    return answer;
}

int count_pick_waits() {
    return state.waits;
}

void end_pick_wait() {
    set_current_cmd(input_command::typed);
    state.has_line = true;
}

int trail_record_mouse_motions(int on) {
    return std::exchange(state.records_motions, on);
}
