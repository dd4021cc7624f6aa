// At the foot of a perpendicular, the way from the point to the curve is at right angles to the curve:
// f(t) = (P(t) - Q) . P'(t) is 0. Where f rises, the foot is the nearest point around.
//
// Without a start, the curve is sampled. Every sample that is nearer than its neighbours has a foot between them, and
// the search isn't let out from there: Newton's method alone would sometimes run to another foot.
#include "geometry/relations/perpendicular_feet.h"
#include "base/growable_array.h"
#include "base/scratch.h"
#include "geometry/curves/arcs.h"
#include "geometry/curves/sampling.h"
#include "geometry/records/entity_types.h"
#include "math/newton.h"
#include "math/transforms.h"

#include <algorithm>
#include <limits>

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

int nearest_foot_by_samples(const perpendicular &search, foot *best) {
    const int count = get_ent_num_steps(search.curve), last = count - 1;
    scratch<double> distances(count), chords(count + 1);
    vector before;
    chords[0] = chords[count] = 0;
    visit_samples(search.curve, count, [&, i = 0](double, const vector place) mutable {
        distances[i] = dist(place, search.point);
        if (i) chords[i] = dist(place, before);
        copy_vector(place, before);
        ++i;
    });

    // The nearest sample goes first, and may lead to the extension of the curve. Others only count while the curve
    // around them may come nearer than what is known.
    const int nearest = static_cast<int>(std::min_element(distances.begin(), distances.end()) - distances.begin());
    const auto search_around = [&](int i) {
        const double t = double(i) / last, step = 1.0 / last;
        foot found;
        const int code =
            i == 0 || i == last ? foot_near(search, t, &found) : foot_between(search, t - step, t, t + step, &found);
        const bool is_on_curve = found.t >= 0 && found.t <= 1;
        if (!code && found.distance < best->distance && (i == nearest || is_on_curve)) *best = found;
        return code;
    };
    const int code = search_around(nearest);
    for (int i = 0; i <= last; ++i) {
        const bool is_nearer_than_neighbours =
            (i == 0 || distances[i] <= distances[i - 1]) && (i == last || distances[i] < distances[i + 1]);
        if (i == nearest || !is_nearer_than_neighbours) continue;
        if (distances[i] - std::max(chords[i], chords[i + 1]) < best->distance) search_around(i);
    }
    return std::isfinite(best->distance) ? ent_ok : code;
}

// A curve of pieces, which have equal shares of its parameter. foot_in(i) is the parameter in piece i; where it lies
// beyond the piece, the corner is the nearest point. Only the two ends of an open curve go on.
template <class FootIn>
int nearest_foot_of_pieces(const perpendicular &search, int count, bool is_closed, FootIn foot_in, foot *best) {
    constexpr double unbounded = std::numeric_limits<double>::infinity();
    int code = ent_impossible;
    for (int i = 0; i < count; ++i) {
        const double low = i == 0 && !is_closed ? -unbounded : 0, high = i == count - 1 && !is_closed ? unbounded : 1;
        const double within = std::clamp(foot_in(i), low, high);
        foot found;
        if (finish(search, turned_param(search.curve, (i + within) / count), &found)) continue;
        if (found.distance < best->distance) *best = found;
        code = ent_ok;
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
    return nearest_foot_by_samples(search, best);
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
