/*
 * Finds minima of a function of n variables that is known only through a callback. A line search
 * first brackets a minimum along p + t d in mnbrak, then narrows the bracket in brent, by values
 * alone, or in dbrent, by slopes too. linmin and dlinmin join the two steps; powell repeats the
 * first over a set of directions, and frprmn the second along conjugate gradients. A callback code
 * of 0 means go on and 1 means stop with this point as the answer, which the outer searches report
 * as success. What -1 means depends on the search, and other codes are errors.
 */
#include "math/minimisers.h"

#include "base/scratch.h"
#include "math/math_types.h"
#include "math/vectors.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr double golden_growth = 1.618034;
constexpr double golden_part = 0.381966;
constexpr double infinity = std::numeric_limits<double>::infinity();

struct line_point {
    double t, f = 0, slope = 0;
};

// The function along the line p + t d.
struct line_function {
    int n;
    const double *p, *d;
    void *data;
    minimiser_callback callback;
    // Members are initialised in the order they are declared, and both buffers take their size
    // from n, so n must stay ahead of them.
    scratch<double> point{n}, gradient{n};

    void place(double t, double *out) const { lincom_n(n, 1, p, t, d, out); }

    // Both answer with the callback's own code.
    int evaluate(line_point &at, double *vector) {
        // mnbrak sets no limit to the number of its steps, so this is what ends a search whose
        // steps grow until t overflows.
        if (!std::isfinite(at.t)) return math_no_solution;
        place(at.t, point);
        int code = callback(point, data, minimiser_value, 0, &at.f, vector);
        // Comparisons with a value that isn't a number are false and would mislead the searches;
        // infinity simply counts as worse than any finite value.
        if (std::isnan(at.f)) at.f = infinity;
        return code;
    }

    int evaluate_with_slope(line_point &at) {
        int code = evaluate(at, gradient);
        // The derivative along the line is the gradient times d, so it is measured per unit of t,
        // not per unit of length.
        at.slope = dot_n(n, gradient, d);
        return code;
    }
};

// Codes other than 0 and 1 are errors to most searches.
int go_on_stop_or_fail(int code) {
    return code == 0 || code == 1 ? code : math_no_solution;
}

bool lies_between(double a, double t, double b) {
    return (a < t && t < b) || (b < t && t < a);
}

// Where the parabola through three points has its extremum.
double parabola_extremum(const line_point &a, const line_point &b, const line_point &z) {
    double r = (b.t - a.t) * (b.f - z.f), q = (b.t - z.t) * (b.f - a.f);
    double divisor = std::copysign(std::max(std::abs(q - r), 1e-20), q - r);
    return b.t - ((b.t - z.t) * q - (b.t - a.t) * r) / (2 * divisor);
}

// Goes downhill in growing steps until the function rises again.
struct bracket_search {
    line_function &line;
    line_point a, b, z;

    int look_at(line_point &at) {
        int code = line.evaluate(at, nullptr);
        // While bracketing, -1 from the callback means go on.
        return code == -1 ? 0 : go_on_stop_or_fail(code);
    }

    // The point that ends the search stands in b.
    int end_at(const line_point &at, int code) {
        b = at;
        return code;
    }

    // The three points move up only after the new one has been evaluated without a stop or an
    // error.
    int move_on_to(double t) {
        line_point u = {t};
        if (int code = look_at(u)) return end_at(u, code);
        a = b;
        b = z;
        z = u;
        return 0;
    }

    double next_golden() const { return z.t + golden_growth * (z.t - b.t); }

    int start() {
        if (int code = look_at(a)) return end_at(a, code);
        // No end_at is needed here, as the point that ended the search is b already.
        if (int code = look_at(b)) return code;
        // Makes the way from a to b lead downhill. With a = 0 and b = 1 the next point is 2.618;
        // if b is higher, they change places and it is -1.618.
        if (b.f > a.f) std::swap(a, b);
        z.t = b.t + golden_growth * (b.t - a.t);
        int code = look_at(z);
        return code ? end_at(z, code) : 0;
    }

