// Entities that annotate a model: cosmetic entities, which hold a list of others for an owner, sketched texts, and
// placeholders, which mark a point.
#pragma once
#include "geometry/entity.h"

// Makes a cosmetic entity that owns the text and the list. One for an entity list (cosmetic_entity_list) also has a
// local system, which is copied; null is the identity. Returns what alloc_entity does.
int alloc_cosmetic_ent(int owner_type, int owner_id, entity *text, entity *list, const matrix system, int attributes,
                       entity **out);

// The same for a record that alloc_cosmetic_ent made, and whose contents are released; without contents.
void init_cosm_ent_low(entity *e, int owner_type, int owner_id, entity *text, entity *list, const matrix system,
                       int attributes);
void init_cosmetic_ent(entity *e);

// Copies all but the place in a list. The text goes along for a plane alone.
void copy_cosmetic_ent(const entity *source, entity **copy);

int is_cosmetic_ent(const entity *e);
int is_cosm_plane_entity(const entity *e);
int is_cosm_entlist_entity(const entity *e);
int is_2d_cosmetic_ent(const entity *e); // has it a local system?
int is_3d_cosmetic_ent(const entity *e);

// Their contents. Other entities have none; where it matters they are reported, and the answer is -1 or 26.
entity *get_cosm_ent_text_low(const entity *e);
entity *get_cosm_ent_entity_low(const entity *e);
const double *get_cosm_ent_local_sys(const entity *e);
int get_cosm_ent_owner_type(const entity *e);
int get_cosm_ent_owner_id(const entity *e);
int set_cosm_ent_owner_id(entity *e, int id);
int is_cosm_ent_attr_low(const entity *e, int bits); // is one of the bits set?
int set_cosm_ent_attr_low(entity *e, int bits);
int clr_cosm_ent_attr_low(entity *e, int bits);

int release_all_cosmetic_ents(); // 0; owners release their own

// Copies a sketched text with its text record; one is made when *copy is null.
void copy_sketched_text_entity(const sketched_text *source, sketched_text **copy);

int is_placeholder(const entity *e);

// The functions of the type table.
void clean_cosmetic_ent(cosmetic_ent *e);
void init_sketched_text(sketched_text *e);
void clean_sketched_text(sketched_text *e);
void copy_sketched_text(const sketched_text *source, sketched_text *destination); // the position
void init_placeholder(placeholder_ent *e);
int copy_placeholder_geom(const placeholder_ent *source, placeholder_ent *destination); // always 1

// Give a copy its own of what its original owns.
void own_cosmetic_contents(cosmetic_ent *copy);
void own_label(sketched_text *copy);
