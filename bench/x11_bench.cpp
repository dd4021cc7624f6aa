// What stands in a window, against those who make no more of it than X or a raster in memory.
#include "lit_sphere.h"
#include "many_lines.h"
#include "toolkit_window.h"

#include "graphics/backends/x11/pens.h"

#include <cstdlib>
#include <cstring>
#include <unordered_set>

namespace {

toolkit_window &shown() {
    return toolkit_window::shown("X_WINDOWS");
}

// Both must leave the same picture.
template <window_drawing ours, window_drawing theirs>
int compare_drawings(const char *work, const char *peer, double at_most) {
    // ours and theirs are template arguments, so neither lambda captures anything. Only the first
    // compares the pictures, before any time is taken; when they differ it returns without
    // entering the timed part.
    return compare_processes(
        work,
        [](benchmark::State &state) {
            if (shown().picture_after(ours) != shown().picture_after(theirs))
                return state.SkipWithError("the pictures differ");
            timed_until_it_shows(state, shown(), ours);
        },
        peer, [](benchmark::State &state) { timed_until_it_shows(state, shown(), theirs); }, at_most);
}

// --- lines and texts ---

const many_lines &all_lines() {
    // Made at the first call, when the window's size is known, then shared by the line and text
    // drawings, so both sides of a comparison use the same coordinates.
    static const many_lines made(shown().width, shown().height, false);
    return made;
}

void put_multi_line(toolkit_window &shown) {
    all_lines().put_together(shown.window);
}
void draw_segments(toolkit_window &shown) {
    const window_info &info = *shown.window->device;
    all_lines().draw_segments(shown.display, info.window, info.gc(gc_drawing));
}
// The call happens while globals are initialised; the constant only gives it a place at namespace
// scope, as do those further down.
const int of_many_lines =
    compare_drawings<put_multi_line, draw_segments>("put 10,000 lines together", "XDrawSegments", 1.2);

void put_lines(toolkit_window &shown) {
    const many_lines &drawn = all_lines();
    for (int i = 0; i < many_lines::count; ++i)
        shown.window->functions.putlin(shown.window, drawn.starts[i].data(), drawn.ends[i].data());
}
void draw_lines(toolkit_window &shown) {
    const window_info &info = *shown.window->device;
    // Xlib gathers successive XDrawLine calls with the same drawable and GC into one request, so
    // this loop does not send a request for each line.
    for (const XSegment &line : all_lines().segments)
        XDrawLine(shown.display, info.window, info.gc(gc_drawing), line.x1, line.y1, line.x2, line.y2);
}
const int of_single_lines = compare_drawings<put_lines, draw_lines>("put 10,000 lines one by one", "XDrawLine", 1.2);

void put_texts(toolkit_window &shown) {
    for (const auto &place : all_lines().starts)
        shown.window->functions.horchar(shown.window, place.data(), L"twenty letters here!");
}
void draw_strings(toolkit_window &shown) {
    const window_info &info = *shown.window->device;
    // XDrawString takes the start of the baseline and a length without the closing zero, here 20.
    for (const XSegment &line : all_lines().segments)
        XDrawString(shown.display, info.window, info.gc(gc_text), line.x1, line.y1, "twenty letters here!", 20);
}
const int of_texts = compare_drawings<put_texts, draw_strings>("put 10,000 texts", "XDrawString", 1.2);

// --- pictures ---

// Red grows from left to right and green from top to bottom: 50,000 colours.
void fill_with_colors(toolkit_window &shown) {
    const window_info &info = *shown.window->device;
    const XVisualInfo &visual = *info.resources->visual;
    // With 0 bytes per line Xlib works out the row length itself, padded to 32 bits. The buffer's
    // size depends on it, so the image is made before its data.
    XImage *const image =
        XCreateImage(shown.display, visual.visual, visual.depth, ZPixmap, 0, nullptr, shown.width, shown.height, 32, 0);
    // The pixels come from malloc because XDestroyImage releases them with free, together with the
    // image.
    image->data = static_cast<char *>(std::malloc(image->bytes_per_line * shown.height));
    // Red takes the values 0 to 249 and green 0 to 199, which makes 250 * 200 = 50,000 colours if
    // the window has at least 250 columns and 200 rows. Halfway across and down, red is 125 and
    // green 100: 0x7D6400.
    for (int y = 0; y < shown.height; ++y)
        for (int x = 0; x < shown.width; ++x)
            XPutPixel(image, x, y, (x * 250 / shown.width) << 16 | (y * 200 / shown.height) << 8);
    XPutImage(shown.display, info.window, info.gc(gc_drawing), image, 0, 0, 0, 0, shown.width, shown.height);
    XDestroyImage(image);
}

void read_picture(benchmark::State &state) {
    const std::vector<int> read = shown().picture_after(fill_with_colors);
    if (std::unordered_set<int>(read.begin(), read.end()).size() != 50'000)
        return state.SkipWithError("colours are missing");
    timed_until_it_shows(state, shown(), [](toolkit_window &shown) {
        kovimage picture = {};
        shown.window->functions.window_bitmap_read(shown.window, nullptr, &picture);
        release_kovimage(&picture);
    });
}
void get_image(benchmark::State &state) {
    // Called only for what it draws; the picture it returns is not needed here.
    shown().picture_after(fill_with_colors);
    timed_until_it_shows(state, shown(), [](toolkit_window &shown) {
        XDestroyImage(XGetImage(shown.display, shown.window->device->window, 0, 0, shown.width, shown.height, AllPlanes,
                                ZPixmap));
    });
}
const int of_pictures = compare_processes("read a window of 50,000 colours", read_picture, "XGetImage", get_image, 1);

// --- solids ---

constexpr int parts = 50; // of a sphere of 10,000 triangles

void shade_block(benchmark::State &state) {
    window_sphere sphere(shown(), parts);
    const auto draw = [&](toolkit_window &) { sphere.draw(&solid::write_block); };
    {
        // The reference sphere lives in a block of its own, so it is gone before the timing
        // starts.
        mesa_sphere wanted(shown().width, shown().height, parts, false);
        wanted.draw();
        if (!wanted.looks_like(shown().picture_after(draw))) return state.SkipWithError("the pictures differ");
    }
    timed_until_it_shows(state, shown(), draw);
}
void render(benchmark::State &state) {
    mesa_sphere sphere(shown().width, shown().height, parts, false);
    timed_until_it_shows(state, shown(), [&](toolkit_window &) { sphere.draw(); });
}
const int of_solids =
    compare_processes("shade a sphere of 10,000 triangles", shade_block, "Mesa's software renderer", render, 0.8);

} // namespace
