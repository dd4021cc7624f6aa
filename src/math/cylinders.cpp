#include "math/cylinders.h"

#include "math/equations.h"
#include "math/rotations.h"
#include "math/scalars.h"
#include "math/transforms.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using std::numbers::pi;

// Tangents and intersections

void adjust_axis_pnt(const vector p, const vector axis, vector c) {
    vector from_p;
    move_point(c, -dot(vsub3(c, p, from_p), axis), axis, c);
}

void cyl_rotated_surface_pnt(const vector c, const vector axis, double radius, double angle, const vector u,
                             double sign, vector out) {
    vector p;
    move_point(c, sign * radius, u, p);
    rot_pnt(c, axis, angle, p, out);
}

int pnt_to_cyl_tan_pnt(const vector p, vector c, const vector axis, double radius, double tolerance, vector out[2]) {
    if (!(radius > tolerance)) return 0;
    adjust_axis_pnt(p, axis, c);
    vector to_c;
    const double distance = vector_length(vsub3(c, p, to_c));
    if (distance < radius - tolerance) return 0;
    if (std::abs(distance - radius) <= tolerance) {
        copy_vector(p, out[0]);
        return 1;
    }
    if (normalize_vector(to_c, to_c) != 0) return 0;
    const double angle = std::acos(radius / distance);
    cyl_rotated_surface_pnt(c, axis, radius, angle, to_c, -1, out[0]);
    cyl_rotated_surface_pnt(c, axis, radius, -angle, to_c, -1, out[1]);
    return 2;
}

int cyl_to_cyl_tan_pnts(const vector c1, const vector axis1, double radius1, vector c2, const vector axis2,
                        double radius2, vector out1[4], vector out2[4]) {
    if (isvecpar(axis1, axis2) == 0) return 0;
    adjust_axis_pnt(c1, axis2, c2);
    vector between;
    const double distance = vector_length(vsub3(c2, c1, between));
    if (normalize_vector(between, between) != 0 || radius1 == 0 || radius2 == 0) return 0;

    const double difference = std::abs(radius1 - radius2), sum = radius1 + radius2;
    if (!(distance >= difference)) return 0;
    int count = 0;
    // A tangent touches the cylinders at these angles from the line between the axes, and one at the opposite angles
    // mirrors it.
    const auto add_pair = [&](double angle1, double angle2) {
        for (double side : {1.0, -1.0}) {
            cyl_rotated_surface_pnt(c1, axis1, radius1, side * angle1, between, 1, out1[count]);
            cyl_rotated_surface_pnt(c2, axis1, radius2, side * angle2, between, -1, out2[count]);
            count++;
        }
    };
    if (distance > difference) {
        const double outer = std::acos(difference / distance), angle = radius2 > radius1 ? pi - outer : outer;
        add_pair(angle, angle - pi);
    }
    if (distance > sum) {
        const double inner = std::acos(sum / distance);
        add_pair(inner, inner);
    }
    if (distance == difference || distance == sum) {
        if (radius1 > radius2 || distance == sum)
            move_point(c1, radius1, between, out1[count]);
        else
            move_point(c2, -radius2, between, out1[count]);
        copy_vector(out1[count], out2[count]);
        count++;
    }
    return count;
}

int lin_x_cyl(const vector p, const vector d, const vector c, const vector axis, double radius, double tolerance,
              double t[2]) {
    vector unit, from_c, across_d, across_p;
    const double speed = vector_length(d);
    if (normalize_vector(axis, unit) != 0 || speed < math_zero_length) return 0;

    // Seen along the axis, the line has to meet a circle.
    project_onto_plane(d, unit, across_d);
    project_onto_plane(vsub3(p, c, from_c), unit, across_p);
    const double square = dot(across_d, across_d);
    if (square < math_zero_scale_squared * speed * speed) // along the axis
        return std::abs(vector_length(across_p) - radius) <= tolerance ? quadratic_every_root : 0;
    const double middle = -dot(across_p, across_d) / square;
    vector nearest;
    move_point(across_p, middle, across_d, nearest);
    const double distance_squared = dot(nearest, nearest), reach = radius + tolerance;
    if (!(distance_squared <= reach * reach)) return 0;
    const double half_chord = std::sqrt(std::max(0.0, radius * radius - distance_squared) / square);
    const bool touches = 2 * half_chord * speed < tolerance;
    t[0] = touches ? middle : middle + half_chord;
    t[1] = touches ? middle : middle - half_chord;
    return touches ? quadratic_double : quadratic_two_roots;
}

