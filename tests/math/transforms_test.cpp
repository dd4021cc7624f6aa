#include "samples.h"

#include "support/captured_output.h"

#include <algorithm>

using ::testing::ElementsAre;
using ::testing::ElementsAreArray;

namespace {

const matrix identity = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};

} // namespace

TEST(Transforms, ProductsApplyTheSecondFactorFirst) {
    samples random;
    for (int i = 0; i < 1000; ++i) {
        matrix a, b, product;
        vector p, step, by_steps, at_once;
        random.fill(12, a);
        random.fill(12, b);
        random.fill(3, p);
        trfxpnt(b, p, step);
        trfxpnt(a, step, by_steps);
        trfxtrf(a, b, product);
        trfxpnt(product, p, at_once);
        EXPECT_THAT(at_once, near(by_steps, 1e-9));
        trfxtrf(a, b, b);
        EXPECT_THAT(b, ElementsAreArray(product));
    }
}

TEST(Transforms, NullIsTheIdentity) {
    samples random;
    matrix m, out;
    random.fill(12, m);
    trfxtrf(m, nullptr, out);
    EXPECT_THAT(out, ElementsAreArray(m));
    trfxtrf(nullptr, m, out);
    EXPECT_THAT(out, ElementsAreArray(m));
    matrix_x_trf(nullptr, m, out);
    EXPECT_THAT(out, ElementsAreArray(m));
    concat_orient(m, nullptr, out);
    EXPECT_TRUE(std::equal(m, m + 9, out));
    concat_orient(nullptr, m, out);
    EXPECT_TRUE(std::equal(m, m + 9, out));
    for (auto *make : {+[](double *o) { trfxtrf(nullptr, nullptr, o); }, +[](double *o) { copy_matrix(nullptr, o); },
                       +[](double *o) { matrix_x_matrix(nullptr, nullptr, o); },
                       +[](double *o) { matrix_x_trf(nullptr, nullptr, o); }, +[](double *o) { invtranf(nullptr, o); },
                       +[](double *o) { conj_trf(nullptr, nullptr, o); }}) {
        std::fill_n(out, 12, 9.0);
        make(out);
        EXPECT_THAT(out, near({1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0}, 0));
    }
    EXPECT_EQ(get_transform_scale(nullptr), 1);
}

TEST(Transforms, ProductsOf3x3PartsWriteNoOrigin) {
    const orient a = {0, -1, 0, 1, 0, 0, 0, 0, 1}, b = {2, 0, 0, 0, 3, 0, 0, 0, 4};
    double out[12] = {0, 0, 0, 0, 0, 0, 0, 0, 0, 7, 7, 7};
    matrix_x_matrix(a, b, out);
    EXPECT_THAT(out, ElementsAre(0, -3, 0, 2, 0, 0, 0, 0, 4, 7, 7, 7));
    concat_orient(a, b, out); // the other way round
    EXPECT_THAT(out, ElementsAre(0, -2, 0, 3, 0, 0, 0, 0, 4, 7, 7, 7));
}

TEST(Transforms, InversesCancel) {
    samples random;
    for (int i = 0; i < 1000; ++i) {
        matrix m, inverse, product;
        random.similarity(m, random.number(0.01, 100));
        ASSERT_EQ(invtranf(m, inverse), 0);
        trfxtrf(m, inverse, product);
        EXPECT_THAT(product, near(identity, 1e-11));
        ASSERT_EQ(invtranf(m, m), 0);
        EXPECT_THAT(m, ElementsAreArray(inverse));
    }
}

