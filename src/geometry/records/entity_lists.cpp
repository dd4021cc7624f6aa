/*
 * Links, splits, searches and renumbers lists of entities. The entities carry the links
 * themselves, so these functions only rewrite pointers; they release nothing, and only
 * replace_entity_with_dummy makes a new entity. link_pair does the linking for most of them, and
 * remove_ent_by_type and reverse_ent_list rebuild their lists one entity at a time through
 * link_entity. Searches from the first entity follow the next links alone, while reversing and
 * stepping back need correct prev links. The functions at the end convert point types and judge
 * the direction of lines.
 */
#include "geometry/records/entity_lists.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/entity_life.h"
#include "geometry/records/entity_types.h"

#include "base/growable_array.h"
#include "math/vectors.h"

#include <cmath>

namespace {

// A point number takes the 16 bits from bit 12 on, above the kind of point in the low byte.
constexpr int point_index_shift = 12, point_index_bits = 0xffff;

// Either side may be null; the other one then becomes the end of its list.
void link_pair(entity *before, entity *after) {
    if (before) before->next = after;
    if (after) after->prev = before;
}

void clear_links(entity *e) {
    e->next = e->prev = nullptr;
}

// The last entity of a chain, whose prev links are set on the way.
entity *complete_chain(entity *e) {
    // The prev link of the entity it starts from isn't touched; that is up to the caller. The
    // chain must end with null.
    for (; e->next; e = e->next)
        e->next->prev = e;
    return e;
}

// Null for the first one, and where the list doesn't hold e.
entity *entity_before(entity *first, const entity *e) {
    while (first && first->next != e)
        first = first->next;
    return first;
}

// Puts the replacement between the neighbours of the old entity.
void take_place(entity *old, entity *replacement) {
    // Both links of the replacement are overwritten, with null where the old entity had no
    // neighbour. The old links are read here, so they can be cleared only afterwards. Pointers to
    // the ends of the list are the caller's business.
    link_pair(old->prev, replacement);
    link_pair(replacement, old->next);
    clear_links(old);
}

} // namespace

// Without chain the added entity is cut off from those behind it, so a caller that walks the old
// list must fetch the next one before the call.
void link_entity(entity **first, entity **last, entity *added, int chain) {
    if (!added) return;
    entity *end = added;
    if (chain)
        end = complete_chain(added);
    else
        added->next = nullptr;
    // An empty list is known by its first pointer alone; last isn't read then and may hold
    // anything.
    if (*first)
        link_pair(*last, added);
    else {
        *first = added;
        // A chain that was taken from the middle of another list would otherwise still point back
        // into it.
        added->prev = nullptr;
    }
    *last = end;
}

void link_entity_insert(entity *after, entity *added, int chain) {
    if (!after || !added) return;
    entity *end = chain ? complete_chain(added) : added;
    // Must come before the next line, which overwrites after->next. A caller that holds a pointer
    // to the last entity has to move it when after was the last one.
    link_pair(end, after->next);
    link_pair(after, added);
}

// With A, B and the other list C, D, the result is A, B, C, D with at_end and C, D, A, B without.
// Only the seam is linked, so other_last must really be the end of the other list.
void link_entity_lists(entity **first, entity **last, entity *other_first, entity *other_last, int at_end) {
    if (!other_first) return;
    if (!*first) {
        *first = other_first;
        *last = other_last;
    } else if (at_end) {
        link_pair(*last, other_first);
        *last = other_last;
    } else {
        link_pair(other_last, *first);
        *first = other_first;
    }
}

// Empty lists in the array are skipped. The array isn't changed, so its later entries then point
// into the middle of the joined list.
void ent_list_arr_to_list(entity *const *heads, entity **first, entity **last) {
    entity *joined = nullptr, *end = nullptr;
    for (entity *head : xar_elements(heads)) {
        entity *head_end;
        get_last_entity(head, &head_end);
        link_entity_lists(&joined, &end, head, head_end, 1);
    }
    if (first) *first = joined;
    if (last) *last = end;
}

void ent_list_to_arr(entity *first, entity ***array) {
    for (entity *e = first; e; e = e->next)
        xar_alloc_or_append(array, 1, 10, &e);
}

