// A point of a B-spline is found by de Boor's triangle: the control points of the span are drawn together, level by
// level, until one is left. The last but one level has two points, and the way from one to the other is the direction
// of the curve; the level before has three, which tell how the direction changes.
//
// A rational curve is evaluated with its weights as a fourth coordinate, by which the other three are divided at the
// end.
#include "geometry/curves/b_splines.h"
#include "base/growable_array.h"
#include "base/scratch.h"
#include "geometry/curves/knot_search.h"

#include <algorithm>

namespace {

constexpr double least_knot_difference = 1e-12;
constexpr double least_reparam_speed = 1e-9;

double divided(double value, double knot_difference) {
    return knot_difference < least_knot_difference ? 0 : value / knot_difference;
}

// One span, whose control points are used up. Dimension and degree are numbers, or types that stand for one: the
// compiler then knows it, and unrolls everything. Each output may be null.
template <class Dimension, class Degree>
void draw_together(Dimension dim, Degree degree, const double *knots, double *points, double t, double *point,
                   double *first, double *second) {
    const double inverse_length = divided(1, knots[degree + 1] - knots[degree]);
    if (first) std::fill_n(first, int{dim}, 0);
    if (second) std::fill_n(second, int{dim}, 0);
    for (int level = 1; level <= degree; ++level) {
        if (second && level == degree - 1) {
            const double factor = degree * (degree - 1) * inverse_length;
            const double before = divided(factor, knots[degree + 1] - knots[degree - 1]),
                         after = divided(factor, knots[degree + 2] - knots[degree]);
            for (int k = 0; k < dim; ++k)
                second[k] = (points[k + 2 * dim] - points[k + dim]) * after - (points[k + dim] - points[k]) * before;
        }
        if (first && level == degree)
            for (int k = 0; k < dim; ++k)
                first[k] = (points[k + dim] - points[k]) * (degree * inverse_length);

        for (int i = 0; i <= degree - level; ++i) {
            const double low = knots[i + level], part = divided(t - low, knots[i + degree + 1] - low);
            for (int k = i * dim; k < (i + 1) * dim; ++k)
                points[k] += part * (points[k + dim] - points[k]);
        }
    }
    if (point) std::copy_n(points, int{dim}, point);
}

template <int value> using known = std::integral_constant<int, value>;

// The part of a curve that shapes one span.
struct span_source {
    const double *knots;   // 2 degree + 2
    const vector *points;  // degree + 1
    const double *weights; // as many, or null
};

struct curve_derivatives {
    double *point, *first, *second; // each may be null

