// The boxes that entities cover on the screen under a view matrix; null is no matrix.
#pragma once
#include "geometry/entity.h"

void init_view_outline(outline box); // makes it empty

// Widen the box; with start it is emptied first. 0, or the code of what has no box.
int entity_view_outline(const entity *e, const matrix4 m, int start, outline box);
int gen_entity_view_outline(const entity *e, const matrix4 m, outline box); // by samples
int arc_view_outline(const entity *e, const matrix4 m, outline box);        // 52 for other types

// A list. Points and coordinate systems count when their flag is set.
int sec_view_outline(const entity *first, const matrix4 m, int start, outline box, int points, int csyses);
int cosmetic_ent_view_outline(const entity *e, const matrix4 m, int start, outline box, int points, int csyses);

// Whether cosmetic entities have boxes, 1 at first. Setting it returns what it was.
int outline_handle_cosmetic_ents();
int outline_set_handle_cosm_ents(int flag);
