#include "graphics/draw/colours/true_colour.h"

#include "graphics/colours.h"

#include <gmock/gmock.h>

namespace {

TEST(TrueColour, HoldsRedGreenBlueAndAnIndex) {
    const double orange[] = {1, 0.5, 0}, black[] = {0, 0, 0};
    EXPECT_EQ(rgb_to_true_color(-1, orange), 0x20ff7f00);
    const int indexed = rgb_to_true_color(3, black);
    EXPECT_EQ(indexed, 0x23000000);
    EXPECT_EQ(get_true_color_index_value(indexed), 3);
    EXPECT_EQ(rgb_to_true_color(-1, nullptr), true_color_flag);

    int index = -1;
    double rgb[3];
    EXPECT_EQ(true_color_to_rgb(0x23ff0033, &index, rgb), 1);
    EXPECT_EQ(index, 3);
    EXPECT_THAT(rgb, testing::ElementsAre(1, 0, 0.2));
    EXPECT_EQ(true_color_to_rgb(7, nullptr, rgb), 0);
    EXPECT_THAT(rgb, testing::ElementsAre(0, 0, 0));
}

TEST(TrueColour, IsToldFromIndicesByItsMark) {
    EXPECT_TRUE(is_true_color(0x20000000));
    EXPECT_TRUE(is_true_color(0x60000000));
    EXPECT_FALSE(is_true_color(-1));
    EXPECT_FALSE(is_true_color(2999));
}

TEST(TrueColour, IsExchangedWithApplications) {
    tlm_color exchanged;
    EXPECT_EQ(get_tlm_color_from_true_color(&exchanged, 10), 0);
    EXPECT_EQ(get_tlm_color_from_true_color(&exchanged, 9), 1);
    int word = 77;
    EXPECT_EQ(get_true_color_from_tlm_color(&exchanged, &word), 1);
    EXPECT_EQ(word, 9);
    exchanged = {tlm_color::rgb, 0, 0, 1.0001, 0};
    EXPECT_EQ(get_true_color_from_tlm_color(&exchanged, &word), 0);
    EXPECT_EQ(word, 9);
    EXPECT_EQ(get_tlm_color_from_true_color(&exchanged, 0x20ff0000), 1);
    EXPECT_EQ(get_true_color_from_tlm_color(&exchanged, &word), 1);
    EXPECT_EQ(word, 0x20ff0000);
}

} // namespace
