#include "geometry/relations/perpendicular_feet.h"

#include "base/growable_array.h"
#include "geometry/curves/splines.h"
#include "geometry/random_curves.h"
#include "geometry/records/entity_lists.h"
#include "geometry/records/entity_types.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/b_spline_conversions.h"
#include "math/math.h"
#include "math/samples.h"

using namespace testing;

namespace {

constexpr double pi = std::numbers::pi;

// A curve that winds through a box.
owned<b_spline> make_winding_curve(samples &random, bool is_rational) {
    owned<b_spline> made(alloc_b_spline());
    constexpr int count = 12;
    made->degree = 3;
    for (int i = 0; i < count; ++i)
        random.fill(3, *xar_alloc_or_extend(&made->ctrl_pts, 1, 4));
    for (int i = 0; i < count && is_rational; ++i) {
        const double weight = *xar_alloc_or_extend(&made->weights, 1, 4) = random.number(0.3, 3);
        scvec(weight, made->ctrl_pts[i], made->ctrl_pts[i]);
    }
    for (int i = 0; i < count + 4; ++i)
        *xar_alloc_or_extend(&made->knots, 1, 4) = std::clamp(i - 3, 0, count - 3);
    return made;
}

// Infinite when an end is nearer than all other places: the foot may be on the extension.
double nearest_of_many(const entity *e, const vector point) {
    constexpr int steps = 2000;
    double nearest = infinite;
    for (int i = 1; i < steps; ++i)
        nearest = std::min(nearest, dist(eval(e, double(i) / steps).point, point));
    const double at_ends = std::min(dist(eval(e, 0).point, point), dist(eval(e, 1).point, point));
    return at_ends < nearest ? infinite : nearest;
}

} // namespace

TEST(PerpendicularFeet, NoPointOfTheCurveIsNearer) {
    samples random;
    int beyond_ends = 0;
    for (int i = 0; i < 100; ++i) {
        const owned<> curve = make_winding_curve(random, i % 2);
        vector point;
        random.fill(3, point);
        double t, distance;
        if (normal_to_entity(curve.get(), point, nullptr, &t, &distance)) {
            ++beyond_ends;
            continue;
        }
        const evaluated foot = eval(curve.get(), t);
        vector way;
        vsub3(foot.point, point, way);
        EXPECT_NEAR(dot(way, foot.first) / vector_length(foot.first), 0, 1e-6);
        EXPECT_LE(distance, nearest_of_many(curve.get(), point) + 1e-9);
    }
    EXPECT_LE(beyond_ends, 5);
}

// Where a curve turns sharply, many feet are close together.
TEST(PerpendicularFeet, EveryPointOfACurveIsItsOwnFoot) {
    const double bends[][6] = {{1, 8, 0, 3, 2, 10}, {5, 5, 5, 4, 5.1, 9}, {0, 0, 10, 0, 0, 0.1}};
    for (const auto &bend : bends) {
        const owned<spline> curve(alloc_spline());
        for (const int i : {0, 2, 4})
            put_3d_vector(bend[i], bend[i + 1], 0, *xar_extend(&curve->points, 1));
        xar_resize(&curve->tangents, 3);
        ASSERT_EQ(interpolate_spline(curve.get()), 0);
        const owned<b_spline> converted(alloc_b_spline());
        ASSERT_EQ(entity_to_bspline(curve.get(), converted.get()), 0);
        for (const entity *e : {as_entity(curve.get()), as_entity(converted.get())})
            for (int i = 0; i <= 100; ++i) {
                double t, distance = infinite;
                normal_to_entity(e, eval(e, i / 100.).point, nullptr, &t, &distance);
                EXPECT_LT(distance, 1e-8) << i;
            }
    }
}

TEST(PerpendicularFeet, EveryPointOfRandomCurvesIsOnThem) {
    random_curves curves;
    for (int run = 0; run < 3000; ++run) {
        curves.choose_area();
        const owned<> curve = curves.curve();
        if (run % 4 == 0 && entity_b_spline(curve.get())) { // comes to rest where its last control points meet
            const b_spline *free = entity_as<b_spline>(curve.get());
            const int last = xar_count_func(&free->ctrl_pts) - 1;
            copy_vector(free->ctrl_pts[last], free->ctrl_pts[last - 1]);
            if (free->weights) free->weights[last - 1] = free->weights[last];
        }
        for (int i = 0; i < 10; ++i) {
            const double place = curves.random.number(0, 1);
            double t, distance = infinite;
            normal_to_entity(curve.get(), eval(curve.get(), place).point, nullptr, &t, &distance);
            EXPECT_LT(distance, 1e-7 * curves.size) << run << ": type " << curve->type << " at " << place;
        }
    }
}

