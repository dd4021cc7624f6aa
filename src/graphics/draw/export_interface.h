// In interface mode, what is drawn in a window goes to functions of the application and neither to the device nor to a
// display list. One of the modes wants floats.
#pragma once
#include "graphics/windows.h"

constexpr int interface_with_floats = 103;

inline bool exports(const graph_window *window) {
    return window->text_parameters.interface_mode;
}

void export_line(const graph_window *window, const vector from, const vector to);
void export_polyline(const graph_window *window, const vector *points, int count);
void export_box(const graph_window *window, const vector a, const vector b);
void export_filled_poly(const graph_window *window, const vector *points, int count);
void export_filled_circle(const graph_window *window, const vector center, double radius, double least_radius);
