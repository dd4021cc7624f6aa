#include "graphics/draw/boxes.h"

#include "base/sorting.h"
#include "graphics/clip.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

// Does the line cross a side of the box that lies across this axis?
static bool crosses_side(const vector p, const vector q, const outline box, int axis) {
    constexpr double tolerance = 1e-7;
    const auto [low, high] = std::minmax(p[axis], q[axis]);
    const int other = 1 - axis;
    for (const double side : {box[axis], box[axis + 3]}) {
        if (!(low <= side && side < high)) continue;
        const double at = p[other] + (side - p[axis]) / (q[axis] - p[axis]) * (q[other] - p[other]);
        if (at >= box[other] - tolerance && at <= box[other + 3] + tolerance) return true;
    }
    return false;
}

int edge_x_outline(const vector p, const vector q, const outline box) {
    bool p_inside = true;
    for (int axis = 0; axis < 2; ++axis) {
        if (std::max(p[axis], q[axis]) < box[axis] || std::min(p[axis], q[axis]) > box[axis + 3]) return 0;
        p_inside &= p[axis] >= box[axis] && p[axis] <= box[axis + 3];
    }
    return p_inside || crosses_side(p, q, box, 0) || crosses_side(p, q, box, 1);
}

int intersect_outlines_2d(const outline a, const outline b, outline out) {
    outline common;
    for (int axis = 0; axis < 3; ++axis) {
        common[axis] = std::max(a[axis], b[axis]);
        common[axis + 3] = std::min(a[axis + 3], b[axis + 3]);
        if (axis < 2 && !(common[axis + 3] > common[axis])) return 0;
    }
    std::copy_n(common, 6, out);
    return 1;
}

// The arc is split where it crosses the lines through the sides of the rectangle. Of every piece, the middle tells
// whether the rectangle holds it.
int arcsegs_in_rectangle(const double *center, double radius, double start, double end, const outline rectangle,
                         angle_range *pieces) {
    constexpr double turn = 2 * std::numbers::pi, tolerance = 1e-12;
    if (!(start < end && end <= start + turn + tolerance && radius > 0 && std::isfinite(radius))) return -1;
    if (!(rectangle[0] < rectangle[3] && rectangle[1] < rectangle[4])) return -1;

    double angles[10] = {start, end};
    int count = 2;
    const auto split_at = [&](double angle) {
        double from_start = std::fmod(angle - start, turn);
        if (from_start < 0) from_start += turn;
        if (start + from_start < end) angles[count++] = start + from_start;
    };
    for (const double *const corner : {rectangle, rectangle + 3}) {
        if (const double x = (corner[0] - center[0]) / radius; std::fabs(x) < 1) {
            split_at(std::acos(x));
            split_at(-std::acos(x));
        }
        if (const double y = (corner[1] - center[1]) / radius; std::fabs(y) < 1) {
            split_at(std::asin(y));
            split_at(std::numbers::pi - std::asin(y));
        }
    }
    sort_double(count, angles);

    int piece_count = 0;
    bool goes_on = false;
    for (int i = 0; i + 1 < count; ++i) {
        const double from = angles[i], to = angles[i + 1], middle = (from + to) / 2;
        if (to - from <= tolerance) continue;
        const double x = center[0] + radius * std::cos(middle), y = center[1] + radius * std::sin(middle);
        const bool inside = x > rectangle[0] && x < rectangle[3] && y > rectangle[1] && y < rectangle[4];
        if (inside && goes_on)
            pieces[piece_count - 1].end = to;
        else if (inside)
            pieces[piece_count++] = {from, to};
        goes_on = inside;
    }
    for (angle_range &piece : std::span(pieces, piece_count))
        while (piece.start > turn && piece.end > turn)
            piece = {piece.start - turn, piece.end - turn};
    return piece_count;
}
