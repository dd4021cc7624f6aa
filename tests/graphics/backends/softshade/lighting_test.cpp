// Triangles from applications, in pixels: the middle of a face tells how it was lit.
#include "graphics/backends/softshade/raster.h"
#include "graphics/backends/softshade/run.h"
#include "graphics/colours.h"
#include "graphics/toolkit_windows.h"

#include "base/chunked_array.h"
#include "graphics/back_end.h"
#include "graphics/backends/softshade/options.h"
#include "graphics/backends/x_device.h"
#include "graphics/draw/colours/bitmap_ramps.h"
#include "math/matrix4.h"
#include "math/vectors.h"

#include <algorithm>
#include <array>
#include <random>
#include <vector>

namespace {

using std::array;

// Shades of the front run from 20 to 120 and those of the back from 130 to 230. They don't
// overlap, so a colour alone tells which side is seen.
constexpr color_ramp front = {100, 20}, back = {100, 130};

// Sets up a window of 100 by 80 pixels with one light and two ramps, and tears it down after each
// test. A test draws through the same calls as an application and reads single pixels with at. The
// shading target and view are shared by all windows, so the constructor resets them and a test
// that changes them has to put them back.
class LitFaces : public ToolkitWindows {
protected:
    graph_window *window = drawing_window(make_window());
    window_info device;
    softshade_info shader;

    LitFaces() {
        window->device = &device;
        device.softshade = &shader;
        shader.front = front;
        shader.back = back;
        // Of unit length, so the brightness of a face is the product of its normal with this
        // direction, or 0 where that is negative.
        shader.lights[0] = {light_directional, 1, 1, {0, 0.6, 0.8}};
        // Turns y over, as rows count from the top: y = 20 becomes row 59.
        constexpr matrix4 to_pixels = {1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 79, 0, 1};
        copy_matrix4(to_pixels, window->pan_zoom_pixel);
        window->pixel_outline[3] = 99;
        window->pixel_outline[4] = 79;
        // Comes after the outline, which says how large the picture is.
        softshade_alloc_raster(window);
        shading_target().pattern = nullptr;
        shading_target().section.reset();
        load_view();
    }
    ~LitFaces() override {
        // The device is a member of the fixture, so the window lets go of it before it is
        // destroyed.
        window->device = nullptr;
        softshade_release_raster(window);
        shading_target().pattern = nullptr;
        kov_rid_edit_window(window);
        EXPECT_EQ(shading_target().bitmap, nullptr); // it went with its window
    }

    void load_view() const {
        matrix4 identity;
        copy_matrix4(nullptr, identity);
        softshade_load_hardware_matrix(window, identity, nullptr, 0, 0, 0, 0, 100, -100);
    }
    // Takes y from the bottom, as the drawing calls do, and checks no bounds.
    int at(int x, int y) const { return window->bitmap.rows[79 - y][x]; }

