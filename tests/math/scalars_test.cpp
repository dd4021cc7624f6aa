#include "math/scalars.h"

#include "samples.h"
#include "support/captured_output.h"

#include <numbers>

using ::testing::ElementsAre;
using ::testing::HasSubstr;

namespace {

constexpr double pi = std::numbers::pi;

double moved_near(double reference, double v, double period) {
    adjust_mod_period(reference, &v, period);
    return v;
}

} // namespace

TEST(Scalars, EqualityIsRelative) {
    const struct {
        double a, b;
        int equal;
    } cases[] = {
        {0, 1e-31, 1},         {0, 1e-29, 0},        {1e-29, 1e-29, 1},       {1e20, 1e20 + 1e7, 1},
        {1e20, 1e20 + 1e9, 0}, {1, 1 + 1e-13, 1},    {infinite, infinite, 1}, {infinite, 5, 0},
        {5, infinite, 0},      {not_a_number, 1, 0}, {1e-20, -1e-20, 0},
    };
    for (const auto &[a, b, equal] : cases)
        EXPECT_EQ(floating_equal(a, b), equal) << a << " " << b;
    EXPECT_EQ(float_equal_eps(100, 101, 0.01), 1);
    EXPECT_EQ(float_equal_eps(100, 101.1, 0.01), 0);
    EXPECT_EQ(floating_within_range(1 + 1e-13, 0, 1), 1);
    EXPECT_EQ(floating_within_range(1 + 1e-9, 0, 1), 0);
}

TEST(Scalars, Rounding) {
    const struct {
        double x;
        int up, nearest, truncated, whole;
    } cases[] = {
        {2, 2, 2, 2, 1},
        {2.1, 3, 2, 2, 0},
        {2.5, 3, 3, 2, 0},
        {-2.5, -2, -2, -2, 0},
        {-2.6, -2, -3, -2, 0},
        {0.49999999999999994, 1, 0, 0, 0},
        {3.0000000000001, 4, 3, 3, 1},
        {1e-13, 1, 0, 0, 1},
        {1e12, 2147483647, 2147483647, 1234567890, 1},
        {-infinite, -2147483648, -2147483648, -1234567890, 0},
        {not_a_number, 0, 0, 0, 0},
    };
    for (const auto &[x, up, nearest, truncated, whole] : cases) {
        SCOPED_TRACE(x);
        EXPECT_EQ(iceil(x), up);
        EXPECT_EQ(ceil2(x), up);
        EXPECT_EQ(i_nearest(x), nearest);
        EXPECT_EQ(mr_double_to_int(x), truncated);
        EXPECT_EQ(is_whole(x), whole);
    }
    EXPECT_EQ(sign(0), -1);
    EXPECT_EQ(sign(1e-300), 1);
}

TEST(Scalars, PowersAndBinomials) {
    EXPECT_EQ(ipower(2, -3), 0.125);
    EXPECT_EQ(ipower(-3, 5), -243);
    EXPECT_EQ(ipower(0, 0), 1);
    EXPECT_EQ(ipower(1, -2147483647 - 1), 1);
    EXPECT_EQ(binomial_coeff(5, 2), 10);
    EXPECT_EQ(binomial_coeff(3, 5), 0);
    for (int n = 1; n <= 50; ++n)
        for (int k = 1; k <= n; ++k)
            EXPECT_EQ(binomial_coeff(n, k), binomial_coeff(n - 1, k - 1) + binomial_coeff(n - 1, k));
}

