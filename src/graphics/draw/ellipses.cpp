#include "graphics/clip.h"
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw/context.h"
#include "graphics/draw/export_interface.h"
#include "graphics/draw/markers.h"
#include "graphics/draw_primitives.h"
#include "graphics/named_functions.h"
#include "graphics/tessellation.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int x_windows = 8;

// Neither turned nor seen at an angle: the device can draw it by its box.
bool is_upright(const matrix4 matrix) {
    const double size = std::fabs(matrix[0]), tolerance = 1e-6 * size;
    return std::fabs(std::fabs(matrix[5]) - size) <= tolerance && std::fabs(matrix[1]) <= tolerance &&
           std::fabs(matrix[4]) <= tolerance && !is_matrix_perspective(matrix);
}

void draw_on_device(graph_window *window, const conic *ellipse, const matrix4 to_pixels, double scale) {
    const double radius = std::max(ellipse->a, ellipse->b) * scale;
    const float center[3] = {float(to_pixels[12]), float(to_pixels[13]), float(to_pixels[14])};
    const float reach = static_cast<float>(radius);
    const float_point low = {center[0] - reach, center[1] - reach, center[2]};
    const float_point high = {center[0] + reach, center[1] + reach, center[2]};
    device_box box;
    box.add(low);
    box.add(high);
    const placement place = box.against(window->pixel_outline);
    if (place == placement::outside) return;
    float_point left, right;
    if (window->z_clipping &&
        clip_line_to_z_plane_float(window, low, high, left, right, &window->near_clip) == clip_nothing)
        return;
    const busy_device busy(window);
    if (place == placement::inside && *window->graphics_type == x_windows && is_upright(to_pixels)) {
        const float a = static_cast<float>(ellipse->a * scale), b = static_cast<float>(ellipse->b * scale);
        const float sides[6] = {center[0] - a, center[1] - b, 0, center[0] + a, center[1] + b, 0};
        window->functions.draw_ellipse(window, center, sides, 0);
        return;
    }
    float_point *points;
    int count;
    tessellate_ellipse(ellipse->a, ellipse->b, scale, to_pixels, nullptr, &points, &count);
    if (place == placement::inside)
        window->functions.put_polyline(window, points, count);
    else
        clip_transmit_multi_polyline(window, points, &count, 1, clip_line_to_window_float, window->pixel_outline,
                                     nullptr, nullptr);
}

} // namespace

void draw_ellipse(const conic *ellipse, int mark) {
    graph_window *const window = get_current_window_address();
    matrix4 place, to_pixels;
    matrix_to_matrix4(ellipse->system, place);
    double scale = get_matrix4_scale(place) * window->combined_scale;
    if (exports(window) && bound::get_intf_tess_scale) {
        double factor = scale;
        bound::get_intf_tess_scale(&factor);
        scale *= factor;
    }
    if (!(ellipse->a * scale > 1e-9 && ellipse->b * scale > 1e-9)) return;
    if (window->clips || exports(window)) {
        vector *points;
        float_point *float_points;
        int count;
        tessellate_ellipse(ellipse->a, ellipse->b, scale, place, &points, &float_points, &count);
        if (window->clips)
            clip_flush(window, count, float_points);
        else
            export_polyline(window, points, count);
        return;
    }
    if (mark != center_mark::alone) {
        send_line_attributes(window);
        const double radii[] = {ellipse->a, ellipse->b};
        if (records_items(window)) kov_dl_record_item(window, dl_ellipse, radii, place, &mark);
        matrix4_x_matrix4(place, window->combined, to_pixels);
        if (draws_on_device(window)) draw_on_device(window, ellipse, to_pixels, scale);
    }
    if (mark) put_x(window, place + 12, 10 / get_overall_vw_scale(window));
}
