#include "graphics/screen/x11/started_toolkit.h"

#include "base/chunked_array.h"
#include "graphics/backends/shading.h"
#include "graphics/backends/x11/events.h"
#include "graphics/backends/xgl/colours.h"
#include "graphics/backends/xgl/reports.h"
#include "graphics/displaylist/list_lookup.h"
#include "graphics/draw/colours/lights.h"
#include "graphics/draw_primitives.h"
#include "graphics/input.h"
#include "graphics/menus.h"
#include "graphics/named_functions.h"
#include "graphics/solids.h"
#include "graphics/view_calls.h"
#include "graphics/views.h"
#include "graphics/window_parts.h"
#include "math/matrix4.h"
#include "support/captured_output.h"
#include "support/environment_setting.h"
#include "support/temporary_directory.h"

#include <cmath>
#include <filesystem>
#include <numeric>
#include <set>
#include <thread>

namespace {

void on_xgl(const std::function<void(started_toolkit &)> &work, screen_size server = true_color_server) {
    on_toolkit(server, work, graphics_types::xgl);
}

// --- the same picture ---

// Once the server and the window manager have drawn everything.
screen_picture last_picture(const test_screen &screen) {
    for (;;) {
        const screen_picture before = screen.picture();
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        if (screen.picture() == before) return before;
    }
}

screen_picture picture_of(const std::string &script, const std::string &graphics, int planes) {
    temporary_directory directory; // the current one
    write_file("config.kov", "graphics " + graphics + "\n");
    write_file("script", script + "text_measures 0 0 40 0 0 done\n");
    test_screen screen({1280, 1024, planes});
    const std::string host = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "toolkit_host";
    const program &shown = screen.start({"sh", "-c", "(cat script; sleep 30) | \"$0\"", host});
    for (int i = 0; i < 200 && shown.output().find("length") == std::string::npos; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    return last_picture(screen);
}

// In the base window, above the messages: frames change their colour with the focus. Rounding may move a point to the
// next pixel.
int strange_pixels(const screen_picture &picture, const screen_picture &other) {
    constexpr picture_part drawn = {10, 80, 1050, 600};
    int count = 0;
    for (int y = drawn.y; y < drawn.y + drawn.height; ++y)
        for (int x = drawn.x; x < drawn.x + drawn.width; ++x) {
            bool is_found = false;
            for (int i = 0; i < 9 && !is_found; ++i)
                is_found = picture.at(x, y) == other.at(x + i % 3 - 1, y + i / 3 - 1);
            count += !is_found;
        }
    return count;
}

constexpr char flat_things[] = R"(color 1
line 100 100 900 600
line_style 4
line 100 200 900 250
polyline 100 620 900 520 700 300 650 320
line_style 0
line_width 5
line 100 700 900 600
line_width 0
color 7
box 100 100 900 750
circle 300 500 100
arc 600 500 120 1.5 4
filled_box 10 500 200 700 300
filled_polygon 8 200 200 300 150 350 300 280 220
text_color 2
text 300 400 40 30 0 Sketched
device_text 200 300 Hello
draw_mode 0
line 0 300 400 300
line 0 310 1000 310
line 0 310 1000 310
device_text 200 500 Once
device_text 200 550 Twice
device_text 200 550 Twice
draw_mode 3
line 400 0 400 800
draw_mode 1
)";

// --- solids ---

struct lit_cube {
    solid cube{100};
    int material = register_material(*get_default_color());

    explicit lit_cube(const graph_window *window) {
        const vector center = {window->canvas.world_width / 2, window->canvas.world_height / 2, 0};
        add_cube(&cube, center, 50);
    }
    void show(graph_window *window, void (solid::*write)(graph_window *) = &solid::write_block) {
        shade(window, material, cube, write);
    }
    void begin_frame(graph_window *window) const {
        const int sides[] = {material, material};
        matrix4 view;
        get_current_view(view);
        window->functions.start_rendering(window, 1);
        window->functions.init_window(window, view, nullptr, 0, 0, 0, 0, 0, 0);
        window->functions.set_cur_material(window, sides);
    }
};

double diffuse_part(const smi_window_info &info) {
    return xgl_object_value_of<double>(info.context, xgl_front_diffuse);
}

} // namespace

TEST(XglWindows, ShowWhatX11Shows) {
    for (const int planes : {24, 8}) {
        const screen_picture by_xgl = picture_of(flat_things, "XGL", planes);
        const screen_picture by_x11 = picture_of(flat_things, "X_WINDOWS", planes);
        EXPECT_LT(strange_pixels(by_xgl, by_x11), 20) << planes;
        EXPECT_LT(strange_pixels(by_x11, by_xgl), 20) << planes;
    }
}

