#include "graphics/device_drawing.h"

#include "graphics/clip.h"
#include "graphics/colours.h"
#include "graphics/device_path.h"
#include "graphics/draw_context.h"
#include "graphics/tessellation.h"
#include "math/matrix4.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr int x_windows = 8;
constexpr int disc_points = 32;

device_box square_around(const float *center, double radius) {
    device_box box;
    for (const double side : {-radius, radius}) {
        const float_point corner = {static_cast<float>(center[0] + side), static_cast<float>(center[1] + side),
                                    center[2]};
        box.add(corner);
    }
    return box;
}

bool is_behind_near_plane(graph_window *window, const device_box &box) {
    float_point left, right;
    return window->z_clipping && clip_line_to_z_plane_float(window, box.data(), box.data() + 3, left, right,
                                                            &window->near_clip) == clip_nothing;
}

void put_polylines(graph_window *window, const float_point *pixels, const int *counts, int polyline_count) {
    if (polyline_count == 1)
        window->functions.put_polyline(window, pixels, counts[0]);
    else
        window->functions.put_multi_polyline(window, pixels, counts, polyline_count);
}

// Moves together what is left of lines, and answers how many there are.
int cut_to_window(graph_window *window, float_point *starts, float_point *ends, int count) {
    int kept = 0;
    for (int i = 0; i < count; ++i) {
        float_point from, to;
        if (clip_line_to_window_float(window, starts[i], ends[i], from, to, window->pixel_outline) == clip_nothing)
            continue;
        std::copy_n(from, 3, starts[kept]);
        std::copy_n(to, 3, ends[kept++]);
    }
    return kept;
}

// The corners of a box as they are seen on the screen: y may run up or down on the device.
struct seen_corners {
    float_point lower_left, upper_right;

    seen_corners(const graph_window *window, const float *a, const float *b) {
        const bool runs_down = window->pan_zoom_pixel[5] < 0;
        lower_left[0] = std::min(a[0], b[0]);
        upper_right[0] = std::max(a[0], b[0]);
        lower_left[1] = runs_down ? std::max(a[1], b[1]) : std::min(a[1], b[1]);
        upper_right[1] = runs_down ? std::min(a[1], b[1]) : std::max(a[1], b[1]);
        lower_left[2] = a[2];
        upper_right[2] = b[2];
    }
};

bool is_seen(const graph_window *window, const float_point a, const float_point b) {
    device_box box;
    box.add(a);
    box.add(b);
    return box.against(window->pixel_outline) != placement::outside;
}

// Neither turned nor seen at an angle: the device can draw an ellipse by its box.
bool is_upright(const matrix4 matrix) {
    const double size = std::fabs(matrix[0]), tolerance = 1e-6 * size;
    return std::fabs(std::fabs(matrix[5]) - size) <= tolerance && std::fabs(matrix[1]) <= tolerance &&
           std::fabs(matrix[4]) <= tolerance && !is_matrix_perspective(matrix);
}

void put_line_across(graph_window *window, const float_point center, float x, float y) {
    const float_point from = {center[0] - x, center[1] - y, center[2]}, to = {center[0] + x, center[1] + y, center[2]};
    put_pixel_line(window, from, to);
}

void put_disc(graph_window *window, const float_point center, double size) {
    if (size < 1e-4) return;
    float_point points[disc_points];
    for (int i = 0; i < disc_points; ++i) {
        const double angle = i * 2 * std::numbers::pi / disc_points;
        points[i][0] = static_cast<float>(center[0] + size * std::cos(angle));
        points[i][1] = static_cast<float>(center[1] + size * std::sin(angle));
        points[i][2] = center[2];
    }
    const int color = get_draw_mode() == draw_modes::erase ? int{color_background} : get_color();
    fill_pixel_polygon(window, points, disc_points, color, color);
}

} // namespace

void put_pixel_line(graph_window *window, const float_point from, const float_point to) {
    float_point near[2], start, end;
    if (window->z_clipping) {
        if (clip_line_to_z_plane_float(window, from, to, near[0], near[1], &window->near_clip) == clip_nothing) return;
        from = near[0];
        to = near[1];
    }
    const double *const rectangle = window->pixel_outline;
    if (!is_inside(from, rectangle) || !is_inside(to, rectangle)) {
        if (clip_line_to_window_float(window, from, to, start, end, rectangle) == clip_nothing) return;
        from = start;
        to = end;
    }
    const busy_device busy(window);
    window->functions.putlin(window, from, to);
}

