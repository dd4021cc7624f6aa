#include "graphics/screen/on_server.h"

#include "graphics/backends/xgl/layer/xgl.h"

#include <cmath>
#include <numbers>

#include <unistd.h>

namespace {

constexpr int width = 200, height = 100;
constexpr xgl_color red{{1, 0, 0}}, green{{0, 1, 0}}, blue{{0, 0, 1}}, black{{0, 0, 0}}, white{{1, 1, 1}};

// A window with a context whose coordinates are its pixels, from its lower left corner.
struct drawn_window {
    Display *display;
    Window window;
    xgl_object *raster, *context;

    explicit drawn_window(Display *display) : display(display) {
        window = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, width, height, 0, 0, 0);
        XSetWindowAttributes attributes = {};
        attributes.override_redirect = True; // no window manager moves it
        XChangeWindowAttributes(display, window, CWOverrideRedirect, &attributes);
        XMapWindow(display, window);
        XSync(display, False);
        xgl_object *const state = xgl_open(0);
        const xgl_window on = {display, DefaultScreen(display), window};
        raster = xgl_object_create(state, xgl_kind::window_raster, &on, {{xgl_color_type, xgl_rgb}});
        const xgl_box box = {0, width, 0, height, -100, 100};
        context = xgl_object_create(state, xgl_kind::context, nullptr,
                                    {{xgl_device, raster},
                                     {xgl_vdc_window, box},
                                     {xgl_clip_bounds, box},
                                     {xgl_dc_viewport, xgl_box{0, width, 0, height, 0, 16777215}}});
        frame(xgl_clear | xgl_clear_depths);
    }
    ~drawn_window() {
        xgl_object_destroy(context);
        xgl_object_destroy(raster);
    }

    void set(xgl_settings settings) const { xgl_object_set(context, settings); }
    void frame(int action) const {
        set({{xgl_new_frame_action, action}});
        xgl_context_new_frame(context);
    }
    void line(float x0, float y0, float z0, float x1, float y1, float z1) const {
        const xgl_point ends[] = {{{x0, y0, z0}}, {{x1, y1, z1}}};
        const xgl_point_list list = {xgl_point_type::plain, nullptr, 2, 0, ends};
        xgl_multipolyline(context, 1, &list);
    }
    void triangle(const xgl_color &color, float x, float y, float size, float z) const {
        const xgl_point corners[] = {{{x, y, z}}, {{x, y + size, z}}, {{x + size, y, z}}}; // clockwise
        set({{xgl_front_color, color}});
        xgl_multi_simple_polygon(context, nullptr, {xgl_point_type::plain, nullptr, 3, 0, corners});
    }
    unsigned long shown(int x, int y) const { // from the lower left corner
        xgl_context_post(context, 1);
        XImage *const image = XGetImage(display, window, x, height - y, 1, 1, AllPlanes, ZPixmap);
        const unsigned long pixel = XGetPixel(image, 0, 0) & 0xFFFFFF;
        XDestroyImage(image);
        return pixel;
    }
};

void on_window(const std::function<void(const drawn_window &)> &work) {
    on_server(true_color_server, [&](Display *display) { work(drawn_window(display)); });
}

xgl_point_list sphere_ring(std::vector<xgl_normal_point> &points, int ring, int rings) {
    points.clear();
    for (int i = 0; i <= 2 * rings; ++i)
        for (const int row : {ring + 1, ring}) {
            const double up = std::numbers::pi * row / rings, around = std::numbers::pi * i / rings;
            const auto x = static_cast<float>(std::sin(up) * std::cos(around)), y = static_cast<float>(std::cos(up)),
                       z = static_cast<float>(std::sin(up) * std::sin(around));
            points.push_back({{100 + 40 * x, 50 + 40 * y, 40 * z}, {x, y, z}});
        }
    return {xgl_point_type::normal, nullptr, static_cast<int>(points.size()), 0, points.data()};
}

} // namespace

