// The tangents of a spline with a continuous second derivative follow from the first and the last one. They are sums:
// a solution for zero end tangents, plus the first tangent times its influence on each point, plus the last one times
// its own. So the least squares condition has two unknowns, and its two equations are full rows in place of the first
// and the last one of the system.
#include "geometry/shapes/tangent_fit.h"
#include "base/growable_array.h"
#include "math/linear_systems.h"
#include "math/vectors.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

constexpr double least_square = 1e-9; // of the length of a tangent that is given

bool weights_are_equal = false;

double square_of(const spline_grid &grid, const double *tangents, int i) {
    double square = 0;
    grid.visit(i, [&](std::ptrdiff_t at) { square += tangents[at] * tangents[at]; });
    return square;
}

std::vector<double> relative_weights(const spline_grid &grid, const double *tangents) {
    std::vector<double> weights(grid.curve_points());
    for (int i = 0; i < grid.curve_points(); ++i) {
        const double square = square_of(grid, tangents, i);
        weights[i] = square < least_square ? 0 : 1 / (square + least_square);
    }
    return weights;
}

// The three diagonals of the system.
struct diagonals {
    std::vector<double> lower, diagonal, upper;

    explicit diagonals(int count) : lower(count), diagonal(count), upper(count) {}
    spline_system system() { return {lower.data(), diagonal.data(), upper.data()}; }
};

// How much of the first and of the last tangent there is in each one, in turns. Uses up the rows.
std::vector<double> end_influences(diagonals rows) {
    const int count = static_cast<int>(rows.diagonal.size());
    std::vector<double> influences(2 * count);
    rows.diagonal.front() = rows.diagonal.back() = 1;
    influences.front() = influences.back() = 1;
    solve_3_diago_lin(count, 1, 2, rows.lower.data(), rows.diagonal.data(), rows.upper.data(), 1, influences.data());
    return influences;
}

// Two full rows, which say that the error is perpendicular to both influences.
struct least_squares_rows {
    std::vector<double> first, last;
    bool are_sound; // the given tangents say enough about both ends
};

least_squares_rows least_sq_condition_for_spline(const std::vector<double> &influences,
                                                 const std::vector<double> &weights) {
    double first_square = 0, last_square = 0, product = 0;
    least_squares_rows rows;
    for (std::size_t i = 0; i < weights.size(); ++i) {
        const double by_first = influences[2 * i], by_last = influences[2 * i + 1];
        rows.first.push_back(weights[i] * by_first);
        rows.last.push_back(weights[i] * by_last);
        first_square += weights[i] * by_first * by_first;
        last_square += weights[i] * by_last * by_last;
        product += weights[i] * by_first * by_last;
    }
    const double squares = first_square * last_square;
    rows.are_sound = squares - product * product > 1e-12 * squares;
    return rows;
}

// What a full row makes of the given tangents, as the right side of the row at an end.
void set_right_side(const spline_grid &grid, const std::vector<double> &row, const std::vector<double> &given, int end,
                    double *right_sides) {
    grid.visit(end, [&](std::ptrdiff_t at) {
        right_sides[at] = 0;
        for (int i = 0; i < grid.curve_points(); ++i)
            right_sides[at] += row[i] * given[at + (i - end) * grid.step()];
    });
}

std::vector<double> segment_weights(int dim, int count, const double *params, const double *tangents) {
    std::vector<double> weights(count);
    for (int i = 0; i < count; ++i) {
        const double *tangent = tangents + std::ptrdiff_t{i} * dim;
        if (dot_n(dim, tangent, tangent) < least_square) continue;
        weights[i] = i ? params[i] - params[i - 1] : params[1] - params[0];
    }
    return weights;
}

int compute_with_tangents(int dim, int kind, int count, const double *points, const double *params, double *tangents,
                          int always_weighted) {
    if (count < 2) return ent_ok;
    const spline_grid single = {count, 1, dim, 1};
    std::vector<double> weights = segment_weights(dim, count, params, tangents);
    if (weights_are_equal && !always_weighted)
        std::ranges::replace_if(
            weights, [](double weight) { return weight > 0; }, 1.0);

    const auto given = count - std::ranges::count(weights, 0.0);
    if (given >= 2 && kind != spline_periodic) {
        const int code = compute_spline_with_input_tangents(single, points, params, weights.data(), tangents);
        if (code != ent_unsupported) return code;
    }
    if (kind != spline_periodic && weights.front() == 0) kind &= ~spline_start_tangent;
    if (kind != spline_periodic && weights.back() == 0) kind &= ~spline_end_tangent;
    return compute_spline(single, points, params, kind, tangents);
}

} // namespace

int compute_spline_with_tangents(spline *curve, int always_weighted) {
    const int count = xar_count_func(&curve->params);
    if (xar_count_func(&curve->points) != count || xar_count_func(&curve->tangents) != count) return ent_trouble;
    if (!count) return ent_ok;
    return compute_with_tangents(3, curve->kind, count, curve->points[0], curve->params, curve->tangents[0],
                                 always_weighted);
}

int compute_spline_with_tangents(int dim, spline_n *curve, int always_weighted) {
    const int count = xar_count_func(&curve->params), numbers = count * dim;
    if (xar_count_func(&curve->points) != numbers || xar_count_func(&curve->tangents) != numbers) return ent_trouble;
    return compute_with_tangents(dim, curve->kind, count, curve->points, curve->params, curve->tangents,
                                 always_weighted);
}

int set_unweighted_tangents(int on) {
    return std::exchange(weights_are_equal, on != 0);
}

int compute_spline_with_input_tangents(const spline_grid &grid, const double *points, const double *params,
                                       const double *weights, double *tangents) {
    const int count = grid.curve_points(), last = count - 1;
    if (count < 2) return ent_ok;
    if (!params_increase(params, count)) return ent_degenerate;
    const std::vector<double> given(tangents, tangents + grid.place(grid.runs(), 0));
    std::vector<double> right_sides = given;
    diagonals rows(count);
    make_matrix_and_right_vector(grid, points, params, rows.system(), right_sides.data());
    least_squares_rows ends = least_sq_condition_for_spline(
        end_influences(rows), weights ? std::vector(weights, weights + count) : relative_weights(grid, tangents));
    if (!ends.are_sound) return ent_unsupported;

    set_right_side(grid, ends.first, given, 0, right_sides.data());
    set_right_side(grid, ends.last, given, last, right_sides.data());
    solve_quasi_3_diag_lin(grid.count, grid.rows, grid.dim, rows.lower.data(), rows.diagonal.data(), rows.upper.data(),
                           ends.first.data(), ends.last.data(), grid.along_rows, right_sides.data());
    std::ranges::copy(right_sides, tangents);
    return ent_ok;
}
