// How a window shades: from the empty picture to the one on the screen.
#include "graphics/backends/softshade/run.h"

#include "graphics/backends/softshade/clipping.h"
#include "graphics/backends/softshade/options.h"
#include "graphics/backends/softshade/raster.h"
#include "graphics/clip.h"
#include "graphics/colours.h"
#include "graphics/draw_context.h"
#include "graphics/named_functions.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int dims = 1, shades = 2; // display modes in which all lines look alike

struct {
    int color = color_geometry;
    int display_mode = 0;
    bool is_on = false; // between start and end of a shaded picture
} lines;

void use_raster_functions(graph_window *window) {
    if (window->bitmap.functions_replaced) return;
    add_raster_lines(&window->functions);
    window->bitmap.functions_replaced = 1;
}
void use_device_functions(graph_window *window) {
    if (!window->bitmap.functions_replaced) return;
    graph_fns device;
    bound::dep_copy_graphics_fns(&device);
    window->functions.put_multi_line = device.put_multi_line;
    window->functions.put_multi_polyline = device.put_multi_polyline;
    window->functions.putlin = device.putlin;
    window->functions.set_color = device.set_color;
    window->functions.set_disp_mode = device.set_disp_mode;
    window->bitmap.functions_replaced = 0;
}

// From the box around the model, as it is seen.
void range_of_model(graph_window *window, const matrix4 view, double *near_z, double *far_z) {
    outline model, seen;
    get_window_model_outline(window, model);
    set_hardware_outline(model, view);
    get_hard_outline(seen);
    *near_z = std::max(seen[2], seen[5]);
    *far_z = std::min(seen[2], seen[5]);
}

raster_end end_of(const float_point point) {
    const auto whole = [](float value) { return static_cast<int>(std::clamp(value, -1e5F, 1e5F)); };
    return {whole(point[0]), whole(point[1]), shading_target().depth_of(point[2])};
}

} // namespace

shade_view &shading_view() {
    static shade_view view;
    return view;
}

// The view.

int softshade_load_hardware_matrix(graph_window *window, const double *view, const double *local, double, double,
                                   double, double, double near_z, double far_z) {
    shade_view &now = shading_view();
    now.is_perspective = is_matrix_perspective(view);
    if ((near_z == 0 && far_z == 0) || (near_z == -1 && far_z == -1)) range_of_model(window, view, &near_z, &far_z);
    const bool has_range = near_z != far_z; // otherwise it is a part of the model that was loaded before
    const double *const to_pixels = window->pan_zoom_pixel;
    const double scale = get_matrix4_scale(to_pixels);
    matrix4_x_matrix4(view, to_pixels, now.vertices);
    copy_matrix4(now.is_perspective && local ? local : view, now.normals);
    if (!has_range) return 0;
    now.culls = true;
    if (!now.is_perspective) {
        shading_target().set_depth_range(near_z * scale, far_z * scale);
        return 0;
    }
    const vector middle = {0, 0, (near_z + far_z) / 2};
    vector center;
    point_x_matrix4(to_pixels, middle, center);
    const double half = (near_z - far_z) * scale / 2;
    shading_target().set_depth_range(center[2] + half, center[2] - half);
    if (center[2] + half > 0) now.culls = false;
    set_rejection_enabled(0);
    return 0;
}

int softshade_init_window(graph_window *window, const double *view, const double *local, double bottom, double top,
                          double left, double right, double near_z, double far_z) {
    softshade_load_hardware_matrix(window, view, local, bottom, top, left, right, near_z, far_z);
    clear_z_buffer();
    return 0;
}
int softshade_set_current_dl_xform(graph_window *window, const double *view, const double *local, double bottom,
                                   double top, double left, double right, double near_z, double far_z) {
    if (!is_matrix_perspective(view)) return 0;
    return softshade_load_hardware_matrix(window, view, local, bottom, top, left, right, near_z, far_z);
}

