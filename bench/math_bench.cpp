/*
 * Times the math routines against Eigen, LAPACK or themselves at half the size. Each namespace
 * holds one subject: it builds its input outside the timed loop, runs our routine and the rival in
 * functions of their own, and hands both to compare while its constant array is initialised, so
 * that nothing else has to call them. The input comes from random_numbers, which repeats itself,
 * so both sides of a pair work on equal data. ClobberMemory after the work keeps the compiler from
 * dropping results that nobody reads.
 */
#include "compare.h"
#include "math/math.h"

#include <eigen3/Eigen/Dense>

#include <algorithm>
#include <numbers>
#include <random>
#include <vector>

namespace {

// The engine starts from the same seed in each call, so equal arguments give equal numbers, in
// this run and the next. Calls that differ only in their range draw on the same sequence too: such
// arrays are not independent of each other.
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

// The coordinates lie flat, x, y, z after one another, and points looks at the same storage as an
// array of vectors. It must be declared after coordinates, whose address it takes, and a copied
// cloud would still point into the first one.
struct cloud {
    std::vector<double> coordinates = random_numbers(3 * count, -10, 10);
    vector *points = reinterpret_cast<vector *>(coordinates.data());
    matrix4 turn4;
    matrix turn;
    cloud() {
        const vector axis = {1, 2, 3};
        // Sine and cosine are given directly: 0.36 + 0.64 = 1, so they belong to one angle and the
        // matrix keeps lengths.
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
// The mode decides how much of the matrix Eigen stores: AffineCompact has 3 rows and Affine has 4.
// Taking topRows by that number lets one template serve both comparisons.
template <int mode> void by_eigen(benchmark::State &state) {
    cloud c;
    Eigen::Transform<double, 3, mode> turn;
    turn.matrix() = Eigen::Map<Eigen::Matrix4d>(c.turn4).topRows(turn.matrix().rows());
    Eigen::Map<Eigen::Matrix3Xd> all(c.coordinates.data(), 3, count);
    for (auto _ : state) {
        // Each column is copied into a Vector3d before the product is written back to it;
        // otherwise the source and the target would be the same three numbers.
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

// Here out starts as a copy of a merely to have the right size, which is why it is declared after
// a. The products overwrite it.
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
// The factors are swapped on purpose. Eigen reads the 16 numbers column by column, and a product a
// b of matrices read by rows leaves the same numbers as b a of matrices read by columns.
void composed_by_eigen(benchmark::State &state) {
    pairs p;
    for (auto _ : state) {
        for (int i = 0; i < 16 * count; i += 16)
            Eigen::Map<Eigen::Matrix4d>(&p.out[i]) =
                Eigen::Map<Eigen::Matrix4d>(&p.b[i]) * Eigen::Map<Eigen::Matrix4d>(&p.a[i]);
        benchmark::ClobberMemory();
    }
}
// Views: a rotation, a uniform scale and a translation each. That their inverse is known beforehand to be the
// transpose, scaled, both sides make use of.
std::vector<double> views() {
    std::vector<double> numbers = random_numbers(8 * count, -1, 1), all(16 * count);
    for (int i = 0; i < count; i++) {
        // Eight numbers make a view: 0 to 2 the axis, 3 the angle, 4 the scale, 5 to 7 the
        // translation. The angle stays within 3 radians either way and the scale between 1 and 3,
        // as 2 - 0.5 = 1.5 for n[4] = -0.5, so that no view lacks an inverse.
        const double *n = &numbers[8 * i], angle = 3 * n[3];
        double *view = &all[16 * i];
        rotate_vector_matrix4(n, std::sin(angle), std::cos(angle), view);
        scale_matrix4(view, 2 + n[4], view);
        copy_vector(n + 5, view + 12);
    }
    return all;
}

void inverted(benchmark::State &state) {
    const std::vector<double> all = views();
    std::vector<double> out = all;
    for (auto _ : state) {
        for (int i = 0; i < 16 * count; i += 16)
            inv_matrix4(&all[i], &out[i]);
        benchmark::ClobberMemory();
    }
}
void inverted_by_eigen(benchmark::State &state) {
    const std::vector<double> all = views();
    std::vector<double> out = all;
    for (auto _ : state) {
        for (int i = 0; i < 16 * count; i += 16) {
            const Eigen::Map<const Eigen::Matrix4d> view(&all[i]);
            Eigen::Map<Eigen::Matrix4d> inverse(&out[i]);
            // The corner is a rotation R times a scale s, and each of its rows has the squared
            // length s * s. The transpose divided by that is R transposed over s, the inverse:
            // with s = 2, twice the rotation is divided by 4 and half of it remains.
            inverse.topLeftCorner<3, 3>() =
                view.topLeftCorner<3, 3>().transpose() / view.row(0).head<3>().squaredNorm();
            // Needs the corner just computed: from y = M x + t follows x = M⁻¹ y - M⁻¹ t.
            inverse.topRightCorner<3, 1>() = -(inverse.topLeftCorner<3, 3>() * view.topRightCorner<3, 1>());
            inverse.row(3) << 0, 0, 0, 1;
        }
        benchmark::ClobberMemory();
    }
}

const int comparisons[] = {
    compare("a thousand products of 4x4 matrices", composed, "Eigen", composed_by_eigen, 1.5),
    compare("a thousand inverses of 4x4 views", inverted, "Eigen", inverted_by_eigen, 1.5),
};

} // namespace matrices

// Declared by hand, in the Fortran manner: even the sizes go by address.
extern "C" void dgtsv_(const int *n, const int *right_sides, double *lower, double *diag, double *upper, double *b,
                       const int *stride, int *info);

// 10,000 equations, with fresh coefficients for each run because both solvers use them up.
namespace tridiagonal {

constexpr int n = 10'000;

// Copying the coefficients is timed, but is the same for both solvers. The diagonal is at least 3
// and the two neighbours together at most 2 in size, so elimination stays stable without
// exchanging rows. The right side x starts with the numbers of the diagonal and receives the
// solution.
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
        // The first row has no left neighbour and the last no right one, so these two places lie
        // outside the matrix.
        lower[0] = upper[n - 1] = 0;
        solve_3_diago_lin(n, 1, 1, lower, diag, upper, 1, x);
    });
}
void by_lapack(benchmark::State &state) {
    solved(state, [](double *lower, double *diag, double *upper, double *x) {
        // LAPACK counts the lower diagonal from the second row, hence lower + 1. With it both
        // sides solve the same equations.
        const int size = n, one = 1;
        int info;
        dgtsv_(&size, &one, lower + 1, diag, upper, x, &size, &info);
    });
}

const int comparisons[] = {
    compare("a tridiagonal system of 10,000 rows", by_elimination, "LAPACK dgtsv", by_lapack, 1.0),
};

} // namespace tridiagonal

namespace eigenvectors {

constexpr int count = 1000;

std::vector<double> symmetric_matrices() {
    std::vector<double> a = random_numbers(9 * count, -1, 1);
    for (int i = 0; i < 9 * count; i += 9) {
        // Mirrors the elements above the diagonal to those below it. Being symmetric, the matrices
        // read the same by rows and by columns, so the layout that a solver expects doesn't
        // matter.
        a[i + 3] = a[i + 1];
        a[i + 6] = a[i + 2];
        a[i + 7] = a[i + 5];
    }
    return a;
}

void by_rotations(benchmark::State &state) {
    const std::vector<double> a = symmetric_matrices();
    vector values;
    orient vectors;
    for (auto _ : state)
        for (int i = 0; i < 9 * count; i += 9) {
            benchmark::DoNotOptimize(jacobi3(&a[i], values, vectors));
            benchmark::ClobberMemory();
        }
}
void by_eigen(benchmark::State &state) {
    const std::vector<double> a = symmetric_matrices();
    for (auto _ : state)
        for (int i = 0; i < 9 * count; i += 9) {
            // The constructor already does the whole decomposition, vectors included.
            Eigen::SelfAdjointEigenSolver<Eigen::Matrix3d> solver(Eigen::Map<const Eigen::Matrix3d>(&a[i]));
            benchmark::DoNotOptimize(solver.eigenvectors().data());
            benchmark::ClobberMemory();
        }
}

const int comparisons[] = {
    compare("eigenvectors of 1000 symmetric 3x3 matrices", by_rotations, "Eigen", by_eigen, 1.0),
};

} // namespace eigenvectors

// Whole decompositions, as our call makes them.
namespace singular_values {

constexpr int count = 100;

template <int n> void by_reflections(benchmark::State &state) {
    const std::vector<double> a = random_numbers(n * n * count, -1, 1);
    double u[n * n], w[n], v[n * n];
    for (auto _ : state)
        for (int i = 0; i < n * n * count; i += n * n) {
            // The routine gets a copy in u, so that each pass over the array meets the same
            // matrices.
            std::copy_n(&a[i], n * n, u);
            benchmark::DoNotOptimize(singular_value_decomposition(u, n, n, w, v));
            benchmark::ClobberMemory();
        }
}
template <int n> void by_eigen(benchmark::State &state) {
    using square_matrix = Eigen::Matrix<double, n, n>;
    const std::vector<double> a = random_numbers(n * n * count, -1, 1);
    for (auto _ : state)
        for (int i = 0; i < n * n * count; i += n * n) {
            // Eigen may read the transpose of what our routine sees, but a matrix and its
            // transpose have the same singular values. Both full sets of vectors are asked for, to
            // make it a whole decomposition.
            Eigen::JacobiSVD<square_matrix> svd(Eigen::Map<const square_matrix>(&a[i]),
                                                Eigen::ComputeFullU | Eigen::ComputeFullV);
            benchmark::DoNotOptimize(svd.singularValues().data());
            benchmark::ClobberMemory();
        }
}

const int comparisons[] = {
    compare("singular values of 100 3x3 matrices", by_reflections<3>, "Eigen", by_eigen<3>, 1.0),
    compare("singular values of 100 6x6 matrices", by_reflections<6>, "Eigen", by_eigen<6>, 1.0),
    compare("singular values of 100 10x10 matrices", by_reflections<10>, "Eigen", by_eigen<10>, 1.0),
};

} // namespace singular_values

// Twice the corners should take little more than twice the time.
namespace triangulation {

// A ring of corners at random distances from its middle: full of splits, merges and long thin triangles.
template <int corners> void of_a_star(benchmark::State &state) {
    const std::vector<double> distances = random_numbers(corners, 1, 10);
    std::vector<tri_vertex> vertices(corners);
    std::vector<tri_edge> edges(corners);
    for (int i = 0; i < corners; i++) {
        // The angle falls steadily and no distance is below 1, so the ring never crosses itself
        // and runs clockwise with y upwards: of 10,000 corners, number 2,500 lies straight down.
        const double angle = -2 * std::numbers::pi * i / corners;
        vertices[i] = {i, distances[i] * std::cos(angle), distances[i] * std::sin(angle)};
    }
    init_w_getmem();
    start_w_getmem();
    for (auto _ : state) {
        // Links the ring anew for each run, so that every run starts from the same one. The
        // remainders close it: corner 0 follows corners - 1.
        for (int i = 0; i < corners; i++)
            edges[i] = {1, &vertices[i], &edges[(i + 1) % corners], &edges[(i + corners - 1) % corners]};
        tri_loop loop = {&edges[0], nullptr};
        std::intptr_t triangles = 0;
        // The callback can't capture anything, as it is passed as a plain function; the address of
        // the counter travels as an integer and comes back in total.
        const auto count = [](tri_edge *, std::intptr_t, std::intptr_t total) {
            ++*reinterpret_cast<std::intptr_t *>(total);
        };
        // A simple polygon without holes always falls into two triangles fewer than it has
        // corners, 9,998 for 10,000.
        if (tri_polygon(&loop, count, reinterpret_cast<std::intptr_t>(&triangles), 0) != 0 || triangles != corners - 2)
            state.SkipWithError("not all triangles");
    }
    end_w_getmem();
    destroy_w_getmem();
}

const int comparisons[] = {
    compare("triangulating 20,000 corners", of_a_star<20'000>, "10,000 corners", of_a_star<10'000>, 2.3),
};

} // namespace triangulation
