// The way of an event: the thermometer tool may take it; then each callback of the current window gets what its groups
// make of it.
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "graphics/device_path.h"
#include "graphics/input.h"
#include "graphics/input/groups.h"
#include "graphics/named_functions.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <utility>

namespace {

constexpr int redraw_all_gauges = 34; // a run mode: also when a mouse has moved their values
constexpr double finest = 1 / 32., coarsest = 32;

// Shared by all windows, unlike groups and callbacks, which belong to one. mouse holds the
// pointer's last place in window units, from which make_relative() counts the next move.
struct {
    int uses_new_code = 0;
    int control_state = -1; // 1 while the control key is down
    double sensitivity = 1;
    bool moves = true, turns = true; // the 3D mouse
    bool filters = false;
    vector mouse = {}; // x, y, the button
    double saved_scale = 1;
} devices;

std::vector<input_callback>::iterator find_callback(window_ref *window, action_callback function) {
    return std::ranges::find(callbacks_of(window), function, &input_callback::function);
}

// Only what is pushed hardest, for hands that can't turn a ball without moving it.
void keep_strongest(double (&axes)[6]) {
    // Axes below half of the strongest go to 0; exactly half stays. Pushes of 8, 5 and -3 leave 8
    // and 5.
    double most = 0;
    for (const double axis : axes)
        most = std::max(most, std::fabs(axis));
    for (double &axis : axes)
        if (std::fabs(axis) < most / 2) axis = 0;
}

struct match {
    bool fires = false;
    double value = 0;
};
// A movement of 0 doesn't fire, so a mouse moved straight sideways means nothing to a group that
// holds only mouse_y.
match moved(double value) {
    return {value != 0, value};
}

match match_ball(const input_event::motion &ball, int input) {
    // The last two places are crossed: the fifth input from ball_x on reads axes[5] and the sixth
    // axes[4].
    constexpr int axis_of[] = {0, 1, 2, 3, 5, 4}; // for the inputs from ball_x on
    if (input >= action_input::ball_x && input <= action_input::ball_turn_z)
        return moved(ball.axes[axis_of[input - action_input::ball_x]] * devices.sensitivity);
    // Buttons count from 1, so button 1 is first_ball_button itself; -1 for none fires nothing.
    // The value is the button's number, which spaceball_button_callback() reads.
    const bool is_pressed = ball.button > 0 && input == action_input::first_ball_button + ball.button - 1;
    return {is_pressed, static_cast<double>(ball.button)};
}

match match_mouse(const input_event &event, int input) {
    if (input == action_input::mouse_x) return moved(event.mouse.x);
    if (input == action_input::mouse_y) return moved(event.mouse.y);
    constexpr std::pair<int, int> codes[] = {{pick_code::left, pick_code::released_left},
                                             {pick_code::right, pick_code::released_right},
                                             {pick_code::middle, pick_code::released_middle}};
    // With control held down, the three inputs after the plain buttons are meant. Control and the
    // right button thus fire right_button + 3, and not right_button.
    const int first = action_input::left_button + (event.modifiers & event_modifier::control ? 3 : 0);
    if (input < first || input > first + 2) return {};
    const auto [pressed, released] = codes[input - first];
    if (event.mouse.button & pressed) return {true, 1};
    return {(event.mouse.button & released) != 0, -1};
}

match match_input(const input_event &event, int input) {
    switch (event.kind) {
    case event_dial:
        return {input == action_input::first_dial + event.dial.number - 1 && event.dial.value != 0, event.dial.value};
    case event_slider: {
        // thermo_end comes in as the number itself, not as a count of sliders. Unlike a dial, a
        // slider fires with the value 0, too.
        const bool ends = event.slider.number == action_input::thermo_end;
        const int wanted = ends ? action_input::thermo_end : action_input::first_slider + event.slider.number;
        return {input == wanted, event.slider.value};
    }
    case event_spaceball:
        return match_ball(event.ball, input);
    case event_mouse:
        return match_mouse(event, input);
    case event_key:
        return {input == action_input::key && event.key.key == pick_code::control,
                static_cast<double>(event.key.value)};
    default:
        return {};
    }
}

// In test runs an event of a device that can't be is a fault.
bool is_possible(const input_event &event) {
    constexpr int dials = action_input::last_dial - action_input::first_dial + 1;
    constexpr int sliders = action_input::last_slider - action_input::first_slider + 1;
    const int number = event.dial.number;
    if (event.kind == event_dial && (number < 1 || number > dials)) {
        if (user_run_mode()) return false;
        kov_printf("event_in_action_group: Dial event for dial %d?????\n", number);
        crash();
    }
    const bool is_slider = (number >= 0 && number < sliders) || number == action_input::thermo_end;
    if (event.kind == event_slider && !is_slider) {
        if (user_run_mode()) return false;
        kov_printf("event_in_action_group: Thermo Tool event for thermo %d????\n", number);
        crash();
    }
    return true;
}

// Decides whether update_thermos() hears of the action: not_shown keeps it away from the gauges. A
// slider's own event passes on its button; a dial or key that changes a group with a slider gives
// 0.
int flags_of(const action_group &group, const input_event &event) {
    const bool has_slider = which_thermo_from_id(group.index) >= 0;
    const bool moves_freely = event.kind == event_spaceball || event.kind == event_mouse;
    if (has_slider && moves_freely && get_run_mode() == redraw_all_gauges) return fired_flag::deselects;
    if (!has_slider || moves_freely) return fired_flag::not_shown;
    return event.kind == event_slider ? event.slider.button : 0;
}

// The mouse moves by fractions of the window. False when it is in none.
bool make_relative(input_event *event, bool in_window_units) {
    if (!is_window_id_valid(event->window)) return false;
    graph_window *const window = get_window_address(event->window);
    vector point = {event->mouse.x, event->mouse.y, 0}, lower = {}, upper = {1, 1, 0};
    if (!in_window_units) map_point(window->inverse_pan_zoom_pixel, point, point);
    get_window_outline(window, lower, upper);
    const double width = upper[0] - lower[0], height = upper[1] - lower[1];
    // The move becomes a fraction of the window: from 0.5 to 1 in a window 2 wide gives 0.25. A
    // window without extent gives 0 instead of a division by zero.
    event->mouse.x = width > 0 ? (point[0] - devices.mouse[0]) / width : 0;
    event->mouse.y = height > 0 ? (point[1] - devices.mouse[1]) / height : 0;
    const vector now = {point[0], point[1], static_cast<double>(event->mouse.button)};
    // Only after the differences are taken, because it replaces the position they count from.
    set_current_mouse_info(now);
    return true;
}

// Each action becomes its group's name and value, as in "ZOOM 0.250000 ". The ids serve as places
// in groups without a check, so they have to belong to that same window.
std::string trail_line_of(const std::vector<action_group> &groups, std::span<const fired_action> fired) {
    std::string line;
    for (const fired_action &action : fired) {
        char item[64];
        std::snprintf(item, sizeof item, "%s %f ", groups[action.group].name, action.value);
        line += item;
    }
    return line;
}

// Pressing the control key alone may mean something to the application.
void offer_control_key(const input_event &event) {
    const int state = event.modifiers & event_modifier::control ? 1 : -1;
    if (state == devices.control_state) return;
    kov_window *window = nullptr;
    fired_action fired{.group = -1, .value = static_cast<double>(state), .flags = fired_flag::not_shown};
    // Unless the callback answers 1, the new state isn't kept, and it is offered again with the
    // next event.
    if (bound::control_key_callback(&window, &fired) != 1) return;
    fired.group = ag_id_from_name_(window, "SETUP_SPIN");
    // Written here because this action doesn't pass through actions_to_trl(). For a pressed key
    // the line is "*SETUP_SPIN 1.000000 ", unless the callback changes the value.
    if (fired.group >= 0) trl_put(("*" + trail_line_of(groups_of(window), {&fired, 1}) + "\n").c_str());
    devices.control_state = state;
}

// Into the range by whole turns. A value at either end stays there.
double wrapped(double value, double minimum, double maximum) {
    // Needs a range above 0, which apply() has checked. Between 0 and 360, 725 is 365 too high,
    // which rounds up to two turns and leaves 5; -30 becomes 330, and 360 stays.
    const double range = maximum - minimum;
    if (value > maximum)
        value -= range * std::ceil((value - maximum) / range);
    else if (value < minimum)
        value += range * std::ceil((minimum - value) / range);
    return std::clamp(value, minimum, maximum); // behind countless turns it isn't exact
}

// What the callback gets, once the group has taken the change.
void apply(action_group *group, fired_action *fired) {
    const double range = group->maximum - group->minimum, before = group->value;
    // The change is a fraction of the range. Between 0 and 200, a value of 150 and a change of 0.5
    // lead to 250. With limits the group then keeps 200, and the callback is told 0.25, the part
    // that was taken.
    double value = before + fired->value * range;
    // Put this way round, the test also catches a range that is NaN. The group stays as it is, and
    // the callback is still called, with 0.
    if (!(range > 0) || !std::isfinite(value)) {
        fired->value = 0;
        return;
    }
    if (group->flags & action_group_flag::wraps) {
        value = wrapped(value, group->minimum, group->maximum);
    } else if (!(group->flags & action_group_flag::unlimited)) {
        const double kept = std::clamp(value, group->minimum, group->maximum);
        if (kept != value) fired->value = (kept - before) / range;
        value = kept;
    }
    group->value = value;
    if (group->flags & action_group_flag::absolute) fired->value = value;
}

// 1 when the event goes no further, with answer set; 0 when the callbacks are to see it.
int process_mouse(input_event *event, bool in_window_units, int *answer) {
    switch (check_for_thermo(event, in_window_units)) {
    case thermo_used_event:
        *answer = 1;
        return 1;
    case thermo_refused_event:
        *answer = 0;
        return 1;
    case thermo_ends_wait:
        *answer = action_ends_wait;
        return 1;
    case 0:
        *answer = 0;
        // make_relative() comes first, so the pointer's place is kept up to date by windows that
        // aren't current, although their events end here.
        return !make_relative(event, in_window_units) || event->window != kov_get_current_window();
    default:
        return 0;
    }
}

} // namespace

