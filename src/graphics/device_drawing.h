// What stands in pixels already, drawn on the device: behind the near plane and outside the window it is cut away.
// Nothing is recorded and no attribute is sent. The primitives end here, and so does the playback of display lists.
//
// Boxes are minima, then maxima, around all points (device_box); what isn't finite draws nothing.
// The source is draw/device_drawing.cpp.
#pragma once
#include "graphics/draw_primitives.h"

void put_pixel_line(graph_window *window, const float_point from, const float_point to);
void put_pixel_polylines(graph_window *window, const float_point *pixels, const int *counts, int polyline_count,
                         const float box[6]);
void put_pixel_lines(graph_window *window, float_point *starts, float_point *ends, int count, const float box[6]);
void fill_pixel_polygon(graph_window *window, const float_point *pixels, int count, int fill_color, int edge_color);
void fill_pixel_triangle(graph_window *window, const float_point corners[3], int color);

// Two corners in any order.
void put_pixel_box(graph_window *window, const float_point a, const float_point b);
void fill_pixel_box(graph_window *window, const float_point a, const float_point b);
void clear_pixel_box(graph_window *window, const float_point a, const float_point b);

void put_pixel_arc(graph_window *window, const float_arc &arc);

// An arc as a view shows it, which also has a matrix to pixels: where circles are round there, else with the corners of
// tessellate_placed_arc. Lists put their arcs on the same pixels, and so what is drawn directly can erase them; only
// short ones are lines there. False when it is too small to be seen.
bool put_arc_in_view(graph_window *window, const float_arc &arc, const matrix4 view, const matrix4 to_pixels);

// Whether a view shows circles about this normal round: from the front, not stretched and without perspective.
bool shows_round(const matrix4 view, const vector normal);

// An ellipse around the origin under a matrix to pixels, with the radii that it has there at most.
void put_pixel_ellipse(graph_window *window, double a, double b, double scale, const matrix4 to_pixels);

// A mark of a zi_type, but no text, with its size in pixels.
void put_pixel_mark(graph_window *window, const float_point center, int type, double size);
