#include "geometry/relations/joints.h"
#include "geometry/curves/evaluation.h"

#include <algorithm>

namespace {

// The entity that continues this one in its node, where the last one is followed by the first. Points don't count.
const entity *next_in_node(const section_node *node, const entity *e) {
    const entity *next = e;
    do {
        next = next->next ? next->next : node && node->first ? node->first : e;
    } while (next != e && next->type == ent_point);
    return next;
}

section_node *next_node(const section *all, const section_node *node) {
    return node->next == all->first ? nullptr : node->next;
}

} // namespace

int finite_get_next_ent(const section *all, section_node **node, entity **e) {
    if (*node && *e && (*e)->next && (*e)->next != (*node)->first) {
        *e = (*e)->next;
        return ent_ok;
    }
    section_node *next = *node ? next_node(all, *node) : all->first;
    while (next && !next->first)
        next = next_node(all, next);
    if (!next) return ent_not_found;
    *node = next;
    *e = next->first;
    return ent_ok;
}

int check_ipoint(const section_node *first_node, const section_node *second_node, const entity *first,
                 const entity *second, const param_pair params, double tolerance, int joints, int *end_kind) {
    const double eps[2] = {get_ent_param_eps(first, params[0], tolerance),
                           get_ent_param_eps(second, params[1], tolerance)};
    const auto at = [&](int which, int side) { return is_end(params[which], eps[which], side); };
    for (int i = 0; i < 2; ++i)
        if (!(params[i] >= -eps[i] && params[i] <= 1 + eps[i])) return ent_impossible;
    if (end_kind) *end_kind = (at(0, 1) || at(0, -1) ? end_of_first : 0) | (at(1, 1) || at(1, -1) ? end_of_second : 0);
    if (!joints) return ent_ok;

    const bool second_follows = next_in_node(first_node, first) == second && at(0, 1) && at(1, -1);
    const bool first_follows = next_in_node(second_node, second) == first && at(0, -1) && at(1, 1);
    const bool is_one_place = first == second && std::fabs(params[1] - params[0]) < eps[0];
    return second_follows || first_follows || is_one_place ? ent_impossible : ent_ok;
}

int is_end(double t, double param_tolerance, int side) {
    return side == 1 ? t > 1 - param_tolerance : t < param_tolerance;
}

double get_ent_param_eps(const entity *e, double t, double tolerance) {
    vector first;
    eval_section_entity(e, t, nullptr, first, nullptr);
    return tolerance / std::max(vector_length(first), math_zero_length);
}
