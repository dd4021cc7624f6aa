#include "geometry/curves/outlines.h"
#include "base/diagnostics.h"
#include "base/function_registry.h"
#include "base/growable_array.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/b_splines.h"
#include "geometry/curves/conics.h"
#include "geometry/curves/sampling.h"
#include "geometry/curves/splines.h"
#include "geometry/curves/view_outlines.h"
#include "geometry/records/cosmetic_entities.h"
#include "geometry/records/display_services.h"
#include "geometry/records/entity_types.h"
#include "geometry/records/pictures.h"
#include "math/outlines.h"

#include <algorithm>

namespace {

constexpr double unbounded = 1 / math_zero_length;

// The box of two points, or of one.
int include_points(const vector a, const vector b, outline box) {
    update_box(box, a, 1);
    update_box(box, b, 0);
    return ent_ok;
}

int include_array(vector *points, int count, outline box) {
    for (int i = 0; i < count; ++i)
        update_box(box, points[i], i == 0);
    return count > 0 ? ent_ok : ent_impossible;
}

int circle_outline(const circle *e, outline box) {
    put_3d_vector(e->center[0] - e->radius, e->center[1] - e->radius, 0, box);
    put_3d_vector(e->center[0] + e->radius, e->center[1] + e->radius, 0, box + 3);
    return ent_ok;
}

// The points and what lies in the middle between them, by their parameters.
int spline_outline(const spline *curve, outline box) {
    const int count = xar_count_func(&curve->points);
    const int code = include_array(curve->points, count, box);
    for (int i = 1; i < count; ++i) {
        vector middle;
        eval_spline(curve, (curve->params[i - 1] + curve->params[i]) / 2, 0, middle, nullptr, nullptr);
        update_box(box, middle, 0);
    }
    return code;
}

// The points at the knots, where corners may be, and some between them.
void b_spline_outline(const b_spline *curve, outline box) {
    const double *knots = curve->knots;
    const int last = xar_count_func(&knots) - 1, spans = std::max(entity_seg_count(curve), 1);
    const int steps = std::max(2 * (xar_count_func(&curve->ctrl_pts) + 1) / spans, 2);
    const auto include = [&](double u, int side, int is_first) {
        vector point;
        eval_b_spline_limit(curve, u, 0, side, point, nullptr, nullptr, nullptr);
        update_box(box, point, is_first);
    };
    include(last >= 0 ? knots[0] : 0, 1, 1);
    for (int i = 0; i < last; ++i)
        for (int step = 1; step <= steps && knots[i] < knots[i + 1]; ++step)
            include(std::lerp(knots[i], knots[i + 1], double(step) / steps), -1, 0);
}

// The box of center + cos angle u + sin angle v, for angles from start to end: that of its ends, and of the places
// where a coordinate is largest or smallest.
void turn_outline(const vector center, const vector u, const vector v, double start, double end, outline box) {
    const auto include = [&](double angle, int is_first) {
        vector point;
        lincom(std::cos(angle), u, std::sin(angle), v, point);
        vadd(point, center, point);
        update_box(box, point, is_first);
    };
    include(start, 1);
    include(end, 0);
    for (int i = 0; i < 3; ++i) {
        if (std::fabs(u[i]) < math_zero_length && std::fabs(v[i]) < math_zero_length) continue;
        const double extreme = std::atan2(v[i], u[i]);
        for (const double opposite : {extreme, extreme + std::numbers::pi}) {
            const double angle = angle_near_middle(opposite, start, end);
            if (start < angle && angle < end) include(angle, 0);
        }
    }
}

int arc_z_outline(const arc_z *arc, outline box) {
    vector u, v;
    vsub3(arc->end1, arc->center, u);
    cross(arc->z_axis, u, v);
    turn_outline(arc->center, u, v, arc->start_angle, arc->end_angle, box);
    return ent_ok;
}

int trf_arc_outline(const trf_arc *arc, outline box) {
    vector u, v;
    scvec(arc->radius, arc->axes[0], u);
    scvec(arc->radius, arc->axes[1], v);
    turn_outline(arc->center, u, v, arc->start_angle, arc->end_angle, box);
    return ent_ok;
}

using wire_outline_function = std::intptr_t(const entity *e, double *box);

int wire_outline(const char *caller, const entity *e, outline box) {
    constexpr char name[] = "dgm_get_wire_outline";
    if (kov_is_bound(name)) return static_cast<int>(kov_call_as<wire_outline_function>(name)(e, box));
    dbg_err_crash(caller, "dgm_get_wire_outline() not bound");
    return ent_impossible;
}

// The box of all entities of a list that get_box gives one for.
template <class GetBox> int include_list(const entity *first, outline box, GetBox get_box) {
    bool is_empty = true;
    for (const entity *e = first; e; e = e->next) {
        outline one;
        if (get_box(e, one)) continue;
        update_outline(box, one, is_empty);
        is_empty = false;
    }
    return is_empty ? ent_impossible : ent_ok;
}

int cosmetic_outline(const cosmetic_ent *e, outline box) {
    if (!is_cosm_entlist_entity(e)) return e_not_implemented_x("entity_outline");
    outline own;
    if (get_sec_outline(e->list ? *e->list : nullptr, own)) {
        dbg_err_syserr("entity_outline", "cant get sec outline of cosm ent, owner id %d", e->owner_id);
        return ent_impossible;
    }
    transform_outline(e->system, own, box);
    return ent_ok;
}

int compcrv_outline(const compcrv *curve, int (*get_box)(const entity *e, outline box), outline box) {
    int code = ent_impossible;
    for (const compcrv_member &member : xar_elements(curve->members)) {
        outline one;
        if (get_box(member.curve, one)) continue;
        update_outline(box, one, code != ent_ok);
        code = ent_ok;
    }
    return code;
}

// The box by the base type; its z is of no account.
int planar_outline(const entity *e, outline box) {
    switch (base_type(e)) {
    case ent_point:
    case ent_filled_dot:
    case ent_placeholder:
        return include_points(entity_as<point_ent>(e)->position, entity_as<point_ent>(e)->position, box);
    case ent_line:
    case ent_center_line:
        return include_points(entity_as<line_ent>(e)->end1, entity_as<line_ent>(e)->end2, box);
    case ent_arrow:
        return include_points(entity_as<arrow>(e)->tail, entity_as<arrow>(e)->head, box);
    case ent_csys:
        return include_points(entity_as<csys_ent>(e)->system + 9, entity_as<csys_ent>(e)->system + 9, box);
    case ent_arc:
        arc_outline(entity_as<qel_arc>(e), box);
        return ent_ok;
    case ent_circle:
        return circle_outline(entity_as<circle>(e), box);
    case ent_spline:
        return spline_outline(entity_as<spline>(e), box);
    case ent_arc_z:
        return arc_z_outline(entity_as<arc_z>(e), box);
    case ent_b_spline:
        default_2d_entity_outline(e, nullptr, box);
        return ent_ok;
    case ent_ellipse:
    case ent_parabola:
    case ent_hyperbola:
        conic_outline(entity_as<conic>(e), box);
        return ent_ok;
    case ent_polyline:
        return include_array(entity_as<polyline_ent>(e)->points, entity_point_count(e), box);
    case ent_polygon:
    case ent_picture:
        return include_array(entity_as<polygon_ent>(e)->points, entity_point_count(e), box) ? ent_not_found : ent_ok;
    case ent_compcrv:
        return compcrv_outline(entity_as<compcrv>(e), get_entity_outline, box);
    case ent_wire:
        return wire_outline("get_entity_outline", e, box);
    case ent_sketched_text:
        return get_display_services().sketched_text_outline(entity_as<sketched_text>(e), box);
    case ent_cosmetic:
        return cosmetic_outline(entity_as<cosmetic_ent>(e), box);
    default:
        return ent_impossible;
    }
}

} // namespace

