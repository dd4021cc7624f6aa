#include "graphics/backends/softshade/raster.h"

#include "graphics/back_end.h"
#include "graphics/colours.h"
#include "graphics/window_calls.h"

#include "base/diagnostics.h"
#include "base/formatter.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <tuple>
#include <utility>

namespace {

constexpr int most_pixels = 1 << 26; // no screen has as many
constexpr int nearest = 2147483647;
constexpr int shade_bits = 20; // of the fraction of a colour index
constexpr int depth_bits = 30; // of the fraction of a depth; a step beyond the end must fit as well

constexpr int dither_step = 1 << (shade_bits - 4);
constexpr int dither[4][4] = {{0 * dither_step, 8 * dither_step, 3 * dither_step, 11 * dither_step},
                              {15 * dither_step, 4 * dither_step, 12 * dither_step, 7 * dither_step},
                              {2 * dither_step, 10 * dither_step, 1 * dither_step, 9 * dither_step},
                              {13 * dither_step, 6 * dither_step, 14 * dither_step, 5 * dither_step}};

// --- the picture's memory ---

void free_raster(window_bitmap &bitmap) {
    if (bitmap.rows) std::free(bitmap.rows[0]);
    std::free(bitmap.rows);
    bitmap.rows = nullptr;
    bitmap.row_count = bitmap.column_count = 0;
}

void make_raster(window_bitmap &bitmap, int rows, int columns) {
    free_raster(bitmap);
    auto *const pixels = static_cast<unsigned char *>(std::malloc(static_cast<std::size_t>(rows) * columns));
    auto **const starts = static_cast<unsigned char **>(std::malloc(sizeof(unsigned char *) * rows));
    if (!pixels || !starts) {
        std::free(pixels);
        std::free(starts);
        return;
    }
    for (int row = 0; row < rows; ++row)
        starts[row] = pixels + static_cast<std::size_t>(row) * columns;
    bitmap.rows = starts;
    bitmap.row_count = rows;
    bitmap.column_count = columns;
}

int extent_of(double lower, double upper) {
    constexpr double most = 32767; // of a window
    return static_cast<int>(std::min(std::fabs(upper - lower) + 0.5, most)) + 1;
}

// --- filling ---

struct corner {
    int x, y;
    const softshade_vertex *vertex;
};

// From one end to the other, as distances from the eye have it.
double between(double a, double b, double part, double w_far) {
    const double near_end = part * (a + w_far), far_end = (1 - part) * (b + w_far);
    const double sum = near_end + far_end;
    return sum == 0 ? a : a + near_end / sum * (b - a);
}

// One side of the polygon, followed from row to row.
struct polygon_side {
    corner top, bottom;
    double x, slope;
    std::int64_t depth, depth_step;
    std::int64_t shade, shade_step;

    polygon_side(const corner &a, const corner &b) : top(a), bottom(b) {
        if (top.y > bottom.y) std::swap(top, bottom);
        const int rows = std::max(bottom.y - top.y, 1);
        x = top.x;
        slope = double(bottom.x - top.x) / rows;
        depth = static_cast<std::int64_t>(top.vertex->depth) << depth_bits;
        depth_step = ((static_cast<std::int64_t>(bottom.vertex->depth) << depth_bits) - depth) / rows;
        shade = shade_of(*top.vertex);
        shade_step = (shade_of(*bottom.vertex) - shade) / rows;
    }
    static std::int64_t shade_of(const softshade_vertex &vertex) {
        return static_cast<std::int64_t>(std::clamp(vertex.shade, 0.0F, 255.0F) * (1 << shade_bits));
    }
    void go_on() {
        x += slope;
        depth += depth_step;
        shade += shade_step;
    }
    double weight(int row, double w_far) const {
        const double part = double(row - top.y) / std::max(bottom.y - top.y, 1);
        return between(top.vertex->w, bottom.vertex->w, part, w_far);
    }
};

class polygon_sides {
public:
    void add(const polygon_side &side) { sides[count++] = side; }

