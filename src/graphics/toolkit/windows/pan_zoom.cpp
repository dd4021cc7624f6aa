// Pan and zoom of the current window. The pan/zoom matrix maps the world into the default view box; what is seen is
// that box, mapped back. Each change keeps the matrix before, so that the user can go back one step.
#include "graphics/toolkit/windows/pan_zoom.h"

#include "base/system_info.h"
#include "graphics/commands.h"
#include "graphics/draw_context.h"
#include "graphics/feedback.h"
#include "graphics/input.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/stroke_text.h"
#include "graphics/toolkit/windows/matrix_stack.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr double matrix_tolerance = 1e-6;
constexpr double least_extent = 1e-4; // of what is seen, and of an area to zoom into

matrix4 zoom_buffer; // the matrix before the change that is under way

// The command by which a trail repeats the operation; older trails know it under another name.
void push_zoom_command() {
    push_command_on_stack(trl_vers_is_less(83) ? "Pan" : "Zoom In", 0);
}
void push_pan_command() {
    push_command_on_stack(!trl_vers_is_less(83) && trl_vers_is_less(88) ? "Zoom In" : "Pan", 0);
}

// What the user sees: the corners of the view box in the world.
struct visible_box {
    view_box box;
    vector lower, upper, middle;
};

visible_box visible_box_of(const graph_window *window) {
    visible_box seen;
    get_default_view_params(&seen.box, nullptr);
    matrix4 inverse;
    inv_matrix4(window->pan_zoom, inverse);
    point_x_matrix4(inverse, seen.box.lower, seen.lower);
    point_x_matrix4(inverse, seen.box.upper, seen.upper);
    for (int i = 0; i < 3; i++)
        seen.middle[i] = (seen.lower[i] + seen.upper[i]) / 2;
    return seen;
}

bool is_possible_scale(double scale, const view_box &box) {
    return std::isfinite(scale) && scale >= least_extent / (box.upper[0] - box.lower[0]);
}

// A point of the world comes to the middle of the view box. b0 + b1 serves for boxes that don't begin at 0, too.
void put_in_middle(matrix4 zoom, const view_box &box, const vector point) {
    for (int i = 0; i < 3; i++)
        zoom[12 + i] = (box.lower[i] + box.upper[i]) / 2 - point[i] * zoom[5 * i];
}

// Enters the window again that is current now, however the block ends.
class kept_current_window {
public:
    kept_current_window() : id(get_window_id(get_current_window_ptr())) {}
    ~kept_current_window() {
        if (is_window_id_valid(id)) enter_window(get_window_address(id));
    }

private:
    int id;
};

// A matrix or an outline in a window's record; null for null.
template <std::size_t N> double *field_of(window_ref *window, double (graph_window::*field)[N]) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->*field : nullptr;
}

void redraw(int changed) {
    bound::pz_redraw(get_current_window_ptr(), changed);
}

} // namespace

window_ref *update_window_zoom_params(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    inv_matrix4(drawing->pan_zoom, drawing->inverse_pan_zoom);
    matrix4_x_matrix4(drawing->pan_zoom, drawing->pixel, drawing->pan_zoom_pixel);
    matrix4_x_matrix4(drawing->inverse_pixel, drawing->inverse_pan_zoom, drawing->inverse_pan_zoom_pixel);

    const double aspect = drawing->canvas.world_height / drawing->canvas.world_width;
    const double screen_width = drawing->pixel_outline[3], screen_height = drawing->pixel_outline[4];
    vector lower = {}, upper = {drawing->canvas.world_width, drawing->canvas.world_height, 0};
    if (screen_width * aspect < screen_height)
        upper[1] *= screen_height / (screen_width * aspect);
    else if (screen_height > 0)
        upper[0] *= screen_width * aspect / screen_height;
    point_x_matrix4(drawing->inverse_pan_zoom, lower, drawing->zoomed_outline);
    point_x_matrix4(drawing->inverse_pan_zoom, upper, drawing->zoomed_outline + 3);

    update_stroke_text_tables(drawing);
    const double scale = get_matrix4_scale(drawing->pan_zoom_pixel);
    if (std::exchange(drawing->pan_zoom_pixel_scale, scale) != scale) resend_sizes_of_lines();
    update_combined_matrix(drawing);
    update_window_grid_status(window);
    return window;
}