std::vector<input_callback> &callbacks_of(window_ref *window) {
    callback_list *&list = bundle_of(window)->callbacks;
    if (!list) list = new callback_list;
    return list->callbacks;
}

int process_event(input_event *event, int in_window_units) {
    // Without a current window there is no bundle to hold groups, and bundle_of() would give null.
    if (!devices.uses_new_code || event->kind == event_none || !get_current_window_ptr()) return 0;
    // Before the thermometer tool, which may take the event and end its way here.
    offer_control_key(*event);
    int answer;
    if (event->kind == event_mouse && process_mouse(event, in_window_units, &answer)) return answer;
    if (event->kind == event_spaceball && devices.filters) keep_strongest(event->ball.axes);
    for (input_callback &callback : callbacks_of(nullptr))
        for (const int group : callback.groups)
            if (fired_action fired; event_in_action_group(group, event, &fired, in_window_units))
                callback.fired.push_back(fired);
    // The trail goes first, because execute_callbacks() takes the actions out of the callbacks. It
    // so gets the changes as they came in, before apply() limits them.
    actions_to_trl();
    return execute_callbacks() == 1;
}

int event_in_action_group(int index, const input_event *event, fired_action *fired, int) {
    const action_group *const group = get_ag_from_id(index);
    if (!group) {
        if (get_run_mode() == trace_groups) kov_printf("event_in_action_group: invalid action group id.\n");
        return 0;
    }
    if (!is_possible(*event)) return 0;
    // The first input that matches settles it: a group fires once for an event, even if it holds
    // both mouse_x and mouse_y and the pointer moved slantwise.
    for (const int input : xar_elements(group->inputs))
        if (const match found = match_input(*event, input); found.fires) {
            *fired = {.group = index, .value = found.value, .flags = flags_of(*group, *event)};
            return 1;
        }
    return 0;
}

