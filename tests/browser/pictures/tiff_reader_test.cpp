/*
 * Checks what the TIFF reader leaves in its shared buffer, or that it refuses a file and leaves no
 * buffer. Small files are put together from lists of tags, which the helpers start from a sound
 * grey picture and change one tag at a time; larger ones come from the source directory. The
 * result of a read is looked at through get_tbuff_ptr, which shows the latest read, so it has to
 * be checked before the next file is read.
 */
#include "browser/pictures/tiff_reader.h"

#include "../damaged_files.h"
#include "support/source_path.h"
#include "support/temporary_directory.h"
#include "tiff_files.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using entries = std::vector<tiff_entry_text>;

constexpr int width = 256, length = 257, bits = 258, compression = 259, photometric = 262, samples = 277, rows = 278,
              planar = 284, colour_map = 320;
// These are the types that tiff_entry_text knows, as TIFF numbers them.
constexpr int in_16_bits = 3, in_32_bits = 4;

tiff_result read_tiff(const std::string &file) {
    // The directory lasts only for this call. What the tests look at afterwards must therefore be
    // in memory.
    const temporary_directory dir;
    write_file("picture.tif", file);
    return tifffile_buffer("picture.tif");
}

// The tags of a grey or black and white picture.
entries grey(std::uint32_t across, std::uint32_t down, std::uint32_t sample_bits, std::uint32_t meaning,
             std::uint32_t packing = tiff_uncompressed) {
    // Samples per pixel and rows per strip are left out, so reading such a picture also shows that
    // the reader can do without them.
    return {{width, in_16_bits, {across}},
            {length, in_32_bits, {down}},
            {bits, in_16_bits, {sample_bits}},
            {compression, in_16_bits, {packing}},
            {photometric, in_16_bits, {meaning}}};
}

entries with(entries tags, tiff_entry_text added) {
    // The old entry goes first, so a tag is replaced and doesn't occur twice.
    std::erase_if(tags, [&added](const tiff_entry_text &tag) { return tag.tag == added.tag; });
    tags.push_back(std::move(added));
    return tags;
}

entries colours(std::uint32_t across, std::uint32_t down) {
    // The bits are replaced by three values, one for each of the three samples.
    return with(with(grey(across, down, 8, tiff_rgb), {bits, in_16_bits, {8, 8, 8}}), {samples, in_16_bits, {3}});
}

} // namespace

TEST(TiffReader, BothByteOrdersGiveTheSame) {
    for (const bool is_little_endian : {false, true}) {
        ASSERT_EQ(read_tiff(tiff_file(is_little_endian, colours(2, 1), "\1\2\3\4\5\6")), tiff_read);
        const tiff_buffer &buffer = *get_tbuff_ptr();
        EXPECT_EQ(buffer.ImageWidth, 2u);
        EXPECT_THAT(buffer.BitsPerSample, ElementsAre(8, 8, 8));
        EXPECT_EQ(buffer.BitsPerPixel, 24);
        // A colour pixel takes four bytes: a zero, then red, green and blue.
        EXPECT_THAT(buffer.word_pixels, ElementsAre(0, 1, 2, 3, 0, 4, 5, 6));
    }
}

TEST(TiffReader, SmallSamplesGetBytes) {
    // The pictures are 3 wide and 2 high, and each row starts with a new byte. With one bit, A0
    // and 40 begin with 101 and 010; these are kept if white is zero and turned round if black is.
    // With 4 bits, 0F 30 gives 0, 15 and 3 for either meaning, and the last half byte isn't used.
    const struct {
        int bits, meaning;
        std::string rows;
        std::vector<std::uint8_t> pixels;
    } cases[] = {
        {1, tiff_white_is_zero, "\xA0\x40", {1, 0, 1, 0, 1, 0}},
        {1, tiff_black_is_zero, "\xA0\x40", {0, 1, 0, 1, 0, 1}},
        {2, tiff_white_is_zero, "\x1B\x55", {0, 1, 2, 1, 1, 1}},
        {4, tiff_white_is_zero, std::string("\x0F\x30\x12\x30", 4), {0, 15, 3, 1, 2, 3}},
        {4, tiff_black_is_zero, std::string("\x0F\x30\x12\x30", 4), {0, 15, 3, 1, 2, 3}},
        {8, tiff_black_is_zero, "abcdef", {'a', 'b', 'c', 'd', 'e', 'f'}},
    };
    for (const auto &test : cases) {
        ASSERT_EQ(read_tiff(tiff_file(true, grey(3, 2, test.bits, test.meaning), test.rows)), tiff_read);
        EXPECT_EQ(get_tbuff_ptr()->byte_pixels, test.pixels) << test.bits << " bits, " << test.meaning;
    }
}

