/*
 * Runs a window of gauges in which dragging changes the values of action groups. thermo_tool makes
 * a running_tool, whose status active_tool points to while it lives, and waits for picks;
 * callbacks reach the status through that pointer. check_for_thermo turns mouse events in the
 * window into slider events, action groups turn those into fired actions, and update_thermos moves
 * the arrows while generic_thermo_result tells the application. A slider event for thermo_end
 * leads to exit_thermo_tool, which sets exits and so ends the wait.
 */
#include "graphics/text/tools/thermometer.h"

#include "base/system_info.h"
#include "graphics/device_path.h"
#include "graphics/draw_primitives.h"
#include "graphics/text/tools/thermo_layout.h"
#include "graphics/trail.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

using namespace thermo_layout;

namespace {

thermo_status *active_tool;
int (*overlapping)();

constexpr int selected_bar = 1, plain_bar = 0, title_color = 3;
constexpr double least_change = 1e-5; // of a range

// The window.

// From the units in which the window was asked for to those of the grid.
void scale_to_grid(graph_window *window, double x, double y) {
    // A grid coordinate is the old one times x or y. So the matrix to pixels is divided and its
    // inverse multiplied by the same factors, which keeps the two inverse to each other. Changing
    // just one would put picks beside what is drawn.
    for (int column = 0; column < 4; column++) {
        window->pixel[column] /= x;
        window->pixel[4 + column] /= y;
        window->inverse_pixel[4 * column] *= x;
        window->inverse_pixel[4 * column + 1] *= y;
    }
    window->canvas.world_width *= x;
    window->canvas.world_height *= y;
    update_window_zoom_params(window);
}

// The fonts are as large on small screens: there the window takes more of them, or its titles wouldn't fit their bars.
double enlargement() {
    constexpr double title_height = 0.45;
    double letter_width, letter_height;
    get_text_outline(get_message_window_ptr(), L"Z", &letter_width, &letter_height);
    return std::max(letter_height / title_height, 1.0);
}

// Left of the menus, at the top.
kov_window *create_tool_window(const thermo_status *tool) {
    constexpr double screen_columns = 33, screen_rows = 28;
    const double scale = enlargement(), tool_width = 5.6 * scale, gauge_rows = 1.2 * scale;
    const double rows = gauge_count(tool) + (has_result_area(tool) ? result_height / gauge_height : 0);
    double menus, unused;
    get_menu_stand_column_start(&menus, &unused);
    const double beside_menus = menus - get_default_menu_cons().item_width - tool_width;
    // Without an overlapping function the window moves right by half its width, towards the menus.
    // The clamps below keep its place on the screen if the menus stand too far left or there are
    // many gauges.
    const double left = thermo_nooverlap() ? beside_menus + tool_width / 2 : beside_menus;
    const double size[] = {tool_width, gauge_rows * rows};
    const double place[] = {size[0], size[1], std::clamp(left / screen_columns, 0.0, 1 - tool_width / screen_columns),
                            std::clamp(1 - size[1] / screen_rows, 0.0, 1.0)};
    kov_window *const window = create_window(tool->set->title, window_kind::not_entered, place);
    // At scale 1 a window 5.6 wide gets a factor of 8 / 5.6, about 1.43, and rows of 1.2 get 2.8 /
    // 1.2, about 2.33. Drawing and picking can then use grid units whatever the enlargement.
    if (window && get_graphics_type()) scale_to_grid(window->drawing, width / tool_width, gauge_height / gauge_rows);
    return window;
}

void take_values(thermo_status *tool) {
    for (int gauge = 0; gauge < gauge_count(tool); gauge++) {
        const action_group *const group = group_of_gauge(tool, gauge);
        tool->value[gauge] = group ? group->value : 0;
        tool->delta[gauge] = 0;
        update_shown(tool, gauge);
    }
}

// With what the application shows in the result area.
int draw_tool() {
    if (!display_thermo_tool()) return 0;
    tell_application(active_tool, thermo_drawn);
    return 1;
}

// The tool while it runs, however that ends.
class running_tool {
public:
    explicit running_tool(const thermometer_set &set) {
        // The order counts: take_values looks groups up through the application window and the
        // set, and the window's size depends on the set as well. The application window must be
        // noted before a new one is created.
        active_tool = &status;
        status.application = get_current_window_ptr();
        status.set = &set;
        status.last = status.selected = -1;
        take_values(&status);
        status.window = create_tool_window(&status);
        // Nothing is registered without a window. The destructor still runs, and thermo_tool
        // answers null.
        if (!status.window) return;
        set_thermo_tool_window(status.window);
        set_refresh_func(refresh_thermometer, [](const refresh_target &) { return draw_tool(); });
        const int group = create_action_group("THERMO_EXIT", {action_input::thermo_end});
        register_callback(exit_thermo_tool, 0, {group});
    }
    ~running_tool() {
        if (status.application && is_window_valid(status.application)) enter_window(status.application);
        remove_callback(exit_thermo_tool);
        // This finds the window through active_tool, so the pointer is cleared afterwards.
        remove_thermo_window();
        active_tool = nullptr;
    }
    running_tool(const running_tool &) = delete;

