/*
 * Checks the Newton solvers for square systems, for systems of any shape and for systems with a
 * quadratic equation. A system_of_equations goes through the void pointer to solve_square or
 * solve_any, which fill residuals and Jacobian in one phase and judge the step in the other. Their
 * answers steer the iteration: 0 goes on, 1 accepts, other codes end it. The tests look at the
 * returned code, the iteration count, the final point and what the callbacks recorded.
 */
#include "math/newton.h"

#include "math/vectors.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <random>
#include <vector>

using ::testing::DoubleNear;
using ::testing::ElementsAre;
using ::testing::Pointwise;

namespace {

// Equations that fill residuals and J. Converged when the last step was short.
struct system_of_equations {
    int n;
    std::function<void(const double *x, double *residuals, double *jacobian)> fill;
    int code = 0, code_phase = -1, code_iteration = 0; // what to answer, when
    std::vector<int> retries = {};
    int deficient_steps = 0;

    // A planned code takes precedence over the convergence test. The equations phase passes no
    // step, so without a planned code its answer is 0 and convergence is declared in the step
    // phase alone.
    int answer(int phase, int iteration, const double *step) {
        if (phase == code_phase && iteration == code_iteration) return code;
        return step && rect_norm_n(n, step) < 1e-12;
    }
};

// vector holds the step in the newton_step phase and receives the residuals otherwise. Step calls
// return before anything is logged, so retries has one entry for each evaluation of the equations.
int solve_square(const double *x, void *data, int retry, int phase, int iteration, double *vector, double *jacobian) {
    auto &system = *static_cast<system_of_equations *>(data);
    if (phase == newton_step) return system.answer(phase, iteration, vector);
    // Logged before the fill, because a fill may read retries.back() to learn which attempt it
    // serves.
    system.retries.push_back(retry);
    system.fill(x, vector, jacobian);
    return system.answer(phase, iteration, nullptr);
}

int solve_any(const double *x, void *data, int phase, int iteration, double *step, double *residuals, double *jacobian,
              int deficient) {
    auto &system = *static_cast<system_of_equations *>(data);
    system.deficient_steps += deficient;
    if (phase == newton_mn_step) return system.answer(phase, iteration, step);
    system.fill(x, residuals, jacobian);
    return system.answer(phase, iteration, nullptr);
}

// The circle of radius 5 meets the line x + y = 7 at (3, 4) and (4, 3). The Jacobian is stored row
// by row, one row for each equation.
void circle_and_line(const double *x, double *residuals, double *jacobian) {
    residuals[0] = x[0] * x[0] + x[1] * x[1] - 25;
    residuals[1] = x[0] + x[1] - 7;
    std::copy_n(std::begin({2 * x[0], 2 * x[1], 1.0, 1.0}), 4, jacobian);
}

} // namespace

TEST(Newton, SolvesSquareSystems) {
    // At (1, 9) the residuals are 57 and 3, and subtracting the step (-0.1875, 3.1875) leads to
    // (1.1875, 5.8125). That point is already on the line, and the iteration closes in on (3, 4).
    system_of_equations system{2, circle_and_line};
    double start[] = {1, 9}, x[2];
    int iterations;
    EXPECT_EQ(newton(2, start, &system, solve_square, &iterations, x), 0);
    EXPECT_THAT(x, Pointwise(DoubleNear(1e-12), {3, 4}));
    EXPECT_LT(iterations, 8);
    EXPECT_EQ(newton(2, start, &system, solve_square, nullptr, start), 0);
    EXPECT_THAT(start, Pointwise(DoubleNear(1e-12), {3, 4}));
}

TEST(Newton, TheCallbackMayAcceptThePointItLooksAt) {
    auto line = [](const double *x, void *, int, int phase, int, double *vector, double *jacobian) {
        if (phase == newton_step) return 0;
        *vector = 2 * *x - 4;
        *jacobian = 2;
        // From 0 the residual -4 leads to 2. There the residual is 0, and code 1 ends the run at
        // iteration 1 without another step.
        return std::abs(*vector) < 1e-12 ? 1 : 0;
    };
    double start = 0, x;
    int iterations;
    EXPECT_EQ(newton(1, &start, nullptr, line, &iterations, &x), 0);
    EXPECT_EQ(x, 2);
    EXPECT_EQ(iterations, 1);
}

