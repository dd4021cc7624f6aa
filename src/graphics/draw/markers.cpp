/*
 * Draws small figures, rectangles and polygons through the line, arc and fill calls of a window. A
 * marker that stands at a model point is mapped into the view first and drawn with an identity
 * view matrix pushed, so its size is added after the mapping. Squares, put_x, polygons and
 * rectangles go out in the coordinates they are given. Two settings outlive the calls: the datum
 * symbol, which decides the marker that put_dtm_point picks, and the switch for arc centers.
 */
#include "graphics/draw/markers.h"

#include "graphics/colours.h"
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/vectors.h"

#include <array>
#include <cmath>
#include <numbers>
#include <utility>
#include <vector>

namespace {

int datum_point_symbol = datum_cross, marks_arc_centers = 1;

// Draws around the place that a point of the model has in the view.
template <class Draw> void draw_in_view(const vector point, Draw draw) {
    vector seen;
    point_x_matrix4(get_view_matrix4(), point, seen);
    // Has to follow the mapping above, which still needs the real view matrix. It stays pushed
    // while draw runs, so the lines sent from there are taken as they are and not mapped a second
    // time.
    const pushed_view_matrix identity(get_current_window_ptr(), nullptr);
    draw(seen);
}

void put_line(const vector center, double x1, double y1, double x2, double y2) {
    const vector from = {center[0] + x1, center[1] + y1, center[2]}, to = {center[0] + x2, center[1] + y2, center[2]};
    putlin(get_current_window_ptr(), from, to);
}

} // namespace

int get_arc_cosmetic() {
    return marks_arc_centers;
}
int set_arc_cosmetic(int on) {
    return std::exchange(marks_arc_centers, on);
}

int get_dtm_pnt_sym() {
    return datum_point_symbol;
}
int put_dtm_pnt_sym(int symbol) {
    const int previous = std::exchange(datum_point_symbol, symbol);
    // Setting the same symbol again leaves the display lists alone; a change invalidates them, so
    // that points aren't shown again with the old symbol.
    if (previous != symbol && get_number_windows() >= 0) invalidate_class_disp_list();
    return previous;
}

void put_dtm_point(const vector point, double size) {
    switch (datum_point_symbol) {
    case datum_circle:
        return put_circle(point, size);
    case datum_triangle:
        return put_triangle(point, size);
    case datum_square:
        // put_square takes a whole side, the other markers a reach from the center: a size of 3
        // gives a side of 6, as wide as the circle of radius 3.
        return draw_in_view(point, [=](const vector seen) { put_square(seen, 2 * size); });
    case datum_dot:
        return put_dot(point);
    // Unknown numbers end here as well, because put_dtm_pnt_sym stores whatever it is given.
    default:
        put_cross(point, size);
    }
}

void put_circle(const vector center, double radius) {
    draw_in_view(center, [=](const vector seen) {
        circle round = {};
        round.type = ent_circle;
        copy_vector(seen, round.center);
        round.radius = radius;
        putarc(get_current_window_ptr(), &round, center_mark::none);
    });
}

void put_cross(const vector center, double size) {
    draw_in_view(center, [=](const vector p) {
        // Both strokes are diagonals that reach size in x and also in y, so an arm is longer than
        // size: about 1.41 for a size of 1. putcross divides that factor out.
        const vector starts[] = {{p[0] + size, p[1] + size, p[2]}, {p[0] + size, p[1] - size, p[2]}};
        const vector ends[] = {{p[0] - size, p[1] - size, p[2]}, {p[0] - size, p[1] + size, p[2]}};
        put_multi_line(starts, ends, 2);
    });
}

void put_triangle(const vector center, double size) {
    draw_in_view(center, [=](const vector p) {
        // The triangle has equal sides of 2 * size, and its center of gravity is on the point.
        // With a size of 1.732, low is 1: the base lies 1 below the point and the tip 2 above it.
        const double low = size / 1.732;
        const vector corners[] = {{p[0] - size, p[1] - low, p[2]},
                                  {p[0] + size, p[1] - low, p[2]},
                                  {p[0], p[1] + 2 * low, p[2]},
                                  {p[0] - size, p[1] - low, p[2]}};
        // Starts and ends share one array: line i goes from corners[i] to corners[i + 1], and the
        // fourth corner repeats the first to close the figure.
        put_multi_line(corners, corners + 1, 3);
    });
}

void put_dot(const vector center) {
    // Divided by the zoom, so that the dot doesn't grow with it: at a scale of 4 the radius is
    // 0.5.
    const double radius = 2 / get_window_zoom_scale();
    draw_in_view(center, [=](const vector seen) { show_filled_circle(seen, radius); });
}

