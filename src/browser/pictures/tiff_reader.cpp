#include "browser/pictures/tiff_reader.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "browser/pictures/tiff_input.h"
#include "browser/pictures/tiff_pixels.h"
#include "browser/pictures/tiff_tags.h"
#include "files/system/io.h"

namespace {

constexpr std::uint16_t big_endian_mark = 0x4D4D, little_endian_mark = 0x4949, only_version = 42;
constexpr std::uint64_t most_pixels = 100'000'000;
constexpr int print_fields_mode = 8433;

std::unique_ptr<tiff_buffer> current;

// An entry of the directory. Its values stand in its last four bytes if they fit, and otherwise where these point.
struct tiff_entry {
    tiff_entry(const tiff_input &file, std::uint64_t place)
        : number(file.short_at(place)), type(file.short_at(place + 2)), count(file.long_at(place + 4)) {
        const std::uint64_t bytes = std::uint64_t{count} * value_size();
        values = bytes <= 4 ? place + 8 : file.long_at(place + 8);
        is_whole = file.holds(values, bytes);
    }
    unsigned value_size() const { return type == tiff_short ? 2 : 4; }
    std::uint32_t value(const tiff_input &file, std::uint32_t k = 0) const {
        return k < count ? file.number_at(values + std::uint64_t{k} * value_size(), value_size()) : 0;
    }

    std::uint16_t number, type;
    std::uint32_t count;
    std::uint64_t values;
    bool is_whole;
};

// How the values of an entry go to the different kinds of places. Active tags have numbers only.
struct entry_storing {
    const tiff_input &file;
    const tiff_entry &entry;
    tiff_buffer &buffer;

