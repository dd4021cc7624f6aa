/*
 * Checks boxes stored as three lower limits followed by three upper ones, and flat envelopes with
 * two of each. Transformed boxes are compared with a box built corner by corner; the other tests
 * use small boxes with results worked out by hand. They cover growing, scaling, comparing,
 * containment, and the treatment of empty or inverted boxes.
 */
#include "math/outlines.h"

#include "math/matrix4.h"
#include "samples.h"
#include "support/captured_output.h"

#include <algorithm>

using ::testing::ElementsAre;
using ::testing::ElementsAreArray;

namespace {

void random_box(samples &random, outline out) {
    random.fill(6, out);
    fix_outline_inversion(out);
}

// The box around the images of all eight corners.
template <class Transform> void enclose_corners(const outline box, Transform transform, outline out) {
    // The bits of i choose the lower or upper limit on each axis: i = 5 takes the upper x, the
    // lower y and the upper z.
    for (int i = 0; i < 8; ++i) {
        vector corner = {box[i & 1 ? 3 : 0], box[i & 2 ? 4 : 1], box[i & 4 ? 5 : 2]};
        transform(corner);
        // The first corner starts the box anew, so out may come in uninitialised.
        update_box(out, corner, i == 0);
    }
}

} // namespace

TEST(Outlines, TransformedBoxesEncloseTheirCornersTightly) {
    samples random;
    for (int i = 0; i < 2000; ++i) {
        outline box, expected, by_matrix, by_matrix4;
        matrix m;
        matrix4 m4;
        random_box(random, box);
        random.fill(12, m, 2);
        if (i % 2) m[i % 9] = 0;
        matrix_to_matrix4(m, m4);
        transform_outline(m, box, by_matrix);
        enclose_corners(
            box, [&](vector p) { trfxpnt(m, p, p); }, expected);
        EXPECT_THAT(by_matrix, near(expected, 1e-10));
        if (i % 3 == 0) {
            // The matrix now differs from m, so the expected box has to be built again through m4.
            m4[11] = 0.01;
            enclose_corners(
                box, [&](vector p) { point_x_matrix4(m4, p, p); }, expected);
        }
        outline_x_matrix4(m4, box, by_matrix4);
        EXPECT_THAT(by_matrix4, near(expected, 1e-10));
        // In place, the result must be the same as with a separate output.
        outline_x_matrix4(m4, box, box);
        EXPECT_THAT(box, ElementsAreArray(by_matrix4));
    }
}

TEST(Outlines, BoxesWithoutLimitsCanBeTurned) {
    // The turn maps x to -y, y to x and z to z + 5. The unlimited y range becomes the x range, and
    // its limits must come out exactly.
    const matrix quarter_turn = {0, -1, 0, 1, 0, 0, 0, 0, 1, 0, 0, 5};
    outline slab = {0, -infinite, 0, 1, infinite, 2}, out;
    transform_outline(quarter_turn, slab, out);
    EXPECT_THAT(out, ElementsAre(-infinite, 0, 5, infinite, 1, 7));
}

TEST(Outlines, EmptyBoxesStayAsTheyAre) {
    // The lower limits exceed the upper ones on all three axes. Such a box must be neither scaled
    // by 3 nor put in order.
    outline empty = {1, 1, 1, -1, -1, -1}, out;
    matrix4 m;
    scale_matrix4(nullptr, 3, m);
    outline_x_matrix4(m, empty, out);
    EXPECT_THAT(out, ElementsAreArray(empty));
}

TEST(Outlines, DamagedBoxesAreRepairedAndReportedOnce) {
    diagnostic_mode reports;
    const matrix shift = {1, 0, 0, 0, 1, 0, 0, 0, 1, 10, 0, 0};
    outline damaged = {4, 0, 0, 1, 1, 1}, again, out;
    // Copied before the call, because transform_outline repairs the box it is given.
    copy_outline(damaged, again);
    std::string report = printed_by([&] { transform_outline(shift, damaged, out); });
    EXPECT_THAT(report, ::testing::HasSubstr("transform_outline"));
    EXPECT_THAT(report, ::testing::HasSubstr("incoming outline has an inversion"));
    EXPECT_THAT(report, ::testing::HasSubstr("outline[0]:              4              0              0"));
    EXPECT_THAT(damaged, ElementsAre(1, 0, 0, 4, 1, 1));
    EXPECT_THAT(out, ElementsAre(11, 0, 0, 14, 1, 1));
    // The second damaged box is repaired without a report, and a null transform leaves it in
    // place.
    EXPECT_EQ(printed_by([&] { transform_outline(nullptr, again, out); }), "");
    EXPECT_THAT(out, ElementsAreArray(damaged));
}

