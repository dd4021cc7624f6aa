// Pixels on their way from and to a window. On the server's own machine they go through shared memory.
#pragma once
#include "graphics/backends/x_device.h"

#include <cstdint>
#include <span>

#include <X11/extensions/XShm.h>

// Memory that the server sees, too.
struct shared_memory {
    XShmSegmentInfo segment{};
    std::size_t size = 0;
};

class x_picture {
public:
    static constexpr int most_pixels = 1 << 26; // no screen is as large

    x_picture(const window_info &info, int width, int height); // false when it can't be made, or is far too large
    ~x_picture();
    x_picture(const x_picture &) = delete;
    explicit operator bool() const { return image; }

    const int width, height;

    // The window's pixels from here on. Parts that lie off the screen or under other windows are undefined.
    bool read(int x, int y);
    void put(int x, int y);              // with the drawing context
    void put_rows(int first, int count); // to where they are in the window

    // Pixels beside each other, from here on to the right.
    void get_row(int x, int y, std::span<std::uint32_t> pixels) const;
    void set_row(int x, int y, std::span<const std::uint32_t> pixels);

private:
    bool make_shared();
    bool make_plain();
    bool read_from(Drawable source, int x, int y);
    void put_part(int from_row, int rows, int x, int y);
    template <class Pixel> Pixel *at(int x, int y) const {
        return reinterpret_cast<Pixel *>(image->data + std::size_t(y) * image->bytes_per_line) + x;
    }

    const window_info &info;
    XImage *image = nullptr;
    shared_memory shared; // of size 0 where the image has its own memory
};

// Frees what is kept for the next picture. The display is still open.
void x_forget_pictures();

// Red, green and blue of pixels, each a byte, red in the low one.
void x_colors_of_pixels(const window_info &info, std::uint32_t *pixels, int count);
std::uint32_t x_pixel_of_color(const window_info &info, std::uint32_t color);

bool x_is_viewable(const window_info &info);
