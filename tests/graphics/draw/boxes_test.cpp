#include "graphics/draw/boxes.h"

#include "graphics/clip.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

static const outline box = {0, 0, 0, 10, 6, 0};

static bool lies_inside(double x, double y, double margin) {
    return x > -margin && x < 10 + margin && y > -margin && y < 6 + margin;
}

TEST(Boxes, MeetLinesThatPassThroughThem) {
    std::mt19937 random(3);
    std::uniform_real_distribution<double> x(-8, 18), y(-6, 12);
    for (int n = 0; n < 20000; ++n) {
        const vector p = {x(random), y(random)}, q = {x(random), y(random)};
        bool touches = false, comes_near = false;
        for (int i = 0; i <= 200; ++i) {
            const double t = i / 200.0, at[2] = {p[0] + t * (q[0] - p[0]), p[1] + t * (q[1] - p[1])};
            touches |= lies_inside(at[0], at[1], 0);
            comes_near |= lies_inside(at[0], at[1], 0.1);
        }
        const int answer = edge_x_outline(p, q, box);
        ASSERT_TRUE(answer || !touches) << n;
        ASSERT_TRUE(!answer || comes_near) << n;
    }
}

TEST(Boxes, HaveACommonPart) {
    const outline other = {5, -1, 3, 20, 2, 9}, beside = {10, 0, 0, 12, 6, 0};
    outline common;
    ASSERT_TRUE(intersect_outlines_2d(box, other, common));
    EXPECT_THAT(common, testing::ElementsAre(5, 0, 3, 10, 2, 0)); // in z there is a gap from 0 to 3
    EXPECT_FALSE(intersect_outlines_2d(box, beside, common));
}

TEST(ArcsInRectangles, AreFoundWhereverTheyStart) {
    constexpr double turn = 2 * std::numbers::pi;
    std::mt19937 random(4);
    std::uniform_real_distribution<double> x(-3, 13), y(-3, 9), size(0.1, 9), angle(-turn, turn), sweep(0.01, turn);
    const auto pick = [&](int first, int last) { return first + static_cast<int>(random() % (last - first + 1)); };
    for (int n = 0; n < 20000; ++n) {
        // Every second one has its centre or ends on sides and corners, or touches them.
        const bool is_round = n % 2;
        const double center[2] = {is_round ? pick(-3, 13) : x(random), is_round ? pick(-3, 9) : y(random)};
        const double radius = is_round ? pick(1, 9) : size(random);
        const double start = is_round ? pick(-8, 8) * turn / 8 : angle(random);
        const double end = start + (is_round ? pick(1, 8) * turn / 8 : sweep(random));
        angle_range pieces[most_arc_pieces];
        const int count = arcsegs_in_rectangle(center, radius, start, end, box, pieces);
        ASSERT_TRUE(count >= 0 && count <= most_arc_pieces);
        for (int i = 1; i < 100; ++i) {
            const double a = start + (end - start) * i / 100;
            const double at[2] = {center[0] + radius * std::cos(a), center[1] + radius * std::sin(a)};
            const bool is_shown = std::any_of(pieces, pieces + count, [&](const angle_range &piece) {
                const double from_start = std::remainder(a - (piece.start + piece.end) / 2, turn);
                return std::fabs(from_start) <= (piece.end - piece.start) / 2 + 1e-9;
            });
            ASSERT_TRUE(is_shown || !lies_inside(at[0], at[1], -1e-6)) << n;
            ASSERT_TRUE(!is_shown || lies_inside(at[0], at[1], 1e-6)) << n;
        }
    }
}

TEST(ArcsInRectangles, NeedAnExtent) {
    const double center[2] = {5, 3};
    const outline flat = {0, 3, 0, 10, 3, 0};
    angle_range pieces[most_arc_pieces];
    EXPECT_EQ(arcsegs_in_rectangle(center, 1, 0, 2 * std::numbers::pi, box, pieces), 1);
    EXPECT_EQ(pieces[0].end - pieces[0].start, 2 * std::numbers::pi);
    EXPECT_EQ(arcsegs_in_rectangle(center, 0, 0, 1, box, pieces), -1);
    EXPECT_EQ(arcsegs_in_rectangle(center, HUGE_VAL, 0, 1, box, pieces), -1);
    EXPECT_EQ(arcsegs_in_rectangle(center, 1, 1, 1, box, pieces), -1);
    EXPECT_EQ(arcsegs_in_rectangle(center, 1, 0, 7, box, pieces), -1);
    EXPECT_EQ(arcsegs_in_rectangle(center, 1, 0, std::nan(""), box, pieces), -1);
    EXPECT_EQ(arcsegs_in_rectangle(center, 1, 0, 1, flat, pieces), -1);
    EXPECT_EQ(arcsegs_in_rectangle(center, 1, 1e17, 1e17 + 16, box, pieces), -1);
}
