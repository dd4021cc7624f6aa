// Curves as lines of chords, for those who look for places where they meet.
//
// A curve leaves its chord. How far, is seen from its bend: the difference between the way along this chord and the way
// along the next one.
#pragma once
#include "geometry/curves/sampling.h"
#include "geometry/records/entity_types.h"
#include "geometry/relations/point_on_entity.h"
#include "geometry/relations/refinement.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <vector>

constexpr double arc_height = 0.2; // of a curve above its chord, relative to its bend; an eighth for a parabola

// By how much the way from point to point changes along a chord, at most.
struct bend {
    double x = 0, y = 0;
    double size() const { return std::sqrt(x * x + y * y); }
};

// A chord between two parameters, and the triangle that holds the curve there.
struct chord {
    const entity *curve;
    double t0, t1;
    vector start, end;
    bend arc;
    double direction[2], length, corner[2];

    chord(const entity *e, double from, double to, const vector start_point, const vector end_point, const bend &bent)
        : curve(e), t0(from), t1(to), arc(bent) {
        copy_vector(start_point, start);
        copy_vector(end_point, end);
        vsub(end, start, direction);
        length = vector2d_length(direction);
        corner[0] = (start[0] + end[0]) / 2 - 2 * arc_height * arc.x;
        corner[1] = (start[1] + end[1]) / 2 - 2 * arc_height * arc.y;
    }
    double param(double part) const { return t0 + part * (t1 - t0); }
    // Too short to be halved any more: the tolerance would let each half meet nearly everything around.
    bool is_tiny(double tolerance) const { return length < 8 * tolerance || std::fabs(t1 - t0) < 1e-11; }
    bool holds(double t) const { return t >= param(-1e-6) && t <= param(1 + 1e-6); }

    // How far a point lies to the left, times the length.
    double side_of(const double *point) const {
        double way[2];
        vsub(point, start, way);
        return cross2d(direction, way);
    }
    // Whether the whole triangle of another chord lies beside this one's. Curves may bend more than was seen.
    bool is_beside(const chord &other, double tolerance) const {
        const double own = side_of(corner), margin = (tolerance + (arc.size() + other.arc.size()) / 5) * length;
        const auto [low, high] = std::minmax({side_of(other.start), side_of(other.end), side_of(other.corner)});
        return low > std::max(own, 0.) + margin || high < std::min(own, 0.) - margin;
    }
    // Whether the curves of both chords may run parallel somewhere, or are too large to tell. If not, they meet once at
    // most. The way along each curve differs from its chord by the bend at most, and the cross product of both ways by
    // what these differences make of it.
    bool may_be_parallel(const chord &other) const {
        const double turn = cross2d(direction, other.direction);
        const double change = (length + arc.size()) * (other.length + other.arc.size()) - length * other.length;
        return !(std::fabs(turn) > change);
    }
    // The part of the chord that is nearest to a point, and the distance.
    double distance(const double *point, double *part) const {
        double way[2];
        vsub(point, start, way);
        *part = length > 0 ? std::clamp(dot2d(way, direction) / (length * length), 0., 1.) : 0;
        const double foot[2] = {start[0] + *part * direction[0], start[1] + *part * direction[1]};
        return dist2d(point, foot);
    }
};

// The same as two chords, which the point between them shows more truly.
struct halved_chord {
    explicit halved_chord(const chord &whole) : halves{whole, whole} {
        vector middle;
        const double t = whole.param(0.5);
        eval_section_entity(whole.curve, t, middle, nullptr, nullptr);
        const bend here = {whole.start[0] - 2 * middle[0] + whole.end[0],
                           whole.start[1] - 2 * middle[1] + whole.end[1]};
        halves[0] = chord(whole.curve, whole.t0, t, whole.start, middle, here);
        halves[1] = chord(whole.curve, t, whole.t1, middle, whole.end, here);
    }
    chord halves[2];
};

// Stores the parameters where two chords that don't cross are nearest to each other.
inline void find_nearest(const chord &a, const chord &b, param_pair params) {
    double nearest = -1;
    for (const bool on_b : {true, false})
        for (const int end : {0, 1}) {
            const chord &own = on_b ? a : b, &other = on_b ? b : a;
            double part;
            const double distance = other.distance(end ? own.end : own.start, &part);
            if (nearest >= 0 && !(distance < nearest)) continue;
            nearest = distance;
            params[on_b ? 0 : 1] = own.param(end);
            params[on_b ? 1 : 0] = other.param(part);
        }
}

struct rectangle {
    double min[2], max[2];

