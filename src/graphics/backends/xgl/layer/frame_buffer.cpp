/*
 * Draws shaded triangles, lines and flat areas into a picture in memory, with a depth for each
 * pixel. The upper byte of a pixel tells when it was drawn, and each row knows when it was last
 * cleared as a whole: such a clear touches no pixels, and take_changes finds new ones by comparing
 * numbers. Drawing needs a size and a pipeline first, and goes through begin_row, which catches up
 * on a postponed clearing of depths. take_changes then collects the runs and moves the time on; it
 * has to come before the next clear.
 */
#include "graphics/backends/xgl/layer/frame_buffer.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// The time counts above the 24 bits of colour, so whole pixels can be compared: one of 0x05000000
// or more is newer than anything from time 4, whatever the colours are.
constexpr std::uint32_t one_step = 0x1000000; // of the time in a pixel
constexpr float endless_depth = 1e30F;

// The conversion cuts towards zero, which already rounds negative numbers up: 2.25 becomes 2 and
// then 3, 3.0 stays 3, and -1.5 becomes -1. The value must fit an int.
int round_up(float value) {
    const int whole = static_cast<int>(value);
    return whole + (value > static_cast<float>(whole));
}

// Colours with 16 bits behind the point, rounded. Sums of steps may miss the last colour by a little.
int_lanes to_fixed(lanes value) {
    return __builtin_convertvector(value * to_lanes(65536), int_lanes);
}
// Rounds when the lower 16 bits are cut off, and gives sums of steps some room: steps cut to
// 1/65536 are off by less than 0.02 after 1000 pixels, so a colour that ends at 0 doesn't slip
// below it.
constexpr int_lanes half = {0x8000, 0x8000, 0x8000, 0};

// A value that is no number fails the first comparison and becomes the least one, so the result
// can be converted to int if the limits can.
lanes within(lanes value, const lanes &least, const lanes &most) {
    value = value > least ? value : least;
    return value < most ? value : most;
}
int_lanes round_up(lanes value) {
    const int_lanes whole = __builtin_convertvector(value, int_lanes);
    // Comparing lanes gives -1 where it holds, so subtracting adds one.
    return whole - (value > __builtin_convertvector(whole, lanes));
}

std::uint32_t to_color(int red, int green, int blue) {
    // The whole part is in bits 16 to 23: red is in its place already, green and blue move down.
    // 256 would be masked to 0, so values have to be limited before.
    return (red & 0xFF0000) | (green >> 8 & 0xFF00) | (blue >> 16 & 0xFF);
}

std::uint32_t mixed(std::uint32_t front, std::uint32_t back, float transparency) {
    std::uint32_t out = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const float in_front = static_cast<float>(front >> shift & 0xFF),
                    behind = static_cast<float>(back >> shift & 0xFF);
        // With a transparency of 0.25, 200 in front of 100 gives 175.5, cut to 175. The upper
        // bytes are left out, so the caller has to add the time.
        out |= static_cast<std::uint32_t>(in_front + transparency * (behind - in_front) + 0.5F) << shift;
    }
    return out;
}

// From one pixel to the next.
struct pixel_step {
    int red, green, blue;
    float depth;
};

// Most surfaces hide what is behind them, and nothing else has to be looked at.
void fill_plain_run(std::uint32_t *color, float *depth, int count, std::uint32_t now, const lanes &value,
                    const pixel_step &step) {
    const int_lanes start = to_fixed(value) + half;
    int red = start[0], green = start[1], blue = start[2];
    float z = value[3];
    for (int i = 0; i < count; ++i, red += step.red, green += step.green, blue += step.blue, z += step.depth) {
        // At equal depths the earlier surface stays; draw_line and fill_area draw over it instead.
        if (z >= depth[i]) continue;
        depth[i] = z;
        color[i] = to_color(red, green, blue) | now;
    }
}

} // namespace