TEST(Scalars, GuardedFunctions) {
    EXPECT_EQ(divide_eps(1, 1e-10), 1e9);
    EXPECT_EQ(divide_eps(1, -5), 1e9);
    EXPECT_EQ(divide_eps(-1, 4), -0.25);
    EXPECT_EQ(divide_eps(-1, 0), 1e9);
    EXPECT_EQ(qel_acos(1 + 5e-14), 0);
    EXPECT_EQ(qel_acos(-1 - 5e-14), pi);
    EXPECT_TRUE(std::isnan(qel_acos(1 + 1e-12)));
    EXPECT_EQ(qel_sqrt(-5e-14), 0);
    EXPECT_TRUE(std::isnan(qel_sqrt(-1)));
    double v = -1e-12;
    EXPECT_EQ(make_nonzero(&v, 1e-9), 1);
    EXPECT_EQ(v, 1e-9);
    EXPECT_EQ(make_nonzero(&v, 1e-9), 0);
}

TEST(Periods, MoveAValueNextToItsReference) {
    const struct {
        double reference, v, period, moved;
    } cases[] = {
        {0, 7, 2, -1},           {0, 1, 2, -1}, {0, -1, 2, -1}, {0, 1001, 2, -1},           {100, 0.25, 1, 100.25},
        {0, 0.7, 2, 0.7},        {0, 7, 0, 7},  {0, 7, -1, 7},  {0, infinite, 1, infinite}, {1e30, 5, 1, 5},
        {not_a_number, 5, 1, 5},
    };
    for (const auto &[reference, v, period, moved] : cases)
        EXPECT_EQ(moved_near(reference, v, period), moved) << v << " near " << reference;
}

TEST(Periods, StayInTheirWindowAndMoveByWholePeriods) {
    samples random;
    for (int i = 0; i < 5000; ++i) {
        double reference = random.number(-50, 50), period = random.number(0.1, 10);
        double v = random.number(-1, 1) * std::pow(10, random.number(-3, 25)), moved = moved_near(reference, v, period);
        EXPECT_GE(moved, reference - period / 2);
        EXPECT_LT(moved, reference - period / 2 + period);
        EXPECT_NEAR(std::remainder(v - moved, period), 0, 1e-12 + 1e-15 * std::abs(v));
    }
}

TEST(Periods, FarValuesAndBadPeriodsAreReported) {
    diagnostic_mode reports;
    EXPECT_THAT(printed_by([] { moved_near(0, 7, 0); }), HasSubstr("zero period"));
    moved_near(0, 1001, 2); // the only report of its kind in a process may be over by now
    EXPECT_EQ(printed_by([] { moved_near(0, 1001, 2); }), "");
}

TEST(Angles, TurnIntoTheFirstTurn) {
    const struct {
        double angle, turned;
    } cases[] = {
        {-0.5, 2 * pi - 0.5}, {2 * pi, 0}, {7, 7 - 2 * pi}, {-1e-20, 0}, {1, 1}, {-0.0, 0},
    };
    for (const auto &[angle, turned] : cases) {
        EXPECT_DOUBLE_EQ(range_0_360(angle), turned);
        EXPECT_FALSE(std::signbit(range_0_360(angle)));
    }
    double far = range_0_360(1e300);
    EXPECT_TRUE(far >= 0 && far < 2 * pi);
    EXPECT_DOUBLE_EQ(deg_to_rad(180), pi);
    EXPECT_DOUBLE_EQ(rad_to_deg(grad_to_rad(100)), 90);
    EXPECT_DOUBLE_EQ(rad_to_grad(pi), 200);
}

TEST(Angles, OfAVectorInThePlane) {
    const double down[] = {0, -1}, tiny[] = {1e-10, 0}, unknown[] = {1, not_a_number};
    double angle = 5;
    EXPECT_EQ(vec_to_angle(down, &angle), 0);
    EXPECT_DOUBLE_EQ(angle, 1.5 * pi);
    EXPECT_EQ(vec_to_angle(tiny, &angle), math_out_of_range);
    EXPECT_EQ(angle, 0);
    EXPECT_EQ(vec_to_angle(unknown, &angle), math_out_of_range);
}

