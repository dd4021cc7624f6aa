// Where the base window shows a basic colour alone, however dark.
#pragma once
#include "graphics/screen/x11/started_toolkit.h"

constexpr int red_byte = 0, green_byte = 1; // of a pixel

struct colored_area {
    int count = 0;       // of pixels
    double x = 0, y = 0; // the middle of them, from below

    colored_area(const started_toolkit &toolkit, int byte) {
        const std::vector<int> picture = toolkit.picture();
        const int width = toolkit.base->device->width, mask = 0xFF << 8 * byte;
        for (int i = 0; i < static_cast<int>(picture.size()); ++i) {
            if ((picture[i] & mask) >> 8 * byte < 20 || picture[i] & ~mask) continue;
            ++count;
            x += i % width;
            y += i / width;
        }
        x /= count;
        y /= count;
    }
};