TEST(TheXglLayer, ShowsALitSphereInFrontOfAGrid) {
    on_window([](const drawn_window &drawn) {
        drawn.set({{xgl_hidden_surfaces, 1}, {xgl_line_color, white}});
        for (float at = 10; at < 200; at += 20)
            drawn.line(at, 0, 0, at, 100, 0);
        xgl_object_set(xgl_object_value_of<std::array<xgl_object *, 8>>(drawn.context, xgl_lights)[0],
                       {{xgl_light_type, int{xgl_directional_light}}});
        drawn.set({{xgl_front_color, red},
                   {xgl_front_lighting, int{xgl_lit_per_vertex}},
                   {xgl_front_ambient, 0.0},
                   {xgl_front_diffuse, 1.0},
                   {xgl_face_culling, xgl_drop_back_faces},
                   {xgl_light_switches, std::array<int, 8>{1}}});
        std::vector<xgl_normal_point> points;
        for (int ring = 0; ring < 30; ++ring)
            xgl_triangle_strip(drawn.context, nullptr, sphere_ring(points, ring, 30));
        EXPECT_GT(drawn.shown(100, 50), 0xF00000u); // towards the light
        const unsigned long rim = drawn.shown(136, 50) >> 16;
        EXPECT_GT(rim, 0x40u);
        EXPECT_LT(rim, 0x90u);
        EXPECT_EQ(drawn.shown(90, 50) & 0xFFFF, 0u); // the grid is behind
        EXPECT_EQ(drawn.shown(30, 50), 0xFFFFFFu);
        EXPECT_EQ(drawn.shown(35, 50), 0u);
    });
}

TEST(TheXglLayer, HidesWhatIsBehind) {
    on_window([](const drawn_window &drawn) {
        drawn.set({{xgl_hidden_surfaces, 1}, {xgl_line_color, blue}});
        drawn.triangle(red, 10, 10, 60, 20);
        drawn.triangle(green, 10, 10, 80, 0);
        drawn.line(0, 20, 10, 100, 20, 10); // between the two
        EXPECT_EQ(drawn.shown(30, 30), 0xFF0000u);
        EXPECT_EQ(drawn.shown(20, 20), 0xFF0000u);
        EXPECT_EQ(drawn.shown(65, 20), 0x0000FFu);
        EXPECT_EQ(drawn.shown(65, 15), 0x00FF00u);
        drawn.line(0, 25, 20, 100, 25, 20); // on the first one
        EXPECT_EQ(drawn.shown(30, 25), 0x0000FFu);

        drawn.set({{xgl_hidden_surfaces, 0}});
        drawn.line(0, 30, -50, 100, 30, -50); // over all
        EXPECT_EQ(drawn.shown(30, 30), 0x0000FFu);
    });
}

TEST(TheXglLayer, HidesFlatAreasAsWell) {
    on_window([](const drawn_window &drawn) {
        constexpr float towards_eye[] = {0, 0, 1};
        const auto area = [&](const xgl_color &color, std::initializer_list<xgl_point> points) {
            drawn.set({{xgl_front_color, color}});
            const int count = static_cast<int>(points.size());
            xgl_polygon(drawn.context, towards_eye, {xgl_point_type::plain, nullptr, count, 0, points.begin()});
        };
        drawn.set({{xgl_hidden_surfaces, 1}});
        drawn.triangle(red, 0, 0, 60, 0);
        // Its back leans from behind the triangle to its front, and has a notch.
        area(green, {{{10, 10, -20}}, {{110, 10, 30}}, {{110, 40, 30}}, {{60, 20, 5}}, {{10, 40, -20}}});
        EXPECT_EQ(drawn.shown(20, 15), 0xFF0000u);
        EXPECT_EQ(drawn.shown(48, 11), 0xFF0000u);
        EXPECT_EQ(drawn.shown(50, 7), 0xFF0000u);
        EXPECT_EQ(drawn.shown(100, 15), 0x00FF00u);
        EXPECT_EQ(drawn.shown(70, 35), 0u);
        drawn.set({{xgl_line_color, white}});
        drawn.line(60, 13, 5, 110, 17, 30); // in its plane
        int seen = 0;
        for (int x = 60; x < 110; ++x)
            for (int y = 12; y < 19; ++y)
                seen += drawn.shown(x, y) == 0xFFFFFF;
        EXPECT_EQ(seen, 50);
        area(blue, {{{90, 12, 50}}, {{95, 12, 50}}, {{95, 30, 50}}, {{90, 30, 50}}});
        area(white, {{{90, 12, 50}}, {{95, 12, 50}}, {{95, 15, 50}}, {{90, 15, 50}}}); // in the same plane
        EXPECT_EQ(drawn.shown(92, 20), 0x0000FFu);
        EXPECT_EQ(drawn.shown(92, 14), 0xFFFFFFu);
    });
}

