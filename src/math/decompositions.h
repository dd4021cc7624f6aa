// Eigenvectors, singular values and null spaces. Matrices stand row by row; eigenvectors and singular vectors are the
// columns of theirs, in the order of their values, which are not sorted.
#pragma once
#include "math/math_types.h"

// The eigenvalues and the orthonormal eigenvectors of a symmetric matrix, of which the upper triangle is read. 0, or
// 33 when 50 sweeps were not enough; the outputs then hold the best estimate.
int jacobi3(const orient symmetric, vector eigenvalues, orient eigenvectors);

// One rotation step on the elements g = a[i][j] and h = a[k][l] of a 3x3 matrix: g - s (h + g tau) and
// h + s (g - h tau), where tau is the tangent of half the angle whose sine is s.
void jacobi_rotate(orient a, int i, int j, int k, int l, double s, double tau);

// Equal eigenvalues leave their eigenvectors free within a plane or in space. This puts in their place the vectors
// that follow from the remaining one, so that equal bodies get equal axes. The new vectors are perpendicular but not
// of unit length.
void set_degen_eig_vects(const vector eigenvalues, orient eigenvectors);

// The principal axes of a body (the columns of axes), the moments about them and the Euler angles of the axes.
void mom_principal_axes(const orient second_moments, orient axes, vector moments, vector euler);

// Carries the centroid and the second moments (the sum of m x x^T) of a body into another coordinate system. Each
// output may be null.
void mom_new_syst(double mass, const vector centroid, const orient second_moments, const matrix transform,
                  vector new_centroid, orient new_second_moments);

// a = u diag(w) v^T for a with m rows and n columns, n <= m. u takes the place of a; w holds n values, none negative;
// v is n x n. 0, 24 when m < n, 26 when a zero divisor or an element that is not finite gets in the way, 33 when a
// singular value does not converge. After a failure the outputs hold nothing of use.
int singular_value_decomposition(double *a, int m, int n, double *w, double *v);

// sqrt(a^2 + b^2) where the squares would overflow or vanish.
double pythag(double a, double b);

// Vectors that span the solutions of a x = 0, for a with m rows and n columns, which is destroyed. Returns how many
// there are; basis needs room for n vectors of n doubles.
int null_space(int m, int n, double *a, double *basis);
