/*
 * Feeds bitmap text from memory to read_bitmap and compares what comes back as a drawing of '#'
 * and '.'. The helper read puts a stdio stream over the text, and picture turns the pixels, one
 * byte each, into lines again. Complete text must give the sizes and the exact picture, and
 * damaged text must give no image at all.
 */
#include "uif/classes/simple/bitmap_file.h"

#include <gtest/gtest.h>

#include <string>

static std::optional<bitmap_image> read(std::string text) {
    std::FILE *file = fmemopen(text.data(), text.size(), "r");
    auto image = read_bitmap(file);
    std::fclose(file);
    return image;
}

static std::string picture(const bitmap_image &image) {
    std::string text;
    for (int y = 0; y < image.height; y++) {
        for (int x = 0; x < image.width; x++)
            text += image.pixels[y * image.row_bytes + x] ? '#' : '.';
        text += '\n';
    }
    return text;
}

TEST(BitmapFile, BitsRunFromTheLeft) {
    // In each byte the lowest bit is the leftmost pixel: 0x03 sets columns 0 and 1, and 0x01 in
    // the second byte sets column 8. A row of 10 pixels takes two bytes, so six values make three
    // rows.
    const auto image = read("#define a_width 10\n"
                            "#define a_height 3\n"
                            "static unsigned char a_bits[] = {\n"
                            "   0x03, 0x01,\n 0x80, 0x02, 0xff, 0xff};\n");
    ASSERT_TRUE(image);
    EXPECT_EQ(image->row_bytes, 16);
    EXPECT_EQ(image->pixels.size(), 48u);
    EXPECT_EQ(picture(*image), "##......#.\n"
                               ".......#.#\n"
                               "##########\n");
}

TEST(BitmapFile, DamagedFilesGiveNoImage) {
    // 8 by 2 pixels need two bytes, so a single 0x01 after this header is one too few.
    const std::string sizes = "#define a_width 8\n#define a_height 2\nstatic char a_bits[] = {\n";
    for (const std::string &text : {
             std::string("no bitmap"),
             std::string("#define a_width 0\n#define a_height 2\n{\n0x01"),
             std::string("#define a_width 8\n#define a_height -2\n{\n0x01"),
             std::string("#define a_width 99999\n#define a_height 99999\n{\n0x01"),
             sizes,
             sizes + "0x01",
             sizes + "0x01, zz",
         })
        EXPECT_FALSE(read(text)) << text;
}