TEST(TheXglLayer, KeepsLinesThatWereDrawnAtOnceBetweenSurfaces) {
    on_window([](const drawn_window &drawn) {
        drawn.set({{xgl_line_color, white}});
        drawn.line(50, 0, 0, 50, 100, 0);
        drawn.set({{xgl_hidden_surfaces, 1}});
        drawn.triangle(red, 20, 20, 25, 0);
        drawn.triangle(red, 55, 20, 25, 0);
        EXPECT_EQ(drawn.shown(50, 30), 0xFFFFFFu);
        EXPECT_EQ(drawn.shown(60, 30), 0xFF0000u);
    });
}

// Triangles with common edges, at all angles: each pixel is drawn once.
TEST(TheXglLayer, LeavesNoGapsAndNoOverlapsBetweenTriangles) {
    on_window([](const drawn_window &drawn) {
        drawn.set({{xgl_hidden_surfaces, 1},
                   {xgl_transparency_method, xgl_mix_colors},
                   {xgl_front_transparency, 0.5},
                   {xgl_front_color, white}});
        constexpr int parts = 37;
        std::vector<xgl_point> ring;
        for (int i = 0; i <= parts; ++i) {
            const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i % parts) / parts;
            ring.push_back({{100 + 45.3F * std::sin(angle), 50 + 45.3F * std::cos(angle), 0}});
        }
        for (int i = 0; i < parts; ++i) {
            const xgl_point corners[] = {{{100.4F, 50.3F, 0}}, ring[i], ring[i + 1]};
            xgl_multi_simple_polygon(drawn.context, nullptr, {xgl_point_type::plain, nullptr, 3, 0, corners});
        }
        xgl_context_post(drawn.context, 1);
        XImage *const image = XGetImage(drawn.display, drawn.window, 0, 0, width, height, AllPlanes, ZPixmap);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                const unsigned long pixel = XGetPixel(image, x, y) & 0xFFFFFF;
                const double distance = std::hypot(x - 100, height - y - 50);
                const bool is_on_edge = distance >= 44 && distance <= 47;
                EXPECT_TRUE(is_on_edge || pixel == (distance < 44 ? 0x808080u : 0u)) << x << ' ' << y << ": " << pixel;
            }
        XDestroyImage(image);
    });
}

// Longer than the frame buffer counts.
TEST(TheXglLayer, KnowsAfterManyPostsWhatStandsBehindASurface) {
    on_window([](const drawn_window &drawn) {
        drawn.set({{xgl_hidden_surfaces, 1}, {xgl_transparency_method, xgl_mix_colors}});
        drawn.triangle(white, 10, 10, 40, 0); // hidden by the frame
        drawn.frame(xgl_clear | xgl_clear_depths);
        drawn.triangle(red, 60, 10, 40, 0);
        for (int i = 0; i < 600; ++i) {
            drawn.triangle(blue, 150, 10, 10, static_cast<float>(i) / 10);
            xgl_context_post(drawn.context, 0);
        }
        drawn.set({{xgl_line_color, green}, {xgl_hidden_surfaces, 0}});
        drawn.line(0, 40, 0, 200, 40, 0);
        drawn.set({{xgl_hidden_surfaces, 1}, {xgl_front_transparency, 0.5}});
        drawn.triangle(white, 10, 10, 25, 10);
        drawn.triangle(white, 60, 10, 25, 10);
        EXPECT_EQ(drawn.shown(15, 15), 0x808080u);
        EXPECT_EQ(drawn.shown(65, 15), 0xFF8080u);
        EXPECT_EQ(drawn.shown(65, 40), 0x00FF00u); // the surface below isn't put again
    });
}