int softshade_set_clip_plane(graph_window *window, int, double position, const double *direction) {
    softshade_info *const info = softshade_of(window);
    if (!info) return 0;
    shade_target &target = shading_target();
    info->section_plane = position >= 0.001;
    target.section.reset();
    if (!info->section_plane) return 0;
    const double radius = get_hard_outline_radius(), away = 2 * radius * position - radius;
    vector center;
    get_hard_outline_center(center);
    shade_target::section_plane &plane = target.section.emplace();
    const double normal[] = {direction[0], direction[1], -direction[2]};
    for (int axis = 0; axis < 3; ++axis) {
        plane.normal[axis] = normal[axis];
        plane.point[axis] = center[axis] + away * normal[axis];
    }
    return 0;
}

// A run.

int softshade_initialize_hardware(graph_window *window) {
    softshade_alloc_raster(window);
    return 0;
}

int softshade_update_window(graph_window *window) {
    softshade_clear_raster(window);
    return 0;
}

int softshade_start_rendering(graph_window *window, int shaded) {
    lines.is_on = shaded;
    if (shaded) {
        set_window_z_clipping(window, 1);
        softshade_alloc_raster(window);
        use_raster_functions(window);
    }
    x11_clear_window(window);
    if (!shaded) softshade_clear_raster(window);
    return 0;
}

int softshade_finish_rendering(graph_window *window) {
    if (!lines.is_on) return 0;
    use_device_functions(window);
    window->functions.bitmap(window, nullptr);
    set_window_z_clipping(window, 0);
    return 0;
}

int softshade_reset_window(graph_window *window) {
    if (bound::user_interrupt_shading()) return 0;
    window->functions.bitmap(window, nullptr);
    if (shading_view().is_perspective) set_rejection_enabled(1);
    return 0;
}

int softshade_clear_zbuffer(graph_window *, int) {
    clear_z_buffer();
    return 1;
}

int render_triangle(graph_window *, const softshade_vertex *vertices, int front, int perspective) {
    if (!shading_target().bitmap) return 0;
    shaded_polygon polygon;
    for (int i = 0; i < 3; ++i) {
        if (!std::isfinite(vertices[i].x + vertices[i].y + vertices[i].z + vertices[i].shade)) return 0;
        polygon.add(vertices[i]);
    }
    clip_to_raster(&polygon, perspective);
    clip_to_section(&polygon);
    if (polygon.count > 2) draw_polygon(polygon.all(), front, perspective);
    return 0;
}

// Lines into the picture.

void set_raster_color(int color) {
    if (color > 0 && is_true_color(color)) color = color_geometry;
    int draw, dim;
    get_wire_real_kov_index(&draw, &dim);
    lines.color = color == color_geometry ? draw : color == color_hidden ? dim : color;
}
int softshade_set_color(graph_window *, int colour) {
    if (lines.display_mode != dims && lines.display_mode != shades) set_raster_color(colour);
    return 0;
}
int softshade_set_disp_mode(graph_window *, int mode) {
    lines.display_mode = mode;
    set_raster_color(mode == dims || mode == shades ? int(color_hidden) : get_color());
    return 0;
}

int softshade_putlin(graph_window *, const float_point a, const float_point b) {
    if (std::isfinite(a[0] + a[1] + b[0] + b[1]))
        draw_raster_line(end_of(a), end_of(b), lines.color, shading_view().is_perspective);
    return 0;
}
int softshade_put_multi_line(graph_window *window, const float_point *starts1, const float_point *ends1,
                             const float_point *starts2, const float_point *ends2, int count1, int count2) {
    for (int i = 0; starts1 && i < count1; ++i)
        softshade_putlin(window, starts1[i], ends1[i]);
    for (int i = 0; starts2 && i < count2; ++i)
        softshade_putlin(window, starts2[i], ends2[i]);
    return 0;
}
int softshade_put_multi_polyline(graph_window *window, const float_point *points, const int *counts, int n) {
    for (int line = 0; line < n; points += counts[line++])
        for (int i = 1; i < counts[line]; ++i)
            softshade_putlin(window, points[i - 1], points[i]);
    return 0;
}
