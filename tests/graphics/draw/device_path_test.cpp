#include "graphics/device_path.h"

#include <gmock/gmock.h>

#include <limits>

namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

TEST(DevicePath, DividesByWAsItsUserAsks) {
    matrix4 matrix = {1, 0, 0, 1, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0}; // w = x
    const struct {
        double x;
        division rule;
        vector expected;
    } cases[] = {
        {2, division::xy, {1, 4, 8}},
        {2, division::xyz, {1, 4, 4}},
        {0, division::xy, {0, 8e9, 8}},
        {-1e-12, division::xy, {1e-3, -8e9, 8}},
        {0, division::limited_xy, {0, 8, 8}},
        {1e-6, division::limited_xy, {1, 10000, 8}},
        {-1e-6, division::limited_xy, {1, -8e6, 8}},
    };
    for (const auto &[x, rule, expected] : cases) {
        const vector point = {x, 8, 8};
        vector mapped;
        map_point(matrix, point, mapped, rule);
        for (int axis = 0; axis < 3; ++axis)
            EXPECT_NEAR(mapped[axis], expected[axis], 1e-6 * std::fabs(expected[axis])) << x;
    }
}

TEST(DevicePath, TellsWhereABoxLies) {
    const outline window = {0, 0, 0, 100, 50, 0};
    const float no_number = std::numeric_limits<float>::quiet_NaN();
    const struct {
        float_point a, b;
        placement expected;
    } cases[] = {
        {{0, 0, 7}, {100, 50, 9}, placement::inside},
        {{-1, 10, 0}, {50, 10, 0}, placement::across},
        {{-5, -5, 0}, {105, 55, 0}, placement::across},
        {{101, 10, 0}, {120, 10, 0}, placement::outside},
        {{10, -9, 0}, {20, -1, 0}, placement::outside},
        {{10, 10, 0}, {no_number, 10, 0}, placement::outside},
        {{10, 10, 0}, {10, std::numeric_limits<float>::infinity(), 0}, placement::outside},
    };
    for (const auto &[a, b, expected] : cases) {
        device_box box;
        box.add(a);
        box.add(b);
        EXPECT_EQ(box.against(window), expected) << a[0] << ' ' << b[0];
    }
}

TEST(DevicePath, MapsManyPointsAndFindsTheirBoxAsOneByOne) {
    matrix4 flat = {0.8, 0.6, 0.1, 0, -0.6, 0.8, 0.2, 0, 0.3, 0.4, 1, 0, 5, 6, 7, 1}, perspective;
    std::copy_n(flat, 16, perspective);
    perspective[3] = 0.01;
    constexpr int most = 11;
    float_point points[2 * most];
    for (int i = 0; i < 6 * most; ++i)
        points[i / 3][i % 3] = static_cast<float>(i * 37 % 101) - 50.3f;
    for (const double *const matrix : {flat, perspective})
        for (int count = 0; count <= most; ++count)
            for (const int step : {1, 2}) {
                float_point mapped[most];
                map_points(matrix, points, count, step, mapped, division::xy);
                device_box expected;
                for (int i = 0; i < count; ++i) {
                    float_point one;
                    map_point(matrix, points[i * step], one);
                    EXPECT_THAT(mapped[i], ElementsAreArray(one)) << count << ' ' << step;
                    expected.add(one);
                }
                const device_box box = box_around(mapped, count);
                EXPECT_TRUE(std::equal(box.data(), box.data() + 6, expected.data())) << count;
            }
    for (int i = 0; i < most; ++i) {
        float_point damaged[most] = {};
        damaged[i][i % 3] = std::numeric_limits<float>::quiet_NaN();
        EXPECT_FALSE(box_around(damaged, most).is_finite()) << i;
    }
}

TEST(DevicePath, TakesLongLinesInRunsThatStayJoined) {
    int points[450] = {};
    std::vector<int> counts, starts;
    for_each_run(points, 450, 200, [&](const int *run, int count) {
        starts.push_back(static_cast<int>(run - points));
        counts.push_back(count);
    });
    EXPECT_THAT(counts, ElementsAre(200, 200, 52));
    EXPECT_THAT(starts, ElementsAre(0, 199, 398));
}

} // namespace
