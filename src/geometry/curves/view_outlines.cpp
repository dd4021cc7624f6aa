/*
 * Finds the box of entities by putting points of them through the view matrix and widening one
 * shared box with each. entity_view_outline chooses the points by base type: stored ones for
 * points, lines and polygons, ends and extremes for arcs, samples for other curves.
 * sec_view_outline walks a list and hands cosmetic entities to cosmetic_ent_view_outline, which
 * calls it again for the list inside under a combined matrix. A box must be emptied once, by
 * init_view_outline or by start, before the first point goes in.
 */
#include "geometry/curves/view_outlines.h"
#include "base/diagnostics.h"
#include "base/function_registry.h"
#include "base/growable_array.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/outlines.h"
#include "geometry/curves/sampling.h"
#include "geometry/records/cosmetic_entities.h"
#include "geometry/records/entity_types.h"
#include "math/equations.h"
#include "math/outlines.h"

#include <utility>

namespace {

// One setting for all callers; whoever changes it for a while should put back what the setter
// returned.
int handle_cosmetic_entities = 1;

void include(const vector point, const matrix4 m, outline box) {
    vector seen;
    point_x_matrix4(m, point, seen);
    update_box(box, seen, 0);
}

int include_array(vector *points, int count, const matrix4 m, outline box) {
    for (int i = 0; i < count; ++i)
        include(points[i], m, box);
    return ent_ok;
}

// Members are passed start 0, so none of them empties what the others have added. A member that
// fails doesn't stop the rest, and the last failure is returned.
int compcrv_view_outline(const compcrv *curve, const matrix4 m, outline box) {
    int code = ent_ok;
    for (const compcrv_member &member : xar_elements(curve->members))
        if (const int result = entity_view_outline(member.curve, m, 0, box)) code = result;
    return code;
}

using wire_outline_function = std::intptr_t(const entity *e, const double *m, double *box, double *same_box);

int wire_view_outline(const entity *e, const matrix4 m, outline box) {
    constexpr char name[] = "wire_view_outline";
    // Wires are handled by a function found by name, which must be bound before the first wire
    // comes here.
    if (!kov_is_bound(name)) dbg_err_crash("entity_view_outline", "wire_view_outline() not bound");
    return static_cast<int>(kov_call_as<wire_outline_function>(name)(e, m, box, box));
}

// The radius vectors at the angle 0 and a quarter turn on.
void get_arc_axes(const entity *e, vector u, vector v) {
    vector axis = {0, 0, 1};
    if (entity_arcz(e)) {
        const arc_z *arc = entity_as<arc_z>(e);
        // The angles of an ARC Z count from end1, so its radius vector at 0 leads there.
        vsub3(arc->end1, arc->center, u);
        copy_vector(arc->z_axis, axis);
    } else {
        put_3d_vector(entity_as<circle>(e)->radius, 0, 0, u);
    }
    // For a circle of radius 2 in the plane, u is (2, 0, 0) and v is (0, 2, 0).
    cross(axis, u, v);
}

} // namespace

void init_view_outline(outline box) {
    constexpr double far = 1 / math_zero_length;
    // The low corner starts far above the high one, so the first point included replaces both.
    put_3d_vector(far, far, far, box);
    put_3d_vector(-far, -far, -far, box + 3);
}

int entity_view_outline(const entity *e, const matrix4 m, int start, outline box) {
    if (start) init_view_outline(box);
    switch (base_type(e)) {
    case ent_point:
    case ent_filled_dot:
        include(entity_as<point_ent>(e)->position, m, box);
        return ent_ok;
    case ent_line:
    case ent_center_line:
        include(entity_as<line_ent>(e)->end1, m, box);
        include(entity_as<line_ent>(e)->end2, m, box);
        return ent_ok;
    case ent_arrow:
        include(entity_as<arrow>(e)->tail, m, box);
        include(entity_as<arrow>(e)->head, m, box);
        return ent_ok;
    case ent_csys:
        include(entity_as<csys_ent>(e)->system + 9, m, box);
        return ent_ok;
    case ent_polyline:
        return include_array(entity_as<polyline_ent>(e)->points, entity_point_count(e), m, box);
    case ent_polygon:
    case ent_picture:
        return include_array(entity_as<polygon_ent>(e)->points, entity_point_count(e), m, box);
    case ent_arc:
    case ent_circle:
    case ent_arc_z:
        return arc_view_outline(e, m, box);
    case ent_compcrv:
        return compcrv_view_outline(entity_as<compcrv>(e), m, box);
    case ent_wire:
        return wire_view_outline(e, m, box);
    case ent_text:
        return ent_ok;
    case ent_cosmetic:
        // The list walk sends these to cosmetic_ent_view_outline while they are handled, so only a
        // direct call gets here. Otherwise they are sampled like any curve.
        if (outline_handle_cosmetic_ents()) return e_not_implemented_x("entity_view_outline");
        [[fallthrough]];
    default:
        return gen_entity_view_outline(e, m, box);
    }
}

