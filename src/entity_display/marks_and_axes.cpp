/*
 * Draws marks into a window and keeps their size on the screen by dividing the wanted size by a
 * scale of the view, so that the model coordinates come out right for the current zoom. End points
 * become circles, datums become two coloured lines, and a coordinate system goes from draw_csys
 * through putcr3 to put_csys_axis, once for each axis. Colour, drawing mode and the view matrix
 * are shared with other drawing, so a function that changes one of them puts it back before it
 * returns.
 */
#include "entity_display/marks_and_axes.h"

#include "entity_display/drawing_state.h"
#include "geometry/curves/construction_lines.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/named_points.h"
#include "graphics/clip.h"
#include "graphics/colours.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/stroke_text.h"
#include "graphics/toolkit.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/transforms.h"

#include <cmath>

double get_pnt_circ_rad(double size) {
    return size / get_overall_view_scale(get_view_matrix4());
}
double get_scaled_value(double value) {
    return text_is_zoom_invariant(get_current_window_address()) ? value / get_window_zoom_scale() : value;
}

// Ends.

constexpr double size_of_end = 4;

void show_end_point(const entity *e, int point_type) {
    show_end_point_varrad(e, point_type, size_of_end);
}
void show_end_point_varrad(const entity *e, int point_type, double size) {
    vector point;
    if (copy_entity_point(e, point_type, point) == ent_ok)
        putcirc(get_current_window_address(), point, get_pnt_circ_rad(size), center_mark::added);
}
void disp_entity_point(const entity *e, double t, const double *matrix) {
    graph_window *const window = get_current_window_address();
    vector point;
    eval_section_entity(e, t, point, nullptr, nullptr);
    // Pushed before the radius is asked for, because get_pnt_circ_rad reads the view matrix of
    // that moment. The pop below has the same condition, so that the stack of matrices stays
    // level.
    if (matrix) push_and_multiply_view_matrix4_(window, matrix);
    putcirc(window, point, get_pnt_circ_rad(size_of_end), center_mark::added);
    if (matrix) pop_view_matrix4_(window);
}

// Datums.

void get_datum_ent_points(const vector from, const vector to, vector a, vector b, vector c, vector d) {
    constexpr double distance = 1.5;
    const double offset = distance / (get_this_window_scale(get_current_window_address()) * get_window_zoom_scale());
    vector direction;
    vsub3(to, from, direction);
    // Without a direction, as when both points are the same, a zero vector leaves the four results
    // on the given points.
    if (normalize_vector(direction, direction)) put_3d_vector(0, 0, 0, direction);
    // A quarter turn in the x-y plane: a line along x, (1, 0, 0), gives (0, -1, 0), so a and b lie
    // on the side of negative y, and c and d opposite them.
    const vector sideways = {direction[1], -direction[0], direction[2]};
    move_point(from, offset, sideways, a);
    move_point(to, offset, sideways, b);
    move_point(from, -offset, sideways, c);
    move_point(to, -offset, sideways, d);
}

void vectors_and_draw(const vector from, const vector to) {
    graph_window *const window = get_current_window_address();
    vector ends[4];
    get_datum_ent_points(from, to, ends[0], ends[1], ends[2], ends[3]);
    const int color = get_color();
    set_color(color_letter);
    putlin(window, ends[0], ends[1]);
    set_color(color_highlight);
    putlin(window, ends[2], ends[3]);
    set_color(color);
}

int proj_ray_to_box(const double *ray, const outline box, double *t0, double *t1) {
    line_ent line{}, projected{};
    copy_vector(ray, line.end1);
    vadd(ray, ray + 3, line.end2);
    // The larger of the x and y components is the divisor below, which keeps the quotients
    // accurate. z does not count: a ray along z ends with 0, and t0 and t1 stay as they were.
    const int axis = std::fabs(ray[4]) >= std::fabs(ray[3]) ? 1 : 0;
    if (!(std::fabs(ray[3 + axis]) >= 1e-9)) return 0;
    // The results count in lengths of the ray's direction, not in model units: from x = 2 with a
    // direction of 4, a projected end at x = 10 gives (10 - 2) / 4 = 2.
    proj_line_to_box(&line, box, &projected, nullptr, 0);
    *t0 = (projected.end1[axis] - ray[axis]) / ray[3 + axis];
    *t1 = (projected.end2[axis] - ray[axis]) / ray[3 + axis];
    return 1;
}

// Axes.

static bool keeps_size(window_ref *window) {
    const kov_window *const bundle = kov_window_from_drawing_window(window);
    return bundle && bundle->zoom_mode & (zoom_mode::converts_points | 2);
}

double get_axis_length() {
    constexpr double length = 35;
    const double *const view = get_view_matrix4();
    const bool same_at_any_zoom = text_is_zoom_invariant(get_current_window_address());
    return length / (same_at_any_zoom ? get_overall_view_scale(view) : get_matrix4_scale(view));
}

const wchar_t *get_axis_label(int axis, int kind) {
    constexpr const wchar_t *letters[] = {L"x", L"y", L"z"}, *numbers[] = {L"1", L"2", L"3"};
    if (kind == -2 || axis < 0 || axis > 2) return nullptr;
    return kind == 1 ? numbers[axis] : letters[axis];
}

void put_csys_axis(window_ref *window, const vector origin, const vector axis, double length, int flag,
                   const wchar_t *label) {
    const int mode = set_d_mode(flag);
    // The axis need not have unit length: for a length of 35 and an axis 2 long, part is 17.5, and
    // the line reaches 35 to either side of the origin. A zero axis gives part 0, so both ends
    // fall on the origin.
    const double size = vector_length(axis), part = size > 0 ? length / size : 0;
    vector from, to;
    move_point(origin, -part, axis, from);
    move_point(origin, part, axis, to);
    putlin(window, from, to);
    vector place;
    // The label stands at the positive end. Half a character is taken off in both directions so
    // that the text is centred there and doesn't begin there.
    point_x_matrix4(get_view_matrix(window), to, place);
    place[0] -= get_char_pitch() / 2;
    place[1] -= get_char_height() / 2;
    if (label && !clip_text(place)) {
        // This way of drawing takes the point in the model; the place in the view has then only
        // served for the clipping test.
        if (keeps_size(window))
            draw_zi_primitive(window, to, zi_text, 0, label);
        else
            xdisplay_string(place, label, text_drawing::normal);
    }
    // Put back only now, so that the label is drawn in the same mode as its line.
    set_d_mode(mode);
}

void putcr3(window_ref *window, const vector origin, const vector axes[3], int flags, int label_kind) {
    constexpr double length_that_keeps = 1.4569735;
    const double length = keeps_size(window) ? length_that_keeps : get_axis_length();
    for (int axis = 0; axis < 3; ++axis)
        put_csys_axis(window, origin, axes[axis], length, flags, get_axis_label(axis, label_kind));
}

void draw_csys(window_ref *window, const csys_ent *csys, int flags) {
    vector axes[3], origin;
    get_vectors(csys->system, axes[0], axes[1], axes[2], origin);
    putcr3(window, origin, axes, flags, csys->word);
}
