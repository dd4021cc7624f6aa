// What the window manager puts around windows, and what it is asked to leave out.
#pragma once
#include "graphics/backends/x_device.h"

enum frame_part { all_of_frame = 1, frame_controls = 2, frame_header = 3 }; // controls: to close and to resize

int x_set_wm_hints(window_info *info);                             // of a new window
int x_set_window_decoration(Window window, int part, int applies); // negative: without it. 0 when it can't be told
void x_restore_window_decoration(Window window);
