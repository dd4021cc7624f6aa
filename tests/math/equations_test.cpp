#include "math/equations.h"

#include "samples.h"

#include <algorithm>
#include <numbers>

namespace {

constexpr double pi = std::numbers::pi;

} // namespace

TEST(QuadraticEquation, KindsOfRoots) {
    const struct {
        double a, b, c, eps;
        int kind;
        double roots[2];
    } cases[] = {
        {1, -3, 2, 1e-9, quadratic_two_roots, {2, 1}},
        {-1, 3, -2, 1e-9, quadratic_two_roots, {1, 2}},
        {1, 2, 1, 1e-9, quadratic_double, {-1, 9}},
        {1, 0, 1, 1e-9, quadratic_complex, {0, 1}},
        {0, 2, 1, 1e-9, quadratic_linear, {-0.5, 9}},
        {0, 0, 1e-12, 1e-9, quadratic_every_root, {9, 9}},
        {0, 0, 1, 1e-9, quadratic_no_root, {9, 9}},
        {1, 0, 0, 0, quadratic_two_roots, {0, 0}},
        {1, not_a_number, 0, 1e-9, quadratic_no_root, {9, 9}},
        {1, -1e8, 1, 1e-9, quadratic_two_roots, {1e8, 1e-8}}, // no digits are lost
        {1, 1e8, 1, 1e-9, quadratic_two_roots, {-1e-8, -1e8}},
    };
    for (const auto &c : cases) {
        double roots[2] = {9, 9};
        int kind = -1;
        solve_quadratic(c.a, c.b, c.c, c.eps, roots, &kind);
        EXPECT_EQ(kind, c.kind);
        EXPECT_DOUBLE_EQ(roots[0], c.roots[0]);
        EXPECT_DOUBLE_EQ(roots[1], c.roots[1]);
    }
}

TEST(TrigonometricEquation, KindsOfSolutions) {
    struct equation {
        double a, b, c;
        int count;
        double t[2];
    };
    const equation cosine_first[] = {
        {1, 0, 0, 2, {-pi / 2, pi / 2}},  {0, 1, -1, 1, {pi / 2, pi / 2}},
        {0, 1, 1, 1, {-pi / 2, -pi / 2}}, {0, 0, 0, 0, {9, 9}},
        {3, 4, 5.1, 0, {9, 9}},           {1, not_a_number, 0, 0, {9, 9}},
    };
    for (const equation &e : cosine_first) {
        double t[2] = {9, 9};
        EXPECT_EQ(solve_for_theta(e.a, e.b, e.c, t), e.count);
        std::sort(t, t + 2);
        EXPECT_THAT(t, near(e.t));
    }
    const equation sine_first[] = {
        {1, 0, 1, 1, {pi / 2, 9}},
        {1, 0, 0.5, 2, {pi / 6, 5 * pi / 6}},
        {0, 0, 0, 3, {9, 9}},
        {0, 0, 1, 0, {9, 9}},
        {1, 0, -1, 1, {1.5 * pi, 9}},
        {1, 1, 2, 0, {9, 9}},
        {1, not_a_number, 0, 0, {9, 9}},
    };
    for (const equation &e : sine_first) {
        double t[2] = {9, 9};
        EXPECT_EQ(solve_trig_equ(e.a, e.b, e.c, t), e.count);
        EXPECT_THAT(t, near(e.t));
    }
}

TEST(TrigonometricEquation, SolutionsSolve) {
    samples random;
    for (int i = 0; i < 5000; ++i) {
        double factors[2], t[2];
        random.fill(2, factors, 5);
        const double a = factors[0], b = factors[1], c = random.number(-5, 5), excess = c * c - a * a - b * b;
        const int solvable = excess < 0 ? 2 : excess == 0;
        ASSERT_EQ(solve_for_theta(a, b, c, t), solvable);
        for (int k = 0; k < solvable; ++k) {
            EXPECT_NEAR(a * std::cos(t[k]) + b * std::sin(t[k]) + c, 0, 1e-12);
            EXPECT_LE(std::abs(t[k]), pi);
        }
        ASSERT_EQ(solve_trig_equ(a, b, c, t), solvable);
        for (int k = 0; k < solvable; ++k) {
            EXPECT_NEAR(a * std::sin(t[k]) + b * std::cos(t[k]), c, 1e-12);
            EXPECT_TRUE(t[k] >= 0 && t[k] < 2 * pi);
        }
    }
}

