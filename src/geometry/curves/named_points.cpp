#include "geometry/curves/named_points.h"
#include "base/growable_array.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/conics.h"
#include "geometry/curves/evaluation.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/entity_lists.h"

#include <algorithm>

namespace {

// An end as it is stored, in the direction of the entity.
int stored_end(const entity *e, int type, vector point) {
    if ((type == start_point) == (e->flip != -1))
        get_entity_end1(e, point);
    else
        get_entity_end2(e, point);
    return ent_ok;
}

bool is_end_type(int type) {
    return type == start_point || type == end_point;
}

} // namespace

int entity_without_ends(const entity *e) {
    if (!e) return 1;
    if (e->type == ent_line) return 0;
    switch (base_type(e)) {
    case ent_point:
    case ent_center_line:
    case ent_circle:
    case ent_csys:
    case ent_dummy:
    case ent_polygon:
    case ent_filled_dot:
    case ent_wire:
    case ent_picture:
    case ent_placeholder:
        return 1;
    default:
        return is_full_arc(e) || is_full_ellipse(e) || is_construction_line(e);
    }
}

int get_entity_center(const entity *e, vector center) {
    if (!e || !(get_ent_info(e)->properties & ent_has_center)) return ent_no_such_point;
    get_entity_cntr(e, center);
    return ent_ok;
}

int get_entity_end(int type, const entity *e, vector point) {
    const int base = base_type(e);
    if (is_end_type(type) && (base == ent_line || base == ent_arc || base == ent_ellipse))
        return is_full_arc(e) || is_full_ellipse(e) ? ent_no_such_point : stored_end(e, type, point);
    if (entity_without_ends(e)) return ent_no_such_point;
    eval_section_entity(e, point_type_to_param(type), point, nullptr, nullptr);
    return ent_ok;
}

int get_entity_mid_point(const entity *e, vector point) {
    return get_entity_end(middle_point, e, point);
}

int get_int_spline_pnt(const entity *e, int type, vector point) {
    copy_vector(nullptr, point);
    if (!entity_spline(e)) return ent_no_such_point;
    const vector *points = entity_as<spline>(e)->points;
    int index;
    get_pnt_idx_from_pnt_type(type, &index);
    if (index < 0 || index >= xar_count_func(&points)) return ent_no_such_point;
    copy_vector(points[index], point);
    return ent_ok;
}

int copy_entity_point(const entity *e, int type, vector point) {
    if (is_interp_spline_pnt(type) && entity_spline(e)) return get_int_spline_pnt(e, type, point);
    switch (type) {
    case start_point:
    case end_point:
    case middle_point:
        return get_entity_end(type, e, point);
    case center_point:
        return get_entity_center(e, point);
    default:
        return ent_no_such_point;
    }
}

int copy_entity_point_weak(const entity *e, int type, vector point) {
    return entity_arc(e) && is_end_type(type) ? stored_end(e, type, point) : copy_entity_point(e, type, point);
}

int get_entity_ends(const entity *e, const double **start, const double **end) {
    static vector spline_ends[2];
    const double *ends[2];
    const enttype type = get_entity_type(e);
    const int base = base_type(e);
    if (type == ent_line || type == (ent_line | ent_variant_8000) || base == ent_center_line) {
        ends[0] = entity_as<line_ent>(e)->end1;
        ends[1] = entity_as<line_ent>(e)->end2;
    } else if (base == ent_arc || base == ent_arc_z) {
        ends[0] = entity_as<qel_arc>(e)->end1;
        ends[1] = entity_as<qel_arc>(e)->end2;
    } else if (base == ent_spline && xar_count_func(&entity_as<spline>(e)->points)) {
        const vector *points = entity_as<spline>(e)->points;
        ends[0] = points[0];
        ends[1] = points[xar_count_func(&points) - 1];
    } else if (type == ent_b_spline) {
        for (int i = 0; i < 2; ++i) {
            eval_section_entity(e, i, spline_ends[i], nullptr, nullptr);
            ends[i] = spline_ends[i];
        }
    } else {
        return ent_not_found;
    }
    if (start) *start = ends[0];
    if (end) *end = ends[1];
    return ent_ok;
}

// Of lines and arcs, the ends are those of the record: the flip doesn't count.
int get_end_tan(const entity *e, int which, vector tangent) {
    if (!e) return ent_not_found;
    const bool at_start = which == start_point;
    switch (base_type(e)) {
    case ent_line: {
        const line_ent *line = entity_as<line_ent>(e);
        vsub3(at_start ? line->end1 : line->end2, at_start ? line->end2 : line->end1, tangent);
        break;
    }
    case ent_arc: { // at right angles to the radius
        const qel_arc *arc = entity_as<qel_arc>(e);
        vector radius;
        vsub3(at_start ? arc->end1 : arc->end2, arc->center, radius);
        const double turn = at_start ? -1 : 1;
        put_3d_vector(-turn * radius[1], turn * radius[0], 0, tangent);
        break;
    }
    case ent_center_line:
        if (which != middle_point) return ent_invalid;
        eval_section_entity(e, 0.5, nullptr, tangent, nullptr);
        break;
    case ent_spline:
    case ent_arc_z:
    case ent_b_spline:
        eval_entity_dir(e, at_start ? 0 : 1, tangent);
        if (at_start) scvec(-1, tangent, tangent);
        break;
    default:
        return ent_unsupported;
    }
    return normalize_vector(tangent, tangent);
}

namespace {

struct arrow_attachment {
    int arrow_style, style;
    bool is_open;
};
constexpr arrow_attachment attachments[] = {
    {4, 4, true},  {5, 2, true},   {6, 3, true},   {8, 6, false},
    {9, 7, false}, {10, 8, false}, {11, 9, false}, {12, 5, false},
};

int attachment_of(int arrow_style, bool open_only) {
    for (const arrow_attachment &row : attachments)
        if (row.arrow_style == arrow_style && (row.is_open || !open_only)) return row.style;
    return 1;
}

} // namespace

int arr_style_to_att_style(int arrow_style) {
    return attachment_of(arrow_style, false);
}

int intf_arr_to_att_style(int arrow_style) {
    return attachment_of(arrow_style, true);
}
