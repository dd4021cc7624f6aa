/*
 * Drawing calls of a window end up as pixels in memory here. The constructor saves the window's
 * function table and fills it with functions that find their device through the window, turn each
 * shape into points and hand these to draw_line or fill; both clip to the canvas and store through
 * put. The destructor puts the table back. Coordinates are pixels with y growing downwards, and
 * the third coordinate is ignored. A window can have one device at a time, since both the table
 * and the entry in the map belong to the window.
 */
#include "graphics/picture_device.h"

#include "graphics/colours.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/line_styles.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <fstream>
#include <map>
#include <numbers>
#include <ostream>
#include <utility>

namespace {

using point = picture_device::point;

// The functions in the table are plain pointers that get no more than the window, so this map
// leads them back to their device.
std::map<const graph_window *, picture_device *> devices;

// Throws std::out_of_range for a window without a device.
picture_device &device_of(const graph_window *window) {
    return *devices.at(window);
}
point point_at(const float *p) {
    return {p[0], p[1]};
}

// Joins neighbours, so that n points give n - 1 lines; a closed shape has to repeat its first
// point.
void draw_lines(picture_device &device, const std::vector<point> &points, int color) {
    for (std::size_t i = 1; i < points.size(); ++i)
        device.draw_line(points[i - 1], points[i], color);
}
std::vector<point> points_of(const float_point *points, int count) {
    std::vector<point> found;
    std::transform(points, points + count, std::back_inserter(found), point_at);
    return found;
}
// Five points for four sides: the first corner comes again to close the outline. In fill this adds
// an edge without height, which crosses no row.
std::vector<point> corners_of(const float *a, const float *b) {
    return {{a[0], a[1]}, {b[0], a[1]}, {b[0], b[1]}, {a[0], b[1]}, {a[0], a[1]}};
}
// Angles are in radians. The 181 points include both ends, and an end below the start runs
// backwards instead of going round.
std::vector<point> curve(point center, double a, double b, double start, double end) {
    constexpr int steps = 180;
    std::vector<point> points;
    for (int i = 0; i <= steps; ++i) {
        const double t = start + (end - start) * i / steps;
        points.push_back({center.x + a * std::cos(t), center.y + b * std::sin(t)});
    }
    return points;
}

int put_polyline(graph_window *w, const float_point *points, int count) {
    draw_lines(device_of(w), points_of(points, count), device_of(w).color);
    return 0;
}
int put_multi_polyline(graph_window *w, const float_point *points, const int *counts, int n) {
    // The step of the loop uses the old i before it raises it. With counts 3 and 2, the first
    // polyline has points 0 to 2, then points moves on by 3 and the second one begins at point 3.
    for (int i = 0; i < n; points += counts[i++])
        put_polyline(w, points, counts[i]);
    return 0;
}
int putlin(graph_window *w, const float_point a, const float_point b) {
    device_of(w).draw_line(point_at(a), point_at(b), device_of(w).color);
    return 0;
}
int put_multi_line(graph_window *w, const float_point *starts1, const float_point *ends1, const float_point *starts2,
                   const float_point *ends2, int count1, int count2) {
    // Either set of lines may be null and is then skipped.
    for (int i = 0; starts1 && i < count1; ++i)
        putlin(w, starts1[i], ends1[i]);
    for (int i = 0; starts2 && i < count2; ++i)
        putlin(w, starts2[i], ends2[i]);
    return 0;
}
int move(graph_window *w, const float_point p) {
    device_of(w).pen = point_at(p);
    return 0;
}
// The pen moves along, so that a row of draw calls gives a connected line.
int draw(graph_window *w, const float_point p) {
    device_of(w).draw_line(device_of(w).pen, point_at(p), device_of(w).color);
    return move(w, p);
}
int draw_box(graph_window *w, const float_point a, const float_point b) {
    draw_lines(device_of(w), corners_of(a, b), device_of(w).color);
    return 0;
}
double draw_cross(graph_window *w, const float_point a, const float_point b, const float_point c, const float_point d) {
    if (a && b) putlin(w, a, b);
    if (c && d) putlin(w, c, d);
    return 0;
}
int putarc(graph_window *w, const float_arc *arc) {
    // Equal angles mean a whole circle: from 1.0 to 1.0 becomes 1.0 to 1.0 + 2 pi. Without this
    // all points would fall together and nothing would be drawn.
    const bool is_circle = std::fabs(arc->end_angle - arc->start_angle) <= 1e-9;
    const double end = is_circle ? arc->start_angle + 2 * std::numbers::pi : arc->end_angle;
    draw_lines(device_of(w), curve(point_at(arc->center), arc->radius, arc->radius, arc->start_angle, end),
               device_of(w).color);
    return 0;
}
int draw_ellipse(graph_window *w, const float_point, const float *box, double) {
    // The box holds two corners of three coordinates each, so x is at 0 and 3, y at 1 and 4.
    // Corners (10, 20) and (50, 40) give the centre (30, 30) and half axes of 20 and 10. The
    // centre and the angle that are passed have no effect.
    const point center{(box[0] + box[3]) / 2, (box[1] + box[4]) / 2};
    const double a = (box[3] - box[0]) / 2, b = (box[4] - box[1]) / 2;
    draw_lines(device_of(w), curve(center, a, b, 0, 2 * std::numbers::pi), device_of(w).color);
    return 0;
}

// A size that isn't positive draws nothing, as with a window system.
int fill_box(graph_window *w, const float_point lower_left, const float_point upper_right, int color) {
    // As y grows downwards, the lower left corner has the larger y: (10, 40) and (30, 10) fill a
    // box, the same corners swapped fill nothing.
    if (upper_right[0] >= lower_left[0] && lower_left[1] >= upper_right[1])
        device_of(w).fill(corners_of(lower_left, upper_right), color);
    return 0;
}
int draw_filled_box(graph_window *w, const float_point lower_left, const float_point upper_right) {
    return fill_box(w, lower_left, upper_right, device_of(w).color);
}
int clear_block(graph_window *w, const float_point lower_left, const float_point upper_right) {
    return fill_box(w, lower_left, upper_right, color_background);
}
int draw_filled_poly(graph_window *w, const float_point *points, int count, int fill, int edge) {
    std::vector<point> corners = points_of(points, count);
    // A negative fill leaves the inside as it is. There must be at least one corner, as the first
    // is repeated for the outline.
    if (fill >= 0) device_of(w).fill(corners, fill);
    corners.push_back(corners[0]);
    // An edge in the colour of the filling is left out. It would add pixels, because fill stops
    // short of the right and lower border while a line there marks them.
    if (fill != edge) draw_lines(device_of(w), corners, edge);
    return 0;
}
int draw_filled_triangle(graph_window *w, const float_point a, const float_point b, const float_point c) {
    device_of(w).fill({point_at(a), point_at(b), point_at(c)}, device_of(w).color);
    return 0;
}

// A box of 8 by 13 for each character.
int horchar(graph_window *w, const float_point p, const wchar_t *text) {
    // Three characters give a box 24 wide that reaches from p up to 13 above it.
    const double x = p[0], y = p[1], right = x + 8.0 * std::wcslen(text);
    device_of(w).fill({{x, y}, {right, y}, {right, y - 13}, {x, y - 13}}, device_of(w).text_color);
    return 0;
}
int verchar(graph_window *w, const float_point p, const wchar_t *text) {
    // Here the characters are stacked upwards from p: three of them make a box 8 wide and 39 high.
    const double x = p[0], y = p[1], top = y - 13.0 * std::wcslen(text);
    device_of(w).fill({{x, y}, {x + 8, y}, {x + 8, top}, {x, top}}, device_of(w).text_color);
    return 0;
}

int set_gc_value(graph_window *w, int kind, const linestyle *style, const line_width_record *width) {
    // Each pointer is read only for its own kind, so the other one may be null. Other kinds change
    // nothing.
    if (kind == 2) device_of(w).style = style->id;
    if (kind == 3) device_of(w).line_width = static_cast<int>(std::lround(width->width));
    return 0;
}

// Entries that aren't named here keep the window's own function. The plain and the _f entries get
// the same one, so it doesn't matter which of them a caller uses.
void replace_functions(graph_fns *table) {
    table->put_polyline = table->put_polyline_f = put_polyline;
    table->put_multi_polyline = table->put_multi_polyline_f = put_multi_polyline;
    table->put_multi_line = table->put_multi_line_f = put_multi_line;
    table->putlin = putlin;
    table->move = move;
    table->draw = draw;
    table->draw_box = draw_box;
    table->draw_cross = draw_cross;
    table->putarc = putarc;
    table->draw_ellipse = draw_ellipse;
    table->draw_filled_box = draw_filled_box;
    table->clear_block = clear_block;
    table->draw_filled_poly = draw_filled_poly;
    table->draw_filled_triangle = draw_filled_triangle;
    table->horchar = table->write_text = horchar;
    table->verchar = verchar;
    table->set_gc_value = set_gc_value;
    // The three setters answer the new value, not the one before.
    table->set_color = [](graph_window *w, int color) { return device_of(w).color = color; };
    table->set_text_color = [](graph_window *w, int color) { return device_of(w).text_color = color; };
    table->draw_mode = [](graph_window *w, int mode) { return device_of(w).mode = mode; };
}

picture empty_picture(const graph_window *window) {
    // The size is read anew for each picture, so a window that is resized gets its new size with
    // the next take().
    const int width = static_cast<int>(std::lround(window->canvas.width));
    const int height = static_cast<int>(std::lround(window->canvas.height));
    return {width, height, std::vector<std::int64_t>(static_cast<std::size_t>(width) * height, color_background)};
}

// The first pixel whose middle isn't below x.
int pixel_from(double x) {
    // Pixel i has its middle at i + 0.5: 2.5 gives 2, and 2.6 gives 3. The clamp keeps huge values
    // within what an int can hold.
    return static_cast<int>(std::ceil(std::clamp(x, -1e6, 1e6) - 0.5));
}

} // namespace

