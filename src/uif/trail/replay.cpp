// Replays trails: the main loop asks for one event after the other. The first error ends a replay, so that a trail is a
// test of the program that it was recorded in.
#include "uif/trail/replay.h"

#include "base/formatter.h"
#include "uif/application.h"
#include "uif/callbacks.h"
#include "uif/component_values.h"
#include "uif/components/component_watch.h"
#include "uif/trail.h"
#include "uif/trail/decoders.h"
#include "uif/trail/previous_format.h"
#include "uif/trail/reader.h"
#include "uif/warning.h"
#include "uif/xp_windows.h"

#include <algorithm>
#include <cstdlib>

// Lasts from one event to the next. The focused window is held as a plain pointer and is compared,
// not followed, so it has to be forgotten through _uif_trl_ply_reset_window when the window goes.
static struct {
    bool is_previous_format = false;
    bool has_error = false; // something was reported since the last event
    uif_component *focused = nullptr;
    int policy = replay_failure::call_handler;
    void (*handler)() = nullptr;
} state;

// The mark stays until uif_do_trail_event has finished an event. When it is set between two
// events, the next one isn't read at all and counts as a failed startup.
void _uif_trail_set_error() {
    state.has_error = true;
}

void _uif_trl_ply_reset_window(uif_component *window) {
    if (state.focused == window) state.focused = nullptr;
}

// The handler is replaced even when the policy is invalid, and then the policy before stays in
// force. The answer is the policy that holds now.
int uif_oos_crash_policy(int policy, void (*handler)()) {
    state.handler = handler;
    if (policy < replay_failure::stop || policy > replay_failure::go_on)
        uif_warning(warning_type::warning, "uif_oos_crash_policy: Invalid policy");
    else
        state.policy = policy;
    return state.policy;
}

// --- the start ---

static int refuse(const char *why) {
    uif_warning(warning_type::warning, why);
    return 1;
}

// Answers 0 when the replay has begun and 1 when the trail was refused. A refusal comes before the
// state changes, so the format, the error mark and the focus stay as they were.
int uif_set_trail_file(const wchar_t *name, const char *application, int version) {
    // The variable only has to exist, its value isn't looked at. It also takes away a handler that
    // was set before.
    if (std::getenv("UIF_TRAIL_OOS")) uif_oos_crash_policy(replay_failure::go_on, nullptr);
    const int opening = uif_trl_start_input(name, application, version);
    if (opening == trail_opening::other_application) return refuse("uif trail file: Different application");
    if (opening == trail_opening::unusable) return refuse("uif trail file: Error opening file");
    if (opening == trail_opening::older_version) uif_warning(warning_type::warning, "uif trail file: old format file");
    int format, number;
    uif_trl_input_versions(&format, &number);
    // Versions between 1 and the current one get the warning too, but their events go through the
    // same reader as those of the current version.
    state.is_previous_format = format == 1;
    state.has_error = false; // what the user has met with before is no matter of this trail
    state.focused = nullptr;
    uif_set_trail_mode(1);
    return 0;
}

// --- one event ---

static bool is_blocked(const uif_component *component) {
    const uif_component *const popup = XpGetBlockingComponent();
    // An event of a top window itself passes, and so does one inside the popup. What is left is a
    // component of some other window.
    if (!popup || component == component->top_window || popup == component->top_window) return false;
    uif_warning(warning_type::warning, "uif trail file : Action blocked by %s", popup->name);
    return true;
}

// The callbacks may close the window that the event is about.
int replay_event(const decoded_event &event) {
    if (!has_to_apply(event.result) && !has_to_call(event.result)) return event.result;
    if (is_blocked(event.component)) return replay_result::blocked;
    // The raw pointer in the event could dangle after apply or a callback. The watch is tested
    // again before the scroll reason is reset.
    const component_watch component(event.component);
    if (has_to_apply(event.result) && event.apply) event.apply(component, event.state);
    // Callbacks don't run on a component that couldn't take its recorded state, and the two kinds
    // of error get different reports.
    if (state.has_error) return replay_result::update_failed;
    if (has_to_call(event.result)) uif_id_callback(component, event.reason, event.call_data);
    if (state.has_error) return replay_result::callback_failed;
    // A scroll bar knows why it moved as long as its callbacks run.
    if (component && component->class_id == component_class::scrollbar)
        modify_attribute(component, attribute::scroll_reason, 0);
    return event.result;
}

static bool takes_focus(const uif_component *window) {
    switch (window->class_id) {
    case component_class::main:
    case component_class::menu:
    case component_class::menu_bar:
    case component_class::tool_bar:
        return false;
    }
    return true;
}

// Nobody acts in a window without having put the focus there.
static void focus_window_of(const decoded_event &event) {
    uif_component *const window = event.component->top_window;
    // The activation of the window is itself the event here. It is just noted as the focus,
    // because replay_event runs that callback later and it would otherwise run twice.
    const bool is_focus_event = event.reason == reason::activate && event.component == window;
    if (!is_focus_event && (window == state.focused || !takes_focus(window))) return;
    // Set before the callback runs, so that a window which is closed in there can still be
    // forgotten.
    state.focused = window;
    if (is_focus_event) return;
    if (window->class_id == component_class::client) make_current_for_trail(window, nullptr);
    uif_id_callback(window, reason::activate);
}

