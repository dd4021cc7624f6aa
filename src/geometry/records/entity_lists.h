// Lists of entities, linked both ways. A list is passed around as its first entity, or as the addresses of the pointers
// to its first and last one; an empty list is null.
#pragma once
#include "geometry/entity.h"

// Building and joining.

// Appends an entity; with chain, also those that follow it. Null changes nothing.
void link_entity(entity **first, entity **last, entity *added, int chain);
void link_entity_insert(entity *after, entity *added, int chain);

// Joins another list to a list: behind it with at_end, else in front. The other list's pointers are no list afterwards.
void link_entity_lists(entity **first, entity **last, entity *other_first, entity *other_last, int at_end);

// One list of all lists that a growable array holds the first entities of. Each output may be null.
void ent_list_arr_to_list(entity *const *heads, entity **first, entity **last);

// Appends the addresses of a list's entities to a growable array, which is made when there is none.
void ent_list_to_arr(entity *first, entity ***array);

// Taking apart.

// Takes an entity out of its list; last may be null. 4 when the list doesn't hold it.
int unlink_entity(entity **first, entity **last, entity *removed);

// Moves all entities of a base type into a list of their own. Both lists keep their order.
void remove_ent_by_type(entity **list, int base_type, entity **removed);

// Puts an entity into the place of another one, which then is in no list and has no id.
void replace_ent(entity *old, entity *replacement);

// The same for a replacement that already has the links of the old entity. 25 when these say that it is the first or
// the last one of a list, and first or last differ; the neighbours are linked all the same.
int replace_entity(entity **first, entity **last, entity *old, entity *replacement);

// Replaces an entity by a new one that only keeps its place and its id. Neither releases the old one.
entity *replace_entity_with_dummy(entity **first, entity **last, entity *old);

// Walking and searching. What isn't there is null.

void get_first_entity(entity *e, entity **first);
void get_last_entity(entity *e, entity **last);
void get_next_ent(entity *e, entity **next);     // of the last one: the first
void get_prev_ent(entity *e, entity **previous); // of the first one: the last

// The nth entity, counted from 1; the first for smaller numbers. Always returns 0.
int get_nth_ent(entity *first, int n, entity **found);

// The first entity with an id. Texts have none. The second call also stores the one before it, and returns 4 when
// there is none.
entity *search_entity_list(entity *first, int id);
int sel_ent_byid(entity *first, int id, entity **found, entity **previous);

// The entity that stands where e stands in another list. With a mask only entities count whose type words share a bit
// with it. Always return 0.
int get_equivalent_entity(entity *list, const entity *e, entity *other_list, entity **found);
int get_equiv_entity_mask(int mask, entity *list, const entity *e, entity *other_list, entity **found);

// Ids and display info.

void assign_ent_ids_from(entity *first, int start);
void assign_ent_ids(entity *first); // from 0
void assign_ent_id(entity *e, const entity *previous);
int get_entity_id(const entity *e); // -1 for null and texts
void reset_ent_gen_info(entity *e); // of a composite curve: that of the members it owns
void reset_ents_gen_info(entity *first);

// Turns a list round, with the direction of each entity that has one. last is the address of the last entity's pointer.
void reverse_ent_list(entity **first, entity **last);

// Point types name a point of an entity: what it is in the low byte, the number of a spline's point from bit 12 on.

enum point_type { start_point = 1, end_point = 2, center_point = 3, other_point = 4, middle_point = 5 };

double point_type_to_param(int type);
int param_to_point_type(double parameter); // compares exactly
void get_pnt_idx_from_pnt_type(int type, int *index);
void get_pnt_idx_mask(int index, int *type);
int is_interp_spline_pnt(int type);

// Lines of drawings.

// Stores the end of a line at which it starts (1) or ends (2), seen in its direction. Returns the point.
const double *set_line_end(entity *line, int end, const vector point);

// The extent of an entity from end to end. 100 when it has none.
int get_ent_dx_dy(const entity *e, double *dx, double *dy);
int is_line_horiz(const entity *line);

// How a reader would call a line of this extent. Of short lines the angle decides, of long ones the offset.
enum line_orientation { horizontal_line = 1, vertical_line = 2, inclined_line = 3 };
int line_orient_low(double dx, double dy, double tolerance);
