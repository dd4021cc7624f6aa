/*
 * Moves blocks of pixels between windows and memory, and translates between pixels and red, green
 * and blue. An x_picture first tries memory shared with the server and falls back to its own, and
 * reading and putting then follow whichever it got. A picture must be tested before use, as its
 * image is null when both ways failed. Shared memory passes from picture to picture through spare,
 * which holds one segment for one display at a time.
 */
#include "graphics/backends/x11/pictures.h"

#include "graphics/backends/x11/colours/colour_cache.h"
#include "graphics/backends/x11/display.h"
#include "graphics/backends/x11/errors.h"
#include "graphics/colours.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <utility>
#include <vector>

#include <sys/ipc.h>
#include <sys/shm.h>

namespace {

// The memory of the last picture, for the next one: sharing it with the server takes longer than filling it.
struct {
    // A segment is attached to one server connection and is of no use on another.
    Display *display;
    shared_memory memory;
} spare;

void release(Display *display, const shared_memory &memory) {
    // Returns before the display is touched, so an empty memory may come with a null display.
    if (!memory.size) return;
    XShmSegmentInfo segment = memory.segment;
    XShmDetach(display, &segment);
    // The server has to be done with the segment before it is unmapped here.
    XSync(display, False);
    shmdt(segment.shmaddr);
}

// A server in another container says that it can, and refuses then.
shared_memory share(Display *display, std::size_t size) {
    XShmSegmentInfo segment{};
    segment.shmid = shmget(IPC_PRIVATE, size, IPC_CREAT | 0600);
    if (segment.shmid < 0) return {};
    segment.shmaddr = static_cast<char *>(shmat(segment.shmid, nullptr, 0));
    const bool is_mapped = segment.shmaddr != reinterpret_cast<char *>(-1);
    bool is_shared = false;
    if (is_mapped) {
        const x_refusals refused(display);
        XShmAttach(display, &segment);
        // X reports errors late; only after this round trip is it known whether the server could
        // attach.
        XSync(display, False);
        is_shared = !refused.any();
    }
    // Comes after both sides have attached. The system then frees the segment once both have let
    // go, even if the program ends early.
    shmctl(segment.shmid, IPC_RMID, nullptr); // once nobody uses it any more
    if (is_shared) return {segment, size};
    if (is_mapped) shmdt(segment.shmaddr);
    return {};
}

shared_memory take_memory(Display *display, std::size_t size) {
    if (spare.display != display || spare.memory.size < size) return share(display, size);
    // Taking it empties the spare, so two pictures at a time never get the same memory. It may be
    // larger than asked for.
    return std::exchange(spare.memory, {});
}

void give_back(Display *display, const shared_memory &memory) {
    constexpr std::size_t most_kept = 64 << 20; // a large screen
    if (spare.display != display) spare = {display, {}};
    // The larger one is kept and the other released: with 1 MB in the spare, a returned 4 MB
    // segment takes its place, while one of the same size is let go.
    const bool is_better = memory.size > spare.memory.size && memory.size <= most_kept;
    release(display, is_better ? spare.memory : memory);
    if (is_better) spare.memory = memory;
}

bool may_share(Display *display) {
    static Display *asked;
    static bool answer;
    if (asked != display) {
        asked = display;
        // An extension alone is not enough, since a server elsewhere may have it and still can't
        // see this memory. The answer is kept until another display asks.
        answer = x_display_is_local(display) && XShmQueryExtension(display);
    }
    return answer;
}

// One colour's share of a pixel. The mask 0xF800 gives a shift of 11 and a most of 31. shift must
// be declared before most, which is computed from it. A mask of 0 gives a channel that is 0 both
// ways, without dividing by it.
struct channel {
    int shift, most;

