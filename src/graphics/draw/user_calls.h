// The calls with which applications draw into graphics windows, from a display callback for example.
#pragma once
#include "geometry/entity.h"

// Answer what was before.
int kovgr_color(int color);
int kovgr_text_color(int color);
int kovgr_set_draw_mode(int mode);
int set_in_user_graphic_display(int on);

void kovgr_move_3d(const vector point);
void kovgr_draw_3d(const vector point);
void kovgr_draw_polygon_2d(const double *x, const double *y, int count, int color); // at most 100 points

// These are seen, but not kept in the display list.
void kovgr_put_arc(const double *center, double radius, const double *start, const double *end);
void kovgr_put_circle(const vector center, double radius);
void kovgr_put_polyline(const vector *points, int count);

void kovgr_put_multi_polylines(const vector *points, const int *counts, int polyline_count);

// 1, or 0 for a radius or an end that makes no arc. The ends are directions from the centre, counter-clockwise.
int kovdev_to_kovr_arc(const double *center, double radius, const double *start, const double *end, qel_arc *arc);

int kov_get_viewport_size(int window_id, int *width, int *height); // in pixels; -2 without such a window

struct light_source {
    wchar_t name[32];
    int kind; // 0 ambient, 1 directional, 2 point, 3 spot
    int on;
    vector color, position, direction;
    double spot_angle;
};

// The lights of a window, valid until the next call; -2 without such a window. Either output may be null.
int kov_get_light_sources(int window_id, int *count, light_source **lights);
