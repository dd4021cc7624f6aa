// What is seen in the current window, and the history of its zoom.
#pragma once
#include "graphics/view_calls.h"

struct window_pz_info {
    graph_window *window;
    view_box box; // into which the window's contents are mapped
    double scale;
    matrix4 inverse;
    vector lower, upper, middle; // of the world that is seen
    double half_width, half_height;
};
int get_window_pz_info(window_pz_info *out);

// Before a change of the pan/zoom matrix, and after it: they keep the matrix to which the user can go back. Null for
// the current window and its own matrix.
void get_zoom_info(window_ref *window, const double *matrix);
void save_zoom_info();

double *get_outline(window_ref *window); // the part of the world that is seen
