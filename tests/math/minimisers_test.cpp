/*
 * Checks the line minimisers and those in several variables against functions whose lowest points
 * are known. A problem travels through the void pointer of a minimiser to evaluate, which logs the
 * point, computes the value, fills the vector if one is wanted and may answer with a chosen code.
 * The tests compare the returned code and the outputs with that log. Outputs preset to -99 reveal
 * whether a failing call wrote to them.
 */
#include "math/minimisers.h"

#include "math/vectors.h"

#include <gmock/gmock.h>

#include <cmath>
#include <functional>
#include <limits>
#include <random>
#include <vector>

using ::testing::DoubleNear;
using ::testing::Each;
using ::testing::ElementsAre;
using ::testing::Pointwise;

namespace {

using function = std::function<double(const double *)>;

// A function of n variables whose callback answers with a code of its own from some evaluation on.
struct problem {
    function f;
    int n = 1, code = 0, code_from = 1000000;
    int evaluations = 0;
    std::vector<std::vector<double>> visited = {};
};

// Logs the point first, so visited.back() belongs to the latest call even if that call answers
// with a code. The extra calls of f for the differences are neither logged nor counted.
int evaluate(const double *point, void *data, int mode, int, double *value, double *vector) {
    auto &task = *static_cast<problem *>(data);
    task.visited.emplace_back(point, point + task.n);
    *value = task.f(point);
    // A null vector means that the value alone is wanted. At minimiser_start the vector gets ones,
    // otherwise the gradient by central differences.
    for (int k = 0; vector && k < task.n; ++k) {
        std::vector<double> ahead(point, point + task.n), behind = ahead;
        // The step is 1e-6 up to a coordinate of 1 and 1e-3 at 1000, because a fixed tiny step
        // would drown in rounding at large coordinates.
        double step = 1e-6 * std::max(1.0, std::abs(point[k]));
        ahead[k] += step;
        behind[k] -= step;
        vector[k] = mode == minimiser_start ? 1 : (task.f(ahead.data()) - task.f(behind.data())) / (2 * step);
    }
    // Counts this call before comparing, so code_from = 1 takes effect at the first evaluation.
    return ++task.evaluations >= task.code_from ? task.code : 0;
}

// Along this line the point equals the parameter t, so the tests can compare the two directly.
const double origin[] = {0}, axis[] = {1};

struct line_bracket {
    double a = 0, b = 1, z = -99, fa = -99, fb = -99, fz = -99;
    int find(problem &task) { return mnbrak(1, origin, axis, &task, evaluate, 0, &a, &b, &z, &fa, &fb, &fz); }
};

// A curved valley with its floor along x1 = x0 * x0 and its lowest value 0 at (1, 1). At the start
// (-1.2, 1) used below it is 19.36 + 4.84 = 24.2.
double valley(const double *x) {
    return 100 * std::pow(x[1] - x[0] * x[0], 2) + std::pow(1 - x[0], 2);
}

} // namespace

TEST(LineBracket, HoldsTheLowestPointInTheMiddle) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> number(-1, 1);
    for (int i = 0; i < 3000; ++i) {
        // The parabola is lowest between 1e-4 and 1e4 away from 0, on alternating sides. The wave
        // changes the second derivative 2 by at most 0.3, so there is still a single minimum.
        double place = std::pow(10, 4 * number(random)) * (i % 2 ? 1 : -1), wave = 0.3 * number(random);
        problem task{[=](const double *t) { return std::pow(*t - place, 2) + wave * std::sin(*t); }};
        line_bracket bracket;
        ASSERT_EQ(bracket.find(task), 0);
        ASSERT_TRUE(bracket.fb <= bracket.fa && bracket.fb <= bracket.fz);
        // Positive if b lies strictly between a and z, whichever of them is larger.
        ASSERT_GT((bracket.b - bracket.a) * (bracket.z - bracket.b), 0);
        ASSERT_EQ(bracket.fb, task.f(&bracket.b));
    }
}

TEST(LineBracket, TellsWhyThereIsNone) {
    problem falls_for_ever{[](const double *t) { return -*t; }};
    line_bracket bracket;
    EXPECT_EQ(bracket.find(falls_for_ever), 30);
    EXPECT_EQ(bracket.z, -99);

    // The minimum at 50 is far from the starting points 0 and 1, so the search is still running at
    // the fifth evaluation. Code 5 becomes 30, while code 1 comes back with b taken from the point
    // just evaluated.
    for (int from = 1; from < 6; ++from) {
        problem refused{[](const double *t) { return std::pow(*t - 50, 2); }, 1, 5, from};
        EXPECT_EQ(line_bracket().find(refused), 30);
        problem accepted{refused.f, 1, 1, from};
        line_bracket at;
        EXPECT_EQ(at.find(accepted), 1);
        EXPECT_EQ(at.b, accepted.visited.back()[0]);
        EXPECT_EQ(at.fb, accepted.f(&at.b));
    }
}

