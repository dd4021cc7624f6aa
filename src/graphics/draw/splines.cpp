/*
 * Evaluates a spline at evenly spaced parameters within each segment and draws a line through the
 * points. They stay in one file-wide array that doesn't know its curve, so it has to be freed
 * before another curve is drawn from a later segment.
 */
#include "graphics/draw/splines.h"

#include "base/growable_array.h"
#include "geometry/entity.h"
#include "graphics/draw_primitives.h"
#include "graphics/named_functions.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int steps = 5; // in a segment

struct curve_point {
    vector at;
};
std::vector<curve_point> points;

} // namespace

void spline_pnt_alloc(int segments) {
    points.reserve(segments * steps + 1);
}

void spline_pnt_free() {
    points = {};
}

void draw_spline_(const spline *curve, int first, int last, int free_after) {
    // n parameters bound n - 1 segments, so the last has index n - 2.
    const int last_segment = xar_count_func(&curve->params) - 2;
    if (last < 0 || last > last_segment) last = last_segment;
    first = std::max(first, 0);
    if (last < first || !bound::eval_spline) return;

    // 11 kept points cover segments 0 and 1, so computing starts at 2 at the latest.
    first = std::min(first, static_cast<int>(points.size()) / steps); // whatever nobody has computed yet
    points.resize(std::max<std::size_t>(points.size(), (last + 1) * steps + 1));
    for (int i = first * steps; i <= (last + 1) * steps; ++i) {
        // The very last point has no segment of its own: with last = 1, i = 10 stays in segment 1
        // and falls on its end.
        const int segment = std::min(i / steps, last);
        const double start = curve->params[segment], end = curve->params[segment + 1];
        bound::eval_spline(curve, start + (i - segment * steps) * (end - start) / steps, 0, points[i].at, nullptr,
                           nullptr);
    }

    g_start();
    g_move(points[0].at);
    for (int i = 1; i <= (last + 1) * steps; ++i)
        g_draw(points[i].at);
    g_flush();
    if (free_after) spline_pnt_free();
}
