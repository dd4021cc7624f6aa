#include "math/lines_planes.h"

#include "base/diagnostics.h"
#include "math/linear_systems.h"
#include "math/matrix4.h"
#include "math/rays_segments.h"
#include "math/scalars.h"
#include "math/transforms.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>

// Distances

double dist_pnt_line(const vector p, const vector a, const vector b) {
    vector d;
    return std::sqrt(dist_pnt_lin_sqr(p, a, vsub3(b, a, d)));
}

double dist_pnt_lin_sqr(const vector p, const vector a, const vector d) {
    const double square = dot(d, d);
    if (square == 0) return dist_sqr(p, a);
    vector to_p, normal;
    cross(d, vsub3(p, a, to_p), normal);
    return dot(normal, normal) / square;
}

int linpntds(const vector d, const vector a, const vector p, double *distance) {
    vector unit, to_p, normal;
    if (int status = normalize_vector(d, unit)) return status;
    cross(unit, vsub3(p, a, to_p), normal);
    const double length = vector_length(normal);
    return store_if_finite(1, &length, distance, math_degenerate);
}

int dist_pnt_line_2d(const double *p, const double *a, double *d, double *distance) {
    if (int status = normalize_2dvector(d, d)) return status;
    const double to_p[2] = {p[0] - a[0], p[1] - a[1]};
    const double length = std::abs(cross2d(d, to_p));
    return store_if_finite(1, &length, distance, math_degenerate);
}

double dist_pnt2d_lnsgm_sqr(const double *p, const double *a, const double *b, double *foot) {
    const double length = dist2d(a, b);
    if (length < math_zero_length) return dist2_sqr(p, a);
    const double unit[2] = {(b[0] - a[0]) / length, (b[1] - a[1]) / length}, to_p[2] = {p[0] - a[0], p[1] - a[1]};
    const double t = dot2d(unit, to_p);
    double nearest[2] = {a[0] + t * unit[0], a[1] + t * unit[1]};
    if (t <= 0) copy_vector2(a, nearest);
    if (t >= length) copy_vector2(b, nearest);
    const double square = dist2_sqr(p, nearest);
    copy_vector2(nearest, foot);
    return square;
}

double dist_pnt2d_lnsgm(const double *p, const double *a, const double *b, double *foot) {
    return std::sqrt(dist_pnt2d_lnsgm_sqr(p, a, b, foot));
}

namespace {

// The unit vector along d1 x d2. 3 for parallel lines.
int common_normal(const vector d1, const vector d2, vector normal) {
    vector unit1, unit2;
    normalize_vector(d1, unit1);
    normalize_vector(d2, unit2);
    cross(unit1, unit2, normal);
    return normalize_vector(normal, normal);
}

} // namespace

double lin_lin_dist(const vector p1, const vector d1, const vector p2, const vector d2) {
    vector normal, between;
    vsub3(p1, p2, between);
    if (common_normal(d1, d2, normal) == 0) return std::abs(dot(normal, between));
    vector unit;
    normalize_vector(d1, unit);
    move_point(between, -dot(between, unit), unit, between);
    return vector_length(between);
}

int linlinds(const vector d1, const vector p1, const vector d2, const vector p2, double *distance) {
    vector normal, between;
    if (common_normal(d1, d2, normal) != 0) return linpntds(d1, p1, p2, distance);
    const double length = dot(vsub3(p2, p1, between), normal);
    return store_if_finite(1, &length, distance, math_degenerate);
}

double plnpntds(const vector p, const matrix plane) {
    vector normal, origin, between;
    get_vectors(plane, nullptr, nullptr, normal, origin);
    return dot(vsub3(p, origin, between), normal);
}

int colinear(const vector p1, const vector d1, const vector p2, const vector d2) {
    constexpr double same_line = 1e-4;
    double distance;
    return vct_in_line(d1, d2) != 0 && linpntds(d1, p1, p2, &distance) == 0 && distance < same_line;
}

// Projections

int proj_point_line(const vector p, const vector d, const vector a, vector out) {
    vector unit, to_p, foot;
    if (int status = normalize_vector(d, unit)) return status;
    move_point(a, dot(vsub3(p, a, to_p), unit), unit, foot);
    return store_if_finite(3, foot, out, math_degenerate);
}

void proj_pnt_on_plane(const vector p, const vector normal, const vector a, vector out) {
    vector to_p;
    move_point(p, -dot(vsub3(p, a, to_p), normal), normal, out);
}

void project_pnt_on_plane(const vector p, const matrix plane, vector world, vector local) {
    vector normal, origin, projected;
    matrix into_plane;
    get_vectors(plane, nullptr, nullptr, normal, origin);
    proj_pnt_on_plane(p, normal, origin, projected);
    if (local && invtranf(plane, into_plane) == 0) trfxpnt(into_plane, projected, local);
    if (world) copy_vector(projected, world);
}

