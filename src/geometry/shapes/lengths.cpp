#include "geometry/shapes/lengths.h"
#include "base/function_registry.h"
#include "base/growable_array.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/b_splines.h"
#include "geometry/curves/evaluation.h"
#include "geometry/records/entity_types.h"
#include "geometry/records/type_table.h"
#include "math/calculus.h"
#include "math/transforms.h"

#include <algorithm>
#include <numbers>

namespace {

int integrate(double from, double to, double tolerance, integrand_callback speed, const void *data, double *sum) {
    double length;
    const double allowed = tolerance / 10;
    const int code = many_int(from, to, 1, &allowed, speed, const_cast<void *>(data), &length, strict_relative_error);
    *sum += length;
    return code;
}

int add_stretch(const entity *e, double t0, double t1, double tolerance, double *sum) {
    const auto speed = [](double t, void *data, double *out) {
        vector first;
        eval_section_entity(static_cast<const entity *>(data), t, nullptr, first, nullptr);
        *out = vector_length(first);
    };
    return integrate(t0, t1, tolerance, speed, e, sum);
}

// Between two knots. There may be corners at both, where the speed within counts.
int add_span(const b_spline *curve, double u0, double u1, double tolerance, double *sum) {
    struct span {
        const b_spline *curve;
        double middle;
    };
    const auto speed = [](double u, void *data, double *out) {
        const auto [curve, middle] = *static_cast<const span *>(data);
        vector first;
        eval_b_spline_limit(curve, u, 0, u < middle ? 1 : -1, nullptr, first, nullptr, nullptr);
        *out = vector_length(first);
    };
    const span passed = {curve, (u0 + u1) / 2};
    return integrate(u0, u1, tolerance, speed, &passed, sum);
}

// From one of its axes to the next, an ellipse only grows faster or slower. A longer stretch may look even where it is
// sampled.
int ellipse_length(const conic *ellipse, double tolerance, double *length) {
    constexpr double quarter = std::numbers::pi / 2;
    const auto speed = [](double u, void *data, double *out) {
        const auto *axes = static_cast<const vector *>(data);
        vector first;
        lincom(-std::sin(u), axes[0], std::cos(u), axes[1], first);
        *out = vector_length(first);
    };
    vector axes[2];
    get_vectors(ellipse->system, axes[0], axes[1], nullptr, nullptr);
    scvec(ellipse->a, axes[0], axes[0]);
    scvec(ellipse->b, axes[1], axes[1]);

    const double sweep = std::fabs(ellipse->end - ellipse->start), turns = std::floor(sweep / (4 * quarter));
    if (const int code = integrate(0, quarter, tolerance, speed, axes, length)) return code;
    *length *= 4 * turns;
    double u = std::fmod(std::min(ellipse->start, ellipse->end), 4 * quarter);
    const double last = u + sweep - turns * 4 * quarter;
    while (u < last) {
        const double next = std::min((std::floor(u / quarter + 1e-9) + 1) * quarter, last);
        if (const int code = integrate(u, next, tolerance, speed, axes, length)) return code;
        u = next;
    }
    return ent_ok;
}

// The velocity of a cubic is quadratic, so that three of its values tell all others: those at u = -1, 0 and 1, where
// the stretch is that from -2 to 2.
struct quadratic_velocity {
    vector constant, linear, square;

    quadratic_velocity(const entity *e, double t0, double t1) {
        vector before, after;
        const double middle = (t0 + t1) / 2, quarter = (t1 - t0) / 4;
        eval_section_entity(e, middle - quarter, nullptr, before, nullptr);
        eval_section_entity(e, middle, nullptr, constant, nullptr);
        eval_section_entity(e, middle + quarter, nullptr, after, nullptr);
        lincom(0.5, after, -0.5, before, linear);
        lincom(0.5, after, 0.5, before, square);
        vsub3(square, constant, square);
    }
    static void store_speed(double u, void *data, double *out) {
        const auto *self = static_cast<const quadratic_velocity *>(data);
        double sum = 0;
        for (int i = 0; i < 3; ++i) {
            const double v = self->constant[i] + u * (self->linear[i] + u * self->square[i]);
            sum += v * v;
        }
        *out = std::sqrt(sum);
    }
};

int add_cubic(const entity *e, double t0, double t1, double tolerance, double *sum) {
    const quadratic_velocity velocity(e, t0, t1);
    double part = 0;
    const int code = integrate(-2, 2, tolerance, quadratic_velocity::store_speed, &velocity, &part);
    *sum += part * (t1 - t0) / 4;
    return code;
}

// The speed of a free curve is smooth between two knots only.
int free_curve_length(const entity *e, const double *knots, int skipped, bool is_cubic, double tolerance,
                      double *length) {
    const int last = xar_count_func(&knots) - 1 - skipped;
    if (last <= skipped) return ent_impossible;
    const double start = knots[skipped], range = knots[last] - start;
    for (int i = skipped; i < last; ++i) {
        if (!(knots[i] < knots[i + 1])) continue;
        const double from = turned_param(e, (knots[i] - start) / range),
                     to = turned_param(e, (knots[i + 1] - start) / range);
        const int code = is_cubic ? add_cubic(e, std::min(from, to), std::max(from, to), tolerance, length)
                                  : add_span(entity_as<b_spline>(e), knots[i], knots[i + 1], tolerance, length);
        if (code) return code;
    }
    return ent_ok;
}

} // namespace

int ent_length_tol(const entity *e, double tolerance, double *length) {
    *length = 0;
    double sweep;
    if (is_construction_line(e) || get_ent_info(e)->geometry_class == class_point) return ent_impossible;
    if (get_circular_ent_ang_range(e, &sweep)) {
        double radius;
        get_entity_radius(e, &radius);
        *length = std::fabs(radius * sweep);
        return ent_ok;
    }
    switch (base_type(e)) {
    case ent_line:
    case ent_center_line:
        *length = dist(entity_as<line_ent>(e)->end1, entity_as<line_ent>(e)->end2);
        return ent_ok;
    case ent_polyline:
        *length = chord_length(entity_as<polyline_ent>(e)->points, entity_point_count(e));
        return ent_ok;
    case ent_compcrv:
        for (const compcrv_member &member : xar_elements(entity_as<compcrv>(e)->members)) {
            double part;
            if (const int code = ent_length_tol(member.curve, tolerance, &part)) return code;
            *length += part;
        }
        return ent_ok;
    case ent_wire:
        return static_cast<int>(kov_call_as<std::intptr_t(const entity *, double *)>("dgm_get_wire_length")(e, length));
    case ent_spline:
        return free_curve_length(e, entity_as<spline>(e)->params, 0, true, tolerance, length);
    case ent_b_spline: {
        const b_spline *curve = entity_as<b_spline>(e);
        const int skipped = curve->kind == spline_periodic ? 0 : curve->degree;
        const bool is_cubic = curve->degree <= 3 && !curve->weights;
        return free_curve_length(e, curve->knots, skipped, is_cubic, tolerance, length);
    }
    case ent_ellipse:
        return ellipse_length(entity_as<conic>(e), tolerance, length);
    default:
        return add_stretch(e, 0, 1, tolerance, length);
    }
}

int ent_length(const entity *e, double *length) {
    return ent_length_tol(e, 1e-5, length);
}
