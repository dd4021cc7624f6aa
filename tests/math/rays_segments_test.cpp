#include "math/rays_segments.h"

#include "samples.h"

#include <algorithm>

using ::testing::ElementsAre;

TEST(Rays, MeetWhereTheyAreNearest) {
    const double along_x[] = {-1, 0, 0, 1, 0, 0}, along_y[] = {0, -2, 0, 0, 1, 0};
    double t1, t2;
    EXPECT_EQ(ray_x_ray(along_x, along_y, &t1, &t2), 0);
    EXPECT_EQ(t1, 1);
    EXPECT_EQ(t2, 2);

    samples random;
    for (int i = 0; i < 2000; ++i) {
        double ray1[6], ray2[6];
        vector p1, p2, between;
        random.fill(3, ray1);
        random.fill(3, ray2);
        random.direction(ray1 + 3);
        random.direction(ray2 + 3);
        if (std::abs(dot(ray1 + 3, ray2 + 3)) > 0.999) continue;
        ASSERT_EQ(ray_x_ray(ray1, ray2, &t1, &t2), 0);
        move_point(ray1, t1, ray1 + 3, p1);
        move_point(ray2, t2, ray2 + 3, p2);
        vsub3(p1, p2, between);
        EXPECT_NEAR(dot(between, ray1 + 3), 0, 1e-10);
        EXPECT_NEAR(dot(between, ray2 + 3), 0, 1e-10);

        vector found1, found2, normal, point;
        double parameters[2], distance;
        ASSERT_EQ(closest_pnts_of_rays(ray1, ray1 + 3, ray2, ray2 + 3, found1, found2, parameters, &distance, normal),
                  0);
        EXPECT_THAT(found1, near(p1, 1e-9));
        EXPECT_THAT(found2, near(p2, 1e-9));
        EXPECT_NEAR(distance, vector_length(between), 1e-9);
        move_point(found1, distance, normal, found1);
        EXPECT_THAT(found1, near(p2, 1e-9));
        scvec(5, ray1 + 3, ray1 + 3);
        ASSERT_EQ(ray_x_ray_point(ray1, ray1 + 3, ray2, ray2 + 3, point), 0);
        EXPECT_THAT(point, near(p1, 1e-9));
    }
}

TEST(Rays, ParallelOnesDontMeet) {
    const double sine = std::sin(0.005), cosine = std::cos(0.005);
    const double ray1[] = {0, 0, 0, 1, 0, 0}, ray2[] = {0, 1, 0, cosine, -sine, 0},
                 unknown[6] = {0, 0, 0, not_a_number};
    double t1 = 9, t2 = 9, parameters[2], distance;
    EXPECT_EQ(ray_x_ray(ray1, ray2, &t1, &t2), 1);
    EXPECT_EQ(t1, 9);
    EXPECT_EQ(ray_x_ray_GOOD(ray1, ray2, &t1, &t2), 0);
    EXPECT_NEAR(t1, cosine / sine, 1e-8);
    EXPECT_EQ(ray_x_ray_GOOD(ray1, ray1, &t1, &t2), 1);
    EXPECT_EQ(ray_x_ray_GOOD(ray1, unknown, &t1, &t2), 1);
    const vector p = {7, 3, 4}, x = {1, 0, 0}, nothing = {};
    vector a, b, normal;
    EXPECT_EQ(closest_pnts_of_rays(nothing, x, p, x, a, b, parameters, &distance, normal), math_parallel);
    EXPECT_DOUBLE_EQ(distance, 5);
    EXPECT_EQ(ray_x_ray_point(nothing, x, p, nothing, a), math_degenerate);
    EXPECT_EQ(ray_x_ray_point(nothing, x, p, x, a), 1);
}

TEST(Rays, NearestPointsMayReplaceThoseOfTheLines) {
    const vector x = {1, 0, 0}, y = {0, 1, 0};
    vector p = {5, 0, 0}, q = {0, 7, 3}, normal;
    double parameters[2], distance;
    EXPECT_EQ(closest_pnts_of_rays(p, x, q, y, q, p, parameters, &distance, normal), 0);
    EXPECT_THAT(q, ElementsAre(0, 0, 0));
    EXPECT_THAT(p, ElementsAre(0, 0, 3));
}

TEST(Rays, LinesInThePlane) {
    const double p[] = {0, 0}, d[] = {2, 0}, q[] = {3, 1}, e[] = {0, -1};
    double out[2] = {9, 9};
    EXPECT_EQ(int_2segs(p, d, q, e, out), 0);
    EXPECT_THAT(out, ElementsAre(1.5, 1));
    EXPECT_EQ(int_2segs(p, d, q, d, out), 1);
    EXPECT_THAT(out, ElementsAre(1.5, 1));
}

