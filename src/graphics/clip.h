// Clipping. There are two kinds. What an application clips to (a rectangle, boundaries of any form, z planes) is in
// view coordinates, and cuts whatever the primitives draw while enable_clipping is on. What the device can't draw
// (beyond the window, behind its near plane) is cut in pixels, always.
// The sources stand in draw/clipping/.
#pragma once
#include "geometry/entity.h"
#include "graphics/device_table.h"

struct window_ref;

// What is left of a line, in two new ends that start as copies of the old ones.
enum clip_result {
    clip_nothing = 0,
    clip_whole = 1,
    clip_start_moved = 2,
    clip_end_moved = 3,
    clip_both_moved = 4,
};

// --- what applications clip to; clip_variants.cpp, boundaries.cpp ---
// The switches behind set_clipping and set_z_clipping, which callers use. Setters answer the old value.
int get_2d_clip_status();
int set_2d_clip(int on);
int get_z_clip_status();
int set_z_clip(int on);

// While a part of a drawing is drawn, the boundaries remember where it crosses them.
int set_drawing_a_part(int on);

// What the primitives ask first, with unconverted points, while the window clips. They draw what is left themselves.
// Answer 1, or 0 when the primitive shall draw as ever.
int clip_putlin(graph_window *window, const float_point from, const float_point to);
int clip_multi_line(graph_window *window, const float_point *starts, const float_point *ends, int count);
int clip_multi_polyline(graph_window *window, const float_point *points, const int *counts, int polyline_count);
int clip_move(graph_window *window, const float_point point);
int clip_draw(graph_window *window, const float_point point);
int clip_flush(graph_window *window, int count, const float_point *points); // a polyline
int clip_drawbox(graph_window *window, const float_point a, const float_point b);
int clip_clearblock(graph_window *window, const float_point a, const float_point b);
int clip_filled_box(graph_window *window, const float_point a, const float_point b);
int clip_filled_poly(graph_window *window, const float_point *points, int count, int fill_color, int edge_color);
int clip_circle_poly(graph_window *window, const float_point *points, int count);

// The visible pieces of an arc, which the caller draws. They stay until the next call.
struct polyline_set {
    const vector *points; // of all polylines, one after the other
    const int *counts;    // how many points each one has
    int count;
};
void clip_putarc(graph_window *window, const qel_arc *arc, polyline_set *pieces);

int clip_text(const vector anchor); // 1 when the text is to be left out

// --- what is cut in pixels; device_clipping.cpp, polygon_clipping.cpp ---
// Clippers all have one form, so that polylines can be cut with any of them. The rectangle is an outline, null for the
// window's own; the plane is one z, of which the smaller side is kept.
using line_clipper = clip_result(graph_window *window, const float_point from, const float_point to,
                                 float_point new_from, float_point new_to, const double *limit);
line_clipper clip_line_to_window_float;
line_clipper clip_line_to_z_plane_float;

// What is left of a closed polygon in a rectangle, with z 0, and how many points that has; there may be more than
// before. The points stay until the next call.
int clip_poly_to_window_float(const float_point *points, int count, const outline rectangle, const float_point **left);

// Cuts polylines with one clipper, and what is left with a second one, which may be null; draws the pieces on the
// device, in one call. Who calls marks the device as busy.
void clip_transmit_multi_polyline(graph_window *window, const float_point *points, const int *counts,
                                  int polyline_count, line_clipper *first, const double *first_limit,
                                  line_clipper *second, const double *second_limit);

// The window's near plane. Clipping to it stays off while there is none, which 1e9 means.
void set_window_near_clip_plane(window_ref *window, double z);
void set_window_z_clipping(window_ref *window, int on);

// Sets of lines against the near plane. The box is that of all points: minima, then maxima. 1 when there is nothing
// left to do, since the pieces in front of it are drawn or there are none; 0 when all of it is in front.
int clip_polyline_to_z_plane_float(graph_window *window, const float_point *points, int count, const float box[6]);
int clip_mpline_to_z_plane_float(graph_window *window, const float_point *points, const int *counts, int polyline_count,
                                 const float box[6]);

// Separate lines: what is left of them moves together, and count tells how many there are.
void clip_multiline_to_zplane_float(graph_window *window, float_point *starts, float_point *ends, int *count,
                                    const float box[6]);

// --- arcs in rectangles; ../boxes.cpp ---
// The pieces of an arc inside a rectangle, as pairs of angles; at most 5 of them. Answers their number, or -1 when the
// arc or the rectangle has no extent.
struct angle_range {
    double start, end;
};
constexpr int most_arc_pieces = 5;
int arcsegs_in_rectangle(const double *center, double radius, double start, double end, const outline rectangle,
                         angle_range *pieces);
