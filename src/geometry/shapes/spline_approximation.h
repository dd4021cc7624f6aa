// Splines that follow a function to within a tolerance.
#pragma once
#include "geometry/entity.h"

#include <span>

// The point at t, and the derivative unless it is null. Anything but 0 gives up with that code.
using curve_function = int (*)(double t, void *data, vector point, vector derivative);

// Fills an initialised spline, beginning with points at the given parameters and halving its intervals where needed. 33
// when more than 10000 points or more than the largest number of passes are needed (-1 for any number, 0 for the given
// points alone), 25 for fewer than 2 parameters, 26 for a point that isn't finite, or the code of the function. kind is
// an end_condition; the function gives the tangents that it asks for.
int approx_fcn_with_spline(spline *curve, int kind, int count, const double *params, curve_function function,
                           void *data, double tolerance, int most_passes);

// The same for a curve along a field of directions. These are compared instead of points; the tolerance is an angle.
int approx_vec_fld_with_spline(spline *curve, int kind, int count, const double *params, curve_function function,
                               void *data, double tolerance, int most_passes);

// How the parameters of the spline are made.
enum approximation_mode {
    approx_given_params = 0,
    approx_chord_lengths = 1,
    approx_safe_chord_lengths = 3, // 26 instead of 33 where the function jumps
};
int approx_fcn_with_spline_low(spline *curve, int kind, int count, const double *params, curve_function function,
                               void *data, double tolerance, int most_passes, int mode);

// Whether two directions are the same or opposite to within an angle. Zero has the direction of zero alone.
int vec_field_dir_test(const vector a, const vector b, double tolerance);

// The smallest difference of neighbours; 0 for fewer than two.
double get_array_min_diff(std::span<const double> values);
