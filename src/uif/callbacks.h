// Callbacks: functions that are called when something happens to a component. They get two words of whoever set them
// and what has happened (uif_callback_info); their result counts only where it is said.
//
//     uif_set_callback("who", "ok", save_name, volume);
//
// Callbacks may set callbacks and close windows, their own too: new windows show, and closed ones go, when the
// outermost callback is over.
#pragma once
#include "uif/attribute_values.h"

#include <type_traits>

using uif_callback_function =
    std::remove_pointer_t<uif_callback_fn>; // declares functions: uif_callback_function save_name, close_all;

// --- the application's callbacks; components/application_callbacks.cpp ---

// Sets the callback of a component, in place of the one that an application set for the same reason before. Without a
// component, it belongs to the component of the main window that is named in place of the window. Attributes:
// callback_reason (else activate, or what the class has in its place: input, option_pick, graphics_input, notify),
// event_mask (graphics input only), set_selection_policy, and for commands query_state and query_active, whose
// functions answer 0 or 1.
//
// 1 when it is set, and 0 when it is refused. -1 when there is no such component: the callback then waits for the
// window. -2 when only the selection policy was refused.
int uif_set_callback(const char *window, const char *component, uif_callback_fn function, uif_data data1 = 0,
                     uif_data data2 = 0, const uif_attr *attributes = nullptr, int n = 0);

// Callbacks that wait for their component: is there one, and set those of a component that now exists.
int _uif_has_unresolved_callback(const char *window, const char *component);
void uif_resolve_callbacks(uif_component *component);

// --- dispatch; components/dispatch.cpp ---

// For an application's callbacks: something went wrong, the popup stays open. Holds until the next dispatch.
void uif_set_exception(int value);
int uif_get_CB_status();

// Something has happened to a component: writes it to the trail, calls the callbacks, closes a popup after its "ok" or
// "cancel". 1, or 0 when a callback set the exception or the component may not act. The named form answers -1 when
// there is no such component.
int uif_id_callback(uif_component *component, int reason, void *call_data = nullptr);
int uif_callback(const char *window, const char *component, int reason, void *call_data = nullptr);
bool is_cancel_of_popup(const uif_component *component); // it acts in any state: Escape also presses a hidden one

// While locked, dispatches leave the deferred lists alone. Answers the lock before.
int _uif_lock_callbacks(int locked);
void _uif_process_navigate_list(); // the first of these lists; component_life.h has the others

// The component whose callbacks run, and the window of the application that got the last input; null for none.
uif_component *uif_get_CB_component();
uif_component *_uif_get_last_app_device();
void _uif_set_last_application_device(uif_component *window);

// --- the callbacks of a component; components/callbacks.cpp ---

// The framework's own way. The owner is 1 for callbacks that an application may replace, and 0 for those that stay.
// 1, or 0 with a warning when the class doesn't know the reason.
int uif_id_add_callback(uif_component *component, int reason, uif_callback_fn function, uif_data data1 = 0,
                        uif_data data2 = 0, int owner = 0);
void uif_id_add_input_callback(uif_component *component, uif_callback_fn function, uif_data data1, uif_data data2,
                               int event_mask);
void uif_id_reset_callbacks(uif_component *component);                           // removes all
int _uif_id_has_callback(const uif_component *component, int reason, int owner); // -1 for any reason
int uif_id_find_callback(const uif_component *component, uif_callback_fn *function, uif_word *data1, uif_word *data2);

// Only calls the callbacks; with log it also writes to the trail. 1 when it did.
int _uif_id_call_callbacks(uif_component *component, int reason, void *call_data, int log);

// What a class can have callbacks for; the first reason that is added is its default. -1 for none.
void uif_add_class_callback_type(int class_id, int reason);
int uif_is_valid_callback_type(int class_id, int reason);
int uif_get_default_callback_type(int class_id);
