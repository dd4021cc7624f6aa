// Where lines, rays, segments and boxes meet. A ray is a point and a unit direction, 6 doubles; functions answer for
// its whole line. Parameters run along the direction of a ray, and from 0 to 1 along a segment. Outputs are written on
// success only, unless a comment says otherwise.
#pragma once
#include "math/math_types.h"

// Lines.

// The parameters of the points where two rays are nearest to each other. 1 when they are parallel: within 0.01 radians,
// and for the GOOD form within 0.0014.
int ray_x_ray(const double *ray1, const double *ray2, double *t1, double *t2);
int ray_x_ray_GOOD(const double *ray1, const double *ray2, double *t1, double *t2);

// The point of line 1 that is nearest to line 2; directions needn't be of unit length. 3 when one is shorter than 1e-9,
// 1 for parallel lines.
int ray_x_ray_point(const vector p1, const vector d1, const vector p2, const vector d2, vector out);

// The nearest points of two lines, their parameters, their distance and the unit vector from the first to the second.
// 18 for parallel lines, which have a distance only; 10 when there is no solution.
int closest_pnts_of_rays(const vector p1, const vector d1, const vector p2, const vector d2, vector point1,
                         vector point2, double parameters[2], double *distance, vector normal);

// p + out[0] d = q + out[1] e, in the plane. 1 for parallel lines.
int int_2segs(const double *p, const double *d, const double *q, const double *e, double out[2]);

// Boxes.

// Where a ray crosses the box in the xy plane. 41 when it doesn't. Sets the z of all its arguments to 0.
int ray_x_box(double *ray, vector min_corner, vector max_corner, double *t_enter, double *t_exit);

// 1 when the line of the ray can meet the outline, widened by the tolerance, in the xy plane.
int ray_x_outline_2d(const double *ray, const outline box, double tolerance);

// Where a segment goes through the faces of a box. Returns the number of places, 0 to 2, in ascending order; 0 also for
// a segment inside.
int seg_x_box_3d(const vector start, const vector end, const vector min_corner, const vector max_corner,
                 double parameters[2]);

// 1 when a segment meets the rectangle: minimum x and y, maximum x and y.
int seg_x_rect(const double *start, const double *end, const double rectangle[4]);

// Two segments in the plane: 1 when they meet, and the parameters of a common point unless null. eps is the slack of
// the parameters, and the bound of squared lengths and distances that are zero; without it, 1e-9.
int seg_x_seg_eps(const double *a_start, const double *a_end, const double *b_start, const double *b_end, double *t_a,
                  double *t_b, double eps);
int seg_x_seg_par(const double *a_start, const double *a_end, const double *b_start, const double *b_end, double *t_a,
                  double *t_b);
int seg_x_seg(const double *a_start, const double *a_end, const double *b_start, const double *b_end);
