#include "compare.h"
#include "math/math.h"

#include <eigen3/Eigen/Dense>

#include <algorithm>
#include <random>
#include <vector>

namespace {

std::vector<double> random_numbers(int count, double low, double high) {
    std::mt19937_64 engine(7);
    std::uniform_real_distribution<double> number(low, high);
    std::vector<double> numbers(count);
    for (double &n : numbers)
        n = number(engine);
    return numbers;
}

} // namespace

// A million points, in place. The transform is a rotation, so that the points stay in reach however often it is
// applied.
namespace points {

constexpr int count = 1'000'000;

struct cloud {
    std::vector<double> coordinates = random_numbers(3 * count, -10, 10);
    vector *points = reinterpret_cast<vector *>(coordinates.data());
    matrix4 turn4;
    matrix turn;
    cloud() {
        const vector axis = {1, 2, 3};
        rotate_vector_matrix4(axis, 0.6, 0.8, turn4);
        matrix4_to_matrix(turn4, turn);
    }
};

void by_matrix(benchmark::State &state) {
    cloud c;
    for (auto _ : state) {
        transform_point_array(c.turn, c.points, count);
        benchmark::ClobberMemory();
    }
}
void by_matrix4(benchmark::State &state) {
    cloud c;
    for (auto _ : state) {
        array_x_matrix4(c.turn4, c.points, count);
        benchmark::ClobberMemory();
    }
}
template <int mode> void by_eigen(benchmark::State &state) {
    cloud c;
    Eigen::Transform<double, 3, mode> turn;
    turn.matrix() = Eigen::Map<Eigen::Matrix4d>(c.turn4).topRows(turn.matrix().rows());
    Eigen::Map<Eigen::Matrix3Xd> all(c.coordinates.data(), 3, count);
    for (auto _ : state) {
        for (int i = 0; i < count; ++i)
            all.col(i) = turn * Eigen::Vector3d(all.col(i));
        benchmark::ClobberMemory();
    }
}
const int comparisons[] = {
    compare("a million points by a 3x4 transform", by_matrix, "Eigen", by_eigen<Eigen::AffineCompact>, 1.0),
    compare("a million points by a 4x4 matrix", by_matrix4, "Eigen", by_eigen<Eigen::Affine>, 1.0),
};

} // namespace points

namespace matrices {

constexpr int count = 1000;

struct pairs {
    std::vector<double> a = random_numbers(16 * count, -1, 1), b = random_numbers(16 * count, -2, 2), out = a;
};

void composed(benchmark::State &state) {
    pairs p;
    for (auto _ : state) {
        for (int i = 0; i < 16 * count; i += 16)
            matrix4_x_matrix4(&p.a[i], &p.b[i], &p.out[i]);
        benchmark::ClobberMemory();
    }
}
void composed_by_eigen(benchmark::State &state) {
    pairs p;
    for (auto _ : state) {
        for (int i = 0; i < 16 * count; i += 16)
            Eigen::Map<Eigen::Matrix4d>(&p.out[i]) =
                Eigen::Map<Eigen::Matrix4d>(&p.b[i]) * Eigen::Map<Eigen::Matrix4d>(&p.a[i]);
        benchmark::ClobberMemory();
    }
}
void inverted(benchmark::State &state) {
    pairs p;
    for (auto _ : state) {
        for (int i = 0; i < 16 * count; i += 16)
            inv_matrix4(&p.a[i], &p.out[i]);
        benchmark::ClobberMemory();
    }
}
void inverted_by_eigen(benchmark::State &state) {
    pairs p;
    for (auto _ : state) {
        for (int i = 0; i < 16 * count; i += 16)
            Eigen::Map<Eigen::Matrix4d>(&p.out[i]) = Eigen::Map<Eigen::Matrix4d>(&p.a[i]).inverse();
        benchmark::ClobberMemory();
    }
}

const int comparisons[] = {
    compare("a thousand products of 4x4 matrices", composed, "Eigen", composed_by_eigen, 1.0),
    compare("a thousand inverses of 4x4 matrices", inverted, "Eigen", inverted_by_eigen, 1.0),
};

} // namespace matrices

extern "C" void dgtsv_(const int *n, const int *right_sides, double *lower, double *diag, double *upper, double *b,
                       const int *stride, int *info);

// 10,000 equations, with fresh coefficients for each run because both solvers use them up.
namespace tridiagonal {

constexpr int n = 10'000;

template <class Solve> void solved(benchmark::State &state, Solve solve) {
    const std::vector<double> off = random_numbers(n, -1, 1), middle = random_numbers(n, 3, 4);
    std::vector<double> lower(n), diag(n), upper(n), x(n);
    for (auto _ : state) {
        std::copy(off.begin(), off.end(), lower.begin());
        std::copy(off.begin(), off.end(), upper.begin());
        std::copy(middle.begin(), middle.end(), diag.begin());
        std::copy(middle.begin(), middle.end(), x.begin());
        solve(lower.data(), diag.data(), upper.data(), x.data());
        benchmark::ClobberMemory();
    }
}
void by_elimination(benchmark::State &state) {
    solved(state, [](double *lower, double *diag, double *upper, double *x) {
        lower[0] = upper[n - 1] = 0;
        solve_3_diago_lin(n, 1, 1, lower, diag, upper, 1, x);
    });
}
void by_lapack(benchmark::State &state) {
    solved(state, [](double *lower, double *diag, double *upper, double *x) {
        const int size = n, one = 1;
        int info;
        dgtsv_(&size, &one, lower + 1, diag, upper, x, &size, &info);
    });
}

const int comparisons[] = {
    compare("a tridiagonal system of 10,000 rows", by_elimination, "LAPACK dgtsv", by_lapack, 1.0),
};

} // namespace tridiagonal
