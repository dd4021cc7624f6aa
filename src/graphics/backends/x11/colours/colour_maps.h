// Colour maps: how each kind of visual gets the toolkit's basic colours, and room for those that users define. What a
// map holds then is asked for through colour_cache.h.
#pragma once
#include "graphics/backends/x_device.h"

#include <span>

struct predefined_color;

// The colours that are always there. Pictures of tests have them in black and white.
std::span<const predefined_color> x_basic_colors();

// The pattern that stands for a colour on a screen in black and white: 1, or 0 for a colour without one.
int x_get_tile(int color, Pixmap *tile, int highlighted);

// Of how many colours a map makes use, from 40 to 256. Other programs then get no share of it.
void set_pseudocolor_map_size(int size);
