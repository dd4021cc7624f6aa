#include "geometry/relations/ordered_intersections.h"
#include "base/growable_array.h"
#include "geometry/curves/arcs.h"
#include "geometry/relations/intersections.h"
#include "geometry/relations/joints.h"
#include "geometry/relations/result_arrays.h"

namespace {

// What counts from a start parameter on, and in which order.
struct param_order {
    double start;
    int direction;
    double tolerance;
    bool reject_start;

    bool is_rejected(double t) const {
        return (reject_start && std::fabs(t - start) < tolerance) || direction * (t - start) < -tolerance;
    }
};

int compare_in_order(double a, double b, const void *word) {
    const param_order &order = *static_cast<const param_order *>(word);
    const bool a_is_rejected = order.is_rejected(a), b_is_rejected = order.is_rejected(b);
    if (a_is_rejected != b_is_rejected) return a_is_rejected ? 1 : -1;
    const double from_a = std::fabs(a - order.start), from_b = std::fabs(b - order.start);
    const bool both_at_start = from_a < order.tolerance && from_b < order.tolerance;
    const double difference = !order.direction || both_at_start ? from_a - from_b : (a - b) * order.direction;
    return (difference > 0) - (difference < 0);
}

} // namespace

int find_all_given_ent_xsects(const entity *e, double t0, int direction, const entity *other, double tolerance,
                              vector **points, param_pair **pairs, int reject_start, int flags) {
    vector *own_points = nullptr;
    param_pair *own_pairs = nullptr;
    if (!points) points = &own_points;
    if (!pairs) pairs = &own_pairs;
    const result_array new_points(points, 2);
    const result_array new_pairs(pairs, 2);
    const int count = entity_x_entity_low(e, other, tolerance, points, pairs, flags);
    const param_order order = {t0, direction, get_ent_param_eps(e, t0, tolerance), reject_start != 0};

    // The parameters of a closed curve count from just beyond the start, once round.
    double period;
    if (is_periodic_entity(e, &period) && period > math_zero_length) {
        const double to_middle = period / 2 - order.tolerance, middle = t0 + (direction == -1 ? -to_middle : to_middle);
        for (int i = 0; i < count; ++i)
            adjust_mod_period(middle, &(*pairs)[i][0], period);
    }
    sort_ent_intersections(*pairs, *points, 0, compare_in_order, &order);
    int kept = 0;
    while (kept < count && !order.is_rejected((*pairs)[kept][0]))
        ++kept;
    xar_resize(points, kept);
    xar_resize(pairs, kept);
    xar_free(&own_points);
    xar_free(&own_pairs);
    return kept;
}

int find_given_ent_intersection(const entity *e, double t0, int direction, int index, const entity *other,
                                double tolerance, vector point, param_pair params, int reject_start, int flags) {
    vector *points = nullptr;
    param_pair *pairs = nullptr;
    const int count =
        find_all_given_ent_xsects(e, t0, direction, other, tolerance, &points, &pairs, reject_start, flags);
    const bool is_there = index >= 0 && index < count;
    if (is_there) {
        copy_vector(points[index], point);
        copy_vector2(pairs[index], params);
    }
    xar_free(&points);
    xar_free(&pairs);
    return is_there;
}