// However the triangles come, and whatever the device makes of them.
TEST(XglWindows, ShowTheSameSolidFromBlocksStripsAndBatches) {
    temporary_directory directory;
    for (const bool batches : {false, true}) {
        const environment_setting capability("SMI_DEV_BATCH_TRISTRIP", "1"),
            other_device("SMI_DEV_OVERRIDE", batches ? "1" : nullptr);
        on_xgl([&](started_toolkit &toolkit) {
            lit_cube shown(toolkit.base);
            toolkit.base->functions.init_shd_type_proc(toolkit.base, 0, 0);
            shown.show(toolkit.base);
            const std::vector<int> from_block = toolkit.picture_above_messages();
            EXPECT_GT(std::set(from_block.begin(), from_block.end()).size(), 4u);
            for (int i = 0; i < 2; ++i) { // a batch comes back in XGL's own form
                shown.show(toolkit.base, &solid::write_strips);
                EXPECT_TRUE(toolkit.picture_above_messages() == from_block) << "batched: " << batches << ", time " << i;
            }
            if (!batches) return;
            toolkit.base->functions.init_shd_type_proc(toolkit.base, 1, 0); // other solids have colours of their own
            shown.show(toolkit.base, &solid::write_strips);
            const int background = started_toolkit::color_of(color_background);
            EXPECT_EQ(std::ranges::count(toolkit.picture_above_messages(), background),
                      std::ranges::count(from_block, background));
        });
    }
}

// The server has granted the cells of the ramp in two places.
TEST(XglWindows, ShadeWithTheCellsOfTheirMaterial) {
    const auto work = [](started_toolkit &toolkit) {
        lit_cube(toolkit.base).show(toolkit.base);
        const std::vector<int> picture = toolkit.picture_above_messages();
        std::set colors(picture.begin(), picture.end());
        EXPECT_GT(colors.size(), 4u);
        colors.erase(picture.back()); // the background
        for (const int color : colors)
            EXPECT_EQ(color, (color & 0xFF) * 0x010101); // the material is white
    };
    on_xgl(work, pseudo_color_server);
}

TEST(XglWindows, ShowTheBacksOfOpenSurfaces) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const graph_fns &device = window->functions;
        color red = *get_default_color();
        red.specular = 0;
        color green = red;
        red.green = red.blue = green.red = green.blue = 0;
        device.define_mat_entry(window, 0, 0, &red, 1);
        device.define_mat_entry(window, 0, 0, &green, 2);
        block_vertex **vertices = har_alloc<block_vertex>(3);
        for (const auto &[x, y] : {std::pair{100, 500}, {300, 500}, {100, 700}})
            *har_inflate(&vertices) = {{static_cast<float>(x), static_cast<float>(y), 0}, {0, 0, -1}, 0};
        const triangle_record triangle = {{0, 1, 2}, {}, {0, 0, -1}};
        matrix4 identity;
        copy_matrix4(nullptr, identity);
        constexpr int sides[] = {1, 2};
        for (const int kind : {0, 2}) { // by normals, by facets
            device.start_rendering(window, 1);
            device.init_window(window, identity, nullptr, 0, 0, 0, 0, 0, 0);
            device.set_clipping_ortho(window, 100, -100);
            device.init_shd_type_proc(window, 0, kind);
            device.set_cur_material(window, sides);
            const auto shown = [&] { return toolkit.color_at(80, window->device->height - 300); };
            if (kind == 0) { // facets have two sides anyway
                device.write_triangle_block(window, 1, &triangle, reinterpret_cast<void **>(vertices), 0);
                EXPECT_EQ(shown(), started_toolkit::color_of(color_background));
                device.shade_2sided_process(window, 1); // for all that follows
                device.write_triangle_block(window, 1, &triangle, reinterpret_cast<void **>(vertices), 0);
                EXPECT_NE(shown(), started_toolkit::color_of(color_background));
                device.shade_2sided_process(window, 0);
            }
            device.write_triangle_block(window, 1, &triangle, reinterpret_cast<void **>(vertices), 1);
            device.finish_rendering(window);
            EXPECT_GT(shown() >> 8 & 0xFF, 50) << kind;
            EXPECT_EQ(shown() & 0xFF, 0) << kind;
        }
        har_free(&vertices);
    });
}

TEST(XglWindows, ShadeTheSameAfterLinesAndAreas) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const graph_fns &device = window->functions;
        lit_cube shown(window);
        const int sides[] = {shown.material, shown.material};
        const float_arc arc = {10, {30, 400, 0}, 0, 0, {}, {}, {}};
        const float_point lower = {10, 300, 0}, upper = {40, 330, 0};
        const auto picture = [&](bool draws_before) {
            shown.begin_frame(window);
            device.set_clipping_ortho(window, 100, -100);
            if (draws_before) {
                device.draw_filled_box(window, lower, upper);
                device.putarc(window, &arc);
                device.set_cur_material(window, sides);
            }
            shown.cube.write_block(window);
            device.finish_rendering(window);
            return toolkit.picture_above_messages();
        };
        set_color(color_white);
        picture(true);
        const std::vector<int> alone = picture(false), after_others = picture(true);
        int different = 0;
        for (std::size_t i = 0; i < alone.size(); ++i)
            different += alone[i] != started_toolkit::color_of(color_background) && alone[i] != after_others[i];
        EXPECT_GT(std::set(alone.begin(), alone.end()).size(), 4u);
        EXPECT_EQ(different, 0);
    });
}

