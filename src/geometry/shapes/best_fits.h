// The plane, the line and the circle that lie nearest to a set of points.
//
// Directions come from the scatter matrix of the points. With new_method it is summed about their centroid, which
// keeps its precision far from the origin; without, it comes out as it always did.
#pragma once
#include "math/math_types.h"

#include <span>

using point_span = std::span<const vector>;

// What a set of points is.
enum point_shape { shape_of_space = 0, shape_planar = 1, shape_straight = 2, shape_point = 3, shape_empty = 255 };

// The plane stands in the xy plane of its system. Returns the largest distance of a point from it. shape, unless null,
// receives the point_shape within the tolerance.
double best_average_plane_low(point_span points, matrix plane, double tolerance, int *shape, int new_method);

// The line runs through their centroid; the direction has unit length. Returns the largest distance of a point from it.
double best_average_line_low(point_span points, vector center, vector direction, int new_method);
double max_dist_to_line(point_span points, const vector point, const vector direction);

// 1 and the circle; 0 when the points don't lie in a plane within the tolerance, or are nearly on a line. The deviation
// is the largest distance of a point from the circle within that plane.
int best_average_arc(point_span points, double tolerance, double *deviation, double *radius, vector center,
                     vector normal);

// The steps: the centroid and the scatter matrix of points, and the plane through their centroid whose normal is the
// eigenvector with this index. ib_max_distance returns the largest distance of a point from the plane.
void ib_matrix(point_span points, orient scatter, vector centroid);
void ib_matrix_old(point_span points, orient scatter, vector centroid);
double ib_max_distance(point_span points, const vector centroid, const orient eigenvectors, int index, matrix plane);