void put_pixel_polylines(graph_window *window, const float_point *pixels, const int *counts, int polyline_count,
                         const float box[6]) {
    const busy_device busy(window);
    if (*window->hardware_status) return put_polylines(window, pixels, counts, polyline_count);
    if (window->z_clipping && clip_mpline_to_z_plane_float(window, pixels, counts, polyline_count, box)) return;
    switch (place_of(box, window)) {
    case placement::outside:
        break;
    case placement::inside:
        put_polylines(window, pixels, counts, polyline_count);
        break;
    case placement::across:
        clip_transmit_multi_polyline(window, pixels, counts, polyline_count, clip_line_to_window_float,
                                     window->pixel_outline, nullptr, nullptr);
    }
}

void put_pixel_lines(graph_window *window, float_point *starts, float_point *ends, int count, const float box[6]) {
    const busy_device busy(window);
    if (*window->hardware_status) {
        window->functions.put_multi_line_f(window, starts, ends, nullptr, nullptr, count, 0);
        return;
    }
    placement place = place_of(box, window);
    if (window->z_clipping) { // which may move ends to the other side of the window
        clip_multiline_to_zplane_float(window, starts, ends, &count, box);
        place = placement::across;
    }
    if (place == placement::outside) return;
    if (place == placement::across) count = cut_to_window(window, starts, ends, count);
    if (count) window->functions.put_multi_line(window, starts, ends, nullptr, nullptr, count, 0);
}

void fill_pixel_polygon(graph_window *window, const float_point *pixels, int count, int fill_color, int edge_color) {
    if (count <= 0) return;
    const placement place = box_around(pixels, count).against(window->pixel_outline);
    if (place == placement::outside) return;
    if (place == placement::across) {
        const float *const first = pixels[0], *const last = pixels[count - 1];
        if (std::fabs(first[0] - last[0]) < 1e-5 && std::fabs(first[1] - last[1]) < 1e-5) --count;
        count = clip_poly_to_window_float(pixels, count, window->pixel_outline, &pixels);
        if (count <= 0) return;
    }
    const busy_device busy(window);
    window->functions.draw_filled_poly(window, pixels, count, fill_color, edge_color);
    if (edge_color != get_color()) invalidate_color(); // the device goes on in that of the edge
}

void fill_pixel_triangle(graph_window *window, const float_point corners[3], int color) {
    if (box_around(corners, 3).against(window->pixel_outline) == placement::inside)
        draw_on_device<&graph_fns::draw_filled_triangle>(window, corners[0], corners[1], corners[2]);
    else
        fill_pixel_polygon(window, corners, 3, color, color);
}

void put_pixel_box(graph_window *window, const float_point a, const float_point b) {
    if (is_seen(window, a, b)) draw_on_device<&graph_fns::draw_box>(window, a, b);
}
void fill_pixel_box(graph_window *window, const float_point a, const float_point b) {
    if (!is_seen(window, a, b)) return;
    const seen_corners corners(window, a, b);
    draw_on_device<&graph_fns::draw_filled_box>(window, corners.lower_left, corners.upper_right);
}
void clear_pixel_box(graph_window *window, const float_point a, const float_point b) {
    if (!is_seen(window, a, b)) return;
    const double *const rectangle = window->pixel_outline;
    float_point cut[2];
    const float *const given[] = {a, b};
    for (int i = 0; i < 2; ++i) {
        for (int axis = 0; axis < 2; ++axis)
            cut[i][axis] = static_cast<float>(
                std::clamp(static_cast<double>(given[i][axis]), rectangle[axis], rectangle[axis + 3]));
        cut[i][2] = given[i][2];
    }
    const seen_corners corners(window, cut[0], cut[1]);
    draw_on_device<&graph_fns::clear_block>(window, corners.lower_left, corners.upper_right);
}