TEST(XglWindows, HideEdgesBehindFacesAfterARubberBand) {
    on_xgl([](started_toolkit &toolkit) {
        lit_cube shown(toolkit.base);
        for (const auto write : {&solid::write_block, &solid::write_strips}) {
            shown.show(toolkit.base, write);
            const std::vector<int> before = toolkit.picture_above_messages();
            const vector from = {10, 10, 0}, to = {50, 50, 0};
            draw_mode(draw_modes::invert);
            set_color(color_white);
            for (int i = 0; i < 2; ++i)
                putlin(toolkit.base, from, to);
            draw_mode(draw_modes::copy);
            shown.show(toolkit.base, write);
            EXPECT_TRUE(toolkit.picture_above_messages() == before);
        }
    });
}

TEST(XglWindows, UseTheColorsOfThisMoment) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const graph_fns &device = window->functions;
        const auto shown = [&](int x, int y) { return toolkit.color_at(x, window->device->height - y); };
        const auto wanted = started_toolkit::color_of;
        constexpr double green[] = {0, 0.5, 0};
        device.define_colormap_entry(window, color_background, green);
        device.clear_window(window);
        EXPECT_EQ(shown(50, 400), wanted(color_background));

        set_color(color_white);
        device.set_text_color(window, color_volume);
        const float_point middle = {100, 400, 0}, lower = {200, 350, 0}, upper = {300, 450, 0};
        const float box[] = {50, 350, 0, 150, 450, 0};
        device.draw_ellipse(window, middle, box, 0);
        EXPECT_EQ(shown(50, 400), wanted(color_white));

        // Another window has drawn in another colour since.
        graph_window *const other = drawing_window(create_window("OTHER", 0, nullptr));
        other->functions.set_color(other, color_highlight);
        device.draw_filled_box(window, lower, upper);
        EXPECT_EQ(xgl_object_value_of<xgl_color>(smi_info(window).context, xgl_front_color).rgb[2], 1);
    });
}

TEST(XglWindows, PlaceWhatX11DrawsFromTheirLowerLeftCorner) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const graph_fns &device = window->functions;
        const int background = started_toolkit::color_of(color_background);
        const auto lowest_row = [&] { // above the message window
            const std::vector<int> picture = toolkit.picture();
            const auto first = picture.begin() + 300 * window->device->width;
            const auto found = std::find_if(first, picture.end(), [=](int color) { return color != background; });
            return (found - picture.begin()) / window->device->width;
        };
        const float_point place = {100, 400, 0};
        set_text_color(color_white);
        device.write_text_using_font(window, place, L"H", device.load_text_font(window, "9x15", "9x15"));
        EXPECT_NEAR(lowest_row(), 400, 1);
        device.clear_window(window);

        const double inner[] = {200, 100, 100, 600}; // in world units
        vector corner = {100, 600, 0};
        point_x_matrix4(window->pixel, corner, corner);
        graph_window *const inside = create_sub_window(window->id, inner);
        const float_point a = {0, 0, 0}, b = {50, 50, 0};
        inside->functions.putlin(inside, a, b);
        EXPECT_NEAR(lowest_row(), corner[1], 5);
    });
}

TEST(XglWindows, ClipWithoutAnEffectOnTheWindowsOfX11) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const float_point lower = {100, 300, 0}, upper = {200, 400, 0}, from = {0, 350, 0}, to = {300, 350, 0};
        const int y = window->device->height - 350;
        set_color(color_white);
        window->functions.set_hardware_clipping(window, lower, upper);
        window->functions.putlin(window, from, to);
        EXPECT_EQ(toolkit.color_at(50, y), started_toolkit::color_of(color_background));
        EXPECT_EQ(toolkit.color_at(150, y), started_toolkit::color_of(color_white));

        graph_window *const messages = drawing_window(get_message_window_ptr());
        const float_point a = {0, 60, 0}, b = {50, 60, 0};
        messages->functions.set_color(messages, color_white);
        messages->functions.putlin(messages, a, b);
        toolkit.base = messages;
        EXPECT_EQ(toolkit.color_at(20, 60), started_toolkit::color_of(color_white));
        toolkit.base = window;
        window->functions.set_viewport(window);
        window->functions.putlin(window, from, to);
        EXPECT_EQ(toolkit.color_at(50, y), started_toolkit::color_of(color_white));
    });
}

