/*
 * Builds conic arcs as rational quadratic splines and reads their rho back. The three control
 * points are the two ends and the apex, where the end tangents meet; rho is the share of the way
 * from the middle of the chord to the apex at which the arc passes. The builders find the apex and
 * a weight from what they are given and hand both to one common step. Control points are stored
 * multiplied by their weights, so the readers divide first.
 */
#include "geometry/shapes/conic_arcs.h"
#include "base/growable_array.h"
#include "geometry/curves/b_spline_edits.h"
#include "geometry/curves/b_splines.h"
#include "math/rays_segments.h"

#include <algorithm>

namespace {

constexpr double least_rho = 1e-9;
constexpr double form_tolerance = 1e-5; // of knots, weights and, as a part of the legs, of points

// Keeps rho away from 0 and 1, where a weight vanishes or a division by rho or 1 - rho fails.
// Other values pass unchanged, even those outside 0 to 1.
double valid_rho(double rho) {
    if (std::fabs(rho) < least_rho) return least_rho;
    return std::fabs(1 - rho) < least_rho ? 1 - least_rho : rho;
}

// Only the ratio of the weights shapes the arc: for rho = 0.75, the weights 0.25, 0.75, 0.25 and
// 1, 3, 1 give the same curve.
void set_conic(const vector p0, const vector apex, const vector p2, double end_weight, double apex_weight,
               b_spline *out) {
    vector points[3];
    scvec(end_weight, p0, points[0]);
    scvec(apex_weight, apex, points[1]);
    scvec(end_weight, p2, points[2]);
    const double weights[] = {end_weight, apex_weight, end_weight};
    set_bezier(out, 2, points, weights);
}

// The share of a part of a triangle in the whole of it; 0 when it lies on the other side.
double area_share(const vector part, const vector whole) {
    return dot(part, whole) > 0 ? vector_length(part) / vector_length(whole) : 0;
}

bool nearly(double a, double b) {
    return std::fabs(a - b) < form_tolerance;
}

} // namespace

int cr_conic_b_spline(const vector p0, const vector p2, const vector tangent0, const vector tangent2, double rho,
                      b_spline *out) {
    vector apex;
    const int code = get_int_tangents(p0, tangent0, p2, tangent2, apex);
    // A code of -1 still makes the curve, and is passed on to tell that a tangent points away from
    // the apex.
    if (code > 0) return code;
    rho = valid_rho(rho);
    set_conic(p0, apex, p2, 1 - rho, rho, out);
    return code;
}

int conic_to_bspline(const double *p0, const double *p2, const double *tangent0, const double *tangent2, double rho,
                     b_spline *out) {
    vector planar[4];
    const double *const given[] = {p0, p2, tangent0, tangent2};
    for (int i = 0; i < 4; ++i)
        point_2to3(given[i], planar[i]);
    return cr_conic_b_spline(planar[0], planar[1], planar[2], planar[3], rho, out);
}

int cr_conic_b_spline_3_points(const vector p0, const vector p2, const vector shoulder, double rho, b_spline *out) {
    rho = valid_rho(rho);
    vector middle, apex;
    lincom(0.5, p0, 0.5, p2, middle);
    // Solves shoulder = middle + rho (apex - middle) for the apex. With rho = 0.25 and a shoulder
    // 1 above the chord, the apex lies 4 above it, and its weight is 1/3.
    lincom(1 / rho, shoulder, 1 - 1 / rho, middle, apex);
    set_conic(p0, apex, p2, 1, rho / (1 - rho), out);
    return 0;
}

// The shares of the three triangles that the inner point makes with the corners are its barycentric coordinates, and
// those of a point of the arc are its three rational quadratics.
int cr_conic_b_spl_3pnts_2tan(const vector p0, const vector p2, const vector tangent0, const vector tangent2,
                              const vector inner, double *rho, b_spline *out) {
    vector apex, whole, part0, part1, part2;
    // Unlike in cr_conic_b_spline, -1 is refused too, so both tangents have to lead towards the
    // apex.
    if (const int code = get_int_tangents(p0, tangent0, p2, tangent2, apex)) return code;
    area_triangle(p0, apex, p2, whole);
    if (!(vector_length(whole) >= math_zero_length)) return ent_impossible;
    // Each part replaces one corner of the whole triangle by the inner point, in the same order,
    // so its area vector points the same way as long as the point is inside.
    area_triangle(inner, apex, p2, part0);
    area_triangle(p0, inner, p2, part1);
    area_triangle(p0, apex, inner, part2);
    const double shares[] = {area_share(part0, whole), area_share(part1, whole), area_share(part2, whole)};
    for (const double share : shares)
        if (!(share >= 1e-9 && share <= 1 - 1e-9)) return ent_impossible;

    // The shares go as (1-t)^2, 2wt(1-t) and t^2, so t cancels in this quotient. Shares of 0.3,
    // 0.4 and 0.3 give w = 2/3 and rho = 0.4. The limits above keep the root from being zero.
    const double weight = shares[1] / (2 * std::sqrt(shares[0] * shares[2]));
    set_conic(p0, apex, p2, 1, weight, out);
    if (rho) *rho = weight / (weight + 1);
    return ent_ok;
}