// For values that come without an event, such as those of a replayed trail. They only wait in the
// callbacks until execute_callbacks() is called.
void actions_to_callback(std::span<const fired_action> fired) {
    for (input_callback &callback : callbacks_of(nullptr))
        for (const fired_action &action : fired)
            if (std::ranges::find(callback.groups, action.group) != callback.groups.end())
                callback.fired.push_back(action);
}

// A replay gives each value to all callbacks of its group, so one that several got is written once.
void actions_to_trl() {
    std::string line;
    std::vector<int> written;
    for (const input_callback &callback : callbacks_of(nullptr)) {
        std::vector<fired_action> fired = callback.fired;
        std::erase_if(fired, [&](auto &action) { return std::ranges::find(written, action.group) != written.end(); });
        line += trail_line_of(groups_of(nullptr), fired);
        // An event fires a group for all its callbacks or for none, so groups that didn't fire
        // here can be marked, too.
        written.insert(written.end(), callback.groups.begin(), callback.groups.end());
    }
    if (!line.empty()) trl_put(("*" + line + "\n").c_str());
}

// A callback may register others, remove some, or enter another window.
int execute_callbacks() {
    kov_window *const window = get_current_window_ptr();
    const auto has_fired = [](const input_callback &callback) { return !callback.fired.empty(); };
    int answer = 0;
    // Each round checks the window and searches from the start, because a callback may have closed
    // the window or moved the entries.
    while (is_window_valid(window)) {
        const auto callback = std::ranges::find_if(callbacks_of(window), has_fired);
        if (callback == callbacks_of(window).end()) break;
        // Emptied before the call; otherwise the same callback would be found again without end.
        std::vector<fired_action> fired = std::exchange(callback->fired, {});
        for (fired_action &action : fired)
            if (action_group *const group = get_ag_from_id_(window, action.group)) apply(group, &action);
        // Copied, because the function may remove its own entry or register others, and the
        // iterator would no longer hold.
        const action_callback function = callback->function;
        const std::intptr_t data = callback->data;
        if (fired[0].flags != fired_flag::not_shown) update_thermos(fired);
        const int status = function(data, fired);
        // This answer wins over 1 whichever comes first, but the other callbacks still get their
        // turn.
        if (status == action_ends_wait)
            answer = action_ends_wait;
        else if (status != action_not_used && answer == 0)
            answer = 1;
    }
    return answer;
}

