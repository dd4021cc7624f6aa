// Boundaries: closed polygons in view coordinates that let only a part of a drawing be seen. They stand in sets, each
// of which keeps what lies inside of it or what lies outside. A polygon in another one is a hole. What is drawn is cut
// by one set after the other.
#pragma once
#include "graphics/draw/clipping/polylines.h"

#include <cstdint>
#include <vector>

// Adds a polygon to the last set, which then keeps its inside. The last point repeats the first.
void setup_clip(int count, const vector *points, int id);
void move_to_new_clip(); // starts another set
void set_clip_inside(int keeps_inside, int set);
void finish_clip(); // removes them all

// Cuts a polyline. Without boundaries all of it is left.
void cut_to_boundaries(const vector *points, int count, polylines *out);

// Questions about a set: 1 inside, 0 outside, -1 on a polygon. An edge counts as inside when it comes near a polygon.
int point_inside_clip_boundary(const vector point, int set);
int edge_inside_clip_boundary(const vector from, const vector to, int set);

// 1 when the first set shows what lies at the point, or may show some of the edge. Without polygons it shows all.
int boundary_shows_point(const vector point);
int boundary_may_show_edge(const vector from, const vector to);

// 1 when a box lies outside a set that keeps its inside.
int outline_outside_clip_boundary(const outline box);

// Draws the polygons with this id, -1 for all, in the current window. The function is asked about each piece between
// the places where drawn geometry crosses the polygon, and answers 0 for those that shall be drawn. Without one,
// everything is.
using border_function = int (*)(const vector middle, std::intptr_t first, std::intptr_t second);
void clip_draw_border(border_function leaves_out, std::intptr_t first, std::intptr_t second, int id);

// Where drawn geometry crosses the first polygon first and last, and the direction of the polygon there. 0 when nothing
// does.
int get_half_view_border_ends(vector ends[2], vector direction);

// The crossings of all polygons, so that they can be put back after the boundaries were set up anew.
struct saved_breaks {
    int set, id;
    std::vector<double> breaks;
};
void preserve_clip_breaks(std::vector<saved_breaks> *saved);
void restore_clip_breaks(std::vector<saved_breaks> *saved); // leaves it empty
