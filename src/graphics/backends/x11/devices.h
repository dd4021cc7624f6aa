// Dials and 3D mice.
#pragma once
#include "graphics/backends/x_device.h"

// At the start, in this order.
void x_check_extensions_supported(Display *display);
void x_find_input_devices(Display *display);
void x_open_input_devices(Display *display);

// Of a new window: its input comes with the events of the window.
void x_attach_input_devices(Display *display, Window window);
