// Pictures of virtual displays.
#pragma once
#include <cstdint>
#include <filesystem>
#include <vector>

struct screen_colour {
    std::uint8_t red, green, blue;
    friend bool operator==(const screen_colour &, const screen_colour &) = default;
};

struct picture_part {
    int x, y, width, height;
};

// What a display shows now, from the frame buffer file of a virtual X server (XWD format, version 7). Throws
// std::runtime_error when that can't be read or written.
class screen_picture {
public:
    explicit screen_picture(int frame_buffer);

    int width() const;
    int height() const;
    screen_colour at(int x, int y) const;
    friend bool operator==(const screen_picture &, const screen_picture &) = default;

    void save(const std::filesystem::path &png_file) const;
    void save(const std::filesystem::path &png_file, picture_part part) const; // what of it is on the display

private:
    std::uint32_t header(int field) const;
    std::vector<std::uint8_t> bytes;
};