// Callbacks.

int register_callback_(window_ref *window, action_callback function, std::intptr_t data,
                       std::initializer_list<int> groups) {
    // A function that is registered again keeps its place and gets the new data and groups. The
    // place is the answer, and serves as the index for add_to_callback().
    std::vector<input_callback> &callbacks = callbacks_of(window);
    auto place = find_callback(window, function);
    if (place == callbacks.end())
        place = callbacks.insert(place, {.function = function, .data = 0, .groups = {}, .fired = {}});
    place->data = data;
    place->groups = groups;
    return static_cast<int>(place - callbacks.begin());
}
int register_callback(action_callback function, std::intptr_t data, std::initializer_list<int> groups) {
    return register_callback_(nullptr, function, data, groups);
}

constexpr int no_such_callback = 100;

int add_to_callback(int index, int group) {
    std::vector<input_callback> &callbacks = callbacks_of(nullptr);
    if (index < 0 || index >= static_cast<int>(callbacks.size()) || !get_ag_from_id(group)) {
        if (get_run_mode() != 0) crash();
        return no_such_callback;
    }
    std::vector<int> &groups = callbacks[index].groups;
    if (std::ranges::find(groups, group) == groups.end()) groups.push_back(group);
    return 0;
}
int remove_callback(action_callback function) {
    std::vector<input_callback> &callbacks = callbacks_of(nullptr);
    const auto place = find_callback(nullptr, function);
    if (place == callbacks.end()) return no_such_callback;
    // Later callbacks move down by one, so the indexes that register_callback() gave for them no
    // longer fit.
    callbacks.erase(place);
    return 0;
}
int set_callback_data(action_callback function, std::intptr_t data) {
    const auto place = find_callback(nullptr, function);
    if (place == callbacks_of(nullptr).end()) return no_such_callback;
    place->data = data;
    return 0;
}
void print_callback_info(int index) {
    const std::vector<input_callback> &callbacks = callbacks_of(nullptr);
    if (index < 0 || index >= static_cast<int>(callbacks.size())) return;
    kov_printf("Callback id: %d\n", index);
    for (const int group : callbacks[index].groups)
        print_action_group(group);
    kov_printf("Actions: \n");
    for (const fired_action &action : callbacks[index].fired)
        kov_printf("  Action Group id: %d  Value: %f\n", action.group, action.value);
}
void delete_all_callbacks(callback_list *callbacks) {
    delete callbacks;
}
// process_event() looks only at groups that a callback names. With this one, apply() keeps a
// group's value up to date where nothing else is to happen.
int ag_dummy_callback(std::intptr_t, std::span<const fired_action>) {
    return 0;
}

