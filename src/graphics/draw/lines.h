// Lines, as the other primitives use them. The calls for everybody stand in graphics/draw_primitives.h.
#pragma once
#include "graphics/draw_primitives.h"

// Where the last line in the current window has ended; the next one can go on from there.
const double *current_point();
void set_current_point(const vector point);
