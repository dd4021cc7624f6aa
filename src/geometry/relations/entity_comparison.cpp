#include "geometry/relations/entity_comparison.h"
#include "base/growable_array.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/sampling.h"
#include "geometry/curves/tolerances.h"
#include "geometry/records/entity_fields.h"
#include "geometry/relations/point_on_entity.h"

#include <algorithm>

namespace {

int product_of_flips(const entity *a, const entity *b) {
    return (a->flip == -1) == (b->flip == -1) ? 1 : -1;
}

bool are_near(const entity *a, double t_a, const entity *b, double t_b, double tolerance) {
    vector point_a, point_b;
    eval_section_entity(a, t_a, point_a, nullptr, nullptr);
    eval_section_entity(b, t_b, point_b, nullptr, nullptr);
    return dist(point_a, point_b) <= tolerance;
}

// 1 when both start together and end together, -1 when each starts where the other ends, else 0.
int pair_ends(const entity *a, const entity *b, double tolerance) {
    if (are_near(a, 0, b, 0, tolerance) && are_near(a, 1, b, 1, tolerance)) return 1;
    return are_near(a, 0, b, 1, tolerance) && are_near(a, 1, b, 0, tolerance) ? -1 : 0;
}

bool is_arc(const entity *e) {
    return is_circular_entity(e) && base_type(e) != ent_circle;
}

// The middles tell the direction also where the ends are one point.
int compare_arcs(const entity *a, const entity *b, double tolerance) {
    if (!are_near(a, 0.5, b, 0.5, tolerance) || !pair_ends(a, b, tolerance)) return 0;
    vector along_a, along_b;
    eval_section_entity(a, 0.5, nullptr, along_a, nullptr);
    eval_section_entity(b, 0.5, nullptr, along_b, nullptr);
    return dot(along_a, along_b) < 0 ? -1 : 1;
}

template <class T> bool have_same_count(const T *a, const T *b) {
    return xar_count_func(&a) == xar_count_func(&b);
}
bool are_same(const double *a, const double *b, double tolerance) {
    return have_same_count(a, b) && (!a || same_array(a, b, xar_count_func(&a), tolerance));
}
bool are_same(const vector *a, const vector *b, double tolerance) {
    return have_same_count(a, b) && (!a || same_array_3d(a, b, xar_count_func(&a), tolerance));
}

bool is_display_form(const entity *e) {
    return get_ent_info(e)->geometry_class == class_display_form;
}

bool is_free_curve(const entity *e) {
    return base_type(e) == ent_spline || base_type(e) == ent_b_spline;
}

// Whether the part of a free curve between two of its parameters lies on another curve: the points between its
// segments, and two inside each, since several curves may pass the same few points.
bool lies_on(const entity *part, double from, double to, const entity *whole, double tolerance) {
    const auto [low, high] = std::minmax(from, to);
    const double *start = nullptr;
    double t = 0;
    for (int segment = 0; segment < entity_seg_count(part); ++segment) {
        double range[2];
        entity_seg_params(part, segment, range);
        for (const double inner : {0., 1 / 3., 2 / 3.}) {
            const double at = range[0] + inner * (range[1] - range[0]);
            if (at < low || at > high) continue;
            vector point;
            eval_section_entity(part, at, point, nullptr, nullptr);
            const bool is_near_last = start && newton_ent_param(whole, point, tolerance, start, &t, nullptr);
            if (!is_near_last && !newton_ent_param(whole, point, tolerance, nullptr, &t, nullptr)) return false;
            start = &t;
        }
    }
    return true;
}

// Where the ends of a curve lie on another one.
struct ends_on_curve {
    bool found[2];
    double *params, *eps;

