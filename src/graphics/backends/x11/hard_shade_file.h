// Shaded pictures in files, from which they come back without being shaded again, also on another kind of visual. All
// numbers are stored with the low byte first. x_device.h has the calls that save and restore them.
#pragma once

#include <cstdint>
#include <vector>

// The colour of a target colour map that is nearest to another one, by its pixel.
struct map_color {
    std::uint32_t pixel;
    int red, green, blue; // 0 to 255
};
std::uint32_t best_pseudo(const std::vector<map_color> &colors, int red, int green, int blue);
