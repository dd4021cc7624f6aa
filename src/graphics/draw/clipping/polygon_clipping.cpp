// A polygon is cut by one side of the rectangle after the other: each time, its points beyond the side go, and where
// its border crosses the side there is a new one. Pieces that the rectangle separates stay connected along the side. A
// polygon that zigzags across a side gets more points there than it had, so nothing limits their number.
#include "graphics/draw/clipping/polygon_clipping.h"

#include <cmath>
#include <vector>

namespace {

struct rectangle_side {
    int axis;     // 0: a line x = at, 1: y = at
    double at;    // what is not beyond it, seen from the middle, is kept
    double sense; // 1 when larger coordinates are kept, -1 for smaller ones
    double least; // how far inside a point must lie
};

// A polygon in the plane: x and y in turn.
using flat_polygon = std::vector<double>;

void cut(const flat_polygon &in, const rectangle_side &side, flat_polygon *out) {
    out->clear();
    if (in.empty()) return;
    const int other = 1 - side.axis;
    const double *previous = &in[in.size() - 2];
    const auto inside = [&](const double *p) { return side.sense * (p[side.axis] - side.at) > side.least; };
    bool previous_inside = inside(previous);
    for (std::size_t i = 0; i < in.size(); i += 2) {
        const double *const current = &in[i];
        const bool current_inside = inside(current);
        if (current_inside != previous_inside) {
            const double t = (side.at - previous[side.axis]) / (current[side.axis] - previous[side.axis]);
            double crossing[2];
            crossing[side.axis] = side.at;
            crossing[other] = previous[other] + t * (current[other] - previous[other]);
            out->insert(out->end(), crossing, crossing + 2);
        }
        if (current_inside) out->insert(out->end(), current, current + 2);
        previous = current;
        previous_inside = current_inside;
    }
}

template <class Number>
int clip_polygon(const Number (*points)[3], int count, const double *rectangle, std::vector<Number> *left) {
    static flat_polygon polygon, next;
    polygon.clear();
    double finite = 0; // stays 0 unless a coordinate isn't
    for (int i = 0; i < count; ++i) {
        polygon.insert(polygon.end(), points[i], points[i] + 2);
        finite += 0 * (double(points[i][0]) + points[i][1]);
    }
    if (finite != 0) return 0;

    constexpr double least_area = 1e-5; // between a side and a point that doesn't count as lying on it
    const double width = rectangle[3] - rectangle[0], height = rectangle[4] - rectangle[1];
    if (!(width > 0 && height > 0)) return 0;
    for (const rectangle_side &side : {rectangle_side{0, rectangle[0], 1, least_area / height},
                                       rectangle_side{1, rectangle[4], -1, least_area / width},
                                       rectangle_side{0, rectangle[3], -1, least_area / height},
                                       rectangle_side{1, rectangle[1], 1, least_area / width}}) {
        cut(polygon, side, &next);
        polygon.swap(next);
    }

    left->clear();
    for (std::size_t i = 0; i < polygon.size(); i += 2)
        left->insert(left->end(), {Number(polygon[i]), Number(polygon[i + 1]), 0});
    return static_cast<int>(polygon.size() / 2);
}

} // namespace

int clip_poly_to_window(const vector *points, int count, const outline rectangle, const vector **left) {
    static std::vector<double> kept;
    const int kept_count = clip_polygon(points, count, rectangle, &kept);
    *left = reinterpret_cast<const vector *>(kept.data());
    return kept_count;
}

int clip_poly_to_window_float(const float_point *points, int count, const outline rectangle, const float_point **left) {
    static std::vector<float> kept;
    const int kept_count = clip_polygon(points, count, rectangle, &kept);
    *left = reinterpret_cast<const float_point *>(kept.data());
    return kept_count;
}