TEST(QuadraticSystem, BothSolutionsSolve) {
    samples random;
    int solved = 0;
    for (int i = 0; i < 2000; ++i) {
        const int n = random.whole(1, 10), o = random.whole(0, n - 1);
        std::vector<double> a(n * n), q(n * n), known(n), b(n), first, second(n);
        random.fill(n * n, a.data(), 1);
        random.fill(n * n, q.data(), 1);
        random.fill(n, known.data(), 1);
        auto residuals = [&](const std::vector<double> &x) {
            std::vector<double> r(n), qx(n);
            matrix_multiply(n, n, 1, a.data(), x.data(), r.data());
            matrix_multiply(n, n, 1, q.data(), x.data(), qx.data());
            r[o] += dot_n(n, x.data(), qx.data());
            vsub_n(n, r.data(), b.data(), r.data());
            return r;
        };
        b = residuals(known);
        first = b;
        int descriptor[] = {1, o, i % 3 - 1 + (i % 3 == 2 ? n : 0)}, count;
        if (solvequad_sys(n, a.data(), first.data(), 1e-6, second.data(), descriptor, q.data(), &count) != 0) continue;
        ++solved;
        double size = 1 + rect_norm_n(n, first.data()), tolerance = 1e-6 * size * size;
        EXPECT_LT(rect_norm_n(n, residuals(first).data()), tolerance);
        if (count == 2) {
            EXPECT_LT(rect_norm_n(n, residuals(second).data()), 1e-6 * (1 + dot_n(n, second.data(), second.data())));
            EXPECT_LT(std::min(dist_n(n, first.data(), known.data()), dist_n(n, second.data(), known.data())), 1e-6);
        }
    }
    EXPECT_GT(solved, 1900);
}

TEST(QuadraticSystem, AToleranceOfNothingStillKnowsZero) {
    // linear x + q x^2 = b
    const struct {
        double linear, q, b;
        int count;
        double x[2];
    } cases[] = {{2, 0, 6, 1, {3, 9}}, {0, 1, 0, 1, {0, 9}}, {0, 1, 4, 2, {-2, 2}}};
    for (const auto &c : cases) {
        double x[2] = {c.b, 9};
        int descriptor[] = {1, 0, -1}, count;
        EXPECT_EQ(solvequad_sys(1, &c.linear, x, 0, x + 1, descriptor, &c.q, &count), 0);
        EXPECT_EQ(count, c.count);
        EXPECT_THAT(x, near(c.x));
    }
}

TEST(QuadraticSystem, SaysWhyThereIsNoSolution) {
    const double a[] = {0, 0, 1, 0}, none[4] = {}, singular[4] = {};
    double b[] = {0, 5}, second[2];
    int count = 7, two_equations[] = {2, 0, 0}, descriptor[] = {1, 0, 0};
    EXPECT_EQ(solvequad_sys(2, a, b, 1e-9, second, two_equations, none, &count), math_unsupported);
    EXPECT_EQ(b[1], 5);
    // x = 5 and nothing about y: the solution nearest to the origin.
    EXPECT_EQ(solvequad_sys(2, a, b, 1e-9, second, descriptor, none, &count), math_singular);
    EXPECT_EQ(count, 1);
    EXPECT_THAT(b, near({5, 0}));
    EXPECT_EQ(descriptor[2], -1); // x could not be the free unknown
    EXPECT_EQ(solvequad_sys(2, singular, b, 1e-9, second, descriptor, none, &count), math_singular);
    EXPECT_EQ(count, 0);
}