// Also where the distance hardly changes along the curve, and where no foot is as near as an end.
TEST(PerpendicularFeet, AreWhereTheDistanceTurns) {
    const owned<> arc = make_arc({0, 0}, 1, 0, 5);
    for (const double angle : {0.3, 1., 2., 3., 4.7}) {
        const vector near_center = {0.01 * std::cos(angle), 0.01 * std::sin(angle), 0};
        double t;
        ASSERT_EQ(normal_to_entity(arc.get(), near_center, nullptr, &t, nullptr), 0);
        EXPECT_NEAR(t, angle / 5, 1e-8);
    }
    random_curves curves;
    for (int run = 0; run < 3000; ++run) {
        curves.choose_area();
        const owned<> curve = curves.simple_curve();
        vector point;
        curves.point().store(point);
        double t, distance;
        if (normal_to_entity(curve.get(), point, nullptr, &t, &distance) || !(t > 0.001 && t < 0.999)) continue;
        const auto gain = [&](double at) { return dist(eval(curve.get(), at).point, point) / distance - 1; };
        const auto [least, most] = std::minmax({gain(t - 1e-4), gain(t + 1e-4)});
        EXPECT_FALSE(least < -1e-8 && most > 1e-8) << run;
    }
}

// Members end where the next ones begin, and don't go on there.
TEST(PerpendicularFeet, NoPointOfRandomChainsIsNearer) {
    random_curves curves;
    for (int run = 0; run < 4000; ++run) {
        curves.choose_area();
        const owned<> chain = curves.chain();
        vector point;
        curves.point().store(point);
        double t, distance = infinite;
        normal_to_entity(chain.get(), point, nullptr, &t, &distance);
        const double nearest = nearest_of_many(chain.get(), point);
        EXPECT_TRUE(std::isinf(nearest) || distance <= nearest + 1e-9 * curves.size) << run;
    }
}

TEST(PerpendicularFeet, EveryPointOfACircleIsAFootForItsCentre) {
    const owned<> circle = make_circle({1, 2}, 3);
    const vector center = {1, 2, 0};
    for (const double start : {0.1, 0.77}) {
        double t, distance;
        EXPECT_EQ(normal_to_entity(circle.get(), center, &start, &t, &distance), 0);
        EXPECT_NEAR(t, start, 1e-9);
        EXPECT_NEAR(distance, 3, 1e-12);
    }
}

// Far from the origin, rounding decides on which side of a vertex a curve turns from the point.
TEST(PerpendicularFeet, CentresOfEllipsesHaveThemAtTheNearVertices) {
    random_curves curves;
    for (int run = 0; run < 500; ++run) {
        const double angle = curves.random.number(0, pi), c = std::cos(angle), s = std::sin(angle);
        const vector center = {curves.random.number(-1e4, 1e4), curves.random.number(-1e4, 1e4), 0};
        const matrix system = {c, s, 0, -s, c, 0, 0, 0, 1, center[0], center[1], 0};
        const double b = run % 2 ? 0.05 : 0.1;
        const owned<> ellipse = make_conic(ent_ellipse, 0.1, b, 0, 2 * pi, system);
        double t, distance;
        ASSERT_EQ(normal_to_entity(ellipse.get(), center, nullptr, &t, &distance), 0) << run;
        EXPECT_NEAR(distance, b, 1e-9) << run;
    }
}

TEST(PerpendicularFeet, CornersAreFeet) {
    const owned<> polyline = make_polyline({{0, 0}, {4, 0}, {4, 4}});
    const owned<> chain =
        make_compcrv({{make_line({0, 0}, {4, 0}).release()}, {make_line({4, 4}, {4, 0}).release(), -1}});
    const vector outside = {7, -4, 0};
    for (const entity *e : {polyline.get(), chain.get()}) {
        double t, distance;
        ASSERT_EQ(normal_to_entity(e, outside, nullptr, &t, &distance), 0);
        EXPECT_NEAR(t, 0.5, 1e-9);
        EXPECT_NEAR(distance, 5, 1e-9);
    }
}

