// What holds for every curve, whatever its type.
#include "geometry/curves/outlines.h"
#include "geometry/curves/transforms.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_types.h"
#include "geometry/relations/point_on_entity.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/trimming.h"
#include "math/outlines.h"
#include "math/samples.h"

using namespace testing;

namespace {

// Sets how densely the curves are sampled, both for the parameters below and along a trimmed
// piece.
constexpr int steps = 24;

// Parameters all along the curve, none of them at a joint.
std::vector<double> inner_params(const sample_entity &sample) {
    std::vector<double> all;
    for (int i = 0; i < steps; ++i) {
        // The shift of 0.37 keeps the parameters between 0.37 / 24 = 0.0154 and 23.37 / 24 =
        // 0.974, so the ends are not hit and a small step to either side stays within the curve.
        const double t = (i + 0.37) / steps;
        // The remainder is the signed distance to the nearest multiple of the joint step: with a
        // step of 0.5, t = 0.5154 gives 0.0154. A step of 0 stands for no joints, and the 1 then
        // lets every parameter pass.
        const double to_joint = sample.joint_step ? std::fabs(std::remainder(t, sample.joint_step)) : 1;
        if (to_joint > 0.001) all.push_back(t);
    }
    return all;
}

} // namespace

TEST(CurveProperties, DerivativesAgreeWithDifferences) {
    // The step must stay below the 0.001 kept free around joints, or a difference would reach
    // across one. At 1e-5 the error of a central difference, of the order of h squared, and the
    // rounding error divided by h both stay small against the tolerances.
    constexpr double h = 1e-5;
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        for (const double t : inner_params(sample)) {
            const evaluated at = eval(sample.curve.get(), t), before = eval(sample.curve.get(), t - h),
                            after = eval(sample.curve.get(), t + h);
            vector first, second;
            // These are the central differences (after - before) / (2h). The second derivative is
            // taken from the first derivatives and not from the points, since dividing by h
            // squared would magnify the rounding errors.
            lincom(1 / (2 * h), after.point, -1 / (2 * h), before.point, first);
            lincom(1 / (2 * h), after.first, -1 / (2 * h), before.first, second);
            // The tolerance grows with the derivatives, and the 1 keeps it above zero where both
            // of them vanish.
            const double size = 1 + vector_length(at.first) + vector_length(at.second);
            ASSERT_THAT(at.first, near(first, 1e-6 * size)) << "t = " << t;
            ASSERT_THAT(at.second, near(second, 1e-5 * size)) << "t = " << t;
        }
    }
}

TEST(CurveProperties, TransformedCurveHasTheTransformedPoints) {
    samples random;
    for (const bool is_mirrored : {false, true})
        for (const sample_entity &sample : sample_entities()) {
            SCOPED_TRACE((is_mirrored ? "mirrored " : "") + sample.name);
            matrix transform;
            random.similarity(transform, 2.5);
            // Changing the sign of one line of the linear part turns its determinant over, so the
            // curve has to come out with the opposite handedness as well.
            if (is_mirrored)
                for (const int i : {1, 4, 7})
                    transform[i] = -transform[i];
            entity *made;
            ASSERT_EQ(get_transf_3d_ent(transform, sample.curve.get(), &made), 0);
            const owned<> moved(made);
            for (const double t : inner_params(sample)) {
                evaluated at = eval(sample.curve.get(), t);
                // The derivative needs a function of its own, because it is a direction and the
                // shift in the transform must not be added to it. Both results are written over
                // their input.
                trfxpnt(transform, at.point, at.point);
                trfxpntcs(transform, at.first, at.first);
                const evaluated now = eval(moved.get(), t);
                ASSERT_THAT(now.point, near(at.point, 1e-9)) << "t = " << t;
                ASSERT_THAT(now.first, near(at.first, 1e-8)) << "t = " << t;
            }
        }
}

TEST(CurveProperties, ParameterOfAPointIsFoundAgain) {
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        const entity *e = sample.curve.get();
        for (const double t : inner_params(sample)) {
            const evaluated at = eval(e, t);
            // The start values of -1 lie outside the curve, so a function that leaves them
            // unwritten is noticed.
            double found = -1, on = -1, eps = 0;
            EXPECT_EQ(sec_ent_param(e, at.point, &found), 0);
            ASSERT_NEAR(found, t, 1e-7);
            EXPECT_TRUE(point_within_entity(e, at.point, 1e-6, &on, &eps));
            ASSERT_NEAR(on, t, 1e-7);
            // The tolerance comes back in terms of the parameter, as the distance divided by the
            // speed at that place: 1e-6 at a speed of 4 gives 2.5e-7.
            EXPECT_NEAR(eps * vector_length(at.first), 1e-6, 1e-12);
        }
    }
}

