#include "samples.h"

#include "math/polygon_tests.h"

#include <algorithm>
#include <numbers>

namespace {

const vector square[] = {{0, 0, 0}, {1, 0, 5}, {1, 1, -5}, {0, 1, 0}, {0, 0, 0}};

// A closed polygon around a point with corners at random distances, counter-clockwise.
std::vector<double> star(samples &random, int n, double x, double y, double nearest, double farthest) {
    std::vector<double> points;
    for (int i = 0; i < n; i++) {
        const double angle = 2 * std::numbers::pi * i / n, distance = random.number(nearest, farthest);
        points.insert(points.end(), {x + distance * std::cos(angle), y + distance * std::sin(angle), not_a_number});
    }
    points.insert(points.end(), {points[0], points[1], not_a_number});
    return points;
}

const vector *corners(const std::vector<double> &points) {
    return reinterpret_cast<const vector *>(points.data());
}

} // namespace

TEST(PointInPolygon, InsideOutsideAndOnTheBoundary) {
    const struct {
        vector p;
        int inside, inside_or_on;
    } cases[] = {
        {{0.5, 0.5, 9}, 1, 1}, {{1.5, 0.5, 0}, 0, 0}, {{0, 0.5, 0}, 1, -1},           {{1, 0.5, 0}, 0, -1},
        {{-1, 0, 0}, 0, 0},    {{0.5, 1.5, 0}, 0, 0}, {{1 - 1e-10, 0.5, 0}, 1, -1},   {{1 + 1e-8, 0.5, 0}, 0, 0},
        {{0, 0, 0}, 0, -1},    {{-3, 0.5, 0}, 0, 0},  {{not_a_number, 0.5, 0}, 0, 0},
    };
    for (const auto &[p, inside, inside_or_on] : cases) {
        EXPECT_EQ(pnt_in_poly(p, 5, square), inside) << p[0] << " " << p[1];
        EXPECT_EQ(pnt_in_on_poly(p, 5, square), inside_or_on) << p[0] << " " << p[1];
    }
    const vector near = {1.05, 0.5, 0};
    EXPECT_EQ(pnt_in_on_poly_eps(near, 5, square, 0.1), -1);
    EXPECT_EQ(pnt_in_poly(near, 0, nullptr), 0);
}

// The triangles between the middle of a star and its edges fill it.
TEST(PointInPolygon, AgreesWithTriangles) {
    samples random;
    for (int i = 0; i < 300; i++) {
        const int n = random.whole(3, 20);
        const std::vector<double> points = star(random, n, 3, 4, 0.5, 5);
        const vector *polygon = corners(points), middle = {3, 4, 0};
        for (int k = 0; k < 20; k++) {
            vector p;
            do
                put_3d_vector(random.number(-2, 8), random.number(-1, 9), 0, p);
            while (pnt_in_on_poly(p, n + 1, polygon) == -1); // the outline itself is neither inside nor outside
            int triangles = 0;
            for (int edge = 0; edge < n; edge++)
                triangles += point_in_tri(p, middle, polygon[edge], polygon[edge + 1]);
            EXPECT_EQ(pnt_in_poly(p, n + 1, polygon), triangles > 0); // two of them where they touch
        }
    }
}

TEST(PointInPolygon, APointOfASharedEdgeLiesInOneOfTwo) {
    samples random;
    for (int i = 0; i < 3000; i++) {
        const double width = random.whole(1, 9), height = random.whole(1, 9), t = random.number(0.01, 0.99);
        const vector left[] = {{0, 0}, {width, height}, {0, height}, {0, 0}};
        const vector right[] = {{width, height}, {0, 0}, {width, 0}, {width, height}};
        const vector p = {t * width, t * height};
        ASSERT_EQ(pnt_in_poly(p, 4, left) + pnt_in_poly(p, 4, right), 1) << i;
    }
}

