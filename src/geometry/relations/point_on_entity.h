// Whether a point lies on an entity, and at which parameter. eps is the tolerance as one of the parameter there. Both
// outputs may be null.
#pragma once
#include "geometry/entity.h"

// The first call counts extensions, the second ends at the ends, the third leaves out the ends themselves.
int point_on_entity(const entity *e, const vector point, double tolerance, double *t, double *eps);
int point_within_entity(const entity *e, const vector point, double tolerance, double *t, double *eps);
int point_within_entity_strict(const entity *e, const vector point, double tolerance, double *t, double *eps);

// The same for any curve, near a start parameter unless it is null.
int newton_ent_param(const entity *e, const vector point, double tolerance, const double *start, double *t,
                     double *eps);

// The same for the line through two points.
int point_on_line_seg(const vector start, const vector end, const vector point, double tolerance, double *t,
                      double *eps);

// The parameter of a point that is known to be on the entity, or near it, in the plane. 3 and 0 for a line without a
// length, 4 and the start for the centre of an arc; otherwise 0, or the code of normal_to_entity.
int sec_ent_param(const entity *e, const vector point, double *t);
int entity_param(const entity *e, const vector point, double *t); // for curves of any type