TEST(RayAndBox, EnterAndExit) {
    const double r = std::sqrt(0.5);
    const struct {
        double x, y, dx, dy;
        int status;
        double enter, exit;
    } cases[] = {
        {-1, 0.5, 1, 0, 0, 1, 2},                       // across
        {0.5, 0.5, 0, 1, 0, -0.5, 0.5},                 // from inside
        {-1, -1, r, r, 0, std::sqrt(2), std::sqrt(8)},  // through two corners
        {-1, 0, 1, 0, 0, 1, 2},                         // along an edge
        {-1, 1, r, r, 41, 9, 9},                        // beside
        {-1, 5, 1, 0, 41, 9, 9},                        // far away
        {-1, 0, r, r, 0, std::sqrt(2), std::sqrt(2)},   // a corner only
        {-1, 0.999, 0.99999, 0.0044721, 41, 9, 9},      // just above a corner
        {-1, 0.9935, 0.99999, 0.0044721, 0, 1, 1.4535}, // at a small angle, out through the upper edge
        {0, 0, 0, 0, 41, 9, 9},
        {0, 0, not_a_number, 1, 41, 9, 9},
    };
    for (const auto &c : cases) {
        double ray[] = {c.x, c.y, 7, c.dx, c.dy, 7}, enter = 9, exit = 9;
        vector low = {0, 0, 7}, high = {1, 1, 7};
        SCOPED_TRACE(::testing::Message() << c.x << ", " << c.y << " along " << c.dx << ", " << c.dy);
        EXPECT_EQ(ray_x_box(ray, low, high, &enter, &exit), c.status);
        EXPECT_NEAR(enter, c.enter, 1e-3);
        EXPECT_NEAR(exit, c.exit, 1e-3);
        EXPECT_EQ(ray[2] + ray[5] + low[2] + high[2], 0);
    }
}

TEST(RayAndBox, AreApartWhenTheBoxLiesOnOneSide) {
    const outline box = {0, 0, 0, 2, 1, 0};
    const struct {
        double ray[6];
        double tolerance;
        int meet;
    } cases[] = {
        {{-1, 0.5, 0, 1, 0, 0}, 0, 1},   {{5, 0.5, 0, 1, 0, 0}, 0, 1},    {{-1, 1.5, 0, 1, 0, 0}, 0, 0},
        {{-1, 1.5, 0, 1, 0, 0}, 0.6, 1}, {{-1, 1, 0, 1, 0, 0}, 0, 1},     {{-1, 0, 0, -1, 0, 0}, 0, 1},
        {{0, -1, 0, 0.6, 0.8, 0}, 0, 1}, {{2, -1, 0, 0.6, 0.8, 0}, 0, 0},
    };
    for (const auto &c : cases)
        EXPECT_EQ(ray_x_outline_2d(c.ray, box, c.tolerance), c.meet);
}

TEST(Segments, GoThroughTheFacesOfABox) {
    const vector low = {0, 0, 0}, high = {1, 1, 1};
    const struct {
        vector start, end;
        int count;
        double t[2];
    } cases[] = {
        {{-1, 0.5, 0.5}, {3, 0.5, 0.5}, 2, {0.25, 0.5}}, {{3, 0.5, 0.5}, {-1, 0.5, 0.5}, 2, {0.5, 0.75}},
        {{-1, 1, 0.5}, {1, -1, 0.5}, 1, {0.5, 9}}, // an edge
        {{-1, -1, -1}, {3, 3, 3}, 2, {0.25, 0.5}}, // two corners
        {{0.2, 0.2, 0.2}, {0.8, 0.5, 0.5}, 0, {9, 9}},   {{0.5, 0.5, 0.5}, {0.5, 0.5, 2.5}, 1, {0.25, 9}},
        {{-1, 2, 0.5}, {3, 2, 0.5}, 0, {9, 9}},          {{-1, not_a_number, 0.5}, {3, 0, 0.5}, 0, {9, 9}},
    };
    for (const auto &c : cases) {
        double t[2] = {9, 9};
        EXPECT_EQ(seg_x_box_3d(c.start, c.end, low, high, t), c.count);
        EXPECT_THAT(t, near(c.t));
    }
}

