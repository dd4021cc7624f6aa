// What set_clipping clips to: a rectangle when there is one, else the boundaries (boundaries.h).
#pragma once
#include "math/math_types.h"

void set_rect_clip_filter(const double *rectangle); // an outline, of which x and y count; null for none

int clip_edge(const vector from, const vector to); // 1 when it is to be left out
