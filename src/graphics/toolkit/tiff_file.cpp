#include "graphics/tiff_file.h"

#include "base/text_conversions.h"
#include "files/system/file_replacement.h"
#include "files/system/io.h"
#include "graphics/images.h"
#include "graphics/toolkit/picture_colours.h"
#include "graphics/window_calls.h"

#include <array>
#include <string>
#include <unistd.h>

namespace {

constexpr int color_map_length = 768;
constexpr std::uint32_t directory_start = 8, entry_size = 12;

enum field_type { type_short = 3, type_long = 4 };
enum photometric { rgb = 2, palette = 3 };

struct size_in_pixels {
    std::uint32_t width, height;
};
size_in_pixels size_of(graph_window *window) {
    const double *const seen = retrieve_pixel_outline(window);
    const auto length = [=](int axis) { return static_cast<std::uint32_t>(seen[axis + 3] - seen[axis] + 0.5); };
    return {length(0), length(1)};
}

void append(std::string *out, std::uint32_t number, int bytes) { // the largest byte first
    for (int shift = 8 * (bytes - 1); shift >= 0; shift -= 8)
        out->push_back(static_cast<char>(number >> shift));
}

// A single short value stands in the first half of its field.
void append_entry(std::string *out, int tag, field_type type, std::uint32_t count, std::uint32_t value) {
    append(out, tag, 2);
    append(out, type, 2);
    append(out, count, 4);
    append(out, type == type_short && count == 1 ? value << 16 : value, 4);
}

std::string header_of(size_in_pixels size, std::uint32_t pixel_bytes) {
    std::array<std::uint16_t, color_map_length> colors;
    const bool has_map = !get_tif_colormap(colors.data());
    const int samples = has_map ? 1 : 3, entries = has_map ? 12 : 11;
    const std::uint32_t values = directory_start + 2 + entries * entry_size + 4;
    const std::uint32_t pixels = values + 2 * (has_map ? color_map_length : samples);

    std::string out = "MM";
    append(&out, 42, 2);
    append(&out, directory_start, 4);
    append(&out, entries, 2);
    append_entry(&out, 254, type_long, 1, 0); // NewSubfileType
    append_entry(&out, 256, type_long, 1, size.width);
    append_entry(&out, 257, type_long, 1, size.height);
    append_entry(&out, 258, type_short, samples, has_map ? 8 : values); // BitsPerSample
    append_entry(&out, 259, type_short, 1, 1);                          // Compression: none
    append_entry(&out, 262, type_short, 1, has_map ? palette : rgb);
    append_entry(&out, 273, type_long, 1, pixels); // StripOffsets
    append_entry(&out, 277, type_short, 1, samples);
    append_entry(&out, 279, type_long, 1, pixel_bytes); // StripByteCounts
    append_entry(&out, 284, type_short, 1, 1);          // PlanarConfiguration
    append_entry(&out, 317, type_short, 1, 1);          // Predictor: none
    if (has_map) append_entry(&out, 320, type_short, color_map_length, values);
    append(&out, 0, 4); // no further directory
    if (has_map)
        for (const std::uint16_t part : colors)
            append(&out, part, 2);
    else
        for (int i = 0; i < samples; ++i)
            append(&out, 8, 2);
    return out;
}

std::string read_pixels(graph_window *window) {
    std::string pixels;
    unsigned char byte;
    for (int first = 1; get_color_byte(window, &byte, first); first = 0)
        pixels.push_back(static_cast<char>(byte));
    return pixels;
}

} // namespace

int get_tif_colormap(std::uint16_t *values) {
    constexpr int direct_color = 100;
    if (get_direct_mode()) return direct_color;
    get_colors_array(values);
    return 0;
}

int write_uncompr_bitmap(std::FILE *file) {
    const std::string pixels = read_pixels(get_current_window_address());
    return std::fwrite(pixels.data(), 1, pixels.size(), file) != pixels.size();
}

// Some windows, such as hidden ones, can't hand out their pixels.
int window_to_tifffile(const wchar_t *path) {
    graph_window *const window = get_current_window_address();
    const size_in_pixels size = size_of(window);
    const std::string pixels = read_pixels(window);
    const std::size_t wanted = std::size_t{size.width} * size.height * (get_direct_mode() ? 3 : 1);
    if (pixels.empty() || pixels.size() != wanted) return 1;
    const std::string contents = header_of(size, static_cast<std::uint32_t>(wanted)) + pixels;

    file_replacement file(to_narrow(path).c_str());
    if (file.fd == -1) return 1;
    const bool written = write_all(file.fd, contents.data(), contents.size());
    const bool closed = close(file.fd) == 0;
    return !(written && closed && file.finish());
}
