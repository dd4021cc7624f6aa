// Single numbers: comparisons with a tolerance, rounding, guarded functions, periods and angles.
#pragma once
#include "math/math_types.h"

// Comparisons. Equal means within 1e-12 (or eps) of the magnitude of a. Magnitudes up to 1e-30 are zero, and zero
// equals nothing but zero.

int floating_equal(double a, double b);
int float_equal_eps(double a, double b, double eps);
int floating_within_range(double x, double low, double high); // ends included
int is_whole(double x);

inline int sign(double x) {
    return x > 0 ? 1 : -1; // mind: -1 for 0
}

// Rounding. Results that don't fit an int are the nearest int, and 0 for what is not a number.

int iceil(double x);
double ceil2(double x);
int i_nearest(double x);        // a half goes up
int mr_double_to_int(double x); // towards zero, within +-1234567890

double ipower(double x, int n);
double binomial_coeff(int n, int k);

// a / b, or 1e9 where b is 0 or not above a / 1e9: too small for a positive a, or negative.
double divide_eps(double a, double b);

// Replaces a value smaller than eps by eps, and returns 1 if it did.
int make_nonzero(double *v, double eps);

// Forgive an argument that rounding has pushed out of the domain, by less than 1e-13.
double qel_acos(double x);
double qel_sqrt(double x);

// Moves a value by whole periods to within half a period of the reference (the lower end included). Values that this
// can't be done for, as for a period that isn't above 0, are left alone.
void adjust_mod_period(double reference, double *v, double period);

// Angles.

void adjust_angle(double reference, double *angle); // adjust_mod_period with a whole turn
double range_0_360(double a);                       // from 0 to 2 pi, in radians for all its name

double deg_to_rad(double a);
double rad_to_deg(double a);
double grad_to_rad(double a);
double rad_to_grad(double a);

// The angle of a 2D vector, from 0 to 2 pi. 0 with the status 26 for a zero vector.
int vec_to_angle(const double *v, double *angle);

// The angle from a to b about the axis, from 0 to 2 pi.
double ang2vect(const vector axis, const vector a, const vector b);

// In a triangle, the angle opposite the side b, when the sides a and b enclose the angle c. 26 when there is no such
// triangle; the angle is then not written.
int get_ang_b(double a, double b, double c, double *angle);

// 1 when a and b enclose the same angle as c and d, -1 when the two angles make up a half turn (or more), 0 otherwise.
int same_angle(const vector a, const vector b, const vector c, const vector d);

// The angles about x, y and z that make up a rotation, given as a 3x3 matrix.
void euler_angles(const orient m, double angles[3]);