int unlink_entity(entity **first, entity **last, entity *removed) {
    if (!removed) return ent_not_found;
    // Walks the list instead of using the prev link, which also proves that the entity is in it.
    // Null means the first entity or one that isn't there; the next line tells them apart.
    entity *before = removed == *first ? nullptr : entity_before(*first, removed);
    if (!before && removed != *first) return ent_not_found;
    if (before)
        before->next = removed->next;
    else
        *first = removed->next;
    if (removed->next) removed->next->prev = before;
    if (last && *last == removed) *last = before;
    clear_links(removed);
    return 0;
}

void remove_ent_by_type(entity **list, int base_type, entity **removed) {
    entity *kept = nullptr, *last_kept = nullptr, *last_removed = nullptr, *next;
    *removed = nullptr;
    for (entity *e = *list; e; e = next) {
        // link_entity clears the next link, so it is fetched first.
        next = e->next;
        if (get_entity_geom_type(e) == base_type)
            link_entity(removed, &last_removed, e, 0);
        else
            link_entity(&kept, &last_kept, e, 0);
    }
    *list = kept;
}

// Has no access to the ends of the list: a caller that holds pointers to the first or last entity
// must adjust them.
void replace_ent(entity *old, entity *replacement) {
    take_place(old, replacement);
    replacement->id = old->id;
    old->id = -1;
}

int replace_entity(entity **first, entity **last, entity *old, entity *replacement) {
    // Worked out first, because the lines below change both pointers and the links of the old
    // entity.
    const bool wrong_end = (!old->prev && *first != old) || (!old->next && *last != old);
    if (*first == old) *first = replacement;
    if (*last == old) *last = replacement;
    take_place(old, replacement);
    return wrong_end ? ent_invalid : 0;
}

entity *replace_entity_with_dummy(entity **first, entity **last, entity *old) {
    entity *dummy = make_entity<entity>(ent_dummy);
    dummy->next = old->next;
    dummy->prev = old->prev;
    // replace_entity moves no ids, so the dummy gets its id here. The old entity keeps its own,
    // unlike in replace_ent.
    dummy->id = old->id;
    replace_entity(first, last, old, dummy);
    return dummy;
}

void get_first_entity(entity *e, entity **first) {
    while (e && e->prev)
        e = e->prev;
    *first = e;
}

void get_last_entity(entity *e, entity **last) {
    while (e && e->next)
        e = e->next;
    *last = e;
}

// Goes round: a single entity is its own next one. A loop must therefore stop at the entity it
// began with, since null comes only for null.
void get_next_ent(entity *e, entity **next) {
    if (e && e->next)
        *next = e->next;
    else
        get_first_entity(e, next);
}

void get_prev_ent(entity *e, entity **previous) {
    if (e && e->prev)
        *previous = e->prev;
    else
        get_last_entity(e, previous);
}

// In a list of three, 3 finds the last entity and 4 gives null.
int get_nth_ent(entity *first, int n, entity **found) {
    for (; first && n > 1; --n)
        first = first->next;
    *found = first;
    return 0;
}

entity *search_entity_list(entity *first, int id) {
    entity *found, *previous;
    sel_ent_byid(first, id, &found, &previous);
    return found;
}

int sel_ent_byid(entity *first, int id, entity **found, entity **previous) {
    *previous = nullptr;
    // The step of the loop also runs for skipped entities, so previous is the direct neighbour,
    // even if that is a text.
    for (entity *e = first; e; *previous = e, e = e->next) {
        if (e->id != id || get_entity_geom_type(e) == ent_text) continue;
        *found = e;
        return 0;
    }
    *found = *previous = nullptr;
    return ent_not_found;
}

// Walks both lists in step. The result is null when the first list doesn't hold e, and when the
// other list is too short.
int get_equivalent_entity(entity *list, const entity *e, entity *other_list, entity **found) {
    for (; list && list != e && other_list; list = list->next)
        other_list = other_list->next;
    *found = list ? other_list : nullptr;
    return 0;
}

int get_equiv_entity_mask(int mask, entity *list, const entity *e, entity *other_list, entity **found) {
    int before = 0;
    for (; list && list != e; list = list->next)
        before += (list->type & mask) != 0;
    *found = nullptr;
    if (!list) return 0;
    for (; other_list; other_list = other_list->next) {
        // Entities outside the mask don't use up the count. If one matching entity stands before
        // e, the first match here is skipped and the second is taken.
        if (!(other_list->type & mask) || before-- > 0) continue;
        *found = other_list;
        break;
    }
    return 0;
}

// Texts use up numbers as well, although searches skip them: line, text, line get 0, 1, 2, and no
// search finds 1.
void assign_ent_ids_from(entity *first, int start) {
    for (; first; first = first->next)
        first->id = start++;
}

