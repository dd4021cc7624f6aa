// At the foot of a perpendicular, the way from the point to the curve is at right angles to the curve:
// f(t) = (P(t) - Q) . P'(t) is 0. Where f rises, the foot is the nearest point around.
//
// Without a start, all feet are looked for that may be the nearest one. A free curve is divided into its segments,
// whose control points tell how near they can be; only the near ones are searched. f changes its sign at every foot,
// and the search isn't let out from between two such places: Newton's method alone would sometimes run to another foot.
#include "geometry/relations/perpendicular_feet.h"
#include "base/growable_array.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/b_splines.h"
#include "geometry/curves/conics.h"
#include "geometry/curves/sampling.h"
#include "geometry/curves/splines.h"
#include "geometry/records/entity_types.h"
#include "math/newton.h"
#include "math/outlines.h"
#include "math/transforms.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace {

constexpr double converged_step = 1e-9;
constexpr double lowest_param = -4.5, highest_param = 5.5;
constexpr int most_steps = 14;

struct foot_equation {
    double value, slope, speed_squared;

    foot_equation(const perpendicular &of, double t, int dim) {
        vector place, first, second, way;
        eval_section_entity(of.curve, t, place, first, second);
        vsub3(place, of.point, way);
        speed_squared = dot_n(dim, first, first);
        value = dot_n(dim, way, first);
        slope = speed_squared + dot_n(dim, way, second);
    }
    // Seen from the centre of a circle every point is a foot, and the slope is 0.
    bool is_solved() const { return std::fabs(value) <= 1e-12 * speed_squared && speed_squared > 0; }
};

int find_foot(const double *x, void *data, int, int phase, int iteration, double *vector, double *jacobian) {
    const perpendicular &search = *static_cast<const perpendicular *>(data);
    if (phase == newton_equations) {
        const foot_equation f(search, *x, 3);
        *vector = f.value;
        *jacobian = f.slope;
        return f.is_solved();
    }
    if (std::fabs(*vector) < converged_step) return 1;
    const double next = *x - *vector;
    if (!analytic_ent(search.curve) && !(next >= lowest_param && next <= highest_param)) return ent_impossible;
    return iteration > most_steps ? ent_limit : 0;
}

// A stretch of the curve at whose lower end f is below 0, and above 0 at its upper end.
struct bracketed_foot : perpendicular {
    double low, high;
};

int find_foot_between(const double *x, void *data, int, int phase, int, double *vector, double *jacobian) {
    bracketed_foot &search = *static_cast<bracketed_foot *>(data);
    if (phase == newton_equations) {
        const foot_equation f(search, *x, 3);
        *vector = f.value;
        *jacobian = f.slope > 0.1 * f.speed_squared ? f.slope : f.speed_squared;
        (f.value < 0 ? search.low : search.high) = *x;
        return f.is_solved();
    }
    const double next = *x - *vector;
    if (!(next >= search.low && next <= search.high)) *vector = *x - (search.low + search.high) / 2;
    return std::fabs(*vector) < converged_step;
}

struct foot {
    double t = 0, distance = std::numeric_limits<double>::infinity();
};

int finish(const perpendicular &search, double t, foot *found) {
    vector place;
    adjust_sect_ent_param(search.curve, &t);
    eval_section_entity(search.curve, t, place, nullptr, nullptr);
    *found = {t, dist(place, search.point)};
    return std::isfinite(found->distance) ? ent_ok : ent_impossible;
}

int foot_near(const perpendicular &search, double start, foot *found) {
    perpendicular data = search;
    double t;
    if (const int code = newton(1, &start, &data, find_foot, nullptr, &t)) return code;
    return finish(search, t, found);
}

int foot_between(const perpendicular &search, double low, double start, double high, foot *found) {
    bracketed_foot data = {search, low, high};
    double t;
    const int code = newton(1, &start, &data, find_foot_between, nullptr, &t);
    if (code && code != math_iteration_limit) return code; // after so many steps, a corner is known well enough
    return finish(search, t, found);
}

// A part of the curve, and a bound: no point of it is nearer to the searched one.
struct curve_part {
    double start, end, nearest;
};

// The distance of a point from the box of some control points, which hold a curve.
double distance_from_box(const vector point, const outline box) {
    double sum = 0;
    for (int k = 0; k < 3; ++k) {
        const double beside = std::max({box[k] - point[k], point[k] - box[k + 3], 0.});
        sum += beside * beside;
    }
    return std::sqrt(sum);
}

