/*
 * Decodes the strips of a TIFF file into the pixel buffers of a tiff_buffer. tf_calc_remain_params
 * comes first, because it checks the tags and derives the sizes that all else relies on. Then one
 * of the two bitmap readers finds the strips, allocates the pixels only if the file can hold them,
 * and decodes row after row: plain or PackBits data through tf_decompress1_bitmap, modified
 * Huffman through read_fax_row. The int results are 0 for success and 1 for failure.
 */
#include "browser/pictures/tiff_pixels.h"

#include "browser/pictures/fax_codes.h"

#include <algorithm>
#include <cstring>

namespace {

int tf_pixel_length(unsigned bits) {
    constexpr unsigned known[] = {1, 2, 4, 8, 16, 24};
    // True, and so 1, means that the number of bits is not among the known ones.
    return std::ranges::find(known, bits) == std::end(known);
}

int tf_alloc_image_memory(tiff_buffer &buffer) {
    const std::size_t pixels = std::size_t{buffer.ImageWidth} * buffer.ImageLength;
    switch (buffer.BytesPerPixel) {
    case 1:
        buffer.byte_pixels.resize(pixels);
        return 0;
    case 2:
    case 4:
        buffer.word_pixels.resize(4 * pixels);
        return 0;
    default:
        return 1;
    }
}

// Where the samples of a pixel go, and how far it is to the next one.
struct pixel_places {
    pixel_places(tiff_buffer &buffer, std::uint32_t row, int samples) {
        const bool has_bytes = buffer.BytesPerPixel == 1;
        step = has_bytes ? 1 : 4;
        // In pixels of four bytes the samples stand at the end: three begin at byte 1, two at byte
        // 2.
        first = has_bytes ? buffer.byte_pixels.data() : buffer.word_pixels.data() + 4 - samples;
        first += std::size_t{row} * buffer.ImageWidth * step;
    }
    std::uint8_t *first;
    std::size_t step;
};

struct strip {
    std::uint32_t first_row, rows;
    std::string_view data; // to the end of the file: its length is not always told
};

// Fails when the rows can't be in the file, however well they are packed. So the sizes that a damaged file claims don't
// fill the memory.
int find_strips(const tiff_input &file, const tiff_buffer &buffer, std::uint64_t row_bytes, std::uint64_t best_packing,
                std::vector<strip> &strips) {
    if (buffer.StripOffsets.size() < buffer.StripsPerImage) return 1;
    for (std::uint32_t s = 0; s < buffer.StripsPerImage; s++) {
        const std::uint32_t first_row = s * buffer.RowsPerStrip, offset = buffer.StripOffsets[s];
        // The last strip may be shorter: of 100 rows in strips of 32, the fourth begins at 96 and
        // has 4. StripsPerImage is such that first_row stays below ImageLength, so the difference
        // can't wrap.
        const std::uint32_t rows = std::min(buffer.RowsPerStrip, buffer.ImageLength - first_row);
        if (offset > file.bytes.size()) return 1;
        strips.push_back({first_row, rows, std::string_view(file.bytes).substr(offset)});
        // For uncompressed data best_packing is 1, and this test also guarantees that every row
        // lies within the file; nothing later checks it.
        if (rows * row_bytes > best_packing * strips.back().data.size()) return 1;
    }
    return 0;
}

// Rows are packed one by one, but a run that goes on into the next row does no harm.
int unpack_bits(std::string_view packed, std::size_t size, std::string &data) {
    data.clear();
    std::size_t next = 0;
    while (data.size() < size) {
        if (next == packed.size()) return 1;
        const auto head = static_cast<std::int8_t>(packed[next++]);
        // In PackBits -128 does nothing and has no data.
        if (head == -128) continue;
        const std::size_t taken = head < 0 ? 1 : head + std::size_t{1};
        if (taken > packed.size() - next) return 1;
        // A head of -3 repeats the next byte 4 times; a head of 2 copies the next 3 bytes.
        if (head < 0)
            data.append(1 - static_cast<std::ptrdiff_t>(head), packed[next]);
        else
            data.append(packed, next, taken);
        next += taken;
    }
    return 0;
}

// Gives every sample of a packed row its byte.
void tf_decompress1_bitmap(const char *packed, tiff_buffer &buffer, std::uint32_t row) {
    const int samples = std::min<int>(buffer.SamplesPerPixel, 3);
    const auto *bytes = reinterpret_cast<const std::uint8_t *>(packed);
    auto [pixel, step] = pixel_places(buffer, row, samples);
    // Here the file's layout is already that of the buffer.
    if (buffer.BitsPerPixel == 8 && step == 1) {
        std::memcpy(pixel, bytes, buffer.ImageWidth);
        return;
    }
    // Inverts such samples, so that 1 comes out as black.
    const bool is_black_one = buffer.PhotometricInterpretation == tiff_black_is_zero && buffer.BitsPerSample[0] == 1;
    std::size_t position = 0; // in bits
    for (std::uint32_t x = 0; x < buffer.ImageWidth; x++, pixel += step) {
        for (int sample = 0; sample < buffer.SamplesPerPixel; sample++) {
            const unsigned bits = buffer.BitsPerSample[sample], end = position % 8 + bits;
            unsigned window = bytes[position / 8] << 8;
            // The second byte is read only when the sample reaches into it, as it may lie behind
            // the row's end. Samples have at most 8 bits, so two bytes are enough: 4 bits from bit
            // 6 on end at 10, and a shift by 6 brings them down.
            if (end > 8) window |= bytes[position / 8 + 1];
            const unsigned value = window >> (16 - end) & ((1u << bits) - 1);
            // Samples after the third are not stored, but position must still pass them.
            if (sample < samples) pixel[sample] = static_cast<std::uint8_t>(is_black_one ? value == 0 : value);
            position += bits;
        }
    }
}

class bit_reader {
public:
    explicit bit_reader(std::string_view data) : data(data) {}

