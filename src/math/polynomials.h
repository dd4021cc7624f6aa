// Polynomials as arrays of coefficients. Mind the order: mostly the constant term comes first, eval_pol_cmplx alone
// wants it last.
#pragma once

// The n coefficients of p(x + c), constant term first. out may be the input.
void offset_polynomial_1(const double *coefficients, int n, double c, double *out);

// The same in two variables: element (i, j) of the nu x nv table belongs to u^i v^j.
void offset_polynomial_2(const double *table, int nu, int nv, double du, double dv, double *out);

// A polynomial of degree n, its constant term last, and its derivative at x + iy. The derivative comes as its
// conjugate, ready for a division.
void eval_pol_cmplx(double x, double y, int n, const double *coefficients, double *re, double *im,
                    double *derivative_re, double *minus_derivative_im);

// All n roots of a polynomial of degree n, constant term first, in the order found and conjugate ones side by side.
// work needs room for n + 1 values. 0, 1 when n is below 1, 2 when it is above 36, 4 when the coefficient of x^n is 0,
// 3 when the search for a root fails.
int poly_root_cmplx(const double *coefficients, double *work, int n, double *re, double *im);
