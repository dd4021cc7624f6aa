#include "geometry/relations/lines_and_circles.h"

#include "geometry/sample_entities.h"
#include "math/samples.h"

using namespace testing;

namespace {

constexpr vector origin = {0, 0, 0}, along_x = {1, 0, 0};

} // namespace

TEST(LinesAndCircles, SegmentsMeetWithinTheirEnds) {
    const vector start = {0, 0, 0}, end = {10, 0, 0};
    const struct {
        vector other_start, other_end;
        int code;
        double on_first, on_second;
    } cases[] = {
        {{4, -1, 0}, {4, 3, 0}, 0, 0.4, 0.25},      {{4, 0.05, 0}, {4, 3, 0}, 0, 0.4, -0.05 / 2.95},
        {{4, 1, 0}, {4, 3, 0}, 4, 0.4, -0.5},       {{12, -1, 0}, {12, 1, 0}, 4, 1.2, 0.5},
        {{0, 1, 0}, {10, 1, 0}, 26, 0, 0},          {{2, 0, 0}, {7, 0, 0}, 26, 0, 0},
        {{2, 1, 0}, {2, 1, 0}, 26, 0, 0},           {{not_a_number, 1, 0}, {2, 2, 0}, 26, 0, 0},
        {{-500, -4.5, 0}, {500, 4.5, 0}, 26, 0, 0}, // near to all of the first one
        {{4, -1, 70}, {4, 3, 80}, 0, 0.4, 0.25},    // only the plane counts
    };
    for (const auto &[other_start, other_end, code, on_first, on_second] : cases) {
        vector point;
        param_pair params;
        ASSERT_EQ(line_x_line_geom(start, end, other_start, other_end, 0.1, point, params), code);
        if (code == 26) continue;
        EXPECT_NEAR(params[0], on_first, 1e-12);
        EXPECT_NEAR(params[1], on_second, 1e-12);
        EXPECT_THAT(point, near({10 * on_first, 0, 0}));
    }
}

TEST(LinesAndCircles, LineAndCircle) {
    const struct {
        double y;
        int count, exact_count;
    } cases[] = {{1, 2, 2}, {1.95, 1, 2}, {2, 1, 1}, {2.05, 1, 1}, {2.15, 0, 0}};
    for (const auto &[y, count, exact_count] : cases) {
        const vector center = {3, y, 0};
        vector found[2];
        EXPECT_EQ(line_x_circ_geom(origin, along_x, center, 2, 0.1, found), count) << y;
        if (count == 1) {
            EXPECT_THAT(found[0], near({3, 0, 0}));
            EXPECT_THAT(found[1], near({3, y - 2, 0}));
        }
        ASSERT_EQ(line_x_circ_geom_low(origin, along_x, center, 2, 0.1, found), exact_count) << y;
        for (int i = 0; i < exact_count && exact_count == 2; ++i)
            EXPECT_NEAR(dist(found[i], center), 2, 1e-12);
    }
    vector found[2];
    EXPECT_EQ(line_x_circ_geom(origin, along_x, origin, 0, 0.1, found), 0);
}

TEST(LinesAndCircles, TwoCircles) {
    const struct {
        double distance, radius, other_radius;
        int count;
    } cases[] = {{5, 2, 3, 1}, {5.05, 2, 3, 1}, {5.2, 2, 3, 0}, {1, 2, 3, 1},   {1, 3, 2, 1},      {0.8, 2, 3, 0},
                 {3, 2, 3, 2}, {3, 3, 2, 2},    {0, 2, 2, 0},   {0, 2, 2.1, 0}, {1.5, 1e6, 1e6, 2}};
    for (const auto &[distance, radius, other_radius, count] : cases) {
        const vector center = {distance, 0, 0};
        for (const auto solver : {circ_x_circ_geom, circ_x_circ_geom_low}) {
            vector found[2];
            ASSERT_EQ(solver(origin, radius, center, other_radius, 0.1, found), count)
                << distance << " " << radius << " " << other_radius;
            for (int i = 0; i < count; ++i) {
                EXPECT_NEAR(dist(found[i], origin), radius, 0.1 + 1e-9 * radius);
                EXPECT_NEAR(dist(found[i], center), other_radius, 0.1 + 1e-9 * radius);
            }
            if (count == 2) {
                EXPECT_LT(found[0][1], found[1][1]) << "first the one to the right of the way to the other centre";
            }
        }
    }
}

TEST(LinesAndCircles, SegmentBesideABoxIsRejected) {
    const outline box = {0, 0, 0, 10, 10, 0};
    const struct {
        vector start, end;
        int rejected;
    } cases[] = {{{-5, 5, 0}, {15, 5, 0}, 0},
                 {{-5, 5, 0}, {-1, 9, 0}, 1},
                 {{-5, 5, 0}, {-0.2, 9, 0}, 0},
                 {{1, 11, 0}, {9, 12, 0}, 1},
                 {{-5, 1, 0}, {1, -5, 0}, 0}};
    for (const auto &[start, end, rejected] : cases)
        EXPECT_EQ(fast_intersect_reject(start, end, box, 0.1), rejected);
}

TEST(LinesAndCircles, LinesBySlopes) {
    const owned<line_ent> level = make_line({0, 1, 7}, {4, 1, 7}), upright = make_line({3, 5}, {3, 9}),
                          steep = make_line({0, 0}, {1, 1}), flat = make_line({0, 0}, {100, 1});
    vector point;
    EXPECT_EQ(intersect(level.get(), upright.get(), 1e-6, point, 0.999), 0);
    EXPECT_THAT(point, near({3, 1, 0}));
    EXPECT_EQ(intersect(level.get(), steep.get(), 1e-6, point, 0.999), 0);
    EXPECT_THAT(point, near({1, 1, 0}));
    EXPECT_EQ(intersect(level.get(), flat.get(), 1e-6, point, 0.999), 18);
    EXPECT_THAT(point, near({100, 1, 0}, 1e-9));
    EXPECT_EQ(intersect(upright.get(), upright.get(), 1e-6, point, 0.999), 18);
}
