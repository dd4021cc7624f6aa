/*
 * Builds palette windows from a string of characters and picks all over them to see which symbols
 * come back. The fixture sets the text directories before it loads the standard fonts, which
 * depend on them.
 */
#include "graphics/text/tools/palette.h"

#include "graphics/stroke_text.h"
#include "graphics/text/tools/recorded_tool.h"
#include "graphics/tools.h"

#include <set>

namespace {

class Palette : public RecordedTool {
protected:
    Palette() {
        kov_search_component_set(L"KOV_TEXT_DIR", to_wide(source_path("share/text/usascii").c_str()).c_str());
        kov_search_component_set(L"MACHINE_TEXT_DIR",
                                 to_wide(source_path("share/sun4_solaris/text/usascii").c_str()).c_str());
        load_std_fonts();
    }

    // Picks at every fifth unit from 0 up to the upper corner. The set merges repeated hits in one
    // box; a box narrower than 5 units could fall between two picks.
    static std::set<std::wstring> symbols_in(window_ref *palette) {
        vector lower, upper;
        get_window_outline(palette, lower, upper);
        std::set<std::wstring> found;
        for (double y = 0; y < upper[1]; y += 5)
            for (double x = 0; x < upper[0]; x += 5)
                if (const wchar_t *const symbol = select_string_from_window(palette, x, y)) found.insert(symbol);
        return found;
    }
};

TEST_F(Palette, HasABoxForEachSymbolThatCanBePicked) {
    std::wstring codes;
    std::set<std::wstring> expected;
    for (wchar_t code = L'!'; code <= L'~'; code++) {
        codes += code;
        // The braces list three characters, so A is expected as the code 1, A and the code 2.
        expected.insert({1, code, 2});
    }
    kov_window *const palette = create_palette_window(codes.c_str());
    ASSERT_TRUE(palette);
    EXPECT_EQ(get_current_window_ptr(), get_base_window_ptr());
    EXPECT_EQ(get_viewing_window(), get_base_window_ptr()->drawing);
    const int id = get_window_id(palette);
    EXPECT_TRUE(window_is_palette(id));
    EXPECT_EQ(symbols_in(palette), expected);
    // A window that is no palette yields no symbol.
    EXPECT_EQ(select_string_from_window(get_base_window_ptr(), 30, 700), nullptr);
    release_palette_window(palette);
    EXPECT_FALSE(window_is_palette(id));
}

TEST_F(Palette, MayBeEmpty) {
    kov_window *const palette = create_palette_window(L"");
    ASSERT_TRUE(palette);
    EXPECT_TRUE(symbols_in(palette).empty());
}

} // namespace
