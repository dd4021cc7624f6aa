// Where two entities meet in the plane. Lines, arcs and circles are intersected by their equations, other curves are
// searched and refined.
//
// Points and parameter pairs go into two growable arrays with the same count, which are emptied first and made when
// they are null; they stay null when nothing is found. They are sorted along the first entity.
#pragma once
#include "geometry/relations/refinement.h"

// Return how many there are. tolerance is the distance below which two points are one.
int entity_x_entity(const entity *first, const entity *second, double tolerance, vector **points, param_pair **pairs);
int entity_x_entity_low(const entity *first, const entity *second, double tolerance, vector **points,
                        param_pair **pairs, int flags);

// Only those that lie inside both entities, not at their ends. Each array may be null.
void inside_entity_x_entity(const entity *first, const entity *second, double tolerance, vector **points,
                            param_pair **pairs);

// Two segments: 0 when they meet within the tolerance, 4 when their lines do, 26 when one is too short or they are
// parallel. params may be null.
int line_x_line_geom(const vector a_start, const vector a_end, const vector b_start, const vector b_end,
                     double tolerance, vector point, param_pair params);

// A line (point and unit direction) and a circle, and two circles: the number of solutions, 0 to 2. A near touch is one
// solution: the foot point and the point of the circle, for circles one point on each. The _low forms take a near touch
// for one only where the curves don't cross.
int line_x_circ_geom(const vector point, const vector direction, const vector center, double radius, double tolerance,
                     vector out[2]);
int line_x_circ_geom_low(const vector point, const vector direction, const vector center, double radius,
                         double tolerance, vector out[2]);
int circ_x_circ_geom(const vector center1, double radius1, const vector center2, double radius2, double tolerance,
                     vector out[2]);
int circ_x_circ_geom_low(const vector center1, double radius1, const vector center2, double radius2, double tolerance,
                         vector out[2]);

// The closed form for a line and an arc or circle, in either order, for callers that have emptied the arrays.
void line_x_circ_ent(const entity *first, const entity *second, double tolerance, vector **points, param_pair **pairs,
                     int flags);

// 1 when a segment certainly misses a box.
int fast_intersect_reject(const vector start, const vector end, const outline box, double tolerance);

// Sorts pairs, and the points that belong to them unless null, by the parameter on the first (0) or second entity (1).
// compare(a, b, word) gets two different parameters; without it they ascend. Returns the pairs.
using param_compare = int (*)(double a, double b, const void *word);
param_pair *sort_ent_intersections(param_pair *pairs, vector *points, int which, param_compare compare,
                                   const void *word);
