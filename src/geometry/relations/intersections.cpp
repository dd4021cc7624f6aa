// Against a line, and under IX_EXTENDED against a circle, a curve is followed by its signed distance from it; other
// pairs are intersected as polylines (tessellated_intersections). Where the distance changes its sign, the curve
// crosses. Where it shrinks and then grows again without a change, the curve may still touch or cross twice between two
// samples; the place where it is smallest is looked for, until it is clear.
#include "geometry/relations/intersections.h"
#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "base/scratch.h"
#include "base/sorting.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/named_points.h"
#include "geometry/curves/outlines.h"
#include "geometry/curves/sampling.h"
#include "geometry/curves/splines.h"
#include "geometry/records/entity_fields.h"
#include "geometry/relations/lines_and_circles.h"
#include "geometry/relations/point_on_entity.h"
#include "geometry/relations/result_arrays.h"
#include "geometry/relations/tessellated_intersections.h"
#include "math/outlines.h"
#include "math/rays_segments.h"

#include <algorithm>

namespace {

// A box that holds the whole curve: the control points of a spline hold what its points and middles may leave out.
int enclosing_outline(const entity *e, outline box) {
    if (base_type(e) == ent_trf_arc) return entity_outline(e, box);
    if (entity_spline(e)) {
        const spline *curve = entity_as<spline>(e);
        const int segments = xar_count_func(&curve->points) - 1;
        for (int i = 0; i < segments; ++i) {
            vector controls[4];
            get_segment_controls(curve, i, controls);
            for (const vector &control : controls)
                update_box(box, control, i == 0 && &control == controls);
        }
        return segments > 0 ? ent_ok : ent_impossible;
    }
    if (base_type(e) != ent_compcrv) return approximate_entity_outline(e, box);
    int code = ent_impossible;
    for (const compcrv_member &member : xar_elements(entity_as<compcrv>(e)->members)) {
        outline one;
        if (enclosing_outline(member.curve, one)) continue;
        update_outline(box, one, code != ent_ok);
        code = ent_ok;
    }
    return code;
}

struct curve_sample {
    double t;
    vector point;
    double distance, slope, bend; // signed, from the line or circle, and its derivatives
    bool is_touch = false;        // the curve comes near here, and leaves again on the same side

