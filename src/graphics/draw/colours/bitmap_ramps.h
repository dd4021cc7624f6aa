// The colours of shaded pictures of 8 bits, beside the calls of graphics/colours.h. Each has a ramp in the picture's
// own colour map, behind the colours that are always there.
#pragma once
#include "graphics/colours.h"

constexpr int picture_map_size = 256;

int get_bitmap_color_info(window_ref *window, int i, color **out, int *first, int *last); // 0: there is no such colour
int set_bitmap_color_info(window_ref *window, int i, const color *shown, int first, int last); // null and -1: as it is

// The colour map of a picture, and which of its indices stand for logical ones. Answers how many are in use.
int form_bitmap_colors_rgb(window_ref *window, vector *rgb, int *table);

// Keeps so few colours in the current viewport that their ramps fit into a picture. What was there before is null when
// they did already; restoring frees it.
int setup_shading_viewport_colors(window_ref *window, color **saved);
int restore_viewport_shading_colors(int value, color **saved);
