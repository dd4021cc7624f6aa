#include "graphics/draw/tools/crosshair.h"
#include "graphics/draw/tools/grid.h"

#include "graphics/colours.h"
#include "graphics/feedback.h"
#include "graphics/input/window_input.h"
#include "graphics/picture_device.h"
#include "graphics/sampling.h"
#include "graphics/toolkit_windows.h"
#include "graphics/view_calls.h"
#include "math/vectors.h"

#include <algorithm>
#include <numbers>

namespace {

using testing::DoubleNear;
using testing::Pointwise;

class Feedback : public ToolkitWindows {
protected:
    Feedback() { use_device(); }
    graph_window *window = get_window_address(0);

    void snap(double x, double y, double expected_x, double expected_y, int snapped = 1, int aligned = 0) {
        vector point = {x, y, 7};
        const vector expected = {expected_x, expected_y, 7};
        snap_to_ruler(window, point, snapped, aligned);
        EXPECT_THAT(point, Pointwise(DoubleNear(1e-9), expected)) << x << ' ' << y;
    }
    void set_grid(int polar, double first, double second, double angle = 0) {
        ruler grid = {};
        grid.polar = polar;
        grid.first_step = first;
        grid.second_step = second;
        grid.angle = angle;
        set_window_grid(window, grid);
    }
};

TEST_F(Feedback, PointsSnapToTheGrid) {
    set_grid(0, 100, 50);
    snap(149, -76, 100, -100);
    snap(50, -25, 100, -50); // halves away from zero
    snap(149, -76, 149, -76, 0);
    set_grid(0, 100, 50, std::numbers::pi / 2);
    snap(-60, 110, -50, 100);
    set_grid(1, std::numbers::pi / 4, 100);
    snap(3, 240, 0, 200);
    snap(0, 0, 0, 0);
    set_grid(0, 1e-3, 1e-3); // too narrow to be seen
    snap(149, -76, 149, -76);
    set_grid(0, 100, 0);
    snap(149, -76, 100, -76);
}

TEST_F(Feedback, PointsLineUpWithTheReferencePoint) {
    set_grid(0, 100, 50);
    snap(149, -76, 149, -76, 0, 1);
    const vector reference = {10, 10, 0};
    set_ruler_reference_point(reference, 0);
    snap(200, 20, 200, 10, 0, 1);
    snap(20, 200, 10, 200, 0, 1);
    vector found;
    EXPECT_EQ(get_ruler_reference_point(found), 1);
    reset_ruler_reference_point();
    EXPECT_EQ(get_ruler_reference_point(found), 0);
}

TEST_F(Feedback, TheCrosshairFollowsThePointerAndLeavesNothing) {
    picture_device device(window);
    const double here[] = {500, 400}, there[] = {100, 700};
    draw_mouse_crosshair_(window, here);
    EXPECT_EQ(device.shown().count(), 0);
    set_crosshair_display(1);
    draw_mouse_crosshair_(window, here);
    const picture first = device.shown();
    EXPECT_GT(first.count(), 500);
    draw_mouse_crosshair_(window, there);
    EXPECT_NE(device.shown(), first);
    draw_mouse_crosshair_(window, here);
    EXPECT_EQ(device.shown(), first);
    set_crosshair(0);
    set_crosshair(0);
    EXPECT_EQ(device.shown().count(), 0);
    set_crosshair_angle(-0.5);
    EXPECT_EQ(get_crosshair_angle(), 0);
    set_crosshair_angle(0.5);
    const crosshair_data &turned = window->crosshair;
    EXPECT_NEAR(dot(turned.first_direction, turned.second_direction), 0, 1e-12);
}

TEST_F(Feedback, TheCrosshairGoesWithWhatIsClearedAndComesBack) {
    static picture_device *screen;
    picture_device device(window);
    screen = &device;
    window->functions.clear_window = [](graph_window *) { return screen->take().width; };
    const double here[] = {500, 400}, there[] = {100, 700};
    set_crosshair_display(1);
    draw_mouse_crosshair_(window, here);
    clear_window();
    draw_mouse_crosshair_(window, there);
    EXPECT_GT(device.shown().count(), 500);
    set_crosshair_display(0);
    EXPECT_EQ(device.shown().count(), 0);
}

TEST_F(Feedback, TheReferencePointHasAMarkUntilItGoes) {
    picture_device device(window);
    const vector first = {500, 400, 0}, second = {100, 700, 0};
    const auto mark = [&] { return std::ranges::count(device.shown().pixels, color_letter); };
    set_ruler_reference_point(first, 1);
    EXPECT_GT(mark(), 10);
    set_ruler_reference_point(second, 1);
    EXPECT_LT(mark(), 30); // the first one is gone
    clear_window_only(window);
    device.take();
    {
        const feedback_put_back uncovered(window); // which shows no mark any more
    }
    EXPECT_EQ(mark(), 0);
    set_ruler_reference_point(second, 1);
    {
        const feedback_put_back uncovered(window);
        device.take();
    }
    EXPECT_GT(mark(), 10);
    reset_ruler_reference_point();
    EXPECT_EQ(mark(), 0);
}

TEST_F(Feedback, AcceptsNoPickInAnotherWindowThatEndsItsOwn) {
    static bool is_accepted;
    is_accepted = false;
    enter_window(make_window());
    click_in(window);
    set_input_window(window->id, 1);
    const sample_function before = set_samplexy_user_pick([](double *, int *) {
        kov_rid_edit_window(get_current_window_ptr());
        return 0;
    });
    const vector base = {};
    vector anchor = {}, sample;
    int button;
    const auto accept = [](const double *, const double *, int) { return is_accepted = true, 0; };
    sample_loop(base, anchor, sample, &button, {.on_accept = accept}, {});
    set_samplexy_user_pick(before);
    set_input_window(window->id, 0);
    EXPECT_EQ(button, 0);
    EXPECT_FALSE(is_accepted);
}

TEST_F(Feedback, ThePositionIsReadOutWithFiveDigits) {
    wchar_t text[150];
    const vector point = {12.5, 1234567.25, 0}, reference = {10, 1234560.25, 0};
    const double scale = 1;
    set_draft_environment(1, &scale);
    draft_convert_point(window, point, text);
    EXPECT_STREQ(text, L"X = 12.50000  Y = 1234567.25000");
    set_ruler_reference_point(reference, 0);
    draft_convert_point(window, point, text);
    EXPECT_STREQ(text, L"X=12.500 Y=1234567 DX=2.5000 DY=7.0000 L=7.4330");
    struct {
        wchar_t text[20], behind[100];
    } room = {};
    draft_convert_point(window, point, room.text);
    EXPECT_STREQ(room.behind, L"");
    set_draft_environment(0, nullptr);
    EXPECT_EQ(get_crosshair_status(), 0);
}

} // namespace
