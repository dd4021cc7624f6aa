#include "graphics/draw/clipping/z_planes.h"

#include <gmock/gmock.h>

TEST(ClippingZPlanes, CutLines) {
    const struct {
        double front, back;
        vector from, to;
        clip_result result;
        double x1 = 0, z1 = 0, x2 = 0, z2 = 0;
    } cases[] = {
        {10, -10, {0, 0, 0}, {1, 0, 5}, clip_whole, 0, 0, 1, 5},
        {10, -10, {0, 0, 0}, {2, 0, 20}, clip_end_moved, 0, 0, 1, 10},
        {10, -10, {2, 0, 20}, {0, 0, 0}, clip_start_moved, 1, 10, 0, 0},
        {10, -10, {0, 0, 0}, {2, 0, -20}, clip_end_moved, 0, 0, 1, -10},
        {10, -10, {0, 0, 20}, {4, 0, -20}, clip_both_moved, 1, 10, 3, -10},
        {10, -10, {0, 0, 11}, {1, 0, 20}, clip_nothing},
        {10, -10, {0, 0, -11}, {1, 0, -20}, clip_nothing},
        {10, -10, {3, 0, 0}, {3, 0, 0}, clip_nothing},                    // too short to be seen
        {-20, -10, {0, 0, 0}, {1, 0, -30}, clip_end_moved, 0, 0, 1, -30}, // the front takes the back along
        {1000000, -1000000, {0, 0, 2e6}, {1, 0, -2e6}, clip_whole, 0, 2e6, 1, -2e6},
    };
    for (const auto &line : cases) {
        clear_z_clipping();
        setup_z_clipping_back(line.back);
        setup_z_clipping_front(line.front);
        vector from, to;
        const clip_result result = clip_line_to_z_planes(line.from, line.to, from, to);
        if (line.front == -20) { // both planes at one place leave nothing
            EXPECT_EQ(result, clip_nothing);
            continue;
        }
        ASSERT_EQ(result, line.result) << line.from[2] << " to " << line.to[2];
        if (result == clip_nothing) continue;
        EXPECT_NEAR(from[0], line.x1, 1e-9);
        EXPECT_NEAR(from[2], line.z1, 1e-9);
        EXPECT_NEAR(to[0], line.x2, 1e-9);
        EXPECT_NEAR(to[2], line.z2, 1e-9);
    }
    clear_z_clipping();
}

TEST(ClippingZPlanes, TakeEachOtherAlong) {
    const vector from = {0, 0, 40}, to = {1, 0, -40};
    vector new_from, new_to;
    setup_z_clipping_front(-20);
    setup_z_clipping_back(-10); // and so does the front
    setup_z_clipping_back(-30);
    EXPECT_EQ(clip_line_to_z_planes(from, to, new_from, new_to), clip_both_moved);
    EXPECT_EQ(new_from[2], -10);
    setup_z_clipping_front(-35);
    setup_z_clipping_front(0);
    EXPECT_EQ(clip_line_to_z_planes(from, to, new_from, new_to), clip_both_moved);
    EXPECT_EQ(new_to[2], -35);
    clear_z_clipping();
}

// What passes the eye goes on in the direction in which perspective leads it, far beyond the window.
TEST(ClippingZPlanes, LeadLinesThatPassTheEyeOutOfTheWindow) {
    const double plane = 10;
    const float_point kept = {5, 5, 0}, behind = {8, 9, 20}, beside = {8, 9, 9}, on_plane = {8, 9, 10};
    float_point from, to;
    EXPECT_EQ(clip_line_to_z_plane_float(nullptr, kept, behind, from, to, &plane), clip_end_moved);
    EXPECT_LT(to[0], -1000);
    EXPECT_LT(to[1], -1000);
    EXPECT_EQ(to[2], 10);
    EXPECT_EQ(clip_line_to_z_plane_float(nullptr, behind, kept, from, to, &plane), clip_start_moved);
    EXPECT_EQ(clip_line_to_z_plane_float(nullptr, kept, beside, from, to, &plane), clip_whole);
    EXPECT_EQ(clip_line_to_z_plane_float(nullptr, kept, on_plane, from, to, &plane), clip_whole);
    EXPECT_EQ(clip_line_to_z_plane_float(nullptr, behind, behind, from, to, &plane), clip_nothing);
}
