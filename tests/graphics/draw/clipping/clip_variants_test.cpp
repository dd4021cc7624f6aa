#include "graphics/draw/clipping/clip_variants.h"

#include "graphics/clip.h"
#include "graphics/colours.h"
#include "graphics/draw/clipping/boundaries.h"
#include "graphics/draw/clipping/z_planes.h"
#include "graphics/draw/recording_window.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

using testing::ElementsAre;

// A window that clips to a rectangle from (0, 0) to (100, 60).
class ClipVariants : public testing::Test {
protected:
    recording_window window;

    ClipVariants() {
        const outline rectangle = {0, 0, 0, 100, 60, 0};
        set_rect_clip_filter(rectangle);
        set_2d_clip(1);
        window.clips = 1;
    }
    ~ClipVariants() override {
        set_rect_clip_filter(nullptr);
        set_2d_clip(0);
        set_z_clip(0);
        clear_z_clipping();
        finish_clip();
    }
    void look_through(double scale, double x, double y) {
        view_stack_entry &top = window.matrices.entries[window.matrices.top = 0];
        top = {1,
               false,
               {scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, scale, 0, x, y, 0, 1},
               {1 / scale, 0, 0, 0, 0, 1 / scale, 0, 0, 0, 0, 1 / scale, 0, -x / scale, -y / scale, 0, 1}};
    }
    double drawn_length() const {
        double length = 0;
        for (const auto &line : window.polylines)
            for (std::size_t i = 0; i + 1 < line.size(); ++i)
                length += std::hypot(line[i][0] - line[i + 1][0], line[i][1] - line[i + 1][1]);
        return length;
    }
};

TEST_F(ClipVariants, DrawLinesInTheWindowThatIsGiven) {
    const float_point from = {-50, 30, 0}, to = {50, 30, 0}, up = {50, 90, 0};
    EXPECT_EQ(clip_putlin(&window, from, to), 1);
    EXPECT_THAT(window.polylines, ElementsAre(ElementsAre(ElementsAre(0, 30, 0), ElementsAre(50, 30, 0))));
    EXPECT_EQ(window.clips, 1);
    window.polylines.clear();

    clip_move(&window, from);
    clip_draw(&window, to);
    clip_draw(&window, up);
    EXPECT_EQ(drawn_length(), 50 + 30);
}

TEST_F(ClipVariants, DrawAllFourSidesOfABox) {
    const float_point a = {10, 10, 0}, b = {200, 50, 0};
    clip_drawbox(&window, a, b);
    EXPECT_EQ(drawn_length(), 90 + 40 + 90); // the right one lies outside
    window.polylines.clear();
    const float_point c = {20, 50, 0};
    clip_drawbox(&window, a, c);
    EXPECT_EQ(drawn_length(), 100);
}

TEST_F(ClipVariants, TakePolylinesOfAnyLength) {
    std::vector<float> points;
    for (int i = 0; i < 1000; ++i)
        points.insert(points.end(), {i * 0.5f - 50, 30, 0});
    const int counts[] = {150, 850};
    clip_multi_polyline(&window, reinterpret_cast<const float_point *>(points.data()), counts, 2);
    EXPECT_NEAR(drawn_length(), 100 - 0.5, 1e-3); // nothing joins the two
}

TEST_F(ClipVariants, CutInTheViewAndNotInTheModel) {
    look_through(2, 20, 0);
    const float_point from = {-50, 10, 0}, to = {10, 10, 0}; // seen from -80 to 40
    clip_putlin(&window, from, to);
    EXPECT_THAT(window.polylines, ElementsAre(ElementsAre(ElementsAre(0, 20, 0), ElementsAre(40, 20, 0))));

    const float_point shape[] = {{-50, 5, 0}, {10, 5, 0}, {10, 10, 0}, {-50, 10, 0}};
    EXPECT_EQ(clip_filled_poly(&window, shape, 4, 5, 6), 1);
    ASSERT_EQ(window.polygons.size(), 1u);
    EXPECT_EQ(window.polygons[0].fill_color, 5);
    EXPECT_EQ(window.polygons[0].edge_color, 6);
    EXPECT_THAT(window.polygons[0].points,
                testing::UnorderedElementsAre(ElementsAre(0, 10, 0), ElementsAre(40, 10, 0), ElementsAre(40, 20, 0),
                                              ElementsAre(0, 20, 0)));
}

