/*
 * Draws faces and lines into a small bitmap and compares pixels, or counts of them, with what
 * geometry and depth call for. Each test makes a shaded_window, whose constructor also resets the
 * depth range and pattern of the shared shading target, so a test that wants another range sets it
 * afterwards. Corners made by vertex pass through draw, which clips them before drawing. Two tests
 * do without draw: one calls the window's device functions, the other just resizes the bitmap.
 */
#include "graphics/backends/softshade/raster.h"

#include "graphics/back_end.h"
#include "graphics/backends/softshade/clipping.h"
#include "graphics/colours.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

namespace {

struct shaded_window {
    graph_window window{};

    // The outline holds the last column and row, hence the minus one: 100 by 80 gives 99 and 79.
    // In the range from 100 to 0 the greater z is the nearer.
    shaded_window(int width = 100, int height = 80) {
        window.pixel_outline[3] = width - 1;
        window.pixel_outline[4] = height - 1;
        softshade_alloc_raster(&window);
        shading_target().set_depth_range(100, 0);
        shading_target().pattern = nullptr;
    }
    ~shaded_window() { softshade_release_raster(&window); }
    int at(int x, int y) const { return window.bitmap.rows[y][x]; }
    int count(int color) const {
        int pixels = 0;
        for (int y = 0; y < window.bitmap.row_count; ++y)
            pixels += static_cast<int>(
                std::count(window.bitmap.rows[y], window.bitmap.rows[y] + window.bitmap.column_count, color));
        return pixels;
    }
};

softshade_vertex vertex(float x, float y, float z, float shade, int edge = edge_color::none) {
    return {x, y, z, shade, 0, 0, edge};
}

void draw(std::initializer_list<softshade_vertex> corners, bool is_perspective = false) {
    shaded_polygon polygon;
    for (const softshade_vertex &corner : corners)
        polygon.add(corner);
    clip_to_raster(&polygon, is_perspective);
    // A face outside the raster may have fewer than three corners left, which make no area.
    if (polygon.count > 2) draw_polygon(polygon.all(), true, is_perspective);
}

// How far inside a triangle a point is; negative outside.
double inside(const softshade_vertex (&t)[3], double x, double y) {
    double least = 1e9;
    for (int i = 0; i < 3; ++i) {
        const softshade_vertex &a = t[i], &b = t[(i + 1) % 3], &c = t[(i + 2) % 3];
        const double length = std::hypot(b.x - a.x, b.y - a.y);
        // The distance from the line through a and b, with a sign that depends on the winding. The
        // third corner tells which sign means inside, so either winding works. For the corners (0,
        // 0), (10, 0), (0, 10) and the point (2, 3) the distances are 3, 3.5 and 2, and the result
        // is 2.
        const auto side = [&](double px, double py) {
            return ((b.x - a.x) * (py - a.y) - (b.y - a.y) * (px - a.x)) / length;
        };
        least = std::min(least, side(c.x, c.y) < 0 ? -side(x, y) : side(x, y));
    }
    return least;
}

} // namespace

TEST(ShadedPictures, HaveTheNearestFaceInEachPixel) {
    shaded_window shaded;
    // The fixed seed repeats the same triangles, and corners up to about 40 pixels outside bring
    // in the clipping.
    std::mt19937 random(3);
    std::uniform_real_distribution<float> x(-40, 140), y(-40, 120);
    std::vector<std::array<softshade_vertex, 3>> triangles;
    for (int i = 0; i < 12; ++i) {
        // One z and one shade for all corners, so the colour of a pixel tells which triangle won
        // it: 20 is the first, 31 the last.
        const float z = static_cast<float>(random() % 90 + 5), shade = static_cast<float>(20 + i);
        triangles.push_back({vertex(x(random), y(random), z, shade), vertex(x(random), y(random), z, shade),
                             vertex(x(random), y(random), z, shade)});
        draw({triangles[i][0], triangles[i][1], triangles[i][2]});
    }
    for (int row = 0; row < 80; ++row)
        for (int column = 0; column < 100; ++column) {
            int nearest = color_background;
            float z = 0;
            bool is_near_edge = false;
            for (const auto &triangle : triangles) {
                const softshade_vertex t[] = {triangle[0], triangle[1], triangle[2]};
                const double depth = inside(t, column, row);
                // Rounding decides about pixels this close to a side, so they are left out, even
                // if that triangle is hidden there.
                if (std::fabs(depth) < 2) is_near_edge = true;
                if (depth <= 0 || t[0].z <= z) continue;
                z = t[0].z;
                nearest = static_cast<int>(t[0].shade);
            }
            if (is_near_edge) continue;
            EXPECT_EQ(shaded.at(column, row), nearest) << column << ' ' << row;
        }
}