int get_entity_outline(const entity *e, outline box) {
    if (is_construction_line(e)) {
        put_3d_vector(-unbounded, -unbounded, -unbounded, box);
        put_3d_vector(unbounded, unbounded, unbounded, box + 3);
        return ent_ok;
    }
    if (const int code = planar_outline(e, box)) return code;
    box[2] = box[5] = 0;
    return ent_ok;
}

int entity_outline(const entity *e, outline box) {
    switch (get_entity_type(e)) {
    case ent_point:
    case ent_filled_dot:
    case ent_line:
    case ent_center_line:
    case ent_circle:
    case ent_arc_z:
    case ent_ellipse:
    case ent_parabola:
    case ent_hyperbola:
    case ent_spline:
    case ent_polyline:
    case ent_polygon:
    case ent_picture:
    case ent_cosmetic:
        return planar_outline(e, box);
    case ent_compcrv:
        return compcrv_outline(entity_as<compcrv>(e), entity_outline, box);
    case ent_arc:
        arc_outline(entity_as<qel_arc>(e), box);
        box[2] = box[5] = 0; // where its points lie
        return ent_ok;
    case ent_trf_arc:
        return trf_arc_outline(entity_as<trf_arc>(e), box);
    case ent_wire:
        return wire_outline("entity_outline", e, box);
    default:
        default_2d_entity_outline(e, nullptr, box);
        return ent_ok;
    }
}

