// The second derivative of a cubic B-spline is linear between its knots. So the integral of its square, the bending
// energy, is a quadratic form of the control points, whose coefficients depend on the knots alone.
//
// The least energy under conditions is where its gradient is a sum of the conditions' gradients. The factors in that
// sum, the multipliers, are unknowns too, next to the coordinates of the inner control points.
#include "geometry/shapes/spline_relaxation.h"
#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "geometry/curves/b_splines.h"
#include "geometry/curves/splines.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_life.h"
#include "geometry/shapes/b_spline_conversions.h"
#include "math/linear_systems.h"
#include "math/newton.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int most_iterations = 13;
constexpr int most_points = 500;        // the system has some four times as many unknowns, and is solved as a full one
constexpr double step_tolerance = 1e-9; // of points, as a part of the leg length
constexpr double multiplier_tolerance = 1e-7;
constexpr double residual_tolerance = 1e-8; // where the solution isn't the only one
constexpr double first_step_factors[] = {0.33, 0.5};

// A condition on the leg between the control points end - 1 and end, times its factor: a control point of the first
// derivative. It has a length, or one of its coordinates has a value.
struct leg_condition {
    int end;
    double factor;
    int coordinate; // -1 for the length
    double value;
};

class relaxation {
public:
    relaxation(int n, const vector *ctrl_pts, const double *knots, double leg_length)
        : count(n), points(ctrl_pts), knots(knots), leg_length(leg_length), energy(n * n) {
        find_energy();
    }

    void hold_length(int leg) { conditions.push_back({leg, leg_factor(leg), -1, leg_length}); }
    void hold_direction(int leg, const vector derivative) {
        vector direction;
        normalize_vector(derivative, direction);
        for (const int k : {0, 1, 2})
            conditions.push_back({leg, leg_factor(leg), k, leg_length * direction[k]});
    }

    int coordinates() const { return 3 * (count - 2); }
    int unknowns() const { return coordinates() + static_cast<int>(conditions.size()); }

    std::vector<double> start() const;
    static int step(const double *x, void *data, int phase, int iteration, double *step, double *residuals,
                    double *jacobian, int deficient);

private:
    double leg_factor(int end) const { return 3 / (knots[end + 3] - knots[end]); }
    void find_energy();
    void evaluate(const double *x, double *residuals, double *jacobian) const;
    int judge_step(int iteration, double *step, const double *residuals, bool deficient) const;

    int count;
    const vector *points;
    const double *knots;
    double leg_length;
    std::vector<double> energy; // E = the sum of energy[a][b] P[a] . P[b]
    std::vector<leg_condition> conditions;
};

void relaxation::find_energy() {
    // Element j of the second derivative, which is its value at knot j + 3, in terms of three control points.
    struct bend {
        double factors[3];
    };
    std::vector<bend> bends(count - 2);
    for (int j = 0; j < count - 2; ++j) {
        const double factor = 2 / (knots[j + 4] - knots[j + 2]);
        const double before = factor * leg_factor(j + 1), after = factor * leg_factor(j + 2);
        bends[j] = {{before, -before - after, after}};
    }
    const auto add_product = [&](double factor, int i, int j) {
        for (int a = 0; a < 3; ++a)
            for (int b = 0; b < 3; ++b)
                energy[(i + a) * count + j + b] += factor * bends[i].factors[a] * bends[j].factors[b];
    };
    for (int j = 0; j < count - 3; ++j) {
        const double length = knots[j + 4] - knots[j + 3];
        add_product(length / 3, j, j);
        add_product(length / 3, j + 1, j + 1);
        add_product(length / 6, j, j + 1);
        add_product(length / 6, j + 1, j);
    }
}

// The gradient of the energy with the conditions, and below it the conditions themselves; and the derivatives of both.
void relaxation::evaluate(const double *x, double *residuals, double *jacobian) const {
    const int size = unknowns(), last = count - 1;
    const auto is_inner = [=](int i) { return i > 0 && i < last; };
    const auto point = [&](int i) { return is_inner(i) ? x + 3 * (i - 1) : points[i]; };
    const auto place = [](int i, int k) { return 3 * (i - 1) + k; };
    std::fill_n(residuals, size, 0);
    std::fill_n(jacobian, size * size, 0);

    for (int a = 1; a < last; ++a)
        for (int b = std::max(a - 3, 0); b <= std::min(a + 3, last); ++b)
            for (int k = 0; k < 3; ++k) {
                const double factor = 2 * energy[a * count + b];
                residuals[place(a, k)] += factor * point(b)[k];
                if (is_inner(b)) jacobian[place(a, k) * size + place(b, k)] += factor;
            }

    int row = coordinates();
    for (const leg_condition &condition : conditions) {
        const double multiplier = x[row], square = condition.factor * condition.factor;
        const bool is_length = condition.coordinate < 0;
        vector leg, gradient = {}; // by the end of the leg; by its start it is the opposite
        vsub3(point(condition.end), point(condition.end - 1), leg);
        if (is_length) {
            residuals[row] = square * dot(leg, leg) - condition.value * condition.value;
            scvec(2 * square, leg, gradient);
        } else {
            residuals[row] = condition.factor * leg[condition.coordinate] - condition.value;
            gradient[condition.coordinate] = condition.factor;
        }
        for (const int i : {condition.end - 1, condition.end}) {
            if (!is_inner(i)) continue;
            const int sense = i == condition.end ? 1 : -1, other = 2 * condition.end - 1 - i;
            for (int k = 0; k < 3; ++k) {
                const int column = place(i, k);
                residuals[column] += multiplier * sense * gradient[k];
                jacobian[row * size + column] = jacobian[column * size + row] = sense * gradient[k];
                if (!is_length) continue;
                jacobian[column * size + column] += 2 * square * multiplier;
                if (is_inner(other)) jacobian[column * size + place(other, k)] -= 2 * square * multiplier;
            }
        }
        ++row;
    }
}

