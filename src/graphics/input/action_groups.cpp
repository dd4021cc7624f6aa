/*
 * Keeps a list of named groups of inputs for each window's bundle, with a value, a range and flags
 * for each group. A name is resolved to the group's position in the list, and that position is the
 * id by which events find the group again. So no function here takes a single group out of the
 * list; removal only empties its inputs. Functions without a window argument work on the current
 * window, which must exist.
 */
#include "graphics/action_groups.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "graphics/input/groups.h"
#include "graphics/tools.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cstring>
#include <string>

namespace {

constexpr int unknown_name = 100;

void report(int mode, const char *format, const char *name) {
    if (get_run_mode() == mode) kov_printf(format, name);
}

std::span<int> inputs_of(const action_group &group) {
    return xar_elements(group.inputs);
}
void add_inputs(action_group *group, std::initializer_list<int> inputs) {
    for (const int input : inputs)
        if (std::ranges::find(inputs_of(*group), input) == inputs_of(*group).end())
            xar_alloc_or_append(&group->inputs, 1, 5, &input);
}
bool remove_input(action_group *group, int input) {
    bool found = false;
    // Backwards, because removing an element moves the later ones down; those still to be visited
    // keep their places.
    for (int i = xar_count_func(&group->inputs); i-- > 0;)
        if (group->inputs[i] == input) {
            xar_remove(&group->inputs, i, 1);
            found = true;
        }
    return found;
}

bool is_slider(int input) {
    return input >= action_input::first_slider && input <= action_input::last_slider;
}

// What an application does with a group that exists.
template <class Change> int change_group(window_ref *window, const char *name, Change change) {
    const int index = ag_id_from_name_(window, name);
    if (index >= 0) change(groups_of(window)[index]);
    return index;
}

// The gauge is looked up in the current window, so the group has to be one of its own. A group
// without a slider gives a negative gauge, and there is nothing to draw.
void redraw_gauge(const action_group &group) {
    thermo_status *const tool = get_thermo_status();
    const int gauge = which_thermo_from_id(group.index);
    if (!tool || gauge < 0) return;
    constexpr int text_color = 0, bar_color = 2;
    display_thermo_title(tool, gauge, text_color, bar_color);
    thermo_arrow(tool, gauge, group.value);
}

} // namespace

kov_window *bundle_of(window_ref *window) {
    if (!window) return get_current_window_ptr();
    return is_bundle(window) ? static_cast<kov_window *>(window) : kov_window_from_drawing_window(window);
}

// The list is made at the first call for a window. A reference to one of its groups holds only
// until another group is created, since the vector may then move.
std::vector<action_group> &groups_of(window_ref *window) {
    action_group_list *&list = bundle_of(window)->action_groups;
    if (!list) list = new action_group_list;
    return list->groups;
}

// A group that exists keeps its id, value, range and flags, and only its inputs are replaced. A
// new one gets the range 0 to 1 and no limits.
int create_action_group_(window_ref *window, const char *name, std::initializer_list<int> inputs) {
    std::vector<action_group> &groups = groups_of(window);
    int index = ag_id_from_name_(window, name);
    if (index < 0) {
        index = static_cast<int>(groups.size());
        action_group made{};
        made.index = index;
        // A name that is too long is cut here. ag_id_from_name_() compares no more characters than
        // fit, so the long form still finds the group, but names that differ only beyond them mean
        // the same group.
        std::snprintf(made.name, sizeof made.name, "%s", name);
        made.maximum = made.scale = 1;
        made.flags = action_group_flag::unlimited;
        groups.push_back(made);
    }
    xar_free(&groups[index].inputs);
    add_inputs(&groups[index], inputs);
    return index;
}
int create_action_group(const char *name, std::initializer_list<int> inputs) {
    return create_action_group_(nullptr, name, inputs);
}

int add_to_action_group(const char *name, std::initializer_list<int> inputs) {
    const int index = change_group(nullptr, name, [=](action_group &group) { add_inputs(&group, inputs); });
    if (index < 0 && !user_run_mode()) kov_printf("add_to_action_group: bad name %s\n", name);
    return index;
}

int remove_from_action_group(const char *name, std::initializer_list<int> inputs) {
    bool found = false;
    const int index = change_group(nullptr, name, [&](action_group &group) {
        for (const int input : inputs)
            found |= remove_input(&group, input);
    });
    if (index < 0) report(trace_groups, "Remove_from_action_group: bad name %s\n", name);
    return found ? index : -1;
}

// If several groups held the input, the answer is the last of them in the list; -1 if none did.
int remove_from_all_action_groups(int input) {
    int last = -1;
    for (action_group &group : groups_of(nullptr))
        if (remove_input(&group, input)) last = group.index;
    return last;
}
void remove_thermo_actions() {
    for (int input = action_input::thermo_end; input <= action_input::last_slider; ++input)
        remove_from_all_action_groups(input);
}
// The group stays in the list without inputs, so that the ids of the later ones don't shift.
// Creating it again under its name gives it new inputs at the same id.
int remove_action_group(const char *name) {
    const int index = change_group(nullptr, name, [](action_group &group) { xar_free(&group.inputs); });
    return index < 0 ? unknown_name : 0;
}

int ag_id_from_name_(window_ref *window, const char *name) {
    constexpr std::size_t longest = sizeof(action_group::name) - 1;
    for (const action_group &group : groups_of(window))
        if (std::strncmp(group.name, name, longest) == 0) return group.index;
    report(trace_groups, "ag_id_from_name: name %s not found\n", name);
    return -1;
}
int ag_id_from_name(const char *name) {
    return ag_id_from_name_(nullptr, name);
}
action_group *get_ag_from_id_(window_ref *window, int index) {
    std::vector<action_group> &groups = groups_of(window);
    return index >= 0 && index < static_cast<int>(groups.size()) ? &groups[index] : nullptr;
}
action_group *get_ag_from_id(int index) {
    return get_ag_from_id_(nullptr, index);
}
int get_ag_list_size() {
    const std::size_t count = groups_of(nullptr).size();
    return count ? static_cast<int>(count) : -1;
}

