#include "entity_display/dimension_arrows.h"

#include "entity_display/marks_and_axes.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/named_points.h"
#include "graphics/named_functions.h"
#include "graphics/view_calls.h"

#include <cmath>
#include <initializer_list>

static bool belongs_to_application(int arrow_style) {
    return arrow_style == 10 || arrow_style == 11;
}

void dim_lin_arrow_pnt(const vector p, const vector q, double k, vector out) {
    for (int axis = 0; axis < 3; ++axis)
        out[axis] = q[axis] + (1 - k) * (p[axis] - q[axis]);
}

int calc_arrow_pts(const vector point, const vector direction, double length, double width, arrow_head *head,
                   int on_screen) {
    const double *const view = get_view_matrix4();
    vector seen;
    point_x_matrix4(view, point, head->tip);
    if (const int code = direction_to_perspective_scr(direction, point, view, seen)) return code;
    if (on_screen)
        if (const int code = normalize_vector(seen, seen)) return code;
    const double depth = on_screen ? seen[2] : 1;
    seen[2] = 0;
    if (const int code = normalize_2dvector(seen, seen)) return code;
    for (int side = 0; side < 2; ++side) {
        const double half = side ? -width / 2 : width / 2;
        head->wings[side][0] = head->tip[0] + seen[0] * length - seen[1] * half;
        head->wings[side][1] = head->tip[1] + seen[1] * length + seen[0] * half;
        head->wings[side][2] = head->tip[2] + depth * length;
    }
    if (on_screen) return ent_ok;
    const double *const to_model = get_inv_view_matrix4();
    for (double *const corner : {head->tip, head->wings[0], head->wings[1]})
        point_x_matrix4(to_model, corner, corner);
    return ent_ok;
}

int finarc_arrow_pts(const arc_z *arc, double t, double dt, int direction, double size, double width,
                     arrow_head *head) {
    arc_z curve = *arc; // the arrows of arcs have its layout, but another type
    curve.type = ent_arc_z;
    vector point, towards;
    eval_section_entity(&curve, t, point, nullptr, nullptr);
    if (std::fabs(dt) > 1e-4) {
        vector end;
        eval_section_entity(&curve, direction ? t + dt : t - dt, end, nullptr, nullptr);
        vsub3(end, point, towards);
    } else {
        vector radial;
        vsub3(point, curve.center, radial);
        if (const int code = normalize_vector(radial, radial)) return code;
        if ((t > 0) == !direction)
            cross(curve.z_axis, radial, towards);
        else
            cross(radial, curve.z_axis, towards);
    }
    return calc_arrow_pts(point, towards, size, width, head, 1);
}

int calc_arc_arrow_points(const arc_z *arc, int direction, int both, double size, double width, arrow_head heads[2],
                          int *count) {
    heads[0] = heads[1] = {};
    *count = 0;
    size = get_scaled_value(size);
    width = get_scaled_value(width);
    const double range = arc->end_angle - arc->start_angle, scale = get_matrix4_scale(get_view_matrix4());
    const double dt = std::fabs(range) < 1e-4 ? 0 : size / scale / arc->radius / range;
    if (both) {
        if (const int code = finarc_arrow_pts(arc, 0, dt, direction, size, width, &heads[0])) return code;
        ++*count;
    }
    if (const int code = finarc_arrow_pts(arc, 1, -dt, direction, size, width, &heads[*count])) return code;
    ++*count;
    return ent_ok;
}

entity *trim_dim_end_for_arr(entity *dimension, int arrow_style) {
    if (!belongs_to_application(arrow_style) || !bound::trim_one_leader_for_arr) return dimension;
    return bound::trim_one_leader_for_arr(dimension, arr_style_to_att_style(arrow_style));
}
void reset_dim_arrow_coord(entity *arrow) {
    if (belongs_to_application(arrow->kind)) bound::reset_arrow_coord(arrow);
}
