#include "geometry/relations/lines_and_circles.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/evaluation.h"
#include "geometry/records/entity_types.h"
#include "geometry/relations/point_on_entity.h"

#include <algorithm>
#include <utility>

namespace {

// A direction of unit length in the plane, with the z that belongs to it. False when there is none.
bool planar_direction(const vector from, const vector to, vector direction, double *length) {
    vsub3(to, from, direction);
    *length = vector2d_length(direction);
    if (!(*length >= math_zero_length) || !std::isfinite(*length)) return false;
    scvec(1 / *length, direction, direction);
    return true;
}

// Lines at a small angle count as parallel when they part by no more than the tolerance along the shorter one: that may
// cross the other one anywhere then.
bool are_parallel(double sine, double shorter_length, double tolerance) {
    constexpr double small_sine = 0.01;
    return std::fabs(sine) <= small_sine && std::fabs(sine) * shorter_length <= tolerance;
}

// The foot of the perpendicular from a point to a line, and their distance.
double foot_on_line(const vector point, const vector direction, const vector from, vector foot) {
    double way[2];
    vsub(from, point, way);
    move_point(point, dot2d(way, direction), direction, foot);
    return dist2d(foot, from);
}

// The point at a fraction of the way from one point to another.
void point_between(const vector a, const vector b, double fraction, vector out) {
    lincom(1 - fraction, a, fraction, b, out);
}

// Whether two circles are too far apart, or one lies inside the other, or they are the same.
bool circles_miss(double distance, double radius1, double radius2, double tolerance) {
    const double difference = std::fabs(radius1 - radius2);
    const bool may_meet = difference - distance <= tolerance && distance <= radius1 + radius2 + tolerance;
    return !may_meet || tolerance > difference + distance || distance < math_zero_length;
}

// The two points in which circles cross, the one to the right of the way between their centres first. The larger circle
// has to be the first one, for accuracy.
void cross_circles(const vector center1, double radius1, const vector center2, double radius2, vector out[2]) {
    const double distance = dist2d(center1, center2);
    const double sagitta = (radius1 + radius2 - distance) * (radius2 - radius1 + distance) / (2 * distance);
    const double half_chord = std::sqrt(std::max(sagitta, 0.)) * std::sqrt(std::max(2 * radius1 - sagitta, 0.));
    const vector across = {-(center1[1] - center2[1]) / distance, (center1[0] - center2[0]) / distance, 0};
    vector middle;
    point_between(center1, center2, (radius1 - sagitta) / distance, middle);
    move_point(middle, half_chord, across, out[0]);
    move_point(middle, -half_chord, across, out[1]);
}

// Adds an intersection that is at one point for the first entity, and at one for the second.
void store_at(const entity *first, const entity *second, const vector on_first, const vector on_second,
              const vector point, double tolerance, vector **points, param_pair **pairs, int flags) {
    constexpr double any_distance = 999999999.9999999;
    param_pair params;
    if (!point_on_entity(first, on_first, any_distance, &params[0], nullptr)) return;
    if (!point_on_entity(second, on_second, any_distance, &params[1], nullptr)) return;
    adjust_sect_ent_param(first, &params[0]);
    adjust_sect_ent_param(second, &params[1]);
    store_ent_intersection(first, second, points, pairs, point, params, flags, tolerance);
}

} // namespace

