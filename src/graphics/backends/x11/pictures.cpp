#include "graphics/backends/x11/pictures.h"

#include "graphics/backends/x11/colours/colour_cache.h"
#include "graphics/backends/x11/display.h"
#include "graphics/colours.h"
#include "graphics/toolkit.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <vector>

#include <sys/ipc.h>
#include <sys/shm.h>

namespace {

bool was_refused;

int note_refusal(Display *, XErrorEvent *) {
    was_refused = true;
    return 0;
}

// A server in another container says that it can, and refuses then.
bool attach(Display *display, XShmSegmentInfo *segment) {
    XSync(display, False);
    was_refused = false;
    const XErrorHandler handler = XSetErrorHandler(note_refusal);
    XShmAttach(display, segment);
    XSync(display, False);
    XSetErrorHandler(handler);
    return !was_refused;
}

bool may_share(Display *display) {
    static Display *asked;
    static bool answer;
    if (asked != display) {
        asked = display;
        answer = x_display_is_local(display) && XShmQueryExtension(display);
    }
    return answer;
}

struct channel {
    int shift, most;

    explicit channel(unsigned long mask)
        : shift(mask ? std::countr_zero(mask) : 0), most(static_cast<int>(mask >> shift)) {}
    int byte_of(unsigned long pixel) const {
        return most ? static_cast<int>(((pixel >> shift) & most) * 255 + most / 2) / most : 0;
    }
    unsigned long pixel_of(int byte) const { return static_cast<unsigned long>((byte * most + 127) / 255) << shift; }
};

struct channels {
    channel red, green, blue;

    explicit channels(const XVisualInfo &visual)
        : red(visual.red_mask), green(visual.green_mask), blue(visual.blue_mask) {}
};

} // namespace

x_picture::x_picture(const window_info &info, int width, int height) : width(width), height(height), info(info) {
    if (width <= 0 || height <= 0) return;
    if (!make_shared() && !make_plain()) return;
    image->byte_order = std::endian::native == std::endian::little ? LSBFirst : MSBFirst;
}

x_picture::~x_picture() {
    if (!image) return;
    if (is_shared) {
        XShmDetach(info.display, &segment);
        XSync(info.display, False);
        image->data = nullptr;
        shmdt(segment.shmaddr);
    }
    XDestroyImage(image);
}

bool x_picture::make_shared() {
    constexpr int worthwhile = 64 * 64; // pixels; smaller ones are sent sooner than shared
    if (width * height < worthwhile || !may_share(info.display)) return false;
    const XVisualInfo &visual = *info.resources->visual;
    image = XShmCreateImage(info.display, visual.visual, visual.depth, ZPixmap, nullptr, &segment, width, height);
    if (!image) return false;
    segment.shmid = shmget(IPC_PRIVATE, static_cast<std::size_t>(image->bytes_per_line) * height, IPC_CREAT | 0600);
    segment.shmaddr = segment.shmid < 0 ? nullptr : static_cast<char *>(shmat(segment.shmid, nullptr, 0));
    const bool is_mapped = segment.shmaddr && segment.shmaddr != reinterpret_cast<char *>(-1);
    is_shared = is_mapped && attach(info.display, &segment);
    if (segment.shmid >= 0) shmctl(segment.shmid, IPC_RMID, nullptr); // once nobody uses it any more
    if (is_shared) {
        image->data = segment.shmaddr;
        return true;
    }
    if (is_mapped) shmdt(segment.shmaddr);
    XDestroyImage(image);
    image = nullptr;
    return false;
}

bool x_picture::make_plain() {
    const XVisualInfo &visual = *info.resources->visual;
    image = XCreateImage(info.display, visual.visual, visual.depth, ZPixmap, 0, nullptr, width, height, 32, 0);
    if (!image) return false;
    image->data = static_cast<char *>(std::calloc(height, image->bytes_per_line));
    if (image->data) return true;
    XDestroyImage(image);
    image = nullptr;
    return false;
}

bool x_picture::read(int x, int y) {
    // X refuses to read parts that lie off the screen, but copies them.
    Display *const display = info.display;
    const Pixmap copy = XCreatePixmap(display, info.window, width, height, info.resources->visual->depth);
    XGCValues values;
    values.graphics_exposures = False;
    const GC gc = XCreateGC(display, copy, GCGraphicsExposures, &values);
    XCopyArea(display, info.window, copy, gc, x, y, width, height, 0, 0);
    const bool done = is_shared
                          ? XShmGetImage(display, copy, image, 0, 0, AllPlanes)
                          : XGetSubImage(display, copy, 0, 0, width, height, AllPlanes, ZPixmap, image, 0, 0) != 0;
    XFreeGC(display, gc);
    XFreePixmap(display, copy);
    return done;
}

