// Linear systems. Matrices stand row by row, and all matrices and bands are used up as working space.
#pragma once

// Elimination for n equations with m right sides, which stand one after the other and become the solutions. 0, or 1
// when no pivot above the tolerance (an absolute one) is left, or the solutions aren't finite; the right sides are then
// of no use. sign, unless null, receives the sign of the determinant, 0 when there is no solution.
int solvelin_tol_m_with_det(int n, int m, double *matrix, double *right_sides, double tolerance, int *sign);
int solvelin_tol_m(int n, int m, double *matrix, double *right_sides, double tolerance);
int solvelin_tol_with_det(int n, double *matrix, double *right_side, double tolerance, int *sign);
int solvelin_tol(int n, double *matrix, double *right_side, double tolerance);
int solvelin(int n, double *matrix, double *right_side); // with the tolerance 1e-4

// Symmetric positive definite systems. Decomposing reads the upper triangle and leaves the factor that resolving needs,
// as often as there are right sides. 0, or the number of the first row (from 1) that shows that the matrix isn't
// positive definite. x may be b.
int lusimpos_decompose(int n, double *matrix);
int lusimpos_resolve(int n, const double *factor, const double *b, double *x);
int lusimpos_solve(int n, double *matrix, const double *b, double *x);

// Banded systems on a grid of points: nv rows of nu points with d coordinates each, which are the right sides and
// become the solutions. Along u, each row and coordinate is a system of nu equations; else each column and coordinate
// is one of nv. All systems share the same coefficients. There are no pivots and no checks: a system that would need
// them gives infinities or what is not a number.

// Row i reads lower[i] x[i-1] + diag[i] x[i] + upper[i] x[i+1]. The first and the last row may each have one more term:
// lower[0] belongs to the last unknown and upper[N-1] to the second one (from 4 rows on; without such terms store 0).
void solve_3_diago_lin(int nu, int nv, int d, double *lower, double *diag, double *upper, int along_u, double *grid);

// The same, but with a full first and a full last row. sub[N-1] must be 0.
void solve_quasi_3_diag_lin(int nu, int nv, int d, double *sub, double *diag, double *super, double *first,
                            double *last, int along_u, double *grid);
