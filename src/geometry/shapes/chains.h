// Entities that join end to end. An end is 0 for the start and 1 for the end of an entity.
#pragma once
#include "geometry/entity.h"

// 1, and which ends, when two entities meet within the tolerance.
int connected_entities(const entity *a, const entity *b, double tolerance, int *end_of_a, int *end_of_b);

// 0 when a list is a chain, and with closed also returns to its start. 26 when an entity doesn't meet its predecessor,
// 25 when it meets it at an end that is taken, 23 when the chain doesn't close.
int ents_form_loop(const entity *first, double tolerance, int closed);