window_ref *reset_window_matrix(window_ref *window) {
    copy_matrix4(nullptr, drawing_window(window)->pan_zoom);
    return update_window_zoom_params(window);
}
void window_reset_pz_matrix() {
    reset_window_matrix(get_current_window_ptr());
}
void reset_pz_previous_matrix(window_ref *window) {
    copy_matrix4(nullptr, drawing_window(window)->previous_pan_zoom);
}

void set_drawing_matrices(matrix4 matrix, matrix4 inverse, const double *lower, const double *upper,
                          const double *device_lower, const double *device_upper) {
    set_matrix2(matrix, lower[0], lower[1], upper[0], upper[1], device_lower[0], device_lower[1], device_upper[0],
                device_upper[1]);
    set_matrix2(inverse, device_lower[0], device_lower[1], device_upper[0], device_upper[1], lower[0], lower[1],
                upper[0], upper[1]);
}

double *get_window_pan_zoom(window_ref *window) {
    return field_of(window, &graph_window::pan_zoom);
}
double *get_window_inv_pan_zoom(window_ref *window) {
    return field_of(window, &graph_window::inverse_pan_zoom);
}
double *get_pixel_matrix(window_ref *window) {
    return field_of(window, &graph_window::pixel);
}
double *get_inv_pixel_matrix(window_ref *window) {
    return field_of(window, &graph_window::inverse_pixel);
}
double *get_pzpixel_matrix(window_ref *window) {
    return field_of(window, &graph_window::pan_zoom_pixel);
}
double *get_inv_pzpixel_matrix(window_ref *window) {
    return field_of(window, &graph_window::inverse_pan_zoom_pixel);
}
graph_window *get_pzpixel_matrices_ptrs(window_ref *window, double **matrix, double **inverse) {
    *matrix = get_pzpixel_matrix(window);
    *inverse = get_inv_pzpixel_matrix(window);
    return drawing_window(window);
}
double get_pzpixel_scale(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->pan_zoom_pixel_scale : -1;
}
double *get_combined_matrix(window_ref *window) {
    return field_of(window, &graph_window::combined);
}
double get_overall_vw_scale(window_ref *window) {
    return scale_of(get_view_matrix(window)) * scale_of(drawing_window(window)->pan_zoom);
}
double *get_zoomed_window_outline(window_ref *window) {
    return field_of(window, &graph_window::zoomed_outline);
}
double *get_outline(window_ref *window) {
    return get_zoomed_window_outline(window);
}
double *get_pixel_outline(window_ref *window) {
    return field_of(window, &graph_window::pixel_outline);
}
double *retrieve_pixel_outline(window_ref *window) {
    return get_pixel_outline(window);
}

double get_window_zoom_scale_(window_ref *window) {
    return scale_of(get_window_pan_zoom(window));
}
double get_window_zoom_scale() {
    return get_window_zoom_scale_(get_current_window_ptr());
}
double get_overall_view_scale(const double *matrix) {
    return scale_of(matrix) * get_window_zoom_scale();
}

int kov_get_cur_window_matrix(matrix4 out) {
    const double *const zoom = get_window_pan_zoom(get_current_window_ptr());
    if (zoom) copy_matrix4(zoom, out);
    return zoom != nullptr;
}

void get_zoom_info(window_ref *window, const double *matrix) {
    copy_matrix4(matrix ? matrix : get_window_pan_zoom(window ? window : get_current_window_ptr()), zoom_buffer);
}

void save_zoom_info() {
    graph_window *const window = get_current_window_address();
    if (matrix4_not_identical(window->pan_zoom, zoom_buffer, matrix_tolerance))
        copy_matrix4(zoom_buffer, window->previous_pan_zoom);
}

int get_window_pz_info(window_pz_info *out) {
    graph_window *const window = get_current_window_address();
    const visible_box seen = visible_box_of(window);
    out->window = window;
    out->box = seen.box;
    out->scale = get_matrix4_scale(window->pan_zoom);
    inv_matrix4(window->pan_zoom, out->inverse);
    std::ranges::copy(seen.lower, out->lower);
    std::ranges::copy(seen.upper, out->upper);
    std::ranges::copy(seen.middle, out->middle);
    out->half_width = (seen.upper[0] - seen.lower[0]) / 2;
    out->half_height = (seen.upper[1] - seen.lower[1]) / 2;
    return 0;
}

