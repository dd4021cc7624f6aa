#include "samples.h"

#include "math/decompositions.h"

#include <algorithm>

using ::testing::ElementsAre;

namespace {

// a = v diag(d) v^T
void symmetric_matrix(const orient v, const vector d, orient a) {
    for (int i = 0; i < 3; i++)
        for (int j = 0; j < 3; j++)
            a[3 * i + j] =
                v[3 * i] * d[0] * v[3 * j] + v[3 * i + 1] * d[1] * v[3 * j + 1] + v[3 * i + 2] * d[2] * v[3 * j + 2];
}

} // namespace

TEST(Eigenvectors, MultiplyBackToTheMatrix) {
    samples random;
    for (int i = 0; i < 5000; i++) {
        matrix axes;
        random.similarity(axes);
        vector values;
        random.fill(3, values);
        if (i % 4 == 1) values[1] = values[0];
        if (i % 4 == 2) values[2] = values[1] * 1e-12;
        if (i % 4 == 3) scvec(std::pow(10, random.number(-12, 300)), values, values);
        orient a, back, v;
        vector d;
        symmetric_matrix(axes, values, a);
        ASSERT_EQ(jacobi3(a, d, v), 0);
        symmetric_matrix(v, d, back);
        const double size = rect_norm_n(3, values);
        EXPECT_TRUE(same_array(a, back, 9, 1e-14 * size));
        std::sort(d, d + 3);
        std::sort(values, values + 3);
        EXPECT_TRUE(same_array(values, d, 3, 1e-14 * size));

        orient transposed, product;
        transpose_matrix(3, 3, v, transposed);
        matrix_x_matrix(transposed, v, product);
        EXPECT_THAT(product, near({1, 0, 0, 0, 1, 0, 0, 0, 1}, 1e-14));
    }
}

TEST(Eigenvectors, NothingToDoForADiagonalMatrix) {
    const orient a = {3, 0, 0, 0, -1, 0, 0, 0, 2};
    orient v;
    vector d;
    EXPECT_EQ(jacobi3(a, d, v), 0);
    EXPECT_THAT(d, ElementsAre(3, -1, 2));
    EXPECT_THAT(v, ElementsAre(1, 0, 0, 0, 1, 0, 0, 0, 1));
}

TEST(Eigenvectors, AMatrixWithoutNumbersHasNone) {
    const orient a = {1, not_a_number, 0, not_a_number, 1, 0, 0, 0, 1};
    orient v;
    vector d;
    EXPECT_EQ(jacobi3(a, d, v), math_iteration_limit);
}

TEST(Eigenvectors, EqualEigenvaluesLeaveOneVectorThatDecides) {
    const double c = std::sqrt(0.5);
    const struct {
        vector values;
        int kept; // -1: all are replaced, 3: all are kept
    } cases[] = {
        {{5, 5, 5}, -1},
        {{1, 4, 4}, 0},
        {{4, 4, 1}, 2},
        {{4, 9, 4}, 1},
        {{9, 4, 4}, 0},
        {{1, 2, 3}, 3},
        {{1, infinite, infinite}, 0}, // as points far out bring them
        {{infinite, infinite, infinite}, -1},
        {{not_a_number, not_a_number, not_a_number}, -1},
    };
    for (const auto &[values, kept] : cases) {
        const orient given = {c, -c, 0, c, c, 0, 0, 0, 1};
        orient v;
        copy_orient(given, v);
        set_degen_eig_vects(values, v);
        if (kept == -1) {
            EXPECT_THAT(v, ElementsAre(1, 0, 0, 0, 1, 0, 0, 0, 1));
            continue;
        }
        if (kept == 3) {
            EXPECT_THAT(v, ::testing::ElementsAreArray(given));
            continue;
        }
        const vector old_one = {given[kept], given[kept + 3], given[kept + 6]};
        vector columns[3];
        for (int i = 0; i < 9; i++)
            columns[i % 3][i / 3] = v[i];
        EXPECT_THAT(columns[kept], ::testing::ElementsAreArray(old_one));
        for (int i = 0; i < 3; i++) {
            EXPECT_GT(vector_length(columns[i]), 0.5);
            EXPECT_NEAR(dot(columns[i], columns[(i + 1) % 3]), 0, 1e-15);
        }
    }
}

// The moments of a few masses, found directly and by way of the transform.
TEST(Moments, MoveWithTheBody) {
    samples random;
    matrix transform;
    random.similarity(transform);
    double mass = 0;
    vector centroid = {}, moved_centroid = {}, centroid_out;
    orient moments = {}, moved_moments = {}, moments_out;
    for (int i = 0; i < 10; i++) {
        vector p, moved;
        random.fill(3, p);
        trfxpnt(transform, p, moved);
        const double m = random.number(0, 1);
        mass += m;
        lincom(1, centroid, m, p, centroid);
        lincom(1, moved_centroid, m, moved, moved_centroid);
        for (int k = 0; k < 9; k++) {
            moments[k] += m * p[k / 3] * p[k % 3];
            moved_moments[k] += m * moved[k / 3] * moved[k % 3];
        }
    }
    scvec(1 / mass, centroid, centroid);
    scvec(1 / mass, moved_centroid, moved_centroid);
    mom_new_syst(mass, centroid, moments, transform, centroid_out, moments_out);
    EXPECT_THAT(centroid_out, near(moved_centroid));
    EXPECT_THAT(moments_out, near(moved_moments, 1e-10));
    mom_new_syst(mass, centroid, moments, nullptr, nullptr, moments);
    mom_new_syst(mass, centroid, moments, transform, centroid, nullptr);
    EXPECT_THAT(centroid, near(moved_centroid));
}

