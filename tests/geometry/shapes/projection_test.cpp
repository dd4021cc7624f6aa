/*
 * Projects entities into planes at various tilts and checks the type, position and direction of
 * what is seen. tilted_plane works out the expected point by itself, by transforming it and
 * dropping z, while `projected` runs the real projection on a copy and so leaves the sample
 * unchanged. Most comparisons ask whether expected points lie on the result, because a projection
 * may have another type and other parameters than its source. Further tests cover entities that
 * shrink to a point, whole lists and the plain transformation of simple types.
 */
#include "base/growable_array.h"
#include "geometry/curves/transforms.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_lists.h"
#include "geometry/records/entity_types.h"
#include "geometry/relations/point_on_entity.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/projection.h"
#include "math/samples.h"

#include <numbers>

using namespace testing;

namespace {

constexpr double pi = std::numbers::pi;

// The way into a plane that is tilted about the x axis and then turned by a bit.
struct tilted_plane {
    matrix transform;

    explicit tilted_plane(double tilt, double turn = 0) {
        const double c = std::cos(tilt), s = std::sin(tilt), ct = std::cos(turn), st = std::sin(turn);
        // The three axes are unit vectors at right angles, so the transform itself keeps all
        // lengths. What looks shorter does so because z is dropped afterwards.
        const vector x = {ct, st * c, st * s}, y = {-st, ct * c, ct * s}, z = {0, -s, c}, origin = {1, 2, 3};
        put_vectors(transform, x, y, z, origin);
    }
    void project(const vector point, vector out) const {
        trfxpnt(transform, point, out);
        out[2] = 0;
    }
};

owned<> projected(const entity *e, const tilted_plane &plane, int flags) {
    entity *copy = curve_copy(e);
    // The call may put another entity in the place of `copy`, so the pointer gets an owner only
    // after it. After a failure the copy is still there and has to be released.
    if (project_entity_to_plane(plane.transform, &copy, flags, 0, 0)) {
        release_sec_entity(copy);
        return nullptr;
    }
    return owned<>(copy);
}

bool can_be_projected(const entity *e) {
    const int type = base_type(e);
    return type != ent_trf_arc && type != ent_arrow && type != ent_compcrv;
}

} // namespace

// All points of a curve appear on its projection, and the ends of it are ends of what is seen.
TEST(Projection, HoldsTheProjectedPoints) {
    // The tilts cover a view from the front, at an angle, from behind, and edge-on for curves in
    // the xy plane, where the projection falls onto a line.
    const tilted_plane planes[] = {tilted_plane(0, 0.3), tilted_plane(1),           tilted_plane(2.4, 0.7),
                                   tilted_plane(pi / 2), tilted_plane(pi / 2, 0.4), tilted_plane(pi)};
    for (const sample_entity &sample : sample_entities())
        for (const int flags : {0, +PRJ_ELLIPSE, +PRJ_BSPLINE, +PRJ_CAREFUL_LINE, PRJ_EDGE_ON | PRJ_ELLIPSE})
            for (const tilted_plane &plane : planes) {
                SCOPED_TRACE(sample.name + ", flags " + std::to_string(flags) + ", plane " +
                             std::to_string(&plane - planes));
                const entity *e = sample.curve.get();
                const owned<> seen = projected(e, plane, flags);
                ASSERT_EQ(seen != nullptr, can_be_projected(e));
                if (!seen) continue;
                // A spline that stands for another type of curve only approximates it and is
                // allowed 0.02. Other results have to hold the points within 1e-4.
                const bool is_exact = seen->type != ent_spline || e->type == ent_spline;
                const double tolerance = is_exact ? 1e-4 : 0.02;
                for (int i = 0; i <= 20; ++i) {
                    vector point;
                    plane.project(eval(e, i / 20.).point, point);
                    // The point may lie anywhere on the projection, since the same parameter
                    // needn't lead to the same place on both curves.
                    ASSERT_TRUE(point_within_entity(seen.get(), point, tolerance, nullptr, nullptr)) << "point " << i;
                }
                EXPECT_EQ(eval(seen.get(), 0.3).point[2], 0);
            }
}

