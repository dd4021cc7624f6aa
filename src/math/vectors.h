// Vectors in space, in the plane and of any length, the questions that geometry asks about them, and integer matrices.
// The names of 2D functions contain a 2, those of functions for n doubles end in _n and take n first.
#pragma once
#include "math/math_types.h"

#include <cmath>

// Copies.

inline void put_3d_vector(double x, double y, double z, vector out) {
    if (!out) return;
    out[0] = x;
    out[1] = y;
    out[2] = z;
}
inline void copy_vector(const vector src, vector out) {
    if (src)
        put_3d_vector(src[0], src[1], src[2], out);
    else
        put_3d_vector(0, 0, 0, out);
}
void copy_vector2(const double *src, double *out);
void copy_vector_n(int n, const double *src, double *out);
inline void point_2to3(const double *src, vector out) {
    put_3d_vector(src[0], src[1], 0, out);
}
inline void point_3to2(const vector src, double *out) {
    copy_vector2(src, out);
}
void get_3d_vector(const vector v, double *x, double *y, double *z); // each output may be null

// Sums and products.

inline void vadd(const vector a, const vector b, vector out) {
    put_3d_vector(a[0] + b[0], a[1] + b[1], a[2] + b[2], out);
}
inline void vadd2(const double *a, const double *b, double *out) {
    double x = a[0] + b[0], y = a[1] + b[1];
    out[0] = x;
    out[1] = y;
}
void vadd_n(int n, const double *a, const double *b, double *out);

// a - b. Mind that vsub works in the plane and leaves z alone.
inline void vsub(const double *a, const double *b, double *out) {
    double x = a[0] - b[0], y = a[1] - b[1];
    out[0] = x;
    out[1] = y;
}
inline double *vsub3(const vector a, const vector b, vector out) {
    put_3d_vector(a[0] - b[0], a[1] - b[1], a[2] - b[2], out);
    return out;
}
void vsub_n(int n, const double *a, const double *b, double *out);

inline double *scvec(double s, const vector v, vector out) {
    put_3d_vector(s * v[0], s * v[1], s * v[2], out);
    return out;
}
void scvec_n(int n, double s, const double *v, double *out);

// a u + b v
inline void lincom(double a, const vector u, double b, const vector v, vector out) {
    put_3d_vector(a * u[0] + b * v[0], a * u[1] + b * v[1], a * u[2] + b * v[2], out);
}
void lincom_n(int n, double a, const double *u, double b, const double *v, double *out);

// p + s d
inline void move_point(const vector p, double s, const vector d, vector out) {
    put_3d_vector(p[0] + s * d[0], p[1] + s * d[1], p[2] + s * d[2], out);
}
void midpnt2d(const double *a, const double *b, double *out);

inline double dot(const vector a, const vector b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}
inline double dot2d(const double *a, const double *b) {
    return a[0] * b[0] + a[1] * b[1];
}
double dot_n(int n, const double *a, const double *b);

inline void cross(const vector a, const vector b, vector out) {
    put_3d_vector(a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0], out);
}
inline double cross2d(const double *a, const double *b) {
    return a[0] * b[1] - a[1] * b[0];
}
int cross_sign(const double *a, const double *b); // 1 when b lies to the left of a or along it, else -1

// a . (b x c)
inline double vol(const vector a, const vector b, const vector c) {
    vector normal;
    cross(b, c, normal);
    return dot(a, normal);
}

// The unit vector along a x b, and the sine of the angle from a to b unless null. Zeros and 3 when there is no such
// direction, because the vectors are too short or their sine is below 1e-4.
int cross_unit(const vector a, const vector b, vector out, double *sine);

// The derivative of the unit vector along a x b, from the derivatives of a and b, which must not be parallel.
void unit_cross_der(const vector a, const vector b, const vector da, const vector db, vector out);

// Lengths and distances. vector_length neither overflows nor underflows on the way.

double vector_length(const vector v);
double vector2d_length(const double *v);
double veclen_n(int n, const double *v);
double rect_norm_n(int n, const double *v); // the largest magnitude of an element

