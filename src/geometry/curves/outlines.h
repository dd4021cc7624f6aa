// The boxes of entities, along the axes.
#pragma once
#include "geometry/entity.h"

// The box in the plane: its z is 0. That of a construction line is as good as unbounded. 26 for a type without a box or
// a polyline without points; 13 for a cosmetic entity that is no list.
int get_entity_outline(const entity *e, outline box);

// The box in space.
int entity_outline(const entity *e, outline box);

// The box of samples, carried by a matrix unless it is null.
void default_2d_entity_outline(const entity *e, const matrix4 m, outline box);

// A quick one that may be too large for a B-spline: that of its control points.
int approximate_entity_outline(const entity *e, outline box);
void bspline_points_outline(vector *const *ctrl_pts, const double *weights, outline box);

// Lists. A filter of 0 leaves out the centre lines, points or coordinate systems. 26 when no entity has a box.
void entity_list_outline(const entity *first, outline box);
int get_sec_outline(const entity *first, outline box);
int get_sec_outline_geom(const entity *first, outline box, int center_lines, int points, int csyses);
int should_be_included(const entity *e, int center_lines, int points, int csyses);

// Sizes. Those of lists are diagonals of their boxes; entities are the first ones of the lists in a growable array.
double get_sec_size(const entity *first);
void get_sec_sizes(entity *const *entities, double *smallest, double *largest);
int get_max_sec_sizes(entity *const *entities, double *dx, double *dy, double *dz); // 0, or 26
int get_all_sec_outline(entity *const *entities, outline box);                      // 0, or 26

int ent_outline_applicable(const entity *e); // 0 for null, points and coordinate systems
int outline2d_too_small(const outline box);
int entity2d_is_degenerate(const entity *e);
