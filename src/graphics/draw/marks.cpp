// Marks whose size is given in pixels, and the star of three axes.
#include "graphics/clip.h"
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw/lines.h"
#include "graphics/draw/not_recorded.h"
#include "graphics/draw/zoom_invariance.h"
#include "graphics/draw_context.h"
#include "graphics/stroke_text.h"
#include "graphics/tessellation.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/vectors.h"

#include "base/diagnostics.h"
#include "base/formatter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr int disc_points = 32;
constexpr int normal_text = text_drawing::normal;

void put_line_across(graph_window *window, const float_point center, float x, float y) {
    const float_point from = {center[0] - x, center[1] - y, center[2]}, to = {center[0] + x, center[1] + y, center[2]};
    put_device_line(window, from, to);
}

void put_disc(graph_window *window, const float_point center, double size) {
    if (size < 1e-4) return;
    float_point points[disc_points];
    device_box box;
    for (int i = 0; i < disc_points; ++i) {
        const double angle = i * 2 * std::numbers::pi / disc_points;
        points[i][0] = static_cast<float>(center[0] + size * std::cos(angle));
        points[i][1] = static_cast<float>(center[1] + size * std::sin(angle));
        points[i][2] = center[2];
        box.add(points[i]);
    }
    const placement place = box.against(window->pixel_outline);
    if (place == placement::outside) return;
    const float_point *shown = points;
    int count = disc_points;
    if (place == placement::across) count = clip_poly_to_window_float(points, count, window->pixel_outline, &shown);
    const int color = get_draw_mode() == draw_modes::erase ? 3 : get_color();
    if (count > 0) draw_on_device<&graph_fns::draw_filled_poly>(window, shown, count, color, color);
}

} // namespace

void draw_zi_primitive(window_ref *ref, const vector point, int type, double size, const wchar_t *text) {
    graph_window *const window = drawing_window(ref);
    if (type < zi_plus || type > zi_text) {
        if (user_run_mode()) return;
        kov_printf("ERROR: draw_zi_primitive, invalid type!\n");
        crash();
    }
    const float_point given = {float(point[0]), float(point[1]), float(point[2])};
    if (records_items(window)) {
        if (type == zi_text)
            kov_dl_record_item(window, dl_zi_text, given, text);
        else
            kov_dl_record_item(window, dl_zi_primitive, given, &type, &size);
    }
    if (!draws_on_device(window) || !std::isfinite(size)) return;
    vector drawn;
    copy_vector(point, drawn);
    if (const kov_window *const bundle = bundle_that_keeps_size(window))
        zoom_invariance_conversion(bundle, 1, &drawn, &drawn);
    float_point center;
    map_point(window->combined, drawn, center);
    const float reach = static_cast<float>(size);
    switch (type) {
    case zi_plus:
        put_line_across(window, center, reach, 0);
        put_line_across(window, center, 0, reach);
        break;
    case zi_cross:
        put_line_across(window, center, reach, reach);
        put_line_across(window, center, reach, -reach);
        break;
    case zi_disc:
        put_disc(window, center, size);
        break;
    case zi_text: {
        const not_recorded item_has_the_text;
        map_point(get_view_matrix(window), drawn, drawn);
        xdisplay_string(drawn, text, normal_text);
    }
    }
}

void putstar(window_ref *ref, const vector center, const vector axes[3], double size) {
    graph_window *const window = drawing_window(ref);
    const float_point given = {float(center[0]), float(center[1]), float(center[2])};
    if (records_items(window)) kov_dl_record_item(window, dl_star, given);
    if (!draws_on_device(window)) return;
    const not_recorded lines_of_the_item;
    for (int i = 0; i < 3; ++i) {
        const double length = vector_length(axes[i]), part = length > 0 ? size / length : 0;
        vector from, to;
        move_point(center, part, axes[i], from);
        move_point(center, -part, axes[i], to);
        putlin(window, from, to);
    }
}
