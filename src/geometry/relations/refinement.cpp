/*
 * Refines rough parameter pairs of two curves by Newton's method and gathers the intersections
 * without repeating a point. solve checks the start against a window and runs newton with
 * solve_pair, which evaluates both curves, fills in one of three sets of equations and limits the
 * steps through check_step. intersect_sect_ent_range tries the equations of a crossing first, and
 * those of parallel curves where the first are singular. The add functions then drop known points,
 * and store_ent_intersection tests the ends and grows both arrays together.
 */
#include "geometry/relations/refinement.h"
#include "base/growable_array.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/evaluation.h"
#include "geometry/curves/named_points.h"
#include "geometry/curves/tolerances.h"
#include "geometry/records/entity_types.h"
#include "math/newton.h"

#include <algorithm>

namespace {

constexpr int most_iterations = 10;
// In parameters, not lengths: on a curve 1000 long, 1e-9 is still about 1e-6.
constexpr double converged_step = 1e-9;
constexpr double touching = 1e-5; // how near two curves are that touch, in parameters

// Derivatives are by the curve's own parameter. second is filled only for equations that are bent,
// so the others must not read it.
struct curve_place {
    vector point, first, second;
};

// Two residuals, and their derivatives by the parameters of the two curves. Where is_bent is set, they need the second
// derivatives of the curves.
struct equations {
    bool is_bent;
    // The jacobian goes row by row: a row for each residual, a column for each curve's parameter.
    void (*fill)(const curve_place &a, const curve_place &b, double residuals[2], double jacobian[4]);
};

// The curves meet.
void fill_meeting(const curve_place &a, const curve_place &b, double residuals[2], double jacobian[4]) {
    // Only x and y count. For derivatives (10, 0) and (0, 5) the rows are 10, 0 and 0, -5. Where
    // the curves run parallel, the columns are multiples of each other and the system is singular.
    for (int i = 0; i < 2; ++i) {
        residuals[i] = a.point[i] - b.point[i];
        jacobian[2 * i] = a.first[i];
        jacobian[2 * i + 1] = -b.first[i];
    }
}

// They run parallel, at right angles to the way from the one to the other.
void fill_parallel(const curve_place &a, const curve_place &b, double residuals[2], double jacobian[4]) {
    double way[2];
    vsub(a.point, b.point, way);
    // Zero when the directions are parallel. Between two straight lines this residual is constant
    // and its row of the jacobian is zero, so the system is singular; find_touch allows for that.
    residuals[0] = cross2d(a.first, b.first);
    residuals[1] = dot2d(a.first, way);
    jacobian[0] = cross2d(a.second, b.first);
    jacobian[1] = cross2d(a.first, b.second);
    // Moving along the first curve changes both its direction and the way, hence two terms. Moving
    // along the second changes only the way, backwards, hence the single negative term below.
    jacobian[2] = dot2d(a.second, way) + dot2d(a.first, a.first);
    jacobian[3] = -dot2d(a.first, b.first);
}

// The way between them is at right angles to both, in space.
void fill_common_normal(const curve_place &a, const curve_place &b, double residuals[2], double jacobian[4]) {
    vector way;
    vsub3(a.point, b.point, way);
    residuals[0] = dot(way, a.first);
    residuals[1] = dot(way, b.first);
    // On straight lines the second derivatives vanish and only products of the directions are
    // left. These are singular for parallel lines, which intersect_entities refuses beforehand.
    jacobian[0] = dot(a.first, a.first) + dot(way, a.second);
    jacobian[1] = -dot(b.first, a.first);
    jacobian[2] = dot(a.first, b.first);
    jacobian[3] = dot(way, b.second) - dot(b.first, b.first);
}

constexpr equations meeting = {false, fill_meeting}, parallel = {true, fill_parallel},
                    common_normal = {true, fill_common_normal};

struct pair_search {
    const entity *curves[2];
    double windows[2][2];
    const equations &solved;
};

// The first steps are shortened, since the start is only a guess. The last one is not: on a long curve, even that is a
// way. A step that had to be shortened to stay in the window isn't the last one.
int check_step(const pair_search &search, const double *x, int iteration, double *step) {
    // Judged on the full step, before it is shortened; otherwise a large step could pass for a
    // small one.
    bool is_last = std::fabs(step[0]) <= converged_step && std::fabs(step[1]) <= converged_step;
    // A third of the step at iteration 0, half at iteration 1, and the whole from 2 on.
    const double share = is_last || iteration >= 2 ? 1 : 1.0 / (3 - iteration);
    for (int i = 0; i < 2; ++i) {
        step[i] *= share;
        // The solver subtracts the step. At 5 with a step of -2 and a window up to 5.5, next would
        // be 7, so the step becomes -0.5.
        const double next = x[i] - step[i], allowed = std::clamp(next, search.windows[i][0], search.windows[i][1]);
        if (next != allowed) step[i] = x[i] - allowed;
        is_last = is_last && next == allowed;
    }
    return is_last;
}

// To the solver, small numbers are a singular system. Those of small curves aren't.
void enlarge_equations(double residuals[2], double jacobian[4]) {
    const double largest =
        std::max({std::fabs(jacobian[0]), std::fabs(jacobian[1]), std::fabs(jacobian[2]), std::fabs(jacobian[3])});
    // Residuals and jacobian get the same factor, so the step stays the same: a largest entry of
    // 0.01 scales both by 100. A jacobian of zeros is left alone and stays singular.
    if (!(largest > 0 && largest < 1)) return;
    scvec_n(2, 1 / largest, residuals, residuals);
    scvec_n(4, 1 / largest, jacobian, jacobian);
}

int solve_pair(const double *x, void *data, int, int phase, int iteration, double *vector, double *jacobian) {
    const pair_search &search = *static_cast<const pair_search *>(data);
    // In this phase vector holds the step to be limited, not residuals, and no curve is evaluated.
    if (phase == newton_step) return check_step(search, x, iteration, vector);
    if (iteration >= most_iterations) return math_iteration_limit;
    curve_place places[2];
    for (int i = 0; i < 2; ++i)
        eval_section_entity(search.curves[i], x[i], places[i].point, places[i].first,
                            search.solved.is_bent ? places[i].second : nullptr);
    search.solved.fill(places[0], places[1], vector, jacobian);
    enlarge_equations(vector, jacobian);
    // Values that are not finite end the search with a code that is_singular doesn't accept, so no
    // touch is tried after a crossing fails this way.
    return is_finite_n(2, vector) && is_finite_n(4, jacobian) ? 0 : math_no_solution;
}

int solve(const equations &solved, const sect_pair *entities, param_pair params, const double (*windows)[2]) {
    constexpr double line_window = 5e7, usual_window = 5;
    pair_search search = {{entities->first, entities->second}, {}, solved};
    for (int i = 0; i < 2; ++i) {
        auto &[low, high] = search.windows[i];
        const bool is_line = entity_line(search.curves[i]);
        const double width = is_line ? line_window : usual_window;
        // Straight lines ignore the caller's windows and get 5e7 on either side of 0.5. Other
        // curves without a window get -4.5 to 5.5.
        low = windows && !is_line ? windows[i][0] : 0.5 - width;
        high = windows && !is_line ? windows[i][1] : 0.5 + width;
        // Both starts are tested before newton runs, so -1 leaves params as they were. A start
        // that is not a number is refused too.
        if (!(params[i] >= low && params[i] <= high)) return -1;
    }
    const int code = newton(2, params, &search, solve_pair, nullptr, params);
    if (code) return code;
    for (int i = 0; i < 2; ++i)
        adjust_sect_ent_param(search.curves[i], &params[i]);
    return ent_ok;
}

bool is_singular(int code) {
    // Both codes can mean that the curves touch instead of crossing. Other codes are final.
    return code == math_singular || code == math_iteration_limit;
}

bool do_touch(const sect_pair *entities, const param_pair params) {
    curve_place a, b;
    eval_section_entity(entities->first, params[0], a.point, a.first, nullptr);
    eval_section_entity(entities->second, params[1], b.point, b.first, nullptr);
    // The allowed gap grows with the curves: with derivatives of length 100 each, it is 1e-5 * 200
    // = 0.002.
    return dist2d(a.point, b.point) < touching * (vector_length(a.first) + vector_length(b.first));
}

// Whether the curves are at the same point, but for rounding.
bool do_meet(const sect_pair *entities, const param_pair params) {
    vector a, b;
    eval_section_entity(entities->first, params[0], a, nullptr, nullptr);
    eval_section_entity(entities->second, params[1], b, nullptr, nullptr);
    // Relative to the coordinates: at (1000, 1000) the points may be 2e-12 apart, while at the
    // origin they must be equal.
    return dist2d(a, b) <= 1e-15 * (std::fabs(a[0]) + std::fabs(a[1]));
}

// Whether the curves touch near a start pair, and where.
bool find_touch(const sect_pair *entities, param_pair params, const double (*windows)[2]) {
    const int code = solve(parallel, entities, params, windows);
    // Straight or coinciding curves make these equations singular even where they touch, so the
    // distance decides. params may have moved even when this is false; a caller that needs the old
    // pair must keep a copy.
    return (code == ent_ok || is_singular(code)) && do_touch(entities, params);
}

// A parameter beyond an end is accepted when the point is still at the end.
bool is_within_ends(const entity *e, double t, const vector point, double tolerance) {
    if (entity_without_ends(e) || (t >= 0 && t <= 1)) return true;
    vector end;
    eval_section_entity(e, t < 0 ? 0 : 1, end, nullptr, nullptr);
    return dist2d(point, end) <= tolerance;
}

} // namespace

