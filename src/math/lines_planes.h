// Distances, projections and intersections of points, lines and planes. A line is a point and a direction; a plane is a
// point and a normal, or the xy plane of a matrix. Directions and normals are of unit length unless a comment says that
// they needn't be. Functions that return a status return 0 when they have an answer; otherwise they leave their outputs
// as they were.
#pragma once
#include "math/math_types.h"

// The line runs through a and b. When they are one point, the distance to it.
double dist_pnt_line(const vector p, const vector a, const vector b);

// The line runs through a along d, of any length. When d is zero, the distance to a.
double dist_pnt_lin_sqr(const vector p, const vector a, const vector d);

// The distance from p to the line through a along d, of any length. 3 when d is too short to be a direction.
int linpntds(const vector d, const vector a, const vector p, double *distance);

// The same in 2D; d is normalised in place.
int dist_pnt_line_2d(const double *p, const double *a, double *d, double *distance);

// From a 2D point to a segment, and the point of the segment nearest to it. For a segment shorter than 1e-9 foot is not
// written.
double dist_pnt2d_lnsgm(const double *p, const double *a, const double *b, double *foot);
double dist_pnt2d_lnsgm_sqr(const double *p, const double *a, const double *b, double *foot);

// The distance of two lines, whose directions may have any length.
double lin_lin_dist(const vector p1, const vector d1, const vector p2, const vector d2);

// The same with a sign, which is that of (p2 - p1) . (d1 x d2), unless the lines are parallel. 3 when a direction is
// too short.
int linlinds(const vector d1, const vector p1, const vector d2, const vector p2, double *distance);

// Above the plane, on the side of its z axis, the distance is positive.
double plnpntds(const vector p, const matrix plane);

// 1 when two lines are the same line within the usual tolerances.
int colinear(const vector p1, const vector d1, const vector p2, const vector d2);

// Projections. The line runs through a along d, of any length.
int proj_point_line(const vector p, const vector d, const vector a, vector out);
void proj_pnt_on_plane(const vector p, const vector normal, const vector a, vector out);

// Projects p onto the xy plane of the matrix: the point in the world and in the system of the plane, each unless null.
void project_pnt_on_plane(const vector p, const matrix plane, vector world, vector local);

// Projects p onto the line in which two planes meet. Returns the status of the linear solver.
int proj_pnt_on_line(const vector p, const vector normal1, const vector a1, const vector normal2, const vector a2,
                     vector out);

// The point of line 1 that is nearest to line 2. 18 for parallel lines, 4 when there is no solution.
int lin_lin_pnt(const vector p1, const vector d1, const vector p2, const vector d2, vector out);

// Where two lines are nearest to each other, as parameters along them, each unless null. 1 for parallel lines.
int vec_x_vec(const vector p1, const vector d1, const vector p2, const vector d2, double *t1, double *t2);

// The common point of three planes. Returns the status of the linear solver.
int int_3_plns(const vector normal1, const vector a1, const vector normal2, const vector a2, const vector normal3,
               const vector a3, vector out);

// Where the line through p along d meets the plane through a. 18 when they are within 0.08 degrees of parallel.
int pln_x_lin(const vector a, const vector normal, const vector p, const vector d, vector out);

// The line in which two planes meet: its direction and its point nearest to the origin. 18 for parallel planes, 4 when
// there is no solution.
int pln_pln_lin(const vector a1, const vector normal1, const vector a2, const vector normal2, vector point,
                vector direction);

// 1 when the line of the ray (point and direction, 6 doubles) meets the plane, also behind the point: where, in the
// world and in plane coordinates (2 doubles), and at which parameter. 0 when they are parallel.
int pln_ray_intersect(const matrix plane, const double *ray, vector hit, double *plane_coordinates, double *parameter);

// The point of a plane, in plane coordinates, that a 2D point of the screen shows through a view. 4 when the plane is
// seen edge-on.
int screen_to_plane(const double *screen, const matrix4 view, const matrix plane, double *plane_coordinates);

// 1 when the z axes of two planes are within 3 degrees of parallel, in either sense.
int prlpln(const matrix a, const matrix b);

// The angle between two planes on the side of their normals, from 0 (normals opposite) to 2 pi, and the distance of
// the second from the first when they are parallel. Each array has two elements: the planes, the signs of their normals
// (1 or -1), and the transforms that carry them into the world.
void pln_pln_ang(const double *const *planes, const int *signs, const matrix *transforms, double *angle);
void pln_pln_dist(const double *const *planes, const int *signs, const matrix *transforms, double *distance);

// The segment from line 1 to line 2 that meets them at given angles, each between the direction of the line and that in
// which the segment arrives there. Stores the parameters of its ends along d1 and d2, which may have any length. 30
// when there is none, as between parallel lines. Where the lines meet within the tolerance, the segment is that one
// point.
int skew_line_params(const vector p1, const vector d1, double angle1, const vector p2, const vector d2, double angle2,
                     double tolerance, double parameters[2]);
