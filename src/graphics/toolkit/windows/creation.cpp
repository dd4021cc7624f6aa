#include "graphics/toolkit/windows/creation.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "base/text_conversions.h"
#include "files/messages/keyed_catalogue.h"
#include "files/messages/keyed_format.h"
#include "graphics/back_end.h"
#include "graphics/colours.h"
#include "graphics/device_shims.h"
#include "graphics/feedback.h"
#include "graphics/input.h"
#include "graphics/menus.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/stroke_text.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/windows/bundles.h"
#include "graphics/toolkit/windows/records.h"
#include "graphics/toolkit/windows/sizes.h"
#include "graphics/view_calls.h"

#include <algorithm>
#include <cwchar>
#include <utility>

namespace {

constexpr int conversion_id = ordinary_windows;     // kept free for that window, which may come late
constexpr int first_special_id = conversion_id + 1; // of sub-windows and training windows
constexpr double screen_aspect = 0.84375;

bool next_is_training_window;
canvas_function canvas_creator;
wm_decoration decoration;

void complain_about_number() {
    msg_put("You have too many windows open. Quit out of a few and retry.");
}

int choose_id(int kind) {
    if (kind == window_kind::conversion) return is_window_id_valid(conversion_id) ? -1 : conversion_id;
    if (std::exchange(next_is_training_window, false)) return free_window_id(first_special_id, most_windows - 1);
    const int id = free_window_id(0, ordinary_windows - 1);
    if (id > get_number_windows()) set_number_windows(id);
    return id;
}

// The title comes from the catalogue where it has one.
void set_title(graph_window *window, const char *title) {
    const std::wstring plain = to_wide(title);
    const int room = static_cast<int>(std::size(window->title));
    if (!plain.empty() && !is_bad_japanese_server() && msg_find_ws(plain.c_str(), 0))
        smsg_put_buffer({window->title, std::size(window->title)}, room, title);
    else
        std::wcsncpy(window->title, plain.c_str(), room - 1);
}

int refresh_by_kind(graph_window *window) {
    return refresh_window_(window, 2, 1);
}

bool is_base_kind(int kind) {
    return kind == 0 || kind == 5 || kind == 6 || kind == 12 || kind == 13 || kind < -1 || kind > 15;
}
bool is_main_kind(int kind) {
    return is_base_kind(kind) || kind == 1 || kind == 3 || kind == 11 || kind == 14 || kind == window_kind::text_tool;
}

void give_role(graph_window *window) {
    const int kind = window->kind;
    window->is_main_window = is_main_kind(kind);
    if (kind == window_kind::messages) {
        set_message_window_ptr(window);
    } else if (kind == window_kind::conversion) {
        set_conversion_window_ptr(window);
    } else {
        if (is_base_kind(kind)) {
            window->class_flags |= window_class::base;
            set_base_window_ptr(window);
        }
        set_viewing_window(window);
    }
}

// What every window gets once it stands.
void prepare_drawing(graph_window *window) {
    set_default_text_params(window);
    update_window_zoom_params(window);
    init_crosshair(window->id);
    init_draft_data(window->id);
    if (!window->grid) window->grid = getmem_records<ruler>();
}

// Of a window that the device has refused.
void discard(graph_window *window) {
    if (window->frame) bound::toolkit_delete_window_frame_func(window->frame);
    xar_free(&window->lights);
    delete_window_from_kov_window(window);
    delete_window_from_list(window);
}

void copy_device_functions(graph_window *window) {
    if (bound::dep_copy_graphics_fns(&window->functions) != 1 && !user_run_mode())
        kov_printf("graph_fns structure not initialized.\n");
}

void size_without_graphics(graph_window *window) {
    window_canvas &canvas = window->canvas;
    canvas.width = window->id == 0 ? 1000 : 500;
    canvas.height = window->id == 0 ? 750 : 375;
    if (window->kind != window_kind::text_tool) {
        canvas.world_width = 1000;
        canvas.world_height = 1000 * screen_aspect;
    }
    canvas.x = canvas.y = 0;
    window->creation = creation_state::waits_for_device;
}

// Some devices have their corners in other slots.
void ask_for_corners(graph_window *window, double *lower, double *upper) {
    const int type = get_graphics_type();
    const graph_fns &device = window->functions;
    const bool primary = type == 6 || type == 9 || type == 11 || window->has_device_window;
    (primary ? device.bottom_left : device.alt_bottom_left)(window, lower);
    (primary ? device.top_right : device.alt_top_right)(window, upper);
}

void make_frame(graph_window *window) {
    if (!bound::toolkit_create_window_frame_func) return;
    const window_canvas &canvas = window->canvas;
    window->frame_window = bound::toolkit_create_window_frame_func(
        static_cast<int>(canvas.x + 0.5) + decoration.x_offset, static_cast<int>(canvas.y + 0.5) + decoration.y_offset,
        static_cast<int>(canvas.width + 0.5), static_cast<int>(canvas.height + 0.5), &window->frame);
    if (window->frame) bound::toolkit_window_title_func(window->frame, window->title);
}

} // namespace

