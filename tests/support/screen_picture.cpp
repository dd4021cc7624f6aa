#include "support/screen_picture.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <endian.h>
#include <png.h>
#include <stdexcept>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace {

// The numbers at the start of the file, all of them big-endian.
enum header_field {
    header_size = 0,
    picture_width = 4,
    picture_height = 5,
    bits_per_pixel = 11,
    bytes_per_line = 12,
    visual_class = 13,
    red_mask = 14,
    green_mask = 15,
    blue_mask = 16,
    colour_count = 19,
    field_count = 25
};
constexpr std::uint32_t true_colour = 4;

struct colour_entry {
    std::uint32_t pixel;
    std::uint16_t red, green, blue; // big-endian
    std::uint8_t flags, unused;
};

std::vector<std::uint8_t> whole_file(int fd) {
    struct stat status = {};
    fstat(fd, &status);
    std::vector<std::uint8_t> bytes(status.st_size);
    if (bytes.empty() || pread(fd, bytes.data(), bytes.size(), 0) != status.st_size)
        throw std::runtime_error("The display's frame buffer can't be read");
    return bytes;
}

std::uint8_t colour_part(std::uint32_t pixel, std::uint32_t mask) {
    return std::uint64_t{pixel & mask} * 255 / mask;
}

} // namespace

screen_picture::screen_picture(int frame_buffer) : bytes(whole_file(frame_buffer)) {}

std::uint32_t screen_picture::header(int field) const {
    std::uint32_t value;
    std::memcpy(&value, &bytes.at(field * sizeof value), sizeof value);
    return be32toh(value);
}

int screen_picture::width() const {
    return static_cast<int>(header(picture_width));
}

int screen_picture::height() const {
    return static_cast<int>(header(picture_height));
}

screen_colour screen_picture::at(int x, int y) const {
    const std::size_t colours = header(header_size), pixels = colours + header(colour_count) * sizeof(colour_entry);
    const std::size_t pixel_size = header(bits_per_pixel) / 8;
    std::uint32_t pixel = 0; // in the byte order of this machine, which runs the server too
    std::memcpy(&pixel, &bytes.at(pixels + y * header(bytes_per_line) + x * pixel_size), pixel_size);
    if (header(visual_class) == true_colour)
        return {colour_part(pixel, header(red_mask)), colour_part(pixel, header(green_mask)),
                colour_part(pixel, header(blue_mask))};
    colour_entry entry;
    std::memcpy(&entry, &bytes.at(colours + pixel * sizeof entry), sizeof entry);
    const auto high_byte = [](std::uint16_t part) { return std::uint8_t(be16toh(part) >> 8); };
    return {high_byte(entry.red), high_byte(entry.green), high_byte(entry.blue)};
}

void screen_picture::save(const std::filesystem::path &png_file) const {
    save(png_file, {0, 0, width(), height()});
}

void screen_picture::save(const std::filesystem::path &png_file, picture_part part) const {
    const int left = std::max(part.x, 0), right = std::min(part.x + part.width, width());
    const int top = std::max(part.y, 0), bottom = std::min(part.y + part.height, height());
    if (left >= right || top >= bottom) throw std::runtime_error("Nothing of it is on the display");
    std::vector<screen_colour> pixels;
    for (int y = top; y < bottom; y++)
        for (int x = left; x < right; x++)
            pixels.push_back(at(x, y));
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = right - left;
    image.height = bottom - top;
    image.format = PNG_FORMAT_RGB;
    if (!png_image_write_to_file(&image, png_file.c_str(), 0, pixels.data(), 0, nullptr))
        throw std::runtime_error("No picture in " + png_file.string() + ": " + image.message);
}