namespace {

// A plane by its normal and the product of the normal with any of its points.
struct plane_equation {
    const double *normal;
    double value;
};

// The common point of three planes; written on success only. Returns the status of the linear solver.
int common_point(const plane_equation (&planes)[3], double tolerance, vector out) {
    orient rows;
    vector point;
    for (int i = 0; i < 3; i++) {
        copy_vector(planes[i].normal, rows + 3 * i);
        point[i] = planes[i].value;
    }
    const int status = solvelin_tol(3, rows, point, tolerance);
    if (status == 0) copy_vector(point, out);
    return status;
}

constexpr double fine_pivot = 1e-12, usual_pivot = 1e-4;

} // namespace

int proj_pnt_on_line(const vector p, const vector normal1, const vector a1, const vector normal2, const vector a2,
                     vector out) {
    vector along;
    cross(normal1, normal2, along);
    return common_point({{normal1, dot(a1, normal1)}, {normal2, dot(a2, normal2)}, {along, dot(p, along)}}, fine_pivot,
                        out);
}

// Intersections

int lin_lin_pnt(const vector p1, const vector d1, const vector p2, const vector d2, vector out) {
    // The planes that each line spans with the common normal, and the plane of line 1 across that normal.
    vector normal, side1, side2;
    if (common_normal(d1, d2, normal) != 0 || common_normal(d1, normal, side1) != 0 ||
        common_normal(d2, normal, side2) != 0)
        return math_parallel;
    const int status =
        common_point({{normal, dot(normal, p1)}, {side1, dot(side1, p1)}, {side2, dot(side2, p2)}}, usual_pivot, out);
    return status == 0 ? math_success : math_not_found;
}

int vec_x_vec(const vector p1, const vector d1, const vector p2, const vector d2, double *t1, double *t2) {
    double ray1[6], ray2[6], found1, found2;
    copy_vector(p1, ray1);
    copy_vector(d1, ray1 + 3);
    copy_vector(p2, ray2);
    copy_vector(d2, ray2 + 3);
    if (int status = ray_x_ray(ray1, ray2, &found1, &found2)) return status;
    if (t1) *t1 = found1;
    if (t2) *t2 = found2;
    return math_success;
}

int int_3_plns(const vector normal1, const vector a1, const vector normal2, const vector a2, const vector normal3,
               const vector a3, vector out) {
    return common_point({{normal1, dot(normal1, a1)}, {normal2, dot(normal2, a2)}, {normal3, dot(normal3, a3)}},
                        fine_pivot, out);
}

int pln_x_lin(const vector a, const vector normal, const vector p, const vector d, vector out) {
    const double slope = dot(normal, d);
    if (!(std::abs(slope) >= math_angle_tolerance)) return math_parallel;
    vector to_a, hit;
    move_point(p, dot(vsub3(a, p, to_a), normal) / slope, d, hit);
    return store_if_finite(3, hit, out, math_parallel);
}

int pln_pln_lin(const vector a1, const vector normal1, const vector a2, const vector normal2, vector point,
                vector direction) {
    vector along;
    if (common_normal(normal1, normal2, along) != 0) return math_parallel;
    const int status =
        common_point({{normal1, dot(a1, normal1)}, {normal2, dot(a2, normal2)}, {along, 0}}, usual_pivot, point);
    if (status != 0) return math_not_found;
    copy_vector(along, direction);
    return math_success;
}

int pln_ray_intersect(const matrix plane, const double *ray, vector hit, double *plane_coordinates, double *parameter) {
    constexpr double least_slope = 1e-6;
    vector x, y, normal, origin, between;
    get_vectors(plane, x, y, normal, origin);
    const double slope = dot(ray + 3, normal);
    if (!(std::abs(slope) >= least_slope)) return 0;
    const double t = dot(vsub3(origin, ray, between), normal) / slope;
    vector place;
    move_point(ray, t, ray + 3, place);
    vsub3(place, origin, between);
    const double coordinates[2] = {dot(between, x), dot(between, y)};
    if (!is_finite_n(3, place) || !is_finite_n(2, coordinates)) return 0;
    copy_vector(place, hit);
    copy_vector2(coordinates, plane_coordinates);
    *parameter = t;
    return 1;
}

