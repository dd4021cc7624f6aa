// What moves without picking (dials, 3D mice, gauges, the mouse itself) changes the values of action groups. A group
// has a name and a range, and lists the inputs that change it; callbacks are told of the changes of their groups, which
// also stand in the trail by name.
//
// Inputs have numbers: 10 to 35 dials, 40 to 45 the axes of 3D mice and 47 to 55 their buttons, 70 to 77 the mouse, 79
// the end of the thermometer tool, 80 to 108 its sliders, 110 a key. Groups and callbacks belong to a bundle, and are
// known by their index there. Calls without a window work on the current one. Names have at most 19 characters.
//
// The sources stand in input/.
#pragma once
#include <cstdint>
#include <initializer_list>
#include <span>

struct action_group_list;
struct callback_list;
struct input_event;
struct window_ref;

namespace action_input {
constexpr int first_dial = 10, last_dial = 35;
constexpr int ball_x = 40, ball_y = 41, ball_z = 42, ball_turn_x = 43, ball_turn_y = 44, ball_turn_z = 45;
constexpr int first_ball_button = 47;
constexpr int mouse_x = 70, mouse_y = 71;
constexpr int left_button = 72, right_button = 73, middle_button = 74; // with the control key 3 more
constexpr int thermo_end = 79;
constexpr int first_slider = 80, last_slider = 108;
constexpr int key = 110;
} // namespace action_input

namespace action_group_flag {
constexpr unsigned absolute = 1; // callbacks get the value, and not by how much it changed
constexpr unsigned unlimited = 4;
constexpr unsigned wraps = 8;
} // namespace action_group_flag

struct action_group {
    int index;
    char name[20];
    int *inputs; // growable array
    double minimum, maximum;
    unsigned flags; // action_group_flag
    double scale;
    double value;
    double reset_value;
    std::intptr_t data;   // of the application
    const wchar_t *label; // for the thermometer tool, as the next one; may be null
    const char *unit;
};

// --- groups; action_groups.cpp ---
// Answers are the group's index, or -1 when there is none, unless the comment says otherwise.

int create_action_group(const char *name, std::initializer_list<int> inputs); // again: replaces the inputs
int create_action_group_(window_ref *window, const char *name, std::initializer_list<int> inputs);
int add_to_action_group(const char *name, std::initializer_list<int> inputs);
int remove_from_action_group(const char *name, std::initializer_list<int> inputs); // -1 when it had none of them
int remove_from_all_action_groups(int input);                                      // the last group that had it
int remove_action_group(const char *name); // its inputs: 0, or 100 for an unknown name
void remove_thermo_actions();              // all that belongs to the thermometer tool

int ag_id_from_name(const char *name);
int ag_id_from_name_(window_ref *window, const char *name);
action_group *get_ag_from_id(int index); // null when there is none
action_group *get_ag_from_id_(window_ref *window, int index);
int get_ag_list_size();             // -1 without groups
int which_thermo(const char *name); // the slider that a group has, or -3
int which_thermo_from_id(int index);

struct action_group_settings {
    double minimum = 0, maximum = 1, value = 0;
    int flags = -1; // -1, or a scale that isn't positive: as they are
    double scale = -1;
    std::intptr_t data = 0;
};
int set_action_group_attribs(const char *name, const action_group_settings &settings);
int set_action_group_attribs_(window_ref *window, const char *name, const action_group_settings &settings);
int set_thermo_titles(const char *name, const wchar_t *label, const char *unit);

// The same for a row of an application's table.
struct action_group_row {
    const char *name;
    action_group_settings settings;
};
struct thermo_titles_row {
    const char *name;
    const wchar_t *label;
    const char *unit;
};
int set_ag_attribs_from_table(const action_group_row &row);
int set_thermo_titles_from_table(const thermo_titles_row &row);

int set_ag_flag(const char *name, int absolute);
int set_ag_data(const char *name, std::intptr_t data);
std::intptr_t get_ag_data(int index); // 0 when there is none

// 0, or 100 for an unknown name. A gauge that shows the group is drawn again.
int change_ag_range(const char *name, double minimum, double maximum);
int change_ag_abs_value(const char *name, double value);

void print_action_group(int index);

void delete_all_action_groups(action_group_list *groups); // of a bundle that goes

// --- callbacks; events.cpp ---

struct fired_action {
    int group;
    double value;
    int flags; // the button of a slider's event, else 0 or one of these
};
namespace fired_flag {
constexpr int not_shown = -1; // in the thermometer tool
constexpr int deselects = -2; // shown there, where no gauge stays selected
} // namespace fired_flag

constexpr int action_ends_wait = -175135; // a callback answers this to end the wait for a pick
constexpr int action_not_used = 283;      // and this when others may have the event, too

using action_callback = int (*)(std::intptr_t data, std::span<const fired_action> fired);

// One callback for each function: registered again, it gets new data and groups. Answers its index.
int register_callback(action_callback function, std::intptr_t data, std::initializer_list<int> groups);
int register_callback_(window_ref *window, action_callback function, std::intptr_t data,
                       std::initializer_list<int> groups);

// 0, or 100 when there is no such callback or group.
int add_to_callback(int callback, int group);
int remove_callback(action_callback function);
int set_callback_data(action_callback function, std::intptr_t data);
void print_callback_info(int callback);              // with what it has still to be told
void delete_all_callbacks(callback_list *callbacks); // of a bundle that goes

int ag_dummy_callback(std::intptr_t data, std::span<const fired_action> fired);         // 0
int spaceball_button_callback(std::intptr_t data, std::span<const fired_action> fired); // for a group of its buttons

// The steps of an event, for whoever makes events of their own: what a group gets of it (1 when it fired), handing the
// actions to the callbacks that have their groups, writing them to the trail, and running the callbacks: 1 when one of
// them has used its actions, 0, or action_ends_wait.
int event_in_action_group(int group, const input_event *event, fired_action *fired, int in_window_units);
void actions_to_callback(std::span<const fired_action> fired);
void actions_to_trl();
int execute_callbacks();

// --- buttons; action_groups.cpp ---
// Buttons that do nothing while they are disabled, with the control key or only then.
void disable_left_button(int on);
void disable_right_button(int on);
void disable_middle_button(int on);
void disable_ctrl_left(int on);
void disable_ctrl_right(int on);
void disable_ctrl_middle(int on);
