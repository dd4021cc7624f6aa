#include "graphics/backends/x11/hard_shade_file.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/backends/x11/pictures.h"
#include "graphics/backends/x11/resources.h"
#include "graphics/backends/x_device.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <vector>

#include <unistd.h>

namespace {

constexpr int header_size = 28, version = 100, most_colors = 256, longest_run = 255;

struct file_header {
    std::uint32_t size, version, width, height, depth, visual_class, color_count;
};
static_assert(sizeof(file_header) == header_size);

// --- the colours of a window ---

struct window_colors {
    const XVisualInfo *visual;
    std::vector<map_color> colors;

    bool is_indexed() const { return visual->c_class == PseudoColor; }

    // Of a pixel whose primaries are looked up one by one.
    std::array<int, 3> primaries_of(unsigned long pixel) const {
        const auto part = [&](unsigned long mask) {
            const std::size_t index = mask ? (pixel & mask) >> std::countr_zero(mask) : 0;
            return colors[std::min(index, colors.size() - 1)];
        };
        return {part(visual->red_mask).red, part(visual->green_mask).green, part(visual->blue_mask).blue};
    }
};

// Each primary counts up by itself, and starts again beyond its mask.
unsigned long pixel_of_entry(const XVisualInfo &visual, unsigned long index) {
    if (visual.c_class == PseudoColor) return index;
    unsigned long pixel = 0;
    for (const unsigned long mask : {visual.red_mask, visual.green_mask, visual.blue_mask})
        if (mask) pixel |= index << std::countr_zero(mask) & mask;
    return pixel;
}

bool is_supported(const XVisualInfo &visual) {
    return visual.c_class == PseudoColor || visual.c_class == TrueColor || visual.c_class == DirectColor;
}

// Hard shades also go into windows that the toolkit has no record of.
class shaded_window {
public:
    shaded_window(Display *display, Window window) {
        info.display = display;
        info.window = window;
        info.resources = &resources;
        if (!XGetWindowAttributes(display, window, &attributes)) return;
        info.width = attributes.width;
        info.height = attributes.height;
        resources.visual = x_visual_with_id(display, XVisualIDFromVisual(attributes.visual));
        contexts.entries[gc_drawing].gc = XCreateGC(display, window, 0, nullptr);
    }
    ~shaded_window() {
        delete resources.visual;
        if (const GC gc = contexts[gc_drawing]) XFreeGC(info.display, gc);
    }
    shaded_window(const shaded_window &) = delete;

    bool is_there() const { return resources.visual; }
    const XVisualInfo &visual() const { return *resources.visual; }

    XWindowAttributes attributes;
    window_info info;

private:
    gc_set contexts{};
    resource_set resources{nullptr, &contexts, nullptr, 0};
};

window_colors colors_of(const shaded_window &shown) {
    const XVisualInfo &visual = shown.visual();
    std::vector<XColor> entries(std::clamp(visual.colormap_size, 1, most_colors));
    for (std::size_t i = 0; i < entries.size(); ++i)
        entries[i].pixel = pixel_of_entry(visual, i);
    const XWindowAttributes &attributes = shown.attributes;
    const Colormap map = attributes.colormap ? attributes.colormap : XDefaultColormapOfScreen(attributes.screen);
    XQueryColors(shown.info.display, map, entries.data(), static_cast<int>(entries.size()));
    window_colors found{&visual, {}};
    for (const XColor &entry : entries)
        found.colors.push_back(
            {static_cast<std::uint32_t>(entry.pixel), entry.red >> 8, entry.green >> 8, entry.blue >> 8});
    return found;
}

// --- writing ---

class file_writer {
public:
    explicit file_writer(int file) : file(file) {}

