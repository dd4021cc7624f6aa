// Marks whose size is given in pixels, and the star of three axes.
#include "graphics/clip.h"
#include "graphics/device_drawing.h"
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw/context.h"
#include "graphics/draw/lines.h"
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

constexpr int normal_text = text_drawing::normal;

} // namespace

// Records the mark and draws it at once, as the window asks for either or both. The size matters
// for the other types only; text is drawn in the normal way, but a size that isn't finite keeps it
// off the device too.
void draw_zi_primitive(window_ref *ref, const vector point, int type, double size, const wchar_t *text) {
    graph_window *const window = drawing_window(ref);
    if (type < zi_plus || type > zi_text) {
        if (user_run_mode()) return;
        kov_printf("ERROR: draw_zi_primitive, invalid type!\n");
        crash();
    }
    const float_point given = {float(point[0]), float(point[1]), float(point[2])};
    send_line_attributes(window);
    // The item gets the point as it was given, before the conversion for zoom below, which belongs
    // to this one drawing.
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
    // Pixel marks take a center mapped by the combined matrix, while the text below starts again
    // from drawn and needs just the view matrix.
    if (type != zi_text) return put_pixel_mark(window, center, type, size);
    // The text item is in the list already; without this, the string call could add its own.
    const not_recorded item_has_the_text;
    map_point(get_view_matrix(window), drawn, drawn);
    xdisplay_string(drawn, text, normal_text);
}

void putstar(window_ref *ref, const vector center, const vector axes[3], double size) {
    graph_window *const window = drawing_window(ref);
    const float_point given = {float(center[0]), float(center[1]), float(center[2])};
    if (records_items(window)) kov_dl_record_item(window, dl_star, given);
    if (!draws_on_device(window)) return;
    // Stands after the star's own item, and keeps its three lines from being recorded besides.
    const not_recorded lines_of_the_item;
    for (int i = 0; i < 3; ++i) {
        const double length = vector_length(axes[i]), part = length > 0 ? size / length : 0;
        vector from, to;
        move_point(center, part, axes[i], from);
        move_point(center, -part, axes[i], to);
        putlin(window, from, to);
    }
}
