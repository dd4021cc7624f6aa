// The device functions that define colours and ask for them.
#pragma once
#include "graphics/backends/x_device.h"

int x11_define_colormap_entry(graph_window *window, int index, const double *rgb);
int x11_inqire_colormap_entry(graph_window *window, int index, double *rgb);
int x11_inq_deflt_colormap_entry(graph_window *window, int index, double *rgb); // 0 and black for an unknown index
int x11_reset_default_colormap(graph_window *window);
int x11_get_free_colormap_indices(graph_window *window, int *list);
int x11_colormap_changes_allowed(graph_window *window);
int x11_map_of(graph_window *window, int index);
int x11_set_map_of(graph_window *window, int index, int entry);
int x_color_ramp_data(graph_window *window, int low, int high, int step, int *count); // -1 when there is no room

// For programs that the toolkit starts: the id of the colour map, and a pixel, as texts. At most length characters are
// copied, without a terminator where there is no room for it; the buffer may be null. The first answers the visual.
unsigned long x11_get_colormap_info(char *buffer, int length, int *needed);
int x11_get_color_info(int index, char *buffer, int length, int *needed);