int screen_to_plane(const double *screen, const matrix4 view, const matrix plane, double *plane_coordinates) {
    constexpr double before_everything = 10000;
    const vector start = {screen[0], screen[1], before_everything};
    double ray[6], parameter;
    vector hit;
    point_x_matrix4(view, start, ray);
    get_vectors_matrix4(view, nullptr, nullptr, ray + 3, nullptr);
    normalize_vector(ray + 3, ray + 3);
    return pln_ray_intersect(plane, ray, hit, plane_coordinates, &parameter) ? math_success : math_not_found;
}

// Two planes

int prlpln(const matrix a, const matrix b) {
    vector normal_a, normal_b;
    get_vectors(a, nullptr, nullptr, normal_a, nullptr);
    get_vectors(b, nullptr, nullptr, normal_b, nullptr);
    normalize_vector(normal_a, normal_a);
    normalize_vector(normal_b, normal_b);
    return std::abs(dot(normal_a, normal_b)) > 1 - math_angle_tolerance;
}

namespace {

// The normals and origins of two planes after their signs and transforms.
struct placed_planes {
    vector normals[2], origins[2];

    placed_planes(const double *const *planes, const int *signs, const matrix *transforms) {
        for (int i = 0; i < 2; i++) {
            get_vectors(planes[i], nullptr, nullptr, normals[i], origins[i]);
            scvec(signs[i], normals[i], normals[i]);
            trfxpntcs(transforms[i], normals[i], normals[i]);
            trfxpnt(transforms[i], origins[i], origins[i]);
        }
    }
};

} // namespace

void pln_pln_ang(const double *const *planes, const int *signs, const matrix *transforms, double *angle) {
    const placed_planes placed(planes, signs, transforms);
    const vector &normal0 = placed.normals[0], &normal1 = placed.normals[1];
    vector edge, across0, across1;
    if (common_normal(normal1, normal0, edge) != 0) {
        *angle = dot(normal0, normal1) < 0 ? 0 : std::numbers::pi;
        return;
    }
    common_normal(normal0, edge, across0);
    common_normal(normal1, edge, across1);
    *angle = std::numbers::pi - ang2vect(edge, across1, across0);
}

void pln_pln_dist(const double *const *planes, const int *signs, const matrix *transforms, double *distance) {
    const placed_planes placed(planes, signs, transforms);
    vector normal, between;
    normalize_vector(placed.normals[0], normal);
    *distance = dot(normal, vsub3(placed.origins[1], placed.origins[0], between));
}

// Let the common perpendicular of the lines have the length d and end at the parameters f1 and f2, and let the segment
// have the length s. That it meets line 1 with the cosine c1 and line 2 with the cosine c2 gives two linear equations,
// whose solution is
//     t1 = f1 + s (c1 + h c2) / q,  t2 = f2 + s (c2 + h c1) / q,
// where h is the cosine of the angle between the lines and q = 1 - h^2. With that, Pythagoras gives
//     s^2 (q - c1^2 - c2^2 - 2 h c1 c2) = d^2 q.
int skew_line_params(const vector p1, const vector d1, double angle1, const vector p2, const vector d2, double angle2,
                     double tolerance, double parameters[2]) {
    vector unit1, unit2, normal, between;
    if (normalize_vector(d1, unit1) != 0 || normalize_vector(d2, unit2) != 0) return math_no_solution;
    cross(unit1, unit2, normal);
    const double q = dot(normal, normal), h = dot(unit1, unit2);
    if (!(q >= math_zero_scale_squared)) {
        if (get_run_mode()) std::printf("skew_line_params: parallel lines\n");
        return math_no_solution;
    }
    vsub3(p2, p1, between);
    const double along1 = dot(unit1, between), along2 = dot(unit2, between), across = dot(normal, between);
    const double foot1 = (along1 - h * along2) / q, foot2 = (h * along1 - along2) / q;

    // One angle that is nearly right counts as right.
    double c1 = std::cos(angle1), c2 = std::cos(angle2);
    if (std::sin(angle1) >= math_parallel_cosine)
        c1 = 0;
    else if (std::sin(angle2) >= math_parallel_cosine)
        c2 = 0;

    const double step1 = (c1 + h * c2) / q, step2 = (c2 + h * c1) / q;
    const double square = across * across / (q - c1 * c1 - c2 * c2 - 2 * h * c1 * c2);
    if (!std::isfinite(square)) return math_no_solution;
    // Where the lines meet within the tolerance, any angles will do.
    const double largest_step = std::max(std::abs(step1), std::abs(step2));
    if (square < 0 && 2 * std::sqrt(-square) * largest_step >= tolerance) return math_no_solution;
    const double length = std::sqrt(std::max(square, 0.0));
    const double t1 = (foot1 + length * step1) / vector_length(d1);
    const double t2 = (foot2 + length * step2) / vector_length(d2);
    parameters[0] = t1;
    parameters[1] = t2;
    return math_success;
}
