/*
 * Gives a grey picture its size and its white ground, and turns colours into grey levels.
 */
#include "browser/pictures/grey_image.h"

#include "browser/pages/page_image.h"

#include <cmath>

bool grey_image::set_size(std::int64_t new_width, std::int64_t new_height) {
    constexpr std::int64_t most_pixels = 100'000'000;
    const auto is_usable = [](std::int64_t size) { return size >= 1 && size <= page_image_limit; };
    // Both sizes are tested before they are multiplied, so the product can't overflow.
    if (!is_usable(new_width) || !is_usable(new_height) || new_width * new_height > most_pixels) return false;
    width = static_cast<int>(new_width);
    height = static_cast<int>(new_height);
    pixels.assign(static_cast<std::size_t>(new_width * new_height), 255);
    return true;
}

std::uint8_t grey_level(int red, int green, int blue) {
    // The root of the mean square: 255, 0, 0 gives 147.
    return static_cast<std::uint8_t>(std::sqrt((red * red + green * green + blue * blue) / 3));
}