TEST(XglWindows, TurnWireframesInTwoBuffers) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const graph_fns &device = window->functions;
        matrix4 identity;
        copy_matrix4(nullptr, identity);
        const int height = window->device->height;
        const float_point from = {0, 300, 0}, to = {200, 300, 0}, a = {10, 350, 0}, b = {60, 390, 0},
                          left = {10, 290, 0}, right = {30, 310, 0};
        device.init_wire_spin(window, identity, nullptr, 0, 0, 0, 0, 0, 0);
        set_color(color_white);
        device.putlin(window, from, to);
        device.clear_block(window, left, right);
        EXPECT_EQ(toolkit.color_at(100, height - 300), started_toolkit::color_of(color_background));
        device.update_window(window);
        EXPECT_EQ(toolkit.color_at(100, height - 300), started_toolkit::color_of(color_white));
        EXPECT_EQ(toolkit.color_at(20, height - 300), started_toolkit::color_of(color_background));
        draw_mode(draw_modes::invert);
        device.draw_box(window, a, b); // at once
        const int inverted = toolkit.color_at(30, height - 350);
        EXPECT_NE(inverted, started_toolkit::color_of(color_background));
        draw_mode(draw_modes::copy);
        device.draw_box(window, a, b); // a part of the model
        EXPECT_EQ(toolkit.color_at(30, height - 350), inverted);
        device.update_window(window);
        EXPECT_EQ(toolkit.color_at(100, height - 300), started_toolkit::color_of(color_background));
        EXPECT_EQ(toolkit.color_at(30, height - 350), started_toolkit::color_of(color_white));
        device.reset_wire_spin(window);
        device.putlin(window, from, to);
        EXPECT_EQ(toolkit.color_at(100, height - 300), started_toolkit::color_of(color_white));
    });
}

// With the hardware's wireframes the device maps the points of display lists, and nothing else.
TEST(XglWindows, ShowTheSameListsWhoeverMapsThem) {
    on_xgl([](started_toolkit &toolkit) {
        constexpr int id = 5;
        const auto draw_line = [](double y) {
            const vector from = {200, y, 0}, to = {600, y, 0};
            set_color(color_white);
            putlin(get_current_window_ptr(), from, to);
        };
        view *shown = nullptr;
        get_current_view_and_object(&shown, nullptr);
        const dl_display_call call{.function = [](std::intptr_t draw, std::intptr_t, std::intptr_t, std::intptr_t,
                                                  std::intptr_t, std::intptr_t) -> std::intptr_t {
                                       (*reinterpret_cast<decltype(draw_line) *>(draw))(600);
                                       return 1;
                                   },
                                   .user_data = reinterpret_cast<std::intptr_t>(&draw_line),
                                   .arguments = {}};
        for (const int kind : {0, dl_kind::from_all_sides}) {
            kov_dl_delete(id, 0, shown);
            kov_dl_create(shown->view_matrix, shown, id, kind, 0, &call);
            const auto show = [&] {
                toolkit.base->functions.clear_window(toolkit.base);
                kov_dl_display(id, 0, shown, shown->view_matrix);
                draw_line(500);
                return toolkit.picture_above_messages();
            };
            const std::vector<int> usual = show();
            const int before = set_hardware_wireframe_status(1);
            EXPECT_EQ(show(), usual) << kind;
            set_hardware_wireframe_status(before);
        }
    });
}

TEST(XglWindows, FadeLinesThatAreFartherAway) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const graph_fns &device = window->functions;
        matrix4 identity;
        copy_matrix4(nullptr, identity);
        set_color(color_white);
        device.init_wire_spin(window, identity, nullptr, 0, 0, 0, 0, 0, 0);
        device.set_depthcue(window, 0.5);
        device.load_hardware_matrix(window, identity, nullptr, 0, 0, 0, 0, 0, 0);
        device.set_clipping_ortho(window, 100, -100);
        float y = 500;
        for (const float z : {-90.0F, 0.0F, 90.0F}) {
            const float_point from = {0, y += 20, z}, to = {200, y, z};
            device.putlin(window, from, to);
        }
        device.update_window(window);
        std::vector<int> reds; // from below
        const int x = 50, width = window->device->width;
        const std::vector<int> picture = toolkit.picture();
        for (std::size_t i = 250 * width + x; i < picture.size(); i += width)
            if (picture[i] != started_toolkit::color_of(color_background)) reds.push_back(picture[i] & 0xFF);
        EXPECT_EQ(reds.size(), 3u);
        EXPECT_TRUE(std::ranges::is_sorted(reds, std::less_equal())) << testing::PrintToString(reds);
    });
}

