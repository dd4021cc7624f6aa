/*
 * Builds small curve records with known geometry for tests to share. The make functions each fill
 * one record and return its owner, and unflipped_samples gathers their results under names, noting
 * which stay at z 0 and where derivatives may jump. sample_entities runs that collection twice and
 * turns the second lot round through the flip field. Arcs and conics also store end points that
 * follow from their other fields, so these are worked out last. eval hands tests the place and
 * derivatives at a t, where 0 to 1 spans the curve.
 */
#include "geometry/sample_entities.h"

#include "base/growable_array.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_types.h"
#include "math/rotations.h"
#include "math/transforms.h"

#include <numbers>

namespace {

constexpr double pi = std::numbers::pi;

// An empty list makes no call, so the array pointer keeps the value it had. This is how
// make_b_spline leaves the weights untouched when none are given.
template <class T, class Values> void fill(T **array, const Values &values) {
    for (const auto &value : values)
        *xar_alloc_or_extend(array, 1, 4) = value;
}

// Vectors are arrays and cannot be assigned, so this overload writes each point into its new slot
// through store. Being no template, it is preferred for arrays of vectors.
void fill(vector **array, std::initializer_list<point_values> values) {
    for (const point_values &value : values)
        value.store(*xar_alloc_or_extend(array, 1, 4));
}

// Extends the three arrays together, so that one index means the same knot in points, tangents and
// params. Both callers pass t in rising order.
void append_knot(spline *curve, double t, point_values point, point_values tangent) {
    point.store(*xar_extend(&curve->points, 1));
    tangent.store(*xar_extend(&curve->tangents, 1));
    *xar_extend(&curve->params, 1) = t;
}

// The axes of a plane that is turned about z and then tilted about x.
struct tilted_system {
    matrix values;
    tilted_system(double turn, double tilt, point_values origin) {
        // x and y are unit vectors at right angles, and their cross product is (0, -sin(tilt),
        // cos(tilt)). With tilt 0 that is (0, 0, 1), so an origin at z 0 keeps the whole plane at
        // z 0.
        const vector x = {std::cos(turn), std::sin(turn) * std::cos(tilt), std::sin(turn) * std::sin(tilt)};
        const vector y = {-std::sin(turn), std::cos(turn) * std::cos(tilt), std::cos(turn) * std::sin(tilt)};
        vector z, at;
        cross(x, y, z);
        origin.store(at);
        put_vectors(values, x, y, z, at);
    }
};

owned<trf_arc> make_trf_arc(double radius, double start, double end, const matrix system) {
    owned<trf_arc> made(make_entity<trf_arc>(ent_trf_arc));
    made->radius = radius;
    made->start_angle = start;
    made->end_angle = end;
    get_vectors(system, made->axes[0], made->axes[1], made->axes[2], made->center);
    return made;
}

owned<arrow> make_arrow(point_values tail, point_values head) {
    owned<arrow> made(make_entity<arrow>(ent_arrow));
    tail.store(made->tail);
    head.store(made->head);
    return made;
}

std::vector<sample_entity> unflipped_samples() {
    const tilted_system flat(0, 0, {1, -2}), turned(0.5, 0, {1, -2}), tilted(0.5, 1, {1, -2, 3});
    std::vector<sample_entity> all;
    // Takes the curve over. The defaults suit a flat curve without joints, so a sample that leaves
    // z 0 or has corners must say so, as tests choose their checks by these two values.
    const auto add = [&](const char *name, owned<> curve, bool is_planar = true, double joint_step = 0) {
        all.push_back({name, std::move(curve), is_planar, joint_step});
    };
    add("line", make_line({1, 2}, {5, -1}));
    add("line in space", make_line({1, 2, 3}, {5, -1, -4}), false);
    add("arc", make_arc({1, 2}, 3, 0.5, 2));
    // Angles run on past 2 pi, about 6.28, instead of starting again at 0: from 5 to 8 is a sweep
    // of 3.
    add("arc across the angle 0", make_arc({1, 2}, 3, 5, 8));
    add("arc of nearly a whole turn", make_arc({1, 2}, 3, 1, 7));
    add("arc of a whole turn", make_arc({1, 2}, 3, 1, 1 + 2 * pi));
    add("circle", make_circle({1, 2}, 3));
    add("arc z", make_arc_z({1, 2}, 3, {0.6, 0.8}, {0, 0, 1}, 2));
    add("arc z seen from below", make_arc_z({1, 2}, 3, {0.6, 0.8}, {0, 0, -1}, 4));
    add("tilted arc z", make_arc_z({1, 2, 1}, 3, {0.6, 0, 0.8}, {0, 1, 0}, 5), false);
    add("transformed arc", make_trf_arc(2, 1, 4, tilted.values), false);
    add("ellipse", make_conic(ent_ellipse, 5, 2, 1, 3, flat.values));
    add("turned ellipse across the angle 0", make_conic(ent_ellipse, 2, 5, 5, 8, turned.values));
    add("whole ellipse", make_conic(ent_ellipse, 5, 2, 0, 2 * pi, turned.values));
    add("tilted ellipse", make_conic(ent_ellipse, 5, 2, -1, 3, tilted.values), false);
    add("parabola", make_conic(ent_parabola, 0.5, 0, -2, 3, turned.values));
    add("tilted parabola", make_conic(ent_parabola, 0.5, 0, 1, 3, tilted.values), false);
    add("hyperbola", make_conic(ent_hyperbola, 2, 1, -0.5, 1, turned.values));
    add("tilted hyperbola", make_conic(ent_hyperbola, 2, 1, 0.2, 1, tilted.values), false);
    add("spline", make_wave(7, 1));
    add("periodic spline", make_periodic_spline(8));
    add("b spline", make_b_spline(3, {0, 0, 0, 0, 1, 2, 2.5, 4, 4, 4, 4},
                                  {{0, 0}, {1, 3}, {3, 4}, {5, 0}, {6, -3}, {9, 1}, {10, 2}}));
    add("b spline in space", make_b_spline(2, {1, 1, 1, 2, 3, 3, 3}, {{0, 0, 1}, {1, 3, 2}, {3, 4, -1}, {5, 0, 3}}),
        false);
    // Control points are given already multiplied by their weights. {2, 6} with weight 2 stands
    // for (1, 3) and {1.5, 2} with weight 0.5 for (3, 4), the same places as in the cubic without
    // weights above.
    add("rational b spline",
        make_b_spline(3, {0, 0, 0, 0, 2, 3, 3, 3, 3}, {{0, 0}, {2, 6}, {1.5, 2}, {5, 0}, {6, -3}}, {1, 2, 0.5, 1, 1}));
    add("conic arc as b spline", make_b_spline(2, {0, 0, 0, 0.3, 0.3, 0.3}, {{0, 0}, {0.7, 2.1}, {4, 1}}, {1, 0.7, 1}));
    // A periodic curve lists one period of knots without repeated ends: 6 knots for 5 points. With
    // free ends the count is points + degree + 1, as in 7 + 3 + 1 = 11 for the first b spline.
    add("periodic b spline",
        make_b_spline(3, {0, 1, 2, 3.5, 5, 6}, {{4, 0}, {1, 4}, {-3, 2}, {-3, -3}, {2, -4}}, {}, spline_periodic));
    add("periodic rational b spline",
        make_b_spline(3, {0, 1, 2, 3.5, 5, 6}, {{4, 0}, {2, 8}, {-3, 2}, {-1.5, -1.5}, {2, -4}}, {1, 2, 1, 0.5, 1},
                      spline_periodic));
    // Four points make three segments with equal shares of t, so the corners are at 1/3 and 2/3.
    add("polyline", make_polyline({{0, 0}, {3, 1}, {4, 5}, {-2, 6}}), true, 1 / 3.);
    add("arrow", make_arrow({1, 2}, {4, 3}));
    // The members must join in the direction they are passed. The line ends at (4, 0) where the
    // arc starts, the arc ends at (4, 4), and the last line is passed backwards from there to (0,
    // 4).
    add("composite curve",
        make_compcrv({{make_line({0, 0}, {4, 0}).release()},
                      {make_arc({4, 2}, 2, -pi / 2, pi / 2).release()},
                      {make_line({0, 4}, {4, 4}).release(), -1}}),
        true, 1 / 3.);
    // The arc runs from (2, 0) to (-2, 0), and the reversed line leads back to (2, 0), which
    // closes the loop.
    add("closed composite curve",
        make_compcrv({{make_arc({0, 0}, 2, 0, pi).release()}, {make_line({2, 0}, {-2, 0}).release(), -1}}, 1), true,
        0.5);
    return all;
}

} // namespace

