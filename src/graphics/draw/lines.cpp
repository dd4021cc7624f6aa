// All lines take one way: what an application clips to cuts them, an export interface gets them, the attributes that
// wait are sent, adaptive line styles break them into dashes, a display list records them, and the device draws what is
// left of them in the window. Lists and clipping get the points as they were given; whatever comes out gets them with
// zoom invariance applied.
#include "graphics/draw/lines.h"

#include "base/growable_array.h"
#include "graphics/clip.h"
#include "graphics/device_drawing.h"
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw/context.h"
#include "graphics/draw/export_interface.h"
#include "graphics/draw/zoom_invariance.h"
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <numeric>
#include <optional>

namespace {

constexpr int most_points = 200, most_lines = 100; // in one call of the device

vector last_point;

const vector *as_points(const double *point) {
    return reinterpret_cast<const vector *>(point);
}

void to_floats(const double *point, float *out) {
    out[0] = static_cast<float>(point[0]);
    out[1] = static_cast<float>(point[1]);
    out[2] = static_cast<float>(point[2]);
}
void to_floats(const vector *points, int count, float_point *out) {
    for (int i = 0; i < count; ++i)
        to_floats(points[i], out[i]);
}

// The points as they are to be drawn: those that were given, or converted ones in the room that is there.
const vector *points_to_draw(graph_window *window, const vector *points, int count, vector *room) {
    const kov_window *const bundle = bundle_that_keeps_size(window);
    if (!bundle) return points;
    zoom_invariance_conversion(bundle, count, points, room);
    return room;
}

void to_pixels(const graph_window *window, const vector *points, int count, float_point *out, device_box *box) {
    for (int i = 0; i < count; ++i) {
        map_point(window->combined, points[i], out[i]);
        box->add(out[i]);
    }
}

template <class Draw> void for_each_polyline(const vector *points, const int *counts, int polyline_count, Draw draw) {
    for (int i = 0; i < polyline_count; points += counts[i++])
        draw(points, counts[i]);
}

void remember_end(const graph_window *window, const vector point) {
    if (window == get_current_window_address()) copy_vector(point, last_point);
}

// Adaptive line styles. The dashes are lines in view coordinates; a list that can be seen from all sides wants them in
// the model.
void put_dashes(graph_window *window, vector *starts, vector *ends, int count) {
    std::optional<drawing_in_view> in_view;
    if (creating_3d_display_list()) {
        const double *const inverse = get_inv_view_matrix4_(window);
        for (int i = 0; i < count; ++i) {
            map_point(inverse, starts[i], starts[i]);
            map_point(inverse, ends[i], ends[i]);
        }
    } else {
        in_view.emplace(window);
    }
    put_multi_line_(window, starts, ends, count);
}

void put_dashed_polyline(graph_window *window, const linestyle *style, const vector *points, int count) {
    static vector *starts, *ends; // their memory serves the next line, too
    if (starts) xar_resize(&starts, 0);
    if (ends) xar_resize(&ends, 0);
    const view_stack_entry &view = window->matrices.entries[window->matrices.top];
    int number = 0;
    if (style && vectorize_line_pattern(points, count, view.is_identity ? nullptr : view.matrix, style,
                                        get_overall_vw_scale(window), 0.5, &starts, &ends, &number))
        put_dashes(window, starts, ends, number);
    else
        put_polyline(window, points, count);
}

void put_dashed_polylines(graph_window *window, const vector *points, const int *counts, int polyline_count) {
    const linestyle *const style = get_linestyle_structure(get_line_style());
    const solid_lines solid(window);
    for_each_polyline(points, counts, polyline_count,
                      [=](const vector *line, int count) { put_dashed_polyline(window, style, line, count); });
}

void put_dashed_lines(graph_window *window, const vector *starts, const vector *ends, int count) {
    vector points[2 * most_lines];
    int counts[most_lines];
    for (int i = 0; i < count; ++i) {
        copy_vector(starts[i], points[2 * i]);
        copy_vector(ends[i], points[2 * i + 1]);
        counts[i] = 2;
    }
    put_dashed_polylines(window, points, counts, count);
}

// The device's part.

void draw_polylines_on_device(graph_window *window, const vector *points, int point_count, const int *counts,
                              int polyline_count) {
    float_point pixels[most_points];
    device_box box;
    to_pixels(window, points, point_count, pixels, &box);
    if (box.is_finite()) put_pixel_polylines(window, pixels, counts, polyline_count, box.data());
}

void draw_lines_on_device(graph_window *window, const vector *starts, const vector *ends, int count) {
    float_point from[most_lines], to[most_lines];
    device_box box;
    to_pixels(window, starts, count, from, &box);
    to_pixels(window, ends, count, to, &box);
    if (box.is_finite()) put_pixel_lines(window, from, to, count, box.data());
}

// At most so many points or lines as one call of the device takes.

void draw_polylines(graph_window *window, const vector *points, int point_count, const int *counts,
                    int polyline_count) {
    float_point given[most_points];
    if (window->clips || records_items(window)) to_floats(points, point_count, given);
    if (window->clips && clip_multi_polyline(window, given, counts, polyline_count)) return;
    vector room[most_points];
    const vector *const drawn = points_to_draw(window, points, point_count, room);
    if (exports(window)) {
        for_each_polyline(drawn, counts, polyline_count,
                          [=](const vector *line, int count) { export_polyline(window, line, count); });
        return;
    }
    if (send_line_attributes(window)) return put_dashed_polylines(window, points, counts, polyline_count);
    if (records_items(window)) kov_dl_record_item(window, dl_multi_polyline, given, counts, &polyline_count);
    if (draws_on_device(window)) draw_polylines_on_device(window, drawn, point_count, counts, polyline_count);
}

void draw_lines(graph_window *window, const vector *starts, const vector *ends, int count) {
    float_point given_starts[most_lines], given_ends[most_lines];
    if (window->clips || records_items(window)) {
        to_floats(starts, count, given_starts);
        to_floats(ends, count, given_ends);
    }
    if (window->clips && clip_multi_line(window, given_starts, given_ends, count)) return;
    vector start_room[most_lines], end_room[most_lines];
    const vector *const drawn_starts = points_to_draw(window, starts, count, start_room);
    const vector *const drawn_ends = points_to_draw(window, ends, count, end_room);
    if (exports(window)) {
        for (int i = 0; i < count; ++i)
            export_line(window, drawn_starts[i], drawn_ends[i]);
        return;
    }
    if (send_line_attributes(window)) return put_dashed_lines(window, starts, ends, count);
    if (records_items(window)) kov_dl_record_item(window, dl_multi_line, given_starts, given_ends, &count);
    if (draws_on_device(window)) draw_lines_on_device(window, drawn_starts, drawn_ends, count);
}

} // namespace

