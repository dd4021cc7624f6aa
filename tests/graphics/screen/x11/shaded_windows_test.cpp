/*
 * Draws shaded triangles, lines and solids between start_rendering and finish_rendering and reads
 * the window's pixels back. The depth range is set on shading_target only after start_rendering.
 * Lines drawn before finish_rendering belong to the picture, later ones go over it. The picture's
 * rows are in window->bitmap from start_rendering on, and delete_window has to give them back.
 */
#include "graphics/screen/x11/started_toolkit.h"

#include "graphics/backends/shading.h"
#include "graphics/backends/softshade/raster.h"
#include "graphics/clip.h"
#include "graphics/solids.h"

#include <cmath>
#include <random>
#include <set>
#include <vector>

TEST(ShadedWindows, TakeTrianglesOfAnySize) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const graph_fns &device = window->functions;
        std::mt19937 random(1);
        // Seven times in eight this is a value from -500 to 1499.9, otherwise one of odd, which
        // may be huge, infinite or not a number.
        const auto value = [&]() -> float {
            constexpr float odd[] = {0, -1, 1e4F, -1e4F, 1e9F, -1e9F, 1e30F, -1e30F, 1e38F, NAN, INFINITY};
            return random() % 8 ? static_cast<float>(random() % 20000) / 10 - 500 : odd[random() % std::size(odd)];
        };
        device.start_rendering(window, 1);
        // Nothing is compared: the test passes if the device gets through all triangles.
        for (int i = 0; i < 2000; ++i) {
            // The range may be empty, reversed or not a number.
            if (i % 100 == 0) shading_target().set_depth_range(value(), value());
            softshade_vertex corners[3];
            for (softshade_vertex &corner : corners) {
                corner = {};
                corner.x = value();
                corner.y = value();
                corner.z = value();
                corner.shade = static_cast<float>(random() % 256);
                corner.edge = random() % 3 ? 0 : 5;
            }
            // The two lowest bits of i give all four combinations of the flags in turn.
            device.render_triangle(window, corners, i & 1, i & 2);
        }
        device.finish_rendering(window);
    });
}

TEST(ShadedWindows, HaveLinesInTheirPictureAndThenOverIt) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const graph_fns &device = window->functions;
        constexpr float_point ends[][2] = {{{10, 20, 0}, {90, 20, 0}}, {{10, 30, 0}, {90, 30, 0}}};
        set_window_near_clip_plane(window, 10);
        device.start_rendering(window, 1);
        shading_target().set_depth_range(10, -10);
        device.set_color(window, color_geometry);
        device.putlin(window, ends[0][0], ends[0][1]);
        device.finish_rendering(window);
        // color_at counts y from the top, as putlin does here.
        EXPECT_EQ(toolkit.color_at(50, 20), toolkit.color_of(color_geometry));
        device.set_color(window, color_highlight);
        device.putlin(window, ends[1][0], ends[1][1]);
        EXPECT_EQ(toolkit.color_at(50, 30), toolkit.color_of(color_highlight));
        EXPECT_FALSE(window->z_clipping); // the next lines may lie anywhere
    });
}

TEST(ShadedWindows, ShowTheSameSolidFromStripsAndFromBlocks) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const int material = register_material(*get_default_color());
        const vector center = {window->canvas.world_width / 2, window->canvas.world_height / 2, 0};
        solid cube(100);
        add_cube(&cube, center, 50);
        std::vector<int> pictures[2];
        // false fills pictures[0] from blocks, and true fills pictures[1] from strips.
        for (const bool as_strips : {false, true}) {
            shade(window, material, cube, as_strips ? &solid::write_strips : &solid::write_block);
            pictures[as_strips] = toolkit.picture_above_messages();
        }
        // Without this, two empty windows would also pass as equal.
        EXPECT_GT(std::set(pictures[0].begin(), pictures[0].end()).size(), 4); // faces, edges and the background
        EXPECT_TRUE(pictures[0] == pictures[1]);

        window_info &info = *window->device;
        const auto middle = [](int size) { return static_cast<short>(size / 2); };
        // Marks a square that starts at the window's middle, where the cube lies, so a part copied
        // from the wrong place would show.
        info.exposed = {middle(info.width), middle(info.height), 40, 40};
        window->functions.bitmap(window, nullptr);
        info.exposed = {};
        EXPECT_TRUE(toolkit.picture_above_messages() == pictures[0]); // the part that was uncovered is where it was
    });
}

TEST(ShadedWindows, GiveTheirPictureBackWhenTheyGo) {
    on_toolkit(true_color_server, [](started_toolkit &) {
        graph_window *const window = get_window_address(kov_create_window("SHADED", 1, nullptr));
        window->functions.start_rendering(window, 1);
        EXPECT_TRUE(window->bitmap.rows);
        // This is the device's function and not the toolkit's delete_window_, so window itself can
        // still be looked at.
        window->functions.delete_window(window);
        EXPECT_FALSE(window->bitmap.rows);
        window->create(window); // the toolkit still has it
    });
}
