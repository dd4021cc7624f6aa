// From an event of a trail to the component that it is about, what happened to it, and the call data of its callbacks.
#pragma once
#include "uif/trail/replay.h"

decoded_event decode_trail_event(const uif_trl_event &event); // without a component when there is none

// What bring components into a recorded state, where both formats do it in the same way.
void press_for_trail(uif_component *button, void *);
void open_and_close_for_trail(uif_component *cascade, void *);
void make_current_for_trail(uif_component *client, void *);
void set_lines_for_trail(uif_component *component, void *lines); // a std::vector<std::wstring>
