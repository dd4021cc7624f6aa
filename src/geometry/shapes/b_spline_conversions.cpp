/*
 * Turns lines, arcs, conics and splines into cubic B-splines, and curves back into splines of
 * points, parameters and tangents. On the way to a B-spline, convert picks a route by type: a
 * single Bezier piece, two halves joined, or a system of equations for the control points, and
 * entity_to_bspline then rejects results that aren't finite. On the way to a spline, a B-spline is
 * read at its knots if it is made of plain cubics, and otherwise refined piece by piece or
 * sampled. Both ways mark a corner alike, by two points with the same parameter and different
 * tangents. Most knots made here run from 0 to 1, so that derivatives by the old parameter must be
 * scaled by its range.
 */
#include "geometry/shapes/b_spline_conversions.h"
#include "base/growable_array.h"
#include "base/scratch.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/b_spline_edits.h"
#include "geometry/curves/b_splines.h"
#include "geometry/curves/conics.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/outlines.h"
#include "geometry/curves/sampling.h"
#include "geometry/curves/spline_edits.h"
#include "geometry/curves/tolerances.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/entity_life.h"
#include "geometry/shapes/conic_arcs.h"
#include "math/linear_systems.h"

#include <algorithm>

namespace {

constexpr double half_turn = std::numbers::pi;

// Replaces the arrays of a cubic B-spline that isn't rational.
void reset_cubic(b_spline *out, int kind, int knot_count, int point_count) {
    // Cleaning comes first, since it acts on the whole record and the fields below are set anew.
    // Callers that want another flip have to set it after this call.
    clean_b_spline(out);
    out->degree = 3;
    out->flip = 1;
    out->kind = kind;
    xar_alloc_or_resize(&out->knots, knot_count, 4);
    xar_alloc_or_resize(&out->ctrl_pts, point_count, 4);
}

// The share of each control point in the curve at the middle one of five knots, where three of them count.
struct knot_shares {
    double before, at, after;

