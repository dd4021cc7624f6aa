/*
 * Checks evaluation and editing of B-splines against a second, simple evaluation and against the
 * shape before the edit. Curves are compared at the same knot values, with a shift where an edit
 * moves the knots. Most edits change the curve passed first, so a test copies it beforehand if it
 * needs the original. Knots out of order, unfit degrees and empty ranges must be refused with a
 * code and leave the control points as they were.
 */
#include "base/growable_array.h"
#include "geometry/curves/b_spline_edits.h"
#include "geometry/curves/b_splines.h"
#include "geometry/records/entity_copies.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"
#include "support/captured_output.h"

using namespace testing;

namespace {

// De Boor's recursion as textbooks have it, on homogeneous points.
struct plain_b_spline {
    int degree;
    std::vector<double> knots;
    // Each point holds x, y and z already multiplied by the weight, and the weight itself as the
    // fourth number.
    std::vector<std::array<double, 4>> points;

    explicit plain_b_spline(const b_spline *curve) : degree(curve->degree) {
        for (const double knot : xar_elements(curve->knots))
            knots.push_back(knot);
        for (int i = 0; i < xar_count_func(&curve->ctrl_pts); ++i) {
            const double *p = curve->ctrl_pts[i];
            // The control points are stored multiplied by their weights, so they are taken over as
            // they are. Without a weight array every weight is 1.
            points.push_back({p[0], p[1], p[2], curve->weights ? curve->weights[i] : 1});
        }
        if (curve->kind != spline_periodic) return;
        // A periodic curve has as many spans as points and stores one period of knots. To evaluate
        // it like an open one, the last points are repeated in front and the knots go on by degree
        // values at both ends. With degree 2, 4 points and the knots 0, 0.5, 1, 1.5, 2 this gives
        // 6 points and 9 knots from -1 to 3, and 9 = 6 + 2 + 1.
        const int spans = static_cast<int>(points.size());
        const double period = knots.back() - knots.front();
        const std::vector<std::array<double, 4>> repeated(points.end() - degree, points.end());
        points.insert(points.begin(), repeated.begin(), repeated.end());
        for (int i = 1; i <= degree; ++i)
            knots.push_back(knots[i] + period);
        // The knots in front are collected first, because inserting them one by one would shift
        // the indices that are still to be read.
        std::vector<double> before;
        for (int i = spans - degree; i < spans; ++i)
            before.push_back(knots[i] - period);
        knots.insert(knots.begin(), before.begin(), before.end());
    }

    void eval(double u, vector out) const {
        // Finds the span that holds u. Equal knots are stepped over, so u at a knot belongs to the
        // span on its right, and the first condition stops at the last span, so that the end of
        // the curve is not looked for behind it.
        int span = degree;
        while (span + 2 < static_cast<int>(knots.size()) - degree && knots[span + 1] <= u)
            ++span;
        // These are the degree + 1 points that have influence in this span; the recursion blends
        // them down to the last one.
        std::vector<std::array<double, 4>> d(points.begin() + span - degree, points.begin() + span + 1);
        // Within a level j runs downwards, because d[j - 1] must still hold the value of the level
        // before when d[j] is computed.
        for (int level = 1; level <= degree; ++level)
            for (int j = degree; j >= level; --j) {
                const double low = knots[span - degree + j], high = knots[span + 1 + j - level];
                const double part = (u - low) / (high - low);
                for (int k = 0; k < 4; ++k)
                    d[j][k] = (1 - part) * d[j - 1][k] + part * d[j][k];
            }
        // Dividing by the blended weight leads back from homogeneous coordinates to the point.
        for (int k = 0; k < 3; ++k)
            out[k] = d[degree][k] / d[degree][3];
    }
};

std::vector<sample_entity> b_spline_samples() {
    std::vector<sample_entity> all;
    for (sample_entity &sample : sample_entities())
        if (base_type(sample.curve.get()) == ent_b_spline) all.push_back(std::move(sample));
    return all;
}

b_spline *b_spline_of(const owned<> &curve) {
    return entity_as<b_spline>(curve.get());
}
owned<b_spline> copy_of(const owned<> &curve) {
    owned<b_spline> copy(alloc_b_spline());
    copy_b_spline(b_spline_of(curve), copy.get());
    return copy;
}

// Evaluates at a knot value, not at a parameter from 0 to 1, which is what the 0 after u selects.
// At a knot, side 1 takes the limit from the right and -1 the one from the left.
struct knot_point {
    vector values;
    knot_point(const b_spline *curve, double u, int side = 1) {
        eval_b_spline_limit(curve, u, 0, side, values, nullptr, nullptr, nullptr);
    }
};

double start_of(const b_spline *curve) {
    return curve->knots[0];
}
double range_of(const b_spline *curve) {
    return *xar_last(&curve->knots) - curve->knots[0];
}

// That both are the same curve, where shift is added to the knot values of the second one.
void expect_same_shape(const b_spline *curve, const b_spline *other, double from, double to, double shift = 0) {
    for (int i = 0; i <= 20; ++i) {
        const double u = from + (to - from) * i / 20;
        // The last sample is taken from the left, so that it still belongs to the stretch compared
        // even if another segment begins at that knot.
        const int side = i < 20 ? 1 : -1;
        EXPECT_THAT(knot_point(other, u + shift, side).values, near(knot_point(curve, u, side).values, 1e-11))
            << "u = " << u;
    }
}

} // namespace

