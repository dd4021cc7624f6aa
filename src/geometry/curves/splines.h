// Splines: cubics from point to point, each with its parameter and the derivative there. The record is spline of
// geometry/entity.h; records/ makes and releases it. The derivatives are computed so that the curvature is continuous.
#pragma once
#include "geometry/curves/spline_grids.h"
#include "geometry/entity.h"

// Normalised, the parameter runs from 0 to 1, and derivatives are taken by it; otherwise it counts as the stored ones
// do. The flip is left to the caller. Each output may be null; nothing is written for fewer than 2 points.
void eval_spline(const spline *curve, double t, int normalised, vector point, vector first, vector second);

// The four cubics of a segment at s from 0 to 1, with derivatives; each output has 4 values and may be null.
void hermite3(double s, double *values, double *first, double *second);

// The control points of a segment, whose hull holds it.
void get_segment_controls(const spline *curve, int segment, vector controls[4]);

// The normalised parameter of a point.
void get_spline_point_param(const spline *curve, int index, double *t);

// Points of a spline that are nearer to each other than this count as one.
double get_spl_pnts_redef_eps();
int pnts_too_close_for_spline(const vector a, const vector b);

// The box of a growable array of points, and of several such arrays.
void pnt_array_outline(vector *const *points, outline box);
void pnt_huge_array_outline(vector *const *const *arrays, outline box);

// Interpolation of the points that the caller has filled in. Parameters are lengths along the chords.

// For the kinds with end tangents, these stand in the first and last element of tangents; only their directions count.
// 3 for fewer than 2 points and when neighbouring points coincide, 25 when a tangent is missing; nothing changes then.
int interpolate_spline(spline *curve);

// The same with tangents that both point into the curve.
int interpolate_tangent_spline(spline *curve, const vector start_tangent, const vector end_tangent);

// The same with equal parameter steps, for points that may coincide. Given end tangents become zero.
void interp_degen_spline(spline *curve);

// The derivatives for the curve's own parameters: the codes of compute_spline, or 25 when the three arrays have
// different counts. The second call keeps the tangents at free ends.
int compute_spline_ent(spline *curve);
int recompute_sket_spline(spline *curve);

// Whether parameters increase, as a spline needs it. One that is no number doesn't.
bool params_increase(const double *params, int count);

// Solves the tangents of a grid, which hold given end tangents before. flags are end_condition. 3 when the parameters
// don't increase; the tangents are then as they were.
int compute_spline(const spline_grid &grid, const double *points, const double *params, int flags, double *tangents);

// The linear system for it: three diagonals, and the right sides in place of the tangents. First the inner rows, then
// the ends.
struct spline_system {
    double *lower, *diagonal, *upper;

    // Adds what the first row has of the last unknown, and the last row of the second one. Where these are next to the
    // diagonal, they belong into the band.
    void add_corners(int last, double to_first_row, double to_last_row) const {
        (last == 1 ? upper : lower)[0] += to_first_row;
        (last == 1 ? diagonal : last == 2 ? lower : upper)[last] += to_last_row;
    }
};
void make_matrix_and_right_vector(const spline_grid &grid, const double *points, const double *params,
                                  const spline_system &system, double *right_sides);
void boundary_conditions_for_spline(const spline_grid &grid, const double *points, const double *params, int flags,
                                    const spline_system &system, double *right_sides);

// In every curve of a grid: out[k] = a x[i] + b y[j], and out[j] = x[i].
void lincom_spl_knots(const spline_grid &grid, double a, const double *x, int i, double b, const double *y, int j,
                      double *out, int k);
void copy_spl_knot(const spline_grid &grid, const double *x, int i, double *out, int j);

// Copies the points of a growable array to the beginning of every curve.
void copy_arr_of_spl_knots(const spline_grid &grid, const double *points, double *out);