    void scale(double by) const {
        if (first) scvec(by, first, first);
        if (second) scvec(by * by, second, second);
    }
};

void eval_plain_span(const span_source &span, int degree, double t, const curve_derivatives &out) {
    const auto draw = [&](auto degree, double *points) {
        std::copy_n(span.points[0], 3 * (degree + 1), points);
        draw_together(known<3>{}, degree, span.knots, points, t, out.point, out.first, out.second);
    };
    if (degree == 3) { // nearly all curves
        double points[12];
        draw(known<3>{}, points);
    } else {
        draw(degree, scratch<double>(3 * (degree + 1)));
    }
}

// Returns the weight at t. The derivatives are those of a quotient.
double eval_rational_span(const span_source &span, int degree, double t, const curve_derivatives &out) {
    scratch<double> points(4 * (degree + 1));
    for (int i = 0; i <= degree; ++i) {
        copy_vector(span.points[i], &points[4 * i]);
        points[4 * i + 3] = span.weights[i];
    }
    double value[4], first[4], second[4];
    draw_together(known<4>{}, degree, span.knots, points.begin(), t, value, first, second);

    const double weight = value[3];
    vector point, speed;
    scvec(1 / weight, value, point);
    lincom(1 / weight, first, -first[3] / weight, point, speed);
    if (out.second) {
        lincom(1 / weight, second, -2 * first[3] / weight, speed, out.second);
        move_point(out.second, -second[3] / weight, point, out.second);
    }
    if (out.first) copy_vector(speed, out.first);
    if (out.point) copy_vector(point, out.point);
    return weight;
}

double eval_span(const span_source &span, int degree, double t, const curve_derivatives &out) {
    if (span.weights) return eval_rational_span(span, degree, t, out);
    eval_plain_span(span, degree, t, out);
    return 1;
}

// Where a span of a periodic curve runs over an end, it goes on at the other one: the knots a period further.
double eval_periodic_span(const b_spline *curve, int knot_count, int first, double t, const curve_derivatives &out) {
    const int degree = curve->degree, spans = knot_count - 1;
    const double period = curve->knots[spans] - curve->knots[0];
    scratch<double> knots(2 * degree + 2), weights(degree + 1), coordinates(3 * (degree + 1));
    vector *points = reinterpret_cast<vector *>(coordinates.begin());
    const auto turns_to = [&](int index) { return (index >= 0 ? index : index - spans + 1) / spans; };
    for (int i = 0; i < 2 * degree + 2; ++i) {
        const int turns = turns_to(first + i);
        knots[i] = curve->knots[first + i - turns * spans] + turns * period;
    }
    for (int i = 0; i <= degree; ++i) {
        const int index = first + i - turns_to(first + i) * spans;
        copy_vector(curve->ctrl_pts[index], points[i]);
        weights[i] = curve->weights ? curve->weights[index] : 1;
    }
    return eval_span({knots.begin(), points, curve->weights ? weights.begin() : nullptr}, degree, t, out);
}

// The parameter u that a curve is evaluated at for its parameter t, and the derivatives of t by u.
struct own_parameter {
    double u, first = 1, second = 0;

    // Turns derivatives by u into those by t.
    void apply(const curve_derivatives &out) const {
        if (first == 1 && second == 0) return;
        if (out.second) {
            scvec(1 / (first * first), out.second, out.second);
            move_point(out.second, -second / (first * first * first), out.first, out.second);
        }
        if (out.first) scvec(1 / first, out.first, out.first);
    }
};

// Single conic arcs alone have a parameter of their own.
own_parameter find_own_parameter(const b_spline *curve, double t) {
    own_parameter found = {t};
    if (!reparam_rat_bspline(curve, 1)) return found;
    reparam_bspline(curve, t, &found.u, &found.first, &found.second);
    return std::fabs(found.first) > least_reparam_speed ? found : own_parameter{t};
}

double wrapped(double t, double start, double end) {
    const double period = end - start;
    return period > 0 && (t < start || t > end) ? t - period * std::floor((t - start) / period) : t;
}

// Of the two parameters that belong to t, the one on the arc, or on the extension that t is on.
double choose_root(double t, double root1, double root2) {
    constexpr double low = -1e-9, high = 1 - low;
    const auto [lower, upper] = std::minmax(root1, root2);
    if (t < low && upper > -low) return lower;
    if (t > high && lower < 1 + low) return upper;
    const bool inside = t >= low && t <= high;
    if (inside && lower < low) return upper;
    const bool upper_may_be = !inside || upper <= high;
    return upper_may_be && std::fabs(upper - t) < std::fabs(lower - t) ? upper : lower;
}

} // namespace

