// Calls of a window's device that applications make around their own drawing, beside those of graphics/toolkit.h.
// Without a window or without graphics they do nothing; all answer 0.
#pragma once
#include "graphics/toolkit.h"

int initialize_hardware(window_ref *window);
int reset_hardware(window_ref *window);

// Dynamic graphics: the model turns while the user drags it. With flag 8 the hardware does it.
int init_dynamic_graphics(window_ref *window, int flags, const view *shown);
int dynamic_update_window(window_ref *window);
int reset_hardware_graphics(window_ref *window, int flags);
int disable_hardware_graphics(window_ref *window, int flags);
int reset_dynamic_graphics(window_ref *window, int flags); // the two above