void put_pixel_arc(graph_window *window, const float_arc &arc) {
    const device_box box = square_around(arc.center, arc.radius);
    const placement place = box.against(window->pixel_outline);
    if (place == placement::outside || is_behind_near_plane(window, box)) return;
    if (place == placement::inside) {
        draw_on_device<&graph_fns::putarc>(window, &arc);
        return;
    }
    constexpr double full_turn = 2 * std::numbers::pi, float_error = 1e-6;
    const vector center = {arc.center[0], arc.center[1], 0};
    const bool is_circle = sweep_of(arc) == full_turn;
    angle_range pieces[most_arc_pieces];
    const int count = arcsegs_in_rectangle(center, arc.radius, is_circle ? 0 : arc.start_angle,
                                           is_circle ? full_turn : arc.end_angle, window->pixel_outline, pieces);
    for (int i = 0; i < count; ++i) {
        if (pieces[i].end - pieces[i].start <= float_error) continue; // ends on the edge, and would become a circle
        float_arc piece = arc;
        piece.start_angle = static_cast<float>(pieces[i].start);
        piece.end_angle = static_cast<float>(pieces[i].end);
        draw_on_device<&graph_fns::putarc>(window, &piece);
    }
}

bool shows_round(const matrix4 view, const vector normal) {
    constexpr double tolerance = 1 - math_parallel_cosine * math_parallel_cosine;
    const vector right = {view[0], view[4], view[8]}, up = {view[1], view[5], view[9]}; // what the screen's axes see
    const double size = dot(right, right), sideways = dot(right, normal), upwards = dot(up, normal);
    return sideways * sideways + upwards * upwards < tolerance * size * dot(normal, normal) &&
           std::fabs(dot(up, up) - size) < tolerance * size && std::fabs(dot(right, up)) < tolerance * size &&
           !is_matrix_perspective(view);
}

bool put_arc_in_view(graph_window *window, const float_arc &arc, const matrix4 view, const matrix4 to_pixels) {
    constexpr double least_radius = 0.9999;
    const vector normal = {arc.normal[0], arc.normal[1], arc.normal[2]};
    if (!shows_round(view, normal)) {
        float_point *pixels;
        const int count = tessellate_placed_arc(&arc, pixels_per_unit(view), to_pixels, &pixels, nullptr);
        const device_box box = box_around(pixels, count);
        if (box.is_finite()) put_pixel_polylines(window, pixels, &count, 1, box.data());
        return true;
    }
    const float_arc seen = placed_arc(arc, to_pixels);
    if (!(seen.radius >= least_radius) || !std::isfinite(seen.radius)) return false;
    put_pixel_arc(window, seen);
    return true;
}

void put_pixel_ellipse(graph_window *window, double a, double b, double scale, const matrix4 to_pixels) {
    const float center[3] = {float(to_pixels[12]), float(to_pixels[13]), float(to_pixels[14])};
    const device_box box = square_around(center, std::max(a, b) * scale);
    const placement place = box.against(window->pixel_outline);
    if (place == placement::outside || is_behind_near_plane(window, box)) return;
    const busy_device busy(window);
    if (place == placement::inside && *window->graphics_type == x_windows && is_upright(to_pixels)) {
        const float x = static_cast<float>(a * scale), y = static_cast<float>(b * scale);
        const float sides[6] = {center[0] - x, center[1] - y, 0, center[0] + x, center[1] + y, 0};
        window->functions.draw_ellipse(window, center, sides, 0);
        return;
    }
    float_point *points;
    int count;
    tessellate_ellipse(a, b, scale, to_pixels, nullptr, &points, &count);
    if (place == placement::inside)
        window->functions.put_polyline(window, points, count);
    else
        clip_transmit_multi_polyline(window, points, &count, 1, clip_line_to_window_float, window->pixel_outline,
                                     nullptr, nullptr);
}

void put_pixel_mark(graph_window *window, const float_point center, int type, double size) {
    const float reach = static_cast<float>(size);
    switch (type) {
    case zi_plus:
        put_line_across(window, center, reach, 0);
        put_line_across(window, center, 0, reach);
        break;
    case zi_cross:
        put_line_across(window, center, reach, reach);
        put_line_across(window, center, reach, -reach);
        break;
    case zi_disc:
        put_disc(window, center, size);
        break;
    default:
        break;
    }
}
