// Transforms p' = A p + origin of space (matrix) and of the plane (matrix2), their 3x3 parts (orient), and
// determinants. Where a product reads "a after b", b is applied to the point first.
#pragma once
#include "math/math_types.h"

// Making and taking apart.

void copy_matrix(const matrix src, matrix out);
void copy_orient(const orient src, orient out);
void copy_matrix2(const matrix2 src, matrix2 out);
void get_translation_matrix(const vector t, matrix out);
void zero_translation(matrix m);

// The axes and the origin. Each output, and each input of put_vectors, may be null; the part is then left out.
void get_vectors(const matrix m, vector x, vector y, vector z, vector origin);
double *put_vectors(matrix m, const vector x, const vector y, const vector z, const vector origin);

// The length of the first row of the 3x3 part.
double get_transform_scale(const matrix m);

// Points and directions.

inline void trfxpnt(const matrix m, const vector p, vector out) {
    double x = p[0], y = p[1], z = p[2];
    if (m) {
        x = m[0] * p[0] + m[1] * p[1] + m[2] * p[2] + m[9];
        y = m[3] * p[0] + m[4] * p[1] + m[5] * p[2] + m[10];
        z = m[6] * p[0] + m[7] * p[1] + m[8] * p[2] + m[11];
    }
    out[0] = x;
    out[1] = y;
    out[2] = z;
}

// A direction, which the origin doesn't move; and the way back, from the world into the system of an orthonormal m.
void trfxpntcs(const matrix m, const vector d, vector out);
void trfcxpntcs(const matrix m, const vector d, vector out);

void matrix_x_vector(const orient a, const vector v, vector out); // zeros for a null v
void trfxpnt2(const matrix2 m, const double *p, double *out);
const double *transform_point_array(const matrix m, vector *points, int n); // in place; returns m

// Products.

void trfxtrf(const matrix a, const matrix b, matrix out);          // a after b
void trfxtrf2(const matrix2 a, const matrix2 b, matrix2 out);      // a after b
void matrix_x_trf(const orient a, const matrix t, matrix out);     // a after t
void matrix_x_matrix(const orient a, const orient b, double *out); // a b; mind: two nulls give a whole matrix
void concat_orient(const orient a, const orient b, orient out);    // mind: b a

// b after a after the inverse of b: what a does, done in the system b. Where b has no inverse, a itself.
void conj_trf(const matrix a, const matrix b, matrix out);

// The reflection in the xy plane of the system m.
void calc_mirror_trf(const matrix m, matrix out);

// The inverse of a rotation with a uniform scale and a translation; other transforms are not checked for. 3 when the
// scale is below 1e-9; out is then as it was.
int invtranf(const matrix m, matrix out);

// The inverse of any regular transform of the plane. 100 when it is singular; out is then as it was.
int invtranf2(const matrix2 m, matrix2 out);

// Matrices of any size, row by row. Outputs must not overlap inputs.

void matrix_multiply(int r, int k, int c, const double *a, const double *b, double *out); // (r x k) (k x c)
void transpose_matrix(int r, int c, const double *src, double *dst);                      // src has r rows
void transpose_obj_matrix(int r, int c, int size, const void *src, void *dst);            // elements of size bytes

// Scaling and normalising.

void scale_matrix(const matrix m, double s, matrix out); // the origin too
void scale_orient(const orient o, double s, orient out);

// Gives the axes unit length. 3 when one is shorter than 1e-9; m is then as it was.
int normalize_matrix(matrix m);

// Makes the n-vectors start to end - 1 orthonormal, also to those before start, which are so already. Dependent vectors
// are dropped and the others move up. Returns how many vectors there are in the end.
int gram_schmidt(int n, int end, int start, double **vectors);

// The same for the rows of a 3x3 part. 1 when they are dependent.
int orthonormalize_matrix(orient m);

// Questions.

int is_matrix_orthonorm(const orient m);                            // perpendicular axes of length 1
int is_matrix_orthogonal(const orient m);                           // perpendicular, right-handed axes
int trfs_not_identical(const matrix a, const matrix b, double tol); // mind: 1 when they differ

// Determinants.

double determ_2(const orient m); // of the upper left 2x2 part of a 3x3 matrix

// Of the rows and columns whose entry in the mask isn't 0; a null mask selects all. For small matrices: each further
// row doubles the work.
double determ_fcn(int n, const double *a, const int *rows, const int *columns);
double dbg_determ_n(int n, const double *a);

// Finds the column that leaves the largest determinant when it is removed together with the given row. 10 when even
// that one is smaller than tol.
int find_maximal_determinant(int n, const double *a, int row, int *column, double tol);
