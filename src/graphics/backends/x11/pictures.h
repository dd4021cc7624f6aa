// Pixels on their way from and to a window. On the server's own machine they go through shared memory.
#pragma once
#include "graphics/backends/x_device.h"

#include <cstdint>
#include <span>

#include <X11/extensions/XShm.h>

class x_picture {
public:
    x_picture(const window_info &info, int width, int height); // false when it can't be made
    ~x_picture();
    x_picture(const x_picture &) = delete;
    explicit operator bool() const { return image; }

    const int width, height;

    // The window's pixels from here on. Parts that lie off the screen or under other windows are undefined.
    bool read(int x, int y);
    void put(int x, int y);              // with the drawing context
    void put_rows(int first, int count); // to where they are in the window

    std::uint32_t get(int x, int y) const;
    void set(int x, int y, std::uint32_t pixel);
    void set_row(int x, int y, std::span<const std::uint32_t> pixels);

private:
    bool make_shared();
    bool make_plain();
    void put_part(int from_row, int rows, int x, int y);
    char *at(int x, int y) const { return image->data + y * image->bytes_per_line + x * image->bits_per_pixel / 8; }

    const window_info &info;
    XImage *image = nullptr;
    XShmSegmentInfo segment{};
    bool is_shared = false;
};

// Red, green and blue of pixels, each a byte, red in the low one.
void x_colors_of_pixels(const window_info &info, std::uint32_t *pixels, int count);
std::uint32_t x_pixel_of_color(const window_info &info, std::uint32_t color);

bool x_is_viewable(const window_info &info);
