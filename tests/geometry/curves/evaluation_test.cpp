/*
 * Checks the evaluation of curves: point, first and second derivative at a parameter from 0 to 1,
 * and the unit tangent with its own derivative. Most expectations compare two routes to one value,
 * such as a one-sided evaluation with a point just beside it, or a derivative with a difference
 * quotient. Others fix what happens with empty curves, wild parameters, a zero radius and a flip
 * of -1. The evaluator for frames is a global binding, which the test that sets it must clear
 * again.
 */
#include "geometry/curves/evaluation.h"

#include "base/function_registry.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"

#include <numbers>

using namespace testing;

namespace {

// Side 1 asks for the limit from larger parameters, side -1 for that from smaller ones.
evaluated eval_from(const entity *e, double t, int side) {
    evaluated found;
    eval_section_entity_limit(e, t, side, found.point, found.first, found.second);
    return found;
}

// A line, an arc and a line that is passed backwards; the joints are corners in speed.
owned<> make_chain(int flip, int closed) {
    // Runs from (0, 0) to (4, 0), over the half circle to (4, 4) and back to the start. The three
    // members have lengths 4, 2 pi and 4 sqrt(2), so the speed differs at the joints even where
    // the path is smooth.
    owned<compcrv> chain = make_compcrv({{make_line({0, 0}, {4, 0}).release()},
                                         {make_arc({4, 2}, 2, -std::numbers::pi / 2, std::numbers::pi / 2).release()},
                                         {make_line({0, 0}, {4, 4}).release(), -1}},
                                        closed);
    chain->members[1].curve->flip = flip; // which then is a jump
    chain->flip = flip;
    return chain;
}

} // namespace

TEST(Evaluation, SideOfAJointIsSeenInTheDirectionOfTravel) {
    constexpr double step = 1e-6;
    std::vector<owned<>> curves;
    for (const int flip : {1, -1})
        for (const int closed : {0, 1})
            curves.push_back(make_chain(flip, closed));
    for (const int flip : {1, -1}) {
        // The knot 1 is double, which at degree 2 leaves a corner. It lies at 1 / 3 of the range 0
        // to 3, or at 2 / 3 when flipped, so the parameters below hit it.
        curves.push_back(make_b_spline(2, {0, 0, 0, 1, 1, 3, 3, 3}, {{0, 0}, {1, 3}, {3, 4}, {4, 0}, {9, 1}}));
        curves.back()->flip = flip;
    }
    for (const owned<> &curve : curves)
        for (const double t : {0., 1 / 3., 2 / 3., 1.})
            for (const int side : {1, -1}) {
                const bool is_open = base_type(curve.get()) != ent_compcrv || !entity_as<compcrv>(curve.get())->closed;
                // On an open curve nothing precedes 0 or follows 1, so these sides are skipped. On
                // a closed chain they are kept, and the curve continues at its other end.
                if (is_open && t + side * step != std::clamp(t + side * step, 0., 1.)) continue;
                const evaluated at = eval_from(curve.get(), t, side), near_by = eval(curve.get(), t + side * step);
                EXPECT_THAT(at.point, near(near_by.point, 1e-4)) << t << " from " << side;
                EXPECT_THAT(at.first, near(near_by.first, 1e-3)) << t << " from " << side;
            }
}

TEST(Evaluation, AxisRunsFromItsSecondEnd) {
    const owned<line_ent> axis(make_entity<line_ent>(ent_axis));
    put_3d_vector(4, 0, 0, axis->end2);
    // A quarter of the way from end2 to end1 is 4 - 0.25 * 4 = 3, and the derivative is end1 -
    // end2.
    const evaluated at = eval(axis.get(), 0.25);
    EXPECT_THAT(at.point, ElementsAre(3, 0, 0));
    EXPECT_THAT(at.first, ElementsAre(-4, 0, 0));
}

// Covers curves without points, records fresh from their allocators, and types without a formula
// here. The frame belongs in this list only while no evaluator is bound to eval_frm_sec_ent.
TEST(Evaluation, WhatCantBeEvaluatedIsZero) {
    const std::vector<owned<>> curves = [] {
        std::vector<owned<>> all;
        all.push_back(make_polyline({}));
        all.push_back(make_compcrv({}));
        all.push_back(make_b_spline(-1, {}, {}));
        all.push_back(owned<>(alloc_spline()));
        all.push_back(owned<>(alloc_b_spline()));
        all.push_back(owned<>(make_entity<entity>(ent_frame)));
        all.push_back(owned<>(make_entity<entity>(ent_polygon)));
        return all;
    }();
    for (const owned<> &curve : curves)
        for (const double t : {0.5, not_a_number, infinite}) {
            const evaluated at = eval(curve.get(), t);
            EXPECT_THAT(at.point, Each(0)) << curve->type;
            EXPECT_THAT(at.first, Each(0)) << curve->type;
            EXPECT_THAT(at.second, Each(0)) << curve->type;
        }
}

