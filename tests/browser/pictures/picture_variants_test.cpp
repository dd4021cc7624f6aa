// Random pictures, written in all variants of their formats, are read with the greys that went in.
#include "browser/pictures/fax_codes.h"
#include "browser/pictures/picture_readers.h"
#include "browser/pictures/tiff_buffer.h"
#include "pcx_files.h"
#include "support/memory_file.h"
#include "tiff_files.h"

#include <algorithm>
#include <random>

namespace {

// All random choices below draw from this one sequence, so one more draw anywhere changes the
// pictures that come after it.
std::mt19937 dice;

// Gives 0 to limit - 1. The limit has to be positive, since it is a divisor.
int below(int limit) {
    return static_cast<int>(dice() % static_cast<unsigned>(limit));
}
// A choice that is listed twice is twice as likely: of {1, 1, 3, 20, 150}, 1 comes in two of five
// draws.
template <class Choice> auto any(std::initializer_list<Choice> choices) {
    return choices.begin()[below(static_cast<int>(choices.size()))];
}

// The values of its pixels, in runs as they stand in pictures.
struct random_picture {
    // The width is 1 to largest_width and the height 1 to 9. Runs are laid over the picture as a
    // whole, so they may go on from one row into the next, and the last one may reach beyond width
    // * height, where at() isn't asked to look.
    random_picture(int largest_width, int bits) : width(1 + below(largest_width)), height(1 + below(9)) {
        while (std::ssize(values) < width * height)
            values.insert(values.end(), any({1, 1, 3, 20, 150}), dice() & ((1u << bits) - 1));
    }
    unsigned at(int x, int y) const { return values[y * width + x]; }

