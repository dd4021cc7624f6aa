// PCX pictures for tests.
#pragma once
#include <string>

struct pcx_layout {
    int width, height;
    int bits = 1, planes = 1; // of each pixel: bits in each plane
    int version = 5;
    bool is_packed = true;
    int left = 0, top = 0;
    int padding = 0; // bytes behind each line

    int line_bytes() const { return (width * bits + 7) / 8 + padding; }
};

// The palette in it is black. The lines follow.
inline std::string pcx_header(const pcx_layout &layout) {
    std::string header(128, '\0');
    const auto put = [&header](int place, int value) {
        header[place] = static_cast<char>(value);
        header[place + 1] = static_cast<char>(value >> 8);
    };
    header[0] = 10;
    header[1] = static_cast<char>(layout.version);
    header[2] = layout.is_packed;
    header[3] = static_cast<char>(layout.bits);
    put(4, layout.left);
    put(6, layout.top);
    put(8, layout.left + layout.width - 1);
    put(10, layout.top + layout.height - 1);
    header[65] = static_cast<char>(layout.planes);
    put(66, layout.line_bytes());
    return header;
}
