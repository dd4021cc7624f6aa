// The tangents of an interpolated spline are the unknowns of a linear system. Each inner point has a row which says
// that the second derivative is the same on both sides of it, and the ends have two rows more. Where nothing is given
// at an end, the first two segments are one cubic.
#include "geometry/curves/splines.h"
#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "base/scratch.h"
#include "geometry/curves/knot_search.h"
#include "geometry/curves/tolerances.h"
#include "math/linear_systems.h"
#include "math/outlines.h"

#include <algorithm>
#include <utility>

namespace {

constexpr double least_param_step = 1e-100; // its cube is a number

// Adds the way from point i to the next one, times a factor, to element row of every curve.
void add_chord(const spline_grid &grid, double factor, const double *points, int i, double *out, int row) {
    const std::ptrdiff_t step = grid.step(), back = (row - i) * step;
    grid.visit(row, [&](std::ptrdiff_t at) { out[at] += factor * (points[at - back + step] - points[at - back]); });
}

void clear_row(const spline_grid &grid, double *out, int row) {
    grid.visit(row, [&](std::ptrdiff_t at) { out[at] = 0; });
}

// The last point is the first one: their tangents are the same, and the second derivative is the same on both sides.
void close_curve(const spline_grid &grid, const double *points, const double *params, const spline_system &system,
                 double *right_sides) {
    const int last = grid.curve_points() - 1;
    const double after = 1 / (params[1] - params[0]), before = 1 / (params[last] - params[last - 1]);
    system.diagonal[0] = 1;
    clear_row(grid, right_sides, 0);

    system.lower[last] = before;
    system.diagonal[last] = 2 * (after + before);
    system.add_corners(last, -1, after);
    clear_row(grid, right_sides, last);
    add_chord(grid, 3 * after * after, points, 0, right_sides, last);
    add_chord(grid, 3 * before * before, points, last - 1, right_sides, last);
}

} // namespace

void eval_spline(const spline *curve, double t, int normalised, vector point, vector first, vector second) {
    const double *params = curve->params;
    const int last = xar_count_func(&params) - 1;
    if (last < 1) return;
    const double range = params[last] - params[0];
    if (normalised) t = params[0] + t * range;
    if (curve->kind == spline_periodic && !(t >= params[0] && t < params[last]) && range > 0)
        t -= range * std::floor((t - params[0]) / range);

    // The interval; what lies beyond the ends belongs to the first or the last one.
    const int i = count_up_to(t, params + 1, last - 1);
    const double length = params[i + 1] - params[i], h = length == 0 ? 1 : length;
    double values[3][4];
    hermite3((t - params[i]) / h, values[0], first ? values[1] : nullptr, second ? values[2] : nullptr);
    const auto combine = [&](const double basis[4], double scale, vector out) {
        if (!out) return;
        vector ends, tangents;
        lincom(basis[0], curve->points[i], basis[1], curve->points[i + 1], ends);
        lincom(h * basis[2], curve->tangents[i], h * basis[3], curve->tangents[i + 1], tangents);
        lincom(scale, ends, scale, tangents, out);
    };
    const double speed = normalised ? range / h : 1 / h;
    combine(values[0], 1, point);
    combine(values[1], speed, first);
    combine(values[2], speed * speed, second);
}

void hermite3(double s, double *values, double *first, double *second) {
    const double d = 1 - s, e = s * d;
    if (values) {
        values[0] = 2 * d * e + d * d;
        values[1] = 1 - values[0];
        values[2] = d * e;
        values[3] = -s * e;
    }
    if (first) {
        first[0] = -6 * e;
        first[1] = 6 * e;
        first[2] = d - 3 * e;
        first[3] = first[2] - (d - s);
    }
    if (second) {
        second[0] = -6 * (d - s);
        second[1] = 6 * (d - s);
        second[2] = -1 - 3 * (d - s);
        second[3] = second[2] + 2;
    }
}

void get_segment_controls(const spline *curve, int segment, vector controls[4]) {
    const double third = (curve->params[segment + 1] - curve->params[segment]) / 3;
    copy_vector(curve->points[segment], controls[0]);
    move_point(controls[0], third, curve->tangents[segment], controls[1]);
    copy_vector(curve->points[segment + 1], controls[3]);
    move_point(controls[3], -third, curve->tangents[segment + 1], controls[2]);
}

void get_spline_point_param(const spline *curve, int index, double *t) {
    const double *params = curve->params, first = params[0], last = params[xar_count_func(&params) - 1];
    *t = last == first ? 0 : (params[index] - first) / (last - first);
}

double get_spl_pnts_redef_eps() {
    return get_model_size() * 1e-9;
}