// Both tangents are expected to lead from their point to the apex. Returns 0 when they do, and -1
// when the apex lies behind a point. It is 1 for a tangent that can't be normalized or an apex
// that falls on just one of the points. With 2 there is no intersection, and apex receives the
// unit direction of tangent0 instead of a point.
int get_int_tangents(const vector p0, const vector tangent0, const vector p2, const vector tangent2, vector apex) {
    double ray0[6], ray2[6], s, u;
    copy_vector(p0, ray0);
    copy_vector(p2, ray2);
    if (normalize_vector(tangent0, ray0 + 3) || normalize_vector(tangent2, ray2 + 3)) return 1;
    if (ray_x_ray_GOOD(ray0, ray2, &s, &u)) {
        copy_vector(ray0 + 3, apex);
        return 2;
    }
    const bool p0_on_other = std::fabs(s) <= math_zero_length, p2_on_other = std::fabs(u) <= math_zero_length;
    if (p0_on_other != p2_on_other) return 1;
    move_point(p0, s, ray0 + 3, apex);
    return s < -math_zero_length || (s > math_zero_length && u < -math_zero_length) ? -1 : 0;
}

// The length of the result is the area, and its direction tells the sense of rotation, on which
// area_share relies.
void area_triangle(const vector a, const vector b, const vector c, vector out) {
    vector side1, side2;
    vsub3(a, b, side1);
    vsub3(c, b, side2);
    cross(side1, side2, out);
    scvec(0.5, out, out);
}

int get_conic_b_spline_param(const b_spline *curve, double *rho) {
    *rho = 0.5;
    if (curve->degree != 2 || xar_count_func(&curve->ctrl_pts) < 3) return 1;
    // Without weights the arc is a parabola, for which the preset 0.5 is right.
    if (!curve->weights) return 0;
    vector ends[3], middle, shoulder;
    for (int i = 0; i < 3; ++i)
        scvec(1 / curve->weights[i], curve->ctrl_pts[i], ends[i]);
    eval_b_spline(curve, (curve->knots[3] + curve->knots[0]) / 2, 0, shoulder, nullptr, nullptr, nullptr);
    lincom(0.5, ends[0], 0.5, ends[2], middle);
    vsub3(shoulder, middle, shoulder);
    vsub3(ends[1], middle, ends[1]);
    // The largest component of the way from the middle to the apex gives the steadiest quotient.
    // If the apex lies on the middle, it is 0/0 and the test below refuses it.
    const int largest = biggest_component(ends[1]);
    const double found = shoulder[largest] / ends[1][largest], weight = curve->weights[1];
    if (!std::isfinite(found)) return 1;
    *rho = std::fabs(found - weight) <= 1e-9 ? weight : found;
    return 0;
}

// Every rational quadratic is an arc of a conic, unless its legs are parallel. Only the form is in question.
int bspline_is_conic(const b_spline *curve, double *rho) {
    const double *weights = curve->weights;
    if (curve->degree != 2 || xar_count_func(&weights) != 3 || xar_count_func(&curve->knots) != 6) return 0;
    for (int i = 0; i < 6; ++i)
        if (!nearly(curve->knots[i], i < 3 ? 0 : 1)) return 0;

    const bool has_shares = nearly(weights[1], 1 - weights[0]) && nearly(weights[0], weights[2]);
    const bool has_unit_ends = nearly(weights[0], 1) && nearly(weights[2], 1);
    if (has_shares) {
        vector points[3], leg0, leg2, apex;
        for (int i = 0; i < 3; ++i)
            scvec(1 / weights[i], curve->ctrl_pts[i], points[i]);
        vsub3(points[1], points[0], leg0);
        vsub3(points[1], points[2], leg2);
        if (get_int_tangents(points[0], leg0, points[2], leg2, apex)) return 0;
    }
    // Both forms lead to the same rho: weights 1, 3, 1 give 3/4, and 0.25, 0.75, 0.25 give 1 -
    // 0.25. With unit ends, a middle weight of -1 divides by zero and is refused below.
    const double found = !has_shares && has_unit_ends ? weights[1] / (weights[1] + 1) : 1 - weights[0];
    if (!std::isfinite(found)) return 0;
    if (rho) *rho = found;
    return 1;
}
