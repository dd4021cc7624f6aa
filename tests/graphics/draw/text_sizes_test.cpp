#include "graphics/draw/text_sizes.h"

#include "graphics/draw/recording_window.h"
#include "graphics/draw_primitives.h"
#include "graphics/toolkit.h"

#include <gmock/gmock.h>

TEST(TextSizes, LeaveOutWhatBeginsLeftOfTheWindow) {
    const struct {
        float x;
        const wchar_t *rest;
        float from;
    } cases[] = {{-25, L"defg", 5}, {0, L"abcdefg", 0}, {-500, L"", -430}};
    for (const auto &text : cases) {
        float x = text.x;
        EXPECT_STREQ(adjust_horchar_left(L"abcdefg", &x, 10), text.rest);
        EXPECT_EQ(x, text.from);
    }
}

TEST(TextSizes, AreCharactersWithoutGraphics) {
    recording_window window;
    double width, height;
    const int before = set_graphics_type(0);
    get_text_outline_(&window, L"four", &width, &height);
    set_graphics_type(before);
    EXPECT_EQ(width, 4);
    EXPECT_EQ(height, 16);
}