    void add(unsigned char byte) { bytes.push_back(byte); }
    void add_long(std::uint32_t value) {
        for (int i = 0; i < 4; ++i)
            add(static_cast<unsigned char>(value >> 8 * i));
    }
    bool write_all() const {
        for (std::size_t done = 0; done < bytes.size();) {
            const ssize_t part = write(file, bytes.data() + done, bytes.size() - done);
            if (part <= 0) return false;
            done += part;
        }
        return true;
    }

private:
    const int file;
    std::vector<unsigned char> bytes;
};

void write_run(file_writer &out, const window_colors &colors, unsigned long pixel, int length) {
    for (; length > 0; length -= longest_run) {
        out.add(static_cast<unsigned char>(std::min(length, longest_run)));
        if (colors.is_indexed()) {
            out.add(static_cast<unsigned char>(pixel));
            continue;
        }
        for (const int primary : colors.primaries_of(pixel))
            out.add(static_cast<unsigned char>(primary));
    }
}

void write_runs(file_writer &out, const window_colors &colors, const x_picture &picture) {
    std::uint32_t pixel = 0;
    int length = 0;
    std::vector<std::uint32_t> row(picture.width);
    for (int y = 0; y < picture.height; ++y) {
        picture.get_row(0, y, row);
        for (const std::uint32_t next : row) {
            if (next != pixel && length) {
                write_run(out, colors, pixel, length);
                length = 0;
            }
            pixel = next;
            ++length;
        }
    }
    write_run(out, colors, pixel, length);
}

// --- reading ---

// All bytes behind the first table are stored through it. What the file no longer has is 0, and ends it.
class file_reader {
public:
    explicit file_reader(int file) : file(file) {
        unsigned char table[256] = {};
        if (!read_plain(table, sizeof table)) return;
        for (int i = 0; i < 256; ++i)
            meaning[table[i]] = static_cast<unsigned char>(i);
    }

    unsigned char next() {
        if (place == length && !fill()) return 0;
        return meaning[buffer[place++]];
    }
    std::uint32_t next_long() {
        std::uint32_t value = 0;
        for (int i = 0; i < 4; ++i)
            value |= static_cast<std::uint32_t>(next()) << 8 * i;
        return value;
    }
    bool has_ended() const { return is_over; }

private:
    bool read_plain(unsigned char *out, std::size_t size) {
        for (std::size_t done = 0; done < size;) {
            const ssize_t part = read(file, out + done, size - done);
            if (part <= 0) return !(is_over = true);
            done += part;
        }
        return true;
    }
    bool fill() {
        const ssize_t part = is_over ? 0 : read(file, buffer.data(), buffer.size());
        place = length = 0;
        if (part <= 0) return !(is_over = true);
        length = part;
        return true;
    }

    const int file;
    unsigned char meaning[256] = {};
    std::array<unsigned char, 32768> buffer;
    std::size_t place = 0, length = 0;
    bool is_over = false;
};

file_header read_header(file_reader &in) {
    file_header header;
    for (std::uint32_t *const value : {&header.size, &header.version, &header.width, &header.height, &header.depth,
                                       &header.visual_class, &header.color_count})
        *value = in.next_long();
    return header;
}

// Finds pixels of the target for stored colours.
class pixel_finder {
public:
    explicit pixel_finder(const window_colors &target) : target(target) {
        if (target.is_indexed()) return;
        const XVisualInfo &visual = *target.visual;
        fill(red, &map_color::red, visual.red_mask);
        fill(green, &map_color::green, visual.green_mask);
        fill(blue, &map_color::blue, visual.blue_mask);
    }

    std::uint32_t find(int r, int g, int b) {
        if (!target.is_indexed()) return red[r] | green[g] | blue[b];
        const int wanted = r | g << 8 | b << 16; // runs of a picture repeat their colours
        if (last_color != wanted) last_pixel = best_pseudo(target.colors, r, g, b);
        last_color = wanted;
        return last_pixel;
    }

private:
    using table = std::array<std::uint32_t, 256>;

    void fill(table &out, int map_color::*primary, unsigned long mask) const {
        out.fill(0);
        for (int wanted = 0; wanted < 256; ++wanted) {
            const map_color *best = nullptr;
            for (const map_color &color : target.colors)
                if (color.*primary >= wanted && (!best || color.*primary < best->*primary)) best = &color;
            if (best) out[wanted] = static_cast<std::uint32_t>(best->pixel & mask);
        }
    }

    const window_colors &target;
    table red, green, blue;
    int last_color = -1;
    std::uint32_t last_pixel = 0;
};

struct stored_colors {
    std::array<std::uint32_t, most_colors> pixels;

