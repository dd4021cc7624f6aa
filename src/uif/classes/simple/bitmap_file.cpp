/*
 * Reads a bitmap written as C source, as X does: two #define lines with width and height, a
 * declaration, then hexadecimal bytes. Each bit becomes one element of the pixels, lowest bit
 * first, and a missing byte makes the whole read fail.
 */
#include "uif/classes/simple/bitmap_file.h"

constexpr int largest_side = 32767; // of anything that X draws

static std::optional<int> read_side(std::FILE *file) {
    int pixels;
    if (std::fscanf(file, " #define %*s %d", &pixels) != 1 || pixels < 1 || pixels > largest_side) return std::nullopt;
    return pixels;
}

static void skip_line(std::FILE *file) {
    for (int ch = std::fgetc(file); ch != '\n' && ch != EOF; ch = std::fgetc(file)) {
    }
}

static std::optional<unsigned> read_byte(std::FILE *file) {
    std::fscanf(file, "%*[, \t\r\n]");
    unsigned byte;
    if (std::fscanf(file, "0x%2x", &byte) != 1) return std::nullopt;
    return byte;
}

std::optional<bitmap_image> read_bitmap(std::FILE *file) {
    const auto width = read_side(file);
    const auto height = width ? read_side(file) : std::nullopt;
    if (!height) return std::nullopt;
    skip_line(file);
    skip_line(file); // the declaration of the array

    // Rows are padded to full bytes of the source: a width of 10 gives (10 + 7) / 8 * 8 = 16
    // pixels, read from two bytes.
    bitmap_image image{*width, *height, (*width + 7) / 8 * 8, {}};
    for (int i = 0; i < image.row_bytes / 8 * image.height; i++) {
        const auto byte = read_byte(file);
        if (!byte) return std::nullopt;
        for (int bit = 0; bit < 8; bit++)
            image.pixels.push_back(*byte >> bit & 1);
    }
    return image;
}
