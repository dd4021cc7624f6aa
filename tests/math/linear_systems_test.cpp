#include "math/linear_systems.h"

#include "samples.h"

#include <algorithm>

using ::testing::ElementsAre;

namespace {

// What a matrix with n rows gives for x.
std::vector<double> multiply(int n, const std::vector<double> &matrix, const double *x) {
    std::vector<double> product(n);
    matrix_multiply(n, n, 1, matrix.data(), x, product.data());
    return product;
}

struct band {
    band(int n, samples &random) : lower(n), diag(n), upper(n) {
        random.fill(n, lower.data(), 1);
        random.fill(n, upper.data(), 1);
        for (double &d : diag)
            d = random.number(3, 4);
    }
    std::vector<double> lower, diag, upper;
};

// The grid as it was before solving, when the matrix is that of every system along one of its directions.
void multiply_grid(int nu, int nv, int d, int along_u, const std::vector<double> &matrix, std::vector<double> &grid) {
    const int n = along_u ? nu : nv, step = along_u ? d : nu * d;
    for (int i = 0; i < nu * nv * d; ++i) {
        if ((along_u ? i / d % nu : i / d / nu) != 0) continue; // no first element of a system
        std::vector<double> x(n);
        for (int k = 0; k < n; ++k)
            x[k] = grid[i + k * step];
        x = multiply(n, matrix, x.data());
        for (int k = 0; k < n; ++k)
            grid[i + k * step] = x[k];
    }
}

} // namespace

TEST(LinearSystems, EliminationSolvesForAllRightSides) {
    samples random;
    for (int i = 0; i < 2000; ++i) {
        const int n = i % 500 == 0 ? 300 : random.whole(1, 12), m = random.whole(1, 3);
        std::vector<double> a(n * n), x(m * n), b;
        random.fill(n * n, a.data(), 1);
        random.fill(m * n, x.data(), 1);
        for (int r = 0; r < m; ++r)
            for (double value : multiply(n, a, x.data() + r * n))
                b.push_back(value);
        std::vector<double> copy = a;
        int sign, status = solvelin_tol_m_with_det(n, m, copy.data(), b.data(), 1e-3, &sign);
        if (status != 0) continue; // no pivot was large enough
        EXPECT_THAT(b, ::testing::Pointwise(::testing::DoubleNear(1e-9), x));
        if (n <= 6) {
            EXPECT_EQ(sign, dbg_determ_n(n, a.data()) > 0 ? 1 : -1);
        }
    }
}

TEST(LinearSystems, ThePivotToleranceIsAbsolute) {
    const double small[] = {1e-5, 0, 0, 1};
    double a[4], x[] = {1, 1};
    std::copy_n(small, 4, a);
    EXPECT_EQ(solvelin(2, a, x), 1);
    std::copy_n(small, 4, a);
    EXPECT_EQ(solvelin_tol(2, a, x, 1e-9), 0);
    EXPECT_THAT(x, near({1e5, 1}, 1e-9));
}

TEST(LinearSystems, SignOfTheDeterminant) {
    const struct {
        double a[4];
        int status, sign;
    } cases[] = {
        {{0, 1, 1, 0}, 0, -1}, {{2, 0, 0, -3}, 0, -1},          {{-2, 0, 0, -3}, 0, 1},
        {{1, 2, 2, 4}, 1, 0},  {{not_a_number, 1, 1, 1}, 1, 0},
    };
    for (const auto &c : cases) {
        double a[4], x[2] = {1, 1};
        std::copy_n(c.a, 4, a);
        int sign = 9;
        EXPECT_EQ(solvelin_tol_with_det(2, a, x, 1e-9, &sign), c.status);
        EXPECT_EQ(sign, c.sign);
    }
}

