/*
 * Tests whether curves and sets of entities are straight, planar or spatial, and whether an entity
 * lies inside a polygon. The samples are first turned and moved at random, so that their planes
 * aren't parallel to the axes by chance of their making. A plane that is found is checked against
 * points of the curve, and then again with planes that must not fit.
 */
#include "base/growable_array.h"
#include "geometry/curves/transforms.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/planarity.h"
#include "math/samples.h"

using namespace testing;

namespace {

constexpr double tolerance = 1e-4;

owned<> moved(const entity *e, const matrix transform) {
    entity *made;
    EXPECT_EQ(get_transf_3d_ent(transform, e, &made), 0);
    return owned<>(made);
}

} // namespace

// A planar curve lies in the plane that is found for it, however it is turned, and in no other.
TEST(Planarity, PlaneHoldsTheCurve) {
    samples random;
    matrix transform;
    random.similarity(transform);
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        const owned<> curve = moved(sample.curve.get(), transform);
        const int type = base_type(curve.get());
        const bool is_straight = type == ent_line || type == ent_arrow;
        const bool is_bent = sample.name.ends_with("b spline in space");
        vector normal, point, other_normal, elsewhere;
        const int shape = entity_in_plane_tol(curve.get(), normal, point, tolerance, 1);
        ASSERT_EQ(shape, is_straight ? shape_straight : is_bent ? shape_of_space : shape_planar);
        // Straight curves lie in many planes and spatial ones in none, so there is no single plane
        // to check for them.
        if (shape != shape_planar) continue;
        for (int i = 0; i <= 10; ++i) {
            vector way;
            // The part of the way along the normal is the distance from the plane, wherever in the
            // plane `point` lies.
            vsub3(eval(curve.get(), i / 10.).point, point, way);
            EXPECT_NEAR(dot(way, normal), 0, tolerance);
        }
        EXPECT_TRUE(entity_in_given_plane(curve.get(), nullptr, normal, point, tolerance));
        // Two wrong planes follow: one through the same point with another normal, and a parallel
        // one that is moved by 1, which is 10000 times the tolerance.
        normal_vector(normal, other_normal);
        move_point(point, 1, normal, elsewhere);
        EXPECT_FALSE(entity_in_given_plane(curve.get(), nullptr, normal, elsewhere, tolerance));
        EXPECT_FALSE(entity_in_given_plane(curve.get(), nullptr, other_normal, point, tolerance));
    }
}

TEST(Planarity, SplineAboveTheXyPlane) {
    const owned<spline> curve = make_wave(5, 1);
    for (vector &p : xar_elements(curve->points))
        p[2] = 5;
    vector normal, point;
    EXPECT_EQ(entity_in_plane_tol(curve.get(), normal, point, tolerance, 1), shape_planar);
    EXPECT_THAT(normal, ElementsAre(0, 0, 1));
    EXPECT_EQ(point[2], 5);
    // All points still have z = 5, but the tangent makes the curve leave that height between them.
    // Looking at the points alone would miss it.
    curve->tangents[2][2] = 0.1;
    EXPECT_FALSE(spline_in_xy_plane(curve.get()));
    EXPECT_EQ(entity_in_plane_tol(curve.get(), normal, point, tolerance, 1), shape_of_space);
}

TEST(Planarity, SetsOfEntities) {
    const owned<> a = make_line({0, 0, 0}, {1, 1, 1}), b = make_line({2, 2, 2}, {1, 1, 1}),
                  c = make_line({3, 3, 3}, {5, 5, 5}), across = make_line({1, 1, 1}, {4, 0, 0}),
                  elsewhere = make_line({1, 1, 1}, {4, 0, 7}), arc = make_arc({0, 0}, 1, 0, 1),
                  higher_arc = make_arc_z({0, 0, 1}, 1, {1, 0}, {0, 0, 1}, 1);
    const owned<point_ent> on_line(make_entity<point_ent>(ent_point));
    point_values{4, 4, 4}.store(on_line->position);
    // The lines a, b and c share one carrier even though b runs backwards and a gap precedes c.
    // The line `across` spans a plane with a, whose normal is along (0, 1, -1), and `elsewhere`
    // goes from (1, 1, 1) by (3, -1, 6), which leaves it. Both arcs are planar, but in parallel
    // planes at z = 0 and z = 1.
    const struct {
        std::vector<const entity *> entities;
        int shape;
    } cases[] = {
        {{a.get(), b.get(), c.get()}, shape_straight},
        {{a.get(), b.get(), c.get(), on_line.get()}, shape_straight},
        {{on_line.get(), on_line.get()}, shape_point},
        {{a.get(), across.get()}, shape_planar},
        {{a.get(), across.get(), elsewhere.get()}, shape_of_space},
        {{arc.get(), arc.get()}, shape_planar},
        {{arc.get(), higher_arc.get()}, shape_of_space},
        {{arc.get(), a.get()}, shape_of_space},
    };
    for (const auto &[entities, shape] : cases)
        EXPECT_EQ(
            entities_in_plane({.count = static_cast<int>(entities.size()), .array = entities.data()}, nullptr, nullptr),
            shape);
}

TEST(Planarity, InsideAPolygon) {
    // The first point is repeated at the end to close the polygon, hence the count of 6. At y = 8
    // the notch reaches from x = 2 to 8, so the line below starts inside at x = 1 and ends in the
    // notch.
    const vector polygon[] = {{0, 0}, {10, 0}, {10, 10}, {5, 5}, {0, 10}, {0, 0}};
    const owned<> inside = make_circle({3, 3}, 1), into_notch = make_line({1, 8}, {5, 8}),
                  outside = make_circle({20, 3}, 1);
    EXPECT_TRUE(is_entity_in_poly(inside.get(), polygon, 6));
    EXPECT_FALSE(is_entity_in_poly(into_notch.get(), polygon, 6));
    EXPECT_FALSE(is_entity_in_poly(outside.get(), polygon, 6));
    EXPECT_FALSE(is_entity_in_poly(nullptr, polygon, 6));
}
