// The primitives hand over their points while the window clips. They are mapped to the view, cut there, and drawn from
// there with clipping off.
#include "graphics/draw/clipping/clip_variants.h"

#include "graphics/clip.h"
#include "graphics/colours.h"
#include "graphics/device_path.h"
#include "graphics/draw/boxes.h"
#include "graphics/draw/clipping/boundaries.h"
#include "graphics/draw/clipping/line_clipping.h"
#include "graphics/draw/clipping/polygon_clipping.h"
#include "graphics/draw/clipping/unclipped.h"
#include "graphics/draw/clipping/z_planes.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/tessellation.h"
#include "math/outlines.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

struct {
    int clips_plane = 0, clips_z = 0;
    bool has_rectangle = false;
    outline rectangle{};
    float_point pen{}; // where clip_move went, and clip_draw
} state;

// From the model to the view and back.

const view_stack_entry *view_of(const graph_window *window) {
    const int top = window->matrices.top;
    return top < 0 || window->matrices.entries[top].is_identity ? nullptr : &window->matrices.entries[top];
}

void map_points(const double *m, polylines *lines) {
    for (int i = 0; i < lines->point_count(); ++i)
        map_point(m, lines->points()[i], lines->points()[i], division::xyz);
}

void add_point(const float_point point, polylines *line) {
    const vector wide = {point[0], point[1], point[2]};
    if (line->count())
        line->add(wide);
    else
        line->start(wide);
}

// As it is drawn: a window may keep its size. Whatever is left is drawn by primitives that do the same, so it moves
// back before.
polylines line_in_view(graph_window *window, const float_point *points, int count) {
    polylines line;
    for (int i = 0; i < count; ++i)
        add_point(points[i], &line);
    if (const view_stack_entry *const view = view_of(window)) map_points(view->matrix, &line);
    const kept_size size(bundle_that_keeps_size(window));
    for (int i = 0; size.moves_points() && i < line.point_count(); ++i)
        size.move(line.points()[i]);
    return line;
}
void move_back(graph_window *window, polylines *lines) {
    const kept_size size(bundle_that_keeps_size(window));
    for (int i = 0; size.moves_points() && i < lines->point_count(); ++i)
        size.move_back(lines->points()[i]);
}

// Lines.

template <class Cut> void cut_each(polylines *lines, Cut cut) {
    polylines left;
    for_each_polyline(*lines, [&](const vector *points, int count) { cut(points, count, &left); });
    std::swap(*lines, left);
}

void keep_visible(polylines *lines) {
    if (state.clips_z)
        cut_each(lines, [](const vector *points, int count, polylines *left) {
            cut_polyline(points, count, left, clip_line_to_z_planes);
        });
    if (!state.clips_plane) return;
    if (!state.has_rectangle) return cut_each(lines, cut_to_boundaries);
    cut_each(lines, [](const vector *points, int count, polylines *left) {
        cut_polyline(points, count, left, [](const vector from, const vector to, vector new_from, vector new_to) {
            return clip_line_to_window(nullptr, from, to, new_from, new_to, state.rectangle);
        });
    });
}

int draw_visible(graph_window *window, const float_point *points, int count) {
    polylines lines = line_in_view(window, points, count);
    keep_visible(&lines);
    if (lines.count()) {
        move_back(window, &lines);
        const unclipped_drawing drawing(window);
        put_multi_polyline_(window, lines.points(), lines.counts(), lines.count());
    }
    return 1;
}

// Filled shapes, which only a rectangle cuts.

bool clips_shapes() {
    return state.clips_plane && state.has_rectangle;
}

int fill_visible(graph_window *window, const polylines &shape, int fill_color, int edge_color) {
    const vector *left;
    if (const int count = clip_poly_to_window(shape.points(), shape.point_count(), state.rectangle, &left)) {
        polylines visible;
        visible.start(left[0]);
        for (int i = 1; i < count; ++i)
            visible.add(left[i]);
        move_back(window, &visible);
        const unclipped_drawing drawing(window);
        draw_clipped_poly(window, visible.points(), count, fill_color, edge_color);
    }
    return 1;
}

struct box_corners {
    float_point points[5]; // the last one is the first
    box_corners(const float_point a, const float_point b)
        : points{{a[0], a[1], a[2]}, {b[0], a[1], a[2]}, {b[0], b[1], b[2]}, {a[0], b[1], b[2]}, {a[0], a[1], a[2]}} {}
};

} // namespace

