// Roots of functions that only the caller can evaluate. A search calls back for each value it needs, and the callback's
// own verdict ends it: its code comes back unchanged. Otherwise the result is 0 or a status of the library.
#pragma once

// f(x), its derivative and the length of a step small enough to stop after. 0 goes on, 1 accepts x as the root,
// anything else gives up. The iteration counts from 0.
using slope_callback = int (*)(double x, void *data, int iteration, double *f, double *derivative, double *tolerance);

// Newton's method from a starting point. Where it does not settle, points farther and farther out are tried, and as
// soon as two signs are known the root stays between them. 10 when the function is level and no two signs are known, 33
// after 50 iterations; root is written on success only.
int bracketed_newton(slope_callback callback, void *data, double start, double *root);

enum root_mode { root_test = 0, root_value = 1 };

// With root_value, stores f(x) and returns 0 or an error. With root_test, says whether the search, which has just made
// this step to x, is to go on (1) or ends at x with the code returned (0: x is good enough).
using root_callback = int (*)(double x, double *f, int mode, void *data, double step, int iteration);

// A root between a and b, where f has different signs. 30 when it hasn't, 33 after 29 steps. The root always receives
// the last point that was looked at.
int findroot(root_callback callback, double *root, double a, double b, void *data);

// Looks for one root in each piece of the interval over which f changes its sign; no piece is longer than the length
// given. Roots are appended to a growable array, and to kinds, unless null, 0 where f falls and 1 where it rises. A
// root on the border of two pieces is found in both. 26 when the length makes no sense; after an error, the roots found
// so far stay.
int find_roots_in_interval(root_callback callback, void *data, double low, double high, double length, double **roots,
                           int **kinds);

// Finds the one stretch of the interval on which the predicate is 1, to within the tolerance. A stretch shorter than a
// 32nd of the interval may be missed. 4 when there is none.
int find_subinterval(double low, double high, int (*predicate)(double x, void *data), void *data, double tolerance,
                     double *start, double *end);