    int width, height;
    std::vector<unsigned> values;
};

// The highest of the count bits goes first. free_bits is the number of low bits still unused in
// the last byte; at 0 a new zero byte is begun, so that setting bits is enough. The value 5 in 3
// bits, put into an empty string, gives 0xA0 and leaves 5 bits free.
void append_bits(std::string &bytes, int &free_bits, unsigned value, int count) {
    for (int bit = count - 1; bit >= 0; bit--) {
        if (free_bits == 0) {
            bytes += '\0';
            free_bits = 8;
        }
        bytes.back() = static_cast<char>(bytes.back() | (value >> bit & 1) << --free_bits);
    }
}

// One row, of one plane or of all samples.
template <class Value> std::string packed_row(int width, int bits, Value value) {
    // A row starts with a byte of its own, and unused bits of its last byte stay zero.
    std::string row;
    int free_bits = 0;
    for (int x = 0; x < width; x++)
        append_bits(row, free_bits, value(x), bits);
    return row;
}

// Pieces that a packer may have found: runs of one byte, which may be longer than told, and different bytes.
template <class AddPiece> void each_run(std::string_view row, int longest, AddPiece add) {
    while (!row.empty()) {
        // When the whole rest is one run, find_first_not_of gives npos, which min turns into the
        // length of the rest.
        const std::size_t same = std::min(row.find_first_not_of(row[0]), row.size());
        // At least one byte is taken, so the loop ends. A long run may be cut into several pieces
        // at random.
        const std::size_t length = 1 + below(static_cast<int>(std::min<std::size_t>(same, longest)));
        add(row[0], static_cast<int>(length));
        row.remove_prefix(length);
    }
}

template <class Read>
void expect_greys(const std::string &file, const random_picture &picture, Read read,
                  const std::vector<std::uint8_t> &greys, const std::string &variant) {
    static const memory_file stored;
    stored.write(file);
    grey_image image;
    // A failed ASSERT leaves only this function. The callers go on, which is why the test at the
    // end asks HasFatalFailure.
    ASSERT_TRUE(read(stored.path.c_str(), image, [](int) { return true; })) << variant;
    ASSERT_EQ(std::pair(image.width, image.height), std::pair(picture.width, picture.height)) << variant;
    for (int y = 0; y < image.height; y++)
        for (int x = 0; x < image.width; x++) {
            const unsigned value = picture.at(x, y);
            // Without a table of greys, a value is a colour itself, with red in its lowest byte
            // and blue in its highest. Otherwise it is an index into the table.
            const int grey = greys.empty() ? grey_level(value & 255, value >> 8 & 255, value >> 16) : greys[value];
            ASSERT_EQ(image.row(y)[x], grey) << variant << ", pixel " << x << ' ' << y;
        }
}

// --- PCX ---

std::string random_colours(int count, std::vector<std::uint8_t> &greys) {
    // Colour k and its grey are made together, so the value k finds its grey at greys[k] if greys
    // was empty before.
    std::string colours;
    for (int k = 0; k < count; k++) {
        const int red = below(256), green = below(256), blue = below(256);
        colours += {static_cast<char>(red), static_cast<char>(green), static_cast<char>(blue)};
        greys.push_back(grey_level(red, green, blue));
    }
    return colours;
}

std::string packed_for_pcx(const std::string &row) {
    std::string packed;
    each_run(row, 63, [&packed](char byte, int length) {
        // A byte from 0xC0 up is a count in its low six bits, hence the longest run of 63. A
        // single pixel byte in that range needs a count as well, or it would be taken for one:
        // 0xC5 becomes C1 C5, while a single 0x05 stays as it is and three of them become C3 05.
        if (length > 1 || static_cast<std::uint8_t>(byte) >= 0xC0) packed += static_cast<char>(0xC0 + length);
        packed += byte;
    });
    return packed;
}

void check_pcx() {
    const auto [bits, planes] =
        any<std::pair<int, int>>({{1, 1}, {1, 2}, {1, 3}, {1, 4}, {2, 1}, {4, 1}, {8, 1}, {8, 3}});
    const random_picture picture(200, bits * planes);
    const pcx_layout layout = {.width = picture.width,
                               .height = picture.height,
                               .bits = bits,
                               .planes = planes,
                               .version = any({2, 5}),
                               .is_packed = below(2) == 1,
                               .left = below(9),
                               .top = below(9),
                               .padding = below(3)};
    std::string file = pcx_header(layout);
    for (int y = 0; y < picture.height; y++)
        for (int plane = 0; plane < planes; plane++) {
            // The lowest bits belong to plane 0. Bits of higher planes remain above the part, but
            // append_bits takes only as many as it is told. With three planes of 8 bits, 0x030201
            // is split into 1, 2 and 3.
            const auto part = [&](int x) { return picture.at(x, y) >> plane * bits; };
            std::string line = packed_row(picture.width, bits, part);
            // The bytes behind the pixels aren't zero, so that a reader that takes them for pixels
            // is noticed.
            line.resize(layout.line_bytes(), '\x55');
            // Lines are packed one by one, so no run crosses from one plane or row into the next.
            file += layout.is_packed ? packed_for_pcx(line) : line;
        }

    std::vector<std::uint8_t> greys;
    const int colour_bits = bits * planes;
    // Where the colours are depends on version and planes. One plane of 4 bits has 16 colours
    // within the header in version 2, but 256 behind the pixels in version 5, after a byte of
    // 0x0C. With 24 bits greys stays empty, which tells expect_greys to reckon from the value.
    if (colour_bits == 1)
        greys = {0, 255};
    else if (colour_bits <= 4 && (layout.version < 5 || planes > 1))
        file.replace(16, 48, random_colours(16, greys));
    else if (colour_bits <= 8)
        file += '\x0C' + random_colours(256, greys);
    expect_greys(file, picture, read_pcx_image, greys,
                 std::to_string(planes) + " planes of " + std::to_string(bits) +
                     (layout.is_packed ? " bits, packed" : " bits"));
}

// --- TIFF ---

std::string packed_for_tiff(const std::string &row) {
    std::string packed;
    // The count is written as 1 - length, so three equal bytes become FE and the byte, and a
    // single one becomes 0 and the byte. The longest run, 128, gives -127 and thus never the 0x80
    // that is skipped.
    each_run(row, 128, [&packed](char byte, int length) {
        if (below(9) == 0) packed += '\x80'; // says nothing
        packed += {static_cast<char>(1 - length), byte};
    });
    return packed;
}

void append_fax_code(std::string &row, int &free_bits, bool is_white, int run, bool ends_its_colour) {
    // Goes through the bit patterns from zero until find_fax_code knows one as the wanted run. The
    // pattern is longest_fax_code bits wide with the code at its upper end, so the rest is shifted
    // out. Nothing else ends the loop: the run must have a code.
    for (unsigned bits = 0;; bits++) {
        const fax_code code = find_fax_code(is_white, bits);
        if (code.bits == 0 || code.run != run || code.ends_its_colour != ends_its_colour) continue;
        return append_bits(row, free_bits, bits >> (longest_fax_code - code.bits), code.bits);
    }
}

std::string fax_row(const random_picture &picture, int y) {
    std::string row;
    int free_bits = 0;
    unsigned colour = 0;
    // Rows begin with white, which is the value 0. If the first pixel is 1, the first turn finds a
    // run of 0, writes it and only changes the colour.
    for (int x = 0; x < picture.width; colour = 1 - colour) {
        const int start = x;
        while (x < picture.width && picture.at(x, y) == colour)
            x++;
        const int run = x - start;
        // Longer runs take two codes: 150 is written as 128, which leaves the colour open, and 22,
        // which ends it. 64 needs the closing 0 too. Since pictures are at most 200 wide, one code
        // for the multiple of 64 is enough.
        if (run >= 64) append_fax_code(row, free_bits, colour == 0, run / 64 * 64, false);
        append_fax_code(row, free_bits, colour == 0, run % 64, true);
    }
    return row;
}

void turn_round(std::string &bytes) {
    for (char &byte : bytes) {
        std::string turned;
        int free_bits = 0;
        // Taking the lowest bit first puts it highest, so 0x01 becomes 0x80.
        for (int bit = 0; bit < 8; bit++)
            append_bits(turned, free_bits, byte >> bit, 1);
        byte = turned[0];
    }
}

void check_tiff() {
    const int meaning = any({tiff_white_is_zero, tiff_black_is_zero, tiff_rgb, tiff_palette});
    const bool is_rgb = meaning == tiff_rgb, has_lowest_bit_first = below(2);
    const std::uint32_t bits = is_rgb ? 8 : any({1, 2, 4, 8});
    // Fax codes know two colours only, so they are left to grey pictures of one bit.
    const bool may_be_fax = bits == 1 && meaning <= tiff_black_is_zero;
    const int packing = may_be_fax && below(2) ? tiff_modified_huffman : any({tiff_uncompressed, tiff_packbits});
    const random_picture picture(200, is_rgb ? 24 : static_cast<int>(bits));

    // May be one more than the picture has, so that a single strip that isn't full occurs too.
    const int rows_in_strip = 1 + below(picture.height + 1);
    std::vector<std::string> strips;
    for (int y = 0; y < picture.height; y++) {
        if (y % rows_in_strip == 0) strips.emplace_back();
        const auto value = [&](int x) { // red comes first
            // Red is in the lowest byte of the value but has to be written first, so red and blue
            // change places: 0x030201 becomes 0x010203.
            const unsigned all = picture.at(x, y);
            return is_rgb ? (all & 255) << 16 | (all & 0xFF00) | all >> 16 : all;
        };
        const std::string row = packed_row(picture.width, is_rgb ? 24 : static_cast<int>(bits), value);
        strips.back() += packing == tiff_uncompressed ? row
                         : packing == tiff_packbits   ? packed_for_tiff(row)
                                                      : fax_row(picture, y);
    }
    // Turned only after packing, because the order of bits concerns the bytes as stored, counts
    // and fax codes included.
    if (has_lowest_bit_first) std::ranges::for_each(strips, turn_round);

    std::vector<tiff_entry_text> entries = {
        {256, any({3, 4}), {static_cast<std::uint32_t>(picture.width)}},
        {257, any({3, 4}), {static_cast<std::uint32_t>(picture.height)}},
        {258, 3, std::vector<std::uint32_t>(is_rgb ? 3 : 1, bits)},
        {259, 3, {static_cast<std::uint32_t>(packing)}},
        {262, 3, {static_cast<std::uint32_t>(meaning)}},
        {266, 3, {has_lowest_bit_first ? 2u : 1u}},
        {277, 3, {is_rgb ? 3u : 1u}},
        {278, any({3, 4}), {static_cast<std::uint32_t>(rows_in_strip)}},
    };
    std::vector<std::uint8_t> greys;
    const int last = (1 << bits) - 1;
    if (meaning == tiff_palette) {
        // The map has all reds, then all greens, then all blues, in 16 bits each, of which the
        // greys use the upper 8. With one bit, colour 0 is made of the numbers 0, 2 and 4.
        std::vector<std::uint32_t> colours(3 * (last + 1));
        for (std::uint32_t &part : colours)
            part = dice() & 0xFFFF;
        for (int k = 0; k <= last; k++)
            greys.push_back(grey_level(colours[k] >> 8, colours[k + last + 1] >> 8, colours[k + 2 * (last + 1)] >> 8));
        entries.push_back({320, 3, colours});
    } else if (!is_rgb) {
        // Spreads the values over 0 to 255: with 4 bits, 5 becomes 85 if black is zero and 170 if
        // white is.
        for (int k = 0; k <= last; k++)
            greys.push_back(static_cast<std::uint8_t>((meaning == tiff_white_is_zero ? last - k : k) * 255 / last));
    }
    expect_greys(tiff_file(below(2), entries, strips), picture, read_tiff_image, greys,
                 std::to_string(bits) + " bits, meaning " + std::to_string(meaning) + ", packing " +
                     std::to_string(packing) + (has_lowest_bit_first ? ", lowest bit first" : ""));
}

} // namespace

TEST(PictureVariants, AllHaveTheGreysThatWentIn) {
    // A fixed seed makes a failure come again in the next run.
    dice.seed(1);
    for (int k = 0; k < 500 && !HasFatalFailure(); k++) {
        check_pcx();
        check_tiff();
    }
}
