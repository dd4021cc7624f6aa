// Replays trails: the main loop asks for one event after the other. The first error ends a replay, so that a trail is a
// test of the program that it was recorded in.
#include "uif/trail/replay.h"

#include "base/diagnostics.h"
#include "base/language.h"
#include "base/text_conversions.h"
#include "uif/application.h"
#include "uif/callbacks.h"
#include "uif/component_values.h"
#include "uif/components/component_watch.h"
#include "uif/menus.h"
#include "uif/trail.h"
#include "uif/trail/decoders.h"
#include "uif/trail/previous_format.h"
#include "uif/trail/reader.h"
#include "uif/warning.h"
#include "uif/xp_windows.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

static struct {
    bool is_previous_format = false;
    bool has_error = false; // something was reported since the last event, or the start
    uif_component *focused = nullptr;
    int policy = replay_failure::call_handler;
    void (*handler)() = nullptr;
} replay;

void _uif_trail_set_error() {
    replay.has_error = true;
}

void _uif_trl_ply_reset_window(uif_component *window) {
    if (replay.focused == window) replay.focused = nullptr;
    forget_modifications(window);
}

void uif_trl_input_versions(int *version, int *number) {
    *version = trail_input::get_versions().trail;
    *number = trail_input::get_versions().number;
}

int uif_oos_crash_policy(int policy, void (*handler)()) {
    replay.handler = handler;
    if (policy < replay_failure::stop || policy > replay_failure::go_on)
        uif_warning(warning_type::warning, "uif_oos_crash_policy: Invalid policy");
    else
        replay.policy = policy;
    return replay.policy;
}

// --- the start ---

int uif_set_trail_file(const wchar_t *name, const char *application, int version) {
    if (std::getenv("UIF_TRAIL_OOS")) uif_oos_crash_policy(replay_failure::go_on, nullptr);
    switch (trail_input::open(name, application, version)) {
    case trail_input::ready:
        break;
    case trail_input::older_version:
        uif_warning(warning_type::warning, "uif trail file: old format file");
        break;
    case trail_input::other_application:
        uif_warning(warning_type::warning, "uif trail file: Different application");
        return 1;
    case trail_input::unusable:
        uif_warning(warning_type::warning, "uif trail file: Error opening file");
        return 1;
    }
    replay.has_error = false;
    replay.is_previous_format = trail_input::get_versions().trail == 1;
    uif_set_trail_mode(1);
    return 0;
}

// --- the locale under which the trail was recorded ---

constexpr int first_version_with_locale = 4;

// "! LC_TIME = C" gives the text behind the equals sign.
static bool take_setting(const std::wstring &line, const char *name, std::string &value) {
    const std::string text = to_narrow(line.c_str());
    const std::string begin = "! " + std::string(name) + " = ";
    if (!text.starts_with(begin)) return false;
    value = text.substr(begin.size());
    return true;
}

static bool read_locale_line(std::wstring &line) {
    if (trail_input::next_raw_line(line)) return true;
    trail_input::close();
    uif_warning(warning_type::error, "Error reading from trail file");
    return false;
}

int _uif_validate_trail_locale() {
    if (trail_input::get_versions().trail < first_version_with_locale) return 1;
    int matches = 1;
    for (const trail_locale &category : trail_locales) {
        std::wstring line;
        std::string recorded;
        if (!read_locale_line(line)) return 0;
        const char *running = std::setlocale(category.id, nullptr);
        if (!take_setting(line, category.name, recorded)) {
            uif_warning(warning_type::error, "Bad number of items in locale trail line (%s)", line.c_str());
            matches = 0;
        } else if (recorded != (running ? running : "<Null>")) {
            uif_warning(warning_type::warning, "Trail file produced under locale %s=%s: running under %s\n",
                        category.name, recorded.c_str(), running ? running : "<Null>");
            matches = 0;
        }
    }
    return matches;
}

int _uif_validate_trail_lang() {
    if (trail_input::get_versions().trail < first_version_with_locale) return 1;
    std::wstring line;
    std::string recorded;
    if (!read_locale_line(line)) return 0;
    const std::size_t name_begin = take_setting(line, "LANG", recorded) ? recorded.rfind(" (") : std::string::npos;
    if (name_begin == std::string::npos || !recorded.ends_with(')')) {
        uif_warning(warning_type::error, "Bad number of items in lang trail line (%s)", line.c_str());
        return 0;
    }
    const std::string recorded_name = recorded.substr(name_begin + 2, recorded.size() - name_begin - 3);
    recorded.resize(name_begin);
    const char *running = std::getenv("LANG"), *name = lang_name_by_id(get_language());
    int matches = 1;
    if (recorded != (running ? running : "<Undefined>")) {
        uif_warning(warning_type::warning, "Trail produced with LANG=%s, running under %s\n", recorded.c_str(),
                    running ? running : "<Not Set>");
        matches = 0;
    }
    if (recorded_name != (*name ? name : "Unknown")) {
        uif_warning(warning_type::warning, "Trail produced under tlm language %s, running under %s\n",
                    recorded_name.c_str(), *name ? name : "<Not Set>");
        matches = 0;
    }
    return matches;
}

// --- one event ---

