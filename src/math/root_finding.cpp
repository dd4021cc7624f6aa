#include "math/root_finding.h"

#include "base/growable_array.h"
#include "math/math_types.h"

#include <algorithm>
#include <climits>
#include <cmath>

namespace {

// Two points between which f changes its sign. Until both are known, the first point of each sign stays; then each
// follows the search.
struct sign_change {
    double positive = 0, negative = 0;
    bool has_positive = false, has_negative = false;

    bool known() const { return has_positive && has_negative; }
    double width() const { return positive - negative; }

    void look_at(double x, double f) {
        if (f >= 0 && (!has_positive || known())) {
            positive = x;
            has_positive = true;
        }
        if (f <= 0 && (!has_negative || has_positive)) {
            negative = x;
            has_negative = true;
        }
    }

    // Newton's step would leave the bracket, or comes closer to the root by less than half.
    bool calls_for_halving(double f, double derivative, double last_step) const {
        return known() && (width() * derivative < std::abs(f) || std::abs(2 * f) > std::abs(last_step * derivative));
    }
};

// Probes on both sides of the start, ever farther out. The first stride is the shortest step that Newton's method made.
struct outward_search {
    double start, reach = 0, stride = 1e10;

    double next(int iteration) {
        if (iteration % 2 == 0) return start - reach;
        stride *= 1.4;
        reach += stride;
        return start + reach;
    }
};

constexpr int steps_before_outward_search = 15;

} // namespace

int bracketed_newton(slope_callback callback, void *data, double start, double *root) {
    sign_change bracket;
    outward_search search{start};
    double x = start, last_step = 0;
    for (int i = 0; i < 50; ++i) {
        double before = x;
        bool settling = i < steps_before_outward_search;
        if (!settling && !bracket.known()) x = search.next(i);

        double f, derivative, tolerance;
        int verdict = callback(x, data, i, &f, &derivative, &tolerance);
        if (verdict == 1) {
            *root = x;
            return 0;
        }
        if (verdict != 0) return verdict;
        bracket.look_at(x, f);

        double step;
        if (bracket.calls_for_halving(f, derivative, last_step)) {
            step = bracket.width() / 2;
            x = bracket.negative + step;
        } else {
            if (!(std::abs(derivative) > 1e-9)) return math_singular;
            step = f / derivative;
            if (!std::isfinite(step)) return math_no_solution;
            if (settling) search.stride = std::min(search.stride, std::abs(step));
            if (i == 0 && std::abs(step) > tolerance) step *= 0.3;
            x -= step;
        }
        if (x == before || std::abs(step) <= tolerance) {
            *root = x;
            return 0;
        }
        last_step = step;
    }
    return math_iteration_limit;
}

namespace {

struct curve_point {
    double x, f;
};

bool differ_in_sign(double a, double b) {
    return (a < 0 && b > 0) || (a > 0 && b < 0);
}

// The way from x to where a curve through the points meets 0, or half the way to the far end when the curve leads out
// of the bracket. (Brent's method: a line through two points, a parabola lying on its side through three.)
double next_step(curve_point x, curve_point previous, curve_point far_end) {
    double way = far_end.x - x.x;
    if (std::abs(previous.f) <= std::abs(x.f)) return way / 2;
    double s = x.f / previous.f, step;
    if (previous.x == far_end.x) {
        step = way * s / (s - 1);
    } else {
        double q = previous.f / far_end.f, r = x.f / far_end.f;
        step = s * (way * q * (r - q) - (x.x - previous.x) * (1 - r)) / ((r - 1) * (s - 1) * (q - 1));
    }
    return way / step > 1 ? step : way / 2;
}

} // namespace

int findroot(root_callback callback, double *root, double a, double b, void *data) {
    curve_point x = {a, 0}, far_end = {b, 0};
    *root = a;
    for (curve_point *end : {&x, &far_end})
        if (int error = callback(end->x, &end->f, root_value, data, std::abs(a - b), 1)) return error;
    if (far_end.f == 0) *root = b;
    if (x.f == 0 || far_end.f == 0) return 0;
    if (!differ_in_sign(x.f, far_end.f)) return math_no_solution;

    curve_point previous = far_end;
    for (int i = 1; i < 30; ++i) {
        double step = next_step(x, previous, far_end);
        previous = x;
        x.x += step;
        *root = x.x;
        int verdict = callback(x.x, &x.f, root_test, data, step, i);
        if (verdict != 1) return verdict;
        if (int error = callback(x.x, &x.f, root_value, data, step, i)) return error;
        if (x.f == 0) return 0;
        if (std::isnan(x.f)) return math_no_solution;
        if (!differ_in_sign(x.f, far_end.f)) far_end = previous;
    }
    return math_iteration_limit;
}

int find_roots_in_interval(root_callback callback, void *data, double low, double high, double length, double **roots,
                           int **kinds) {
    double pieces = std::ceil((high - low) / length);
    if (!(pieces < INT_MAX)) return math_out_of_range;
    if (pieces < 1) return 0;

    double width = (high - low) / pieces;
    curve_point left = {low, 0};
    if (int error = callback(left.x, &left.f, root_value, data, width, 1)) return error;
    for (int i = 1; i <= pieces; ++i) {
        curve_point right = {i < pieces ? low + i * width : high, 0};
        if (int error = callback(right.x, &right.f, root_value, data, width, 1)) return error;
        if (left.f == 0 || right.f == 0 || differ_in_sign(left.f, right.f)) {
            double root;
            if (int error = findroot(callback, &root, left.x, right.x, data)) return error;
            xar_alloc_or_append(roots, 1, 16, &root);
            int rises = !(left.f > 0 || right.f < 0);
            if (kinds) xar_alloc_or_append(kinds, 1, 16, &rises);
        }
        left = right;
    }
    return 0;
}

namespace {

struct marked_set {
    int (*predicate)(double x, void *data);
    void *data;

    bool has(double x) const { return predicate(x, data) == 1; }

    // The last point inside on the way to the end of the interval.
    double border(double inside, double end, double tolerance) const {
        if (has(end)) return end;
        double outside = end;
        for (int i = 0; i < 17 && std::abs(outside - inside) > tolerance; ++i) {
            double middle = (inside + outside) * 0.5;
            (has(middle) ? inside : outside) = middle;
        }
        return inside;
    }
};

} // namespace

int find_subinterval(double low, double high, int (*predicate)(double x, void *data), void *data, double tolerance,
                     double *start, double *end) {
    marked_set wanted{predicate, data};
    for (int parts = 2; parts <= 32; parts *= 2) {
        for (int i = 1; i < parts; i += 2) {
            double x = low + i * (high - low) / parts;
            if (!wanted.has(x)) continue;
            double first = wanted.border(x, low, tolerance), last = wanted.border(x, high, tolerance);
            if (first == last) return math_not_found;
            *start = first;
            *end = last;
            return 0;
        }
    }
    return math_not_found;
}