// Parabolas, hyperbolas, polylines and arrows can't be trimmed, and closed composite curves neither.
TEST(CurveProperties, TrimmedPieceIsThatStretchOfTheCurve) {
    // The type is compared before the cast, so the closed flag is read from composite curves only.
    const auto can_be_trimmed = [](const entity *e) {
        const int type = base_type(e);
        return type != ent_parabola && type != ent_hyperbola && type != ent_polyline && type != ent_arrow &&
               !(type == ent_compcrv && entity_as<compcrv>(e)->closed);
    };
    // The stretches cover an inner piece, one at either end, a short one and the whole curve.
    const double stretches[][2] = {{0.2, 0.7}, {0, 0.4}, {0.55, 1}, {0.1, 0.15}, {0, 1}};
    for (const sample_entity &sample : sample_entities())
        for (const auto &[t0, t1] : stretches) {
            SCOPED_TRACE(sample.name + " from " + std::to_string(t0) + " to " + std::to_string(t1));
            const entity *e = sample.curve.get();
            entity *made = nullptr;
            const int code = trim_sec_entity(e, t0, t1, &made);
            const owned<> piece(made);
            // The code must be 0 exactly for the curves that can be trimmed. On failure the result
            // stays null, which the owner above has to hold without harm.
            ASSERT_EQ(code == 0, can_be_trimmed(e));
            if (code) {
                EXPECT_EQ(made, nullptr);
                continue;
            }
            const evaluated start = eval(e, t0), end = eval(e, t1);
            // A piece has its own parameters from 0 to 1, so 0 belongs to t0 and 1 to t1.
            EXPECT_THAT(eval(made, 0).point, near(start.point, 1e-9));
            EXPECT_THAT(eval(made, 1).point, near(end.point, 1e-9));
            for (int i = 1; i < steps; ++i) {
                double t;
                // Points between the ends are looked up on the original and not compared at a
                // proportional parameter, so the piece may run at another pace. For 0.2 to 0.7 the
                // parameters found must lie in that range, give or take 1e-6.
                ASSERT_TRUE(point_within_entity(e, eval(made, double(i) / steps).point, 1e-6, &t, nullptr));
                EXPECT_GE(t, t0 - 1e-6);
                EXPECT_LE(t, t1 + 1e-6);
            }

            // The same in place.
            const owned<> copy(curve_copy(e));
            // The same pointer serves as input and result, which asks for trimming in place. The
            // address must not change, since copy still owns the entity.
            entity *same = copy.get();
            if (!entity_can_be_trimmed_on_place(e)) continue;
            ASSERT_EQ(trim_sec_entity(same, t0, t1, &same), 0);
            EXPECT_EQ(same, copy.get());
            EXPECT_THAT(eval(same, 0.3).point, near(eval(made, 0.3).point));
        }
}

TEST(CurveProperties, OutlineHoldsTheCurve) {
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        // An outline holds the three lowest coordinates first and the three highest after them,
        // hence the i + 3 below. The planar one is compared in x and y alone.
        outline planar, spatial;
        const bool has_planar = !get_entity_outline(sample.curve.get(), planar);
        ASSERT_EQ(entity_outline(sample.curve.get(), spatial), 0);
        EXPECT_EQ(has_planar, base_type(sample.curve.get()) != ent_trf_arc);

        // Free curves and what is made of several are held by their samples, which may miss a little.
        const int type = base_type(sample.curve.get());
        const bool is_sampled =
            type == ent_spline || type == ent_b_spline || type == ent_compcrv || type == ent_polyline;
        const double slack = is_sampled ? 0.3 : 1e-9;
        for (const double t : inner_params(sample)) {
            const evaluated at = eval(sample.curve.get(), t);
            for (int i = 0; i < 3; ++i) {
                if (has_planar && i < 2) {
                    EXPECT_GE(at.point[i], planar[i] - slack);
                    EXPECT_LE(at.point[i], planar[i + 3] + slack);
                }
                EXPECT_GE(at.point[i], spatial[i] - slack);
                EXPECT_LE(at.point[i], spatial[i + 3] + slack);
            }
        }
    }
}

TEST(CurveProperties, CopyOutlivesItsOriginal) {
    for (sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        const evaluated at = eval(sample.curve.get(), 0.4);
        const owned<> copy(curve_copy(sample.curve.get()));
        // The original is destroyed before the copy is evaluated, so a copy that still pointed
        // into it would be using freed memory. The comparison is exact, because a copy holds the
        // same numbers and computes the same way.
        sample.curve.reset();
        const evaluated now = eval(copy.get(), 0.4);
        EXPECT_THAT(now.point, ElementsAreArray(at.point));
        EXPECT_THAT(now.first, ElementsAreArray(at.first));
    }
}
