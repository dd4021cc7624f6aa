// What XGL draws, until it stands in the window, against those who draw the same into memory, or with Xlib alone.
#include "lit_sphere.h"
#include "many_lines.h"

#include "graphics/backends/x11/device_functions.h"

namespace {

toolkit_window &shown() {
    return toolkit_window::shown("XGL");
}

// --- solids ---

// Both are red in the middle and dark at the edge.
bool looks_lit(const std::vector<int> &picture, int width) {
    // The picture is one row after another, so in 400 x 300 the middle is 150 * 400 + 200 =
    // 60,200. The edge point lies in the same row, to the right of the middle and 4 pixels short
    // of the radius. Only the lowest byte, red, is tested.
    const int height = static_cast<int>(picture.size()) / width, middle = height / 2 * width + width / 2;
    const int edge = middle + static_cast<int>(sphere_part * std::min(width, height) / 2) - 4;
    return (picture[middle] & 0xFF) > 150 && (picture[edge] & 0xFF) < 100;
}

// parts is a template argument so that each size becomes a function that takes nothing but the
// state. The check before the timing is a rough one on two pixels, not a comparison with Mesa's
// picture.
template <int parts> void shade_strips(benchmark::State &state) {
    window_sphere sphere(shown(), parts);
    const auto draw = [&](toolkit_window &) { sphere.draw(&solid::write_strips); };
    if (!looks_lit(shown().picture_after(draw), shown().width)) return state.SkipWithError("there is no sphere");
    timed_until_it_shows(state, shown(), draw);
}
template <int parts> void render(benchmark::State &state) {
    mesa_sphere sphere(shown().width, shown().height, parts, true);
    timed_until_it_shows(state, shown(), [&](toolkit_window &) { sphere.draw(); });
}
constexpr char mesa[] = "Mesa's software renderer";
const int of_solids = compare_processes("shade a sphere of 10,000 triangles", shade_strips<50>, mesa, render<50>, 0.7);
// The triangles grow with the square of parts: 158 is about 3.16 times 50, which gives about ten
// times as many.
const int of_large_solids =
    compare_processes("shade a sphere of 100,000 triangles", shade_strips<158>, mesa, render<158>, 0.25);

// --- lines ---

const many_lines &all_lines() {
    static const many_lines made(shown().width, shown().height, true);
    return made;
}
void put_multi_line(toolkit_window &shown) {
    // draw_segments has to set the same colour in its own way, or the comparison in put_lines
    // fails.
    set_color(color_white);
    all_lines().put_together(shown.window);
}
void draw_segments(toolkit_window &shown) {
    const window_info &info = *shown.window->device;
    x11_set_color(shown.window, color_white); // XGL has a context of its own
    all_lines().draw_segments(shown.display, info.window, info.gc(gc_drawing));
}

void put_lines(benchmark::State &state) {
    // Lines must agree in every pixel, unlike the spheres above.
    if (shown().picture_after(put_multi_line) != shown().picture_after(draw_segments))
        return state.SkipWithError("the pictures differ");
    timed_until_it_shows(state, shown(), put_multi_line);
}
void draw_lines(benchmark::State &state) {
    timed_until_it_shows(state, shown(), draw_segments);
}
const int of_lines = compare_processes("put 10,000 lines together", put_lines, "XDrawSegments", draw_lines, 1.3);

} // namespace
