#include "geometry/curves/sampling.h"
#include "base/growable_array.h"
#include "geometry/curves/b_splines.h"
#include "geometry/curves/conics.h"
#include "geometry/curves/tolerances.h"
#include "geometry/records/entity_fields.h"
#include "math/outlines.h"

#include <algorithm>

namespace {

constexpr double widest_angle_step = std::numbers::pi / 3;
constexpr double least_speed = 1e-10;
constexpr double least_range = 1e-10; // of parameters that make a segment
constexpr int most_points = 3000;
constexpr int most_segment_points = 25;
constexpr int most_points_of_single_segment = 100;

// The whole part of a number of points, kept within bounds before it is one.
int point_count(double number, int least, int most) {
    return number > least ? static_cast<int>(std::min<double>(number, most)) : least;
}

double step_at(const entity *e, double t) {
    vector first, second;
    eval_section_entity(e, t, nullptr, first, second);
    return crv_param_step(first, second);
}

double arc_point_count(double sweep, double radius) {
    const double count = std::floor(sweep / arc_angle_step(radius) + 1);
    const bool too_coarse = count < 2 || sweep / (count - 1) > arc_angle_step_for_tess_eps(radius);
    return too_coarse ? count + 1 : count;
}

double curve_point_count(const entity *e) {
    double step = step_at(e, 0);
    for (const double t : {1 / 3., 2 / 3., 1.})
        step = std::min(step, step_at(e, t));
    if (is_conic(e)) step = std::min(step, conic_param_step(entity_as<conic>(e)));
    double count = 1 / step + 2;
    if (entity_spline(e)) count = std::max<double>(count, entity_point_count(e));
    if (entity_b_spline(e)) count = std::max<double>(count, xar_count_func(&entity_as<b_spline>(e)->ctrl_pts));
    return count;
}

// The next knot that isn't equal to this one, forwards or backwards; the count or -1 when there is none. Knots that
// aren't numbers are equal to all.
int next_distinct_knot(const double *knots, int count, int index, int step) {
    const double tolerance = get_param_tol(knots[count - 1] - knots[0]), value = knots[index];
    do
        index += step;
    while (index >= 0 && index < count && !(std::fabs(knots[index] - value) > tolerance));
    return index;
}

int count_knot_runs(const double *knots, int count) {
    int runs = 0;
    for (int i = 0; i < count; i = next_distinct_knot(knots, count, i, 1))
        ++runs;
    return runs;
}

// The segment between two values that begin and end it, as fractions of the range from first to last; for a flipped
// curve counted from the last one.
void set_range(double from, double to, double first, double last, double range[2]) {
    const double length = last - first;
    if (std::fabs(length) < least_range) {
        range[0] = range[1] = 0;
        return;
    }
    range[0] = (from - first) / length;
    range[1] = (to - first) / length;
}

void spline_segment_range(const spline *curve, int segment, double range[2]) {
    const double *params = curve->params;
    const int last = xar_count_func(&params) - 1;
    if (segment < 0 || segment >= last) return;
    if (curve->flip == -1)
        set_range(params[last - segment], params[last - segment - 1], params[last], params[0], range);
    else
        set_range(params[segment], params[segment + 1], params[0], params[last], range);
}

void b_spline_segment_range(const b_spline *curve, int segment, double range[2]) {
    const double *knots = curve->knots;
    const int count = xar_count_func(&knots), step = curve->flip == -1 ? -1 : 1;
    if (!count || segment < 0) return;
    const int first = step > 0 ? 0 : count - 1, last = count - 1 - first;
    int from = first, to = next_distinct_knot(knots, count, first, step);
    for (int i = 0; i < segment && to >= 0 && to < count; ++i) {
        from = to;
        to = next_distinct_knot(knots, count, from, step);
    }
    if (to >= 0 && to < count) set_range(knots[from], knots[to], knots[first], knots[last], range);
}

const double *knots_of(const entity *e) { // of a free curve, else null
    if (entity_spline(e)) return entity_as<spline>(e)->params;
    return entity_b_spline(e) ? entity_as<b_spline>(e)->knots : nullptr;
}

bool is_straight(const entity *e) {
    switch (base_type(e)) {
    case ent_line:
    case ent_center_line:
    case ent_symmetry_line:
    case ent_axis:
    case ent_layout_axis:
    case ent_polyline:
        return true;
    default:
        return false;
    }
}

int chain_point_count(const compcrv *chain) {
    int all = 1;
    for (const compcrv_member &member : xar_elements(chain->members))
        all += get_ent_num_steps(member.curve) - 1;
    return all;
}

// Where a curve may have a corner, along its stored geometry: at its ends, the points of a polyline and the knots of a
// free curve.
std::vector<double> joints_of(const entity *e) {
    std::vector<double> joints = {0};
    if (base_type(e) == ent_polyline) {
        const int edges = entity_point_count(e) - 1;
        for (int i = 1; i < edges; ++i)
            joints.push_back(double(i) / edges);
    }
    const std::span knots = xar_elements(knots_of(e));
    if (!knots.empty()) {
        const double range = knots.back() - knots[0], tolerance = get_param_tol(1);
        for (const double knot : knots) {
            const double t = (knot - knots[0]) / range;
            if (t > joints.back() + tolerance && t < 1 - tolerance) joints.push_back(t);
        }
    }
    joints.push_back(1);
    return joints;
}

// How many steps show a curve between two of its joints: a free curve bends there as often as its degree allows, and
// the chords of an ellipse must not hide its ends.
int steps_per_piece(const entity *e, int pieces) {
    const int steps = get_ent_num_steps(e) - 1;
    if (is_straight(e)) return 1;
    if (knots_of(e)) {
        const int degree = entity_spline(e) ? 3 : std::max(entity_as<b_spline>(e)->degree, 1);
        const bool is_rational = entity_b_spline(e) && entity_as<b_spline>(e)->weights;
        return is_rational ? 2 * degree + 2 : std::clamp(steps / pieces, degree + 1, 2 * degree + 2);
    }
    return std::max(steps, 8);
}

void append_pieces(const entity *e, bool is_backwards, double from, double to, std::vector<smooth_piece> *pieces) {
    e = sampled_curve(e);
    const bool is_turned = is_backwards != (e->flip == -1);
    if (base_type(e) == ent_compcrv) {
        const std::span members = xar_elements(entity_as<compcrv>(e)->members);
        const int count = static_cast<int>(members.size());
        for (int i = 0; i < count; ++i) {
            const compcrv_member &member = members[is_turned ? count - 1 - i : i];
            append_pieces(member.curve, is_turned != (member.direction == -1), std::lerp(from, to, double(i) / count),
                          std::lerp(from, to, (i + 1.0) / count), pieces);
        }
        return;
    }
    std::vector<double> joints = joints_of(e);
    if (is_turned) {
        std::ranges::reverse(joints);
        for (double &t : joints)
            t = 1 - t;
    }
    const int count = static_cast<int>(joints.size()) - 1, steps = steps_per_piece(e, count);
    for (int i = 0; i < count; ++i)
        pieces->push_back({std::lerp(from, to, joints[i]), std::lerp(from, to, joints[i + 1]), steps});
}

} // namespace

