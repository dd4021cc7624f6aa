// Boxes in the plane, and what of lines lies in them.
#pragma once
#include "math/math_types.h"

// 1 when the line from p to q meets the box in x and y.
int edge_x_outline(const vector p, const vector q, const outline box);

// 1 and the common part of two boxes, or 0 when they have none in x or y. Where they have none in z, it is the gap,
// with its lower end above the upper one.
int intersect_outlines_2d(const outline a, const outline b, outline out);
