/*
 * Relaxes splines to a given length and checks that they bend less, are passed at an even speed
 * and keep their ends. The struct wave builds the start curve and adds up its chords, from which
 * the tests derive the lengths they ask for. Relaxing changes the curve in place, so whatever is
 * to be compared is evaluated beforehand. Evenness is read from the control points of the
 * converted curve, and bending from samples of the second derivative.
 */
#include "base/growable_array.h"
#include "geometry/curves/b_splines.h"
#include "geometry/curves/splines.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/b_spline_conversions.h"
#include "geometry/shapes/spline_relaxation.h"
#include "math/samples.h"

using namespace testing;

namespace {

struct wave {
    owned<spline> curve{alloc_spline()};
    double length = 0; // of its chords

    // Needs at least two points, since count - 1 divides. With 12 points x goes from 0 to 10 in
    // steps of 10/11.
    explicit wave(int count, int kind) {
        curve->kind = kind;
        for (int i = 0; i < count; ++i) {
            const double x = 10.0 * i / (count - 1);
            put_3d_vector(x, 3 * std::sin(0.6 * x), 0.5 * std::cos(0.9 * x), *xar_extend(&curve->points, 1));
            if (i) length += dist(curve->points[i], curve->points[i - 1]);
        }
        // The array gets its full size first because the end tangents are written by index.
        // Interpolation comes last, once the points and both end tangents are in place.
        xar_resize(&curve->tangents, count);
        for (const int i : {0, count - 1})
            put_3d_vector(1, 2, 0, curve->tangents[i]);
        interpolate_spline(curve.get());
    }
};

// The integral of the squared second derivative, which is linear in each segment.
double bending_energy(const entity *curve, int segments) {
    double energy = 0;
    const int steps = 100 * segments;
    for (int i = 0; i < steps; ++i) {
        // Samples lie in the middle of their steps and each counts for a width of 1/steps. With 11
        // segments that makes 1100 samples.
        const evaluated at = eval(curve, (i + 0.5) / steps);
        energy += dot(at.second, at.second) / steps;
    }
    return energy;
}

// The derivative of a cubic b spline is a b spline itself, with control points 3 (P[i] - P[i-1]) /
// (knots[i+3] - knots[i]). These are their lengths. Control points 1 apart in a row over the knots
// 0, 0, 0, 0, 1, 1, 1, 1 give 3, 3, 3, and the speed of the curve is nowhere above the largest
// value.
std::vector<double> speeds(const entity *curve) {
    const owned<b_spline> converted(alloc_b_spline());
    entity_to_bspline(curve, converted.get());
    std::vector<double> all;
    const double *knots = converted->knots;
    for (int i = 1; i < xar_count_func(&converted->ctrl_pts); ++i)
        all.push_back(3 * dist(converted->ctrl_pts[i], converted->ctrl_pts[i - 1]) / (knots[i + 3] - knots[i]));
    return all;
}

} // namespace

TEST(SplineRelaxation, CurveBendsLessAtAnEvenSpeed) {
    for (const int flip : {1, -1}) {
        wave start(12, spline_both_tangents);
        spline *curve = start.curve.get();
        curve->flip = flip;
        // Slightly longer than the chords, which leaves the curve room to bend.
        const double length = 1.01 * start.length, energy = bending_energy(curve, 11);
        const evaluated first = eval(curve, 0), last = eval(curve, 1);
        ASSERT_EQ(relax_spline(curve, length), 0);
        EXPECT_EQ(xar_count_func(&curve->points), 12);
        // The parameter runs from 0 to 1, so a curve passed evenly has its length as its speed.
        EXPECT_THAT(speeds(curve), Each(DoubleNear(length, 1e-6)));
        EXPECT_LT(bending_energy(curve, 11), energy);
        EXPECT_THAT(eval(curve, 0).point, near(first.point, 1e-9));
        EXPECT_THAT(eval(curve, 1).point, near(last.point, 1e-9));
        // The end tangents may change their length, as they take on the even speed, but not their
        // direction.
        EXPECT_EQ(isvecpar(eval(curve, 0).first, first.first), 1);
        EXPECT_EQ(isvecpar(eval(curve, 1).first, last.first), 1);

        // A curve that is relaxed already stays.
        const evaluated middle = eval(curve, 0.4);
        EXPECT_EQ(relax_spline(curve, length), 0);
        EXPECT_THAT(eval(curve, 0.4).point, near(middle.point, 1e-7));
    }
}

TEST(SplineRelaxation, CurveWithFreeEndsTurnsAboutItsChord) {
    wave start(4, spline_free_ends);
    // Turning the curve about the line through its ends alters neither its length nor its bending,
    // so free ends leave no single best curve. The code is 10 rather than 0, but the curve is
    // evenly passed all the same.
    EXPECT_EQ(relax_spline(start.curve.get(), 1.2 * start.length), 10);
    EXPECT_THAT(speeds(start.curve.get()), Each(DoubleNear(1.2 * start.length, 1e-6)));
}

TEST(SplineRelaxation, WhatCantBeRelaxedStays) {
    wave start(7, spline_both_tangents);
    const evaluated middle = eval(start.curve.get(), 0.4);
    // The chords add up to about 15.4, so half of that is 7.7, while the ends are about 10.1
    // apart. The comparison below is exact: a refused curve may not change at all.
    for (const double length : {0.5 * start.length, 0., -1., not_a_number}) {
        EXPECT_EQ(relax_spline(start.curve.get(), length), 33) << length; // shorter than the way between the ends
        EXPECT_THAT(eval(start.curve.get(), 0.4).point, ElementsAreArray(middle.point));
    }
    // The unequal weights make this curve rational, and it is refused although a length of 3 would
    // reach from end to end.
    const owned<b_spline> rational = make_b_spline(2, {0, 0, 0, 1, 1, 1}, {{0, 0}, {1, 1}, {2, 0}}, {1, 2, 1});
    EXPECT_EQ(relax_b_spline(rational.get(), 3), 13);
}
