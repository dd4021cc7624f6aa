// From an event of a trail to the component that it is about, what happened to it, and the call data of its callbacks.
#pragma once
#include "uif/trail/replay.h"
#include "uif/trail/trail_event.h"

// Brings a component into the state that the call data tells of.
using trail_applier = void (*)(uif_component *component, void *call_data);

struct decoded_event {
    int result = replay_result::accepted;
    uif_component *component = nullptr;
    int reason = 0;
    void *call_data = nullptr; // valid until the next event is decoded
    trail_applier apply = nullptr;
};
decoded_event decode_trail_event(const uif_trl_event &event);

// What both formats apply in the same way.
void press_in_trail(uif_component *button, void *);
void open_and_close_in_trail(uif_component *cascade, void *);
void set_lines_in_trail(uif_component *component, const std::vector<std::wstring> &lines);
