// Points and derivatives of any entity at a parameter t, which runs from 0 at its first end to 1 at its second, in the
// direction of the entity; other values lie on its extension. Each output may be null. What has no derivative gives
// zeros.
#pragma once
#include "geometry/entity.h"

// Entities with the flip -1 run from their second stored end to their first. This turns a parameter of the entity into
// one that counts along the stored geometry, and back.
inline double turned_param(const entity *e, double t) {
    return e->flip == -1 ? 1 - t : t;
}

// Returns the entity. Of what can't be evaluated, all outputs are zero. At a joint of a composite curve, the
// derivatives are those of the next member.
const entity *eval_section_entity(const entity *e, double t, vector point, vector first, vector second);
const entity *eval_3d_entity(const entity *e, double t, vector point, vector first, vector second);
const entity *kov_eval_xyz_entity(const void *ignored, const entity *e, double t, vector point, vector first,
                                  vector second);

// At a joint of a composite curve, a corner of a polyline or a knot of a B-spline, the side says from where the limit
// is taken: 1 from behind the place, -1 from before it, as the entity runs. Other entities have no sides.
const entity *eval_section_entity_limit(const entity *e, double t, int side, vector point, vector first, vector second);
int eval_cmpcrv_ent_limit(const compcrv *curve, double t, int side, vector point, vector first, vector second); // 0, 32

// Whether the ends and the middle of an entity are finite points: asked before a new entity is handed out.
bool has_finite_points(const entity *e);

// The first derivative at the end 0 or 1.
void eval_entity_dir(const entity *e, int end, vector direction);

// The unit tangent, and the normal: tangent x z axis, which is that of the model when null.
void eval_entity_wnormal(const entity *e, double t, vector point, vector tangent, vector normal, const vector z_axis);

// The unit tangent and its derivative. The first call also knows the tangents of arcs without a radius.
void eval_entity_with_unit_der(const entity *e, double t, vector point, vector tangent, vector tangent_derivative);
void std_eval_entity_with_unit_der(const entity *e, double t, vector point, vector tangent, vector tangent_derivative);

// The ends as they are stored, whatever the flip; of a composite curve, its points at 0 and 1. Outputs are left alone
// where a type has no ends.
void get_entity_end1(const entity *e, vector end1);
void get_entity_end2(const entity *e, vector end2);
void get_entity_ends_vect(const entity *e, vector end1_to_end2);

// 4, a zero centre and the radius -1 for an entity without a centre; the radius is -1 where there is only a centre.
int eval_entity_cntr_rad(const entity *e, vector center, double *radius);

// The unit direction of an arrow at its head.
void get_arrow_entity_vec(const entity *e, vector direction);

// Reports a case that isn't provided for, under the caller's name. Returns 13.
int e_not_implemented_x(const char *caller);
