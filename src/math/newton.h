// Newton's method for systems of equations. Each iteration asks the callback for the residuals F and for their
// derivatives J (one row for each equation), solves J step = F, shows the step to the callback, which may change it,
// and moves x by -step. The callback alone decides what is good enough.
#pragma once

// The two calls of an iteration.
enum newton_phase { newton_equations = 0, newton_step = 1 };

// vector holds the residuals or the step. 0 goes on, 1 ends with success, anything else ends with that code. retry is 0
// until a singular J has been met and 1 from then on: it asks for more careful derivatives.
using newton_callback = int (*)(const double *x, void *data, int retry, int phase, int iteration, double *vector,
                                double *jacobian);

// n equations in n unknowns. 0, the callback's code, 10 when J is singular twice running, 33 after 30 iterations. start
// may be x; iterations may be null.
int newton(int n, const double *start, void *data, newton_callback callback, int *iterations, double *x);

// A plain form without data: anything but 0 ends the search, 1 with success and all other codes as 30. 10 when J is
// singular, 33 after the largest number of iterations.
using newton_n_callback = int (*)(const double *x, double *vector, double *jacobian, int phase);
int newton_n(int n, newton_n_callback callback, int most_iterations, double *x);

// The calls of newton_mn and newt_type_quad are numbered the other way round.
enum newton_mn_phase { newton_mn_step = 0, newton_mn_equations = 1 };

// With newton_mn_equations, stores the residuals and J; 0 and 1 go on. With newton_mn_step, sees the step: 0 goes on, 1
// ends with success. Anything else ends with that code. deficient is 1 for a step from a J of less than full rank.
using newton_mn_callback = int (*)(const double *x, void *data, int phase, int iteration, double *step,
                                   double *residuals, double *jacobian, int deficient);

// m equations in n unknowns: the least squares solution where there are too many, the shortest step where there are too
// few. 0, or 10 when the last step was deficient; the callback's code; 30 when no step can be computed; 33 after 100
// iterations. start may be x; iterations may be null.
int newton_mn(int m, int n, const double *start, void *data, newton_mn_callback callback, int *iterations, double *x);

// The step of newton_mn. jacobian needs room for max(m, n) rows of n and is destroyed. Work space: n singular values, v
// with n x n, transposed with n x m and normal with n x n elements.
int newton_mn_find_delta(int m, int n, double *jacobian, const double *residuals, double *singular_values, double *v,
                         double *transposed, double *normal, double *step, int *deficient);

// As above for n equations of which one may be quadratic. The callback may describe it in descriptor (1, its row, and
// the variable to solve for or -1) and put its n x n quadratic form into forms. The step then solves it exactly; where
// there are two solutions, second_step holds the other one, else it is null.
using newt_type_quad_callback = int (*)(const double *x, void *data, int iteration, double *vector, double *jacobian,
                                        int descriptor[3], double *forms, int phase, double *second_step,
                                        int deficient);

// n equations in n unknowns. Results as for newton_mn, and 13 when the callback describes more than one quadratic
// equation.
int newt_type_quad(int n, const double *start, void *data, newt_type_quad_callback callback, int *iterations, double *x,
                   int form_count);
