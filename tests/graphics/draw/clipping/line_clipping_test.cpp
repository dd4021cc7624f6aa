#include "graphics/draw/clipping/line_clipping.h"

#include <gmock/gmock.h>

#include <array>
#include <cmath>
#include <limits>
#include <random>

static const outline window = {0, 0, 0, 100, 60, 0};

static bool lies_inside(const double *p, double margin) {
    return p[0] >= -margin && p[0] <= 100 + margin && p[1] >= -margin && p[1] <= 60 + margin;
}

constexpr double rounding = 1e-9;

TEST(LineClipping, KeepsWhatLiesInTheWindow) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> x(-80, 180), y(-60, 120);
    // Every second line runs from edge to edge, along one or through corners, as far as rounding lets it.
    const auto on_grid = [&](int first, int last) {
        const double place = 10 * (first + static_cast<int>(random() % (last - first + 1)));
        return place + (random() % 4 ? 0 : random() % 2 ? 1e-14 : -1e-14);
    };
    for (int n = 0; n < 20000; ++n) {
        const auto random_end = [&](double z) -> std::array<double, 3> {
            if (n % 2) return {on_grid(-2, 12), on_grid(-2, 8), z};
            return {x(random), y(random), z};
        };
        const std::array<double, 3> ends[] = {random_end(1), random_end(2)};
        const double *const from = ends[0].data(), *const to = ends[1].data();
        vector new_from, new_to;
        const clip_result result = clip_line_to_window(nullptr, from, to, new_from, new_to, window);
        const double d[2] = {to[0] - from[0], to[1] - from[1]}, length = std::hypot(d[0], d[1]);
        if (length <= rounding) continue;
        const auto place_of = [&](const double *p) {
            return ((p[0] - from[0]) * d[0] + (p[1] - from[1]) * d[1]) / length;
        };
        double start = 1, end = 0;
        if (result != clip_nothing) {
            start = place_of(new_from);
            end = place_of(new_to);
            ASSERT_TRUE(lies_inside(new_from, rounding) && lies_inside(new_to, rounding)) << n;
            ASSERT_LE(start, end) << n;
            ASSERT_EQ(new_from[2], 1);
            ASSERT_EQ(new_to[2], 2);
        }
        for (int i = 0; i <= 20; ++i) {
            const double p[2] = {from[0] + d[0] * i / 20, from[1] + d[1] * i / 20}, place = length * i / 20;
            ASSERT_TRUE((place >= start - rounding && place <= end + rounding) || !lies_inside(p, -rounding))
                << n << ": " << p[0] << ' ' << p[1];
        }
    }
}

TEST(LineClipping, SaysWhichEndsMoved) {
    constexpr double infinity = std::numeric_limits<double>::infinity(), no_number = std::nan("");
    const struct {
        vector from, to;
        clip_result result;
        double x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    } cases[] = {
        {{0, 0}, {100, 60}, clip_whole, 0, 0, 100, 60},
        {{-50, 10}, {50, 10}, clip_start_moved, 0, 10, 50, 10},
        {{50, 10}, {50, 90}, clip_end_moved, 50, 10, 50, 60},
        {{150, 30}, {-50, 30}, clip_both_moved, 100, 30, 0, 30},
        {{99.9, 20}, {100.3, 90}, clip_end_moved, 99.9, 20, 100, 37.5},
        {{-50, 70}, {150, 70}, clip_nothing},
        {{-10, 9.9}, {9.9, -10}, clip_nothing},                      // passes the corner
        {{-0.2, 0.3}, {0.3, -0.2}, clip_both_moved, 0, 0.1, 0.1, 0}, // cuts it
        {{-0.1, 1}, {0.1, 1}, clip_start_moved, 0, 1, 0.1, 1},
        {{-1e5, -1e5}, {50, 50}, clip_start_moved, 0, 0, 50, 50}, // through the corner
        {{50, 30}, {infinity, 30}, clip_nothing},
        {{50, 30}, {no_number, 30}, clip_nothing},
        {{-infinity, 30}, {infinity, 30}, clip_nothing},
        {{-1e300, 30}, {1e300, 30}, clip_both_moved, 0, 30, 100, 30},
    };
    for (const auto &line : cases) {
        vector from, to;
        ASSERT_EQ(clip_line_to_window(nullptr, line.from, line.to, from, to, window), line.result)
            << line.from[0] << ' ' << line.from[1];
        if (line.result == clip_nothing) continue;
        EXPECT_NEAR(from[0], line.x1, 1e-9);
        EXPECT_NEAR(from[1], line.y1, 1e-9);
        EXPECT_NEAR(to[0], line.x2, 1e-9);
        EXPECT_NEAR(to[1], line.y2, 1e-9);
    }
}

// Half a pixel doesn't show: a line that is nearly upright is cut in one direction, and a corner isn't cut off.
TEST(LineClipping, IsGoodToHalfAPixelOnTheDevice) {
    const float_point low = {99.9F, 20, 0}, high = {100.3F, 90, 0}, left = {-0.2F, 0.3F, 0}, below = {0.3F, -0.4F, 0};
    float_point from, to;
    EXPECT_EQ(clip_line_to_window_float(nullptr, low, high, from, to, window), clip_end_moved);
    EXPECT_THAT(to, testing::ElementsAre(100.3F, 60, 0));
    EXPECT_EQ(clip_line_to_window_float(nullptr, left, below, from, to, window), clip_nothing);

    const float_point above = {60, 90, 0}, beside = {-1e-16F, 30, 0}; // an end that only rounding has put outside
    EXPECT_EQ(clip_line_to_window_float(nullptr, above, beside, from, to, window), clip_both_moved);
    EXPECT_THAT(from, testing::ElementsAre(30, 60, 0));
}
