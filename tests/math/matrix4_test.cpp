#include "math/matrix4.h"

#include "samples.h"

#include <algorithm>
#include <numbers>

using ::testing::ElementsAre;
using ::testing::ElementsAreArray;

namespace {

constexpr double pi = std::numbers::pi;
const matrix4 identity = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

void random_view(samples &random, matrix4 out, double scale = 1) {
    matrix m;
    random.similarity(m, scale);
    matrix_to_matrix4(m, out);
}

} // namespace

TEST(Matrix4, StandsForTheSameTransformAsA3x4Matrix) {
    samples random;
    for (int i = 0; i < 200; ++i) {
        matrix m, back;
        matrix4 m4;
        vector p, by_matrix, by_matrix4;
        random.fill(12, m);
        random.fill(3, p);
        matrix_to_matrix4(m, m4);
        trfxpnt(m, p, by_matrix);
        point_x_matrix4(m4, p, by_matrix4);
        EXPECT_THAT(by_matrix4, near(by_matrix, 1e-10));
        matrix4_to_matrix(m4, back);
        EXPECT_THAT(back, ElementsAreArray(m));
    }
}

TEST(Matrix4, ProductsApplyTheFirstFactorFirst) {
    samples random;
    for (int i = 0; i < 1000; ++i) {
        matrix4 a, b, product;
        vector p, by_steps, at_once;
        random_view(random, a);
        random_view(random, b);
        random.fill(3, p);
        point_x_matrix4(a, p, by_steps);
        point_x_matrix4(b, by_steps, by_steps);
        matrix4_x_matrix4(a, b, product);
        point_x_matrix4(product, p, at_once);
        EXPECT_THAT(at_once, near(by_steps, 1e-11));
        matrix4_x_matrix4(a, b, a);
        EXPECT_THAT(a, ElementsAreArray(product));
    }
}

TEST(Matrix4, MixedProductsKeepPerspective) {
    const matrix t = {1, 0, 0, 0, 1, 0, 0, 0, 1, 1, 2, 3};
    const matrix4 b = {1, 0, 0, 0.5, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    matrix4 out;
    matrix_x_matrix4(t, b, out);
    EXPECT_THAT(out, ElementsAre(1, 0, 0, 0.5, 0, 1, 0, 0, 0, 0, 1, 0, 1, 2, 3, 1.5));
    matrix_x_matrix4(nullptr, b, out);
    EXPECT_THAT(out, ElementsAreArray(b));
    matrix_x_matrix4(nullptr, nullptr, out);
    EXPECT_THAT(out, ElementsAreArray(identity));
    matrix as_matrix;
    matrix_x_matrix4_to_matrix(t, b, as_matrix);
    EXPECT_THAT(as_matrix, ElementsAreArray(t));
}

TEST(Matrix4, InversesCancel) {
    samples random;
    for (int i = 0; i < 1000; ++i) {
        matrix4 m, inverse, product;
        random_view(random, m, random.number(0.01, 100));
        ASSERT_EQ(inv_matrix4(m, inverse), 0);
        matrix4_x_matrix4(m, inverse, product);
        EXPECT_THAT(product, near(identity, 1e-10));
    }
    matrix4 flat = {1e-10}, out = {5};
    EXPECT_EQ(inv_matrix4(flat, out), math_degenerate);
    EXPECT_EQ(out[0], 5);
}

TEST(Matrix4, PerspectiveDividesXAndYOnly) {
    const matrix4 view = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, -0.25, 0, 0, 0, 1};
    const struct {
        vector p, image;
    } cases[] = {
        {{1, 2, 0}, {1, 2, 0}},
        {{1, 2, 2}, {2, 4, 2}},
        {{1, 2, 4}, {-1e9, -2e9, 4}}, // in the plane of the eye, which counts as just behind it
    };
    for (const auto &[p, image] : cases) {
        vector one;
        EXPECT_EQ(point_x_matrix4(view, p, one), 0);
        EXPECT_THAT(one, near(image, 1e-6));
        vector all[2];
        copy_vector(p, all[0]);
        copy_vector(p, all[1]);
        EXPECT_EQ(point_array_x_matrix4(view, all, 2), view);
        EXPECT_THAT(all[1], near(image, 1e-6));
    }
    EXPECT_EQ(point_x_matrix4(view, cases[0].p, nullptr), 0);
}

