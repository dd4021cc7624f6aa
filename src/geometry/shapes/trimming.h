// Pieces cut out of entities, for the parameters from t0 to t1 of the entity.
#pragma once
#include "geometry/entity.h"

// Fills *piece, or a new entity when it is null; it may be the entity itself. Pieces keep the type and the direction,
// but those of circles are 2D arcs. 26 for types that can't be trimmed, a piece of another type, and a free curve whose
// t0 isn't below t1; 13 for a closed composite curve. Nothing changes then.
int trim_sec_entity(const entity *e, double t0, double t1, entity **piece);
int entity_can_be_trimmed_on_place(const entity *e);

// The same for input that isn't known to be sound: 26 when t0 is above t1, 3 when the piece is shorter than the
// tolerance.
int check_and_trim(const entity *e, double t0, double t1, double tolerance, entity **piece);

// Cuts an entity, which is in no list afterwards, at t. It becomes the first piece itself; there is no second one
// (null) when that would be shorter than the tolerance, and for types that aren't cut. A circle is opened there: the
// first piece is an arc, and the circle is released.
void split_entity(entity *e, double t, double tolerance, entity **first, entity **second);

// Stores the parameter of an end or a joint that lies within the tolerance of the point at t, else t itself.
void round_up_entity_param(const entity *e, double t, double tolerance, double *out);

// What trim_sec_entity does for two types. Results are initialised records, and not the source. count receives the
// number of members.
int trim_compcrv(const compcrv *source, double t0, double t1, compcrv *result, int *count);
int trim_frame(const frame *source, double t0, double t1, frame *result);