double *window_pan(double *point) {
    graph_window *const window = get_current_window_address();
    if (!std::all_of(point, point + 3, [](double coordinate) { return std::isfinite(coordinate); })) return point;
    const visible_box seen = visible_box_of(window);
    const double scale = get_matrix4_scale(window->pan_zoom);
    for (int i = 0; i < 3; i++)
        window->pan_zoom[12 + i] += (seen.middle[i] - point[i]) * scale;
    return point;
}

int window_zoom(double factor) {
    graph_window *const window = get_current_window_address();
    const visible_box seen = visible_box_of(window);
    if (!is_possible_scale(factor * window->pan_zoom[0], seen.box)) return 0;
    for (int row = 0; row < 3; row++)
        for (int column = 0; column < 3; column++)
            window->pan_zoom[4 * row + column] *= factor;
    put_in_middle(window->pan_zoom, seen.box, seen.middle);
    return 1;
}

int window_zoom_out() {
    get_zoom_info(nullptr, nullptr);
    const int done = window_zoom(0.5);
    if (done) save_zoom_info();
    return done;
}

int window_zoom_in_(int *changed, const outline area) {
    const double width = area[3] - area[0], height = area[4] - area[1];
    view_box box;
    get_default_view_params(&box, nullptr);
    const double scale = std::min((box.upper[0] - box.lower[0]) / width, (box.upper[1] - box.lower[1]) / height);
    *changed = width > least_extent && height > least_extent && is_possible_scale(scale, box);
    if (!*changed) return 1;
    graph_window *const window = get_current_window_address();
    get_zoom_info(nullptr, nullptr);
    scale_orient_matrix4(nullptr, scale, window->pan_zoom);
    const vector middle = {(area[0] + area[3]) / 2, (area[1] + area[4]) / 2, (area[2] + area[5]) / 2};
    put_in_middle(window->pan_zoom, box, middle);
    save_zoom_info();
    set_saved_scale(get_matrix4_scale(window->pan_zoom_pixel));
    return 1;
}

int window_zoom_in(int *changed) {
    const int used_device_code = set_using_new_device_code(0);
    msg_put("Indicate corners for zoom area.");
    outline area;
    const int has_area = kov_getbox(nullptr, area);
    set_using_new_device_code(used_device_code);
    *changed = 0;
    return has_area ? window_zoom_in_(changed, area) : 0;
}

int *window_pan_center(int *changed) {
    graph_window *const window = get_current_window_address();
    vector point;
    int picked;
    msg_put("Select center point");
    {
        const input_in_view identity(window);
        const kept_current_window kept;
        picked = kov_get_pick(point, nullptr, 1, 1);
        picked = picked && get_current_window_address() == window; // a point of another one says nothing here
    }
    point[2] = 0;
    erprompt();
    *changed = picked;
    if (!picked) return changed;
    get_zoom_info(nullptr, nullptr);
    window_pan(point);
    save_zoom_info();
    push_pan_command();
    return changed;
}

int pz_pan_center(int value) {
    const kept_current_window kept;
    int changed = 1;
    window_pan_center(&changed);
    if (changed) redraw(0);
    return value;
}

int pz_zoom_in(int value) {
    const kept_current_window kept;
    int changed = 1;
    if (window_zoom_in(&changed)) push_zoom_command();
    if (changed) redraw(changed);
    return value;
}

int pz_zoom_out() {
    const kept_current_window kept;
    if (window_zoom_out()) redraw(0);
    push_zoom_command();
    return 1;
}

int pz_reset() {
    get_zoom_info(nullptr, nullptr);
    window_reset_pz_matrix();
    save_zoom_info();
    redraw(0);
    push_zoom_command();
    return 1;
}

int pz_zoom_previous(int value) {
    const kept_current_window kept;
    graph_window *const window = get_current_window_address();
    if (matrix4_not_identical(window->pan_zoom, window->previous_pan_zoom, matrix_tolerance)) {
        std::ranges::swap_ranges(window->pan_zoom, window->previous_pan_zoom);
        redraw(0);
    }
    push_zoom_command();
    return value;
}