const double *current_point() {
    return last_point;
}
void set_current_point(const vector point) {
    copy_vector(point, last_point);
}

void putlin(window_ref *ref, const vector from, const vector to) {
    graph_window *const window = drawing_window(ref);
    float_point given[2];
    if (window->clips || records_items(window)) {
        to_floats(from, given[0]);
        to_floats(to, given[1]);
    }
    if (window->clips && clip_putlin(window, given[0], given[1])) return;
    const double *drawn_from = from, *drawn_to = to;
    vector converted[2];
    if (const kov_window *const bundle = bundle_that_keeps_size(window)) {
        zoom_invariance_conversion(bundle, 1, as_points(from), &converted[0]);
        zoom_invariance_conversion(bundle, 1, as_points(to), &converted[1]);
        drawn_from = converted[0];
        drawn_to = converted[1];
    }
    if (exports(window)) return export_line(window, drawn_from, drawn_to);
    if (send_line_attributes(window)) return put_dashed_lines(window, as_points(from), as_points(to), 1);
    if (records_items(window)) kov_dl_record_item(window, dl_putlin, given[0], given[1]);
    if (draws_on_device(window)) {
        float_point from_pixel, to_pixel;
        map_point(window->combined, drawn_from, from_pixel);
        map_point(window->combined, drawn_to, to_pixel);
        put_pixel_line(window, from_pixel, to_pixel);
    }
    remember_end(window, to);
}

// A line of one point is none.
void put_polyline(window_ref *ref, const vector *points, int count) {
    graph_window *const window = drawing_window(ref);
    if (count < 2) return;
    for_each_run(points, count, most_points,
                 [=](const vector *run, int length) { draw_polylines(window, run, length, &length, 1); });
    remember_end(window, points[count - 1]);
}

void put_multi_polyline_(window_ref *ref, const vector *points, const int *counts, int polyline_count) {
    const int point_count = std::accumulate(counts, counts + polyline_count, 0);
    if (polyline_count > 0 && point_count <= most_points)
        draw_polylines(drawing_window(ref), points, point_count, counts, polyline_count);
    else
        for_each_polyline(points, counts, polyline_count,
                          [=](const vector *line, int count) { put_polyline(ref, line, count); });
}
void put_multi_polyline(const vector *points, const int *counts, int polyline_count) {
    put_multi_polyline_(get_current_window_address(), points, counts, polyline_count);
}

void put_multi_line_(window_ref *ref, const vector *starts, const vector *ends, int count) {
    for (int i = 0; i < count; i += most_lines)
        draw_lines(drawing_window(ref), starts + i, ends + i, std::min(count - i, most_lines));
}
void put_multi_line(const vector *starts, const vector *ends, int count) {
    put_multi_line_(get_current_window_address(), starts, ends, count);
}
