// Drawing whose data the device takes as they are: the grid, the crosshair, pixels. Also whether picks snap to the
// grid.
#pragma once
#include "graphics/device_table.h"

struct kovimage;
struct window_ref;

void display_grid(window_ref *window, const float_point *starts, const float_point *ends, int count); // in pixels

// Two lines in window coordinates; nothing while the window has no crosshair.
void draw_crosshair_(window_ref *window, const vector a, const vector b, const vector c, const vector d);

// The pixels of an area (x0, y0, x1, y1), null for all, or an image at a place. 0, else 26 for an area with negative or
// exchanged corners, 100 when the window can't do it.
int window_bitmap_read(window_ref *window, const int *area, kovimage *picture);
int window_bitmap_write(window_ref *window, kovimage *picture, int x, int y, const int *area);

// Whether picks in graphics windows snap to the grid; these answer what was before. What asks for it stands in
// graphics/feedback.h.
int set_grid_snap_status(int on);
int enable_grid_snap();
int disable_grid_snap();
int get_grid_snap_status();
void init_grid_snap(); // makes a cell a twentieth of the base window
