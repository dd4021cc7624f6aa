/*
 * Tests the page image format in both directions and the drawing made from it. Pixels go through
 * page_image_writer into a compressed file, read_page_image() unpacks that, and page_run_reader or
 * draw_page() consumes the runs. The helpers build files by hand and turn drawings into text, so
 * that expectations can be written as bytes or as rows of digits. The final test feeds damaged
 * files through the same path.
 */
#include "browser/pages/page_drawing.h"

#include "../damaged_files.h"
#include "support/temporary_directory.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <numeric>
#include <vector>

namespace {

using testing::ElementsAre;

// An uncompressed page image.
std::string page_file(int width, int height, const std::string &runs) {
    // The header takes 800 bytes: width at 4, height at 8 and the length of the runs at 16, then
    // three colour maps of 256 bytes each, the last ending at 544 + 256 = 800.
    std::string file(800, '\0');
    const auto put_word = [&file](std::size_t place, std::size_t word) {
        // The highest byte goes first. A negative size keeps its lower 32 bits, so -1 becomes four
        // bytes of 0xFF.
        for (std::size_t k = 0; k < 4; k++)
            file[place + k] = static_cast<char>(word >> (24 - 8 * k));
    };
    put_word(4, static_cast<std::size_t>(width));
    put_word(8, static_cast<std::size_t>(height));
    put_word(16, runs.size());
    for (const int map : {32, 288, 544})
        std::iota(file.begin() + map, file.begin() + map + 256, '\0');
    return file + runs;
}

std::string bytes(std::initializer_list<int> values) {
    return {values.begin(), values.end()};
}

page_image read_page(const std::string &file) {
    const temporary_directory dir;
    write_file("page.img", file);
    page_image page;
    EXPECT_TRUE(read_page_image("page.img", page));
    return page;
}

std::vector<int> pixels_of(const page_image &page) {
    std::vector<int> pixels;
    page_run_reader runs(page);
    for (pixel_run run; runs.read(run);)
        pixels.insert(pixels.end(), static_cast<std::size_t>(run.length), run.value);
    return pixels;
}

// What the writer makes of pixels, without the header.
std::string runs_of(int width, const std::vector<std::uint8_t> &pixels) {
    const temporary_directory dir;
    // The height follows from the number of pixels, which must therefore fill whole rows.
    page_image_writer writer(width, static_cast<int>(pixels.size()) / width);
    for (std::size_t row = 0; row < pixels.size(); row += static_cast<std::size_t>(width))
        writer.add({pixels.data() + row, static_cast<std::size_t>(width)});
    EXPECT_TRUE(writer.finish("page.img"));
    // These two bytes begin a file made by compress.
    EXPECT_TRUE(read_file("page.img").starts_with("\x1F\x9D"));
    page_image page;
    EXPECT_TRUE(read_page_image("page.img", page));
    // Rebuilding the file from its own runs checks the writer's whole header, including the maps,
    // against the layout above.
    EXPECT_EQ(page.file, page_file(page.width, page.height, page.file.substr(800)));
    return page.file.substr(800);
}

std::string drawn(const page_drawing &drawing) {
    std::string picture;
    for (int y = 0; y < drawing.bottom; y++)
        picture +=
            std::string(drawing.left, ' ') + std::string(drawing.right - drawing.left, '0' + drawing.paper) + '\n';
    // Each row has right characters and a line break, hence the step of right + 1. A mark outside
    // the picture makes at() throw, unless it falls on a character of another row.
    const auto put = [&](int colour, int x, int y) { picture.at(y * (drawing.right + 1) + x) = '0' + colour; };
    for (int colour = 0; colour < std::ssize(drawing.colours); colour++) {
        for (const page_point &point : drawing.colours[colour].points)
            put(colour, point.x, point.y);
        for (const page_line &line : drawing.colours[colour].lines)
            for (int x = line.left; x <= line.right; x++)
                put(colour, x, line.y);
    }
    return picture;
}

std::string drawn(const page_image &page, int left = 0, int width = 1024, int height = 1024) {
    page_drawing drawing;
    draw_page(page, 8, left, width, height, drawing);
    return drawn(drawing);
}

} // namespace

