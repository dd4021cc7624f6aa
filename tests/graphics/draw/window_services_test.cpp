#include "graphics/draw/window_services.h"

#include "graphics/draw/logged_device.h"
#include "graphics/draw_primitives.h"
#include "graphics/images.h"
#include "graphics/toolkit.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class WindowServices : public LoggedDevice {};

TEST_F(WindowServices, ReadProperAreas) {
    static int calls;
    calls = 0;
    window->functions.window_bitmap_read = [](graph_window *, const int *, kovimage *) { return calls++, 0; };
    const int proper[] = {0, 0, 10, 5}, exchanged[] = {5, 0, 4, 5}, negative[] = {-1, 0, 4, 5};
    kovimage picture{};
    EXPECT_EQ(window_bitmap_read(window, proper, &picture), 0);
    EXPECT_EQ(window_bitmap_read(window, nullptr, &picture), 0);
    EXPECT_EQ(window_bitmap_read(window, exchanged, &picture), 26);
    EXPECT_EQ(window_bitmap_read(window, negative, &picture), 26);
    EXPECT_EQ(calls, 2);
    static int no_graphics;
    window->graphics_type = &no_graphics;
    EXPECT_EQ(window_bitmap_read(window, proper, &picture), 100);
}

TEST_F(WindowServices, CutPixelsToTheWindow) {
    const double right = window->pixel_outline[3];
    const float edge = static_cast<float>(right);
    const float_point points[] = {{10, 10, 0}, {edge + 50, 10, 0}, {edge + 50, 40, 0}, {10, 40, 0}};
    const int count = 4;
    const float across[] = {10, 10, 0, edge + 50, 40, 0}, outside[] = {edge + 10, 10, 0, edge + 50, 40, 0};
    put_array_lin_dir_(window, points, &count, 1, across);
    EXPECT_THAT(taken(), ElementsAre("polylines 2"));
    put_array_lin_dir_(window, points, &count, 1, outside);
    EXPECT_THAT(taken(), ElementsAre());
}

TEST_F(WindowServices, TellApplicationsOfLinesAndLeaveTheirDrawingToThem) {
    static std::vector<double> seen;
    static int takes_it;
    seen.clear();
    kovdev_notify("graphics_polyline_output", "", as_bound_function(+[](const vector *points, int count) {
                      seen.insert(seen.end(), {double(count), points[0][0]});
                      return takes_it;
                  }));
    const float_point points[] = {{10, 10, 0}, {20, 10, 0}, {30, 10, 0}, {40, 10, 0}, {50, 10, 0}};
    const int counts[] = {2, 3};
    const float inside[] = {10, 10, 0, 50, 10, 0};
    takes_it = 0;
    put_array_lin_dir_(window, points, counts, 2, inside);
    EXPECT_THAT(taken(), ElementsAre("polylines 2"));
    const double scale = window->inverse_pan_zoom_pixel[0];
    EXPECT_THAT(seen, ElementsAre(2, testing::DoubleEq(10 * scale), 3, testing::DoubleEq(30 * scale)));
    takes_it = 1;
    put_array_lin_dir_(window, points, counts, 2, inside);
    EXPECT_THAT(taken(), ElementsAre());
    kovdev_notify("graphics_polyline_output", "", nullptr);
}

TEST_F(WindowServices, DrawTheCrosshairOfWindowsThatHaveOne) {
    static float pixel;
    window->functions.draw_cross = [](graph_window *, const float *a, const float *, const float *, const float *) {
        pixel = a[0];
        return 0.0;
    };
    const vector a = {10, 20, 0};
    pixel = -1;
    window->crosshair.status = 0;
    draw_crosshair_(window, a, a, a, a);
    EXPECT_EQ(pixel, -1);
    window->crosshair.status = 1;
    draw_crosshair_(window, a, a, a, a);
    EXPECT_FLOAT_EQ(pixel, 10 * window->pan_zoom_pixel[0] + window->pan_zoom_pixel[12]);
}

} // namespace
