// Two curves are seen as lines of chords. Pairs of chords that may meet are found by halving: the boxes of two
// stretches are compared, and only where they overlap, the longer one is divided.
//
// A curve leaves its chord by the height of its arc. So curves may also meet where chords only pass each other, near
// ends and where the curves touch or cross twice within one chord. There the search goes on on the curves themselves.
#include "geometry/relations/tessellated_intersections.h"
#include "base/growable_array.h"
#include "geometry/curves/tolerances.h"
#include "geometry/records/entity_types.h"
#include "geometry/relations/joints.h"
#include "geometry/relations/lines_and_circles.h"
#include "geometry/relations/point_on_entity.h"
#include "geometry/relations/result_arrays.h"
#include "math/newton.h"
#include "math/outlines.h"

#include <algorithm>
#include <bit>
#include <vector>

namespace {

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
    bool holds(double t) const { return t >= param(-0.05) && t <= param(1.05); }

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
    // Whether the curves of both chords may run parallel somewhere. If not, they meet once at most.
    bool may_be_parallel(const chord &other) const {
        const double turn = cross2d(direction, other.direction);
        return std::fabs(turn) <= arc.size() * other.length + other.arc.size() * length;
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

// The parameters where two chords that don't cross are nearest to each other.
void find_nearest(const chord &a, const chord &b, param_pair params) {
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

class chord_line {
public:
    chord_line(const tess_entity &tessellation, double tolerance)
        : curve(tessellation.curve), points(tessellation.points), count(tessellation.count - 1),
          boxes(2 * std::bit_ceil(static_cast<unsigned>(count))) {
        if (!is_linear_entity(curve) && !entity_line(curve)) find_bends();
        fill_boxes(all(), 1.5 * tolerance);
    }
    stretch all() const { return {0, count, 0}; }
    bool is_straight() const { return bends.empty(); }
    const rectangle &box(const stretch &part) const { return boxes[part.box]; }

    const entity *curve;
    const vector *points;
    int count;

    bend bend_of(int i) const { return is_straight() ? bend{} : bends[i]; }
    chord get(int i) const {
        return {curve, double(i) / count, (i + 1.0) / count, points[i], points[i + 1], bend_of(i)};
    }

private:
    void find_bends() {
        bends.resize(count);
        for (int i = 0; i + 2 <= count; ++i) {
            const bend here = {points[i][0] - 2 * points[i + 1][0] + points[i + 2][0],
                               points[i][1] - 2 * points[i + 1][1] + points[i + 2][1]};
            if (here.size() > bends[i].size()) bends[i] = here;
            bends[i + 1] = here;
        }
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
};

class chord_search {
public:
    chord_search(const chord_line &a, const chord_line &b, double tolerance, vector **points, param_pair **pairs,
                 int flags)
        : a(a), b(b), curves{a.curve, b.curve}, is_self(&a == &b), tolerance(tolerance), points(points), pairs(pairs),
          flags(flags) {}

    void search(const stretch &in_a, const stretch &in_b) {
        // In a curve and itself, every pair is looked at once, and neighbours never.
        if (is_self && in_b.last < in_a.first + 3) return;
        if (a.box(in_a).misses(b.box(in_b))) return;
        if (in_a.count() == 1 && in_b.count() == 1) return search(a.get(in_a.first), b.get(in_b.first));
        for (const int half : {0, 1})
            if (in_a.count() >= in_b.count())
                search(in_a.half(half), in_b);
            else
                search(in_a, in_b.half(half));
    }

private:
    void search(const chord &first, const chord &second);
    void search_near(const chord &first, const chord &second, int halvings);
    bool add_crossing(const chord &first, const chord &second);
    bool add_overlap(const chord &first, const chord &second);
    void add_touch(const param_pair near);
    void refine_and_add(param_pair params);
    void add_near(double on_a, double on_b) {
        param_pair params = {on_a, on_b};
        refine_and_add(params);
    }
    bool is_on_curves(const param_pair params) const;

    const chord_line &a, &b;
    const sect_pair curves;
    const bool is_self;
    const double tolerance;
    vector **points;
    param_pair **pairs;
    const int flags;
};

void chord_search::search(const chord &first, const chord &second) {
    constexpr int halvings = 2;
    if (add_crossing(first, second) || (flags & IX_OVERLAPS && add_overlap(first, second))) return;
    if (!a.is_straight() || !b.is_straight()) search_near(first, second, halvings);
}

// Chords that pass each other, though their curves may meet.
void chord_search::search_near(const chord &first, const chord &second, int halvings) {
    if (first.is_beside(second, tolerance) || second.is_beside(first, tolerance)) return;
    if (!halvings) {
        param_pair near;
        find_nearest(first, second, near);
        return add_touch(near);
    }
    const halved_chord parts(first), others(second);
    for (const chord &part : parts.halves)
        for (const chord &other : others.halves)
            if (!add_crossing(part, other)) search_near(part, other, halvings - 1);
}

// Where two chords cross, so do the curves, or nearly.
bool chord_search::add_crossing(const chord &first, const chord &second) {
    const double turn = cross2d(first.direction, second.direction);
    if (!(std::fabs(turn) > 1e-12 * first.length * second.length)) return false;
    double way[2];
    vsub(second.start, first.start, way);
    const double on_first = cross2d(way, second.direction) / turn, on_second = cross2d(way, first.direction) / turn;
    const auto is_on = [this](const chord &c, double part) {
        return part * c.length + tolerance > 0 && (part - 1) * c.length < tolerance;
    };
    if (!is_on(first, on_first) || !is_on(second, on_second)) return false;
    param_pair params = {first.param(on_first), second.param(on_second)};
    refine_and_add(params);
    return !first.may_be_parallel(second) && first.holds(params[0]) && second.holds(params[1]);
}

// Where two chords lie on one line, the ends of their common stretch.
bool chord_search::add_overlap(const chord &first, const chord &second) {
    double on_first[2], eps, on_second[2];
    if (!point_on_line_seg(first.start, first.end, second.start, tolerance, &on_first[0], &eps)) return false;
    if (!point_on_line_seg(first.start, first.end, second.end, tolerance, &on_first[1], &eps)) return false;
    const auto [low, high] = std::minmax(on_first[0], on_first[1]);
    if (high <= eps || low >= 1 - eps) return false;
    const bool start_is_on =
        point_on_line_seg(second.start, second.end, first.start, tolerance, &on_second[0], nullptr);
    const bool end_is_on = point_on_line_seg(second.start, second.end, first.end, tolerance, &on_second[1], nullptr);
    for (const int end : {0, 1}) {
        const double on = on_first[end];
        if (on <= eps && start_is_on)
            add_near(first.t0, second.param(on_second[0]));
        else if (on >= 1 - eps && end_is_on)
            add_near(first.t1, second.param(on_second[1]));
        else if (on > eps && on < 1 - eps)
            add_near(first.param(on), second.param(end));
    }
    return true;
}

// Around the place where two curves run parallel, they touch, or cross once before it and once behind it, as two
// parabolas do.
void chord_search::add_touch(const param_pair near) {
    param_pair params = {near[0], near[1]};
    if (closest_sect_ent(&curves, params) || std::fabs(params[0] - near[0]) * a.count > 1 ||
        std::fabs(params[1] - near[1]) * b.count > 1)
        return add_near(near[0], near[1]);

    vector place[2], first[2], second[2], way;
    eval_section_entity(a.curve, params[0], place[0], first[0], second[0]);
    eval_section_entity(b.curve, params[1], place[1], first[1], second[1]);
    vsub3(place[1], place[0], way);
    const double speeds[2] = {vector2d_length(first[0]), vector2d_length(first[1])};
    const double gap = cross2d(first[0], way) / speeds[0];
    const double bends[2] = {cross2d(first[0], second[0]) / (speeds[0] * speeds[0] * speeds[0]),
                             cross2d(first[0], second[1]) / (speeds[0] * speeds[1] * speeds[1])};
    const double half_squared = 2 * gap / (bends[0] - bends[1]);
    if (!(half_squared > 0) && !(std::fabs(gap) <= tolerance)) return add_near(near[0], near[1]);
    const double half = half_squared > 0 ? std::sqrt(half_squared) : 0;
    const double sense = dot2d(first[0], first[1]) < 0 ? -1 : 1;
    for (const double side : {-1., 1.})
        add_near(params[0] + side * half / speeds[0], params[1] + sense * side * half / speeds[1]);
}

void chord_search::refine_and_add(param_pair params) {
    const bool is_exact = is_linear_entity(a.curve) && is_linear_entity(b.curve);
    if (!is_exact && intersect_sect_ent(&curves, params)) return;
    if (is_on_curves(params)) add_refined_intersection(&curves, params, tolerance, points, pairs, flags);
}

// Whether a place is on both curves, and not merely near them or on their extensions.
bool chord_search::is_on_curves(const param_pair params) const {
    if (is_self && std::fabs(params[0] - params[1]) < 0.5 / a.count) return false; // the same place twice
    for (int i = 0; i < 2; ++i) {
        const double t = params[i];
        if (t >= 0 && t <= 1) continue;
        const double eps = get_ent_param_eps(i ? curves.second : curves.first, t, tolerance);
        if (!(t >= -eps && t <= 1 + eps)) return false;
    }
    vector places[2];
    eval_section_entity(curves.first, params[0], places[0], nullptr, nullptr);
    eval_section_entity(curves.second, params[1], places[1], nullptr, nullptr);
    return dist2d(places[0], places[1]) <= tolerance + math_zero_length;
}

// Whether two curves are clearly apart. They leave the boxes of their points by less than a quarter of their size.
bool are_apart(const tess_entity &first, const tess_entity &second, double tolerance) {
    const double margin = 3 * tolerance + (dist2d(first.box, first.box + 3) + dist2d(second.box, second.box + 3)) / 4;
    for (int k = 0; k < 2; ++k)
        if (first.box[k] - margin > second.box[k + 3] || second.box[k] - margin > first.box[k + 3]) return true;
    return false;
}

// Whether a curve has points to be intersected by.
bool is_tessellated(tess_entity *curve) {
    tessellate_for_crossings(curve);
    return curve->count > 1;
}

} // namespace

// A free curve may change its bend as often as its segments and its degree allow, and nowhere else. A few chords for
// each of these places show it; more would only take time.
void tessellate_for_crossings(tess_entity *tessellation) {
    const entity *e = tessellation->curve;
    if (tessellation->count) return;
    if (!entity_spline(e) && !entity_b_spline(e)) {
        tesselate_ent(tessellation);
        return;
    }
    const int pieces = entity_seg_count(e) * ((entity_spline(e) ? 3 : entity_as<b_spline>(e)->degree) + 1);
    const int samples = std::clamp(get_ent_num_steps(e), pieces + 1, 2 * pieces + 1);
    visit_samples(e, samples, [&](double t, const vector point) {
        copy_vector(point, *xar_alloc_or_extend(&tessellation->points, 1, 10));
        update_box(tessellation->box, point, t == 0);
    });
    tessellation->count = xar_count_func(&tessellation->points);
}

int n_ent_x_ent(tess_entity *first, tess_entity *second, double tolerance, vector **points, param_pair **pairs,
                int flags) {
    const result_array new_points(points, 2);
    const result_array new_pairs(pairs, 2);
    const bool is_line_and_circle = (entity_line(first->curve) && is_planar_circle(second->curve)) ||
                                    (is_planar_circle(first->curve) && entity_line(second->curve));
    if (flags & IX_LINE_ARC_EXACT && is_line_and_circle) {
        line_x_circ_ent(first->curve, second->curve, tolerance, points, pairs, flags);
    } else if (is_tessellated(first) && is_tessellated(second) && !are_apart(*first, *second, tolerance)) {
        const chord_line a(*first, tolerance), b(*second, tolerance);
        chord_search(a, b, tolerance, points, pairs, flags).search(a.all(), b.all());
    }
    return xar_count_func(points);
}

int n_ent_x_self(tess_entity *curve, double tolerance, vector **points, param_pair **pairs, int flags) {
    const result_array new_points(points, 2);
    const result_array new_pairs(pairs, 2);
    if (!is_tessellated(curve)) return 0;
    const chord_line line(*curve, tolerance);
    chord_search(line, line, tolerance, points, pairs, flags).search(line.all(), line.all());
    for (int i = xar_count_func(pairs) - 1; i >= 0; --i) {
        if (!check_ipoint(curve->node, curve->node, curve->curve, curve->curve, (*pairs)[i], tolerance, 1, nullptr))
            continue;
        xar_remove(points, i, 1);
        xar_remove(pairs, i, 1);
    }
    return xar_count_func(points);
}

namespace {

struct plane_search {
    const entity *curves[2];
    vector axes[2];
};

int meet_in_plane(const double *x, void *data, int, int phase, int iteration, double *vector_out, double *jacobian) {
    constexpr int most_iterations = 25;
    constexpr double converged = 1e-18;
    const plane_search &search = *static_cast<const plane_search *>(data);
    if (phase == newton_step) return dot_n(2, vector_out, vector_out) < converged;
    if (iteration >= most_iterations) return math_iteration_limit;
    vector places[2], first[2], way;
    for (int i = 0; i < 2; ++i)
        eval_section_entity(search.curves[i], x[i], places[i], first[i], nullptr);
    vsub3(places[0], places[1], way);
    for (int i = 0; i < 2; ++i) {
        vector_out[i] = dot(way, search.axes[i]);
        jacobian[2 * i] = dot(first[0], search.axes[i]);
        jacobian[2 * i + 1] = -dot(first[1], search.axes[i]);
    }
    return 0;
}

} // namespace

int intersect_entities(const entity *first, const entity *second, double *t1, double *t2) {
    vector tangents[2], normal, places[2];
    double sine;
    eval_section_entity(first, *t1, nullptr, tangents[0], nullptr);
    eval_section_entity(second, *t2, nullptr, tangents[1], nullptr);
    if (cross_unit(tangents[0], tangents[1], normal, &sine) || sine < math_angle_tolerance) return ent_unsupported;

    plane_search search = {{first, second}, {}};
    normal_vector(normal, search.axes[0]);
    normalize_vector(search.axes[0], search.axes[0]);
    cross(normal, search.axes[0], search.axes[1]);
    param_pair params = {*t1, *t2};
    if (const int code = newton(2, params, &search, meet_in_plane, nullptr, params)) return code;
    eval_section_entity(first, params[0], places[0], nullptr, nullptr);
    eval_section_entity(second, params[1], places[1], nullptr, nullptr);
    if (!(dist(places[0], places[1]) <= get_model_eps())) return ent_limit;
    *t1 = params[0];
    *t2 = params[1];
    return ent_ok;
}

int intersect(const line_ent *a, const line_ent *b, double tolerance, vector point, double parallel_cosine) {
    double first[2], second[2], way[2];
    vsub(a->end2, a->end1, first);
    vsub(b->end2, b->end1, second);
    vsub(b->end1, a->end1, way);
    const double lengths[2] = {vector2d_length(first), vector2d_length(second)}, turn = cross2d(first, second);
    const bool both_vertical = std::fabs(first[0]) < tolerance && std::fabs(second[0]) < tolerance;
    const bool same_slope = std::fabs(turn) < tolerance * std::fabs(first[0] * second[0]);
    if (!(lengths[0] >= tolerance && lengths[1] >= tolerance) || both_vertical || same_slope || turn == 0)
        return math_parallel;
    const double along = cross2d(way, second) / turn;
    put_3d_vector(a->end1[0] + along * first[0], a->end1[1] + along * first[1], 0, point);
    const double cosine = std::fabs(dot2d(first, second)) / (lengths[0] * lengths[1]);
    return cosine > parallel_cosine ? static_cast<int>(math_parallel) : 0;
}
