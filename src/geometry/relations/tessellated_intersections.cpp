// Two curves are seen as lines of chords. Pairs of chords that may meet are found by halving: the boxes of two
// stretches are compared, and only where they overlap, the longer one is divided.
//
// A curve leaves its chord by the height of its arc. So curves may also meet where chords only pass each other, near
// ends and where the curves touch or cross twice within one chord. There the search goes on on the curves themselves.
#include "geometry/relations/tessellated_intersections.h"
#include "base/growable_array.h"
#include "geometry/curves/arcs.h"
#include "geometry/records/entity_types.h"
#include "geometry/relations/chords.h"
#include "geometry/relations/intersections.h"
#include "geometry/relations/joints.h"
#include "geometry/relations/lines_and_circles.h"
#include "geometry/relations/point_on_entity.h"
#include "geometry/relations/result_arrays.h"
#include "math/outlines.h"

#include <algorithm>
#include <numbers>
#include <numeric>

namespace {

constexpr double part_beside = 0.1; // of a chord, to a place beside another one

// A place in a stretch that two curves have in common, within the tolerance. The stretch is one of the first curve's
// parameters.
struct common_place {
    param_pair params;
    double low, high;
};

class chord_search {
public:
    chord_search(const chord_line &a, const chord_line &b, double tolerance, vector **points, param_pair **pairs,
                 int flags)
        : a(a), b(b), curves{a.curve, b.curve}, is_self(&a == &b), tolerance(tolerance), points(points), pairs(pairs),
          flags(flags) {}

    void search() {
        search(a.all(), b.all());
        if (do_coincide) add_common_places();
    }

private:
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
    void search(const chord &first, const chord &second);
    void search_near(const chord &first, const chord &second, int halvings);
    bool add_crossing(const chord &first, const chord &second);
    bool are_on_one_line(const chord &first, const chord &second) const;
    void add_touch(const chord &first, const chord &second);
    int refine(const chord &first, const chord &second, param_pair params) const;
    void refine_and_add(const chord &first, const chord &second, param_pair params);
    void keep_common(const param_pair params);
    double follow_common(double t, int side) const;
    void add_common_places();
    std::vector<common_place> find_overlap_ends() const;
    bool is_on_curves(const param_pair params) const;
    bool are_parallel_at(const param_pair params) const;
    bool do_coincide_beside(double t, int side) const;
    bool is_common(const chord &first, const chord &second) const;

    const chord_line &a, &b;
    const sect_pair curves;
    const bool is_self;
    const double tolerance;
    vector **points;
    param_pair **pairs;
    const int flags;
    bool do_coincide = false; // somewhere
    std::vector<common_place> common;
};

void chord_search::search(const chord &first, const chord &second) {
    constexpr int halvings = 2;
    if (do_coincide && is_common(first, second)) return;
    if (add_crossing(first, second)) return;
    if (!a.is_straight() || !b.is_straight()) return search_near(first, second, halvings);
    if (are_on_one_line(first, second)) do_coincide = true;
}

// Chords that pass each other, though their curves may meet. Halves show more truly whether they do. They are halved
// more often where the curves can't run parallel, since few of the halves are near each other then.
void chord_search::search_near(const chord &first, const chord &second, int halvings) {
    constexpr int more_halvings = 6;
    if (first.is_beside(second, tolerance) || second.is_beside(first, tolerance)) return;
    const bool is_clear = !first.may_be_parallel(second) && !first.is_tiny(tolerance) && !second.is_tiny(tolerance);
    if (halvings <= (is_clear ? -more_halvings : 0)) return add_touch(first, second);
    const halved_chord parts(first), others(second);
    for (const chord &part : parts.halves)
        for (const chord &other : others.halves)
            if (!add_crossing(part, other)) search_near(part, other, halvings - 1);
}

// Where two chords cross, so do the curves, or nearly. Returns whether they can't meet again along these chords.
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
    refine_and_add(first, second, params);
    return !first.may_be_parallel(second) && first.holds(params[0]) && second.holds(params[1]);
}