TEST(Newton, ASingularSystemIsAskedForMoreCareOnce) {
    system_of_equations careful{1, nullptr};
    // Without a retry the Jacobian is 0 and the system singular. With it the Jacobian is 2x, or 1
    // at x = 0, so the steps lead from 0 to 4 and on to 2.5.
    careful.fill = [&](const double *x, double *residual, double *jacobian) {
        *residual = *x * *x - 4;
        *jacobian = careful.retries.back() ? 2 * *x + (*x == 0) : 0;
    };
    double start = 0, x;
    EXPECT_EQ(newton(1, &start, &careful, solve_square, nullptr, &x), 0);
    EXPECT_NEAR(std::abs(x), 2, 1e-12);
    EXPECT_EQ(careful.retries[0], 0);
    // All evaluations after the first ask for care, so the request stays on once it was made.
    EXPECT_EQ(std::count(careful.retries.begin(), careful.retries.end(), 1), careful.retries.size() - 1);

    system_of_equations flat{1,
                             [](const double *, double *residual, double *jacobian) { *residual = 1, *jacobian = 0; }};
    EXPECT_EQ(newton(1, &start, &flat, solve_square, nullptr, &x), 10);
    EXPECT_THAT(flat.retries, ElementsAre(0, 1));
}

TEST(Newton, CodesOfTheCallbackComeBackUnchanged) {
    // The code comes at iteration 1, before the system has converged. Code 1 means accepted and is
    // reported as 0; the others pass through, even 33, which newton also returns by itself.
    for (int phase : {0, 1}) {
        for (int code : {-3, 26, 33, 1}) {
            system_of_equations system{2, circle_and_line, code, phase, 1};
            double start[] = {1, 9}, x[2];
            int iterations;
            EXPECT_EQ(newton(2, start, &system, solve_square, &iterations, x), code == 1 ? 0 : code);
            EXPECT_EQ(iterations, 1);
            if (phase == newton_mn_equations && code == 1) continue;
            EXPECT_EQ(newton_mn(2, 2, start, &system, solve_any, &iterations, x), code == 1 ? 0 : code);
        }
    }
}

TEST(Newton, GivesUpAfter30StepsOrWithoutNumbers) {
    system_of_equations rootless{1, [](const double *x, double *residual, double *jacobian) {
                                     *residual = *x * *x + 1;
                                     *jacobian = 2 * *x;
                                 }};
    double start = 0.3, x;
    EXPECT_EQ(newton(1, &start, &rootless, solve_square, nullptr, &x), 33);
    EXPECT_EQ(rootless.retries.size(), 30u);
    system_of_equations numberless{1, [](const double *, double *residual, double *jacobian) {
                                       *residual = std::nan("");
                                       *jacobian = 1;
                                   }};
    // A residual that is not a number gives 10 from newton, as a singular system does, but 30 from
    // newton_mn. Neither moves the point away from the start.
    EXPECT_EQ(newton(1, &start, &numberless, solve_square, nullptr, &x), 10);
    EXPECT_EQ(x, 0.3);
    EXPECT_EQ(newton_mn(1, 1, &start, &numberless, solve_any, nullptr, &x), 30);
    EXPECT_EQ(x, 0.3);
}

TEST(NewtonN, EndsWithTheFirstCode) {
    auto root_of_2 = [](const double *x, double *vector, double *jacobian, int phase) {
        if (phase == newton_step) return std::abs(*vector) < 1e-9 ? 1 : 0;
        *vector = *x * *x - 2;
        *jacobian = 2 * *x;
        return *x < 0 ? 7 : 0;
    };
    // From 1 the steps are about 0.5, 0.083, 0.0025, 2e-6 and 2e-12. The fifth is the first below
    // 1e-9, so a limit of 2 is too small and 9 suffices.
    double x = 1;
    EXPECT_EQ(newton_n(1, root_of_2, 0, &x), 33);
    EXPECT_EQ(newton_n(1, root_of_2, 2, &x), 33);
    EXPECT_EQ(newton_n(1, root_of_2, 9, &x), 0);
    EXPECT_NEAR(x, std::sqrt(2), 1e-15);
    x = 0;
    EXPECT_EQ(newton_n(1, root_of_2, 9, &x), 10);
    // At -1 the callback answers 7, which newton_n reports as 30, whereas newton handed such codes
    // on unchanged.
    x = -1;
    EXPECT_EQ(newton_n(1, root_of_2, 9, &x), 30);
}

TEST(NewtonMn, TooFewEquationsGetTheShortestStep) {
    system_of_equations plane{2, [](const double *x, double *residual, double *jacobian) {
                                  *residual = 3 * x[0] + 4 * x[1] - 25;
                                  jacobian[0] = 3, jacobian[1] = 4;
                              }};
    double start[] = {0, 0}, x[2];
    int iterations;
    EXPECT_EQ(newton_mn(1, 2, start, &plane, solve_any, &iterations, x), 10);
    EXPECT_THAT(x, Pointwise(DoubleNear(1e-12), {3, 4}));
    EXPECT_EQ(iterations, 2);
    EXPECT_EQ(plane.deficient_steps, 2);
}