// Points go through the perspective of the view, and then to pixels.
TEST(XglWindows, ShowPerspectiveAsTheToolkitComputesIt) {
    on_xgl([](started_toolkit &toolkit) {
        constexpr double eye_distance = 1000;
        graph_window *const window = toolkit.base;
        view *shown = nullptr;
        get_current_view_and_object(&shown, nullptr);
        shown->offset_x = window->canvas.world_width / 2;
        shown->offset_y = window->canvas.world_height / 2;
        const vector to_eye = {-shown->offset_x, -shown->offset_y, -eye_distance},
                     back = {shown->offset_x, shown->offset_y, 0};
        matrix4 matrix, perspective, moved_back;
        get_translation_matrix4(to_eye, matrix);
        copy_matrix4(nullptr, perspective);
        perspective[11] = -1 / eye_distance;
        perspective[15] = 0;
        get_translation_matrix4(back, moved_back);
        matrix4_x_matrix4(matrix, perspective, matrix);
        matrix4_x_matrix4(matrix, moved_back, matrix);
        copy_matrix4(matrix, shown->view_matrix);
        const outline model = {300, 200, -200, 700, 700, 200};
        set_hardware_outline(model, matrix);
        load_hardware_data(window, window->functions.load_hardware_matrix, matrix, nullptr);

        set_color(color_white);
        for (const float z : {-150.0F, 0.0F, 150.0F}) {
            const float_point from = {640, 650, z}, to = {660, 650, z};
            window->functions.clear_window(window);
            window->functions.putlin(window, from, to);
            const double w = 1 - z / eye_distance;
            vector place = {(650 - back[0]) / w + back[0], (650 - back[1]) / w + back[1], 0};
            point2_x_matrix4(window->pan_zoom_pixel, place, place);
            const int x = static_cast<int>(place[0]), y = window->device->height - static_cast<int>(place[1] + 0.5);
            const int rows[] = {toolkit.color_at(x, y - 1), toolkit.color_at(x, y), toolkit.color_at(x, y + 1)};
            EXPECT_EQ(std::ranges::count(rows, started_toolkit::color_of(color_white)), 1) << z;
        }
    });
}

TEST(XglWindows, HaveTheirViewBackAfterADrawingOnTop) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const graph_fns &device = window->functions;
        const smi_window_info &info = smi_info(window);
        device.set_clipping_persp(window, -1, 1, -1, 1, -1, -10);
        const smi_view before = info.view;
        EXPECT_TRUE(before.has_perspective);
        for (int i = 0; i < 2; ++i)
            device.restore_2d(window); // counts once
        EXPECT_FALSE(info.view.has_perspective);
        EXPECT_FALSE(device.get_zclipping(window));
        for (int i = 0; i < 2; ++i)
            device.restore_3d(window);
        EXPECT_TRUE(info.view.has_perspective);
        EXPECT_TRUE(device.get_zclipping(window));
        EXPECT_EQ(info.view.vdc_window, before.vdc_window);
        EXPECT_EQ(xgl_object_value_of<xgl_box>(info.context, xgl_vdc_window), before.vdc_window);
    });
}

TEST(XglWindows, LimitWhatTheyAreAskedFor) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const graph_fns &device = window->functions;
        smi_window_info &info = smi_info(window);
        constexpr double cues[][2] = {{0.0004, -1}, {0.001, 0.01}, {0.3, 0.3}},
                         sections[][2] = {{0.005, 0}, {0.5, 0.5}, {1.5, 0.99}};
        for (const auto &[asked, used] : cues) {
            device.set_depthcue(window, asked);
            EXPECT_EQ(info.depth_cue, used);
        }
        for (const auto &[asked, used] : sections) {
            device.set_clip_plane(window, 0, asked, nullptr);
            EXPECT_EQ(info.section_fraction, used);
        }
        constexpr int thresholds[][2] = {{50, 50}, {98, 98}, {99, 100}, {200, 100}};
        for (const auto &[asked, used] : thresholds) {
            smi_set_threshold(window, asked);
            EXPECT_EQ(info.threshold, used);
            EXPECT_EQ(info.has_threshold(), used < 100);
        }
        info.aspect = 0.5;
        device.set_clipping_persp(window, -1, 1, -1, 1, -1, -10);
        EXPECT_EQ(info.view.vdc_window, (xgl_box{-1, 2.375, -1, 1, -1, 1}));
    });
}

TEST(XglWindows, CutAwayWhatIsBeforeTheSectionPlane) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const float_point before[] = {{0, 300, 50}, {200, 300, 50}}, behind[] = {{0, 350, -50}, {200, 350, -50}};
        set_color(color_white);
        window->functions.set_clip_plane(window, 0, 0.5, nullptr);
        window->functions.set_clipping_ortho(window, 100, -100);
        window->functions.put_polyline(window, before, 2);
        window->functions.put_polyline(window, behind, 2);
        const int height = window->device->height;
        EXPECT_EQ(toolkit.color_at(100, height - 300), started_toolkit::color_of(color_background));
        EXPECT_EQ(toolkit.color_at(100, height - 350), started_toolkit::color_of(color_white));
    });
}

TEST(XglWindows, LiftEdgesOverTheirFaces) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const graph_fns &device = window->functions;
        constexpr float depth = -90;
        const lit_cube shown(window);
        shown.begin_frame(window);
        device.reset_hardware_matrix(window); // pixels from here on
        device.set_clipping_ortho(window, 100, -100);
        strip_vertex face[] = {{{50, 300, depth}, {0, 0, 1}, 0, 0},
                               {{250, 300, depth}, {0, 0, 1}, 0, 0},
                               {{50, 450, depth}, {0, 0, 1}, 0, 0}};
        strip_vertex *vertices = face;
        int converted = 0;
        device.write_strip(window, std::size(face), &vertices, &converted);
        set_color(color_highlight);
        const int highlight = started_toolkit::color_of(color_highlight);
        const float_point from = {0, 350, depth - 0.3F}, to = {200, 350, depth - 0.3F}; // as rounding may have it
        for (const int lifts : {0, 1}) {
            device.set_edge_overlay(window, lifts);
            device.putlin(window, from, to);
            EXPECT_EQ(toolkit.color_at(100, window->device->height - 350) == highlight, lifts) << lifts;
        }
    });
}

