#include "graphics/draw/tools/grid.h"

#include "base/memory_blocks.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/feedback.h"
#include "graphics/line_styles.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"
#include "math/transforms.h"
#include "math/vectors.h"

#include <cmath>

namespace {

constexpr double least_cell = 8; // pixels
constexpr double mark_size = 4;

// To the nearest multiple of a step, halves away from zero. Without a step a value stays.
double snap_to_step(double value, double step) {
    return step > 0 ? std::copysign(std::trunc(std::fabs(value) / step + 0.5) * step, value) : value;
}

void set_axes(ruler &grid) {
    put_3d_vector(std::cos(grid.angle), std::sin(grid.angle), 0, grid.first_axis);
    put_3d_vector(-std::sin(grid.angle), std::cos(grid.angle), 0, grid.second_axis);
}

void set_from_axes(const vector origin, double u, const vector first, double v, const vector second, vector point) {
    for (int axis = 0; axis < 2; ++axis)
        point[axis] = origin[axis] + u * first[axis] + v * second[axis];
}

// Onto the nearer axis through the reference point, and to whole steps from there.
void align(const ruler &grid, const vector reference, bool snap, vector point) {
    double u, v;
    get_projection_on_axis(point, reference, grid.first_axis, grid.second_axis, &u, &v);
    const bool is_along_second = std::fabs(v) > std::fabs(u);
    double way = is_along_second ? v : u;
    if (snap)
        way = std::copysign(snap_to_step(dist(point, reference), is_along_second ? grid.first_step : grid.second_step),
                            way);
    const double *const axis = is_along_second ? grid.second_axis : grid.first_axis;
    set_from_axes(reference, way, axis, 0, axis, point);
}

void snap_to_polar(const ruler &grid, vector point) {
    double u, v;
    get_projection_on_axis(point, grid.origin, grid.first_axis, grid.second_axis, &u, &v);
    const double radius = snap_to_step(dist(point, grid.origin), grid.second_step);
    const double angle = u == 0 && v == 0 ? 0 : snap_to_step(std::atan2(v, u), grid.first_step) + grid.angle;
    point[0] = grid.origin[0] + radius * std::cos(angle);
    point[1] = grid.origin[1] + radius * std::sin(angle);
}

void snap_to_rectangular(const ruler &grid, vector point) {
    double u, v;
    get_projection_on_axis(point, grid.origin, grid.first_axis, grid.second_axis, &u, &v);
    set_from_axes(grid.origin, snap_to_step(u, grid.first_step), grid.first_axis, snap_to_step(v, grid.second_step),
                  grid.second_axis, point);
}

void draw_reference_mark(graph_window *window, bool show) {
    if (!window->drafting.has_reference_point) return;
    window->drafting.shows_reference_mark = show;
    const kept_attributes kept;
    const double size = mark_size / get_overall_view_scale(get_view_matrix4());
    const pushed_view_matrix identity(window, nullptr);
    set_line_type(SOLIDFONT);
    kov_set_line_width(0);
    if (show)
        set_color(0);
    else
        draw_mode(draw_modes::erase);
    const double *const point = window->drafting.reference_point;
    const vector low = {point[0] - size, point[1] - size, 0}, high = {point[0] + size, point[1] + size, 0};
    draw_box(window, low, high);
}

} // namespace

void set_window_grid(window_ref *ref, const ruler &grid) {
    graph_window *const window = drawing_window(ref);
    if (!window->grid) window->grid = getmem_records<ruler>();
    *window->grid = grid;
    window->grid->origin[2] = 0;
    set_axes(*window->grid);
    update_window_grid_status(window);
}

void get_window_grid(window_ref *window, ruler *out) {
    const ruler *const grid = drawing_window(window)->grid;
    *out = grid ? *grid : ruler{};
}

void update_window_grid_status(window_ref *ref) {
    graph_window *const window = drawing_window(ref);
    if (!window || !window->grid) return;
    ruler &grid = *window->grid;
    const double cell = grid.polar ? grid.second_step : std::hypot(grid.first_step, grid.second_step);
    grid.active = cell * get_pzpixel_scale(window) > least_cell;
}

int transform_grid(const matrix4 matrix, const ruler *from, ruler *to) {
    if (!from || !to || from->polar < 0 || from->polar > 1) return 100;
    const double scale = get_matrix4_scale(matrix);
    *to = *from;
    point_x_matrix4(matrix, from->origin, to->origin);
    to->second_step *= scale;
    if (!from->polar) to->first_step *= scale; // that of a polar grid is an angle
    return 0;
}

void get_projection_on_axis(const vector point, const vector origin, const vector first, const vector second, double *u,
                            double *v) {
    const double way[] = {point[0] - origin[0], point[1] - origin[1]};
    *u = dot2d(way, first);
    *v = dot2d(way, second);
}

void snap_to_ruler(window_ref *ref, vector point, int snap, int aligned) {
    const graph_window *const window = drawing_window(ref);
    if (!window->grid || !window->grid->active) return;
    const ruler &grid = *window->grid;
    if (aligned && window->drafting.has_reference_point)
        align(grid, window->drafting.reference_point, snap, point);
    else if (snap && grid.polar)
        snap_to_polar(grid, point);
    else if (snap)
        snap_to_rectangular(grid, point);
}

void set_ruler_reference_point(const vector point, int show) {
    graph_window *const window = get_current_window_address();
    draw_reference_mark(window, false);
    copy_vector(point, window->drafting.reference_point);
    window->drafting.has_reference_point = 1;
    if (show) draw_reference_mark(window, true);
}

void show_reference_mark_again(graph_window *window) {
    graph_window *const current = get_current_window_address();
    enter_window(window); // whose zoom it has
    draw_reference_mark(window, true);
    enter_window(current);
}

int get_ruler_reference_point_(window_ref *window, vector out) {
    const drafting_data &drafting = drawing_window(window)->drafting;
    if (drafting.has_reference_point) copy_vector(drafting.reference_point, out);
    return drafting.has_reference_point;
}
int get_ruler_reference_point(vector out) {
    return get_ruler_reference_point_(get_current_window_ptr(), out);
}

void reset_ruler_reference_point() {
    graph_window *const window = get_current_window_address();
    draw_reference_mark(window, false);
    window->drafting.has_reference_point = 0;
}

void set_ruler_user_world_scale(double scale) {
    get_current_window_address()->drafting.world_scale = scale;
}
double get_ruler_user_world_scale_(window_ref *window) {
    const double scale = drawing_window(window)->drafting.world_scale;
    return scale != 0 ? scale : 1;
}
double get_ruler_user_world_scale() {
    return get_ruler_user_world_scale_(get_current_window_ptr());
}
