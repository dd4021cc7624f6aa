/*
 * Tests the conversions between curves, b splines and splines by evaluating both sides. Where a
 * conversion keeps the parameter, the two are compared at equal t; where it may run along the
 * curve at another pace, distance_from measures how far a converted point is from the original.
 * The shared samples feed the broad tests, while through and make_b_spline supply curves with
 * chosen corners, rings and knots. Further tests check the returned codes, the choice between
 * periodic and free ends, and the interpolation of whole grids.
 */
#include "base/growable_array.h"
#include "geometry/curves/b_splines.h"
#include "geometry/curves/sampling.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/b_spline_conversions.h"
#include "math/samples.h"

using namespace testing;

namespace {

// The distance of a point from a curve, found by halving the steps around the nearest sample.
double distance_from(const entity *curve, const vector point) {
    const auto distance = [&](double t) { return dist(eval(curve, t).point, point); };
    constexpr int samples = 200;
    // The sample at t 0 is the first candidate, so the loop starts at 1. Only the part around the
    // best sample is refined, so the samples must be dense enough to land near the true closest
    // place.
    double nearest = 0;
    for (int i = 1; i <= samples; ++i)
        if (distance(double(i) / samples) < distance(nearest)) nearest = double(i) / samples;
    // Steps start at 0.005 and are halved 46 times at most before they fall to 1e-16. Both
    // candidates are fixed before the inner loop moves nearest. From an end of the curve t can
    // leave the range 0 to 1, by less than 0.01 in total.
    for (double step = 1.0 / samples; step > 1e-16; step /= 2)
        for (const double t : {nearest - step, nearest + step})
            if (distance(t) < distance(nearest)) nearest = t;
    return distance(nearest);
}

void expect_on(const entity *original, const entity *converted) {
    // Points in between are only asked to lie on the original, since the same t may mean another
    // place there.
    for (int i = 0; i <= 20; ++i)
        EXPECT_LT(distance_from(original, eval(converted, i / 20.).point), 1e-8) << "t = " << i / 20.;
    // The ends must agree at the same t, which also shows that an open flipped curve keeps its
    // direction.
    for (const double end : {0., 1.})
        EXPECT_THAT(eval(converted, end).point, near(eval(original, end).point, 1e-9));
}

owned<spline> through(std::initializer_list<point_values> points, int kind = spline_free_ends) {
    owned<spline> made(alloc_spline());
    made->kind = kind;
    for (const point_values &point : points)
        point.store(*xar_extend(&made->points, 1));
    // Works from the points and the kind, so both have to be set before it is called.
    interpolate_spline(made.get());
    return made;
}

} // namespace

TEST(BSplineConversions, ConvertedCurvesLieOnTheirOriginals) {
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        const entity *original = sample.curve.get();
        const owned<b_spline> converted(alloc_b_spline());
        const int code = entity_to_bspline(original, converted.get()), type = base_type(original);
        // Matching the end of the name catches the flipped sample as well. A whole circle does
        // convert; a whole ellipse is expected to be refused.
        const bool is_whole_ellipse = sample.name.ends_with("whole ellipse");
        const bool has_no_form = type == ent_polyline || type == ent_arrow || type == ent_compcrv || is_whole_ellipse;
        EXPECT_EQ(code, has_no_form ? 13 : 0);
        // A refused curve leaves nothing to compare, so only the code is checked for it.
        if (!code) expect_on(original, converted.get());
    }
}

TEST(BSplineConversions, ArcsBeginAndEndWithTheWeightOne) {
    const owned<b_spline> quarter(alloc_b_spline()), whole(alloc_b_spline());
    EXPECT_EQ(entity_to_bspline(make_arc({0, 0}, 1, 0, std::numbers::pi / 2).get(), quarter.get()), 0);
    EXPECT_EQ(xar_count_func(&quarter->ctrl_pts), 4);
    EXPECT_EQ(entity_to_bspline(make_circle({0, 0}, 1).get(), whole.get()), 0);
    EXPECT_EQ(xar_count_func(&whole->ctrl_pts), 7);
    for (const b_spline *curve : {quarter.get(), whole.get()}) {
        EXPECT_EQ(curve->weights[0], 1);
        EXPECT_DOUBLE_EQ(*xar_last(&curve->weights), 1);
    }
    // An arc whose angles are equal has no sweep and is refused. This comes after the loop because
    // it passes the whole circle's record as the target again.
    EXPECT_EQ(arc_to_bspline(make_arc({0, 0}, 1, 1, 1).get(), whole.get()), 26);
}