// Strips wait on some devices until there are more of them, but no longer than the view stays.
TEST(XglWindows, LeaveWhatWasDrawnBeforeAnotherView) {
    const environment_setting capability("SMI_DEV_BATCH_TRISTRIP", "1"), other_device("SMI_DEV_OVERRIDE", "1");
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const graph_fns &device = window->functions;
        constexpr float color = color_white;
        strip_vertex face[] = {
            {{50, 300, 0}, {}, color, 0}, {{250, 300, 0}, {}, color, 0}, {{250, 400, 0}, {}, color, 0}};
        strip_vertex *vertices = face;
        int converted = 0;
        device.start_rendering(window, 1);
        device.init_shd_type_proc(window, 1, 0);
        device.write_strip(window, std::size(face), &vertices, &converted);
        window->pixel_outline[3] *= 2;
        device.set_viewport(window);
        device.finish_rendering(window);
        EXPECT_EQ(toolkit.color_at(200, window->device->height - 320), started_toolkit::color_of(color_white));
    });
}

// Their lights stand around the model, the farther away the larger it is.
TEST(XglWindows, LightModelsOfAnySizeAlike) {
    on_xgl([](started_toolkit &toolkit) {
        constexpr vector center = {10, 20, 30};
        light_entry light{};
        light.kind = light_point;
        light.on = 1;
        light.position_factor = 0.5;
        for (const double size : {0.1, 1.0, 5000.0}) {
            smi_load_model_dimensions(toolkit.base, center, size);
            smi_define_light_entry(toolkit.base, &light, 2, 0);
            const xgl_object *const placed = smi_info(toolkit.base).lights[2];
            const auto [x, y, z] = xgl_object_value_of<std::array<double, 3>>(placed, xgl_light_position);
            const double distance = std::hypot(x - center[0], y - center[1], z - center[2]);
            EXPECT_NEAR(distance * xgl_object_value_of<double>(placed, xgl_light_attenuation_2), 6.1 / 7.1, 1e-6);
        }
    });
}

TEST(XglWindows, LightTheMiddleOfAModelWithAnySpotLight) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        lit_cube cube(window);
        vector center = {window->canvas.world_width / 2, window->canvas.world_height / 2, 0};
        point_x_matrix4(window->pan_zoom_pixel, center, center);
        smi_load_model_dimensions(window, center, 100);
        light_entry light{};
        const auto lit_pixels = [&](double angle) {
            set_default_lights(&light, light_spot);
            light.device_parameters[2] *= angle;
            smi_define_light_entry(window, &light, 1, 7); // in place of the directional one
            cube.show(window);
            const std::vector<int> picture = toolkit.picture_above_messages();
            return std::ranges::count_if(picture, [](int color) { return (color & 0xFF) > 0x60; });
        };
        const auto usual = lit_pixels(1);
        EXPECT_GT(usual, 3000);
        EXPECT_LT(lit_pixels(0.05), usual / 2); // it misses all corners
    });
}

TEST(XglWindows, DimTheirMaterialsUnderManyLights) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const smi_window_info &info = smi_info(window);
        constexpr int material[] = {0, 0};
        const double whole = info.materials[0].diffuse;
        light_entry light{};
        light.kind = light_directional;
        light.red = light.green = light.blue = 1;
        for (int count = 1; count <= 3; ++count) {
            for (int i = 0; i < xgl_max_lights; ++i) {
                light.on = i < count;
                EXPECT_EQ(smi_define_light_entry(window, &light, i, 0), 0);
            }
            window->functions.set_cur_material(window, material);
            EXPECT_NEAR(diffuse_part(info), whole * (count > 1 ? 1.6 / count : 1), 1e-6) << count;
        }
        EXPECT_EQ(smi_define_light_entry(window, &light, -1, 0) + smi_define_light_entry(window, &light, 8, 0), 0);
    });
}

