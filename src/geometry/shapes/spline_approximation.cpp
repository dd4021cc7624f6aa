/*
 * Builds a spline through samples of a caller's function and adds samples until the two agree to
 * within a tolerance. The entry points all lead to approximate, which interpolates samples at the
 * given parameters and then starts the passes of refinement. A pass compares the intervals with
 * the function, collects the middles of those that fail and interpolates again. Samples and spline
 * must stay in step, since an interval has the same index in both.
 */
#include "geometry/shapes/spline_approximation.h"
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "geometry/curves/splines.h"
#include "geometry/records/entity_life.h"
#include "geometry/relations/perpendicular_feet.h"

#include <algorithm>
#include <vector>

namespace {

// Tested only after a pass that has divided something, so a longer list of given parameters still
// succeeds if its first spline fits. Beyond it the curve keeps the spline of the pass before.
constexpr int most_points = 10000;
// Not a limit: the next pass may print a message, and the work goes on.
constexpr int many_passes = 20;

// Where an interval is compared with the function, its middle first: that is where it would be divided. The other
// places notice a curve that winds from one side to the other, and crosses the spline in the middle.
constexpr double compared_parts[] = {0.5, 0.23, 0.71};

struct sample {
    double t; // of the function
    vector point, tangent;
};

class approximation {
public:
    approximation(spline *curve, curve_function function, void *data, double tolerance, int mode, bool by_direction)
        : curve(curve), function(function), data(data), tolerance(tolerance), mode(mode), by_direction(by_direction) {}

    int start(std::span<const double> params);
    int refine(int most_passes);

private:
    int sample_at(double t, bool with_tangent, sample &out) const;
    int interpolate();
    bool fits(int interval, double part, const sample &wanted) const;
    int divide(int interval, std::vector<sample> &divided) const;

