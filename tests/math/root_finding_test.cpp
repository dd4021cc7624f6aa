#include "math/root_finding.h"

#include "base/growable_array.h"

#include <gmock/gmock.h>

#include <cmath>
#include <functional>
#include <limits>
#include <random>
#include <vector>

using ::testing::ElementsAre;

namespace {

// A function with its derivative; accepts x when f(x) is below accepted.
struct slope_problem {
    std::function<double(double)> f, derivative;
    double accepted = 0;
    std::vector<double> visited = {};
};

int evaluate_slope(double x, void *data, int iteration, double *f, double *derivative, double *tolerance) {
    auto &problem = *static_cast<slope_problem *>(data);
    EXPECT_EQ(iteration, problem.visited.size());
    problem.visited.push_back(x);
    *f = problem.f(x);
    *derivative = problem.derivative(x);
    *tolerance = 1e-12;
    return std::abs(*f) < problem.accepted;
}

struct root_problem {
    std::function<double(double)> f;
    double tolerance = 1e-12;
    int evaluations = 0, steps = 0;
};

int evaluate_root(double x, double *f, int mode, void *data, double step, int) {
    auto &problem = *static_cast<root_problem *>(data);
    if (mode == root_test) {
        ++problem.steps;
        return std::abs(step) > problem.tolerance;
    }
    ++problem.evaluations;
    *f = problem.f(x);
    return 0;
}

int stop_with_77(double x, double *f, int mode, void *, double, int) {
    *f = x;
    return mode == root_test ? 77 : 0;
}

struct stretch {
    double first, last;
    int probes = 0;
};

int lies_in_stretch(double x, void *data) {
    auto &wanted = *static_cast<stretch *>(data);
    ++wanted.probes;
    return x >= wanted.first && x <= wanted.last;
}

} // namespace

TEST(BracketedNewton, FindsRootsFromFarAndNear) {
    struct {
        const char *name;
        std::function<double(double)> f, derivative;
        double start, root;
    } cases[] = {
        {"line", [](double x) { return 2 * x - 4; }, [](double) { return 2.0; }, 0, 2},
        {"cube root of 2", [](double x) { return x * x * x - 2; }, [](double x) { return 3 * x * x; }, 1, std::cbrt(2)},
        {"a curve that throws Newton's method out", [](double x) { return std::atan(x - 3); },
         [](double x) { return 1 / (1 + (x - 3) * (x - 3)); }, 6, 3},
        {"steps in a circle", [](double x) { return x * x * x - 2 * x + 2; }, [](double x) { return 3 * x * x - 2; }, 0,
         -1.7692923542386314},
    };
    for (auto &c : cases) {
        slope_problem problem{c.f, c.derivative};
        double root = -99;
        EXPECT_EQ(bracketed_newton(evaluate_slope, &problem, c.start, &root), 0) << c.name;
        EXPECT_NEAR(root, c.root, 1e-9) << c.name;
    }
}

TEST(BracketedNewton, SaysWhyThereIsNoRoot) {
    double root = -99;
    slope_problem level{[](double) { return 1; }, [](double) { return 0; }};
    EXPECT_EQ(bracketed_newton(evaluate_slope, &level, 0, &root), 10);
    EXPECT_EQ(level.visited.size(), 1u);
    slope_problem always_above{[](double x) { return x * x + 1; }, [](double x) { return 2 * x; }};
    EXPECT_EQ(bracketed_newton(evaluate_slope, &always_above, 1, &root), 33);
    EXPECT_EQ(always_above.visited.size(), 50u);
    slope_problem no_number{[](double) { return std::nan(""); }, [](double) { return 1; }};
    EXPECT_EQ(bracketed_newton(evaluate_slope, &no_number, 1, &root), 30);
    auto refuse = [](double, void *, int, double *, double *, double *) { return -5; };
    EXPECT_EQ(bracketed_newton(refuse, nullptr, 1, &root), -5);
    EXPECT_EQ(root, -99);
}

// What the callback has worked out there belongs to the root.
TEST(BracketedNewton, AnAcceptedPointIsTheRoot) {
    slope_problem falling{[](double x) { return x * x * x - x + 0.01; }, [](double x) { return 3 * x * x - 1; }, 0.05};
    double root;
    ASSERT_EQ(bracketed_newton(evaluate_slope, &falling, 0.7, &root), 0);
    EXPECT_EQ(root, falling.visited.back());
    EXPECT_LT(std::abs(falling.f(root)), 0.05);
}

TEST(FindRoot, LooksAtTheEndsFirst) {
    root_problem line{[](double x) { return x; }};
    double root = -99;
    EXPECT_EQ(findroot(evaluate_root, &root, 0, 1, &line), 0);
    EXPECT_EQ(root, 0);
    EXPECT_EQ(findroot(evaluate_root, &root, -1, 0, &line), 0);
    EXPECT_EQ(root, 0);
    EXPECT_EQ(findroot(evaluate_root, &root, 1, 2, &line), 30);
    EXPECT_EQ(root, 1);
    EXPECT_EQ(findroot(evaluate_root, &root, 1e-200, 2e-200, &line), 30);
    EXPECT_EQ(line.steps, 0);
}