int pnts_too_close_for_spline(const vector a, const vector b) {
    return dist(a, b) < get_spl_pnts_redef_eps();
}

void pnt_array_outline(vector *const *points, outline box) {
    for (int i = 0; i < xar_count_func(points); ++i)
        update_box(box, (*points)[i], i == 0);
}

void pnt_huge_array_outline(vector *const *const *arrays, outline box) {
    int is_first = 1;
    for (vector *points : xar_elements(*arrays))
        for (const vector &point : xar_elements(points))
            update_box(box, point, std::exchange(is_first, 0));
}

int interpolate_spline(spline *curve) {
    const int count = xar_count_func(&curve->points), tangents = xar_count_func(&curve->tangents);
    const bool has_start = curve->kind != spline_periodic && curve->kind & spline_start_tangent;
    const bool has_end = curve->kind != spline_periodic && curve->kind & spline_end_tangent;
    if (count < 2) return ent_degenerate;
    if ((has_start && tangents < 1) || (has_end && tangents < count)) return ent_invalid;

    double *lengths = xar_alloc<double>(count, 4);
    bool has_steps = true;
    for (int i = 1; i < count; ++i) {
        const double length = dist(curve->points[i - 1], curve->points[i]);
        has_steps = has_steps && length >= math_zero_length;
        lengths[i] = lengths[i - 1] + length;
    }
    if (!has_steps || !params_increase(lengths, count)) {
        xar_free(&lengths);
        return ent_degenerate;
    }
    xar_free(&curve->params);
    curve->params = lengths;
    xar_alloc_or_resize(&curve->tangents, count, 4);
    if (has_start) normalize_vector(curve->tangents[0], curve->tangents[0]);
    if (has_end) normalize_vector(curve->tangents[count - 1], curve->tangents[count - 1]);
    return compute_spline_ent(curve);
}

int interpolate_tangent_spline(spline *curve, const vector start_tangent, const vector end_tangent) {
    const int count = xar_count_func(&curve->points);
    if (count < 2) return ent_degenerate;
    xar_alloc_or_resize(&curve->tangents, count, 4);
    if (curve->kind != spline_periodic && curve->kind & spline_start_tangent)
        copy_vector(start_tangent, curve->tangents[0]);
    if (curve->kind != spline_periodic && curve->kind & spline_end_tangent)
        scvec(-1, end_tangent, curve->tangents[count - 1]);
    return interpolate_spline(curve);
}

void interp_degen_spline(spline *curve) {
    const int count = xar_count_func(&curve->points);
    if (count < 2) return;
    xar_alloc_or_resize(&curve->tangents, 0, 4);
    xar_resize(&curve->tangents, count);
    xar_alloc_or_resize(&curve->params, count, 4);
    for (int i = 0; i < count; ++i)
        curve->params[i] = i / (count - 1.0);
    compute_spline_ent(curve);
}

static int compute_tangents(spline *curve, int kind) {
    const int count = xar_count_func(&curve->points);
    if (xar_count_func(&curve->tangents) != count || xar_count_func(&curve->params) != count) {
        dbg_err_crash("compute_spline_ent", "spline's arrays not all same length");
        return ent_invalid;
    }
    if (!count) return ent_ok;
    return compute_spline({count, 1, 3, 1}, curve->points[0], curve->params, kind, curve->tangents[0]);
}

int compute_spline_ent(spline *curve) {
    return compute_tangents(curve, curve->kind);
}

int recompute_sket_spline(spline *curve) {
    return compute_tangents(curve, curve->kind == spline_free_ends ? spline_both_tangents : curve->kind);
}

bool params_increase(const double *params, int count) {
    for (int i = 1; i < count; ++i)
        if (!(params[i] - params[i - 1] >= least_param_step)) return false;
    return std::isfinite(params[count - 1]);
}

int compute_spline(const spline_grid &grid, const double *points, const double *params, int flags, double *tangents) {
    const int count = grid.curve_points();
    if (count < 2) return ent_ok;
    if (!params_increase(params, count)) return ent_degenerate;
    if (count == 2 && flags == spline_free_ends) {
        for (const int end : {0, 1}) {
            clear_row(grid, tangents, end);
            add_chord(grid, 1 / (params[1] - params[0]), points, 0, tangents, end);
        }
        return ent_ok;
    }
    scratch<double> coefficients(3 * count);
    std::fill(coefficients.begin(), coefficients.end(), 0);
    const spline_system system = {coefficients, coefficients + count, coefficients + 2 * count};
    make_matrix_and_right_vector(grid, points, params, system, tangents);
    boundary_conditions_for_spline(grid, points, params, flags, system, tangents);
    solve_3_diago_lin(grid.count, grid.rows, grid.dim, system.lower, system.diagonal, system.upper, grid.along_rows,
                      tangents);
    return ent_ok;
}

