// What came of one event of a trail. An event that can be replayed is accepted, with what there is to do.
#pragma once
#include "uif/trail/trail_event.h"
#include "uif/types.h"

namespace replay_result {
enum : int {
    end_of_file = 1,
    no_component = 2,
    no_action = 3,
    update_failed = 5,
    callback_failed = 6,
    unreadable = 7,
    wrong_class = 8,
    bad_data = 9,
    notified = 10,
    blocked = 11,
    startup_failed = 12,
    not_notified = 13,
    no_shortcut = 14,
    accepted = 15,
    insensitive = 16,
    apply = 16 + accepted, // puts the recorded state into the component
    call = 32 + accepted,  // runs the callbacks
    apply_and_call = 16 + 32 + accepted,
};
}
inline bool is_accepted(int result) {
    return (result & replay_result::accepted) == replay_result::accepted;
}
inline bool has_to_apply(int result) {
    return is_accepted(result) && (result & 16);
}
inline bool has_to_call(int result) {
    return is_accepted(result) && (result & 32);
}

// An event that was found to be about a live component.
struct decoded_event {
    int result = replay_result::accepted;
    uif_component *component = nullptr;
    int reason = 0;
    void (*apply)(uif_component *component, void *state) = nullptr;
    void *state = nullptr;     // for apply; like the call data valid until the next event is decoded
    void *call_data = nullptr; // for the callbacks
};

// Does what the result asks for, unless a popup of another window has all input. Answers what came of it.
int replay_event(const decoded_event &event);