TEST(PerpendicularFeet, CurveCountsBeforeItsExtension) {
    const owned<> hook = make_polyline({{0, 0}, {4, 0}, {4, 4}, {-2, 4}, {-2, -4}});
    const vector where_they_cross = {-2, 0, 0};
    double t, distance;
    ASSERT_EQ(normal_to_entity(hook.get(), where_they_cross, nullptr, &t, &distance), 0);
    EXPECT_NEAR(t, 0.875, 1e-9);

    for (int i = 0; i < 24; ++i) { // the extension of an arc leads round to its other end
        const owned<b_spline> arc(alloc_b_spline());
        ASSERT_EQ(arc_to_bspline(make_arc({-4, -4}, 4, i * pi / 12, (i + 18) * pi / 12).get(), arc.get()), 0);
        ASSERT_EQ(normal_to_entity(arc.get(), eval(arc.get(), 1).point, nullptr, &t, &distance), 0);
        EXPECT_NEAR(t, 1, 1e-6);
    }
}

TEST(PerpendicularFeet, CuspIsItsOwnFoot) {
    const owned<> curve = make_b_spline(3, {0, 0, 0, 0, 1, 1, 1, 1}, {{1, 0}, {0, -1}, {-3, -7}, {13, 21}});
    double t, distance;
    ASSERT_EQ(normal_to_entity(curve.get(), eval(curve.get(), 1 / 3.).point, nullptr, &t, &distance), 0);
    EXPECT_NEAR(distance, 0, 1e-8);
}

TEST(PerpendicularFeet, WhatHasNoFootWritesNothing) {
    const owned<> curve = make_wave(7, 1), nothing = make_polyline({});
    const owned<> dot = make_line({1, 1}, {1, 1});
    for (const entity *e : {curve.get(), nothing.get(), dot.get()})
        for (const double x : {not_a_number, infinite}) {
            const vector point = {x, 0, 0};
            double t = 7, distance = 8;
            EXPECT_NE(normal_to_entity(e, point, nullptr, &t, &distance), 0);
            EXPECT_EQ(t, 7);
            EXPECT_EQ(distance, 8);
        }
}

TEST(PerpendicularFeet, DamagedCurvesHaveNone) {
    const vector point = {1, 2, 0};
    for (const int degree : {3, -1}) {
        const owned<b_spline> curve = make_b_spline(degree, {0, 0, 1, 1}, {{0, 0}, {1, 1}, {2, 0}, {3, 1}});
        EXPECT_NE(normal_to_entity(curve.get(), point, nullptr, nullptr, nullptr), 0) << degree;
    }
}

TEST(PerpendicularFeet, ChainCountsItsEntities) {
    entity *first = nullptr, *last = nullptr;
    for (entity *e : {as_entity(make_line({0, 0}, {4, 0}).release()), as_entity(make_line({4, 0}, {4, 4}).release()),
                      as_entity(make_line({4, 4}, {0, 4}).release())})
        link_entity(&first, &last, e, 0);
    const matrix system = {1, 0, 0, 0, 1, 0, 0, 0, 1, 10, 0, 0};
    const vector point = {13.5, 1, 0}, far = {-20, 30, 0};
    double t;
    entity *found;

    const trajectory forwards = {1, first, last}, backwards = {0, first, last};
    ASSERT_EQ(normal_to_trajectory(&forwards, system, point, &t, &found), 0);
    EXPECT_NEAR(t, 1.25, 1e-9);
    EXPECT_EQ(found, first->next);
    ASSERT_EQ(normal_to_trajectory(&backwards, system, point, &t, &found), 0);
    EXPECT_NEAR(t, 1.75, 1e-9);
    EXPECT_EQ(normal_to_trajectory(&forwards, system, far, &t, &found), -1);
    release_entity_list(first);
}

TEST(PerpendicularFeet, PlanarEquationsSolveByNewton) {
    const owned<> arc = make_arc({0, 0}, 2, 0, pi);
    const vector point = {3, 3, 9};
    perpendicular data = {arc.get(), point};
    double t = 0.4;
    ASSERT_EQ(newton(1, &t, &data, perp_to_crv_fcn, nullptr, &t), 0);
    EXPECT_NEAR(t, 0.25, 1e-9);
}
