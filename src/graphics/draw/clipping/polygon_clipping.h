// Polygons against a rectangle, in view coordinates. Their twin for pixels stands in graphics/clip.h.
#pragma once
#include "graphics/clip.h"

// What is left of a closed polygon, with z 0, and how many points that has; there may be more than before. The points
// stay until the next call.
int clip_poly_to_window(const vector *points, int count, const outline rectangle, const vector **left);