// The centre and the radius of a circle from many points near it.
TEST(NewtonMn, TooManyEquationsGetTheLeastSquares) {
    // Twelve points around (5, -1), 30 degrees apart, with radii 1.99 and 2.01 in turn. The
    // deviations cancel in the sums over the circle, so the best fit is exactly that centre with
    // radius 2.
    system_of_equations circle{3, [](const double *x, double *residuals, double *jacobian) {
                                   for (int i = 0; i < 12; ++i, jacobian += 3) {
                                       double angle = i * M_PI / 6, noise = i % 2 ? 0.01 : -0.01;
                                       double dx = x[0] - 5 - (2 + noise) * std::cos(angle);
                                       double dy = x[1] + 1 - (2 + noise) * std::sin(angle);
                                       double distance = std::hypot(dx, dy);
                                       residuals[i] = distance - x[2];
                                       jacobian[0] = dx / distance, jacobian[1] = dy / distance, jacobian[2] = -1;
                                   }
                               }};
    double start[] = {4, 0, 1}, x[3];
    EXPECT_EQ(newton_mn(12, 3, start, &circle, solve_any, nullptr, x), 0);
    EXPECT_THAT(x, Pointwise(DoubleNear(1e-9), {5, -1, 2}));
    EXPECT_EQ(circle.deficient_steps, 0);
}

// J step stays nearest to F, and no part of the step is without effect.
TEST(NewtonMn, StepsSolveRandomSystemsOfAnyShape) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> number(-1, 1);
    for (int i = 0; i < 3000; ++i) {
        int m = 1 + i % 6, n = 1 + i / 6 % 6, deficient;
        std::vector<double> jacobian(std::max(m, n) * n), residuals(m), step(n), w(n), v(n * n), work(n * m),
            normal(n * n);
        std::generate_n(jacobian.begin(), m * n, [&] { return number(random); });
        std::generate(residuals.begin(), residuals.end(), [&] { return number(random); });
        if (i % 5 == 0) std::copy_n(jacobian.begin(), n, jacobian.begin() + (m - 1) * n);
        std::vector<double> a = jacobian;
        ASSERT_EQ(newton_mn_find_delta(m, n, jacobian.data(), residuals.data(), w.data(), v.data(), work.data(),
                                       normal.data(), step.data(), &deficient),
                  0);
        // rest is what J step leaves of F. The step is a least squares solution exactly if the
        // transposed Jacobian times rest, summed up in gradient, is zero.
        std::vector<double> rest = residuals, gradient(n);
        for (int row = 0; row < m; ++row)
            rest[row] -= dot_n(n, &a[row * n], step.data());
        for (int row = 0; row < m; ++row)
            lincom_n(n, 1, gradient.data(), rest[row], &a[row * n], gradient.data());
        // Nearly singular matrices give long steps and larger rounding errors, so the limit grows
        // with the square of the length.
        double length = 1 + veclen_n(n, step.data());
        ASSERT_LT(rect_norm_n(n, gradient.data()), 1e-9 * length * length) << m << " equations, " << n << " unknowns";
        bool has_equal_rows = i % 5 == 0 && m > 1;
        // With more equations than unknowns a repeated row does no harm: 3 equations for 2
        // unknowns still leave 2 different rows.
        ASSERT_EQ(deficient, m < n || (m == n && has_equal_rows));
    }
}

namespace {

// As circle_and_line, with the circle solved exactly if described.
int solve_circle(const double *x, void *data, int iteration, double *vector, double *jacobian, int descriptor[3],
                 double *forms, int phase, double *second_step, int) {
    bool describe = *static_cast<bool *>(data);
    if (phase == newton_mn_step) {
        EXPECT_EQ(second_step != nullptr, describe && iteration == 0);
        return rect_norm_n(2, vector) < 1e-12;
    }
    circle_and_line(x, vector, jacobian);
    descriptor[0] = describe && iteration == 0;
    descriptor[1] = 0;
    // For a step d to subtract, the circle reads J d - d * d = F with no remainder, hence -1 on
    // the diagonal of its form.
    forms[0] = forms[3] = -1;
    return 0;
}

} // namespace

TEST(NewtonWithQuadratic, SolvesTheQuadraticEquationInOneStep) {
    for (bool describe : {true, false}) {
        double start[] = {1, 9}, x[2];
        int iterations;
        EXPECT_EQ(newt_type_quad(2, start, &describe, solve_circle, &iterations, x, 1), 0);
        // Product 12 and sum 7 hold for (3, 4) and (4, 3) alike, so either root of the quadratic
        // equation will do.
        EXPECT_NEAR(x[0] * x[1], 12, 1e-9);
        EXPECT_NEAR(x[0] + x[1], 7, 1e-12);
        EXPECT_EQ(iterations <= 2, describe);
    }
}

TEST(NewtonWithQuadratic, OneQuadraticEquationIsAllItTakes) {
    auto two = [](const double *, void *, int, double *vector, double *, int descriptor[3], double *, int, double *,
                  int) {
        vector[0] = vector[1] = 0;
        // Two quadratic equations are refused with 13, and the result is the start.
        descriptor[0] = 2;
        return 0;
    };
    double start[] = {1, 9}, x[2];
    EXPECT_EQ(newt_type_quad(2, start, nullptr, two, nullptr, x, 2), 13);
    EXPECT_THAT(x, ElementsAre(1, 9));
}