void frame_buffer::resize(int new_width, int new_height) {
    if (width == new_width && height == new_height) return;
    const std::uint32_t background = rows.empty() ? 0 : rows.front().background;
    width = new_width;
    height = new_height;
    // Time 0 is older than the rows' cleared time of 1, so the new picture shows the background
    // without being filled with it.
    colors.assign(static_cast<std::size_t>(width) * height, 0);
    depths.assign(colors.size(), endless_depth);
    now = one_step;
    // With first at the width and last at 0 a range is empty, and min and max can widen it without
    // a special case.
    rows.assign(height, {width, 0, width, 0, false, background, now});
}

// Whole rows are only marked: most of them will stay empty.
void frame_buffer::clear(const pixel_area &area, std::uint32_t color, bool clears_depths) {
    const int left = std::max(area.left, 0), right = std::min(area.right, width);
    if (left >= right) return;
    const bool is_whole = left == 0 && right == width;
    for (int y = std::max(area.top, 0); y < std::min(area.bottom, height); ++y) {
        row_state &row = rows[y];
        if (is_whole) {
            row.background = color;
            // After a clear at time 5, pixels of time 4 count as background and new ones get time
            // 6. A pixel drawn at time 5 before the clear would survive it, so changes have to be
            // taken first.
            row.cleared = now;
            // A clearing that is still owed stays owed when this call leaves the depths alone.
            row.has_old_depths |= clears_depths;
            continue;
        }
        const std::size_t start = static_cast<std::size_t>(y) * width;
        // With the present time these pixels are not older than the row's last clear, so their
        // colour holds, but older than what is drawn after pass_time, so they are not reported as
        // changes. The colour needs an empty upper byte.
        std::fill(&colors[start + left], &colors[start] + right, color | now);
        if (clears_depths) std::fill(&depths[start + left], &depths[start] + right, endless_depth);
    }
    pass_time();
}

void frame_buffer::pass_time() {
    now += one_step;
    // After time 255 the sum overflows to 0, and new pixels would seem older than those already
    // there.
    if (now) return;
    // It starts anew: pixels are from before the last clear, or from behind it.
    for (int y = 0; y < height; ++y) {
        std::uint32_t *const color = &colors[static_cast<std::size_t>(y) * width];
        std::transform(color, color + width, color, [&](std::uint32_t pixel) {
            // Background pixels get time 0 and the others time 1. Against a cleared time of 1, the
            // comparison then answers as before.
            return (pixel & color_bits) | (pixel < rows[y].cleared ? 0 : one_step);
        });
        // Only after the row's pixels, which are compared with the old time.
        rows[y].cleared = one_step;
    }
    // Later than both times given above, so no renumbered pixel counts as new.
    now = 2 * one_step;
}

// The range of first and last needs no reset: clear marks rows when no changes are pending, and
// begin_row calls this before the first new pixel.
void frame_buffer::clear_depths(int y) {
    row_state &row = rows[y];
    const std::size_t start = static_cast<std::size_t>(y) * width;
    if (row.deep_first < row.deep_last)
        std::fill(&depths[start + row.deep_first], &depths[start] + row.deep_last, endless_depth);
    row.deep_first = width;
    row.deep_last = 0;
    row.has_old_depths = false;
}

// --- triangles ---

