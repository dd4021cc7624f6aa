// What a device that doesn't clip can draw of lines: the part within the window and in front of its near plane.
#include "graphics/draw/clipping/polylines.h"
#include "graphics/windows.h"

#include <algorithm>
#include <utility>

// Cuts the diagonal of a box, which tells of all that lies in the box.
static clip_result clip_box_to_near_plane(graph_window *window, const float box[6]) {
    float_point lower, upper;
    return clip_line_to_z_plane_float(window, box, box + 3, lower, upper, &window->near_clip);
}

void clip_transmit_multi_polyline(graph_window *window, const float_point *points, const int *counts,
                                  int polyline_count, line_clipper *first, const double *first_limit,
                                  line_clipper *second, const double *second_limit) {
    const auto cut = [window](const float_point *line, int count, device_polylines *left, line_clipper *clip,
                              const double *limit) {
        cut_polyline(line, count, left, [&](const float *from, const float *to, float *new_from, float *new_to) {
            return clip(window, from, to, new_from, new_to, limit);
        });
    };
    device_polylines left;
    for (int i = 0; i < polyline_count; points += counts[i++])
        cut(points, counts[i], &left, first, first_limit);
    if (second) {
        const device_polylines between = std::exchange(left, {});
        for_each_polyline(between,
                          [&](const float_point *line, int count) { cut(line, count, &left, second, second_limit); });
    }
    if (left.count()) window->functions.put_multi_polyline(window, left.points(), left.counts(), left.count());
}

int clip_polyline_to_z_plane_float(graph_window *window, const float_point *points, int count, const float box[6]) {
    return count < 2 || clip_mpline_to_z_plane_float(window, points, &count, 1, box);
}

int clip_mpline_to_z_plane_float(graph_window *window, const float_point *points, const int *counts, int polyline_count,
                                 const float box[6]) {
    const clip_result result = clip_box_to_near_plane(window, box);
    if (result == clip_whole) return 0;
    if (result != clip_nothing)
        clip_transmit_multi_polyline(window, points, counts, polyline_count, clip_line_to_z_plane_float,
                                     &window->near_clip, clip_line_to_window_float, window->pixel_outline);
    return 1;
}

void clip_multiline_to_zplane_float(graph_window *window, float_point *starts, float_point *ends, int *count,
                                    const float box[6]) {
    const clip_result result = clip_box_to_near_plane(window, box);
    if (result == clip_whole) return;
    int kept = 0;
    for (int i = 0; i < *count && result != clip_nothing; ++i) {
        float_point from, to;
        if (clip_line_to_z_plane_float(window, starts[i], ends[i], from, to, &window->near_clip) == clip_nothing)
            continue;
        std::copy_n(from, 3, starts[kept]);
        std::copy_n(to, 3, ends[kept++]);
    }
    *count = kept;
}

void set_window_near_clip_plane(window_ref *window, double z) {
    drawing_window(window)->near_clip = z;
}

void set_window_z_clipping(window_ref *window, int on) {
    constexpr double no_plane = 999999999.9999999;
    graph_window *const drawing = drawing_window(window);
    drawing->z_clipping = drawing->near_clip < no_plane ? on : 0;
}
