#include "graphics/draw/clipping/z_planes.h"

#include "math/vectors.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double farthest_front = 1000000, farthest_back = -1000000;
constexpr double tolerance = 1e-4;

struct {
    double front = farthest_front, back = farthest_back;
} planes;

// Moves one end of a line to where the line crosses the plane; false for a line along the plane.
bool move_to_plane(double *end, const double *other_end, double z) {
    const double height = end[2] - other_end[2];
    if (std::fabs(height) < tolerance) return false;
    const double t = (z - other_end[2]) / height;
    for (int axis = 0; axis < 2; ++axis)
        end[axis] = other_end[axis] + t * (end[axis] - other_end[axis]);
    end[2] = z;
    return true;
}

} // namespace

void setup_z_clipping_front(double z) {
    planes.front = z;
    planes.back = std::min(planes.back, z);
}

void setup_z_clipping_back(double z) {
    planes.back = z;
    planes.front = std::max(planes.front, z);
}

void clear_z_clipping() {
    planes = {farthest_front, farthest_back};
}

clip_result clip_line_to_z_planes(const vector from, const vector to, vector new_from, vector new_to) {
    copy_vector(from, new_from);
    copy_vector(to, new_to);
    const bool falls = from[2] >= to[2];
    double *const high = falls ? new_from : new_to, *const low = falls ? new_to : new_from;
    bool high_moved = false, low_moved = false;
    if (planes.front < farthest_front) {
        const double limit = planes.front + tolerance;
        if (!(low[2] < limit)) return clip_nothing;
        high_moved = !(high[2] < limit);
        if (high_moved && !move_to_plane(high, low, planes.front)) return clip_nothing;
    }
    if (planes.back > farthest_back) {
        const double limit = planes.back - tolerance;
        if (!(high[2] > limit)) return clip_nothing;
        low_moved = !(low[2] > limit);
        if (low_moved && !move_to_plane(low, high, planes.back)) return clip_nothing;
    }
    if (!(dist(high, low) >= tolerance)) return clip_nothing;
    if (high_moved && low_moved) return clip_both_moved;
    if (!high_moved && !low_moved) return clip_whole;
    return high_moved == falls ? clip_start_moved : clip_end_moved;
}

// The plane is where the eye is. What lies behind the eye would come out on the wrong side of the picture, so a line
// that passes it doesn't end at the plane but far beyond the window, where perspective leads the visible part. Clipping
// to the window brings the end back.
clip_result clip_line_to_z_plane_float(graph_window *, const float_point from, const float_point to,
                                       float_point new_from, float_point new_to, const double *plane) {
    std::copy_n(from, 3, new_from);
    std::copy_n(to, 3, new_to);
    const double limit = *plane - tolerance;
    const bool from_kept = from[2] < limit, to_kept = to[2] < limit;
    if (!from_kept && !to_kept) return clip_nothing;
    if (from[2] <= *plane && to[2] <= *plane) return clip_whole;

    const float *const kept = from_kept ? from : to, *const cut = from_kept ? to : from;
    vector direction;
    for (int axis = 0; axis < 3; ++axis)
        direction[axis] = double(cut[axis]) - kept[axis];
    if (std::fabs(direction[2]) <= tolerance) return clip_whole;
    if (normalize_vector(direction, direction) || !is_finite_n(3, direction)) return clip_nothing;

    constexpr double far_away = 10000;
    float *const moved = from_kept ? new_to : new_from;
    for (int axis = 0; axis < 2; ++axis)
        moved[axis] = static_cast<float>(kept[axis] - far_away * direction[axis]);
    moved[2] = static_cast<float>(*plane);
    return from_kept ? clip_end_moved : clip_start_moved;
}