bool is_blocked_by_popup(const uif_component *component) {
    const uif_component *const popup = XpGetBlockingComponent();
    if (!popup || component == component->top_window || popup == component->top_window) return false;
    uif_warning(warning_type::warning, "uif trail file : Action blocked by %s", popup->name);
    return true;
}

// Nobody acts in a window without having put the focus there.
static void focus_window_of(const decoded_event &event) {
    uif_component *const window = event.component->top_window;
    if (event.reason == reason::activate && event.component == window) {
        replay.focused = window;
        return;
    }
    const bool has_no_focus = window->class_id == component_class::main || window->class_id == component_class::menu;
    if (window == replay.focused || has_no_focus) return;
    if (window->class_id == component_class::client && modify_attribute(window, attribute::make_current, 1))
        _uif_set_clientstack_focus(window);
    uif_id_callback(window, reason::activate);
    replay.focused = window;
}

// A scroll bar knows why it moved while its callbacks run.
static void end_scrolling(uif_component *component) {
    if (component && component->class_id == component_class::scrollbar)
        modify_attribute(component, attribute::scroll_reason, 0);
}

static int run(const decoded_event &event) {
    if (event.result == replay_result::accepted || !is_accepted(event.result)) return event.result;
    focus_window_of(event);
    if (replay.has_error) return replay_result::callback_failed;
    if (is_blocked_by_popup(event.component)) return replay_result::blocked;
    if (has_to_apply(event.result) && event.apply) event.apply(event.component, event.call_data);
    if (replay.has_error) return replay_result::update_failed;
    const component_watch component(event.component);
    if (has_to_call(event.result)) uif_id_callback(event.component, event.reason, event.call_data);
    end_scrolling(component);
    return replay.has_error ? replay_result::callback_failed : event.result;
}

static int replay_event(replayed_names &names) {
    if (replay.has_error) return replay_result::startup_failed;
    uif_trl_event event;
    const int found = uif_trl_get_command(event);
    if (found <= 0) return found == 0 ? replay_result::end_of_file : replay_result::unreadable;
    names = {event.device, event.component, 0};
    const int line = trail_input::event_line_number();
    const char *const operation = uif_trl_operation_name(event.operation);

    if (event.operation == trail_operation::notify) {
        uif_warning(warning_type::trace, "%d::  \"%s\" \"%s\"\n", line, operation, event.component.c_str());
        const bool arrived = _uif_play_notify_event(event.component.c_str());
        return arrived ? replay_result::notified : replay_result::not_notified;
    }
    const decoded_event decoded = decode_trail_event(event);
    if (decoded.component)
        uif_warning(warning_type::trace, "%d:: \"%s\" \"%s\" %s\n", line, operation, event.device.c_str(),
                    event.component.c_str());
    return run(decoded);
}

// --- reports ---

static const char *complaint_about(int result) {
    switch (result) {
    case replay_result::no_component:
        return "Component does not exist";
    case replay_result::no_action:
        return "Invalid action for component";
    case replay_result::update_failed:
        return "Error updating component";
    case replay_result::callback_failed:
        return "Error in application callback for";
    case replay_result::wrong_class:
        return "Trail file component type wrong";
    case replay_result::bad_data:
        return "Trail file component data error";
    case replay_result::blocked:
        return "Component is blocked:";
    case replay_result::insensitive:
        return "Component either not sensitive or not visible";
    }
    return nullptr;
}

// False when the replay can go on.
static bool report(int result, const replayed_names &names) {
    const char *const device = names.device.c_str(), *const component = names.component.c_str();
    if (result == replay_result::end_of_file) {
        std::fputs("uif trail file : End of file\n", stderr);
        return false;
    }
    // A window that the program has closed by itself meanwhile.
    if (result == replay_result::no_component && names.device == names.component) return false;
    if (result == replay_result::unreadable)
        std::fputs("Error reading trail file\n", stderr);
    else if (result == replay_result::startup_failed)
        std::fputs("Error during startup\n", stderr);
    else if (result == replay_result::no_shortcut)
        std::fprintf(stderr, "No Shortcut defined for %s\n", device);
    else if (const char *complaint = complaint_about(result); complaint && *component)
        std::fprintf(stderr, "%s %s in %s\n", complaint, component, device);
    else if (complaint)
        std::fprintf(stderr, "%s %s\n", complaint, device);
    else
        return false;
    std::fprintf(stderr, "uif trail file out of sequence line %d\n", trail_input::event_line_number());
    return true;
}

static void end_after_error() {
    std::fflush(stdout);
    std::fflush(stderr);
    uif_set_trail_mode(0);
    if (replay.policy == replay_failure::go_on) return;
    if (replay.policy == replay_failure::call_handler && replay.handler)
        replay.handler();
    else
        uif_crash();
}

void uif_do_trail_event() {
    replayed_names names;
    const int result = replay.is_previous_format ? replay_previous_event(replay.has_error, names) : replay_event(names);
    if (result == replay_result::end_of_file) {
        uif_warning(warning_type::trace, "uif trail file : End of file");
        uif_set_trail_mode(0);
    }
    const bool has_failed = report(result, names);
    replay.has_error = false;
    if (has_failed) end_after_error();
}
