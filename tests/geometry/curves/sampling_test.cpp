/*
 * Checks how finely curves are divided: the global tolerances, the step sizes derived from them,
 * the segments of an entity, and the polygons and tessellations made of its points. The tolerances
 * are shared by the whole process, so a test that changes them has to restore them. Point arrays
 * are growable, and repeated calls append to them; the caller frees them.
 */
#include "base/growable_array.h"
#include "geometry/curves/b_splines.h"
#include "geometry/curves/sampling.h"
#include "geometry/curves/tolerances.h"
#include "geometry/records/entity_lists.h"
#include "geometry/sample_entities.h"
#include "math/samples.h"

using namespace testing;

namespace {

// Restores the settings in its destructor, so they return even when a test is left early. The
// other tests in this program count on these values.
struct initial_tolerances {
    ~initial_tolerances() {
        set_model_size(1000);
        set_eps_model_size(1000);
        set_rel_curv_tess(0.001);
    }
};

} // namespace

TEST(Tolerances, FollowTheSizeOfTheModel) {
    const initial_tolerances at_the_end;
    set_eps_model_size(100);
    // The model size for tolerances times the relative value: 100 * 0.001 = 0.1, and 1 once the
    // latter is 0.01. The plain model size is a separate setting and stays 1000.
    EXPECT_DOUBLE_EQ(get_tess_eps(), 0.1);
    EXPECT_DOUBLE_EQ(get_model_eps(), 0.01);
    EXPECT_DOUBLE_EQ(get_curvature_eps(), 0.0005);
    EXPECT_EQ(get_model_size(), 1000);
    set_rel_curv_tess(0.01);
    EXPECT_DOUBLE_EQ(get_tess_eps(), 1);
    // Sizes that are not positive, or not a number, are ignored, and the last good value remains.
    for (const double size : {0., -1., not_a_number}) {
        set_eps_model_size(size);
        set_model_size(size);
    }
    EXPECT_EQ(get_eps_model_size(), 100);
    EXPECT_EQ(get_model_size(), 1000);
}

TEST(Sampling, AngleStepsFollowTheRadius) {
    // A chord over the angle s leaves its arc by about r * s^2 / 8. For radius 500 that is 500 *
    // 0.016 / 8 = 1, the tolerance 1000 * 0.001. Radius 5 gives 0.1, so small arcs are divided
    // more finely than this tolerance asks.
    EXPECT_DOUBLE_EQ(arc_angle_step(500), 4 * std::sqrt(0.001));
    EXPECT_DOUBLE_EQ(arc_angle_step(5), 0.4);
    for (const double radius : {9e-6, 0., -1., not_a_number})
        EXPECT_DOUBLE_EQ(arc_angle_step(radius), std::numbers::pi / 3) << radius;
}

// A walk along a curve would never advance with a step of zero. Vanishing and huge derivatives are
// paired in each combination, and a result that is not a number fails as well.
TEST(Sampling, StepsAreNeverZero) {
    const vector zero = {}, some = {1, 2, 3}, vast = {1e12, 0, 0};
    for (const double *first : {zero, some, vast})
        for (const double *second : {zero, some, vast}) {
            EXPECT_GT(crv_param_step(first, second), 0);
            EXPECT_GT(line_param_step(first, second), 0);
        }
}

TEST(Sampling, EveryEntityHasAFairNumberOfPoints) {
    for (const sample_entity &sample : sample_entities()) {
        const int count = get_ent_num_steps(sample.curve.get()), type = base_type(sample.curve.get());
        EXPECT_GE(count, type == ent_line ? 2 : 4) << sample.name;
        EXPECT_LE(count, 3000) << sample.name;
    }
    // Tiny circles still get 8 points, and huge ones stop at 3000.
    EXPECT_EQ(get_ent_num_steps(make_circle({0, 0}, 1e-7).get()), 8);
    EXPECT_EQ(get_ent_num_steps(make_circle({0, 0}, 1e12).get()), 3000);
}

