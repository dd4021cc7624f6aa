#include "math/calculus.h"

#include "math/vectors.h"

#include <gmock/gmock.h>

#include <cmath>
#include <functional>
#include <random>
#include <vector>

using ::testing::DoubleNear;
using ::testing::ElementsAre;
using ::testing::Pointwise;

namespace {

struct limit_problem {
    std::function<double(double)> value;
    double tolerance = 1e-11;
    int errors_from = 99; // the j at which values can't be had any more
    std::vector<double> steps = {};
};

// Two values: A(h) and 3 A(h).
int evaluate_limit(int mode, double h, void *data, double *values, double *correction, int j) {
    auto &problem = *static_cast<limit_problem *>(data);
    if (mode == limit_test) return rect_norm_n(2, correction) < problem.tolerance ? 0 : 33;
    if (j >= problem.errors_from) return 71;
    problem.steps.push_back(h);
    values[0] = problem.value(h);
    values[1] = 3 * values[0];
    return 0;
}

using integrands = std::vector<std::function<double(double)>>;

void evaluate_integrands(double x, void *data, double *values) {
    for (auto &f : *static_cast<integrands *>(data))
        *values++ = f(x);
}

} // namespace

TEST(Limit, IsFoundFarFromStepZero) {
    struct {
        std::function<double(double)> value;
        double limit;
    } cases[] = {
        {[](double h) { return std::expm1(h) / h; }, 1},
        {[](double h) { return std::sin(h) / h; }, 1},
        {[](double h) { return std::pow(1 + h, 1 / h); }, M_E},
        {[](double) { return 7; }, 7},
    };
    for (auto &c : cases) {
        limit_problem problem{c.value};
        double result[2];
        EXPECT_EQ(limit(2, evaluate_limit, &problem, 0.5, result), 0);
        EXPECT_THAT(result, ElementsAre(DoubleNear(c.limit, 1e-10), DoubleNear(3 * c.limit, 1e-10)));
        EXPECT_GT(problem.steps.back(), 1e-4);
    }
}

TEST(Limit, ErrorsThatShrinkWithTheRootOfTheStepNeedQuarters) {
    limit_problem problem{[](double h) { return 2 + std::sqrt(h) + h; }};
    double result[2];
    EXPECT_EQ(limit(2, evaluate_limit, &problem, 1, result), 0);
    EXPECT_NEAR(result[0], 2, 1e-10);
    EXPECT_EQ(problem.steps[problem.steps.size() - 2], 4 * problem.steps.back());
}

TEST(Limit, TheBestEstimateIsStoredWhateverHappens) {
    double result[2] = {5, 5};
    limit_problem stops_early{[](double h) { return 1 + h; }, -1, 3};
    EXPECT_EQ(limit(2, evaluate_limit, &stops_early, 1, result), 71);
    EXPECT_THAT(result, ElementsAre(1, 3));
    limit_problem never_starts{[](double h) { return 1 + h; }, 0, 0};
    EXPECT_EQ(limit(2, evaluate_limit, &never_starts, 1, result), 71);
    EXPECT_THAT(result, ElementsAre(0, 0));
    limit_problem never_satisfied{[](double h) { return 1 + h; }, -1};
    EXPECT_EQ(limit(2, evaluate_limit, &never_satisfied, 1, result), 33);
    EXPECT_EQ(never_satisfied.steps.size(), 21u);
    limit_problem grows{[](double h) { return 1 / h; }};
    EXPECT_EQ(limit(2, evaluate_limit, &grows, 1, result), 33);
    EXPECT_EQ(grows.steps.size(), 10u);
}

