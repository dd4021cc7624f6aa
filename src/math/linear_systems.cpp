#include "math/linear_systems.h"

#include "base/scratch.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>

// Elimination. Rows are exchanged by exchanging their pointers.

namespace {

// The row from j downwards that is largest in column j; the first of equal ones.
int find_pivot(int n, double *const *rows, int j) {
    int best = j;
    for (int i = j + 1; i < n; ++i)
        if (std::abs(rows[i][j]) > std::abs(rows[best][j])) best = i;
    return best;
}

// Gives row j the pivot 1 and clears the column below it.
void eliminate(int n, int m, double *const *rows, double *right_sides, int j) {
    double *pivot_row = rows[j], factor = 1 / pivot_row[j];
    for (int column = j; column < n; ++column)
        pivot_row[column] *= factor;
    for (int r = 0; r < m; ++r)
        right_sides[r * n + j] *= factor;
    for (int i = j + 1; i < n; ++i) {
        double *row = rows[i], head = row[j];
        if (head == 0) continue;
        for (int column = j + 1; column < n; ++column)
            row[column] -= head * pivot_row[column];
        for (int r = 0; r < m; ++r)
            right_sides[r * n + i] -= head * right_sides[r * n + j];
    }
}

void substitute_back(int n, double *const *rows, double *x) {
    for (int i = n - 2; i >= 0; --i)
        for (int column = i + 1; column < n; ++column)
            x[i] -= rows[i][column] * x[column];
}

} // namespace

int solvelin_tol_m_with_det(int n, int m, double *matrix, double *right_sides, double tolerance, int *sign) {
    scratch<double *> rows(n);
    for (int i = 0; i < n; ++i)
        rows[i] = matrix + static_cast<std::ptrdiff_t>(i) * n;
    int determinant = 1;
    if (sign) *sign = 0;
    for (int j = 0; j < n; ++j) {
        int pivot = find_pivot(n, rows, j);
        if (!(std::abs(rows[pivot][j]) > tolerance)) return 1;
        if (pivot != j) {
            std::swap(rows[pivot], rows[j]);
            for (int r = 0; r < m; ++r)
                std::swap(right_sides[r * n + pivot], right_sides[r * n + j]);
            determinant = -determinant;
        }
        if (rows[j][j] < 0) determinant = -determinant;
        eliminate(n, m, rows, right_sides, j);
    }
    for (int r = 0; r < m; ++r)
        substitute_back(n, rows, right_sides + r * n);
    if (!is_finite_n(n * m, right_sides)) return 1;
    if (sign) *sign = determinant;
    return 0;
}

int solvelin_tol_m(int n, int m, double *matrix, double *right_sides, double tolerance) {
    return solvelin_tol_m_with_det(n, m, matrix, right_sides, tolerance, nullptr);
}

int solvelin_tol_with_det(int n, double *matrix, double *right_side, double tolerance, int *sign) {
    return solvelin_tol_m_with_det(n, 1, matrix, right_side, tolerance, sign);
}

int solvelin_tol(int n, double *matrix, double *right_side, double tolerance) {
    return solvelin_tol_m(n, 1, matrix, right_side, tolerance);
}

int solvelin(int n, double *matrix, double *right_side) {
    return solvelin_tol(n, matrix, right_side, 1e-4);
}

// Cholesky. The matrix becomes U above the diagonal and its mirror image below: the original is U^T U.

int lusimpos_decompose(int n, double *matrix) {
    for (int i = 0; i < n; ++i) {
        double *row = matrix + static_cast<std::ptrdiff_t>(i) * n;
        const double rounding = 1e-15 * n * row[i]; // what can be left of a pivot that is 0
        for (int k = 0; k < i; ++k)
            for (int j = i; j < n; ++j)
                row[j] -= row[k] * matrix[k * n + j];
        if (!(row[i] >= std::max(1e-18, rounding))) return i + 1;
        row[i] = std::sqrt(row[i]);
        for (int j = i + 1; j < n; ++j)
            matrix[j * n + i] = row[j] /= row[i];
    }
    return 0;
}

int lusimpos_resolve(int n, const double *factor, const double *b, double *x) {
    for (int i = 0; i < n; ++i) {
        const double *row = factor + static_cast<std::ptrdiff_t>(i) * n;
        double rest = b[i];
        for (int k = 0; k < i; ++k)
            rest -= row[k] * x[k];
        x[i] = rest / row[i];
    }
    for (int i = n - 1; i >= 0; --i) {
        const double *row = factor + static_cast<std::ptrdiff_t>(i) * n;
        double rest = x[i];
        for (int k = i + 1; k < n; ++k)
            rest -= row[k] * x[k];
        x[i] = rest / row[i];
    }
    return 0;
}

int lusimpos_solve(int n, double *matrix, const double *b, double *x) {
    int status = lusimpos_decompose(n, matrix);
    return status ? status : lusimpos_resolve(n, matrix, b, x);
}

// Banded systems. Elimination uses up the coefficients, so that every step is done for all systems of the grid before
// the next one.

namespace {

// The right sides of all systems: equation i of each is one of runs x length doubles.
struct right_sides {
    right_sides(int nu, int nv, int d, int along_u, double *grid)
        : n(along_u ? nu : nv), runs(along_u ? nv : 1), length(along_u ? d : nu * d), grid(grid),
          step(along_u ? d : static_cast<std::ptrdiff_t>(nu) * d), run_step(static_cast<std::ptrdiff_t>(nu) * d) {}