TEST(TiffReader, ReadsPackedStripsOfOtherPrograms) {
    ASSERT_EQ(tifffile_buffer(source_path("tests/browser/pictures/packed_colours.tif").c_str()), tiff_read);
    const tiff_buffer &buffer = *get_tbuff_ptr();
    EXPECT_EQ(buffer.StripsPerImage, 3u);
    // Red grows by 15 with each column, green by 50 with each row, and blue by 40 with every third
    // column, so swapped colours or shifted strips show. The largest part is 240 and fits into a
    // byte.
    std::vector<std::uint8_t> expected;
    for (int y = 0; y < 5; y++)
        for (int x = 0; x < 17; x++)
            for (const int part : {0, x * 15, y * 50, x / 3 * 40})
                expected.push_back(static_cast<std::uint8_t>(part));
    EXPECT_EQ(buffer.word_pixels, expected);
}

// Two rows for each run that has a code of its own: white runs in the first, black ones in the second.
TEST(TiffReader, KnowsEveryFaxCode) {
    ASSERT_EQ(tifffile_buffer(source_path("tests/browser/pictures/fax_runs.tif").c_str()), tiff_read);
    const tiff_buffer &buffer = *get_tbuff_ptr();
    const std::uint8_t *row = buffer.byte_pixels.data();
    // Goes through 0 to 63 one by one and then in steps of 64 up to 2560, which makes 104 runs and
    // 208 rows.
    for (int run = 0; run <= 2560; run += run < 64 ? 1 : 64)
        for (const int colour : {1, 0}) {
            // White is 1 here. The row begins with the run and is filled up to 2600 pixels with
            // the other colour, so the two counts together settle every pixel.
            EXPECT_EQ(std::count(row, row + run, colour), run);
            EXPECT_EQ(std::count(row + run, row + 2600, 1 - colour), 2600 - run);
            row += 2600;
        }
    // The picture must end with the last run, without further rows.
    EXPECT_EQ(row, buffer.byte_pixels.data() + buffer.byte_pixels.size());
}

TEST(TiffReader, RefusesWhatItCantShow) {
    const entries sound = grey(8, 1, 8, tiff_black_is_zero);
    const std::string pixels = "12345678";
    // Must succeed, so that the faults below are due to what was changed. It also leaves a buffer
    // behind, which the first refused file has to clear.
    EXPECT_EQ(read_tiff(tiff_file(true, sound, pixels)), tiff_read);
    // Most cases differ from the sound picture in one thing. "no pixels" has 7 bytes for 8 pixels,
    // "too many strips" has two rows in strips of one row but the place of only one strip, and
    // "too large" would need 2,500,000,000 pixels.
    const struct {
        const char *fault;
        std::string file;
        tiff_result expected;
    } cases[] = {
        {"no mark", "no TIFF file at all", tiff_unreadable},
        {"no pixels", tiff_file(true, sound, "1234567"), tiff_unreadable},
        {"unknown compression", tiff_file(true, with(sound, {compression, 3, {5}}), pixels),
         tiff_unsupported_compression},
        {"unknown colours", tiff_file(true, with(sound, {photometric, 3, {4}}), pixels), tiff_unreadable},
        {"wrong type", tiff_file(true, with(sound, {compression, 4, {1}}), pixels), tiff_unreadable},
        {"16 bits", tiff_file(true, with(sound, {bits, 3, {16}}), pixels), tiff_unreadable},
        {"empty strips", tiff_file(true, with(sound, {rows, 4, {0}}), pixels), tiff_unreadable},
        {"too many strips", tiff_file(true, with(with(sound, {rows, 4, {1}}), {length, 3, {2}}), pixels),
         tiff_unreadable},
        {"too large", tiff_file(true, grey(50000, 50000, 8, 1), pixels), tiff_too_large},
        {"a fax row with too long runs", tiff_file(true, grey(8, 1, 1, 0, 2), "\xA0\xC0"), tiff_unreadable}, // white 9
    };
    for (const auto &test : cases) {
        EXPECT_EQ(read_tiff(test.file), test.expected) << test.fault;
        EXPECT_EQ(get_tbuff_ptr(), nullptr) << test.fault;
    }
    // The reader prints this refusal, so the output is caught and compared too.
    testing::internal::CaptureStdout();
    EXPECT_EQ(read_tiff(tiff_file(true, with(colours(2, 1), {planar, 3, {2}}), "123456")), tiff_unreadable);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "only contiguous planar config. supported \n");
}

TEST(TiffReader, SurvivesDamagedFiles) {
    // 4 bits give 16 colours with three parts each. The 300 bytes of pixels below are 20 rows of
    // 15 bytes.
    std::vector<std::uint32_t> map(3 * 16, 0x1234);
    const std::string palette =
        tiff_file(false, with(grey(30, 20, 4, tiff_palette), {colour_map, 3, map}), std::string(300, 'x'));
    const std::string directory = source_path("tests/browser/pictures/");
    // Catches what the reader prints about the damaged files. It is thrown away at the end, and so
    // are the results: the copies only have to be read without bringing the test down.
    testing::internal::CaptureStdout();
    for (const std::string &sound : {palette, read_file((directory + "fax_runs.tif").c_str()),
                                     read_file((directory + "packed_colours.tif").c_str())})
        with_damaged_copies(sound, 3000, [](const char *damaged) { tifffile_buffer(damaged); });
    testing::internal::GetCapturedStdout();
}