TEST(Matrix4, DirectionsOnTheScreenFollowTheirPoint) {
    const matrix4 view = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, -0.25, 0, 0, 0, 1};
    constexpr double step = 1e-7;
    samples random;
    for (int i = 0; i < 200; ++i) {
        vector p, d, ahead, out;
        random.fill(3, p, 3);
        random.direction(d);
        ASSERT_EQ(direction_to_perspective_scr(d, p, view, out), 0);
        move_point(p, step, d, ahead);
        point_x_matrix4(view, ahead, ahead);
        point_x_matrix4(view, p, p);
        vsub3(ahead, p, d);
        normalize_vector(d, d);
        scvec(1 / step, d, d);
        normalize_vector(d, d);
        EXPECT_THAT(out, near(d, 1e-5));
    }
    const vector d = {1, 0, 0}, beside_eye = {0, 0, 4};
    vector out;
    EXPECT_EQ(direction_to_perspective_scr(d, beside_eye, view, out), math_out_of_range);
    EXPECT_EQ(direction_to_perspective_scr(d, beside_eye, nullptr, out), 0);
    EXPECT_THAT(out, ElementsAreArray(d));
}

TEST(Matrix4, RotationsTurnCounterClockwise) {
    matrix4 m;
    const vector x = {1, 0, 0};
    vector out;
    direction_x_matrix4(get_transform_matrix4(m, pi / 2), x, out);
    EXPECT_THAT(out, near({0, 1, 0}));
    EXPECT_NEAR(angle_2d_rotation(get_transform_matrix4(m, -0.5)), 2 * pi - 0.5, 1e-12);
    EXPECT_EQ(angle_2d_rotation(get_transform_matrix4(m, -1e-20)), 0);
    EXPECT_EQ(angle_2d_rotation(nullptr), 0);
    const matrix4 x_to_z = {-0.0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 0, 1};
    EXPECT_EQ(angle_2d_rotation(x_to_z), 0);

    const double ray[6] = {1, 0, 5, 0, 0, 3};
    ray_rot_matrix4(ray, pi, m);
    const vector p = {3, 1, 1};
    point_x_matrix4(m, p, out);
    EXPECT_THAT(out, near({-1, -1, 1}));
}

TEST(Matrix4, TurnsOneDirectionOntoAnother) {
    samples random;
    for (int i = 0; i < 1000; ++i) {
        vector a, b, out;
        random.direction(a);
        random.direction(b);
        if (i % 3 == 1) copy_vector(a, b);
        if (i % 3 == 2) scvec(-1, a, b);
        matrix4 m;
        EXPECT_EQ(vect_to_vect_matrix4(a, b, nullptr, m), 0);
        direction_x_matrix4(m, a, out);
        EXPECT_THAT(out, near(b));
        EXPECT_NEAR(get_matrix4_scale(m), 1, 1e-12);
    }
}

TEST(Matrix4, CarriesOneFrameOntoAnother) {
    samples random;
    for (int i = 0; i < 1000; ++i) {
        matrix4 motion, found;
        vector p, q, s1, s2, t1, t2, translation, out;
        random_view(random, motion);
        random.fill(3, p);
        random.direction(s1);
        random.direction(s2);
        if (i % 4 == 1) scvec(-1, s1, s2);
        if (i % 4 == 2) zero_translation_matrix4(motion);
        if (i % 4 == 3) copy_matrix4(nullptr, motion);
        point_x_matrix4(motion, p, q);
        direction_x_matrix4(motion, s1, t1);
        direction_x_matrix4(motion, s2, t2);
        scvec(7, s2, s2); // lengths don't matter
        ASSERT_EQ(transformation_matrix4(p, q, s1, t1, s2, t2, found, translation), 0);
        direction_x_matrix4(found, s1, out);
        EXPECT_THAT(out, near(t1, 1e-7));
        direction_x_matrix4(found, s2, out);
        EXPECT_THAT(out, near({7 * t2[0], 7 * t2[1], 7 * t2[2]}, 1e-6));
        direction_x_matrix4(found, p, out);
        vadd(out, translation, out);
        EXPECT_THAT(out, near(q, 1e-10));
    }
}

