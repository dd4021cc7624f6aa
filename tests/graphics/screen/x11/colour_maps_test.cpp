/*
 * Starts displays on test servers and checks which colours the program has put into its maps.
 * Expected colours come from the program's table of basic colours, while the shown ones are read
 * back from the server, so a wrong map can't confirm itself. The tests get a started display with
 * its resource set, on a server whose pixels hold their colours or on one whose pixels number
 * cells of a map. Further sets for other visual classes are built on the same connection.
 */
#include "graphics/screen/x11/started_display.h"

#include "graphics/back_end.h"
#include "graphics/backends/x11/colours/colour_entries.h"
#include "graphics/backends/x11/colours/colour_maps.h"
#include "graphics/colours.h"

#include <gmock/gmock.h>

#include <cstring>
#include <set>

namespace {

using testing::ElementsAre;

// What the server shows for a logical colour, 8 bits for each part.
std::vector<int> shown_color(const resource_set *set, int index) {
    // XQueryColor takes the pixel and fills in the three parts with 16 bits each. The shift keeps
    // the upper byte, so 0xFFFF becomes 255.
    XColor color{};
    color.pixel = x_get_cache_color_index(set, index);
    XQueryColor(x_get_curr_display(), set->colors->standard.colormap, &color);
    return {color.red >> 8, color.green >> 8, color.blue >> 8};
}

// The parts in the table run from 0 to 1. A part of 0.5 gives 127.5, so with a tolerance of 1 both
// 127 and 128 pass.
void expect_basic_colors(const resource_set *set, int tolerance) {
    for (const predefined_color &color : x_basic_colors()) {
        const std::vector<int> shown = shown_color(set, color.index);
        for (int i = 0; i < 3; ++i)
            EXPECT_NEAR(shown[i], color.rgb[i] * 255, tolerance) << "part " << i << " of colour " << color.index;
    }
}

// A set for a visual that isn't the one in use.
resource_set make_set(const started_display &x, int visual_class) {
    // VisualClassMask makes c_class the one field that is compared, and the first visual found is
    // used. The server therefore has to offer one of this class.
    XVisualInfo pattern{};
    pattern.c_class = visual_class;
    int count;
    XVisualInfo *const visual = XGetVisualInfo(x.display, VisualClassMask, &pattern, &count);
    resource_set set{visual, new gc_set, new colormap_record, 0};
    // The contexts and the map go into the set before x11_xwin_init_resource gets it.
    x_create_gc_graphics(x.display, x.root, visual, set.gcs);
    x_create_cmap_graphics(x.display, visual, set.colors);
    x11_xwin_init_resource(x.display, 0, &set);
    return set;
}

} // namespace

TEST(ColourMaps, WithTrueColorsHoldThemInThePixels) {
    on_started_display(true_color_server, [](const started_display &x) {
        expect_basic_colors(x.set, 1);
        EXPECT_EQ(x_get_map_of(x.set, color_letter), 0);
        // Red and green are full and blue is zero. In decimal this pixel is 16776960, the number
        // that the test of ids meets again.
        EXPECT_EQ(x_get_cache_color_index(x.set, color_letter), 0xFFFF00);

        // A call without an array only tells how many indices there are, so the array can be made
        // before the second call fills it.
        std::vector<int> free(x11_get_free_colormap(x.set, nullptr));
        x11_get_free_colormap(x.set, free.data());
        // The indices from 15 to 2999, both included, are 2985.
        EXPECT_EQ(free.size(), 2985);
        EXPECT_EQ(free.front(), 15);
        EXPECT_EQ(free.back(), 2999);
    });
}

TEST(ColourMaps, WithCellsHaveTwoForEachBasicColour) {
    on_started_display(pseudo_color_server, [](const started_display &x) {
        expect_basic_colors(x.set, 1);
        EXPECT_EQ(x.set->colors->standard.colormap, XDefaultColormap(x.display, x.screen))
            << "the screen's map is shared";

        // Flipping the plane's bit in white's pixel leads to a second cell, which must have an
        // entry of its own and be white too.
        const int plane = x_get_xor_plane(), white = x_get_cache_color_index(x.set, color_white);
        int rgb, pixel;
        EXPECT_TRUE(x_get_color_cache(x.set, white ^ plane, &rgb, &pixel));
        EXPECT_EQ(rgb, 0xFFFFFF);
        EXPECT_EQ(pixel, white ^ plane);
    });
}

