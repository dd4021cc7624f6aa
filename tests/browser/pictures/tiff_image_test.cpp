/*
 * Writes tiny TIFF files of one row, has them read and checks the toolkit's image that comes out:
 * which pixels are drawn black, how greys are widened and how colours are laid out. Each picture
 * takes the same path: the file is read into the TIFF buffer, that buffer is given up, and only
 * then is the image taken over by an owner that frees it. The reader and the image keep their
 * state between calls, so the order of these steps matters.
 */
#include "browser/pictures/tiff_image.h"

#include "../damaged_files.h"
#include "base/memory_blocks.h"
#include "browser/pictures/tiff_reader.h"
#include "support/temporary_directory.h"
#include "tiff_files.h"

#include <gmock/gmock.h>

#include <span>

using testing::ElementsAre;
using testing::ElementsAreArray;

namespace {

struct image_release {
    // The colours and pixels go before the image itself, because their pointers are stored in it.
    void operator()(image *picture) const {
        relmem(&picture->color_map);
        relmem(&picture->pixels_8);
        relmem(&picture->pixels_32);
        relmem(&picture);
    }
};
using owned_image = std::unique_ptr<image, image_release>;

owned_image take_image() {
    // Has no value until assign_img_buffer sets it, which it also has to do when no image is
    // waiting.
    image *picture;
    assign_img_buffer(&picture);
    return owned_image(picture);
}

owned_image read_image(std::uint32_t across, tiff_entry_text bits, std::uint32_t packing, std::uint32_t meaning,
                       const std::string &pixels, const std::vector<std::uint32_t> &colours = {}) {
    // One value of bits stands for each sample, so {8, 8, 8} also makes this a picture of three
    // samples.
    const auto samples = static_cast<std::uint32_t>(bits.values.size());
    std::vector<tiff_entry_text> tags = {{256, 3, {across}},  {257, 3, {1}},       bits,
                                         {259, 3, {packing}}, {262, 3, {meaning}}, {277, 3, {samples}}};
    if (!colours.empty()) tags.push_back({320, 3, colours});
    const temporary_directory dir;
    write_file("picture.tif", tiff_file(true, tags, pixels));
    EXPECT_EQ(tifffile_buffer("picture.tif"), tiff_read);
    // Gives up the TIFF buffer before the image is taken, so the image must not depend on it.
    reject_tiff_specific_inf();
    EXPECT_EQ(get_tbuff_ptr(), nullptr);
    return take_image();
}

// How the toolkit draws pictures of one bit.
bool is_drawn_black(const image &picture, int pixel) {
    return picture.photometric == image_white_is_zero ? picture.pixels_8[pixel] == 0 : picture.pixels_8[pixel] != 0;
}

} // namespace

TEST(TiffImage, BlackIsDrawnBlack) {
    // The length is given for packed_row because its first byte is zero and would end the string;
    // as a count it announces one byte, F0. The fax row B6 is 1011 for four white pixels, 011 for
    // four black ones and a bit left over.
    const std::string ones_and_zeros = "\xF0", packed_row("\0\xF0", 2), white_and_black_run = "\xB6";
    const struct {
        int packing, meaning;
        std::string pixels;
        bool starts_black;
    } cases[] = {
        {tiff_uncompressed, tiff_white_is_zero, ones_and_zeros, true},
        {tiff_uncompressed, tiff_black_is_zero, ones_and_zeros, false},
        {tiff_packbits, tiff_white_is_zero, packed_row, true},
        {tiff_packbits, tiff_black_is_zero, packed_row, false},
        {tiff_modified_huffman, tiff_white_is_zero, white_and_black_run, false},
        {tiff_modified_huffman, tiff_black_is_zero, white_and_black_run, true}, // a white run is one of zeros
    };
    for (const auto &[packing, meaning, pixels, starts_black] : cases) {
        const owned_image picture = read_image(8, {258, 3, {1}}, packing, meaning, pixels);
        ASSERT_NE(picture, nullptr);
        // In every case the first four pixels have one colour and the last four the other.
        for (int x = 0; x < 8; x++)
            EXPECT_EQ(is_drawn_black(*picture, x), starts_black == (x < 4)) << packing << ' ' << meaning << ' ' << x;
    }
}

TEST(TiffImage, GreysAndColoursKeepTheirValues) {
    for (const std::uint32_t meaning : {tiff_white_is_zero, tiff_black_is_zero}) {
        const owned_image four_bits = read_image(2, {258, 3, {4}}, tiff_uncompressed, meaning, "\x5F");
        // The samples 5 and 15 are multiplied by 17 to fill 8 bits. They are the same for both
        // meanings, so the values aren't turned round when white is zero.
        EXPECT_THAT(std::span(four_bits->pixels_8, 2), ElementsAre(85, 255));
        EXPECT_EQ(four_bits->bits_per_sample, 8);
    }

    const owned_image rgb = read_image(2, {258, 3, {8, 8, 8}}, tiff_uncompressed, tiff_rgb, "\1\2\3\4\5\6");
    // Each pixel is one number with red in bits 16 to 23, green below it and blue lowest.
    EXPECT_THAT(std::span(rgb->pixels_32, 2), ElementsAre(0x010203, 0x040506));

    // Two colours for one bit: the reds are 1 and 2, the greens 3 and 4, the blues 5 and 6. Pixels
    // stay indexes into this map, so the first bit of 0x80 gives 1.
    const std::vector<std::uint32_t> colours = {1, 2, 3, 4, 5, 6};
    const owned_image palette = read_image(8, {258, 3, {1}}, tiff_uncompressed, tiff_palette, "\x80", colours);
    EXPECT_THAT(std::span(palette->color_map, 6), ElementsAreArray(colours));
    EXPECT_EQ(palette->pixels_8[0], 1);
}

TEST(TiffImage, IsHandedOutOnce) {
    EXPECT_NE(read_image(8, {258, 3, {1}}, tiff_uncompressed, tiff_white_is_zero, "x"), nullptr);
    // read_image has taken the image already, so a second call must find none instead of handing
    // out the same memory again.
    EXPECT_EQ(take_image(), nullptr);
}
