// PCX: a header of 128 bytes, then rows that consist of one line for each plane. A line holds the plane's bits of every
// pixel; all planes together make its value. Runs of equal bytes are packed, in nearly all files.
#include "browser/pictures/picture_readers.h"

#include "files/system/io.h"

#include <array>
#include <string>

namespace {

constexpr std::size_t header_size = 128, small_palette_place = 16, large_palette_size = 769;
constexpr int small_palette_colours = 16, large_palette_colours = 256, first_version_with_large_palette = 5;

struct pcx_header {
    explicit pcx_header(const std::string &file) {
        const auto byte = [&file](std::size_t place) { return static_cast<std::uint8_t>(file[place]); };
        const auto word = [byte](std::size_t place) { return byte(place) | byte(place + 1) << 8; };
        version = byte(1);
        says_packed = byte(2) != 0;
        bits = byte(3);
        width = word(8) - word(4) + 1;
        height = word(10) - word(6) + 1;
        planes = byte(65);
        line_bytes = static_cast<std::size_t>(word(66));
    }
    bool is_sound() const {
        const bool has_pixels = bits == 1 || bits == 2 || bits == 4 || bits == 8;
        return has_pixels && planes >= 1 && planes <= 4 && width <= static_cast<int>(line_bytes * 8 / bits);
    }
    int colour_bits() const { return bits * planes; }
    std::size_t row_bytes() const { return planes * line_bytes; }

    int version, bits, width, height, planes;
    bool says_packed;
    std::size_t line_bytes; // of one plane
};

// Some programs pack and don't say so. The size shows it.
bool is_packed(const std::string &file, const pcx_header &header) {
    const std::size_t unpacked = header_size + header.row_bytes() * header.height;
    return header.says_packed || (file.size() != unpacked && file.size() != unpacked + large_palette_size);
}

using grey_palette = std::array<std::uint8_t, 256>;

bool read_palette(const std::string &file, const pcx_header &header, grey_palette &palette) {
    palette.fill(255);
    const int colours = header.colour_bits() <= 8 ? 1 << header.colour_bits() : 0;
    if (colours == 2) palette[0] = 0;
    if (colours <= 2) return true;

    const bool is_small =
        (header.version < first_version_with_large_palette || header.planes >= 2) && colours <= small_palette_colours;
    constexpr char large_palette_mark = 12;
    const std::size_t mark = file.size() - large_palette_size;
    if (!is_small && (file.size() < header_size + large_palette_size || file[mark] != large_palette_mark)) return false;
    const auto *colour =
        reinterpret_cast<const std::uint8_t *>(file.data()) + (is_small ? small_palette_place : mark + 1);
    for (int k = 0; k < (is_small ? small_palette_colours : large_palette_colours); k++, colour += 3)
        palette[k] = grey_level(colour[0], colour[1], colour[2]);
    return true;
}

// Takes the bytes of row after row.
class pcx_rows {
public:
    pcx_rows(const std::string &file, bool is_packed) : file(file), is_packed(is_packed) {}

    // False when the file ends before the row is complete.
    bool read(std::string &row, std::size_t size) {
        row.clear();
        while (row.size() < size) {
            if (count == 0 && !read_run()) return false;
            const std::size_t taken = std::min(count, size - row.size());
            row.append(taken, value);
            count -= taken;
        }
        return true;
    }

private:
    bool read_run() {
        constexpr std::uint8_t run_mark = 0xC0;
        if (place == file.size()) return false;
        value = file[place++];
        count = 1;
        const auto byte = static_cast<std::uint8_t>(value);
        if (!is_packed || byte < run_mark) return true;
        if (place == file.size()) return false;
        count = byte - run_mark;
        value = file[place++];
        return true;
    }

    const std::string &file;
    const bool is_packed;
    std::size_t place = header_size, count = 0;
    char value = 0;
};

// The value that all planes together give a pixel; the first plane holds its lowest bits.
std::uint32_t pixel_value(const std::string &row, const pcx_header &header, int x) {
    const unsigned first_bit = static_cast<unsigned>(x * header.bits);
    const unsigned shift = 8 - header.bits - first_bit % 8, mask = (1u << header.bits) - 1;
    std::uint32_t value = 0;
    for (int plane = 0; plane < header.planes; plane++) {
        const auto byte = static_cast<std::uint8_t>(row[plane * header.line_bytes + first_bit / 8]);
        value |= (byte >> shift & mask) << plane * header.bits;
    }
    return value;
}

} // namespace

bool read_pcx_image(const char *path, grey_image &image, const rows_done &go_on) {
    constexpr char pcx_mark = 10;
    std::string file;
    if (!read_whole_file(path, file) || file.size() < header_size || file[0] != pcx_mark) return false;
    const pcx_header header(file);
    grey_palette palette;
    if (!header.is_sound() || !read_palette(file, header, palette)) return false;

    // Two packed bytes are at most 63. So a size that a damaged file claims doesn't fill the memory.
    if (header.height < 1 || header.row_bytes() * header.height > 32 * file.size()) return false;
    if (!image.set_size(header.width, header.height)) return false;

    pcx_rows rows(file, is_packed(file, header));
    std::string row;
    for (int y = 0; y < image.height && go_on(y); y++) {
        if (!rows.read(row, header.row_bytes())) return false;
        std::uint8_t *const pixels = image.row(y);
        for (int x = 0; x < image.width; x++) {
            const std::uint32_t value = pixel_value(row, header, x);
            pixels[x] = header.colour_bits() <= 8 ? palette[value]
                                                  : grey_level(value & 255, value >> 8 & 255, value >> 16 & 255);
        }
    }
    return true;
}
