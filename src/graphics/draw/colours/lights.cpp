/*
 * Gives a window its list of lights, either one ambient and one directional light or a copy of
 * another window's list, and measures the model they shine on. The list hangs on the drawing
 * window beside a count, and the two have to change together. An old list is freed before a new
 * one takes its place.
 */
#include "graphics/draw/colours/lights.h"

#include "base/growable_array.h"
#include "graphics/colours.h"
#include "graphics/named_functions.h"
#include "graphics/view_calls.h"
#include "math/matrix4.h"

#include <cmath>
#include <cwchar>

void set_default_lights(light_entry *light, int kind) {
    // Indexed by the kind, so the order here has to follow that of the light kinds.
    static constexpr const wchar_t *names[] = {L"Ambient", L"Direction", L"Point", L"Spot"};
    if (kind < light_ambient || kind > light_spot) return;
    const double intensity = kind == light_ambient ? 0.1 : 1;
    *light = {kind, 1, intensity, intensity, intensity, {3, 3}, 0.5, {0, 0, 0.75}, {}};
    std::wcscpy(light->name, names[kind]);
}

void copy_light(light_entry *to, const light_entry *from) {
    *to = *from;
}

void initialize_kov_lights(window_ref *window) {
    constexpr int all_values = 7;
    graph_window *const drawing = drawing_window(window);
    xar_free(&drawing->lights);
    for (const int kind : {light_ambient, light_directional}) {
        light_entry *const light = xar_alloc_or_extend(&drawing->lights, 1, 10);
        set_default_lights(light, kind);
        bound::dep_define_light_entry(drawing, light, kind, all_values);
    }
    drawing->light_count = 2;
}

void copy_parent_lights(window_ref *window, window_ref *parent) {
    graph_window *const drawing = drawing_window(window), *const source = drawing_window(parent);
    // Two windows may share one drawing. Freeing its list would then destroy the source of the
    // copy.
    if (drawing == source) return;
    xar_free(&drawing->lights);
    drawing->lights = xar_cpy(&source->lights);
    drawing->light_count = source->light_count;
}

void calculate_model_dimensions(window_ref *window, vector centre, double *radius) {
    outline model;
    matrix4 view;
    get_window_model_outline(window, model);
    get_window_view_matrix(window, view);
    for (int axis = 0; axis < 3; axis++)
        centre[axis] = (model[axis] + model[axis + 3]) / 2;
    // The centre moves with the view, while the radius is only scaled: a box of 2 by 3 by 6 has
    // the diagonal 7 and so the radius 3.5 times the view's scale.
    point_x_matrix4(view, centre, centre);
    *radius = std::hypot(model[3] - model[0], model[4] - model[1], model[5] - model[2]) / 2 * get_matrix4_scale(view);
}
