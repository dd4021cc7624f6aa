/*
 * Builds conic arcs as B-splines of degree 2 and reads their rho back. The arcs come from end
 * tangents with rho, from a shoulder point with rho, or from tangents with a point to pass, and
 * the same symmetric arc must result in each case. Later tests cover the limits of rho, the codes
 * for tangents that don't meet properly, points outside the triangle, and B-splines that aren't
 * taken for conics.
 */
#include "base/growable_array.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/conic_arcs.h"
#include "math/samples.h"

using namespace testing;

namespace {

// An arc over the chord from -1 to 1, whose apex is at height 2.
const vector start = {-1, 0, 0}, end = {1, 0, 0}, from_start = {1, 2, 0}, from_end = {-1, 2, 0}, apex = {0, 2, 0};

} // namespace

// rho is the fraction of the way from the chord to the apex.
TEST(ConicArcs, PassTheApexAtRho) {
    // One B-spline receives all arcs in turn, so the check for exactly three weights also shows
    // that nothing of the previous arc is left in it.
    const owned<b_spline> arc(alloc_b_spline());
    for (const double rho : {0.3, 0.5, 0.8}) {
        // At the parameter 0.5 the three points count with 1/4, 1/2 and 1/4 times their weights.
        // For rho = 0.3 the height is 0.5 * 0.3 * 2 / (0.175 + 0.15 + 0.175) = 0.6, which is 2 *
        // rho.
        const double shoulder[] = {0, 2 * rho, 0};
        EXPECT_EQ(cr_conic_b_spline(start, end, from_start, from_end, rho, arc.get()), 0);
        EXPECT_THAT(eval(arc.get(), 0.5).point, near(shoulder));
        EXPECT_THAT(xar_elements(arc->weights), Pointwise(DoubleEq(), {1 - rho, rho, 1 - rho}));
        double found;
        EXPECT_EQ(get_conic_b_spline_param(arc.get(), &found), 0);
        EXPECT_DOUBLE_EQ(found, rho);
        EXPECT_TRUE(bspline_is_conic(arc.get(), &found));
        EXPECT_DOUBLE_EQ(found, rho);

        EXPECT_EQ(cr_conic_b_spline_3_points(start, end, shoulder, rho, arc.get()), 0);
        EXPECT_THAT(eval(arc.get(), 0.5).point, near(shoulder));
        // No tangents were given to this call. The slope of 2 shows that it found the apex from
        // the shoulder: 0.6 / 0.3 is the height 2 above the middle of the chord.
        EXPECT_THAT(eval(arc.get(), 0).first[1] / eval(arc.get(), 0).first[0], DoubleNear(2, 1e-12));
        EXPECT_TRUE(bspline_is_conic(arc.get(), &found));
        EXPECT_DOUBLE_EQ(found, rho);

        EXPECT_EQ(cr_conic_b_spl_3pnts_2tan(start, end, from_start, from_end, shoulder, &found, arc.get()), 0);
        EXPECT_DOUBLE_EQ(found, rho);
        EXPECT_THAT(eval(arc.get(), 0.5).point, near(shoulder));
    }
    const double planar_start[] = {-1, 0}, planar_end[] = {1, 0};
    EXPECT_EQ(conic_to_bspline(planar_start, planar_end, from_start, from_end, 0.5, arc.get()), 0);
    EXPECT_THAT(eval(arc.get(), 0.5).point, ElementsAre(0, 1, 0));
}

TEST(ConicArcs, FlattestAndSharpestArcsAreStillArcs) {
    const owned<b_spline> arc(alloc_b_spline());
    EXPECT_EQ(cr_conic_b_spline(start, end, from_start, from_end, 0, arc.get()), 0);
    // The middle weight is rho itself. At 0 the apex would have no influence, and at 1 the weights
    // of both ends would vanish, so rho is kept 1e-9 away from either.
    EXPECT_EQ(arc->weights[1], 1e-9);
    EXPECT_EQ(cr_conic_b_spline(start, end, from_start, from_end, 1, arc.get()), 0);
    EXPECT_EQ(arc->weights[1], 1 - 1e-9);
}

TEST(ConicArcs, TangentsMeetInTheApex) {
    const vector away_from_start = {-1, -2, 0}, along = {1, 0, 0}, none = {};
    const struct {
        const double *from_start, *from_end;
        int code;
    } cases[] = {
        {from_start, from_end, 0}, {away_from_start, from_end, -1}, {along, from_end, 1},
        {from_start, along, 1},    {from_start, from_start, 2},     {none, from_end, 1},
    };
    for (const auto &[tangent0, tangent2, code] : cases) {
        vector found;
        EXPECT_EQ(get_int_tangents(start, tangent0, end, tangent2, found), code);
        if (code <= 0) {
            EXPECT_THAT(found, near(apex));
        }

        // A new B-spline for each case shows that a positive code leaves it without control
        // points. With -1 a tangent points away from the apex, but the arc is built all the same.
        const owned<b_spline> arc(alloc_b_spline());
        EXPECT_EQ(cr_conic_b_spline(start, end, tangent0, tangent2, 0.5, arc.get()), code);
        EXPECT_EQ(xar_count_func(&arc->ctrl_pts), code <= 0 ? 3 : 0);
    }
}

TEST(ConicArcs, InnerPointMustLieInTheTriangle) {
    const owned<b_spline> arc(alloc_b_spline());
    // The point on the chord counts as outside too. Comparisons with a value that isn't a number
    // are false, so a check that merely looks for points beyond an edge would let the last one
    // pass.
    const vector outside[] = {{0, -0.5, 0}, {0, 2.5, 0}, {2, 1, 0}, {0, 0, 0}, {not_a_number, 1, 0}};
    for (const vector &point : outside)
        EXPECT_EQ(cr_conic_b_spl_3pnts_2tan(start, end, from_start, from_end, point, nullptr, arc.get()), 26);
}

TEST(ConicArcs, OtherBSplinesAreNoConics) {
    const std::initializer_list<double> knots = {0, 0, 0, 1, 1, 1};
    const std::initializer_list<point_values> points = {{0, 0}, {1, 1}, {2, 0}};
    double rho;
    EXPECT_FALSE(bspline_is_conic(make_b_spline(2, knots, points).get(), nullptr));
    EXPECT_FALSE(bspline_is_conic(make_b_spline(2, {0, 0, 0, 2, 2, 2}, points, {1, 1, 1}).get(), nullptr));
    EXPECT_FALSE(bspline_is_conic(make_b_spline(2, knots, {{0, 0}, {0.5, 0}, {1, 0}}, {0.5, 0.5, 0.5}).get(), nullptr));
    // Without weights all points count the same, and 0.5 / (0.5 + 0.5) gives rho = 0.5, although
    // bspline_is_conic refuses this curve.
    EXPECT_EQ(get_conic_b_spline_param(make_b_spline(2, knots, points).get(), &rho), 0);
    EXPECT_EQ(rho, 0.5);
    EXPECT_EQ(get_conic_b_spline_param(make_b_spline(1, {0, 0, 1, 1}, {{0, 0}, {1, 1}}, {1, 1}).get(), &rho), 1);
}
