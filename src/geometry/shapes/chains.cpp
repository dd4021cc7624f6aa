/*
 * Checks whether listed entities join end to end, by comparing evaluated end points while walking
 * the list and remembering which end of the chain is still free.
 */
#include "geometry/shapes/chains.h"
#include "base/sorting.h"
#include "geometry/curves/evaluation.h"
#include "geometry/records/type_table.h"

namespace {

bool meet(const entity *a, int end_of_a, const entity *b, int end_of_b, double tolerance) {
    vector p, q;
    eval_section_entity(a, end_of_a, p, nullptr, nullptr);
    eval_section_entity(b, end_of_b, q, nullptr, nullptr);
    return compare_xyz_points(p, q, tolerance) == 0;
}

} // namespace

int connected_entities(const entity *a, const entity *b, double tolerance, int *end_of_a, int *end_of_b) {
    for (const entity *e : {a, b})
        if (!(get_ent_info(e)->properties & ent_has_open_ends)) return 0;
    // The first matching pair wins, in the order 0-0, 0-1, 1-0, 1-1, so entities that meet at both
    // ends report one joint.
    for (const int i : {0, 1})
        for (const int k : {0, 1})
            if (meet(a, i, b, k, tolerance)) {
                *end_of_a = i;
                *end_of_b = k;
                return 1;
            }
    return 0;
}

int ents_form_loop(const entity *first, double tolerance, int closed) {
    if (!first) return ent_impossible;
    int start = 0, end = 1, at_last, at_next; // start is the free end of the first entity, end that of the last one
    const entity *last = first;
    for (; last->next; last = last->next) {
        const entity *next = last->next;
        if (!connected_entities(last, next, tolerance, &at_last, &at_next)) return ent_impossible;
        // The first joint decides which way the first entity runs; each later entity has to touch
        // the free end of its predecessor.
        if (last == first)
            start = 1 - at_last;
        else if (meet(last, end, next, 0, tolerance))
            at_next = 0;
        else if (meet(last, end, next, 1, tolerance))
            at_next = 1;
        else
            return ent_invalid;
        end = 1 - at_next;
    }
    if (!closed || meet(last, end, first, start, tolerance)) return ent_ok;
    const bool is_long = first->next && first->next->next;
    // Two entities touch at their shared joint anyway, so only from three on does a touch at a
    // taken end count as ent_invalid.
    return is_long && connected_entities(last, first, tolerance, &at_last, &at_next) ? ent_invalid : ent_not_closed;
}
