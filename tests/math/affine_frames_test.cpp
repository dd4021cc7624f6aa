#include "samples.h"

#include "math/affine_frames.h"

using ::testing::ElementsAre;

namespace {

// A transform with its first and second derivative.
struct moving_transform {
    matrix m, m1, m2;

    explicit moving_transform(samples &random) {
        for (double *part : {m, m1, m2})
            random.fill(12, part, 2);
    }
    void at(double t, matrix out) const {
        for (int i = 0; i < 12; i++)
            out[i] = m[i] + t * m1[i] + t * t / 2 * m2[i];
    }
    bool is_regular() const { return std::abs(vol(m, m + 3, m + 6)) > 0.5; }
};

const matrix identity = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0}, zero = {};

} // namespace

TEST(AffineFrames, SystemFromTwoVectors) {
    const vector x = {1, 0, 0}, v = {5, 0, 2}, origin = {1, 2, 3};
    matrix m = {7};
    EXPECT_EQ(vecs_to_lsys(x, x, origin, m), math_degenerate);
    EXPECT_EQ(m[0], 7);
    EXPECT_EQ(vecs_to_lsys(x, v, origin, m), 0);
    EXPECT_THAT(m, ElementsAre(1, 0, 0, 0, 0, -1, 0, 1, 0, 1, 2, 3));
}

TEST(AffineFrames, InverseOfAnyRegularTransform) {
    samples random;
    for (int i = 0; i < 1000; i++) {
        const moving_transform t(random);
        if (!t.is_regular()) continue;
        matrix inverse, product;
        ASSERT_EQ(invafftranf(t.m, inverse), 0);
        trfxtrf(inverse, t.m, product);
        EXPECT_THAT(product, near(identity, 1e-10));
    }
    const matrix flat = {1, 1, 0, 0, 0, 0, 0, 0, 1, 1, 2, 3};
    matrix out = {7};
    EXPECT_NE(invafftranf(flat, out), 0);
    EXPECT_EQ(out[0], 7);
}

// The product of two quadratic movements has the degree 4: differences over five points give its derivatives exactly.
TEST(AffineFrames, DerivativesOfAProduct) {
    samples random;
    for (int i = 0; i < 200; i++) {
        const moving_transform a(random), b(random);
        matrix steps[5], out, out1, out2;
        for (int t = -2; t <= 2; t++) {
            matrix a_t, b_t;
            a.at(t, a_t);
            b.at(t, b_t);
            trfxtrf(a_t, b_t, steps[t + 2]);
        }
        trfxtrf_and_derivs(a.m, a.m1, a.m2, b.m, b.m1, b.m2, out, out1, out2);
        EXPECT_THAT(out, near(steps[2]));
        for (int k = 0; k < 12; k++) {
            const double before2 = steps[0][k], before = steps[1][k], now = steps[2][k], after = steps[3][k],
                         after2 = steps[4][k];
            EXPECT_NEAR(out1[k], (before2 - 8 * before + 8 * after - after2) / 12, 1e-11);
            EXPECT_NEAR(out2[k], (-before2 + 16 * before - 30 * now + 16 * after - after2) / 12, 1e-11);
        }
    }
}

// The product with the inverse stays the identity, so its derivatives vanish.
TEST(AffineFrames, DerivativesOfAnInverse) {
    samples random;
    for (int i = 0; i < 1000; i++) {
        const moving_transform t(random);
        if (!t.is_regular()) continue;
        matrix n, n1, n2, out, out1, out2;
        ASSERT_EQ(invafftranf_and_derivs(t.m, t.m1, t.m2, n, n1, n2), 0);
        trfxtrf_and_derivs(t.m, t.m1, t.m2, n, n1, n2, out, out1, out2);
        EXPECT_THAT(out, near(identity, 1e-8));
        EXPECT_THAT(out1, near(zero, 1e-8));
        EXPECT_THAT(out2, near(zero, 1e-7));
    }
}

TEST(AffineFrames, FromOneMovingFrameToAnother) {
    samples random;
    for (int i = 0; i < 500; i++) {
        const moving_transform from(random), to(random);
        if (!from.is_regular()) continue;
        struct {
            vector x, y, z, p;
        } a, b, da, db;
        get_vectors(from.m, a.x, a.y, a.z, a.p);
        get_vectors(from.m1, da.x, da.y, da.z, da.p);
        get_vectors(to.m, b.x, b.y, b.z, b.p);
        get_vectors(to.m1, db.x, db.y, db.z, db.p);
        matrix out, derivative, still, back, back1;
        ASSERT_EQ(affine_trf_matrix_and_der(a.p, b.p, da.p, db.p, a.x, b.x, da.x, db.x, a.y, b.y, da.y, db.y, a.z, b.z,
                                            da.z, db.z, out, derivative),
                  0);
        trfxtrf_and_derivs(out, derivative, nullptr, from.m, from.m1, nullptr, back, back1, nullptr);
        EXPECT_THAT(back, near(to.m, 1e-9));
        EXPECT_THAT(back1, near(to.m1, 1e-8));
        ASSERT_EQ(affine_transformation_matrix(a.p, b.p, a.x, b.x, a.y, b.y, a.z, b.z, still), 0);
        EXPECT_THAT(still, near(out));
    }
}

TEST(AffineFrames, RigidMotionFromTwoDirections) {
    samples random;
    for (int i = 0; i < 500; i++) {
        matrix motion;
        vector p, q, s1, s2, t1, t2, translation, out;
        orient rotation;
        random.similarity(motion);
        random.fill(3, p);
        random.fill(3, s1);
        do
            random.fill(3, s2);
        while (isvecpar(s1, s2) != 0);
        trfxpnt(motion, p, q);
        trfxpntcs(motion, s1, t1);
        trfxpntcs(motion, s2, t2);
        scvec(3, t2, t2);
        ASSERT_EQ(transformation_matrix(p, q, s1, t1, s2, t2, rotation, translation), 0);
        EXPECT_TRUE(same_array(rotation, motion, 9, 1e-9));
        matrix_x_vector(rotation, p, out);
        vadd(out, translation, out);
        EXPECT_THAT(out, near(q));
    }
    const vector x = {1, 0, 0}, y = {0, 1, 0}, between = {1, 1, 0}, p = {1, 2, 3}, q = {2, 4, 6};
    orient rotation;
    vector translation;
    EXPECT_EQ(transformation_matrix(p, q, x, y, y, between, rotation, translation), math_no_transform);
    EXPECT_THAT(rotation, ElementsAre(1, 0, 0, 0, 1, 0, 0, 0, 1));
    EXPECT_THAT(translation, ElementsAre(1, 2, 3));
}

TEST(AffineFrames, SegmentOntoSegment) {
    const vector p = {1, 1, 0}, r = {2, 1, 0}, q = {5, 5, 0}, s = {5, 7, 0};
    matrix m;
    vector out;
    EXPECT_EQ(normal_transformation_matrix(p, q, r, s, m), 0);
    EXPECT_THAT(m, near({0, -2, 0, 2, 0, 0, 0, 0, 2, 7, 3, 0}));
    trfxpnt(m, r, out);
    EXPECT_THAT(out, near(s));
    EXPECT_EQ(normal_transformation_matrix(p, q, p, s, m), 1);
    EXPECT_EQ(normal_transformation_matrix(p, q, p, q, m), 1);
    EXPECT_THAT(m, ElementsAre(1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0));
}
