// Curves through given points, and functions that pass near them. Points have n coordinates each; value and derivative
// are computed unless null.
#pragma once

// The parabola through p0 at t0, p1 at t1 and p2 at t2, which must differ.
void parabolic_interpolation(double t0, double t1, double t2, int n, const double *p0, const double *p1,
                             const double *p2, double t, double *value, double *derivative);

// The cubic through four points, which stand one after the other. Equal parameters give huge values, not infinite ones.
void lagrange3_interpolation(const double parameters[4], int n, const double *points, double t, double *value,
                             double *derivative);

// Stores the values of all basis functions at a sample; anything but 0 gives up.
using basis_callback = int (*)(void *data, const double *sample, double *basis);

// The coefficients with which a sum of m basis functions comes nearest to the values y of the samples, by the sum of
// the weighted squares; without weights all count the same. Samples stand stride doubles apart. 0, the callback's own
// code, or the number of the first coefficient that the samples don't determine; coefficients are written on success
// only.
int least_square_approximation(int count, const double *samples, int stride, const double *y, const double *weights,
                               int m, basis_callback callback, void *data, double *coefficients);
