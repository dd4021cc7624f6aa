#include "math/polynomials.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// Shifts below this leave the coefficients as they are.
constexpr double no_shift = 1e-9;

// Repeated division by x - c. The coefficients stand step elements apart, the constant term first.
void shift_variable(double *coefficients, int n, int step, double c) {
    for (int done = 0; done < n - 1; ++done)
        for (int i = n - 2; i >= done; --i)
            coefficients[i * step] += c * coefficients[(i + 1) * step];
}

} // namespace

void offset_polynomial_1(const double *coefficients, int n, double c, double *out) {
    if (out != coefficients) std::copy_n(coefficients, n, out);
    if (std::abs(c) < no_shift) return;
    shift_variable(out, n, 1, c);
}

void offset_polynomial_2(const double *table, int nu, int nv, double du, double dv, double *out) {
    if (out != table) std::copy_n(table, nu * nv, out);
    if (std::abs(du) < no_shift && std::abs(dv) < no_shift) return;
    for (int column = 0; column < nv; ++column)
        shift_variable(out + column, nu, nv, du);
    for (int row = 0; row < nu; ++row)
        shift_variable(out + row * nv, nv, 1, dv);
}

void eval_pol_cmplx(double x, double y, int n, const double *coefficients, double *re, double *im,
                    double *derivative_re, double *minus_derivative_im) {
    double p_re = coefficients[0], p_im = 0, d_re = 0, d_im = 0;
    for (int i = 1; i <= n; ++i) {
        double old_d_re = d_re, old_p_re = p_re;
        d_re = d_re * x - d_im * y + p_re;
        d_im = old_d_re * y + d_im * x + p_im;
        p_re = p_re * x - p_im * y + coefficients[i];
        p_im = old_p_re * y + p_im * x;
    }
    *re = p_re;
    *im = p_im;
    *derivative_re = d_re;
    *minus_derivative_im = -d_im;
}

namespace {

constexpr int highest_degree = 36;

struct complex_point {
    double re, im;
};

bool is_complex(complex_point z) {
    return std::abs(z.im) > 1e-4 * std::abs(z.re);
}

// Newton's method in the complex plane. Leaves z alone when it fails.
bool find_root_near(const double *polynomial, int degree, complex_point &z) {
    complex_point at = z;
    for (int step = 0; step < 500; ++step) {
        double re, im, d_re, minus_d_im;
        eval_pol_cmplx(at.re, at.im, degree, polynomial, &re, &im, &d_re, &minus_d_im);
        double square = d_re * d_re + minus_d_im * minus_d_im;
        if (!std::isnormal(square)) return false;
        double step_re = (re * d_re - im * minus_d_im) / square;
        double step_im = (re * minus_d_im + im * d_re) / square;
        at = {at.re - step_re, at.im - step_im};
        if (std::abs(step_re) + std::abs(step_im) < 1e-5 * std::min(1.0, std::hypot(at.re, at.im))) {
            z = at;
            return true;
        }
    }
    return false;
}

// The starting points lie farther and farther out, off both axes and in changing quadrants.
bool find_any_root(const double *polynomial, int degree, complex_point &z) {
    z = {0.00500101, 0.01000101};
    for (int attempt = 0; attempt < 5; ++attempt) {
        z = {-10 * z.im, -10 * z.re};
        if (find_root_near(polynomial, degree, z)) return true;
    }
    return false;
}

// The errors of the divisions add up; the whole polynomial sets a root right again. A root that strays by more than a
// hundredth on the way has become another one, which would be found twice.
void polish_root(const double *polynomial, int degree, complex_point &z) {
    complex_point polished = z;
    if (!find_root_near(polynomial, degree, polished)) return;
    if (std::hypot(polished.re - z.re, polished.im - z.im) < 0.01 * std::hypot(z.re, z.im)) z = polished;
}

// Divide in place and drop the remainder.
void divide_by_linear(double *polynomial, int degree, double root) {
    for (int i = 1; i < degree; ++i)
        polynomial[i] += root * polynomial[i - 1];
}

void divide_by_conjugate_pair(double *polynomial, int degree, complex_point root) {
    double sum = 2 * root.re, product = root.re * root.re + root.im * root.im;
    polynomial[1] += sum * polynomial[0];
    for (int i = 2; i < degree - 1; ++i)
        polynomial[i] += sum * polynomial[i - 1] - product * polynomial[i - 2];
}

} // namespace

// Each root that is found is divided out of the polynomial in work, until nothing is left of it.
int poly_root_cmplx(const double *coefficients, double *work, int n, double *re, double *im) {
    if (n <= 0) return 1;
    if (coefficients[n] == 0) return 4;
    if (n > highest_degree) return 2;

    std::array<double, highest_degree + 1> whole;
    std::reverse_copy(coefficients, coefficients + n + 1, whole.begin());
    std::copy_n(whole.begin(), n + 1, work);

    int found = 0;
    while (found < n) {
        int degree = n - found;
        complex_point root = {0, 0};
        if (work[degree] != 0) {
            if (!find_any_root(work, degree, root)) return 3;
            if (!is_complex(root)) root.im = 0; // and stays so while it is polished
            polish_root(whole.data(), n, root);
        }
        bool is_pair = degree > 1 && is_complex(root);
        re[found] = root.re;
        im[found++] = is_pair ? root.im : 0;
        if (is_pair) {
            re[found] = root.re;
            im[found++] = -root.im;
            divide_by_conjugate_pair(work, degree, root);
        } else {
            divide_by_linear(work, degree, root.re);
        }
    }
    return 0;
}
