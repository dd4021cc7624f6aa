/*
 * Paints a box as a filled face with two bent edge lines on top, and tests points against such a
 * box. Both take the lower left corner before the upper right one and count y upwards.
 */
#include "graphics/text/tools/button_box.h"

#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"

static void draw_edges(window_ref *window, const vector from, const vector corner, const vector to, int color) {
    vector points[3];
    copy_vector(from, points[0]);
    copy_vector(corner, points[1]);
    copy_vector(to, points[2]);
    set_color_(window, color);
    put_polyline(window, points, 3);
}

void draw_button_box(window_ref *window, const vector lower_left, const vector upper_right, const box_colors &colors) {
    const vector upper_left = {lower_left[0], upper_right[1], 0}, lower_right = {upper_right[0], lower_left[1], 0};
    draw_filled_box(window, lower_left, upper_right, colors.face);
    const int before = get_color();
    // Both lines run from the lower left to the upper right corner, the shadow by way of the lower
    // right one. The light comes last and so covers the two ends they share.
    draw_edges(window, lower_left, lower_right, upper_right, colors.shadow);
    draw_edges(window, lower_left, upper_left, upper_right, colors.light);
    set_color_(window, before);
}

bool is_inside_box(const vector lower_left, const vector upper_right, const vector point) {
    return point[0] > lower_left[0] && point[0] < upper_right[0] && point[1] > lower_left[1] &&
           point[1] < upper_right[1];
}
