// The arrow heads of dimensions: a tip and two wings each, in the view.
#pragma once
#include "geometry/entity.h"

struct arrow_head {
    vector tip, wings[2];
};

// A point on a dimension line, as a fraction of the way from the second end to the first.
void dim_lin_arrow_pnt(const vector p, const vector q, double k, vector out);

// At the end of an arc's dimension line, or with both at its two ends; 1 for a direction along the arc. Stores their
// number. 0, or the code of what has no direction.
int calc_arc_arrow_points(const arc_z *arc, int direction, int both, double size, double width, arrow_head heads[2],
                          int *count);
int finarc_arrow_pts(const arc_z *arc, double t, double dt, int direction, double size, double width, arrow_head *head);

// The tip at a point of the model, and the wings from there in a direction. With on_screen the size is that on the
// screen, whatever the direction; else the points are those of the model.
int calc_arrow_pts(const vector point, const vector direction, double length, double width, arrow_head *head,
                   int on_screen);

// Leaders that end at an arrow of an open style belong to the application, which trims and moves them.
entity *trim_dim_end_for_arr(entity *dimension, int arrow_style);
void reset_dim_arrow_coord(entity *arrow);
