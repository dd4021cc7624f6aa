// Makes small TIFF files.
#pragma once
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

// The number of values is also the count in the file. Two values of 16 bits still fit into the
// entry itself, three don't.
struct tiff_entry_text {
    int tag, type; // 3 for 16 bits, 4 for 32
    std::vector<std::uint32_t> values;
};

// The entries with their values, and the strips of pixels behind them.
inline std::string tiff_file(bool is_little_endian, std::vector<tiff_entry_text> entries,
                             const std::vector<std::string> &strips) {
    // Cuts the value into size bytes, lowest first for little endian and highest first otherwise.
    const auto number = [is_little_endian](std::uint32_t value, int size) {
        std::string bytes;
        for (int k = 0; k < size; k++)
            bytes += static_cast<char>(value >> 8 * (is_little_endian ? k : size - 1 - k));
        return bytes;
    };
    // The places of the strips aren't known yet, but their number is, and with it the size of the
    // directory. This entry has to stay last, as back() fills it in below.
    entries.push_back({273, 4, std::vector<std::uint32_t>(strips.size())});
    // The header takes 8 bytes, the count of entries 2, each entry 12 and the closing zero 4.
    // Longer values follow, then the pixels.
    std::size_t free_place = 8 + 2 + 12 * entries.size() + 4;
    for (const tiff_entry_text &entry : entries)
        if (const std::size_t bytes = entry.values.size() * (entry.type == 3 ? 2 : 4); bytes > 4) free_place += bytes;
    std::string pixels;
    for (std::size_t k = 0; k < strips.size(); k++) {
        entries.back().values[k] = static_cast<std::uint32_t>(free_place + pixels.size());
        pixels += strips[k];
    }

    std::string file = (is_little_endian ? "II" : "MM") + number(42, 2) + number(8, 4) + number(entries.size(), 2), far;
    std::size_t far_place = 8 + 2 + 12 * entries.size() + 4;
    for (const tiff_entry_text &entry : entries) {
        std::string values;
        for (const std::uint32_t value : entry.values)
            values += number(value, entry.type == 3 ? 2 : 4);
        file += number(entry.tag, 2) + number(entry.type, 2) + number(entry.values.size(), 4);
        // Has to move out the same values as were counted for free_place, or the strips would be
        // looked for at wrong places.
        if (values.size() > 4) {
            file += number(far_place, 4);
            far += values;
            far_place += values.size();
        } else {
            file += values.append(4 - values.size(), '\0');
        }
    }
    return file + number(0, 4) + far + pixels;
}

inline std::string tiff_file(bool is_little_endian, std::vector<tiff_entry_text> entries, const std::string &pixels) {
    return tiff_file(is_little_endian, std::move(entries), std::vector{pixels});
}
