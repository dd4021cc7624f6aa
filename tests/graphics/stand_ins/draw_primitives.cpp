// Stands in for whoever brings the calls of graphics/draw_primitives.h.
#include "graphics/draw_primitives.h"

#include <algorithm>
#include <cwchar>

[[gnu::weak]] void putlin(window_ref *, const vector, const vector) {}
[[gnu::weak]] void put_polyline(window_ref *, const vector *, int) {}
[[gnu::weak]] void put_multi_polyline(const vector *, const int *, int) {}
[[gnu::weak]] void put_multi_polyline_(window_ref *, const vector *, const int *, int) {}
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
[[gnu::weak]] void write_text_(window_ref *, const vector, const wchar_t *) {}
[[gnu::weak]] void indep_horwchar(graph_window *, const float_point, const wchar_t *) {}
[[gnu::weak]] void indep_verchar(graph_window *, const float_point, const wchar_t *) {}
[[gnu::weak]] void get_text_outline(window_ref *, const wchar_t *text, double *width, double *height) {
    *width = std::wcslen(text);
    *height = 16;
}
[[gnu::weak]] void get_text_outline_(window_ref *, const wchar_t *text, double *width, double *height) {
    *width = std::wcslen(text);
    *height = 16;
}
[[gnu::weak]] void get_text_outline_for_font(window_ref *, int, const wchar_t *text, double *width, double *height) {
    *width = std::wcslen(text);
    *height = 16;
}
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
[[gnu::weak]] void matrix4_double_float(const matrix4 matrix, float out[16]) {
    std::copy_n(matrix, 16, out);
}
[[gnu::weak]] void matrix4_float_double(const float matrix[16], matrix4 out) {
    std::copy_n(matrix, 16, out);
}
[[gnu::weak]] void point_double_float(const vector point, float_point out) {
    std::copy_n(point, 3, out);
}