    unsigned next_bits() const { // as many as the longest code has; behind the end of the data they are 0
        unsigned window = 0;
        // A code can start at bit 7 of a byte, and 7 + 13 = 20 bits need three bytes.
        for (std::size_t k = 0; k < 3; k++)
            window =
                window << 8 | (position / 8 + k < data.size() ? static_cast<std::uint8_t>(data[position / 8 + k]) : 0);
        return window >> (24 - longest_fax_code - position % 8) & ((1u << longest_fax_code) - 1);
    }
    // False when the code went beyond the data, and so was partly made of the zeros that next_bits
    // adds.
    bool skip(unsigned bits) {
        position += bits;
        return position <= data.size() * 8;
    }
    // Rounds up to a whole byte: 13 becomes 16, and 16 stays.
    void start_byte() { position = (position + 7) / 8 * 8; }

private:
    std::string_view data;
    std::size_t position = 0;
};

// Each row starts at a byte with a white run, which has length 0 if the first pixel is black.
// Every code uses up bits, so even a series of empty runs ends, at the latest with the data.
int read_fax_row(bit_reader &bits, std::uint32_t width, pixel_places pixels) {
    bits.start_byte();
    bool is_white = true;
    for (std::uint32_t x = 0;;) {
        const fax_code code = find_fax_code(is_white, bits.next_bits());
        const auto run = static_cast<std::uint32_t>(code.run);
        // x never exceeds width, so the difference can't wrap. A negative run would be huge after
        // the cast and fail here too.
        if (code.bits == 0 || !bits.skip(code.bits) || run > width - x) return 1;
        for (const std::uint32_t end = x + run; x < end; x++)
            pixels.first[x * pixels.step] = is_white;
        // A run of 100 comes as 64 and 36, both in one colour. The row's end is tested only after
        // the closing code, so a run of 64 at the end still takes its code for 0 with it.
        if (!code.ends_its_colour) continue;
        if (x == width) return 0;
        is_white = !is_white;
    }
}

} // namespace

int tf_calc_remain_params(tiff_buffer &buffer) {
    if (buffer.ImageWidth == 0 || buffer.ImageLength == 0 || buffer.RowsPerStrip == 0) return 1;
    // Rounds up without a sum that could overflow when RowsPerStrip is huge: 100 rows in strips of
    // 32 give 99 / 32 + 1 = 4.
    buffer.StripsPerImage = (buffer.ImageLength - 1) / buffer.RowsPerStrip + 1;
    buffer.BytesPerPixel = buffer.SamplesPerPixel == 3 ? 4 : buffer.SamplesPerPixel;
    if (buffer.Compression == tiff_modified_huffman) {
        buffer.BitsPerPixel = 1;
        return 0;
    }
    if (buffer.BitsPerSample.size() < buffer.SamplesPerPixel) return 1;
    unsigned bits = 0;
    for (int sample = 0; sample < buffer.SamplesPerPixel; sample++) {
        // tf_decompress1_bitmap takes a sample from two bytes and stores it in one, which works up
        // to 8 bits.
        if (buffer.BitsPerSample[sample] < 1 || buffer.BitsPerSample[sample] > 8) return 1;
        bits += buffer.BitsPerSample[sample];
    }
    buffer.BitsPerPixel = static_cast<std::uint16_t>(bits);
    return tf_pixel_length(bits);
}

int tiff_read_uncompr_bitmap(const tiff_input &file, tiff_buffer &buffer) {
    // Rows fill whole bytes: 10 pixels of 1 bit take 2.
    const std::size_t row_bytes = (std::size_t{buffer.ImageWidth} * buffer.BitsPerPixel + 7) / 8;
    const bool is_packed = buffer.Compression == tiff_packbits;
    std::vector<strip> strips;
    // Two PackBits bytes give at most 128, which makes 64 for each.
    if (find_strips(file, buffer, row_bytes, is_packed ? 64 : 1, strips)) return 1;
    if (tf_alloc_image_memory(buffer)) return 1;

    std::string unpacked;
    for (const strip &strip : strips) {
        if (is_packed && unpack_bits(strip.data, strip.rows * row_bytes, unpacked)) return 1;
        const char *const rows = is_packed ? unpacked.data() : strip.data.data();
        for (std::uint32_t row = 0; row < strip.rows; row++)
            tf_decompress1_bitmap(rows + row * row_bytes, buffer, strip.first_row + row);
    }
    return 0;
}

int tiff_read_compr2_bitmap(const tiff_input &file, tiff_buffer &buffer) {
    constexpr std::uint64_t most_pixels_in_a_byte = 2000; // a run of 2560 takes 12 bits
    std::vector<strip> strips;
    // Both numbers count pixels here, not bytes: 2560 in 12 bits are about 1707 for each byte,
    // which is below the limit.
    if (find_strips(file, buffer, buffer.ImageWidth, most_pixels_in_a_byte, strips)) return 1;
    if (tf_alloc_image_memory(buffer)) return 1;

    for (const strip &strip : strips) {
        // One reader serves the whole strip, since a row's packed length is known only once it is
        // decoded.
        bit_reader bits(strip.data);
        for (std::uint32_t row = 0; row < strip.rows; row++)
            if (read_fax_row(bits, buffer.ImageWidth, pixel_places(buffer, strip.first_row + row, 1))) return 1;
    }
    return 0;
}
