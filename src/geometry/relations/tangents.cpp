// A curve runs parallel to a direction where the cross product of both is 0. For arcs and the cubics of splines this is
// an equation with a closed solution; along other curves, its sign is followed.
#include "geometry/relations/tangents.h"
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/sorting.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/sampling.h"
#include "geometry/records/type_table.h"
#include "geometry/relations/result_arrays.h"
#include "math/equations.h"
#include "math/newton.h"
#include "math/root_finding.h"

#include <algorithm>

namespace {

constexpr double slack = 1e-4; // how far beyond an end a tangent still counts
constexpr double same_param = 1e-9;

void add_param(double t, double **params) {
    if (t > -slack && t < 1 + slack) *xar_extend(params, 1) = t;
}

bool does_close(const entity *e) {
    vector start, end;
    eval_section_entity(e, 0, start, nullptr, nullptr);
    eval_section_entity(e, 1, end, nullptr, nullptr);
    return dist2d(start, end) <= math_zero_length;
}

// Sorts the parameters and takes out what was found from both sides of a joint, or from both ends where a curve closes.
// Returns their number.
int finish(const entity *e, double **params) {
    sort_double(xar_count_func(params), *params);
    const auto all = xar_elements(*params);
    const auto last =
        std::unique(all.begin(), all.end(), [](double a, double b) { return std::fabs(a - b) <= same_param; });
    int count = static_cast<int>(last - all.begin());
    if (count > 1 && all[count - 1] - all[0] > 1 - slack && does_close(e)) {
        if (all[0] < -same_param) std::shift_left(all.begin(), last, 1); // the other one lies on the curve itself
        --count;
    }
    xar_resize(params, count);
    return count;
}

// The tangent at an angle is cos angle y - sin angle x. An arc that is seen from its edge is a line.
int find_arc_tangents(const vector direction, const entity *e, double **params) {
    arc_frame arc;
    get_arc_frame(e, &arc);
    const double x = cross2d(direction, arc.x), y = cross2d(direction, arc.y);
    if (std::hypot(x, y) < math_zero_length * vector2d_length(direction)) return -1;
    const double angle = std::atan2(y, x);
    for (const double opposite : {angle, angle + std::numbers::pi})
        add_param(arc_angle_to_param(e, &arc, opposite), params);
    return finish(e, params);
}

// In a piece of a curve that has no corner but at its ends.
struct parallel_search {
    const entity *curve;
    const double *direction;
    double end;

    // The sine of the angle to the direction, times the length of that.
    double turn_at(double t) const {
        vector first;
        eval_section_entity_limit(curve, t, t < end ? 1 : -1, nullptr, first, nullptr);
        const double speed = vector2d_length(first);
        return speed > 0 ? cross2d(direction, first) / speed : 0;
    }
};

int turn_function(double x, double *f, int mode, void *data, double step, int) {
    if (mode == root_test) return std::fabs(step) > same_param / 10;
    *f = static_cast<const parallel_search *>(data)->turn_at(x);
    return 0;
}

struct extreme_search {
    const entity *curve;
    int coordinate;
};

int extreme_equation(const double *x, void *data, int, int phase, int iteration, double *vector_out, double *jacobian) {
    constexpr int most_iterations = 10;
    const extreme_search &search = *static_cast<const extreme_search *>(data);
    if (phase == newton_step) return std::fabs(*vector_out) < same_param;
    if (iteration >= most_iterations) return math_iteration_limit;
    vector first, second;
    eval_section_entity(search.curve, *x, nullptr, first, second);
    *vector_out = first[search.coordinate];
    *jacobian = second[search.coordinate];
    return 0;
}

} // namespace

