// Stands in for whoever brings the calls of graphics/draw_primitives.h.
// Lines and polygons go to the device as they come, their points as pixels.
#include "graphics/draw_primitives.h"
#include "graphics/windows.h"

#include <algorithm>
#include <cwchar>
#include <memory>

// Copies the points into the device's own point type, all three coordinates and without any
// transformation. The array belongs to the caller through the pointer, and a count of 0 gives an
// empty one.
static std::unique_ptr<float_point[]> pixels(const vector *points, int count) {
    auto floats = std::make_unique<float_point[]>(count);
    for (int i = 0; i < count; ++i)
        std::copy_n(points[i], 3, floats[i]);
    return floats;
}

// Boxes are not drawn, and clearing leaves the pixels as they are.
[[gnu::weak]] void draw_box(window_ref *, const vector, const vector) {}
[[gnu::weak]] void clear_block(window_ref *, const vector, const vector) {}
[[gnu::weak]] void draw_filled_box(window_ref *, const vector, const vector, int) {}
[[gnu::weak]] void draw_clipped_poly(window_ref *window, const vector *points, int count, int fill_color,
                                     int edge_color) {
    graph_window *const drawing = drawing_window(window);
    // The converted array is a temporary that lives until the call returns, so it needs no name,
    // and the device must not hold on to the pointer.
    drawing->functions.draw_filled_poly(drawing, pixels(points, count).get(), count, fill_color, edge_color);
}
// Draws nothing and gives 0, unlike draw_clipped_poly above, which does reach the device.
[[gnu::weak]] int draw_filled_poly(window_ref *, const vector *, int, int, int) {
    return 0;
}
[[gnu::weak]] void draw_filled_triangle(window_ref *, const vector, const vector, const vector, int) {}
[[gnu::weak]] void draw_filled_circle(window_ref *, const vector, double, double) {}
[[gnu::weak]] void show_filled_circle(const vector, double) {}
[[gnu::weak]] void put_filled_poly(const vector *, int) {}
[[gnu::weak]] void clear_polygon(const vector *, int) {}
[[gnu::weak]] void draw_poly(const vector *, int) {}
// Arcs, circles and ellipses leave no mark, so a picture made with these calls shows only lines
// and clipped polygons.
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
// Constant, whatever display is in progress.
[[gnu::weak]] int in_user_graphic_display() {
    return 0;
}
// Copies the arc as it is and ignores the matrix, so the result is right only where the matrix
// would change nothing. Both pointers may name the same arc.
[[gnu::weak]] void graph_arc_x_matrix4(const float_arc *arc, float_arc *out, const matrix4, double, int) {
    *out = *arc;
}
