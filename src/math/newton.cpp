/*
 * Finds x where a system's residuals vanish, by solving a linearised system again and again. The
 * drivers share a loop: the callback fills F and J at x, F is turned into a step, the callback
 * sees or changes that step, and x moves by its negative. A step on which the callback ends is
 * still applied, while a code from the equations call leaves x as it was. newton and newton_n rely
 * on elimination alone; newton_mn and newt_type_quad can go on with singular values when it fails.
 */
#include "math/newton.h"

#include "base/scratch.h"
#include "math/decompositions.h"
#include "math/equations.h"
#include "math/linear_systems.h"
#include "math/math_types.h"
#include "math/transforms.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double pivot_tolerance = 1e-7;

// Turns the residuals into the step. False when there is none.
bool solve_step(int n, double *jacobian, double *residuals) {
    // F goes in and the step comes out in the same array, so a caller that needs F afterwards must
    // copy it or ask for it again.
    return solvelin_tol(n, jacobian, residuals, pivot_tolerance) == 0;
}

int status_of(int callback_code) {
    return callback_code == 1 ? math_success : callback_code;
}

} // namespace

int newton(int n, const double *start, void *data, newton_callback callback, int *iterations, double *x) {
    scratch<double> step(n), jacobian(n * n);
    copy_vector_n(n, start, x);
    int retry = 0;
    for (int i = 0; i < 30; ++i) {
        // Holds the index of the iteration under way, counted from 0, so it is 29 after the limit
        // is reached.
        if (iterations) *iterations = i;
        for (;;) {
            if (int code = callback(x, data, retry, newton_equations, i, step, jacobian)) return status_of(code);
            if (solve_step(n, jacobian, step)) break;
            if (retry) return math_singular;
            // The failed solve has used the array of F, so the callback fills both arrays again at
            // the same x. retry is not reset: a singular J in a later iteration ends the search at
            // once.
            retry = 1;
        }
        int code = callback(x, data, retry, newton_step, i, step, jacobian);
        vsub_n(n, x, step, x);
        if (code) return status_of(code);
    }
    return math_iteration_limit;
}

int newton_n(int n, newton_n_callback callback, int most_iterations, double *x) {
    scratch<double> step(n), jacobian(n * n);
    for (int i = 0; i < most_iterations; ++i) {
        int code = callback(x, step, jacobian, newton_equations);
        if (code == 0) {
            if (!solve_step(n, jacobian, step)) return math_singular;
            code = callback(x, step, jacobian, newton_step);
            vsub_n(n, x, step, x);
        }
        // Serves both calls: a code from the equations arrives here with x unmoved, one from the
        // step call after the move.
        if (code) return code == 1 ? math_success : math_no_solution;
    }
    return math_iteration_limit;
}

namespace {

// What newton_mn_find_delta works in.
struct step_solver {
    // m and n must stay the first members, because the sizes of the buffers below are taken from
    // them during initialisation.
    int m, n;
    scratch<double> singular_values{n}, v{n * n}, transposed{n * m}, normal{n * n};

    int solve(double *jacobian, const double *residuals, double *step, int *deficient) {
        return newton_mn_find_delta(m, n, jacobian, residuals, singular_values, v, transposed, normal, step, deficient);
    }
};

} // namespace

// Elimination is tried first, as it is fast. Singular values then tell which directions the equations say nothing
// about: the step has no part in them.
int newton_mn_find_delta(int m, int n, double *jacobian, const double *residuals, double *singular_values, double *v,
                         double *transposed, double *normal, double *step, int *deficient) {
    *deficient = 0;
    if (m == n) {
        // Elimination works on copies, so that J and F are still there for the singular values if
        // it fails.
        copy_vector_n(n * n, jacobian, normal);
        copy_vector_n(n, residuals, step);
    } else if (m > n) {
        // J^T J step = J^T F has the step with the least sum of squares.
        transpose_matrix(m, n, jacobian, transposed);
        matrix_multiply(n, m, n, transposed, jacobian, normal);
        matrix_multiply(n, m, 1, transposed, residuals, step);
    }
    if (m >= n && solve_step(n, normal, step)) return math_success;

    int rows = std::max(m, n);
    // With fewer equations than unknowns, rows of zeros make the matrix square. For m >= n the
    // range is empty.
    std::fill(jacobian + m * n, jacobian + rows * n, 0.0);
    // From here on jacobian holds the left singular vectors in its columns, no longer the
    // derivatives.
    if (singular_value_decomposition(jacobian, rows, n, singular_values, v) != 0) return math_no_solution;
    double largest = rect_norm_n(n, singular_values);
    std::fill_n(step, n, 0.0);
    for (int k = 0; k < n; ++k) {
        // The limit is relative: with a largest value of 1000, 1e-7 is dropped and 1e-5 is kept.
        // The negated test drops a NaN too. For m < n at least n - m values vanish, so deficient
        // is set even when the equations are independent.
        if (!(largest > 1e-9 && singular_values[k] / largest > 1e-9)) {
            *deficient = 1;
            continue;
        }
        // Projects F on left vector k, divides by the singular value and goes that far along right
        // vector k. For J = (1 1; 1 1) and F = (2, 2) the values are 2 and 0, and the step is (1,
        // 1). Padded rows have no residual and are left out.
        double part = 0;
        for (int row = 0; row < m; ++row)
            part += jacobian[row * n + k] * residuals[row];
        for (int i = 0; i < n; ++i)
            step[i] += v[i * n + k] * part / singular_values[k];
    }
    return is_finite_n(n, step) ? math_success : math_no_solution;
}

