/*
 * Compares computed lengths with those of many short chords or with lengths known beforehand.
 * plain_length serves as an independent measure, because it needs nothing but evaluated points.
 * The curves include corners and ellipses with many starts and ends, and entities without a length
 * must give a code.
 */
#include "base/growable_array.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/lengths.h"
#include "math/samples.h"

#include <numbers>

using namespace testing;

namespace {

// The sum of short chords falls short of the length by a share that shrinks with the square of their number.
double plain_length(const entity *e) {
    const auto chords = [e](int count) {
        double sum = 0;
        for (int i = 0; i < count; ++i)
            sum += dist(eval(e, double(i) / count).point, eval(e, (i + 1.0) / count).point);
        return sum;
    };
    const double coarse = chords(600), fine = chords(1200);
    // Twice as many chords have a quarter of the error. If the fine sum is short by d, the coarse
    // one is short by 4d, and a third of their difference is the missing d.
    return fine + (fine - coarse) / 3;
}

} // namespace

TEST(Lengths, AreThoseOfManyChords) {
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        const double expected = plain_length(sample.curve.get());
        double length;
        ASSERT_EQ(ent_length_tol(sample.curve.get(), 1e-6, &length), 0);
        EXPECT_NEAR(length, expected, 1e-6 * expected);
    }
}

TEST(Lengths, OfCurvesWithCorners) {
    for (const bool is_rational : {true, false}) {
        // The doubled knot at 1 makes a corner in (10, 0), between straight legs of 10 and 20. The
        // speed jumps there from 10 to 20.
        const owned<b_spline> curve =
            make_b_spline(2, {0, 0, 0, 1, 1, 2, 2, 2}, {{0, 0}, {5, 0}, {10, 0}, {10, 10}, {10, 20}});
        // Equal weights leave the shape as it is but make the curve rational, so both kinds must
        // give 30.
        for (int i = 0; i < 5 && is_rational; ++i)
            *xar_alloc_or_extend(&curve->weights, 1, 1) = 1;
        double length;
        EXPECT_EQ(ent_length(curve.get(), &length), 0);
        EXPECT_NEAR(length, 30, 1e-4);
    }
}

// Their speed grows and shrinks in a rhythm that samples may share.
TEST(Lengths, OfEllipsesWhereverTheyBegin) {
    const matrix system = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
    constexpr double eighth = std::numbers::pi / 4;
    for (int start = -9; start <= 9; ++start)
        for (int end = -9; end <= 9; ++end) {
            // Start and end run from -405 to 405 degrees in steps of 45, so there are pairs with
            // equal angles, with the end before the start and with more than a full turn between
            // them.
            const owned<> ellipse = make_conic(ent_ellipse, 10, 1, start * eighth, end * eighth, system);
            const double expected = plain_length(ellipse.get());
            double length;
            EXPECT_EQ(ent_length(ellipse.get(), &length), 0);
            EXPECT_NEAR(length, expected, 1e-4 * expected) << start << " to " << end;
        }
}

TEST(Lengths, WhatHasNone) {
    const owned<> circle = make_circle({0, 0}, 2), point(make_entity<entity>(ent_point)),
                  line = make_line({0, 0}, {1, 0});
    double length;
    EXPECT_EQ(ent_length(circle.get(), &length), 0);
    EXPECT_DOUBLE_EQ(length, 4 * std::numbers::pi);
    line->type |= ent_construction;
    EXPECT_EQ(ent_length(point.get(), &length), 26);
    EXPECT_EQ(ent_length(line.get(), &length), 26);
}