TEST(BSplines, PointsAreThoseOfDeBoor) {
    for (const sample_entity &sample : b_spline_samples()) {
        SCOPED_TRACE(sample.name);
        const b_spline *curve = b_spline_of(sample.curve);
        const plain_b_spline plain(curve);
        for (int i = 0; i <= 50; ++i) {
            const double u = start_of(curve) + range_of(curve) * i / 50;
            vector expected;
            plain.eval(u, expected);
            EXPECT_THAT(knot_point(curve, u).values, near(expected, 1e-12)) << "u = " << u;
        }
    }
}

TEST(BSplines, InsertedKnotLeavesTheShape) {
    for (const sample_entity &sample : b_spline_samples()) {
        SCOPED_TRACE(sample.name);
        const owned<b_spline> changed = copy_of(sample.curve);
        const double start = start_of(changed.get()), range = range_of(changed.get());
        // 0.3 is asked for six times, but a knot can be repeated degree + 1 times at most, so a
        // cubic keeps four of them. Further requests must change nothing.
        for (const double part : {0.3, 0.3, 0.71, 0.3, 0.3, 0.3, 0.3})
            add_knot_to_b_spline(changed.get(), start + part * range);
        EXPECT_EQ(how_many_equal_knots(
                      start + 0.3 * range, changed->knots,
                      calc_index_of_le_param(start + 0.3 * range, changed->knots, xar_count_func(&changed->knots)),
                      range),
                  changed->degree + 1);
        expect_same_shape(b_spline_of(sample.curve), changed.get(), start, start + range);

        const int knots = xar_count_func(&changed->knots);
        // Knots are added strictly inside the range alone: both ends, values beyond them and a
        // value that is no number leave the count as it is.
        for (const double outside : {start, start - 1, start + range, start + range + 1, not_a_number})
            add_knot_to_b_spline(changed.get(), outside);
        EXPECT_EQ(xar_count_func(&changed->knots), knots);
    }
}

