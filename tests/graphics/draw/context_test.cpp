#include "graphics/draw_context.h"

#include "graphics/colours.h"
#include "graphics/draw/logged_device.h"
#include "graphics/draw/styles/line_styles.h"
#include "graphics/draw_primitives.h"
#include "graphics/toolkit.h"
#include "graphics/view_calls.h"

#include <gmock/gmock.h>

#include <cmath>

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class DrawingContext : public LoggedDevice {
protected:
    void draw_line() {
        const vector a = {100, 100, 0}, b = {200, 200, 0};
        putlin(window, a, b);
    }
};

TEST_F(DrawingContext, TellsTheDeviceNothingOfAColourThatIsSetAndSetBack) {
    const int before = set_color(5);
    set_color(before);
    draw_line();
    EXPECT_THAT(taken(), ElementsAre("line 1"));
}

TEST_F(DrawingContext, SendsAttributesWithTheNextLine) {
    window_zoom(0.5); // so that widths in pixels are others
    update_window_zoom_params(window);
    set_color(5);
    set_color(7);
    kov_set_line_width(3);
    EXPECT_THAT(taken(), IsEmpty());
    draw_line();
    draw_line();
    const std::vector<std::string> calls = taken();
    ASSERT_EQ(calls.size(), 4u);
    EXPECT_EQ(calls[0], "color 7");
    EXPECT_EQ(calls[1], "width " + std::to_string(std::lround(3 * window->pan_zoom_pixel[0])));
}

TEST_F(DrawingContext, SendsWidthsAndDashesAgainWhenTheWindowHasZoomed) {
    kov_set_line_width(3);
    set_line_type(DOTFONT);
    draw_line();
    taken();
    draw_line();
    EXPECT_THAT(taken(), ElementsAre("line 1"));
    window_zoom(0.5);
    update_window_zoom_params(window);
    draw_line();
    EXPECT_THAT(taken(), ElementsAre("style 1", "width " + std::to_string(std::lround(3 * window->pan_zoom_pixel[0])),
                                     "line 1"));
}

TEST_F(DrawingContext, SendsAgainWhatTheDeviceMayHaveLost) {
    invalidate_gc_attributes();
    draw_line();
    EXPECT_THAT(taken(), ElementsAre("color 2", "style 0", "width 0", "line 1"));
    invalidate_color();
    set_color(2);
    EXPECT_THAT(taken(), ElementsAre("color 2"));
    kov_set_disp_mode(1);
    kov_set_disp_mode(0);
    taken();
    draw_line();
    EXPECT_THAT(taken(), ElementsAre("color 2", "line 1"));
}

TEST_F(DrawingContext, ErasesInTheColourOfTheBackground) {
    set_color(4);
    taken();
    draw_mode(draw_modes::erase);
    set_color(5);
    EXPECT_EQ(get_color(), color_background);
    EXPECT_THAT(taken(), UnorderedElementsAre("mode 3", "color 3", "text color 3"));
    draw_mode(draw_modes::copy);
    EXPECT_EQ(get_color(), 4);
}

TEST_F(DrawingContext, ComesBackToTheColourBeforeErasingWhateverWasDrawnMeanwhile) {
    set_color(4);
    set_text_color(5);
    draw_mode(draw_modes::erase);
    {
        const kept_attributes kept;
        draw_mode(draw_modes::copy);
        set_color(7);
        set_text_color(8);
    }
    EXPECT_EQ(get_color(), color_background);
    draw_mode(draw_modes::copy);
    EXPECT_EQ(get_color(), 4);
    EXPECT_EQ(get_text_color(), 5);
}

TEST_F(DrawingContext, KeepsTheColourWhileAnotherOverridesIt) {
    set_color(4);
    EXPECT_EQ(set_override_color(6), -1);
    EXPECT_EQ(set_color(9), 6);
    EXPECT_EQ(get_color(), 6);
    reset_override_color();
    EXPECT_EQ(get_color(), 4);

    set_override_drawmode(draw_modes::invert);
    taken();
    draw_mode(draw_modes::copy);
    EXPECT_THAT(taken(), ElementsAre("mode 0"));
    reset_override_drawmode();
    EXPECT_EQ(get_draw_mode(), draw_modes::copy);
}