TEST(ColourMaps, LetUsersDefineTheFreeCells) {
    on_started_display(pseudo_color_server, [](const started_display &x) {
        std::vector<int> free(x11_get_free_colormap(x.set, nullptr));
        x11_get_free_colormap(x.set, free.data());
        EXPECT_GE(free.size(), 100);
        EXPECT_EQ(std::set(free.begin(), free.end()).size(), free.size()) << "no cell comes twice";

        graph_window window{};
        window_info device;
        device.display = x.display;
        device.resources = x.set;
        window.device = &device;
        constexpr double orange[] = {1, 0.5, 0};
        x11_define_colormap_entry(&window, 20, orange);
        // Half of the 16-bit range, rounded down, is 0x7FFF, whose upper byte is 127. Rounded up
        // to 0x8000 it would show as 128.
        EXPECT_THAT(shown_color(x.set, 20), ElementsAre(255, 127, 0));
        double rgb[3];
        x11_inqire_colormap_entry(&window, 20, rgb);
        EXPECT_NEAR(rgb[1], 0.5, 0.01);

        // A colour that has no cell must not change one of another program.
        EXPECT_EQ(x11_define_colormap_entry(&window, 2000, orange), 0);
        // Errors of X arrive late. Waiting here brings up one from the requests above while this
        // test still runs.
        XSync(x.display, False);
    });
}

TEST(ColourMaps, ArePrivateWhenTheScreensIsFull) {
    test_screen screen(pseudo_color_server);
    run_on(screen, [] {
        Display *const other = XOpenDisplay(nullptr);
        unsigned long pixel;
        // Each round takes one cell for the other connection, until the call returns 0 because
        // none is left. The cells are freed when that connection closes, so it stays open until
        // the checks are done.
        while (XAllocColorCells(other, XDefaultColormap(other, 0), False, nullptr, 0, &pixel, 1)) {
        }
        const started_display x;
        EXPECT_NE(x.set->colors->standard.colormap, XDefaultColormap(x.display, x.screen));
        expect_basic_colors(x.set, 1);
        // A map of its own has 256 cells. With 30 of them in use, 226 are left to users.
        EXPECT_EQ(x11_get_free_colormap(x.set, nullptr), 256 - 30);
        XCloseDisplay(other);
    });
}

TEST(ColourMaps, SuitEveryClassOfVisuals) {
    on_started_display(pseudo_color_server, [](const started_display &x) {
        // A StaticColor map can't be changed, so near colours have to do: hence a tolerance of 50
        // out of 255.
        for (int visual_class : {StaticColor, PseudoColor, TrueColor, DirectColor}) {
            SCOPED_TRACE(visual_class);
            const resource_set set = make_set(x, visual_class);
            expect_basic_colors(&set, 50);
        }
        for (int visual_class : {StaticGray, GrayScale}) {
            SCOPED_TRACE(visual_class);
            const resource_set set = make_set(x, visual_class);
            EXPECT_GT(shown_color(&set, color_white)[0], shown_color(&set, color_background)[0] + 100);
        }
        Pixmap tile;
        EXPECT_TRUE(x_get_tile(color_highlight, &tile, 0));
        EXPECT_FALSE(x_get_tile(color_white, &tile, 0));
    });
}

TEST(ColourMaps, OfRampsAreEvenWhereThereIsRoom) {
    on_started_display(true_color_server, [](const started_display &x) {
        // A DirectColor pixel is split into three indices, one into each part's ramp. The more
        // bits an index has, the finer the ramp, so a tolerance of 1 is asked for here instead of
        // 50.
        const resource_set set = make_set(x, DirectColor);
        expect_basic_colors(&set, 1);
    });
}

// The size is kept beyond the call, so the test has to end by setting it back.
TEST(ColourMaps, TakeOnlySizesThatMakeSense) {
    const struct {
        const wchar_t *text;
        int answer;
    } cases[] = {{L"100", 0}, {L"300", 100}, {L"39", 100}, {L"many", 100}};
    for (const auto &[text, answer] : cases)
        EXPECT_EQ(x_pseudocolor_mapsize(text), answer);
    x_pseudocolor_mapsize(L"256"); // what the other tests begin with
}

TEST(ColourMaps, RefuseIndicesThatDontExist) {
    on_started_display(true_color_server, [](const started_display &x) {
        testing::internal::CaptureStdout();
        // 3000 is one past the last index. The getter still answers 0, so just the message tells
        // this from a real 0.
        EXPECT_EQ(x_get_map_of(x.set, 3000), 0);
        x_set_map_of(x.set, -1, 7);
        EXPECT_EQ(testing::internal::GetCapturedStdout(), "x_get_map_of: invalid kov color index (3000)\n"
                                                          "x_set_map_of: invalid kov color index (-1)\n");
    });
}

TEST(ColourMaps, TellOtherProgramsTheirIds) {
    on_started_display(true_color_server, [](const started_display &x) {
        int needed;
        // The dots show which characters were written. With room for 2, the first two change and
        // no terminating null is put after them. The size needed is still told in full: 8 digits
        // and the null make 9.
        char id[20] = {}, digits[] = "....";
        x11_get_colormap_info(id, sizeof id, &needed);
        EXPECT_EQ(id, std::to_string(x.set->colors->standard.colormap));
        EXPECT_EQ(needed, std::strlen(id) + 1);
        x11_get_color_info(color_letter, digits, 2, &needed);
        EXPECT_STREQ(digits, "16..") << "as much as fits, of 16776960";
        EXPECT_EQ(needed, 9);
    });
}
