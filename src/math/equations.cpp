#include "math/equations.h"

#include "base/diagnostics.h"
#include "math/linear_systems.h"
#include "math/scalars.h"
#include "math/scratch.h"
#include "math/transforms.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>

namespace {

constexpr double pi = std::numbers::pi;

} // namespace

void solve_quadratic(double a, double b, double c, double eps, double roots[2], int *kind) {
    if (!std::isfinite(a) || !std::isfinite(b) || !std::isfinite(c)) {
        *kind = quadratic_no_root;
        return;
    }
    if (std::abs(a) < 1e-9) {
        if (std::abs(b) < 1e-9) {
            *kind = eps > std::abs(c) ? quadratic_every_root : quadratic_no_root;
            return;
        }
        roots[0] = -c / b;
        *kind = quadratic_linear;
        return;
    }
    double discriminant = b * b - 4 * a * c, tolerance = eps * eps * a * a;
    if (discriminant < -tolerance) {
        roots[0] = -b / (2 * a);
        roots[1] = std::sqrt(-discriminant) / (2 * a);
        *kind = quadratic_complex;
    } else if (discriminant < tolerance) {
        roots[0] = -b / (2 * a);
        *kind = quadratic_double;
    } else {
        // b and the square root are added with the same sign, so that no digits cancel out; the other root follows from
        // the product of the two. q is 0 only when both roots are.
        double root = std::sqrt(discriminant), q = (b < 0 ? -b + root : -b - root) / 2;
        double one = q / a, other = q == 0 ? 0 : c / q;
        roots[0] = b < 0 ? one : other;
        roots[1] = b < 0 ? other : one;
        *kind = quadratic_two_roots;
    }
}

int solve_for_theta(double a, double b, double c, double t[2]) {
    if (a == 0 && b == 0) return 0;
    double sine = -c / std::sqrt(a * a + b * b);
    if (!(std::abs(sine) <= 1)) return 0;
    double phase = std::atan2(a, b), angle = std::asin(sine);
    t[0] = angle - phase;
    t[1] = std::abs(sine) == 1 ? t[0] : pi - angle - phase;
    for (int i = 0; i < 2; ++i)
        t[i] += t[i] > pi ? -2 * pi : t[i] < -pi ? 2 * pi : 0;
    return t[0] == t[1] ? 1 : 2;
}

int solve_trig_equ(double a, double b, double c, double t[2]) {
    constexpr double tolerance = 1e-9;
    double amplitude_squared = a * a + b * b;
    if (amplitude_squared < tolerance) return std::abs(c) < tolerance ? 3 : 0;
    double sine_squared = c * c / amplitude_squared;
    if (!(sine_squared <= 1 + tolerance)) return 0;
    double phase = std::atan2(b, a);
    int count = std::abs(sine_squared - 1) < tolerance ? 1 : 2;
    if (count == 1) {
        t[0] = (c > 0 ? pi / 2 : -pi / 2) - phase;
    } else {
        double angle = std::atan2(c, qel_sqrt(amplitude_squared - c * c));
        t[0] = angle - phase;
        t[1] = pi - phase - angle;
    }
    for (int i = 0; i < count; ++i)
        adjust_angle(pi, &t[i]);
    return count;
}

// The linear equations of the system leave a line x = start + s direction of solutions, on which the quadratic one
// becomes an equation for s.

namespace {

struct solution_line {
    int n;
    double *start, *direction;

    void point(double s, double *out) const { lincom_n(n, 1, start, s, direction, out); }
};

// Solves the linear equations with the unknown k as the parameter of the line. work takes n^2 doubles.
int find_line(int n, const double *a, const double *b, double tolerance, int o, int k, double *work,
              const solution_line &line) {
    int size = n - 1;
    double *matrix = work, *right_sides = work + size * size;
    double *next = matrix;
    for (int row = 0, i = 0; row < n; ++row) {
        if (row == o) continue;
        for (int column = 0; column < n; ++column)
            if (column != k) *next++ = a[row * n + column];
        right_sides[i] = b[row];
        right_sides[size + i++] = -a[row * n + k];
    }
    int status = solvelin_tol_m(size, 2, matrix, right_sides, tolerance);
    for (int column = 0, i = 0; column < n; ++column) {
        line.start[column] = column == k ? 0 : right_sides[i];
        line.direction[column] = column == k ? 1 : right_sides[size + i++];
    }
    return status;
}

// u^T q v
double form(int n, const double *u, const double *q, const double *v) {
    double sum = 0;
    for (int i = 0; i < n; ++i)
        sum += u[i] * dot_n(n, q + i * n, v);
    return sum;
}

// The real solutions of s^2 + 2 p s + r = 0 in ascending order. A pair that is complex or nearly one counts as one.
int solve_for_parameter(double p, double r, double tolerance, double s[2]) {
    double discriminant = p * p - r;
    s[0] = s[1] = -p;
    if (discriminant < tolerance * tolerance) return 1;
    double root = std::sqrt(discriminant);
    double larger = p < 0 ? -p + root : -p - root; // in magnitude; no digits cancel out
    s[0] = std::min(larger, r / larger);
    s[1] = std::max(larger, r / larger);
    return 2;
}

} // namespace

int solvequad_sys(int n, const double *a, double *b, double tolerance, double *second, int *descriptor, const double *q,
                  int *count) {
    if (descriptor[0] != 1) return math_unsupported;
    *count = 0;
    const int o = descriptor[1];
    int &k = descriptor[2];
    if (k >= n) k = -1;

    scratch<double> work(n * n), start(n), direction(n);
    solution_line line = {n, start, direction};
    int chosen = k;
    if (chosen < 0 || find_line(n, a, b, tolerance, o, chosen, work, line) != 0) {
        k = -1;
        if (n > 1 && find_maximal_determinant(n, a, o, &chosen, tolerance) != math_success) return math_singular;
        if (n == 1) chosen = 0;
        if (find_line(n, a, b, tolerance, o, chosen, work, line) != 0) {
            if (get_run_mode() != 0) std::printf(" solvequad_sys error: can't solve linear system.\n");
            return math_singular;
        }
    }

    const double *row = a + o * n;
    double constant = dot_n(n, row, start) - b[o] + form(n, start, q, start);
    double linear = dot_n(n, row, direction) + form(n, start, q, direction) + form(n, direction, q, start);
    double quadratic = form(n, direction, q, direction);
    if (std::abs(quadratic) < tolerance) {
        // Without a linear term the whole line solves the system, or nothing does: take its point nearest to the
        // origin.
        bool free = std::abs(linear) < tolerance;
        double s = free ? -dot_n(n, start, direction) / dot_n(n, direction, direction) : -constant / linear;
        line.point(s, b);
        *count = 1;
        return free ? math_singular : math_success;
    }
    double s[2];
    *count = solve_for_parameter(linear / (2 * quadratic), constant / quadratic, tolerance, s);
    line.point(s[0], b);
    if (*count == 2) line.point(s[1], second);
    return math_success;
}
