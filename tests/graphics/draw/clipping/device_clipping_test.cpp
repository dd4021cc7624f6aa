#include "graphics/clip.h"
#include "graphics/device_drawing.h"
#include "graphics/draw/recording_window.h"
#include "math/outlines.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::SizeIs;

// A window of 100 by 60 pixels that sees what lies below z = 10.
class DeviceClipping : public testing::Test {
protected:
    recording_window window;

    DeviceClipping() {
        const outline pixels = {0, 0, 0, 100, 60, 0};
        copy_outline(pixels, window.pixel_outline);
        set_window_near_clip_plane(&window, 10);
    }
};

TEST_F(DeviceClipping, DrawsThePiecesOfPolylines) {
    const float_point points[] = {{10, 10}, {50, 10}, {50, -20}, {70, -20}, {70, 30}, {90, 30}, {-10, 50}, {110, 50}};
    const int counts[] = {6, 2};
    clip_transmit_multi_polyline(&window, points, counts, 2, clip_line_to_window_float, window.pixel_outline, nullptr,
                                 nullptr);
    EXPECT_THAT(window.polylines,
                ElementsAre(ElementsAre(ElementsAre(10, 10, 0), ElementsAre(50, 10, 0), ElementsAre(50, 0, 0)),
                            ElementsAre(ElementsAre(70, 0, 0), ElementsAre(70, 30, 0), ElementsAre(90, 30, 0)),
                            ElementsAre(ElementsAre(0, 50, 0), ElementsAre(100, 50, 0))));
}

TEST_F(DeviceClipping, LeavesOutWhatLiesBehindTheNearPlane) {
    const float_point points[] = {{10, 10, 0}, {50, 10, 0}, {50, 20, 20}, {60, 20, 20}};
    const float before[] = {10, 10, 0, 50, 20, 10}, across[] = {10, 10, 0, 60, 20, 20},
                behind[] = {10, 10, 11, 60, 20, 20};
    EXPECT_EQ(clip_polyline_to_z_plane_float(&window, points, 4, before), 0);
    EXPECT_EQ(clip_polyline_to_z_plane_float(&window, points, 4, behind), 1);
    EXPECT_TRUE(window.polylines.empty());
    EXPECT_EQ(clip_polyline_to_z_plane_float(&window, points, 4, across), 1);
    ASSERT_THAT(window.polylines, SizeIs(1));
    EXPECT_EQ(window.polylines[0].back()[1], 0); // where the line leaves the window on its way to the eye

    float_point starts[] = {{1, 1, 20}, {2, 2, 0}, {3, 3, 0}}, ends[] = {{1, 1, 30}, {2, 5, 0}, {3, 5, 0}};
    int count = 3;
    clip_multiline_to_zplane_float(&window, starts, ends, &count, across);
    ASSERT_EQ(count, 2);
    EXPECT_EQ(starts[0][0], 2);
    EXPECT_EQ(ends[1][0], 3);
    clip_multiline_to_zplane_float(&window, starts, ends, &count, behind);
    EXPECT_EQ(count, 0);
}

TEST_F(DeviceClipping, CutsLinesAtTheWindowWhenTheyLeaveItOnTheirWayToTheEye) {
    int no_clipping = 0;
    window.hardware_status = &no_clipping;
    window.functions.put_multi_line = [](graph_window *w, const float_point *starts, const float_point *ends,
                                         const float_point *, const float_point *, int count, int) {
        for (int i = 0; i < count; ++i)
            w->functions.putlin(w, starts[i], ends[i]);
        return 0;
    };
    set_window_z_clipping(&window, 1);
    float_point starts[] = {{50, 10, 0}}, ends[] = {{50, 20, 20}};
    const float box[] = {50, 10, 0, 50, 20, 20};
    put_pixel_lines(&window, starts, ends, 1, box);
    EXPECT_THAT(window.polylines, ElementsAre(ElementsAre(ElementsAre(50, 10, 0), ElementsAre(50, 0, testing::_))));
}

TEST_F(DeviceClipping, NeedsANearPlane) {
    set_window_z_clipping(&window, 1);
    EXPECT_EQ(window.z_clipping, 1);
    set_window_near_clip_plane(&window, 1 / 1e-9);
    set_window_z_clipping(&window, 1);
    EXPECT_EQ(window.z_clipping, 0);
}
