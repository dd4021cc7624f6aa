/*
 * Tests the fitting of planes, lines and circles to points whose true shape is known. arc_points
 * makes points on an arc, optionally with noise, and moves them into space by a random transform
 * that it keeps, so tests can carry the true normal or center along and compare. Hand-written
 * point sets cover shapes that are not arcs.
 */
#include "geometry/shapes/best_fits.h"
#include "math/samples.h"

#include <numbers>

using namespace testing;

namespace {

constexpr int count = 12;

// Points of an arc about (5, -3, 2), moved into space and off the circle by at most the noise.
struct arc_points {
    vector points[count];
    matrix transform;

    explicit arc_points(double sweep, double radius, double noise = 0) {
        samples random;
        // The circle test expects the radius 4 after this move, so the transform has to keep
        // lengths.
        random.similarity(transform);
        for (int i = 0; i < count; ++i) {
            // Dividing by count - 1 puts points on both ends of the sweep. For a whole turn the
            // first and last therefore share one angle.
            const double angle = sweep * i / (count - 1), r = radius + random.number(-noise, noise);
            put_3d_vector(5 + r * std::cos(angle), -3 + r * std::sin(angle), 2, points[i]);
            trfxpnt(transform, points[i], points[i]);
        }
    }
};

} // namespace

TEST(BestFits, PlaneOfAnArcIsItsOwn) {
    const arc_points arc(2, 4);
    for (const int new_method : {0, 1}) {
        matrix plane;
        vector normal, own_normal;
        int shape;
        EXPECT_LT(best_average_plane_low(arc.points, plane, 0.01, &shape, new_method), 1e-6);
        EXPECT_EQ(shape, shape_planar);
        // Only the normals are compared, since the fitted plane may have any origin and any turn
        // within itself.
        get_vectors(plane, nullptr, nullptr, normal, nullptr);
        get_vectors(arc.transform, nullptr, nullptr, own_normal, nullptr);
        EXPECT_TRUE(isvecpar(normal, own_normal));
    }
}

TEST(BestFits, TellWhatPointsAre) {
    const vector scattered[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                 in_line[] = {{1, 1, 1}, {2, 3, 4}, {3, 5, 7}}, together[] = {{1, 2, 3}, {1, 2, 3}};
    const struct {
        point_span points;
        int shape;
    } cases[] = {{{}, shape_empty}, {together, shape_point}, {in_line, shape_straight}, {scattered, shape_of_space}};
    for (const auto &[points, expected] : cases) {
        matrix plane;
        int shape;
        best_average_plane_low(points, plane, 0.01, &shape, 1);
        EXPECT_EQ(shape, expected);
    }
    vector center, direction;
    EXPECT_LT(best_average_line_low(in_line, center, direction, 1), 1e-12);
    // The center is the mean of the points, which here is the middle one.
    EXPECT_THAT(center, near({2, 3, 4}));
}

TEST(BestFits, CircleOfPointsNearAnArc) {
    for (const double sweep : {0.3, 2.0, 2 * std::numbers::pi})
        for (const double noise : {0.0, 1e-4}) {
            const arc_points arc(sweep, 4, noise);
            double deviation, radius;
            vector center, normal, expected = {5, -3, 2};
            trfxpnt(arc.transform, expected, expected);
            ASSERT_TRUE(best_average_arc(arc.points, 0.01, &deviation, &radius, center, normal));
            EXPECT_LE(deviation, 2 * noise + 1e-9);
            // A short arc says little about its circle, so the allowed error grows as the sweep
            // shrinks. With noise 1e-4 it is about 0.044 for a sweep of 0.3 but only 1e-4 for a
            // whole turn.
            const double slack = 1e-8 + 40 * noise / (sweep * sweep);
            EXPECT_NEAR(radius, 4, slack);
            EXPECT_THAT(center, near(expected, slack));
        }
    // Neither set has a circle: the first has no bend, and the last point of the second leaves the
    // plane of the others by far more than 0.01.
    const vector in_line[] = {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}, bent[] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 0, 1}};
    double deviation, radius;
    vector center, normal;
    EXPECT_FALSE(best_average_arc(in_line, 0.01, &deviation, &radius, center, normal));
    EXPECT_FALSE(best_average_arc(bent, 0.01, &deviation, &radius, center, normal));
}
