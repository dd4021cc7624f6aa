#include "math/rotations.h"

#include "base/diagnostics.h"
#include "math/decompositions.h"
#include "math/scalars.h"
#include "math/transforms.h"
#include "math/vectors.h"

#include <cmath>
#include <cstdio>

// Rotations

int rotvect(const vector axis, double sine, double cosine, orient out) {
    vector unit;
    normalize_vector(axis, unit);
    const auto [x, y, z] = unit;
    const double s = sine, c = cosine, l = 1 - c;
    const orient rotation = {x * x * l + c,     x * y * l - z * s, x * z * l + y * s, //
                             y * x * l + z * s, y * y * l + c,     y * z * l - x * s, //
                             z * x * l - y * s, z * y * l + x * s, z * z * l + c};
    copy_orient(rotation, out);
    return 0;
}

void rotate_vector(double angle, const vector axis, const vector v, vector out) {
    orient rotation;
    rotvect(axis, std::sin(angle), std::cos(angle), rotation);
    matrix_x_vector(rotation, v, out);
}

int rot_pnt(const vector c, const vector axis, double angle, const vector p, vector out) {
    vector from_c;
    vsub3(p, c, from_c);
    rotate_vector(angle, axis, from_c, from_c);
    vadd(c, from_c, out);
    return 0;
}

int rotate_lsys(const matrix system, const vector c, const vector axis, double angle, matrix out) {
    orient rotation;
    vector axes[3], origin;
    rotvect(axis, std::sin(angle), std::cos(angle), rotation);
    get_vectors(system, axes[0], axes[1], axes[2], origin);
    for (vector &v : axes)
        matrix_x_vector(rotation, v, v);
    rot_pnt(c, axis, angle, origin, origin);
    put_vectors(out, axes[0], axes[1], axes[2], origin);
    return 0;
}

int rotline(const vector p, const vector axis, double sine, double cosine, matrix out) {
    orient rotation;
    vector centre, turned;
    copy_vector(p, centre);
    rotvect(axis, sine, cosine, rotation);
    matrix_x_vector(rotation, centre, turned);
    copy_orient(rotation, out);
    vsub3(centre, turned, out + 9);
    return 1;
}

void rayrotmat(const double *ray, double angle, matrix out) {
    rotline(ray, ray + 3, std::sin(angle), std::cos(angle), out);
}

void rot2d_transf(double angle, matrix out) {
    vector x, y;
    get_rotated_2d_sys(angle, x, y, nullptr);
    copy_matrix(nullptr, out);
    put_vectors(out, x, y, nullptr, nullptr);
}

void get_rotated_2d_sys(double angle, vector x, vector y, vector z) {
    // Drawings ask for the same angle again and again.
    static struct { double angle = 0, sine = 0, cosine = 1; } last;
    if (angle != last.angle) last = {angle, std::sin(angle), std::cos(angle)};
    put_3d_vector(last.cosine, last.sine, 0, x);
    put_3d_vector(-last.sine, last.cosine, 0, y);
    put_3d_vector(0, 0, 1, z);
}

int vect_to_vect_matrix(const vector a, const vector b, const vector axis, orient out) {
    vector normal, turned;
    orient rotation;
    cross(a, b, normal);
    const double sine = vector_length(normal), cosine = dot(a, b);
    rotvect(axis, sine, cosine, rotation);
    matrix_x_vector(rotation, a, turned);
    if (equal_vectors(turned, b) != 0) rotvect(axis, -sine, cosine, rotation);
    copy_orient(rotation, out);
    return 0;
}

namespace {

// The direction that the matrix takes to 0, when there is only one: upwards, not downwards. All rows stand across it;
// the two that are farthest from parallel give it most exactly.
int find_lost_direction(const orient m, vector unit) {
    vector longest = {}, normal, left;
    for (int i = 0; i < 3; i++) {
        cross(m + 3 * i, m + 3 * ((i + 1) % 3), normal);
        if (dot(normal, normal) > dot(longest, longest)) copy_vector(normal, longest);
    }
    const double length = vector_length(longest);
    if (!(length > math_zero_scale_squared)) return math_singular;
    int last = 2;
    while (last > 0 && std::abs(longest[last]) < math_zero_length * length)
        last--;
    scvec((longest[last] < 0 ? -1 : 1) / length, longest, unit);
    matrix_x_vector(m, unit, left);
    return is_null_vector(left, math_zero_length) ? math_success : math_singular;
}

} // namespace

int decompose_rotation(const orient rotation, vector axis, double *angle) {
    orient rest;
    copy_orient(rotation, rest);
    if (vol(rest, rest + 3, rest + 6) < 0) return math_reflection;

    // The axis is what the rotation only scales.
    vector unit, across, turned;
    scale_orient(rest, 1 / get_transform_scale(rotation), rest);
    for (int i = 0; i < 9; i += 4)
        rest[i] -= 1;
    if (int status = find_lost_direction(rest, unit)) return status;

    if (angle) {
        normal_vector(unit, across);
        normalize_vector(across, across);
        matrix_x_vector(rotation, across, turned);
        *angle = ang2vect(unit, across, turned);
    }
    if (axis) copy_vector(unit, axis);
    return math_success;
}