void x_picture::put(int x, int y) {
    put_part(0, height, x, y);
}
void x_picture::put_rows(int first, int count) {
    put_part(first, count, 0, first);
}
void x_picture::put_part(int from_row, int rows, int x, int y) {
    Display *const display = info.display;
    const GC gc = info.gc(gc_drawing);
    if (is_shared) {
        XShmPutImage(display, info.window, gc, image, 0, from_row, x, y, width, rows, False);
        XSync(display, False); // the server reads the memory only now
    } else {
        XPutImage(display, info.window, gc, image, 0, from_row, x, y, width, rows);
        XFlush(display);
    }
}

std::uint32_t x_picture::get(int x, int y) const {
    const char *const place = at(x, y);
    switch (image->bits_per_pixel) {
    case 8:
        return static_cast<unsigned char>(*place);
    case 16: {
        std::uint16_t pixel;
        std::memcpy(&pixel, place, sizeof pixel);
        return pixel;
    }
    case 32: {
        std::uint32_t pixel;
        std::memcpy(&pixel, place, sizeof pixel);
        return pixel;
    }
    default:
        return static_cast<std::uint32_t>(XGetPixel(image, x, y));
    }
}

void x_picture::set(int x, int y, std::uint32_t pixel) {
    char *const place = at(x, y);
    switch (image->bits_per_pixel) {
    case 8:
        *place = static_cast<char>(pixel);
        break;
    case 16: {
        const std::uint16_t half = static_cast<std::uint16_t>(pixel);
        std::memcpy(place, &half, sizeof half);
        break;
    }
    case 32:
        std::memcpy(place, &pixel, sizeof pixel);
        break;
    default:
        XPutPixel(image, x, y, pixel);
    }
}

void x_picture::set_row(int x, int y, std::span<const std::uint32_t> pixels) {
    if (image->bits_per_pixel == 32)
        std::memcpy(at(x, y), pixels.data(), pixels.size_bytes());
    else
        for (const std::uint32_t pixel : pixels)
            set(x++, y, pixel);
}

void x_colors_of_pixels(const window_info &info, std::uint32_t *pixels, int count) {
    const resource_set &set = *info.resources;
    if (set.visual->c_class == TrueColor) {
        const channels split(*set.visual);
        std::transform(pixels, pixels + count, pixels, [&](std::uint32_t pixel) {
            return split.red.byte_of(pixel) | split.green.byte_of(pixel) << 8 | split.blue.byte_of(pixel) << 16;
        });
        return;
    }
    constexpr int most_at_once = 4096; // a request has an end
    std::vector<XColor> colors(std::min(count, most_at_once));
    for (int done = 0; done < count; done += most_at_once) {
        const int part = std::min(count - done, most_at_once);
        for (int i = 0; i < part; ++i)
            colors[i].pixel = pixels[done + i];
        XQueryColors(info.display, set.colors->standard.colormap, colors.data(), part);
        for (int i = 0; i < part; ++i)
            pixels[done + i] = colors[i].red >> 8 | (colors[i].green >> 8) << 8 | (colors[i].blue >> 8) << 16;
    }
}

std::uint32_t x_pixel_of_color(const window_info &info, std::uint32_t color) {
    const resource_set &set = *info.resources;
    if (set.visual->c_class == TrueColor) {
        const channels split(*set.visual);
        const int red = color & 0xFF, green = color >> 8 & 0xFF, blue = color >> 16 & 0xFF;
        return static_cast<std::uint32_t>(split.red.pixel_of(red) | split.green.pixel_of(green) |
                                          split.blue.pixel_of(blue));
    }
    if (set.has_true_pixels()) {
        const double rgb[] = {(color & 0xFF) / 255.0, (color >> 8 & 0xFF) / 255.0, (color >> 16 & 0xFF) / 255.0};
        return static_cast<std::uint32_t>(x_encode_pixval(&set, rgb));
    }
    const int index = kov_get_index_from_rgb(static_cast<int>(color));
    return x_get_cache_color_index(&set, index < 0 ? int(color_background) : index);
}

bool x_is_viewable(const window_info &info) {
    XWindowAttributes attributes;
    return info.window && XGetWindowAttributes(info.display, info.window, &attributes) &&
           attributes.map_state == IsViewable;
}