TEST(BSplines, RefiningAddsTheMissingKnots) {
    const owned<b_spline> curve = make_b_spline(2, {0, 0, 0, 1, 4, 4, 4}, {{0, 0}, {1, 3}, {3, 4}, {5, 0}});
    const owned<b_spline> refined = copy_of(owned<>(curve_copy(curve.get())));
    // The array starts as null, grows with each knot appended and has to be freed by this test.
    double *wanted = nullptr;
    for (const double knot : {0., 0., 0., 2., 2., 3., 4., 4., 4.})
        *xar_alloc_or_extend(&wanted, 1, 4) = knot;
    EXPECT_EQ(refine_b_spline(refined.get(), wanted), 0);
    // Each value ends up as often as in the list where it is more frequent: 2 is added twice and 3
    // once, while 1 stays though it isn't wanted, and the ends are not repeated further.
    EXPECT_THAT(xar_elements(refined->knots), ElementsAre(0, 0, 0, 1, 2, 2, 3, 4, 4, 4));
    expect_same_shape(curve.get(), refined.get(), 0, 4);
    // The wanted knots now begin with 1, 0, 0 and no longer rise, so they are refused.
    wanted[0] = 1;
    EXPECT_EQ(refine_b_spline(refined.get(), wanted), 25);
    xar_free(&wanted);
}

TEST(BSplines, RaisingTheDegreeLeavesTheShape) {
    const owned<b_spline> curve = make_b_spline(2, {1, 1, 1, 3, 3, 3}, {{0, 0}, {2, 6}, {5, 1}}, {1, 2, 0.5});
    const owned<b_spline> raised = copy_of(owned<>(curve_copy(curve.get())));
    EXPECT_EQ(degree_elevate_bezier(raised.get()), 0);
    EXPECT_EQ(degree_elevate_bezier(raised.get()), 0);
    // Two calls raise the degree from 2 to 4, and each end knot is then there 4 + 1 = 5 times.
    EXPECT_THAT(xar_elements(raised->knots), ElementsAre(1, 1, 1, 1, 1, 3, 3, 3, 3, 3));
    expect_same_shape(curve.get(), raised.get(), 1, 3);

    // The inner knot at 1 divides the curve into two segments, and raising accepts a single one
    // only.
    const owned<b_spline> two_segments = make_b_spline(1, {0, 0, 1, 2, 2}, {{0, 0}, {1, 3}, {3, 4}});
    EXPECT_EQ(degree_elevate_bezier(two_segments.get()), 13);
}

// A curve runs back through the same points; a flip that is turned as well keeps its direction as an entity.
TEST(BSplines, ReversedCurveRunsBack) {
    for (const sample_entity &sample : b_spline_samples()) {
        SCOPED_TRACE(sample.name);
        const owned<b_spline> reversed = copy_of(sample.curve);
        reverse_b_spline(reversed.get());
        // Since the direction as an entity is kept, both curves are evaluated at the same t and
        // not at t and 1 - t.
        for (int i = 0; i <= 20; ++i)
            EXPECT_THAT(eval(reversed.get(), i / 20.).point, near(eval(sample.curve.get(), i / 20.).point, 1e-11))
                << "t = " << i / 20.;
    }
}

TEST(BSplines, TrimmedPieceLiesOnTheCurve) {
    for (const sample_entity &sample : b_spline_samples()) {
        SCOPED_TRACE(sample.name);
        const b_spline *curve = b_spline_of(sample.curve);
        const bool is_closed = curve->kind == spline_periodic;
        // The last two ranges leave 0 to 1 and make sense on closed curves only: one crosses the
        // seam, the other is 1.3 turns long and so passes some places twice.
        const std::pair<double, double> ranges[] = {{0, 1},        {0.2, 0.7}, {0.55, 1},
                                                    {0.1, 0.1001}, {0.8, 1.3}, {-2.4, -1.1}};
        for (const auto &[t0, t1] : ranges) {
            if (t1 > 1 && !is_closed) continue;
            if (t0 < 0 && !is_closed) continue;
            SCOPED_TRACE(t0);
            const owned<b_spline> piece = copy_of(sample.curve);
            ASSERT_EQ(trim_b_spline(curve, t0, t1, piece.get()), 0);
            vector start, end, piece_start, piece_end;
            eval_b_spline(curve, t0, 1, start, nullptr, nullptr, nullptr);
            // The end is taken from the left, because t1 may lie on a knot and the piece must
            // match the segment before it.
            eval_b_spline_limit(curve, t1, 1, -1, end, nullptr, nullptr, nullptr);
            eval_b_spline(piece.get(), 0, 1, piece_start, nullptr, nullptr, nullptr);
            eval_b_spline(piece.get(), 1, 1, piece_end, nullptr, nullptr, nullptr);
            EXPECT_THAT(piece_start, near(start, 1e-10));
            EXPECT_THAT(piece_end, near(end, 1e-10));
            // A piece keeps the knot values of its curve, so both are compared without a shift.
            const double from = start_of(piece.get()), to = from + range_of(piece.get());
            expect_same_shape(piece.get(), curve, from, to);
        }
        const owned<b_spline> in_place = copy_of(sample.curve), apart = copy_of(sample.curve);
        EXPECT_EQ(trim_b_spline(curve, 0.2, 0.7, apart.get()), 0);
        // Source and target are the same curve here, so nothing may be overwritten that is still
        // to be read. The result must equal the separate one to the last digit.
        EXPECT_EQ(trim_b_spline(in_place.get(), 0.2, 0.7, in_place.get()), 0);
        EXPECT_THAT(eval(in_place.get(), 0.4).point, ElementsAreArray(eval(apart.get(), 0.4).point));
    }
}

