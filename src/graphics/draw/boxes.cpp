#include "graphics/draw/boxes.h"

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

constexpr double turn = 2 * std::numbers::pi, no_turn = 1e-12;

// What of an arc's pieces lies on one stretch of their circle, which may hold both ends of a piece but not its middle.
static int cut_to_stretch(const angle_range &stretch, angle_range *pieces, int count) {
    angle_range uncut[most_arc_pieces];
    std::copy_n(pieces, count, uncut);
    int left = 0;
    for (const angle_range &piece : std::span(uncut, count)) {
        double turns = std::ceil((piece.start - stretch.end) / turn) * turn;
        for (; stretch.start + turns < piece.end; turns += turn) {
            const double start = std::max(piece.start, stretch.start + turns);
            const double end = std::min(piece.end, stretch.end + turns);
            if (end - start > no_turn) pieces[left++] = {start, end};
        }
    }
    return left;
}

// On the inner side of each side's line lies one stretch of the circle: all of it when it only touches the line from
// there, and nothing when it touches it from outside.
int arcsegs_in_rectangle(const double *center, double radius, double start, double end, const outline rectangle,
                         angle_range *pieces) {
    if (!(start < end && end <= start + turn + no_turn && radius > 0 && std::isfinite(radius))) return -1;
    if (!(rectangle[0] < rectangle[3] && rectangle[1] < rectangle[4])) return -1;

    // How far the centre lies inside of the left, the lower, the right and the upper line. Each time, the way from the
    // line to the inside has turned by a quarter.
    const double depths[] = {center[0] - rectangle[0], center[1] - rectangle[1], rectangle[3] - center[0],
                             rectangle[4] - center[1]};
    pieces[0] = {start, end};
    int piece_count = 1;
    for (int side = 0; side < 4; ++side) {
        const double depth = depths[side] / radius;
        if (depth >= 1) continue;
        if (!(depth > -1)) return 0;
        const double middle = side * turn / 4, reach = std::acos(-depth);
        piece_count = cut_to_stretch({middle - reach, middle + reach}, pieces, piece_count);
    }
    for (angle_range &piece : std::span(pieces, piece_count))
        while (piece.start > turn && piece.end > turn)
            piece = {piece.start - turn, piece.end - turn};
    return piece_count;
}