int eval_b_spline_limit(const b_spline *curve, double t, int normalised, int side, vector point, vector first,
                        vector second, double *weight) {
    const double *knots = curve->knots;
    const int degree = curve->degree, knot_count = xar_count_func(&knots);
    const int point_count = xar_count_func(&curve->ctrl_pts);
    const bool periodic = is_periodic_b_spline(curve);
    if (weight) *weight = 1;
    const bool has_spans = periodic || (knot_count >= 2 * (degree + 1) && point_count >= knot_count - degree - 1);
    if (degree < 0 || !has_spans) {
        for (double *out : {point, first, second})
            put_3d_vector(0, 0, 0, out);
        return ent_invalid;
    }

    vector speed; // the second derivative by t needs the first one
    const curve_derivatives out = {point, second && !first ? speed : first, second};
    const double start = knots[0], end = knots[knot_count - 1];
    const own_parameter own = normalised && !periodic ? find_own_parameter(curve, t) : own_parameter{t};
    double u = normalised ? start + own.u * (end - start) : t;
    if (curve->kind == spline_periodic) u = wrapped(u, start, end);
    const int index = calc_index_of_interval(u, knots, knot_count, degree, side);

    double found;
    if (periodic) {
        found = eval_periodic_span(curve, knot_count, index, u, out);
    } else {
        const int span = std::clamp(index, 0, knot_count - 2 * (degree + 1));
        const double *weights = curve->weights ? curve->weights + span : nullptr;
        found = eval_span({knots + span, curve->ctrl_pts + span, weights}, degree, u, out);
    }
    if (weight) *weight = found;
    if (normalised) out.scale(end - start);
    own.apply(out);
    return ent_ok;
}

int is_periodic_b_spline(const b_spline *curve) {
    const int points = xar_count_func(&curve->ctrl_pts);
    return curve->kind == spline_periodic && points > 0 && xar_count_func(&curve->knots) == points + 1;
}

int eval_b_spline(const b_spline *curve, double t, int normalised, vector point, vector first, vector second,
                  double *weight) {
    return eval_b_spline_limit(curve, t, normalised, 1, point, first, second, weight);
}

void eval_b_spl_n(const b_spl_n *span, double t, double *point, double *first, double *second) {
    scratch<double> points(span->dim * (span->degree + 1));
    std::copy_n(span->points, span->dim * (span->degree + 1), points.begin());
    draw_together(span->dim, span->degree, span->knots, points.begin(), t, point, first, second);
}

// The derivative of a B-spline is one of the next lower degree, whose control points are the ways between its own.
void eval_b_spl_n_all_der(const b_spl_n *span, double t, int count, double *out) {
    const int dim = span->dim;
    scratch<double> points(dim * (span->degree + 1)), used(dim * (span->degree + 1));
    std::copy_n(span->points, dim * (span->degree + 1), points.begin());
    for (int order = 0; order < count; ++order, out += dim) {
        const int degree = span->degree - order;
        if (degree < 0) {
            std::fill_n(out, dim, 0);
            continue;
        }
        const double *knots = span->knots + order;
        std::copy_n(points.begin(), dim * (degree + 1), used.begin());
        draw_together(dim, degree, knots, used.begin(), t, out, nullptr, nullptr);
        for (int i = 0; i < degree; ++i) {
            const double factor = divided(degree, knots[i + degree + 1] - knots[i + 1]);
            for (int k = i * dim; k < (i + 1) * dim; ++k)
                points[k] = factor * (points[k + dim] - points[k]);
        }
    }
}

int reparam_rat_bspline(const b_spline *curve, int flag) {
    return flag && curve->weights && curve->degree == 2 && xar_count_func(&curve->knots) < 7;
}

// The share that the first leg has of the control polygon of a conic arc; a negative number when it can't be told.
static double first_leg(const b_spline *curve) {
    vector polygon[3];
    for (int i = 0; i < 3; ++i)
        scvec(1 / curve->weights[i], curve->ctrl_pts[i], polygon[i]);
    const double leg1 = dist(polygon[0], polygon[1]), leg2 = dist(polygon[1], polygon[2]);
    return leg1 + leg2 >= math_zero_length && std::isfinite(leg1 + leg2) ? leg1 / (leg1 + leg2) : -1;
}

double even_bspline_param(const b_spline *curve, double u) {
    const bool is_arc = reparam_rat_bspline(curve, 1) && !is_periodic_b_spline(curve);
    const double leg = is_arc ? first_leg(curve) : -1;
    if (leg < 0) return u;
    const double *w = curve->weights, start = (1 - u) * (1 - u) * w[0], middle = 2 * u * (1 - u) * w[1],
                 end = u * u * w[2];
    return (leg * middle + end) / (start + middle + end);
}

