#include "graphics/draw/colours/slots.h"

#include "graphics/draw/colours/colour_device.h"

namespace {

using testing::DoubleEq;
using testing::ElementsAre;

class ColourSlots : public ColourDevice {
protected:
    color_info *const shading = get_shading_color_info(), *const wireframe = get_wireframe_color_info();
    const color red = rgb(1, 0, 0), green = rgb(0, 1, 0);

    ColourSlots() { start(); }
};

TEST_F(ColourSlots, AreSharedBySimilarColours) {
    const int id = color_mgr_register_color(&red, shading);
    EXPECT_EQ(color_mgr_register_color(&red, shading), id);
    const color darker = rgb(0.88, 0, 0);
    EXPECT_EQ(color_mgr_register_color(&darker, shading), id);
    int first, last;
    ASSERT_TRUE(get_intensity_range(id, &first, &last));
    EXPECT_THAT(device().defined[last], ElementsAre(0.88, 0, 0)); // the newer one is shown
    EXPECT_EQ(shading->slots[id].uses, 3);

    const int pair = color_mgr_register_color(&red, wireframe);
    EXPECT_NE(color_mgr_register_color(&darker, wireframe), pair);
}

TEST_F(ColourSlots, HoldARampOrAPairOfTheColourMap) {
    int first, last, draw, dim;
    ASSERT_TRUE(get_intensity_range(color_mgr_register_color(&green, shading), &first, &last));
    EXPECT_EQ(last - first + 1, get_ramp_size());
    EXPECT_THAT(device().defined[first], ElementsAre(0, 0, 0));
    EXPECT_THAT(device().defined[first + 3], ElementsAre(0, DoubleEq(3.0 / 9), 0));
    EXPECT_THAT(device().defined[last], ElementsAre(0, 1, 0));

    const int id = color_mgr_register_color(&red, wireframe);
    get_colormap_draw_index(id, &draw, &dim);
    EXPECT_THAT(device().defined[draw], ElementsAre(1, 0, 0));
    EXPECT_THAT(device().defined[dim], ElementsAre(0.6, 0, 0));
    color_mgr_reset_color(id, &green, wireframe);
    EXPECT_THAT(device().defined[dim], ElementsAre(0, 0.6, 0));
    get_colormap_draw_index(-1, &draw, &dim);
    EXPECT_THAT((std::array{draw, dim}), ElementsAre(2, 4));
}

TEST_F(ColourSlots, GoToTheNextColourOnceTheyAreReleased) {
    const int id = color_mgr_register_color(&red, shading);
    EXPECT_EQ(color_mgr_unregister_color(id, shading), 1);
    EXPECT_EQ(color_mgr_unregister_color(id, shading), 0);
    EXPECT_EQ(color_mgr_unregister_color(1000, shading), 0);
    EXPECT_EQ(color_mgr_register_color(&green, shading), id);
    EXPECT_EQ(shading->slots[id].uses, 1);
}

TEST_F(ColourSlots, ShowTheNearestColourWhenNoneIsFree) {
    const color orange = rgb(1, 0.5, 0);
    start(50); // the default colour's, and one more
    ASSERT_EQ(color_mgr_color_number(), 2);
    EXPECT_EQ(color_mgr_register_color(&red, shading), 1);
    EXPECT_EQ(color_mgr_register_color(&orange, shading), 1);
    EXPECT_EQ(shading->slots[1].shown.green, 0.5);
    const color pale = rgb(0.8, 0.8, 0.8);
    EXPECT_EQ(color_mgr_register_color(&pale, shading), 0);
    EXPECT_EQ(shading->slots[0].shown.red, 1); // the default colour stays
}

} // namespace
