// Reads and writes what many types of entities have, wherever the type has it. What a type lacks isn't written, and a
// vector that is read stays as it was; ask for the properties first (type_table.h). The ends of an entity, which for
// a composite curve must be evaluated, are read by get_entity_end1 and get_entity_end2 of curves/.
#pragma once
#include "geometry/records/entity_types.h"
#include "geometry/records/type_table.h"

void get_data_from_entity(const entity *e, entity_column column, void *out, int length);
void put_data_to_entity(entity *e, entity_column column, const void *data, int length);

void get_entity_cntr(const entity *e, vector out);
void get_entity_loc_sys(const entity *e, matrix out);
void get_entity_z_vect(const entity *e, vector out);
void get_entity_xyz_vects(const entity *e, vector out[3]);

// 0 for types that have none.
double get_entity_rad(const entity *e);
double get_arc_start_angle(const entity *e);
double get_arc_end_angle(const entity *e);
double get_arc_angle(const entity *e); // from the start to the end

void put_entity_end1(entity *e, const vector end1);
void put_entity_end2(entity *e, const vector end2);
void put_entity_cntr(entity *e, const vector center);
void put_entity_rad(entity *e, double radius);
void put_arc_start_angle(entity *e, double angle);
void put_arc_end_angle(entity *e, double angle);
void put_entity_loc_sys(entity *e, const matrix system);
void put_entity_z_vect(entity *e, const vector z_axis);
void put_entity_xyz_vects(entity *e, const vector axes[3]);

// The flip of an entity; 1 for types without one, even where evaluation reads the word (axes, symmetry lines).
int get_entity_flip(const entity *e);
void put_entity_flip(entity *e, int flip);
void flip_entity(entity *e);
