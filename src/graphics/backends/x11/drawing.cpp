// The device functions that draw: lines, arcs, filled shapes and texts.
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/x11/pens.h"
#include "graphics/backends/x11/server/fonts.h"
#include "graphics/backends/x11/server/server.h"
#include "graphics/backends/x11/server/texts.h"
#include "graphics/colours.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/line_styles.h"
#include "math/matrix4.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <span>
#include <vector>

namespace {

constexpr double pi = std::numbers::pi;
constexpr int full_circle = 360 * 64; // X counts in 64ths of a degree

XPoint to_pixel(const float_point point) {
    return {pixel(point[0]), pixel(point[1])};
}

// The points of one call, in memory that the next one uses again.
std::vector<XPoint> &points_of(const float_point *points, int count) {
    static std::vector<XPoint> pixels;
    pixels.resize(std::max(count, 0));
    std::transform(points, points + pixels.size(), pixels.begin(), to_pixel);
    return pixels;
}

void draw_points(const window_info &info, std::span<XPoint> points) {
    const GC gc = info.gc(gc_drawing);
    const int count = static_cast<int>(points.size());
    x_draw_polyline(info.display, info.window, gc, points);
    if (x_inverts()) XDrawPoints(info.display, info.window, gc, points.data(), count, CoordModeOrigin);
}

// The corner of a box, or a point that is seen as little: servers that keep the contents of windows don't show boxes
// that reach to the end of X's 16 bits.
XPoint corner_near_window(const window_info &info, const float_point corner) {
    constexpr float margin = 1000; // wider than any line
    return {pixel(std::clamp(corner[0], -margin, static_cast<float>(info.width) + margin)),
            pixel(std::clamp(corner[1], -margin, static_cast<float>(info.height) + margin))};
}

// From the lower left to the upper right corner, both of them included.
struct pixel_area {
    const window_info &info;
    int x, y, width, height;

    pixel_area(const window_info &info, const float_point lower_left, const float_point upper_right) : info(info) {
        const XPoint first = corner_near_window(info, lower_left), last = corner_near_window(info, upper_right);
        x = first.x;
        y = last.y;
        width = last.x - first.x + 1;
        height = first.y - last.y + 1;
    }

    bool is_empty() const { return width <= 0 || height <= 0; }
    void fill() const {
        if (!is_empty()) XFillRectangle(info.display, info.window, info.gc(gc_drawing), x, y, width, height);
    }
};

XPoint pen_position;

// --- arcs ---

struct arc_run {
    double start, extent; // an extent of a whole turn begins at 0
    bool is_circle;

    explicit arc_run(const float_arc &arc)
        : start(std::min(arc.start_angle, arc.end_angle)), extent(std::fabs(arc.end_angle - arc.start_angle)),
          is_circle(extent <= 1e-9) {
        if (!is_circle) return;
        start = 0;
        extent = 2 * pi;
    }
};

// Pieces of at most 25 pixels, but not below a degree.
int pieces_of(double extent, double radius) {
    constexpr int fewest = 6, most = 199;
    constexpr double longest = 25;
    const auto pieces = [&](double angle) { return std::max(static_cast<int>(extent / angle + 0.5), fewest); };
    int count = pieces(2 * pi / 32);
    if (radius * extent / count > longest) count = pieces(std::max(longest / radius, pi / 180));
    return std::min(count, most);
}

void draw_arc_as_lines(const window_info &info, const float_arc &arc, const arc_run &run) {
    const int count = pieces_of(run.extent, arc.radius);
    std::vector<XPoint> points(count + 1);
    for (int i = 0; i <= count; ++i) {
        const double angle = run.start + run.extent * i / count;
        points[i] = {pixel(static_cast<float>(arc.center[0] + arc.radius * std::cos(angle))),
                     pixel(static_cast<float>(arc.center[1] + arc.radius * std::sin(angle)))};
    }
    draw_points(info, points);
}

} // namespace

// Lines.

int x11_putlin(graph_window *window, const float_point a, const float_point b) {
    const window_info &info = *window->device;
    XDrawLine(info.display, info.window, info.gc(gc_drawing), pixel(a[0]), pixel(a[1]), pixel(b[0]), pixel(b[1]));
    x_flush(window);
    return 0;
}

int x11_move(graph_window *, const float_point p) {
    pen_position = to_pixel(p);
    return 0;
}
int x11_draw(graph_window *window, const float_point p) {
    const window_info &info = *window->device;
    const XPoint end = to_pixel(p);
    XDrawLine(info.display, info.window, info.gc(gc_drawing), pen_position.x, pen_position.y, end.x, end.y);
    pen_position = end;
    x_flush(window);
    return 0;
}

double x11_draw_cross(graph_window *window, const float_point a, const float_point b, const float_point c,
                      const float_point d) {
    if (a && b) x11_putlin(window, a, b);
    if (c && d) x11_putlin(window, c, d);
    return 0;
}

