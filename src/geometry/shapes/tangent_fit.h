// Splines whose tangents are known at some of their points, and are met as well as a continuous curvature allows.
#pragma once
#include "geometry/curves/splines.h"

// A spline of any dimension: points and tangents have that many numbers each.
struct spline_n {
    int spare;
    int kind;
    double *points, *tangents, *params; // growable
};

// Computes the tangents. Those that are given stand in their place before, the others are zero. Each counts as much as
// the segment before it is long, unless the switch is on; a call that isn't 0 in always_weighted ignores the switch.
// Where fewer than two are given, the ends are as the kind says. 100, and nothing changes, when the arrays have
// different counts; otherwise the codes of compute_spline.
int compute_spline_with_tangents(spline *curve, int always_weighted);
int compute_spline_with_tangents(int dim, spline_n *curve, int always_weighted);
int set_unweighted_tangents(int on); // returns the switch as it was

// The same for a grid, with a weight for each point; without weights (null), errors count in relation to the given
// tangents. 13, and nothing changes, when too few are given.
int compute_spline_with_input_tangents(const spline_grid &grid, const double *points, const double *params,
                                       const double *weights, double *tangents);
