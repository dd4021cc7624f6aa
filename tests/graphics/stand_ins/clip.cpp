// Stands in for whoever brings the calls of graphics/clip.h.
#include "graphics/clip.h"
#include "graphics/windows.h"

#include <algorithm>

[[gnu::weak]] clip_result clip_line_to_window_float(graph_window *, const float_point from, const float_point to,
                                                    float_point new_from, float_point new_to, const double *) {
    std::copy_n(from, 3, new_from);
    std::copy_n(to, 3, new_to);
    return clip_whole;
}

[[gnu::weak]] clip_result clip_line_to_z_plane_float(graph_window *window, const float_point from, const float_point to,
                                                     float_point new_from, float_point new_to, const double *limit) {
    return clip_line_to_window_float(window, from, to, new_from, new_to, limit);
}

[[gnu::weak]] int get_2d_clip_status() {
    return 0;
}
[[gnu::weak]] int set_2d_clip(int) {
    return 0;
}
[[gnu::weak]] int get_z_clip_status() {
    return 0;
}
[[gnu::weak]] int set_z_clip(int) {
    return 0;
}
[[gnu::weak]] int set_drawing_a_part(int) {
    return 0;
}
[[gnu::weak]] int clip_putlin(graph_window *, const float_point, const float_point) {
    return 0;
}
[[gnu::weak]] int clip_multi_line(graph_window *, const float_point *, const float_point *, int) {
    return 0;
}
[[gnu::weak]] int clip_multi_polyline(graph_window *, const float_point *, const int *, int) {
    return 0;
}
[[gnu::weak]] int clip_move(graph_window *, const float_point) {
    return 0;
}
[[gnu::weak]] int clip_draw(graph_window *, const float_point) {
    return 0;
}
[[gnu::weak]] int clip_flush(graph_window *, int, const float_point *) {
    return 0;
}
[[gnu::weak]] int clip_drawbox(graph_window *, const float_point, const float_point) {
    return 0;
}
[[gnu::weak]] int clip_clearblock(graph_window *, const float_point, const float_point) {
    return 0;
}
[[gnu::weak]] int clip_filled_box(graph_window *, const float_point, const float_point) {
    return 0;
}
[[gnu::weak]] int clip_filled_poly(graph_window *, const float_point *, int, int, int) {
    return 0;
}
[[gnu::weak]] int clip_circle_poly(graph_window *, const float_point *, int) {
    return 0;
}
[[gnu::weak]] void clip_putarc(graph_window *, const qel_arc *, polyline_set *pieces) {
    *pieces = {};
}
[[gnu::weak]] int clip_text(const vector) {
    return 0;
}
[[gnu::weak]] int clip_poly_to_window_float(const float_point *points, int count, const outline,
                                            const float_point **left) {
    *left = points;
    return count;
}
[[gnu::weak]] void clip_transmit_multi_polyline(graph_window *window, const float_point *points, const int *counts,
                                                int polyline_count, line_clipper *, const double *, line_clipper *,
                                                const double *) {
    window->functions.put_multi_polyline(window, points, counts, polyline_count);
}
[[gnu::weak]] void set_window_near_clip_plane(window_ref *, double) {}
[[gnu::weak]] void set_window_z_clipping(window_ref *, int) {}
[[gnu::weak]] int clip_polyline_to_z_plane_float(graph_window *, const float_point *, int, const float[6]) {
    return 0;
}
[[gnu::weak]] int clip_mpline_to_z_plane_float(graph_window *, const float_point *, const int *, int, const float[6]) {
    return 0;
}
[[gnu::weak]] void clip_multiline_to_zplane_float(graph_window *, float_point *, float_point *, int *, const float[6]) {
}
[[gnu::weak]] int arcsegs_in_rectangle(const double *, double, double start, double end, const outline,
                                       angle_range *pieces) {
    *pieces = {start, end};
    return 1;
}