// Cylindrical coordinates. In the system of the cylinder, the first and second derivatives of a point are
//     (r1, r t1, z1)  and  (r12 - r t1 t2, r1 t2 + r2 t1 + r t12, z12)
// when they are measured along the radius, across it and along the axis, where t is theta. All conversions follow from
// these two lines.

namespace {

struct polar_point {
    double r, z, c, s;

    explicit polar_point(const vector cyl) : r(cyl[0]), z(cyl[2]), c(std::cos(cyl[1])), s(std::sin(cyl[1])) {}

    double along(const vector v) const { return c * v[0] + s * v[1]; }
    double across(const vector v) const { return c * v[1] - s * v[0]; }
    void compose(double along, double across, double height, vector out) const {
        put_3d_vector(c * along - s * across, s * along + c * across, height, out);
    }

    void position(vector out) const { compose(r, 0, z, out); }
    void derivative(const vector d, vector out) const { compose(d[0], r * d[1], d[2], out); }
    void derivative_12(const vector d1, const vector d2, const vector d12, vector out) const {
        compose(d12[0] - r * d1[1] * d2[1], d1[0] * d2[1] + d2[0] * d1[1] + r * d12[1], d12[2], out);
    }
};

} // namespace

void trf_cart_to_cyl_easy(const matrix into_system, const vector p, vector cyl) {
    vector local;
    trfxpnt(into_system, p, local);
    const double r = vector2d_length(local);
    put_3d_vector(r, r == 0 ? 0 : std::atan2(local[1], local[0]), local[2], cyl);
}

void trf_cyl_to_cart_coord(const matrix system, const vector cyl, vector out) {
    vector local;
    polar_point(cyl).position(local);
    trfxpnt(system, local, out);
}

int convert_cyl_to_cart(vector cyl, vector d_cyl, vector d2_cyl) {
    if (!cyl) return math_out_of_range;
    const polar_point point(cyl);
    if (d_cyl && d2_cyl) point.derivative_12(d_cyl, d_cyl, d2_cyl, d2_cyl);
    if (d_cyl) point.derivative(d_cyl, d_cyl);
    point.position(cyl);
    return math_success;
}

void trf_cyl_to_cart(const matrix system, const vector cyl, const vector d_cyl, const vector d2_cyl, vector p, vector d,
                     vector d2) {
    const bool with_first = d_cyl && d;
    trf_cyl_to_pnt_coord(cyl, d_cyl, d_cyl, d2_cyl, system, p, p && with_first ? d : nullptr, nullptr,
                         p && with_first && d2_cyl ? d2 : nullptr);
}

void trf_cyl_to_pnt_coord(const vector cyl, const vector d1_cyl, const vector d2_cyl, const vector d12_cyl,
                          const matrix system, vector p, vector d1, vector d2, vector d12) {
    const polar_point point(cyl);
    vector local, local1, local2, local12;
    if (p) point.position(local);
    if (d1) point.derivative(d1_cyl, local1);
    if (d2) point.derivative(d2_cyl, local2);
    if (d12) point.derivative_12(d1_cyl, d2_cyl, d12_cyl, local12);
    if (p) trfxpnt(system, local, p);
    if (d1) trfxpntcs(system, local1, d1);
    if (d2) trfxpntcs(system, local2, d2);
    if (d12) trfxpntcs(system, local12, d12);
}

