#include "geometry/relations/entity_comparison.h"

#include "base/growable_array.h"
#include "geometry/curves/b_spline_edits.h"
#include "geometry/curves/spline_edits.h"
#include "geometry/records/entity_copies.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/trimming.h"
#include "math/samples.h"

using namespace testing;

namespace {

constexpr double pi = std::numbers::pi, tolerance = 1e-4;

struct overlap {
    double on_second[2], on_first[2], second_eps[2], first_eps[2];
    int found;
    overlap(const entity *first, const entity *second)
        : found(overlapping_entities(first, second, on_second, on_first, second_eps, first_eps)) {}
};

} // namespace

TEST(EntityComparison, ReversedCopiesAreTheSameCurve) {
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        const entity *e = sample.curve.get();
        const owned<> copy(curve_copy(e)), turned(curve_copy(e));
        turned->flip = -turned->flip;
        EXPECT_EQ(same_entity(e, copy.get(), tolerance), 1);
        EXPECT_EQ(same_entity(e, turned.get(), tolerance), 1);

        const int type = base_type(e);
        const bool is_compared = type == ent_line || type == ent_arc || type == ent_arc_z || type == ent_trf_arc ||
                                 type == ent_spline || type == ent_b_spline;
        EXPECT_EQ(equal_ent(e, copy.get(), tolerance), is_compared);
        EXPECT_EQ(equal_ent(e, turned.get(), tolerance), -is_compared);
    }
}

TEST(EntityComparison, CurvesThroughTheSamePointsMayDiffer) {
    const owned<b_spline> curve = make_b_spline(2, {0, 0, 0, 1, 1, 1}, {{0, 0}, {2, 3}, {4, 0}}),
                          other = make_b_spline(2, {0, 0, 0, 1, 1, 1}, {{0, 0}, {2, -3}, {4, 0}});
    EXPECT_EQ(same_spline(curve.get(), other.get(), tolerance), 0);
    add_knot_to_b_spline(curve.get(), 0.4);
    const owned<b_spline> whole = make_b_spline(2, {0, 0, 0, 1, 1, 1}, {{0, 0}, {2, 3}, {4, 0}});
    EXPECT_EQ(same_spline(curve.get(), whole.get(), tolerance), 1);
    EXPECT_EQ(equal_b_spline(curve.get(), whole.get(), tolerance), 0);
}

TEST(EntityComparison, PointsAreEqualWithinTheTolerance) {
    const owned<point_ent> a(make_entity<point_ent>(ent_point)), b(make_entity<point_ent>(ent_point));
    b->position[0] = 0.5;
    EXPECT_EQ(equal_ent(a.get(), b.get(), 0.1), 0);
    EXPECT_EQ(equal_ent(a.get(), b.get(), 1), 1);
}

TEST(EntityComparison, PeriodicSplineMayBeACircle) {
    const owned<> circle = make_arc_z({0, 0}, 2, {1, 0}, {0, 0, 1}, 2 * pi),
                  smaller = make_arc_z({0, 0}, 1, {1, 0}, {0, 0, 1}, 2 * pi),
                  tilted = make_arc_z({0, 0}, 2, {1, 0}, {0, 1, 0}, 2 * pi);
    const owned<spline> round = make_periodic_spline(8);
    for (int i = 0; i <= 8; ++i) {
        put_3d_vector(2 * std::cos(i * pi / 4), 2 * std::sin(i * pi / 4), 0, round->points[i]);
        put_3d_vector(-2 * std::sin(i * pi / 4), 2 * std::cos(i * pi / 4), 0, round->tangents[i]);
    }
    EXPECT_EQ(same_entity(circle.get(), round.get(), 0.01), 1);
    EXPECT_EQ(same_entity(round.get(), circle.get(), 0.01), 1);
    EXPECT_EQ(same_circle(smaller.get(), round.get(), 0.01), 0);
    EXPECT_EQ(same_circle(tilted.get(), round.get(), 0.01), 0);
}