TEST(ShadedPictures, KeepTheFirstOfTwoFacesInOnePlane) {
    shaded_window shaded;
    for (const float shade : {20.0F, 30.0F})
        draw({vertex(10, 10, 50, shade), vertex(60, 10, 50, shade), vertex(10, 60, 50, shade)});
    EXPECT_EQ(shaded.at(20, 20), 20);
    EXPECT_EQ(shaded.count(30), 0);
}

TEST(ShadedPictures, ShowOfTwoFacesThatCrossTheNearerPartOfEach) {
    for (const bool is_perspective : {false, true}) {
        shaded_window shaded;
        if (is_perspective) shading_target().set_depth_range(-10, -100);
        // The second face falls from 80 at the left to 20 at the right and crosses the first at
        // 50. Without perspective its z is about 77 in column 5 and 23 in column 94, so it is
        // nearer only at the first of these.
        const float middle = is_perspective ? -50 : 50, near_z = middle + 30, far_z = middle - 30;
        draw({vertex(0, 0, middle, 20), vertex(99, 0, middle, 20), vertex(99, 79, middle, 20),
              vertex(0, 79, middle, 20)},
             is_perspective);
        draw({vertex(0, 0, near_z, 30), vertex(99, 0, far_z, 30), vertex(99, 79, far_z, 30), vertex(0, 79, near_z, 30)},
             is_perspective);
        EXPECT_EQ(shaded.at(5, 40), 30) << is_perspective;
        EXPECT_EQ(shaded.at(94, 40), 20) << is_perspective;
    }
}

TEST(ShadedPictures, ShowEdgesOverTheirFaceAndBehindNearerOnes) {
    shaded_window shaded;
    draw({vertex(10, 10, 99.9F, 20, 7), vertex(60, 10, 99.9F, 20, 7), vertex(10, 60, 99.9F, 20, 7)});
    EXPECT_EQ(shaded.at(30, 10), 7);
    EXPECT_EQ(shaded.at(20, 20), 20);
    // This z lies beyond the range, and still the face has to hide the line at (20, 20). The
    // slanted side runs along x + y = 70, so at (80, 20) no face is in the way.
    draw_raster_line({0, 20, 1000}, {99, 20, 1000}, 9, false);
    EXPECT_EQ(shaded.at(20, 20), 20);
    EXPECT_EQ(shaded.at(80, 20), 9);
}

TEST(ShadedPictures, ShowWholeEdgesOfFacesThatRecedeInPerspective) {
    shaded_window shaded(400, 300);
    shading_target().set_depth_range(-100, -2100);
    draw({vertex(20, 20, -1000, 20, 7), vertex(380, 30, -1400, 20, 7), vertex(200, 280, -1200, 20, 7)}, true);
    // An edge takes one pixel for each step along its longer axis: 360 across, then 250 and 260 in
    // height. A corner shared by two edges counts once, so the sum is right only if no pixel is
    // missing or hidden by the face.
    EXPECT_EQ(shaded.count(7), 360 + 250 + 260);
}

TEST(ShadedPictures, HoldAllThatADeviceOfTheShaderAloneDraws) {
    shaded_window shaded;
    graph_fns &device = shaded.window.functions;
    EXPECT_EQ(post_get_graph_funcs(&device), 1);
    const softshade_vertex corners[] = {vertex(10, 10, 50, 20), vertex(60, 10, 50, 20), vertex(10, 60, 50, 20)};
    device.render_triangle(&shaded.window, corners, 1, 0);
    device.set_color(&shaded.window, 9);
    const float_point from = {0, 70, 50}, to = {99, 70, 50};
    device.putlin(&shaded.window, from, to);
    EXPECT_EQ(shaded.at(20, 20), 20);
    EXPECT_EQ(shaded.at(50, 70), 9);
    EXPECT_EQ(device.ring_bell(&shaded.window, 1), 0); // nothing happens
}

TEST(ShadedPictures, MixTwoColoursForTheShadesBetweenThem) {
    shaded_window shaded;
    draw({vertex(0, 0, 50, 20.5F), vertex(99, 0, 50, 20.5F), vertex(99, 79, 50, 20.5F), vertex(0, 79, 50, 20.5F)});
    // 20.5 is halfway, so the 8000 pixels should split into about 4000 of each colour.
    EXPECT_NEAR(shaded.count(20), shaded.count(21), 100);
}

TEST(ShadedPictures, FollowTheSizeOfTheWindow) {
    shaded_window shaded;
    shaded.window.pixel_outline[3] = 2999;
    shaded.window.pixel_outline[4] = 1999;
    softshade_alloc_raster(&shaded.window);
    EXPECT_EQ(shaded.window.bitmap.column_count, 3000);
    EXPECT_EQ(shaded.window.bitmap.row_count, 2000);
    shaded.window.pixel_outline[3] = 499;
    softshade_alloc_raster(&shaded.window);
    EXPECT_EQ(shaded.window.bitmap.column_count, 500);
}
