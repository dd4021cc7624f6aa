// Rotations about axes and lines, the angles between coordinate systems, projections of vectors, and the curvature of
// curves. Angles are in radians and run counter-clockwise when the axis points at the viewer. An axis needn't be of
// unit length. The 4x4 forms of the rotations are in matrix4.h.
#pragma once
#include "math/math_types.h"

// The rotation whose angle has the given sine and cosine. Always returns 0.
int rotvect(const vector axis, double sine, double cosine, orient out);
void rotate_vector(double angle, const vector axis, const vector v, vector out);

// Turn a point, or a whole local system, about the line through c. Always return 0.
int rot_pnt(const vector c, const vector axis, double angle, const vector p, vector out);
int rotate_lsys(const matrix system, const vector c, const vector axis, double angle, matrix out);

// The rotation about the line through p (the origin when it is null). Always returns 1.
int rotline(const vector p, const vector axis, double sine, double cosine, matrix out);

// The same for the line of a ray: a point and a direction, 6 doubles.
void rayrotmat(const double *ray, double angle, matrix out);

// The rotation about the z axis, and the three axes that it gives; each may be null.
void rot2d_transf(double angle, matrix out);
void get_rotated_2d_sys(double angle, vector x, vector y, vector z);

// The rotation about a given axis that turns the unit vector a onto b. Always returns 0.
int vect_to_vect_matrix(const vector a, const vector b, const vector axis, orient out);

// The axis (of unit length, and not downwards) and the angle (from 0 to 2 pi) of a rotation times a uniform scale, each
// unless null. 10 when there is no single axis, as for the identity; 145 for a reflection.
int decompose_rotation(const orient rotation, vector axis, double *angle);

// The three angles that turn the axes of m1 into those of m2, about the axes that order names (each 0, 1 or 2).
void csys_to_csys_angle(const matrix m1, const matrix m2, const int order[3], double angles[3]);

// The angle from the unit vector u to v, between -pi and pi.
double signed_angle_about_axis(const vector axis, const vector u, const vector v);

// The projections of v; the normal n is of unit length, d needn't be.
void project_onto_plane(const vector v, const vector n, vector out);
void project_onto_vector(const vector v, const vector d, vector out);

// Turn v into the plane with the unit normal n, or to the nearer sense of the direction d, keeping its length. 3 when
// v stands along n: out is then not written.
int rotate_onto_plane(const vector v, const vector n, vector out);
void rotate_onto_dir(const vector v, const vector d, vector out);

// Moves in the plane of a drawing. With k = 0 the drawing has no axes of its own: a vertical move then goes along y, a
// horizontal one along x, and the coordinates of points are taken as they are.
void move_vert(double k, const vector d, double s, const vector p, vector out);
void move_horiz(double k, const vector d, double s, const vector p, vector out);
void dot_point_to_point(const vector q, double k, const vector x_axis, const vector y_axis, vector out);
void point_to_dot_point(const vector p, double k, const vector x_axis, const vector y_axis, vector out);

// The curvature of a curve from its first and second derivative; with a normal it has a sign: positive when the curve
// turns counter-clockwise about it. 30 when the first derivative vanishes.
int calc_curvature(const vector d1, const vector d2, const vector normal, double *curvature);

// The vector of that length that points to the centre of curvature. 26 and zeros when d1 is shorter than 1e-4.
int calc_curvature_vect(const vector d1, const vector d2, vector out);