TEST(LineMinimisers, FindTheMinimumOfSmoothFunctions) {
    // The lowest of the three values is at b. A bracket may also run downwards, as 5, 3, 2 does
    // around pi.
    struct {
        function f;
        double a, b, z, minimum;
    } cases[] = {
        {[](const double *t) { return std::pow(*t - 1, 2); }, 0, 0.7, 4, 1},
        {[](const double *t) { return std::cos(*t); }, 5, 3, 2, M_PI},
        {[](const double *t) { return *t - std::log(*t); }, 0.1, 2, 3, 1},
        {[](const double *t) { return std::exp(*t) - 2 * *t; }, 0, 1, 2, std::log(2)},
    };
    for (auto &c : cases) {
        for (auto minimiser : {brent, dbrent}) {
            problem task{c.f};
            double t_min, point, f_min;
            EXPECT_EQ(minimiser(1, origin, axis, c.a, c.b, c.z, &task, evaluate, 1e-5, &t_min, &point, &f_min), 0);
            EXPECT_NEAR(t_min, c.minimum, 1e-4);
            EXPECT_EQ(point, t_min);
            EXPECT_EQ(f_min, c.f(&t_min));
        }
    }
}

TEST(LineMinimisers, FollowTheCodesOfTheCallback) {
    // Result 30 leaves the outputs untouched, otherwise they describe the last evaluated point.
    // The minimisers differ on -1: brent fails with 30, dbrent ends with 0.
    struct {
        decltype(&brent) minimiser;
        int code, from, result;
    } cases[] = {{brent, 1, 2, 1},   {brent, 5, 2, 30},  {brent, 5, 1, 30}, {brent, -1, 2, 30}, {dbrent, 1, 1, 1},
                 {dbrent, -1, 1, 0}, {dbrent, -1, 2, 0}, {dbrent, 1, 2, 1}, {dbrent, 5, 2, 30}};
    for (auto &c : cases) {
        problem task{[](const double *t) { return std::pow(*t - 1, 2); }, 1, c.code, c.from};
        double t_min = -99, point = -99, f_min = -99;
        EXPECT_EQ(c.minimiser(1, origin, axis, 0, 0.5, 3, &task, evaluate, 0, &t_min, &point, &f_min), c.result);
        EXPECT_EQ(t_min, c.result == 30 ? -99 : task.visited.back()[0]);
        EXPECT_EQ(f_min, c.result == 30 ? -99 : task.f(&t_min));
    }
}

TEST(LineMinimisers, GiveUpAfter15Steps) {
    // The sharp cusp at 0.001 and the tolerance 0 keep brent from converging. One evaluation and
    // 15 steps make 16, and despite the 33 it delivers a matching t_min and f_min.
    problem steep{[](const double *t) { return std::pow(std::abs(*t - 1e-3), 0.01); }};
    double t_min, point, f_min;
    EXPECT_EQ(brent(1, origin, axis, -1e6, 1, 1e6, &steep, evaluate, 0, &t_min, &point, &f_min), 33);
    EXPECT_EQ(steep.evaluations, 16);
    EXPECT_EQ(f_min, steep.f(&t_min));
}

TEST(LineMinimisers, StayWhereTheFunctionHasAValue) {
    problem task{[](const double *t) { return *t - std::log(*t); }}; // not a number below 0
    double start = 5, direction = -4, point, f_min;
    EXPECT_EQ(linmin(1, &start, &direction, &task, evaluate, 0, 1e-5, &point, &f_min), 0);
    EXPECT_NEAR(point, 1, 1e-3);
    problem nowhere{[](const double *) { return std::nan(""); }};
    EXPECT_EQ(linmin(1, &start, &direction, &nowhere, evaluate, 0, 1e-5, &point, &f_min), 30);
}

TEST(LineMinimisers, ToleranceGetsFiner) {
    double tolerance = 0;
    // Each result goes into the next call. After 1e-4 / 9 another third would be about 3.7e-6, so
    // the lower bound 1e-5 takes over.
    for (double expected : {1e-4, 1e-4 / 3, 1e-4 / 9, 1e-5, 1e-5}) {
        tolerance = tolerance_brent(&tolerance, expected == 1e-4 ? 0 : 1);
        EXPECT_DOUBLE_EQ(tolerance, expected);
    }
}

TEST(Powell, FindsTheBottomOfBowlsAndValleys) {
    struct {
        int n;
        function f;
        std::vector<double> start, minimum;
    } cases[] = {
        {2, [](const double *x) { return std::pow(x[0] - 3, 2) + 4 * std::pow(x[1] + 1, 2); }, {0, 0}, {3, -1}},
        {2,
         [](const double *x) { return std::pow(x[0] + x[1] - 3, 2) + std::pow(x[0] - x[1], 2) / 50; },
         {9, 0},
         {1.5, 1.5}},
        {2, valley, {-1.2, 1}, {1, 1}},
        {1, [](const double *x) { return std::cosh(*x - 2); }, {0}, {2}},
    };
    for (auto &c : cases) {
        problem task{c.f, c.n};
        std::vector<double> x = c.start;
        int iterations;
        double f_min;
        // Start and result share one array, so powell has to cope with overwriting its own start.
        EXPECT_EQ(powell(c.n, x.data(), &task, evaluate, 0, 1e-12, &iterations, x.data(), &f_min), 0);
        EXPECT_THAT(x, Pointwise(DoubleNear(1e-3), c.minimum));
        EXPECT_EQ(f_min, c.f(x.data()));
        EXPECT_LT(iterations, 40);
    }
}