TEST(TheXglLayer, ClearsWindowsAgainThatWereUncovered) {
    on_window([](const drawn_window &drawn) {
        const auto color_for = [&](Display *viewer) {
            XImage *const image = XGetImage(viewer, drawn.window, 50, 50, 1, 1, AllPlanes, ZPixmap);
            const unsigned long pixel = XGetPixel(image, 0, 0) & 0xFFFFFF;
            XDestroyImage(image);
            return pixel;
        };
        XSelectInput(drawn.display, drawn.window, ExposureMask);
        drawn.set({{xgl_background_color, red}});
        drawn.frame(xgl_clear);
        XFlush(drawn.display);
        Display *const other = XOpenDisplay(DisplayString(drawn.display));
        while (color_for(other) != 0xFF0000)
            usleep(1000);
        XClearArea(other, drawn.window, 0, 0, 0, 0, True);
        XFlush(other);
        XEvent exposure;
        XWindowEvent(drawn.display, drawn.window, ExposureMask, &exposure);
        drawn.frame(xgl_clear);
        EXPECT_EQ(drawn.shown(50, 50), 0xFF0000u);
        XCloseDisplay(other);
    });
}

TEST(TheXglLayer, ShowsABufferOnlyWhenItIsWhole) {
    on_window([](const drawn_window &drawn) {
        xgl_object_set(drawn.raster, {{xgl_buffers_requested, 2}, {xgl_display_buffer, 0}, {xgl_draw_buffer, 1}});
        drawn.frame(xgl_clear);
        drawn.set({{xgl_line_color, red}});
        drawn.line(0, 50, 0, 200, 50, 0);
        EXPECT_EQ(drawn.shown(50, 50), 0u);
        drawn.frame(xgl_clear | xgl_switch_buffer);
        EXPECT_EQ(drawn.shown(50, 50), 0xFF0000u);
        drawn.line(0, 20, 0, 200, 20, 0);
        EXPECT_EQ(drawn.shown(50, 20), 0u);
        drawn.frame(xgl_clear | xgl_switch_buffer);
        EXPECT_EQ(drawn.shown(50, 20), 0xFF0000u);
        EXPECT_EQ(drawn.shown(50, 50), 0u);

        drawn.set({{xgl_hidden_surfaces, 1}});
        drawn.line(0, 70, 0, 200, 70, 0);
        const int shown = xgl_object_value_of<int>(drawn.raster, xgl_display_buffer);
        xgl_object_set(drawn.raster, {{xgl_draw_buffer, shown}}); // what waits belongs into the other one
        EXPECT_EQ(drawn.shown(50, 70), 0u);
    });
}

// Surfaces wait in memory of the window's size.
TEST(TheXglLayer, FollowsTheSizeOfTheWindow) {
    on_window([](const drawn_window &drawn) {
        drawn.set({{xgl_hidden_surfaces, 1}, {xgl_line_color, red}});
        drawn.line(0, 95, 0, 200, 95, 0);
        for (const auto &[new_width, new_height] : {std::pair{50, 20}, {width, height}}) {
            XResizeWindow(drawn.display, drawn.window, new_width, new_height);
            xgl_window_raster_resize(drawn.raster);
            xgl_context_post(drawn.context, 0);
            drawn.line(0, 95, 0, 200, 95, 0);
            drawn.line(0, 5, 0, 200, 5, 0);
        }
        EXPECT_EQ(drawn.shown(190, 5), 0xFF0000u);
    });
}

