// The thermometer tool: a window with a gauge for each of some action groups. The user drags in a gauge, or turns a
// device that changes the same group, and the application is told. tools.h has the calls that other rooms make.
//
// Gauge i stands for a group that has the input action_input::first_slider + i, and for which a callback is registered:
// generic_thermo_result does for those that only want to hear of it from the tool.
//
// All lies in a grid that is 8 units wide. A gauge is 2.8 high, and the first one is on top: in it, from below, a
// scale, an arrow at the value, and the title.
#pragma once
#include "graphics/tools.h"

constexpr int most_gauges = 29;

enum thermo_reason { thermo_drawn = 0, thermo_changed = 1, thermo_was_reset = 2 };

struct thermo_event {
    kov_window *window;
    vector result_lower_left, result_upper_right; // where the application may write, if there is such an area
    std::span<const double> values;               // as the arrows show them; empty when the tool was cancelled
    thermo_reason reason;
    unsigned selected; // a bit for the gauge that follows the pointer
    std::intptr_t data;
};

struct thermometer_set {
    static constexpr int without_result_area = -175134;

    const char *title;
    int exit_kind;
    std::intptr_t data; // for the callback
    std::span<const int> groups;
    void (*callback)(const thermo_event &event); // may be null
};

struct thermo_status {
    kov_window *application; // the window that was current
    kov_window *window;      // null until there is one
    const thermometer_set *set;
    double value[most_gauges + 1]; // what the group had last, and by how much that had changed
    double delta[most_gauges + 1];
    double shown[most_gauges + 1]; // one of the two: groups with absolute values show these
    bool is_cancelled;
    bool has_pending_pick; // one that was read ahead
    vector pending_pick;
    int pending_button;
    int exits;          // 1 once the user has left the tool
    int last, selected; // gauges, -1 for none
};

// Runs the tool until it is left. The last values that it showed, valid until the next time; null when it was
// cancelled, when there is one already, or for more than 29 gauges.
const double *thermo_tool(const thermometer_set &set);

thermo_status *set_thermo_status(thermo_status *tool); // answers its argument
kov_window *get_thermo_appl_window_ptr();
void remove_thermo_window();

// Tools don't cover the menus when such a function is set.
void set_thermo_overlapping(int (*function)());
int thermo_nooverlap(); // 1 without one

// Drawing. The first draws all, without telling the application.
int display_thermo_tool();
void display_thermo_scale(thermo_status *tool, int gauge);
void reset_thermo(thermo_status *tool, int gauge);         // its change is taken as done
void reset_thermo_display(thermo_status *tool, int gauge); // the same, unless the arrow shows the value itself
void new_reset_thermo_tool(thermo_status *tool);           // groups go back to what their gauges show

// Waits for a pick: 0 when a command came instead.
int get_thermo_pick(thermo_status *tool, vector point, int *button);
int get_thermo_pick_frame(const thermo_status *tool, const vector point); // a gauge or a thermo_place

// Callbacks for action groups: tells the application, and ends the tool.
int generic_thermo_result(std::intptr_t data, std::span<const fired_action> fired);
int exit_thermo_tool(std::intptr_t data, std::span<const fired_action> fired);

// Keeps a value of an application up to date. The function may be null; without it the answer is 1.
struct double_target {
    double *value;
    double factor;
    int (*changed)(std::intptr_t data, double value);
    std::intptr_t data;
};
int process_double_data(const double_target &target, double value);
