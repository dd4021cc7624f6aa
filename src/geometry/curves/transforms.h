// Entities moved, turned, mirrored, scaled and projected. Names with a 4 take a matrix4 (p' = p M), others a matrix.
// Both must scale alike in all directions; what changes the shape of curves stands in shapes/curve_deformation.h.
// A transform with elements that aren't finite changes nothing, and is answered with 26.
#pragma once
#include "geometry/entity.h"

// The transform of drawings. Points stay in the plane: their z becomes 0. 4, and nothing changes, for types that can't
// be transformed.
int trf_x_one_entity(const matrix transform, entity *e);
int trf_x_entity(const matrix transform, entity *first); // a whole list
int one_entity_x_matrix4(const matrix4 m, entity *e);
int entity_x_matrix4(const matrix4 m, entity *first);

// A 2D arc, which keeps its type word and its flip. 26 when the result doesn't lie in the plane: out is then a copy. 3
// when it has no radius.
int transform_arc(const qel_arc *arc, qel_arc *out, const matrix transform);
int arc_x_matrix4(const qel_arc *arc, qel_arc *out, const matrix4 m);

// The transform of space. 4 for types that can't be transformed, 52 for 2D arcs and circles, which have no place in
// space.
int entity3d_x_matrix4(const matrix4 m, entity *e);
int entity3d_list_x_matrix4(const matrix4 m, entity *first);
int transform_3d_entity(const matrix transform, entity *e);
int transform_3d_entity_list(const matrix transform, entity *first);
int transform_3dent_array(const matrix transform, entity **entities); // growable

// The same for any list, and for a copy: 2D arcs and circles become ARC Z first.
int transform_3d_entlist(const matrix transform, entity **first);
int get_transf_3d_ent(const matrix transform, const entity *e, entity **out);

// The type by which entity3d_x_matrix4 decides.
int get_ent_type_(const entity *e);

// A control point that is stored multiplied by its weight.
void trfxbsplpnt(const matrix transform, const vector point, double weight, vector out);

// Flattens an entity onto a level. Always return 0.
int set_entity_zcoords(entity *e, double z);
int strip_entity_zcoords(entity *e); // onto z = 0

// Converts a coordinate (0 for x, 1 for y) of all points of an entity, as from degrees to radians.
using coordinate_converter = double (*)(double);
void ang_to_rad_ent(entity *e, coordinate_converter converter, int coordinate);
void ang_to_rad_pnt_arr(coordinate_converter converter, vector *points, int count, int coordinate);

// The same for the coordinates of surfaces that hold angles: '$', '%' and '+' have one in u, '&' also in v.
void ang_to_rad_uv_ent(coordinate_converter converter, char kind, entity *e);
