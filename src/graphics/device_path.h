// The way from the model to the device, which drawing and the playback of display lists share: points are mapped to
// pixels, their box is held against the window, and lines of any length are taken in runs.
#pragma once
#include "graphics/toolkit.h"
#include "graphics/windows.h"

#include <algorithm>
#include <cmath>

inline bool draws_on_device(const graph_window *window) {
    return window && (window->output & output_bits::draws) && *window->graphics_type;
}
inline bool records_items(const graph_window *window) {
    return window->output & output_bits::records;
}

// Calls a slot of the window's table, marked as busy, when the window draws on its device; else answers 0.
template <auto slot, class... A> auto draw_on_device(graph_window *window, const A &...arguments) {
    using result = decltype((window->functions.*slot)(window, arguments...));
    if (!draws_on_device(window)) return result{};
    const busy_device busy(window);
    return (window->functions.*slot)(window, arguments...);
}

// What perspective does with a point, where a matrix has it.
enum class division {
    xy,
    xyz,
    limited_xy, // in playback: a point without an image isn't divided, and none comes out above 10000
};

inline double divisor(double w, division rule) {
    if (std::fabs(w) >= 1e-9) return w;
    const double least = rule == division::limited_xy ? 1 : 1e-9;
    return w < 0 ? -least : least;
}

// Maps a point of doubles or floats to one of either; they may be the same.
template <class From, class To>
[[gnu::always_inline]] inline void map_point(const double *matrix, const From *point, To *out,
                                             division rule = division::xy) {
    const double x = point[0], y = point[1], z = point[2];
    const auto product = [=](int column) {
        return x * matrix[column] + y * matrix[column + 4] + z * matrix[column + 8] + matrix[column + 12];
    };
    double mapped[3] = {product(0), product(1), product(2)};
    if (matrix[3] != 0 || matrix[7] != 0 || matrix[11] != 0) {
        const double w = divisor(product(3), rule);
        mapped[0] /= w;
        mapped[1] /= w;
        if (rule == division::xyz) mapped[2] /= w;
        if (rule == division::limited_xy) {
            mapped[0] = std::min(mapped[0], 10000.0);
            mapped[1] = std::min(mapped[1], 10000.0);
        }
    }
    for (int axis = 0; axis < 3; ++axis)
        out[axis] = static_cast<To>(mapped[axis]);
}

// The same for many points, or for every second one with step 2. They may stay where they are, unless some are left
// out.
void map_points(const double *matrix, const float_point *points, int count, int step, float_point *out, division rule);

// A point as devices and display lists want it.
struct as_floats {
    float_point point;
    explicit as_floats(const vector p)
        : point{static_cast<float>(p[0]), static_cast<float>(p[1]), static_cast<float>(p[2])} {}
};

inline bool is_inside(const float *pixel, const double *rectangle) {
    return pixel[0] >= rectangle[0] && pixel[0] <= rectangle[3] && pixel[1] >= rectangle[1] && pixel[1] <= rectangle[4];
}

enum class placement { outside, across, inside };

// The box around points on the device: minima, then maxima.
class device_box {
public:
    void add(const float *point) {
        const auto widen = [&](int axis) { // not a loop: boxes of many points stay in registers
            sides[axis] = std::min(sides[axis], point[axis]);
            sides[axis + 3] = std::max(sides[axis + 3], point[axis]);
            return point[axis] - point[axis];
        };
        no_number += widen(0) + widen(1) + widen(2);
    }
    void add(const float_point *points, int count);
    const float *data() const { return sides; }
    bool is_finite() const { return no_number == 0; }

    // Points that are infinite or no numbers count as outside, with all that they are joined to.
    placement against(const double *rectangle) const {
        if (!is_finite() || sides[3] < rectangle[0] || sides[0] > rectangle[3] || sides[4] < rectangle[1] ||
            sides[1] > rectangle[4])
            return placement::outside;
        const bool inside = sides[0] >= rectangle[0] && sides[3] <= rectangle[3] && sides[1] >= rectangle[1] &&
                            sides[4] <= rectangle[4];
        return inside ? placement::inside : placement::across;
    }

private:
    static constexpr float empty_side = 1e9f;
    float sides[6] = {empty_side, empty_side, empty_side, -empty_side, -empty_side, -empty_side};
    float no_number = 0; // 0 as long as all are
};

inline device_box box_around(const float_point *pixels, int count) {
    device_box box;
    box.add(pixels, count);
    return box;
}

// Where a box lies that comes as its six sides.
inline placement place_of(const float box[6], const graph_window *window) {
    device_box corners;
    corners.add(box);
    corners.add(box + 3);
    return corners.against(window->pixel_outline);
}

// Calls draw(points, count) for runs of a line. Each begins with the last point of the one before.
template <class Point, class Draw> void for_each_run(const Point *points, int count, int most, Draw draw) {
    while (count > most) {
        draw(points, most);
        points += most - 1;
        count -= most - 1;
    }
    if (count > 0) draw(points, count);
}