TEST(BSplines, NothingIsTrimmedToAnEmptyPiece) {
    const owned<b_spline> curve = make_b_spline(1, {0, 0, 1, 1}, {{0, 0}, {1, 0}});
    // The range runs backwards, is empty or has no valid end. All three are refused with a
    // message, and the curve, which is also the target, must stay whole.
    for (const double end : {0.2, 0.7, not_a_number})
        EXPECT_EQ(printed_by([&] { EXPECT_EQ(trim_b_spline(curve.get(), 0.7, end, curve.get()), 1); }),
                  "Error in trimming b_spline\n");
    EXPECT_THAT(eval(curve.get(), 1).point, ElementsAre(1, 0, 0));
}

TEST(BSplines, DisorderedKnotsAreLeftAlone) {
    const owned<b_spline> sound = make_b_spline(2, {0, 0, 0, 1, 2, 2, 2}, {{0, 0}, {1, 2}, {3, 1}, {4, 0}});
    // Each value stands where a knot between its neighbours is due: 5 is above the knots after it,
    // -1 is below the 0 before it, and the value that is no number can't be ordered at all.
    for (const double knot : {not_a_number, infinite, -infinite, -1e17, -1., 5.})
        for (const int kind : {spline_free_ends, spline_periodic}) {
            SCOPED_TRACE(knot);
            const owned<b_spline> curve =
                kind == spline_periodic
                    ? make_b_spline(2, {0, knot, 1, 1.5, 2}, {{0, 0}, {1, 2}, {3, 1}, {4, 0}}, {}, kind)
                    : make_b_spline(2, {0, 0, 0, knot, 2, 2, 2}, {{0, 0}, {1, 2}, {3, 1}, {4, 0}});
            const owned<b_spline> piece(alloc_b_spline());
            EXPECT_EQ(trim_b_spline(curve.get(), 0.2, 0.7, piece.get()), 26);
            EXPECT_EQ(combine_b_splines(curve.get(), sound.get(), 1e-6), 26);
            EXPECT_EQ(refine_b_spline(curve.get(), sound->knots), 25);
            EXPECT_EQ(fix_end_multiplicity(curve.get()), 0);
            add_knot_to_b_spline(curve.get(), 1.2);
            // The four points show that neither the refused edits nor the added knot changed
            // anything, though each was given the curve itself to work on.
            EXPECT_EQ(xar_count_func(&curve->ctrl_pts), 4);
        }
}

