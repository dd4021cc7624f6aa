#include "geometry/shapes/curve_deformation.h"
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/tolerances.h"
#include "geometry/curves/transforms.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_life.h"
#include "geometry/records/entity_lists.h"
#include "geometry/shapes/spline_approximation.h"
#include "math/transforms.h"

namespace {

struct transformed_curve {
    const entity *curve;
    const double *transform;

    static int evaluate(double t, void *data, vector point, vector derivative) {
        const auto *self = static_cast<const transformed_curve *>(data);
        eval_section_entity(self->curve, t, point, derivative, nullptr);
        if (point) trfxpnt(self->transform, point, point);
        if (derivative) trfxpntcs(self->transform, derivative, derivative);
        return 0;
    }
};

// A new spline that follows the transformed curve, or null and the reason why there is none.
int approximate(const entity *curve, const matrix transform, spline **out) {
    const double ends[2] = {0, 1};
    transformed_curve source = {curve, transform};
    *out = alloc_spline();
    const int code = approx_fcn_with_spline(*out, spline_both_tangents, 2, ends, transformed_curve::evaluate, &source,
                                            get_model_eps(), -1);
    if (!code) return ent_ok;
    release_spline(*out);
    *out = nullptr;
    return code;
}

// Puts the spline in the place of a curve, which is released.
void replace_by_spline(entity **e, spline *made) {
    made->gen_info = (*e)->gen_info;
    replace_ent(*e, made);
    release_sec_entity(*e);
    *e = made;
}

void transform_ends(const matrix transform, line_ent *line) {
    trfxpnt(transform, line->end1, line->end1);
    trfxpnt(transform, line->end2, line->end2);
}

} // namespace

int gen_transform_entity(entity **e, const matrix transform, entity **out) {
    if (out) *out = nullptr;
    const int type = base_type(*e);
    const bool is_point = (*e)->type == ent_point;
    switch (type) {
    case ent_point:
        if (!is_point) break;
        [[fallthrough]];
    case ent_line:
    case ent_center_line:
    case ent_symmetry_line:
    case ent_axis: {
        entity *moved = out ? curve_copy(*e) : *e;
        if (is_point)
            trfxpnt(transform, entity_as<point_ent>(moved)->position, entity_as<point_ent>(moved)->position);
        else
            transform_ends(transform, entity_as<line_ent>(moved));
        if (out) *out = moved;
        return ent_ok;
    }
    case ent_arc:
    case ent_circle:
    case ent_spline:
    case ent_arc_z:
    case ent_b_spline:
    case ent_trf_arc:
    case ent_ellipse:
    case ent_parabola:
    case ent_hyperbola: {
        spline *made;
        if (const int code = approximate(*e, transform, &made)) return code;
        if (out)
            *out = made;
        else
            replace_by_spline(e, made);
        return ent_ok;
    }
    }
    if (get_run_mode()) {
        kov_printf("gen_transform_entity: Wrong entity type.\n");
        crash();
    }
    return ent_not_found;
}

int deform_3d_entity(const matrix transform, entity **e) {
    switch (base_type(*e)) {
    case ent_line:
    case ent_spline:
    case ent_b_spline:
        return transform_3d_entity(transform, *e);
    case ent_arc:
    case ent_arc_z:
    case ent_trf_arc:
        deform_arc(transform, e);
        return ent_ok;
    default:
        dbg_err_crash("deform_3d_entity", "Not implemented case.");
        return ent_unsupported;
    }
}

void deform_arc(const matrix transform, entity **arc) {
    spline *made;
    if (!approximate(*arc, transform, &made)) replace_by_spline(arc, made);
}