    stored_colors(file_reader &in, std::uint32_t count, pixel_finder &finder) {
        for (int i = 0; i < most_colors; ++i)
            pixels[i] = finder.find(i, i, i);
        for (std::uint32_t i = 0; i < count && !in.has_ended(); ++i) {
            in.next_long();
            const int r = in.next_long() & 0xFF, g = in.next_long() & 0xFF, b = in.next_long() & 0xFF;
            if (i < most_colors) pixels[i] = finder.find(r, g, b);
        }
    }
};

Window make_window(Display *display, const file_header &header) {
    constexpr std::uint32_t largest = 32767;
    XSetWindowAttributes attributes;
    attributes.override_redirect = True;
    const Window window =
        XCreateWindow(display, XDefaultRootWindow(display), 10, 10, std::clamp(header.width, 1U, largest),
                      std::clamp(header.height, 1U, largest), 5, CopyFromParent, InputOutput, CopyFromParent,
                      CWOverrideRedirect, &attributes);
    XMapWindow(display, window);
    XSync(display, False);
    return window;
}

// Answers how many rows there are.
int read_runs(file_reader &in, const file_header &header, const stored_colors &stored, pixel_finder &finder,
              x_picture *picture) {
    std::uint32_t pixel = 0;
    int left = 0;
    std::vector<std::uint32_t> row(picture->width);
    int y = 0;
    for (; y < picture->height && !in.has_ended(); ++y) {
        for (std::uint32_t &out : row) {
            while (!left && !in.has_ended()) { // a run of length 0 has a colour, too
                left = in.next();
                if (header.visual_class == PseudoColor) {
                    pixel = stored.pixels[in.next()];
                } else {
                    const int r = in.next(), g = in.next(), b = in.next();
                    pixel = finder.find(r, g, b);
                }
            }
            out = pixel ? pixel : 1;
            if (left) --left;
        }
        picture->set_row(0, y, row);
    }
    return y;
}

constexpr int refused = 1;

int show_stored(file_reader &in, const file_header &header, Display *display, Window window) {
    const shaded_window shown(display, window);
    const auto is_size = [](std::uint32_t stored, int size) { return stored == static_cast<std::uint32_t>(size); };
    if (!shown.is_there() || !is_supported(shown.visual()) || !is_size(header.width, shown.info.width) ||
        !is_size(header.height, shown.info.height))
        return refused;

    const window_colors target = colors_of(shown);
    pixel_finder finder(target);
    const stored_colors stored(in, header.color_count, finder);
    x_picture picture(shown.info, shown.info.width, shown.info.height);
    if (in.has_ended() || !picture) return refused;
    picture.put_rows(0, read_runs(in, header, stored, finder, &picture));
    return 0;
}

} // namespace

std::uint32_t best_pseudo(const std::vector<map_color> &colors, int red, int green, int blue) {
    const auto distance = [&](const map_color &color) {
        return std::abs(color.red - red) + std::abs(color.green - green) + std::abs(color.blue - blue);
    };
    return std::ranges::min_element(colors, {}, distance)->pixel;
}

// 1, or 0 when the picture couldn't be read or written.
int x11_hard_shade_save(int file, Display *display, Window window) {
    const shaded_window shown(display, window);
    if (!shown.is_there()) return 0;
    if (!is_supported(shown.visual())) return 1;
    const int width = shown.info.width, height = shown.info.height;
    x_picture picture(shown.info, width, height);
    if (!picture || !picture.read(0, 0)) return 0;
    const window_colors colors = colors_of(shown);

    file_writer out(file);
    for (int i = 0; i < 256; ++i)
        out.add(static_cast<unsigned char>(i));
    const std::size_t numbers[] = {header_size,
                                   version,
                                   static_cast<std::size_t>(width),
                                   static_cast<std::size_t>(height),
                                   static_cast<std::size_t>(shown.visual().depth),
                                   static_cast<std::size_t>(shown.visual().c_class),
                                   colors.colors.size()};
    for (const std::size_t number : numbers)
        out.add_long(static_cast<std::uint32_t>(number));
    for (const map_color &color : colors.colors) {
        out.add_long(color.pixel);
        for (const int primary : {color.red, color.green, color.blue})
            out.add_long(primary);
    }
    write_runs(out, colors, picture);
    return out.write_all();
}

int x11_hard_shade_restore(int file, Display *display, Window window) {
    file_reader in(file);
    const file_header header = read_header(in);
    if (in.has_ended() || header.size != header_size) return refused;
    if (window) return show_stored(in, header, display, window);
    const Window made = make_window(display, header);
    const int result = show_stored(in, header, display, made);
    if (result == refused) XDestroyWindow(display, made);
    return result;
}