    int run() {
        if (int code = start()) return code;
        while (z.f < b.f) {
            // Limits a parabola's leap to 100 times the last step, as a nearly straight run puts
            // its extremum very far off.
            double t = parabola_extremum(a, b, z), farthest = b.t + 100 * (z.t - b.t);
            if (lies_between(b.t, t, z.t)) {
                line_point u = {t};
                if (int code = look_at(u)) return end_at(u, code);
                // b is higher than u and so is z, so the minimum lies between them.
                if (u.f < z.f) {
                    a = b;
                    b = u;
                    return 0;
                }
                // The function fell from a to b and has risen again at u, so u closes the bracket
                // in place of z.
                if (u.f > b.f) {
                    z = u;
                    return 0;
                }
                // The parabola showed no bracket, so u is dropped and the search goes on past z.
                t = next_golden();
            } else if (lies_between(z.t, t, farthest)) {
                if (int code = move_on_to(t)) return code;
                // This has to be tested before the step at the end of the loop, which would push a
                // finished bracket on by one point.
                if (z.f >= b.f) return 0;
                t = next_golden();
            } else {
                // Not negative when t lies at or past farthest, seen in the direction of travel.
                // Otherwise the parabola points backwards, or to a maximum behind the points, and
                // a golden step is taken.
                bool too_far = (t - farthest) * (farthest - z.t) >= 0;
                t = too_far ? farthest : next_golden();
            }
            if (int code = move_on_to(t)) return code;
        }
        return 0;
    }
};

} // namespace

int mnbrak(int n, const double *p, const double *d, void *data, minimiser_callback callback, int, double *a, double *b,
           double *z, double *fa, double *fb, double *fz) {
    line_function line{n, p, d, data, callback};
    bracket_search search{line, {*a}, {*b}, {0}};
    int code = search.run();
    // After an error the outputs keep what the caller had in them. After a 1, b and fb are the
    // point that stopped the search, and the other points need not form a bracket.
    if (code == math_no_solution) return code;
    *a = search.a.t, *fa = search.a.f;
    *b = search.b.t, *fb = search.b.f;
    *z = search.z.t, *fz = search.z.f;
    return code;
}

namespace {

// The interval with the minimum in it and the lowest points so far: x, then w, then v.
struct shrinking_interval {
    double low, high;
    line_point x, w, v;

    shrinking_interval(double a, double z, const line_point &middle)
        : low(std::min(a, z)), high(std::max(a, z)), x(middle), w(middle), v(middle) {}

    double middle() const { return (low + high) / 2; }
    double length() const { return high - low; }
    // True when neither border is more than 2 * tolerance from x. With low = 0, high = 3 and
    // tolerance 1, x = 1.5 passes (0 <= 0.5), but x = 0.5 fails (1 <= 0.5), as high is 2.5 away.
    bool is_closed(double tolerance) const { return std::abs(x.t - middle()) <= 2 * tolerance - length() / 2; }

    // Steps that end next to a border test the other side of x instead.
    double keep_off_borders(double step, double tolerance) const {
        double t = x.t + step;
        bool is_near = t - low < 2 * tolerance || high - t < 2 * tolerance;
        return is_near ? std::copysign(tolerance, middle() - x.t) : step;
    }

    void add(const line_point &u) {
        // A new lowest point makes the old x the border on the side it came from; otherwise u
        // itself becomes the border on its side. With x = 1 between 0 and 4, a lower u = 2 leaves
        // 1 to 4 and a higher one leaves 0 to 2. The border must be set before x is replaced.
        if (u.f <= x.f) {
            (u.t >= x.t ? low : high) = x.t;
            v = w;
            w = x;
            x = u;
            return;
        }
        (u.t < x.t ? low : high) = u.t;
        // The tests for equal t let u in while w or v is still a copy of the starting point and
        // not a point of its own.
        if (u.f <= w.f || w.t == x.t) {
            v = w;
            w = u;
        } else if (u.f < v.f || v.t == x.t || v.t == w.t) {
            v = u;
        }
    }
};

// A step and the one before it: steps that don't at least halve every other time are no progress.
struct step_pair {
    double last = 0, earlier = 0;

