/*
 * Checks the device itself through the window's function table, with pixel counts that can be
 * worked out by hand.
 */
#include "graphics/picture_device.h"

#include "graphics/draw_context.h"
#include "graphics/toolkit_windows.h"

namespace {

class PictureDevice : public ToolkitWindows {
protected:
    // use_device() has to run before the address is asked for, and the window must be declared
    // before the device that takes it.
    graph_window *window = (use_device(), get_current_window_address());
    picture_device device{window};
};

TEST_F(PictureDevice, DrawsLinesWhateverTheirOrderAndParts) {
    device.mode = draw_modes::invert;
    const float_point points[] = {{10, 10, 0}, {60, 30, 0}, {30, 80, 0}};
    window->functions.put_polyline(window, points, 3);
    // Both lines span 50 pixels in their longer direction. A shared pixel at the corner would have
    // been inverted twice and be missing.
    EXPECT_EQ(device.shown().count(), 100);
    EXPECT_EQ(device.shown().at(10, 10), device.color);
    window->functions.putlin(window, points[2], points[1]);
    window->functions.putlin(window, points[1], points[0]);
    EXPECT_EQ(device.shown().count(), 0);
}

TEST_F(PictureDevice, FillsWhatALineSurrounds) {
    const float_point corners[] = {{10, 10, 0}, {30, 10, 0}, {30, 40, 0}, {10, 40, 0}};
    window->functions.draw_filled_poly(window, corners, 4, 5, 5);
    EXPECT_EQ(device.shown().count(), 20 * 30);
    const picture polygon = device.take();
    device.color = 5;
    // Corner 3 is the lower left one, as y grows downwards. Fill and edge were both 5 above, so no
    // outline was added there.
    window->functions.draw_filled_box(window, corners[3], corners[1]);
    EXPECT_EQ(device.shown(), polygon);
}

} // namespace
