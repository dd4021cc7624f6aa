/*
 * Builds splines from sketched points with optional tangents and curvatures at the ends, and
 * checks that the curves meet these conditions. A sketch collects the input for make_spline, and
 * made_spline runs the call and keeps both its code and its curve. curvature_at and expect_smooth
 * then judge the curve from its evaluated derivatives, not from the way it was built. Sketches
 * that can't be met must give a code and no curve.
 */
#include "base/growable_array.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/conditioned_splines.h"
#include "math/samples.h"

using namespace testing;

namespace {

struct sketch {
    spline_def_point *points = nullptr;

    sketch(std::initializer_list<point_values> positions) {
        for (const point_values &position : positions)
            position.store(xar_alloc_or_extend(&points, 1, 4)->point);
    }
    ~sketch() { xar_free(&points); }
    // A copy would hold the same array, and both destructors would free it.
    sketch(const sketch &) = delete;

    // References from first and last stay valid because the array grows in the constructor alone.
    spline_def_point &first() { return points[0]; }
    spline_def_point &last() { return *xar_last(&points); }
    sketch &tangent(spline_def_point &end, double x, double y, double z = 0) {
        end.has_tangent = 1;
        put_3d_vector(x, y, z, end.tangent);
        return *this;
    }
    // The flag says that there is a condition, since a value of 0 is itself a curvature that can
    // be asked for.
    sketch &curvature(spline_def_point &end, double value) {
        end.has_curvature = 1;
        end.curvature = value;
        return *this;
    }
};

struct made_spline {
    owned<spline> curve;
    int code;

    // The null pointer makes make_spline supply the spline, which `curve` then owns. After a
    // refusal the pointer is still null and `curve` is empty.
    explicit made_spline(sketch &from, int periodic = 0, const double *params = nullptr) {
        spline *made = nullptr;
        code = make_spline(from.points, periodic, &made, params);
        curve.reset(made);
    }
};

double curvature_at(const entity *curve, double t) {
    const evaluated at = eval(curve, t);
    vector turn;
    cross(at.first, at.second, turn);
    return vector_length(turn) / std::pow(vector_length(at.first), 3);
}

void expect_smooth(const spline *curve) {
    // The ends are left out because they have a segment on one side only. At an inner point the
    // first value is taken just before it, so that it comes from the preceding segment and a jump
    // between the two would show.
    for (int i = 1; i < xar_count_func(&curve->params) - 1; ++i) {
        vector before, after;
        eval_spline(curve, curve->params[i] - 1e-9, 0, nullptr, nullptr, before);
        eval_spline(curve, curve->params[i], 0, nullptr, nullptr, after);
        EXPECT_THAT(after, near(before, 1e-6)) << "point " << i;
    }
}

const std::initializer_list<point_values> bends = {{0, 0, 1}, {2, 3}, {5, 3, -1}, {6, 0}, {9, -2, 3}};

} // namespace

TEST(ConditionedSplines, SketchWithoutConditionsPassesItsPoints) {
    sketch points = bends;
    const made_spline free(points);
    ASSERT_EQ(free.code, 0);
    EXPECT_EQ(free.curve->kind, spline_free_ends);
    for (int i = 0; i < 5; ++i)
        EXPECT_THAT(free.curve->points[i], ElementsAreArray(points.points[i].point));

    const double params[] = {0, 1, 2, 3, 5};
    points.tangent(points.first(), 0, 3);
    const made_spline given(points, 0, params);
    EXPECT_EQ(given.curve->kind, spline_start_tangent);
    EXPECT_THAT(xar_elements(given.curve->params), ElementsAreArray(params));
    // The tangent is kept with its length of 3, not made a unit vector.
    EXPECT_THAT(given.curve->tangents[0], ElementsAre(0, 3, 0));
}

TEST(ConditionedSplines, EndsHaveTheirCurvatures) {
    for (const std::initializer_list<point_values> &positions : {bends, {{0, 0}, {2, 3}, {5, 3}}})
        for (const double curvature : {0., 0.3, 2.}) {
            SCOPED_TRACE(curvature);
            sketch points = positions;
            points.tangent(points.first(), 1, 0).tangent(points.last(), 1, -1).curvature(points.first(), curvature);
            const made_spline at_start(points);
            ASSERT_EQ(at_start.code, 0);
            // A curvature at one end costs one additional point, and curvatures at both ends cost
            // two, as the span of size + 2 below expects.
            EXPECT_EQ(xar_count_func(&at_start.curve->points), int(positions.size()) + 1);
            EXPECT_NEAR(curvature_at(at_start.curve.get(), 0), curvature, 1e-9);
            expect_smooth(at_start.curve.get());

            points.curvature(points.last(), 0.7);
            const made_spline at_both(points);
            ASSERT_EQ(at_both.code, 0);
            EXPECT_NEAR(curvature_at(at_both.curve.get(), 0), curvature, 1e-9);
            EXPECT_NEAR(curvature_at(at_both.curve.get(), 1), 0.7, 1e-9);
            expect_smooth(at_both.curve.get());
            for (const point_values &position : positions) {
                vector point;
                position.store(point);
                // The additional points shift the places of the given ones, so each position is
                // looked for among all points. It must be hit within 1e-12.
                EXPECT_THAT(std::span(at_both.curve->points, positions.size() + 2),
                            Contains(ResultOf([&](const vector &found) { return dist(found, point); }, Lt(1e-12))));
            }

            // The curve stays when it is computed again.
            const evaluated middle = eval(at_both.curve.get(), 0.4);
            EXPECT_EQ(compute_spline_ent(at_both.curve.get()), 0);
            EXPECT_THAT(eval(at_both.curve.get(), 0.4).point, near(middle.point, 1e-11));
        }
}