TEST(Projection, CircleIsSeenAsItLooks) {
    const owned<> circle = make_circle({0, 0}, 2);
    const struct {
        double tilt;
        int flags, type;
    } cases[] = {{0, 0, ent_circle},
                 {pi, 0, ent_circle},
                 {pi / 3, PRJ_ELLIPSE, ent_ellipse},
                 {pi / 3, PRJ_ELLIPSE_TOO, ent_ellipse},
                 {pi / 3, 0, ent_spline},
                 {pi / 2, PRJ_EDGE_ON, ent_line},
                 {pi / 2, 0, ent_line}};
    for (const auto &[tilt, flags, type] : cases) {
        const owned<> seen = projected(circle.get(), tilted_plane(tilt), flags);
        ASSERT_EQ(seen->type, type) << "tilted by " << tilt;
        if (type != ent_line) continue;
        const line_ent *line = entity_as<line_ent>(seen.get());
        // Seen edge-on, the whole circle of radius 2 covers its diameter of 4.
        EXPECT_NEAR(dist(line->end1, line->end2), 4, 1e-9);
    }
}

// The line ends where the arc is seen to end, which needn't be at its ends.
TEST(Projection, ArcsSeenEdgeOn) {
    samples random;
    const tilted_plane plane(pi / 2, 0.2);
    for (int round = 0; round < 500; ++round) {
        // The sweep stays below a full turn of about 6.283, so the arc always has two separate
        // ends.
        const double start = random.number(0, 6), sweep = random.number(0.1, 6.2);
        const owned<qel_arc> arc = make_arc({1, 2}, 3, start, start + sweep);
        arc->flip = round % 2 ? 1 : -1;
        line_ent line;
        ASSERT_EQ(project_arc_on_line(arc.get(), plane.transform, &line), 0);
        vector along;
        normalize_vector(vsub3(line.end2, line.end1, along), along);
        double low = 1e9, high = -1e9;
        for (int i = 0; i <= 2000; ++i) {
            vector point;
            plane.project(eval(arc.get(), i / 2000.).point, point);
            vsub3(point, line.end1, point);
            // Measured from end1 towards end2, the points must reach from 0 to the length of the
            // line. A line that is too short or too long would fail on one side.
            low = std::min(low, dot(point, along));
            high = std::max(high, dot(point, along));
        }
        // The samples may miss the outermost point by half a step. With 6.2 / 2000 = 0.0031 per
        // step, that is at most about 3 * 0.00155 * 0.00155 / 2 = 3.6e-6, which is below the
        // tolerance.
        EXPECT_NEAR(low, 0, 1e-5);
        EXPECT_NEAR(high, dist(line.end1, line.end2), 1e-5);
    }
}

// With a fine step for every angle, some would need more points than an array holds.
TEST(Projection, HugeArcsSeenAtAnAngleHaveFewPoints) {
    for (const double radius : {1e10, 1e20, 1e30, 1e40}) {
        // The normal (0, 0.6, 0.8) tilts the arc against the xy plane, so it isn't seen as a
        // circle and has to be replaced by another curve.
        const owned<arc_z> arc = make_arc_z({0, 0}, radius, {1, 0}, {0, 0.6, 0.8}, 3);
        entity *seen = curve_copy(arc.get());
        EXPECT_EQ(project_entity_to_plane(nullptr, &seen, 0, 0, 0), ent_ok) << radius;
        EXPECT_LE(entity_point_count(seen), 3000) << radius;
        release_sec_entity(seen);
    }
}

TEST(Projection, PointStringsOnALineBecomeLines) {
    const owned<polygon_ent> polygon(make_entity<polygon_ent>(ent_polygon));
    // The points differ in x and z only. From the front z is dropped, and the shift by (1, 2)
    // takes x to 2, 5, -2 and 3, so the line joins the extremes 5 and -2 in the order in which the
    // string reaches them.
    for (const point_values &p : {point_values{1, 0, 5}, {4, 0, -2}, {-3, 0, 1}, {2, 0, 0}})
        p.store(*xar_alloc_or_extend(&polygon->points, 1, 5));
    const owned<> line = projected(polygon.get(), tilted_plane(0), 0);
    ASSERT_EQ(line->type, ent_line);
    EXPECT_THAT(eval(line.get(), 0).point, near({5, 2, 0}));
    EXPECT_THAT(eval(line.get(), 1).point, near({-2, 2, 0}));
    // From this side the differing z values become visible, and the points no longer lie on a
    // line.
    EXPECT_EQ(projected(polygon.get(), tilted_plane(pi / 2), 0)->type, ent_polygon);

    planar_point together[] = {{1, 1}, {1, 1}, {1, 1}};
    int count = 3;
    merge_string_segments(&count, together, 1e-4);
    EXPECT_EQ(count, 0);
}