// Run with the sanitizers, this shows that no parameter reads beside a curve.
TEST(Evaluation, TakesAnyParameter) {
    for (const sample_entity &sample : sample_entities())
        for (const double t : {-1e300, -7.5, 1 + 1e-12, 12., 1e300, infinite, not_a_number})
            eval(sample.curve.get(), t);
}

TEST(Evaluation, FramesAreEvaluatedByTheModeller) {
    // The plus sign turns the lambda into a plain function pointer. The evaluator returns its
    // parameter as x, so the test can see which value it was called with.
    const auto evaluator = +[](const entity *, double t, double *point, double *first, double *) -> std::intptr_t {
        put_3d_vector(t, 0, 0, point);
        put_3d_vector(1, 0, 0, first);
        return 0;
    };
    kov_rebind("eval_frm_sec_ent", evaluator);
    const owned<> frame(make_entity<entity>(ent_frame));
    frame->flip = -1;
    const evaluated at = eval(frame.get(), 0.25);
    // Unbound before the checks, so that other tests find frames without an evaluator whatever the
    // outcome here.
    kov_rebind("eval_frm_sec_ent", nullptr);
    // With flip -1 the evaluator gets 1 - 0.25 = 0.75, and its derivative changes sign.
    EXPECT_THAT(at.point, ElementsAre(0.75, 0, 0));
    EXPECT_THAT(at.first, ElementsAre(-1, 0, 0));
}

TEST(Evaluation, UnitTangentTurnsAsItsDerivativeSays) {
    constexpr double t = 0.3, h = 1e-6;
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        const entity *e = sample.curve.get();
        vector before, after, turning, expected;
        eval_entity_with_unit_der(e, t - h, nullptr, before, nullptr);
        eval_entity_with_unit_der(e, t + h, nullptr, after, nullptr);
        eval_entity_with_unit_der(e, t, nullptr, nullptr, turning);
        // A central difference, (after - before) / 2h, whose error shrinks with h^2. The
        // derivative is thus per unit of the curve's parameter, not per length.
        lincom(1 / (2 * h), after, -1 / (2 * h), before, expected);
        EXPECT_THAT(turning, near(expected, 1e-4));
    }
}

TEST(Evaluation, ArcWithoutRadiusHasDirections) {
    for (const int flip : {1, -1}) {
        // Both arcs span the same angles. A unit tangent depends on the angle alone, so radius 0
        // must give the same directions as radius 3, although the first derivative vanishes there.
        const owned<qel_arc> tiny = make_arc({1, 2}, 0, 0, 2), same = make_arc({1, 2}, 3, 0, 2);
        tiny->flip = same->flip = flip;
        vector point, tangent, turning, same_tangent, same_turning;
        eval_entity_with_unit_der(tiny.get(), 0.2, point, tangent, turning);
        eval_entity_with_unit_der(same.get(), 0.2, nullptr, same_tangent, same_turning);
        EXPECT_THAT(point, ElementsAre(1, 2, 0));
        EXPECT_THAT(tangent, near(same_tangent));
        EXPECT_THAT(turning, near(same_turning));
    }
}

TEST(Evaluation, EndsAreThoseOfTheRecord) {
    const owned<line_ent> line = make_line({1, 2}, {5, 2});
    line->flip = -1;
    vector end1, ends;
    get_entity_end1(line.get(), end1);
    get_entity_ends_vect(line.get(), ends);
    EXPECT_THAT(end1, ElementsAre(1, 2, 0));
    EXPECT_THAT(ends, ElementsAre(4, 0, 0));

    // The flip of an entity itself is ignored above, but the direction of a chain member counts:
    // the first member is passed backwards, so the chain begins at (5, 2).
    const owned<compcrv> chain = make_compcrv({{make_line({1, 2}, {5, 2}).release(), -1}});
    get_entity_end1(chain.get(), end1);
    EXPECT_THAT(end1, ElementsAre(5, 2, 0));
}