TEST(PointInPolygon, Triangles) {
    const double a[2] = {0, 0}, b[2] = {2, 0}, c[2] = {0, 2}, on_line[2] = {5, 0};
    const struct {
        double q[2];
        int answer;
    } cases[] = {{{0.5, 0.5}, 1}, {{0, 0}, 2}, {{1, 1}, 2}, {{1, 1 + 1e-10}, 2}, {{-0.1, 1}, 0}, {{2, 2}, 0}};
    for (const auto &[q, answer] : cases) {
        EXPECT_EQ(point_in_tri(q, a, b, c), answer);
        EXPECT_EQ(point_in_tri(q, c, b, a), answer);
        EXPECT_EQ(point_in_tri(q, a, b, on_line), 3);
        EXPECT_EQ(point_in_tri(q, a, a, a), 3);
    }
    for (const double x : {0., 0.7, 1e4, 12345.6}) { // rounded corners of one line
        const double start[2] = {x, x}, third[2] = {x + 0.1, x + 0.3}, two_thirds[2] = {x + 0.2, x + 0.6},
                     end[2] = {x + 0.3, x + 0.9};
        EXPECT_EQ(point_in_tri(two_thirds, start, third, end), 3) << x;
        EXPECT_EQ(point_in_tri(start, third, two_thirds, end), 3) << x;
    }
}

TEST(PointInPolygon, OutlineWithTolerance) {
    const outline box = {0, 0, 0, 2, 1, 0};
    const vector on_edge = {2, 0.5, 100}, above = {1, 1.05, 0};
    EXPECT_EQ(point_within_outline(box, on_edge, 0), 0);
    EXPECT_EQ(point_within_outline(box, on_edge, 1e-9), 1);
    EXPECT_EQ(point_within_outline(box, above, 0.01), 0);
    EXPECT_EQ(point_within_outline(box, above, 0.1), 1);
}

TEST(PolygonSense, FollowsTheOrderOfTheCorners) {
    samples random;
    for (int i = 0; i < 500; i++) {
        const int n = random.whole(3, 30);
        std::vector<double> points = star(random, n, 0, 0, 0.5, 5);
        EXPECT_EQ(dir_of_poly(n, corners(points)), 0);
        std::reverse(points.begin(), points.end()); // x, y, z become z, y, x: turned round and mirrored
        for (int k = 0; k <= n; k++)
            std::swap(points[3 * k], points[3 * k + 2]);
        EXPECT_EQ(dir_of_poly(n, corners(points)), 1);
    }
    const vector level[] = {{0, 1, 0}, {1, 1, 0}, {2, 1, 0}, {0, 1, 0}};
    EXPECT_EQ(dir_of_poly(3, level), -1);
    EXPECT_EQ(dir_of_poly(0, level), -1);
    EXPECT_EQ(dir_of_poly(4, square), 0);
}

// Four loops in each other: counter-clockwise ones are right at even depths only.
TEST(PolygonSense, AlternatesWithNesting) {
    samples random;
    constexpr int count = 5, mask = 4;
    std::vector<double> points[count];
    int flags[count], expected[] = {1, 1 | mask, 1, 1 | mask, 5};
    poly_loop loops[count];
    for (int i = 0; i < count; i++) {
        points[i] = star(random, 8, 0, 0, 10 - 2 * i, 10 - 2 * i);
        loops[i] = {8, &flags[i], corners(points[i])};
    }
    loops[4].m = 2;
    std::fill_n(flags, count, 5);
    test_poly(loops, count, 1, mask);
    EXPECT_THAT(flags, ::testing::ElementsAreArray(expected));
    test_poly(loops, count, 0, mask);
    EXPECT_THAT(flags, ::testing::ElementsAre(1, 1, 1, 1, 5));
}

TEST(PolygonSense, OfAHoleThatTouchesItsOutline) {
    const vector outside[] = {{0, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}};
    const vector holes[][4] = {{{10, 5}, {7, 3}, {7, 7}, {10, 5}}, // clockwise, from each corner
                               {{7, 3}, {7, 7}, {10, 5}, {7, 3}},
                               {{7, 7}, {10, 5}, {7, 3}, {7, 7}},
                               {{10, 7}, {10, 3}, {7, 5}, {10, 7}},  // an edge on the outline
                               {{0, 5}, {10, 10}, {10, 0}, {0, 5}}}; // all corners on the outline
    for (const auto &hole : holes) {
        int flags[2] = {1, 1};
        const poly_loop loops[] = {{4, &flags[0], outside}, {3, &flags[1], hole}};
        test_poly(loops, 2, 1, 1);
        EXPECT_THAT(flags, testing::ElementsAre(0, 0)) << hole[0][0] << ' ' << hole[0][1];
    }
}
