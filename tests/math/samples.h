// What the tests of the mathematics library share: random input, which is the same in every run, a matcher for arrays
// of doubles, and the mode in which trouble is reported.
#pragma once
#include "base/diagnostics.h"
#include "base/slot_pools.h"
#include "math/transforms.h"
#include "math/vectors.h"

#include <gmock/gmock.h>

#include <cmath>
#include <limits>
#include <random>
#include <vector>

constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();
constexpr double infinite = std::numeric_limits<double>::infinity();

class samples {
public:
    // For a while any numbers, then for a while round ones, such as people give: those coincide.
    double number(double low, double high) {
        return ++count / 50 % 2 ? std::lerp(low, high, whole(0, 8) / 8.0) : any_number(low, high);
    }
    // For tests of what has no answer where numbers coincide.
    double any_number(double low, double high) { return std::uniform_real_distribution<double>(low, high)(engine); }
    int whole(int low, int high) { return std::uniform_int_distribution<int>(low, high)(engine); }
    // Several numbers are never all 0: a vector has a direction.
    void fill(int n, double *out, double size = 10) {
        do
            for (int i = 0; i < n; ++i)
                out[i] = number(-size, size);
        while (n > 1 && rect_norm_n(n, out) == 0);
    }
    void direction(vector out) {
        do
            fill(3, out, 1);
        while (dot(out, out) < 0.01 || dot(out, out) > 1);
        normalize_vector(out, out);
    }
    // A rotation with a uniform scale and a translation.
    void similarity(matrix out, double scale = 1) {
        vector x, y, z, origin;
        direction(x);
        do
            direction(y);
        while (cross_unit(x, y, z, nullptr) != 0);
        cross(z, x, y);
        fill(3, origin);
        for (double *axis : {x, y, z})
            scvec(scale, axis, axis);
        put_vectors(out, x, y, z, origin);
    }

private:
    std::mt19937_64 engine{7};
    int count = 0;
};

// Matches an array with these elements, or with those of another array.
template <int n> auto near(const double (&expected)[n], double tolerance = 1e-12) {
    return ::testing::Pointwise(::testing::DoubleNear(tolerance), std::vector<double>(expected, expected + n));
}

struct diagnostic_mode {
    diagnostic_mode() {
        set_run_mode(1);
        set_verbose_mode(1);
    }
    ~diagnostic_mode() {
        set_run_mode(run_mode);
        set_verbose_mode(0);
    }
    int run_mode = get_run_mode();
};
