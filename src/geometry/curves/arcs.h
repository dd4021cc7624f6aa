// Arcs and circles: made of points, turned from one record form into another, and what one may ask of them.
#pragma once
#include "geometry/entity.h"

// The angle, moved by whole turns, that is nearest to the middle of a range. Parameters of arcs are taken from it.
inline double angle_near_middle(double angle, double start, double end) {
    adjust_angle((start + end) / 2, &angle);
    return angle;
}

// Making arcs.

// Fills a 2D arc that runs counter-clockwise from end1 to end2. Its type word stays as it is.
void init_qel_arc(qel_arc *arc, const vector end1, const vector end2, const vector center, double radius);

// Fills the ends and angles of a 2D arc from p1 to p3 or from p3 to p1, whichever passes p2. The centre stands in the
// record, and the radius is left to the caller. Always returns 0.
int fill_arc(const vector p1, const vector p2, const vector p3, qel_arc *arc);

// Fills an ARC Z that begins at end1. With a transform, the whole arc is moved by it.
void init_arcz(arc_z *arc, const vector center, const vector z_axis, const vector end1, const vector end2,
               double radius, double sweep, const matrix transform);

// Forms. The points and the parameters stay the same.

// arc_z_to_arc, the way back, stands in geometry/entity.h.
void arc_to_arc_z(const qel_arc *arc, arc_z *out);
void circle_to_arc_z(const circle *from, arc_z *out);

// Stores an ARC Z of a 2D arc or a circle, which the caller releases, and any other entity itself. In a composite curve
// the members that it owns are replaced.
void conv_2d_ent_to_3d(entity *e, entity **out);

// Puts a circle in the place of a 2D arc that is a whole turn, and releases the arc. 1 when it did.
int replace_one_360_arc(entity **arc);

// Turns a 2D arc over, about the line through its middle. Its flip stays, so that it runs as before.
void flip_arc(qel_arc *arc);

// Turns a flipped ARC Z so that it needs no flip, and runs as before.
void flip_arc_z(arc_z *arc);

// Questions.

int is_circular_entity(const entity *e); // any arc, or a circle
int is_full_arc(const entity *e);        // a 2D arc of a whole turn
int is_full_arc_z(const entity *e);
int get_circular_ent_ang_range(const entity *e, double *span); // 0 for other entities, as the next two

// Centre, radius and the axis about which the entity runs; each may be null.
int get_3d_arc_param_data(const entity *e, vector center, double *radius, vector axis);
int get_arc_param_data(const entity *e, vector center, double *radius, vector axis);
int get_entity_radius(const entity *e, double *radius); // 0, or 32
int angle_in_arc(double angle, const qel_arc *arc);     // strictly between its ends

// 1 for arcs, circles, ellipses and periodic splines. The period is that of the parameter, 0 for others; may be null.
int is_periodic_entity(const entity *e, double *period);

// Moves the parameter of an arc, a circle, an ellipse or a closed curve by whole turns into its range, or next to it.
// Returns the new one; 0, and nothing changes, when it is inside or the entity is of another type.
double adjust_sect_ent_param(const entity *e, double *t);

// What all arcs and circles are: the points center + radius (cos angle x + sin angle y), with axes of unit length, for
// angles from start to end.
struct arc_frame {
    vector center, x, y;
    double radius, start, end;
};
int get_arc_frame(const entity *e, arc_frame *frame); // 0 for other entities

// The parameter of an angle: inside the range, or else next to it. 0 for an arc without a range.
double arc_angle_to_param(const entity *e, const arc_frame *frame, double angle);

void arc_outline(const qel_arc *arc, outline box); // in the plane
int circle_outside_box(const vector center, double radius, const outline box);

// What remains of an arc without the stretch that another one on the same circle covers: 0 to 2 arcs.
int cut_arc_from_arc(const qel_arc *arc, const qel_arc *other, double tolerance, qel_arc *piece1, qel_arc *piece2);
