// Each segment of a spline is a cubic, which four numbers determine (for each coordinate). At an end with a curvature,
// one more number is given there than a spline has room for. So its first segment is divided by a knot without a point,
// which gives the curve one number more.
#include "geometry/shapes/conditioned_splines.h"
#include "base/growable_array.h"
#include "base/scratch.h"
#include "geometry/curves/b_splines.h"
#include "geometry/records/entity_life.h"
#include "math/linear_systems.h"

#include <algorithm>
#include <vector>

namespace {

constexpr double least_curvature = 1e-9;

using param_list = std::span<const double>;

bool holds(param_list params, double t, double tolerance) {
    return std::ranges::any_of(params, [=](double param) { return std::fabs(param - t) <= tolerance; });
}

// How many of the two ends of the knots are among the parameters.
int num_of_boundary_pnts(param_list knots, param_list params, double tolerance) {
    return holds(params, knots.front(), tolerance) + holds(params, knots.back(), tolerance);
}

// Whether derivatives are given at the ends alone.
bool no_middle_der(param_list knots, param_list params, double tolerance) {
    return num_of_boundary_pnts(knots, params, tolerance) == static_cast<int>(params.size());
}

std::vector<int> knots_without_value(param_list knots, param_list params, double tolerance) {
    std::vector<int> missing;
    for (int i = 0; i < static_cast<int>(knots.size()); ++i)
        if (!holds(params, knots[i], tolerance)) missing.push_back(i);
    return missing;
}

// Copies what is given at one parameter to a knot of every curve.
void copy_given(const spline_grid &grid, const knot_conditions &given, int index, double *out, int knot) {
    const spline_grid given_grid = grid.with_points(static_cast<int>(given.params.size()));
    for (int run = 0; run < grid.runs(); ++run)
        std::copy_n(given.data + given_grid.place(run, index), grid.step(), out + grid.place(run, knot));
}

void copy_fcn_to_fcn_in_knots(const spline_grid &grid, param_list knots, const knot_conditions &given, double tolerance,
                              double *out) {
    for (int i = 0; i < static_cast<int>(given.params.size()); ++i) {
        const auto knot = std::ranges::lower_bound(knots, given.params[i] - tolerance);
        copy_given(grid, given, i, out, static_cast<int>(knot - knots.begin()));
    }
}

// Copies the derivatives that are given at the ends, and returns the kind of ends that they make.
int make_tan_cond(const spline_grid &grid, param_list knots, const knot_conditions &given, int periodic,
                  double *tangents) {
    if (periodic) return spline_periodic;
    int kind = spline_free_ends;
    if (given.params.empty()) return kind;
    const int last_given = static_cast<int>(given.params.size()) - 1, last = static_cast<int>(knots.size()) - 1;
    if (std::fabs(given.params[0] - knots[0]) <= 1e-9) {
        copy_given(grid, given, 0, tangents, 0);
        kind |= spline_start_tangent;
    }
    if (std::fabs(given.params[last_given] - knots[last]) <= 1e-9) {
        copy_given(grid, given, last_given, tangents, last);
        kind |= spline_end_tangent;
    }
    return kind;
}

// A knot without a value next to an end. With the derivatives D and C at the end, and its own D1, its point lies at
//
//     P + 2/3 h D + 1/6 h^2 C + 1/3 h D1
//
// where h is the way from the end, negative from the last one. The system is set up for the point without its last
// term, which then is moved to the unknowns, and added at the end.
struct reached_knot {
    int end, knot, next; // next lies on the other side of it
    double h, h_next;    // lengths of the segments

    reached_knot(param_list knots, int end, int knot)
        : end(end), knot(knot), next(2 * knot - end), h(std::fabs(knots[knot] - knots[end])),
          h_next(std::fabs(knots[next] - knots[knot])) {}

    double way() const { return knot > end ? h : -h; }