TEST(Transforms, FlatTransformsHaveNoInverse) {
    matrix out = {5};
    for (double x : {1e-10, not_a_number, infinite}) {
        const matrix flat = {x, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
        EXPECT_EQ(invtranf(flat, out), math_degenerate);
        EXPECT_EQ(out[0], 5);
    }
    const matrix2 line = {1, 2, 0, 2, 4, 0};
    EXPECT_EQ(invtranf2(line, out), math_trouble);
    EXPECT_EQ(out[0], 5);
}

TEST(Transforms, InThePlane) {
    const matrix2 m = {2, 0, 4, 0, 2, 6}, quarter_turn = {0, -1, 1, 1, 0, 0};
    matrix2 out;
    ASSERT_EQ(invtranf2(m, out), 0);
    EXPECT_THAT(out, ElementsAre(0.5, 0, -2, 0, 0.5, -3));
    trfxtrf2(quarter_turn, m, out);
    double p[2] = {1, 2};
    trfxpnt2(m, p, p);
    trfxpnt2(quarter_turn, p, p);
    const double start[2] = {1, 2};
    double at_once[2];
    trfxpnt2(out, start, at_once);
    EXPECT_THAT(at_once, ElementsAreArray(p));
    EXPECT_THAT(p, ElementsAre(-9, 6));
}

TEST(Transforms, DirectionsGoIntoALocalSystemAndBack) {
    samples random;
    matrix m;
    vector d, local, back;
    random.similarity(m);
    random.direction(d);
    trfcxpntcs(m, d, local);
    trfxpntcs(m, local, back);
    EXPECT_THAT(back, near(d));
    matrix_x_vector(m, nullptr, back);
    EXPECT_THAT(back, ElementsAre(0, 0, 0));
}

TEST(Transforms, AxesAreColumns) {
    const matrix m = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
    vector x, z, origin;
    get_vectors(m, x, nullptr, z, origin);
    EXPECT_THAT(x, ElementsAre(1, 4, 7));
    EXPECT_THAT(z, ElementsAre(3, 6, 9));
    EXPECT_THAT(origin, ElementsAre(10, 11, 12));
    matrix out = {};
    EXPECT_EQ(put_vectors(out, nullptr, x, nullptr, origin), out);
    EXPECT_THAT(out, ElementsAre(0, 1, 0, 0, 4, 0, 0, 7, 0, 10, 11, 12));
}

TEST(Transforms, MirrorsInThePlaneOfASystem) {
    samples random;
    for (int i = 0; i < 100; ++i) {
        matrix system, mirror;
        vector local, image, p;
        random.similarity(system, random.number(0.5, 2));
        calc_mirror_trf(system, mirror);
        random.fill(3, local);
        trfxpnt(system, local, p);
        local[2] = -local[2];
        trfxpnt(system, local, image);
        transform_point_array(mirror, &p, 1);
        EXPECT_THAT(p, near(image, 1e-10));
    }
}

TEST(Transforms, GeneralProductsAndTranspositions) {
    const double a[] = {1, 2, 3, 4, 5, 6}, b[] = {1, 0, 2, 1, 0, 3};
    double product[4], turned[6];
    matrix_multiply(2, 3, 2, a, b, product);
    EXPECT_THAT(product, ElementsAre(5, 11, 14, 23));
    transpose_matrix(2, 3, a, turned);
    EXPECT_THAT(turned, ElementsAre(1, 4, 2, 5, 3, 6));
    char letters[6];
    transpose_obj_matrix(2, 3, 1, "abcdef", letters);
    EXPECT_THAT(letters, ElementsAreArray({'a', 'd', 'b', 'e', 'c', 'f'}));
}

TEST(Transforms, ScalingAndNormalising) {
    matrix m = {3, 0, 0, 4, 2, 0, 0, 0, 5, 1, 1, 1}, flat = {1, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0};
    EXPECT_EQ(normalize_matrix(m), 0);
    EXPECT_THAT(m, ElementsAre(0.6, 0, 0, 0.8, 1, 0, 0, 0, 1, 1, 1, 1));
    EXPECT_EQ(normalize_matrix(flat), math_degenerate);
    scale_matrix(m, 2, m);
    EXPECT_EQ(m[11], 2);
    scale_orient(nullptr, 3, m);
    EXPECT_THAT(m, ElementsAre(3, 0, 0, 0, 3, 0, 0, 0, 3, 2, 2, 2));
}

TEST(Transforms, OrthonormalisingDropsDependentVectors) {
    double first[] = {0, 2, 0, 0}, dependent[] = {0, 5, 0, 0}, last[] = {3, 1, 4, 0};
    double *vectors[] = {first, dependent, last};
    EXPECT_EQ(gram_schmidt(4, 3, 0, vectors), 2);
    EXPECT_THAT(first, ElementsAre(0, 1, 0, 0));
    EXPECT_THAT(dependent, near({0.6, 0, 0.8, 0}));

    orient skew = {2, 0, 0, 1, 1, 0, 0, 0, 5}, flat = {1, 2, 3, 1, 2, 3, 0, 0, 1};
    EXPECT_EQ(orthonormalize_matrix(skew), 0);
    EXPECT_THAT(skew, ElementsAre(1, 0, 0, 0, 1, 0, 0, 0, 1));
    EXPECT_EQ(orthonormalize_matrix(flat), 1);
}

TEST(Transforms, Orthogonality) {
    const struct {
        orient m;
        int orthonormal, orthogonal;
    } cases[] = {
        {{1, 0, 0, 0, 1, 0, 0, 0, 1}, 1, 1},     {{0, -1, 0, 1, 0, 0, 0, 0, 1}, 1, 1},
        {{1, 0, 0, 0, 1, 0, 0, 0, -1}, 1, 0},    {{2, 0, 0, 0, 2, 0, 0, 0, 2}, 0, 1},
        {{1, 0, 0, 0, 1, 0, 0, 0, 0}, 0, 0},     {{1, 0.01, 0, 0, 1, 0, 0, 0, 1}, 0, 0},
        {{1.001, 0, 0, 0, 1, 0, 0, 0, 1}, 1, 1},
    };
    for (const auto &[m, orthonormal, orthogonal] : cases) {
        EXPECT_EQ(is_matrix_orthonorm(m), orthonormal);
        EXPECT_EQ(is_matrix_orthogonal(m), orthogonal);
    }
}

TEST(Transforms, DifferencesAreRelativeToTheScale) {
    matrix a, b;
    scale_matrix(nullptr, 1000, a);
    copy_matrix(a, b);
    b[1] = 0.5;
    EXPECT_EQ(trfs_not_identical(a, b, 1e-3), 0);
    b[9] = 0.5;
    EXPECT_EQ(trfs_not_identical(a, b, 1e-3), 1);
    EXPECT_EQ(trfs_not_identical(nullptr, nullptr, 0), 0);
    EXPECT_EQ(trfs_not_identical(nullptr, a, 0.1), 1);
}

TEST(Determinants, OfRowsAndColumns) {
    double big[81] = {};
    for (int i = 0; i < 9; ++i)
        big[10 * i] = 1;
    const double diagonal[] = {2, 0, 0, 0, 3, 0, 0, 0, 4}, dense[] = {1, 2, 3, 4, 5, 6, 7, 8, 10, 1, 0, 2, 0, 3, 1, 4};
    const int outer[] = {1, 0, 1}, one[] = {0, 1, 0, 0}, none[4] = {};
    EXPECT_EQ(dbg_determ_n(3, diagonal), 24);
    EXPECT_EQ(dbg_determ_n(9, big), 1);
    EXPECT_EQ(dbg_determ_n(4, dense), -220);
    EXPECT_EQ(determ_fcn(3, diagonal, outer, outer), 8);
    EXPECT_EQ(determ_fcn(4, dense, one, one), 6);
    EXPECT_EQ(determ_fcn(4, dense, none, none), 1);
    EXPECT_EQ(determ_2(diagonal), 6);
    EXPECT_EQ(determ_2(nullptr), 1);
}

TEST(Determinants, ReportMismatchedRowsInDiagnosticModes) {
    const double a[] = {1, 2, 3, 4};
    const int one[] = {1, 0};
    auto mismatched = [&] { EXPECT_EQ(determ_fcn(2, a, one, nullptr), 1); };
    EXPECT_EQ(printed_by(mismatched), "");
    diagnostic_mode reports;
    EXPECT_EQ(printed_by(mismatched), " determ_fcn error: bad lines or rows index\n.");
}

TEST(Determinants, FindTheColumnWhoseRemovalLeavesMost) {
    const double half = 0.5, a[] = {9, 9, 9, 1, 0, 1, 0, 1, 3};
    int column = -1;
    EXPECT_EQ(find_maximal_determinant(1, &half, 0, &column, 0.5), math_singular);
    EXPECT_EQ(find_maximal_determinant(1, &half, 0, &column, 0.4), 0);
    EXPECT_EQ(column, 0);
    EXPECT_EQ(find_maximal_determinant(3, a, 0, &column, 1e-9), 0);
    EXPECT_EQ(column, 1); // 1 3 against 0 1 and 1 1
    EXPECT_EQ(find_maximal_determinant(3, a, 0, &column, 10), math_singular);
}