TEST(XglWindows, LetOneSeeThroughTransparentMaterials) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const graph_fns &device = window->functions;
        smi_window_info &info = smi_info(window);
        EXPECT_TRUE(bound::dep_has_transparency(window));
        color glass = *get_default_color(), stone = glass;
        glass.transparency = 0.5;
        device.define_mat_entry(window, 0, 0, &glass, 3);
        device.define_mat_entry(window, 0, 0, &stone, 4);
        smi_set_transparency(window, 1);
        constexpr struct {
            int pass, material, skips;
        } cases[] = {{pass_of_all, 3, 0},    {pass_of_all, 4, 0},         {pass_of_opaque, 3, 1},
                     {pass_of_opaque, 4, 0}, {pass_of_transparent, 3, 0}, {pass_of_transparent, 4, 1}};
        for (const auto &[pass, material, skips] : cases) {
            const int sides[] = {material, material};
            device.set_shadepass(window, pass);
            device.set_cur_material(window, sides);
            EXPECT_EQ(info.skips, skips) << pass << ' ' << material;
        }
        EXPECT_EQ(xgl_object_value_of<double>(info.context, xgl_front_transparency), 0);

        device.set_shadepass(window, pass_of_all);
        lit_cube cube(window);
        std::vector<int> brightness;
        for (const double transparency : {0.0, 0.5, 1.0}) {
            device.set_trans_override(window, transparency);
            cube.show(window);
            const std::vector<int> picture = toolkit.picture_above_messages();
            brightness.push_back(std::accumulate(picture.begin(), picture.end(), 0,
                                                 [](int sum, int color) { return sum + (color & 0xFF); }));
        }
        EXPECT_GT(brightness[0], brightness[1]);
        EXPECT_GT(brightness[1], brightness[2]);
    });
}

TEST(XglWindows, LeaveOutMaterialsAboveTheThreshold) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        constexpr int sides[] = {3, 3};
        color shown = *get_default_color();
        shown.threshold = 60;
        window->functions.define_mat_entry(window, 0, 0, &shown, 3);
        for (const int threshold : {100, 70, 50}) {
            smi_set_threshold(window, threshold);
            window->functions.set_cur_material(window, sides);
            EXPECT_EQ(smi_info(window).skips, threshold < 60) << threshold;
        }
    });
}

// Lines, texts and areas are drawn at once again behind a frame, and in what is uncovered, too.
TEST(XglWindows, ShowWhatIsDrawnBehindAWholeFrame) {
    on_xgl([](started_toolkit &toolkit) {
        static const auto draw = [](graph_window *window, float y) {
            const float_point from = {0, y, 0}, to = {200, y, 0};
            window->functions.putlin(window, from, to);
        };
        static const auto draw_frame = [](graph_window *window) {
            const float_point place = {210, 300, 0};
            window->functions.start_rendering(window, 0);
            draw(window, 300);
            window->functions.horchar(window, place, L"HHH");
            window->functions.finish_rendering(window);
            draw(window, 350);
        };
        graph_window *const window = toolkit.base;
        const auto expect_all = [&](const char *when) {
            const std::vector<int> picture = toolkit.picture();
            const int width = window->device->width, white = started_toolkit::color_of(color_white);
            for (const int y : {300, 350})
                EXPECT_EQ(toolkit.color_at(100, window->device->height - y), white) << when << ' ' << y;
            int of_text = 0;
            for (int y = 295; y < 315; ++y)
                for (int x = 205; x < 250; ++x)
                    of_text += picture[y * width + x] == white;
            EXPECT_GT(of_text, 20) << when;
        };
        set_color(color_white);
        set_text_color(color_white);
        draw_frame(window);
        expect_all("directly");
        set_refresh_func(refresh_other, [](const refresh_target &target) {
            draw_frame(drawing_window(target.window));
            return 1;
        });
        window->functions.refresh_window(window, 2);
        expect_all("refreshed");
        // While a model turns, an uncovered window shows it as well.
        set_refresh_func(refresh_other, [](const refresh_target &target) {
            draw(drawing_window(target.window), 400);
            return 1;
        });
        window->functions.init_spin(window);
        window->functions.refresh_window(window, 2);
        const auto color_at = [&](int y) { return toolkit.color_at(100, window->device->height - y); };
        EXPECT_EQ(color_at(400), started_toolkit::color_of(color_white));
        set_refresh_func(refresh_other, [](const refresh_target &target) {
            draw_frame(drawing_window(target.window));
            return 1;
        });
        window->functions.refresh_window(window, 2);
        EXPECT_EQ(color_at(300), started_toolkit::color_of(color_white));
        window->functions.reset_spin(window);
    });
}

// Inside a box that lines have drawn, filled areas leave nothing of them; and their corners may be anywhere.
TEST(XglWindows, FillAreasUpToTheLinesAroundThemAsX11Does) {
    const auto work = [](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        const std::vector<int> empty = toolkit.picture_above_messages();
        const auto background = empty[0];
        const vector low = {300, 500, 0}, high = {500, 600, 0},
                     corners[] = {{300, 500, 0}, {520, 540, 0}, {480, 700, 0}, {290, 610, 0}};
        set_color(color_white);
        draw_box(window, low, high);
        EXPECT_TRUE(toolkit.picture_above_messages() != empty);
        draw_filled_box(window, low, high, color_background);
        EXPECT_TRUE(toolkit.picture_above_messages() == empty);
        draw_filled_poly(window, corners, 4, -1, color_white);
        EXPECT_TRUE(toolkit.picture_above_messages() != empty);
        draw_filled_poly(window, corners, 4, color_background, color_background);
        EXPECT_TRUE(toolkit.picture_above_messages() == empty);

        const vector far = {-1e6, -1e5, 0}, farther = {1e7, 1e9, 0};
        draw_filled_box(window, far, farther, color_highlight);
        EXPECT_EQ(std::ranges::count(toolkit.picture_above_messages(), background), 0);
    };
    on_each_toolkit(true_color_server, work);
}

