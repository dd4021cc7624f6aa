#include "graphics/draw/float_conversions.h"

#include "graphics/draw_primitives.h"

#include <algorithm>
#include <cmath>

static const matrix4 identity = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

static float without_noise(double value) {
    constexpr double noise = 1e-5;
    return std::fabs(value) <= noise ? 0 : static_cast<float>(value);
}

void matrix4_double_float(const matrix4 matrix, float out[16]) {
    std::transform(matrix ? matrix : identity, (matrix ? matrix : identity) + 16, out, without_noise);
}

void matrix4_float_double(const float matrix[16], matrix4 out) {
    if (matrix)
        std::copy_n(matrix, 16, out);
    else
        std::copy_n(identity, 16, out);
}

void point_double_float(const vector point, float_point out) {
    std::transform(point, point + 3, out, without_noise);
}

void point_double_int(const vector point, int out[3]) {
    std::transform(point, point + 3, out, [](double value) { return static_cast<int>(value + 0.5); });
}
