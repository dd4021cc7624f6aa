#include "browser/pictures/tiff_image.h"

#include "base/memory_blocks.h"
#include "browser/pictures/tiff_reader.h"

#include <algorithm>
#include <utility>

namespace {

std::unique_ptr<tiff_buffer> kept;

constexpr int grey_bits = 8;

// The first count values; zeros where there are fewer. Null when there are none at all.
std::uint16_t *copy_table(const tiff_buffer::shorts &values, std::size_t count) {
    if (values.empty()) return nullptr;
    std::uint16_t *table = getmem_records<std::uint16_t>(count);
    std::copy_n(values.begin(), std::min(count, values.size()), table);
    return table;
}

std::uint32_t *copy_colours(const std::vector<std::uint8_t> &bytes) {
    std::uint32_t *pixels = getmem_records<std::uint32_t>(bytes.size() / 4);
    for (std::size_t k = 0; k < bytes.size(); k += 4)
        pixels[k / 4] = bytes[k + 1] << 16 | bytes[k + 2] << 8 | bytes[k + 3];
    return pixels;
}

// Entities take black for 0 where white is 0 in the file, and for 1 where it isn't. Uncompressed and PackBits files say
// the opposite in the first case. Greys count up to 255, however many there are in the file.
void adapt_greys(const tiff_buffer &from, image *to) {
    const std::size_t count = from.byte_pixels.size();
    const int last = (1 << from.BitsPerPixel) - 1;
    const bool is_zero_white = from.PhotometricInterpretation == tiff_white_is_zero;
    if (last == 1) {
        if (!is_zero_white || from.Compression == tiff_modified_huffman) return;
        for (std::size_t k = 0; k < count; k++)
            to->pixels_8[k] = !to->pixels_8[k];
    } else {
        for (std::size_t k = 0; k < count; k++)
            to->pixels_8[k] = static_cast<std::uint8_t>(to->pixels_8[k] * 255 / last);
        to->bits_per_sample = grey_bits;
    }
}

image *make_image(const tiff_buffer &from) {
    const bool is_rgb = from.PhotometricInterpretation == tiff_rgb;
    const std::vector<std::uint8_t> &pixels = is_rgb ? from.word_pixels : from.byte_pixels;
    if (pixels.empty() || (!is_rgb && from.BitsPerPixel > grey_bits)) return nullptr;

    image *made = getmem_records<image>();
    made->rows = static_cast<int>(from.ImageLength);
    made->columns = static_cast<int>(from.ImageWidth);
    made->bits_per_sample = from.BitsPerPixel;
    made->photometric = from.PhotometricInterpretation;
    if (is_rgb) {
        made->pixels_32 = copy_colours(pixels);
        return made;
    }
    made->pixels_8 = getmem_records<std::uint8_t>(pixels.size());
    std::copy(pixels.begin(), pixels.end(), made->pixels_8);
    if (from.PhotometricInterpretation == tiff_palette)
        made->color_map = copy_table(from.ColorMap, std::size_t{3} << from.BitsPerPixel);
    else
        adapt_greys(from, made);
    return made;
}

} // namespace

void reject_tiff_specific_inf() {
    kept = take_tiffbuffer();
}

void assign_img_buffer(image **out) {
    *out = kept ? make_image(*kept) : nullptr;
    kept.reset();
}