    double at_least(double tolerance) const {
        // Points closer together than the tolerance tell nothing new, so a shorter step is
        // stretched to it in the same direction.
        return std::abs(last) >= tolerance ? last : std::copysign(tolerance, last);
    }
};

// To the lowest point of the parabola through the three points, or into the longer side of the interval.
void choose_step(const shrinking_interval &in, double tolerance, step_pair &step) {
    // earlier is 0 at first, so the first step is a golden section.
    if (std::abs(step.earlier) > tolerance) {
        double r = (in.x.t - in.w.t) * (in.x.f - in.v.f), q = (in.x.t - in.v.t) * (in.x.f - in.w.f);
        double p = (in.x.t - in.v.t) * q - (in.x.t - in.w.t) * r;
        double parabola_step = -p / (2 * (q - r));
        double t = in.x.t + parabola_step;
        // While two of the three points coincide, the step above is 0 / 0. That fails this
        // comparison and leads to the golden section below.
        if (std::abs(parabola_step) < std::abs(step.earlier / 2) && t > in.low && t < in.high) {
            step = {in.keep_off_borders(parabola_step, tolerance), step.last};
            return;
        }
    }
    // Into the longer side: with 0, 1 and 3 as low, x and high, earlier is 2 and the step 0.381966
    // * 2, about 0.764.
    step.earlier = (in.x.t >= in.middle() ? in.low : in.high) - in.x.t;
    step.last = golden_part * step.earlier;
}

// To where the slope would vanish on a line through x and one of the others, or half way down.
void choose_downhill_step(const shrinking_interval &in, double tolerance, step_pair &step) {
    // Longer than any step that stays inside the interval, so the first allowed secant step
    // replaces it.
    double shortest = 2 * in.length();
    for (const line_point *other : {&in.w, &in.v}) {
        if (other->slope == in.x.slope) continue;
        // For (t - 1)^2 with x at 2 and the other point at 0, the slopes are 2 and -2, and the
        // step is -2 * 2 / 4 = -1, right to the minimum at 1.
        double secant_step = (other->t - in.x.t) * in.x.slope / (in.x.slope - other->slope);
        double t = in.x.t + secant_step;
        // The last condition admits only steps that lead downhill from x.
        bool is_allowed = t > in.low && t < in.high && in.x.slope * secant_step <= 0;
        if (is_allowed && std::abs(secant_step) < std::abs(shortest)) shortest = secant_step;
    }
    if (std::abs(step.earlier) > tolerance && std::abs(shortest) < std::abs(step.earlier / 2)) {
        step = {in.keep_off_borders(shortest, tolerance), step.last};
        return;
    }
    // The slope at x tells on which side the minimum lies, so that side is halved, whichever is
    // the longer.
    step.earlier = (in.x.slope >= 0 ? in.low : in.high) - in.x.t;
    step.last = step.earlier / 2;
}

constexpr int most_line_steps = 15;
constexpr double least_tolerance = 3e-8;

// What a line search hands out.
struct line_result {
    double *t_min, *point, *f_min;

    int store(const line_function &line, const line_point &at, int status) const {
        *t_min = at.t;
        *f_min = at.f;
        // point may be the very array that the line takes as its p, as when powell and frprmn pass
        // x for both. The line is spoiled by this write, so it must come last.
        line.place(at.t, point);
        return status;
    }
};

} // namespace

