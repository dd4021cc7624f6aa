#include "graphics/draw/clipping/clip_variants.h"
#include "graphics/draw/markers.h"
#include "graphics/draw/triangulation.h"
#include "graphics/draw/user_calls.h"

#include "graphics/clip.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/picture_device.h"
#include "graphics/tessellation.h"
#include "graphics/toolkit_windows.h"
#include "graphics/view_calls.h"
#include "math/matrix4.h"
#include "math/vectors.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <memory>
#include <numbers>
#include <tuple>
#include <vector>

namespace {

constexpr double pi = std::numbers::pi;
constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();

class Shapes : public ToolkitWindows {
protected:
    Shapes() {
        use_device();
        kov_init_trig_tables();
        window = get_current_window_address();
        device = std::make_unique<picture_device>(window);
        set_color(2);
    }

    static qel_arc make_arc(double x, double y, double radius, double start, double end) {
        qel_arc arc = {};
        arc.type = ent_arc;
        arc.radius = radius;
        arc.start_angle = start;
        arc.end_angle = end;
        put_3d_vector(x, y, 0, arc.center);
        put_3d_vector(x + radius * std::cos(start), y + radius * std::sin(start), 0, arc.end1);
        put_3d_vector(x + radius * std::cos(end), y + radius * std::sin(end), 0, arc.end2);
        return arc;
    }

    // The same curve as a line of many points, which knows nothing of arcs.
    void put_as_line(const qel_arc &arc) {
        std::vector<std::array<double, 3>> points;
        for (int i = 0; i <= 400; i++) {
            const double angle = arc.start_angle + (arc.end_angle - arc.start_angle) * i / 400;
            points.push_back({arc.center[0] + arc.radius * std::cos(angle),
                              arc.center[1] + arc.radius * std::sin(angle), arc.center[2]});
        }
        put_polyline(window, reinterpret_cast<const vector *>(points.data()), static_cast<int>(points.size()));
    }

    // Pixels of one picture that have none of the other beside them.
    static int stray_pixels(const picture &a, const picture &b) {
        int count = 0;
        const auto background = a.at(0, 0);
        for (int y = 2; y < a.height - 2; y++)
            for (int x = 2; x < a.width - 2; x++) {
                if (a.at(x, y) == background) continue;
                bool near = false;
                for (int dy = -2; dy <= 2; dy++)
                    for (int dx = -2; dx <= 2; dx++)
                        near |= b.at(x + dx, y + dy) != background;
                count += !near;
            }
        return count;
    }

    void expect_same_curve(const qel_arc &arc) {
        device->take();
        putarc(window, &arc, center_mark::none);
        const picture drawn = device->take();
        put_as_line(arc);
        const picture expected = device->take();
        EXPECT_GT(expected.count(), 100);
        EXPECT_EQ(stray_pixels(drawn, expected) + stray_pixels(expected, drawn), 0)
            << arc.start_angle << " to " << arc.end_angle;
    }

