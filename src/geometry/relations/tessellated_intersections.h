// Curves of any type intersected by their tessellations; each crossing of two segments is then refined on the curves.
// Arrays, tolerance and flags are those of relations/intersections.h. Results aren't sorted.
#pragma once
#include "geometry/curves/sampling.h"
#include "geometry/relations/refinement.h"

// Return how many there are. A record without points is tessellated; its points stay with it.
int n_ent_x_ent(tess_entity *first, tess_entity *second, double tolerance, vector **points, param_pair **pairs,
                int flags);
int n_ent_x_self(tess_entity *curve, double tolerance, vector **points, param_pair **pairs, int flags);

// Gives a record without points as many as crossings need.
void tessellate_for_crossings(tess_entity *tessellation);

// Two curves in space, near two start parameters, which are refined. 13 when they run parallel there, 33 when they pass
// each other at more than the model's tolerance, or a code of Newton's method.
int intersect_entities(const entity *first, const entity *second, double *t1, double *t2);

// Two lines by their slopes. 18 when they are parallel; also, but with the point, when the cosine of their angle is
// above the last argument.
int intersect(const line_ent *a, const line_ent *b, double tolerance, vector point, double parallel_cosine);
