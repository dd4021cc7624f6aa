// A line that callers draw point by point. While it is buffered, its points are gathered and drawn as polylines.
#include "graphics/clip.h"
#include "graphics/device_drawing.h"
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw/context.h"
#include "graphics/draw/export_interface.h"
#include "graphics/draw/lines.h"
#include "graphics/draw/zoom_invariance.h"
#include "graphics/named_functions.h"
#include "graphics/window_calls.h"
#include "math/vectors.h"

#include <iterator>
#include <utility>

namespace {

struct {
    bool gathers = false;
    vector points[200];
    int count = 0;
} buffer;

void add_point(const vector point) {
    copy_vector(point, buffer.points[buffer.count++]);
}

void draw_buffer() {
    if (!buffer.count) return;
    const int count = std::exchange(buffer.count, 0);
    if (count > 1) put_multi_polyline(buffer.points, &count, 1);
    set_current_point(buffer.points[count - 1]);
}

struct pixel_of {
    float_point at;
    pixel_of(graph_window *window, const vector point) {
        vector drawn;
        copy_vector(point, drawn);
        if (const kov_window *const bundle = bundle_that_keeps_size(window))
            zoom_invariance_conversion(bundle, 1, &drawn, &drawn);
        map_point(window->combined, drawn, at);
    }
};

// The device draws from where it stands. What isn't wholly in the window is cut, and the device then taken to the end.
void draw_to(graph_window *window, const float_point from, const float_point to) {
    float_point start, end;
    clip_result result = clip_whole;
    if (window->z_clipping) result = clip_line_to_z_plane_float(window, from, to, start, end, &window->near_clip);
    device_box box;
    box.add(from);
    box.add(to);
    if (result == clip_whole && box.against(window->pixel_outline) == placement::inside) {
        draw_on_device<&graph_fns::draw>(window, to);
        return;
    }
    put_pixel_line(window, from, to);
    draw_on_device<&graph_fns::move>(window, to);
}

} // namespace

void g_start() {
    buffer.gathers = true;
    if (exports(get_current_window_address())) bound::set_intf_connect_line(1);
}

void g_move(const vector point) {
    if (buffer.gathers) {
        draw_buffer();
        add_point(point);
        return;
    }
    graph_window *const window = get_current_window_address();
    send_line_attributes(window);
    const as_floats recorded(point);
    if (window->clips && clip_move(window, recorded.point)) return;
    set_current_point(point);
    if (exports(window)) return;
    if (records_items(window)) kov_dl_record_item(window, dl_movepoint, recorded.point);
    if (draws_on_device(window)) draw_on_device<&graph_fns::move>(window, pixel_of(window, point).at);
}

void g_draw(const vector point) {
    if (buffer.gathers) {
        if (buffer.count == std::ssize(buffer.points)) {
            draw_buffer();
            add_point(current_point());
        }
        add_point(point);
        return;
    }
    graph_window *const window = get_current_window_address();
    const as_floats recorded(point);
    if (window->clips && clip_draw(window, recorded.point)) return;
    if (exports(window)) {
        export_line(window, current_point(), point);
    } else {
        send_line_attributes(window);
        if (records_items(window)) kov_dl_record_item(window, dl_drawpoint, recorded.point);
        if (draws_on_device(window)) draw_to(window, pixel_of(window, current_point()).at, pixel_of(window, point).at);
    }
    set_current_point(point);
}

void g_flush() {
    if (!buffer.count) return;
    draw_buffer();
    if (exports(get_current_window_address())) bound::set_intf_connect_line(0);
    buffer.gathers = false;
}
