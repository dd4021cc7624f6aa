// Most lines lie inside the rectangle or beyond one of its sides, which comparisons tell. The others are cut where they
// cross a side. There is some slack: a crossing may lie that far beyond a corner, and lines that aren't longer than
// that in one direction are cut in the other one only.
#include "graphics/draw/clipping/line_clipping.h"

#include "graphics/window_calls.h"

#include <algorithm>
#include <cmath>

namespace {

struct rectangle_sides {
    double lower[2], upper[2];

    explicit rectangle_sides(const double *box) : lower{box[0], box[1]}, upper{box[3], box[4]} {}
    template <class Number> bool contains(const Number *p, double margin = 0) const {
        return p[0] >= lower[0] - margin && p[0] <= upper[0] + margin && p[1] >= lower[1] - margin &&
               p[1] <= upper[1] + margin;
    }
    template <class Number> bool misses(const Number *p, const Number *q) const {
        return std::max(p[0], q[0]) < lower[0] || std::min(p[0], q[0]) > upper[0] || std::max(p[1], q[1]) < lower[1] ||
               std::min(p[1], q[1]) > upper[1];
    }
};

// Half a pixel. In the view, which may be shown at any size, only what rounding makes of a crossing.
double slack_of(const float *, const float *, const rectangle_sides &) {
    return 0.5;
}
double slack_of(const double *from, const double *to, const rectangle_sides &sides) {
    double largest = 0;
    for (const double *const point : {from, to, sides.lower, sides.upper})
        largest = std::max({largest, std::fabs(point[0]), std::fabs(point[1])});
    return 1e-12 * largest;
}

struct crossing {
    double t; // from 0 at the start of the line to 1 at its end
    double at[2];
};

clip_result result_of(bool start_moved, bool end_moved) {
    if (start_moved) return end_moved ? clip_both_moved : clip_start_moved;
    return end_moved ? clip_end_moved : clip_whole;
}

template <class Number> bool clamp(Number *value, double low, double high) {
    const Number before = *value;
    *value = static_cast<Number>(std::min(std::max<double>(before, low), high));
    return *value != before;
}

// The crossings with the lines through the sides that lie at the rectangle: left, right, and the other two.
template <class Number>
int find_crossings(const Number *from, const Number *to, const rectangle_sides &sides, double slack, crossing *found) {
    const double d[2] = {double(to[0]) - from[0], double(to[1]) - from[1]};
    int count = 0;
    for (int axis = 0; axis < 2; ++axis)
        for (const double side : {sides.lower[axis], sides.upper[axis]}) {
            if (!(std::min(from[axis], to[axis]) < side && side < std::max(from[axis], to[axis]))) continue;
            const double t = (side - from[axis]) / d[axis];
            const crossing candidate{t, {from[0] + t * d[0], from[1] + t * d[1]}};
            if (sides.contains(candidate.at, slack)) found[count++] = candidate;
        }
    return count;
}

bool same_place(const crossing &a, const crossing &b, double slack) {
    return std::fabs(a.at[0] - b.at[0]) <= slack && std::fabs(a.at[1] - b.at[1]) <= slack;
}

template <class Number> void move_end(const crossing &to, Number *end) {
    end[0] = static_cast<Number>(to.at[0]);
    end[1] = static_cast<Number>(to.at[1]);
}

template <class Number>
clip_result clip_line(const Number *from, const Number *to, Number *new_from, Number *new_to, const double *rectangle) {
    std::copy_n(from, 3, new_from);
    std::copy_n(to, 3, new_to);
    const rectangle_sides sides(rectangle);
    const bool from_inside = sides.contains(from), to_inside = sides.contains(to);
    if (from_inside && to_inside) return clip_whole;
    if (!from_inside && !to_inside && sides.misses(from, to)) return clip_nothing;

    const double d[2] = {double(to[0]) - from[0], double(to[1]) - from[1]};
    if (!std::isfinite(d[0]) || !std::isfinite(d[1])) return clip_nothing;
    const double slack = slack_of(from, to, sides);
    for (int axis = 0; axis < 2; ++axis)
        if (std::fabs(d[axis]) < slack) {
            const int other = 1 - axis;
            const bool start_moved = clamp(&new_from[other], sides.lower[other], sides.upper[other]);
            return result_of(start_moved, clamp(&new_to[other], sides.lower[other], sides.upper[other]));
        }

    crossing found[4];
    const int count = find_crossings(from, to, sides, slack, found);
    if (from_inside != to_inside && count) {
        move_end(found[0], from_inside ? new_to : new_from);
        return from_inside ? clip_end_moved : clip_start_moved;
    }
    if (!count) return clip_nothing;
    const auto [first, last] =
        std::minmax_element(found, found + count, [](const crossing &a, const crossing &b) { return a.t < b.t; });
    if (same_place(*first, *last, slack)) return clip_nothing;
    move_end(*first, new_from);
    move_end(*last, new_to);
    return clip_both_moved;
}

} // namespace

clip_result clip_line_to_window(graph_window *window, const vector from, const vector to, vector new_from,
                                vector new_to, const double *rectangle) {
    return clip_line(from, to, new_from, new_to, rectangle ? rectangle : retrieve_pixel_outline(window));
}

clip_result clip_line_to_window_float(graph_window *window, const float_point from, const float_point to,
                                      float_point new_from, float_point new_to, const double *rectangle) {
    return clip_line(from, to, new_from, new_to, rectangle ? rectangle : retrieve_pixel_outline(window));
}
