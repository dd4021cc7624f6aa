// All that is done here rests on one step, the insertion of a knot: it gives the curve one more control point, and
// leaves its shape alone. Where a knot stands as often as the degree says, a control point lies on the curve, and the
// curve can be cut there.
//
// Weights are treated like a fourth coordinate of the control points, which are stored multiplied by them.
#include "geometry/curves/b_spline_edits.h"
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "geometry/curves/b_splines.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_life.h"

#include <algorithm>

namespace {

constexpr double least_piece = 1e-8;     // between normalised parameters
constexpr double knot_attraction = 1e-5; // how near to a knot a cut is moved there, as a part of the piece

using owned_b_spline = owned_entity<b_spline>;

double knot_range(const b_spline *curve) {
    return *xar_last(&curve->knots) - curve->knots[0];
}

// Places in the arrays follow from the order of the knots, which one that is no number breaks.
bool has_ordered_knots(const b_spline *curve) {
    const auto knots = xar_elements(curve->knots);
    const auto is_out_of_order = [](double knot, double next) { return !(knot <= next); };
    if (knots.empty() || std::ranges::adjacent_find(knots, is_out_of_order) != knots.end()) return false;
    return knot_range(curve) > 0 && std::isfinite(knot_range(curve));
}

// Whether a curve has control points, as many knots and weights as belong to them, and the knots in their order.
bool is_complete(const b_spline *curve) {
    const int points = xar_count_func(&curve->ctrl_pts), knots = xar_count_func(&curve->knots);
    if (curve->weights && xar_count_func(&curve->weights) != points) return false;
    if (curve->degree < 1 || points < 1 || !has_ordered_knots(curve)) return false;
    return is_periodic_b_spline(curve) || (points > curve->degree && knots == points + curve->degree + 1);
}

// The knots between which a curve has all the control points that shape it. A clamped or periodic one begins and ends
// there.
double curve_start(const b_spline *curve) {
    return curve->knots[is_periodic_b_spline(curve) ? 0 : curve->degree];
}
double curve_end(const b_spline *curve) {
    return curve->knots[xar_count_func(&curve->ctrl_pts)];
}

// Shifts the arrays of one curve into another one.
void take_shape(b_spline *from, b_spline *to) {
    std::swap(to->knots, from->knots);
    std::swap(to->weights, from->weights);
    std::swap(to->ctrl_pts, from->ctrl_pts);
    to->degree = from->degree;
    if (to->kind == spline_periodic) to->kind = spline_free_ends;
}

void repeat_point(b_spline *curve, int from, int to) {
    xar_replicate(&curve->ctrl_pts, from, to);
    if (curve->weights) xar_replicate(&curve->weights, from, to);
}

// Point i becomes (1 - part) times the one before it, plus part times itself.
void blend_with_previous(b_spline *curve, int i, double part) {
    lincom(1 - part, curve->ctrl_pts[i - 1], part, curve->ctrl_pts[i], curve->ctrl_pts[i]);
    if (curve->weights) curve->weights[i] = (1 - part) * curve->weights[i - 1] + part * curve->weights[i];
}

// Inserts u, which stands there equal times up to index; around it, there must be a knot and a point for each degree.
void insert_knot(b_spline *curve, double u, int index, int equal) {
    const int degree = curve->degree;
    const double *knots = curve->knots;
    const int last = index - equal;
    repeat_point(curve, last, last);
    for (int i = last; i > index - degree; --i) {
        const double length = knots[i + degree] - knots[i];
        blend_with_previous(curve, i, length == 0 ? 0 : (u - knots[i]) / length);
    }
    const double inserted = equal ? knots[index] : u;
    xar_insert(&curve->knots, index + 1, 1, &inserted);
}

// Inserts a knot until it stands there as often as the degree says, and returns the index of the last one.
int make_cut(b_spline *curve, double u, double tolerance) {
    const auto count_equal = [&](int &index) {
        const auto knots = xar_elements(curve->knots);
        const auto first = std::lower_bound(knots.begin(), knots.end(), u - tolerance);
        const auto end = std::upper_bound(first, knots.end(), u + tolerance);
        index = static_cast<int>(end - knots.begin()) - 1;
        return static_cast<int>(end - first);
    };
    int index, equal = count_equal(index);
    for (; equal < curve->degree; ++equal, ++index)
        insert_knot(curve, u, index, equal);
    return index;
}

// Leaves the piece between two knot values, whose end knots are repeated once more than the degree says. The curve goes
// on beyond both, or ends there like this already.
void keep_piece(b_spline *curve, double a, double b, double tolerance) {
    const int degree = curve->degree;
    const int start = make_cut(curve, a, tolerance);
    make_cut(curve, b, tolerance);
    const auto knots = xar_elements(curve->knots);
    const int end = static_cast<int>(std::lower_bound(knots.begin(), knots.end(), b - tolerance) - knots.begin());

    const int first_point = start - degree, point_count = end - first_point;
    owned_b_spline piece(alloc_b_spline());
    piece->degree = degree;
    xar_append(&piece->ctrl_pts, point_count, curve->ctrl_pts + first_point);
    if (curve->weights) xar_alloc_or_append(&piece->weights, point_count, 4, curve->weights + first_point);
    xar_append_multi(&piece->knots, degree + 1, &a);
    xar_append(&piece->knots, end - start - 1, curve->knots + start + 1);
    xar_append_multi(&piece->knots, degree + 1, &b);
    take_shape(piece.get(), curve);
}

// The curve that a periodic one is from a to b, with as many knots beyond them as the ends need.
owned_b_spline unrolled(const b_spline *periodic, double a, double b) {
    const int spans = xar_count_func(&periodic->ctrl_pts), degree = periodic->degree;
    const double start = periodic->knots[0], period = knot_range(periodic);
    const auto turns_to = [&](int i) { return i >= 0 ? i / spans : (i + 1) / spans - 1; };
    const auto knot = [&](int i) { return periodic->knots[i - turns_to(i) * spans] + turns_to(i) * period; };
    const int first = static_cast<int>(std::floor((a - start) / period)) * spans;
    const int end = static_cast<int>(std::ceil((b - start) / period)) * spans;

    owned_b_spline made(alloc_b_spline());
    made->degree = degree;
    for (int i = first - degree; i <= end + degree; ++i)
        *xar_extend(&made->knots, 1) = knot(i);
    for (int i = first - degree; i < end; ++i) {
        const int index = i - turns_to(i) * spans;
        xar_append(&made->ctrl_pts, 1, periodic->ctrl_pts + index);
        if (periodic->weights) *xar_alloc_or_extend(&made->weights, 1, 4) = periodic->weights[index];
    }
    return made;
}

// Gives a periodic curve ends, where its knots begin and end.
void open_periodic(b_spline *curve) {
    if (!is_periodic_b_spline(curve)) return;
    const double start = curve->knots[0], range = knot_range(curve);
    if (!(range > 0)) return;
    const owned_b_spline open = unrolled(curve, start, start + range);
    keep_piece(open.get(), start, start + range, get_param_tol(range));
    take_shape(open.get(), curve);
}

// Inserts a knot into a complete curve.
void add_knot(b_spline *curve, double u) {
    const double range = knot_range(curve), tolerance = get_param_tol(range);
    if (!(u > curve_start(curve) + tolerance && u < curve_end(curve) - tolerance)) return;
    open_periodic(curve);
    const int index = calc_index_of_le_param(u, curve->knots, xar_count_func(&curve->knots));
    const int equal = how_many_equal_knots(u, curve->knots, index, range);
    if (equal <= curve->degree) insert_knot(curve, u, index, equal);
}

// A copy to work on, which has ends; null for an incomplete curve.
owned_b_spline open_copy(const b_spline *curve) {
    if (!is_complete(curve)) return nullptr;
    owned_b_spline copy(entity_as<b_spline>(curve_copy(curve)));
    open_periodic(copy.get());
    return copy;
}

bool is_bezier(const b_spline *curve) {
    return xar_count_func(&curve->ctrl_pts) == curve->degree + 1;
}

bool raise_degree_to(b_spline *curve, int degree) {
    while (curve->degree < degree)
        if (degree_elevate_bezier(curve)) return false;
    return true;
}

void scale_points(b_spline *curve, double factor) {
    for (vector &point : xar_elements(curve->ctrl_pts))
        scvec(factor, point, point);
    for (double &weight : xar_elements(curve->weights))
        weight *= factor;
}

void make_rational(b_spline *curve) {
    if (curve->weights) return;
    xar_alloc_or_resize(&curve->weights, xar_count_func(&curve->ctrl_pts), 4);
    std::ranges::fill(xar_elements(curve->weights), 1);
}

void end_point(const b_spline *curve, int index, vector out) {
    scvec(curve->weights ? 1 / curve->weights[index] : 1, curve->ctrl_pts[index], out);
}

// Scales the second curve so that the weight doesn't jump at the joint, or the first one would be bent towards it.
// False for weights that can't be made equal.
bool match_weights(b_spline *first, b_spline *second) {
    if (!first->weights && !second->weights) return true;
    make_rational(first);
    make_rational(second);
    const double ratio = *xar_last(&first->weights) / second->weights[0];
    scale_points(second, ratio);
    return std::fabs(ratio) > 0 && std::isfinite(ratio);
}

// The second curve begins with the last point and the last knot of the first one.
void append_curve(b_spline *first, const b_spline *second) {
    const double shift = *xar_last(&first->knots) - second->knots[0];
    xar_shrink(&first->knots, 1);
    for (const double knot : xar_elements(second->knots).subspan(second->degree + 1))
        *xar_extend(&first->knots, 1) = knot + shift;
    xar_shrink(&first->ctrl_pts, 1);
    xar_concat(&first->ctrl_pts, second->ctrl_pts);
    if (!first->weights) return;
    xar_shrink(&first->weights, 1);
    xar_concat(&first->weights, second->weights);
}

// A copy from which the piece between two knot values can be cut. They are moved into its range. Null when a periodic
// curve would go round too often.
owned_b_spline copy_for_piece(const b_spline *curve, double *u0, double *u1) {
    if (!is_periodic_b_spline(curve)) {
        for (double *u : {u0, u1})
            *u = std::clamp(*u, curve_start(curve), curve_end(curve));
        return open_copy(curve);
    }
    const double start = curve->knots[0], period = knot_range(curve);
    const double skipped = std::floor((*u0 - start) / period) * period, turns = (*u1 - skipped - start) / period + 2;
    if (!(turns * xar_count_func(&curve->knots) < xar_largest_count(sizeof(vector)))) return nullptr;
    *u0 -= skipped;
    *u1 -= skipped;
    return unrolled(curve, *u0, *u1);
}

double moved_to_knot(const b_spline *curve, double u, double tolerance) {
    const auto distance = [=](double knot) { return std::fabs(knot - u); };
    const double nearest = *std::ranges::min_element(xar_elements(curve->knots), {}, distance);
    return distance(nearest) <= tolerance ? nearest : u;
}

} // namespace