namespace {

constexpr int most_careful_steps = 100;

// Unlike in newton, 1 from the equations call does not end the search here; only the step call can
// end it with success.
bool ends_iteration(int equations_code) {
    return equations_code != 0 && equations_code != 1;
}

int status_of(int callback_code, int deficient) {
    return callback_code == 1 && deficient ? math_singular : status_of(callback_code);
}

} // namespace

int newton_mn(int m, int n, const double *start, void *data, newton_mn_callback callback, int *iterations, double *x) {
    scratch<double> step(n), residuals(m), jacobian(std::max(m, n) * n);
    step_solver solver{m, n};
    int done = 0;
    int &count = iterations ? *iterations : done;
    copy_vector_n(n, start, x);
    for (count = 0; count < most_careful_steps;) {
        int code = callback(x, data, newton_mn_equations, count, step, residuals, jacobian, 0);
        if (ends_iteration(code)) return code;
        int deficient;
        if (int error = solver.solve(jacobian, residuals, step, &deficient)) return error;
        code = callback(x, data, newton_mn_step, count, step, residuals, jacobian, deficient);
        vsub_n(n, x, step, x);
        // Counted after the move, so the caller gets the number of steps applied, including the
        // one that ended the search.
        ++count;
        if (code) return status_of(code, deficient);
    }
    return math_iteration_limit;
}

namespace {

// The step of newt_type_quad.
struct quadratic_step_solver {
    int n;
    step_solver linear{n, n};
    scratch<double> step{n}, second_step{n};
    int solutions = 0, deficient = 0;

    // Turns the residuals into the step.
    int solve(double *jacobian, double *residuals, int descriptor[3], const double *forms) {
        solutions = deficient = 0;
        if (descriptor[0] != 0) {
            // When solutions are found, the step is left in residuals. Otherwise the linear solver
            // below reads jacobian and residuals again.
            int status =
                solvequad_sys(n, jacobian, residuals, pivot_tolerance, second_step, descriptor, forms, &solutions);
            if (status == math_unsupported) return status;
            deficient = status == math_singular;
        }
        if (solutions > 0) return is_finite_n(n, residuals) ? math_success : math_no_solution;

        // Tells the callback, in the step call, that the step is a linear one. It must describe
        // its quadratic equation again in the next iteration.
        descriptor[0] = 0;
        int status = linear.solve(jacobian, residuals, step, &deficient);
        if (status == math_success) copy_vector_n(n, step, residuals);
        return status;
    }
};

} // namespace

int newt_type_quad(int n, const double *start, void *data, newt_type_quad_callback callback, int *iterations, double *x,
                   int form_count) {
    scratch<double> vector(n), jacobian(n * n), forms(n * n * std::max(form_count, 1));
    // Cleared once only: what the callback writes into forms stays there for later iterations,
    // whereas the variable in descriptor[2] goes back to -1 each time.
    std::fill(forms.begin(), forms.end(), 0.0);
    quadratic_step_solver solver{n};
    int descriptor[3] = {0, 0, -1}, done = 0;
    int &count = iterations ? *iterations : done;
    copy_vector_n(n, start, x);
    for (count = 0; count < most_careful_steps;) {
        descriptor[2] = -1;
        int code = callback(x, data, count, vector, jacobian, descriptor, forms, newton_mn_equations, nullptr, 0);
        if (ends_iteration(code)) return code;
        if (int error = solver.solve(jacobian, vector, descriptor, forms)) return error;
        // The callback can choose the other solution by copying it over vector, which is what gets
        // subtracted from x.
        double *second_step = solver.solutions == 2 ? solver.second_step.begin() : nullptr;
        code = callback(x, data, count, vector, jacobian, descriptor, forms, newton_mn_step, second_step,
                        solver.deficient);
        vsub_n(n, x, vector, x);
        ++count;
        if (code) return status_of(code, solver.deficient);
    }
    return math_iteration_limit;
}
