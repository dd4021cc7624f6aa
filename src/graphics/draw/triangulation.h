// Planar polygons, cut into triangles that fill them.
#pragma once
#include "graphics/device_table.h"
#include "math/math_types.h"

struct tess_triangle {
    vector corners[3];
};

struct tess_result {
    int count, capacity; // triangles written, and for how many there is room
    tess_triangle *triangles;
};

tess_result *st_get_tessellate_polygon(int points); // null for fewer than three, and when memory runs out
void st_free_tessellate_polygon(tess_result **result);

// 1, or 0 for fewer than three points. A polygon that crosses itself gives what could be cut off it.
int st_tessellate_polygon(int count, const float_point *points, tess_result *result);
