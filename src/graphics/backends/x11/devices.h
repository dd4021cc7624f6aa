// Dials and 3D mice.
#pragma once
#include "graphics/backends/x_device.h"

struct input_event;

// At the start, in this order.
void x_check_extensions_supported(Display *display);
void x_find_input_devices(Display *display);
void x_open_input_devices(Display *display);

// Of a new window: its input comes with the events of the window.
void x_attach_input_devices(Display *display, Window window);

int x11_has_input_device(graph_window *window);
void x_dials_focus(Display *display, Window window); // where the dials count; nothing without them

// Whether an event comes from such a device and moves something, and how.
bool x_read_device(XEvent *event, input_event *moved);