int add_ent_intersection(const sect_pair *entities, param_pair params, double tolerance, vector **points,
                         param_pair **pairs, int flags, const double *window_widths) {
    // For two straight entities the start pair is taken as it is, so the caller must give exact
    // parameters.
    if (!is_linear_entity(entities->first) || !is_linear_entity(entities->second)) {
        double windows[2][2];
        for (int i = 0; i < 2 && window_widths; ++i) {
            // A width of 2 allows -0.5 to 1.5.
            windows[i][0] = 0.5 - window_widths[i] / 2;
            windows[i][1] = 0.5 + window_widths[i] / 2;
        }
        if (intersect_sect_ent_range(entities, params, window_widths ? windows : nullptr)) return 0;
    }
    return add_refined_intersection(entities, params, tolerance, points, pairs, flags);
}

int add_ent_touch(const sect_pair *entities, param_pair params, double tolerance, vector **points, param_pair **pairs,
                  int flags) {
    // The crossing equations are never tried here, and the search uses the usual windows.
    if (!find_touch(entities, params, nullptr)) return 0;
    return add_refined_intersection(entities, params, tolerance, points, pairs, flags);
}

bool is_known_intersection(const vector *points, const vector point, double tolerance) {
    return std::ranges::any_of(xar_elements(points),
                               [&](const vector &known) { return dist_sqr(known, point) < tolerance * tolerance; });
}

