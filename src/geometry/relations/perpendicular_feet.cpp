// At the foot of a perpendicular, the way from the point to the curve is at right angles to the curve:
// f(t) = (P(t) - Q) . P'(t) is 0. Where f rises, the foot is the nearest point around.
//
// Without a start, all feet are looked for that may be the nearest one. Between two knots of a free curve, f is a
// polynomial, but for a positive factor. Its Bernstein coefficients change their sign at least as often as f does:
// without a change there is no foot, with one there is exactly one, and with more the stretch is halved. So none is
// overlooked, however near to another one it is. The control points tell how near a stretch can be at all, and only the
// near ones are searched. Of a conic it is known where f turns back; other curves are sampled.
//
// The search isn't let out from between two places with different signs: Newton's method alone would sometimes run to
// another foot.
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
#include <array>
#include <limits>
#include <numbers>
#include <utility>
#include <vector>

namespace {

constexpr double converged_step = 1e-9;
constexpr double lowest_param = -4.5, highest_param = 5.5;
constexpr int most_steps = 14;

struct foot_equation {
    double value, slope, speed_squared, rounding; // of the place

    foot_equation(const perpendicular &of, double t, int dim) {
        vector place, first, second, way;
        eval_section_entity(of.curve, t, place, first, second);
        vsub3(place, of.point, way);
        speed_squared = dot_n(dim, first, first);
        value = dot_n(dim, way, first);
        slope = speed_squared + dot_n(dim, way, second);
        rounding = 4e-16 * (std::fabs(place[0]) + std::fabs(place[1]) + std::fabs(place[2]));
    }
    // Seen from the centre of a circle every point is a foot, and the slope is 0.
    bool is_solved() const {
        return speed_squared > 0 &&
               value * value <= std::max(1e-24 * speed_squared, rounding * rounding) * speed_squared;
    }
};

int find_foot(const double *x, void *data, int, int phase, int iteration, double *vector, double *jacobian) {
    const perpendicular &search = *static_cast<const perpendicular *>(data);
    if (phase == newton_equations) {
        const foot_equation f(search, *x, 3);
        const double scale = f.speed_squared > 0 ? 1 / f.speed_squared : 1; // a small curve isn't a singular one
        *vector = scale * f.value;
        *jacobian = scale * f.slope;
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
    double last_steps[2] = {1, 1};
};

int find_foot_between(const double *x, void *data, int, int phase, int, double *vector, double *jacobian) {
    bracketed_foot &search = *static_cast<bracketed_foot *>(data);
    if (phase == newton_equations) {
        const foot_equation f(search, *x, 3);
        const bool is_rising = f.slope > 1e-9 * f.speed_squared;
        *vector = is_rising ? f.value / f.slope : std::numeric_limits<double>::max();
        *jacobian = 1;
        (f.value < 0 ? search.low : search.high) = *x;
        return f.is_solved();
    }
    // A step that leads out of the stretch, or isn't half as long as the last but one, gives way to halving.
    const double next = *x - *vector;
    const bool is_good =
        next >= search.low && next <= search.high && std::fabs(*vector) < std::fabs(search.last_steps[0]) / 2;
    if (!is_good) *vector = *x - (search.low + search.high) / 2;
    search.last_steps[0] = std::exchange(search.last_steps[1], *vector);
    return std::fabs(*vector) < converged_step;
}

struct foot {
    double t = 0, distance = std::numeric_limits<double>::infinity();

    // Where the extension of a curve leads back to it, the curve's own foot counts.
    bool is_nearer_than(const foot &other) const { return counted_distance() < other.counted_distance(); }

private:
    double counted_distance() const { return distance + (t < 0 || t > 1 ? math_zero_length : 0); }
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

// A part of a free curve, from the knot with this index to the next one, and a bound: no point of it is nearer to the
// searched one.
struct curve_part {
    int knot;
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

// A control point as it is seen from the searched one, multiplied by its weight; and the weight.
using seen_point = std::array<double, 4>;

seen_point drawn_together(const seen_point &a, const seen_point &b, double part) {
    seen_point made;
    for (int k = 0; k < 4; ++k)
        made[k] = a[k] + part * (b[k] - a[k]);
    return made;
}

std::vector<curve_part> parts_of(const spline *curve, const vector point) {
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
            {i, (knots[i] - knots[0]) / range, (knots[i + 1] - knots[0]) / range, distance_from_box(point, box)});
    }
    return parts;
}

// The control points of the polynomial that a part is.
std::vector<seen_point> controls_of(const spline *curve, const curve_part &part, const vector from) {
    vector controls[4];
    get_segment_controls(curve, part.knot, controls);
    std::vector<seen_point> seen;
    for (const vector &control : controls)
        seen.push_back({control[0] - from[0], control[1] - from[1], control[2] - from[2], 1});
    return seen;
}

// A periodic curve goes on at its start.
int wrapped_index(int index, int count) {
    return (index % count + count) % count;
}

std::vector<curve_part> parts_of(const b_spline *curve, const vector point) {
    const double *knots = curve->knots;
    const int last = xar_count_func(&knots) - 1, points = xar_count_func(&curve->ctrl_pts), degree = curve->degree;
    std::vector<curve_part> parts;
    const bool is_periodic = is_periodic_b_spline(curve);
    for (int i = 0; i < last && points > 0; ++i) {
        const double range = knots[last] - knots[0];
        if (!(knots[i + 1] - knots[i] > get_param_tol(range))) continue;
        outline box;
        for (int k = i - degree; k <= i; ++k) {
            const int index = wrapped_index(k, points);
            vector control;
            scvec(curve->weights ? 1 / curve->weights[index] : 1, curve->ctrl_pts[index], control);
            update_box(box, control, k == i - degree);
        }
        const bool is_held = is_periodic || (i >= degree && i < points); // not before the first full span
        parts.push_back({i, (knots[i] - knots[0]) / range, (knots[i + 1] - knots[0]) / range,
                         is_held ? distance_from_box(point, box) : 0});
    }
    return parts;
}

// De Boor's triangle gives a control point of a part, when its start and its end take turns as the parameter.
std::vector<seen_point> controls_of(const b_spline *curve, const curve_part &part, const vector from) {
    const int degree = curve->degree, points = xar_count_func(&curve->ctrl_pts),
              spans = xar_count_func(&curve->knots) - 1;
    const bool is_periodic = is_periodic_b_spline(curve);
    const int first = is_periodic ? part.knot - degree : std::clamp(part.knot - degree, 0, spans - 2 * degree - 1);
    const auto knot = [&](int i) {
        if (!is_periodic) return curve->knots[i];
        const int index = wrapped_index(i, spans);
        return curve->knots[index] + (i - index) / spans * (curve->knots[spans] - curve->knots[0]);
    };
    std::vector<seen_point> span(degree + 1), used, seen;
    for (int i = 0; i <= degree; ++i) {
        const int index = wrapped_index(first + i, points);
        const double weight = curve->weights ? curve->weights[index] : 1;
        move_point(curve->ctrl_pts[index], -weight, from, span[i].data());
        span[i][3] = weight;
    }
    for (int ends = 0; ends <= degree; ++ends) {
        used = span;
        for (int level = 1; level <= degree; ++level)
            for (int i = 0; i <= degree - level; ++i) {
                const double low = knot(first + i + level), length = knot(first + i + degree + 1) - low;
                const double u = knot(level <= ends ? part.knot + 1 : part.knot);
                used[i] = drawn_together(used[i], used[i + 1], length > 0 ? (u - low) / length : 0);
            }
        seen.push_back(used[0]);
    }
    return seen;
}

// f of a part, times a positive factor: its Bernstein coefficients, and how large one may be by rounding alone.
class foot_polynomial {
public:
    // In a product, coefficients that are multiplied by their binomials are simply multiplied with each other.
    explicit foot_polynomial(const std::vector<seen_point> &controls) {
        const int degree = static_cast<int>(controls.size()) - 1;
        std::vector<seen_point> ways = multiplied(controls), steps(degree);
        double farthest = 0, longest = 0, heaviest = 0;
        bool is_rational = false;
        for (int i = 0; i < degree; ++i) {
            for (int k = 0; k < 4; ++k)
                steps[i][k] = controls[i + 1][k] - controls[i][k];
            is_rational = is_rational || steps[i][3] != 0;
        }
        for (const seen_point &way : controls) {
            farthest = std::max(farthest, vector_length(way.data()));
            heaviest = std::max(heaviest, std::fabs(way[3]));
        }
        for (const seen_point &step : steps)
            longest = std::max(longest, heaviest * vector_length(step.data()) + farthest * std::fabs(step[3]));
        noise = 1e-14 * farthest * longest;

        steps = multiplied(steps);
        if (is_rational) { // the derivative of a quotient
            std::vector<seen_point> slopes(2 * degree);
            for (int i = 0; i <= degree; ++i)
                for (int j = 0; j < degree; ++j)
                    for (int k = 0; k < 3; ++k)
                        slopes[i + j][k] += ways[i][3] * steps[j][k] - steps[j][3] * ways[i][k];
            steps = std::move(slopes);
        }
        coefficients.resize(degree + steps.size());
        for (std::size_t i = 0; i < ways.size(); ++i)
            for (std::size_t j = 0; j < steps.size(); ++j)
                coefficients[i + j] += dot(ways[i].data(), steps[j].data());
        double binomial = 1;
        const double last = static_cast<double>(coefficients.size()) - 1;
        for (double k = 0; double &coefficient : coefficients) {
            coefficient /= binomial;
            binomial *= (last - k) / (k + 1);
            ++k;
        }
    }

    // How often the coefficients change their sign, and the first and the last one that have a sign.
    struct signs {
        int changes;
        double first, last;
    };
    signs get_signs() const {
        signs found = {0, 0, 0};
        for (const double coefficient : coefficients) {
            if (std::fabs(coefficient) <= noise) continue;
            found.changes += found.last * coefficient < 0;
            if (found.first == 0) found.first = coefficient;
            found.last = coefficient;
        }
        return found;
    }

    // Where a straight line between the ends would be 0. At an end, it is also 0 when the curve stands still there.
    double probable_root() const {
        const double part = coefficients.front() / (coefficients.front() - coefficients.back());
        return part > 0.01 && part < 0.99 ? part : 0.5;
    }

    // Keeps the first half, and returns the second one.
    foot_polynomial halve() {
        foot_polynomial second = *this;
        const std::size_t last = coefficients.size() - 1;
        for (std::size_t level = 0; level <= last; ++level) {
            coefficients[level] = second.coefficients[0];
            for (std::size_t i = 0; i < last - level; ++i)
                second.coefficients[i] = (second.coefficients[i] + second.coefficients[i + 1]) / 2;
        }
        return second;
    }

private:
    static std::vector<seen_point> multiplied(std::vector<seen_point> all) {
        double binomial = 1;
        const double last = static_cast<double>(all.size()) - 1;
        for (double i = 0; seen_point & one : all) {
            for (double &value : one)
                value *= binomial;
            binomial *= (last - i) / (i + 1);
            ++i;
        }
        return all;
    }

    std::vector<double> coefficients;
    double noise;
};

struct foot_sample : foot_equation {
    double t;
    foot_sample(const perpendicular &of, double at) : foot_equation(of, at, 3), t(at) {}

    // The sign of f just behind (1) or before (-1) this place.
    double sign(int way) const { return is_solved() ? way * slope : value; }
};

// Feet are known exactly. The places between them, such as corners, count only where they are clearly nearer.
constexpr double same_distance = 1e-12;

void keep_foot(const foot &found, foot *best) {
    if (found.distance <= best->distance * (1 + same_distance)) *best = found;
}

// Of equally near ones, the first counts.
void keep_nearer(const foot &found, foot *best) {
    if (found.distance < best->distance * (1 - same_distance)) *best = found;
}

// Returns the distance of the place. It is kept only when the curve doesn't come nearer beside it.
double keep_place(const perpendicular &search, double t, foot *best) {
    constexpr double beside = 1e-5;
    const auto is_nearer = [&](double at, double distance, foot *found) {
        return !finish(search, at, found) && found->distance < distance * (1 - same_distance);
    };
    foot found, other;
    if (is_nearer(t, best->distance, &found) && !is_nearer(t - beside, found.distance, &other) &&
        !is_nearer(t + beside, found.distance, &other))
        *best = found;
    return found.distance;
}

// The parameter of a place that the stored geometry has at u.
double param_of(const entity *e, double u) {
    return turned_param(e, entity_b_spline(e) ? even_bspline_param(entity_as<b_spline>(e), u) : u);
}

// Searches a part of a free curve between two of its parameters, as they are stored.
void search_polynomial(const perpendicular &search, foot_polynomial f, double low, double high, int halvings,
                       foot *best) {
    const foot_polynomial::signs seen = f.get_signs();
    if (!seen.changes) return;
    const entity *e = search.curve;
    const auto keep_foot_near = [&](double start) {
        const auto [from, to] = std::minmax({param_of(e, low), param_of(e, high)});
        foot found;
        if (!foot_between(search, from, param_of(e, start), to, &found)) keep_foot(found, best);
    };
    if (seen.changes == 1) {
        if (seen.last > 0) keep_foot_near(std::lerp(low, high, f.probable_root())); // else it is the farthest place
        return;
    }
    const double middle = (low + high) / 2;
    if (!halvings) return keep_foot_near(middle);
    const foot_polynomial second = f.halve();
    // Where f is nothing but rounding around the middle, as at a cusp, neither half shows that it changes there.
    if (f.get_signs().last < 0 && second.get_signs().first > 0) keep_foot_near(middle);
    search_polynomial(search, std::move(f), low, middle, halvings - 1, best);
    search_polynomial(search, second, middle, high, halvings - 1, best);
}

template <class Curve> void search_free_curve(const perpendicular &search, const Curve *curve, foot *best) {
    constexpr int most_halvings = 30;
    std::vector<curve_part> parts = parts_of(curve, search.point);
    std::ranges::sort(parts, {}, &curve_part::nearest);
    double bound = std::numeric_limits<double>::infinity(); // the curve comes as near as that
    for (const curve_part &part : parts) {
        if (!(part.nearest <= std::min(best->distance, bound))) break;
        const foot_polynomial f(controls_of(curve, part, search.point));
        search_polynomial(search, f, part.start, part.end, most_halvings, best);
        for (const double knot : {part.start, part.end})
            if ((knot > 0 && knot < 1) || curve->kind == spline_periodic)
                bound = std::min(bound, keep_place(search, param_of(search.curve, knot), best));
    }
}

// Places of a conic, by its own parameter u: between two neighbouring ones it has one foot at most, however slender it
// is. f is 0 where the equations below hold, and there their left sides turn back. What isn't a number is no place.
std::vector<double> turns_of_conic(const conic *curve, const vector point) {
    constexpr double half_turn = std::numbers::pi;
    const double a = curve->a, b = curve->b;
    vector x_axis, y_axis, way;
    get_vectors(curve->system, x_axis, y_axis, nullptr, nullptr);
    vsub3(point, curve->system + 9, way);
    const double x = dot(way, x_axis), y = dot(way, y_axis);
    switch (base_type(curve)) {
    case ent_ellipse: { // a x / cos u - b y / sin u = a^2 - b^2, in each quarter
        const double turn = std::atan2(-std::cbrt(b * y), std::cbrt(a * x));
        return {0, half_turn / 2, half_turn, -half_turn / 2, turn, turn + half_turn};
    }
    case ent_parabola: { // 2 a^2 u^3 + (1 - 2 a y) u = x
        const double turn = std::sqrt((2 * a * y - 1) / 6) / a;
        return {-turn, turn};
    }
    default: { // (a^2 + b^2) tan u - a x sin u = b y
        const double turn = std::acos(std::cbrt((a * a + b * b) / (a * x)));
        return {-turn, turn};
    }
    }
}

std::vector<double> places_between_feet(const perpendicular &search) {
    const entity *e = sampled_curve(search.curve);
    std::vector<double> places = {0, 1};
    if (is_conic(e)) {
        const conic *curve = entity_as<conic>(e);
        for (const double u : turns_of_conic(curve, search.point)) {
            const double near = is_ellipse(e) ? angle_near_middle(u, curve->start, curve->end) : u;
            const double t = (near - curve->start) / (curve->end - curve->start);
            if (t > 0 && t < 1) places.push_back(turned_param(e, t));
        }
    }
    if (!is_conic(e) || base_type(e) == ent_hyperbola) // whose axes may be oblique
        for (const smooth_piece &piece : get_smooth_pieces(e))
            for (int i = 0; i < piece.steps; ++i)
                places.push_back(piece.place(i));
    std::ranges::sort(places);
    return places;
}

// f is below 0 before every near foot and above 0 behind it.
void search_samples(const perpendicular &search, foot *best) {
    const std::vector<double> places = places_between_feet(search);
    foot_sample before(search, places[0]);
    for (const double t : places) {
        const foot_sample now(search, t);
        foot found;
        if (now.is_solved() && !finish(search, t, &found)) keep_nearer(found, best);
        if (before.sign(1) < 0 && now.sign(-1) > 0 && !foot_between(search, before.t, (before.t + t) / 2, t, &found))
            keep_nearer(found, best);
        before = now;
    }
}

// A damaged curve has no spans.
bool has_polynomials(const b_spline *curve) {
    vector start;
    return !eval_b_spline(curve, 0, 1, start, nullptr, nullptr, nullptr);
}

// Whether a curve that moves elsewhere comes to rest at a place, which then is a foot for every point.
bool stands_still(const perpendicular &search, double t) {
    const double usual = foot_equation(search, 0.5, 3).speed_squared;
    return foot_equation(search, t, 3).speed_squared < 1e-18 * usual;
}

int nearest_foot_on_curve(const perpendicular &search, foot *best) {
    const entity *e = search.curve;
    if (entity_spline(e))
        search_free_curve(search, entity_as<spline>(e), best);
    else if (entity_b_spline(e) && has_polynomials(entity_as<b_spline>(e)))
        search_free_curve(search, entity_as<b_spline>(e), best);
    else
        search_samples(search, best);

    // Where an end is nearer than any foot, there may be one on the extension.
    int code = ent_not_found;
    for (const double end : {0., 1.}) {
        foot at_end, beyond;
        if (finish(search, end, &at_end) || !at_end.is_nearer_than(*best)) continue;
        if (stands_still(search, end)) {
            *best = at_end;
            continue;
        }
        double start = end;
        if (is_ellipse(e)) ellipse_ent_param(entity_as<conic>(e), search.point, &start); // it may be far round
        code = foot_near(search, start, &beyond);
        if (!code && beyond.is_nearer_than(*best)) *best = beyond;
    }
    return std::isfinite(best->distance) ? ent_ok : code;
}

// At which ends a curve goes on, so that there are feet beyond them.
struct open_ends {
    bool at_start = true, at_end = true;
    open_ends turned(bool is_turned) const { return is_turned ? open_ends{at_end, at_start} : *this; }
};

// A curve of pieces, which have equal shares of its parameter. foot_in(i) is the parameter in piece i; where it lies
// beyond the piece, the corner is the nearest point. The ends are those of the stored geometry.
template <class FootIn>
int nearest_foot_of_pieces(const perpendicular &search, int count, open_ends ends, FootIn foot_in, foot *best) {
    constexpr double unbounded = std::numeric_limits<double>::infinity();
    foot nearest;
    int code = ent_impossible;
    for (int i = 0; i < count; ++i) {
        const double low = i == 0 && ends.at_start ? -unbounded : 0,
                     high = i == count - 1 && ends.at_end ? unbounded : 1;
        const double within = std::clamp(foot_in(i), low, high);
        foot found;
        if (finish(search, turned_param(search.curve, (i + within) / count), &found)) continue;
        code = ent_ok;
        if (found.is_nearer_than(nearest)) *best = nearest = found;
    }
    return code;
}

int nearest_foot(const perpendicular &search, open_ends ends, foot *best);

// The parameter along a member of a composite curve, whose ends are those in that direction. A joint may be nearer than
// any foot.
double foot_on_member(const compcrv_member &member, const vector point, open_ends ends) {
    const bool is_turned = member.direction == -1;
    const perpendicular search = {member.curve, point};
    const open_ends own = ends.turned(is_turned);
    foot best, corner;
    const bool has_foot = !nearest_foot(search, own, &best);
    for (const bool at_end : {false, true}) {
        const bool goes_on = at_end ? own.at_end : own.at_start;
        if (goes_on && has_foot) continue;
        if (!finish(search, at_end ? 1 : 0, &corner) && corner.distance < best.distance) best = corner;
    }
    return is_turned ? 1 - best.t : best.t;
}

int nearest_foot(const perpendicular &search, open_ends ends, foot *best) {
    const entity *e = search.curve;
    const open_ends stored = ends.turned(e->flip == -1);
    if (base_type(e) == ent_polyline) {
        const vector *points = entity_as<polyline_ent>(e)->points;
        const auto foot_on_edge = [&](int i) {
            vector edge, way;
            vsub3(points[i + 1], points[i], edge);
            vsub3(search.point, points[i], way);
            const double length_squared = dot(edge, edge);
            return length_squared > 0 ? dot(way, edge) / length_squared : 0;
        };
        return nearest_foot_of_pieces(search, entity_point_count(e) - 1, stored, foot_on_edge, best);
    }
    if (base_type(e) == ent_compcrv) {
        const compcrv *curve = entity_as<compcrv>(e);
        const int count = xar_count_func(&curve->members);
        const open_ends own = {stored.at_start && !curve->closed, stored.at_end && !curve->closed};
        const auto foot_in = [&](int i) {
            return foot_on_member(curve->members[i], search.point,
                                  {i == 0 && own.at_start, i == count - 1 && own.at_end});
        };
        return nearest_foot_of_pieces(search, count, own, foot_in, best);
    }
    return nearest_foot_on_curve(search, best);
}

} // namespace

int normal_to_entity(const entity *e, const vector point, const double *start, double *t, double *distance) {
    const perpendicular search = {e, point};
    foot found;
    if (const int code = start ? foot_near(search, *start, &found) : nearest_foot(search, {}, &found)) return code;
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