TEST(Segments, MeetInThePlane) {
    const struct {
        double a[4], b[4];
        int meet;
        double t_a, t_b;
    } cases[] = {
        {{0, 0, 1, 1}, {0, 1, 1, 0}, 1, 0.5, 0.5},
        {{0, 0, 1, 1}, {0, 3, 1, 2}, 0, 9, 9},
        {{0, 0, 2, 0}, {1, 0, 1, 5}, 1, 0.5, 0},   // touching
        {{0, 0, 2, 0}, {1, 0, 3, 0}, 1, 0.5, 0},   // overlapping
        {{0, 0, 2, 0}, {-1, 0, 1, 0}, 1, 0.5, 1},  // overlapping
        {{1, 0, 2, 0}, {0, 0, 4, 0}, 1, 1, 0.5},   // one within the other
        {{0, 0, 2, 0}, {3, 0, 5, 0}, 0, 9, 9},     // in line, apart
        {{0, 0, 2, 0}, {0, 1, 2, 1}, 0, 9, 9},     // side by side
        {{1, 1, 1, 1}, {1, 1, 1, 1}, 1, 0.5, 0.5}, // points
        {{1, 1, 1, 1}, {1, 2, 1, 2}, 0, 9, 9},
        {{1, 0, 1, 0}, {0, 0, 4, 0}, 1, 1, 0.25}, // a point on a segment
        {{0, 0, not_a_number, 0}, {0, 0, 4, 0}, 0, 9, 9},
    };
    for (const auto &c : cases) {
        double t_a = 9, t_b = 9;
        EXPECT_EQ(seg_x_seg_par(c.a, c.a + 2, c.b, c.b + 2, &t_a, &t_b), c.meet);
        EXPECT_EQ(t_a, c.t_a);
        EXPECT_EQ(t_b, c.t_b);
        EXPECT_EQ(seg_x_seg(c.b, c.b + 2, c.a, c.a + 2), c.meet);
    }
}

// Rounding puts the ends a little beside their common line.
TEST(Segments, OverlapAnywhereOnALine) {
    samples random;
    for (int i = 0; i < 20000; ++i) {
        double origin[2], along[2], t[4], ends[4][2], t_a, t_b;
        random.fill(2, origin, i % 2 ? 1 : 10000);
        random.fill(2, along, i % 4 < 2 ? 100 : 10000);
        for (int k = 0; k < 4; ++k) {
            t[k] = random.number(0, 1);
            for (int axis = 0; axis < 2; ++axis)
                ends[k][axis] = origin[axis] + t[k] * along[axis];
        }
        const auto [a_low, a_high] = std::minmax(t[0], t[1]);
        const auto [b_low, b_high] = std::minmax(t[2], t[3]);
        const bool overlap = a_low <= b_high && b_low <= a_high;
        ASSERT_EQ(seg_x_seg_par(ends[0], ends[1], ends[2], ends[3], &t_a, &t_b), overlap) << i;
        if (!overlap) continue;
        EXPECT_NEAR(t[0] + t_a * (t[1] - t[0]), t[2] + t_b * (t[3] - t[2]), 1e-5) << i;
    }
}

TEST(Segments, MeetARectangleTheSameWayInBothSenses) {
    const double unit[] = {0, 0, 1, 1};
    const struct {
        double start[2], end[2];
        int meet;
    } cases[] = {
        {{0.2, 0.2}, {0.3, 0.8}, 1}, {{-1, 0.5}, {2, 0.5}, 1}, {{-0.5, 0.4}, {0.4, -0.6}, 0},
        {{1, 0.5}, {2, 0.5}, 1},     {{-1, 1}, {2, 1}, 1},     {{-1, 1}, {1, 3}, 0},
        {{-1, 0}, {1, 2}, 1},        {{2, 0}, {3, 1}, 0},      {{0.5, 0.5}, {0.5, 0.5}, 1},
        {{1.5, 0.5}, {1.5, 0.5}, 0},
    };
    for (const auto &[start, end, meet] : cases) {
        EXPECT_EQ(seg_x_rect(start, end, unit), meet);
        EXPECT_EQ(seg_x_rect(end, start, unit), meet);
    }
    // On a coarse lattice, where touching is common, against the four edges and the inside.
    samples random;
    for (int i = 0; i < 5000; ++i) {
        const double start[] = {1.0 * random.whole(-2, 6), 1.0 * random.whole(-2, 6)},
                     end[] = {1.0 * random.whole(-2, 6), 1.0 * random.whole(-2, 6)}, box[] = {0, 0, 4, 3};
        const double corners[][2] = {{0, 0}, {4, 0}, {4, 3}, {0, 3}, {0, 0}};
        bool meet = start[0] >= 0 && start[0] <= 4 && start[1] >= 0 && start[1] <= 3;
        for (int k = 0; k < 4; ++k)
            meet = meet || seg_x_seg(start, end, corners[k], corners[k + 1]);
        EXPECT_EQ(seg_x_rect(start, end, box), meet);
    }
}