const entity *sampled_curve(const entity *e) {
    if (base_type(e) != ent_frame) return e;
    const frame_member *members = entity_as<frame>(e)->members;
    const bool stands_for_curve = xar_count_func(&members) == 1 && members->kind == 3 && members->curve;
    return stands_for_curve ? members->curve : e;
}

// Small circles may leave the true curve by more, in proportion to their size.
double arc_angle_step(double radius) {
    if (!(radius >= get_model_size() / 1e8)) return widest_angle_step;
    const double size = get_model_size() / (2 * radius);
    return std::min(4 * std::sqrt(get_rel_curv_tess() * (size < 1 ? size : std::sqrt(size))), widest_angle_step);
}

double arc_angle_step_for_tess_eps(double radius) {
    if (!(radius >= get_model_size() / 1e8)) return widest_angle_step;
    return 4 * std::sqrt(get_rel_curv_tess() * get_model_size() / (2 * radius));
}

double arc_linear_step(double curvature_radius, double speed) {
    const double length = std::max(arc_angle_step(curvature_radius) * curvature_radius, get_model_eps());
    return length / std::max(speed, least_speed);
}

double crv_param_step(const vector first, const vector second) {
    vector turn;
    cross(first, second, turn);
    const double speed = vector_length(first) + least_speed;
    return arc_linear_step(speed * speed * speed / std::max(vector_length(turn), speed * least_speed), speed);
}

double line_param_step(const vector first, const vector second) {
    const double change = std::fabs(dot(first, second)), speed = vector_length(first);
    if (!(change > speed * math_zero_length)) return 1 / math_zero_length;
    return std::sqrt(4 * get_model_size() * get_rel_curv_tess() * speed / change);
}

int get_ent_num_steps(const entity *e) {
    e = sampled_curve(e);
    constexpr int least = 4;
    switch (base_type(e)) {
    case ent_point:
    case ent_line:
    case ent_dummy:
        return 2;
    case ent_polyline:
        return std::max(entity_point_count(e), 2);
    case ent_compcrv:
        return chain_point_count(entity_as<compcrv>(e));
    case ent_arc:
    case ent_arc_z:
        return point_count(arc_point_count(get_arc_angle(e), get_entity_rad(e)), least, most_points);
    case ent_circle:
        return point_count(2 * std::numbers::pi / arc_angle_step(get_entity_rad(e)) + 2, least, most_points);
    default:
        return point_count(curve_point_count(e), least, most_points);
    }
}