// Sliders count from 0 here: the input first_slider + 2 gives 2. With several sliders in a group
// the last one counts; without one, or for an unknown id, the answer is -3.
int which_thermo_from_id(int index) {
    constexpr int none = -3;
    const action_group *const group = get_ag_from_id(index);
    int slider = none;
    if (group)
        for (const int input : inputs_of(*group))
            if (is_slider(input)) slider = input - action_input::first_slider;
    return slider;
}
int which_thermo(const char *name) {
    return which_thermo_from_id(ag_id_from_name(name));
}

int set_action_group_attribs_(window_ref *window, const char *name, const action_group_settings &settings) {
    return change_group(window, name, [&](action_group &group) {
        group.minimum = settings.minimum;
        group.maximum = settings.maximum;
        group.value = group.reset_value = settings.value;
        // Flags of -1 and a scale that isn't positive leave what the group has.
        if (settings.flags != -1) group.flags = settings.flags;
        if (settings.scale > 0) group.scale = settings.scale;
        group.data = settings.data;
    });
}
int set_action_group_attribs(const char *name, const action_group_settings &settings) {
    return set_action_group_attribs_(nullptr, name, settings);
}
int set_thermo_titles(const char *name, const wchar_t *label, const char *unit) {
    return change_group(nullptr, name, [=](action_group &group) {
        group.label = label;
        group.unit = unit;
    });
}
int set_ag_attribs_from_table(const action_group_row &row) {
    return set_action_group_attribs(row.name, row.settings);
}
int set_thermo_titles_from_table(const thermo_titles_row &row) {
    return set_thermo_titles(row.name, row.label, row.unit);
}
int set_ag_flag(const char *name, int absolute) {
    return change_group(nullptr, name, [=](action_group &group) {
        group.flags &= ~action_group_flag::absolute;
        if (absolute) group.flags |= action_group_flag::absolute;
    });
}
int set_ag_data(const char *name, std::intptr_t data) {
    return change_group(nullptr, name, [=](action_group &group) { group.data = data; });
}
std::intptr_t get_ag_data(int index) {
    const action_group *const group = get_ag_from_id(index);
    return group ? group->data : 0;
}

int change_ag_range(const char *name, double minimum, double maximum) {
    const int index = change_group(nullptr, name, [=](action_group &group) {
        group.minimum = minimum;
        group.maximum = maximum;
        redraw_gauge(group);
    });
    return index < 0 ? unknown_name : 0;
}
int change_ag_abs_value(const char *name, double value) {
    const int index = change_group(nullptr, name, [=](action_group &group) {
        group.value = value;
        redraw_gauge(group);
    });
    return index < 0 ? unknown_name : 0;
}

void print_action_group(int index) {
    const action_group *const group = get_ag_from_id(index);
    if (!group) return;
    kov_printf("Action Group name: %s, id: %d\n  Inputs: ", group->name, index);
    for (const int input : inputs_of(*group))
        kov_printf("%d  ", input);
    kov_printf("\n");
}

// The window's own pointer isn't cleared here. That is up to the caller, because groups_of() would
// go on using the old list.
void delete_all_action_groups(action_group_list *list) {
    if (!list) return;
    for (action_group &group : list->groups)
        xar_free(&group.inputs);
    delete list;
}

// Buttons that are disabled wait in a group of their own, and go back to where they were.

namespace {

constexpr char parking[] = "DUMMY_ACTION";

// Turning an input off takes it out of its groups, notes the name of the last one and parks it;
// turning it on goes the other way. A button from "ZOOM" thus waits in the parking group and
// returns to "ZOOM". The names are kept by input, not by window, so both calls belong in the same
// window.
void disable(int input, int on) {
    static std::string before[action_input::key];
    if (on) {
        const int group = remove_from_all_action_groups(input);
        const action_group *const from = get_ag_from_id(group);
        // Disabled a second time, the input comes out of the parking group, and the name noted
        // before has to stay. The name is copied before the next line, where creating a group may
        // move the one that from points to.
        if (from && std::strcmp(from->name, parking) != 0) before[input] = from->name;
        if (ag_id_from_name(parking) < 0) create_action_group(parking, {});
        add_to_action_group(parking, {input});
    } else {
        remove_from_action_group(parking, {input});
        if (!before[input].empty()) add_to_action_group(before[input].c_str(), {input});
        before[input].clear();
    }
}
// The inputs for a button with control held down come three after the plain ones, in the same
// order; match_mouse() counts on that, too.
constexpr int with_control = 3;

} // namespace

void disable_ctrl_left(int on) {
    disable(action_input::left_button + with_control, on);
}
void disable_ctrl_right(int on) {
    disable(action_input::right_button + with_control, on);
}
void disable_ctrl_middle(int on) {
    disable(action_input::middle_button + with_control, on);
}
// This holds for turning on as well: with 0 the button also comes back with control, even if
// disable_ctrl_left() alone had disabled that.
void disable_left_button(int on) {
    disable(action_input::left_button, on);
    disable_ctrl_left(on);
}
void disable_right_button(int on) {
    disable(action_input::right_button, on);
    disable_ctrl_right(on);
}
void disable_middle_button(int on) {
    disable(action_input::middle_button, on);
    disable_ctrl_middle(on);
}
