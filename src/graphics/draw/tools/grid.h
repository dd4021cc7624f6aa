// The grid of a window and its ruler reference point, beside graphics/feedback.h.
#pragma once
#include "graphics/window_parts.h"

struct graph_window;
struct window_ref;

// Takes polar, angle, origin and steps of a grid; its axes follow from the angle.
void set_window_grid(window_ref *window, const ruler &grid);
void get_window_grid(window_ref *window, ruler *out);
int transform_grid(const matrix4 matrix, const ruler *from, ruler *to); // 100 for a kind of grid that isn't there

void get_projection_on_axis(const vector point, const vector origin, const vector first, const vector second, double *u,
                            double *v);

void set_ruler_reference_point(const vector point, int show);
int get_ruler_reference_point_(window_ref *window, vector out); // 0 without one
int get_ruler_reference_point(vector out);
void reset_ruler_reference_point();
void show_reference_mark_again(graph_window *window);
double get_ruler_user_world_scale_(window_ref *window); // 1 until somebody has set it
double get_ruler_user_world_scale();
