/*
 * Reads a TIFF file as a grey picture. The TIFF reader fills a buffer of its own, copy_picture
 * turns that into grey levels, by way of a palette unless the pixels are RGB, and then the buffer
 * is released.
 */
#include "browser/pictures/picture_readers.h"
#include "browser/pictures/tiff_reader.h"

#include <array>

namespace {

using grey_palette = std::array<std::uint8_t, 256>;

// The reader tells black from white in different ways: see tiff_buffer.
bool make_palette(const tiff_buffer &buffer, grey_palette &palette) {
    const int last = (1 << buffer.BitsPerPixel) - 1;
    const bool is_zero_white = buffer.PhotometricInterpretation == tiff_white_is_zero;
    palette.fill(255);
    if (buffer.PhotometricInterpretation == tiff_palette) {
        const std::size_t colours = last + std::size_t{1};
        // The map holds three parts of equal size, so blue for the last value stands at 3 *
        // colours - 1.
        if (buffer.ColorMap.size() < 3 * colours) return false;
        // Entries have 16 bits, of which the upper 8 make the level: 65535 becomes 255.
        const auto part = [&buffer](std::size_t place) { return buffer.ColorMap[place] >> 8; };
        for (std::size_t k = 0; k < colours; k++)
            palette[k] = grey_level(part(k), part(colours + k), part(2 * colours + k));
    } else if (buffer.Compression == tiff_modified_huffman) {
        // White runs are stored as 1. Where 0 means white they stay white and 0 becomes black;
        // otherwise it is the other way round.
        palette[is_zero_white ? 0 : 1] = 0;
    } else if (last == 1) {
        palette[1] = 0;
    } else {
        // With 4 bits and white as 0, the value 3 gives (15 - 3) * 255 / 15 = 204.
        for (int k = 0; k <= last; k++)
            palette[k] = static_cast<std::uint8_t>((is_zero_white ? last - k : k) * 255 / last);
    }
    return true;
}

bool copy_picture(const tiff_buffer &buffer, grey_image &image, const rows_done &go_on) {
    const bool is_rgb = buffer.PhotometricInterpretation == tiff_rgb;
    const std::uint8_t *pixel = is_rgb ? buffer.word_pixels.data() : buffer.byte_pixels.data();
    grey_palette palette;
    // The limit of 8 bits is tested before make_palette, whose table has 256 places.
    if (!pixel || buffer.BitsPerPixel > (is_rgb ? 24 : 8) || (!is_rgb && !make_palette(buffer, palette))) return false;
    if (!image.set_size(buffer.ImageWidth, buffer.ImageLength)) return false;
    for (int y = 0; y < image.height && go_on(y); y++) {
        std::uint8_t *const row = image.row(y);
        for (int x = 0; x < image.width; x++, pixel += is_rgb ? 4 : 1)
            row[x] = is_rgb ? grey_level(pixel[1], pixel[2], pixel[3]) : palette[*pixel];
    }
    // Rows that were not reached after a stop keep the white from set_size.
    return true;
}

} // namespace

bool read_tiff_image(const char *path, grey_image &image, const rows_done &go_on) {
    const bool is_read = tifffile_buffer(path) == tiff_read && copy_picture(*get_tbuff_ptr(), image, go_on);
    rls_tiffbuffer();
    return is_read;
}