    graph_window *window;
    std::unique_ptr<picture_device> device;
};

struct named_view {
    const char *name;
    matrix4 matrix;
};

std::vector<named_view> views() {
    std::vector<named_view> all;
    const auto add = [&](const char *name, auto change) {
        all.push_back({name, {}});
        copy_matrix4(nullptr, all.back().matrix);
        change(all.back().matrix);
        all.back().matrix[12] += 500;
        all.back().matrix[13] += 400;
    };
    add("plain", [](double *) {});
    add("turned", [](double *m) { get_transform_matrix4(m, 0.7); });
    add("mirrored in x", [](double *m) { m[0] = -1; });
    add("mirrored in y", [](double *m) { m[5] = -1; });
    add("turned round", [](double *m) { m[0] = m[5] = -1; });
    add("from behind", [](double *m) { m[0] = m[10] = -1; });
    add("turned and mirrored", [](double *m) {
        get_transform_matrix4(m, 2.5);
        m[4] = -m[4];
        m[5] = -m[5];
    });
    add("larger", [](double *m) { m[0] = m[5] = m[10] = 1.7; });
    add("tilted", [](double *m) {
        const vector axis = {1, 0, 0};
        rotate_vector_matrix4(axis, std::sin(1.0), std::cos(1.0), m);
    });
    return all;
}

TEST_F(Shapes, ArcsInSpaceWithoutAnEndArePoints) {
    constexpr float infinite = std::numeric_limits<float>::infinity();
    for (const float end : {infinite, -infinite, static_cast<float>(not_a_number)}) {
        float_arc_z arc = {};
        arc.radius = 5;
        arc.end_angle = end;
        arc.z_axis[2] = arc.end1[0] = 1;
        vector *points;
        EXPECT_EQ(tessellate_arc3(&arc, 1, nullptr, nullptr, &points), end == infinite ? 33 : 1);
    }
}

TEST_F(Shapes, EqualAnglesMeanACircleOnlyWhereDevicesGetThem) {
    const qel_arc nothing = make_arc(0, 0, 10, 1, 1);
    float_arc whole = {};
    whole.radius = 10;
    whole.start_angle = whole.end_angle = 1;
    vector *points;
    int count;
    tesselate_arc(&nothing, &points, &count);
    EXPECT_EQ(count, 7);
    EXPECT_LT(dist(points[0], points[3]), 1e-9);
    tesselate_f_arc(&whole, &points, &count);
    EXPECT_EQ(count, 33);
    EXPECT_NEAR(dist(points[0], points[16]), 20, 1e-5);
}

TEST_F(Shapes, ArcsLieWhereTheirPointsAreFromEverySide) {
    for (const named_view &view : views()) {
        SCOPED_TRACE(view.name);
        const pushed_view_matrix pushed(window, view.matrix);
        for (const auto &[start, end] :
             {std::pair(0.0, pi / 2), std::pair(1.0, 4.0), std::pair(5.0, 7.0), std::pair(0.0, 2 * pi)})
            expect_same_curve(make_arc(20, -10, 150, start, end));
    }
}

TEST_F(Shapes, ArcsAreCutAtTheWindow) {
    for (const auto &[x, y, radius] : {std::tuple(0, 0, 300), std::tuple(1000, 843, 400), std::tuple(500, 421, 560)})
        for (const auto &[start, end] : {std::pair(0.3, 6.0), std::pair(0.0, 2 * pi)})
            expect_same_curve(make_arc(x, y, radius, start, end));
    const qel_arc around_everything = make_arc(500, 421, 2000, 0, 2 * pi);
    putarc(window, &around_everything, center_mark::none);
    EXPECT_EQ(device->take().count(), 0);
}

TEST_F(Shapes, ArcsThatAreTooSmallOrNoneDrawNothing) {
    for (const double radius : {0.0, 0.001, not_a_number, std::numeric_limits<double>::infinity()}) {
        const qel_arc arc = make_arc(300, 300, radius, 0, 1);
        putarc(window, &arc, center_mark::added);
        EXPECT_EQ(device->take().count(), 0) << radius;
    }
    const qel_arc arc = make_arc(300, 300, 100, 0, 1);
    putarc(window, &arc, center_mark::alone);
    const picture mark = device->take();
    EXPECT_GT(mark.count(), 10);
    EXPECT_LT(mark.count(), 50);
}

TEST_F(Shapes, ArcsInSpaceLieWhereTheirPointsAre) {
    arc_z arc = {};
    static_cast<qel_arc &>(arc) = make_arc(500, 400, 200, 0, 2);
    arc.type = ent_arc_z;
    arc.z_axis[2] = 1;
    showarcz(&arc);
    const picture flat = device->take();
    put_as_line(arc);
    const picture expected = device->take();
    EXPECT_EQ(stray_pixels(flat, expected) + stray_pixels(expected, flat), 0);

    arc.z_axis[1] = std::sin(1.0); // tilted about the x axis, on which end1 lies
    arc.z_axis[2] = std::cos(1.0);
    showarcz(&arc);
    const picture tilted = device->take();
    EXPECT_GT(tilted.count(), 100);
    EXPECT_GT(stray_pixels(flat, tilted), 50);
}

TEST_F(Shapes, EllipsesAreTheSameWhetherTheDeviceDrawsThem) {
    conic ellipse = {};
    ellipse.type = ent_ellipse;
    ellipse.a = 200;
    ellipse.b = 90;
    ellipse.end = 2 * pi;
    ellipse.system[0] = ellipse.system[4] = ellipse.system[8] = 1;
    ellipse.system[9] = 500;
    ellipse.system[10] = 400;
    draw_ellipse(&ellipse, center_mark::none);
    const picture by_device = device->take();
    int xgl = 3;
    std::swap(*window->graphics_type, xgl);
    draw_ellipse(&ellipse, center_mark::none);
    std::swap(*window->graphics_type, xgl);
    const picture by_points = device->take();
    EXPECT_GT(by_device.count(), 500);
    EXPECT_EQ(stray_pixels(by_device, by_points) + stray_pixels(by_points, by_device), 0);
}

TEST_F(Shapes, FillTheirAreaHoweverTheirCornersAreGiven) {
    const vector low = {100, 100, 0}, high = {300, 200, 0}, left_high = {100, 200, 0}, right_low = {300, 100, 0};
    draw_filled_box(window, low, high, 5);
    const picture box = device->take();
    EXPECT_GT(box.count(), 1000);
    draw_filled_box(window, right_low, left_high, 5);
    EXPECT_EQ(device->take(), box);
    const vector corners[] = {{100, 100, 0}, {300, 100, 0}, {300, 200, 0}, {100, 200, 0}};
    EXPECT_EQ(draw_filled_poly(window, corners, 4, 5, 5), 0);
    EXPECT_LE(different_pixels(device->take(), box), 2 * (box.width + box.height));
    EXPECT_EQ(get_color(), 2);
}

TEST_F(Shapes, AreCutAtTheWindowAndKeepTheColour) {
    const vector far_left = {-5000, 100, 0}, far_right = {5000, 200, 0}, outside = {-100, -100, 0};
    draw_filled_box(window, far_left, far_right, 5);
    EXPECT_GT(device->take().count(), 1000);
    draw_filled_box(window, far_left, outside, 5);
    EXPECT_EQ(device->take().count(), 0);
    EXPECT_EQ(get_color(), 2);
    const vector a = {500, 400, 0}, b = {9000, 400, 0}, c = {500, 9000, 0};
    draw_filled_triangle(window, a, b, c, 7);
    const picture cut = device->take();
    EXPECT_GT(cut.count(), 10000);
    for (const std::int64_t pixel : cut.pixels)
        ASSERT_TRUE(pixel == 7 || pixel == cut.at(0, 0)) << pixel;
    const vector nowhere = {not_a_number, 1, 1};
    draw_filled_triangle(window, a, b, nowhere, 7);
    draw_filled_circle(window, nowhere, 5, 1);
    draw_filled_circle(window, a, not_a_number, 1);
    EXPECT_EQ(device->take().count(), 0);
}

TEST_F(Shapes, LookTheSameWhereARectangleClipsThem) {
    const vector low = {100, 100, 0}, high = {300, 200, 0};
    const qel_arc arc = make_arc(200, 200, 80, 0, 2 * pi);
    const outline upper_half = {0, 150, 0, 1000, 1000, 0};
    set_rect_clip_filter(upper_half);
    set_clipping(1);
    draw_filled_box(window, low, high, 5);
    const picture box = device->take();
    putarc(window, &arc, center_mark::alone);
    const picture mark = device->take();
    set_clipping(0);
    set_rect_clip_filter(nullptr);

    const vector cut_low = {100, 150, 0};
    draw_filled_box(window, cut_low, high, 5);
    const picture expected = device->take();
    EXPECT_LE(different_pixels(box, expected), 2 * (box.width + box.height));
    EXPECT_GT(box.count(), 1000);
    EXPECT_EQ(get_color(), 2);
    EXPECT_GT(mark.count(), 10);
    EXPECT_LT(mark.count(), 50); // nothing of the circle
}

TEST_F(Shapes, ArcsAreCutAtARectangleAndHaveOneMark) {
    const outline half = {500, 0, 0, 1000, 1000, 0}, middle = {0, 300, 0, 1000, 500, 0};
    const qel_arc circle = make_arc(500, 400, 200, 0, 2 * pi), over_the_start = make_arc(500, 400, 200, 4, 9);
    for (const outline *rectangle : {&half, &middle}) {
        set_rect_clip_filter(*rectangle);
        set_clipping(1);
        expect_same_curve(circle);
        expect_same_curve(over_the_start);
        const int mode = draw_mode(draw_modes::invert); // in which a second mark would remove the first one
        putarc(window, &circle, center_mark::alone);
        const picture mark = device->take();
        putarc(window, &circle, center_mark::none);
        const picture plain = device->take();
        putarc(window, &circle, center_mark::added);
        EXPECT_EQ(device->take().count(), plain.count() + mark.count());
        draw_mode(mode);
        set_clipping(0);
    }
    set_rect_clip_filter(nullptr);
}

TEST_F(Shapes, ArcsAreCutWhereTheRectangleEndsInAZoomedWindow) {
    const outline right_half = {500, 0, 0, 1000, 1000, 0}, seen = {495, 596, 0, 505, 604.4375, 0};
    int changed;
    window_zoom_in_(&changed, seen);
    set_rect_clip_filter(right_half);
    set_clipping(1);
    expect_same_curve(make_arc(500, 400, 200, 0, 2 * pi));
    set_clipping(0);
    set_rect_clip_filter(nullptr);
}

TEST_F(Shapes, RefusePolygonsWithTooManyCornersOfCallers) {
    const std::vector<std::array<double, 3>> points(101, {100, 100, 0});
    EXPECT_EQ(draw_filled_poly(window, reinterpret_cast<const vector *>(points.data()), 101, 5, 5), 26);
    EXPECT_EQ(draw_filled_poly(window, reinterpret_cast<const vector *>(points.data()), 100, 5, 5), 0);
}

TEST_F(Shapes, CirclesHaveALeastSize) {
    const vector center = {500, 400, 0};
    draw_filled_circle(window, center, 0.001, 6);
    const int least = device->take().count();
    EXPECT_NEAR(least, pi * 36, 20);
    draw_filled_circle(window, center, 100, 6);
    EXPECT_GT(device->take().count(), 50 * least);
}

TEST_F(Shapes, MarksKeepTheirSizeInPixels) {
    const vector center = {500, 400, 0};
    const int expected[] = {0, 0, 41, 41, 1256};
    for (const double zoom : {1.0, 3.0}) {
        window->pan_zoom[0] = window->pan_zoom[5] = window->pan_zoom[10] = zoom;
        window->pan_zoom[12] = 500 * (1 - zoom);
        window->pan_zoom[13] = 400 * (1 - zoom);
        update_window_zoom_params(window);
        for (const int type : {zi_plus, zi_cross, zi_disc}) {
            draw_zi_primitive(window, center, type, 20, nullptr);
            EXPECT_NEAR(device->take().count(), expected[type], 45) << type << " at " << zoom;
        }
    }
}

TEST_F(Shapes, DatumPointsLookAsTheUserWants) {
    const vector center = {500, 400, 0};
    std::vector<int> sizes;
    for (const int symbol : {datum_cross, datum_circle, datum_triangle, datum_square, datum_dot}) {
        put_dtm_pnt_sym(symbol);
        put_dtm_point(center, 30);
        sizes.push_back(device->take().count());
    }
    EXPECT_EQ(put_dtm_pnt_sym(datum_cross), datum_dot);
    std::ranges::sort(sizes);
    EXPECT_GT(sizes.front(), 0);
    EXPECT_EQ(std::ranges::adjacent_find(sizes), sizes.end());
}

TEST_F(Shapes, OfApplicationsNeedAnArcThatIsOne) {
    const double center[] = {500, 400}, right[] = {600, 400}, below[] = {500, 300};
    qel_arc arc;
    ASSERT_EQ(kovdev_to_kovr_arc(center, 50, right, below, &arc), 1);
    EXPECT_DOUBLE_EQ(arc.end_angle, 1.5 * pi);
    EXPECT_EQ(kovdev_to_kovr_arc(center, 1e-10, right, below, &arc), 0);
    EXPECT_EQ(kovdev_to_kovr_arc(center, 50, center, below, &arc), 0);
    kovgr_put_arc(center, 50, right, below);
    EXPECT_GT(device->take().count(), 100);
}

double area(const tess_result &result) {
    double sum = 0;
    for (int i = 0; i < result.count; i++) {
        const vector *const p = result.triangles[i].corners;
        vector a, b, normal;
        cross(vsub3(p[1], p[0], a), vsub3(p[2], p[0], b), normal);
        sum += vector_length(normal) / 2;
    }
    return sum;
}

TEST(Triangulation, FillsPolygonsExactly) {
    const float_point square[] = {{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}, {0, 0, 0}};
    const float_point letter_l[] = {{0, 0, 0}, {4, 0, 0}, {4, 1, 0}, {1, 1, 0}, {1, 4, 0}, {0, 4, 0}};
    tess_result *result = st_get_tessellate_polygon(3);
    ASSERT_EQ(st_tessellate_polygon(5, square, result), 1);
    EXPECT_EQ(result->count, 2);
    EXPECT_DOUBLE_EQ(area(*result), 16);
    ASSERT_EQ(st_tessellate_polygon(6, letter_l, result), 1);
    EXPECT_EQ(result->count, 4);
    EXPECT_DOUBLE_EQ(area(*result), 7);
    EXPECT_EQ(st_tessellate_polygon(2, square, result), 0);

    std::vector<std::array<float, 3>> star; // concave, with many corners
    for (int i = 0; i < 60; i++) {
        const double angle = i * pi / 30, radius = i % 2 ? 3 : 10;
        star.push_back({float(radius * std::cos(angle)), float(radius * std::sin(angle)), 2});
    }
    ASSERT_EQ(st_tessellate_polygon(60, reinterpret_cast<const float_point *>(star.data()), result), 1);
    EXPECT_EQ(result->count, 58);
    EXPECT_NEAR(area(*result), 30 * 10 * 3 * std::sin(pi / 30), 1e-3);

    const float_point upright[] = {{0, 3, 0}, {2, 3, 0}, {4, 3, 0}, {4, 3, 5}, {0, 3, 5}}; // begins along a line
    ASSERT_EQ(st_tessellate_polygon(5, upright, result), 1);
    EXPECT_DOUBLE_EQ(area(*result), 20);

    const float_point bow[] = {{0, 0, 0}, {4, 4, 0}, {4, 0, 0}, {0, 4, 0}}; // crosses itself: ends all the same
    EXPECT_EQ(st_tessellate_polygon(4, bow, result), 1);
    st_free_tessellate_polygon(&result);
    EXPECT_EQ(st_get_tessellate_polygon(2), nullptr);
}

TEST(Tessellation, HasMorePointsForWhatIsLargerOnTheScreen) {
    kov_init_trig_tables();
    float_point points[most_circle_points];
    const float center[] = {0, 0};
    EXPECT_EQ(tesselate_circle(center, 1, 1, points), 32);
    EXPECT_EQ(tesselate_circle(center, 10000 / (2 * pi), 1, points), 100);
    EXPECT_EQ(tesselate_circle(center, 1e30, 1, points), 100);
    vector *ellipse;
    int count;
    tessellate_ellipse(1, 1, 1, nullptr, &ellipse, nullptr, &count);
    EXPECT_EQ(count, 29);
    EXPECT_EQ(ellipse[0][0], ellipse[28][0]);
}

} // namespace