    spline *curve;
    curve_function function;
    void *data;
    double tolerance;
    int mode;
    bool by_direction;
    std::vector<sample> samples;
    double least_interval = 0;
};

int approximation::sample_at(double t, bool with_tangent, sample &out) const {
    out.t = t;
    // The finite check below reads the tangent even when the function isn't asked for one.
    copy_vector(nullptr, out.tangent);
    if (const int code = function(t, data, out.point, with_tangent ? out.tangent : nullptr)) return code;
    return is_finite_n(3, out.point) && is_finite_n(3, out.tangent) ? ent_ok : ent_impossible;
}

int approximation::start(std::span<const double> params) {
    // With parameters 0, 1 and 3 the smallest difference is 1 and the limit 1e-9. The first
    // interval can then be halved up to 29 times; halves of 2^-30, about 0.93e-9, would be too
    // short.
    least_interval = 1e-9 * get_array_min_diff(params);
    const bool has_ends = curve->kind != spline_periodic;
    for (std::size_t i = 0; i < params.size(); ++i) {
        const bool is_given_start = i == 0 && has_ends && curve->kind & spline_start_tangent;
        const bool is_given_end = i + 1 == params.size() && has_ends && curve->kind & spline_end_tangent;
        if (const int code = sample_at(params[i], is_given_start || is_given_end, samples.emplace_back())) return code;
    }
    return interpolate();
}

// Makes the spline of the samples.
int approximation::interpolate() {
    const int count = static_cast<int>(samples.size());
    resize_spline(curve, count);
    for (int i = 0; i < count; ++i) {
        // The samples keep the function's own parameters, because the chord length modes make
        // others for the curve and divide still has to call the function.
        curve->params[i] = samples[i].t;
        copy_vector(samples[i].point, curve->points[i]);
        copy_vector(samples[i].tangent, curve->tangents[i]);
    }
    return mode & approx_chord_lengths ? interpolate_spline(curve) : compute_spline_ent(curve);
}

// Whether the spline is where the function is, in a part of an interval. Parameters by length don't say where that is;
// there it is the nearest point.
bool approximation::fits(int interval, double part, const sample &wanted) const {
    const double *params = curve->params;
    const double start = params[0], range = *xar_last(&params) - start;
    // A fraction of the whole range: with parameters 2, 4 and 10, the middle of interval 1 is 7
    // and gives (7 - 2) / 8 = 0.625.
    double t = (params[interval] + part * (params[interval + 1] - params[interval]) - start) / range;
    if (mode & approx_chord_lengths) {
        const double near = t;
        // The fraction is where the search for the nearest point begins, and is used itself when
        // the search fails.
        if (normal_to_entity(curve, wanted.point, &near, &t, nullptr)) t = near;
    }
    vector point, tangent;
    eval_spline(curve, t, 1, point, tangent, nullptr);
    if (by_direction) return vec_field_dir_test(tangent, wanted.tangent, tolerance);
    return dist_sqr(point, wanted.point) <= tolerance * tolerance;
}

// Adds the middle of an interval where the spline leaves the function.
int approximation::divide(int interval, std::vector<sample> &divided) const {
    const double start = samples[interval].t, length = samples[interval + 1].t - start;
    sample middle;
    for (const double part : compared_parts) {
        sample compared;
        if (const int code = sample_at(start + part * length, by_direction, compared)) return code;
        // The middle is compared first, so it is at hand whichever place turns out not to fit.
        if (part == compared_parts[0]) middle = compared;
        if (fits(interval, part, compared)) continue;
        // At a jump of the function no interval is short enough to fit; this ends the halving
        // there.
        if (length / 2 < least_interval) return mode == approx_safe_chord_lengths ? ent_impossible : ent_limit;
        divided.push_back(middle);
        return ent_ok;
    }
    return ent_ok;
}

int approximation::refine(int most_passes) {
    // With 0 nothing is compared at all. With -1 the count never matches, and the loop ends by a
    // fit, an error or one of the limits.
    for (int pass = 1; most_passes; ++pass) {
        if (pass == many_passes + 1 && get_run_mode())
            kov_printf("approx_fcn_with_spline:more than %d iterations\n", many_passes);
        std::vector<sample> divided;
        for (std::size_t i = 0; i < samples.size(); ++i) {
            divided.push_back(samples[i]);
            if (i + 1 == samples.size()) break;
            if (const int code = divide(static_cast<int>(i), divided)) return code;
        }
        if (divided.size() == samples.size()) return ent_ok;
        if (divided.size() > most_points) return ent_limit;
        samples = std::move(divided);
        if (const int code = interpolate()) return code;
        // The spline just made isn't compared any more: with most_passes 1 the answer is 0 only if
        // the given points suffice.
        if (pass == most_passes) return ent_limit;
    }
    return ent_ok;
}

int approximate(spline *curve, int kind, std::span<const double> params, int most_passes, approximation work) {
    // Set before start, which reads the kind, and changed even when there are too few parameters.
    curve->kind = kind;
    curve->flip = 1;
    if (params.size() < 2) return ent_invalid;
    if (const int code = work.start(params)) return code;
    return work.refine(most_passes);
}

} // namespace

int approx_fcn_with_spline(spline *curve, int kind, int count, const double *params, curve_function function,
                           void *data, double tolerance, int most_passes) {
    return approx_fcn_with_spline_low(curve, kind, count, params, function, data, tolerance, most_passes,
                                      approx_given_params);
}

int approx_vec_fld_with_spline(spline *curve, int kind, int count, const double *params, curve_function function,
                               void *data, double tolerance, int most_passes) {
    // Here the function has to give its derivative at each compared place, not just at ends with a
    // tangent.
    return approximate(curve, kind, {params, static_cast<std::size_t>(count)}, most_passes,
                       {curve, function, data, tolerance, approx_given_params, true});
}

int approx_fcn_with_spline_low(spline *curve, int kind, int count, const double *params, curve_function function,
                               void *data, double tolerance, int most_passes, int mode) {
    return approximate(curve, kind, {params, static_cast<std::size_t>(count)}, most_passes,
                       {curve, function, data, tolerance, mode, false});
}

int vec_field_dir_test(const vector a, const vector b, double tolerance) {
    if (dot(a, a) < math_zero_scale_squared && dot(b, b) < math_zero_scale_squared) return 1;
    // The cosine of a small angle is nearly 1 - angle² / 2; for 0.1 the bound is 0.995.
    return is_vec_eps_par(a, b, 1 - tolerance * tolerance / 2) != 0;
}

// Differences keep their sign, so 0, 3, 2 gives -1.
double get_array_min_diff(std::span<const double> values) {
    if (values.size() < 2) return 0;
    double least = values[1] - values[0];
    for (std::size_t i = 2; i < values.size(); ++i)
        least = std::min(least, values[i] - values[i - 1]);
    return least;
}