    // These are the cubic basis functions at k2, and they add up to 1. For the knots 0, 1, 2, 3,
    // 4, d is 1/2, e is 2/3 and f is 1/3, which gives 1/6, 2/3 and 1/6. k3 must lie above k0 and
    // k1, and k4 above k1, or a division by zero follows.
    knot_shares(double k0, double k1, double k2, double k3, double k4) {
        const double d = (k2 - k1) / (k3 - k1), e = (k2 - k0) / (k3 - k0), f = (k2 - k1) / (k4 - k1);
        before = (1 - d) * (1 - e);
        at = (1 - d) * e + d * (1 - f);
        after = d * f;
    }
};

// Row i states that the curve passes through its point at knot i + 2. The first two and last two
// rows are those of the identity, because fill_b_spline_fcn already writes these control points;
// with 6 of them, just rows 2 and 3 are real equations.
void fill_b_spline_matrix(int count, const double *knots, const spline_system &system) {
    for (int i = 0; i < count; ++i) {
        const bool is_given = i < 2 || i >= count - 2;
        const double *k = knots + i;
        const knot_shares shares = is_given ? knot_shares(0, 0, 0, 1, 1) : knot_shares(k[0], k[1], k[2], k[3], k[4]);
        system.lower[i] = is_given ? 0 : shares.before;
        system.diagonal[i] = is_given ? 1 : shares.at;
        system.upper[i] = is_given ? 0 : shares.after;
    }
}

// The points, and next to the first and the last one the control points that make the end tangents.
void fill_b_spline_fcn(const spline_grid &grid, const double *knots, const double *points, const double *end_tangents,
                       double *ctrl_pts) {
    // A run has count control points but count - 2 points and 2 tangents, so each of the three
    // arrays needs its own grid form to find where a run begins.
    const int count = grid.curve_points();
    const std::ptrdiff_t step = grid.step();
    // A cubic with a fourfold end knot starts with the derivative 3 (P1 - P0) / (first knot span).
    // Solved for P1, that is the end point moved by a third of the span along the tangent, which
    // must therefore be a derivative by the knots' parameter.
    const double first_leg = (knots[4] - knots[3]) / 3, last_leg = (knots[count] - knots[count - 1]) / 3;
    for (int run = 0; run < grid.runs(); ++run) {
        const double *given = points + grid.with_points(count - 2).place(run, 0);
        const double *first_tangent = end_tangents + grid.with_points(2).place(run, 0);
        const double *last = given + (count - 3) * step, *last_tangent = first_tangent + step;
        double *out = ctrl_pts + grid.place(run, 0);
        std::copy_n(given, step, out);
        lincom_n(step, 1, given, first_leg, first_tangent, out + step);
        // Inner points fill the right side from control point 2 on. With 4 control points the
        // range is empty, as the ends determine the whole curve.
        std::copy(given + step, last, out + 2 * step);
        lincom_n(step, 1, last, -last_leg, last_tangent, out + (count - 2) * step);
        std::copy_n(last, step, out + (count - 1) * step);
    }
}

// The closed curve through m points at the knots, of which the last is the first one. Control point j counts most at
// knot j + 2, so that the rows are those of the points, and the solution is found two places further. A last unknown
// that equals the first one closes the band.
void compute_periodic_b_spline(int m, const double *knots, const vector *points, vector *ctrl_pts) {
    const int spans = m - 1;
    // Continues the knots beyond both ends by whole turns. For 0, 0.25, 0.5, 1 there are 3 spans,
    // so that knot(-1) is 0.5 - 1 = -0.5 and knot(4) is 0.25 + 1 = 1.25. Rows reach two knots past
    // the end, for which at least 2 spans are needed.
    const auto knot = [&](int i) {
        const int turns = i < 0 ? -1 : i > spans ? 1 : 0;
        return knots[i - turns * spans] + turns * (knots[spans] - knots[0]);
    };
    scratch<double> coefficients(3 * m), solution(3 * m);
    // The loop leaves the first row and the last upper coefficient unassigned, and the first
    // diagonal one is added to, so all of them must start from zero.
    std::fill(coefficients.begin(), coefficients.end(), 0);
    const spline_system system = {coefficients, coefficients + m, coefficients + 2 * m};
    // Row 0 belongs to no point: it holds the equation between the first and the last unknown.
    // That is why the points start at 1, and why points[0], the same as the last one, isn't read.
    for (int i = 1; i <= spans; ++i) {
        const knot_shares shares(knot(i - 2), knot(i - 1), knot(i), knot(i + 1), knot(i + 2));
        system.lower[i] = shares.before;
        system.diagonal[i] = shares.at;
        if (i < spans)
            system.upper[i] = shares.after;
        else
            system.add_corners(spans, -1, shares.after);
        copy_vector(points[i], solution + 3 * i);
    }
    system.diagonal[0] += 1;
    copy_vector(nullptr, solution);
    solve_3_diago_lin(m, 1, 3, system.lower, system.diagonal, system.upper, 1, solution);
    // Undoes the shift between unknowns and control points. With 5 points there are 4 spans, and
    // control points 0 to 3 take the unknowns 2, 3, 0 and 1.
    for (int j = 0; j < spans; ++j)
        copy_vector(solution + 3 * ((j + 2) % spans), ctrl_pts[j]);
}

// Whether the tangents are those that make the second derivative continuous, so that as many control points as points
// are enough.
bool is_twice_smooth(const spline *curve) {
    // Solves for the tangents again from the points and the two end tangents, in a copy, and
    // compares the inner ones with those of the curve. If there is no solution, the answer is no,
    // and the caller keeps each cubic as it is.
    const int count = xar_count_func(&curve->points);
    scratch<double> tangents(3 * count);
    std::copy_n(curve->tangents[0], 3 * count, tangents.begin());
    if (compute_spline({count, 1, 3, 1}, curve->points[0], curve->params, spline_both_tangents, tangents)) return false;
    for (int i = 1; i < count - 1; ++i) {
        // Times the parameter range around the point, a difference of derivatives becomes a length
        // that can be held against a tolerance. The negated comparison also turns down values that
        // aren't numbers.
        const double segment = curve->params[i + 1] - curve->params[i - 1];
        if (!(dist(tangents + 3 * i, curve->tangents[i]) * segment < get_spl_pnts_redef_eps())) return false;
    }
    return true;
}

// Adds the point moved by leg along the tangent; a leg of 0 adds the point itself.
void append_point(b_spline *out, const vector point, double leg, const vector tangent) {
    move_point(point, leg, tangent, *xar_extend(&out->ctrl_pts, 1));
}

// Each cubic with its own two inner control points. Inner knots stand twice, and where the tangent jumps three times,
// with a control point.
void set_cubics(const spline *curve, double range, b_spline *out) {
    // The four knots made here are those of the start; the loop appends the others. There must be
    // four more knots than control points in the end: the parameters 0, 1, 2 without a corner give
    // 6 points and 4 + 2 + 4 = 10 knots, and 0, 1, 1, 2 with one give 7 points and 4 + 3 + 4 = 11.
    reset_cubic(out, spline_both_tangents, 4, 0);
    const int last = xar_count_func(&curve->points) - 1;
    const vector *points = curve->points, *tangents = curve->tangents;
    const double *params = curve->params;
    append_point(out, points[0], 0, tangents[0]);
    for (int i = 0; i < last; ++i) {
        const double third = (params[i + 1] - params[i]) / 3;
        const double knot = (params[i + 1] - params[0]) / range;
        // Between the two points of a corner the parameter stands still. Such a segment has no
        // cubic and adds nothing.
        if (!(third > 0)) continue;
        append_point(out, points[i], third, tangents[i]);
        append_point(out, points[i + 1], -third, tangents[i + 1]);
        // The end is recognised by its parameter and not by its index, so that a last point given
        // twice doesn't close the knots twice. It also keeps params[i + 2] within the array.
        const bool is_end = params[i + 1] == params[last], is_corner = !is_end && params[i + 2] == params[i + 1];
        // At a smooth inner joint the point lies on the line between the two control points beside
        // it and isn't stored. Where the tangent jumps, or the curve ends, it has to be a control
        // point of its own.
        if (is_end || is_corner) append_point(out, points[i + 1], 0, tangents[i + 1]);
        xar_append_multi(&out->knots, is_end ? 4 : is_corner ? 3 : 2, &knot);
    }
}

// Of a spline without a flip.
int spline_to_bspline(const spline *curve, b_spline *out) {
    // The three arrays must agree in length, because they are read by the same index from here on.
    const int count = xar_count_func(&curve->points);
    if (count < 2 || xar_count_func(&curve->params) != count || xar_count_func(&curve->tangents) != count)
        return ent_impossible;
    const double range = curve->params[count - 1] - curve->params[0];
    if (!(range > 0) || !std::isfinite(range)) return ent_impossible;
    // Splines whose tangents were set by hand, or that have corners, can't be had with one control
    // point per point and two more. They take the longer form, which keeps every tangent.
    if (!is_twice_smooth(curve)) {
        set_cubics(curve, range, out);
        return ent_ok;
    }
    reset_cubic(out, spline_both_tangents, 0, count + 2);
    spline_params_to_bspline_params(count, curve->params, &out->knots, 1);
    vector ends[2];
    // The knots run from 0 to 1, so derivatives grow by the range: with parameters from 0 to 4, a
    // tangent of length 1 becomes one of length 4.
    scvec(range, curve->tangents[0], ends[0]);
    scvec(range, curve->tangents[count - 1], ends[1]);
    compute_b_spline({count + 2, 1, 3, 1}, out->knots, curve->points[0], ends[0], out->ctrl_pts[0]);
    return ent_ok;
}

// Control points at 0, 1/3, 2/3 and 1 make a cubic that runs along the line at constant speed, so
// parameters keep their meaning.
void set_line(const entity *line, b_spline *out) {
    vector points[4];
    for (int i = 0; i < 4; ++i)
        eval_section_entity(line, i / 3., points[i], nullptr, nullptr);
    set_bezier(out, 3, points, nullptr);
}

// The two ends, their tangents and a point in the middle determine the conic piece. The end
// tangent is turned round so that both lead from their end point towards where the tangents cross.
int set_conic_piece(const conic *curve, double t0, double t1, b_spline *out) {
    vector start, end, inner, start_tangent, end_tangent;
    eval_section_entity(curve, t0, start, start_tangent, nullptr);
    eval_section_entity(curve, t1, end, end_tangent, nullptr);
    eval_section_entity(curve, (t0 + t1) / 2, inner, nullptr, nullptr);
    scvec(-1, end_tangent, end_tangent);
    return cr_conic_b_spl_3pnts_2tan(start, end, start_tangent, end_tangent, inner, nullptr, out) ? ent_impossible
                                                                                                  : ent_ok;
}

// One rational cubic of an arc of up to half a turn: what the functions of the half angle's tangent make of the circle.
void set_arc_piece(const entity *arc, double sweep, double t0, double t1, b_spline *out) {
    // For half a turn, c is tan(45 degrees) = 1 and the inner weights are (2/3) / 2 = 1/3. The leg
    // is divided by the sweep because the derivatives, taken by a parameter from 0 to 1 over the
    // whole arc, contain it. The inner points come out already multiplied by their weight.
    const double c = std::tan((t1 - t0) * sweep / 4), weight = (1 - c * c / 3) / (1 + c * c);
    const double leg = 4 * c / (3 * (1 + c * c)) / sweep;
    vector points[4], start_tangent, end_tangent;
    eval_section_entity(arc, t0, points[0], start_tangent, nullptr);
    eval_section_entity(arc, t1, points[3], end_tangent, nullptr);
    lincom(weight, points[0], leg, start_tangent, points[1]);
    lincom(weight, points[3], -leg, end_tangent, points[2]);
    const double weights[] = {1, weight, weight, 1};
    set_bezier(out, 3, points, weights);
}

// One piece, or two halves, which set_piece(t0, t1, out) makes.
template <class SetPiece> int set_in_halves(bool is_long, SetPiece set_piece, b_spline *out) {
    if (!is_long) return set_piece(0, 1, out);
    const owned_entity<b_spline> second(alloc_b_spline());
    // A code other than 0 ends the work at once, and out may then hold the first half alone. The
    // second half is released on every way out.
    if (const int code = set_piece(0, 0.5, out)) return code;
    if (const int code = set_piece(0.5, 1, second.get())) return code;
    combine_b_splines(out, second.get(), get_model_eps()); // reports a gap
    return ent_ok;
}

int conic_to_b_spline_pieces(const conic *curve, b_spline *out) {
    // Parabolas and hyperbolas have no sweep here and are made in one piece.
    const double sweep = base_type(curve) == ent_ellipse ? curve->end - curve->start : 0;
    if (sweep > 2 * half_turn - math_angle_tolerance) return ent_unsupported;
    const auto set_piece = [=](double t0, double t1, b_spline *piece) { return set_conic_piece(curve, t0, t1, piece); };
    // At half a turn the end tangents are parallel and don't cross, so an ellipse is cut in two a
    // little before that. One of 270 degrees becomes two pieces of 135.
    return set_in_halves(sweep > half_turn - math_angle_tolerance, set_piece, out);
}

// Thins out the steps of a curve for a spline, which needs fewer points than a polygon. The lower
// limits keep a longer curve from getting fewer points than a shorter one: 10 steps give 10
// points, 12 give 10, 20 give 16, 30 give 16 and 100 give 40.
int reduced_point_count(const entity *e) {
    const int count = get_ent_num_steps(e);
    if (count <= 10) return std::max(count, 2);
    return count <= 20 ? std::max(count * 8 / 10, 10) : std::max(count * 4 / 10, 16);
}

// The parameters, points and derivatives of a B-spline at count of its knots, from a first one on.
void take_knots(const b_spline *curve, int first, int count, spline *out) {
    // The caller makes sure that first + count stays within the knots. For the cubic knots 0, 0,
    // 0, 0, 0.5, 0.5, 1, 1, 1, 1, four from index 3 are 0, 0.5, 0.5, 1: the first 0.5 gets the
    // tangent from before it, the second the one from behind.
    const double *knots = curve->knots + first;
    const double tolerance = get_param_tol(*xar_last(&curve->knots) - curve->knots[0]);
    clean_spline(out);
    init_spline(out);
    resize_spline(out, count);
    out->kind = curve->kind;
    out->flip = curve->flip;
    for (int i = 0; i < count; ++i) {
        // At a corner, the segment before it ends with the tangent from there.
        const bool is_before_corner = i > 0 && i + 1 < count && knots[i + 1] - knots[i] <= tolerance;
        out->params[i] = knots[i];
        eval_b_spline_limit(curve, knots[i], 0, is_before_corner ? -1 : 1, out->points[i], out->tangents[i], nullptr,
                            nullptr);
    }
}

// Makes cubics of a B-spline that is none: with its points and derivatives, as many as it takes to stay near it.
class cubic_fit {
public:
    // The allowed distance is a share of the diagonal of the control points' box, so that the size
    // of the curve doesn't change the number of pieces. Both records are borrowed and must outlive
    // the fit.
    cubic_fit(const b_spline *curve, spline *out) : curve(curve), out(out) {
        outline box;
        bspline_points_outline(&curve->ctrl_pts, curve->weights, box);
        tolerance = 1e-5 * dist(box, box + 3);
    }
    // Segments have to come in the order of the curve, since points are only appended. Each starts
    // with its tangent from the right and leaves its end to add_pieces.
    void add_segment(double from, double to, int halvings) {
        add(from, 1);
        add_pieces(from, to, halvings, true);
    }

private:
    // At a joint without a corner, one point is enough.
    void add(double t, int side) {
        vector point, tangent;
        eval_section_entity_limit(curve, t, side, point, tangent, nullptr);
        // This points into the array itself and must be read before the appends below, which may
        // move it.
        const double *before = xar_count_func(&out->tangents) ? *xar_last(&out->tangents) : nullptr;
        if (before && *xar_last(&out->params) == t && dist(before, tangent) <= 1e-9 * vector_length(tangent)) return;
        xar_append(&out->points, 1, &point);
        xar_append(&out->tangents, 1, &tangent);
        xar_append(&out->params, 1, &t);
    }
    // The left half goes first, which keeps the parameters in order, and each piece adds just its
    // end, as its start is there already. A whole segment is halved untested: a curve symmetric
    // about its middle point would pass the test however far it strays elsewhere. So 5 halvings
    // make 2 to 32 pieces.
    void add_pieces(double from, double to, int halvings, bool is_whole) {
        const double middle = (from + to) / 2;
        if (halvings && (is_whole || !is_cubic(from, middle, to))) {
            add_pieces(from, middle, halvings - 1, false);
            add_pieces(middle, to, halvings - 1, false);
        } else {
            add(to, -1);
        }
    }
    // Compares the curve's middle with that of the cubic through both ends with their derivatives:
    // half the sum of the ends plus an eighth of the range times the difference of the
    // derivatives. For t * t from 0 to 2 that is 2 + 0 - 4 / 4 = 1, as it should be. A distance
    // that isn't a number counts as near, which ends the halving.
    bool is_cubic(double from, double middle, double to) const {
        vector start, end, before, behind, expected, found;
        eval_section_entity_limit(curve, from, 1, start, before, nullptr);
        eval_section_entity_limit(curve, to, -1, end, behind, nullptr);
        eval_section_entity(curve, middle, found, nullptr, nullptr);
        lincom(0.5, start, 0.5, end, expected);
        move_point(expected, (to - from) / 8, before, expected);
        move_point(expected, (from - to) / 8, behind, expected);
        return !(dist(expected, found) > tolerance);
    }

