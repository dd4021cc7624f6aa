// The foot of a perpendicular: where the way from a point to a curve meets it at a right angle.
#pragma once
#include "geometry/entity.h"

// The foot near a start parameter, or without one (null) the nearest foot. distance may be null. 26 when the search
// leaves the curve, 33 when it finds nothing, 10 where the curve has no direction; outputs are then left alone.
int normal_to_entity(const entity *e, const vector point, const double *start, double *t, double *distance);

// A chain of entities.
struct trajectory {
    int direction; // 1 forwards; else it is passed from its last entity to its first
    entity *first, *last;
};

// The nearest foot on a chain that stands in the system of a transform. t counts the entities before. 0, or -1 for
// none.
int normal_to_trajectory(const trajectory *chain, const matrix system, const vector point, double *t, entity **found);

// The same in the plane, as equations for newton(), whose data is a perpendicular. Its first steps are shortened.
struct perpendicular {
    const entity *curve;
    const double *point;
};
int perp_to_crv_fcn(const double *x, void *data, int retry, int phase, int iteration, double *vector, double *jacobian);
