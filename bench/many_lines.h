// 10,000 short lines all over a window, as the toolkit and as Xlib take them.
#pragma once
#include "toolkit_window.h"

#include <array>

struct many_lines {
    static constexpr int count = 10'000;
    std::vector<std::array<float, 3>> starts, ends;
    std::vector<XSegment> segments;

    // Where y runs up, the lowest row of the window is that of 1.
    many_lines(int width, int height, bool runs_up) {
        const auto row = [=](int y) { return static_cast<float>(runs_up ? height - y : y); };
        for (int i = 0; i < count; ++i) {
            const int x = i * 37 % width, y = i * 61 % height, to_x = (x + 40) % width, to_y = (y + 25) % height;
            starts.push_back({float(x), row(y), 0});
            ends.push_back({float(to_x), row(to_y), 0});
            segments.push_back({short(x), short(y), short(to_x), short(to_y)});
        }
    }

    void put_together(graph_window *window) const {
        window->functions.put_multi_line(window, points(starts), points(ends), nullptr, nullptr, count, 0);
    }
    void draw_segments(Display *display, Drawable drawable, GC gc) const {
        constexpr int at_once = 400;
        std::vector<XSegment> drawn = segments; // Xlib takes no constant ones
        for (int i = 0; i < count; i += at_once)
            XDrawSegments(display, drawable, gc, &drawn[i], at_once);
    }

private:
    static const float_point *points(const std::vector<std::array<float, 3>> &from) {
        return reinterpret_cast<const float_point *>(from.data());
    }
};