std::vector<curve_part> parts_of_spline(const spline *curve, const vector point) {
    const double *knots = curve->params;
    const int last = xar_count_func(&knots) - 1;
    std::vector<curve_part> parts;
    for (int i = 0; i < last; ++i) {
        const double range = knots[last] - knots[0];
        vector controls[4];
        get_segment_controls(curve, i, controls);
        outline box;
        for (const vector &control : controls)
            update_box(box, control, &control == controls);
        parts.push_back(
            {(knots[i] - knots[0]) / range, (knots[i + 1] - knots[0]) / range, distance_from_box(point, box)});
    }
    return parts;
}

std::vector<curve_part> parts_of_b_spline(const b_spline *curve, const vector point) {
    const double *knots = curve->knots;
    const int last = xar_count_func(&knots) - 1, points = xar_count_func(&curve->ctrl_pts), degree = curve->degree;
    std::vector<curve_part> parts;
    const bool is_periodic = is_periodic_b_spline(curve);
    for (int i = 0; i < last && points > 0; ++i) {
        const double range = knots[last] - knots[0];
        if (!(knots[i + 1] - knots[i] > get_param_tol(range))) continue;
        outline box;
        for (int k = i - degree; k <= i; ++k) {
            const int index = (k % points + points) % points; // a periodic curve goes on at its start
            vector control;
            scvec(curve->weights ? 1 / curve->weights[index] : 1, curve->ctrl_pts[index], control);
            update_box(box, control, k == i - degree);
        }
        const bool is_held = is_periodic || (i >= degree && i < points); // not before the first full span
        parts.push_back({(knots[i] - knots[0]) / range, (knots[i + 1] - knots[0]) / range,
                         is_held ? distance_from_box(point, box) : 0});
    }
    return parts;
}

struct foot_sample : foot_equation {
    double t;
    foot_sample(const perpendicular &of, double at) : foot_equation(of, at, 3), t(at) {}
};

// f is below 0 before every near foot and above 0 behind it. Where it only turns back towards 0 between two samples, it
// may have passed 0 and returned.
void search_between(const perpendicular &search, const foot_sample &a, const foot_sample &b, int halvings, foot *best) {
    if (a.value < 0 && b.value > 0) {
        foot found;
        const int code = foot_between(search, a.t, (a.t + b.t) / 2, b.t, &found);
        if (!code && found.distance < best->distance) *best = found;
        return;
    }
    const double side = a.value < 0 ? -1 : 1;
    if (!halvings || b.value * side <= 0 || a.slope * side >= 0 || b.slope * side <= 0) return;
    const foot_sample middle(search, a.t + a.slope / (a.slope - b.slope) * (b.t - a.t));
    search_between(search, a, middle, halvings - 1, best);
    search_between(search, middle, b, halvings - 1, best);
}

void search_part(const perpendicular &search, const curve_part &part, int steps, foot *best) {
    const auto [low, high] =
        std::minmax({turned_param(search.curve, part.start), turned_param(search.curve, part.end)});
    foot_sample before(search, low);
    for (int i = 0; i <= steps; ++i) {
        const foot_sample now(search, low + i * (high - low) / steps);
        foot found;
        if (now.is_solved() && !finish(search, now.t, &found) && found.distance < best->distance) *best = found;
        if (i) search_between(search, before, now, 3, best);
        before = now;
    }
}

int nearest_foot_on_curve(const perpendicular &search, foot *best) {
    const entity *e = search.curve;
    std::vector<curve_part> parts = {{0, 1, 0}};
    int steps = get_search_steps(e);
    if (entity_spline(e) || entity_b_spline(e)) {
        parts = entity_spline(e) ? parts_of_spline(entity_as<spline>(e), search.point)
                                 : parts_of_b_spline(entity_as<b_spline>(e), search.point);
        steps = entity_spline(e) ? 4 : entity_as<b_spline>(e)->degree + 1;
        std::ranges::sort(parts, {}, &curve_part::nearest);
    }
    for (const curve_part &part : parts)
        if (part.nearest < best->distance) search_part(search, part, steps, best);

    // Where an end is nearer than any foot, there may be one on the extension.
    int code = ent_not_found;
    for (const double end : {0., 1.}) {
        foot at_end, beyond;
        if (finish(search, end, &at_end) || !(at_end.distance < best->distance)) continue;
        double start = end;
        if (is_ellipse(e)) ellipse_ent_param(entity_as<conic>(e), search.point, &start); // it may be far round
        code = foot_near(search, start, &beyond);
        if (!code && beyond.distance < best->distance) *best = beyond;
    }
    return std::isfinite(best->distance) ? ent_ok : code;
}