TEST(TheXglLayer, GivesBackPushedAttributesWithTheMatricesOfTransforms) {
    for (const xgl_attribute which : {xgl_model_transform, xgl_view_transform})
        on_window([which](const drawn_window &drawn) {
            xgl_object *transform = nullptr;
            xgl_object_get(drawn.context, which, &transform);
            const float shifted[] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 50, 0, 0, 1};
            xgl_transform_write(transform, shifted);
            xgl_context_push(drawn.context, {which, xgl_hidden_surfaces});
            xgl_transform_identity(transform);
            drawn.set({{xgl_hidden_surfaces, 1}, {xgl_line_color, red}});
            xgl_context_pop(drawn.context);
            drawn.line(0, 50, 0, 10, 50, 0);
            EXPECT_EQ(drawn.shown(5, 50), 0u);
            EXPECT_EQ(drawn.shown(55, 50), 0xFF0000u);
            EXPECT_EQ(xgl_object_value_of<int>(drawn.context, xgl_hidden_surfaces), 0);
            xgl_context_pop(drawn.context); // nothing is left
        });
}

TEST(TheXglLayer, ShowsWhatIsFartherAwaySmallerAndNothingBehindTheEye) {
    on_window([](const drawn_window &drawn) {
        xgl_object *view = nullptr;
        xgl_object_get(drawn.context, xgl_view_transform, &view);
        const float projection[] = {1, 0, 0, 0, 0, 2, 0, 0, 0, 0, 1.2F, -1, 0, 0, 2.2F, 0}; // near 1, far 11
        xgl_transform_write(view, projection);
        const xgl_box box = {-1, 1, -1, 1, -1, 1};
        drawn.set({{xgl_vdc_window, box}, {xgl_clip_bounds, box}, {xgl_line_color, red}, {xgl_hidden_surfaces, 1}});
        drawn.line(1, 0, 5, 1, 0, -1000); // from behind the eye to the horizon
        EXPECT_EQ(drawn.shown(150, 50), 0xFF0000u);
        EXPECT_EQ(drawn.shown(98, 50), 0u);
        const xgl_point corners[] = {{{-1, -1, -2}}, {{-1, 9, 8}}, {{1, -1, -2}}}; // it passes the eye
        drawn.set({{xgl_front_color, green}, {xgl_face_culling, xgl_drop_back_faces}});
        xgl_multi_simple_polygon(drawn.context, nullptr, {xgl_point_type::plain, nullptr, 3, 0, corners});
        EXPECT_EQ(drawn.shown(100, 30), 0x00FF00u);
    });
}

// What comes close to the eye is far outside the window, farther than floats can tell its direction.
TEST(TheXglLayer, KeepsTheDirectionOfWhatPassesTheEye) {
    on_window([](const drawn_window &drawn) {
        xgl_object *view = nullptr;
        xgl_object_get(drawn.context, xgl_view_transform, &view);
        const float projection[] = {1, 0, 0, 0, 0, 2, 0, 0, 0, 0, 1, -1, 0, 0, 1, 0};
        xgl_transform_write(view, projection);
        const xgl_box box = {-1, 1, -1, 1, -1, 1};
        drawn.set({{xgl_vdc_window, box}, {xgl_clip_bounds, box}, {xgl_line_color, red}});
        const auto shown = [&] {
            xgl_context_post(drawn.context, 1);
            std::vector<std::pair<int, int>> pixels;
            XImage *const image = XGetImage(drawn.display, drawn.window, 0, 0, width, height, AllPlanes, ZPixmap);
            for (int y = 0; y < height; ++y)
                for (int x = 0; x < width; ++x)
                    if (XGetPixel(image, x, y) & 0xFFFFFF) pixels.emplace_back(x - width / 2, height / 2 - y);
            XDestroyImage(image);
            return pixels;
        };
        for (const int hides : {0, 1}) {
            drawn.set({{xgl_hidden_surfaces, hides}});
            drawn.frame(xgl_clear | xgl_clear_depths);
            drawn.line(50, 30, 1000, 150, 30, -1000); // 100 to the right of the eye and 30 above
            const auto line = shown();
            EXPECT_GT(line.size(), 50u);
            for (const auto &[x, y] : line)
                EXPECT_NEAR(y, 0.3 * (x - 5), 1.5) << x;
        }
        drawn.frame(xgl_clear | xgl_clear_depths);
        const xgl_point wall[] = {{{4, -2, 20}}, {{4, 5, 20}}, {{4, 5, -50}}, {{4, -2, -50}}};
        drawn.set({{xgl_front_color, red}});
        xgl_multi_simple_polygon(drawn.context, nullptr, {xgl_point_type::plain, nullptr, 4, 0, wall});
        const auto seen = shown();
        EXPECT_GT(seen.size(), 5000u);
        for (const auto &[x, y] : seen)
            EXPECT_GE(x, 7) << y; // its far end
    });
}

