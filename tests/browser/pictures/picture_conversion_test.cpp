/*
 * Converts small PCX and TIFF pictures into page images and compares the grey values pixel by
 * pixel. Most pictures are three pixels wide and one high, so their bytes can be worked out by
 * hand. convert_picture() reads the picture and then writes the page, asking a callback whether to
 * continue; its result names the reason when no page is made. Damaged PCX files go straight to the
 * reader.
 */
#include "browser/pictures/picture_conversion.h"

#include "../damaged_files.h"
#include "browser/pages/page_image.h"
#include "browser/pictures/picture_readers.h"
#include "pcx_files.h"
#include "support/temporary_directory.h"
#include "tiff_files.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

bool go_on(conversion_step, int) {
    return true;
}

// The pixels of the page that a picture becomes.
std::vector<int> converted(const char *name, const std::string &picture) {
    const temporary_directory dir;
    write_file(name, picture);
    EXPECT_EQ(convert_picture("page.img", name, go_on), page_converted);
    page_image page;
    EXPECT_TRUE(read_page_image("page.img", page));
    std::vector<int> pixels;
    page_run_reader runs(page);
    for (pixel_run run; runs.read(run);)
        pixels.insert(pixels.end(), run.length, run.value);
    return pixels;
}

// With 3 x 1 pixels. Its first 16 colours are greys: the value, times 16.
std::string pcx_file(int version, int bits, int planes, const std::string &lines, bool is_packed = true) {
    // With left at 5 the right edge is 7, so a reader that took the edge for the width would fail.
    std::string file = pcx_header({.width = 3,
                                   .height = 1,
                                   .bits = bits,
                                   .planes = planes,
                                   .version = version,
                                   .is_packed = is_packed,
                                   .left = 5});
    // Sixteen colours of three bytes lie at byte 16 of the header; all three parts of colour 4,
    // for instance, are 64.
    for (int k = 0; k < 48; k++)
        file[16 + k] = static_cast<char>(k / 3 * 16);
    return file + lines;
}

std::string large_palette() {
    // The mark 0x0C comes before the 768 colour bytes. The greys run backwards, so that value 5
    // becomes 250 and cannot pass for an unmapped pixel.
    std::string palette = "\x0C";
    for (int k = 0; k < 256; k++)
        palette.append(3, static_cast<char>(255 - k));
    return palette;
}

} // namespace

TEST(PictureConversion, PcxPicturesBecomeGrey) {
    EXPECT_THAT(converted("a.pcx", pcx_file(5, 1, 1, "\x40")), ElementsAre(0, 255, 0));
    // Each plane gives one bit of every pixel, the first plane the lowest. The second pixel is set
    // in planes one and two, hence 1 + 2 = 3 and grey 48.
    EXPECT_THAT(converted("a.PCX", pcx_file(2, 1, 4, "\x40\x60\x80\x20")), ElementsAre(64, 48, 160)); // 4, 3 and 10
    EXPECT_THAT(converted("a.pcx", pcx_file(2, 4, 1, "\x12\x30")), ElementsAre(16, 32, 48));
    // 0xC2 repeats the next byte twice. 0xFF needs a run of one, because a byte from 0xC0 up would
    // itself be taken as a count.
    EXPECT_THAT(converted("a.pcx", pcx_file(5, 8, 1, "\xC2\x05\xC1\xFF" + large_palette())), ElementsAre(250, 250, 0));
    // The planes hold red, green and blue. The greys fit a root mean square: (20, 20, 0) gives
    // 16.3 and (0, 0, 9) gives 5.2. The length is passed because the text contains zero bytes.
    EXPECT_THAT(converted("a.pcx", pcx_file(5, 8, 3, std::string("\x0A\x14\0\x0A\x14\0\x0A\0\x9", 9))),
                ElementsAre(10, 16, 5));
    const std::string unpacked = "\xC2\x05\xFF", packed = "\xC2\x05\xC1\xFF";
    EXPECT_THAT(converted("a.pcx", pcx_file(5, 8, 1, unpacked + large_palette(), false)), ElementsAre(61, 250, 0));
    // The header says unpacked, yet these four bytes are decoded as runs; a plain line has only
    // three.
    EXPECT_THAT(converted("a.pcx", pcx_file(5, 8, 1, packed + large_palette(), false)), ElementsAre(250, 250, 0));
}

