// Minima of functions of n variables, along a line p + t d and in the whole space. The callback evaluates the function.
#pragma once

enum minimiser_mode { minimiser_value = 0, minimiser_start = 2 };

// Stores the function's value at a point. vector, unless null, asks for the gradient; with minimiser_start it asks for
// the length of the first step along each axis. 0 goes on and 1 stops the search at this point. -1 goes on in mnbrak
// and frprmn and stops dbrent, successfully, at this point. Anything else is an error, which every search reports
// as 30. A value that is not a number counts as higher than any other.
using minimiser_callback = int (*)(const double *point, void *data, int mode, int iteration, double *value,
                                   double *vector);

// Finds three positions on a line with the lowest value at b, between a and z. a and b are where to start. 0, 1 when
// the callback stopped the search (at b), 30 for an error or a function without a minimum. The int is not used.
int mnbrak(int n, const double *p, const double *d, void *data, minimiser_callback callback, int, double *a, double *b,
           double *z, double *fa, double *fb, double *fz);

// The minimum between the positions that mnbrak found, by values alone and with the help of gradients. 0, 1 when the
// callback stopped the search, 30 for an error, with nothing written, 33 after 15 iterations. point may be p.
int brent(int n, const double *p, const double *d, double a, double b, double z, void *data,
          minimiser_callback callback, double tolerance, double *t_min, double *point, double *f_min);
int dbrent(int n, const double *p, const double *d, double a, double b, double z, void *data,
           minimiser_callback callback, double tolerance, double *t_min, double *point, double *f_min);

// mnbrak from 0 and 1, followed by brent or dbrent.
int linmin(int n, const double *p, const double *d, void *data, minimiser_callback callback, int, double tolerance,
           double *point, double *f_min);
int dlinmin(int n, const double *p, const double *d, void *data, minimiser_callback callback, int, double tolerance,
            double *point, double *f_min);

// The tolerance of a line search, which gets finer with each iteration of the search around it.
double tolerance_brent(const double *previous, int iteration);

// Minimises without gradients (Powell's direction sets). 0, also when the callback stopped the search; 30 for an error;
// 33 after 100 iterations. x and f_min hold the best point so far. x may be the start.
int powell(int n, const double *start, void *data, minimiser_callback callback, int, double ftol, int *iterations,
           double *x, double *f_min);

// Minimises with gradients (conjugate directions). scale holds, for each axis, how far the first step along a line may
// go. Results as above, and those of dlinmin.
int frprmn(int n, const double *start, void *data, minimiser_callback callback, int, double ftol, const double *scale,
           int *iterations, double *x, double *f_min);
