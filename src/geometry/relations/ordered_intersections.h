// Where an entity meets another one, in order from a parameter t0 of the first on: ahead (direction 1), back (-1), or
// nearest first (0). Closed curves are followed once round, ahead unless the direction is -1: so with 0, too, what lies
// just behind t0 comes last.
#pragma once
#include "geometry/relations/refinement.h"

// Returns how many there are. With reject_start what lies at t0 itself doesn't count. Arrays and flags are those of
// relations/intersections.h.
int find_all_given_ent_xsects(const entity *e, double t0, int direction, const entity *other, double tolerance,
                              vector **points, param_pair **pairs, int reject_start, int flags);

// The one with this index, from 0. 1, or 0 when there are fewer.
int find_given_ent_intersection(const entity *e, double t0, int direction, int index, const entity *other,
                                double tolerance, vector point, param_pair params, int reject_start, int flags);