int line_x_line_geom(const vector a_start, const vector a_end, const vector b_start, const vector b_end,
                     double tolerance, vector point, param_pair params) {
    vector along_a, along_b;
    double length_a, length_b, way[2];
    if (!planar_direction(a_start, a_end, along_a, &length_a)) return ent_impossible;
    if (!planar_direction(b_start, b_end, along_b, &length_b)) return ent_impossible;
    vsub(b_start, a_start, way);
    const double sine = cross2d(along_a, along_b), shorter = std::min(length_a, length_b);
    const double rounding = 1e-15 * (vector2d_length(a_start) + length_a + vector2d_length(b_start) + length_b);
    if (are_parallel(sine, shorter, std::max(tolerance, rounding))) return ent_impossible;
    const double s = cross2d(way, along_b) / sine, u = cross2d(way, along_a) / sine;
    if (!std::isfinite(s) || !std::isfinite(u)) return ent_impossible;

    move_point(a_start, s, along_a, point);
    if (params) {
        params[0] = s / length_a;
        params[1] = u / length_b;
    }
    const bool is_on_a = s + tolerance > 0 && s - tolerance < length_a;
    const bool is_on_b = u + tolerance > 0 && u - tolerance < length_b;
    return is_on_a && is_on_b ? ent_ok : ent_not_found;
}

int line_x_circ_geom(const vector point, const vector direction, const vector center, double radius, double tolerance,
                     vector out[2]) {
    vector foot;
    const double distance = foot_on_line(point, direction, center, foot);
    const bool is_near_touch = distance > math_zero_length && std::fabs(distance - radius) < tolerance;
    if (!is_near_touch) return line_x_circ_geom_low(point, direction, center, radius, tolerance, out);
    copy_vector(foot, out[0]);
    point_between(center, foot, radius / distance, out[1]);
    return 1;
}

int line_x_circ_geom_low(const vector point, const vector direction, const vector center, double radius,
                         double tolerance, vector out[2]) {
    vector foot;
    const double distance = foot_on_line(point, direction, center, foot);
    if (!(radius >= math_zero_length && distance <= radius + tolerance)) return 0;
    if (distance - radius > -math_zero_length) {
        copy_vector(foot, out[0]);
        point_between(center, foot, radius / distance, out[1]);
        return 1;
    }
    const double half_chord = std::sqrt(radius - distance) * std::sqrt(radius + distance);
    move_point(foot, half_chord, direction, out[0]);
    move_point(foot, -half_chord, direction, out[1]);
    return 2;
}

int circ_x_circ_geom(const vector center1, double radius1, const vector center2, double radius2, double tolerance,
                     vector out[2]) {
    const double distance = dist2d(center1, center2);
    if (circles_miss(distance, radius1, radius2, tolerance)) return 0;
    const bool touches_outside = std::fabs(distance - radius1 - radius2) < tolerance;
    const bool touches_inside = std::fabs(distance - std::fabs(radius1 - radius2)) < tolerance;
    if (!touches_outside && !touches_inside)
        return circ_x_circ_geom_low(center1, radius1, center2, radius2, tolerance, out);
    const bool is_towards_second = touches_outside || radius2 < radius1;
    point_between(center1, center2, (is_towards_second ? radius1 : -radius1) / distance, out[0]);
    copy_vector(out[0], out[1]);
    return 1;
}

int circ_x_circ_geom_low(const vector center1, double radius1, const vector center2, double radius2, double tolerance,
                         vector out[2]) {
    const double distance = dist2d(center1, center2);
    if (!(radius1 >= math_zero_length && radius2 >= math_zero_length)) return 0;
    if (circles_miss(distance, radius1, radius2, tolerance)) return 0;
    const auto is_touch = [=](double gap) { return gap >= -math_zero_length && gap < tolerance; };
    const bool touches_outside = is_touch(distance - radius1 - radius2);
    if (touches_outside || is_touch(std::fabs(radius1 - radius2) - distance)) {
        const double sense1 = touches_outside || radius1 >= radius2 ? 1 : -1;
        const double sense2 = touches_outside || radius1 < radius2 ? 1 : -1;
        point_between(center1, center2, sense1 * radius1 / distance, out[0]);
        point_between(center2, center1, sense2 * radius2 / distance, out[1]);
        return 1;
    }
    if (radius1 > radius2) {
        cross_circles(center1, radius1, center2, radius2, out);
    } else {
        cross_circles(center2, radius2, center1, radius1, out);
        std::swap(out[0], out[1]);
    }
    return 2;
}