// Sorted by y, the long side runs from the first corner to the last one; the middle corner parts the two short sides.
void frame_buffer::fill_triangle(const shaded_point &first, const shaded_point &second, const shaded_point &third,
                                 const surface_style &style) {
    const shaded_point *a = &first, *b = &second, *c = &third;
    if (b->y < a->y) std::swap(a, b);
    if (c->y < b->y) std::swap(b, c);
    if (b->y < a->y) std::swap(a, b);
    const pixel_area &area = view->area;
    // The negated comparisons also turn away a y that is no number.
    if (!(c->y > static_cast<float>(area.top)) || !(a->y < static_cast<float>(area.bottom))) return;
    // Corners far outside are replaced by the area's edge before the conversion, since an int
    // couldn't hold them.
    const int top = std::max(a->y > -1e9F ? round_up(a->y) : area.top, area.top);
    // The last row is left out: from 2.25 to 5 these are rows 3 and 4, and row 5 goes to the
    // triangle below.
    const int bottom = c->y < static_cast<float>(area.bottom) ? round_up(c->y) : area.bottom;
    if (top >= bottom) return; // small triangles often lie between the rows
    const float ab_x = b->x - a->x, ab_y = b->y - a->y, ac_x = c->x - a->x, ac_y = c->y - a->y;
    const float size = ab_x * ac_y - ac_x * ab_y; // positive with the middle corner at the right
    if (!(std::fabs(size) > 1e-9F) || !(std::fabs(size) < 1e30F)) return;

    const bool is_plain = style.transparency <= 0 && style.tests_depth && !style.clips_depth;
    const lanes ab = b->value - a->value, ac = c->value - a->value;
    // Solves the sides ab and ac for the change per pixel, colours and depth at once. With ab =
    // (10, 0), ac = (0, 10) and red 50 higher at b, the size is 100 and red grows by 50 * 10 / 100
    // = 5.
    const lanes along_x = (ab * to_lanes(ac_y) - ac * to_lanes(ab_y)) / to_lanes(size);
    const lanes along_y = (ac * to_lanes(ab_x) - ab * to_lanes(ac_x)) / to_lanes(size);
    const int_lanes steps = to_fixed(along_x);
    const pixel_step step = {steps[0], steps[1], steps[2], along_x[3]};
    // A short side without height has no usable slope, but no drawn row takes it: from_b is at
    // least 0 in each if a and b are level, and below 0 if b and c are.
    const float long_slope = ac_x / ac_y, upper_slope = ab_x / ab_y, lower_slope = (c->x - b->x) / (c->y - b->y);
    const lanes least_x = to_lanes(static_cast<float>(area.left)), most_x = to_lanes(static_cast<float>(area.right));
    const bool has_short_side_left = size < 0;
    int_lanes left{}, right{};
    lanes from_a{};
    std::size_t start_of_row = static_cast<std::size_t>(top) * width;
    for (int y = top; y < bottom; ++y, start_of_row += width) {
        const int i = (y - top) % 4;
        if (i == 0) { // the sides in this row and the next three
            const lanes at = to_lanes(static_cast<float>(y)) + lanes{0, 1, 2, 3}, from_b = at - to_lanes(b->y);
            from_a = at - to_lanes(a->y);
            const lanes on_long_side = to_lanes(a->x) + from_a * to_lanes(long_slope),
                        on_short_side = from_b < 0 ? to_lanes(a->x) + from_a * to_lanes(upper_slope)
                                                   : to_lanes(b->x) + from_b * to_lanes(lower_slope);
            // Both sides are rounded up and the right one is left out: of two triangles with an
            // edge at x = 4, one ends with pixel 3 and the other starts with 4.
            left = round_up(within(has_short_side_left ? on_short_side : on_long_side, least_x, most_x));
            right = round_up(within(has_short_side_left ? on_long_side : on_short_side, least_x, most_x));
        }
        const int from = left[i], to = right[i];
        // Before begin_row, so that a row without pixels keeps its postponed clearing.
        if (from >= to) continue;
        // Computed from the corner in each row, so errors don't add up downwards.
        const lanes start =
            within(a->value + along_x * to_lanes(static_cast<float>(from) - a->x) + along_y * to_lanes(from_a[i]),
                   least_value, most_value);
        row_state &row = begin_row(y);
        row.first = std::min(row.first, from);
        row.last = std::max(row.last, to);
        if (is_plain)
            fill_plain_run(&colors[start_of_row + from], &depths[start_of_row + from], to - from, now, start, step);
        else
            fill_run(y, from, to, start, along_x, style);
    }
}

