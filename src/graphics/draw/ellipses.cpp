#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/clip.h"
#include "graphics/device_drawing.h"
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw/context.h"
#include "graphics/draw/export_interface.h"
#include "graphics/draw/markers.h"
#include "graphics/draw_primitives.h"
#include "graphics/named_functions.h"
#include "graphics/tessellation.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cmath>

static constexpr int trace_exported_ellipses = 17; // a run mode

void draw_ellipse(const conic *ellipse, int mark) {
    graph_window *const window = get_current_window_address();
    matrix4 place, to_pixels;
    matrix_to_matrix4(ellipse->system, place);
    double scale = get_matrix4_scale(place) * window->combined_scale;
    if (exports(window) && bound::get_intf_tess_scale) {
        double factor = scale;
        bound::get_intf_tess_scale(&factor);
        if (get_run_mode() == trace_exported_ellipses)
            kov_printf("draw_ellipse: intf - adusting scale %f x %f = %f . r=%f\n", scale, factor, scale * factor,
                       std::max(ellipse->a, ellipse->b));
        scale *= factor;
    }
    if (!(ellipse->a * scale > 1e-9 && ellipse->b * scale > 1e-9)) return;
    if (window->clips || exports(window)) {
        vector *points;
        float_point *float_points;
        int count;
        tessellate_ellipse(ellipse->a, ellipse->b, scale, place, &points, &float_points, &count);
        if (window->clips)
            clip_flush(window, count, float_points);
        else
            export_polyline(window, points, count);
        return;
    }
    if (mark != center_mark::alone) {
        send_line_attributes(window);
        const double radii[] = {ellipse->a, ellipse->b};
        if (records_items(window)) kov_dl_record_item(window, dl_ellipse, radii, place, &mark);
        matrix4_x_matrix4(place, window->combined, to_pixels);
        if (draws_on_device(window)) put_pixel_ellipse(window, ellipse->a, ellipse->b, scale, to_pixels);
    }
    if (mark) put_x(window, place + 12, 10 / get_overall_vw_scale(window));
}
