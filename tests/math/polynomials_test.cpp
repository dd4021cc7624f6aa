#include "math/polynomials.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <limits>
#include <random>
#include <vector>

using ::testing::DoubleNear;
using ::testing::ElementsAre;
using ::testing::Pointwise;

MATCHER_P(near_by, distance, "") {
    return std::abs(std::get<0>(arg) - std::get<1>(arg)) < distance;
}

namespace {

using complex_list = std::vector<std::complex<double>>;

struct root_search {
    explicit root_search(const std::vector<double> &polynomial) {
        int degree = static_cast<int>(polynomial.size()) - 1;
        std::vector<double> work(polynomial.size()), re(polynomial.size()), im(polynomial.size());
        status = poly_root_cmplx(polynomial.data(), work.data(), degree, re.data(), im.data());
        for (int i = 0; status == 0 && i < degree; ++i)
            roots.emplace_back(re[i], im[i]);
    }
    int status;
    complex_list roots;
};

// The polynomial with these roots, constant term first.
std::vector<double> polynomial_with(double leading, const complex_list &roots) {
    complex_list product = {leading};
    for (std::complex<double> root : roots) {
        complex_list next(product.size() + 1);
        for (std::size_t i = 0; i < product.size(); ++i) {
            next[i + 1] += product[i];
            next[i] -= root * product[i];
        }
        product = next;
    }
    std::vector<double> coefficients;
    for (std::complex<double> c : product)
        coefficients.push_back(c.real());
    return coefficients;
}

} // namespace

TEST(Polynomials, ShiftOfTheVariableMovesThePolynomial) {
    double p[] = {1, 2, 3}, moved[3];
    offset_polynomial_1(p, 3, 1, moved);
    EXPECT_THAT(moved, ElementsAre(6, 8, 3));
    offset_polynomial_1(p, 3, -1e-10, moved);
    EXPECT_THAT(moved, ElementsAre(1, 2, 3));
    offset_polynomial_1(p, 3, 1, p);
    offset_polynomial_1(p, 3, -1, p);
    EXPECT_THAT(p, ElementsAre(1, 2, 3));
}

TEST(Polynomials, ShiftOfTwoVariablesMovesTheSurface) {
    // 1 + 2v + 3uv + 4u^2, which is 24.625 at (1.5, 2.25)
    double table[] = {1, 2, 0, 3, 4, 0}, moved[6];
    offset_polynomial_2(table, 3, 2, 1, 2, moved);
    double u = 0.5, v = 0.25;
    EXPECT_DOUBLE_EQ(moved[0] + moved[1] * v + u * (moved[2] + moved[3] * v) + u * u * (moved[4] + moved[5] * v),
                     24.625);
    offset_polynomial_2(table, 3, 2, 0, 0, moved);
    EXPECT_THAT(moved, Pointwise(DoubleNear(0), table));
    offset_polynomial_2(table, 3, 2, 0, 2, table);
    EXPECT_THAT(table, ElementsAre(5, 2, 6, 3, 4, 0));
}

TEST(Polynomials, ValueAndDerivativeAtAComplexPoint) {
    double p[] = {1, 0, 1}, re, im, derivative_re, minus_derivative_im;
    eval_pol_cmplx(0, 1, 2, p, &re, &im, &derivative_re, &minus_derivative_im);
    EXPECT_THAT((std::vector{re, im, derivative_re, minus_derivative_im}), ElementsAre(0, 0, 0, -2));
    eval_pol_cmplx(2, 1, 2, p, &re, &im, &derivative_re, &minus_derivative_im);
    EXPECT_THAT((std::vector{re, im, derivative_re, minus_derivative_im}), ElementsAre(4, 4, 4, -2));
}

TEST(Polynomials, RootsSearchRefusesWhatIsNoPolynomialOfThatDegree) {
    EXPECT_EQ(root_search({1}).status, 1);
    EXPECT_EQ(root_search({1, 2, 0}).status, 4);
    EXPECT_EQ(root_search(std::vector<double>(38, 1.0)).status, 2);
    EXPECT_EQ(root_search({std::nan(""), 1, 1}).status, 3);
    EXPECT_EQ(root_search({1, std::numeric_limits<double>::infinity(), 1}).status, 3);
}

TEST(Polynomials, ConjugateRootsStandSideBySide) {
    complex_list roots = root_search({1, 0, 1}).roots;
    ASSERT_EQ(roots.size(), 2u);
    EXPECT_NEAR(std::abs(roots[0].imag()), 1, 1e-9);
    EXPECT_NEAR(roots[0].real(), 0, 1e-9);
    EXPECT_EQ(roots[1], std::conj(roots[0]));
}

TEST(Polynomials, ZeroRootsAreExactAndReal) {
    EXPECT_THAT(root_search({0, 0, 0, 5}).roots, ElementsAre(0.0, 0.0, 0.0));
    EXPECT_THAT(root_search({0, 2}).roots, ElementsAre(0.0));
}

TEST(Polynomials, RandomPolynomialsAreTheProductOfTheirRoots) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> coefficient(-1, 1);
    for (int i = 0; i < 5000; ++i) {
        std::vector<double> polynomial(2 + i % 15);
        std::generate(polynomial.begin(), polynomial.end(), [&] { return coefficient(random); });
        root_search search(polynomial);
        ASSERT_EQ(search.status, 0);
        ASSERT_THAT(polynomial_with(polynomial.back(), search.roots), Pointwise(DoubleNear(1e-9), polynomial)) << i;
    }
}

// At a manifold root the slope vanishes, and the polishing of one root slips to another.
TEST(Polynomials, NoRootIsFoundTwice) {
    const complex_list cases[] = {{-1.5, 1.7, 1.8, 1.8, 1.8}, {1, 1, 1, 1, 3}, {2e-6, 5e-6}, {-3000, 2000, 2000}};
    for (const complex_list &expected : cases) {
        complex_list roots = root_search(polynomial_with(1, expected)).roots;
        std::sort(roots.begin(), roots.end(), [](auto a, auto b) { return a.real() < b.real(); });
        EXPECT_THAT(roots, Pointwise(near_by(1e-2 * std::abs(expected.back())), expected));
    }
}
