// Stands in for whoever brings the calls of graphics/draw_primitives.h.
// Lines and polygons go to the device as they come, their points as pixels.
#include "graphics/draw_primitives.h"
#include "graphics/windows.h"

#include <algorithm>
#include <cwchar>
#include <memory>

static std::unique_ptr<float_point[]> pixels(const vector *points, int count) {
    auto floats = std::make_unique<float_point[]>(count);
    for (int i = 0; i < count; ++i)
        std::copy_n(points[i], 3, floats[i]);
    return floats;
}

[[gnu::weak]] void put_multi_polyline_(window_ref *window, const vector *points, const int *counts,
                                       int polyline_count) {
    int total = 0;
    for (int i = 0; i < polyline_count; ++i)
        total += counts[i];
    graph_window *const drawing = drawing_window(window);
    drawing->functions.put_multi_polyline(drawing, pixels(points, total).get(), counts, polyline_count);
}
[[gnu::weak]] void put_polyline(window_ref *window, const vector *points, int count) {
    put_multi_polyline_(window, points, &count, 1);
}
[[gnu::weak]] void putlin(window_ref *window, const vector from, const vector to) {
    const vector ends[] = {{from[0], from[1], from[2]}, {to[0], to[1], to[2]}};
    put_polyline(window, ends, 2);
}
[[gnu::weak]] void put_multi_polyline(const vector *, const int *, int) {}
[[gnu::weak]] void put_multi_line(const vector *, const vector *, int) {}
[[gnu::weak]] void put_multi_line_(window_ref *, const vector *, const vector *, int) {}
[[gnu::weak]] void g_start() {}
[[gnu::weak]] void g_move(const vector) {}
[[gnu::weak]] void g_draw(const vector) {}
[[gnu::weak]] void g_flush() {}
[[gnu::weak]] void put_array_lin_dir_(window_ref *, const float_point *, const int *, int, const float[6]) {}
[[gnu::weak]] void draw_box(window_ref *, const vector, const vector) {}
[[gnu::weak]] void clear_block(window_ref *, const vector, const vector) {}
[[gnu::weak]] void draw_filled_box(window_ref *, const vector, const vector, int) {}
[[gnu::weak]] void draw_clipped_poly(window_ref *window, const vector *points, int count, int fill_color,
                                     int edge_color) {
    graph_window *const drawing = drawing_window(window);
    drawing->functions.draw_filled_poly(drawing, pixels(points, count).get(), count, fill_color, edge_color);
}
[[gnu::weak]] int draw_filled_poly(window_ref *, const vector *, int, int, int) {
    return 0;
}
[[gnu::weak]] void draw_filled_triangle(window_ref *, const vector, const vector, const vector, int) {}
[[gnu::weak]] void draw_filled_circle(window_ref *, const vector, double, double) {}
[[gnu::weak]] void show_filled_circle(const vector, double) {}
[[gnu::weak]] void put_filled_poly(const vector *, int) {}
[[gnu::weak]] void clear_polygon(const vector *, int) {}
[[gnu::weak]] void draw_poly(const vector *, int) {}
[[gnu::weak]] void putarc(window_ref *, const circle *, int) {}
[[gnu::weak]] void putcirc(window_ref *, const vector, double, int) {}
[[gnu::weak]] void showarcz(const arc_z *) {}
[[gnu::weak]] void draw_ellipse(const conic *, int) {}
[[gnu::weak]] int get_arc_cosmetic() {
    return 1;
}
[[gnu::weak]] void draw_zi_primitive(window_ref *, const vector, int, double, const wchar_t *) {}
[[gnu::weak]] void putstar(window_ref *, const vector, const vector[3], double) {}
[[gnu::weak]] void put_dtm_point(const vector, double) {}
[[gnu::weak]] void horwchar(const vector, const wchar_t *, double) {}
[[gnu::weak]] void horwchar_(window_ref *, const vector, const wchar_t *, double) {}
[[gnu::weak]] void horwchar_in_box(window_ref *, const vector, const wchar_t *, double) {}
[[gnu::weak]] void indep_horwchar(graph_window *, const float_point, const wchar_t *) {}
[[gnu::weak]] void indep_write_text(graph_window *, const float_point, const wchar_t *) {}
[[gnu::weak]] void indep_verchar(graph_window *, const float_point, const wchar_t *) {}
[[gnu::weak]] int kov_set_invariance(int) {
    return 0;
}
[[gnu::weak]] int kov_get_invariance() {
    return 0;
}
[[gnu::weak]] void kov_set_invariance_ref_point(const vector) {}
[[gnu::weak]] int in_user_graphic_display() {
    return 0;
}
[[gnu::weak]] void graph_arc_x_matrix4(const float_arc *arc, float_arc *out, const matrix4, double, int) {
    *out = *arc;
}
