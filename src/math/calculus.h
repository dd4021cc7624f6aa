// Limits, integrals and derivatives. The functions at work are the caller's: the library asks for their values only.
#pragma once
#include "math/math_types.h"

enum limit_mode { limit_value = 0, limit_test = 1 };

// With limit_value, stores the n values of A(h) in values; anything but 0 gives up. With limit_test, looks at the
// current estimate and at its last correction: 0 when it is good enough, 33 to go on, anything else to give up. j
// counts the steps, 0 for the first.
using limit_callback = int (*)(int mode, double h, void *data, double *values, double *correction, int j);

// What n values A(h) tend to as h goes to 0 from h0. The callback's code comes back unchanged; 33 when the values don't
// settle. The best estimate is always stored.
int limit(int n, limit_callback callback, void *data, double h0, double *result);

// Stores the n values of the functions at x.
using integrand_callback = void (*)(double x, void *data, double *values);

// What is compared with the tolerance: the last correction of each integral, relative to it and against tolerances[0],
// or absolute and against the function's own tolerance (0 exempts a function). A correction is much smaller than the
// change that the last halving of the steps has made; the strict kinds look at that change.
enum integration_test { relative_error = 0, strict_relative_error = 1, absolute_error = 2, strict_absolute_error = 3 };

// Integrates n functions, at most 20, from a to b. 33 when the tolerances aren't met with 4096 steps; the integrals
// then hold the best estimate. 26 for too many functions, 13 for an unknown test.
int many_int(double a, double b, int n, const double *tolerances, integrand_callback callback, void *data,
             double *integrals, int test);

// The derivative of the unit vector along v when v changes by dv, and the unit vector itself unless null. 30 and zeros
// when v is shorter than 1e-9.
int normalized_vec_derivative(const vector v, const vector dv, vector unit, vector derivative);