int x11_draw_box(graph_window *window, const float_point a, const float_point b) {
    const window_info &info = *window->device;
    const XPoint first = corner_near_window(info, a), last = corner_near_window(info, b);
    const auto [left, right] = std::minmax({first.x, last.x});
    const auto [top, bottom] = std::minmax({first.y, last.y});
    XDrawRectangle(info.display, info.window, info.gc(gc_drawing), left, top, right - left, bottom - top);
    x_flush(window);
    return 0;
}

int x11_put_polyline(graph_window *window, const float_point *points, int count) {
    draw_points(*window->device, points_of(points, count));
    x_flush(window);
    return 0;
}
int x11_put_multi_polyline(graph_window *window, const float_point *points, const int *counts, int n) {
    for (const int count : std::span(counts, std::max(n, 0))) {
        draw_points(*window->device, points_of(points, count));
        points += count;
    }
    x_flush(window);
    return 0;
}

// In parts: the server draws the first lines while the others are made.
int x11_put_multi_line(graph_window *window, const float_point *starts1, const float_point *ends1,
                       const float_point *starts2, const float_point *ends2, int count1, int count2) {
    const window_info &info = *window->device;
    std::array<XSegment, 500> segments;
    std::size_t waiting = 0;
    const auto send = [&] {
        XDrawSegments(info.display, info.window, info.gc(gc_drawing), segments.data(), static_cast<int>(waiting));
        waiting = 0;
    };
    const auto add = [&](const float_point *starts, const float_point *ends, int count) {
        for (int i = 0; starts && i < count; ++i) {
            segments[waiting++] = {pixel(starts[i][0]), pixel(starts[i][1]), pixel(ends[i][0]), pixel(ends[i][1])};
            if (waiting == segments.size()) send();
        }
    };
    add(starts1, ends1, count1);
    add(starts2, ends2, count2);
    if (waiting) send();
    x_flush(window);
    return 0;
}

// Arcs.

int x11_putarc(graph_window *window, const float_arc *arc) {
    constexpr double largest_radius = 10000; // beyond, X has no room for the box
    constexpr int shortest = 50;             // on servers that draw short and dashed arcs badly
    const window_info &info = *window->device;
    const arc_run run(*arc);
    if (!std::isfinite(arc->radius + run.start + run.extent)) return 0;
    // An arc across the direction 0 ends beyond a turn, and X has no room for an angle of two.
    const int start = static_cast<int>(-std::fmod(run.start + run.extent, 2 * pi) * 64 * 180 / pi + 0.5);
    const int extent = static_cast<int>(run.extent * 64 * 180 / pi + 0.5);
    const bool is_drawn_badly =
        x_server_type() == server::sun && (extent < shortest || x_line_definition() != solid_line);
    if (arc->radius > largest_radius && run.is_circle) return 0;
    if (arc->radius > largest_radius || is_drawn_badly) {
        draw_arc_as_lines(info, *arc, run);
    } else {
        const unsigned size = static_cast<unsigned>(2 * arc->radius + 0.5F);
        XDrawArc(info.display, info.window, info.gc(gc_drawing), pixel(arc->center[0] - arc->radius),
                 pixel(arc->center[1] - arc->radius), size, size, start, extent);
    }
    x_flush(window);
    return 0;
}

int x11_draw_ellipse(graph_window *window, const float_point, const float *box, double) {
    const window_info &info = *window->device;
    const XPoint from = to_pixel(box), to = to_pixel(box + 3);
    if (to.x < from.x || to.y < from.y) return 0;
    XDrawArc(info.display, info.window, info.gc(gc_drawing), from.x, from.y, to.x - from.x, to.y - from.y,
             1 - full_circle, full_circle);
    x_flush(window);
    return 0;
}

// Filled shapes.

int x11_draw_filled_box(graph_window *window, const float_point lower_left, const float_point upper_right) {
    const window_info &info = *window->device;
    const pixel_area area(info, lower_left, upper_right);
    if (area.is_empty()) return 0;
    x_set_gc_color(info, get_color_(), info.gc(gc_drawing));
    area.fill();
    x_flush(window);
    return 0;
}

int x11_draw_filled_triangle(graph_window *window, const float_point a, const float_point b, const float_point c) {
    const window_info &info = *window->device;
    XPoint corners[] = {to_pixel(a), to_pixel(b), to_pixel(c)};
    const auto is_first = [&](const XPoint &corner) { return corner.x == corners[0].x && corner.y == corners[0].y; };
    if (std::ranges::all_of(corners, is_first)) return 0;
    x_set_gc_color(info, get_color_(), info.gc(gc_drawing));
    XFillPolygon(info.display, info.window, info.gc(gc_drawing), corners, 3, Convex, CoordModeOrigin);
    x_flush(window);
    return 0;
}

