// The colours in use in a viewport, for wireframes and for shading, beside the calls of graphics/colours.h.
#pragma once
#include "graphics/colours.h"

color **get_vp_color_arr(viewport *shown, const color_info *info); // of the kind of the slots; or null
int get_viewport_color_count(viewport *shown, const color_info *info);
int get_viewport_colors_(viewport *shown, color **colors, const color_info *info);
int find_rgb_color_id_(viewport *shown, const color *wanted, const color_info *info, double *distance);
void release_wireframe_colors(viewport *shown); // null: of the current viewport, as the next one
void release_shade_colors(viewport *shown);
