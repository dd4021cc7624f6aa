/*
 * Checks how attributes and position texts become X geometry strings, on a screen of 1280 by 1024.
 */
#include "uif/xp/windows/position.h"

#include "uif/attribute_values.h"

#include <gtest/gtest.h>
#include <vector>

static std::string geometry(const std::vector<uif_attr> &attributes) {
    return xp_shell_geometry(attributes.data(), static_cast<int>(attributes.size()), 1280, 1024);
}

TEST(Position, TheApplicationTakesItsShareOfTheScreen) {
    const uif_attr half = attr(attribute::screen_size, 50), flat = attr(attribute::aspect_ratio, 50);
    EXPECT_EQ(geometry({}), "960x768");
    // Half of 1280 is 640, and a ratio of 50 makes the height half of that, 320.
    EXPECT_EQ(geometry({half, flat}), "640x320");
    // Values out of range leave the default size.
    EXPECT_EQ(geometry({attr(attribute::screen_size, 101), attr(attribute::aspect_ratio, 0)}), "960x768");
    // 20 percent of 1024 is 204.8, and the fraction is dropped.
    EXPECT_EQ(geometry({attr(attribute::position, L"+10+20")}), "960x768+128+204");
    EXPECT_EQ(geometry({attr(attribute::position, L"+10+20"), attr(attribute::position, L"middle")}), "960x768+128+204")
        << "what is no position changes nothing";
}

TEST(Position, IsASignAndAPercentageForEachDirection) {
    const auto position = [](const wchar_t *text) { return xp_position_of_text(text, 1280, 1024).value_or("none"); };
    EXPECT_EQ(position(L"+50+25"), "+640+256");
    EXPECT_EQ(position(L"-0+100"), "-0+1024");
    // 150 percent is held to 100, so the offset is the full 1280.
    EXPECT_EQ(position(L"+150-5"), "+1280-51");
    for (const wchar_t *text : {L"50,25", L"10+20", L"+10*20", L"+10", L""})
        EXPECT_EQ(position(text), "none") << text;
}
