// Stands in for whoever brings the calls of graphics/clip.h.
#include "graphics/clip.h"
#include "graphics/windows.h"

#include <algorithm>

// Passes points and counts on uncut. Both clippers and their numbers are ignored, so lines reach
// the device even where they leave the clipping range.
[[gnu::weak]] void clip_transmit_multi_polyline(graph_window *window, const float_point *points, const int *counts,
                                                int polyline_count, line_clipper *, const double *, line_clipper *,
                                                const double *) {
    window->functions.put_multi_polyline(window, points, counts, polyline_count);
}
// The plane is not kept, so later calls here cannot depend on it.
[[gnu::weak]] void set_window_near_clip_plane(window_ref *, double) {}
[[gnu::weak]] void set_window_z_clipping(window_ref *, int) {}
// Gives 0 without looking at the points, whichever side of the plane they are on.
[[gnu::weak]] int clip_polyline_to_z_plane_float(graph_window *, const float_point *, int, const float[6]) {
    return 0;
}
[[gnu::weak]] int clip_mpline_to_z_plane_float(graph_window *, const float_point *, const int *, int, const float[6]) {
    return 0;
}
// Leaves both point arrays and the count as the caller passed them.
[[gnu::weak]] void clip_multiline_to_zplane_float(graph_window *, float_point *, float_point *, int *, const float[6]) {
}