    void include(const rectangle &other) {
        for (int k = 0; k < 2; ++k) {
            min[k] = std::min(min[k], other.min[k]);
            max[k] = std::max(max[k], other.max[k]);
        }
    }
    bool holds(const double *point) const {
        return point[0] >= min[0] && point[0] <= max[0] && point[1] >= min[1] && point[1] <= max[1];
    }
    bool misses(const rectangle &other) const {
        return !(min[0] <= other.max[0] && other.min[0] <= max[0] && min[1] <= other.max[1] && other.min[1] <= max[1]);
    }
};

// Some chords that follow each other, and the place of their box.
struct stretch {
    int first, last, box;

    int count() const { return last - first; }
    stretch half(int which) const {
        const int middle = first + count() / 2;
        return which ? stretch{middle, last, 2 * box + 2} : stretch{first, middle, 2 * box + 1};
    }
};

// A tessellation, with the boxes of its chords and of ever longer stretches of them.
class chord_line {
public:
    chord_line(const tess_entity &tessellation, double tolerance)
        : curve(tessellation.curve), points(tessellation.points), count(tessellation.count - 1),
          boxes(2 * std::bit_ceil(static_cast<unsigned>(count))), params(tessellation.params) {
        bool is_bent = false;
        for (const smooth_piece &piece : get_smooth_pieces(curve)) {
            joints.push_back(piece.end);
            is_bent = is_bent || piece.steps > 1;
        }
        if (is_bent) find_bends();
        fill_boxes(all(), 1.5 * tolerance);
    }
    stretch all() const { return {0, count, 0}; }
    bool is_straight() const { return bends.empty(); }
    const rectangle &box(const stretch &part) const { return boxes[part.box]; }

    chord get(int i) const { return {curve, param(i), param(i + 1), points[i], points[i + 1], bend_of(i)}; }

    // Whether a point lies on the curve, and where. The nearest chord tells where to look.
    bool holds(const vector point, double tolerance, double *t) const {
        double least = std::numeric_limits<double>::infinity(), eps;
        find_nearest(all(), point, &least, t);
        if (std::isinf(least)) return false;
        if (is_straight()) return least <= tolerance;
        const double start = *t;
        const bool is_on = newton_ent_param(curve, point, tolerance, &start, t, &eps) && *t >= -eps && *t <= 1 + eps;
        return is_on || point_within_entity(curve, point, tolerance, t, nullptr);
    }

    // How much of the parameter the chord has that holds t.
    double step_at(double t) const {
        if (!params) return 1.0 / count;
        const auto end = std::upper_bound(params + 1, params + count, t);
        return end[0] - end[-1];
    }

    const entity *const curve;
    const vector *const points;
    const int count;                  // of chords
    std::vector<double> joints = {0}; // and the end; between them, a curve has no corner

private:
    double param(int i) const { return params ? params[i] : double(i) / count; }
    bend bend_of(int i) const { return is_straight() ? bend{} : bends[i]; }

    void find_bends() {
        bends.resize(count);
        auto joint = joints.begin();
        for (int i = 0; i + 2 <= count; ++i) {
            const double middle = param(i + 1);
            while (joint + 1 != joints.end() && *joint < middle - math_zero_length)
                ++joint;
            if (std::fabs(*joint - middle) <= math_zero_length) continue;
            const bend here = {points[i][0] - 2 * points[i + 1][0] + points[i + 2][0],
                               points[i][1] - 2 * points[i + 1][1] + points[i + 2][1]};
            if (here.size() > bends[i].size()) bends[i] = here;
            bends[i + 1] = here;
        }
    }

    void find_nearest(const stretch &part, const double *point, double *least, double *t) const {
        if (!box(part).holds(point)) return;
        if (part.count() > 1) {
            for (const int half : {0, 1})
                find_nearest(part.half(half), point, least, t);
            return;
        }
        const chord one = get(part.first);
        double on_chord;
        const double distance = one.distance(point, &on_chord);
        if (!(distance < *least)) return;
        *least = distance;
        *t = one.param(on_chord);
    }

    const rectangle &fill_boxes(const stretch &part, double margin) {
        rectangle &box = boxes[part.box];
        if (part.count() > 1) {
            box = fill_boxes(part.half(0), margin);
            box.include(fill_boxes(part.half(1), margin));
            return box;
        }
        const double *start = points[part.first], *end = points[part.first + 1];
        const double more = margin + arc_height * bend_of(part.first).size();
        for (int k = 0; k < 2; ++k) {
            box.min[k] = std::min(start[k], end[k]) - more;
            box.max[k] = std::max(start[k], end[k]) + more;
        }
        return box;
    }

    std::vector<bend> bends; // none for a curve that is its chords
    std::vector<rectangle> boxes;
    const double *params; // of the points; null for equal steps
};