    thermo_status status = {};
};

// Events.

constexpr int resets = 2; // in the place of a button, as fired_flag::deselects

// The tolerance grows with the range: from 0 to 200, a difference must exceed 0.002 to count.
bool has_changed(const action_group &group, double value) {
    return std::fabs(group.value - value) > least_change * (group.maximum - group.minimum);
}

input_event slider_event(int slider, double value, int button) {
    input_event event = {.kind = event_slider, .modifiers = 0, .window = -1, .slider = {}};
    event.slider = {slider, value, button};
    return event;
}

// The way that events go, into the trail, too.
void send(const input_event &event) {
    std::vector<fired_action> fired;
    // One event may fire actions in several groups. They are gathered first, so that callbacks and
    // trail get them together, and an event that fires nothing leaves both alone.
    for (int index = 0; index < get_ag_list_size(); index++)
        if (fired_action action; event_in_action_group(index, &event, &action, 1)) fired.push_back(action);
    if (fired.empty()) return;
    actions_to_callback(fired);
    actions_to_trl();
    execute_callbacks();
}

// Slider values are changes as parts of the range. To bring a group from 30 to 50 in a range of 0
// to 100, 0.2 is sent.
void send_value(const action_group &group, int gauge, double value) {
    send(slider_event(gauge, (value - group.value) / (group.maximum - group.minimum), resets));
}

// Picking the selected gauge again clears the selection, as the two button codes for it do. When
// work moves from gauge 0 to gauge 2, last becomes 2 and gauge 0 has its display reset, so a
// relative arrow starts afresh next time. A deselecting flag leaves last as it is.
void select_gauge(thermo_status *tool, int gauge, int button) {
    const bool is_cleared = button == resets || button == fired_flag::deselects || gauge == tool->selected;
    const int before = std::exchange(tool->selected, is_cleared ? -1 : gauge);
    if (before >= 0) display_thermo_title(tool, before, title_color, plain_bar);
    if (tool->selected >= 0) display_thermo_title(tool, tool->selected, title_color, selected_bar);
    if (button == fired_flag::deselects || gauge == tool->last) return;
    reset_thermo_display(tool, std::exchange(tool->last, gauge));
}

int gauge_of_group(const thermo_status *tool, int group) {
    const auto found = std::ranges::find(tool->set->groups, group);
    return found == tool->set->groups.end() ? -1 : static_cast<int>(found - tool->set->groups.begin());
}

void update_gauge(thermo_status *tool, const fired_action &fired) {
    const int gauge = gauge_of_group(tool, fired.group);
    const action_group *const group = gauge < 0 ? nullptr : group_of_gauge(tool, gauge);
    if (!group) return;
    // The fired value is a part of the range, and the arrow needs units: 0.2 in a range of 0 to
    // 100 is a change of 20. The new value is read from the group itself.
    tool->delta[gauge] = fired.value * (group->maximum - group->minimum);
    tool->value[gauge] = group->value;
    update_shown(tool, gauge);
    thermo_arrow(tool, gauge, tool->shown[gauge]);
    // In a replayed trail no gauge gets selected, since there is no pointer for it to follow.
    if (fired.flags && tool->set->callback && get_input_mode() != input_modes::trail)
        select_gauge(tool, gauge, fired.flags);
}

// Whoever closes the window cancels the tool, in the trail as if with the middle button. Nobody needs to click for it.
void cancel_closed_tool(thermo_status *tool) {
    // Cleared before anything is sent, so that callbacks don't use the closed window and
    // remove_thermo_window doesn't delete it again. The middle button's code goes along as the
    // value because exit_thermo_tool tells a cancel by it.
    tool->window = nullptr;
    send(slider_event(action_input::thermo_end, pick_code::middle, pick_code::middle));
    vector nowhere = {};
    kov_put_trail(nowhere, nullptr, pick_code::middle);
    set_current_cmd(input_command::dialog);
}

// How far the gauge's group is from where the pointer is, as a part of its range.
bool find_change(const thermo_status *tool, int gauge, double x, int button, double *change) {
    const action_group *const group = group_of_gauge(tool, gauge);
    // An empty range would mean a division by zero below. With a pointer halfway along the scale
    // and a group at 30 of 0 to 100, the change is 0.5 - 0.3 = 0.2. Beyond the ends of the scale
    // the pointer counts as at the end.
    if (!group || !(group->maximum > group->minimum)) return false;
    const double fraction = std::clamp((x - scale_start) / (scale_end - scale_start), 0.0, 1.0);
    *change = fraction - (group->value - group->minimum) / (group->maximum - group->minimum);
    // A click counts even without a change, since it may select the gauge; mere movement must
    // change something.
    return button || std::fabs(*change) >= least_change;
}

constexpr int goes_on = 1; // the event is one of a slider now

} // namespace

