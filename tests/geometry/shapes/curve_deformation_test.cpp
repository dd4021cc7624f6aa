/*
 * Deforms sample curves by a transform that changes shapes, and compares points at equal
 * parameters with the transformed points of the original. Polylines, arrows and composite curves
 * are left out.
 */
#include "geometry/curves/tolerances.h"
#include "geometry/records/entity_copies.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/curve_deformation.h"
#include "math/samples.h"

using namespace testing;

// Twice as long in one direction, half as long in another one, and sheared.
static const matrix uneven = {2, 0.3, 0, 0, 0.5, 0, 0, 0, 1, 7, -2, 1};

TEST(CurveDeformation, EveryPointGoesWhereTheTransformTakesIt) {
    for (const sample_entity &sample : sample_entities()) {
        SCOPED_TRACE(sample.name);
        const int type = base_type(sample.curve.get());
        if (type == ent_polyline || type == ent_arrow || type == ent_compcrv) continue;
        entity *copy = curve_copy(sample.curve.get()), *apart = nullptr;
        // This call must come first: it puts its result into `apart` and leaves `copy` as it was.
        // The next one deforms `copy` itself, and in the other order `apart` would be deformed
        // twice.
        ASSERT_EQ(gen_transform_entity(&copy, uneven, &apart), 0);
        ASSERT_EQ(gen_transform_entity(&copy, uneven, nullptr), 0);
        const owned<> deformed(copy), also(apart);
        for (int i = 0; i <= 50; ++i) {
            vector wanted;
            trfxpnt(uneven, eval(sample.curve.get(), i / 50.).point, wanted);
            EXPECT_THAT(eval(deformed.get(), i / 50.).point, near(wanted, 1.5 * get_model_eps()));
            EXPECT_THAT(eval(also.get(), i / 50.).point, near(wanted, 1.5 * get_model_eps()));
        }
    }
}
