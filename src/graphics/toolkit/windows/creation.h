// Making windows: what this room and the start of the toolkit need beside graphics/window_calls.h.
#pragma once
#include "graphics/window_calls.h"

int indep_create_window(graph_window *window); // 0 when the device has made it
int _create_window_by_ptr(graph_window *window);
int _create_sub_window_by_ptr(int value);
int indep_create_sub_subwindow(graph_window *window, graph_window *parent, const double *place);

using canvas_function = int (*)(window_info *info, unsigned long parent, int map, int wait);
canvas_function set_create_window_canvas_func(canvas_function function);

void store_pixel_outline(int id, double width, double height);