int get_2d_clip_status() {
    return state.clips_plane;
}
int set_2d_clip(int on) {
    return std::exchange(state.clips_plane, on);
}
int get_z_clip_status() {
    return state.clips_z;
}
int set_z_clip(int on) {
    return std::exchange(state.clips_z, on);
}

void set_rect_clip_filter(const double *rectangle) {
    state.has_rectangle = rectangle;
    copy_outline(rectangle, state.rectangle);
}

int clip_putlin(graph_window *window, const float_point from, const float_point to) {
    const float_point ends[] = {{from[0], from[1], from[2]}, {to[0], to[1], to[2]}};
    return draw_visible(window, ends, 2);
}

int clip_multi_line(graph_window *window, const float_point *starts, const float_point *ends, int count) {
    for (int i = 0; i < count; ++i)
        clip_putlin(window, starts[i], ends[i]);
    return 1;
}

int clip_multi_polyline(graph_window *window, const float_point *points, const int *counts, int polyline_count) {
    for (int i = 0; i < polyline_count; points += counts[i++])
        clip_flush(window, counts[i], points);
    return 1;
}

int clip_move(graph_window *, const float_point point) {
    std::copy_n(point, 3, state.pen);
    return 1;
}

int clip_draw(graph_window *window, const float_point point) {
    clip_putlin(window, state.pen, point);
    return clip_move(window, point);
}

int clip_flush(graph_window *window, int count, const float_point *points) {
    return count < 2 || draw_visible(window, points, count);
}

int clip_drawbox(graph_window *window, const float_point a, const float_point b) {
    return draw_visible(window, box_corners(a, b).points, 5);
}

// The corners are in window coordinates, which is where the view ends.
int clip_clearblock(graph_window *window, const float_point a, const float_point b) {
    if (!clips_shapes()) return 0;
    const box_corners corners(a, b);
    polylines block;
    for (int i = 0; i < 4; ++i)
        add_point(corners.points[i], &block);
    return fill_visible(window, block, color_background, color_background);
}

int clip_filled_box(graph_window *window, const float_point a, const float_point b) {
    const int color = get_color_();
    return clip_filled_poly(window, box_corners(a, b).points, 4, color, color);
}

int clip_filled_poly(graph_window *window, const float_point *points, int count, int fill_color, int edge_color) {
    return clips_shapes() && fill_visible(window, line_in_view(window, points, count), fill_color, edge_color);
}

// A circle that isn't cut is left to the caller, who knows that it is one.
int clip_circle_poly(graph_window *window, const float_point *points, int count) {
    if (!clips_shapes()) return 0;
    const polylines circle = line_in_view(window, points, count);
    const auto is_inside = [](const vector &p) {
        return p[0] > state.rectangle[0] && p[0] < state.rectangle[3] && p[1] > state.rectangle[1] &&
               p[1] < state.rectangle[4];
    };
    if (std::all_of(circle.points(), circle.points() + circle.point_count(), is_inside)) return 0;
    const int color = get_color_();
    return fill_visible(window, circle, color, color);
}

void clip_putarc(graph_window *window, const qel_arc *arc, polyline_set *pieces) {
    vector *points = nullptr;
    int count = 0;
    tesselate_arc(arc, &points, &count);
    static polylines visible; // what pieces points to
    visible.clear();
    for (int i = 0; i < count; ++i)
        i ? visible.add(points[i]) : visible.start(points[i]);
    const view_stack_entry *const view = view_of(window);
    if (view) map_points(view->matrix, &visible);
    keep_visible(&visible);
    if (view) map_points(view->inverse, &visible);
    *pieces = {visible.points(), visible.counts(), visible.count()};
}

int clip_text(const vector anchor) {
    if (!state.clips_plane) return 0;
    if (state.has_rectangle) return !is_pnt_in_2dbox(anchor, state.rectangle);
    return !boundary_shows_point(anchor);
}

int clip_edge(const vector from, const vector to) {
    if (!state.clips_plane) return 0;
    if (state.has_rectangle) return !edge_x_outline(from, to, state.rectangle);
    return !boundary_may_show_edge(from, to);
}