// One of the sixteen pixels of a square after the other goes as a surface gets more transparent.
bool frame_buffer::lets_through(int x, int y, float transparency) const {
    static constexpr int order[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
    // At 0.5 the places 0 to 7 are left out, eight of sixteen; 0 leaves out none and 1 all. The
    // pattern is fixed to the picture, so surfaces of equal transparency leave out the same
    // pixels.
    return static_cast<float>(order[y & 3][x & 3]) + 0.5F < transparency * 16;
}

void frame_buffer::fill_run(int y, int from, int to, lanes value, const lanes &step, const surface_style &style) {
    const row_state &row = rows[y];
    std::uint32_t *const color = &colors[static_cast<std::size_t>(y) * width];
    float *const depth = &depths[static_cast<std::size_t>(y) * width];
    for (int x = from; x < to; ++x, value += step) {
        const float z = value[3];
        if (style.tests_depth && z >= depth[x]) continue;
        if (style.clips_depth && (z < view->nearest || z > view->farthest)) continue;
        const int_lanes fixed = to_fixed(within(value, least_value, most_value)) + half;
        const std::uint32_t front = to_color(fixed[0], fixed[1], fixed[2]);
        if (style.mixes && style.transparency > 0) {
            // A pixel older than the row's clear still holds its former colour, which must not
            // shine through.
            const std::uint32_t behind = color[x] < row.cleared ? row.background : color[x];
            color[x] = mixed(front, behind, style.transparency) | now; // what is behind may still come
            continue;
        }
        // A pixel left out keeps its depth too, so a surface behind can still fill the gap later.
        if (lets_through(x, y, style.transparency)) continue;
        if (style.tests_depth) depth[x] = z;
        color[x] = front | now;
    }
}

// --- lines and flat areas ---

void frame_buffer::draw_line(const shaded_point &from, const shaded_point &to) {
    const float long_side = std::max(std::fabs(to.x - from.x), std::fabs(to.y - from.y));
    if (!(long_side <= static_cast<float>(width + height))) return; // an end is no number
    // Rounded up, so that a step moves by one pixel at most and leaves no gap. A length of 5 gives
    // 6 pixels with both ends; a length of 0 gives one.
    const int steps = round_up(long_side);
    const float part = steps ? 1 / static_cast<float>(steps) : 0;
    for (int i = 0; i <= steps; ++i) {
        const float at = static_cast<float>(i) * part;
        const int x = static_cast<int>(from.x + at * (to.x - from.x) + 0.5F),
                  y = static_cast<int>(from.y + at * (to.y - from.y) + 0.5F);
        if (x < view->area.left || x >= view->area.right || y < view->area.top || y >= view->area.bottom) continue;
        const lanes value = from.value + to_lanes(at) * (to.value - from.value);
        // Has to come before the depth is read, as it may reset the row's depths.
        row_state &row = begin_row(y);
        const std::size_t place = static_cast<std::size_t>(y) * width + x;
        if (value[3] > depths[place]) continue; // on a surface, it is drawn
        const int_lanes color = to_fixed(within(value, least_value, most_value)) + half;
        row.first = std::min(row.first, x);
        row.last = std::max(row.last, x + 1);
        depths[place] = value[3];
        colors[place] = to_color(color[0], color[1], color[2]) | now;
    }
}

void frame_buffer::fill_area(std::span<const shaded_point> corners) {
    const shaded_point &first = corners.front();
    const auto step_to = [&](const shaded_point &at) {
        return std::array<double, 3>{at.x - first.x, at.y - first.y, at.value[3] - first.value[3]};
    };
    // The plane comes from the largest triangle with the first corner.
    double size = 0, along_x = 0, along_y = 0;
    for (std::size_t i = 2; i < corners.size(); ++i) {
        const auto [ax, ay, az] = step_to(corners[i - 1]);
        const auto [bx, by, bz] = step_to(corners[i]);
        // Twice the area, with a sign. A thin triangle would magnify rounding errors in the
        // divisions, and corners on one line give 0. Fewer than three corners leave the size at 0
        // too, and nothing is drawn.
        const double own_size = ax * by - ay * bx;
        if (std::fabs(own_size) <= std::fabs(size)) continue;
        size = own_size;
        along_x = (az * by - ay * bz) / size;
        along_y = (ax * bz - az * bx) / size;
    }
    if (size == 0) return; // it is seen from the side
    // By so much its depth changes within a pixel. What comes later in the same plane is drawn over it.
    const float slope = static_cast<float>(std::fabs(along_x) + std::fabs(along_y));

    const int_lanes fixed = to_fixed(first.value) + half;
    const std::uint32_t bits = to_color(fixed[0], fixed[1], fixed[2]) | now;
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &shaded_point::y);
    const int last_row = std::min(round_up(bottom.y), view->area.bottom);
    std::vector<float> crossings;
    for (int y = std::max(round_up(top.y), view->area.top); y < last_row; ++y) {
        const float row = static_cast<float>(y);
        crossings.clear();
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const shaded_point &a = corners[i], &b = corners[i + 1 < corners.size() ? i + 1 : 0];
            // An edge counts when just one of its ends is at or above the row. Level edges drop
            // out, so nothing is divided by 0, and a corner on the row isn't counted twice where
            // the outline passes through. A closed outline gives an even number.
            if ((a.y <= row) != (b.y <= row)) crossings.push_back(a.x + (row - a.y) * (b.x - a.x) / (b.y - a.y));
        }
        std::ranges::sort(crossings);
        // Every second stretch is inside: crossings at 2.5 and 7 fill the pixels 3 to 6.
        for (std::size_t i = 1; i < crossings.size(); i += 2) {
            const int from = std::max(round_up(crossings[i - 1]), view->area.left),
                      to = std::min(round_up(crossings[i]), view->area.right);
            if (from >= to) continue;
            row_state &state = begin_row(y);
            state.first = std::min(state.first, from);
            state.last = std::max(state.last, to);
            const double start = first.value[3] + along_y * (y - first.y) - along_x * first.x;
            std::uint32_t *const color = &colors[static_cast<std::size_t>(y) * width];
            float *const depth = &depths[static_cast<std::size_t>(y) * width];
            for (int x = from; x < to; ++x) {
                const float z = static_cast<float>(start + along_x * x);
                if (z > depth[x]) continue;
                // If the depth grows by 0.01 to the right and 0.02 downwards, 0.03 is added.
                depth[x] = z + slope;
                color[x] = bits;
            }
        }
    }
}