std::vector<smooth_piece> get_smooth_pieces(const entity *e) {
    std::vector<smooth_piece> pieces;
    append_pieces(e, false, 0, 1, &pieces);
    return pieces;
}

double get_ent_param_steps(int reverse, int n, double *t0, double *dt) {
    *t0 = reverse ? 1 : 0;
    return *dt = (reverse ? -1 : 1) / (n - 1.0);
}

int entity_seg_count(const entity *e) {
    e = sampled_curve(e);
    switch (base_type(e)) {
    case ent_spline:
    case ent_polyline:
        return entity_point_count(e) - 1;
    case ent_b_spline: {
        const double *knots = entity_as<b_spline>(e)->knots;
        return count_knot_runs(knots, xar_count_func(&knots)) - 1;
    }
    default:
        return 1;
    }
}

const entity *entity_seg_params(const entity *e, int segment, double range[2]) {
    e = sampled_curve(e);
    range[0] = 0;
    range[1] = 1;
    if (entity_spline(e)) spline_segment_range(entity_as<spline>(e), segment, range);
    if (entity_b_spline(e)) b_spline_segment_range(entity_as<b_spline>(e), segment, range);
    if (base_type(e) == ent_polyline && entity_point_count(e) > 1)
        set_range(segment, segment + 1, 0, entity_point_count(e) - 1, range);
    return e;
}

int entity_seg_numpts(const entity *e, int segment) {
    e = sampled_curve(e);
    if (is_straight(e)) return 2;
    double range[2];
    entity_seg_params(e, segment, range);
    const double length = range[1] - range[0];
    if (!(length >= least_range)) return 2;

    const bool is_spline = entity_spline(e), is_single = is_spline && entity_point_count(e) == 2;
    double step = step_at(e, (range[0] + range[1]) / 2);
    if (is_single || entity_b_spline(e))
        for (const double part : {0., 0.25, 0.75, 1.})
            step = std::min(step, step_at(e, range[0] + part * length));
    const int least = is_spline || entity_b_spline(e) ? 6 : 2;
    return point_count(length / step + 2, least, is_single ? most_points_of_single_segment : most_segment_points);
}

int make_polygon_from_ent(const entity *e, int reverse, vector **points, vector **last, int *count) {
    const int samples = get_ent_num_steps(e), repeated = *count > 0 ? 1 : 0;
    if (xar_count_func(points) > xar_largest_count(sizeof(vector)) - samples) return ent_limit;
    vector *added = xar_alloc_or_extend(points, samples - repeated, 3);
    const auto add = [&](double t) {
        *last = added++;
        eval_section_entity(e, t, **last, nullptr, nullptr);
        ++*count;
    };
    const double start = reverse ? 1 : 0;
    if (!repeated) add(start);
    visit_places(e, get_ent_num_steps, reverse, start, 1 - start, add);
    return ent_ok;
}

int make_polygon_from_loop(const entity *first, int reverse, vector **points, vector **last, int *count) {
    for (const entity *e = first; e; e = reverse ? e->prev : e->next) {
        if (base_type(e) == ent_placeholder) continue;
        if (const int code = make_polygon_from_ent(e, reverse, points, last, count)) return code;
    }
    return ent_ok;
}

int tesselate_ent(tess_entity *tessellation) {
    const entity *e = tessellation->curve;
    const auto count = [](const entity *one) { return std::max(get_ent_num_steps(one), 3); };
    if (count(e) > xar_largest_count(sizeof(vector)) - tessellation->count) return tessellation->count;
    const bool is_chain = base_type(sampled_curve(e)) == ent_compcrv;
    const auto add = [&](double t) {
        vector &point = *xar_alloc_or_extend(&tessellation->points, 1, 10);
        eval_section_entity(e, t, point, nullptr, nullptr);
        update_box(tessellation->box, point, t == 0);
        if (is_chain) *xar_alloc_or_extend(&tessellation->params, 1, 10) = t;
    };
    if (!tessellation->count) add(0); // else the last point of what came before
    visit_places(e, count, false, 0, 1, add);
    return tessellation->count = xar_count_func(&tessellation->points);
}

void release_tesselation(tess_entity *tessellation) {
    xar_free(&tessellation->points);
    xar_free(&tessellation->params);
}

void release_tesselations(tess_entity **array) {
    if (!*array) return;
    for (tess_entity &tessellation : xar_elements(*array))
        release_tesselation(&tessellation);
    xar_free(array);
}
