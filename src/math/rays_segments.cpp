#include "math/rays_segments.h"

#include "base/sorting.h"
#include "math/linear_systems.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double border = 1e-9; // how far beside a box still touches it

// The length of the common normal of two unit directions is the sine of the angle between them.
int nearest_parameters(const double *ray1, const double *ray2, double least_sine_squared, double *t1, double *t2) {
    vector between, normal;
    vsub3(ray2, ray1, between);
    cross(ray1 + 3, ray2 + 3, normal);
    double sine_squared = dot(normal, normal);
    if (!(sine_squared > least_sine_squared)) return 1;
    const double t[2] = {vol(between, ray2 + 3, normal) / sine_squared, vol(between, ray1 + 3, normal) / sine_squared};
    if (!is_finite_n(2, t)) return 1;
    *t1 = t[0];
    *t2 = t[1];
    return 0;
}

} // namespace

int ray_x_ray(const double *ray1, const double *ray2, double *t1, double *t2) {
    return nearest_parameters(ray1, ray2, 1e-4, t1, t2);
}

int ray_x_ray_GOOD(const double *ray1, const double *ray2, double *t1, double *t2) {
    return nearest_parameters(ray1, ray2, math_angle_tolerance * math_angle_tolerance, t1, t2);
}

int ray_x_ray_point(const vector p1, const vector d1, const vector p2, const vector d2, vector out) {
    double ray1[6], ray2[6], t1, t2;
    copy_vector(p1, ray1);
    copy_vector(p2, ray2);
    if (normalize_vector(d1, ray1 + 3) != math_success) return math_degenerate;
    if (normalize_vector(d2, ray2 + 3) != math_success) return math_degenerate;
    if (ray_x_ray(ray1, ray2, &t1, &t2) != 0) return 1;
    move_point(ray1, t1, ray1 + 3, out);
    return 0;
}

int closest_pnts_of_rays(const vector p1, const vector d1, const vector p2, const vector d2, vector point1,
                         vector point2, double parameters[2], double *distance, vector normal) {
    vector between, n;
    vsub3(p2, p1, between);
    cross(d1, d2, n);
    double length = vector_length(n), along = dot(between, n), away = std::abs(along) / length;
    double matrix[4] = {dot(d1, d1), -dot(d1, d2), dot(d2, d1), -dot(d2, d2)};
    double t[2] = {dot(d1, between), dot(d2, between)};
    int status = math_success;
    if (!(length >= 1e-4)) {
        vector across;
        move_point(between, -dot(between, d2), d2, across);
        away = vector_length(across);
        length = 1;
        status = math_parallel;
    } else if (solvelin_tol(2, matrix, t, 1e-4) != 0) {
        status = math_singular;
    } else {
        vector nearest1;
        move_point(p1, t[0], d1, nearest1);
        move_point(p2, t[1], d2, point2);
        copy_vector(nearest1, point1);
        copy_vector2(t, parameters);
    }
    *distance = away;
    scvec(along < 0 ? -1 / length : 1 / length, n, normal);
    return status;
}

int int_2segs(const double *p, const double *d, const double *q, const double *e, double out[2]) {
    double matrix[4] = {d[0], -e[0], d[1], -e[1]}, parameters[2] = {q[0] - p[0], q[1] - p[1]};
    int status = solvelin(2, matrix, parameters);
    if (status == 0) copy_vector2(parameters, out);
    return status;
}

int ray_x_box(double *ray, vector min_corner, vector max_corner, double *t_enter, double *t_exit) {
    ray[2] = ray[5] = min_corner[2] = max_corner[2] = 0;
    const double *const corners[2] = {min_corner, max_corner}, *direction = ray + 3;
    int hits = 0;
    double first = 0, last = 0;
    for (int i = 0; i < 4; ++i) {
        int axis = i % 2, other = 1 - axis;
        if (direction[axis] == 0) continue;
        double t = (corners[i / 2][axis] - ray[axis]) / direction[axis], place = ray[other] + t * direction[other];
        if (!(place >= min_corner[other] - border && place <= max_corner[other] + border)) continue;
        first = hits ? std::min(first, t) : t;
        last = hits ? std::max(last, t) : t;
        ++hits;
    }
    // A single hit can only be a near miss of a corner.
    if (hits < 2) return math_no_intersection;
    *t_enter = first;
    *t_exit = last;
    return 0;
}

namespace {

// Does the line through p along d touch the rectangle? If not, all corners lie on one side of it.
bool line_meets_rectangle(const double *p, const double *d, double min_x, double min_y, double max_x, double max_y) {
    auto side = [&](double x, double y) { return d[1] * (x - p[0]) - d[0] * (y - p[1]); };
    auto [lowest, highest] =
        std::minmax({side(min_x, min_y), side(min_x, max_y), side(max_x, min_y), side(max_x, max_y)});
    return !(lowest > 0 || highest < 0);
}

} // namespace

