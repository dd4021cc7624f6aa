// Where a curve runs parallel to a direction, in the plane.
#pragma once
#include "geometry/entity.h"

// Collects the parameters into a growable array, in ascending order; params may be null. Returns their number, or -1
// for a line along the direction and when the search fails. The other two are for one kind of curve each.
int find_all_tangents(const vector direction, const entity *e, double **params);
int find_spline_tangents(const spline *curve, const vector direction, double **params);
int find_curve_tangents(const entity *e, const vector direction, double **params);

// The point with this index, from 0. 1, or -1 and a zero point when there are fewer.
int find_the_tangent(const vector direction, const entity *e, int index, vector point);
int array_id_invalid(int count, int index);

// Refines the parameter where a coordinate (0, 1 or 2) of the curve is largest or smallest. 0, or a code of Newton's
// method.
int newton_ent_tang_on_xyz_dir(const entity *e, int coordinate, double *t);
