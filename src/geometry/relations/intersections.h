// Where two entities meet in the plane. Lines, arcs and circles are intersected by their equations, other curves are
// searched and refined.
//
// Points and parameter pairs go into two growable arrays with the same count, which are emptied first and made when
// they are null; they stay null when nothing is found. They are sorted along the first entity.
#pragma once
#include "geometry/relations/refinement.h"

// Return how many there are, also of those on the extensions of entities, whose parameters are below 0 or above 1,
// unless the flags are IX_WITHIN_ENDS (refinement.h). Both addresses are needed. tolerance is the distance below which
// two points are one.
int entity_x_entity(const entity *first, const entity *second, double tolerance, vector **points, param_pair **pairs);
int entity_x_entity_low(const entity *first, const entity *second, double tolerance, vector **points,
                        param_pair **pairs, int flags);

// Only those that lie inside both entities, not at their ends. Each array may be null.
void inside_entity_x_entity(const entity *first, const entity *second, double tolerance, vector **points,
                            param_pair **pairs);

// Sorts pairs, and the points that belong to them unless null, by the parameter on the first (0) or second entity (1).
// compare(a, b, word) gets two different parameters; without it they ascend. Returns the pairs.
using param_compare = int (*)(double a, double b, const void *word);
param_pair *sort_ent_intersections(param_pair *pairs, vector *points, int which, param_compare compare,
                                   const void *word);