    // work(double &x, double &y) for the right sides x of equation i and y of equation k.
    template <class Work> void for_each(int i, int k, Work work) const {
        double *x = grid + i * step, *y = grid + k * step;
        if (runs == 1 && length == 3) { // one curve in space, without a loop
            work(x[0], y[0]);
            work(x[1], y[1]);
            work(x[2], y[2]);
            return;
        }
        for (int run = 0; run < runs; ++run, x += run_step, y += run_step)
            for (int j = 0; j < length; ++j)
                work(x[j], y[j]);
    }
    void scale(int i, double factor) const {
        for_each(i, i, [=](double &x, double &) { x *= factor; });
    }
    // Adds equation k, times a factor, to equation i.
    void add(int i, double factor, int k) const {
        for_each(i, k, [=](double &x, double &y) { x += factor * y; });
    }

    int n, runs, length;
    double *grid;
    std::ptrdiff_t step, run_step;
};

// Without corner terms, elimination starts at both ends and meets in the middle: each pivot waits for the one before
// it, and so two of them are made at a time. Rows that are done are divided by their pivot.
void solve_band(const right_sides &b, double *lower, const double *diag, double *upper) {
    int i = 0, k = b.n - 1;
    double pivot_of_i = diag[i], pivot_of_k = diag[k];
    const auto eliminate = [&](int row, double *towards, const double *back, int next, double *pivot) {
        const double inverse = 1 / *pivot;
        *pivot = diag[next] - back[next] * towards[row] * inverse;
        b.add(next, -back[next] * inverse, row);
        towards[row] *= inverse;
        b.scale(row, inverse);
    };
    for (; i + 1 < k; ++i, --k) {
        eliminate(i, upper, lower, i + 1, &pivot_of_i);
        eliminate(k, lower, upper, k - 1, &pivot_of_k);
    }
    if (i < k) eliminate(i, upper, lower, k, &pivot_of_i);
    b.scale(k, 1 / (pivot_of_i + pivot_of_k - diag[k])); // this row has lost something to both sides
    if (i < k) b.add(i, -upper[i], k);
    while (i > 0) {
        --i;
        ++k;
        b.add(i, -upper[i], i + 1);
        b.add(k, -lower[k], k - 1);
    }
}

void solve(const right_sides &b, double *lower, double *diag, double *upper) {
    const int last = b.n - 1;
    if (last < 0) return;
    if (lower[0] == 0 && upper[last] == 0) return solve_band(b, lower, diag, upper);
    // In the rows that are done, lower holds what the row has in the last column. corner is what the last row has in
    // the column at hand: elimination moves it to the right until it meets the band. Rows are divided by their pivot
    // last of all, so that nothing waits for these divisions.
    double corner = last >= 3 ? upper[last] : 0, pivot = diag[0];
    for (int i = 0; i < last; ++i) {
        double factor = lower[i + 1] / pivot, next_pivot = diag[i + 1] - factor * upper[i];
        b.add(i + 1, -factor, i);
        lower[i + 1] = -factor * lower[i];
        if (i + 2 == last) upper[i + 1] += std::exchange(lower[i + 1], 0);
        if (corner != 0 && i > 0) {
            double corner_factor = corner / pivot;
            diag[last] -= corner_factor * lower[i];
            b.add(last, -corner_factor, i);
            corner = -corner_factor * upper[i];
            if (i + 2 == last) lower[last] += std::exchange(corner, 0);
        }
        upper[i] /= pivot;
        if (lower[i] != 0) lower[i] /= pivot;
        b.scale(i, 1 / pivot);
        pivot = next_pivot;
    }
    b.scale(last, 1 / pivot);
    for (int i = last - 1; i >= 0; --i) {
        b.add(i, -upper[i], i + 1);
        if (lower[i] != 0) b.add(i, -lower[i], last);
    }
}

} // namespace

void solve_3_diago_lin(int nu, int nv, int d, double *lower, double *diag, double *upper, int along_u, double *grid) {
    solve({nu, nv, d, along_u, grid}, lower, diag, upper);
}

void solve_quasi_3_diag_lin(int nu, int nv, int d, double *sub, double *diag, double *super, double *first,
                            double *last, int along_u, double *grid) {
    right_sides b(nu, nv, d, along_u, grid);
    const int end = b.n - 1, inner = b.n - 2;
    if (end < 1) return;
    if (inner > 0) {
        // Which sums of the inner rows clear the first and the last row between their ends? Their factors solve the
        // transposed inner system.
        scratch<double> lower(inner), middle(inner), upper(inner), factors(2 * inner);
        for (int r = 0; r < inner; ++r) {
            lower[r] = r > 0 ? super[r] : 0;
            middle[r] = diag[r + 1];
            upper[r] = r + 1 < inner ? sub[r + 2] : 0;
            factors[2 * r] = -first[r + 1];
            factors[2 * r + 1] = -last[r + 1];
        }
        solve_3_diago_lin(inner, 1, 2, lower, middle, upper, 1, factors);
        for (int r = 0; r < inner; ++r) {
            b.add(0, factors[2 * r], r + 1);
            b.add(end, factors[2 * r + 1], r + 1);
        }
        first[0] += sub[1] * factors[0];
        last[0] += sub[1] * factors[1];
        first[end] += super[inner] * factors[2 * inner - 2];
        last[end] += super[inner] * factors[2 * inner - 1];
    }
    // Two equations are left for the first and the last unknown; the one with more of the first unknown goes first.
    if (std::abs(last[0]) > std::abs(first[0])) {
        std::swap(first[0], last[0]);
        std::swap(first[end], last[end]);
        b.for_each(0, end, [](double &x, double &y) { std::swap(x, y); });
    }
    if (last[0] != 0) {
        double factor = last[0] / first[0];
        b.add(end, -factor, 0);
        last[end] -= factor * first[end];
    }
    sub[0] = first[end];
    diag[0] = first[0];
    diag[end] = last[end];
    super[0] = super[end] = 0;
    solve(b, sub, diag, super);
}
