// Curves turned into B-splines and splines. What comes out runs as the curve does, and needs no flip for it unless a
// comment says otherwise.
#pragma once
#include "geometry/curves/splines.h"

// To B-splines. out is an initialised record; only its shape, its flip and its kind are set. All of them come out
// exact. 13 for types that can't be converted and full ellipses, 26 when there is no such curve.
int entity_to_bspline(const entity *e, b_spline *out);
int entity_to_bspline_for_cpoly(const entity *e, b_spline *out); // a periodic spline stays periodic
int arc_to_bspline(const entity *arc, b_spline *out);
int periodic_spline_to_bspline(const spline *curve, b_spline *out); // keeps the flip

// To new splines, which the caller releases. B-splines up to the third degree come out exact, others pass through
// points of the curve.
spline *curve_to_spline(const entity *e);
spline *bspl_to_spl(const b_spline *curve);
spline *bspline_to_spl(const b_spline *curve, int knot_count);

// The same for an initialised record. Those of B-splines keep their flip and their kind, and take a point from every
// knot; where the curve has a corner, two of them have the same parameter, and different tangents.
void fill_spline_from_entity(const entity *e, int point_count, spline *out);
int arc_z_to_spline(const arc_z *arc, spline *out); // the codes of interpolate_spline
void bspline_to_existing_spline(const b_spline *curve, int knot_count, spline *out);
int periodic_bspl_to_existing_spln(const b_spline *curve, spline *out); // 26 for others
void bspl_to_existing_spln(const b_spline *curve, spline *out);

// Whether a spline through a closed sequence of points (growable) should be smooth where it closes.
int closed_spline_is_periodic(vector *points);

// The knots of a cubic B-spline for m parameters of a spline, into a growable array. 26 for fewer than 2.
int spline_params_to_bspline_params(int m, const double *params, double **knots, int flip);

// Finds the control points, a grid, of cubic B-splines that pass through points at their knots. There are two points
// fewer in every curve, and two end tangents, in grids of the same form. Nothing is done for fewer than 4 control
// points.
void compute_b_spline(const spline_grid &grid, const double *knots, const double *points, const double *end_tangents,
                      double *ctrl_pts);
