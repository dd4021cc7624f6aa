// Places near which two curves meet, refined on the true curves.
#pragma once
#include "geometry/entity.h"

// Parameters on the first and on the second of two entities.
using param_pair = double[2];

struct sect_pair {
    const entity *first, *second;
};

// What intersections are found, bits.
enum intersection_flags {
    IX_EXACT = 1,             // a near touch of circles and lines isn't taken for a touch
    IX_WITHIN_ENDS = 4,       // nothing that lies on the extension of an entity
    IX_EXTENDED = 0x10,       // a circle and a curve are intersected by their distance, not by tessellations
    IX_OVERLAPS = 0x20,       // also the ends of stretches that coincide
    IX_LINE_ARC_EXACT = 0x40, // tessellated lines and arcs are intersected by their equations
};
constexpr int IX_WITHIN_ENDS_BITS = 0xe; // of which IX_WITHIN_ENDS is one value

// Refines a start pair in place and adds it to growable arrays, unless it is there already. Each window width is that
// of the parameters around 0.5 that may be searched; null for the usual ones. 1 when something was added.
int add_ent_intersection(const sect_pair *entities, param_pair params, double tolerance, vector **points,
                         param_pair **pairs, int flags, const double *window_widths);

// The same near a place where the curves touch but for a gap. The equations of a crossing have no solution there, and
// would lead elsewhere.
int add_ent_touch(const sect_pair *entities, param_pair params, double tolerance, vector **points, param_pair **pairs,
                  int flags);

// The same for a pair that is refined already; and whether its point is there.
int add_refined_intersection(const sect_pair *entities, const param_pair params, double tolerance, vector **points,
                             param_pair **pairs, int flags);
bool is_known_intersection(const vector *points, const vector point, double tolerance);

// Adds an intersection as it is; 0 when the flags refuse it.
int store_ent_intersection(const entity *first, const entity *second, vector **points, param_pair **pairs,
                           const vector point, const param_pair params, int flags, double tolerance);

// Refine a pair in place. 0; -1 for a start outside its window, 10 and 33 when the curves don't meet there, 30 for
// trouble. windows holds the lowest and highest parameter for each entity, or is null.
int intersect_sect_ent(const sect_pair *entities, param_pair params);
int intersect_sect_ent_range(const sect_pair *entities, param_pair params, const double (*windows)[2]);

// Where two curves run parallel, at right angles to the way from the one to the other: in the plane, and in space. The
// same codes.
int closest_sect_ent(const sect_pair *entities, param_pair params);
int closest_3d_ents(const sect_pair *entities, param_pair params);

// Two curves in space, near two start parameters, which are refined. 13 when they run parallel there, 33 when they pass
// each other at more than the model's tolerance, or a code of Newton's method.
int intersect_entities(const entity *first, const entity *second, double *t1, double *t2);
