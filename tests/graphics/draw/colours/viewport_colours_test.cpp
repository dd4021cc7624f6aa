#include "graphics/draw/colours/viewport_colours.h"

#include "base/growable_array.h"
#include "graphics/draw/colours/colour_device.h"
#include "graphics/draw/colours/lights.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/draw/colours/wire_colours.h"
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"
#include "graphics/toolkit.h"
#include "graphics/view_calls.h"

namespace {

using testing::ElementsAre;

class ViewportColours : public ColourDevice {
protected:
    color_info *const shading = get_shading_color_info(), *const wireframe = get_wireframe_color_info();
    const color red = rgb(1, 0, 0), green = rgb(0, 1, 0);
    color *both = nullptr;

    ViewportColours() {
        start();
        occupy_window(window, 1, L"PART");
        if (!get_window_current_viewport(window)) add_viewport(window);
        for (const color *added : {&red, &green})
            xar_alloc_or_append(&both, 1, 2, added);
    }
    ~ViewportColours() override { xar_free(&both); }

    rgb_color shown_by(int index) const {
        rgb_color shown;
        get_rgb_of(index, shown.data());
        return shown;
    }
};

TEST_F(ViewportColours, HoldTheirSlotsUntilOthersReplaceThem) {
    ASSERT_EQ(set_viewport_colors(both, shading), 1);
    const int id = both[0].color_id;
    EXPECT_EQ(find_rgb_color_id(&red, shading, nullptr), id);
    color *read = nullptr;
    EXPECT_EQ(get_viewport_colors(&read, shading), 2);
    EXPECT_EQ(read[1].color_id, both[1].color_id);
    xar_free(&read);

    EXPECT_EQ(color_mgr_register_color(&red, shading), id); // somebody else's
    set_viewport_colors(nullptr, shading);
    set_viewport_colors(nullptr, shading);
    EXPECT_EQ(shading->slots[id].uses, 1);
    release_viewport_colors_(get_window_current_viewport(window));
    EXPECT_EQ(shading->slots[id].uses, 1);
    EXPECT_EQ(get_viewport_colors(nullptr, shading), -1);
}

TEST_F(ViewportColours, StandInForTheColoursOfLines) {
    set_viewport_colors(both, wireframe);
    const rgb_color geometry = shown_by(color_geometry);
    const int entry = map_of(color_geometry);
    ASSERT_TRUE(wire_colors_on());
    EXPECT_EQ(set_wire_color(&green), &green);
    EXPECT_THAT(shown_by(color_geometry), ElementsAre(0, 1, 0));
    EXPECT_THAT(shown_by(color_hidden), ElementsAre(0, 0.6, 0));
    set_wire_color(&red); // one at a time
    EXPECT_THAT(shown_by(color_geometry), ElementsAre(0, 1, 0));
    int draw, dim;
    get_wire_real_kov_index(&draw, &dim);
    EXPECT_EQ(map_of(draw), map_of(color_geometry));
    reset_wire_color();
    EXPECT_EQ(shown_by(color_geometry), geometry);
    EXPECT_EQ(map_of(color_geometry), entry);

    EXPECT_EQ(set_wire_color(nullptr), nullptr); // no colour of its own
    EXPECT_EQ(shown_by(color_geometry), geometry);
    reset_wire_color();
}

TEST_F(ViewportColours, AreNotUsedForLinesWhileTheDisplayIsShaded) {
    set_viewport_colors(both, wireframe);
    const rgb_color geometry = shown_by(color_geometry);
    set_shade_flag(1);
    set_wire_color(&green);
    EXPECT_EQ(shown_by(color_geometry), geometry);
    set_shade_flag(0);
}

TEST_F(ViewportColours, SurroundingsSetColourAndLineStyleForAWhile) {
    set_color(5);
    set_line_type(SOLIDFONT);
    const int hidden_lines = set_hlr_display(1);
    const wire_context context = {nullptr, -1, 7};
    set_wire_context(&context, 1);
    EXPECT_EQ(get_color(), 7);
    reset_wire_context();
    EXPECT_EQ(get_color(), 5);
    EXPECT_EQ(get_line_type(), SOLIDFONT);
    set_hlr_display(hidden_lines);
}

TEST_F(ViewportColours, LightsOfANewWindowAreAmbientAndDirectional) {
    initialize_kov_lights(window);
    ASSERT_EQ(window->light_count, 2);
    EXPECT_STREQ(window->lights[0].name, L"Ambient");
    EXPECT_EQ(window->lights[0].red, 0.1);
    EXPECT_STREQ(window->lights[1].name, L"Direction");
    graph_window *const other = drawing_window(make_window());
    set_default_lights(xar_alloc_or_extend(&window->lights, 1, 10), light_spot);
    window->light_count = 3;
    copy_parent_lights(other, window);
    EXPECT_EQ(other->lights[1].kind, light_directional);
    EXPECT_EQ(other->light_count, 3);
    EXPECT_NE(other->lights, window->lights);
}

} // namespace