void make_matrix_and_right_vector(const spline_grid &grid, const double *points, const double *params,
                                  const spline_system &system, double *right_sides) {
    const std::ptrdiff_t step = grid.step();
    const int last = grid.curve_points() - 1;
    double before = 1 / (params[1] - params[0]);
    for (int i = 1; i < last; ++i) {
        const double after = 1 / (params[i + 1] - params[i]);
        system.lower[i] = before;
        system.diagonal[i] = 2 * (before + after);
        system.upper[i] = after;
        const double factor_before = 3 * before * before, factor_after = 3 * after * after;
        grid.visit(i, [&](std::ptrdiff_t at) {
            right_sides[at] =
                factor_after * (points[at + step] - points[at]) + factor_before * (points[at] - points[at - step]);
        });
        before = after;
    }
}

// A free end has the row that says that the third derivative is the same on both sides of the point next to it. The row
// of that point is added, times such a factor that only two unknowns remain.
void boundary_conditions_for_spline(const spline_grid &grid, const double *points, const double *params, int flags,
                                    const spline_system &system, double *right_sides) {
    const auto &[lower, diagonal, upper] = system;
    const int last = grid.curve_points() - 1;
    if (flags == spline_periodic) return close_curve(grid, points, params, system, right_sides);

    // Two or three points have no room for that row. The segment at the end is then a parabola.
    const bool is_parabola = last == 1 || (last == 2 && flags == spline_free_ends);
    const double h0 = params[1] - params[0], h_last = params[last] - params[last - 1];
    if (flags & spline_start_tangent) {
        diagonal[0] = 1;
    } else if (flags & spline_natural_start || is_parabola) {
        diagonal[0] = flags & spline_natural_start ? 2 : 1;
        upper[0] = 1;
        clear_row(grid, right_sides, 0);
        add_chord(grid, (diagonal[0] + 1) / h0, points, 0, right_sides, 0);
    } else {
        const double h1 = params[2] - params[1];
        diagonal[0] = lower[1] + h1 / (h0 * h0);
        upper[0] = diagonal[1] + h1 * (1 / (h0 * h0) - 1 / (h1 * h1));
        copy_spl_knot(grid, right_sides, 1, right_sides, 0);
        add_chord(grid, 2 * h1 / (h0 * h0 * h0), points, 0, right_sides, 0);
        add_chord(grid, -2 / (h1 * h1), points, 1, right_sides, 0);
    }
    if (flags & spline_end_tangent) {
        diagonal[last] = 1;
    } else if (flags & spline_natural_end || is_parabola) {
        lower[last] = 1;
        diagonal[last] = flags & spline_natural_end ? 2 : 1;
        clear_row(grid, right_sides, last);
        add_chord(grid, (diagonal[last] + 1) / h_last, points, last - 1, right_sides, last);
    } else {
        const double h_before = params[last - 1] - params[last - 2];
        lower[last] = diagonal[last - 1] - h_before * (1 / (h_before * h_before) - 1 / (h_last * h_last));
        diagonal[last] = upper[last - 1] + h_before / (h_last * h_last);
        copy_spl_knot(grid, right_sides, last - 1, right_sides, last);
        add_chord(grid, 2 * h_before / (h_last * h_last * h_last), points, last - 1, right_sides, last);
        add_chord(grid, -2 / (h_before * h_before), points, last - 2, right_sides, last);
    }
}

void lincom_spl_knots(const spline_grid &grid, double a, const double *x, int i, double b, const double *y, int j,
                      double *out, int k) {
    const std::ptrdiff_t step = grid.step(), to_x = (i - k) * step, to_y = (j - k) * step;
    grid.visit(k, [&](std::ptrdiff_t at) { out[at] = a * x[at + to_x] + b * y[at + to_y]; });
}

void copy_spl_knot(const spline_grid &grid, const double *x, int i, double *out, int j) {
    const std::ptrdiff_t to_x = (i - j) * grid.step();
    grid.visit(j, [&](std::ptrdiff_t at) { out[at] = x[at + to_x]; });
}

void copy_arr_of_spl_knots(const spline_grid &grid, const double *points, double *out) {
    const int count = std::min(xar_count_func(&points) / grid.dim, grid.curve_points());
    for (int i = 0; i < count; ++i)
        grid.visit(i, [&](std::ptrdiff_t at) { out[at] = points[i * grid.dim + at % grid.dim]; });
}
