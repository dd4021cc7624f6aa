// Sections, which are lists of lists of entities, and where in them one entity continues another.
#pragma once
#include "geometry/entity.h"
#include "geometry/relations/refinement.h"

// Nodes and their entities are lists that end with null or return to their first element.
struct section_node {
    void *words[2]; // belong to the caller, as the other two
    entity *first;
    void *word;
    section_node *next;
};
struct section {
    void *word;
    section_node *first;
};

// Walks all entities of a section; begin with two nulls. 4 when there are no more.
int finite_get_next_ent(const section *all, section_node **node, entity **e);

// What an intersection is at: 1 an end of the first entity, 2 one of the second, 3 both.
enum intersection_end { end_of_first = 1, end_of_second = 2 };

// 0 to keep an intersection, 26 to drop it: beyond an end, or with joints, where the entities are joined. A node may be
// null for an entity on its own; end_kind, unless null, receives an intersection_end.
int check_ipoint(const section_node *first_node, const section_node *second_node, const entity *first,
                 const entity *second, const param_pair params, double tolerance, int joints, int *end_kind);
int is_end(double t, double param_tolerance, int side); // of the end (1) or the start (-1)

// The distance tolerance as one of the parameter at t.
double get_ent_param_eps(const entity *e, double t, double tolerance);
