// Dials and 3D mice.
#pragma once
#include "graphics/backends/x_device.h"

// At the start, in this order.
void x_check_extensions_supported(Display *display);
void x_find_input_devices(Display *display);
void x_open_input_devices(Display *display);