TEST(ConditionedSplines, OneSegmentMayBeCurvedAtEitherEnd) {
    for (const bool at_end : {false, true}) {
        sketch points = {{0, 0}, {4, 0}};
        points.tangent(points.first(), 1, 1).tangent(points.last(), 1, -1);
        points.curvature(at_end ? points.last() : points.first(), 0.9);
        const made_spline made(points);
        ASSERT_EQ(made.code, 0);
        // at_end also serves as the parameter, with false as 0 for the start and true as 1 for the
        // end.
        EXPECT_NEAR(curvature_at(made.curve.get(), at_end), 0.9, 1e-9);
        expect_smooth(made.curve.get());
    }
}

TEST(ConditionedSplines, PeriodicCurveMayBeStraightWhereItCloses) {
    sketch points = {{0, 0}, {4, 1}, {5, 5}, {1, 4}, {0, 0}};
    points.curvature(points.first(), 0);
    const made_spline made(points, 1);
    ASSERT_EQ(made.code, 0);
    EXPECT_EQ(made.curve->kind, spline_periodic);
    EXPECT_NEAR(curvature_at(made.curve.get(), 0), 0, 1e-9);
    // Just before the seam the curve must run in the direction and at the speed with which it
    // starts again.
    EXPECT_THAT(eval(made.curve.get(), 0.999999).first, near(eval(made.curve.get(), 0).first, 1e-3));
}

TEST(ConditionedSplines, ImpossibleSketchesAreRefused) {
    sketch one = {{0, 0}}, two = {{0, 0}, {1, 0}}, coincident = {{0, 0}, {1, 0}, {1, 0}, {2, 1}},
           straight = {{0, 0}, {1, 0}, {3, 0}}, lacking = bends, ring = {{0, 0}, {4, 1}, {5, 5}, {0, 0}};
    two.curvature(two.last(), 1);
    // Points and tangents all lie on the x axis and give no side to bend to, so a curvature of 1
    // can't be met.
    straight.tangent(straight.first(), 1, 0).tangent(straight.last(), 1, 0).curvature(straight.first(), 1);
    lacking.curvature(lacking.first(), 1); // needs a condition at the other end too
    // For a periodic curve a curvature of 0 is accepted, as the test above shows, but 1 is refused
    // with 30.
    ring.curvature(ring.first(), 1);
    const struct {
        sketch &points;
        int periodic, code;
    } cases[] = {{one, 0, 25}, {two, 0, 25}, {coincident, 0, 3}, {straight, 0, 13}, {lacking, 0, 13}, {ring, 1, 30}};
    for (const auto &[points, periodic, code] : cases) {
        const made_spline made(points, periodic);
        EXPECT_EQ(made.code, code);
        EXPECT_EQ(made.curve, nullptr);
    }
    // A spline of the caller is then without the curvature.
    const owned<spline> given(alloc_spline());
    // Here the pointer isn't null, so make_spline fills this spline and `given` remains its owner.
    spline *curve = given.get();
    EXPECT_EQ(make_spline(lacking.points, 0, &curve, nullptr), 13);
    EXPECT_EQ(xar_count_func(&given->points), 5);
    EXPECT_THAT(eval(curve, 1).point, near(lacking.last().point));
}

TEST(ConditionedSplines, SecondDerivativeGivesTheCurvature) {
    const owned<spline> ring = make_periodic_spline(8);
    vector second;
    EXPECT_EQ(curvatute_to_der2(ring.get(), 3, 0.5, second), 0);
    const double *first = ring->tangents[3];
    vector turn;
    cross(first, second, turn);
    EXPECT_NEAR(vector_length(turn) / std::pow(vector_length(first), 3), 0.5, 1e-12);
    // A curvature that isn't a number gets 13, the same code as a sketch whose curvature can't be
    // met.
    EXPECT_EQ(curvatute_to_der2(ring.get(), 3, not_a_number, second), 13);
}