void set_bezier(b_spline *curve, int degree, const vector *ctrl_pts, const double *weights) {
    clean_b_spline(curve);
    curve->flip = 1;
    curve->kind = spline_both_tangents;
    curve->degree = degree;
    curve->ctrl_pts = array_to_xarray(ctrl_pts, degree + 1, 4);
    if (weights) curve->weights = array_to_xarray(weights, degree + 1, 4);
    xar_alloc_or_resize(&curve->knots, 2 * degree + 2, 4);
    std::fill_n(curve->knots + degree + 1, degree + 1, 1);
}

// A periodic curve has its points shifted by the degree against its knots, which then are on the other side.
void reverse_b_spline(b_spline *curve) {
    curve->flip = -curve->flip;
    const auto points = xar_elements(curve->ctrl_pts);
    const auto weights = xar_elements(curve->weights);
    const auto knots = xar_elements(curve->knots);
    if (points.empty() || knots.empty()) return;
    xar_flip(curve->ctrl_pts);
    if (curve->weights) xar_flip(curve->weights);
    if (is_periodic_b_spline(curve)) {
        const auto shift = curve->degree % points.size();
        double *coordinates = points[0];
        std::rotate(coordinates, coordinates + 3 * shift, coordinates + 3 * points.size());
        if (!weights.empty()) std::rotate(weights.begin(), weights.begin() + shift, weights.end());
    }
    const double length = knots.back();
    xar_flip(curve->knots);
    for (double &knot : knots)
        knot = length - knot;
}

