#include "graphics/draw/clipping/polygon_clipping.h"

#include "math/polygon_tests.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

namespace {

const outline window = {0, 0, 0, 100, 60, 0};

struct point {
    vector at;
};

bool holds(const vector *polygon, int count, const vector p) {
    if (!count) return false;
    std::vector<point> closed;
    for (int i = 0; i <= count; ++i)
        closed.push_back({polygon[i % count][0], polygon[i % count][1], 0});
    return pnt_in_poly(p, count + 1, &closed[0].at);
}

// Compares with the polygon itself at points all over the window.
void expect_common_part(const std::vector<point> &polygon, int grid) {
    const vector *left;
    const int count = clip_poly_to_window(&polygon[0].at, static_cast<int>(polygon.size()), window, &left);
    for (int i = 0; i < count; ++i)
        ASSERT_TRUE(left[i][0] > -1e-9 && left[i][0] < 100 + 1e-9 && left[i][1] > -1e-9 && left[i][1] < 60 + 1e-9);
    for (int i = 1; i < grid; ++i)
        for (int k = 1; k < grid; ++k) {
            const vector p = {100.0 * i / grid + 0.01234, 60.0 * k / grid - 0.00567, 0};
            ASSERT_EQ(holds(left, count, p), holds(&polygon[0].at, static_cast<int>(polygon.size()), p))
                << p[0] << ' ' << p[1];
        }
}

} // namespace

TEST(PolygonClipping, KeepsWhatLiesInTheWindow) {
    std::mt19937 random(2);
    std::uniform_real_distribution<double> x(-80, 180), y(-60, 120);
    const auto on_grid = [](double coordinate) { return 20 * std::round(coordinate / 20); };
    for (int n = 0; n < 300; ++n) {
        std::vector<point> polygon(3 + n % 40);
        for (point &p : polygon) {
            p = {x(random), y(random), 7};
            if (n % 2) p = {on_grid(p.at[0]), on_grid(p.at[1]), 7}; // corners and edges on those of the window
        }
        expect_common_part(polygon, 12);
        if (HasFatalFailure()) FAIL() << n;
    }
}

TEST(PolygonClipping, LeavesMorePointsThanThereWereWhereAPolygonZigzags) {
    std::vector<point> comb;
    for (int i = 0; i < 198; ++i)
        comb.push_back({i % 2 ? 30.0 : -30.0, 0.25 * i + 2, 0});
    comb.push_back({200, 55, 0});
    comb.push_back({200, 1, 0});
    const vector *left;
    EXPECT_GT(clip_poly_to_window(&comb[0].at, 200, window, &left), 290);
    expect_common_part(comb, 40);
}

TEST(PolygonClipping, LeavesNothingOfWhatHasNoPlace) {
    const vector *left;
    const vector beside[] = {{-5, 0}, {-1, 60}, {0, 30}}, broken[] = {{1, 1}, {50, std::nan("")}, {50, 50}},
                 endless[] = {{1, 1}, {HUGE_VAL, 30}, {50, 50}}, inside[] = {{1, 1}, {50, 1}, {50, 50}};
    const outline flat = {0, 30, 0, 100, 30, 0};
    EXPECT_EQ(clip_poly_to_window(beside, 3, window, &left), 0);
    EXPECT_EQ(clip_poly_to_window(broken, 3, window, &left), 0);
    EXPECT_EQ(clip_poly_to_window(endless, 3, window, &left), 0);
    EXPECT_EQ(clip_poly_to_window(inside, 0, window, &left), 0);
    EXPECT_EQ(clip_poly_to_window(inside, 3, flat, &left), 0);
    EXPECT_EQ(clip_poly_to_window(inside, 3, window, &left), 3);
}