    // On which side the curve is just behind (1) or before (-1) this place, as a number with that sign. 0 where it
    // touches, or runs along.
    double side(int way) const { return distance != 0 ? distance : way * slope; }
};

// Calls candidate(sample) near every place where a curve's distance is 0. measure(derivatives, sample) fills the
// distance and what follows it; less than the band counts as 0.
template <class Measure, class Candidate> class distance_search {
    static constexpr int most_steps = 20; // few are needed, but where the curve hardly bends

public:
    distance_search(const entity *curve, double band, Measure measure, Candidate candidate)
        : curve(curve), band(band), measure(measure), candidate(candidate) {}

    // The distance from a line changes its direction as often as the curve may bend, that from a circle up to twice as
    // often: fineness times.
    void search(int fineness) const {
        for (smooth_piece piece : get_smooth_pieces(curve)) {
            piece.steps *= fineness;
            curve_sample before = sample_at(piece.start, 1);
            look_at_end(before);
            for (int i = 1; i <= piece.steps; ++i) {
                const curve_sample now = sample_at(piece.place(i), -1);
                search_between(before, now);
                before = now;
            }
            look_at_end(before);
        }
    }

private:
    // Where a curve runs along the line, only rounding would take it from side to side. Derivatives by a parameter from
    // 0 to 1 are ways along the whole curve: what is nothing for the distance is nothing for them.
    double without_rounding(double value) const { return std::fabs(value) > nothing ? value : 0; }
    curve_sample sample_at(double t, int side) const {
        curve_sample sample;
        vector first, second;
        sample.t = t;
        eval_section_entity_limit(curve, t, side, sample.point, first, second);
        measure(first, second, &sample);
        sample.distance = without_rounding(sample.distance);
        sample.slope = without_rounding(sample.slope);
        return sample;
    }

    // Of a smooth piece. The curve may end just before the line, touch it with a corner, or run along it to here.
    void look_at_end(const curve_sample &end) const {
        if (std::fabs(end.distance) < band) candidate(end);
    }

    // It may come near on both sides of the place where it bends back.
    void search_between(const curve_sample &a, const curve_sample &b) const {
        if (!(a.bend * b.bend < 0)) return search_bend(a, b);
        const curve_sample middle = sample_at(std::lerp(a.t, b.t, a.bend / (a.bend - b.bend)), 1);
        search_bend(a, middle);
        search_bend(middle, b);
    }

    // The distance bends one way only. The place b itself belongs to this step, and a to the one before: so whatever is
    // sampled is looked at, and once.
    void search_bend(const curve_sample &a, const curve_sample &b) const {
        const double side = a.side(1);
        if (b.distance == 0 && b.slope != 0) candidate(b);
        if (side * b.side(-1) < 0)
            cross_between(a, b);
        else if (a.slope * side < 0 && b.slope * side >= 0)
            search_approach(a, b);
    }

    // The curve leaves one sample on another side than it reaches the other one on. A few steps bring the start so near
    // to the crossing that no other one is found from there.
    void cross_between(curve_sample a, curve_sample b) const {
        const double side = a.side(1);
        curve_sample now = std::fabs(a.distance) < std::fabs(b.distance) ? a : b;
        for (int i = 0; i < most_steps && (i == 0 || now.distance != 0); ++i) {
            const double next = now.t - now.distance / now.slope;
            now = sample_at(next > a.t && next < b.t ? next : (a.t + b.t) / 2, 1);
            (now.distance * side > 0 ? a : b) = now;
        }
        candidate(now);
    }

    // Both samples are on the same side, and the distance is smallest between them or at b. As long as the curve bends
    // one way, it stays above its tangents.
    void search_approach(curve_sample a, curve_sample b) const {
        const double side = a.side(1);
        for (int i = 0;; ++i) {
            curve_sample &nearest = std::fabs(a.slope) < std::fabs(b.slope) ? a : b;
            const double lower = std::fabs(nearest.slope) * (b.t - a.t); // at most
            if (!(std::fabs(nearest.distance) - lower < band)) return;
            nearest.is_touch = lower <= nothing || i == most_steps;
            if (nearest.is_touch) return candidate(nearest);
            const double part = std::clamp(a.slope / (a.slope - b.slope), 0.05, 0.95);
            const curve_sample middle = sample_at(std::lerp(a.t, b.t, part), 1);
            if (!(middle.distance * side > 0)) {
                search_bend(a, middle);
                return search_bend(middle, b);
            }
            (middle.slope * side < 0 ? a : b) = middle;
        }
    }

    const entity *const curve;
    const double band, nothing = band / 1000;
    const Measure measure;
    const Candidate candidate;
};

// The width of the parameters that may be searched: the whole curve, and as much more as a distance makes.
double curve_param_window(const entity *curve, double distance) {
    double slowest = 0;
    for (const double t : {0., 0.25, 0.5, 0.75}) {
        vector first;
        eval_section_entity(curve, t, nullptr, first, nullptr);
        const double speed = vector_length(first);
        if (speed > math_zero_length && (slowest == 0 || speed < slowest)) slowest = speed;
    }
    return 1 + (slowest > 0 ? distance / slowest : distance);
}

struct intersection_search {
    const entity *first, *second;
    double tolerance;
    vector **points;
    param_pair **pairs;
    int flags;

