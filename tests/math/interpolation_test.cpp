#include "math/interpolation.h"

#include <gmock/gmock.h>

#include <cmath>
#include <random>
#include <vector>

using ::testing::DoubleNear;
using ::testing::Each;
using ::testing::ElementsAre;
using ::testing::Pointwise;

namespace {

// A sample is one x; the basis is 1, x, x^2.
int parabola_basis(void *, const double *sample, double *basis) {
    basis[0] = 1;
    basis[1] = *sample;
    basis[2] = *sample * *sample;
    return 0;
}

} // namespace

TEST(Interpolation, AParabolaGoesThroughItsPoints) {
    double p0[] = {0, 1}, p1[] = {1, 1}, p2[] = {4, 1}, value[2], derivative[2];
    parabolic_interpolation(0, 1, 2, 2, p0, p1, p2, 1.5, value, derivative);
    EXPECT_THAT(value, ElementsAre(2.25, 1));
    EXPECT_THAT(derivative, ElementsAre(3, 0));
    parabolic_interpolation(0, 1, 2, 2, p0, p1, p2, 1.5, p0, nullptr);
    EXPECT_THAT(p0, ElementsAre(2.25, 1));
}

TEST(Interpolation, ACubicIsFoundAgainFromFourPoints) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> number(-1, 1);
    for (int i = 0; i < 2000; ++i) {
        double a = number(random), b = number(random), c = number(random), t = 2 * number(random);
        double parameters[4], points[8], value[2], derivative[2];
        for (int k = 0; k < 4; ++k) {
            double x = parameters[k] = k + number(random) / 3;
            points[2 * k] = a + x * (b + x * (c + x));
            points[2 * k + 1] = c * x;
        }
        lagrange3_interpolation(parameters, 2, points, t, value, derivative);
        ASSERT_THAT(value, ElementsAre(DoubleNear(a + t * (b + t * (c + t)), 1e-11), DoubleNear(c * t, 1e-11)));
        ASSERT_THAT(derivative, ElementsAre(DoubleNear(b + t * (2 * c + t * 3), 1e-11), DoubleNear(c, 1e-11)));
    }
}

TEST(Interpolation, EqualParametersGiveFiniteValues) {
    double parameters[] = {0, 1, 1, 2}, points[] = {0, 1, 2, 3}, value, derivative;
    lagrange3_interpolation(parameters, 1, points, 0.5, &value, &derivative);
    EXPECT_TRUE(std::isfinite(value) && std::isfinite(derivative));
}

TEST(LeastSquares, AParabolaFitsItsOwnSamples) {
    std::vector<double> samples, y, weights;
    for (int k = 0; k < 40; ++k) {
        double x = k * 0.1;
        samples.insert(samples.end(), {x, -99});
        y.push_back(3 - x + 2 * x * x);
        weights.push_back(1);
    }
    double coefficients[3];
    EXPECT_EQ(
        least_square_approximation(40, samples.data(), 2, y.data(), nullptr, 3, parabola_basis, nullptr, coefficients),
        0);
    EXPECT_THAT(coefficients, Pointwise(DoubleNear(1e-9), {3, -1, 2}));
    y[7] = 1000;
    weights[7] = 0;
    EXPECT_EQ(least_square_approximation(40, samples.data(), 2, y.data(), weights.data(), 3, parabola_basis, nullptr,
                                         coefficients),
              0);
    EXPECT_THAT(coefficients, Pointwise(DoubleNear(1e-9), {3, -1, 2}));
}

TEST(LeastSquares, AConstantBecomesTheWeightedMean) {
    auto constant = [](void *, const double *, double *basis) {
        *basis = 1;
        return 0;
    };
    double y[] = {1, 2, 6}, weights[] = {1, 1, 2}, mean;
    EXPECT_EQ(least_square_approximation(3, y, 1, y, nullptr, 1, constant, nullptr, &mean), 0);
    EXPECT_DOUBLE_EQ(mean, 3);
    EXPECT_EQ(least_square_approximation(3, y, 1, y, weights, 1, constant, nullptr, &mean), 0);
    EXPECT_DOUBLE_EQ(mean, 3.75);
}

TEST(LeastSquares, FailuresLeaveTheCoefficientsAlone) {
    double samples[] = {0, 0}, y[] = {1, 2}, coefficients[3] = {5, 5, 5};
    EXPECT_EQ(least_square_approximation(2, samples, 1, y, nullptr, 3, parabola_basis, nullptr, coefficients), 2);
    auto refuse = [](void *, const double *, double *) { return 44; };
    EXPECT_EQ(least_square_approximation(2, samples, 1, y, nullptr, 3, refuse, nullptr, coefficients), 44);
    EXPECT_THAT(coefficients, Each(5));
}

TEST(LeastSquares, TwoPointsDetermineNoParabola) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> number(-10, 10);
    for (int i = 0; i < 2000; ++i) {
        const double x[] = {number(random), number(random)}, y[] = {4, 3};
        double coefficients[3];
        ASSERT_EQ(least_square_approximation(2, x, 1, y, nullptr, 3, parabola_basis, nullptr, coefficients), 3)
            << x[0] << ' ' << x[1];
    }
}
