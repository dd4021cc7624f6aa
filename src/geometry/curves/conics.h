// Ellipses, parabolas and hyperbolas: made, evaluated and measured. Parameters u are the conic's own, which run from
// its start to its end.
#pragma once
#include "geometry/entity.h"

int is_conic(const entity *e);
int is_ellipse(const entity *e);
int is_full_ellipse(const entity *e);

// Making conics.

void init_conic_struct(conic *curve, enttype type);

// Sets the axes of an ellipse, not its ends and parameters.
void fill_ellipse(const vector center, const vector major_direction, double a, double b, conic *ellipse);

// The ellipse that a circle through the point is when it is tilted about the line from its centre to that point. Makes
// one when *ellipse is null. 0, 3 when the point is the centre, 25 when *ellipse is something else.
int center_point_angle_ellipse(const vector center, const vector point, double tilt, double start, double end,
                               conic **ellipse);

// Fills the geometry alone.
void arc_z_to_ellipse(const arc_z *arc, conic *ellipse);

// Move an ellipse or, for all their names, any conic by a transform that may also flatten it: every point stays at its
// parameter t. normalize_ellipse does the second half of it, and gives the axes of a changed system their unit length
// again. 3, and nothing changes, when the conic is seen edge-on.
int transform_3d_ellipse(const matrix transform, conic *curve);
int prj_arc_z_to_xy_plane(const matrix transform, const arc_z *arc, conic *ellipse);
int normalize_ellipse(conic *curve);

// The conic a x^2 + b x y + c y^2 + d x + e y + f = 0, whose coefficients stand in this order: its base type, or -1
// when it is none; and the entity between two points on it. The coefficients are those in the conic's own system
// afterwards. 26 when there is none.
int conic_eqn_type(const double coefficients[6]);
int conic_eqn_to_entity(double coefficients[6], const vector end1, const vector end2, conic *curve);

// Evaluation at t from 0 to 1, without regard to the flip.
void eval_conic_entity(const conic *curve, double t, vector point, vector first, vector second);

// The parameter t of a point on an ellipse, as the entity runs. Always returns 0.
int ellipse_ent_param(const conic *ellipse, const vector point, double *t);

// The box in space, with the vertex of a parabola or hyperbola, also where it lies beyond the ends.
void conic_outline(const conic *curve, outline box);

double conic_param_step(const conic *curve); // the smallest step that sampling needs anywhere on it
