/*
 * Saves windows as TIFF files, reads them back and compares them with what the screen shows or
 * should show. Each check first writes the file, then loads it into the reader's buffer and takes
 * that buffer over. One helper turns a pixel into red, green and blue, whether the file stores
 * samples or entries of a colour map. Windows with fractional heights are only checked for being
 * saved at all.
 */
#include "graphics/tiff_file.h"

#include "browser/pictures/tiff_reader.h"
#include "graphics/draw_primitives.h"
#include "graphics/screen/x11/started_toolkit.h"

#include <array>

namespace {

std::array<int, 3> color_at(const tiff_buffer &picture, std::size_t x, std::size_t y) {
    const std::size_t pixel = y * picture.ImageWidth + x;
    if (picture.ColorMap.empty()) {
        // Four bytes belong to a pixel, and the first is skipped.
        const std::uint8_t *const samples = &picture.word_pixels[4 * pixel];
        return {samples[1], samples[2], samples[3]};
    }
    const int entry = picture.byte_pixels[pixel];
    // The map holds 256 reds, then the greens, then the blues, in 16 bits each. Entry 5 is found
    // at 5, 261 and 517, and the shift keeps the upper byte.
    return {picture.ColorMap[entry] >> 8, picture.ColorMap[256 + entry] >> 8, picture.ColorMap[512 + entry] >> 8};
}

} // namespace

TEST(APictureOfAWindow, IsSavedAsItIsSeen) {
    const auto work = [](started_toolkit &toolkit) {
        const vector lower = {100, 100, 0}, upper = {500, 400, 0};
        draw_filled_box(toolkit.base, lower, upper, color_highlight);
        ASSERT_EQ(window_to_tifffile(L"window.tif"), 0);
        ASSERT_EQ(tifffile_buffer("window.tif"), tiff_read);
        const std::unique_ptr<tiff_buffer> saved = take_tiffbuffer();
        const window_info &window = *toolkit.base->device;
        ASSERT_EQ(saved->ImageWidth, window.width);
        ASSERT_EQ(saved->ImageLength, window.height);
        constexpr int seen_height = 300; // the message window covers what is below
        for (int y = 0; y < seen_height; y += 50)
            for (int x = 0; x < window.width; x += 50) {
                const int seen = toolkit.color_at(x, y);
                const auto [red, green, blue] = color_at(*saved, x, y);
                ASSERT_NEAR(red, seen & 0xFF, 1) << x << ' ' << y; // cells of a map round otherwise
                // Colours from the screen have red in the lowest byte, then green, then blue.
                ASSERT_NEAR(green, seen >> 8 & 0xFF, 1) << x << ' ' << y;
                ASSERT_NEAR(blue, seen >> 16, 1) << x << ' ' << y;
            }
    };
    for (const screen_size server : {true_color_server, pseudo_color_server})
        on_each_toolkit(server, work);
}

TEST(APictureOfAWindow, HasWhatOthersCover) {
    on_each_toolkit(true_color_server, [](started_toolkit &toolkit) {
        const vector lower = {0, 0, 0}, upper = {1000, 400, 0}; // with the message window in front
        draw_filled_box(toolkit.base, lower, upper, color_highlight);
        ASSERT_EQ(window_to_tifffile(L"window.tif"), 0);
        ASSERT_EQ(tifffile_buffer("window.tif"), tiff_read);
        const std::unique_ptr<tiff_buffer> saved = take_tiffbuffer();
        // Row 0 is the top, so this pixel lies near the lower edge, behind the message window.
        EXPECT_EQ(color_at(*saved, 50, saved->ImageLength - 10), (std::array{255, 0, 0}));
    });
}

TEST(APictureOfAWindow, CanBeSavedWhateverItsSize) {
    on_toolkit(true_color_server, [](started_toolkit &) {
        double screen_width, screen_height;
        get_wc_xyres(&screen_width, &screen_height);
        const double row = screen_height / 28; // in which the height is given
        // Heights on both sides of half a pixel round differently. On a screen 600 high a row is
        // about 21.43, so 200.4 is passed as about 9.35 rows.
        for (const double height : {200.4, 200.505, 200.6}) {
            const double size[] = {10, height / row, 0, 0};
            enter_window(create_window("PART", window_kind::question, size));
            EXPECT_EQ(window_to_tifffile(L"part.tif"), 0) << height;
        }
    });
}