namespace {

constexpr double on_axis = 1e-9;

// The point, and what the caller has in cyl where that serves.
void cylindrical_point(const vector p, const vector cyl, int near_ref, int cyl_given, vector out) {
    if (!p || cyl_given) return copy_vector(cyl_given || near_ref ? cyl : nullptr, out);
    const double r = vector2d_length(p), reference = near_ref && cyl ? cyl[1] : 0;
    double theta = reference;
    if (r > on_axis) {
        theta = std::atan2(p[1], p[0]);
        if (near_ref) adjust_angle(reference, &theta);
    }
    put_3d_vector(r, theta, p[2], out);
}

// What a caller may already know about a derivative: all of it (given), or its theta on the axis (keep).
struct known_derivative {
    const double *value;
    int keep, given;
};

// The theta of a derivative on the axis, as a limit along the other parameter.
double theta_limit(const polar_point &point, const vector d, const vector other, const vector d12) {
    if (!other || !d12 || std::abs(cross2d(other, d)) >= 1e-9) return 0;
    const double speed = point.along(other);
    return std::abs(speed) > 1e-9 ? point.across(d12) / speed : 0;
}

void cylindrical_derivative(const polar_point &point, const vector d, const vector other, const vector d12, int lhosp,
                            const known_derivative &known, vector out) {
    if (!d || known.given) return copy_vector(known.given || known.keep ? known.value : nullptr, out);
    double theta = 0;
    if (std::abs(point.r) > on_axis)
        theta = point.across(d) / point.r;
    else if (known.keep && known.value)
        theta = known.value[1];
    else if (lhosp)
        theta = theta_limit(point, d, other, d12);
    put_3d_vector(point.along(d), theta, d[2], out);
}

} // namespace

void trf_cart_to_cyl(const vector p, const vector d1, const vector d2, const vector d12, int lhosp1, int lhosp2,
                     vector cyl, int near_ref, int cyl_given, vector d1_cyl, int keep1, int given1, vector d2_cyl,
                     int keep2, int given2, vector d12_cyl, int keep12) {
    vector found, first, second;
    cylindrical_point(p, cyl, near_ref, cyl_given, found);
    const polar_point point(found);
    cylindrical_derivative(point, d1, d2, d12, lhosp1, {d1_cyl, keep1, given1}, first);
    cylindrical_derivative(point, d2, d1, d12, lhosp2, {d2_cyl, keep2, given2}, second);
    if (d12_cyl) {
        vector mixed;
        copy_vector(d12, mixed);
        double theta = keep12 ? d12_cyl[1] : 0;
        if (std::abs(point.r) > on_axis)
            theta = (point.across(mixed) - first[0] * second[1] - second[0] * first[1]) / point.r;
        put_3d_vector(point.along(mixed) + point.r * first[1] * second[1], theta, mixed[2], d12_cyl);
    }
    if (cyl) copy_vector(found, cyl);
    if (d1_cyl) copy_vector(first, d1_cyl);
    if (d2_cyl) copy_vector(second, d2_cyl);
}

void trf_pnt_to_cyl_coord(const vector p, const vector d1, const vector d2, const vector d12, const matrix into_system,
                          double angle, vector cyl, vector d1_cyl, vector d2_cyl, vector d12_cyl) {
    trf_pnt_to_cyl_coord_lhosp(p, d1, d2, d12, 0, 0, into_system, angle, cyl, d1_cyl, d2_cyl, d12_cyl);
}

void trf_pnt_to_cyl_coord_lhosp(const vector p, const vector d1, const vector d2, const vector d12, int lhosp1,
                                int lhosp2, const matrix into_system, double angle, vector cyl, vector d1_cyl,
                                vector d2_cyl, vector d12_cyl) {
    vector point, local, local1, local2, local12;
    trfxpnt(into_system, p, local);
    matrix_x_vector(into_system, d1, local1);
    matrix_x_vector(into_system, d2, local2);
    matrix_x_vector(into_system, d12, local12);
    put_3d_vector(vector2d_length(local), angle, local[2], point);
    trf_cart_to_cyl(local, local1, local2, local12, lhosp1, lhosp2, point, 0, 1, d1_cyl, 0, 0, d2_cyl, 0, 0, d12_cyl,
                    0);
    if (cyl) copy_vector(point, cyl);
}
