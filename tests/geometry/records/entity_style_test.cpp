/*
 * Checks how the font, colour, width and display mode of an entity are stored and read back, how a
 * style key stands for a combination of them, and how the priority of lines follows from them.
 * Several setters return the value from before, and the tests use this to read what the previous
 * call really stored. Comparing priorities needs a conversion of true colours, which its test
 * installs in the display services and takes out again.
 */
#include "geometry/records/entity_style.h"

#include "geometry/records/display_services.h"
#include "geometry/records/entity_life.h"

#include <gmock/gmock.h>

using namespace testing;

TEST(EntityStyle, FontsAndColoursReadBackAsTheyWereSet) {
    gen_info info = {};
    for (int font : {0, 1, 19, 20, 25, 400}) {
        set_gen_info_font(&info, font);
        EXPECT_EQ(info_font(info), font);
        // The stored number can differ from the font, 25 becoming -6, and it is not 0 even for
        // font 0.
        EXPECT_NE(info.font, 0);
    }
    EXPECT_EQ(set_gen_info_font(&info, 25)->font, -6);
    for (int color : {0, 5, 0x20ffffff}) {
        set_gen_info_color(&info, color);
        EXPECT_EQ(info_color(info), color);
    }
    // After -1 a reader gets the fallback that it passes in, here 77.
    set_gen_info_color(&info, -1);
    set_gen_info_font(&info, -1);
    EXPECT_EQ(info_color(info, 77), 77);
    EXPECT_EQ(info_font(info, 77), 77);
}

TEST(EntityStyle, SettersReturnTheValueBefore) {
    auto *line = make_entity<entity>(ent_line);
    EXPECT_EQ(set_entity_color(line, 7), 2);
    EXPECT_EQ(set_entity_color(line, 8), 7);
    // The entity has a colour already, so the checking form leaves the 8 in place.
    set_entity_color_check(line, 9);
    EXPECT_EQ(info_color(line->gen_info), 8);
    // Each result shows what the call before has stored: 3.9 is cut to 3, a NaN becomes the
    // largest int, and further down the mode -5 becomes 0.
    EXPECT_EQ(set_entity_width(line, 3.9), 0);
    EXPECT_EQ(set_entity_width(line, std::nan("")), 3);
    EXPECT_EQ(set_entity_width(line, 1), 2147483647);
    EXPECT_EQ(set_entity_disp_mode(line, -5), 0);
    EXPECT_EQ(set_entity_disp_mode(line, 1), 0);
    release_sec_entity(line);
}

// The display info of other entities lies where a text has its height.
TEST(EntityStyle, TextsHaveNone) {
    auto *label = make_entity<text>(ent_text);
    label->height = 3;
    entity *e = as_entity(label);
    EXPECT_EQ(set_entity_color(e, 7), get_display_services().current_color());
    EXPECT_EQ(set_entity_font(e, 7), get_display_services().current_line_style());
    EXPECT_EQ(set_entity_disp_mode(e, 7), -1);
    EXPECT_EQ(set_entity_style(e, 3), 1);
    EXPECT_EQ(label->height, 3);
    release_sec_entity(e);
}

TEST(EntityStyle, StandsForFontColourAndMode) {
    auto *line = make_entity<entity>(ent_line);
    EXPECT_EQ(get_entity_style(line), 1);
    for (int row = 0; row < get_style_map_count(); ++row) {
        line_style_row style;
        EXPECT_EQ(get_style_params_from_index(row, &style), 1);
        EXPECT_EQ(get_style_params(style.key, &style), row);
        // Rows with a display mode above 0, and the key 0, aren't required to read back as the
        // same key.
        if (style.display_mode > 0 || style.key == 0) continue;
        set_entity_style(line, style.key);
        EXPECT_EQ(get_entity_style(line), style.key);
    }
    set_entity_style(line, hidden_style);
    EXPECT_EQ(line->gen_info.display_mode, 1);
    EXPECT_EQ(set_entity_style(line, 3), hidden_style);
    EXPECT_EQ(get_style_color(555), 2) << "unknown keys mean the style 0";
    release_sec_entity(line);
}

TEST(LinePriority, ComesFromTheStyle) {
    const struct {
        int font, color, mode, priority;
    } cases[] = {{0, 9, 0, 2},     {0, 9, 1, -1},    {0, 9, 2, -1},    {0, 9, 3, -999},
                 {30, 2, 0, -999}, {-1, 2, 0, -999}, {0, 28, 0, -999}, {3, 2, -1, -2}};
    for (const auto &[font, color, mode, priority] : cases)
        EXPECT_EQ(line_priority(font, color, mode), priority) << font << ' ' << color << ' ' << mode;
}

TEST(LinePriority, DecidesBeforeWidthTrueColourAndTheRest) {
    constexpr int red = 0x20ff0000, grey = 0x20101010;
    // In the first four pairs the lower look has the greater order, so an earlier criterion must
    // decide against it; the last pair differs in order alone.
    const struct {
        line_look lower, higher;
    } cases[] = {
        {{.font = 3, .color = 2, .width = 9, .order = 9, .mode = 0},
         {.font = 0, .color = 2, .width = 0, .order = 0, .mode = 0}},
        {{.font = 0, .color = 2, .width = 1, .order = 9, .mode = 0},
         {.font = 0, .color = red, .width = 2, .order = 0, .mode = 0}},
        {{.font = 0, .color = red, .width = 1, .order = 9, .mode = 0},
         {.font = 0, .color = 2, .width = 1, .order = 0, .mode = 0}},
        {{.font = 0, .color = grey, .width = 1, .order = 9, .mode = 0},
         {.font = 0, .color = red, .width = 1, .order = 0, .mode = 0}},
        {{.font = 0, .color = 2, .width = 1, .order = 1, .mode = 0},
         {.font = 0, .color = 2, .width = 1, .order = 2, .mode = 0}},
    };
    const display_services before = get_display_services();
    display_services with_colors = before;
    with_colors.true_color_rgb = [](int color, double *rgb) {
        // Takes the colour bytes from the top: 0x20ff0000 is shifted by 16, 8 and 0, which gives
        // 1, 0 and 0.
        for (int i = 0; i < 3; ++i)
            rgb[i] = (color >> (16 - 8 * i) & 0xff) / 255.0;
        return 1;
    };
    set_display_services(with_colors);
    for (const auto &[lower, higher] : cases) {
        // The number printed counts looks, not pairs: the fourth pair prints 6.
        EXPECT_LT(line_priority_compare(lower, higher), 0) << &lower - &cases[0].lower;
        EXPECT_GT(line_priority_compare(higher, lower), 0) << &lower - &cases[0].lower;
    }
    EXPECT_EQ(line_priority_compare(cases[4].lower, cases[4].lower), 0);
    set_display_services(before);
}