TEST(Moments, PrincipalAxesOfATurnedBody) {
    const double c = std::cos(0.3), s = std::sin(0.3);
    const orient axes = {c, -s, 0, s, c, 0, 0, 0, 1};
    const vector moments = {1, 2, 3};
    orient a, found;
    vector values, euler;
    symmetric_matrix(axes, moments, a);
    mom_principal_axes(a, found, values, euler);
    EXPECT_THAT(values, near(moments));
    EXPECT_THAT(found, near(axes));
    EXPECT_THAT(euler, near({0, 0, 0.3}));
}

namespace {

struct decomposition {
    int m, n, status;
    std::vector<double> u, w, v;

    decomposition(const std::vector<double> &a, int m, int n) : m(m), n(n), u(a), w(n), v(n * n) {
        status = singular_value_decomposition(u.data(), m, n, w.data(), v.data());
    }
    std::vector<double> product() const {
        std::vector<double> a(m * n);
        for (int i = 0; i < m; i++)
            for (int j = 0; j < n; j++)
                for (int k = 0; k < n; k++)
                    a[i * n + j] += u[i * n + k] * w[k] * v[j * n + k];
        return a;
    }
    // How far the columns are from orthonormal ones.
    static double error(const std::vector<double> &columns, int m, int n) {
        double largest = 0;
        for (int i = 0; i < n; i++)
            for (int j = 0; j <= i; j++) {
                double sum = i == j ? -1 : 0;
                for (int k = 0; k < m; k++)
                    sum += columns[k * n + i] * columns[k * n + j];
                largest = std::max(largest, std::abs(sum));
            }
        return largest;
    }
};

} // namespace

TEST(SingularValues, MultiplyBackToTheMatrix) {
    samples random;
    for (int i = 0; i < 4000; i++) {
        const int n = random.whole(1, 10), m = random.whole(n, 14);
        std::vector<double> a(m * n);
        const double size = i % 3 ? 1 : std::pow(10, random.number(-12, 300));
        random.fill(m * n, a.data(), size);
        if (i % 4 == 1) // of a low rank, with whole columns of zeros
            for (int k = 0; k < m * n; k++)
                a[k] = k % n % 3 ? a[k / n * n] : 0;
        if (i % 4 == 2) // triangular, with a zero on the diagonal
            for (int k = 0; k < m * n; k++)
                if (k / n > k % n || k == n + 1) a[k] = 0;
        const decomposition d(a, m, n);
        ASSERT_EQ(d.status, 0);
        EXPECT_GE(*std::min_element(d.w.begin(), d.w.end()), 0);
        EXPECT_TRUE(same_array(a.data(), d.product().data(), m * n, 3e-14 * size));
        EXPECT_LT(decomposition::error(d.v, n, n), 1e-14);
        EXPECT_LT(decomposition::error(d.u, m, n), 1e-14);
    }
}

TEST(SingularValues, KnownOnes) {
    decomposition d({3, 0, 4, 5}, 2, 2);
    std::sort(d.w.begin(), d.w.end());
    EXPECT_THAT(d.w, ::testing::Pointwise(::testing::DoubleNear(1e-14), {std::sqrt(5), std::sqrt(45)}));
}

TEST(SingularValues, SayWhyThereAreNone) {
    EXPECT_EQ(decomposition({1, 2, 3, 4, 5, 6}, 2, 3).status, math_too_few_rows);
    for (double bad : {not_a_number, infinite, -infinite})
        EXPECT_EQ(decomposition({1, 2, bad, 4}, 2, 2).status, math_out_of_range);
}

TEST(SingularValues, HypotenuseOfExtremeSides) {
    EXPECT_EQ(pythag(3, -4), 5);
    EXPECT_EQ(pythag(0, 0), 0);
    EXPECT_DOUBLE_EQ(pythag(3e200, 4e200), 5e200);
    EXPECT_DOUBLE_EQ(pythag(3e-200, 4e-200), 5e-200);
}

TEST(NullSpace, SpansTheSolutions) {
    samples random;
    for (int i = 0; i < 2000; i++) {
        const int m = random.whole(1, 30), n = random.whole(1, 8), rank = random.whole(0, std::min(m, n));
        std::vector<double> left(m * rank + 1), right(rank * n + 1), a(m * n), destroyed, basis(n * n);
        random.fill(m * rank, left.data());
        random.fill(rank * n, right.data());
        for (int k = 0; k < rank; k++) // large enough for the rows to be independent, whatever else was drawn
            left[k * rank + k] = right[k * n + k] = 100;
        matrix_multiply(m, rank, n, left.data(), right.data(), a.data());
        destroyed = a;
        const int count = null_space(m, n, destroyed.data(), basis.data());
        ASSERT_EQ(count, n - rank);
        for (int k = 0; k < count; k++)
            for (int row = 0; row < m; row++)
                EXPECT_NEAR(dot_n(n, &a[row * n], &basis[k * n]), 0, 1e-8 * (1 + rect_norm_n(n, &basis[k * n])));
        // Each vector has a one where all later ones have a zero, so they are independent.
        EXPECT_EQ(null_space(count, n, basis.data(), destroyed.data()), rank);
    }
}

TEST(NullSpace, OfZeroIsEverything) {
    orient a = {}, basis;
    EXPECT_EQ(null_space(3, 3, a, basis), 3);
    EXPECT_THAT(basis, ElementsAre(1, 0, 0, 0, 1, 0, 0, 0, 1));
}