    // The next side that begins in a row, the leftmost first; null without one.
    polygon_side *take(int row) {
        int best = -1;
        for (int i = 0; i < count; ++i)
            if (!taken[i] && sides[i]->top.y == row && (best < 0 || is_left_of(*sides[i], *sides[best]))) best = i;
        if (best < 0) return nullptr;
        taken[best] = true;
        return &*sides[best];
    }

private:
    static bool is_left_of(const polygon_side &a, const polygon_side &b) {
        return a.top.x != b.top.x ? a.top.x < b.top.x : a.slope < b.slope;
    }
    std::optional<polygon_side> sides[16];
    bool taken[16] = {};
    int count = 0;
};

struct row_filler {
    shade_target &target;
    const int front; // 1: shifts the pattern of transparent faces

    bool leaves_out(int x, int y) const { return target.pattern && !(target.pattern[y & 3] >> ((x + front) & 15) & 1); }

    void fill(const polygon_side &left, const polygon_side &right, int y) const {
        const int from = static_cast<int>(left.x), to = static_cast<int>(right.x), width = std::max(to - from, 1);
        std::int64_t depth = left.depth, shade = left.shade;
        const std::int64_t depth_step = (right.depth - depth) / width, shade_step = (right.shade - shade) / width;
        unsigned char *const pixels = target.bitmap->rows[y];
        int *const depths = &target.depth(0, y);
        const int *const dithers = dither[y & 3];
        for (int x = from; x <= to; ++x, depth += depth_step, shade += shade_step) {
            const int here = static_cast<int>(depth >> depth_bits);
            if (here <= depths[x] || leaves_out(x, y)) continue;
            depths[x] = here;
            pixels[x] = static_cast<unsigned char>((shade + dithers[x & 3]) >> shade_bits);
        }
    }

    void fill_in_perspective(const polygon_side &left, const polygon_side &right, int y) const {
        const int from = static_cast<int>(left.x), to = static_cast<int>(right.x), width = std::max(to - from, 1);
        const double left_weight = left.weight(y, target.w_far), right_weight = right.weight(y, target.w_far);
        std::int64_t shade = left.shade;
        const std::int64_t shade_step = (right.shade - shade) / width;
        for (int x = from; x <= to; ++x, shade += shade_step) {
            const double weight = between(left_weight, right_weight, double(x - from) / width, target.w_far);
            const int here = static_cast<int>(std::clamp(weight * target.depth_scale, 0.0, double(nearest)));
            if (here <= target.depth(x, y) || leaves_out(x, y)) continue;
            target.depth(x, y) = here;
            target.bitmap->rows[y][x] = static_cast<unsigned char>((shade + dither[y & 3][x & 3]) >> shade_bits);
        }
    }
};

} // namespace

shade_target &shading_target() {
    static shade_target target;
    return target;
}

void shade_target::set_depth_range(double near_z, double far_z) {
    constexpr int trace_ranges = 349; // a run mode
    w_near = near_z;
    w_far = far_z;
    const bool is_empty = !(std::fabs(near_z - far_z) >= 1e-9);
    depth_scale = is_empty ? 0 : nearest / (near_z - far_z);
    if (is_empty && get_run_mode() == trace_ranges) kov_printf("warning w_near - w_far is 0 in the softshade driver\n");
}

int shade_target::depth_of(double z) const {
    const double inside = std::clamp(z, std::min(w_far, w_near), std::max(w_far, w_near));
    return static_cast<int>(std::clamp(nearest - std::fabs(inside - w_near) * depth_scale, 0.0, double(nearest)));
}

void softshade_alloc_raster(graph_window *window) {
    const double *const pixels = window->pixel_outline;
    const int columns = extent_of(pixels[0], pixels[3]);
    const int rows = std::min(extent_of(pixels[1], pixels[4]), most_pixels / columns);
    window_bitmap &bitmap = window->bitmap;
    if (!bitmap.rows || bitmap.row_count != rows || bitmap.column_count != columns) make_raster(bitmap, rows, columns);
    softshade_clear_raster(window);
}

