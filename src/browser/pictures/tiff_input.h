// The bytes of a TIFF file, whose numbers stand in the order that its first two bytes name.
#pragma once
#include <cstdint>
#include <string>

class tiff_input {
public:
    std::string bytes;
    bool is_little_endian = false, has_lowest_bit_first = false; // the second holds for pixels alone

    bool holds(std::uint64_t place, std::uint64_t size) const {
        return place <= bytes.size() && size <= bytes.size() - place;
    }

    // Of 2 or 4 bytes; 0 behind the end of the file.
    std::uint32_t number_at(std::uint64_t place, unsigned size) const {
        if (!holds(place, size)) return 0;
        std::uint32_t number = 0;
        for (unsigned k = 0; k < size; k++)
            number = number << 8 | static_cast<std::uint8_t>(bytes[place + (is_little_endian ? size - 1 - k : k)]);
        return number;
    }
    std::uint16_t short_at(std::uint64_t place) const { return static_cast<std::uint16_t>(number_at(place, 2)); }
    std::uint32_t long_at(std::uint64_t place) const { return number_at(place, 4); }
};
