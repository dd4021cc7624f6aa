// B-splines changed: knots inserted, the degree raised, pieces joined and cut out. A periodic curve gets ends first,
// and keeps its shape.
#pragma once
#include "geometry/entity.h"

// Makes a curve of one segment, with the knots 0 and 1, of degree + 1 control points and weights (null: not rational).
void set_bezier(b_spline *curve, int degree, const vector *ctrl_pts, const double *weights);

// Turns the curve round and its flip as well, so that it keeps its direction as an entity.
void reverse_b_spline(b_spline *curve);

// Inserts a knot, which doesn't change the shape. Nothing happens at the ends and beyond them, and for a knot that is
// there as often as it can be.
void add_knot_to_b_spline(b_spline *curve, double u);

// Inserts the knots of a growable array that the curve lacks. 25 when the array begins or ends elsewhere.
int refine_b_spline(b_spline *curve, const double *knots);

// Raises the degree of a curve of one segment by one; 13 for others.
int degree_elevate_bezier(b_spline *curve);

// Appends the second curve to the first. 25 when there is a gap of more than the tolerance; they are joined all the
// same. 13, and nothing changes, when their degrees can't be made equal; 26 when a curve is incomplete.
int combine_b_splines(b_spline *first, const b_spline *second, double tolerance);

// Repeats the end knots until the curve begins and ends at control points. 1 when something changed.
int fix_end_multiplicity(b_spline *curve);

// The piece between two normalised parameters of the stored curve, without regard to the flip. An end that nearly meets
// a knot is moved there. result is an initialised record, or the curve itself; its flip stays as it was. 1 when t0
// isn't below t1, 26 when the curve is incomplete or a periodic one would go round too often.
int trim_b_spline(const b_spline *curve, double t0, double t1, b_spline *result);
