#include "geometry/sample_entities.h"
#include "geometry/shapes/lengths.h"
#include "math/samples.h"

#include <numbers>

using namespace testing;

// The sum of short chords falls short of the length by a share that shrinks with the square of their number.
TEST(Lengths, AreThoseOfManyChords) {
    const auto chords = [](const entity *e, int count) {
        double sum = 0;
        for (int i = 0; i < count; ++i)
            sum += dist(eval(e, double(i) / count).point, eval(e, (i + 1.0) / count).point);
        return sum;
    };
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        const entity *e = sample.curve.get();
        const double coarse = chords(e, 600), fine = chords(e, 1200), expected = fine + (fine - coarse) / 3;
        double length;
        ASSERT_EQ(ent_length_tol(e, 1e-6, &length), 0);
        EXPECT_NEAR(length, expected, 1e-6 * expected);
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
