// Boxes and filled shapes. They take the way of lines (lines.cpp), but bring their own colour, which is sent at once.
#include "graphics/clip.h"
#include "graphics/device_drawing.h"
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw/context.h"
#include "graphics/draw/export_interface.h"
#include "graphics/draw/zoom_invariance.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/tessellation.h"
#include "graphics/view_calls.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

constexpr int most_corners = 100; // that callers may give

// The colour of a shape, until the shape is drawn, and what the device draws edges with. An export leaves the colour as
// the current one.
class shape_color {
public:
    shape_color(graph_window *window, int color) : window(window), previous(get_color_()) {
        if (!exports(window)) send_line_attributes(window);
        indep_set_color(window, color);
    }
    ~shape_color() {
        if (!exports(window)) indep_set_color(window, previous);
    }
    shape_color(const shape_color &) = delete;

private:
    graph_window *window;
    int previous;
};

} // namespace

void draw_box(window_ref *ref, const vector a, const vector b) {
    graph_window *const window = drawing_window(ref);
    const as_floats from(a), to(b);
    if (window->clips && clip_drawbox(window, from.point, to.point)) return;
    if (exports(window)) return export_box(window, a, b);
    send_line_attributes(window);
    if (records_items(window)) kov_dl_record_item(window, dl_drawbox, from.point, to.point);
    if (!draws_on_device(window)) return;
    float_point pixels[2];
    map_point(window->combined, a, pixels[0]);
    map_point(window->combined, b, pixels[1]);
    put_pixel_box(window, pixels[0], pixels[1]);
}

void clear_block(window_ref *ref, const vector lower_left, const vector upper_right) {
    graph_window *const window = drawing_window(ref);
    if (exports(window)) return;
    const as_floats from(lower_left), to(upper_right);
    if (window->clips && clip_clearblock(window, from.point, to.point)) return;
    if (records_items(window)) kov_dl_record_item(window, dl_clearblock, from.point, to.point);
    if (!draws_on_device(window)) return;
    float_point pixels[2];
    map_point(window->pan_zoom_pixel, lower_left, pixels[0]);
    map_point(window->pan_zoom_pixel, upper_right, pixels[1]);
    clear_pixel_box(window, pixels[0], pixels[1]);
}

void draw_filled_box(window_ref *ref, const vector a, const vector b, int color) {
    graph_window *const window = drawing_window(ref);
    const as_floats from(a), to(b);
    const shape_color own(window, color);
    if (window->clips && clip_filled_box(window, from.point, to.point)) return; // in the current colour
    if (exports(window)) {
        const vector corners[] = {{a[0], a[1], a[2]}, {b[0], a[1], a[2]}, {b[0], b[1], b[2]}, {a[0], b[1], b[2]}};
        return export_filled_poly(window, corners, 4);
    }
    if (records_items(window)) kov_dl_record_item(window, dl_drawfilledbox, from.point, to.point);
    if (!draws_on_device(window)) return;
    float_point pixels[2];
    map_point(window->combined, a, pixels[0]);
    map_point(window->combined, b, pixels[1]);
    fill_pixel_box(window, pixels[0], pixels[1]);
}

int draw_filled_poly(window_ref *window, const vector *points, int count, int fill_color, int edge_color) {
    if (count > most_corners) return 26;
    draw_clipped_poly(window, points, count, fill_color, edge_color);
    return 0;
}

void draw_clipped_poly(window_ref *ref, const vector *points, int count, int fill_color, int edge_color) {
    if (count <= 0) return;
    graph_window *const window = drawing_window(ref);
    std::vector<std::array<float, 3>> room(count);
    auto *const floats = reinterpret_cast<float_point *>(room.data());
    for (int i = 0; i < count; ++i)
        std::copy_n(points[i], 3, floats[i]);
    if (window->clips && clip_filled_poly(window, floats, count, fill_color, edge_color)) return;

    std::vector<std::array<double, 3>> converted;
    const vector *drawn = points;
    if (const kov_window *const bundle = bundle_that_keeps_size(window)) {
        converted.resize(count);
        auto *const out = reinterpret_cast<vector *>(converted.data());
        zoom_invariance_conversion(bundle, count, points, out);
        drawn = out;
    }
    const shape_color own(window, fill_color);
    if (exports(window)) return export_filled_poly(window, drawn, count);
    if (records_items(window)) kov_dl_record_item(window, dl_drawfilledpoly, floats, &count, &fill_color, &edge_color);
    if (!draws_on_device(window)) return;
    for (int i = 0; i < count; ++i)
        map_point(window->combined, drawn[i], floats[i]);
    fill_pixel_polygon(window, floats, count, fill_color, edge_color);
}

void draw_filled_triangle(window_ref *ref, const vector a, const vector b, const vector c, int color) {
    graph_window *const window = drawing_window(ref);
    const vector corners[] = {{a[0], a[1], a[2]}, {b[0], b[1], b[2]}, {c[0], c[1], c[2]}};
    float_point floats[3];
    for (int i = 0; i < 3; ++i)
        std::copy_n(corners[i], 3, floats[i]);
    if (window->clips && clip_filled_poly(window, floats, 3, color, color)) return;
    const shape_color own(window, color);
    if (exports(window)) return export_filled_poly(window, corners, 3);
    if (records_items(window)) kov_dl_record_item(window, dl_drawfilledtriangle, floats[0], floats[1], floats[2]);
    if (!draws_on_device(window)) return;
    for (int i = 0; i < 3; ++i)
        map_point(window->combined, corners[i], floats[i]);
    fill_pixel_triangle(window, floats, color);
}

void draw_filled_circle(window_ref *ref, const vector center, double radius, double least_pixel_radius) {
    graph_window *const window = drawing_window(ref);
    if (!std::isfinite(radius)) return;
    const as_floats given(center);
    vector drawn = {center[0], center[1], center[2]};
    double drawn_radius = radius;
    if (const kov_window *const bundle = bundle_that_keeps_size(window)) {
        zoom_invariance_conversion(bundle, 1, &drawn, &drawn);
        drawn_radius /= get_window_zoom_scale_(window);
    }
    float_point points[most_circle_points];
    if (window->clips) {
        const int count = tesselate_circle(given.point, radius, window->combined_scale, points);
        if (clip_circle_poly(window, points, count)) return;
    }
    if (exports(window)) return export_filled_circle(window, drawn, drawn_radius, least_pixel_radius);
    send_line_attributes(window);
    if (records_items(window)) kov_dl_record_item(window, dl_filled_circle, given.point, &radius, &least_pixel_radius);
    if (!draws_on_device(window)) return;
    float_point pixel;
    map_point(window->combined, drawn, pixel);
    const double pixel_radius = std::max(drawn_radius * window->combined_scale, least_pixel_radius);
    const int color = get_color(), count = tesselate_circle(pixel, pixel_radius, 1, points);
    fill_pixel_polygon(window, points, count, color, color);
}