// The points as they are, with the multipliers that explain most of the energy's gradient there.
std::vector<double> relaxation::start() const {
    const int size = unknowns(), first = coordinates(), multipliers = size - first;
    std::vector<double> x(size), residuals(size), jacobian(size * size), matrix(multipliers * multipliers),
        guess(multipliers);
    std::copy_n(points[1], first, x.begin());
    evaluate(x.data(), residuals.data(), jacobian.data());
    for (int i = 0; i < multipliers; ++i) {
        const double *gradient = &jacobian[(first + i) * size];
        guess[i] = -dot_n(first, gradient, residuals.data());
        for (int j = 0; j < multipliers; ++j)
            matrix[i * multipliers + j] = dot_n(first, gradient, &jacobian[(first + j) * size]);
    }
    if (solvelin_tol(multipliers, matrix.data(), guess.data(), 1e-12))
        dbg_err_syserr("relax_c_pnts/bspr_eval_func", "could not calculate guess for multipliers");
    else
        std::ranges::copy(guess, x.begin() + first);
    return x;
}

int relaxation::judge_step(int iteration, double *step, const double *residuals, bool deficient) const {
    const int first = coordinates(), size = unknowns();
    const bool is_small = rect_norm_n(first, step) <= leg_length * step_tolerance &&
                          rect_norm_n(size - first, step + first) <= multiplier_tolerance;
    const bool is_solved = !deficient || rect_norm_n(size, residuals) <= residual_tolerance;
    if (is_small) return is_solved ? 1 : ent_limit;
    if (iteration + 1 >= most_iterations) return ent_limit;
    if (iteration < static_cast<int>(std::size(first_step_factors)))
        scvec_n(size, first_step_factors[iteration], step, step);
    return 0;
}

int relaxation::step(const double *x, void *data, int phase, int iteration, double *step, double *residuals,
                     double *jacobian, int deficient) {
    const auto *self = static_cast<const relaxation *>(data);
    if (phase == newton_mn_step) return self->judge_step(iteration, step, residuals, deficient);
    self->evaluate(x, residuals, jacobian);
    return 0;
}

} // namespace

int relax_spline(spline *curve, double leg_length) {
    const owned_entity<spline> smooth(entity_as<spline>(curve_copy(curve)));
    smooth->flip = 1;
    if (const int code = compute_spline_ent(smooth.get())) return code;
    const owned_entity<b_spline> work(alloc_b_spline());
    if (const int code = entity_to_bspline(smooth.get(), work.get())) return code;
    work->kind = curve->kind;
    const int code = relax_b_spline(work.get(), leg_length), flip = curve->flip;
    if (code != math_success && code != math_singular) return code;
    bspline_to_existing_spline(work.get(), xar_count_func(&work->knots), curve);
    curve->flip = flip;
    return code;
}

int relax_b_spline(b_spline *curve, double leg_length) {
    const int count = xar_count_func(&curve->ctrl_pts);
    if (curve->weights || curve->degree != 3 || xar_count_func(&curve->knots) != count + 4) return ent_unsupported;
    vector start, end;
    eval_b_spline(curve, 0, 1, nullptr, start, nullptr, nullptr);
    eval_b_spline(curve, 1, 1, nullptr, end, nullptr, nullptr);
    return relax_c_pnts(count, curve->ctrl_pts, curve->knots, curve->kind, start, end, leg_length);
}

int relax_c_pnts(int n, vector *ctrl_pts, const double *knots, int kind, const vector start_derivative,
                 const vector end_derivative, double leg_length) {
    if (n < 4 || n > most_points || !(leg_length > 0)) return ent_limit;
    relaxation work(n, ctrl_pts, knots, leg_length);
    const bool has_ends = kind != spline_periodic;
    for (int leg = 1; leg < n; ++leg) {
        if (leg == 1 && has_ends && kind & spline_start_tangent)
            work.hold_direction(leg, start_derivative);
        else if (leg == n - 1 && has_ends && kind & spline_end_tangent)
            work.hold_direction(leg, end_derivative);
        else
            work.hold_length(leg);
    }
    std::vector<double> x = work.start();
    const int size = work.unknowns();
    const int code = newton_mn(size, size, x.data(), &work, relaxation::step, nullptr, x.data());
    if (code == math_success || code == math_singular) std::copy_n(x.begin(), 3 * (n - 2), ctrl_pts[1]);
    return code;
}
