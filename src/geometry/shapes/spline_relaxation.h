// Free curves relaxed like a thin rod of a given length: they bend as little as they can.
#pragma once
#include "geometry/entity.h"

// Moves the inner control points so that the curve bends least, while its speed stays the leg length at all control
// points of its derivative. The ends keep their places, and for the kinds with end tangents their directions. 0, or 10
// when there are others that bend as little; 33, and nothing changes, when none is found, or for more than 500 points.
int relax_spline(spline *curve, double leg_length);     // or the code of compute_spline_ent
int relax_b_spline(b_spline *curve, double leg_length); // 13 for a rational curve, or one that isn't cubic

// The same for n control points with their knots.
int relax_c_pnts(int n, vector *ctrl_pts, const double *knots, int kind, const vector start_derivative,
                 const vector end_derivative, double leg_length);
