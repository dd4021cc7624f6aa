// Points as whole numbers. What turns them into floats and back stands in graphics/draw_primitives.h.
#pragma once
#include "math/math_types.h"

void point_double_int(const vector point, int out[3]); // the nearest ones; halves go up, towards 0 below it
