/*
 * Checks the way of a colour from logical index to hardware entry: the table of logical colours,
 * the ranges that map them to the hardware, and the entries that pictures get in a region of
 * limited size. The picture type builds one-row images for ptt_generate, which fills their
 * translation from pixel value to entry. Entries are shared between pictures, so the fixture
 * releases them before each test.
 */
#include "graphics/toolkit/picture_colours.h"

#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "geometry/entity.h"
#include "graphics/colours.h"
#include "graphics/draw/colours/regions.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <vector>

using testing::ElementsAre;

namespace {

TEST(ColourTable, KnowsTheColoursOfTheLogicalIndices) {
    double rgb[3];
    const double olive[] = {0.4, 0.3, 0.1}; // no other test has it
    EXPECT_EQ(set_rgb_of(2999, olive), 1);
    EXPECT_EQ(get_rgb_of(2999, rgb), 1);
    EXPECT_THAT(rgb, ElementsAre(0.4, 0.3, 0.1));
    EXPECT_EQ(get_rgb_of(3000, rgb), 0);
    EXPECT_EQ(get_rgb_of(-1, rgb), 0);
    // Red is in the lowest byte. 0.4 of 255 is 102 and 103 is asked for, so a near match is
    // enough.
    EXPECT_EQ(kov_get_index_from_rgb(103 | 75 << 8 | 26 << 16), 2999); // nearly the same
    testing::internal::CaptureStdout();
    EXPECT_EQ(kov_get_index_from_rgb(1 | 2 << 8 | 99 << 16), -1);
    testing::internal::GetCapturedStdout();
}

TEST(ColourTable, RefusesColoursThatAreNone) {
    EXPECT_EQ(kovgr_set_color_map(5, 1.5, 0, 0), 0);
    EXPECT_EQ(kovgr_set_color_map(-2, 0, 0, 0), 0);
    double red, green, blue;
    EXPECT_EQ(kovgr_get_color_map(-1, &red, &green, &blue), 0);
    EXPECT_THAT((std::vector{red, green, blue}), ElementsAre(1, 1, 1));
}

TEST(HardwareColours, RunEvenlyFromTheFirstToTheLast) {
    log_to_hard_trans_add(10, 14, 100, 200);
    // Five logical indices over a span of 100 give steps of 25, so 12 becomes 150. A range of one
    // index, as in the next line, takes the first hardware entry.
    log_to_hard_trans_add(20, 20, 7, 9);
    const std::uint8_t logical[] = {10, 11, 12, 13, 14, 20};
    std::uint8_t hardware[6];
    translate_to_hardware_ind(logical, hardware, 6);
    EXPECT_THAT(hardware, ElementsAre(100, 125, 150, 175, 200, 7));
}

struct picture : image {
    // Only the pointer that fits the size of T is set, and image{} leaves the others null. The
    // pixels come from getmem_records because the destructor gives them to relmem, as it does with
    // what ptt_generate adds.
    template <class T> picture(image_photometric meaning, int bits, const std::vector<T> &pixels) : image{} {
        rows = 1;
        columns = pixels.size();
        bits_per_sample = bits;
        photometric = meaning;
        T *const copy = getmem_records<T>(pixels.size());
        std::ranges::copy(pixels, copy);
        if constexpr (sizeof(T) == 1)
            pixels_8 = copy;
        else
            pixels_32 = copy;
    }
    ~picture() {
        relmem(&pixels_8);
        relmem(&pixels_32);
        relmem(&color_map);
        xar_free(&translation);
    }
};

class PictureColours : public testing::Test {
protected:
    PictureColours() {
        // The region and the ramp are set before init_colors_for_picture, which starts the
        // pictures of a test with 200 entries from 50 on.
        set_shade_region_start(50);
        set_shade_region_size(200);
        set_default_color_ramp_size(20);
        release_picture_colors();
        init_colors_for_picture(0);
    }
};

TEST_F(PictureColours, ShareAnEntryWhenTheyAreAlike) {
    picture gray(image_black_is_zero, 8, std::vector<std::uint8_t>{10, 11, 10});
    ASSERT_EQ(ptt_generate(&gray), 0);
    EXPECT_NE(gray.translation[10], gray.translation[11]);
    // With white as zero, 245 is the same gray as 10 with black as zero, since 255 - 245 = 10.
    picture again(image_white_is_zero, 8, std::vector<std::uint8_t>{245});
    ASSERT_EQ(ptt_generate(&again), 0);
    EXPECT_EQ(again.translation[245], gray.translation[10]);
}

TEST_F(PictureColours, OfTrueColourPicturesBecomeAPalette) {
    picture red_and_blue(image_rgb, 24, std::vector<std::uint32_t>{0xff0000, 0x0000ff, 0xff0000});
    ASSERT_EQ(ptt_generate(&red_and_blue), 0);
    EXPECT_EQ(red_and_blue.photometric, image_palette);
    ASSERT_EQ(red_and_blue.pixels_32, nullptr);
    const std::uint8_t red = red_and_blue.pixels_8[0], blue = red_and_blue.pixels_8[1];
    EXPECT_NE(red, blue);
    EXPECT_EQ(red_and_blue.pixels_8[2], red);
    EXPECT_EQ(red_and_blue.color_map[red], 255 * 256);
    // The map holds 256 reds, then the greens, then the blues, so blue starts at 512. Full
    // intensity is 255 * 256.
    EXPECT_EQ(red_and_blue.color_map[512 + blue], 255 * 256);
    EXPECT_EQ(red_and_blue.translation[red], red);
}

TEST_F(PictureColours, TakeTheNearestEntryWhenNoneIsFree) {
    std::vector<std::uint8_t> all(256);
    for (int i = 0; i < 256; i++)
        all[i] = i;
    // 256 grays cannot each have an entry in a region of 200, so some must share, and the
    // brightest still needs a valid one.
    picture gray(image_black_is_zero, 8, all);
    ASSERT_EQ(ptt_generate(&gray), 0);
    EXPECT_GT(gray.translation[255], 0);
    EXPECT_LT(gray.translation[255], 256);
}

} // namespace
