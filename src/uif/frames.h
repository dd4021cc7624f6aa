// Graphics frames: windows that others draw into, such as the graphics toolkit. The component of the drawing area
// stands for the frame. Calls answer 0, or 4 with an error.
#pragma once
#include "uif/callbacks.h"

union _XEvent;
struct _XDisplay;

// --- application/frames.cpp ---

// The drawing area's X window, 0 on failure. With attribute::popup_frame it is a popup, else a client window.
unsigned long uif_gframe_create(int x, int y, int width, int height, uif_component **frame,
                                const uif_attr *attributes = nullptr, int n = 0);
int uif_gframe_delete(uif_component *frame);
int uif_gframe_title(uif_component *frame, const wchar_t *title);
int uif_gframe_icon_title(uif_component *frame, const wchar_t *title);
unsigned long uif_gframe_top_window(uif_component *frame);

// Which events the callback is for: a sum of graphics_kind, and these. attribute::popup_reuse is passed on.
namespace frame_event {
constexpr int activated = 4, closed = 0x400, x_event = 512;
}
int uif_gframe_set_callback(uif_component *frame, int event_mask, uif_callback_fn function, uif_data data1 = 0,
                            uif_data data2 = 0, const uif_attr *attributes = nullptr, int n = 0);
int uif_gframe_set_eventhandler(uif_component *frame, uif_callback_fn function, uif_data data1, uif_data data2,
                                const unsigned long *windows, int count);

// For the callbacks. Every address may be null. Texts and events are valid until the callback is over.
int uif_gframe_get_CB_reason(const uif_callback_info *info); // a graphics_kind or frame_event
int uif_gframe_get_CB_data(const uif_callback_info *info, int *detail, int *state, int *key, int *x, int *y, int *width,
                           int *height);
int uif_gframe_get_CB_event(const uif_callback_info *info, _XEvent **event);
int uif_gframe_put_trail(const uif_callback_info *info, const wchar_t *text);
int uif_gframe_get_trail(const uif_callback_info *info, wchar_t **text);

_XDisplay *uif_get_display_info();
int uif_get_client_dims(int *width, int *height); // of the area for client windows
int uif_gframe_get_dims(int *top, int *side);     // how far the area stands inside the window's frame

// Graphics toolkits ask for these. There is nothing to choose: every window has its frame, and no list has the colours.
inline int uif_set_framed_windows() {
    return uif_refused;
}
inline int uif_get_color_list() {
    return 0;
}

// Binds the calls above under the names by which the graphics toolkit asks for them.
int init_graphics_toolkit_funcs();