void assign_ent_ids(entity *first) {
    assign_ent_ids_from(first, 0);
}

void assign_ent_id(entity *e, const entity *previous) {
    e->id = previous ? previous->id + 1 : 0;
}

int get_entity_id(const entity *e) {
    return e && e->type != ent_text ? e->id : -1;
}

void reset_ent_gen_info(entity *e) {
    if (get_ent_info(e)->geometry_class != class_compcrv) {
        // Without a style the bytes may mean something else, as in a text, and must stay.
        if (entity_has_style(e)) e->gen_info = {};
        return;
    }
    for (const compcrv_member &member : xar_elements(entity_as<compcrv>(e)->members))
        if (member.owned && member.curve) reset_ent_gen_info(member.curve);
}

void reset_ents_gen_info(entity *first) {
    for (; first; first = first->next)
        reset_ent_gen_info(first);
}

// Walks from last along the prev links, so these must be right; the old value of first isn't used.
// Each prev link is fetched before link_entity overwrites it.
void reverse_ent_list(entity **first, entity **last) {
    entity *old_last = *last, *new_last = nullptr, *before;
    *first = nullptr;
    for (entity *e = old_last; e; e = before) {
        before = e->prev;
        put_entity_flip(e, -get_entity_flip(e));
        link_entity(first, &new_last, e, 0);
    }
    *last = new_last;
}

// Whatever isn't exactly the start or the middle gives 1, also a center point or a type that
// carries a point number.
double point_type_to_param(int type) {
    return type == start_point ? 0 : type == middle_point ? 0.5 : 1;
}

int param_to_point_type(double parameter) {
    if (parameter == 0) return start_point;
    if (parameter == 0.5) return middle_point;
    return parameter == 1 ? end_point : other_point;
}

void get_pnt_idx_from_pnt_type(int type, int *index) {
    *index = type >> point_index_shift & point_index_bits;
}

void get_pnt_idx_mask(int index, int *type) {
    *type = (index & point_index_bits) << point_index_shift;
}

// 0x3001 is a start point with the number 3 and counts; a plain start point has the number 0 and
// doesn't.
int is_interp_spline_pnt(int type) {
    int index;
    get_pnt_idx_from_pnt_type(type, &index);
    return (type & 0xff) == start_point && index > 0;
}

// A flipped line starts at its stored end 2, so its start (1) is written there and its end (2)
// into end 1.
const double *set_line_end(entity *line, int end, const vector point) {
    const bool flipped = line->flip < 0;
    if ((end == 1 && !flipped) || (end == 2 && flipped))
        put_entity_end1(line, point);
    else
        put_entity_end2(line, point);
    return point;
}

int get_ent_dx_dy(const entity *e, double *dx, double *dy) {
    // An end that the entity doesn't deliver stays at zero. The z coordinates aren't compared, and
    // ends that coincide give ent_trouble too.
    vector end1 = {}, end2 = {};
    get_data_from_entity(e, column_end1, end1, sizeof(vector));
    get_data_from_entity(e, column_end2, end2, sizeof(vector));
    *dx = std::fabs(end2[0] - end1[0]);
    *dy = std::fabs(end2[1] - end1[1]);
    return *dx == 0 && *dy == 0 ? ent_trouble : ent_ok;
}

int is_line_horiz(const entity *line) {
    double dx, dy;
    get_ent_dx_dy(line, &dx, &dy);
    // The first test also keeps a vertical line from dividing by zero. The quotient is a slope,
    // which for such small angles equals the angle.
    return dx != 0 && dy / dx < math_angle_tolerance;
}

int line_orient_low(double dx, double dy, double tolerance) {
    constexpr double straight = 0.122173; // 7 degrees
    // At this length a line at 7 degrees is off by just the tolerance, so both rules meet there.
    // With a tolerance of 1 the limit is about 8.2: an extent of 5 by 0.5 is horizontal by its
    // angle, while 100 by 2 is inclined by its offset. Both extents must not be negative. No
    // extent at all counts as horizontal.
    const bool is_short = std::hypot(dx, dy) <= tolerance / std::sin(straight);
    if (is_short ? std::atan2(dy, dx) < straight : dy < tolerance) return horizontal_line;
    if (is_short ? std::atan2(dx, dy) < straight : dx < tolerance) return vertical_line;
    return inclined_line;
}
