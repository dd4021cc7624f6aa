#include "graphics/draw/clipping/boundaries.h"

#include "graphics/draw/recording_window.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"
#include "math/vectors.h"

#include <gmock/gmock.h>

#include <cmath>
#include <random>

namespace {

void add_box(double x1, double y1, double x2, double y2, int id = 0) {
    const vector corners[] = {{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}, {x1, y1}};
    setup_clip(5, corners, id);
}

class ClippingBoundaries : public testing::Test {
protected:
    ~ClippingBoundaries() override { finish_clip(); }

    polylines cut(const std::vector<std::array<double, 2>> &points) {
        polylines line, left;
        for (const auto &[x, y] : points) {
            const vector point = {x, y, 3};
            line.count() ? line.add(point) : line.start(point);
        }
        cut_to_boundaries(line.points(), line.point_count(), &left);
        return left;
    }
    // The ends of the pieces of a level line.
    std::vector<double> cut_level(double y, double x1 = -100, double x2 = 200) {
        const polylines left = cut({{x1, y}, {x2, y}});
        std::vector<double> ends;
        for_each_polyline(left, [&](const vector *points, int count) {
            ends.push_back(std::round(points[0][0]));
            ends.push_back(std::round(points[count - 1][0]));
        });
        return ends;
    }
};

bool lies_on(const polylines &lines, const vector p, double tolerance) {
    bool found = false;
    for_each_polyline(lines, [&](const vector *points, int count) {
        for (int i = 0; i + 1 < count; ++i) {
            const double whole = dist2d(points[i], points[i + 1]);
            found |= dist2d(points[i], p) + dist2d(p, points[i + 1]) <= whole + tolerance;
        }
    });
    return found;
}

} // namespace

TEST_F(ClippingBoundaries, ShowWhatLiesInThemButNotInTheirHoles) {
    const vector star[] = {{50, 100}, {35, 60}, {0, 50}, {35, 40}, {50, 0}, {65, 40}, {100, 50}, {65, 60}, {50, 100}};
    setup_clip(9, star, 1);
    add_box(45, 45, 55, 55, 2);
    std::mt19937 random(5);
    std::uniform_real_distribution<double> anywhere(-20, 120);
    for (const int keeps_inside : {1, 0}) {
        set_clip_inside(keeps_inside, 0);
        for (int n = 0; n < 4000; ++n) {
            const bool hits_corners = n % 2;
            const auto coordinate = [&] {
                return hits_corners ? static_cast<int>(random() % 28) * 5 - 20 : anywhere(random);
            };
            std::vector<std::array<double, 2>> points(2 + n % 5);
            for (auto &point : points)
                point = {coordinate(), coordinate()};
            const polylines left = cut(points);
            for (std::size_t i = 0; i + 1 < points.size(); ++i)
                for (int k = 1; k < 20; ++k) {
                    const double t = k / 20.0;
                    const vector p = {points[i][0] + t * (points[i + 1][0] - points[i][0]),
                                      points[i][1] + t * (points[i + 1][1] - points[i][1])};
                    const int where = point_inside_clip_boundary(p, 0);
                    if (where == -1) continue; // what lies there may end there
                    ASSERT_EQ(lies_on(left, p, 1e-9), where == keeps_inside) << n << ": " << p[0] << ' ' << p[1];
                }
        }
    }
}

TEST_F(ClippingBoundaries, CutLinesThatTouchTheirCorners) {
    const vector diamond[] = {{0, 50}, {50, 0}, {100, 50}, {50, 100}, {0, 50}};
    setup_clip(5, diamond, 0);
    EXPECT_THAT(cut_level(50), testing::ElementsAre(0, 100)); // through two corners
    EXPECT_THAT(cut_level(50, 0, 100), testing::ElementsAre(0, 100));
    EXPECT_THAT(cut_level(0), testing::IsEmpty()); // past one
    EXPECT_THAT(cut_level(100), testing::IsEmpty());
    set_clip_inside(0, 0);
    EXPECT_THAT(cut_level(0), testing::ElementsAre(-100, 200)); // joined where it touches
}