// A curve of pieces, which have equal shares of its parameter. foot_in(i) is the parameter in piece i; where it lies
// beyond the piece, the corner is the nearest point. Only the two ends of an open curve go on; where their extensions
// cross the curve, its own foot counts.
template <class FootIn>
int nearest_foot_of_pieces(const perpendicular &search, int count, bool is_closed, FootIn foot_in, foot *best) {
    constexpr double unbounded = std::numeric_limits<double>::infinity();
    double least = unbounded;
    int code = ent_impossible;
    for (int i = 0; i < count; ++i) {
        const double low = i == 0 && !is_closed ? -unbounded : 0, high = i == count - 1 && !is_closed ? unbounded : 1;
        const double within = std::clamp(foot_in(i), low, high);
        foot found;
        if (finish(search, turned_param(search.curve, (i + within) / count), &found)) continue;
        code = ent_ok;
        const bool is_beyond = found.t < 0 || found.t > 1;
        const double distance = found.distance + (is_beyond ? math_zero_length : 0);
        if (!(distance < least)) continue;
        least = distance;
        *best = found;
    }
    return code;
}

int nearest_foot(const perpendicular &search, foot *best) {
    const entity *e = search.curve;
    if (base_type(e) == ent_polyline) {
        const vector *points = entity_as<polyline_ent>(e)->points;
        const auto foot_on_edge = [&](int i) {
            vector edge, way;
            vsub3(points[i + 1], points[i], edge);
            vsub3(search.point, points[i], way);
            const double length_squared = dot(edge, edge);
            return length_squared > 0 ? dot(way, edge) / length_squared : 0;
        };
        return nearest_foot_of_pieces(search, entity_point_count(e) - 1, false, foot_on_edge, best);
    }
    if (base_type(e) == ent_compcrv) {
        const compcrv *curve = entity_as<compcrv>(e);
        const auto foot_on_member = [&](int i) {
            const compcrv_member &member = curve->members[i];
            foot found;
            if (nearest_foot({member.curve, search.point}, &found)) return 0.;
            return member.direction == -1 ? 1 - found.t : found.t;
        };
        return nearest_foot_of_pieces(search, xar_count_func(&curve->members), curve->closed, foot_on_member, best);
    }
    return nearest_foot_on_curve(search, best);
}

} // namespace

int normal_to_entity(const entity *e, const vector point, const double *start, double *t, double *distance) {
    const perpendicular search = {e, point};
    foot found;
    if (const int code = start ? foot_near(search, *start, &found) : nearest_foot(search, &found)) return code;
    *t = found.t;
    if (distance) *distance = found.distance;
    return ent_ok;
}

int normal_to_trajectory(const trajectory *chain, const matrix system, const vector point, double *t, entity **found) {
    constexpr double farthest = 1e15, slack = 1e-9;
    matrix to_chain;
    vector local;
    if (invtranf(system, to_chain)) return -1;
    trfxpnt(to_chain, point, local);

    const bool forwards = chain->direction == 1;
    entity *const end = forwards ? chain->last : chain->first;
    double best = farthest;
    int position = 0;
    for (entity *e = forwards ? chain->first : chain->last; e; e = forwards ? e->next : e->prev) {
        double at, distance;
        if (!normal_to_entity(e, local, nullptr, &at, &distance) && at > -slack && at < 1 + slack && distance < best) {
            best = distance;
            *t = position + (forwards ? at : 1 - at);
            *found = e;
        }
        ++position;
        if (e == end) break;
    }
    return best < farthest / 2 ? 0 : -1;
}

int perp_to_crv_fcn(const double *x, void *data, int, int phase, int iteration, double *vector, double *jacobian) {
    if (phase == newton_equations) {
        const foot_equation f(*static_cast<const perpendicular *>(data), *x, 2);
        *vector = f.value;
        *jacobian = f.slope;
        return 0;
    }
    if (std::fabs(*vector) < converged_step) return 1;
    constexpr double damping[] = {0.1, 0.2, 0.4};
    const double next = *x - *vector;
    if (iteration < 3)
        *vector *= damping[iteration];
    else if (!(next >= -1 && next <= 2))
        *vector /= 2;
    return iteration > most_steps ? ent_limit : 0;
}
