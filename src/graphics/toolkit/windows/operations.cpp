#include "graphics/toolkit/windows/operations.h"

#include "graphics/back_end.h"
#include "graphics/display_lists.h"
#include "graphics/draw_primitives.h"
#include "graphics/feedback.h"
#include "graphics/input.h"
#include "graphics/menus.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/view_calls.h"
#include "math/matrix4.h"

#include <algorithm>
#include <ctime>

namespace {

constexpr int complex_object = 116; // an occupant type

// The window that the device has for it; null without graphics.
graph_window *window_on_device(window_ref *window) {
    return get_graphics_type() ? drawing_window(window) : nullptr;
}

// The window of an id; -1 is the current one.
graph_window *window_of(int id) {
    if (id == -1) return get_current_window_address();
    return is_window_id_valid(id) ? get_window_address(id) : nullptr;
}

void to_device(graph_window *window, const vector point, float_point out) {
    vector pixels;
    point_x_matrix4(window->combined, point, pixels);
    std::copy(pixels, pixels + 3, out);
}

} // namespace

void map_window(window_ref *window) {
    if (graph_window *const drawing = drawing_window(window)) drawing->functions.map_window(drawing, -1);
}
void unmap_window(window_ref *window) {
    if (graph_window *const drawing = drawing_window(window)) drawing->functions.unmap_window(drawing, -1);
}

window_ref *pop_window(window_ref *window, int with_tools) {
    graph_window *const drawing = window_on_device(window);
    if (!drawing || get_number_windows() < 0) return window;
    {
        const busy_device busy(drawing);
        drawing->functions.pop_window(drawing);
    }
    if (!with_tools) return window;
    pop_color_display_window();
    pop_thermo_window();
    pop_menu_immediate();
    return window;
}

window_ref *push_window(window_ref *window) {
    graph_window *const drawing = window_on_device(window);
    if (!drawing || get_number_windows() < 0) return window;
    const busy_device busy(drawing);
    drawing->functions.push_window(drawing);
    return window;
}

int pop_color_display_window() {
    kov_window *const window = get_color_display_window();
    if (window) pop_window(window, 0);
    return window != nullptr;
}

void clear_window_only(window_ref *window) {
    graph_window *const drawing = window_on_device(window);
    if (!drawing) return;
    drawing->functions.clear_overlay_planes(drawing, get_graphics_type(), 0, 0, 0);
    drawing->functions.set_viewport(drawing);
    drawing->functions.clear_window(drawing);
    forget_feedback(drawing);
}

window_ref *clear_window_(window_ref *window) {
    bound::shrink_window_disp_txt(kov_window_from_drawing_window(window));
    clear_window_only(window);
    bound::dep_delete_retained_window(window);
    return update_window_timestamp(window);
}

void clear_window() {
    if (get_current_window_ptr()) clear_window_(get_current_window_ptr());
}

int kov_clear_window(int id) {
    graph_window *const window = window_of(id);
    if (window) clear_window_(window);
    return window != nullptr;
}

int kov_refresh_window(int id) {
    graph_window *const window = window_of(id);
    return window ? refresh_window(window, 2) : 0;
}

int kov_all_refresh_window() {
    for (int id = 0; id < get_max_num_of_windows(); id++) {
        if (!is_window_id_valid(id)) continue;
        clear_window_(get_window_address(id));
        refresh_window(get_window_address(id), 2);
    }
    for (int slot = 0; slot <= number_active_menus(); slot++)
        display_one_menu(slot);
    return bound::toolkit_dialog_refresh_func(1);
}

int kov_refresh_kovr() {
    exposed_kind kind;
    int id;
    while (x11_next_exposure(&kind, &id)) {
        if (kind == exposed_kind::menu) {
            refresh_menu(id, 0);
        } else if (is_window_id_valid(id)) {
            clear_window_only(get_window_address(id));
            refresh_window_(get_window_address(id), 2, 0);
        }
    }
    return 1;
}

int kov_set_current_window(int id) {
    return enter_window(get_window_address(id));
}

window_ref *window_position(window_ref *window, double *x, double *y, double *width, double *height) {
    const graph_window *const drawing = drawing_window(window);
    const bool stands = drawing && get_graphics_type();
    const auto store = [](double *out, double value) {
        if (out) *out = value;
    };
    store(x, stands ? drawing->canvas.x : 10);
    store(y, stands ? drawing->canvas.y : 10);
    store(width, stands ? drawing->canvas.width : 100);
    store(height, stands ? drawing->canvas.height : 100);
    return window;
}

std::int64_t get_window_timestamp(window_ref *window) {
    return drawing_window(window)->timestamp;
}
window_ref *update_window_timestamp(window_ref *window) {
    drawing_window(window)->timestamp = std::time(nullptr);
    return window;
}

window_ref *set_hardware_clipping_(window_ref *window, const vector lower, const vector upper) {
    graph_window *const drawing = drawing_window(window);
    if (drawing->output & output_bits::records) {
        const float corners[2][3] = {{float(lower[0]), float(lower[1]), float(lower[2])},
                                     {float(upper[0]), float(upper[1]), float(upper[2])}};
        kov_dl_record_item(drawing, dl_setclipping, corners[0], corners[1]);
    }
    if (!(drawing->output & output_bits::draws) || !get_graphics_type()) return window;
    const busy_device busy(drawing);
    float_point device_lower, device_upper;
    to_device(drawing, lower, device_lower);
    to_device(drawing, upper, device_upper);
    drawing->functions.set_hardware_clipping(drawing, device_lower, device_upper);
    return window;
}

window_ref *reset_hardware_clipping_(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    if (drawing->output & output_bits::records) kov_dl_record_item(drawing, dl_resetclipping);
    if (!(drawing->output & output_bits::draws) || !get_graphics_type()) return window;
    const busy_device busy(drawing);
    drawing->functions.set_viewport(drawing);
    return window;
}

int is_complex_window(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing && drawing->occupant_type == complex_object;
}

int set_viewing_window_base_window() {
    set_viewing_window(drawing_window(get_base_window_ptr()));
    return 1;
}
window_ref *pop_base_window(int with_tools) {
    return pop_window(get_base_window_ptr(), with_tools);
}
int base_window_is_taken() {
    return taken_window(get_base_window_ptr());
}
void get_base_window_text_outline(const wchar_t *text, double *width, double *height) {
    get_text_outline(get_base_window_ptr(), text, width, height);
}
