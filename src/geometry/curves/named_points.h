// The named points of an entity (point_type of records/entity_lists.h): start, end, middle, centre, points of a spline.
#pragma once
#include "geometry/entity.h"

// 0, or 32 when the entity has no such point. A whole turn has no ends, but for copy_entity_point_weak, which takes the
// stored ends of a 2D arc.
int copy_entity_point(const entity *e, int point_type, vector point);
int copy_entity_point_weak(const entity *e, int point_type, vector point);
int get_entity_end(int point_type, const entity *e, vector point);
int get_entity_mid_point(const entity *e, vector point);
int get_entity_center(const entity *e, vector center);
int get_int_spline_pnt(const entity *e, int point_type, vector point);

// The ends of an entity as they are stored, each unless null. 0, or 4 for a type without them. Those of a B-spline are
// overwritten by the next call.
int get_entity_ends(const entity *e, const double **start, const double **end);

// The unit tangent that points away from the curve, at its start (1) or its end. 4 for null, 13 for other types than
// lines, arcs and splines; a centre line has one at its middle (5) only, else 25.
int get_end_tan(const entity *e, int which, vector tangent);

// Whether an entity ends nowhere: points, whole turns, construction lines, null.
int entity_without_ends(const entity *e);

// The way in which the arrows of a dimension attach, by their style; the second call knows the open styles only.
int arr_style_to_att_style(int arrow_style);
int intf_arr_to_att_style(int arrow_style);
