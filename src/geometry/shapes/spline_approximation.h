// Splines that follow a function to within a tolerance.
#pragma once
#include "geometry/entity.h"

// The point at t, and the derivative unless it is null. Anything but 0 gives up with that code.
using curve_function = int (*)(double t, void *data, vector point, vector derivative);

// Fills an initialised spline, beginning with points at the given parameters and halving its intervals where needed. 33
// when more than 10000 points or more than the largest number of passes are needed (-1 for any number, 0 for the given
// points alone), or the code of the function.
int approx_fcn_with_spline(spline *curve, int kind, int count, const double *params, curve_function function,
                           void *data, double tolerance, int most_passes);
