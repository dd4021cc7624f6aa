/*
 * Fits the tangents of a spline through fixed points to those that are given, and checks that they
 * are met exactly or with the least squared error. The points come from a single cubic, which a
 * spline reproduces whatever its steps, so the right answer is known at each of them. A test gives
 * some tangents, runs the fit, which writes all tangents in place, and compares. The last test
 * runs the same sums one coordinate at a time and also switches a setting that outlives the call.
 */
#include "base/growable_array.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/tangent_fit.h"
#include "math/samples.h"

using namespace testing;

namespace {

// Points of a curve that is one cubic, at uneven steps.
struct cubic {
    owned<spline> curve{alloc_spline()};
    // What the fit should arrive at. A test may falsify an entry before giving it, and error_of
    // then measures against the falsified one.
    vector true_tangents[6];

    cubic() {
        const double params[] = {0, 1, 1.5, 3, 4, 4.2};
        resize_spline(curve.get(), 6);
        for (int i = 0; i < 6; ++i) {
            const double t = curve->params[i] = params[i];
            put_3d_vector(t, t * t * t - 4 * t * t, 2 * t * t, curve->points[i]);
            // The derivative of the point above by t. At t = 3 the point is (3, -9, 18) and the
            // tangent (1, 3, 12).
            put_3d_vector(1, 3 * t * t - 8 * t, 4 * t, true_tangents[i]);
        }
    }
    void give(std::initializer_list<int> indices) {
        for (const int i : indices)
            copy_vector(true_tangents[i], curve->tangents[i]);
    }
};

// The squared error of the given tangents when one end tangent is changed.
double error_of(const cubic &found, std::initializer_list<int> given, double change, int end) {
    spline *curve = found.curve.get();
    vector kept[6];
    // Six vectors of three numbers, copied as one run. They are put back at the end, so that calls
    // in a row all start from the fitted curve.
    std::copy_n(curve->tangents[0], 18, kept[0]);
    curve->tangents[end][1] += change;
    // With both end tangents taken as given, the spline through the points is fixed, and its inner
    // tangents follow from the changed end.
    const int kind = std::exchange(curve->kind, spline_both_tangents);
    compute_spline_ent(curve);
    double error = 0;
    // Each square is weighted with the step before its point, and the first with the step after
    // it. For the points 0, 2, 3 and 4 the weights are 1, 0.5, 1.5 and 1.
    for (const int i : given)
        error += dist_sqr(curve->tangents[i], found.true_tangents[i]) *
                 (i ? curve->params[i] - curve->params[i - 1] : curve->params[1] - curve->params[0]);
    curve->kind = kind;
    std::copy_n(kept[0], 18, curve->tangents[0]);
    return error;
}

} // namespace

TEST(TangentFit, TangentsThatAreRightAreMet) {
    // The points leave two things open, the tangents at the two ends, so two given tangents are
    // enough even if both are inner ones.
    for (const std::initializer_list<int> given :
         {std::initializer_list<int>{0, 5}, {1, 2}, {0, 1, 2, 3, 4, 5}, {2, 4}}) {
        cubic sample;
        sample.give(given);
        ASSERT_EQ(compute_spline_with_tangents(sample.curve.get(), 0), 0);
        for (int i = 0; i < 6; ++i)
            EXPECT_THAT(sample.curve->tangents[i], near(sample.true_tangents[i], 1e-10)) << i;
    }
}

TEST(TangentFit, OthersAreMetAsWellAsPossible) {
    const std::initializer_list<int> given = {0, 2, 3, 4};
    cubic sample;
    // Must come before give, which copies the tangents. Four are then given for two unknowns, and
    // they contradict each other.
    sample.true_tangents[2][1] += 5; // doesn't fit
    sample.give(given);
    ASSERT_EQ(compute_spline_with_tangents(sample.curve.get(), 0), 0);
    const double least = error_of(sample, given, 0, 0);
    EXPECT_GT(least, 0.1);
    // The error is quadratic in the end tangents, so if it grows on both sides of the result, the
    // result is the minimum. Changing y is enough, because the coordinates don't affect each other
    // and y alone was falsified.
    for (const int end : {0, 5})
        for (const double change : {-0.01, 0.01})
            EXPECT_GT(error_of(sample, given, change, end), least);
}

TEST(TangentFit, FewTangentsCountAtTheEndsAlone) {
    cubic sample;
    sample.curve->kind = spline_both_tangents;
    // One tangent can't settle both ends, yet all six must come out right.
    sample.give({5});
    ASSERT_EQ(compute_spline_with_tangents(sample.curve.get(), 0), 0);
    for (int i = 0; i < 6; ++i)
        EXPECT_THAT(sample.curve->tangents[i], near(sample.true_tangents[i], 1e-10)) << i;

    // Fewer tangents than points are refused.
    xar_resize(&sample.curve->tangents, 5);
    EXPECT_EQ(compute_spline_with_tangents(sample.curve.get(), 0), 100);
}

// The same coordinates as a curve of one dimension each.
TEST(TangentFit, CurvesMayHaveAnyDimension) {
    for (const int k : {0, 1, 2})
        for (const int unweighted : {0, 1}) {
            cubic sample;
            // Starts without arrays, which the first call for each one allocates. The points 1, 3
            // and 5 get their tangents, and a zero at the others means that none is given.
            spline_n single = {};
            for (int i = 0; i < 6; ++i) {
                *xar_alloc_or_extend(&single.points, 1, 4) = sample.curve->points[i][k];
                *xar_alloc_or_extend(&single.tangents, 1, 4) = i % 2 ? sample.true_tangents[i][k] : 0;
                *xar_alloc_or_extend(&single.params, 1, 4) = sample.curve->params[i];
            }
            // Weights make no difference to the result here, since the given tangents can be met
            // without any error.
            set_unweighted_tangents(unweighted);
            EXPECT_EQ(compute_spline_with_tangents(1, &single, 0), 0);
            // The call returns the setting it replaces. Going back to 0 keeps it from reaching
            // other tests.
            EXPECT_EQ(set_unweighted_tangents(0), unweighted);
            for (int i = 0; i < 6; ++i)
                EXPECT_NEAR(single.tangents[i], sample.true_tangents[i][k], 1e-10);
            // The arrays belong to a plain struct that frees nothing by itself.
            for (double **array : {&single.points, &single.tangents, &single.params})
                xar_free(array);
        }
}
