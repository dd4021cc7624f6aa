// The device functions that read pixels of a window, and put pictures into it.
#include "graphics/images.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "graphics/backends/shading.h"
#include "graphics/backends/x11/colours/colour_cache.h"
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/x11/pictures.h"
#include "graphics/colours.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace {

constexpr int failed = 100;

// A box of pixels whose y counts from the window's bottom, cut to the window.
struct area_from_below {
    int x0, y0, x1, y1;

    area_from_below(const window_info &info, const int *area)
        : x0(area ? std::max(area[0], 0) : 0), y0(area ? std::max(area[1], 0) : 0),
          x1(std::min(area ? area[2] : info.width - 1, info.width - 1)),
          y1(std::min(area ? area[3] : info.height - 1, info.height - 1)) {}
    bool is_empty() const { return x1 < x0 || y1 < y0; }
    int width() const { return x1 - x0 + 1; }
    int height() const { return y1 - y0 + 1; }
};

// Each pixel's number among the different ones, in the order in which they are met. There may be as many as pixels.
class pixel_numbers {
public:
    int number_of(std::uint32_t pixel) {
        if (!pixels.empty() && pixels[last] == pixel) return last; // most pixels are like their neighbours
        int *place = place_of(pixel);
        if (*place == free) {
            if (2 * pixels.size() >= places.size()) place = grow(pixel);
            *place = static_cast<int>(pixels.size());
            pixels.push_back(pixel);
        }
        return last = *place;
    }
    std::vector<std::uint32_t> pixels;

private:
    static constexpr int free = -1;

    // Where its number stands, or the free place for it: the next one behind that of its hash.
    int *place_of(std::uint32_t pixel) {
        constexpr std::uint32_t spread = 2654435769U; // the golden ratio: neighbours in colour go far apart
        std::size_t i = (pixel * spread) >> (32 - bits);
        while (places[i] != free && pixels[places[i]] != pixel)
            i = (i + 1) & (places.size() - 1);
        return &places[i];
    }
    int *grow(std::uint32_t pixel) {
        places.assign(std::size_t(1) << ++bits, free);
        for (std::size_t i = 0; i < pixels.size(); ++i)
            *place_of(pixels[i]) = static_cast<int>(i);
        return place_of(pixel);
    }

    int bits = 12;
    std::vector<int> places = std::vector<int>(std::size_t(1) << bits, free);
    int last = 0;
};

void store_colors(kovimage *image, const std::vector<std::uint32_t> &colors) {
    const int count = static_cast<int>(colors.size());
    if (count <= xar_largest_count(sizeof(int))) {
        image->format = image_of_indices;
        image->color_count = count;
        std::copy(colors.begin(), colors.end(), xar_alloc_or_extend(&image->colors, count, 256));
        return;
    }
    image->format = image_of_colors; // too many for a table
    for (int i = 0; i < image->data_count; ++i)
        image->pixels[i] = static_cast<int>(colors[image->pixels[i]]);
}

// The pixels that the bytes of a row stand for.
void look_up(const unsigned char *bytes, const std::uint32_t (&pixels)[256], std::vector<std::uint32_t> &row) {
    std::transform(bytes, bytes + row.size(), row.begin(), [&](unsigned char byte) { return pixels[byte]; });
}

// The window's picture, byte by byte. There is one at a time.
struct byte_reader {
    std::vector<unsigned char> bytes;
    std::size_t next = 0;

    bool start(const window_info &info) {
        bytes.clear();
        next = 0;
        XSync(info.display, False);
        if (!x_is_viewable(info)) return false;
        x_picture picture(info, info.width, info.height);
        if (!picture || !picture.read(0, 0)) return false;
        std::vector<std::uint32_t> row(info.width);
        for (int y = 0; y < info.height; ++y) {
            picture.get_row(0, y, row);
            add(info, row);
        }
        return true;
    }

    void add(const window_info &info, std::vector<std::uint32_t> &row) {
        if (!info.resources->has_true_pixels()) {
            bytes.insert(bytes.end(), row.begin(), row.end());
            return;
        }
        x_colors_of_pixels(info, row.data(), static_cast<int>(row.size()));
        for (const std::uint32_t color : row)
            bytes.insert(bytes.end(), {static_cast<unsigned char>(color), static_cast<unsigned char>(color >> 8),
                                       static_cast<unsigned char>(color >> 16)});
    }
};

} // namespace

int x11_get_color_byte(graph_window *window, unsigned char *byte, int first) {
    static byte_reader reader;
    if (first && !reader.start(*window->device)) return 0;
    if (reader.next == reader.bytes.size()) {
        reader = {};
        return 0;
    }
    *byte = reader.bytes[reader.next++];
    return 1;
}