    ends_on_curve(const entity *e, const entity *other, double tolerance, double out_params[2], double out_eps[2])
        : params(out_params), eps(out_eps) {
        for (const int end : {0, 1}) {
            vector point;
            eval_section_entity(e, end, point, nullptr, nullptr);
            params[end] = eps[end] = 0;
            found[end] = point_within_entity(other, point, tolerance, &params[end], &eps[end]);
        }
    }
    bool both() const { return found[0] && found[1]; }
    int which() const { return found[1] ? 1 : 0; }
};

double beyond_end(int end) {
    return end ? 2 : -1;
}

// Both ends of a curve lie on another one, whose own ends may lie beyond it.
void complete_range(const ends_on_curve &inner, const ends_on_curve &outer) {
    const bool runs_along = inner.params[1] > inner.params[0];
    for (const int end : {0, 1})
        if (!outer.found[end]) outer.params[end] = beyond_end(runs_along ? end : 1 - end);
}

// Where a range of a closed curve or an arc passes its end, the parameters go on: in a direction, they grow or shrink.
// A range that begins at the end of the curve begins at its start as well, one turn earlier.
void unwrap_range(const entity *e, int direction, double range[2], const double eps[2]) {
    double period;
    const bool is_closed_chain = base_type(e) == ent_compcrv && entity_as<compcrv>(e)->closed;
    if (!is_periodic_entity(e, &period) && !is_closed_chain) return;
    if (is_closed_chain) period = 1;
    const int lower = direction > 0 ? 0 : 1;
    double &low = range[lower], &high = range[1 - lower];
    if (high - low > math_zero_length) return;
    if (low > 1 - eps[lower]) low -= period;
    if (!(high - low > math_zero_length)) high += period;
}

// 1 when two curves run the same way where the first one begins, which is at t of the second; -1 otherwise.
int relative_direction(const entity *first, const entity *second, double t) {
    vector along_first, along_second;
    eval_section_entity(first, 0, nullptr, along_first, nullptr);
    eval_section_entity(second, t, nullptr, along_second, nullptr);
    return dot(along_first, along_second) < 0 ? -1 : 1;
}

} // namespace

int equal_ent(const entity *a, const entity *b, double tolerance) {
    if (a == b) return 1;
    if (!a || !b) return 0;
    if (is_arc(a) && is_arc(b)) return compare_arcs(a, b, tolerance);
    if (base_type(a) != base_type(b)) return 0;
    bool is_equal = false;
    switch (base_type(a)) {
    case ent_point:
        is_equal = are_near(a, 0, b, 0, tolerance);
        break;
    case ent_line: {
        const line_ent *line = entity_as<line_ent>(a), *other = entity_as<line_ent>(b);
        is_equal = dist(line->end1, other->end1) <= tolerance && dist(line->end2, other->end2) <= tolerance;
        break;
    }
    case ent_spline:
        is_equal = equal_spline(a, b, tolerance);
        break;
    case ent_b_spline:
        is_equal = equal_b_spline(a, b, tolerance);
        break;
    default:
        break;
    }
    return is_equal ? product_of_flips(a, b) : 0;
}

int equal_spline(const entity *a, const entity *b, double tolerance) {
    if (base_type(a) != ent_spline || base_type(b) != ent_spline) return 0;
    const spline *first = entity_as<spline>(a), *second = entity_as<spline>(b);
    if (!are_same(first->params, second->params, tolerance) || !are_same(first->points, second->points, tolerance))
        return 0;
    if (!have_same_count(first->tangents, second->tangents)) return 0;
    for (int i = 0; i < xar_count_func(&first->tangents); ++i)
        for (int k = 0; k < 3; ++k)
            if (!float_equal_eps(first->tangents[i][k], second->tangents[i][k], tolerance)) return 0;
    return 1;
}

int equal_b_spline(const entity *a, const entity *b, double tolerance) {
    if (base_type(a) != ent_b_spline || base_type(b) != ent_b_spline) return 0;
    const b_spline *first = entity_as<b_spline>(a), *second = entity_as<b_spline>(b);
    return are_same(first->ctrl_pts, second->ctrl_pts, tolerance) && are_same(first->knots, second->knots, tolerance) &&
           are_same(first->weights, second->weights, tolerance);
}

int same_entity(const entity *a, const entity *b, double tolerance) {
    if (is_display_form(a) || is_display_form(b)) return 0;
    if (a->type != b->type) return same_circle(a, b, tolerance);
    if (is_free_curve(a) && a->type == base_type(a)) return same_spline(a, b, tolerance);
    if (!pair_ends(a, b, tolerance)) return 0;
    return get_ent_info(a)->geometry_class == class_line || are_near(a, 0.5, b, 0.5, tolerance);
}

