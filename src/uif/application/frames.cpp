/*
 * Gives programs plain calls for graphics frames, for the data of their callbacks and for the
 * measures of the display. The calls for frames hand the work to the _uif_gframe functions, and
 * several of them turn a failure into an error message. In a callback, the reason in
 * uif_callback_info decides what its call data is, so it is checked before the data is touched.
 * Some of the calls are also bound to names in the function registry, for the graphics toolkit.
 */
#include "uif/frames.h"

#include "base/function_registry.h"
#include "base/memory_blocks.h"
#include "base/narrow_strings.h"
#include "uif/class_operations.h"
#include "uif/graphics_event.h"
#include "uif/texts.h"
#include "uif/warning.h"
#include "uif/xp_app.h"
#include "uif/xp_windows.h"

#include <algorithm>
#include <span>

namespace {

// 0, or 4 with an error for a component that is no frame.
int result_of(int done, const char *call) {
    if (done) return 0;
    uif_warning(warning_type::error, "%s: Invalid frame specified", call);
    return uif_refused;
}

const uif_attr *find(std::span<const uif_attr> attributes, int id) {
    const auto found = std::ranges::find(attributes, id, &uif_attr::id);
    return found == attributes.end() ? nullptr : &*found;
}

// Null when the callback is for another reason.
uif_gwindow_cb_data *event_of(const uif_callback_info *info, int reason) {
    return info->reason == reason ? static_cast<uif_gwindow_cb_data *>(info->call_data) : nullptr;
}

// A null out means that the caller doesn't want the value. The type comes from out alone, so that
// a plain nullptr can be given as the value.
template <class T> void store(T *out, std::type_identity_t<T> value) {
    if (out) *out = value;
}

} // namespace

unsigned long uif_gframe_create(int x, int y, int width, int height, uif_component **frame, const uif_attr *attributes,
                                int n) {
    Window window = 0;
    // The attribute counts by being there; its value isn't looked at.
    const bool is_popup = find(std::span(attributes, n), attribute::popup_frame);
    uif_component *const created = _uif_gframe_create(x, y, width, height, &window, is_popup);
    if (!created) uif_warning(warning_type::error, "uif_gframe_create: Error creating graphics frame");
    // After a failure this stores null, so the caller's old pointer isn't taken for a new frame.
    store(frame, created);
    return created ? window : 0;
}

int uif_gframe_delete(uif_component *frame) {
    return result_of(_uif_gframe_delete(frame), "uif_gframe_delete");
}

int uif_gframe_title(uif_component *frame, const wchar_t *title) {
    return result_of(_uif_gframe_title(frame, title, 0), "uif_gframe_title");
}
int uif_gframe_icon_title(uif_component *frame, const wchar_t *title) {
    return result_of(_uif_gframe_title(frame, title, 1), "uif_gframe_icon_title");
}

unsigned long uif_gframe_top_window(uif_component *frame) {
    return _uif_gframe_top_window(frame);
}

int uif_gframe_set_callback(uif_component *frame, int event_mask, uif_callback_fn function, uif_data data1,
                            uif_data data2, const uif_attr *attributes, int n) {
    // -1 says that the attribute wasn't given, which keeps that apart from a given 0.
    const uif_attr *const reuse = find(std::span(attributes, n), attribute::popup_reuse);
    return result_of(_uif_gframe_set_callback(frame, reason::graphics_input, function, data1, data2, event_mask,
                                              reuse ? attr_value<int>(*reuse) : -1),
                     "uif_gframe_set_callback");
}

int uif_gframe_set_eventhandler(uif_component *frame, uif_callback_fn function, uif_data data1, uif_data data2,
                                const unsigned long *windows, int count) {
    // The result goes back as it is, without result_of and its error message.
    return _uif_gframe_set_eventhandler(frame, function, data1, data2, windows, count);
}

// --- for the callbacks ---

int uif_gframe_get_CB_reason(const uif_callback_info *info) {
    if (const auto *const event = event_of(info, reason::graphics_input)) return event->kind;
    if (info->reason == reason::graphics_event) return frame_event::x_event;
    if (info->reason != reason::activate) return 0;
    return u_strcmp(info->component->name, "cancel") == 0 ? frame_event::closed : frame_event::activated;
}

int uif_gframe_get_CB_data(const uif_callback_info *info, int *detail, int *state, int *key, int *x, int *y, int *width,
                           int *height) {
    const auto *const given = event_of(info, reason::graphics_input);
    // Without an input event, the values of a fresh one go out. An activation still counts as
    // done; other reasons are refused, though the outputs are written for them too.
    const uif_gwindow_cb_data event = given ? *given : uif_gwindow_cb_data();
    store(detail, event.detail);
    store(state, event.state);
    store(key, event.key);
    store(x, static_cast<int>(event.x));
    store(y, static_cast<int>(event.y));
    store(width, static_cast<int>(event.width));
    store(height, static_cast<int>(event.height));
    return given || info->reason == reason::activate ? uif_done : uif_refused;
}

int uif_gframe_get_CB_event(const uif_callback_info *info, XEvent **event) {
    const auto *const given = event_of(info, reason::graphics_event);
    // A refused call leaves the caller's pointer as it was, unlike uif_gframe_get_trail, which
    // sets it to null.
    if (given) store(event, given->event);
    return given ? uif_done : uif_refused;
}

int uif_gframe_put_trail(const uif_callback_info *info, const wchar_t *text) {
    auto *const event = event_of(info, reason::graphics_event);
    if (!event) return uif_refused;
    // An earlier call may have left a text here. It is released first, so the text of the last
    // call is the one that stays.
    rlsmem(event->trail_text);
    event->trail_text = copy_of_ws(text);
    return 0;
}

int uif_gframe_get_trail(const uif_callback_info *info, wchar_t **text) {
    const auto *const event = event_of(info, reason::graphics_event);
    store(text, event ? event->replayed_text : nullptr);
    return event ? uif_done : uif_refused;
}

// --- the display ---

Display *uif_get_display_info() {
    return XpGetDisplay();
}
int uif_get_client_dims(int *width, int *height) {
    return XpGetClientAreaSize(width, height) ? uif_done : uif_refused;
}
int uif_gframe_get_dims(int *top, int *side) {
    // Locals take the measures, so that either output may be null and a failure changes neither.
    int from_top, from_side;
    if (!XpGetFrameDims(&from_top, &from_side)) return uif_refused;
    store(top, from_top);
    store(side, from_side);
    return 0;
}

// --- the graphics toolkit ---

static unsigned long create_client_frame(int x, int y, int width, int height, uif_component **frame) {
    return uif_gframe_create(x, y, width, height, frame);
}

int init_graphics_toolkit_funcs() {
    kov_bind("toolkit_create_window_frame_func", create_client_frame);
    kov_bind("toolkit_delete_window_frame_func", uif_gframe_delete);
    kov_bind("toolkit_window_title_func", uif_gframe_title);
    kov_bind("toolkit_init_decoration_func", uif_gframe_get_dims);
    kov_bind("toolkit_init_active_area_func", uif_get_client_dims);
    return kov_bind("toolkit_get_display_func", uif_get_display_info);
}
