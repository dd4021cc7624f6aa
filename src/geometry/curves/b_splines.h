// B-splines evaluated, and places found among their knots. The record is b_spline of geometry/entity.h; records/ makes
// and releases it.
#pragma once
#include "geometry/entity.h"

// Normalised, the parameter runs from 0 to 1, and derivatives are taken by it; a single conic arc is then passed at an
// even speed. Otherwise it is a knot value. At a knot, the side 1 means the span that begins there, -1 the one that
// ends there. The flip is left to the caller. Outputs may be null; the weight is 1 unless the curve is rational. 25
// when there are too few knots.
int eval_b_spline_limit(const b_spline *curve, double t, int normalised, int side, vector point, vector first,
                        vector second, double *weight);
int eval_b_spline(const b_spline *curve, double t, int normalised, vector point, vector first, vector second,
                  double *weight);

// Whether a curve is closed, with knots that go on from its end as they do from its start.
int is_periodic_b_spline(const b_spline *curve);

// One span in any dimension.
struct b_spl_n {
    int dim;
    int degree;
    const double *knots;  // 2 degree + 2
    const double *points; // degree + 1 points of dim doubles
};
void eval_b_spl_n(const b_spl_n *span, double t, double *point, double *first, double *second);

// The point and its first count - 1 derivatives, one after the other.
void eval_b_spl_n_all_der(const b_spl_n *span, double t, int count, double *out);

// Whether a curve is a single conic arc, which is passed at an even speed when flag isn't 0; and the B-spline parameter
// for t then, with the first and second derivative of t by it. even_bspline_param is the way back, for any B-spline.
int reparam_rat_bspline(const b_spline *curve, int flag);
void reparam_bspline(const b_spline *curve, double t, double *u, double *first, double *second);
double even_bspline_param(const b_spline *curve, double u); // u runs from 0 to 1

// Knots: n values that don't decrease.

double get_param_tol(double range); // knots that are nearer to each other are equal

// The first control point of the span that holds t.
int calc_index_of_interval(double t, const double *knots, int n, int degree, int side);

// The last knot that isn't above t, and how many knots equal u, counted down from an index.
int calc_index_of_le_param(double t, const double *knots, int n);
int how_many_equal_knots(double u, const double *knots, int index, double range);

// The control points from first to last - 1 that shape the curve from ta to tb. knots is growable.
void get_c_pnts_interval(const double *knots, int degree, double ta, double tb, int *first, int *last);

// Inserts all knots that the other growable array lacks; an empty one becomes a copy. 25 when the ends differ.
int expand_common_params(const double *knots, double **other);