TEST(PictureConversion, BlackIsBlackInEveryTiffPicture) {
    // The tags are width, height, bits, compression and photometric. Photometric 0 means that zero
    // is white, 1 that zero is black.
    const auto tiff = [](std::uint32_t bits, std::uint32_t compression, std::uint32_t photometric, const char *pixels) {
        return converted(
            "a.tiff",
            tiff_file(
                true,
                {{256, 3, {3}}, {257, 3, {1}}, {258, 3, {bits}}, {259, 3, {compression}}, {262, 3, {photometric}}},
                pixels));
    };
    const auto black_white_black = ElementsAre(0, 255, 0);
    EXPECT_THAT(tiff(1, 1, 0, "\xA0"), black_white_black);
    EXPECT_THAT(tiff(1, 1, 1, "\x40"), black_white_black);
    // A coded line begins with a white run, so one that starts black needs a white run of length 0
    // first.
    EXPECT_THAT(tiff(1, 2, 0, "\x35\x43\xA0"), black_white_black); // white 0, black 1, white 1, black 1
    EXPECT_THAT(tiff(1, 2, 1, "\x1D\x0E"), black_white_black);     // "white" 1, "black" 1, "white" 1
    EXPECT_THAT(tiff(4, 1, 0, "\xF0\xF0"), black_white_black);
    // Four bits are spread over the full range: 7 times 17 is 119.
    EXPECT_THAT(tiff(4, 1, 1, "\x07\xF0"), ElementsAre(0, 119, 255));
    EXPECT_THAT(tiff(8, 1, 0, "\xFF\x7F\x01"), ElementsAre(0, 128, 254));
    EXPECT_THAT(tiff(8, 1, 1, "\x01\x7F\xFF"), ElementsAre(1, 127, 255));
}

TEST(PictureConversion, FailuresLeaveNoPageAndSayWhy) {
    const temporary_directory dir{"text.doc", "text.pcx", "taken/"};
    write_file("short.pcx", pcx_file(5, 8, 1, "\1\2"));
    write_file("good.pcx", pcx_file(5, 1, 1, "\x40"));
    // There are bytes enough for the line and a palette, but none of them is the mark 0x0C.
    write_file("no_palette.pcx", pcx_file(5, 8, 1, std::string(800, '\1')));
    EXPECT_EQ(convert_picture("page.img", "text.doc", go_on), picture_kind_is_unknown);
    EXPECT_EQ(convert_picture("page.img", "absent.tif", go_on), picture_is_unreadable);
    EXPECT_EQ(convert_picture("page.img", "text.pcx", go_on), picture_is_unreadable);
    EXPECT_EQ(convert_picture("page.img", "short.pcx", go_on), picture_is_unreadable);
    EXPECT_EQ(convert_picture("page.img", "no_palette.pcx", go_on), picture_is_unreadable);
    EXPECT_EQ(convert_picture("absent/page.img", "good.pcx", go_on), page_is_unwritable);
    EXPECT_FALSE(std::filesystem::exists("page.img"));
}

TEST(PictureConversion, StopsWhenAsked) {
    const temporary_directory dir{"page.img"};
    write_file("a.pcx", pcx_file(5, 1, 1, "\x40"));
    // Stopping in either step must leave the existing page.img as it was.
    for (const conversion_step last : {reading_picture, writing_page})
        EXPECT_EQ(convert_picture("page.img", "a.pcx", [last](conversion_step step, int) { return step != last; }),
                  conversion_stopped);
    EXPECT_EQ(read_file("page.img"), "page.img");
}

TEST(PictureConversion, SurvivesDamagedPcxFiles) {
    // One image is reused for all copies, so each reading starts with what the last one left.
    // Results are ignored, since a damaged copy may still be readable.
    grey_image image;
    for (const std::string &sound : {pcx_file(5, 8, 1, "\xC2\x05\xC1\xFF" + large_palette()),
                                     pcx_file(2, 1, 4, "\x40\x60\x80\x20"), pcx_file(5, 8, 3, "123456789")})
        with_damaged_copies(
            sound, 3000, [&image](const char *damaged) { read_pcx_image(damaged, image, [](int) { return true; }); });
}