void add_knot_to_b_spline(b_spline *curve, double u) {
    if (is_complete(curve)) add_knot(curve, u);
}

int refine_b_spline(b_spline *curve, const double *knots) {
    const int count = xar_count_func(&knots);
    if (!is_complete(curve) || !count) return ent_invalid;
    const double tolerance = get_param_tol(knot_range(curve));
    const bool same_start = std::fabs(knots[0] - curve->knots[0]) <= tolerance;
    const bool same_end = std::fabs(knots[count - 1] - *xar_last(&curve->knots)) <= tolerance;
    if (!same_start || !same_end) return ent_invalid;

    open_periodic(curve);
    int place = 0; // of the first knot of the curve that hasn't been compared yet
    for (const double knot : xar_elements(knots)) {
        while (place < xar_count_func(&curve->knots) && curve->knots[place] < knot - tolerance)
            ++place;
        const bool is_there = place < xar_count_func(&curve->knots) && curve->knots[place] <= knot + tolerance;
        if (!is_there) add_knot(curve, knot);
        ++place;
    }
    return ent_ok;
}

int degree_elevate_bezier(b_spline *curve) {
    if (!is_complete(curve) || is_periodic_b_spline(curve) || !is_bezier(curve)) return ent_unsupported;
    const int degree = curve->degree;
    repeat_point(curve, degree, degree + 1);
    for (int i = degree; i > 0; --i)
        blend_with_previous(curve, i, 1 - i / (degree + 1.0));
    xar_replicate(&curve->knots, 0, 0);
    xar_replicate(&curve->knots, 2 * degree + 2, 2 * degree + 3);
    ++curve->degree;
    return ent_ok;
}