bool is_shown(const thermo_status *tool) {
    return tool->window && is_window_valid(tool->window);
}

// Looked up anew at each call, in the application's window and not the tool's. Callers must be
// ready for null.
action_group *group_of_gauge(const thermo_status *tool, int gauge) {
    return is_gauge(tool, gauge) ? get_ag_from_id_(tool->application, tool->set->groups[gauge]) : nullptr;
}

void update_shown(thermo_status *tool, int gauge) {
    const action_group *const group = group_of_gauge(tool, gauge);
    const bool is_absolute = group && group->flags & action_group_flag::absolute;
    tool->shown[gauge] = is_absolute ? tool->value[gauge] : tool->delta[gauge];
}

void tell_application(const thermo_status *tool, thermo_reason reason) {
    if (!tool->set->callback || !is_shown(tool)) return;
    const double top = gauge_height * gauge_count(tool);
    // A cancelled tool passes no values. The selection is a bit mask: gauge 2 gives 4, and with at
    // most 29 gauges the bits fit.
    const std::size_t count = tool->is_cancelled ? 0 : tool->set->groups.size();
    tool->set->callback({.window = tool->window,
                         .result_lower_left = {0, top, 0},
                         .result_upper_right = {width, top + result_height, 0},
                         .values = {tool->shown, count},
                         .reason = reason,
                         .selected = tool->selected < 0 ? 0 : 1u << tool->selected,
                         .data = tool->set->data});
}

const double *thermo_tool(const thermometer_set &set) {
    // Static because the status goes when this function returns. The next run overwrites the
    // values, so a caller who needs them longer must copy them.
    static double values[most_gauges + 1];
    if (active_tool || set.groups.size() > most_gauges || !get_current_window_ptr()) return nullptr;
    running_tool running(set);
    thermo_status *const tool = &running.status;
    if (!tool->window) return nullptr;
    draw_tool();
    vector point;
    int button;
    // The body is empty because the work happens in callbacks during the wait. If a command ends
    // the wait instead of exit_thermo_tool, is_cancelled is still false and the values count.
    while (!tool->exits && get_thermo_pick(tool, point, &button)) {
    }
    std::ranges::copy(tool->shown, values);
    return tool->is_cancelled ? nullptr : values;
}

thermo_status *get_thermo_status() {
    return active_tool;
}
thermo_status *set_thermo_status(thermo_status *tool) {
    return active_tool = tool;
}
kov_window *get_thermo_appl_window_ptr() {
    return active_tool ? active_tool->application : nullptr;
}
kov_window *get_thermo_win() {
    return active_tool && is_shown(active_tool) ? active_tool->window : nullptr;
}
int pop_thermo_window() {
    if (!get_thermo_win()) return 0;
    pop_window(get_thermo_win(), 0);
    return 1;
}

void remove_thermo_window() {
    remove_thermo_actions();
    if (kov_window *const window = get_thermo_win()) delete_window_(window);
    if (active_tool) active_tool->window = nullptr;
}

void set_thermo_overlapping(int (*function)()) {
    overlapping = function;
}
// In this file only the presence of the function matters; it isn't called.
int thermo_nooverlap() {
    return !overlapping;
}

void reset_thermo(thermo_status *tool, int gauge) {
    action_group *const group = group_of_gauge(tool, gauge);
    if (!group) return;
    // The change is taken before value is overwritten. If value was 30 and the group is at 45,
    // delta becomes 15 and both value and reset_value 45. Right after update_gauge the two agree,
    // so delta becomes 0.
    tool->delta[gauge] = group->value - tool->value[gauge];
    tool->value[gauge] = group->reset_value = group->value;
    update_shown(tool, gauge);
    thermo_arrow(tool, gauge, tool->shown[gauge]);
}

