// Lines against a rectangle, in view coordinates. Their twin for pixels stands in graphics/clip.h.
#pragma once
#include "graphics/clip.h"

// The rectangle is an outline, of which x and y count; null for the window's pixels. An end that moves keeps its z.
clip_result clip_line_to_window(graph_window *window, const vector from, const vector to, vector new_from,
                                vector new_to, const double *rectangle);
