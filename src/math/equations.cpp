#include "math/equations.h"

#include "base/diagnostics.h"
#include "base/scratch.h"
#include "math/linear_systems.h"
#include "math/scalars.h"
#include "math/transforms.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <limits>
#include <numbers>
#include <utility>

namespace {

constexpr double pi = std::numbers::pi;

quadratic_kind solve(double a, double b, double c, double eps, double roots[2]) {
    if (!std::isfinite(a) || !std::isfinite(b) || !std::isfinite(c)) return quadratic_no_root;
    if (std::abs(a) < 1e-9) {
        if (std::abs(b) < 1e-9) return std::abs(c) < eps ? quadratic_every_root : quadratic_no_root;
        roots[0] = -c / b;
        return quadratic_linear;
    }
    double discriminant = b * b - 4 * a * c, tolerance = eps * eps * a * a;
    if (discriminant < tolerance) {
        roots[0] = -b / (2 * a);
        if (discriminant >= -tolerance) return quadratic_double;
        roots[1] = std::sqrt(-discriminant) / (2 * a);
        return quadratic_complex;
    }
    // b and the square root are added with the same sign, so that no digits cancel out; the other root follows from the
    // product of the two. q is 0 only when both roots are.
    double root = std::sqrt(discriminant), q = (b < 0 ? -b + root : -b - root) / 2;
    roots[0] = q / a;
    roots[1] = q == 0 ? 0 : c / q;
    if (b >= 0) std::swap(roots[0], roots[1]);
    return quadratic_two_roots;
}

} // namespace

void solve_quadratic(double a, double b, double c, double eps, double roots[2], int *kind) {
    *kind = solve(a, b, c, eps, roots);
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

struct quadratic_system {
    int n;
    const double *a, *b, *q;
    int o; // the quadratic row
    double tolerance;
};

// Solves the linear equations with the unknown k as the parameter of the line. 1 when that can't be done.
int find_line(const quadratic_system &system, int k, const solution_line &line) {
    const int n = system.n, size = n - 1;
    scratch<double> matrix(size * size), right_sides(2 * size);
    double *next = matrix;
    for (int row = 0, i = 0; row < n; ++row) {
        if (row == system.o) continue;
        const double *elements = system.a + row * n;
        next = std::copy(elements + k + 1, elements + n, std::copy(elements, elements + k, next));
        right_sides[i] = system.b[row];
        right_sides[size + i++] = -elements[k];
    }
    if (solvelin_tol_m(size, 2, matrix, right_sides, system.tolerance) != 0) return 1;
    for (int column = 0, i = 0; column < n; ++column) {
        line.start[column] = column == k ? 0 : right_sides[i];
        line.direction[column] = column == k ? 1 : right_sides[size + i++];
    }
    return 0;
}

// The same with the unknown that suits best.
int find_line(const quadratic_system &system, const solution_line &line) {
    int k = 0; // a single unknown needs no choice
    if (system.n > 1 && find_maximal_determinant(system.n, system.a, system.o, &k, system.tolerance) != 0) return 1;
    if (find_line(system, k, line) == 0) return 0;
    if (get_run_mode() != 0) std::printf(" solvequad_sys error: can't solve linear system.\n");
    return 1;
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
    if (discriminant == 0 || discriminant < tolerance * tolerance) return 1;
    double root = std::sqrt(discriminant);
    double larger = p < 0 ? -p + root : -p - root; // in magnitude; no digits cancel out
    s[0] = std::min(larger, r / larger);
    s[1] = std::max(larger, r / larger);
    return 2;
}

// Stores the parameters of the points where the line meets the quadratic equation, and their number.
int meet_quadratic(const quadratic_system &system, const solution_line &line, double s[2], int *count) {
    const int n = system.n;
    const double *row = system.a + system.o * n, *start = line.start, *direction = line.direction;
    double constant = dot_n(n, row, start) - system.b[system.o] + form(n, start, system.q, start);
    double linear =
        dot_n(n, row, direction) + form(n, start, system.q, direction) + form(n, direction, system.q, start);
    double quadratic = form(n, direction, system.q, direction);
    if (std::abs(quadratic) >= system.tolerance) {
        *count = solve_for_parameter(linear / (2 * quadratic), constant / quadratic, system.tolerance, s);
        return math_success;
    }
    *count = 1;
    s[0] = -constant / linear;
    if (std::abs(linear) >= system.tolerance) return math_success;
    // The whole line solves the system, or nothing does: take its point nearest to the origin.
    s[0] = -dot_n(n, start, direction) / dot_n(n, direction, direction);
    return math_singular;
}

} // namespace

int solvequad_sys(int n, const double *a, double *b, double tolerance, double *second, int *descriptor, const double *q,
                  int *count) {
    if (descriptor[0] != 1) return math_unsupported;
    *count = 0;
    // A tolerance of 0 must still tell zeros from other numbers.
    const double least = std::max(tolerance, std::numeric_limits<double>::min());
    const quadratic_system system = {n, a, b, q, descriptor[1], least};
    scratch<double> start(n), direction(n);
    const solution_line line = {n, start, direction};
    int &k = descriptor[2];
    if (k < 0 || k >= n || find_line(system, k, line) != 0) {
        k = -1;
        if (find_line(system, line) != 0) return math_singular;
    }
    double s[2] = {};
    int status = meet_quadratic(system, line, s, count);
    if (!is_finite_n(2, s)) {
        *count = 0;
        return math_singular;
    }
    line.point(s[0], b);
    if (*count == 2) line.point(s[1], second);
    return status;
}