// Buttons of the 3D mouse.

static void bind_ball() {
    constexpr struct {
        const char *group;
        int input;
        bool turns;
    } bindings[] = {
        {"HORIZ", action_input::ball_x, false},    {"VERT", action_input::ball_y, false},
        {"ZOOM", action_input::ball_z, false},     {"XROT", action_input::ball_turn_x, true},
        {"YROT", action_input::ball_turn_y, true}, {"ZROT", action_input::ball_turn_z, true},
    };
    for (const auto &[group, input, turns] : bindings) {
        // A window needn't have all six groups. Adding an input that is there already changes
        // nothing, so this can run after each switch.
        if (ag_id_from_name(group) < 0) continue;
        if (turns ? devices.turns : devices.moves)
            add_to_action_group(group, {input});
        else
            remove_from_action_group(group, {input});
    }
}

// The button's number comes through apply() as it is in a group without limits that isn't
// absolute, such as create_action_group_() makes.
int spaceball_button_callback(std::intptr_t, std::span<const fired_action> fired) {
    switch (fired.empty() ? 0 : static_cast<int>(fired[0].value)) {
    case 1:
        devices.moves = !devices.moves;
        bind_ball();
        break;
    case 2:
        devices.turns = !devices.turns;
        bind_ball();
        break;
    case 3:
        devices.filters = !devices.filters;
        break;
    case 5:
        devices.sensitivity = std::max(devices.sensitivity / 2, finest);
        break;
    case 6:
        devices.sensitivity = std::min(devices.sensitivity * 2, coarsest);
        break;
    case 7:
        devices.moves = devices.turns = true;
        devices.sensitivity = 1;
        bind_ball();
        break;
    case 9:
        reset_all_thermos();
        break;
    default:
        break;
    }
    return 0;
}

// Settings.

int set_using_new_device_code(int on) {
    return std::exchange(devices.uses_new_code, on);
}
int using_new_device_code() {
    return devices.uses_new_code;
}
double _3DInputSensitivity() {
    return devices.sensitivity;
}
void set_current_mouse_info(const vector point) {
    if (point) std::copy_n(point, 3, devices.mouse);
}
void get_current_mouse_info(vector out) {
    std::copy_n(devices.mouse, 3, out);
}
double get_saved_scale() {
    return devices.saved_scale;
}
void set_saved_scale(double scale) {
    devices.saved_scale = scale;
    if (!get_current_window_ptr()) return;
    // The group counts from the scale just saved, so its value starts at 0 again. Without such a
    // group the lookup ends in null, and only the scale is kept.
    if (action_group *const zoom = get_ag_from_id(ag_id_from_name("ZOOM"))) zoom->value = 0;
}
