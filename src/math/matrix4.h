// 4x4 matrices, the transforms of views and display lists: p' = p M, and in a product a x b, a is applied first.
#pragma once
#include "math/math_types.h"

// Making and taking apart.

void copy_matrix4(const matrix4 src, matrix4 out);
void matrix_to_matrix4(const matrix t, matrix4 out);
void convert_old_matrix_to_matrix4(const matrix t, matrix4 out); // nothing for a null out
void matrix4_to_matrix(const matrix4 m, matrix out);             // without perspective
void get_translation_matrix4(const vector t, matrix4 out);
void zero_translation_matrix4(matrix4 m);

// The axes and the origin: rows 0 to 3. Each output, and each input of put_vectors_matrix4, may be null; the part is
// then left out.
double *put_vectors_matrix4(matrix4 m, const vector x, const vector y, const vector z, const vector origin);
void get_vectors_matrix4(const matrix4 m, vector x, vector y, vector z, vector origin);

// The matrix that maps one rectangle of the plane onto another, each given by two opposite corners. z is scaled as x
// is, but never mirrored. Its inverse is made by exchanging the rectangles, not by inv_matrix4: there are two scales in
// it.
double *set_matrix2(matrix4 out, double x1, double y1, double x2, double y2, double to_x1, double to_y1, double to_x2,
                    double to_y2);

void get_cosines_matrix4(const matrix4 m, vector c1, vector c2, vector c3); // columns 0 to 2 of the 3x3 part
double get_matrix4_scale(const matrix4 m);                                  // the length of the first of them
int is_matrix_perspective(const matrix4 m);

// s times the 3x3 part alone, and with the origin. Perspective terms are dropped.
void scale_orient_matrix4(const matrix4 m, double s, matrix4 out);
void scale_matrix4(const matrix4 m, double s, matrix4 out);

// Points and directions.

// With perspective, x and y are divided by w and z is not. Does nothing for a null out; always returns 0.
int point_x_matrix4(const matrix4 m, const vector p, vector out);
void point2_x_matrix4(const matrix4 m, const vector p, vector out); // only the scales on the diagonal and the origin
void direction_x_matrix4(const matrix4 m, const vector d, vector out);

// Transform n points in place and return m.
const double *array_x_matrix4(const matrix4 m, vector *points, int n);
const double *point_array_x_matrix4(const matrix4 m, vector *points, int n);

// The unit vector along which the direction d is seen at the point p. 26 and zeros where the point has no image.
int direction_to_perspective_scr(const vector d, const vector p, const matrix4 m, vector out);

// The angle from 0 to 2 pi to which m turns the x axis in the xy plane.
double angle_2d_rotation(const matrix4 m);

// Products and inverses.

void matrix4_x_matrix4(const matrix4 a, const matrix4 b, matrix4 out);
void matrix_x_matrix4(const matrix t, const matrix4 b, matrix4 out); // mind: a 3x4 transform first
void matrix_x_matrix4_to_matrix(const matrix t, const matrix4 b, matrix out);

// The inverse of a rotation with a uniform scale and a translation; anything else in m is not checked for. 3 when the
// scale is below 1e-9; out is then as it was.
int inv_matrix4(const matrix4 m, matrix4 out);

// Rotations, counter-clockwise when the axis points at the viewer. An axis needn't be of unit length.

int rotate_vector_matrix4(const vector axis, double sine, double cosine, matrix4 out); // always returns 0
double *get_transform_matrix4(matrix4 out, double angle);                              // about the z axis; returns out
void ray_rot_matrix4(const double *ray, double angle, matrix4 out); // about the line of a ray: point and direction

// The rotation that turns the unit vector a onto b, about the axis unless that is null. An axis of length 0 is replaced
// by one that serves. Always returns 0.
int vect_to_vect_matrix4(const vector a, const vector b, vector axis, matrix4 out);

// The rotation and the translation that take the point p to q and turn the directions s1 and s2 into t1 and t2. 25 when
// the two pairs enclose different angles; the rotation is then the identity and the translation q - p.
int transformation_matrix4(const vector p, const vector q, const vector s1, const vector t1, const vector s2,
                           const vector t2, matrix4 out, vector translation);

// Comparisons.

// Mind: 1 when two matrices differ. Rows are compared relative to the length of a's row.
int matrix4_not_identical(const matrix4 a, const matrix4 b, double tol);

// 1 when the 3x3 part of a is scale times that of b.
int matrix4_scalar_multiple(const matrix4 a, const matrix4 b, double *scale);

// Do two views differ by a uniform scale and a shift only? Then a = b x out, and out is that scale and shift. Where the
// answer is no, out still solves a = b x out when neither has perspective.
int matrix4_similar(const matrix4 a, const matrix4 b, matrix4 out);