    // Adds what a start pair leads to, for a curve and the line or circle that it meets. A curve that ends just before
    // the other one still meets it.
    void add(const entity *curve, const curve_sample &sample, double on_other, double curve_width,
             double other_width) const {
        const bool curve_is_first = curve == first;
        const sect_pair entities = {first, second};
        param_pair params = {sample.t, on_other};
        double widths[2] = {curve_width, other_width};
        if (!curve_is_first) {
            std::swap(params[0], params[1]);
            std::swap(widths[0], widths[1]);
        }
        if (sample.is_touch)
            add_ent_touch(&entities, params, tolerance, points, pairs, flags);
        else
            add_ent_intersection(&entities, params, tolerance, points, pairs, flags, widths);
    }
    double curve_width(const entity *curve) const {
        return curve_param_window(curve, flags & IX_EXTENDED ? tolerance : 8 * tolerance);
    }
};

void line_x_curve_ent(const intersection_search &search) {
    const bool line_is_first = entity_line(search.first);
    const entity *line = line_is_first ? search.first : search.second,
                 *curve = line_is_first ? search.second : search.first;
    double ray[6];
    vector along;
    eval_section_entity(line, 0, ray, along, nullptr);
    const double length = vector2d_length(along), band = 2 * search.tolerance;
    if (!(length >= math_zero_length)) return;
    put_3d_vector(along[0] / length, along[1] / length, 0, ray + 3);

    outline box;
    const bool has_outline = !enclosing_outline(curve, box);
    if (!has_outline) {
        dbg_err_syserr("num_line_x_ent", "cant get outline");
        if (search.flags & IX_EXTENDED) return;
    }
    if (has_outline && !ray_x_outline_2d(ray, box, 1.1 * band)) return;

    const double width = search.curve_width(curve);
    const auto measure = [&](const vector first, const vector second, curve_sample *sample) {
        double way[2];
        vsub(sample->point, ray, way);
        sample->distance = cross2d(ray + 3, way);
        sample->slope = cross2d(ray + 3, first);
        sample->bend = cross2d(ray + 3, second);
    };
    const auto add = [&](const curve_sample &sample) {
        double way[2];
        vsub(sample.point, ray, way);
        search.add(curve, sample, dot2d(way, ray + 3) / length, width, 0); // a line has a window of its own
    };
    distance_search(curve, band, measure, add).search(1);
}

void circ_x_curve_march(const intersection_search &search) {
    const bool circle_is_first = is_planar_circle(search.first);
    const entity *round = circle_is_first ? search.first : search.second,
                 *curve = circle_is_first ? search.second : search.first;
    arc_frame arc;
    get_arc_frame(round, &arc);
    outline box;
    const double margin = 5 * search.tolerance;
    if (!enclosing_outline(curve, box) && circle_outside_box(arc.center, arc.radius + margin, box)) return;

    double period;
    is_periodic_entity(round, &period);
    const double width = search.curve_width(curve);
    const auto measure = [&](const vector first, const vector second, curve_sample *sample) {
        double way[2];
        vsub(sample->point, arc.center, way);
        const double distance = vector2d_length(way), slope = distance > 0 ? dot2d(way, first) / distance : 0;
        sample->distance = distance - arc.radius;
        sample->slope = slope;
        sample->bend = distance > 0 ? (dot2d(first, first) + dot2d(way, second) - slope * slope) / distance : 0;
    };
    const auto add = [&](const curve_sample &sample) {
        double on_circle;
        if (!sec_ent_param(round, sample.point, &on_circle)) search.add(curve, sample, on_circle, width, 3 * period);
    };
    distance_search(curve, margin, measure, add).search(2);
}

void ent_x_ent_tess(const intersection_search &search) {
    tess_entity first = {}, second = {};
    first.curve = search.first;
    second.curve = search.second;
    n_ent_x_ent(&first, &second, search.tolerance, search.points, search.pairs, search.flags | IX_OVERLAPS);
    release_tesselation(&first);
    release_tesselation(&second);
}

void line_x_any_ent(const intersection_search &search) {
    const auto &[first, second, tolerance, points, pairs, flags] = search;
    const entity *other = entity_line(first) ? second : first;
    if (is_planar_circle(other))
        line_x_circ_ent(first, second, tolerance, points, pairs, flags);
    else if (entity_line(other))
        line_x_line_ent(first, second, tolerance, points, pairs, flags);
    else
        line_x_curve_ent(search);
}

void circ_x_any_ent(const intersection_search &search) {
    const auto &[first, second, tolerance, points, pairs, flags] = search;
    if (is_planar_circle(first) && is_planar_circle(second))
        circ_x_circ_ent(first, second, tolerance, points, pairs, flags);
    else if (flags & IX_EXTENDED)
        circ_x_curve_march(search);
    else
        ent_x_ent_tess(search);
}

// Whether an intersection is at an end of one of the entities, or beyond it.
bool is_at_end(const entity *const entities[2], const vector point, const param_pair params, double tolerance) {
    for (int i = 0; i < 2; ++i) {
        if (!entity_without_ends(entities[i]) && !(params[i] > 0 && params[i] < 1)) return true;
        for (const int end : {0, 1}) {
            vector end_point;
            eval_section_entity(entities[i], end, end_point, nullptr, nullptr);
            if (dist(end_point, point) < tolerance) return true;
        }
    }
    return false;
}

} // namespace