TEST_F(ClippingBoundaries, NeverShowWhatRunsAlongThem) {
    add_box(0, 0, 100, 100);
    EXPECT_THAT(cut_level(100), testing::IsEmpty());
    const vector on_top = {50, 100};
    EXPECT_EQ(point_inside_clip_boundary(on_top, 0), -1);
}

TEST_F(ClippingBoundaries, SurviveWhatIsNoNumber) {
    add_box(0, 0, 100, 100);
    for (const double broken : {std::nan(""), HUGE_VAL, -HUGE_VAL, 1e308})
        cut({{10, 10}, {broken, 20}, {30, broken}, {40, 150}, {broken, broken}});
    EXPECT_THAT(cut_level(50), testing::ElementsAre(0, 100));
}

TEST_F(ClippingBoundaries, ApplyOneAfterTheOther) {
    EXPECT_THAT(cut_level(50), testing::ElementsAre(-100, 200)); // none yet
    add_box(0, 0, 100, 100);
    move_to_new_clip();
    add_box(30, 0, 40, 100);
    set_clip_inside(0, 1);
    EXPECT_THAT(cut_level(50), testing::ElementsAre(0, 30, 40, 100));
    const outline beside = {200, 0, 0, 210, 10, 0}, within = {35, 10, 0, 36, 11, 0};
    EXPECT_EQ(outline_outside_clip_boundary(beside), 1);
    EXPECT_EQ(outline_outside_clip_boundary(within), 0);
    set_clip_inside(1, 7); // there is no such set
}

TEST_F(ClippingBoundaries, AreDrawnPieceByPieceBetweenTheCrossingsOfWhatIsInThem) {
    recording_window window;
    enter_window(&window);
    add_box(0, 0, 100, 100, 8);
    set_drawing_a_part(1);
    cut_level(25);
    cut({{-100, 75}, {200, 75}});
    set_drawing_a_part(0);

    const auto leaves_out_middle = [](const vector middle, std::intptr_t low, std::intptr_t high) -> int {
        return middle[1] > low && middle[1] < high;
    };
    turn_hilite_on(0);
    clip_draw_border(leaves_out_middle, 30, 70, 8);
    EXPECT_TRUE(get_hilite_mode());
    turn_hilite_off(0);
    double length = 0;
    for (const auto &line : window.polylines)
        for (std::size_t i = 0; i + 1 < line.size(); ++i)
            length += std::hypot(line[i][0] - line[i + 1][0], line[i][1] - line[i + 1][1]);
    EXPECT_NEAR(length, 400 - 2 * 50, 1e-3);

    vector ends[2], direction;
    ASSERT_EQ(get_half_view_border_ends(ends, direction), 1);
    EXPECT_THAT(ends[0], testing::ElementsAre(100, 25, 0));
    EXPECT_THAT(ends[1], testing::ElementsAre(0, 25, 0));
    EXPECT_THAT(direction, testing::ElementsAre(0, 1, 0));

    std::vector<saved_breaks> saved;
    preserve_clip_breaks(&saved);
    finish_clip();
    add_box(0, 0, 100, 100, 8);
    EXPECT_EQ(get_half_view_border_ends(ends, direction), 0);
    restore_clip_breaks(&saved);
    EXPECT_EQ(get_half_view_border_ends(ends, direction), 1);

    preserve_clip_breaks(&saved);
    finish_clip();
    const vector one_side[] = {{0, 0}, {100, 0}};
    setup_clip(2, one_side, 8);
    restore_clip_breaks(&saved); // on sides that are gone
    EXPECT_EQ(get_half_view_border_ends(ends, direction), 0);

    window.polylines.clear();
    clip_draw_border(nullptr, 0, 0, 9);
    EXPECT_TRUE(window.polylines.empty());
    enter_window(nullptr);
}
