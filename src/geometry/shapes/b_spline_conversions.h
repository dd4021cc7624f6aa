// Curves turned into B-splines and splines.
#pragma once
#include "geometry/entity.h"

// To B-splines. out is an initialised record. Arcs and conics come out exact. 13 for types that can't be converted and
// full ellipses, 26 when there is no such curve.
int entity_to_bspline(const entity *e, b_spline *out);
int entity_to_bspline_for_cpoly(const entity *e, b_spline *out); // a periodic spline stays periodic
int arc_to_bspline(const entity *arc, b_spline *out);
int periodic_spline_to_bspline(const spline *curve, b_spline *out);

// To new splines, which the caller releases. A cubic B-spline comes out exact, others pass through points of the curve.
spline *curve_to_spline(const entity *e);
spline *bspl_to_spl(const b_spline *curve);
spline *bspline_to_spl(const b_spline *curve, int knot_count);

// The same for an initialised record.
void fill_spline_from_entity(const entity *e, int point_count, spline *out);
void arc_z_to_spline(const arc_z *arc, spline *out);
void bspline_to_existing_spline(const b_spline *curve, int knot_count, spline *out);
int periodic_bspl_to_existing_spln(const b_spline *curve, spline *out); // 26 for others
void bspl_to_existing_spln(const b_spline *curve, spline *out);

// Whether a spline through a closed sequence of points (growable) should be smooth where it closes.
int closed_spline_is_periodic(vector *points);

// The knots of a cubic B-spline for m parameters of a spline, into a growable array. 26 for fewer than 2.
int spline_params_to_bspline_params(int m, const double *params, double **knots, int flip);