// It runs from x = 0 to 4, back to -1 and to 2.
TEST(Projection, CurveThatRunsBackAndForthBecomesItsWholeLine) {
    const owned<> curve = make_b_spline(3, {0, 0, 0, 0, 1, 1, 1, 1}, {{0, 0}, {20, 0}, {-20, 0}, {2, 0}});
    for (const int flags : {0, +PRJ_EDGE_ON}) {
        const owned<> line = projected(curve.get(), tilted_plane(0), flags);
        ASSERT_EQ(line->type, ent_line);
        // The ends of the curve are only 2 apart. A longer line shows that the turning points in
        // between were taken into account: x is about 5.8 at the parameter 0.2 and about -4.7 at
        // 0.8.
        EXPECT_GT(dist(eval(line.get(), 0).point, eval(line.get(), 1).point), 8);
    }
}

TEST(Projection, CurvesInThePlaneStayAsTheyAre) {
    const struct {
        const char *name;
        owned<> curve;
    } cases[] = {
        {"S with a doubled knot in the middle",
         make_b_spline(3, {0, 0, 0, 0, 1, 1, 2, 2, 2, 2}, {{0, 0}, {0, 10}, {5, 10}, {5, 0}, {10, 0}, {10, 10}})},
        {"corner",
         make_b_spline(3, {0, 0, 0, 0, 1, 1, 1, 2, 2, 2, 2}, {{0, 0}, {0, 9}, {5, 9}, {5, 5}, {9, 5}, {9, 0}, {5, 0}})},
        {"straight edges", make_b_spline(1, {0, 0, 1, 2, 3, 3}, {{0, 0}, {9, 1}, {5, 9}, {0, 5}})},
        {"rational",
         make_b_spline(3, {0, 0, 0, 0, 1, 2, 2, 2, 2}, {{0, 0}, {0, 27}, {5, 9}, {2, 1}, {9, 0}}, {1, 3, 1, 0.4, 1})},
        {"fifth degree",
         make_b_spline(5, {0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 1}, {{0, 0}, {0, 9}, {9, 9}, {9, 0}, {0, 0}, {5, 5}})},
    };
    for (const auto &[name, curve] : cases) {
        const owned<> seen = projected(curve.get(), tilted_plane(0), 0);
        ASSERT_TRUE(seen) << name;
        for (int i = 0; i <= 20; ++i) {
            vector expected;
            tilted_plane(0).project(eval(curve.get(), i / 20.).point, expected);
            // Unlike the tests above, this one compares equal parameters, so the projection must
            // also keep the pace of the curve, across its knots and with its weights.
            EXPECT_THAT(eval(seen.get(), i / 20.).point, near(expected, 1e-3)) << name << ", " << i;
        }
    }
}

TEST(Projection, CurvesSeenEdgeOnKeepTheirDirection) {
    for (const double side : {1., -1.}) {
        // Both arcs turn by 3, nearly half a circle. For side 1 x goes from -5 to about 4.95, and
        // for side -1 from 5 to about -4.95, so the line has to run once each way.
        const owned<> arc = make_arc_z({0, 0}, 5, {-side, 0}, {0, 0, side}, 3);
        const owned<> seen = projected(arc.get(), tilted_plane(pi / 2), 0);
        ASSERT_EQ(base_type(seen.get()), ent_line);
        const double way = eval(arc.get(), 1).point[0] - eval(arc.get(), 0).point[0];
        // The product is positive only if both differences have the same sign, that is, if line
        // and arc run the same way.
        EXPECT_GT((eval(seen.get(), 1).point[0] - eval(seen.get(), 0).point[0]) * way, 0) << side;
    }
}