int gen_entity_view_outline(const entity *e, const matrix4 m, outline box) {
    const int steps = get_ent_num_steps(e);
    // Curves of n steps have n + 1 sample points, both ends among them. Without steps the box
    // stays as it is.
    if (steps > 0) visit_samples(e, steps + 1, [&](double, const vector point) { include(point, m, box); });
    return ent_ok;
}

int arc_view_outline(const entity *e, const matrix4 m, outline box) {
    const int type = base_type(e);
    if (type != ent_arc && type != ent_circle && type != ent_arc_z) return ent_untransformable;
    // The extremes below rest on a linear map, which perspective is not.
    if (m && is_matrix_perspective(m)) return gen_entity_view_outline(e, m, box);

    const auto include_at = [&](double t) {
        vector point;
        eval_section_entity(e, t, point, nullptr, nullptr);
        include(point, m, box);
    };
    include_at(0);
    include_at(1);

    vector u, v;
    get_arc_axes(e, u, v);
    // Each seen coordinate is a constant plus u cos a + v sin a. The centre and any shift are in
    // the constant and don't move the extremes, so directions are enough.
    direction_x_matrix4(m, u, u);
    direction_x_matrix4(m, v, v);
    const bool whole = type == ent_circle;
    const double start = whole ? 0 : entity_as<qel_arc>(e)->start_angle;
    const double end = whole ? 2 * std::numbers::pi : entity_as<qel_arc>(e)->end_angle;
    // The ends are already in the box, and a sweep of zero would be divided by below.
    if (!(end - start > math_zero_length)) return ent_ok;

    for (int i = 0; i < 3; ++i) {
        // This coordinate hardly changes along the arc, so it has no extreme to look for.
        if (u[i] * u[i] + v[i] * v[i] < math_zero_length) continue;
        double angles[2];
        // The slope v cos a - u sin a is zero at an extreme. For u = (2, 0, 0) and v = (0, 2, 0),
        // x gives 0 and half a turn, y a quarter and three quarters.
        const int count = solve_for_theta(v[i], -u[i], 0, angles);
        for (int k = 0; k < count; ++k) {
            const double angle = angle_near_middle(angles[k], start, end);
            // Extremes outside the sweep are not on the arc, and those at its ends are in already.
            // A quarter turn on a full circle is the fraction 0.25.
            if (start < angle && angle < end) include_at(turned_param(e, (angle - start) / (end - start)));
        }
    }
    return ent_ok;
}

int sec_view_outline(const entity *first, const matrix4 m, int start, outline box, int points, int csyses) {
    int code = ent_ok;
    for (const entity *e = first; e; e = e->next) {
        if (!should_be_included(e, 1, points, csyses) && !is_secondary_entity(e)) continue;
        const int result = is_cosmetic_ent(e) && outline_handle_cosmetic_ents()
                               ? cosmetic_ent_view_outline(e, m, start, box, points, csyses)
                               : entity_view_outline(e, m, start, box);
        // Start is passed on until an entity succeeds; after that, emptying the box would lose
        // what it holds.
        if (!result) start = 0;
        // The first failure is kept, while the rest of the list still widens the box.
        if (!code) code = result;
    }
    return code;
}

int cosmetic_ent_view_outline(const entity *e, const matrix4 m, int start, outline box, int points, int csyses) {
    if (!is_cosm_entlist_entity(e)) return e_not_implemented_x("cosmetic_ent_view_outline");
    const cosmetic_ent *cosmetic = entity_as<cosmetic_ent>(e);
    matrix4 system;
    matrix_to_matrix4(outline_handle_cosmetic_ents() ? cosmetic->system : nullptr, system);
    // With p' = p M the left matrix acts first: from the system of the entity into that of its
    // list, then into the view.
    matrix4_x_matrix4(system, m, system);
    return sec_view_outline(cosmetic->list ? *cosmetic->list : nullptr, system, start, box, points, csyses);
}

int outline_handle_cosmetic_ents() {
    return handle_cosmetic_entities;
}

int outline_set_handle_cosm_ents(int flag) {
    return std::exchange(handle_cosmetic_entities, flag);
}