int x11_draw_filled_poly(graph_window *window, const float_point *points, int count, int fill, int edge) {
    const window_info &info = *window->device;
    std::vector<XPoint> &ring = points_of(points, count);
    const auto is_first = [&](const XPoint &corner) { return corner.x == ring[0].x && corner.y == ring[0].y; };
    if (std::ranges::all_of(ring, is_first)) return 0;
    ring.push_back(XPoint(ring.front()));
    const GC gc = info.gc(gc_drawing);
    if (fill >= 0) {
        x_set_gc_color(info, fill, gc);
        XFillPolygon(info.display, info.window, gc, ring.data(), count, Nonconvex, CoordModeOrigin);
    }
    x_set_gc_color(info, edge, gc);
    // An inverted edge that is drawn twice would be gone.
    if (fill >= 0 || fill != edge) draw_points(info, ring);
    x_flush(window);
    return 0;
}

int x11_draw_filled_circ(graph_window *window, const float_point centre, double radius, int fill) {
    const window_info &info = *window->device;
    const GC gc = info.gc(gc_drawing);
    const float r = static_cast<float>(radius);
    const int x = pixel(centre[0] - r), y = pixel(centre[1] - r), size = std::max<int>(pixel(2 * r), 0);
    if (fill >= 0) {
        x_set_gc_color(info, fill, gc);
        XFillArc(info.display, info.window, gc, x, y, size, size, 0, full_circle);
    }
    XDrawArc(info.display, info.window, gc, x, y, size, size, 0, full_circle);
    x_flush(window);
    return 0;
}

// Clearing.

int x11_clear_block(graph_window *window, const float_point lower_left, const float_point upper_right) {
    const window_info &info = *window->device;
    const x_other_color background(info, color_background, info.gc(gc_drawing));
    pixel_area(info, lower_left, upper_right).fill();
    x_flush(window);
    return 0;
}

// All of it: the part that the view shows first may be narrower since the user has resized the window.
int x11_clear_window(graph_window *window) {
    const window_info &info = *window->device;
    const float_point lower_left = {0, static_cast<float>(info.height), 0};
    const float_point upper_right = {static_cast<float>(info.width), 0, 0};
    return window->functions.clear_block(window, lower_left, upper_right);
}

int x11_set_hardware_clipping(graph_window *window, const float_point lower_left, const float_point upper_right) {
    const window_info &info = *window->device;
    const auto size = [](float length) { return static_cast<unsigned short>(std::max<int>(pixel(length), 0)); };
    XRectangle clip = {pixel(lower_left[0]), pixel(upper_right[1]), size(upper_right[0] - lower_left[0]),
                       size(lower_left[1] - upper_right[1])};
    XSetClipRectangles(info.display, info.gc(gc_drawing), 0, 0, &clip, 1, Unsorted);
    x_flush(window);
    return 0;
}
// The whole window, or what was uncovered of it: the rest isn't drawn again, and may hold inverted lines.
int x11_set_viewport(graph_window *window) {
    const window_info &info = *window->device;
    XRectangle uncovered = info.exposed;
    if (uncovered.width && uncovered.height)
        XSetClipRectangles(info.display, info.gc(gc_drawing), 0, 0, &uncovered, 1, Unsorted);
    else
        XSetClipMask(info.display, info.gc(gc_drawing), 0);
    x_flush(window);
    return 0;
}

int x11_set_flush_disable(graph_window *window, int on) {
    if (!on) XFlush(window->device->display);
    return 0;
}

// Texts.

int x11_horchar(graph_window *window, const float_point p, const wchar_t *text) {
    const window_info &info = *window->device;
    x_draw_string(info.display, info.window, info.gc(gc_text), x_get_all_cs_fonts(text_font), pixel(p[0]), pixel(p[1]),
                  text);
    x_flush(window);
    return 0;
}
int x11_write_text(graph_window *window, const float_point p, const wchar_t *text) {
    return x11_horchar(window, p, text);
}

int x11_write_text_using_font(graph_window *window, const float_point p, const wchar_t *text, int font) {
    const window_info &info = *window->device;
    if (XFontStruct *const known = x_loaded_font(font)) {
        XFontStruct *const fonts[code_set_count] = {known, known, known, known};
        x_draw_string(info.display, info.window, info.gc(gc_text), fonts, pixel(p[0]), pixel(p[1]), text);
    } else {
        const std::string latin = x_latin_text(text);
        XSetFont(info.display, info.gc(gc_text), font);
        XDrawString(info.display, info.window, info.gc(gc_text), pixel(p[0]), pixel(p[1]), latin.data(),
                    static_cast<int>(latin.size()));
    }
    x_flush(window);
    return 0;
}
int x11_load_text_font(graph_window *window, const char *name, const char *fallback) {
    const XFontStruct *const font = x_load_font(window->device->display, name, fallback);
    return font ? static_cast<int>(font->fid) : 0;
}