    void start_point(const spline_grid &grid, const double *tangents, const double *second, double *points) const {
        lincom_spl_knots(grid, 1, points, end, way() * 2 / 3, tangents, end, points, knot);
        lincom_spl_knots(grid, 1, points, knot, h * h / 6, second, end, points, knot);
    }
    void change_rows(const spline_system &system, int last) const {
        system.diagonal[knot] += h / (h_next * h_next) - 1 / h;
        if (next > 0 && next < last) (knot > end ? system.lower : system.upper)[next] += h / (h_next * h_next);
    }
    void finish_point(const spline_grid &grid, const double *tangents, double *points) const {
        lincom_spl_knots(grid, 1, points, knot, way() / 3, tangents, knot, points, knot);
    }
};

// Which end each knot without a value belongs to; empty when there is one elsewhere.
std::vector<reached_knot> reach_knots(param_list knots, const std::vector<int> &missing) {
    const int last = static_cast<int>(knots.size()) - 1;
    std::vector<reached_knot> reached;
    for (const int knot : missing) {
        const bool by_start = knot == 1 && (last > 2 || (last == 2 && knots[1] < (knots[0] + knots[2]) / 2));
        if (!by_start && knot != last - 1) return {};
        if (knot == 0 || knot == last || (!reached.empty() && reached.back().knot == knot - 1)) return {};
        reached.emplace_back(knots, by_start ? 0 : last, knot);
    }
    return reached;
}

// What makes a curvature at an end: its first and second derivative, and a new knot in its segment.
struct end_curvature {
    int index; // of the end
    double new_param;
    vector second;
};

int comp_and_add_der2_to_st_or_end(const spline *curve, bool at_end, double curvature,
                                   std::vector<end_curvature> &curvatures) {
    const double *params = curve->params;
    const int last = xar_count_func(&params) - 1, index = at_end ? last : 0, next = at_end ? last - 1 : 1;
    end_curvature added = {index, params[index] + (params[next] - params[index]) / 3, {}};
    const int code = curvatute_to_der2(curve, index, curvature, added.second);
    curvatures.push_back(added);
    return code;
}

// Solves the spline again with a new knot for each curvature, and changes it when that succeeds.
int bend_ends(const std::vector<end_curvature> &curvatures, spline *curve) {
    const int count = xar_count_func(&curve->points), last = count - 1;
    std::vector<double> knots(curve->params, curve->params + count), first_at, second_at, first, second;
    for (const int end : {0, last}) {
        const auto bent = std::ranges::find(curvatures, end, &end_curvature::index);
        const int given = end ? spline_end_tangent : spline_start_tangent;
        if (bent == curvatures.end() && (curve->kind == spline_periodic || !(curve->kind & given))) continue;
        first_at.push_back(curve->params[end]);
        first.insert(first.end(), curve->tangents[end], curve->tangents[end] + 3);
        if (bent == curvatures.end()) continue;
        second_at.push_back(curve->params[end]);
        second.insert(second.end(), bent->second, bent->second + 3);
        knots.insert(std::ranges::upper_bound(knots, bent->new_param), bent->new_param);
    }
    const int new_count = static_cast<int>(knots.size());
    const owned_entity<spline> bent(alloc_spline());
    resize_spline(bent.get(), new_count);
    std::ranges::copy(knots, bent->params);
    const param_list old_params(curve->params, count);
    const int code =
        general_compute_spline({new_count, 1, 3, 1}, 0, knots, {old_params, curve->points[0]}, {first_at, first.data()},
                               {second_at, second.data()}, bent->points[0], bent->tangents[0]);
    if (code) return code;
    std::swap(curve->points, bent->points);
    std::swap(curve->tangents, bent->tangents);
    std::swap(curve->params, bent->params);
    if (curve->kind != spline_periodic) curve->kind = spline_both_tangents;
    return ent_ok;
}

int fill_spline(std::span<const spline_def_point> points, int periodic, const double *params, spline *curve) {
    const int count = static_cast<int>(points.size());
    const spline_def_point &first = points.front(), &last = points.back();
    resize_spline(curve, count);
    curve->kind = periodic
                      ? spline_periodic
                      : (first.has_tangent ? spline_start_tangent : 0) | (last.has_tangent ? spline_end_tangent : 0);
    for (int i = 0; i < count; ++i)
        copy_vector(points[i].point, curve->points[i]);
    copy_vector(first.tangent, curve->tangents[0]);
    copy_vector(last.tangent, curve->tangents[count - 1]);
    if (params) std::copy_n(params, count, curve->params);
    if (const int code = params ? compute_spline_ent(curve) : interpolate_spline(curve)) return code;

    // Where a periodic curve closes, it ends and begins alike.
    std::vector<end_curvature> curvatures;
    for (const bool at_end : {false, true}) {
        const spline_def_point &end = at_end && !periodic ? last : first;
        if (!end.has_curvature) continue;
        if (const int code = comp_and_add_der2_to_st_or_end(curve, at_end, end.curvature, curvatures)) return code;
    }
    return curvatures.empty() ? 0 : bend_ends(curvatures, curve);
}

} // namespace

