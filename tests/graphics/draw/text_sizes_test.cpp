#include "graphics/draw/text_sizes.h"

#include "base/function_registry.h"
#include "graphics/draw/recording_window.h"
#include "graphics/draw_primitives.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/back_end_binding.h"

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

    const int before = set_graphics_type(graphics_types::x_windows);
    bound::dep_get_text_outline.rebind(+[](int, const wchar_t *, double *width, double *) { return *width = 14, 0; });
    for (const wchar_t *const text : {L"\u65E5\u672Cabc", L"xyabc"}) {
        float x = -20;
        EXPECT_STREQ(adjust_horchar_left(text, &x, 10), L"abc");
        EXPECT_EQ(x, 8);
    }
    bound::dep_get_text_outline.rebind(nullptr);
    set_graphics_type(before);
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