// Angles between coordinate systems

double signed_angle_about_axis(const vector axis, const vector u, const vector v) {
    vector normal;
    cross(u, v, normal);
    const double angle = std::atan2(vector_length(normal), dot(u, v));
    return dot(axis, normal) < 0 ? -angle : angle;
}

// The first rotation, about axis i, brings axis j onto the line of nodes, which lies across both the first and the last
// axis. The second one, about that line, brings axis k into place, and the third one, about axis k, the others.
void csys_to_csys_angle(const matrix m1, const matrix m2, const int order[3], double angles[3]) {
    const int i = order[0], j = order[1], k = order[2];
    const bool left_handed = (i + 1) % 3 != j;
    const auto third_axis = [left_handed](const vector a, const vector b, vector out) {
        if (left_handed)
            cross(b, a, out);
        else
            cross(a, b, out);
        normalize_vector(out, out);
    };
    vector from[3], to[3], nodes, halfway;
    get_vectors(m1, from[0], from[1], from[2], nullptr);
    get_vectors(m2, to[0], to[1], to[2], nullptr);

    // When the first and the last axis are one line, their rotations do the same: the last one does it all.
    if (isvecpar(from[i], to[k]) != 0)
        copy_vector(from[j], nodes);
    else
        third_axis(to[k], from[i], nodes);
    third_axis(from[i], nodes, halfway);
    angles[0] = signed_angle_about_axis(from[i], from[k], halfway);
    angles[1] = signed_angle_about_axis(nodes, halfway, to[k]);
    third_axis(nodes, to[k], halfway);
    angles[2] = signed_angle_about_axis(to[k], halfway, to[i]);
}

// Projections

void project_onto_plane(const vector v, const vector n, vector out) {
    move_point(v, -dot(v, n), n, out);
}

void project_onto_vector(const vector v, const vector d, vector out) {
    const double square = dot(d, d);
    scvec(square > 0 ? dot(v, d) / square : 0, d, out);
}

int rotate_onto_plane(const vector v, const vector n, vector out) {
    const double length = vector_length(v);
    if (length < math_zero_length) {
        put_3d_vector(0, 0, 0, out);
        return math_success;
    }
    vector within;
    project_onto_plane(v, n, within);
    if (int status = normalize_vector(within, within)) {
        if (get_run_mode()) std::printf("rotate_onto_plane: failed\n");
        return status;
    }
    scvec(length, within, out);
    return math_success;
}

void rotate_onto_dir(const vector v, const vector d, vector out) {
    const double length = vector_length(d), scale = length > 0 ? vector_length(v) / length : 0;
    scvec(dot(v, d) > 0 ? scale : -scale, d, out);
}

// Drawings

void move_vert(double k, const vector d, double s, const vector p, vector out) {
    const vector up = {0, 1, 0};
    move_point(p, s, k != 0 ? d : up, out);
}

void move_horiz(double k, const vector d, double s, const vector p, vector out) {
    const vector right = {1, 0, 0};
    move_point(p, s, k != 0 ? d : right, out);
}

void dot_point_to_point(const vector q, double k, const vector x_axis, const vector y_axis, vector out) {
    if (k == 0)
        copy_vector(q, out);
    else
        lincom(q[0], x_axis, q[1], y_axis, out);
}

void point_to_dot_point(const vector p, double k, const vector x_axis, const vector y_axis, vector out) {
    if (k == 0) return copy_vector(p, out);
    const double coordinates[2] = {dot2d(x_axis, p), dot2d(y_axis, p)};
    copy_vector2(coordinates, out);
}

// Curvature

int calc_curvature(const vector d1, const vector d2, const vector normal, double *curvature) {
    constexpr double least_speed_squared = 1e-9;
    const double speed_squared = dot(d1, d1);
    if (!(speed_squared >= least_speed_squared)) return math_no_solution;
    vector bend, turn;
    copy_vector(d2, bend);
    if (normal) project_onto_plane(d2, normal, bend);
    cross(d1, bend, turn);
    double result = vector_length(turn) / (speed_squared * std::sqrt(speed_squared));
    if (normal && dot(normal, turn) < 0) result = -result;
    return store_if_finite(1, &result, curvature, math_no_solution);
}

int calc_curvature_vect(const vector d1, const vector d2, vector out) {
    constexpr double least_speed = 1e-4;
    const double speed_squared = dot(d1, d1);
    vector turn;
    cross(d1, d2, turn);
    cross(turn, d1, turn);
    scvec(1 / speed_squared / speed_squared, turn, turn);
    const bool has_curvature = std::sqrt(speed_squared) >= least_speed && is_finite_n(3, turn);
    copy_vector(has_curvature ? turn : nullptr, out);
    return has_curvature ? math_success : math_out_of_range;
}