int brent(int n, const double *p, const double *d, double a, double b, double z, void *data,
          minimiser_callback callback, double tolerance, double *t_min, double *point, double *f_min) {
    line_function line{n, p, d, data, callback};
    line_result result{t_min, point, f_min};
    line_point start = {b};
    int code = go_on_stop_or_fail(line.evaluate(start, nullptr));
    // An infinite value at b leaves nothing to compare with, so it counts as an error.
    if (code == math_no_solution || start.f == infinity) return math_no_solution;

    shrinking_interval in(a, z, start);
    step_pair step;
    // The tolerance is a distance in t here, whereas dbrent takes it relative to the size of t.
    tolerance = std::max(least_tolerance, tolerance);
    for (int i = 0; i < most_line_steps; ++i) {
        if (in.is_closed(tolerance)) return result.store(line, in.x, 0);
        choose_step(in, tolerance, step);
        line_point u = {in.x.t + step.at_least(tolerance)};
        code = go_on_stop_or_fail(line.evaluate(u, nullptr));
        if (code == 1) return result.store(line, u, 1);
        if (code) return code;
        in.add(u);
    }
    // The best point is handed out together with the code for too many steps, so a caller may
    // still use it.
    return result.store(line, in.x, math_iteration_limit);
}

int dbrent(int n, const double *p, const double *d, double a, double b, double z, void *data,
           minimiser_callback callback, double tolerance, double *t_min, double *point, double *f_min) {
    line_function line{n, p, d, data, callback};
    line_result result{t_min, point, f_min};
    line_point start = {b};
    int code = line.evaluate_with_slope(start);
    // Here -1 ends the line search successfully at this point, with status 0, while 1 is passed on
    // so that the outer search stops too.
    if (code == 1 || code == -1) return result.store(line, start, code == 1);
    if (code || start.f == infinity) return math_no_solution;

    shrinking_interval in(a, z, start);
    step_pair step;
    for (int i = 0; i < most_line_steps; ++i) {
        // The small constant keeps the tolerance above 0 when x is at t = 0.
        double near = std::max(least_tolerance, tolerance) * std::abs(in.x.t) + 1e-10;
        if (in.is_closed(near)) return result.store(line, in.x, 0);
        choose_downhill_step(in, near, step);
        line_point u = {in.x.t + step.at_least(near)};
        code = line.evaluate_with_slope(u);
        if (code == 1 || code == -1) return result.store(line, u, code == 1);
        if (code) return math_no_solution;
        // Even the shortest step worth taking leads uphill, so x is as good as the tolerance
        // allows.
        if (std::abs(step.last) < near && u.f > in.x.f) return result.store(line, in.x, 0);
        in.add(u);
    }
    return result.store(line, in.x, math_iteration_limit);
}

namespace {

int minimise_along(decltype(&brent) refine, int n, const double *p, const double *d, void *data,
                   minimiser_callback callback, double tolerance, double *point, double *f_min) {
    // The bracket starts from t = 0 and t = 1, so the length of d sets the size of the first step.
    double a = 0, b = 1, z, fa, fb, fz, t_min;
    int code = mnbrak(n, p, d, data, callback, 0, &a, &b, &z, &fa, &fb, &fz);
    if (code == 0) return refine(n, p, d, a, b, z, data, callback, tolerance, &t_min, point, f_min);
    // The callback stopped the search while bracketing; its point is b, and no refinement follows.
    if (code == 1) {
        lincom_n(n, 1, p, b, d, point);
        *f_min = fb;
    }
    return code;
}

} // namespace

int linmin(int n, const double *p, const double *d, void *data, minimiser_callback callback, int, double tolerance,
           double *point, double *f_min) {
    return minimise_along(brent, n, p, d, data, callback, tolerance, point, f_min);
}

int dlinmin(int n, const double *p, const double *d, void *data, minimiser_callback callback, int, double tolerance,
            double *point, double *f_min) {
    return minimise_along(dbrent, n, p, d, data, callback, tolerance, point, f_min);
}

