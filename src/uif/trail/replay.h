// What the parts of recording and replay share.
#pragma once
#include "uif/types.h"

#include <clocale>
#include <string>

// The locale under which a trail was recorded stands at its begin, in this order.
struct trail_locale {
    int id;
    const char *name;
};
inline constexpr trail_locale trail_locales[] = {
    {LC_COLLATE, "LC_COLLATE"}, {LC_CTYPE, "LC_CTYPE"}, {LC_MONETARY, "LC_MONETARY"},
    {LC_NUMERIC, "LC_NUMERIC"}, {LC_TIME, "LC_TIME"},
};

void forget_modifications(const uif_component *window); // that wait to be written; it goes

// What came of one event of a trail. An event that can be replayed is accepted, with what there is to do.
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

// The event in messages.
struct replayed_names {
    std::string device, component;
    int reason = 0;
};

// A popup that takes all input although the action belongs to another window.
bool is_blocked_by_popup(const uif_component *component);
