#include "graphics/draw/colours/element_colours.h"

#include "base/growable_array.h"
#include "graphics/draw/colours/colour_arrays.h"

#include <gmock/gmock.h>

#include <cmath>
#include <random>

namespace {

color rgb(double red, double green, double blue) {
    color made = *get_default_color();
    made.red = red;
    made.green = green;
    made.blue = blue;
    return made;
}
const color red = rgb(1, 0, 0), green = rgb(0, 1, 0), blue = rgb(0, 0, 1);

class ElementColours : public testing::Test {
protected:
    color_prop *prop = nullptr;
    ~ElementColours() override { release_color_prop_(&prop); }

    const color *color_of(int surface, int side) const {
        const color *found;
        get_elem_rgb_color(prop, surface, &found, side);
        return found;
    }
    int color_count() const { return xar_count_func(&prop->colors); }
};

TEST_F(ElementColours, AreStoredOnceForAllSidesThatHaveThem) {
    const color nearly_red = rgb(0.95, 0, 0);
    change_elem_color(&red, &prop, 5, 0);
    change_elem_color(&nearly_red, &prop, 5, 1);
    EXPECT_EQ(color_count(), 1);
    change_elem_color(nullptr, &prop, 5, 0);
    EXPECT_EQ(color_count(), 1);
    EXPECT_FALSE(is_colored_(prop, 5, 0));
    change_elem_color(nullptr, &prop, 5, 1);
    EXPECT_EQ(prop, nullptr);
}

TEST_F(ElementColours, OfSurfacesGoWithoutThoseOfTheWhole) {
    change_elem_color(&red, &prop, whole_element, 0);
    change_elem_color(&green, &prop, 3, 0);
    change_elem_color(&blue, &prop, 4, 1);
    change_elem_color(nullptr, &prop, -2, 0);
    EXPECT_EQ(color_count(), 1);
    EXPECT_EQ(color_of(whole_element, 0)->red, 1);
    EXPECT_FALSE(is_colored(prop, 3));
}

TEST_F(ElementColours, MayBeGivenToAnotherSide) {
    change_elem_color(&red, &prop, 1, 0);
    change_elem_color(&blue, &prop, 2, 0);
    change_elem_color(color_of(2, 0), &prop, 1, 0); // the table of colours moves meanwhile
    EXPECT_EQ(color_of(1, 0)->blue, 1);
    EXPECT_EQ(color_count(), 1);
}

TEST_F(ElementColours, GiveWayToTheirSurroundings) {
    change_elem_color(&red, &prop, 1, 0);
    const color *found;
    get_elem_context_color(prop, 1, &blue, 0, &found, 0);
    EXPECT_EQ(found->red, 1);
    get_elem_context_color(prop, 1, &blue, 1, &found, 0);
    EXPECT_EQ(found, &blue);
    get_elem_context_color(prop, 1, &blue, 0, &found, 1);
    EXPECT_EQ(found, &blue);
}

TEST_F(ElementColours, StayWithTheirSidesThroughManyChanges) {
    const color shades[] = {red, green, blue, rgb(1, 1, 0), rgb(0, 1, 1), rgb(1, 0, 1)};
    const color *expected[5][2] = {};
    std::mt19937 random(5);
    for (int i = 0; i < 2000; i++) {
        const int surface = random() % 5, side = random() % 2;
        const color *const given = random() % 3 ? &shades[random() % 6] : nullptr;
        change_elem_color(given, &prop, surface, side);
        expected[surface][side] = given;
        for (int s = 0; s < 10; s++) {
            const color *const wanted = expected[s / 2][s % 2], *const found = color_of(s / 2, s % 2);
            ASSERT_EQ(found != nullptr, wanted != nullptr);
            ASSERT_TRUE(!wanted || is_same_color(found, wanted));
        }
    }
}

TEST(ColourArrays, FindNothingNearAColourThatIsNone) {
    const color none = rgb(NAN, 0, 0), shades[] = {red, green};
    int index;
    min_color_dist(shades, 2, &none, &index);
    EXPECT_EQ(index, -1);
}

TEST(ColourArrays, KeepTheColoursThatDifferMost) {
    const color shades[] = {rgb(0, 0, 0), rgb(0.1, 0.1, 0.1), rgb(1, 1, 1), red};
    color *colors = array_to_xarray(shades, 4, 1);
    EXPECT_EQ(compress_colors(&colors, 2), 2);
    EXPECT_EQ(colors[0].red, 0);
    EXPECT_EQ(colors[1].blue, 1);
    EXPECT_EQ(compress_colors(&colors, -1), 0);
    xar_free(&colors);
}

} // namespace