int ray_x_outline_2d(const double *ray, const outline box, double tolerance) {
    return line_meets_rectangle(ray, ray + 3, box[0] - tolerance, box[1] - tolerance, box[3] + tolerance,
                                box[4] + tolerance);
}

int seg_x_box_3d(const vector start, const vector end, const vector min_corner, const vector max_corner,
                 double parameters[2]) {
    double found[6];
    int hits = 0;
    auto within = [&](const vector p, int axis) {
        return p[axis] >= min_corner[axis] - border && p[axis] <= max_corner[axis] + border;
    };
    for (const double *corner : {min_corner, max_corner})
        for (int axis = 0; axis < 3; ++axis) {
            if ((start[axis] < corner[axis]) == (end[axis] < corner[axis])) continue;
            double t = (corner[axis] - start[axis]) / (end[axis] - start[axis]);
            vector place;
            lincom(1 - t, start, t, end, place);
            if (within(place, (axis + 1) % 3) && within(place, (axis + 2) % 3)) found[hits++] = t;
        }
    sort_double(hits, found);
    int count = 0;
    for (int i = 0; i < hits && count < 2; ++i)
        if (i == 0 || found[i] - found[i - 1] >= border) parameters[count++] = found[i];
    return count;
}

int seg_x_rect(const double *start, const double *end, const double rectangle[4]) {
    for (int i = 0; i < 2; ++i) {
        auto [low, high] = std::minmax(start[i], end[i]);
        if (!(low <= rectangle[2 + i] && high >= rectangle[i])) return 0;
    }
    const double direction[2] = {end[0] - start[0], end[1] - start[1]};
    return line_meets_rectangle(start, direction, rectangle[0], rectangle[1], rectangle[2], rectangle[3]);
}

namespace {

struct segment {
    segment(const double *start, const double *end) : start(start), end(end) {
        vsub(end, start, direction);
        length_squared = dot2d(direction, direction);
    }
    const double *start, *end;
    double direction[2], length_squared;
};

double parameter_of(const double *p, const segment &s) {
    double from_start[2];
    vsub(p, s.start, from_start);
    return dot2d(from_start, s.direction) / s.length_squared;
}

enum class overlap { apart, none, of_end, of_start };

// Looks for an end of the other segment, which is parallel, on this one.
overlap find_end_on(const segment &s, const segment &other, double eps, double *t) {
    if (!(s.length_squared > eps)) return overlap::none;
    *t = parameter_of(other.end, s);
    double foot[2] = {s.start[0] + *t * s.direction[0], s.start[1] + *t * s.direction[1]};
    if (!(dist2_sqr(foot, other.end) <= eps)) return overlap::apart;
    if (*t > -eps && *t < 1 + eps) return overlap::of_end;
    *t = parameter_of(other.start, s);
    return *t > -eps && *t < 1 + eps ? overlap::of_start : overlap::none;
}

int meet_in_parallel(const segment &a, const segment &b, double eps, double *t_a, double *t_b) {
    overlap found = find_end_on(a, b, eps, t_a);
    *t_b = found == overlap::of_end ? 1 : 0;
    if (found == overlap::none) {
        found = find_end_on(b, a, eps, t_b);
        *t_a = found == overlap::of_end ? 1 : 0;
    }
    if (found != overlap::none) return found != overlap::apart;
    *t_a = *t_b = 0.5;
    return dist2_sqr(a.end, b.end) < eps;
}

int meet(const segment &a, const segment &b, double eps, double *t_a, double *t_b) {
    double c = cross2d(b.direction, a.direction);
    // Rounding gives long segments on one line a cross product that isn't 0.
    const double rounding = 1e-10 * std::sqrt(a.length_squared) * std::sqrt(b.length_squared);
    if (!(std::abs(c) > std::max(eps, rounding))) return meet_in_parallel(a, b, eps, t_a, t_b);
    double between[2];
    vsub(b.start, a.start, between);
    *t_a = cross2d(b.direction, between) / c;
    *t_b = cross2d(a.direction, between) / c;
    return *t_a >= -eps && *t_a <= 1 + eps && *t_b >= -eps && *t_b <= 1 + eps;
}

} // namespace

int seg_x_seg_eps(const double *a_start, const double *a_end, const double *b_start, const double *b_end, double *t_a,
                  double *t_b, double eps) {
    double a = 0, b = 0;
    if (!meet({a_start, a_end}, {b_start, b_end}, eps, &a, &b)) return 0;
    if (t_a) *t_a = a;
    if (t_b) *t_b = b;
    return 1;
}

int seg_x_seg_par(const double *a_start, const double *a_end, const double *b_start, const double *b_end, double *t_a,
                  double *t_b) {
    return seg_x_seg_eps(a_start, a_end, b_start, b_end, t_a, t_b, 1e-9);
}

int seg_x_seg(const double *a_start, const double *a_end, const double *b_start, const double *b_end) {
    return seg_x_seg_par(a_start, a_end, b_start, b_end, nullptr, nullptr);
}