    explicit channel(unsigned long mask)
        : shift(mask ? std::countr_zero(mask) : 0), most(static_cast<int>(mask >> shift)) {}
    int byte_of(unsigned long pixel) const {
        // Adding half the divisor rounds to the nearest: with a most of 31, the value 16 becomes
        // 4095 / 31 = 132, and pixel_of turns 132 into 4219 / 255 = 16 again.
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

void x_forget_pictures() {
    // The spare is emptied first, so a second call finds nothing to free.
    release(spare.display, std::exchange(spare.memory, {}));
}

x_picture::x_picture(const window_info &info, int width, int height) : width(width), height(height), info(info) {
    // Multiplied in 64 bits, as the product may not fit an int. Past this check it does, and
    // make_shared can use plain ints.
    if (width <= 0 || height <= 0 || std::int64_t(width) * height > most_pixels) return;
    if (!make_shared() && !make_plain()) return;
    // Pixels in this machine's own order let get_row and set_row treat them as ordinary integers.
    image->byte_order = std::endian::native == std::endian::little ? LSBFirst : MSBFirst;
}

x_picture::~x_picture() {
    if (!image) return;
    if (shared.size) {
        // The pixels belong to the segment, which lives on in the spare or is unmapped, so the
        // image must let go of them. Plain pixels come from calloc, and XDestroyImage frees them.
        image->data = nullptr;
        give_back(info.display, shared);
    }
    XDestroyImage(image);
}

bool x_picture::make_shared() {
    constexpr int worthwhile = 64 * 64; // pixels; smaller ones are sent sooner than shared
    if (width * height < worthwhile || !may_share(info.display)) return false;
    const XVisualInfo &visual = *info.resources->visual;
    // The image keeps the address of shared.segment, which is still empty. The size of the memory
    // follows from bytes_per_line, so the image has to come first and the segment is filled in
    // afterwards.
    image =
        XShmCreateImage(info.display, visual.visual, visual.depth, ZPixmap, nullptr, &shared.segment, width, height);
    if (!image) return false;
    shared = take_memory(info.display, static_cast<std::size_t>(image->bytes_per_line) * height);
    image->data = shared.segment.shmaddr;
    if (shared.size) return true;
    XDestroyImage(image);
    image = nullptr;
    return false;
}

bool x_picture::make_plain() {
    const XVisualInfo &visual = *info.resources->visual;
    // Lines are padded to 32 bits, and with 0 as the last argument Xlib works out bytes_per_line
    // itself.
    image = XCreateImage(info.display, visual.visual, visual.depth, ZPixmap, 0, nullptr, width, height, 32, 0);
    if (!image) return false;
    image->data = static_cast<char *>(std::calloc(height, image->bytes_per_line));
    if (image->data) return true;
    XDestroyImage(image);
    image = nullptr;
    return false;
}

bool x_picture::read_from(Drawable source, int x, int y) {
    Display *const display = info.display;
    if (shared.size) return XShmGetImage(display, source, image, x, y, AllPlanes);
    return XGetSubImage(display, source, x, y, width, height, AllPlanes, ZPixmap, image, 0, 0);
}

bool x_picture::read(int x, int y) {
    Display *const display = info.display;
    // Must outlive both attempts and the last XSync, so that late errors are still caught here.
    const x_refusals refused(display);
    if (read_from(info.window, x, y)) return true;

    // X refuses to read parts that lie off the screen, but copies them.
    const Pixmap copy = XCreatePixmap(display, info.window, width, height, info.resources->visual->depth);
    XGCValues values;
    // Otherwise the copy would send exposure events to the program's queue.
    values.graphics_exposures = False;
    const GC gc = XCreateGC(display, copy, GCGraphicsExposures, &values);
    XCopyArea(display, info.window, copy, gc, x, y, width, height, 0, 0);
    const bool done = read_from(copy, 0, 0);
    XFreeGC(display, gc);
    XFreePixmap(display, copy);
    XSync(display, False); // a server without memory for the copy refuses all of this
    return done;
}

void x_picture::put(int x, int y) {
    put_part(0, height, x, y);
}
void x_picture::put_rows(int first, int count) {
    put_part(first, count, 0, first);
}
// Goes through the drawing context, so its function and plane mask apply to pictures as well.
void x_picture::put_part(int from_row, int rows, int x, int y) {
    Display *const display = info.display;
    const GC gc = info.gc(gc_drawing);
    if (shared.size) {
        XShmPutImage(display, info.window, gc, image, 0, from_row, x, y, width, rows, False);
        XSync(display, False); // the server reads the memory only now
    } else {
        // XPutImage has copied the pixels when it returns, so sending them off is enough.
        XPutImage(display, info.window, gc, image, 0, from_row, x, y, width, rows);
        XFlush(display);
    }
}

void x_picture::get_row(int x, int y, std::span<std::uint32_t> pixels) const {
    switch (image->bits_per_pixel) {
    case 8:
        std::copy_n(at<std::uint8_t>(x, y), pixels.size(), pixels.begin());
        break;
    case 16:
        std::copy_n(at<std::uint16_t>(x, y), pixels.size(), pixels.begin());
        break;
    case 32:
        std::copy_n(at<std::uint32_t>(x, y), pixels.size(), pixels.begin());
        break;
    // Pixels of other sizes, such as 24 bits, match no integer type and go one by one.
    default:
        for (std::uint32_t &pixel : pixels)
            pixel = static_cast<std::uint32_t>(XGetPixel(image, x++, y));
    }
}

void x_picture::set_row(int x, int y, std::span<const std::uint32_t> pixels) {
    switch (image->bits_per_pixel) {
    case 8:
        std::copy(pixels.begin(), pixels.end(), at<std::uint8_t>(x, y));
        break;
    case 16:
        std::copy(pixels.begin(), pixels.end(), at<std::uint16_t>(x, y));
        break;
    case 32:
        std::copy(pixels.begin(), pixels.end(), at<std::uint32_t>(x, y));
        break;
    default:
        for (const std::uint32_t pixel : pixels)
            XPutPixel(image, x++, y, pixel);
    }
}

void x_colors_of_pixels(const window_info &info, std::uint32_t *pixels, int count) {
    const resource_set &set = *info.resources;
    // The masks of the visual tell everything here, so the server isn't asked.
    if (set.visual->c_class == TrueColor) {
        const channels split(*set.visual);
        std::transform(pixels, pixels + count, pixels, [&](std::uint32_t pixel) {
            return split.red.byte_of(pixel) | split.green.byte_of(pixel) << 8 | split.blue.byte_of(pixel) << 16;
        });
        return;
    }
    constexpr int most_at_once = 4096; // a request has an end
    std::vector<XColor> colors(std::min(count, most_at_once));
    // 10000 pixels go in parts of 4096, 4096 and 1808. The results overwrite the pixels in place.
    for (int done = 0; done < count; done += most_at_once) {
        const int part = std::min(count - done, most_at_once);
        for (int i = 0; i < part; ++i)
            colors[i].pixel = pixels[done + i];
        XQueryColors(info.display, set.colors->standard.colormap, colors.data(), part);
        // X gives 16 bits for each colour, of which the upper 8 are kept.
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
    // A colour without an index is shown as the background.
    return x_get_cache_color_index(&set, index < 0 ? int(color_background) : index);
}

bool x_is_viewable(const window_info &info) {
    // Viewable means that the window and all its ancestors are mapped; it may still be covered by
    // others.
    XWindowAttributes attributes;
    return info.window && XGetWindowAttributes(info.display, info.window, &attributes) &&
           attributes.map_state == IsViewable;
}