int make_spline(const spline_def_point *points, int periodic, spline **curve, const double *params) {
    const auto all = xar_elements(points);
    if (all.size() < 2) return ent_invalid;
    const spline_def_point &first = all.front(), &last = all.back();
    const bool has_tangent = first.has_tangent || last.has_tangent;
    if (all.size() == 2 && !has_tangent && (first.has_curvature || last.has_curvature)) return ent_invalid;
    if (periodic && first.has_curvature && !(std::fabs(first.curvature) <= least_curvature)) return math_no_solution;

    if (*curve) return fill_spline(all, periodic, params, *curve);
    owned_entity<spline> made(alloc_spline());
    const int code = fill_spline(all, periodic, params, made.get());
    if (!code) *curve = made.release();
    return code;
}

int curvatute_to_der2(const spline *curve, int index, double curvature, vector out) {
    copy_vector(nullptr, out);
    if (std::fabs(curvature) < least_curvature) return ent_ok;
    vector second, normal;
    eval_spline(curve, curve->params[index], 0, nullptr, nullptr, second);
    const double *first = curve->tangents[index];
    cross(first, second, normal);
    const double speed = vector_length(first), speed_cubed = speed * speed * speed;
    if (!(vector_length(normal) > least_curvature * speed_cubed) || !std::isfinite(curvature)) return ent_unsupported;
    scvec(curvature * speed_cubed / vector_length(normal), second, out);
    return ent_ok;
}

int general_compute_spline(const spline_grid &grid, int periodic, std::span<const double> params,
                           const knot_conditions &values, const knot_conditions &first_derivatives,
                           const knot_conditions &second_derivatives, double *points, double *tangents) {
    const int count = static_cast<int>(params.size()), last = count - 1;
    if (count < 2 || count != grid.curve_points()) return ent_invalid;
    if (values.params.empty() || !values.data || !points || !tangents) return ent_invalid;
    const double tolerance = get_param_tol(params[last] - params[0]);
    const std::vector<int> missing = knots_without_value(params, values.params, tolerance);
    if (missing.size() + values.params.size() != params.size()) return ent_invalid;

    // Four numbers for each segment. What is given at an inner knot holds on both sides of it, as continuity does.
    int given = 2 * (count - 2) + static_cast<int>(missing.size());
    for (const knot_conditions *conditions : {&values, &first_derivatives, &second_derivatives})
        given += 2 * static_cast<int>(conditions->params.size()) -
                 num_of_boundary_pnts(params, conditions->params, tolerance);
    if (count != 2 && given != 4 * (count - 1)) return ent_unsupported;
    if (!no_middle_der(params, first_derivatives.params, tolerance)) return ent_unsupported;
    if (!no_middle_der(params, second_derivatives.params, tolerance)) return ent_unsupported;

    const int kind = make_tan_cond(grid, params, first_derivatives, periodic, tangents);
    copy_fcn_to_fcn_in_knots(grid, params, values, tolerance, points);
    if (missing.empty()) return compute_spline(grid, points, params.data(), kind, tangents);

    const std::vector<reached_knot> reached = reach_knots(params, missing);
    if (reached.empty() || kind != spline_both_tangents || reached.size() != second_derivatives.params.size())
        return ent_unsupported;
    scratch<double> coefficients(3 * count), second(std::ptrdiff_t{grid.count} * grid.rows * grid.dim);
    std::fill(coefficients.begin(), coefficients.end(), 0);
    const spline_system system = {coefficients, coefficients + count, coefficients + 2 * count};
    copy_fcn_to_fcn_in_knots(grid, params, second_derivatives, tolerance, second);
    for (const reached_knot &one : reached) {
        if (!holds(second_derivatives.params, params[one.end], tolerance)) return ent_unsupported;
        one.start_point(grid, tangents, second, points);
    }
    make_matrix_and_right_vector(grid, points, params.data(), system, tangents);
    for (const reached_knot &one : reached)
        one.change_rows(system, last);
    boundary_conditions_for_spline(grid, points, params.data(), kind, system, tangents);
    solve_3_diago_lin(grid.count, grid.rows, grid.dim, system.lower, system.diagonal, system.upper, grid.along_rows,
                      tangents);
    for (const reached_knot &one : reached)
        one.finish_point(grid, tangents, points);
    return ent_ok;
}