TEST_F(DrawingContext, LetsApplicationsKeepAColourFromTheDevice) {
    kovdev_notify("graphics_set_color", "", as_bound_function(+[](int color) { return color == 5 ? 1 : 0; }));
    set_color(5);
    draw_line();
    EXPECT_THAT(taken(), ElementsAre("line 1"));
    EXPECT_EQ(get_color(), 5);
    set_color(6);
    draw_line();
    EXPECT_THAT(taken(), ElementsAre("color 6", "line 1"));
    kovdev_notify("graphics_set_color", "", nullptr);
}

TEST_F(DrawingContext, GivesDashesToTheDeviceInPixels) {
    linestyle *const solid = get_linestyle_structure(SOLIDFONT);
    const linestyle before = *solid;
    double dashes[] = {10, 5};
    solid->dash_count = 2;
    solid->dashes = dashes;
    solid->dash_offset = 4;
    static std::vector<double> sent;
    window->functions.set_gc_value = [](graph_window *, int, const linestyle *style, const line_width_record *) {
        sent = {style->dashes[0], style->dashes[1], style->dash_offset};
        return 0;
    };
    set_line_style_(window, SOLIDFONT, nullptr);
    const double scale = window->pan_zoom_pixel[0];
    EXPECT_THAT(sent, ElementsAre(10 * scale, 5 * scale, 4 * scale));
    EXPECT_EQ(dashes[0], 10);
    window->line_style_scale = 2;
    set_line_style_(window, SOLIDFONT, nullptr);
    EXPECT_THAT(sent, ElementsAre(10 * scale, 5 * scale, 4 * scale));
    solid->apply_scale = 1;
    set_line_style_(window, SOLIDFONT, nullptr);
    EXPECT_THAT(sent, ElementsAre(20 * scale, 10 * scale, 8 * scale));
    *solid = before;
}

TEST_F(DrawingContext, SendsALineStyleAgainThatHasChanged) {
    set_line_type(DASHFONT);
    draw_line();
    taken();
    kov_modify_line_style_length(DASHFONT, 40);
    draw_line();
    EXPECT_THAT(taken(), ElementsAre("style 4", "line 1"));
    const line_style_changes none;
    kov_modify_line_style(DASHFONT, DASHFONT, nullptr, none);
    draw_line();
    EXPECT_THAT(taken(), ElementsAre("style 4", "line 1"));
    kov_restore_line_style_length(DASHFONT);
}

TEST_F(DrawingContext, DrawsLinesSolidThatCannotBeDashed) {
    linestyle *const solid = get_linestyle_structure(SOLIDFONT);
    const int before = std::exchange(solid->adaptive_mask, -1);
    set_line_style_(window, SOLIDFONT, nullptr);
    taken();
    draw_line();
    EXPECT_THAT(taken(), Contains("polyline 2"));
    solid->adaptive_mask = before;
}

TEST_F(DrawingContext, BreaksEachLineIntoDashes) {
    set_line_type(CTRLFONT_L_L);
    draw_line();
    taken();
    for (int i = 0; i < 2; ++i) {
        draw_line();
        EXPECT_THAT(taken(), Contains(testing::StartsWith("lines"))) << i;
        EXPECT_EQ(get_line_type(), CTRLFONT_L_L);
    }
}

TEST_F(DrawingContext, IsAsItWasAfterOtherDrawing) {
    set_color(4);
    set_text_color(5);
    set_line_type(DASHFONT);
    kov_set_line_width(3);
    {
        const kept_attributes kept;
        draw_mode(draw_modes::invert);
        set_color(6);
        set_text_color(7);
        set_line_type(SOLIDFONT);
        kov_set_line_width(1);
    }
    EXPECT_EQ(get_draw_mode(), draw_modes::copy);
    EXPECT_EQ(get_color(), 4);
    EXPECT_EQ(get_text_color(), 5);
    EXPECT_EQ(get_line_type(), DASHFONT);
    EXPECT_EQ(get_line_width(), 3);

    int colors[2];
    save_user_set_param(colors);
    set_color(6);
    set_text_color(7);
    restore_user_set_param(colors);
    EXPECT_EQ(get_color(), 4);
    EXPECT_EQ(get_text_color(), 5);
}

TEST_F(DrawingContext, ClipsWhileOneOfTheTwoSwitchesIsOn) {
    set_clipping(1);
    set_z_clipping(1);
    set_clipping(0);
    EXPECT_EQ(window->clips, 1);
    set_z_clipping(0);
    EXPECT_EQ(window->clips, 0);
}

} // namespace
