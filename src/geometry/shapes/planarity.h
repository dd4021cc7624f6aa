// Whether entities lie in a plane, and in which one. fit is the new_method of best_fits.h.
#pragma once
#include "geometry/shapes/shape_recognition.h"

// Return a point_shape: shape_planar with a unit normal and a point of the plane, shape_straight and shape_point with a
// point alone. Each output may be null; what there is nothing for is zero.
int entity_in_plane_tol(const entity *e, vector normal, vector point, double tolerance, int fit);
int entities_in_plane(const entity_set &set, vector normal, vector point);

// Whether an entity lies in a given plane after a transform.
int entity_in_given_plane(const entity *e, const matrix transform, const vector normal, const vector point,
                          double tolerance);

int spline_in_xy_plane(const spline *curve); // or a plane parallel to it
int is_spline_planar_at_pnt(const spline *curve, int index, const vector point, const vector normal);

// Whether an entity lies inside a polygon, whose last point is the first one again, in the plane.
int is_entity_in_poly(const entity *e, const vector *polygon, int point_count);