TEST(TheXglLayer, EndsSpotLightsAtTheirCone) {
    on_window([](const drawn_window &drawn) {
        xgl_object_set(xgl_object_value_of<std::array<xgl_object *, 8>>(drawn.context, xgl_lights)[0],
                       {{xgl_light_type, int{xgl_spot_light}},
                        {xgl_light_position, std::array<double, 3>{50, 50, 50}},
                        {xgl_light_direction, std::array<float, 3>{0, 0, -1}},
                        {xgl_light_half_angle, 30.0 / 90}});
        drawn.set({{xgl_hidden_surfaces, 1},
                   {xgl_front_color, white},
                   {xgl_front_lighting, int{xgl_lit_per_vertex}},
                   {xgl_front_ambient, 0.0},
                   {xgl_front_diffuse, 1.0},
                   {xgl_light_switches, std::array<int, 8>{1}}});
        const auto brightness_at = [&](float x) {
            xgl_normal_point corners[] = {
                {{x, 45, 0}, {0, 0, 1}}, {{x, 55, 0}, {0, 0, 1}}, {{x + 5, 45, 0}, {0, 0, 1}}};
            xgl_multi_simple_polygon(drawn.context, nullptr, {xgl_point_type::normal, nullptr, 3, 0, corners});
            return drawn.shown(static_cast<int>(x) + 1, 48) & 0xFF;
        };
        EXPECT_GT(brightness_at(50), 200u);
        EXPECT_GT(brightness_at(70), 100u); // 25 degrees beside its middle
        EXPECT_EQ(brightness_at(85), 0u);
    });
}

TEST(TheXglLayer, TakesAnyCoordinates) {
    on_window([](const drawn_window &drawn) {
        constexpr float odd[] = {0, 50, -1, 1e4F, -1e4F, 1e9F, -1e9F, 1e38F, -1e38F, NAN, INFINITY, -INFINITY};
        unsigned random = 1;
        const auto value = [&] { return odd[((random = random * 1103515245 + 12345) >> 16) % std::size(odd)]; };
        for (int i = 0; i < 4000; ++i) {
            drawn.set({{xgl_hidden_surfaces, i & 1},
                       {xgl_interior, i & 2 ? xgl_outlined : xgl_filled},
                       {xgl_front_color, red}});
            drawn.line(value(), value(), value(), value(), value(), value());
            drawn.triangle(red, value(), value(), value(), value());
            if (i % 50) continue;
            const xgl_directions plane = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
            xgl_multiarc(drawn.context, {{value(), value(), value()}, value(), value(), value()}, plane);
            xgl_multirectangle(drawn.context, {{value(), value(), value()}, value(), value()}, plane);
        }
        drawn.set({{xgl_hidden_surfaces, 0}, {xgl_line_color, blue}});
        drawn.line(0, 50, 0, 200, 50, 0);
        EXPECT_EQ(drawn.shown(100, 50), 0x0000FFu);
    });
}