// --- changes ---

void frame_buffer::add_runs(int y) {
    const std::uint32_t *const color = &colors[static_cast<std::size_t>(y) * width];
    const auto is_new = [this](std::uint32_t pixel) { return pixel >= now; };
    const std::uint32_t *const end = color + rows[y].last;
    // The range may hold older pixels, between shapes or where the depth test failed. New pixels
    // 3, 4 and 9 give two runs, of lengths 2 and 1.
    for (const std::uint32_t *at = color + rows[y].first; (at = std::find_if(at, end, is_new)) != end;) {
        const std::uint32_t *const behind = std::find_if_not(at, end, is_new);
        runs.push_back({static_cast<int>(at - color), y, static_cast<int>(behind - at)});
        at = behind;
    }
}

// The list is used again: the next call overwrites what this one returned.
const std::vector<pixel_run> &frame_buffer::take_changes() {
    runs.clear();
    if (!std::exchange(has_changes, false)) return runs;
    for (int y = 0; y < height; ++y) {
        row_state &row = rows[y];
        if (row.first >= row.last) continue;
        add_runs(y);
        // The range is emptied for the next drawing, but its depths remain written, so
        // clear_depths has to know of it.
        row.deep_first = std::min(row.deep_first, std::exchange(row.first, width));
        row.deep_last = std::max(row.deep_last, std::exchange(row.last, 0));
    }
    // After the last row, since add_runs recognises new pixels by the present time.
    pass_time();
    return runs;
}