TEST(Integrals, MeetTheirTolerances) {
    integrands functions = {[](double x) { return x * x; }, [](double x) { return std::exp(x); },
                            [](double x) { return 1 / (1 + x * x); }, [](double x) { return -x * x; }};
    double tolerances[] = {1e-10, 1e-10, 1e-10, 1e-10}, integrals[4];
    for (int test = relative_error; test <= strict_absolute_error; ++test) {
        EXPECT_EQ(many_int(0, 1, 4, tolerances, evaluate_integrands, &functions, integrals, test), 0) << test;
        EXPECT_THAT(integrals, Pointwise(DoubleNear(1e-10), {1 / 3.0, M_E - 1, M_PI / 4, -1 / 3.0})) << test;
    }
    EXPECT_EQ(many_int(1, 0, 4, tolerances, evaluate_integrands, &functions, integrals, 0), 0);
    EXPECT_NEAR(integrals[0], -1 / 3.0, 1e-10);
}

TEST(Integrals, AFunctionWithoutToleranceHoldsNothingUp) {
    integrands functions = {[](double x) { return x; }, [](double x) { return std::sqrt(x); }};
    double tolerances[] = {1e-10, 1e-10}, integrals[2];
    EXPECT_EQ(many_int(0, 1, 2, tolerances, evaluate_integrands, &functions, integrals, strict_absolute_error), 33);
    EXPECT_THAT(integrals, ElementsAre(DoubleNear(0.5, 1e-12), DoubleNear(2 / 3.0, 1e-5)));
    tolerances[1] = 0;
    EXPECT_EQ(many_int(0, 1, 2, tolerances, evaluate_integrands, &functions, integrals, strict_absolute_error), 0);
}

TEST(Integrals, WrongRequestsLeaveTheOutputsAlone) {
    integrands functions = {[](double) { return 1; }};
    double tolerance = 1e-9, integral = 5;
    EXPECT_EQ(many_int(0, 1, 21, &tolerance, evaluate_integrands, &functions, &integral, 0), 26);
    EXPECT_EQ(many_int(0, 1, 1, &tolerance, evaluate_integrands, &functions, &integral, 7), 13);
    EXPECT_EQ(integral, 5);
    EXPECT_EQ(many_int(2, 2, 1, &tolerance, evaluate_integrands, &functions, &integral, 0), 0);
    EXPECT_EQ(integral, 0);
}

TEST(UnitVectorDerivative, IsTheChangeForASmallStep) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> coordinate(-2, 2);
    for (int i = 0; i < 1000; ++i) {
        vector v, dv, ahead, behind, unit, derivative, difference;
        for (int k = 0; k < 3; ++k)
            v[k] = coordinate(random), dv[k] = coordinate(random);
        if (vector_length(v) < 0.3) continue;
        ASSERT_EQ(normalized_vec_derivative(v, dv, unit, derivative), 0);
        move_point(v, 1e-5, dv, ahead);
        move_point(v, -1e-5, dv, behind);
        normalize_vector(ahead, ahead);
        normalize_vector(behind, behind);
        vsub3(ahead, behind, difference);
        scvec(0.5e5, difference, difference);
        ASSERT_THAT(derivative, Pointwise(DoubleNear(1e-6), difference));
        ASSERT_EQ(normalized_vec_derivative(v, dv, v, dv), 0);
        ASSERT_THAT(v, Pointwise(DoubleNear(0), unit));
        ASSERT_THAT(dv, Pointwise(DoubleNear(0), derivative));
    }
}

TEST(UnitVectorDerivative, AShortVectorHasNone) {
    vector short_one = {5e-10, 0, 0}, dv = {1, 1, 1}, unit = {5, 5, 5}, derivative = {5, 5, 5};
    EXPECT_EQ(normalized_vec_derivative(short_one, dv, unit, derivative), 30);
    EXPECT_THAT(unit, ElementsAre(0, 0, 0));
    EXPECT_THAT(derivative, ElementsAre(0, 0, 0));
    vector not_a_number = {std::nan(""), 0, 0};
    EXPECT_EQ(normalized_vec_derivative(not_a_number, dv, nullptr, derivative), 30);
    EXPECT_THAT(derivative, ElementsAre(0, 0, 0));
}