int intersect(const line_ent *a, const line_ent *b, double tolerance, vector point, double parallel_cosine) {
    double first[2], second[2], way[2];
    vsub(a->end2, a->end1, first);
    vsub(b->end2, b->end1, second);
    vsub(b->end1, a->end1, way);
    const double lengths[2] = {vector2d_length(first), vector2d_length(second)}, turn = cross2d(first, second);
    const bool both_vertical = std::fabs(first[0]) < tolerance && std::fabs(second[0]) < tolerance;
    const bool same_slope = std::fabs(turn) < tolerance * std::fabs(first[0] * second[0]);
    if (!(lengths[0] >= tolerance && lengths[1] >= tolerance) || both_vertical || same_slope || turn == 0)
        return math_parallel;
    const double along = cross2d(way, second) / turn;
    put_3d_vector(a->end1[0] + along * first[0], a->end1[1] + along * first[1], 0, point);
    const double cosine = std::fabs(dot2d(first, second)) / (lengths[0] * lengths[1]);
    return cosine > parallel_cosine ? static_cast<int>(math_parallel) : 0;
}

int fast_intersect_reject(const vector start, const vector end, const outline box, double tolerance) {
    const double margin = 3 * tolerance;
    for (int i = 0; i < 2; ++i) {
        if (start[i] < box[i] - margin && end[i] < box[i] - margin) return 1;
        if (start[i] > box[i + 3] + margin && end[i] > box[i + 3] + margin) return 1;
    }
    return 0;
}

int is_planar_circle(const entity *e) {
    return entity_arc(e) || entity_circle(e);
}

void line_x_line_ent(const entity *first, const entity *second, double tolerance, vector **points, param_pair **pairs,
                     int flags) {
    vector ends[4], point;
    for (int i = 0; i < 4; ++i)
        eval_section_entity(i < 2 ? first : second, i % 2, ends[i], nullptr, nullptr);
    param_pair params;
    if (line_x_line_geom(ends[0], ends[1], ends[2], ends[3], tolerance, point, params) != ent_impossible)
        store_ent_intersection(first, second, points, pairs, point, params, flags, tolerance);
}

void line_x_circ_ent(const entity *first, const entity *second, double tolerance, vector **points, param_pair **pairs,
                     int flags) {
    const bool line_is_first = entity_line(first);
    const entity *line = line_is_first ? first : second;
    vector start, end, direction, solutions[2];
    double length;
    eval_section_entity(line, 0, start, nullptr, nullptr);
    eval_section_entity(line, 1, end, nullptr, nullptr);
    if (!planar_direction(start, end, direction, &length)) return;
    arc_frame arc;
    get_arc_frame(line_is_first ? second : first, &arc);

    const bool is_exact = flags & IX_EXACT;
    const auto solver = is_exact ? line_x_circ_geom_low : line_x_circ_geom;
    const int count = solver(start, direction, arc.center, arc.radius, tolerance, solutions);
    for (int i = 0; i < count; ++i) {
        const double *on_circle = solutions[count == 1 && is_exact ? 1 : i];
        store_at(first, second, line_is_first ? solutions[i] : on_circle, line_is_first ? on_circle : solutions[i],
                 solutions[i], tolerance, points, pairs, flags);
    }
}

void circ_x_circ_ent(const entity *first, const entity *second, double tolerance, vector **points, param_pair **pairs,
                     int flags) {
    arc_frame a, b;
    get_arc_frame(first, &a);
    get_arc_frame(second, &b);
    vector solutions[2];
    const auto solver = flags & IX_EXACT ? circ_x_circ_geom_low : circ_x_circ_geom;
    const int count = solver(a.center, a.radius, b.center, b.radius, tolerance, solutions);
    for (int i = 0; i < count; ++i)
        store_at(first, second, solutions[i], solutions[count == 1 ? 1 : i], solutions[i], tolerance, points, pairs,
                 flags);
}