int find_all_tangents(const vector direction, const entity *e, double **params) {
    if (!e || !direction || !(dot(direction, direction) > math_zero_length)) return 0;
    double *own = nullptr;
    if (!params) params = &own;
    int count;
    {
        const result_array new_params(params, 5);
        switch (get_ent_info(e)->geometry_class) {
        case class_line: {
            vector along;
            eval_entity_dir(e, 0, along);
            count = isvecpar(along, direction) ? -1 : 0;
            break;
        }
        case class_arc:
            count = find_arc_tangents(direction, e, params);
            break;
        case class_spline:
            count = find_spline_tangents(entity_as<spline>(e), direction, params);
            break;
        default:
            count = find_curve_tangents(e, direction, params);
        }
    }
    xar_free(&own);
    return count;
}

// In a segment with the chord c, the tangents a and b and the length h, the derivative is a quadratic polynomial.
int find_spline_tangents(const spline *curve, const vector direction, double **params) {
    const result_array new_params(params, 5);
    const double *knots = curve->params;
    const int last = xar_count_func(&knots) - 1;
    for (int i = 0; i < last; ++i) {
        const double h = knots[i + 1] - knots[i], range = knots[last] - knots[0];
        vector chord;
        vsub3(curve->points[i + 1], curve->points[i], chord);
        const double c = cross2d(direction, chord), a = h * cross2d(direction, curve->tangents[i]),
                     b = h * cross2d(direction, curve->tangents[i + 1]);
        const double size = std::fabs(a) + std::fabs(b) + std::fabs(c);
        double roots[2] = {0, 1}; // of a segment that is parallel all along
        int kind = quadratic_two_roots;
        if (size > 0)
            solve_quadratic((3 * (a + b) - 6 * c) / size, (6 * c - 4 * a - 2 * b) / size, a / size, 1e-12, roots,
                            &kind);
        const int count = kind == quadratic_two_roots                            ? 2
                          : kind == quadratic_double || kind == quadratic_linear ? 1
                                                                                 : 0;
        for (const double s : std::span(roots, count)) {
            const bool is_before = i > 0 && s < -same_param, is_behind = i < last - 1 && s > 1 + same_param;
            if (!is_before && !is_behind) add_param(turned_param(curve, (knots[i] - knots[0] + s * h) / range), params);
        }
    }
    return finish(curve, params);
}

// Corners are no tangents. But where a curve only turns past the direction at corners, the search has failed.
int find_curve_tangents(const entity *e, const vector direction, double **params) {
    const result_array new_params(params, 5);
    const double rounding = same_param * vector2d_length(direction);
    bool passes_corner = false;
    double before = 0;
    for (const smooth_piece &piece : get_smooth_pieces(e)) {
        parallel_search search = {e, direction, piece.end};
        double last = piece.start;
        for (int i = 0; i <= piece.steps; ++i) {
            const double t = piece.place(i), sine = search.turn_at(t), turn = std::fabs(sine) <= rounding ? 0 : sine;
            double root;
            if (turn == 0)
                add_param(t, params);
            else if (before * turn < 0 && i == 0)
                passes_corner = true;
            else if (before * turn < 0 && !findroot(turn_function, &root, last, t, &search))
                add_param(root, params);
            last = t;
            before = turn;
        }
    }
    const int count = finish(e, params);
    if (count || !passes_corner) return count;
    if (get_run_mode()) kov_printf("find_curve_tangents: error in locating tangent point\n");
    return -1;
}

int find_the_tangent(const vector direction, const entity *e, int index, vector point) {
    copy_vector(nullptr, point);
    double *params = nullptr;
    const bool is_there = !array_id_invalid(find_all_tangents(direction, e, &params), index);
    if (is_there) eval_section_entity(e, params[index], point, nullptr, nullptr);
    xar_free(&params);
    return is_there ? 1 : -1;
}

int array_id_invalid(int count, int index) {
    return !(count > 0 && index >= 0 && index < count);
}

int newton_ent_tang_on_xyz_dir(const entity *e, int coordinate, double *t) {
    extreme_search search = {e, coordinate};
    return newton(1, t, &search, extreme_equation, nullptr, t);
}
