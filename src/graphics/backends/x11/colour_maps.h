// Colour maps: how each kind of visual gets the toolkit's basic colours and room for those that users define, and how a
// logical colour becomes a pixel. The calls that XGL needs, too, stand in x_device.h.
#pragma once
#include "graphics/backends/x_device.h"

#include <span>

struct predefined_color;

std::span<const predefined_color> x_basic_colors();

void x_init_standard_colormap(const XVisualInfo *visual, XStandardColormap *standard);
void set_pseudocolor_map_size(int size);

// The pattern that stands for a colour on a screen in black and white: 1, or 0 for a colour without one.
int x_get_tile(int color, Pixmap *tile, int highlighted);

int x_set_color_cache(resource_set *set, int slot, int rgb, int pixel);

// Look for a packed colour, and store its slot. Similar is what differs by less than a tenth.
int x_search_color_cache(const resource_set *set, int rgb, int *slot);
int x_find_similar_rgb(const resource_set *set, int rgb, int *slot);

int get_color_index(graph_window *window, int index); // the pixel of a logical colour
void unpack_rgb(int packed, double *rgb);

// Pixels of visuals that hold red, green and blue.
unsigned long x_encode_pixval(const resource_set *set, const double *rgb);
unsigned long x11_true_encode_color(const XStandardColormap *standard, const double *rgb);
int x11_true_decode_color(const XStandardColormap *standard, unsigned long pixel, double *rgb);