TEST(Projection, WhatShrinksToAPointIsRefusedOrReplaced) {
    entity *line = make_line({1, 1, 0}, {1, 1, 7}).release();
    line->id = 12;
    EXPECT_EQ(project_entity_to_plane(nullptr, &line, 0, 0, 0), 3);
    // The refused line must be unchanged, as the calls below use it again.
    EXPECT_EQ(entity_as<line_ent>(line)->end2[2], 7);
    vector start, end;
    EXPECT_EQ(is_entity_proj_line(line, nullptr, start, end), projection_is_point);
    EXPECT_THAT(start, near({1, 1, 0}));

    // With this flag the pointer leads to a point afterwards. It takes over the id of the line, so
    // whoever refers to the entity by its id still finds it.
    EXPECT_EQ(project_entity_to_plane(nullptr, &line, PRJ_POINT_IF_DEGENERATE, 0, 0), 0);
    EXPECT_EQ(line->type, ent_point);
    EXPECT_EQ(line->id, 12);
    EXPECT_THAT(entity_as<point_ent>(line)->position, ElementsAre(1, 1, 0));
    release_sec_entity(line);
}

TEST(Projection, ListKeepsWhatCanBeProjected) {
    entity *first = nullptr, *last = nullptr;
    for (entity *e :
         {as_entity(make_line({1, 1, 0}, {1, 1, 7}).release()), as_entity(make_circle({0, 0}, 1).release()),
          as_entity(make_line({1, 1, 0}, {1, 1, 7}).release()), as_entity(make_line({1, 1, 0}, {5, 1, 7}).release())})
        link_entity(&first, &last, e, 0);
    // The upright lines are 7 long and appear with 7 * sin(1), about 5.9, at this tilt. None of
    // them shrinks to a point, so all four entities stay in their order.
    proj_entity_list_to_plane(tilted_plane(1).transform, &first, PRJ_ELLIPSE, 0, 0);
    std::vector<int> types;
    for (const entity *e = first; e; e = e->next)
        types.push_back(e->type);
    EXPECT_THAT(types, ElementsAre(ent_line, ent_ellipse, ent_line, ent_line));
    // Everything lies in the xy plane by now, so a second pass without a transform has to cope
    // with the list that the first one left.
    proj_entity_list_to_plane(nullptr, &first, PRJ_ELLIPSE, 0, 0);
    release_entity_list(first);
}

TEST(Projection, SimpleTypesAreMovedByTheirWholeTypeWord) {
    matrix transform;
    copy_matrix(nullptr, transform);
    scale_orient(transform, 2, transform);
    // The shift is set after the scaling and so isn't doubled: the start of the arc at x = 4 goes
    // to 2 * 4 + 1 = 9.
    put_3d_vector(1, 1, 1, transform + 9);

    const owned<qel_arc> arc = make_arc({1, 0}, 3, 0, pi / 2);
    const owned<line_ent> line = make_line({1, 0, 5}, {2, 0, 5}), secondary = make_line({1, 0, 5}, {2, 0, 5});
    secondary->type |= ent_secondary;
    for (entity *e : {as_entity(arc.get()), as_entity(line.get()), as_entity(secondary.get())})
        EXPECT_EQ(transform_entity_low(e, transform, 1), 0);
    EXPECT_EQ(arc->radius, 6);
    EXPECT_THAT(arc->end1, near({9, 1, 0}));
    EXPECT_THAT(line->end1, ElementsAre(3, 1, 0));
    // The additional bit in the type makes the call leave this line alone, yet it still returns 0.
    EXPECT_THAT(secondary->end1, ElementsAre(1, 0, 5));
    EXPECT_EQ(transform_entity_low(nullptr, transform, 1), 32);

    vector ends[2];
    line->flip = -1;
    // The line now runs from (3, 1) to (5, 1). The height 3 replaces its z and becomes 2 * 3 + 1 =
    // 7, and the flip of -1 puts the end first, at 2 * 5 + 1 = 11.
    line_to_points(line.get(), 3, transform, ends);
    EXPECT_THAT(ends[0], ElementsAre(11, 3, 7));
    EXPECT_THAT(ends[1], ElementsAre(7, 3, 7));
}