// As few control points as the curve needs, and as many as its corners ask for.
TEST(BSplineConversions, SplinesBecomeBSplinesAndBack) {
    // Five points with free ends need 5 + 2 = 7 control points, the same number as the cornered
    // curve below has from the start.
    const owned<spline> smooth = through({{0, 0, 1}, {2, 3}, {5, 3, -1}, {6, 0}, {9, -2, 3}});
    // The knot 2 appears three times in a cubic, so the curve may turn sharply there.
    const owned<b_spline> with_corner =
        make_b_spline(3, {1, 1, 1, 1, 2, 2, 2, 4, 4, 4, 4}, {{0, 0}, {1, 3}, {3, 4}, {4, 0}, {3, -3}, {9, 1}, {8, 5}});
    const owned<spline> cornered(bspl_to_spl(with_corner.get()));
    // The repeated end knots shrink to one param each, while the threefold knot stays as three
    // equal params. This keeps the corner through the way back.
    EXPECT_THAT(xar_elements(cornered->params), ElementsAre(1, 2, 2, 2, 4));
    for (const spline *curve : {smooth.get(), cornered.get()}) {
        const owned<b_spline> converted(alloc_b_spline());
        ASSERT_EQ(entity_to_bspline(curve, converted.get()), 0);
        EXPECT_EQ(xar_count_func(&converted->ctrl_pts), 7);
        const owned<spline> back(curve_to_spline(converted.get()));
        // Both directions keep the parameter, so equal t must give equal points.
        for (int i = 0; i <= 20; ++i) {
            const evaluated expected = eval(curve, i / 20.);
            EXPECT_THAT(eval(converted.get(), i / 20.).point, near(expected.point, 1e-11)) << i;
            EXPECT_THAT(eval(back.get(), i / 20.).point, near(expected.point, 1e-11)) << i;
        }
    }
    for (int i = 0; i <= 20; ++i)
        EXPECT_THAT(eval(cornered.get(), i / 20.).point, near(eval(with_corner.get(), i / 20.).point, 1e-12)) << i;
}

TEST(BSplineConversions, PeriodicCurvesStayPeriodic) {
    // Each ring repeats its first point at the end. The shortest has just two different points,
    // the least that can go out and come back.
    const std::initializer_list<point_values> rings[] = {{{0, 0}, {4, 1, 1}, {5, 5}, {1, 4}, {-3, 3, 2}, {0, 0}},
                                                         {{0, 0}, {4, 1, 1}, {1, 4}, {0, 0}},
                                                         {{0, 0}, {4, 1}, {0, 0}}};
    for (const auto &ring : rings)
        for (const int flip : {1, -1}) {
            const owned<spline> curve = through(ring, spline_periodic);
            curve->flip = flip;
            const owned<b_spline> converted(alloc_b_spline());
            ASSERT_EQ(entity_to_bspline_for_cpoly(curve.get(), converted.get()), 0);
            EXPECT_TRUE(is_periodic_b_spline(converted.get()));
            const owned<spline> back(curve_to_spline(converted.get()));
            EXPECT_EQ(back->kind, spline_periodic);
            for (int i = 0; i <= 20; ++i) {
                const evaluated expected = eval(curve.get(), i / 20.);
                EXPECT_THAT(eval(converted.get(), i / 20.).point, near(expected.point, 1e-11)) << i;
                // Second derivatives show whether the curve is still the same across its knots and
                // its seam, which points alone would hardly tell.
                EXPECT_THAT(eval(converted.get(), i / 20.).second, near(expected.second, 1e-8)) << i;
                EXPECT_THAT(eval(back.get(), i / 20.).point, near(expected.point, 1e-11)) << i;
            }
        }
    // A spline with free ends is refused by the periodic conversions in both directions.
    const owned<spline> open = make_wave(4, 1);
    const owned<b_spline> unused(alloc_b_spline());
    EXPECT_EQ(periodic_spline_to_bspline(open.get(), unused.get()), 26);
    EXPECT_EQ(periodic_bspl_to_existing_spln(unused.get(), open.get()), 26);
}

