/*
 * Checks that pixel adds a half and drops the fraction, so -1.6 becomes -1, stops at 32767 and
 * -32768, and turns NAN into 0.
 */
#include <gtest/gtest.h>

#include "graphics/backends/shading.h"
#include "graphics/backends/x_device.h"

#include <cmath>

TEST(Pixels, AreRoundedAndStayWithin16Bits) {
    const struct {
        float value;
        int expected;
    } cases[] = {{2.4f, 2},      {2.5f, 3},        {-0.6f, 0}, {-1.6f, -1},      {40000, 32767},
                 {1e30f, 32767}, {-1e30f, -32768}, {NAN, 0},   {INFINITY, 32767}};
    for (const auto &[value, expected] : cases)
        EXPECT_EQ(pixel(value), expected) << value;
}
