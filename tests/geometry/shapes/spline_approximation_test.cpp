/*
 * Fits splines to functions given as callbacks and measures how far the result strays from them.
 * Each callback writes a point and a derivative for a parameter from 0 to 1 and returns 0, or a
 * code that is to end the fit. The well-behaved ones test closeness, parameters by length and
 * comparison by direction, and the others test how a fit gives up. The fit gets starting
 * parameters, often just the two ends, a tolerance and a limit on its passes.
 */
#include "base/growable_array.h"
#include "geometry/curves/splines.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/curve_deformation.h"
#include "geometry/shapes/spline_approximation.h"
#include "math/samples.h"

#include <numbers>

using namespace testing;

namespace {

constexpr double whole_turn = 2 * std::numbers::pi;

// One turn of radius 5 that climbs by 3. The derivative is by t, hence the factor whole_turn, and
// its length is the same everywhere, about 31.6, which is also the length of the curve.
int helix(double t, void *, vector point, vector derivative) {
    const double a = whole_turn * t;
    put_3d_vector(5 * std::cos(a), 5 * std::sin(a), 3 * t, point);
    put_3d_vector(-5 * whole_turn * std::sin(a), 5 * whole_turn * std::cos(a), 3, derivative);
    return 0;
}

// Crosses the line between its ends in the middle.
int wave(double t, void *, vector point, vector derivative) {
    // At t = 0.5 the point is (pi, 0), exactly on the chord from (0, 0) to (2 pi, 0). A fit that
    // looked at the middle alone would take the curve for straight.
    put_3d_vector(whole_turn * t, std::sin(whole_turn * t), 0, point);
    put_3d_vector(whole_turn, whole_turn * std::cos(whole_turn * t), 0, derivative);
    return 0;
}

int line(double t, void *calls, vector point, vector derivative) {
    // The user pointer must point to an int, which counts how often the function is evaluated.
    ++*static_cast<int *>(calls);
    put_3d_vector(3 * t, t, 0, point);
    put_3d_vector(3, 1, 0, derivative);
    return 0;
}

// The derivative gives no hint of the step at 0.3, and a continuous spline can't follow it however
// many points it gets.
int jump(double t, void *, vector point, vector derivative) {
    put_3d_vector(t, t < 0.3 ? 0 : 1, 0, point);
    put_3d_vector(1, 0, 0, derivative);
    return 0;
}

// Fails in the second half alone, so the fit meets the code after some calls have succeeded.
int broken(double t, void *, vector, vector) {
    return t > 0.5 ? 77 : 0;
}

// Reports success but gives no number, so the fit has to notice this by itself.
int without_values(double, void *, vector point, vector) {
    put_3d_vector(not_a_number, 0, 0, point);
    return 0;
}

const double ends[] = {0, 1};

} // namespace

TEST(SplineApproximation, SplineStaysNearTheFunction) {
    for (const curve_function function : {helix, wave})
        for (const int kind : {spline_free_ends, spline_both_tangents}) {
            const owned<spline> found(alloc_spline());
            ASSERT_EQ(approx_fcn_with_spline(found.get(), kind, 2, ends, function, nullptr, 1e-3, -1), 0);
            // Keeps the fit from reaching its tolerance by sheer number of points.
            EXPECT_LT(xar_count_func(&found->points), 70);
            // The 501 places are not those the fit looked at, so half as much again as its
            // tolerance is allowed between them.
            for (int i = 0; i <= 500; ++i) {
                vector wanted;
                function(i / 500., nullptr, wanted, nullptr);
                EXPECT_LT(dist(eval(found.get(), i / 500.).point, wanted), 1.5e-3) << i;
            }
        }
}

TEST(SplineApproximation, ParametersMayBeLengths) {
    const owned<spline> found(alloc_spline());
    const double params[] = {0, 0.4, 1};
    ASSERT_EQ(approx_fcn_with_spline_low(found.get(), spline_both_tangents, 3, params, helix, nullptr, 1e-3, -1,
                                         approx_safe_chord_lengths),
              0);
    for (int i = 0; i <= 100; ++i) {
        const evaluated at = eval(found.get(), i / 100.);
        EXPECT_NEAR(vector2d_length(at.point), 5, 1.5e-3);
        // The derivative is by a parameter from 0 to 1, so its length is the speed times the last
        // parameter. A quotient near 1 means that the spline's own parameters measure length, and
        // the last one is then about 31.6.
        EXPECT_NEAR(vector_length(at.first) / *xar_last(&found->params), 1, 0.01);
    }
}

TEST(SplineApproximation, DirectionsMayBeComparedInstead) {
    const owned<spline> found(alloc_spline());
    ASSERT_EQ(approx_vec_fld_with_spline(found.get(), spline_both_tangents, 2, ends, helix, nullptr, 0.01, -1), 0);
    for (int i = 0; i <= 100; ++i) {
        vector point, direction;
        helix(i / 100., nullptr, point, direction);
        EXPECT_TRUE(vec_field_dir_test(eval(found.get(), i / 100.).first, direction, 0.015)) << i;
    }
    // Sense and length don't matter, so back agrees with x. The vector turned is off by about 0.1,
    // ten times what is allowed. A zero vector has no direction and agrees with nothing but
    // another zero vector.
    const vector zero = {}, x = {1, 0, 0}, back = {-3, 0, 0}, turned = {1, 0.1, 0};
    EXPECT_TRUE(vec_field_dir_test(x, back, 0.01));
    EXPECT_FALSE(vec_field_dir_test(x, turned, 0.01));
    EXPECT_FALSE(vec_field_dir_test(x, zero, 0.01));
    EXPECT_TRUE(vec_field_dir_test(zero, zero, 0.01));
}

TEST(SplineApproximation, StraightLineNeedsNoPass) {
    const owned<spline> found(alloc_spline());
    int calls = 0;
    EXPECT_EQ(approx_fcn_with_spline(found.get(), spline_free_ends, 2, ends, line, &calls, 1e-6, 1), 0);
    EXPECT_EQ(xar_count_func(&found->points), 2);
    // Two points must do, and the fit may spend no more than five evaluations on finding that out.
    EXPECT_LE(calls, 5);
}

TEST(SplineApproximation, WhatCantBeFollowedEnds) {
    const struct {
        curve_function function;
        // The helix can't be brought within 1e-4 in two passes, which gives 33, yet with no passes
        // at all the same helix counts as a success. The code 77 comes from the function and must
        // arrive unchanged.
        int most_passes, code;
    } cases[] = {{jump, -1, 33}, {helix, 2, 33}, {helix, 0, 0}, {broken, -1, 77}, {without_values, -1, 26}};
    for (const auto &[function, most_passes, code] : cases) {
        const owned<spline> found(alloc_spline());
        EXPECT_EQ(approx_fcn_with_spline(found.get(), spline_free_ends, 2, ends, function, nullptr, 1e-4, most_passes),
                  code);
    }
    const owned<spline> found(alloc_spline());
    // A single parameter spans no interval.
    EXPECT_EQ(approx_fcn_with_spline(found.get(), spline_free_ends, 1, ends, helix, nullptr, 1e-4, 1), 25);
}