void putcross(window_ref *window, const vector center, double size) {
    matrix4 to_view;
    get_overall_view_matrix(to_view);
    vector p;
    point_x_matrix4(to_view, center, p);
    // Makes the diagonal arm itself as long as size: for 10 it goes about 7.07 in x and in y.
    const double reach = size / std::numbers::sqrt2;
    const pushed_view_matrix identity(window, nullptr);
    for (const double sign : {1.0, -1.0}) {
        const vector from = {p[0] - reach, p[1] - sign * reach, p[2]}, to = {p[0] + reach, p[1] + sign * reach, p[2]};
        putlin(window, from, to);
    }
}

void put_x(window_ref *window, const vector center, double size) {
    const vector left = {center[0] - size, center[1], center[2]}, right = {center[0] + size, center[1], center[2]};
    const vector low = {center[0], center[1] - size, center[2]}, high = {center[0], center[1] + size, center[2]};
    putlin(window, left, right);
    putlin(window, low, high);
}

void put_square(const vector center, double size) {
    const double half = size / 2;
    put_line(center, -half, -half, half, -half);
    put_line(center, half, -half, half, half);
    put_line(center, half, half, -half, half);
    put_line(center, -half, half, -half, -half);
}

void show_filled_circle(const vector center, double radius) {
    draw_filled_circle(get_current_window_ptr(), center, radius, 0);
}

void put_filled_poly(const vector *points, int count) {
    // In erase mode the polygon is painted over with the background, since a fill in the current
    // color would leave it visible.
    const int color = get_draw_mode() == draw_modes::erase ? int{color_background} : get_color();
    draw_filled_poly(get_current_window_ptr(), points, count, color, color);
}

void clear_polygon(const vector *points, int count) {
    if (get_interface_mode()) return;
    draw_filled_poly(get_current_window_ptr(), points, count, color_background, color_background);
}

void draw_poly(const vector *points, int count) {
    if (count < 1) return;
    // A vector is a plain array and can't be an element of std::vector, so the corners are kept as
    // std::array and reached through a cast.
    std::vector<std::array<double, 3>> closed(count + 1); // one line, so that dashes go on all around
    auto *const corners = reinterpret_cast<vector *>(closed.data());
    // The modulo brings the first point back at i == count, so 4 points become 5 corners. A count
    // of 0 would divide by zero here; the check above keeps it out.
    for (int i = 0; i <= count; ++i)
        copy_vector(points[i % count], corners[i]);
    put_polyline(get_current_window_ptr(), corners, count + 1);
}

// The corners come in order around the box: up the height, across, then back down to the end of
// the width. From (0, 0) to (4, 2) at 90 degrees they are (-2, 0), (-2, 4) and (0, 4). Their z is
// 0.
void get_rotated_box(const vector corner, const vector opposite, vector second, vector third, vector fourth,
                     double angle) {
    const double width = opposite[0] - corner[0], height = opposite[1] - corner[1];
    const double cosine = std::cos(angle * std::numbers::pi / 180), sine = std::sin(angle * std::numbers::pi / 180);
    const vector up = {-height * sine, height * cosine, 0}, along = {width * cosine, width * sine, 0};
    const vector origin = {corner[0], corner[1], 0};
    vadd(origin, up, second);
    vadd(second, along, third);
    vadd(origin, along, fourth);
}

void draw_rectangle(const vector corner, const vector opposite, double angle) {
    if (angle == 0) return draw_box(get_current_window_ptr(), corner, opposite);
    vector corners[5];
    copy_vector(corner, corners[0]);
    get_rotated_box(corner, opposite, corners[1], corners[2], corners[3], angle);
    copy_vector(corner, corners[4]);
    put_polyline(get_current_window_ptr(), corners, 5);
}

void clear_rectangle(const vector corner, double width, double height, double angle) {
    if (get_interface_mode()) return;
    const vector opposite = {corner[0] + width, corner[1] + height, 0};
    if (angle == 0) return clear_block(get_current_window_ptr(), corner, opposite);
    vector corners[4];
    copy_vector(corner, corners[0]);
    get_rotated_box(corner, opposite, corners[1], corners[2], corners[3], angle);
    clear_polygon(corners, 4);
}

int put_array_lin_notify(int (*callback)(const vector *points, int count), const float (*points)[3], const int *counts,
                         int polyline_count) {
    const double *const back = get_inv_pzpixel_matrix(get_current_window_ptr());
    std::vector<std::array<double, 3>> line;
    int result = 0;
    // The polylines lie one after another in points: with counts of 3 and 2, the second begins at
    // points[3].
    for (int i = 0; i < polyline_count; points += counts[i++]) {
        line.resize(counts[i]);
        // Uses just the diagonal and the shift of the matrix, so each axis is scaled and moved by
        // itself.
        for (int k = 0; k < counts[i]; ++k)
            for (int axis = 0; axis < 3; ++axis)
                line[k][axis] = points[k][axis] * back[5 * axis] + back[12 + axis];
        // The buffer is filled anew for the next polyline, so a callback must copy what it wants
        // to keep. Its result doesn't end the loop, and without polylines the answer stays 0.
        result = callback(reinterpret_cast<const vector *>(line.data()), counts[i]);
    }
    return result;
}
