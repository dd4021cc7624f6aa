#include "graphics/text/strokes/defaults.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "geometry/entity.h"
#include "graphics/text/strokes/layout.h"
#include "graphics/text/strokes/parameters.h"
#include "graphics/toolkit.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cmath>
#include <iterator>

// Windows

int text_is_zoom_invariant(window_ref *window) {
    constexpr int models[] = {1, 2, 7, 11, 16, 37}; // assemblies, parts, sections and manufacturing models
    const graph_window *drawing = drawing_window(window);
    return drawing && std::ranges::find(models, drawing->occupant_type) != std::end(models);
}

int stroke_use(window_ref *window) {
    const graph_window *drawing = drawing_window(window);
    return drawing && drawing != drawing_window(get_message_window_ptr()) &&
           drawing != drawing_window(get_help_window_ptr()) && drawing->kind != window_kind::text_tool;
}

static void use_window(graph_window *window, int mode) {
    make_text_ref_list(window);
    set_current_text_window({
        .window = window,
        .scale = get_this_window_scale(window),
        .zoom_scale = get_window_zoom_scale_(window),
        .keeps_size = text_is_zoom_invariant(window) != 0,
        .ignores_zoom = mode == zoom_mode::ignored,
    });
}

static void use_parameters(const text_params &parameters) {
    stroke_params &defaults = default_stroke_params();
    defaults.style = {
        .slot = parameters.slot,
        .height = parameters.height,
        .width_factor = parameters.width_factor,
        .rotation_angle = parameters.rotation_angle,
        .slant_angle = parameters.slant_angle,
        .interface_mode = parameters.interface_mode,
        .keeps_size = current_text_window().keeps_size,
    };
    build_stroke_tables(&defaults);
}

static int zoom_mode_of(window_ref *window) {
    const kov_window *bundle = kov_window_from_drawing_window(window);
    return bundle ? bundle->zoom_mode : zoom_mode::normal;
}

int reset_text_params(text_params *parameters) {
    double width, height;
    getxyres(&width, &height);
    height /= get_text_hgt_factor();
    if (const auto &characters = font_in_slot(get_def_font_actual_id()).codesets[0]) {
        const font_metrics &m = characters->metrics;
        height *= static_cast<double>(m.cell_height - m.baseline - m.top_margin) / m.cell_height;
    }
    const text_params wanted{
        .slot = get_def_font_actual_id(),
        .font_id = get_sys_def_text_font(),
        .height = height,
        .width_factor = 0.8,
        .rotation_angle = 0,
        .slant_angle = 0,
        .interface_mode = 0,
    };
    const auto equal = [](double a, double b) { return std::fabs(a - b) <= 1e-5; };
    if (parameters->slot == wanted.slot && parameters->font_id == wanted.font_id &&
        parameters->interface_mode == wanted.interface_mode && equal(parameters->height, wanted.height) &&
        equal(parameters->width_factor, wanted.width_factor) && equal(parameters->rotation_angle, 0) &&
        equal(parameters->slant_angle, 0))
        return 0;
    *parameters = wanted;
    return 1;
}

void set_default_text_params(window_ref *window) {
    graph_window *drawing = drawing_window(window);
    if (!drawing) return;
    use_window(drawing, zoom_mode_of(window));
    reset_text_params(&drawing->text_parameters);
    use_parameters(drawing->text_parameters);
}

void dl_update_stroke_text_tables(window_ref *window, int mode) {
    graph_window *drawing = drawing_window(window);
    if (!drawing || drawing != get_current_window_address() || !font_in_slot(0).is_loaded()) return;
    use_window(drawing, mode);
    use_parameters(drawing->text_parameters);
}
void update_stroke_text_tables(window_ref *window) {
    dl_update_stroke_text_tables(window, zoom_mode_of(window));
}

// Single parameters

static text_params &current_parameters() {
    static text_params of_no_window;
    graph_window *window = current_text_window().window;
    return window ? window->text_parameters : of_no_window;
}

template <class Value> static Value change(Value text_params::*member, Value value) {
    text_params &parameters = current_parameters();
    const Value before = parameters.*member;
    if (!(std::fabs(static_cast<double>(value - before)) > 1e-6)) return before;
    parameters.*member = value;
    use_parameters(parameters);
    return before;
}

static double refuse(const char *function, const char *what, double value, double before) {
    if (get_run_mode() != 0) kov_printf("%s: invalid %s %lf\n", function, what, value);
    return before;
}

int get_def_text_font() {
    return current_parameters().font_id;
}
double get_def_text_height() {
    return current_parameters().height;
}
double get_def_text_width_factor() {
    return current_parameters().width_factor;
}
double get_def_text_rot_angle() {
    return current_parameters().rotation_angle;
}
double get_def_text_slant_angle() {
    return current_parameters().slant_angle;
}

int set_def_text_font(int reference_id) {
    text_params &parameters = current_parameters();
    const int before = parameters.font_id;
    int slot;
    get_actual_font_id(reference_id, &slot);
    if (slot == parameters.slot) return before;
    parameters.font_id = reference_id;
    parameters.slot = slot;
    use_parameters(parameters);
    return before;
}

double set_def_text_height(double height) {
    if (height < 0) return refuse("set_def_text_height", "height", height, get_def_text_height());
    return height > 0 ? change(&text_params::height, height) : get_def_text_height();
}
double set_def_text_width_factor(double factor) {
    if (!(factor >= least_width_factor && factor <= largest_width_factor))
        return refuse("set_def_text_width_factor", "factor", factor, get_def_text_width_factor());
    return change(&text_params::width_factor, factor);
}
double set_def_text_rot_angle(double angle) {
    return change(&text_params::rotation_angle, angle);
}
double set_def_text_slant_angle(double angle) {
    if (angle > largest_slant) return refuse("set_def_text_slant_angle", "angle", angle, get_def_text_slant_angle());
    return change(&text_params::slant_angle, angle);
}
int set_def_text_intf_mode(int mode) {
    return change(&text_params::interface_mode, mode);
}

void get_default_text_params(int *slot, double *height, double *rotation, double *slant, double *width_factor,
                             int *interface_mode) {
    const text_style &style = default_stroke_params().style;
    if (slot) *slot = style.slot;
    if (height) *height = style.height;
    if (rotation) *rotation = style.rotation_angle;
    if (slant) *slant = style.slant_angle;
    if (width_factor) *width_factor = style.width_factor;
    if (interface_mode) *interface_mode = style.interface_mode;
}

void get_text_param_limits(double *least_rotation, double *largest_rotation, double *least_slant, double *most_slant,
                           double *least_width, double *largest_width) {
    if (least_rotation) *least_rotation = 0;
    if (largest_rotation) *largest_rotation = 359;
    if (least_slant) *least_slant = -largest_slant;
    if (most_slant) *most_slant = largest_slant;
    if (least_width) *least_width = least_width_factor;
    if (largest_width) *largest_width = largest_width_factor;
}