// Only the position in the whole vector is checked, so x has to lie within the row: x = width
// would read the next row.
std::int64_t picture::at(int x, int y) const {
    return pixels.at(static_cast<std::size_t>(y) * width + x);
}

// Pixels that were inverted back to background don't count as drawn.
int picture::count() const {
    return static_cast<int>(pixels.size() - std::count(pixels.begin(), pixels.end(), color_background));
}

// Compares by position in the vector and stops at the end of the shorter one, so the number means
// something only for pictures of equal width.
int different_pixels(const picture &a, const picture &b) {
    int count = 0;
    for (std::size_t i = 0; i < std::min(a.pixels.size(), b.pixels.size()); ++i)
        count += a.pixels[i] != b.pixels[i];
    return count;
}

void save_picture(const picture &shown, const std::string &file) {
    constexpr unsigned char shades[][3] = {{0, 0, 0},     {255, 0, 0},   {0, 0, 255},   {255, 255, 255},
                                           {128, 128, 0}, {0, 160, 0},   {160, 0, 160}, {0, 160, 160},
                                           {255, 128, 0}, {96, 96, 160}, {96, 160, 96}, {160, 96, 96}};
    std::ofstream out(file, std::ios::binary);
    out << "P6 " << shown.width << ' ' << shown.height << " 255\n";
    // The marks for style and width take part in the remainder: colour 2 gets shade 2, but with
    // style 1 it gets shade 6, as 2^32 leaves 4 when divided by 12. The unsigned type keeps the
    // index from being negative.
    for (const std::int64_t pixel : shown.pixels)
        out.write(reinterpret_cast<const char *>(shades[static_cast<std::uint64_t>(pixel) % std::size(shades)]), 3);
}

