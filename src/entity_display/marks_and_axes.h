// Marks with a size on the screen: ends of entities, datum lines, and the axes of coordinate systems.
#pragma once
#include "geometry/entity.h"

struct window_ref;

double get_pnt_circ_rad(double size);  // the radius in the model that a circle needs for this one on the screen
double get_scaled_value(double value); // what has the same size at any zoom, in windows whose texts have

// Points of entities as circles. Nothing where an entity has no such point (geometry/curves/named_points.h).
void show_end_point(const entity *e, int point_type);
void show_end_point_varrad(const entity *e, int point_type, double size);
void disp_entity_point(const entity *e, double t, const double *matrix); // null: in the current view

// Datums are two lines, one on either side, of two colours.
void get_datum_ent_points(const vector from, const vector to, vector a, vector b, vector c, vector d);
void vectors_and_draw(const vector from, const vector to);

// Between the ends of a projection of a ray onto a box: 0 without a direction.
int proj_ray_to_box(const double *ray, const outline box, double *t0, double *t1);

// Axes. The labels are "x", "y" and "z", or their numbers for kind 1, or none for kind -2.
void draw_csys(window_ref *window, const csys_ent *csys, int flags);
void putcr3(window_ref *window, const vector origin, const vector axes[3], int flags, int label_kind);
void put_csys_axis(window_ref *window, const vector origin, const vector axis, double length, int flag,
                   const wchar_t *label);
double get_axis_length();
const wchar_t *get_axis_label(int axis, int kind);