// The parameter t runs evenly along the two legs of the control polygon, as far as the curve follows them: it is what
// the curve's own rational cubics make of the leg lengths 0, leg and 1. So t = upper(u) / lower(u), and u is a root of
// upper(u) - t lower(u).
void reparam_bspline(const b_spline *curve, double t, double *u, double *first, double *second) {
    *u = t;
    *first = 1;
    *second = 0;
    const double leg = reparam_rat_bspline(curve, 1) ? first_leg(curve) : -1;
    if (leg < 0) return;
    const double w0 = curve->weights[0], w1 = curve->weights[1], w2 = curve->weights[2];

    const double a = w2 - 2 * leg * w1 - t * (w0 - 2 * w1 + w2), b = 2 * leg * w1 + 2 * t * (w0 - w1), c = -t * w0;
    double found;
    if (std::fabs(a) < math_zero_length) {
        if (b == 0) return;
        found = -c / b;
    } else {
        const double discriminant = b * b - 4 * a * c;
        if (!(discriminant > 1e-9)) return;
        found = choose_root(t, (-b - std::sqrt(discriminant)) / (2 * a), (-b + std::sqrt(discriminant)) / (2 * a));
    }
    *u = found;

    double lower = (1 - found) * (1 - found) * w0 + 2 * found * (1 - found) * w1 + found * found * w2;
    if (std::fabs(lower) < 1e-9) lower = 1e-5;
    const double lower_first = -2 * (1 - found) * w0 + 2 * (1 - 2 * found) * w1 + 2 * found * w2;
    const double lower_second = 2 * (w0 - 2 * w1 + w2);
    const double upper_first = 2 * (1 - 2 * found) * w1 * leg + 2 * found * w2;
    const double upper_second = 2 * w2 - 4 * w1 * leg;
    *first = (upper_first - t * lower_first) / lower;
    *second = (upper_second - 2 * lower_first * *first - t * lower_second) / lower;
}

double get_param_tol(double range) {
    return range * 1e-9;
}

int calc_index_of_interval(double t, const double *knots, int n, int degree, int side) {
    const double tolerance = get_param_tol(knots[n - 1] - knots[0]);
    const int before = side >= 0 ? count_up_to(t + tolerance, knots, n) : count_below(t - tolerance, knots, n);
    return std::clamp(before - 1, 0, n - 2) - degree;
}

int calc_index_of_le_param(double t, const double *knots, int n) {
    const double tolerance = get_param_tol(knots[n - 1] - knots[0]);
    return count_up_to(std::max(t, knots[0]) + tolerance, knots, n) - 1;
}

int how_many_equal_knots(double u, const double *knots, int index, double range) {
    int count = 0;
    while (index >= count && std::fabs(knots[index - count] - u) <= get_param_tol(range))
        ++count;
    return count;
}

void get_c_pnts_interval(const double *knots, int degree, double ta, double tb, int *first, int *last) {
    const int count = xar_count_func(&knots);
    *first = std::max(count_up_to(ta, knots, count) - degree - 1, 0);
    *last = std::min(count_up_to(tb, knots, count) + degree, count - degree - 1);
}

int expand_common_params(const double *knots, double **other) {
    const int count = xar_count_func(&knots);
    if (!xar_count_func(other)) {
        xar_free(other);
        xar_cpy(&knots, other);
        return ent_ok;
    }
    if (!count) return ent_invalid;
    const double tolerance = get_param_tol(knots[count - 1] - knots[0]);
    if (std::fabs(knots[0] - **other) > tolerance || std::fabs(knots[count - 1] - *xar_last(other)) > tolerance)
        return ent_invalid;

    int place = 0; // in the other array, before which everything is merged
    for (const double knot : xar_elements(knots)) {
        while (place < xar_count_func(other) && (*other)[place] < knot - tolerance)
            ++place;
        const bool is_there = place < xar_count_func(other) && (*other)[place] <= knot + tolerance;
        if (!is_there) xar_insert(other, place, 1, &knot);
        ++place;
    }
    return ent_ok;
}