void default_2d_entity_outline(const entity *e, const matrix4 m, outline box) {
    const int parts = entity_spline(e) ? entity_point_count(e) : 6;
    if (entity_b_spline(e))
        b_spline_outline(entity_as<b_spline>(e), box);
    else
        visit_samples(e, std::max(2 * parts - 1, 1),
                      [&](double t, const vector point) { update_box(box, point, t == 0); });
    if (m) outline_x_matrix4(m, box, box);
}

int approximate_entity_outline(const entity *e, outline box) {
    if (!entity_b_spline(e)) return get_entity_outline(e, box);
    bspline_points_outline(&entity_as<b_spline>(e)->ctrl_pts, entity_as<b_spline>(e)->weights, box);
    return ent_ok;
}

void bspline_points_outline(vector *const *ctrl_pts, const double *weights, outline box) {
    for (int i = 0; i < xar_count_func(ctrl_pts); ++i) {
        vector point;
        scvec(weights ? 1 / weights[i] : 1, (*ctrl_pts)[i], point);
        update_box(box, point, i == 0);
    }
}

void entity_list_outline(const entity *first, outline box) {
    include_list(first, box, entity_outline);
}

int get_sec_outline(const entity *first, outline box) {
    return get_sec_outline_geom(first, box, 1, 1, 1);
}

int get_sec_outline_geom(const entity *first, outline box, int center_lines, int points, int csyses) {
    return include_list(first, box, [&](const entity *e, outline one) {
        const bool counts = should_be_included(e, center_lines, points, csyses) || is_secondary_entity(e);
        if (!counts || (is_cosmetic_ent(e) && !outline_handle_cosmetic_ents())) return static_cast<int>(ent_impossible);
        return get_entity_outline(e, one);
    });
}

int should_be_included(const entity *e, int center_lines, int points, int csyses) {
    switch (base_type(e)) {
    case ent_point:
        return points;
    case ent_center_line:
        return center_lines;
    case ent_csys:
        return csyses;
    default:
        return e->type <= ent_variant_8000 && e->type != ent_dummy;
    }
}

namespace {

// Calls visit for the box of each list in a growable array that has one. 26 when none has.
template <class Visit> int visit_boxes(entity *const *entities, Visit visit) {
    int code = ent_impossible;
    for (const entity *first : xar_elements(entities)) {
        outline box;
        if (get_sec_outline(first, box)) continue;
        visit(box, code == ent_impossible);
        code = ent_ok;
    }
    return code;
}

} // namespace

double get_sec_size(const entity *first) {
    outline box;
    return get_sec_outline(first, box) ? 0 : dist(box, box + 3);
}

void get_sec_sizes(entity *const *entities, double *smallest, double *largest) {
    *smallest = *largest = 0;
    bool is_first = true;
    for (const entity *first : xar_elements(entities)) {
        const double size = get_sec_size(first);
        *smallest = is_first ? size : std::min(*smallest, size);
        *largest = std::max(*largest, size);
        is_first = false;
    }
}

int get_max_sec_sizes(entity *const *entities, double *dx, double *dy, double *dz) {
    *dx = *dy = *dz = 0;
    return visit_boxes(entities, [&](const outline box, bool) {
        *dx = std::max(*dx, box[3] - box[0]);
        *dy = std::max(*dy, box[4] - box[1]);
        *dz = std::max(*dz, box[5] - box[2]);
    });
}

int get_all_sec_outline(entity *const *entities, outline all) {
    return visit_boxes(entities, [&](const outline box, bool is_first) { update_outline(all, box, is_first); });
}

int ent_outline_applicable(const entity *e) {
    const int type = base_type(e);
    return e && type != ent_point && type != ent_csys;
}

int outline2d_too_small(const outline box) {
    return std::max(box[3] - box[0], box[4] - box[1]) * 1.4142136 < math_zero_length;
}

int entity2d_is_degenerate(const entity *e) {
    outline box;
    return ent_outline_applicable(e) && !get_entity_outline(e, box) && outline2d_too_small(box);
}