// The last knot is so far away that the others are equal beside it.
TEST(BSplines, NothingIsTrimmedBetweenEqualKnots) {
    // Doubles near 1e17 lie 16 apart, so 1e17 - 1 is rounded back to 1e17, and differences of 1 or
    // 2 between the other knots are lost in such sums. The knots do rise, so a check of their
    // order alone would let them pass.
    const owned<b_spline> curve = make_b_spline(2, {1, 1, 1, 2, 3, 3, 1e17}, {{0, 0}, {1, 2}, {3, 1}, {4, 0}});
    EXPECT_EQ(trim_b_spline(curve.get(), 0, 0.2, curve.get()), 26);
    EXPECT_EQ(xar_count_func(&curve->ctrl_pts), 4);
}

// The weights of both curves differ where they are joined, and so do the degrees.
TEST(BSplines, JoinedCurvesKeepTheirShapes) {
    const owned<b_spline> first = make_b_spline(2, {0, 0, 0, 2, 2, 2}, {{0, 0}, {2, 6}, {8, 4}}, {1, 2, 2});
    // The points are given multiplied by their weights, so (8, 4) with weight 2 and (2, 1) with
    // weight 0.5 are both the place (4, 2). The weights can be made to agree there by a common
    // factor of 4, which leaves the shape of a curve unchanged.
    const owned<b_spline> second =
        make_b_spline(3, {5, 5, 5, 5, 6, 7, 7, 7, 7}, {{2, 1}, {6, 1}, {5, 5}, {6, 9}, {1, 1}}, {0.5, 1, 3, 1, 1});
    const owned<b_spline> joined = copy_of(owned<>(curve_copy(first.get())));
    EXPECT_EQ(combine_b_splines(joined.get(), second.get(), 1e-6), 0);
    // The first curve is raised to degree 3, so its start knot appears four times. The second one
    // is moved by -3, from 5, 6, 7 to 2, 3, 4, and the joint at 2 is kept three times, as often as
    // the degree.
    EXPECT_THAT(xar_elements(joined->knots), ElementsAre(0, 0, 0, 0, 2, 2, 2, 3, 4, 4, 4, 4));
    expect_same_shape(first.get(), joined.get(), 0, 2);
    expect_same_shape(second.get(), joined.get(), 5, 7, -3);
}

TEST(BSplines, JoiningReportsGapsAndUnequalDegrees) {
    const owned<b_spline> first = make_b_spline(1, {0, 0, 1, 1}, {{0, 0}, {1, 0}});
    const owned<b_spline> apart = make_b_spline(1, {0, 0, 1, 1}, {{1.2, 0}, {2, 0}});
    // The gap of 0.2 is wider than the tolerance of 0.1 and is reported, yet the curves are joined
    // all the same: the end now lies at 2.
    EXPECT_EQ(combine_b_splines(first.get(), apart.get(), 0.1), 25);
    EXPECT_THAT(eval(first.get(), 1).point, ElementsAre(2, 0, 0));

    const owned<b_spline> cubic = make_b_spline(3, {0, 0, 0, 0, 1, 1, 1, 1}, {{2, 0}, {3, 0}, {4, 0}, {5, 0}});
    // The curve has two segments since the first joining, so it can't be raised to the degree of
    // the cubic. It must come out with its old degree and end.
    EXPECT_EQ(combine_b_splines(first.get(), cubic.get(), 0.1), 13);
    EXPECT_EQ(first->degree, 1);
    EXPECT_THAT(eval(first.get(), 1).point, ElementsAre(2, 0, 0));
}

TEST(BSplines, EndsAreRepeatedUntilTheyAreControlPoints) {
    // With single knots at its ends the curve doesn't reach its outer control points. The first
    // call reports a change with 1, the second finds nothing left to do, and afterwards the curve
    // starts and ends in those points.
    const owned<b_spline> loose = make_b_spline(2, {0, 1, 2, 3, 4, 5}, {{0, 0}, {1, 3}, {3, 4}});
    EXPECT_EQ(fix_end_multiplicity(loose.get()), 1);
    EXPECT_EQ(fix_end_multiplicity(loose.get()), 0);
    EXPECT_THAT(eval(loose.get(), 0).point, ElementsAre(0, 0, 0));
    EXPECT_THAT(eval(loose.get(), 1).point, ElementsAre(3, 4, 0));
}
