// What holds for every curve, whatever its type.
#include "geometry/curves/outlines.h"
#include "geometry/curves/transforms.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_types.h"
#include "geometry/relations/point_on_entity.h"
#include "geometry/sample_entities.h"
#include "math/outlines.h"
#include "math/samples.h"

using namespace testing;

namespace {

constexpr int steps = 24;

// Parameters all along the curve, none of them at a joint.
std::vector<double> inner_params(const sample_entity &sample) {
    std::vector<double> all;
    for (int i = 0; i < steps; ++i) {
        const double t = (i + 0.37) / steps;
        const double to_joint = sample.joint_step ? std::fabs(std::remainder(t, sample.joint_step)) : 1;
        if (to_joint > 0.001) all.push_back(t);
    }
    return all;
}

} // namespace

TEST(CurveProperties, DerivativesAgreeWithDifferences) {
    constexpr double h = 1e-5;
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        for (const double t : inner_params(sample)) {
            const evaluated at = eval(sample.curve.get(), t), before = eval(sample.curve.get(), t - h),
                            after = eval(sample.curve.get(), t + h);
            vector first, second;
            lincom(1 / (2 * h), after.point, -1 / (2 * h), before.point, first);
            lincom(1 / (2 * h), after.first, -1 / (2 * h), before.first, second);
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
            if (is_mirrored)
                for (const int i : {1, 4, 7})
                    transform[i] = -transform[i];
            entity *made;
            ASSERT_EQ(get_transf_3d_ent(transform, sample.curve.get(), &made), 0);
            const owned<> moved(made);
            for (const double t : inner_params(sample)) {
                evaluated at = eval(sample.curve.get(), t);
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
            double found = -1, on = -1, eps = 0;
            EXPECT_EQ(sec_ent_param(e, at.point, &found), 0);
            ASSERT_NEAR(found, t, 1e-7);
            EXPECT_TRUE(point_within_entity(e, at.point, 1e-6, &on, &eps));
            ASSERT_NEAR(on, t, 1e-7);
            EXPECT_NEAR(eps * vector_length(at.first), 1e-6, 1e-12);
        }
    }
}

TEST(CurveProperties, OutlineHoldsTheCurve) {
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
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
        sample.curve.reset();
        const evaluated now = eval(copy.get(), 0.4);
        EXPECT_THAT(now.point, ElementsAreArray(at.point));
        EXPECT_THAT(now.first, ElementsAreArray(at.first));
    }
}