// The segments of an entity follow each other from 0 to 1 in its direction, and end at its knots or points.
TEST(Sampling, SegmentsCoverTheEntity) {
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        const int segments = entity_seg_count(sample.curve.get());
        double reached = 0;
        for (int i = 0; i < segments; ++i) {
            double range[2];
            EXPECT_EQ(entity_seg_params(sample.curve.get(), i, range), sample.curve.get());
            EXPECT_NEAR(range[0], reached, 1e-12);
            EXPECT_GT(range[1], range[0]);
            reached = range[1];
            const int points = entity_seg_numpts(sample.curve.get(), i);
            EXPECT_GE(points, 2);
            EXPECT_LE(points, 25);
        }
        EXPECT_NEAR(reached, 1, 1e-12);
    }
    // The double knot 1 makes one border, not an empty segment, so there are two: 0 to 1 / 4 and 1
    // / 4 to 1. Flipped, the longer one comes first and ends at 3 / 4.
    const owned<b_spline> curve = make_b_spline(2, {0, 0, 0, 1, 1, 4, 4, 4}, {{0, 0}, {1, 3}, {3, 4}, {5, 0}, {6, 1}});
    double range[2];
    EXPECT_EQ(entity_seg_count(curve.get()), 2);
    entity_seg_params(curve.get(), 0, range);
    EXPECT_THAT(range, ElementsAre(0, 0.25));
    curve->flip = -1;
    entity_seg_params(curve.get(), 0, range);
    EXPECT_THAT(range, ElementsAre(0, 0.75));
}

TEST(Sampling, PolygonOfAChainHasEachJointOnce) {
    entity *first = nullptr, *last = nullptr;
    link_entity(&first, &last, make_line({0, 0}, {1, 0}).release(), 0);
    // The placeholder adds no points and does not break the chain.
    link_entity(&first, &last, make_entity<entity>(ent_placeholder), 0);
    link_entity(&first, &last, make_line({1, 0}, {1, 1}).release(), 0);
    for (const int reverse : {0, 1}) {
        vector *points = nullptr, *last_point = nullptr;
        int count = 0;
        EXPECT_EQ(make_polygon_from_loop(reverse ? last : first, reverse, &points, &last_point, &count), 0);
        // Two lines of two points each share the joint, which leaves 2 + 2 - 1 = 3. In reverse the
        // walk starts from the last entity.
        ASSERT_EQ(count, 3);
        const double start[] = {0, 0, 0}, joint[] = {1, 0, 0}, end[] = {1, 1, 0};
        EXPECT_THAT(points[0], near(reverse ? end : start));
        EXPECT_THAT(points[1], near(joint));
        EXPECT_THAT(points[2], near(reverse ? start : end));
        EXPECT_EQ(last_point, points + 2);
        xar_free(&points);
    }
    release_entity_list(first);
}

// Such a polygon would be larger than a growable array can be.
TEST(Sampling, TooManyPointsAreRefused) {
    const owned<circle> vast = make_circle({0, 0}, 1e12);
    vector *points = nullptr, *last = nullptr;
    int count = 0, code = 0;
    // Each call appends up to 3000 points to the same array until it is refused.
    for (int i = 0; i < 20 && !code; ++i)
        code = make_polygon_from_ent(vast.get(), 0, &points, &last, &count);
    EXPECT_EQ(code, 33);
    // After the refusal the count still agrees with the array, which remains the caller's to free.
    EXPECT_EQ(count, xar_count_func(&points));
    xar_free(&points);
}

TEST(Sampling, TessellationHoldsThePointsAndTheirBox) {
    const owned<circle> curve = make_circle({1, 2}, 3);
    tess_entity *all = xar_alloc<tess_entity>(1, 1);
    // The curve is only borrowed: its owner still frees it after release_tesselations.
    all->curve = curve.get();
    const int count = tesselate_ent(all);
    EXPECT_EQ(count, get_ent_num_steps(curve.get()));
    EXPECT_EQ(count, xar_count_func(&all->points));
    // The largest x of the box is 1 + 3, center plus radius.
    EXPECT_NEAR(all->box[3], 4, 1e-12);
    EXPECT_EQ(tesselate_ent(all), 2 * count - 1); // continued: the first point is there already
    release_tesselations(&all);
    EXPECT_EQ(all, nullptr);
}