// Google Test prints a picture with this when a comparison fails, instead of its bytes.
std::ostream &operator<<(std::ostream &out, const picture &shown) {
    return out << shown.width << " by " << shown.height << " pixels, " << shown.count() << " of them drawn";
}

// The members are set in the order of their declaration: window comes first because the other two
// read it, and the table is copied before replace_functions overwrites it.
picture_device::picture_device(window_ref *ref)
    : window(drawing_window(ref)), replaced(window->functions), canvas(empty_picture(window)) {
    devices[window] = this;
    replace_functions(&window->functions);
}

picture_device::~picture_device() {
    // The whole table goes back, so entries that others changed in the meantime are lost too.
    window->functions = replaced;
    devices.erase(window);
}

// Colours, mode, style, width and pen stay as they are; only the pixels begin anew.
picture picture_device::take() {
    return std::exchange(canvas, empty_picture(window));
}

void picture_device::put(int x, int y, std::int64_t drawn) {
    if (x < 0 || x >= canvas.width || y < 0 || y >= canvas.height) return;
    std::int64_t &pixel = canvas.pixels[static_cast<std::size_t>(y) * canvas.width + x];
    // Inverting background gives the drawn value itself, and the same once more gives background
    // again. All other modes just store the value.
    pixel = mode == draw_modes::invert ? pixel ^ (drawn ^ color_background) : drawn;
}