    const b_spline *curve;
    spline *out;
    double tolerance;
};

int convert(const entity *e, b_spline *out) {
    switch (base_type(e)) {
    case ent_line:
        set_line(e, out);
        return ent_ok;
    case ent_arc:
    case ent_circle:
    case ent_arc_z:
    case ent_trf_arc:
        return arc_to_bspline(e, out);
    case ent_spline: {
        if (e->flip != -1) return spline_to_bspline(entity_as<spline>(e), out);
        // spline_to_bspline doesn't look at the flip, so a copy is turned round and the caller's
        // curve stays as it was.
        const owned_entity<spline> turned(entity_as<spline>(curve_copy(e)));
        reverse_spline(turned.get());
        return spline_to_bspline(turned.get(), out);
    }
    case ent_b_spline:
        copy_b_spline_geom(entity_as<b_spline>(e), out);
        out->flip = e->flip;
        if (e->flip == -1) reverse_b_spline(out);
        return ent_ok;
    case ent_ellipse:
    case ent_parabola:
    case ent_hyperbola:
        return conic_to_b_spline_pieces(entity_as<conic>(e), out);
    default:
        return ent_unsupported;
    }
}

} // namespace

int entity_to_bspline(const entity *e, b_spline *out) {
    // A code from convert goes first. Control points are looked at only after success, and ones
    // that aren't finite turn it into ent_impossible.
    const int code = convert(e, out);
    return code || has_finite_points(out) ? code : static_cast<int>(ent_impossible);
}