void reset_thermo_display(thermo_status *tool, int gauge) {
    const action_group *const group = group_of_gauge(tool, gauge);
    if (group && !(group->flags & action_group_flag::absolute)) reset_thermo(tool, gauge);
}

void reset_all_thermos() {
    if (!active_tool) return;
    for (int gauge = 0; gauge < gauge_count(active_tool); gauge++)
        reset_thermo(active_tool, gauge);
}

// Goes through the same events as a drag, so callbacks and trail hear of it. Groups within the
// tolerance are left out, and the application is told once at the end.
void new_reset_thermo_tool(thermo_status *tool) {
    for (int gauge = 0; gauge < gauge_count(tool); gauge++)
        if (const action_group *const group = group_of_gauge(tool, gauge);
            group && has_changed(*group, tool->value[gauge]))
            send_value(*group, gauge, tool->value[gauge]);
    tell_application(tool, thermo_was_reset);
}

void update_thermos(std::span<const fired_action> fired) {
    if (!active_tool || fired.empty()) return;
    for (const fired_action &action : fired)
        update_gauge(active_tool, action);
    pop_thermo_window();
}

// Answers 0 for events that aren't the tool's, thermo_used_event for those that need nothing more,
// and goes_on when the event has been rewritten for the action groups. A window that has been
// closed is noticed here, at the next event.
int check_for_thermo(input_event *event, int in_window_units) {
    thermo_status *const tool = active_tool;
    if (!tool || !tool->window) return 0;
    if (!is_shown(tool)) {
        cancel_closed_tool(tool);
        return thermo_ends_wait;
    }
    if (event->window != get_window_id(tool->window)) return 0;
    constexpr int released = pick_code::released_left | pick_code::released_right | pick_code::released_middle;
    // A release counts as no button, even when a button bit is set with it. The event is then
    // treated like pointer movement.
    const int button = event->mouse.button & released ? 0 : event->mouse.button & pick_code::buttons;
    if (!button && tool->selected < 0) return thermo_used_event;
    if (button == pick_code::right) {
        new_reset_thermo_tool(tool);
        return thermo_used_event;
    }
    vector point = {event->mouse.x, event->mouse.y, 0};
    if (!in_window_units) map_point(tool->window->drawing->inverse_pan_zoom_pixel, point, point);
    const int place = get_thermo_pick_frame(tool, point);
    // Middle ends the tool anywhere in its window, left in the result area. The button goes along
    // as the value, so exit_thermo_tool can tell cancelling from accepting.
    if (button && (place == thermo_result || button == pick_code::middle)) {
        *event = slider_event(action_input::thermo_end, button, button);
        return goes_on;
    }
    double change;
    // Movement acts on the selected gauge alone: a drag that strays over a neighbour doesn't
    // change that one.
    if (place < 0 || (!button && place != tool->selected) || !find_change(tool, place, point[0], button, &change))
        return thermo_used_event;
    *event = slider_event(place, change, button);
    return goes_on;
}

int generic_thermo_result(std::intptr_t, std::span<const fired_action>) {
    constexpr int no_tool = 100;
    if (!active_tool || !active_tool->set || !active_tool->set->callback) return no_tool;
    tell_application(active_tool, thermo_changed);
    return 0;
}

int exit_thermo_tool(std::intptr_t, std::span<const fired_action> fired) {
    if (!active_tool) return action_ends_wait;
    // The flag is enough to end the loop in thermo_tool. Window and callback are removed later, by
    // the destructor of running_tool.
    active_tool->exits = 1;
    active_tool->is_cancelled = !fired.empty() && static_cast<int>(fired[0].value) == pick_code::middle;
    // The pick that ended the tool stands in the trail, too.
    constexpr int first_with_pick = 864;
    narrow_trail_line pick;
    if (get_input_mode() == input_modes::trail && !trl_vers_is_less(first_with_pick) && trl_get(pick)) trl_put(pick);
    return action_ends_wait;
}

int process_double_data(const double_target &target, double value) {
    *target.value = value * target.factor;
    // The function gets the value with the factor applied: 3 with a factor of 2 is stored and
    // passed on as 6.
    return target.changed ? target.changed(target.data, *target.value) : 1;
}