int x11_put_image_to_window(graph_window *window, const image *picture, const int *area, const int *offset) {
    const window_info &info = *window->device;
    const int left = std::max({area[0], 0, area[0] - offset[0]}), top = std::max({area[1], 0, area[1] - offset[1]});
    const int right = std::min({area[2], info.width, area[0] - offset[0] + picture->columns});
    const int bottom = std::min({area[3], info.height, area[1] - offset[1] + picture->rows});
    if (right <= left || bottom <= top || !picture->pixels_8) return 0;
    x_picture drawn(info, right - left, bottom - top);
    if (!drawn) return 0;

    const std::span<const int> colors = xar_elements(picture->translation);
    std::uint32_t pixels[256];
    for (int value = 0; value < 256; ++value) {
        const int color = value < static_cast<int>(colors.size()) ? colors[value] : int(color_background);
        pixels[value] = x_get_cache_color_index(info.resources, color);
    }
    std::vector<std::uint32_t> row(drawn.width);
    for (int y = top; y < bottom; ++y) {
        const std::size_t source = std::size_t(y - area[1] + offset[1]) * picture->columns + left - area[0] + offset[0];
        look_up(picture->pixels_8 + source, pixels, row);
        drawn.set_row(0, y - top, row);
    }
    drawn.put(left, top);
    return 0;
}

int x11_window_bitmap_read(graph_window *window, const int *area, kovimage *image) {
    const window_info &info = *window->device;
    release_kovimage(image);
    XFlush(info.display);
    if (!x_is_viewable(info)) return failed;
    const area_from_below part(info, area);
    if (part.is_empty()) return 0;
    const int width = part.width(), height = part.height();
    x_picture picture(info, width, height);
    if (!picture || !picture.read(part.x0, info.height - part.y1 - 1)) return failed;

    image->pixels = static_cast<int *>(getmem(sizeof(int) * width * height));
    if (!image->pixels) return failed;
    image->width = width;
    image->height = height;
    image->x2 = width - 1;
    image->y2 = height - 1;
    image->data_count = width * height;
    pixel_numbers numbers;
    std::vector<std::uint32_t> row(width);
    for (int y = 0; y < height; ++y) {
        picture.get_row(0, y, row);
        std::ranges::transform(row, image->pixels + (height - 1 - y) * width,
                               [&](std::uint32_t pixel) { return numbers.number_of(pixel); });
    }
    x_colors_of_pixels(info, numbers.pixels.data(), static_cast<int>(numbers.pixels.size()));
    store_colors(image, numbers.pixels);
    return 0;
}

int x11_window_bitmap_write(graph_window *window, const kovimage *image, int x, int y, const int *area) {
    const window_info &info = *window->device;
    if (!x_is_viewable(info)) return failed;
    const int x0 = area ? std::max(area[0], 0) : 0, y0 = area ? std::max(area[1], 0) : 0;
    const int columns =
        std::min((area ? std::min(area[2], image->width - 1) : image->width - 1) - x0 + 1, info.width - x);
    const int rows =
        std::min((area ? std::min(area[3], image->height - 1) : image->height - 1) - y0 + 1, info.height - y);
    if (x < 0 || y < 0 || columns <= 0 || rows <= 0) return 0;
    x_picture drawn(info, columns, rows);
    if (!drawn) return failed;

    std::vector<std::uint32_t> table(image->format == image_of_indices ? image->color_count : 0);
    std::transform(image->colors, image->colors + table.size(), table.begin(),
                   [&](int color) { return x_pixel_of_color(info, color); });
    const auto pixel_of = [&](int value) {
        if (image->format != image_of_indices) return x_pixel_of_color(info, value);
        return static_cast<std::size_t>(value) < table.size() ? table[value] : 0;
    };
    std::vector<std::uint32_t> pixels(columns);
    for (int row = 0; row < rows; ++row) {
        const int *const values = &image->pixels[(y0 + row) * image->width + x0];
        std::transform(values, values + columns, pixels.begin(), pixel_of);
        drawn.set_row(0, rows - 1 - row, pixels);
    }
    drawn.put(x, info.height - y - rows);
    return 0;
}

// The shaded picture, or the part of it that was uncovered.
int x11_bitmap(graph_window *window, const int *area) {
    constexpr int no_picture = 157;
    const window_info &info = *window->device;
    const window_bitmap &raster = window->bitmap;
    if (!raster.rows) return 0;
    int x0 = 0, y0 = 0, x1 = raster.column_count - 1, y1 = raster.row_count - 1;
    if (info.exposed.width && info.exposed.height) {
        x0 = info.exposed.x;
        y0 = info.exposed.y;
        x1 = std::min(x1, x0 + info.exposed.width - 1);
        y1 = std::min(y1, y0 + info.exposed.height - 1);
    } else if (area) {
        x0 = std::max(area[0], 0);
        y0 = std::max(area[1], 0);
        x1 = std::min(x1, area[2]);
        y1 = std::min(y1, area[3]);
    }
    x1 = std::min(x1, info.width - 1);
    y1 = std::min(y1, info.height - 1);
    if (x1 < x0 || y1 < y0 || !x_is_viewable(info)) return 0;
    x_picture drawn(info, x1 - x0 + 1, y1 - y0 + 1);
    if (!drawn) return no_picture;
    int colors[256] = {};
    form_bitmap_color_trans(window, get_color_index, colors);
    std::uint32_t pixels[256];
    std::ranges::copy(colors, pixels);
    std::vector<std::uint32_t> row(drawn.width);
    for (int y = y0; y <= y1; ++y) {
        look_up(raster.rows[y] + x0, pixels, row);
        drawn.set_row(0, y - y0, row);
    }
    drawn.put(x0, y0);
    return 0;
}
