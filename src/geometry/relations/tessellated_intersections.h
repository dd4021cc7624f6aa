// Curves of any type intersected by their tessellations; each crossing of two segments is then refined on the curves.
// Arrays, their order, tolerance and flags are those of relations/intersections.h.
#pragma once
#include "geometry/curves/sampling.h"
#include "geometry/relations/refinement.h"

// Return how many there are. A record without points is tessellated; its points stay with it.
int n_ent_x_ent(tess_entity *first, tess_entity *second, double tolerance, vector **points, param_pair **pairs,
                int flags);
int n_ent_x_self(tess_entity *curve, double tolerance, vector **points, param_pair **pairs, int flags);

// Gives a record without points as many as crossings need.
void tessellate_for_crossings(tess_entity *tessellation);