int same_spline(const entity *a, const entity *b, double tolerance) {
    if (base_type(a) != base_type(b) || !is_free_curve(a)) return 0;
    return pair_ends(a, b, tolerance) && lies_on(a, 0, 1, b, tolerance);
}

int same_circle(const entity *a, const entity *b, double tolerance) {
    if (entity_spline(a)) std::swap(a, b);
    arc_frame arc;
    if (!entity_spline(b) || !entity_arcz(a) || !get_arc_frame(a, &arc)) return 0;
    const spline *curve = entity_as<spline>(b);
    if (!are_near(a, 0, a, 1, tolerance) || curve->kind != spline_periodic) return 0;
    vector z_axis;
    cross(arc.x, arc.y, z_axis);
    for (int i = 0; i < xar_count_func(&curve->points); ++i) {
        vector way;
        vsub3(curve->points[i], arc.center, way);
        if (!(std::fabs(vector_length(way) - arc.radius) <= tolerance && std::fabs(dot(way, z_axis)) <= tolerance))
            return 0;
        if (!isvecnor(curve->tangents[i], way)) return 0;
    }
    return 1;
}

int overlapping_entities(const entity *first, const entity *second, double on_second[2], double on_first[2],
                         double on_second_eps[2], double on_first_eps[2]) {
    if (enttype_ignore_constr(first->type) != enttype_ignore_constr(second->type)) return 0;
    if (is_free_curve(first))
        return overlapping_splines(first, second, on_second, on_first, on_second_eps, on_first_eps);

    const double tolerance = get_tess_eps();
    const bool is_line = get_ent_info(first)->geometry_class == class_line;
    const int samples = is_line ? 2 : 4;
    for (int i = 0; i < samples; ++i) {
        vector point;
        const int end = i ? 1 : 0;
        eval_section_entity(first, i / (samples - 1.0), point, nullptr, nullptr);
        if (!point_on_entity(second, point, tolerance, &on_second[end], &on_second_eps[end])) return 0;
    }
    const int direction = relative_direction(first, second, on_second[0]);
    unwrap_range(second, direction, on_second, on_second_eps);

    const bool is_before = on_second[0] < on_second_eps[0] && on_second[1] < on_second_eps[1];
    const bool is_behind = on_second[0] > 1 - on_second_eps[0] && on_second[1] > 1 - on_second_eps[1];
    const bool is_endless = is_construction_line(first) || is_construction_line(second);
    if (!is_endless && (is_before || is_behind)) return 0;

    for (const int i : {0, 1}) {
        vector point;
        eval_section_entity(second, i, point, nullptr, nullptr);
        if (!point_on_entity(first, point, tolerance, &on_first[i], &on_first_eps[i])) return 0;
    }
    unwrap_range(first, direction, on_first, on_first_eps);
    return 1;
}

int overlapping_splines(const entity *first, const entity *second, double on_second[2], double on_first[2],
                        double on_second_eps[2], double on_first_eps[2]) {
    const double tolerance = get_tess_eps();
    const ends_on_curve firsts(first, second, tolerance, on_second, on_second_eps);
    const ends_on_curve seconds(second, first, tolerance, on_first, on_first_eps);
    if (firsts.both()) unwrap_range(second, relative_direction(first, second, on_second[0]), on_second, on_second_eps);
    if (seconds.both()) unwrap_range(first, relative_direction(second, first, on_first[0]), on_first, on_first_eps);
    if (firsts.both() && lies_on(first, 0, 1, second, tolerance)) {
        complete_range(firsts, seconds);
        return 1;
    }
    if (seconds.both() && lies_on(second, 0, 1, first, tolerance)) {
        complete_range(seconds, firsts);
        return 1;
    }
    if (firsts.both() || seconds.both()) return 0;
    if (!(firsts.found[0] || firsts.found[1]) || !(seconds.found[0] || seconds.found[1])) return 0;

    // One end of each lies on the other: from there, the first curve runs to the end of the second and beyond it.
    const int end = firsts.which(), other_end = seconds.which();
    const double meeting = on_first[other_end];
    if (std::fabs(meeting - end) <= on_first_eps[other_end]) return 0; // they only touch
    on_second[1 - end] = beyond_end(other_end);
    on_first[1 - other_end] = beyond_end(end);
    return lies_on(first, end, meeting, second, tolerance);
}
