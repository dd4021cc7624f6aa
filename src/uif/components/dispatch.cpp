// What happens when the user, or a replay, does something to a component.
#include "base/narrow_strings.h"
#include "uif/busy.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/commands.h"
#include "uif/component_life.h"
#include "uif/components.h"
#include "uif/components/component_watch.h"
#include "uif/table_calls.h"
#include "uif/trail.h"
#include "uif/warning.h"
#include "uif/xp_windows.h"

#include <deque>
#include <utility>

namespace {

struct {
    int is_locked; // 1 while a dispatch or a macro's operation runs
    int exception; // what went wrong in the application's callbacks, 0 for nothing
    component_watch component;
    component_watch last_window;
} dispatch;

// Tables ask for a cell to be entered while callbacks still run; it is done when they are over.
struct navigate_request {
    component_watch table;
    // Kept by value, because the caller's call_data need not last until the queue is processed.
    table_navigation navigation;
};
std::deque<navigate_request> navigate_list;
bool is_navigating;

constexpr int navigation_later = 2;

int add_to_navigate_list(uif_component *table, const table_navigation &navigation) {
    if (is_navigating) {
        uif_warning(warning_type::error, "Attempt to add to table navigate queue whilst processing");
        return 0;
    }
    navigate_list.push_back({table, navigation});
    return 1;
}

bool is_named(const uif_component *component, const char *name) {
    return component->name && u_strcmp(component->name, name) == 0;
}

bool stands_in_popup(const uif_component *component) {
    return _uif_id_type_component(component->top_window) == component_class::popup;
}

// Disarming, navigation and the cancel button of a popup go through whatever the flags say, so a
// popup can still be left. Everything else must be sensitive and visible, and activating a command
// component also needs its command to be active.
bool may_act(uif_component *component, int reason) {
    if (reason == reason::disarm || reason == reason::navigate) return true;
    if (is_cancel_of_popup(component)) return true;
    if (!component->sensitive || !component->visible) return false;
    return reason != reason::activate || !_uif_is_command_component(component) || _uif_query_command_active(component);
}

// Client windows don't count while a popup blocks them.
void note_window(uif_component *window) {
    const int class_id = _uif_id_type_component(window);
    if (class_id == component_class::popup || (class_id == component_class::client && !XpGetBlockingComponent()))
        _uif_set_last_application_device(window);
}

// A callback that has closed the popup and opened it again wants it to stay.
void close_popup_after(const uif_component *button) {
    if (!stands_in_popup(button) || uif_id_in_create_list(button->top_window)) return;
    // "cancel" closes the popup in any case, "ok" just when no exception was set, so that the user
    // can correct the input.
    if (is_named(button, "cancel") || (is_named(button, "ok") && !dispatch.exception))
        _uif_id_remove_window(button->top_window);
}

void call_and_log(uif_component *component, int reason, void *call_data) {
    note_window(component->top_window);
    const component_watch watch(component);
    const int is_logged = _uif_id_call_callbacks(component, reason, call_data, 1);
    // The callbacks may have freed the component. Both the logging and the closing below use it,
    // so they must come after this check.
    if (!watch) return;
    if (!is_logged) uif_log_trail_event(component, reason, call_data);
    if (reason == reason::activate) close_popup_after(component);
}

// Drawing areas want all that the user does, and windows the click that has just given them the focus.
bool keeps_input(const uif_component *component) {
    switch (component->class_id) {
    case component_class::graphics:
    case component_class::pixmap:
    case component_class::popup:
    case component_class::client:
        return true;
    default:
        return false;
    }
}

// Cells are entered first, then opened windows are shown, and closed ones go last.
void run_deferred_lists() {
    _uif_process_navigate_list();
    uif_process_create_list();
    uif_process_destroy_list();
}

} // namespace

bool is_cancel_of_popup(const uif_component *component) {
    return is_named(component, "cancel") && component->class_id == component_class::push_button &&
           stands_in_popup(component);
}

int uif_id_callback(uif_component *component, int reason, void *call_data) {
    if (!component) return 0;
    const auto *const navigation = reason == reason::navigate ? static_cast<table_navigation *>(call_data) : nullptr;
    // Returns before the lock is taken, since nothing is dispatched now; the request waits for
    // _uif_process_navigate_list.
    if (navigation && navigation->kind == navigation_later) return add_to_navigate_list(component, *navigation);

    // The lock call hands back the former state, so 0 means that no dispatch was running. Nested
    // dispatches leave the deferred lists and the recorded component to the outermost one.
    const bool is_outermost = !_uif_lock_callbacks(1);
    // Worked out before the callbacks, after which the component may no longer exist.
    const bool drops_input = !keeps_input(component);
    if (is_outermost) dispatch.component = component;
    dispatch.exception = 0;
    const bool acts = may_act(component, reason);
    if (acts)
        call_and_log(component, reason, call_data);
    else
        uif_warning(warning_type::error, "Component is either not sensitive or not visible (%s@%s)", component->name,
                    component->top_window ? component->top_window->name : nullptr);
    // Settled before the deferred lists run, as these may run callbacks that change the exception.
    const bool is_done = acts && !dispatch.exception;
    if (is_outermost) {
        // The lock is still held here, so a dispatch started from these lists counts as nested and
        // does not process them again.
        run_deferred_lists();
        _uif_lock_callbacks(0);
        dispatch.component = nullptr;
    }
    uif_thaw(drops_input); // _uif_id_call_callbacks has frozen
    _uif_set_action_flags();
    return is_done;
}

// Answers -1 when the component is not found, which differs from the 0 of a dispatch that was
// refused or ended with an exception.
int uif_callback(const char *window, const char *component, int reason, void *call_data) {
    uif_component *const found = uif_get_component_of_entity(window, component, component_db::instances);
    return found ? uif_id_callback(found, reason, call_data) : -1;
}

void _uif_process_navigate_list() {
    if (is_navigating) return;
    is_navigating = true;
    while (!navigate_list.empty()) {
        // The request is copied and removed before the callbacks run, so the queue no longer
        // depends on it.
        navigate_request request = navigate_list.front();
        navigate_list.pop_front();
        _uif_id_call_callbacks(request.table, reason::navigate, &request.navigation, 1);
    }
    is_navigating = false;
}

// Sets the new state and returns the old one, so that a caller can tell whether it is the
// outermost and can put the old state back.
int _uif_lock_callbacks(int locked) {
    return std::exchange(dispatch.is_locked, locked);
}

void uif_set_exception(int value) {
    dispatch.exception = value;
}
int uif_get_CB_status() {
    return dispatch.exception;
}

uif_component *uif_get_CB_component() {
    return dispatch.component;
}
uif_component *_uif_get_last_app_device() {
    return dispatch.last_window;
}
void _uif_set_last_application_device(uif_component *window) {
    // An unchanged window is left alone, so the current graphics window is set just when the last
    // window really changes.
    if (dispatch.last_window == window) return;
    dispatch.last_window = window;
    _uif_set_cur_graphics_window(window);
}