TEST(Powell, RandomBowlsOfManyVariables) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> number(-1, 1);
    for (int i = 0; i < 300; ++i) {
        int n = 2 + i % 8;
        std::vector<double> bottom(n), slant(n), x(n, 0.0);
        for (int k = 0; k < n; ++k)
            bottom[k] = 5 * number(random), slant[k] = number(random);
        // The squares vanish together at bottom alone, so the minimum is unique and has the value
        // 1. The mixed term couples the variables: a move along one axis shifts the best place on
        // the others.
        problem task{[&](const double *p) {
                         double sum = 0, mixed = 0;
                         for (int k = 0; k < n; ++k) {
                             sum += (k + 1) * std::pow(p[k] - bottom[k], 2);
                             mixed += slant[k] * (p[k] - bottom[k]);
                         }
                         return 1 + sum + mixed * mixed;
                     },
                     n};
        int iterations;
        double f_min;
        ASSERT_EQ(powell(n, x.data(), &task, evaluate, 0, 1e-12, &iterations, x.data(), &f_min), 0);
        ASSERT_THAT(x, Pointwise(DoubleNear(1e-3), bottom));
        // powell left its result in x; without the reset frprmn would start at the solution.
        x.assign(n, 0.0);
        std::vector<double> scale(n, 1.0);
        ASSERT_EQ(frprmn(n, x.data(), &task, evaluate, 0, 1e-12, scale.data(), &iterations, x.data(), &f_min), 0);
        ASSERT_THAT(x, Pointwise(DoubleNear(1e-3), bottom));
    }
}

TEST(SpaceMinimisers, TheCallbackEndsThem) {
    function bowl = [](const double *x) { return std::pow(x[0] - 3, 2) + std::pow(x[1] + 1, 2); };
    double start[] = {7, 8}, scale[] = {1, 1};
    // With zero tolerances the end is left to the callback, wherever in the search its code
    // arrives. Code 1 makes the last evaluated point the result, code 5 turns into 30.
    for (int from = 1; from < 30; ++from) {
        problem accepts{bowl, 2, 1, from}, refuses{bowl, 2, 5, from};
        int iterations;
        double x[2], f_min = -99;
        EXPECT_EQ(powell(2, start, &accepts, evaluate, 0, 0, &iterations, x, &f_min), 0);
        EXPECT_THAT(x, Pointwise(DoubleNear(0), accepts.visited.back())) << from;
        EXPECT_EQ(f_min, bowl(x)) << from;
        EXPECT_EQ(powell(2, start, &refuses, evaluate, 0, 0, &iterations, x, &f_min), 30);
    }
    problem accepts{bowl, 2, 1, 1}, refuses{bowl, 2, 5, 4};
    int iterations;
    double x[2], f_min;
    EXPECT_EQ(frprmn(2, start, &accepts, evaluate, 0, 0, scale, &iterations, x, &f_min), 0);
    EXPECT_THAT(x, ElementsAre(7, 8));
    EXPECT_EQ(frprmn(2, start, &refuses, evaluate, 0, 0, scale, &iterations, x, &f_min), 30);
}

TEST(SpaceMinimisers, AStartWithoutAValueIsAnError) {
    problem task{[](const double *x) { return std::log(*x); }};
    double start = -1, scale = 1, x, f_min = -99;
    int iterations;
    EXPECT_EQ(powell(1, &start, &task, evaluate, 0, 0, &iterations, &x, &f_min), 30);
    EXPECT_EQ(frprmn(1, &start, &task, evaluate, 0, 0, &scale, &iterations, &x, &f_min), 30);
    EXPECT_EQ(x, -1);
    EXPECT_EQ(f_min, -99);
}

TEST(ConjugateGradients, TheFirstStepIsAsLongAsTheScale) {
    for (double length : {1.0, 0.25}) {
        // At (7, 8) the gradient is (17, 2048), so a first step as long as the gradient would miss
        // the expected length by far.
        problem task{[](const double *x) { return 3 * x[0] + std::pow(x[1], 4) + x[0] * x[0]; }, 2};
        double start[] = {7, 8}, scale[] = {length, length}, x[2], f_min;
        int iterations;
        frprmn(2, start, &task, evaluate, 0, 0, scale, &iterations, x, &f_min);
        EXPECT_NEAR(dist_n(2, task.visited[1].data(), task.visited[2].data()), length, 1e-12);
    }
}