void softshade_clear_raster(graph_window *window) {
    window_bitmap &bitmap = window->bitmap;
    if (!bitmap.rows) return;
    const std::size_t pixels = static_cast<std::size_t>(bitmap.row_count) * bitmap.column_count;
    std::fill_n(bitmap.rows[0], pixels, static_cast<unsigned char>(color_background));
    shade_target &target = shading_target();
    target.bitmap = &bitmap;
    target.depths.assign(pixels, 0);
}

void softshade_release_raster(graph_window *window) {
    shade_target &target = shading_target();
    if (target.bitmap == &window->bitmap) target.bitmap = nullptr;
    free_raster(window->bitmap);
}

void clear_z_buffer() {
    std::ranges::fill(shading_target().depths, 0);
}

void draw_polygon(std::span<softshade_vertex> corners, bool faces_front, bool is_perspective) {
    shade_target &target = shading_target();
    const int count = static_cast<int>(corners.size());
    polygon_sides sides;
    int row = target.bitmap->row_count;
    const auto corner_at = [&](int i) {
        return corner{static_cast<int>(corners[i].x), static_cast<int>(corners[i].y), &corners[i]};
    };
    for (softshade_vertex &vertex : corners) {
        vertex.depth = target.depth_of(vertex.z);
        vertex.w = static_cast<float>(std::clamp<double>(vertex.z, target.w_far, target.w_near) - target.w_far - 0.1);
        row = std::min(row, static_cast<int>(vertex.y));
    }
    for (int i = 0; i < count; ++i) {
        const corner a = corner_at(i), b = corner_at((i + 1) % count);
        if (a.y != b.y) sides.add({a, b});
    }
    const row_filler filler{target, faces_front};
    polygon_side *left = sides.take(row), *right = sides.take(row);
    while (left && right) {
        if (is_perspective)
            filler.fill_in_perspective(*left, *right, row);
        else
            filler.fill(*left, *right, row);
        left->go_on();
        right->go_on();
        ++row;
        if (row == left->bottom.y) left = sides.take(row);
        if (right && row == right->bottom.y) right = sides.take(row);
    }
    for (int i = 0; i < count; ++i) {
        const softshade_vertex &from = corners[i], &to = corners[(i + 1) % count];
        if (from.edge > 0)
            draw_raster_line({static_cast<int>(from.x), static_cast<int>(from.y), from.depth},
                             {static_cast<int>(to.x), static_cast<int>(to.y), to.depth}, from.edge, is_perspective);
    }
}

void draw_raster_line(raster_end from, raster_end to, int color, bool is_perspective) {
    constexpr std::int64_t lift = 4194303;
    shade_target &target = shading_target();
    if (std::tie(to.y, to.x) < std::tie(from.y, from.x)) std::swap(from, to);
    const int dx = to.x - from.x, dy = to.y - from.y, steps = std::max(std::abs(dx), std::abs(dy));
    if (!steps || !target.bitmap) return;
    const std::int64_t depth_step = (std::int64_t(to.depth) - from.depth) / steps;
    const double far_end = target.w_far * target.depth_scale; // as depths are counted
    const auto depth_at = [&](int step) {
        if (!is_perspective) return from.depth + step * depth_step;
        const double depth = between(from.depth, to.depth, double(step) / steps, far_end);
        return static_cast<std::int64_t>(std::clamp(depth, 0.0, double(nearest)));
    };
    const int x_step = dx < 0 ? -1 : 1, y_step = dy < 0 ? -1 : 1;
    const bool is_flat = std::abs(dx) >= std::abs(dy);
    const int minor = is_flat ? std::abs(dy) : std::abs(dx);
    int x = from.x, y = from.y, error = steps / 2;
    for (int i = 0; i <= steps; ++i) {
        const bool is_inside = x >= 0 && y >= 0 && x < target.bitmap->column_count && y < target.bitmap->row_count;
        if (is_inside && target.depth(x, y) < depth_at(i) + lift)
            target.bitmap->rows[y][x] = static_cast<unsigned char>(color);
        error -= minor;
        const bool sidesteps = error < 0;
        if (sidesteps) error += steps;
        if (is_flat || sidesteps) x += x_step;
        if (!is_flat || sidesteps) y += y_step;
    }
}