TEST(EntityComparison, OverlapsOfLinesAndArcs) {
    const owned<> line = make_line({0, 0}, {10, 0}), along = make_line({4, 0}, {30, 0}),
                  behind = make_line({10, 0}, {20, 0}), beside = make_line({4, 3}, {30, 3}),
                  circle = make_circle({0, 0}, 50);
    const overlap lines(line.get(), along.get());
    EXPECT_EQ(lines.found, 1);
    EXPECT_THAT(lines.on_second, near({-4 / 26., 6 / 26.}));
    EXPECT_THAT(lines.on_first, near({0.4, 3}));
    EXPECT_EQ(overlap(line.get(), behind.get()).found, 0);
    EXPECT_EQ(overlap(line.get(), beside.get()).found, 0);
    EXPECT_EQ(overlap(line.get(), circle.get()).found, 0);
    EXPECT_EQ(overlap(circle.get(), circle.get()).found, 1);

    // Across the angle 0, the parameters go on.
    const owned<> arc = make_arc({0, 0}, 50, 1.5 * pi, 2.5 * pi), other = make_arc({0, 0}, 50, -0.1 * pi, 1.4 * pi);
    const overlap arcs(arc.get(), other.get());
    EXPECT_EQ(arcs.found, 1);
    EXPECT_LT(arcs.on_second[0], arcs.on_second[1]);
    other->flip = -1;
    const overlap turned(arc.get(), other.get());
    EXPECT_EQ(turned.found, 1);
    EXPECT_GT(turned.on_second[0], turned.on_second[1]);
}

namespace {

owned<spline> make_large_periodic_spline() {
    owned<spline> curve = make_periodic_spline(12);
    for (vector *values : {curve->points, curve->tangents})
        for (vector &value : xar_elements(values))
            scvec(100, value, value);
    return curve;
}

} // namespace

// Wherever they begin, and whichever way they run.
TEST(EntityComparison, OverlapsOfClosedCurvesAndTheirPieces) {
    const matrix system = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
    const owned<> curves[] = {
        make_circle({0, 0}, 500), make_arc({0, 0}, 500, 0.3, 0.3 + 2 * pi),
        make_conic(ent_ellipse, 500, 300, 0.2, 2.2, system), make_large_periodic_spline(),
        make_compcrv({{make_arc({0, 0}, 500, 0, pi).release()}, {make_line({-500, 0}, {500, 0}).release()}}, 1)};
    for (const owned<> &curve : curves)
        for (const int flip : {1, -1}) {
            SCOPED_TRACE(std::to_string(curve->type) + ", flip " + std::to_string(flip));
            curve->flip = flip;
            const overlap whole(curve.get(), curve.get());
            EXPECT_EQ(whole.found, 1);
            EXPECT_THAT(whole.on_second, near({0, 1}));
            const int type = base_type(curve.get());
            if (type == ent_circle || type == ent_compcrv) continue; // have no pieces of their type
            entity *pieces[2] = {};
            ASSERT_EQ(trim_sec_entity(curve.get(), 0, 0.37, &pieces[0]), 0);
            ASSERT_EQ(trim_sec_entity(curve.get(), 0.37, 0.9, &pieces[1]), 0);
            const owned<> first(pieces[0]), second(pieces[1]);
            const overlap part(curve.get(), first.get());
            EXPECT_EQ(part.found, 1);
            EXPECT_THAT(part.on_first, near({0, 0.37}));
            EXPECT_EQ(overlap(second.get(), first.get()).found, 0);
        }
}

// By rounding, the two ends of a whole turn are found at either end of the other one.
TEST(EntityComparison, WholeTurnsOverlapTheirCopies) {
    samples random;
    for (int i = 0; i < 200; ++i) {
        const double start = random.number(-1, 7);
        const owned<> arc =
            make_arc({random.number(0, 9), random.number(0, 9)}, random.number(2, 9), start, start + 2 * pi);
        const overlap whole(arc.get(), arc.get());
        ASSERT_EQ(whole.found, 1) << start;
        EXPECT_THAT(whole.on_second, near({0, 1}, 1e-9)) << start;
    }
}

TEST(EntityComparison, OverlapsOfPiecesOfASpline) {
    const owned<spline> whole = make_wave(13, 30);
    for (vector &point : xar_elements(whole->points))
        point[0] *= 20;
    for (vector &tangent : xar_elements(whole->tangents))
        tangent[0] *= 20;
    const auto piece = [&](double from, double to) {
        owned<spline> made(alloc_spline());
        trim_spline(whole.get(), from, to, made.get());
        return made;
    };
    const owned<spline> first = piece(0, 0.5), second = piece(0.25, 1), inner = piece(0.3, 0.4), rest = piece(0.5, 1);
    const overlap shifted(first.get(), second.get());
    EXPECT_EQ(shifted.found, 1);
    EXPECT_THAT(shifted.on_second, near({-1, 1 / 3.}, 0.01));
    EXPECT_THAT(shifted.on_first, near({0.5, 2}, 0.01));
    const overlap within(first.get(), inner.get());
    EXPECT_EQ(within.found, 1);
    EXPECT_THAT(within.on_second, near({-1, 2}));
    EXPECT_THAT(within.on_first, near({0.6, 0.8}, 0.01));
    EXPECT_EQ(overlap(first.get(), rest.get()).found, 0);
}