// Gives 1e-4, then about 3.3e-5 and 1.1e-5, and 1e-5 from there on: early line searches needn't be
// exact. *previous is not read for iteration 0.
double tolerance_brent(const double *previous, int iteration) {
    return iteration == 0 ? 1e-4 : std::max(*previous / 3, 1e-5);
}

namespace {

constexpr int most_searches = 100;
constexpr double least_ftol = 1e-10;

// A set of n directions that follows the valleys of the function: after each round, the way made as a whole takes the
// place of the direction that brought the function down most.
struct direction_search {
    int n;
    void *data;
    minimiser_callback callback;
    double *x, *f_min;
    scratch<double> directions{n * n}, round_start{n}, whole_way{n}, beyond{n};
    double tolerance = 0;

    // Runs along the axes to start with. Answers as a callback does.
    int start() {
        double f;
        scratch<double> steps(n);
        // This first call also has the callback fill in the first step along each axis, which
        // becomes the diagonal of the directions. A step of 0 would leave its axis out of the
        // search.
        int code = go_on_stop_or_fail(callback(x, data, minimiser_start, 0, &f, steps));
        if (code == math_no_solution || !std::isfinite(f)) return math_no_solution;
        *f_min = f;
        std::fill(directions.begin(), directions.end(), 0.0);
        for (int k = 0; k < n; ++k)
            directions[k * n + k] = steps[k];
        return code;
    }

    int go_along(const double *direction) {
        int code = linmin(n, x, direction, data, callback, 0, tolerance, x, f_min);
        // Running out of steps is no failure here, as linmin has still put its best point in x.
        return code == math_iteration_limit ? 0 : code;
    }

    // Minimises along each direction, then perhaps along the whole way.
    int run_round(int iteration, double ftol, bool *is_done) {
        // iteration counts from 1, tolerance_brent from 0.
        tolerance = tolerance_brent(&tolerance, iteration - 1);
        copy_vector_n(n, x, round_start);
        double f_start = *f_min, largest_drop = 0;
        // Stands in for the case that no direction brings the function down.
        double *steepest = directions;
        for (int k = 0; k < n; ++k) {
            double f_before = *f_min;
            if (int code = go_along(directions + k * n)) return code;
            if (f_before - *f_min <= largest_drop) continue;
            largest_drop = f_before - *f_min;
            steepest = directions + k * n;
        }
        *is_done = 2 * std::abs(f_start - *f_min) <= ftol * (std::abs(f_start) + std::abs(*f_min));
        return *is_done ? 0 : try_whole_way(iteration, f_start, largest_drop, steepest);
    }

    int try_whole_way(int iteration, double f_start, double largest_drop, double *steepest) {
        double f_beyond;
        vsub_n(n, x, round_start, whole_way);
        // As far again as the round went: 2 x - round_start.
        vadd_n(n, x, whole_way, beyond);
        int code = go_on_stop_or_fail(callback(beyond, data, minimiser_value, iteration, &f_beyond, nullptr));
        if (code == 1) {
            copy_vector_n(n, beyond, x);
            *f_min = f_beyond;
        }
        // Unless that point beats the start of the round, the directions stay as they are. A value
        // that isn't a number ends here as well.
        if (code || !(f_beyond < f_start)) return code;

        // Not worth it when one direction alone brought the descent, or when the valley bends up again.
        double rest = f_start - *f_min - largest_drop, drop_beyond = f_start - f_beyond;
        double bend = f_start - 2 * *f_min + f_beyond;
        // With f_start = 10, *f_min = 4, f_beyond = 2 and a largest drop of 3, rest is 3,
        // drop_beyond 8 and bend 4. Then 2 * 4 * 9 = 72 is less than 3 * 64 = 192, and the whole
        // way is taken up.
        if (2 * bend * rest * rest >= largest_drop * drop_beyond * drop_beyond) return 0;
        // Giving up the direction of the largest drop, which has most in common with the whole
        // way, helps to keep the set from becoming linearly dependent.
        copy_vector_n(n, whole_way, steepest);
        return go_along(steepest);
    }
};

} // namespace

