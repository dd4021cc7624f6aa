// Lines, as the other primitives use them. The calls for everybody stand in graphics/draw_primitives.h.
#pragma once
#include "graphics/draw_primitives.h"

// A line on the device, in pixels: cut at the near plane and at the window. Nothing is sent and nothing is recorded.
void put_device_line(graph_window *window, const float_point from, const float_point to);

// Where the last line in the current window has ended; the next one can go on from there.
const double *current_point();
void set_current_point(const vector point);