TEST(XglWindows, TellPicksFromTheirLowerLeftCorner) {
    on_xgl([](started_toolkit &toolkit) {
        const window_info &info = *toolkit.base->device;
        XSync(info.display, True);
        XEvent event = {};
        event.xbutton.type = ButtonPress;
        event.xbutton.display = info.display;
        event.xbutton.window = info.window;
        event.xbutton.button = Button1;
        event.xbutton.x = 30;
        event.xbutton.y = 20;
        XPutBackEvent(info.display, &event);
        graph_window *const asked = drawing_window(get_message_window_ptr()); // X11 draws this one
        int window = asked->id, picked, inside, code, state;
        double point[3];
        const wchar_t *keys;
        menu_row item;
        resize_record *resize;
        input_event found = {};
        asked->functions.get_buttons_pointers(asked, &window, point, &picked, &inside, &code, &state, &keys, &item,
                                              &resize, &found);
        EXPECT_EQ(window, toolkit.base->id);
        EXPECT_EQ(point[0], 30);
        EXPECT_NEAR(point[1], toolkit.base->canvas.height - 20, 1e-9);
    });
}

TEST(XglWindows, WithoutASizeAreLeftToX11) {
    on_xgl([](started_toolkit &toolkit) {
        constexpr double nothing[] = {0, 0, 0, 0, 0, 0};
        graph_window *const window = toolkit.base;
        window->functions.delete_window(window);
        window->canvas = {};
        EXPECT_EQ(window->functions.create_window(window, window->id, L"EMPTY", 0, nothing), 0);
        const float_point from = {0, 0, 0}, to = {10, 10, 0};
        window->functions.putlin(window, from, to);
        EXPECT_EQ(window->has_device_window, 1);
    });
}

TEST(XglWindows, AreDrawnInAfterAnotherProgramHasDestroyedThem) {
    on_xgl([](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        Display *const other = XOpenDisplay(nullptr);
        XDestroyWindow(other, window->device->window);
        XCloseDisplay(other);
        lit_cube shown(window);
        const float_point from = {0, 0, 0}, to = {100, 100, 0};
        EXPECT_EQ(printed_by([&] { // X errors are
                      for (const bool turns : {false, true}) {
                          if (turns) window->functions.init_spin(window);
                          shown.show(window);
                          window->functions.resize_window(window);
                          window->functions.putlin(window, from, to);
                          window->functions.horchar(window, from, L"Hello");
                          window->functions.update_window(window);
                      }
                      XSync(window->device->display, False);
                  }),
                  "");
        EXPECT_FALSE(smi_info(window).is_double_buffered);
    });
}

// What nobody but a developer calls.
TEST(XglWindows, ReportWhatTheyDo) {
    set_run_mode(trace_xgl);
    const auto work = [](started_toolkit &toolkit) {
        graph_window *const window = toolkit.base;
        smi_window_info &info = smi_info(window);
        EXPECT_EQ(printed_by([&] { smi_color_ramp_info(window); }), "segment:   0  offset:   0  length:  19 \n");
        EXPECT_EQ(printed_by([&] { smi_new_frame_action_status(info); }),
                  "smi_new_frame_action_status\nNEW_FRAME_ACTION =action = 2\n CLEAR\n");
        smi_double_buffering_on(info);
        const strip_vertex strip[] = {
            {{10, 350, 0}, {}, 0, 0}, {{50, 350, 0}, {}, 0, 0}, {{10, 400, 0}, {}, 0, 0}, {{50, 400, 0}, {}, 0, 0}};
        set_color(color_white);
        smi_take_color(info, color_white);
        smi_display_edges(window, 4, strip);
        smi_switch_buffer(info);
        const auto shown = [&](int x, int y) { return toolkit.color_at(x, window->device->height - y); };
        for (const auto &[x, y] : {std::pair{30, 350}, {10, 375}, {30, 375}, {50, 375}, {30, 400}})
            EXPECT_EQ(shown(x, y), started_toolkit::color_of(color_white)) << x << ' ' << y;
        EXPECT_EQ(printed_by([&] { smi_double_buffering_status(info); }),
                  "Application vd_id: double buffered\nXGL : 2 buffers requested\nXGL : 2 buffers allocated\n"
                  "DISPLAY BUFFER = 1, DRAW BUFFER = 0\n");
        EXPECT_EQ(printed_by(smi_new_frame_report), "*** NEW FRAME ***\n");
    };
    on_xgl(work, pseudo_color_server);
    set_run_mode(0);
}