// A notification names no component to look up, so it goes round decoding, focus and blocking. The
// name in the component field is what has to arrive.
static int replay_notification(const uif_trl_event &event) {
    uif_warning(warning_type::trace, "%d::  \"%s\" \"%s\"\n", uif_trl_get_line_number(),
                uif_trl_operation_name(event.operation), event.component.c_str());
    return _uif_play_notify_event(event.component.c_str()) ? replay_result::notified : replay_result::not_notified;
}

static int replay_next_event(uif_trl_event *event) {
    const int found = uif_trl_get_command(event);
    if (found <= 0) return found == 0 ? replay_result::end_of_file : replay_result::unreadable;
    if (event->operation == trail_operation::notify) return replay_notification(*event);

    const decoded_event decoded = decode_trail_event(*event);
    if (!decoded.component) return decoded.result;
    uif_warning(warning_type::trace, "%d:: \"%s\" \"%s\" %s\n", uif_trl_get_line_number(),
                uif_trl_operation_name(event->operation), event->device.c_str(), event->component.c_str());
    // An event with nothing to do, or one that was refused in decoding, must not move the focus.
    if (!has_to_apply(decoded.result) && !has_to_call(decoded.result)) return decoded.result;
    // The focus callback can close the window before the event itself has its turn. Then the
    // answer is no_component and the old pointer isn't used.
    const component_watch component(decoded.component);
    focus_window_of(decoded);
    if (state.has_error) return replay_result::callback_failed;
    return component ? replay_event(decoded) : replay_result::no_component;
}

// --- reports ---

static constexpr struct {
    // Results without a row pass in silence, as end_of_file and notified do. A new kind of failure
    // needs a row here, or report takes it for a success and the replay goes on.
    int result;
    const char *text;
    bool has_names;
} complaints[] = {
    {replay_result::no_component, "Component does not exist", true},
    {replay_result::no_action, "Invalid action for component", true},
    {replay_result::update_failed, "Error updating component", true},
    {replay_result::callback_failed, "Error in application callback for", true},
    {replay_result::unreadable, "Error reading trail file", false},
    {replay_result::wrong_class, "Trail file component type wrong", true},
    {replay_result::bad_data, "Trail file component data error", true},
    {replay_result::blocked, "Component is blocked:", true},
    {replay_result::startup_failed, "Error during startup", false},
    {replay_result::not_notified, "Notification did not arrive", false},
    {replay_result::no_shortcut, "No Shortcut defined for", true},
    {replay_result::insensitive, "Component either not sensitive or not visible", true},
};

// Answers whether something went wrong.
static bool report(int result, const uif_trl_event &event) {
    // Accepted results have the four low bits set: apply is 31 and 31 & 15 = 15. insensitive is 16
    // and 16 & 15 = 0, so it goes on to the table.
    if (is_accepted(result)) return false;
    const auto complaint = std::ranges::find_if(complaints, [=](const auto &row) { return row.result == result; });
    if (complaint == std::end(complaints)) return false;
    // A window that the program has closed by itself meanwhile.
    if (result == replay_result::no_component && event.device == event.component) return false;
    // A component "names" in the window "files" gives "names in files". A shortcut has no
    // component, and its keys stand alone.
    std::string place = event.component.empty() ? event.device : event.component + " in " + event.device;
    if (state.is_previous_format && result == replay_result::no_action) place += ' ' + std::to_string(event.reason);
    kov_fprintf(stderr, "%s%s%s\n", complaint->text, complaint->has_names ? " " : "",
                complaint->has_names ? place.c_str() : "");
    kov_fprintf(stderr, "uif trail file out of sequence line %d\n", uif_trl_get_line_number());
    return true;
}

static void end_after_error() {
    std::fflush(stdout);
    std::fflush(stderr);
    // The replay is over under each policy, and go_on just lets the program run on without it.
    // Under call_handler a missing handler leads to uif_crash, as stop does.
    uif_set_trail_mode(0);
    if (state.policy == replay_failure::go_on) return;
    if (state.policy == replay_failure::call_handler && state.handler)
        state.handler();
    else
        uif_crash();
}

void uif_do_trail_event() {
    // Outlives the call, so after a failed startup it still holds the event before. The complaint
    // for that case prints no names.
    static uif_trl_event event;
    const int result = state.has_error            ? replay_result::startup_failed
                       : state.is_previous_format ? uif_do_trail_event_prev(&event)
                                                  : replay_next_event(&event);
    if (result == replay_result::end_of_file) {
        uif_warning(warning_type::trace, "uif trail file : End of file");
        uif_set_trail_mode(0);
        kov_fprintf(stderr, "uif trail file : End of file\n");
    }
    const bool has_failed = report(result, event);
    // An error counts against one event. It is cleared before end_after_error, so that what the
    // handler reports isn't wiped out afterwards.
    state.has_error = false;
    if (has_failed) end_after_error();
}
