// Hands the items of a list to the export functions of an application.
#include "graphics/displaylist/copying.h"

#include "graphics/colours.h"
#include "graphics/draw_context.h"
#include "graphics/named_functions.h"
#include "graphics/stroke_text.h"
#include "graphics/tessellation.h"
#include "math/matrix4.h"

#include <algorithm>

namespace {

constexpr int background = 3;

const float *point(const void *floats) {
    return static_cast<const float *>(floats);
}
int integer(const void *value) {
    return *static_cast<const int *>(value);
}

void export_text(const void *position, const void *characters, double angle) {
    kov_text record;
    kov_text_from_values(&record, point(position)[0], point(position)[1], static_cast<const wchar_t *>(characters), -1,
                         angle, 0, -1, 0, 0, 0);
    bound::kovintf_text_f(&record);
}

void export_polylines(const void *points, const int *counts, int polyline_count) {
    const auto *line = static_cast<const float_point *>(points);
    for (int i = 0; i < polyline_count; line += counts[i++])
        bound::kovintf_polyline_f(counts[i], line);
}

void export_lines(const void *starts, const void *ends, int count) {
    for (int i = 0; i < count; ++i)
        bound::kovintf_line_f(point(starts) + 3 * i, point(ends) + 3 * i);
}

// Shapes in the background's colour only clear what is behind something.
void export_filled(const float_point *points, int count) {
    if (get_color() != background) bound::kovintf_filled_poly_f(points, count);
}
void export_corners(std::initializer_list<const void *> corners) {
    float_point points[4];
    int count = 0;
    for (const void *const corner : corners)
        std::copy_n(point(corner), 3, points[count++]);
    export_filled(points, count);
}

void export_ellipse(window_ref *window, const double *radii, const double *place) {
    vector *points;
    int count;
    tessellate_ellipse(radii[0], radii[1], get_matrix4_scale(place), place, &points, nullptr, &count);
    put_polyline(window, points, count);
}
void export_arc(window_ref *window, const float_arc_z &arc) {
    vector *points;
    const int count = tessellate_arc3(&arc, 1, nullptr, nullptr, &points);
    put_polyline(window, points, count);
}

} // namespace

void export_item(window_ref *window, dl_item_kind kind, const void *first, const void *second, const void *third,
                 const void *) {
    float_point &pen = playback().export_point;
    switch (kind) {
    case dl_viewmatrix:
        return take_recorded_view(first);
    case dl_color:
        set_color_(window, integer(first));
        return;
    case dl_textcolor:
        set_text_color_(window, integer(first));
        return;
    case dl_putlin:
        bound::kovintf_line_f(point(first), point(second));
        return;
    case dl_putarc:
        bound::kovintf_arc_f(static_cast<const float_arc *>(first));
        return;
    case dl_drawpoint:
        bound::kovintf_line_f(pen, point(first));
        [[fallthrough]];
    case dl_movepoint:
        std::copy_n(point(first), 3, pen);
        return;
    case dl_hortext:
        return export_text(first, second, 0);
    case dl_vertext:
        return export_text(first, second, 90);
    case dl_drawbox:
        bound::kovintf_box_f(point(first), point(second));
        return;
    case dl_drawfilledbox:
        return export_corners({first, second});
    case dl_drawfilledtriangle:
        return export_corners({first, second, third});
    case dl_drawfilledpoly:
        return export_filled(static_cast<const float_point *>(first), integer(second));
    case dl_setclipping:
        bound::kovintf_set_clipping_f(point(first), point(second));
        return;
    case dl_resetclipping:
        bound::kovintf_reset_clipping();
        return;
    case dl_multi_line:
        return export_lines(first, second, integer(third));
    case dl_multi_polyline:
        return export_polylines(first, static_cast<const int *>(second), integer(third));
    case dl_text_entity:
        bound::xdisplay_dl_text_entity(static_cast<const text *>(first), text_drawing::normal);
        return;
    case dl_ellipse:
        return export_ellipse(window, static_cast<const double *>(first), static_cast<const double *>(second));
    case dl_arc3:
        return export_arc(window, *static_cast<const float_arc_z *>(first));
    case dl_filled_circle:
        if (get_color() != background)
            bound::kovintf_filled_circle_f(point(first), *static_cast<const double *>(second),
                                           *static_cast<const double *>(third));
        return;
    default:
        return apply_attribute(window, kind, first);
    }
}
