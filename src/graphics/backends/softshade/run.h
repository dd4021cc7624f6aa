// The view under which a window shades, and what its lines are drawn in meanwhile.
#pragma once
#include "graphics/backends/shading.h"

struct shade_view {
    matrix4 vertices, normals; // to pixels, and for the light
    bool is_perspective = false;
    bool culls = true; // back faces are dropped
};
shade_view &shading_view();

void set_raster_color(int color); // of lines; an index, a true colour, or an index of the picture
