// Lines and circles in the plane, which are intersected by their equations.
//
// Distances and angles are those in the plane. Where a line has a z, the points on it have it too.
#pragma once
#include "geometry/relations/refinement.h"

// Two segments: 0 when they meet within the tolerance, 4 when their lines do, however far away, 26 when one is too
// short or they are parallel. params may be null.
int line_x_line_geom(const vector a_start, const vector a_end, const vector b_start, const vector b_end,
                     double tolerance, vector point, param_pair params);

// A line (point and unit direction) and a circle, and two circles: the number of solutions, 0 to 2. A near touch is one
// solution: the foot point and the point of the circle, for circles one point on each. The _low forms take a near touch
// for one only where the curves don't cross. Of two crossings, the one farther along the line comes first, and for
// circles the one to the right of the way from the first centre to the second.
int line_x_circ_geom(const vector point, const vector direction, const vector center, double radius, double tolerance,
                     vector out[2]);
int line_x_circ_geom_low(const vector point, const vector direction, const vector center, double radius,
                         double tolerance, vector out[2]);
int circ_x_circ_geom(const vector center1, double radius1, const vector center2, double radius2, double tolerance,
                     vector out[2]);
int circ_x_circ_geom_low(const vector center1, double radius1, const vector center2, double radius2, double tolerance,
                         vector out[2]);

// Two lines by their slopes. 18 when they are parallel; also, but with the point, when the cosine of their angle is
// above the last argument.
int intersect(const line_ent *a, const line_ent *b, double tolerance, vector point, double parallel_cosine);

// 1 when a segment certainly misses a box.
int fast_intersect_reject(const vector start, const vector end, const outline box, double tolerance);

// The same for entities: lines or centre lines, 2D arcs or circles, of which the second call takes one in either order.
// Intersections are added to the arrays; flags are those of relations/refinement.h.
int is_planar_circle(const entity *e);
void line_x_line_ent(const entity *first, const entity *second, double tolerance, vector **points, param_pair **pairs,
                     int flags);
void line_x_circ_ent(const entity *first, const entity *second, double tolerance, vector **points, param_pair **pairs,
                     int flags);
void circ_x_circ_ent(const entity *first, const entity *second, double tolerance, vector **points, param_pair **pairs,
                     int flags);