TEST(PageImage, RunsBecomePixels) {
    // 0x80 starts a run, and the next byte is its length less one: 0x80, 2, 7 gives three sevens.
    // 0x80, 0 stands for a single pixel of 128. The run at the end has no value and yields
    // nothing.
    EXPECT_THAT(pixels_of(read_page(page_file(4, 2, bytes({0x80, 2, 7, 9, 0x80, 0, 0x80, 0xFF})))),
                ElementsAre(7, 7, 7, 9, 128));
    EXPECT_EQ(pixels_of(read_page(page_file(4, 2, bytes({0x80, 0xFF, 7})))), std::vector<int>(256, 7));
}

TEST(PageImage, PixelsBecomeRuns) {
    // A run holds at most 256 pixels, so 300 become 256 and 44, written as 255 and 43.
    EXPECT_EQ(runs_of(300, std::vector<std::uint8_t>(300, 7)), bytes({128, 255, 7, 128, 43, 7}));
    EXPECT_EQ(runs_of(5, {1, 128, 2, 128, 128}), bytes({1, 128, 0, 2, 128, 1, 128}));
    // The four fives form one run across the ends of rows.
    EXPECT_EQ(runs_of(2, {0, 5, 5, 5, 5, 6}), bytes({0, 128, 3, 5, 6}));
    EXPECT_EQ(runs_of(257, std::vector<std::uint8_t>(257, 128)), bytes({128, 255, 128, 128, 0}));
}

TEST(PageImage, DrawsEveryColourOnThePaper) {
    // Grey 200 looks like the paper in 8 colours: both are the seventh.
    const page_image page = read_page(page_file(6, 3, bytes({0x80, 2, 223, 0, 0x80, 6, 31, 200, 0x80, 5, 255})));
    EXPECT_EQ(drawn(page), "666000\n"
                           "000006\n"
                           "777777\n");
    // The page starts at column 2 of a window 5 wide and 2 high, which leaves its first three
    // columns and two rows.
    EXPECT_EQ(drawn(page, 2, 5, 2), "  666\n"
                                    "  000\n");
}

TEST(PageImage, SizesWithoutAPageAreRefused) {
    const temporary_directory dir;
    page_image page;
    for (const auto &[width, height] : {std::pair{0, 5}, {5, 0}, {32768, 5}, {5, -1}}) {
        write_file("page.img", page_file(width, height, "x"));
        EXPECT_FALSE(read_page_image("page.img", page)) << width << " x " << height;
    }
    EXPECT_FALSE(read_page_image("absent.img", page));
}

TEST(PageImage, FailedWritingKeepsTheOldPage) {
    const temporary_directory dir{"page.img", "taken/"};
    page_image_writer writer(1, 1);
    writer.add(std::vector<std::uint8_t>{1});
    EXPECT_FALSE(writer.finish("taken"));
    EXPECT_FALSE(writer.finish("absent/page.img"));
    EXPECT_EQ(read_file("page.img"), "page.img");
}

TEST(PageImage, DamagedFilesDrawSomethingOrNothing) {
    const temporary_directory dir;
    std::vector<std::uint8_t> pixels(40 * 30);
    for (std::size_t k = 0; k < pixels.size(); k++)
        pixels[k] = static_cast<std::uint8_t>(k % 7 < 4 ? 255 : k * k);
    page_image_writer writer(40, 30);
    writer.add(pixels);
    ASSERT_TRUE(writer.finish("page.img"));
    page_image page;
    ASSERT_TRUE(read_page_image("page.img", page));

    testing::internal::CaptureStdout(); // the decoder says what it thinks of them
    page_drawing drawing;
    // Damage to the compressed file mostly meets the decompressor; damage to the unpacked one
    // reaches the header and the runs directly.
    for (const std::string &sound : {read_file("page.img"), page.file})
        with_damaged_copies(sound, 3000, [&](const char *damaged) {
            // The left edge of -5 also exercises cutting off on that side. If reading fails, the
            // marks of the previous drawing are checked again.
            if (read_page_image(damaged, page)) draw_page(page, 8, -5, 100, 100, drawing);
            for (const page_drawing::marks &marks : drawing.colours)
                for (const page_point &point : marks.points)
                    ASSERT_TRUE(point.x >= 0 && point.x < 100 && point.y >= 0 && point.y < 100);
        });
    testing::internal::GetCapturedStdout();
}