inline double dist_sqr(const vector a, const vector b) {
    double x = a[0] - b[0], y = a[1] - b[1], z = a[2] - b[2];
    return x * x + y * y + z * z;
}
inline double dist2_sqr(const double *a, const double *b) {
    double x = a[0] - b[0], y = a[1] - b[1];
    return x * x + y * y;
}
inline double dist_sqr2(const double *a, const double *b) {
    return dist2_sqr(a, b);
}
double dist_sqr_n(int n, const double *a, const double *b);

inline double dist(const vector a, const vector b) {
    return std::sqrt(dist_sqr(a, b));
}
inline double dist2d(const double *a, const double *b) {
    return std::sqrt(dist2_sqr(a, b));
}
double dist_n(int n, const double *a, const double *b);

double chord_length(const vector *points, int n);                     // of the line through n points
int closest_point_index(const vector p, const vector *points, int n); // the first of several; -1 when there is none

// Directions. Zeros and 3 for a vector shorter than 1e-9, or one without a length.
int normalize_vector(const vector v, vector out);
int normalize_2dvector(const double *v, double *out);

// A vector perpendicular to v, not of unit length; zero for zero. Always returns 0.
int normal_vector(const vector v, vector out);

// Questions. Vectors needn't be of unit length unless a comment says so.

int biggest_component(const vector v); // 0, 1 or 2; the last of equal ones
inline bool is_finite_n(int n, const double *v) {
    double zero = 0; // not any more after the first element that isn't finite
    for (int i = 0; i < n; ++i)
        zero += 0 * v[i];
    return zero == 0;
}

// Stores a result of n numbers and returns 0; stores nothing and returns the failure when they aren't finite.
int store_if_finite(int n, const double *result, double *out, int failure);
int is_null_vector(const vector v, double tol);
int equal_vectors(const vector a, const vector b); // mind: 0 when they are equal within 1e-9, 1 when they differ
int same_array(const double *a, const double *b, int n, double tol);
int same_array_3d(const vector *a, const vector *b, int n, double tol);

// To within 1e-9 of the cosine. Aligned vectors are parallel in either sense, parallel ones in the same.
int check_perpendicularity(const vector a, const vector b);
int check_alignment(const vector a, const vector b);
int check_parallelity(const vector a, const vector b);

// 1 when two vectors are parallel in the same sense, -1 in the opposite sense, 0 otherwise and for zero vectors.
// isvecpar and vct_in_line mean within 0.0014 radians, is_vec_almost_par within 5 degrees; is_vec_eps_par has the bound
// of the cosine from its caller.
int isvecpar(const vector a, const vector b);
int vct_in_line(const vector a, const vector b);
int is_vec_almost_par(const vector a, const vector b);
int is_vec_eps_par(const vector a, const vector b, double cos_tol);

// The same for the projections of a and b along the unit vector n.
int is_vec_proj_par(const vector a, const vector b, const vector n);
int is_vec_proj_almost_par(const vector a, const vector b, const vector n);

// Perpendicular within 0.0014 radians; a zero vector is perpendicular to all.
int isvecnor(const vector a, const vector b);

// Does v lie in the sector that runs counter-clockwise from a to b, as seen from the tip of the normal n? Vectors are
// of unit length, and v counts as inside within 5 degrees of a and b.
int between_2_vect(const vector a, const vector b, const vector n, const vector v);

// The same in the plane, for vectors of any length; twice tol is the bound below which a cross product is zero.
int between_2_vect2d(const double *a, const double *b, const double *v, double tol);

// Integer matrices live in growable arrays. The first dimension is the length of a row: elements (i, j) and (i, j + 1)
// are neighbours, and j runs to a - 1.

// Creates or resizes a matrix of b rows with a elements each and fills it.
void alloc_intmtx(int **array, int a, int b, int fill);
int get_intmtx_val(const int *array, int i, int j);
void put_intmtx_val(int *array, int i, int j, int value);
