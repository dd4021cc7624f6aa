// Where sections meet, which are lists of lists of entities: one section and another, or a section and itself. Touches
// where one entity continues the other don't count there.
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

struct sec_ixpoint {
    vector point;
    double first_param, second_param;
    entity *first, *second;
    section_node *first_node, *second_node;
    int end_kind; // 1 when it is an end of the first entity, 2 when it is one of the second, or both
};
struct sec_self_ixpoint {
    int first_id, second_id;
    double first_param, second_param;
};

// Collect into a growable array, which stays null when nothing is found, and return its count.
int sec_x_sec(const section *first, const section *second, double tolerance, sec_ixpoint **found);
int sec_x_self(const section *all, double tolerance, sec_self_ixpoint **found);

// 0 to keep an intersection, 26 to drop it: beyond an end, or with joints, where the entities are joined.
int check_ipoint(const section_node *first_node, const section_node *second_node, const entity *first,
                 const entity *second, const param_pair params, double tolerance, int joints, int *end_kind);
int is_end(double t, double param_tolerance, int side); // of the end (1) or the start (-1)

// The distance tolerance as one of the parameter at t.
double get_ent_param_eps(const entity *e, double t, double tolerance);

// Walks all entities of a section; begin with two nulls. 4 when there are no more.
int finite_get_next_ent(const section *all, section_node **node, entity **e);