kov_window *create_window(const char *title, int kind, const double *place) {
    const int id = choose_id(kind);
    if (id < 0) {
        complain_about_number();
        return nullptr;
    }
    graph_window *const window = add_new_window_to_list(id);
    if (!add_kov_window(window, kind)) {
        delete_window_from_list(window);
        return nullptr;
    }
    set_title(window, title);
    if (place) {
        window->canvas.world_width = place[0];
        window->canvas.world_height = place[1];
        window->canvas.x = place[2];
        window->canvas.y = place[3];
    }
    window->create = _create_window_by_ptr;
    window->refresh = refresh_by_kind;
    window->kind = kind;
    if (indep_create_window(window) != 0) {
        complain_about_number();
        discard(window);
        return nullptr;
    }
    give_role(window);
    prepare_drawing(window);
    if (kind != window_kind::not_entered) enter_window(window);
    if (is_graphics_window(window)) gfn_set_depthcue(window, get_depthcue_status() ? 0.5 : 0.0);
    return kov_window_from_drawing_window(window);
}

int kov_create_window(const char *title, int kind, const double *place) {
    if (kind == window_kind::messages && get_message_window_ptr()) return -1;
    kov_window *const made = create_window(title, kind, place);
    if (made && kind == window_kind::messages) initialize_message_window();
    return get_window_id(made);
}

int indep_create_window(graph_window *window) {
    copy_device_functions(window);
    if (!get_graphics_type()) {
        size_without_graphics(window);
        return 0;
    }
    const busy_device busy(window);
    indep_size_estimate(window, window->kind, &window->canvas);
    make_frame(window);
    const window_canvas &canvas = window->canvas;
    const int result =
        window->functions.create_window(window, window->id, window->title, window->kind, &canvas.world_width);
    initialize_kov_lights(window);
    if (!window->properties) {
        window->properties = getmem_records<window_properties>();
        window->properties->third = 100;
    }
    store_pixel_outline(window->id, canvas.width, canvas.height);
    const vector origin = {}, end = {canvas.world_width, canvas.world_height, 0};
    vector lower = {}, upper = {canvas.width, canvas.height, 0};
    ask_for_corners(window, lower, upper);
    set_drawing_matrices(window->pixel, window->inverse_pixel, origin, end, lower, upper);
    if (result == 0) window->creation = creation_state::waits_for_refresh;
    return result;
}

int _create_window_by_ptr(graph_window *window) {
    return indep_create_window(window);
}
int _create_sub_window_by_ptr(int value) {
    return value;
}

int kovwind_map_all_unmapped(int value) {
    for (int id = 0; id <= get_number_windows(); id++) {
        if (!is_window_id_valid(id)) continue;
        graph_window *const window = get_window_address(id);
        if (window->creation == creation_state::waits_for_device && window->create) {
            window->create(window);
            update_window_zoom_params(window);
        } else if (window->creation == creation_state::waits_for_refresh && window->refresh) {
            window->refresh(window);
            if (window->scroll_bar && window->scroll_bar->window) window->refresh(window->scroll_bar->window);
        }
    }
    return value;
}

