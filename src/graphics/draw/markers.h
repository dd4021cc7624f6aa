// Markers, rectangles and polygons in the current window. Most markers stand at a point of the model and have their
// size in the view, so that they aren't turned and scaled with it.
#pragma once
#include "geometry/entity.h"

struct window_ref;

void put_dashed_arc(window_ref *window, const qel_arc &arc);

// How datum points are shown. The setter answers the symbol before.
enum datum_symbol { datum_cross = 1, datum_circle = 2, datum_triangle = 3, datum_square = 4, datum_dot = 5 };
int get_dtm_pnt_sym();
int put_dtm_pnt_sym(int symbol);
int set_arc_cosmetic(int on);

void put_circle(const vector center, double radius);
void put_cross(const vector center, double size);
void put_triangle(const vector center, double size);
void put_dot(const vector center);
void putcross(window_ref *window, const vector center, double size); // with its whole arms size long

// In the coordinates that are current.
void put_x(window_ref *window, const vector center, double size); // upright
void put_square(const vector center, double size);

// A rectangle between two corners, turned about the first one by an angle in degrees.
void get_rotated_box(const vector corner, const vector opposite, vector second, vector third, vector fourth,
                     double angle);
void draw_rectangle(const vector corner, const vector opposite, double angle);
void clear_rectangle(const vector corner, double width, double height, double angle);

// Hands polylines of pixels to a callback, in window coordinates. Answers the last result.
int put_array_lin_notify(int (*callback)(const vector *points, int count), const float (*points)[3], const int *counts,
                         int polyline_count);