// Blocks that are cleared stand in the window, whatever the view.
TEST_F(ClipVariants, ClearBlocksWhereTheyAre) {
    look_through(2, 20, 0);
    const float_point a = {-10, 10, 0}, b = {30, 20, 0};
    EXPECT_EQ(clip_clearblock(&window, a, b), 1);
    ASSERT_EQ(window.polygons.size(), 1u);
    EXPECT_EQ(window.polygons[0].fill_color, color_background);
    EXPECT_THAT(window.polygons[0].points, testing::Contains(ElementsAre(30, 20, 0)));
}

TEST_F(ClipVariants, LeaveWholeCirclesToTheCaller) {
    float_point circle[100];
    const auto fill = [&](float x) {
        for (int i = 0; i < 100; ++i) {
            const double a = 2 * std::numbers::pi * i / 100;
            circle[i][0] = x + 20 * static_cast<float>(std::cos(a));
            circle[i][1] = 30 + 20 * static_cast<float>(std::sin(a));
            circle[i][2] = 0;
        }
        return clip_circle_poly(&window, circle, 100);
    };
    EXPECT_EQ(fill(50), 0);
    EXPECT_TRUE(window.polygons.empty());
    EXPECT_EQ(fill(150), 1); // nothing of it is seen
    EXPECT_TRUE(window.polygons.empty());
    EXPECT_EQ(fill(0.5), 1);
    EXPECT_EQ(window.polygons.size(), 1u);
}

TEST_F(ClipVariants, LeaveShapesToTheCallerWithoutARectangle) {
    const float_point a = {-10, 10, 0}, b = {30, 20, 0};
    set_rect_clip_filter(nullptr);
    EXPECT_EQ(clip_filled_box(&window, a, b), 0);
    EXPECT_EQ(clip_clearblock(&window, a, b), 0);
    EXPECT_EQ(clip_drawbox(&window, a, b), 1); // there are no boundaries: all of it
    EXPECT_EQ(drawn_length(), 100);
}

TEST_F(ClipVariants, CutToPlanesFirst) {
    setup_z_clipping_front(4);
    set_z_clip(1);
    const float_point from = {-50, 30, 0}, to = {50, 30, 10};
    clip_putlin(&window, from, to);
    EXPECT_TRUE(window.polylines.empty()); // in front of the plane it is left of the rectangle
    set_2d_clip(0);
    clip_putlin(&window, from, to);
    EXPECT_NEAR(drawn_length(), 40, 1e-3);
}

TEST_F(ClipVariants, LeaveOutTextsThatBeginOutside) {
    const vector inside = {50, 30}, outside = {150, 30};
    const auto expect_only_inside = [&] {
        EXPECT_EQ(clip_text(inside), 0);
        EXPECT_EQ(clip_text(outside), 1);
        EXPECT_EQ(clip_edge(outside, inside), 0);
        EXPECT_EQ(clip_edge(outside, outside), 1);
    };
    expect_only_inside();
    set_rect_clip_filter(nullptr);
    EXPECT_EQ(clip_text(outside), 0); // there are no boundaries
    const vector corners[] = {{0, 0}, {100, 0}, {100, 60}, {0, 60}, {0, 0}};
    setup_clip(5, corners, 0);
    expect_only_inside();
    set_clip_inside(0, 0);
    EXPECT_EQ(clip_text(inside), 1);
    EXPECT_EQ(clip_text(outside), 0);
    set_2d_clip(0);
    EXPECT_EQ(clip_text(inside), 0);
}