TEST(FindRoot, ConvergesFastOnSmoothFunctions) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> place(-3, 3), slope(0.1, 4);
    for (int i = 0; i < 2000; ++i) {
        double zero = place(random), a = slope(random), b = slope(random);
        root_problem problem{[=](double x) { return a * (x - zero) + b * (std::exp(x) - std::exp(zero)); }};
        double root;
        ASSERT_EQ(findroot(evaluate_root, &root, i % 2 ? -4 : 4, i % 2 ? 4 : -4, &problem), 0);
        ASSERT_NEAR(root, zero, 1e-11);
        ASSERT_LE(problem.steps, 20);
    }
}

TEST(FindRoot, EndsWithTheCodeOfTheCallback) {
    double root;
    EXPECT_EQ(findroot(stop_with_77, &root, -2, 1, nullptr), 77);
    EXPECT_EQ(root, -0.5);
    auto refuse = [](double, double *, int, void *, double, int) { return 5; };
    EXPECT_EQ(findroot(refuse, &root, 3, 4, nullptr), 5);
    EXPECT_EQ(root, 3);
}

TEST(FindRoot, GivesUpAfter29Steps) {
    root_problem never_satisfied{[](double x) { return x < 0.3 ? -1 : 1; }, -1};
    double root;
    EXPECT_EQ(findroot(evaluate_root, &root, 0, 1, &never_satisfied), 33);
    EXPECT_EQ(never_satisfied.steps, 29);
    EXPECT_NEAR(root, 0.3, 1e-8);
}

TEST(RootsInInterval, EachComesWithItsDirection) {
    root_problem wave{[](double x) { return std::cos(x); }};
    double *roots = nullptr;
    int *kinds = nullptr;
    EXPECT_EQ(find_roots_in_interval(evaluate_root, &wave, 0, 10, 1, &roots, &kinds), 0);
    ASSERT_EQ(xar_count_func(&roots), 3);
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(roots[i], (i + 0.5) * M_PI, 1e-9);
    EXPECT_THAT(xar_elements(kinds), ElementsAre(0, 1, 0));
    xar_free(&roots);
    xar_free(&kinds);
}

TEST(RootsInInterval, ARootOnABorderCountsForBothPieces) {
    root_problem line{[](double x) { return x - 1; }};
    double *roots = nullptr;
    EXPECT_EQ(find_roots_in_interval(evaluate_root, &line, 0, 2, 1, &roots, nullptr), 0);
    EXPECT_THAT(xar_elements(roots), ElementsAre(1, 1));
    xar_free(&roots);
}

TEST(RootsInInterval, AnErrorKeepsTheRootsFoundSoFar) {
    double *roots = nullptr;
    auto fail_beyond_2 = [](double x, double *f, int mode, void *, double step, int) {
        *f = x - 0.5;
        return mode == root_test ? std::abs(step) > 1e-9 : x > 2 ? 9 : 0;
    };
    EXPECT_EQ(find_roots_in_interval(fail_beyond_2, nullptr, 0, 4, 1, &roots, nullptr), 9);
    EXPECT_THAT(xar_elements(roots), ElementsAre(0.5));
    for (double length : {0.0, 1e-12, std::nan("")})
        EXPECT_EQ(find_roots_in_interval(fail_beyond_2, nullptr, 0, 4, length, &roots, nullptr), 26) << length;
    EXPECT_EQ(find_roots_in_interval(fail_beyond_2, nullptr, 1, 1, 1, &roots, nullptr), 0);
    EXPECT_EQ(xar_count_func(&roots), 1);
    xar_free(&roots);
}

TEST(FindSubinterval, BothEndsAreWithinTheTolerance) {
    struct {
        stretch wanted;
        double first, last;
    } cases[] = {{{0.3, 0.6}, 0.3, 0.6}, {{-1, 0.6}, 0, 0.6}, {{0.3, 9}, 0.3, 1}, {{0.9, 0.95}, 0.9, 0.95}};
    for (auto &c : cases) {
        double start, end;
        ASSERT_EQ(find_subinterval(0, 1, lies_in_stretch, &c.wanted, 1e-3, &start, &end), 0);
        EXPECT_NEAR(start, c.first, 1e-3);
        EXPECT_NEAR(end, c.last, 1e-3);
        EXPECT_TRUE(lies_in_stretch(start, &c.wanted) && lies_in_stretch(end, &c.wanted));
    }
}

TEST(FindSubinterval, AnEmptyStretchIsGivenUpAfter31Probes) {
    stretch nowhere{2, 3};
    double start = -99, end = -99;
    EXPECT_EQ(find_subinterval(0, 1, lies_in_stretch, &nowhere, 1e-3, &start, &end), 4);
    EXPECT_EQ(nowhere.probes, 31);
    stretch one_point{0.5, 0.5};
    EXPECT_EQ(find_subinterval(0, 1, lies_in_stretch, &one_point, 1e-3, &start, &end), 4);
    EXPECT_EQ(start, -99);
}