std::vector<sample_entity> sample_entities() {
    // Owners can be moved but not copied, so the flipped set is built anew instead of being copied
    // from the first.
    std::vector<sample_entity> all = unflipped_samples(), flipped = unflipped_samples();
    for (sample_entity &sample : flipped) {
        sample.name = "flipped " + sample.name;
        // Only the flip changes; stored end points stay those of the unflipped curve. joint_step
        // still holds, because evenly spaced joints fall on the same t when the curve is reversed.
        sample.curve->flip = -1;
        all.push_back(std::move(sample));
    }
    return all;
}

owned<line_ent> make_line(point_values end1, point_values end2) {
    owned<line_ent> made(make_entity<line_ent>(ent_line));
    end1.store(made->end1);
    end2.store(made->end2);
    return made;
}

owned<qel_arc> make_arc(point_values center, double radius, double start, double end) {
    owned<qel_arc> made(make_entity<qel_arc>(ent_arc));
    center.store(made->center);
    made->radius = radius;
    made->start_angle = start;
    made->end_angle = end;
    // The ends get z 0, so the center is expected at z 0 too. For center (1, 2), radius 3 and
    // start 0.5, end1 is about (3.63, 3.44).
    point_values{center.x + radius * std::cos(start), center.y + radius * std::sin(start)}.store(made->end1);
    point_values{center.x + radius * std::cos(end), center.y + radius * std::sin(end)}.store(made->end2);
    return made;
}

