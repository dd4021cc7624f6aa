/*
 * Checks that curves which amount to a line, an arc or a point are told from those that merely
 * come close. Sample curves of several entity types go into the recognisers, and the line or arc
 * that comes back is compared with points of the curve it was found in. An interpolated arc from
 * arc_spline serves twice, once as a curve to be recognised and once, with a spoiled end tangent,
 * as a near miss. The checks share one tolerance, except the conversion to an arc, which takes
 * none.
 */
#include "base/growable_array.h"
#include "geometry/curves/splines.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/b_spline_conversions.h"
#include "geometry/shapes/shape_recognition.h"
#include "math/samples.h"

#include <numbers>

using namespace testing;

namespace {

constexpr double tolerance = 1e-3;

// A spline through points of an arc about (1, 2) with its tangents.
owned<spline> arc_spline(int segments, double sweep) {
    owned<spline> made(alloc_spline());
    // Both ends are included, which makes segments + 1 points. The count divides the sweep, so it
    // must not be zero.
    for (int i = 0; i <= segments; ++i) {
        // The parameter is the angle itself and the tangents are derivatives by it, of length 3,
        // so the three arrays describe one motion. With 6 segments and a sweep of 2 the angles run
        // 0.5, 0.833 and so on up to 2.5.
        const double angle = 0.5 + sweep * i / segments, c = std::cos(angle), s = std::sin(angle);
        put_3d_vector(1 + 3 * c, 2 + 3 * s, 0, *xar_extend(&made->points, 1));
        put_3d_vector(-3 * s, 3 * c, 0, *xar_extend(&made->tangents, 1));
        *xar_extend(&made->params, 1) = angle;
    }
    return made;
}

} // namespace

TEST(ShapeRecognition, StraightCurves) {
    // In the bent b spline one control point is 0.1 too high, about 0.07 off the line. The curve
    // follows it by at most 4/9 of that, about 0.03, which is still well above the tolerance. The
    // second member in a row is stored from (3, 3) to (1, 1) and passed backwards, so it carries
    // on where the first one ends.
    const struct {
        const char *name;
        owned<> curve;
        bool is_straight;
    } cases[] = {
        {"line", make_line({0, 0}, {4, 4}), true},
        {"b spline along a line", make_b_spline(3, {0, 0, 0, 0, 1, 1, 1, 1}, {{0, 0}, {1, 1}, {3, 3}, {4, 4}}), true},
        {"bent b spline", make_b_spline(3, {0, 0, 0, 0, 1, 1, 1, 1}, {{0, 0}, {1, 1}, {3, 3.1}, {4, 4}}), false},
        {"flat wave", make_wave(5, 0), true},
        {"wave", make_wave(5, 1), false},
        {"polyline", make_polyline({{0, 0}, {1, 1}, {3, 3}}), true},
        // Straight where five samples are taken.
        {"zigzag", make_polyline({{0, 0}, {1, 0}, {2, 1}, {2, -1}, {3, 0}, {4, 0}, {5, 0}, {6, 1}, {7, 0}, {8, 0}}),
         false},
        {"members in a row",
         make_compcrv({{make_line({0, 0}, {1, 1}).release()}, {make_line({3, 3}, {1, 1}).release(), -1}}), true},
        {"members with a corner",
         make_compcrv({{make_line({0, 0}, {1, 1}).release()}, {make_line({1, 1}, {2, 0}).release()}}), false},
        {"arc", make_arc({0, 0}, 1, 0, 1), false},
    };
    for (const auto &one : cases) {
        SCOPED_TRACE(one.name);
        straight_line line;
        ASSERT_EQ(entity_is_line_tol(one.curve.get(), &line, tolerance, 1), one.is_straight);
        if (!one.is_straight) continue;
        vector start;
        // The line that was found must run through the curve's own start, and far more closely
        // than the tolerance that was allowed for finding it.
        eval_section_entity(one.curve.get(), 0, start, nullptr, nullptr);
        EXPECT_LT(pnt_line_dist(start, line.point, line.direction), 1e-9);
    }
}

// Whatever the direction and the type, the arc that is found has the points of the curve at their parameters.
TEST(ShapeRecognition, ArcsAreFoundInAllCurves) {
    // At a sweep of 0.1 the arc rises less than 0.004 above its chord, so the radius has to come
    // out of very little bending. At a whole turn both ends coincide.
    for (const int flip : {1, -1})
        for (const double sweep : {0.1, 2.0, 5.0, 2 * std::numbers::pi}) {
            const owned<arc_z> tilted = make_arc_z({1, 2, 3}, 3, {0.6, 0, 0.8}, {0, 1, 0}, sweep);
            const owned<b_spline> free(alloc_b_spline());
            // Converted before any flip is set, so the b spline gets its direction from its own
            // flip in the loop below.
            ASSERT_EQ(entity_to_bspline(tilted.get(), free.get()), 0);
            // These two lie in a plane about (1, 2) and start at angle 0.5, while the other two
            // are tilted. The radius is 3 in all four, so one expectation serves them.
            const owned<> planar = make_arc({1, 2}, 3, 0.5, 0.5 + sweep), interpolated = arc_spline(24, sweep);
            for (entity *e : {planar.get(), interpolated.get(), as_entity(tilted.get()), as_entity(free.get())}) {
                SCOPED_TRACE("type " + std::to_string(e->type) + ", sweep " + std::to_string(sweep * flip));
                e->flip = flip;
                trf_arc *made = nullptr;
                ASSERT_EQ(entity_to_trf_arc(e, &made), 0);
                const owned<> arc(made);
                EXPECT_NEAR(made->radius, 3, 1e-4);
                // The quarter point shows the direction even at a whole turn: an arc passed the
                // wrong way would be 6 away there, though its ends and its middle would agree.
                for (const double t : {0.0, 0.25, 0.5, 1.0}) // a rational curve is not passed at an even speed
                    EXPECT_LT(dist(eval(e, t).point, eval(made, t).point), e == free.get() ? 0.5 : 1e-4);
            }
        }
}

TEST(ShapeRecognition, OtherCurvesAreNoArcs) {
    // The circle is round, but as an entity of its own type it does not count as an arc here.
    const owned<> wave = make_wave(7, 1), ellipse = make_periodic_spline(12), circle = make_circle({0, 0}, 1);
    for (const entity *e : {wave.get(), ellipse.get(), circle.get()})
        EXPECT_FALSE(entity_is_arc_geometrically(e, tolerance, nullptr, nullptr, nullptr));

    // All points on a circle, but the curve leaves it at an angle.
    const owned<spline> bulging = arc_spline(6, 2);
    // The start tangent goes from about (-1.44, 2.63) to (-0.44, 2.63), which turns it by some 19
    // degrees while the seven points stay where they are. Comparing points alone would accept this
    // curve.
    bulging->tangents[0][0] += 1;
    EXPECT_FALSE(spline_is_arc(bulging.get(), tolerance, nullptr, nullptr, nullptr));
}

TEST(ShapeRecognition, PointsAsSmallCurves) {
    // The first arc spans less than 2e-6, far below the tolerance, and the second is 2 long. They
    // differ in nothing but the radius.
    const owned<> speck = make_arc({5, 5}, 1e-6, 0, 2), arc = make_arc({5, 5}, 1, 0, 2);
    EXPECT_TRUE(entity_is_a_point(speck.get(), tolerance));
    EXPECT_FALSE(entity_is_a_point(arc.get(), tolerance));
}