    template <class Number> void operator()(Number tiff_buffer::*place) const {
        buffer.*place = static_cast<Number>(entry.value(file));
    }
    template <class Number> void operator()(std::vector<Number> tiff_buffer::*place) const {
        (buffer.*place).resize(entry.count);
        for (std::uint32_t k = 0; k < entry.count; k++)
            (buffer.*place)[k] = static_cast<Number>(entry.value(file, k));
    }
    void operator()(std::string tiff_buffer::*) const {}
    void operator()(tiff_buffer::rational tiff_buffer::*) const {}
};

int read_entry(const tiff_input &file, const tiff_entry &entry, tiff_buffer &buffer) {
    const int index = tif_tag_index(entry.number);
    if (index < 0) return 0;
    const tiff_tag &tag = get_tags_address()[index];
    const bool fits = entry.type == tag.type || (entry.type == tiff_short && tag.type == tiff_long);
    if (!fits || !entry.is_whole) return 1;
    std::visit(entry_storing{file, entry, buffer}, tag.place);
    return 0;
}

void read_fill_order(tiff_input &file, const tiff_entry &entry) {
    constexpr std::uint16_t fill_order = 266, lowest_bit_first = 2;
    if (entry.number == fill_order) file.has_lowest_bit_first = entry.value(file) == lowest_bit_first;
}

int read_directory(tiff_input &file, tiff_buffer &buffer) {
    buffer.byte_order = file.short_at(0);
    if (buffer.byte_order != big_endian_mark && buffer.byte_order != little_endian_mark) return 1;
    file.is_little_endian = buffer.byte_order == little_endian_mark;
    buffer.vers_number = file.short_at(2);
    if (buffer.vers_number != only_version) return 1;

    constexpr std::uint64_t entry_size = 12;
    const std::uint64_t directory = file.long_at(4);
    const std::uint16_t count = file.short_at(directory);
    if (!file.holds(directory, 2 + count * entry_size)) return 1;
    for (std::uint64_t k = 0; k < count; k++) {
        const tiff_entry entry(file, directory + 2 + k * entry_size);
        if (read_entry(file, entry, buffer)) return 1;
        read_fill_order(file, entry);
    }
    if (buffer.BitsPerSample.empty()) buffer.BitsPerSample.assign(buffer.SamplesPerPixel, 1);
    return 0;
}

void print_fields(const tiff_buffer &buffer) {
    const auto print = [](const char *format, std::uint32_t value) { kov_printf(format, static_cast<int>(value)); };
    print("ImageLength: [%d]\n", buffer.ImageLength);
    print("ImageWidth: [%d]\n", buffer.ImageWidth);
    print("BitsPerPixel: [%d]\n", buffer.BitsPerPixel);
    print("PhotometricInterpretation: [%d]\n", buffer.PhotometricInterpretation);
    print("byte_order: [%X]\n", buffer.byte_order);
    print("vers_number: [%d]\n", buffer.vers_number);
    print("NewSybfileType: [%d]\n", buffer.NewSubfileType);
    print("BytesPerPixel: [%d]\n", buffer.BytesPerPixel);
    print("Compression: [%d]\n", buffer.Compression);
    print("StripsPerImage: [%d]\n", buffer.StripsPerImage);
    print("SamplesPerPixel: [%d]\n", buffer.SamplesPerPixel);
    print("RowsPerStrip: [%d]\n", buffer.RowsPerStrip);
    print("PlanarConfiguration: [%d]\n", buffer.PlanarConfiguration);
    print("GrayResponseUnit: [%d]\n", buffer.GrayResponseUnit);
    print("ResolutionUnit: [%d]\n", buffer.ResolutionUnit);
    print("Predictor: [%d]\n", buffer.Predictor);
    print("BitsPerSample: [%d]\n", buffer.BitsPerSample.empty() ? 0 : buffer.BitsPerSample[0]);
}

// For pixels with the lowest bit first. The bytes that pack them are turned round as well.
void turn_bytes_round(std::string &bytes) {
    for (char &byte : bytes) {
        unsigned turned = 0;
        for (int bit = 0; bit < 8; bit++)
            turned |= (static_cast<std::uint8_t>(byte) >> bit & 1u) << (7 - bit);
        byte = static_cast<char>(turned);
    }
}

using pixel_reader = int (*)(const tiff_input &file, tiff_buffer &buffer);

tiff_result choose_pixel_reader(const tiff_buffer &buffer, pixel_reader &reader) {
    const bool is_grey = buffer.PhotometricInterpretation <= tiff_black_is_zero;
    if (buffer.PhotometricInterpretation > tiff_palette) return tiff_unreadable;
    if (!is_grey && buffer.PlanarConfiguration != 1) {
        kov_printf("only contiguous planar config. supported \n");
        return tiff_unreadable;
    }
    const bool is_huffman = is_grey && buffer.Compression == tiff_modified_huffman;
    reader = is_huffman ? tiff_read_compr2_bitmap : tiff_read_uncompr_bitmap;
    const bool is_known = is_huffman || buffer.Compression == tiff_uncompressed || buffer.Compression == tiff_packbits;
    return is_known ? tiff_read : tiff_unsupported_compression;
}

tiff_result read_tiff(const char *path, tiff_buffer &buffer) {
    tiff_input file;
    if (!read_whole_file(path, file.bytes) || read_directory(file, buffer)) return tiff_unreadable;
    const bool has_sizes = tf_calc_remain_params(buffer) == 0;
    if (get_run_mode() == print_fields_mode) print_fields(buffer);
    if (std::uint64_t{buffer.ImageWidth} * buffer.ImageLength > most_pixels) return tiff_too_large;

    pixel_reader read_pixels;
    if (const tiff_result refusal = choose_pixel_reader(buffer, read_pixels)) return refusal;
    if (file.has_lowest_bit_first) turn_bytes_round(file.bytes); // only pixels are read from here on
    return has_sizes && read_pixels(file, buffer) == 0 ? tiff_read : tiff_unreadable;
}

} // namespace

tiff_result tifffile_buffer(const char *path) {
    current = std::make_unique<tiff_buffer>();
    const tiff_result result = read_tiff(path, *current);
    if (result != tiff_read) current.reset();
    return result;
}

const tiff_buffer *get_tbuff_ptr() {
    return current.get();
}

void rls_tiffbuffer() {
    current.reset();
}

std::unique_ptr<tiff_buffer> take_tiffbuffer() {
    return std::move(current);
}