owned<circle> make_circle(point_values center, double radius) {
    owned<circle> made(make_entity<circle>(ent_circle));
    center.store(made->center);
    made->radius = radius;
    return made;
}

owned<arc_z> make_arc_z(point_values center, double radius, point_values start_direction, point_values axis,
                        double sweep) {
    owned<arc_z> made(make_entity<arc_z>(ent_arc_z));
    center.store(made->center);
    axis.store(made->z_axis);
    made->radius = radius;
    made->end_angle = sweep;
    vector direction;
    start_direction.store(direction);
    // Callers pass a start direction of unit length at right angles to the axis, so that end1 lies
    // on the circle.
    move_point(made->center, radius, direction, made->end1);
    // The far end is evaluated from the record itself, so center, axis, radius, sweep and end1
    // have to be in place before this call.
    eval_section_entity(made.get(), 1, made->end2, nullptr, nullptr);
    return made;
}

owned<conic> make_conic(enttype type, double a, double b, double start, double end, const matrix system) {
    owned<conic> made(make_entity<conic>(type));
    made->a = a;
    made->b = b;
    made->start = start;
    made->end = end;
    copy_matrix(system, made->system);
    // Both ends come from evaluating the record at t 0 and 1, which needs the sizes, the range and
    // the system filled in first.
    eval_section_entity(made.get(), 0, made->end1, nullptr, nullptr);
    eval_section_entity(made.get(), 1, made->end2, nullptr, nullptr);
    return made;
}

owned<spline> make_wave(int points, double height) {
    owned<spline> made(alloc_spline());
    // The tangents are the exact derivatives of the sine by x, and x is also the parameter, so 7
    // points give params 0 to 6.
    for (int i = 0; i < points; ++i)
        append_knot(made.get(), i, {double(i), height * std::sin(i)}, {1, height * std::cos(i)});
    return made;
}

owned<spline> make_periodic_spline(int points) {
    owned<spline> made(alloc_spline());
    made->kind = spline_periodic;
    // The loop includes i == points, so the first knot is repeated at angle 2 pi to close the
    // ellipse: 8 points give 9 knots, pi / 4 apart.
    for (int i = 0; i <= points; ++i) {
        const double angle = 2 * pi * i / points, c = std::cos(angle), s = std::sin(angle);
        append_knot(made.get(), angle, {4 * c, 3 * s}, {-4 * s, 3 * c});
    }
    return made;
}

owned<b_spline> make_b_spline(int degree, std::initializer_list<double> knots,
                              std::initializer_list<point_values> points, std::initializer_list<double> weights,
                              int kind) {
    owned<b_spline> made(alloc_b_spline());
    made->degree = degree;
    made->kind = kind;
    fill(&made->knots, knots);
    fill(&made->ctrl_pts, points);
    fill(&made->weights, weights);
    return made;
}

owned<polyline_ent> make_polyline(std::initializer_list<point_values> points) {
    owned<polyline_ent> made(make_entity<polyline_ent>(ent_polyline));
    fill(&made->points, points);
    return made;
}

owned<compcrv> make_compcrv(std::initializer_list<sample_member> members, int closed) {
    owned<compcrv> made(make_entity<compcrv>(ent_compcrv));
    made->closed = closed;
    // The composite curve owns its members from here on, which is why callers pass released
    // pointers.
    for (const sample_member &member : members)
        *xar_extend(&made->members, 1) = {member.curve, member.direction, 1};
    return made;
}

evaluated eval(const entity *e, double t) {
    evaluated found;
    eval_section_entity(e, t, found.point, found.first, found.second);
    return found;
}
