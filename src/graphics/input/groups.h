// Where the action groups and callbacks of a window stand.
#pragma once
#include "graphics/action_groups.h"

#include <vector>

struct kov_window;

constexpr int trace_groups = 1717; // a run mode

struct action_group_list {
    std::vector<action_group> groups;
};
struct input_callback {
    action_callback function;
    std::intptr_t data;
    std::vector<int> groups;
    std::vector<fired_action> fired; // and not handed to it yet
};
struct callback_list {
    std::vector<input_callback> callbacks;
};

// Of a window, of its bundle, or for null of the current one. Empty lists are made where there are none.
kov_window *bundle_of(window_ref *window);
std::vector<action_group> &groups_of(window_ref *window);
std::vector<input_callback> &callbacks_of(window_ref *window);
