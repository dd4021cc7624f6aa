// Vertices: which ends of which entities meet at a point. An end is 1 for the start and 2 for the end of an entity.
// Trouble is reported, and nothing changes then.
#pragma once
#include "geometry/entity.h"

int is_vertex_ent(const entity *e);
int is_vertex_real(const entity *e);
int is_vertex_dummy(const entity *e);
int make_vertex_dummy(entity *vertex, int value); // 1, or 0 when it is no vertex

// Adds an end, unless it is there. The first one gives the vertex its position. 4 unless the vertex is real.
int register_ent_with_vertex(entity *vertex, const entity *e, int end);
int eval_ent_to_vert_pnt(entity *vertex, const entity *e, int end);         // 0, or 25
int replace_ent_in_vertex(entity *vertex, int old_id, int new_id, int end); // 0, or 4
int count_ents_in_vertex(const entity *vertex);                             // 0 unless the vertex is real
int ent_idx_in_vertex(const entity *vertex, int id, int end);               // -1 for none; end -1 is any end
int which_ent_end_on_vertex(const entity *vertex, int id);                  // -1 for none
int ent_ends_on_vertex(const entity *vertex, const entity *e, int end);

// Copies the first ids and ends; ends may be null. Returns their number, or 0 when there are more than most; -1 for
// null.
int around_vertex_ent(const entity *vertex, int most, int *ids, int *ends);
int get_first_ent_in_vertex(const entity *vertex, int *id, int *end); // 0, or 4 for null; -1 when there is none
