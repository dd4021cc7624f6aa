// Splines through points where more is given than the points: tangents and curvatures at the ends.
#pragma once
#include "geometry/curves/splines.h"

#include <span>

// A point of a sketched spline. Only the first and the last one may have a tangent and a curvature.
struct spline_def_point {
    vector point;
    int has_tangent;
    vector tangent;
    int has_curvature;
    double curvature;
};

// Fills *curve, or a new spline when it is null, from a growable array of points. Without parameters these are lengths
// along the chords. A curvature needs a tangent or a curvature at the other end too; it adds a point next to its end.
// 0; 25 for fewer than 2 points, or 2 points with a curvature and no tangent; 30 for a curvature where a periodic curve
// closes, unless it is 0; 3 for coincident neighbours; 13 when the ends don't determine the curve, or a curvature is
// asked for where the curve is straight. The caller's spline then has no curvatures at its ends.
int make_spline(const spline_def_point *points, int periodic, spline **curve, const double *params);

// The second derivative that gives the curve this curvature at a point, in the direction in which it bends there. 13
// where it is straight.
int curvatute_to_der2(const spline *curve, int index, double curvature, vector out);

// What is given at some of the knots: their parameters, and a grid of as many elements in each curve.
struct knot_conditions {
    std::span<const double> params;
    const double *data;
};

// Finds the points and tangents at all knots of cubics with a continuous second derivative. A value may be missing next
// to an end where the value and both derivatives are given. 25 when values are missing or don't belong to the knots; 13
// when the conditions don't determine the curve, or stand where they aren't provided for.
int general_compute_spline(const spline_grid &grid, int periodic, std::span<const double> params,
                           const knot_conditions &values, const knot_conditions &first_derivatives,
                           const knot_conditions &second_derivatives, double *points, double *tangents);