int entity_to_bspline_for_cpoly(const entity *e, b_spline *out) {
    // By the other way, a periodic spline would come out with fourfold end knots and the kind
    // spline_both_tangents.
    const bool is_periodic = base_type(e) == ent_spline && e->kind == spline_periodic;
    return is_periodic ? periodic_spline_to_bspline(entity_as<spline>(e), out) : entity_to_bspline(e, out);
}

int arc_to_bspline(const entity *arc, b_spline *out) {
    const double sweep = base_type(arc) == ent_circle ? 2 * half_turn : get_arc_angle(arc);
    // Written as a negation so that a sweep that isn't a number is refused along with one that is
    // negative or too small to divide by.
    if (!(sweep >= math_zero_length) || !std::isfinite(sweep)) return ent_impossible;
    const auto set_piece = [=](double t0, double t1, b_spline *piece) {
        set_arc_piece(arc, sweep, t0, t1, piece);
        return ent_ok;
    };
    // Exactly half a turn still fits in one piece, as no crossing of tangents is needed here. A
    // circle becomes two halves.
    return set_in_halves(sweep > half_turn, set_piece, out);
}

int periodic_spline_to_bspline(const spline *curve, b_spline *out) {
    const int count = xar_count_func(&curve->params);
    if (curve->kind != spline_periodic || count < 3 || xar_count_func(&curve->points) != count) return ent_impossible;
    if (!params_increase(curve->params, count)) return ent_impossible;
    const double start = curve->params[0], range = curve->params[count - 1] - start;
    // A closed curve has as many knots as points but one control point fewer, since the last point
    // repeats the first. The flip must be set after this, because the reset makes it 1.
    reset_cubic(out, spline_periodic, count, count - 1);
    out->flip = curve->flip;
    for (int i = 0; i < count; ++i)
        out->knots[i] = (curve->params[i] - start) / range;
    compute_periodic_b_spline(count, out->knots, curve->points, out->ctrl_pts);
    return ent_ok;
}

