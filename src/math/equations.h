// Equations that have a closed solution: quadratic ones, trigonometric ones, and linear systems with one quadratic
// equation among them.
#pragma once

enum quadratic_kind {
    quadratic_complex = 0,    // roots hold the real and the imaginary part of a pair
    quadratic_double = 1,     // one root
    quadratic_two_roots = 2,  // the one with the positive square root first
    quadratic_linear = 3,     // one root
    quadratic_no_root = 4,    // nothing is stored
    quadratic_every_root = 5, // nothing is stored
};

// a x^2 + b x + c = 0. eps is how near to zero the roots may lie together to be one, and c to be nothing.
void solve_quadratic(double a, double b, double c, double eps, double roots[2], int *kind);

// a cos t + b sin t + c = 0, for t from -pi to pi. Returns how many solutions there are: 0, 1 or 2.
int solve_for_theta(double a, double b, double c, double t[2]);

// a sin t + b cos t = c, for t from 0 to 2 pi. Returns how many solutions there are: 0, 1, 2, or 3 when every t is one.
int solve_trig_equ(double a, double b, double c, double t[2]);

// n equations a[j] x = b[j], one of which, row o, has a quadratic term: a[o] x + x^T q x = b[o]. The descriptor holds
// the number of quadratic equations (1), o, and the unknown to solve for, or -1 to have it chosen. The first solution
// replaces b, the other one, if any, goes to second.
//
// 0, and the count is 1 or 2; 13 for another number of quadratic equations; 10 when there is no unique solution (a
// count of 1 means that b holds one of many). A pair of complex solutions is replaced by its real part.
int solvequad_sys(int n, const double *a, double *b, double tolerance, double *second, int *descriptor, const double *q,
                  int *count);