graph_window *create_sub_window(int parent_id, const double *place) {
    const int id = free_window_id(first_special_id, most_windows - 1);
    if (id < 0) {
        kov_printf("Could not create subwindow!\n");
        return nullptr;
    }
    graph_window *const window = add_new_window_to_list(id);
    if (!add_kov_window(window, -1)) {
        delete_window_from_list(window);
        return nullptr;
    }
    if (indep_create_sub_subwindow(window, get_window_address(parent_id), place) != 0) return nullptr;
    prepare_drawing(window);
    enter_window(window);
    return window;
}

int indep_create_sub_subwindow(graph_window *window, graph_window *parent, const double *place) {
    const double width = place[0], height = place[1], x = place[2], y = place[3];
    window_canvas &canvas = window->canvas;
    if (get_graphics_type()) {
        window->functions = parent->functions;
        vector lower = {x, y, 0}, upper = {x + width, y + height, 0};
        point_x_matrix4(parent->pixel, lower, lower);
        point_x_matrix4(parent->pixel, upper, upper);
        // Three pixels for the border.
        const auto beside_border = [](double a, double b) {
            return std::min(a, b) > 3 ? std::min(a, b) - 3 : std::min(a, b);
        };
        canvas.world_width = canvas.width = std::abs(upper[0] - lower[0]);
        canvas.world_height = canvas.height = std::abs(upper[1] - lower[1]);
        canvas.x = beside_border(lower[0], upper[0]);
        canvas.y = beside_border(lower[1], upper[1]);
        if (const int result = parent->functions.create_sub_window(window, parent->id)) {
            complain_about_number();
            discard(window);
            return result;
        }
        copy_parent_lights(window, parent);
        window->creation = creation_state::waits_for_refresh;
    } else {
        canvas.width = canvas.world_width = width;
        canvas.height = canvas.world_height = height;
        window->creation = creation_state::waits_for_device;
    }
    window->parent_id = parent->id;
    window->create = _create_window_by_ptr;
    window->refresh = refresh_by_kind;
    window->kind = window_kind::sub_window;
    store_pixel_outline(window->id, canvas.world_width, canvas.world_height);
    const double bottom = window->has_device_window ? canvas.world_height : 0;
    const vector origin = {}, end = {1000, 1000 * height / width, 0};
    const vector lower = {0, bottom, 0}, upper = {canvas.world_width, canvas.world_height - bottom, 0};
    set_drawing_matrices(window->pixel, window->inverse_pixel, origin, end, lower, upper);
    return 0;
}

int set_create_train_text_window(int value) {
    next_is_training_window = true;
    return value;
}

canvas_function set_create_window_canvas_func(canvas_function function) {
    return canvas_creator = function;
}
int create_window_canvas(window_info *info, unsigned long parent, int map, int wait) {
    return canvas_creator ? canvas_creator(info, parent, map, wait)
                          : bound::dep_create_window_canvas(info, parent, map, wait);
}

wm_decoration *get_wm_decoration() {
    return &decoration;
}

int Initialize_Utility_decor(int (*probe)(wm_decoration *, int screen, unsigned long root), int screen,
                             unsigned long root) {
    if (!bound::toolkit_init_decoration_func) return probe(&decoration, screen, root);
    int top = 0, side = 0;
    const int result = bound::toolkit_init_decoration_func(&top, &side);
    decoration = {.header = top, .footer = side, .left = side, .right = side, .measured = true};
    return result;
}

int Initialize_screen_area(int height, int width) {
    return bound::dep_init_resolution(height, width);
}

void store_pixel_outline(int id, double width, double height) {
    graph_window *const window = get_window_address(id);
    std::fill(window->pixel_outline, window->pixel_outline + 6, 0.0);
    window->pixel_outline[3] = width;
    window->pixel_outline[4] = height;
}