spline *curve_to_spline(const entity *e) {
    if (base_type(e) == ent_spline) return entity_as<spline>(curve_copy(e));
    if (base_type(e) == ent_b_spline) {
        const b_spline *curve = entity_as<b_spline>(e);
        // Polylines don't go by their knots: a corner of degree 1 has a single knot, while
        // take_knots finds corners by knots that coincide. Below, each of their segments becomes
        // one cubic with its own end tangents.
        const bool is_polyline = curve->degree == 1 && !is_periodic_b_spline(curve);
        if (!curve->weights && curve->degree <= 3 && !is_polyline) return bspl_to_spl(curve);
        constexpr int most_segments = 1000, halvings = 5; // an array must hold their points
        const int segments = entity_seg_count(e);
        if (segments > 0 && segments <= most_segments) {
            spline *made = alloc_spline();
            made->kind = spline_both_tangents;
            cubic_fit fit(curve, made);
            for (int i = 0; i < segments; ++i) {
                double range[2];
                entity_seg_params(e, i, range);
                fit.add_segment(range[0], range[1], is_polyline ? 0 : halvings);
            }
            return made;
        }
    }
    // What is left, such as arcs, conics and B-splines with more segments than allowed, is sampled
    // and only passes through points of the curve.
    spline *made = alloc_spline();
    fill_spline_from_entity(e, reduced_point_count(e), made);
    return made;
}

