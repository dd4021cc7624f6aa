// Copies of entities. A copy owns copies of all that its original owns, and outlives it.
#pragma once
#include "geometry/entity.h"

// A new entity with the id and the display info of its original, in no list. Null for null, and for what can't be
// copied.
entity *curve_copy(const entity *source);

// Copies into an entity of the same base type, which keeps its place in its list, its type word and its id.
void copy_entity(const entity *source, entity *destination);

// The same with the type word and the id; only its place in a list is left to the destination. It must have the same
// base type.
void copy_whole_entity(const entity *source, entity *destination);
void copy_spline(const spline *source, spline *destination);
void copy_b_spline(const b_spline *source, b_spline *destination);
void copy_compcrv(const compcrv *source, compcrv *destination);          // the copy is in no list
void copy_vertex_ent(const vertex_ent *source, vertex_ent *destination); // neither is this one

// Exchanges all but the places in lists and the ids of two entities of the same base type. What was prepared in a new
// entity so gets into the place of an old one, when nothing can fail any more.
void exchange_entities(entity *a, entity *b);

// A new list in the same order. Texts that refer to an entity of the list (value_a) refer to its copy.
entity *copy_entity_list(const entity *first);

// Copies the shape and the flip alone. 1, or 0 for different base types and for types without such a copy, which are
// reported.
int copy_ent_geom(const entity *source, entity *destination);

void copy_ent_gen_info(gen_info *destination, const gen_info *source); // null is all zeros
void copy_ent_style(entity *destination, const entity *source);

// The shapes of the types: the functions of the type table.
void copy_point_geom(const point_ent *source, point_ent *destination);
void copy_line_geom(const line_ent *source, line_ent *destination);
void copy_qel_arc_geom(const qel_arc *source, qel_arc *destination);
void copy_arc_z_geom(const arc_z *source, arc_z *destination);
void copy_circle_geom(const circle *source, circle *destination);
void copy_conic_geom(const conic *source, conic *destination);
void copy_csys_geom(const csys_ent *source, csys_ent *destination);
void copy_arrow_entity(const arrow *source, arrow *destination);
void copy_spline_geom(const spline *source, spline *destination);
void copy_b_spline_geom(const b_spline *source, b_spline *destination);