int add_refined_intersection(const sect_pair *entities, const param_pair params, double tolerance, vector **points,
                             param_pair **pairs, int flags) {
    vector point;
    // The point is taken from the first curve. At a touch with a gap, the second curve passes
    // beside it.
    eval_section_entity(entities->first, params[0], point, nullptr, nullptr);
    if (is_known_intersection(*points, point, tolerance)) return 0;
    return store_ent_intersection(entities->first, entities->second, points, pairs, point, params, flags, tolerance);
}

int store_ent_intersection(const entity *first, const entity *second, vector **points, param_pair **pairs,
                           const vector point, const param_pair params, int flags, double tolerance) {
    // Refused before either array grows, so that points and pairs keep the same number of entries.
    if (!is_finite_n(3, point) || !is_finite_n(2, params)) return 0;
    // The whole group of bits must equal this one value: flags 0x14 ask for the test of the ends,
    // flags 6 don't.
    const bool ends_count = (flags & IX_WITHIN_ENDS_BITS) == IX_WITHIN_ENDS;
    if (ends_count &&
        !(is_within_ends(first, params[0], point, tolerance) && is_within_ends(second, params[1], point, tolerance)))
        return 0;
    copy_vector(point, *xar_alloc_or_extend(points, 1, 2));
    copy_vector2(params, *xar_alloc_or_extend(pairs, 1, 2));
    return 1;
}

int intersect_sect_ent(const sect_pair *entities, param_pair params) {
    return intersect_sect_ent_range(entities, params, nullptr);
}

// Where curves touch, the equations of a crossing are singular or hardly converge. Those of small curves far from the
// origin don't either: there, rounding is more than the last step.
int intersect_sect_ent_range(const sect_pair *entities, param_pair params, const double (*windows)[2]) {
    const int code = solve(meeting, entities, params, windows);
    if (!is_singular(code)) return code;
    // find_touch overwrites params, so the result of the crossing is kept for when the touch is no
    // better.
    const param_pair last = {params[0], params[1]};
    const bool did_meet = do_meet(entities, last);
    // A pair that already meets is replaced only by one that meets as well; otherwise a touch with
    // a small gap could displace a true intersection.
    if (find_touch(entities, params, windows) && (!did_meet || do_meet(entities, params))) return ent_ok;
    copy_vector2(last, params);
    // A pair that meets is a success even though the solver stopped with a code.
    return did_meet ? static_cast<int>(ent_ok) : code;
}

int closest_sect_ent(const sect_pair *entities, param_pair params) {
    // Tells only where the curves run parallel, not how far apart they are; the caller must test
    // the distance.
    return solve(parallel, entities, params, nullptr);
}

int closest_3d_ents(const sect_pair *entities, param_pair params) {
    return solve(common_normal, entities, params, nullptr);
}

int intersect_entities(const entity *first, const entity *second, double *t1, double *t2) {
    curve_place a, b;
    vector normal;
    double sine;
    eval_section_entity(first, *t1, nullptr, a.first, nullptr);
    eval_section_entity(second, *t2, nullptr, b.first, nullptr);
    // Nearly parallel directions would leave the equations below close to singular, so they are
    // refused before the solver runs.
    if (cross_unit(a.first, b.first, normal, &sine) || sine < math_angle_tolerance) return ent_unsupported;

    const sect_pair entities = {first, second};
    // The search works on copies, so t1 and t2 change only when everything has succeeded.
    param_pair params = {*t1, *t2};
    if (const int code = closest_3d_ents(&entities, params)) return code;
    eval_section_entity(first, params[0], a.point, nullptr, nullptr);
    eval_section_entity(second, params[1], b.point, nullptr, nullptr);
    // Skew lines have a common normal without meeting: two that pass at a height of 5 are solved
    // without trouble, and only this distance tells them from a crossing.
    if (!(dist(a.point, b.point) <= get_model_eps())) return ent_limit;
    *t1 = params[0];
    *t2 = params[1];
    return ent_ok;
}