TEST(LinearSystems, PositiveDefiniteOnesKeepTheirFactor) {
    double flat[] = {4, 2, 2, 1}, a[] = {4, 2, 2, 2}, x[] = {10, 6};
    EXPECT_EQ(lusimpos_decompose(2, flat), 2);
    EXPECT_EQ(lusimpos_decompose(2, a), 0);
    EXPECT_THAT(a, ElementsAre(2, 1, 1, 1));
    EXPECT_EQ(lusimpos_resolve(2, a, x, x), 0);
    EXPECT_THAT(x, ElementsAre(2, 1));

    samples random;
    for (int n = 1; n <= 40; ++n) {
        std::vector<double> root(n * n), transposed(n * n), matrix(n * n), solution(n), result(n);
        random.fill(n * n, root.data(), 1);
        for (int i = 0; i < n; ++i)
            root[i * n + i] += n;
        transpose_matrix(n, n, root.data(), transposed.data());
        matrix_multiply(n, n, n, transposed.data(), root.data(), matrix.data());
        random.fill(n, solution.data());
        std::vector<double> b = multiply(n, matrix, solution.data());
        ASSERT_EQ(lusimpos_solve(n, matrix.data(), b.data(), result.data()), 0);
        EXPECT_THAT(result, ::testing::Pointwise(::testing::DoubleNear(1e-10), solution));
    }
}

TEST(BandedSystems, SolveEveryRowOrColumnOfAGrid) {
    samples random;
    for (int i = 0; i < 1000; ++i) {
        const int nu = random.whole(1, 9), nv = random.whole(1, 9), d = random.whole(1, 3), along_u = i % 2;
        const int n = along_u ? nu : nv;
        band b(n, random);
        const bool has_corners = i % 4 < 2;
        if (n < 3 || !has_corners) b.lower[0] = 0;
        if (n < 4 || !has_corners) b.upper[n - 1] = 0;
        std::vector<double> matrix(n * n), grid(nu * nv * d), solution;
        for (int row = 0; row < n; ++row) {
            matrix[row * n + row] = b.diag[row];
            if (row > 0) matrix[row * n + row - 1] = b.lower[row];
            if (row < n - 1) matrix[row * n + row + 1] = b.upper[row];
        }
        if (n >= 3) matrix[n - 1] = b.lower[0];
        if (n >= 4) matrix[(n - 1) * n + 1] = b.upper[n - 1];
        random.fill(nu * nv * d, grid.data());
        solution = grid;
        multiply_grid(nu, nv, d, along_u, matrix, grid);
        solve_3_diago_lin(nu, nv, d, b.lower.data(), b.diag.data(), b.upper.data(), along_u, grid.data());
        EXPECT_THAT(grid, ::testing::Pointwise(::testing::DoubleNear(1e-11), solution)) << n;
    }
}

TEST(BandedSystems, MayHaveAFullFirstAndLastRow) {
    samples random;
    for (int i = 0; i < 1000; ++i) {
        const int nu = random.whole(2, 9), nv = random.whole(2, 9), d = random.whole(1, 3), along_u = i % 2;
        const int n = along_u ? nu : nv;
        band b(n, random);
        b.lower[n - 1] = 0;
        std::vector<double> first(n), last(n), matrix(n * n), grid(nu * nv * d), solution;
        random.fill(n, first.data(), 1);
        random.fill(n, last.data(), 1);
        first[0] = i % 3 ? 4 : 0;
        last[n - 1] = i % 3 ? 4 : 0;
        if (i % 3 == 0) first[n - 1] = last[0] = 4; // the first unknown stands in the last row only
        for (int row = 1; row < n - 1; ++row) {
            matrix[row * n + row - 1] = b.lower[row];
            matrix[row * n + row] = b.diag[row];
            matrix[row * n + row + 1] = b.upper[row];
        }
        std::copy(first.begin(), first.end(), matrix.begin());
        std::copy(last.begin(), last.end(), matrix.end() - n);
        random.fill(nu * nv * d, grid.data());
        solution = grid;
        multiply_grid(nu, nv, d, along_u, matrix, grid);
        solve_quasi_3_diag_lin(nu, nv, d, b.lower.data(), b.diag.data(), b.upper.data(), first.data(), last.data(),
                               along_u, grid.data());
        EXPECT_THAT(grid, ::testing::Pointwise(::testing::DoubleNear(1e-9), solution)) << n;
    }
}