TEST(Outlines, GrowToIncludePointsAndBoxes) {
    outline box, other = {0, 0, -1, 0.5, 0.5, 0};
    const vector p = {1, 2, 3}, q = {-1, 5, 0};
    update_box(box, p, 1);
    update_box(box, q, 0);
    EXPECT_THAT(box, ElementsAre(-1, 2, 0, 1, 5, 3));
    update_outline(box, other, 0);
    EXPECT_THAT(box, ElementsAre(-1, 0, -1, 1, 5, 3));
    update_outline(box, other, 1);
    EXPECT_THAT(box, ElementsAreArray(other));
}

TEST(Outlines, ScaleAboutTheirCentre) {
    outline box = {0, 0, -2, 2, 4, 2};
    // A factor this close to 1 must change nothing. Factor 2 then keeps the centre (1, 2, 0) and
    // doubles the half sizes 1, 2, 2 to 2, 4, 4.
    scale_outline(1 + 1e-10, box, box);
    EXPECT_THAT(box, ElementsAre(0, 0, -2, 2, 4, 2));
    scale_outline(2, box, box);
    EXPECT_THAT(box, ElementsAre(-1, -2, -4, 3, 6, 4));
}

TEST(Outlines, BordersBelongToTheBox) {
    const outline box = {0, 0, 0, 2, 2, 2}, upside_down = {2, 2, 0, 0, 0, 0};
    const struct {
        vector p;
        int out, in_2d;
    } cases[] = {
        {{1, 1, 1}, 0, 1}, {{2, 2, 2}, 0, 1},  {{0, 2, 1}, 0, 1},         {{1, 1, 3}, 1, 1},
        {{3, 1, 1}, 1, 0}, {{1, -1, 1}, 1, 0}, {{2 + 1e-13, 1, 1}, 1, 1}, {{2 + 1e-9, 1, 1}, 1, 0},
    };
    // out_of_box is exact and looks at z. The 2D test ignores z, accepts swapped limits and
    // tolerates 1e-13 beyond the border but not 1e-9.
    for (const auto &[p, out, in_2d] : cases) {
        EXPECT_EQ(out_of_box(p, box), out);
        EXPECT_EQ(is_pnt_in_2dbox(p, box), in_2d);
        EXPECT_EQ(is_pnt_in_2dbox(p, upside_down), in_2d);
    }
    const outline inner = {0, 1, -9, 2, 2, 9}, shifted = {1, 1, 1, 3, 2, 2};
    // inner reaches from -9 to 9 in z and still counts as inside, so z is ignored here.
    EXPECT_EQ(outline_in_box(inner, box), 1);
    EXPECT_EQ(outline_in_box(shifted, box), 0);
}

TEST(Outlines, ComparisonsTakeNullForZeros) {
    const outline nearly_nothing = {0, 0, 0, 0, 0, 0.1};
    EXPECT_EQ(same_outlines(nullptr, nearly_nothing, 0.1), 1);
    EXPECT_EQ(same_outlines(nearly_nothing, nullptr, 0.09), 0);
    EXPECT_EQ(same_outlines(nullptr, nullptr, 0), 1);
}

TEST(Outlines, FarAwayPointsLieBeyondTheFactorOnSomeAxis) {
    // The centre is (1, 2) and the half sizes are 1 and 2. The point is 3 away in y, 1.5 half
    // sizes, which lies between the two factors.
    const double box[] = {0, 0, 2, 4}, p[] = {1, 5};
    EXPECT_EQ(far_away_point(2, p, box, 1.4), 1);
    EXPECT_EQ(far_away_point(2, p, box, 1.6), 0);
}

TEST(Envelopes, TouchingOnesOverlap) {
    const envelope a = {0, 0, 1, 1}, beside = {1, 0, 2, 1}, apart = {0, 1.1, 1, 2};
    envelope copy;
    EXPECT_EQ(check_uv_box(a, beside), 1);
    EXPECT_EQ(check_uv_box(a, apart), 0);
    copy_envlp(a, copy);
    EXPECT_EQ(same_envlp(a, copy), 1);
    EXPECT_EQ(same_envlp(a, beside), 0);
}

TEST(Outlines, OfPolygonsAreFlatAndOverlapWhereTheyTouch) {
    const vector triangle[] = {{3, 1, 7}, {-2, 4, 9}, {0, 0, -1}};
    outline box;
    // The z values 7, 9 and -1 are dropped for 0, and the number of points comes back.
    EXPECT_EQ(calc_poly_outline(3, triangle, box), 3);
    EXPECT_THAT(box, testing::ElementsAre(-2, 0, 0, 3, 4, 0));
    // Shares just the corner (3, 4) with the box, and its distant z range does not count.
    const outline touching = {3, 4, 50, 9, 9, 60}, beside = {3.1, 0, 0, 9, 9, 0};
    EXPECT_TRUE(outline_x_outline_2d(box, touching));
    EXPECT_FALSE(outline_x_outline_2d(box, beside));
}