spline *bspl_to_spl(const b_spline *curve) {
    spline *made = alloc_spline();
    bspl_to_existing_spln(curve, made);
    return made;
}

spline *bspline_to_spl(const b_spline *curve, int knot_count) {
    spline *made = alloc_spline();
    bspline_to_existing_spline(curve, knot_count, made);
    return made;
}

void fill_spline_from_entity(const entity *e, int point_count, spline *out) {
    const int count = std::max(point_count, 2);
    const bool is_closed = base_type(e) == ent_circle || is_full_ellipse(e);
    resize_spline(out, count);
    out->flip = 1;
    out->kind = is_closed ? spline_periodic : spline_both_tangents;
    visit_samples(e, count, [out, i = 0](double t, const vector point) mutable {
        out->params[i] = t;
        copy_vector(point, out->points[i++]);
    });
    // The kind spline_both_tangents builds on these two tangents, so they must be in place before
    // the spline is computed.
    eval_entity_dir(e, 0, out->tangents[0]);
    eval_entity_dir(e, 1, out->tangents[count - 1]);
    compute_spline_ent(out);
}

int arc_z_to_spline(const arc_z *arc, spline *out) {
    constexpr double least = 4, most = 3000;
    // The limits are applied before the conversion to int, which is undefined for values out of
    // its range. A number of steps that isn't a number fails the comparison and gives 4.
    const double steps = get_arc_angle(arc) / arc_angle_step(arc->radius) + 0.5;
    fill_spline_from_entity(arc, static_cast<int>(steps > least ? std::min(steps, most) : least), out);
    return interpolate_spline(out);
}

