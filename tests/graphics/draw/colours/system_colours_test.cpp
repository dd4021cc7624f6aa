#include "graphics/draw/colours/system_colours.h"

#include "graphics/draw/colours/colour_device.h"

namespace {

using testing::ElementsAre;

class SystemColours : public ColourDevice {};

TEST_F(SystemColours, WaitForTheStartAndThenChangeAtOnce) {
    const double blue[] = {0, 0, 1}, red[] = {1, 0, 0}, grey[] = {0.5, 0.5, 0.5};
    set_user_defined_sys_color(color_background, blue);
    EXPECT_EQ(set_user_defined_sys_color(color_background, grey), 0);
    EXPECT_TRUE(device().defined.empty());
    EXPECT_EQ(set_init_user_defined_sys_col(), 1);
    EXPECT_THAT(device().defined[color_background], ElementsAre(0.5, 0.5, 0.5));
    EXPECT_EQ(set_user_defined_sys_color(color_letter, red), 1);
    EXPECT_THAT(device().defined[color_letter], ElementsAre(1, 0, 0));
    EXPECT_EQ(is_system_color(), 0);
    EXPECT_EQ(set_init_user_defined_sys_col(), 0);
}

} // namespace
