// From an event of a trail to the component that it is about, what happened to it, and the call data of its callbacks.
#pragma once
#include "uif/trail/replay.h"

decoded_event decode_trail_event(const uif_trl_event &event); // without a component when there is none

// What the callbacks of a panel get when the Return key is pressed, as its type says. Null when it holds no such value.
void *entered_value(uif_component *panel);

// These bring components into a recorded state, in both formats.
void press_for_trail(uif_component *button, void *);
void open_and_close_for_trail(uif_component *cascade, void *);
void make_current_for_trail(uif_component *client, void *);
void set_lines_for_trail(uif_component *component, void *lines); // a std::vector<std::wstring>
