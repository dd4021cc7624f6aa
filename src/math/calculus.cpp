#include "math/calculus.h"

#include "base/scratch.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

// Both limits and integrals come from estimates whose error is a series in the step: c1 h + c2 h^2 + ..., or the even
// powers alone. Two estimates with different steps give a third one without the first term, and so on (Richardson).
// Estimate i has just been put in its place; the ones before it become estimates without 1, 2, ... terms, so that the
// best one stands first. From one estimate to the next, the first term shrinks by ratio, the second by its square.
// Returns the last change to the best estimate.
double extrapolate(double *estimates, int i, double ratio) {
    double shrinks = 1, change = 0;
    for (int k = i - 1; k >= 0; --k) {
        shrinks *= ratio;
        change = (estimates[k + 1] - estimates[k]) / (shrinks - 1);
        estimates[k] = estimates[k + 1] + change;
    }
    return change;
}

constexpr int most_refinements = 20;

struct limit_search {
    int n;
    limit_callback callback;
    void *data;
    scratch<double> values{n}, best{n}, correction{n}, estimates{n * (most_refinements + 1)};

    limit_search(int n, limit_callback callback, void *data) : n(n), callback(callback), data(data) {
        std::fill_n(best.begin(), n, 0.0);
    }

    int evaluate(double h, int j) {
        if (int error = callback(limit_value, h, data, values, nullptr, j)) return error;
        for (int k = 0; k < n; ++k)
            estimates[k * (most_refinements + 1) + j] = values[k];
        return 0;
    }

    void correct(int j) {
        for (int k = 0; k < n; ++k) {
            double *of_value = estimates + k * (most_refinements + 1);
            extrapolate(of_value, j, 2);
            correction[k] = of_value[0] - best[k];
        }
    }

    // The status, or nothing when the corrections don't get smaller.
    std::optional<int> run(double h0, double divisor) {
        if (int error = evaluate(h0, 0)) return error;
        copy_vector_n(n, values, best);

        double h = h0, last_size = 0;
        int idle_steps = 0;
        for (int j = 1; j <= most_refinements; ++j) {
            h /= divisor;
            if (int error = evaluate(h, j)) return error;
            correct(j);
            double size = rect_norm_n(n, correction);
            idle_steps = size > last_size / 2 ? idle_steps + 1 : 0;
            if (idle_steps > 3) return std::nullopt;
            last_size = size;

            vadd_n(n, best, correction, best);
            int verdict = callback(limit_test, h, data, best, correction, j);
            if (verdict != math_iteration_limit) return verdict;
        }
        return math_iteration_limit;
    }
};

} // namespace

// When halving the steps leads nowhere, the error may be a series in the root of h: quartering h halves that.
int limit(int n, limit_callback callback, void *data, double h0, double *result) {
    limit_search search(n, callback, data);
    std::optional<int> status = search.run(h0, 2);
    if (!status) status = search.run(h0, 4);
    copy_vector_n(n, search.best, result);
    return status.value_or(math_iteration_limit);
}

namespace {

constexpr int most_integrals = 20;
constexpr int most_halvings = 12;

struct romberg_column {
    double estimates[most_halvings + 1];
    double error;
};

// Halves the panels of the trapezoid rule for the i-th time. The interval counts as 1 long.
void halve_panels(double a, double b, int n, integrand_callback callback, void *data, int i, romberg_column *columns) {
    int panels = 1 << i;
    double sums[most_integrals] = {}, values[most_integrals];
    for (int middle = 1; middle < panels; middle += 2) {
        callback(a + (b - a) * middle / panels, data, values);
        vadd_n(n, sums, values, sums);
    }
    for (int k = 0; k < n; ++k) {
        double *estimates = columns[k].estimates;
        estimates[i] = estimates[i - 1] / 2 + sums[k] / panels;
        columns[k].error = extrapolate(estimates, i, 4);
    }
}

bool is_good_enough(const romberg_column &column, int test, int halvings, const double *tolerances, int k) {
    bool strict = test == strict_relative_error || test == strict_absolute_error;
    double error = std::abs(column.error) * (strict ? std::pow(4, halvings) : 2);
    if (test == relative_error || test == strict_relative_error)
        return error <= tolerances[0] * (std::abs(column.estimates[0]) + 1e-9);
    return !(tolerances[k] > 0) || error <= tolerances[k];
}

} // namespace

int many_int(double a, double b, int n, const double *tolerances, integrand_callback callback, void *data,
             double *integrals, int test) {
    if (n > most_integrals) return math_out_of_range;
    if (a == b) {
        std::fill_n(integrals, n, 0.0);
        return math_success;
    }
    if (test < relative_error || test > strict_absolute_error) return math_unsupported;

    romberg_column columns[most_integrals];
    double at_a[most_integrals], at_b[most_integrals];
    callback(a, data, at_a);
    callback(b, data, at_b);
    for (int k = 0; k < n; ++k)
        columns[k].estimates[0] = (at_a[k] + at_b[k]) / 2;

    int status = math_iteration_limit;
    for (int i = 1; i <= most_halvings && status; ++i) {
        halve_panels(a, b, n, callback, data, i, columns);
        int good = 0;
        while (good < n && is_good_enough(columns[good], test, i, tolerances, good))
            ++good;
        if (i > 1 && good == n) status = math_success;
    }
    for (int k = 0; k < n; ++k)
        integrals[k] = (b - a) * columns[k].estimates[0];
    return status;
}

int normalized_vec_derivative(const vector v, const vector dv, vector unit, vector derivative) {
    double length = vector_length(v);
    bool has_direction = length >= math_zero_length;
    vector u = {0, 0, 0}, du = {0, 0, 0};
    if (has_direction) {
        scvec(1 / length, v, u);
        lincom(1 / length, dv, -dot(dv, u) / length, u, du);
    }
    if (unit) copy_vector(u, unit);
    copy_vector(du, derivative);
    return has_direction ? math_success : math_no_solution;
}