int powell(int n, const double *start, void *data, minimiser_callback callback, int, double ftol, int *iterations,
           double *x, double *f_min) {
    *iterations = 0;
    copy_vector_n(n, start, x);
    direction_search search{n, data, callback, x, f_min};
    int code = search.start();
    bool is_done = false;
    while (code == 0 && !is_done) {
        if (*iterations == most_searches) return math_iteration_limit;
        // The floor under ftol keeps a request for 0 from asking for more than rounding allows.
        code = search.run_round(++*iterations, std::max(least_ftol, ftol), &is_done);
    }
    return code == 1 ? 0 : code;
}

namespace {

// Makes the first step along a direction as long as scale says. False when the direction is null.
bool scale_direction(int n, const double *direction, const double *scale, double *scaled) {
    double square = dot_n(n, direction, direction), scaled_square = 0;
    if (square == 0) return false;
    for (int k = 0; k < n; ++k)
        scaled_square += direction[k] * direction[k] * scale[k] * scale[k];
    scvec_n(n, std::sqrt(scaled_square) / square, direction, scaled);
    return true;
}

// Turns the new way down so that the search along it doesn't spoil the one before (Polak and Ribiere). descent is the
// old way down and becomes the new one. False at a level point.
bool turn_direction(int n, const double *gradient, double *descent, double *direction) {
    double old_square = dot_n(n, descent, descent);
    if (old_square == 0) return false;
    // descent is still the negated old gradient, so the sum is g * (g - old g). It must be worked
    // out before the next line overwrites descent. With old gradient and direction (2, 0) and (-2,
    // 0) and a new gradient (0, 1), part is 1/4 and the new direction (-0.5, -1).
    double part = (dot_n(n, gradient, gradient) + dot_n(n, descent, gradient)) / old_square;
    scvec_n(n, -1, gradient, descent);
    lincom_n(n, 1, descent, part, direction, direction);
    return true;
}

} // namespace

int frprmn(int n, const double *start, void *data, minimiser_callback callback, int, double ftol, const double *scale,
           int *iterations, double *x, double *f_min) {
    scratch<double> gradient(n), descent(n), direction(n), scaled(n);
    auto evaluate = [&](double *f) {
        int code = callback(x, data, minimiser_value, 0, f, gradient);
        // As in mnbrak, -1 means go on here.
        return code == -1 ? 0 : go_on_stop_or_fail(code);
    };
    *iterations = 0;
    copy_vector_n(n, start, x);
    double f;
    int code = evaluate(&f);
    if (code == math_no_solution || !std::isfinite(f)) return math_no_solution;
    *f_min = f;
    scvec_n(n, -1, gradient, descent);
    copy_vector_n(n, descent, direction);

    double tolerance = 0;
    while (code == 0) {
        if (*iterations == most_searches) return math_iteration_limit;
        tolerance = tolerance_brent(&tolerance, (*iterations)++);
        // A null direction means the gradient vanished, so x is a level point and counts as the
        // answer.
        if (!scale_direction(n, direction, scale, scaled)) return 0;
        code = dlinmin(n, x, scaled, data, callback, 0, tolerance, x, f_min);
        if (code) break;
        // f still holds the value before the line search, so this test must come before evaluate
        // overwrites it. The 1e-10 lets the search end when both values are 0.
        if (2 * std::abs(*f_min - f) <= std::max(least_ftol, ftol) * (std::abs(*f_min) + std::abs(f) + 1e-10)) return 0;
        // dlinmin hands out no gradient, so the callback is asked once more at the new x, which
        // also renews f for the next round.
        code = evaluate(&f);
        if (code == 0 && !turn_direction(n, gradient, descent, direction)) return 0;
    }
    return code == 1 ? 0 : code;
}