void bspline_to_existing_spline(const b_spline *curve, int knot_count, spline *out) {
    // Leaves out the repeated knots at both ends: 10 knots of a cubic give 4 points. If nothing
    // remains, out isn't touched.
    const int count = std::min(knot_count, xar_count_func(&curve->knots)) - 2 * curve->degree;
    if (count > 0) take_knots(curve, curve->degree, count, out);
}

int periodic_bspl_to_existing_spln(const b_spline *curve, spline *out) {
    if (!is_periodic_b_spline(curve)) return ent_impossible;
    // Periodic knots aren't repeated at the ends, so all of them become points.
    take_knots(curve, 0, xar_count_func(&curve->knots), out);
    return ent_ok;
}

void bspl_to_existing_spln(const b_spline *curve, spline *out) {
    if (periodic_bspl_to_existing_spln(curve, out))
        bspline_to_existing_spline(curve, xar_count_func(&curve->knots), out);
}

// The points decide it by how they arrive at the closing point and leave it: a free spline shows the directions that
// they suggest there, a periodic one those that it would need.
int closed_spline_is_periodic(vector *points) {
    // The sequence contains the closing point at both ends; with fewer than three entries there is
    // no shape to judge. A spline that can't be computed also gives 0.
    const int last = xar_count_func(&points) - 1;
    if (last < 2) return 0;
    const owned_entity<spline> closed(alloc_spline()), open(alloc_spline());
    for (spline *curve : {closed.get(), open.get()}) {
        curve->kind = curve == closed.get() ? spline_periodic : spline_free_ends;
        xar_concat(&curve->points, points);
        if (interpolate_spline(curve)) return 0;
    }
    vector seam, start, end, first_chord, last_chord;
    normalize_vector(closed->tangents[0], seam);
    normalize_vector(open->tangents[0], start);
    normalize_vector(open->tangents[last], end);
    vsub3(points[1], points[0], first_chord);
    vsub3(points[last], points[last - 1], last_chord);
    normalize_vector(first_chord, first_chord);
    normalize_vector(last_chord, last_chord);

    if (isvecpar(start, end)) return 1;
    // 0.95 is the cosine of about 18 degrees: a seam that close to both chords is smooth enough.
    // At the corner of a square it is about 0.71 for both, and the comparison with the free
    // directions decides.
    const double seam_first = dot(seam, first_chord), seam_last = dot(seam, last_chord);
    if (seam_first > 0.95 && seam_last > 0.95) return 1;
    return dot(start, first_chord) <= seam_first && dot(end, last_chord) <= seam_last;
}

int spline_params_to_bspline_params(int m, const double *params, double **knots, int flip) {
    if (m < 2) return ent_impossible;
    xar_alloc_or_resize(knots, m + 6, 4);
    const double range = params[m - 1] - params[0];
    // The clamped index repeats the first and the last parameter four times. The parameters 0, 1,
    // 4 give 0, 0, 0, 0, 0.25, 1, 1, 1, 1; with flip -1 they are counted from the end, and the
    // inner knot is 0.75. The range must not be 0.
    for (int i = 0; i < m + 6; ++i) {
        const int index = std::clamp(i - 3, 0, m - 1);
        const double part = flip == -1 ? params[m - 1] - params[m - 1 - index] : params[index] - params[0];
        (*knots)[i] = part / range;
    }
    return ent_ok;
}

void compute_b_spline(const spline_grid &grid, const double *knots, const double *points, const double *end_tangents,
                      double *ctrl_pts) {
    const int count = grid.curve_points();
    if (count < 4) return;
    scratch<double> coefficients(3 * count);
    const spline_system system = {coefficients, coefficients + count, coefficients + 2 * count};
    // One matrix serves all runs of the grid, as they share their knots. ctrl_pts first takes the
    // right sides and is then overwritten with the solution.
    fill_b_spline_matrix(count, knots, system);
    fill_b_spline_fcn(grid, knots, points, end_tangents, ctrl_pts);
    solve_3_diago_lin(grid.count, grid.rows, grid.dim, system.lower, system.diagonal, system.upper, grid.along_rows,
                      ctrl_pts);
}
