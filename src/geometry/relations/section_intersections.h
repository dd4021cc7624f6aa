// Where sections meet: one section and another, or a section and itself. Touches where one entity continues the other
// don't count there.
#pragma once
#include "geometry/relations/joints.h"

struct sec_ixpoint {
    vector point;
    double first_param, second_param;
    const entity *first, *second;
    section_node *first_node, *second_node;
    int end_kind; // intersection_end
};
struct sec_self_ixpoint {
    int first_id, second_id;
    double first_param, second_param;
};

// Collect into a growable array, which stays null when nothing is found, and return its count.
int sec_x_sec(const section *first, const section *second, double tolerance, sec_ixpoint **found);
int sec_x_self(const section *all, double tolerance, sec_self_ixpoint **found);
