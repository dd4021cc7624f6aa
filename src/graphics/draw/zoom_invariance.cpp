/*
 * Keeps drawings at a constant size under zoom by moving their points beforehand, so that the
 * later pan and zoom puts them at an unscaled distance from the reference point. Mode and
 * reference point live in the window's bundle, and setting either is also recorded for playback.
 * The shift is worked out once per kept_size object, which therefore fits only the view and zoom
 * of that moment.
 */
#include "graphics/draw/zoom_invariance.h"

#include "base/diagnostics.h"
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw_primitives.h"
#include "graphics/window_calls.h"
#include "math/vectors.h"

#include <algorithm>
#include <utility>

// Marks a missing reference point. Tests compare the first coordinate exactly, so the mark must
// never be transformed.
static constexpr double no_point = 1 / 1e-9;

int kov_set_invariance(int value) {
    // Outside run mode 0, bit 2 is refused without bit 1: 2 crashes, 1 and 3 pass.
    if (get_run_mode() != 0 && (value & 2) && !(value & 1)) crash();
    kov_window *const bundle = get_current_window_ptr();
    const int old = std::exchange(bundle->zoom_mode, value);
    update_window_zoom_params(bundle);
    kov_dl_record_item(bundle, dl_set_invariance, &value);
    return old;
}

int kov_get_invariance() {
    return get_current_window_ptr()->zoom_mode;
}

void kov_set_invariance_ref_point(const vector point) {
    kov_window *const bundle = get_current_window_ptr();
    if (point)
        copy_vector(point, bundle->reference_point);
    else
        std::ranges::fill(bundle->reference_point, no_point);
    float_point recorded;
    std::copy_n(bundle->reference_point, 3, recorded);
    kov_dl_record_item(bundle, dl_set_invar_ref_point, recorded);
}

// Nearly everything is drawn in the current window, whose bundle needn't be searched.
kov_window *bundle_that_keeps_size(graph_window *window) {
    kov_window *bundle = get_current_window_ptr();
    if (!bundle || bundle->drawing != window) bundle = kov_window_from_drawing_window(window);
    return bundle && bundle->zoom_mode == zoom_mode::converts_points ? bundle : nullptr;
}

kept_size::kept_size(const kov_window *bundle) {
    if (!bundle || bundle->reference_point[0] == no_point) return;
    window = bundle->drawing;
    vector reference, zoomed;
    map_point(window->matrices.entries[window->matrices.top].matrix, bundle->reference_point, reference);
    map_point(window->pan_zoom, reference, zoomed);
    // With a zoom of 2 about the origin and a reference at x = 10, the shift is 10. A point at 13
    // moves to 23 / 2 = 11.5, which the zoom draws at 23, still 3 from the reference, now at 20.
    vsub3(zoomed, reference, shift);
}
void kept_size::move(vector point) const {
    if (!window) return;
    vadd(point, shift, point);
    map_point(window->inverse_pan_zoom, point, point);
}
void kept_size::move_back(vector point) const {
    if (!window) return;
    map_point(window->pan_zoom, point, point);
    vsub3(point, shift, point);
}

// The bundle must not be null. Without a reference point this is a plain copy; otherwise points go
// into view coordinates, move there, and return to model coordinates.
void zoom_invariance_conversion(const kov_window *bundle, int count, const vector *points, vector *out) {
    const kept_size size(bundle);
    const graph_window *const window = bundle->drawing;
    const view_stack_entry &view = window->matrices.entries[window->matrices.top];
    for (int i = 0; i < count; ++i) {
        copy_vector(points[i], out[i]);
        if (!size.moves_points()) continue;
        map_point(view.matrix, out[i], out[i]);
        size.move(out[i]);
        map_point(view.inverse, out[i], out[i]);
    }
}

drawing_in_view::drawing_in_view(graph_window *window) : window(window), bundle(bundle_that_keeps_size(window)) {
    if (bundle && bundle->reference_point[0] == no_point) bundle = nullptr;
    if (bundle) {
        copy_vector(bundle->reference_point, reference_point);
        // Has to precede the push, which replaces the view matrix used here.
        map_point(get_view_matrix(window), reference_point, bundle->reference_point);
    }
    push_view_matrix4_(window, nullptr);
}

drawing_in_view::~drawing_in_view() {
    pop_view_matrix4_(window);
    // Restores the saved copy, not a mapping back, so no rounding builds up.
    if (bundle) copy_vector(reference_point, bundle->reference_point);
}