    struct face {
        array<float, 3> normal;
        // Reverses the order of the corners but leaves the normal as it is.
        bool is_turned_over = false;
        float depth = 0;
    };
    // The lower left half of the picture, and the upper right one. They share two vertices.
    void draw(const face &lower, const face &upper) {
        // The four corners span 5 to 95 across and 5 to 75 up. They take depth and normal from the
        // lower face, so a depth in the upper one has no effect. The normal of the upper face is
        // in its triangle alone.
        block_vertex **vertices = har_alloc<block_vertex>(10);
        for (const auto &[x, y] : {array{5.F, 5.F}, array{95.F, 5.F}, array{5.F, 75.F}, array{95.F, 75.F}}) {
            block_vertex &made = *har_inflate(&vertices);
            made = {{x, y, lower.depth}, {lower.normal[0], lower.normal[1], lower.normal[2]}, 0};
        }
        constexpr int none = edge_color::none;
        // Both triangles go round the same way, clockwise with y upwards, and they meet in the
        // diagonal from vertex 1 to vertex 2.
        triangle_record triangles[] = {{{0, 2, 1}, {none, none, none}, {}}, {{1, 2, 3}, {none, none, none}, {}}};
        for (int i = 0; i < 2; ++i) {
            const face &one = i ? upper : lower;
            std::ranges::copy(one.normal, triangles[i].normal);
            // Swapping two corners makes the triangle go round the other way, which turns its back
            // to the viewer.
            if (one.is_turned_over) std::swap(triangles[i].vertices[0], triangles[i].vertices[1]);
        }
        softshade_write_triangle_block(window, 2, triangles, reinterpret_cast<void **>(vertices), 0);
        har_free(&vertices);
    }
    void draw(const face &both) { draw(both, both); }
};

constexpr int rounding = 1;

TEST_F(LitFaces, AreTheBrighterTheMoreTheyFaceTheLight) {
    // With the light at (0, 0.6, 0.8) the third normal gives -0.36 + 0.64 = 0.28. The last one
    // gives -0.96, and a face turned away gets no light rather than less than none.
    constexpr struct {
        array<float, 3> normal;
        double brightness;
    } cases[] = {{{0, 0, 1}, 0.8}, {{0, 0.6F, 0.8F}, 1}, {{0, -0.6F, 0.8F}, 0.28}, {{0, -0.8F, -0.6F}, 0}};
    for (const auto &[normal, brightness] : cases) {
        softshade_clear_raster(window);
        draw({normal});
        EXPECT_NEAR(at(20, 20), front.base + brightness * front.length, rounding) << normal[1] << ' ' << normal[2];
    }
}

TEST_F(LitFaces, ShareVerticesButNotTheirNormals) {
    // Facet shading takes the normal of the triangle. By the normals at the corners, which are
    // those of the lower face, both halves would be equally bright. Here the upper one must be at
    // 48 and the lower one at 120.
    softshade_shade_facet_process(window, 1);
    draw({{0, 0.6F, 0.8F}}, {{0, -0.6F, 0.8F}});
    EXPECT_NEAR(at(20, 20), front.base + front.length, rounding);
    EXPECT_NEAR(at(80, 60), front.base + 0.28 * front.length, rounding);
}

TEST_F(LitFaces, ShowTheMaterialOfTheirBackWhereTheyAreTurnedOver) {
    const face towards_the_light = {{0, 0.6F, 0.8F}}, turned_over = {{0, 0.6F, 0.8F}, true};
    draw(towards_the_light, turned_over);
    // As long as one side is shaded, a face that is turned over isn't drawn at all.
    EXPECT_EQ(at(80, 60), color_background);
    color materials[2] = {*get_default_color(), *get_default_color()};
    materials[0].color_id = 1;
    materials[1].color_id = 2;
    create_bitmap_color_info(materials, 2);
    // Material 1 gets the shades from 30 to 50 and material 2 those from 60 to 90. The two sides
    // are named by these ids further down, the front first.
    set_bitmap_color_info(window, 0, nullptr, 30, 50);
    set_bitmap_color_info(window, 1, nullptr, 60, 90);
    constexpr int sides[] = {1, 2};
    softshade_set_cur_material(window, sides);
    softshade_shade_2sided_process(window, 1);
    softshade_clear_raster(window);
    draw(towards_the_light, turned_over);
    // Both faces have the normal that points at the light, so each shows the brightest shade of
    // its own material.
    EXPECT_NEAR(at(20, 20), 50, rounding);
    EXPECT_NEAR(at(80, 60), 90, rounding);
}

TEST_F(LitFaces, AreOpaqueAgainAfterATransparentMaterial) {
    // Counts within 10 to 89 across and 10 to 69 up, which lies wholly inside the two faces, so an
    // opaque picture fills all 4800 pixels.
    const auto drawn_pixels = [&] {
        constexpr int sides[] = {0, 0};
        softshade_set_cur_material(window, sides);
        softshade_clear_raster(window);
        draw({{0, 0, 1}});
        int count = 0;
        for (int y = 10; y < 70; ++y)
            for (int x = 10; x < 90; ++x)
                count += at(x, y) != color_background;
        return count;
    };
    softshade_set_trans_override(window, 0.5);
    // Transparency leaves out pixels instead of mixing colours. At 0.5 exactly half of them are
    // drawn.
    EXPECT_EQ(drawn_pixels(), 80 * 60 / 2);
    softshade_set_trans_override(window, 0);
    EXPECT_EQ(drawn_pixels(), 80 * 60);
}

TEST_F(LitFaces, AreDarkOnceTheLightIsOff) {
    light_entry light = {};
    light.kind = light_directional;
    light.on = 1;
    light.red = 0.5;
    // Entry 0 is the light from the constructor, which is replaced. At a strength of 0.5 a face
    // turned to the viewer is at 20 + 50 = 70.
    EXPECT_EQ(softshade_define_light_entry(window, &light, 0, 7), 0);
    draw({{0, 0, 1}});
    EXPECT_NEAR(at(20, 20), front.base + 0.5 * front.length, rounding);
    light.on = 0;
    EXPECT_EQ(softshade_define_light_entry(window, &light, 0, 7), 0);
    softshade_clear_raster(window);
    draw({{0, 0, 1}});
    EXPECT_NEAR(at(20, 20), front.base, rounding);
    // The entries count from 0, so this index is the first one past the end.
    EXPECT_EQ(softshade_define_light_entry(window, &light, softshade_light_count, 7), -1);
}

TEST_F(LitFaces, OfStripsHaveAColourForEachEdge) {
    // Five vertices make three triangles and seven edges. The first triangle brings three colours,
    // for the edges 0-1, 1-2 and 2-0, and each further one adds two. Every other triangle is
    // passed the opposite way, so vertex 3 adds 1-3 before 2-3, while vertex 4 adds 3-4 before
    // 2-4.
    const strip_vertex strip[] = {{{10, 10, 0}, {}, 0, 0},
                                  {{10, 70, 0}, {}, 0, 0},
                                  {{90, 10, 0}, {}, 0, 0},
                                  {{90, 70, 0}, {}, 0, 0},
                                  {{98, 40, 0}, {}, 0, 0}};
    constexpr int colors[] = {31, edge_color::none, 33, 34, 35, 36, 37};
    softshade_write_strip_edge(window, 5, strip, colors);
    EXPECT_EQ(at(10, 40), 31);
    EXPECT_EQ(at(50, 40), color_background); // the diagonal
    EXPECT_EQ(at(50, 10), 33);
    EXPECT_EQ(at(50, 70), 34);
    EXPECT_EQ(at(90, 40), 35);
    EXPECT_EQ(at(94, 55), 36);
    EXPECT_EQ(at(94, 25), 37);
}

TEST_F(LitFaces, HideEdgesThatComeFromBesideThePicture) {
    draw({{0, 0, 1}});
    // The first edge sinks from depth 100 to -100. At x = 20 it has done 0.6 of its way and is at
    // -20, behind the faces at 0. If its start kept the depth of 100 when moved to the border, the
    // edge would show in front.
    const strip_vertex strip[] = {
        {{-100, 40, 100}, {}, 0, 0}, {{100, 40, -100}, {}, 0, 0}, {{100, 60, -100}, {}, 0, 0}};
    constexpr int colors[] = {31, edge_color::none, edge_color::none};
    softshade_write_strip_edge(window, 3, strip, colors); // in the picture it is behind the faces
    EXPECT_NE(at(20, 40), 31);
}

// Each pixel has the side that a ray from the eye meets in front of it, and nothing from behind the eye.
TEST_F(LitFaces, ThatReachTheEyeAreDrawnUpToIt) {
    constexpr double eye_x = 50, eye_y = 40, focus = 60;
    // The eye is at the origin and looks along negative z. A point lands at x = 50 - 60 x / z, y =
    // 40 - 60 y / z, so (10, 0, -60) is seen at (60, 40). The divisor is -z, which is zero or
    // negative for what isn't in front of the eye.
    const matrix4 seen = {focus, 0, 0, 0, 0, focus, 0, 0, -eye_x, -eye_y, 1, -1, 0, 0, 0, 0};
    window->z_clipping = 1;
    softshade_shade_2sided_process(window, 1);
    matrix4_x_matrix4(seen, window->pan_zoom_pixel, shading_view().vertices);
    shading_view().is_perspective = true;
    shading_target().set_depth_range(0, -500);
    // The fixed seed and the plain remainder give the same triangles in each run.
    std::mt19937 random(3);
    const auto between = [&](int low, int high) { return static_cast<float>(low + int(random() % (high - low))); };
    int covered = 0, wrong = 0;
    for (int i = 0; i < 60; ++i) {
        array<double, 3> corners[3];
        block_vertex **vertices = har_alloc<block_vertex>(3);
        for (array<double, 3> &corner : corners) {
            // The eye is at z = 0, so about a third of the corners are behind it and many
            // triangles reach from one side to the other.
            const float x = between(-100, 100), y = between(-100, 100), z = between(-200, 100);
            *har_inflate(&vertices) = {{x, y, z}, {0, 0, 1}, 0};
            corner = {x, y, z};
        }
        constexpr int none = edge_color::none;
        const triangle_record triangle = {{0, 1, 2}, {none, none, none}, {0, 0, 1}};
        softshade_clear_raster(window);
        softshade_write_triangle_block(window, 1, &triangle, reinterpret_cast<void **>(vertices), 0);
        har_free(&vertices);
        // The signed volume between the eye and the triangle. Its sign tells which side the eye
        // sees: negative for the back.
        const double all = vol(corners[0].data(), corners[1].data(), corners[2].data());
        const auto is_met = [&](double x, double y) {
            // The way back from a pixel to the direction it shows. The pixel (50, 40) gives (0, 0,
            // -1), straight ahead.
            const vector ray = {(x - eye_x) / focus, (y - eye_y) / focus, -1};
            return std::ranges::all_of(array{0, 1, 2}, [&](int k) {
                // Writes the ray as a sum of the three corners. If each share is positive, the ray
                // meets the triangle in front of the eye, and a triangle behind the eye gives no
                // match.
                return vol(ray, corners[(k + 1) % 3].data(), corners[(k + 2) % 3].data()) * all > 0;
            });
        };
        for (int y = 2; y < 78; ++y)
            for (int x = 2; x < 98; ++x) {
                // Four places just outside the pixel. If all are met it must be drawn, and if none
                // is it must be empty. Pixels in between lie on an outline and count for neither.
                constexpr double around[][2] = {{-1, -1}, {2, -1}, {-1, 2}, {2, 2}};
                const auto met = std::ranges::count_if(around, [&](auto &p) { return is_met(x + p[0], y + p[1]); });
                covered += met == 4;
                const int color = at(x, y);
                const bool shows_side = color != color_background && (color >= back.base) == (all < 0);
                wrong += met == 4 ? !shows_side : met == 0 && color != color_background;
            }
    }
    // Shows that the triangles covered enough pixels for the share of wrong ones to mean
    // something.
    EXPECT_GT(covered, 30000);
    EXPECT_LT(wrong, covered / 100); // the tips of thin triangles
    window->z_clipping = 0;
    // Puts the shared view back to the plain one, without perspective.
    load_view();
}

TEST_F(LitFaces, LeaveOutSmallObjectsAgainAfterAPictureInPerspective) {
    set_rejection_enabled(1);
    matrix4 view;
    copy_matrix4(nullptr, view);
    // Makes the divisor 1 - 0.001 z, so depth matters and the view is one in perspective. At z =
    // -100 it is 1.1.
    view[11] = -0.001;
    softshade_load_hardware_matrix(window, view, nullptr, 0, 0, 0, 0, -10, -100);
    // Loading such a view switches the rejection off, and resetting the window brings back what
    // was set before.
    EXPECT_FALSE(get_rejection_enabled());
    softshade_reset_window(window);
    EXPECT_TRUE(get_rejection_enabled());
}

} // namespace