TEST(Matrix4, FramesWithOtherAnglesDontMatch) {
    const vector p = {1, 1, 1}, q = {3, 4, 5}, x = {1, 0, 0}, y = {0, 1, 0}, skew = {0.01, 1, 0}, nothing = {};
    matrix4 m;
    vector translation;
    for (const double *t2 : {skew, nothing}) {
        EXPECT_EQ(transformation_matrix4(p, q, x, x, y, t2, m, translation), math_no_transform);
        EXPECT_THAT(m, ElementsAreArray(identity));
        EXPECT_THAT(translation, ElementsAre(2, 3, 4));
    }
    // Parallel directions leave a turn about them free, whatever the tolerance lets pass.
    const vector nearly_x = {1, 0.02, 0};
    EXPECT_EQ(transformation_matrix4(p, q, x, x, x, nearly_x, m, translation), 0);
    EXPECT_THAT(m, ElementsAreArray(identity));
}

TEST(Matrix4, ScalingDropsPerspective) {
    const matrix4 m = {1, 2, 3, 9, 4, 5, 6, 9, 7, 8, 9, 9, 1, 2, 3, 9};
    matrix4 out;
    scale_matrix4(m, 2, out);
    EXPECT_THAT(out, ElementsAre(2, 4, 6, 0, 8, 10, 12, 0, 14, 16, 18, 0, 2, 4, 6, 1));
    scale_orient_matrix4(nullptr, 3, out);
    EXPECT_THAT(out, ElementsAre(3, 0, 0, 0, 0, 3, 0, 0, 0, 0, 3, 0, 0, 0, 0, 1));
}

TEST(Matrix4, RowsCanBeExchangedInPlace) {
    matrix4 m;
    copy_matrix4(nullptr, m);
    put_vectors_matrix4(m, m + 4, m, nullptr, nullptr);
    EXPECT_THAT(m, ElementsAre(0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1));
}

TEST(Matrix4, ViewsAreComparedRowByRow) {
    matrix4 a, b;
    scale_matrix4(nullptr, 100, a);
    copy_matrix4(a, b);
    b[1] = 5e-5;
    EXPECT_EQ(matrix4_not_identical(a, b, 1e-6), 0);
    b[14] = 1e-12; // an origin of zeros is compared exactly
    EXPECT_EQ(matrix4_not_identical(a, b, 1e-6), 1);
    b[14] = not_a_number;
    EXPECT_EQ(matrix4_not_identical(b, b, 1e-6), 0);
    EXPECT_EQ(matrix4_not_identical(nullptr, nullptr, 0), 0);
}

TEST(Matrix4, FindsTheScaleAndShiftBetweenTwoViews) {
    samples random;
    for (int i = 0; i < 400; ++i) {
        matrix4 b, change, a, out;
        random_view(random, b, random.number(0.1, 10));
        double scale = random.number(0.1, 10), found;
        scale_matrix4(nullptr, scale, change);
        random.fill(3, change + 12);
        if (i % 2) // a view in perspective, from farther away than the drawing reaches
            for (int row = 0; row < 3; ++row)
                b[4 * row + 3] = b[4 * row + 2] / 100;
        matrix4_x_matrix4(b, change, a);
        EXPECT_EQ(matrix4_similar(a, b, out), 1);
        EXPECT_THAT(out, near(change, 1e-8));
        if (i % 2) continue;
        EXPECT_EQ(matrix4_scalar_multiple(a, b, &found), 1);
        EXPECT_NEAR(found, scale, 1e-12 * scale);
    }
}

TEST(Matrix4, ViewsThatAreTurnedAreNotSimilar) {
    samples random;
    for (int i = 0; i < 100; ++i) {
        matrix4 a, b, out, product;
        random_view(random, a, 2);
        random_view(random, b, 3);
        EXPECT_EQ(matrix4_similar(a, b, out), 0);
        matrix4_x_matrix4(b, out, product);
        EXPECT_THAT(product, near(a, 1e-11));
        a[3] = 0.1;
        EXPECT_EQ(matrix4_similar(a, b, a), 0);
        EXPECT_THAT(a, ElementsAreArray(identity));
    }
}

TEST(Matrix4, MapsARectangleOntoOneThatIsUpsideDown) {
    matrix4 m, back;
    set_matrix2(m, 0, 0, 10, 20, 100, 200, 200, 0);
    set_matrix2(back, 100, 200, 200, 0, 0, 0, 10, 20);
    vector p = {2, 5, 0};
    point_x_matrix4(m, p, p);
    EXPECT_THAT(p, testing::ElementsAre(120, 150, 0));
    point_x_matrix4(back, p, p);
    EXPECT_THAT(p, testing::Pointwise(testing::DoubleNear(1e-12), {2, 5, 0}));
}
