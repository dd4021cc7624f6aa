// A picture as page images need it: one grey level for each pixel.
#pragma once
#include <cstdint>
#include <vector>

struct grey_image {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels; // row after row from the top; 0 is black, 255 white

    // False when no page can have this size.
    bool set_size(std::int64_t new_width, std::int64_t new_height);
    std::uint8_t *row(int y) { return pixels.data() + std::size_t(y) * std::size_t(width); }
};

std::uint8_t grey_level(int red, int green, int blue);