int entity_x_entity(const entity *first, const entity *second, double tolerance, vector **points, param_pair **pairs) {
    return entity_x_entity_low(first, second, tolerance, points, pairs, 0);
}

int entity_x_entity_low(const entity *first, const entity *second, double tolerance, vector **points,
                        param_pair **pairs, int flags) {
    const result_array new_points(points, 2);
    const result_array new_pairs(pairs, 2);
    const intersection_search search = {first, second, tolerance, points, pairs, flags};
    if (entity_line(first) || entity_line(second))
        line_x_any_ent(search);
    else if (is_planar_circle(first) || is_planar_circle(second))
        circ_x_any_ent(search);
    else
        ent_x_ent_tess(search);
    sort_ent_intersections(*pairs, *points, 0, nullptr, nullptr);
    return xar_count_func(points);
}

void inside_entity_x_entity(const entity *first, const entity *second, double tolerance, vector **points,
                            param_pair **pairs) {
    vector *all_points = nullptr;
    param_pair *all_pairs = nullptr;
    if (points) xar_resize(points, 0);
    if (pairs) xar_resize(pairs, 0);
    const entity *const entities[2] = {first, second};
    const int count = entity_x_entity(first, second, tolerance, &all_points, &all_pairs);
    for (int i = 0; i < count; ++i) {
        if (is_at_end(entities, all_points[i], all_pairs[i], tolerance)) continue;
        if (points) copy_vector(all_points[i], *xar_alloc_or_extend(points, 1, 2));
        if (pairs) copy_vector2(all_pairs[i], *xar_alloc_or_extend(pairs, 1, 2));
    }
    xar_free(&all_points);
    xar_free(&all_pairs);
}

param_pair *sort_ent_intersections(param_pair *pairs, vector *points, int which, param_compare compare,
                                   const void *word) {
    struct intersection {
        param_pair params;
        vector point;
    };
    const int count = xar_count_func(&pairs);
    if (count < 2) return pairs;
    if (points && xar_count_func(&points) != count) {
        if (get_run_mode()) err_crash("sort_ent_intersections", "unequal array sizes.");
        return pairs;
    }
    scratch<intersection> all(count);
    for (int i = 0; i < count; ++i) {
        copy_vector2(pairs[i], all[i].params);
        copy_vector(points ? points[i] : nullptr, all[i].point);
    }
    sort_objects(
        count,
        [=](const intersection *a, const intersection *b) {
            const double first = a->params[which], second = b->params[which];
            if (first == second) return 0;
            return compare ? compare(first, second, word) : first < second ? -1 : 1;
        },
        all.begin());
    for (int i = 0; i < count; ++i) {
        copy_vector2(all[i].params, pairs[i]);
        if (points) copy_vector(all[i].point, points[i]);
    }
    return pairs;
}