int combine_b_splines(b_spline *first, const b_spline *second, double tolerance) {
    const owned_b_spline joined = open_copy(first), added = open_copy(second);
    if (!joined || !added) return ent_impossible;
    const int degree = std::max(joined->degree, added->degree);
    if (!raise_degree_to(joined.get(), degree) || !raise_degree_to(added.get(), degree)) return ent_unsupported;

    if (!match_weights(joined.get(), added.get())) return ent_impossible;

    vector end, start;
    end_point(joined.get(), xar_count_func(&joined->ctrl_pts) - 1, end);
    end_point(added.get(), 0, start);
    const bool has_gap = dist_sqr(end, start) > tolerance * tolerance;
    if (has_gap) dbg_err_crash("combine_b_splines()", "Discontinous bsplines. Gap more than eps.");
    append_curve(joined.get(), added.get());
    take_shape(joined.get(), first);
    return has_gap ? ent_invalid : ent_ok;
}

int fix_end_multiplicity(b_spline *curve) {
    if (!is_complete(curve)) return 0;
    if (is_periodic_b_spline(curve)) {
        open_periodic(curve);
        return 1;
    }
    const double range = knot_range(curve);
    int changed = 0;
    for (const bool at_end : {false, true})
        for (;;) {
            const int knot_count = xar_count_func(&curve->knots);
            const int index =
                at_end ? knot_count - 1 : calc_index_of_le_param(curve->knots[0], curve->knots, knot_count);
            const int equal = how_many_equal_knots(curve->knots[index], curve->knots, index, range);
            if (equal > curve->degree) break;
            const int point = at_end ? xar_count_func(&curve->ctrl_pts) - 1 : 0;
            xar_replicate(&curve->knots, index, index);
            repeat_point(curve, point, point);
            changed = 1;
        }
    return changed;
}

int trim_b_spline(const b_spline *curve, double t0, double t1, b_spline *result) {
    if (!(t1 - t0 > least_piece) || !std::isfinite(t1 - t0)) {
        kov_printf("Error in trimming b_spline\n");
        return 1;
    }
    if (!is_complete(curve)) return ent_impossible;
    if (reparam_rat_bspline(curve, 1)) {
        double first, second;
        reparam_bspline(curve, t0, &t0, &first, &second);
        reparam_bspline(curve, t1, &t1, &first, &second);
    }
    const double start = curve->knots[0], range = knot_range(curve);
    double u0 = start + t0 * range, u1 = start + t1 * range;
    const owned_b_spline piece = copy_for_piece(curve, &u0, &u1);
    if (!piece) return ent_impossible;
    const double tolerance = get_param_tol(range), near = std::max(knot_attraction * (u1 - u0), tolerance);
    u0 = moved_to_knot(piece.get(), u0, near);
    u1 = moved_to_knot(piece.get(), u1, near);
    if (!(u1 - u0 > 2 * tolerance)) return ent_impossible; // the same knots would be those of both ends
    keep_piece(piece.get(), u0, u1, tolerance);
    take_shape(piece.get(), result);
    return ent_ok;
}