TEST(BSplineConversions, OtherCurvesBecomeSplinesThroughTheirPoints) {
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        const entity *original = sample.curve.get();
        const owned<spline> converted(curve_to_spline(original));
        const int points = xar_count_func(&converted->points), type = base_type(original);
        // Splines and b splines are converted by other rules, and curves with joints are not
        // smooth enough for the bounds below. They are still converted above, so the conversion
        // has to get through them.
        if (type == ent_spline || type == ent_b_spline || sample.joint_step) continue;
        const int sampled = get_ent_num_steps(original);
        // The expected count thins out dense sampling but does not drop sharply at the limits: 12
        // steps give 10 points, 14 give int(11.2) = 11, 30 give 16 because 0.4 * 30 is only 12,
        // and 50 give 20.
        EXPECT_EQ(points, sampled <= 10   ? sampled
                          : sampled <= 12 ? 10
                          : sampled <= 20 ? int(0.8 * sampled)
                                          : std::max(int(0.4 * sampled), 16));
        for (int i = 0; i < points; ++i)
            EXPECT_THAT(converted->points[i], near(eval(original, i / (points - 1.)).point, 1e-12));
        // Between its points the spline only approximates the original, hence the much wider
        // bound.
        for (int i = 0; i <= 40; ++i)
            EXPECT_LT(distance_from(original, eval(converted.get(), i / 40.).point), 0.1);
    }
    const owned<arc_z> arc = make_arc_z({1, 2, 3}, 5, {1, 0}, {0, 0, 1}, 3);
    const owned<spline> converted(alloc_spline());
    EXPECT_EQ(arc_z_to_spline(arc.get(), converted.get()), 0);
    // The first tangent has length 1 although the radius is 5 and the sweep 3.
    EXPECT_THAT(vector_length(converted->tangents[0]), DoubleNear(1, 1e-12));
    EXPECT_LT(distance_from(arc.get(), eval(converted.get(), 0.43).point), 0.01);
    arc->radius = 0;
    // end1 moves to the center along with the radius, so the record agrees with itself and only
    // its size is at fault.
    copy_vector(arc->center, arc->end1);
    EXPECT_EQ(arc_z_to_spline(arc.get(), converted.get()), 3);
}

TEST(BSplineConversions, ClosedPointsDecideWhetherTheyAreSmooth) {
    const struct {
        std::initializer_list<point_values> points;
        // Square corners still count as smooth, but a sharp tip at the seam does not. Neither do
        // two points that fail to close, nor a way out and back with a doubled point.
        int is_periodic;
    } cases[] = {
        {{{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}, 1},                         // the corners of a square
        {{{2, 0}, {1, 2}, {-1, 2}, {-2, 0}, {-1, -2}, {1, -2}, {2, 0}}, 1},    // round
        {{{0, 0}, {3, 0.1}, {6, 0.4}, {8, 1.5}, {6, 1}, {3, 0.4}, {0, 0}}, 0}, // a thin drop, which ends in a point
        {{{0, 0}, {1, 0}}, 0},
        {{{0, 0}, {1, 0}, {1, 0}, {0, 0}}, 0},
    };
    for (const auto &[points, is_periodic] : cases) {
        vector *array = xar_alloc<vector>(0, 4);
        for (const point_values &point : points)
            point.store(*xar_extend(&array, 1));
        EXPECT_EQ(closed_spline_is_periodic(array), is_periodic) << points.begin()[1].y;
        xar_free(&array);
    }
}

// Rows and columns of a grid are curves like single ones.
TEST(BSplineConversions, GridsAreInterpolatedBothWays) {
    constexpr int count = 6, curves = 3, dim = 2;
    samples random;
    // Ten knots are 6 control points + degree 3 + 1. Each curve has 4 points, one for each
    // different knot 0, 1, 3 and 4, and 2 end tangents, which together fix its 6 control points.
    const double knots[] = {0, 0, 0, 0, 1, 3, 4, 4, 4, 4};
    double points[(count - 2) * curves * dim], tangents[2 * curves * dim];
    random.fill(std::size(points), points);
    random.fill(std::size(tangents), tangents);
    for (const bool along_rows : {true, false}) {
        double found[count * curves * dim];
        // The same numbers are read as 3 rows of 6 or as 3 columns of 6; the two sizes swap places
        // and the last value tells which.
        const spline_grid grid = along_rows ? spline_grid{count, curves, dim, 1} : spline_grid{curves, count, dim, 0};
        compute_b_spline(grid, knots, points, tangents, found);
        for (int curve = 0; curve < curves; ++curve)
            for (int k = 0; k < dim; ++k) {
                // Gives the index of coordinate k of item i. The length differs between points
                // (4), tangents (2) and results (6). For curve 1, item 2, k 0 and length 4 it is
                // (1 * 4 + 2) * 2 = 12 along rows and (2 * 3 + 1) * 2 = 14 along columns.
                const auto place = [&](int i, int length) {
                    return (along_rows ? curve * length + i : i * curves + curve) * dim + k;
                };
                double single[count - 2], ends[2], expected[count];
                for (int i = 0; i < count - 2; ++i)
                    single[i] = points[place(i, count - 2)];
                for (int i = 0; i < 2; ++i)
                    ends[i] = tangents[place(i, 2)];
                // Coordinates do not affect each other, so each is solved alone as a grid of one
                // curve with one dimension.
                compute_b_spline({count, 1, 1, 1}, knots, single, ends, expected);
                for (int i = 0; i < count; ++i)
                    EXPECT_NEAR(found[place(i, count)], expected[i], 1e-12);
            }
    }
}