TEST(Angles, BetweenVectorsAboutAnAxis) {
    const vector x = {1, 0, 0}, y = {0, 1, 0}, z = {0, 0, 1}, down = {0, 0, -1};
    EXPECT_DOUBLE_EQ(ang2vect(z, x, y), pi / 2);
    EXPECT_DOUBLE_EQ(ang2vect(down, x, y), 1.5 * pi);
    EXPECT_DOUBLE_EQ(ang2vect(x, x, y), 1.5 * pi);
    EXPECT_EQ(ang2vect(z, x, x), 0);
}

TEST(Angles, OfATriangle) {
    const struct {
        double a, b, c;
        int status;
        double angle;
    } cases[] = {
        {3, 4, pi / 2, 0, std::asin(0.8)},
        {2, 2, 0, 0, pi / 2},
        {1, 2, 0, 0, pi},
        {2, 1, 0, 0, 0},
        {2, 1, pi, 0, 0},
        {0, 1, 1, 26, -1},
        {1, 1, 4, 26, -1},
        {1, 1, not_a_number, 26, -1},
    };
    for (const auto &[a, b, c, status, expected] : cases) {
        double angle = -1;
        EXPECT_EQ(get_ang_b(a, b, c, &angle), status);
        EXPECT_DOUBLE_EQ(angle, expected);
    }
    samples random;
    for (int i = 0; i < 2000; ++i) {
        double a = random.number(0.1, 10), b = random.number(0.1, 10), c = random.number(0.01, pi - 0.01);
        if (i % 2) b = a / std::cos(c = random.number(0.01, 1.5)); // a right angle
        double angle_b, angle_a;
        ASSERT_EQ(get_ang_b(a, b, c, &angle_b), 0);
        ASSERT_EQ(get_ang_b(b, a, c, &angle_a), 0);
        EXPECT_NEAR(angle_a + angle_b + c, pi, 1e-12);
        if (i % 2) {
            EXPECT_NEAR(angle_b, pi / 2, 1e-12);
        }
    }
}

TEST(Angles, EqualAndSupplementary) {
    const struct {
        double first, second; // degrees
        int same;
    } cases[] = {
        {30, 30, 1}, {30, 31, 0}, {30, 150, -1}, {100, 110, -1}, {0, 0, 1}, {0, 180, -1}, {180, 180, 1}, {0, 30, 0},
    };
    for (const auto &[first, second, same] : cases) {
        double one = deg_to_rad(first), two = deg_to_rad(second);
        const vector a = {1, 0, 0}, b = {std::cos(one), std::sin(one), 0}, c = {0, 2, 0},
                     d = {0, std::cos(two), -std::sin(two)};
        EXPECT_EQ(same_angle(a, b, c, d), same) << first << " and " << second;
    }
}

TEST(Angles, EulerAnglesMakeUpTheRotation) {
    samples random;
    for (int i = 0; i < 2000; ++i) {
        const double x = random.number(-3, 3), y = random.number(-1.5, 1.5), z = random.number(-3, 3);
        const orient about_x = {1, 0, 0, 0, std::cos(x), -std::sin(x), 0, std::sin(x), std::cos(x)},
                     about_y = {std::cos(y), 0, std::sin(y), 0, 1, 0, -std::sin(y), 0, std::cos(y)},
                     about_z = {std::cos(z), -std::sin(z), 0, std::sin(z), std::cos(z), 0, 0, 0, 1};
        orient m;
        double angles[3];
        matrix_x_matrix(about_x, about_y, m);
        matrix_x_matrix(m, about_z, m);
        euler_angles(m, angles);
        EXPECT_THAT(angles, near({x, y, z}, 1e-10));
    }
    // Rounding may carry the sine past 1.
    const orient up = {0, 0, 1.0000000000000002, 1, 0, 0, 0, 1, 0};
    double angles[3];
    euler_angles(up, angles);
    EXPECT_THAT(angles, near({0, pi / 2, pi / 2}));
    euler_angles(up, nullptr);
}