// Whether the first curve lies on the second one all along a chord, and there the other chord is. The second curve may
// come by once more, and cross the first one.
bool chord_search::is_common(const chord &first, const chord &second) const {
    if (!first.may_be_parallel(second)) return false;
    double on_second[2];
    for (const int i : {0, 1}) {
        vector point;
        eval_section_entity(a.curve, first.param(i ? 0.9 : 0.1), point, nullptr, nullptr);
        if (!b.holds(point, tolerance, &on_second[i])) return false;
    }
    const auto [low, high] = std::minmax(on_second[0], on_second[1]);
    const double more = (high - low) / 4; // to the ends of the chord, and a little further
    return low - more <= second.t1 && high + more >= second.t0;
}

// Whether two chords have a common stretch.
bool chord_search::are_on_one_line(const chord &first, const chord &second) const {
    double on_first[2], eps;
    if (!point_on_line_seg(first.start, first.end, second.start, tolerance, &on_first[0], &eps)) return false;
    if (!point_on_line_seg(first.start, first.end, second.end, tolerance, &on_first[1], &eps)) return false;
    const auto [low, high] = std::minmax(on_first[0], on_first[1]);
    return high > eps && low < 1 - eps;
}

// Around the place where two curves run parallel, they touch, or cross once before it and once behind it, as two
// parabolas do.
void chord_search::add_touch(const chord &first_chord, const chord &second_chord) {
    const auto add_near = [&](double on_a, double on_b) {
        param_pair params = {on_a, on_b};
        refine_and_add(first_chord, second_chord, params);
    };
    param_pair near;
    find_nearest(first_chord, second_chord, near);
    param_pair params = {near[0], near[1]};
    if (closest_sect_ent(&curves, params) || std::fabs(params[0] - near[0]) > a.step_at(near[0]) ||
        std::fabs(params[1] - near[1]) > b.step_at(near[1]))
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

// A curve of chords is a line here: its corners would lead the search astray.
int chord_search::refine(const chord &first, const chord &second, param_pair params) const {
    if (a.is_straight() && b.is_straight()) return ent_ok;
    sect_pair met = curves;
    line_ent line{};
    const chord *const straight = a.is_straight() ? &first : b.is_straight() ? &second : nullptr;
    double &on_line = params[straight == &second];
    if (straight) {
        line.type = ent_line;
        copy_vector(straight->start, line.end1);
        copy_vector(straight->end, line.end2);
        (straight == &first ? met.first : met.second) = &line;
        on_line = (on_line - straight->t0) / (straight->t1 - straight->t0);
    }
    const int code = intersect_sect_ent(&met, params);
    if (straight) on_line = straight->param(on_line);
    return code;
}

void chord_search::refine_and_add(const chord &first, const chord &second, param_pair params) {
    if (refine(first, second, params)) return;
    if (!is_on_curves(params)) return;
    vector point;
    eval_section_entity(a.curve, params[0], point, nullptr, nullptr);
    if (is_known_intersection(*points, point, tolerance)) return; // all chords around lead to it
    if (are_parallel_at(params) && (do_coincide_beside(params[0], -1) || do_coincide_beside(params[0], 1)))
        keep_common(params);
    else
        add_refined_intersection(&curves, params, tolerance, points, pairs, flags);
}

void chord_search::keep_common(const param_pair params) {
    do_coincide = true;
    const double t = params[0];
    const auto holds = [&](const common_place &known) { return t >= known.low && t <= known.high; };
    if (std::ranges::any_of(common, holds)) return;
    common.push_back({{params[0], params[1]}, follow_common(t, -1), follow_common(t, 1)});
}

// How far the first curve stays on the second one, from a common place on. A closed curve may do so all round.
double chord_search::follow_common(double t, int side) const {
    const double start = t;
    const int most_steps = static_cast<int>(a.count / part_beside);
    for (int i = 0; i <= most_steps && std::fabs(t - start) < 1; ++i) {
        const double within = t - std::floor(t);
        if (!do_coincide_beside(within, side)) break;
        t += side * part_beside * a.step_at(within);
    }
    return t;
}

// A common stretch begins and ends where one of the curves does, or at a joint of it. One without such an end is a mere
// touch, of curves that leave each other slowly.
void chord_search::add_common_places() {
    const std::vector<common_place> ends = find_overlap_ends();
    if (flags & IX_OVERLAPS)
        for (const common_place &end : ends)
            add_refined_intersection(&curves, end.params, tolerance, points, pairs, flags);
    for (const common_place &place : common) {
        const auto is_on = [&](const common_place &end) { return end.low <= place.high && end.high >= place.low; };
        if (place.high - place.low < 1 && std::ranges::none_of(ends, is_on))
            add_refined_intersection(&curves, place.params, tolerance, points, pairs, flags);
    }
}

std::vector<common_place> chord_search::find_overlap_ends() const {
    std::vector<common_place> ends;
    for (const bool of_a : {true, false}) {
        const chord_line &own = of_a ? a : b, &other = of_a ? b : a;
        for (const double t : own.joints) {
            vector point;
            double on_other;
            eval_section_entity(own.curve, t, point, nullptr, nullptr);
            if (!other.holds(point, tolerance, &on_other)) continue;
            const param_pair params = {of_a ? t : on_other, of_a ? on_other : t};
            if (do_coincide_beside(params[0], -1) && do_coincide_beside(params[0], 1)) continue;
            const double width = a.step_at(params[0]) * part_beside;
            ends.push_back({{params[0], params[1]}, params[0] - width, params[0] + width});
        }
    }
    return ends;
}

// Whether a place is on both curves, and not merely near them or on their extensions.
bool chord_search::is_on_curves(const param_pair params) const {
    if (is_self && std::fabs(params[0] - params[1]) < a.step_at(params[0]) / 2) return false; // the same place twice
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

bool chord_search::are_parallel_at(const param_pair params) const {
    vector first, second;
    eval_section_entity(a.curve, params[0], nullptr, first, nullptr);
    eval_section_entity(b.curve, params[1], nullptr, second, nullptr);
    return !is_self && isvecpar(first, second);
}

// Whether the curves go on together before (-1) or behind (1) a common place, as the first one runs.
bool chord_search::do_coincide_beside(double t, int side) const {
    vector start, end, point;
    double on_second;
    t += side * part_beside * a.step_at(t);
    if (!(t >= 0 && t <= 1)) { // a closed curve goes on at its other end
        eval_section_entity(a.curve, 0, start, nullptr, nullptr);
        eval_section_entity(a.curve, 1, end, nullptr, nullptr);
        if (dist(start, end) > tolerance) return false;
        t -= std::floor(t);
    }
    eval_section_entity(a.curve, t, point, nullptr, nullptr);
    return b.holds(point, tolerance, &on_second);
}

// Whether two curves are clearly apart. They leave the boxes of their points by less than a quarter of their size.
bool are_apart(const tess_entity &first, const tess_entity &second, double tolerance) {
    const double margin = 3 * tolerance + (dist2d(first.box, first.box + 3) + dist2d(second.box, second.box + 3)) / 4;
    for (int k = 0; k < 2; ++k)
        if (first.box[k] - margin > second.box[k + 3] || second.box[k] - margin > first.box[k + 3]) return true;
    return false;
}

// Whether a curve runs round and round, as only damaged angles say. Nearly all of its chords would meet each other. One
// turn makes both branches of a hyperbola.
bool is_wound_up(const entity *e) {
    constexpr double turn = 2 * std::numbers::pi;
    if (base_type(e) == ent_compcrv)
        return std::ranges::any_of(xar_elements(entity_as<compcrv>(e)->members), is_wound_up, &compcrv_member::curve);
    const bool is_hyperbola = base_type(e) == ent_hyperbola;
    double sweep = 0;
    if (is_hyperbola || base_type(e) == ent_ellipse)
        sweep = entity_as<conic>(e)->end - entity_as<conic>(e)->start;
    else if (!get_circular_ent_ang_range(e, &sweep))
        return false;
    return std::fabs(sweep) > (is_hyperbola ? turn : 10 * turn);
}

// Halves the chords where a curve turns sharply.
void divide_turns(tess_entity *curve) {
    const tess_entity rough = *curve;
    curve->points = nullptr;
    curve->params = nullptr;
    const auto param = [&](int i) { return rough.params ? rough.params[i] : i / (rough.count - 1.0); };
    const auto is_sharp = [&](int i) {
        if (i <= 0 || i >= rough.count - 1) return false;
        double before[2], behind[2];
        vsub(rough.points[i], rough.points[i - 1], before);
        vsub(rough.points[i + 1], rough.points[i], behind);
        return dot2d(before, behind) < 0.7 * vector2d_length(before) * vector2d_length(behind);
    };
    const auto add = [&](double t) {
        *xar_alloc_or_extend(&curve->params, 1, 10) = t;
        eval_section_entity(curve->curve, t, *xar_alloc_or_extend(&curve->points, 1, 10), nullptr, nullptr);
    };
    for (int i = 0; i < rough.count; ++i) {
        add(param(i));
        if (is_sharp(i) || is_sharp(i + 1)) add((param(i) + param(i + 1)) / 2);
    }
    curve->count = xar_count_func(&curve->points);
}

// A copy for the search of a curve for crossings with itself. Neighbours are never compared there, so that even a small
// loop needs some chords.
tess_entity divide_loops(const tess_entity &curve) {
    const int divisions = is_linear_entity(curve.curve) ? 0 : 3;
    tess_entity fine = curve;
    fine.points = xar_cpy(&curve.points);
    fine.params = xar_cpy(&curve.params);
    for (int i = 0; i < divisions; ++i) {
        tess_entity rough = fine;
        divide_turns(&fine);
        release_tesselation(&rough);
    }
    return fine;
}

// Whether a curve has points to be intersected by, and a size that can be computed with.
bool is_tessellated(tess_entity *curve) {
    if (is_wound_up(curve->curve)) return false;
    tessellate_for_crossings(curve);
    return curve->count > 1 && std::isfinite(dist2d(curve->box, curve->box + 3));
}

} // namespace

// An array may have no room for all places; then fewer show each piece.
void tessellate_for_crossings(tess_entity *tessellation) {
    if (tessellation->count) return;
    const entity *e = tessellation->curve;
    std::vector<smooth_piece> pieces = get_smooth_pieces(e);
    const auto count_steps = [&] {
        return std::accumulate(pieces.begin(), pieces.end(), 0LL,
                               [](long long sum, const smooth_piece &piece) { return sum + piece.steps; });
    };
    const long long room = xar_largest_count(sizeof(vector)) - 1, wanted = count_steps();
    if (wanted > room)
        for (smooth_piece &piece : pieces)
            piece.steps = std::max(static_cast<int>(piece.steps * room / wanted), 1);
    const long long steps = count_steps();
    if (steps > room) return;

    tessellation->count = static_cast<int>(steps) + 1;
    vector *point = xar_alloc_or_extend(&tessellation->points, tessellation->count, 10);
    double *param = xar_alloc_or_extend(&tessellation->params, tessellation->count, 10);
    const auto add = [&](double t) {
        eval_section_entity(e, t, *point, nullptr, nullptr);
        update_box(tessellation->box, *point++, t == 0);
        *param++ = t;
    };
    add(0);
    for (const smooth_piece &piece : pieces)
        for (int i = 1; i <= piece.steps; ++i)
            add(piece.place(i));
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
        chord_search(a, b, tolerance, points, pairs, flags).search();
    }
    sort_ent_intersections(*pairs, *points, 0, nullptr, nullptr);
    return xar_count_func(points);
}

int n_ent_x_self(tess_entity *curve, double tolerance, vector **points, param_pair **pairs, int flags) {
    const result_array new_points(points, 2);
    const result_array new_pairs(pairs, 2);
    if (!is_tessellated(curve)) return 0;
    tess_entity fine = divide_loops(*curve);
    const chord_line line(fine, tolerance);
    chord_search(line, line, tolerance, points, pairs, flags).search();
    release_tesselation(&fine);
    for (int i = xar_count_func(pairs) - 1; i >= 0; --i) {
        if (!check_ipoint(curve->node, curve->node, curve->curve, curve->curve, (*pairs)[i], tolerance, 1, nullptr))
            continue;
        xar_remove(points, i, 1);
        xar_remove(pairs, i, 1);
    }
    sort_ent_intersections(*pairs, *points, 0, nullptr, nullptr);
    return xar_count_func(points);
}