// Along its longer direction a line has one pixel for each middle that it passes.
void picture_device::draw_line(point a, point b, int drawn) {
    // The colour takes the low 32 bits, the style begins at bit 32 and the width at bit 48. A line
    // of style 0 and width 0 is therefore its plain colour, equal to a filled pixel.
    const std::int64_t marked = drawn | std::int64_t{style} << 32 | std::int64_t{line_width} << 48;
    const bool steep = std::fabs(b.y - a.y) > std::fabs(b.x - a.x);
    // Afterwards x is the longer direction, whichever it was, and put gets the coordinates swapped
    // back.
    if (steep) {
        std::swap(a.x, a.y);
        std::swap(b.x, b.y);
    }
    // With the ends in a fixed order, both directions of a line go through the same arithmetic and
    // round alike.
    if (b.x < a.x) std::swap(a, b);
    const int first = std::max(pixel_from(a.x), 0);
    // The end is left out: from 10 to 60 the pixels are 10 to 59, and 60 belongs to the line that
    // goes on from there. A line without length has no pixels, so the division below never meets a
    // zero. The larger side is the limit because x and y may be swapped; put clips exactly.
    const int end = std::min(pixel_from(b.x), std::max(canvas.width, canvas.height));
    for (int i = first; i < end; ++i) {
        // The height is taken at the middle of the pixel: from (10, 10) to (60, 30), pixel 10 gets
        // 10 + 20 * 0.5 / 50 = 10.2 and lies in row 10.
        const double across = a.y + (b.y - a.y) * (i + 0.5 - a.x) / (b.x - a.x);
        const int j = static_cast<int>(std::floor(std::clamp(across, -1e6, 1e6)));
        steep ? put(j, i, marked) : put(i, j, marked);
    }
}

// Goes through the rows and fills between pairs of crossings with the outline, so where a polygon
// overlaps itself twice there is a hole. The last corner is joined to the first. Style and width
// leave no mark here.
void picture_device::fill(const std::vector<point> &corners, int drawn) {
    for (int y = 0; y < canvas.height; ++y) {
        std::vector<double> crossings;
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const point &a = corners[i], &b = corners[(i + 1) % corners.size()];
            // One comparison includes the middle of the row and the other side excludes it, so a
            // corner right on it counts once, and a level edge not at all. That keeps the number
            // of crossings even, and the division never meets equal heights.
            if ((a.y <= y + 0.5) != (b.y <= y + 0.5))
                crossings.push_back(a.x + (b.x - a.x) * (y + 0.5 - a.y) / (b.y - a.y));
        }
        std::sort(crossings.begin(), crossings.end());
        for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
            for (int x = std::max(pixel_from(crossings[i]), 0);
                 x < std::min(pixel_from(crossings[i + 1]), canvas.width); ++x)
                put(x, y, drawn);
    }
}
