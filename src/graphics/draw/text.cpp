// Texts in the device's font. They are placed in pixels, and recorded where they stand in window coordinates, so that
// they stay there when the window is zoomed.
#include "graphics/device_path.h"
#include "graphics/display_lists.h"
#include "graphics/draw/context.h"
#include "graphics/draw/export_interface.h"
#include "graphics/draw/text_sizes.h"
#include "graphics/draw_primitives.h"
#include "graphics/named_functions.h"
#include "graphics/stroke_text.h"
#include "graphics/toolkit/settings.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"

#include <algorithm>

namespace {

struct device_position {
    float_point at;
    device_position(const graph_window *window, const vector point) {
        vector pixel;
        point2_x_matrix4(window->pan_zoom_pixel, point, pixel);
        std::copy_n(pixel, 3, at);
    }
};

void record_text(graph_window *window, dl_item_kind kind, const float_point pixel, const wchar_t *text) {
    if (!records_items(window)) return;
    float_point position;
    map_point(window->inverse_pan_zoom_pixel, pixel, position);
    kov_dl_record_item(window, kind, position, text);
}

} // namespace

void indep_horwchar(graph_window *window, const float_point position, const wchar_t *text) {
    send_text_color(window);
    record_text(window, dl_hortext, position, text);
    float_point start;
    std::copy_n(position, 3, start);
    const wchar_t *const visible = adjust_horchar_left(text, &start[0], get_device_char_pitch());
    draw_on_device<&graph_fns::horchar>(window, start, visible);
}

void indep_verchar(graph_window *window, const float_point position, const wchar_t *text) {
    send_text_color(window);
    record_text(window, dl_vertext, position, text);
    draw_on_device<&graph_fns::verchar>(window, position, text);
}

void indep_write_text(graph_window *window, const float_point position, const wchar_t *text) {
    send_text_color(window);
    draw_on_device<&graph_fns::write_text>(window, position, text);
}

void horwchar(const vector point, const wchar_t *text, double height) {
    vector in_view;
    map_point(get_view_matrix4(), point, in_view);
    horwchar_(get_current_window_address(), in_view, text, height);
}

void horwchar_(window_ref *ref, const vector point, const wchar_t *text, double height) {
    graph_window *const window = drawing_window(ref);
    if (exports(window)) {
        kov_text exported;
        kov_text_from_values(&exported, point[0], point[1], text, height, 0, 0, -1, 0, 0, 0);
        bound::kovintf_text(&exported);
        return;
    }
    indep_horwchar(window, device_position(window, point).at, text);
}

void horwchar_in_box(window_ref *window, const vector point, const wchar_t *text, double height) {
    double width, text_height;
    get_text_outline(window, text, &width, &text_height);
    const vector lower = {point[0], point[1] - 0.1 * text_height, 0};
    const vector upper = {point[0] + width, point[1] + text_height, 0};
    draw_box(window, lower, upper);
    horwchar_(window, point, text, height);
}

void kov_write_text_using_font(window_ref *ref, const vector point, const wchar_t *text, int font) {
    graph_window *const window = drawing_window(ref);
    const device_position position(window, point);
    draw_on_device<&graph_fns::write_text_using_font>(window, position.at, text, font);
}
