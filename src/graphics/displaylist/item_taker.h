// Who takes the items of a list that is copied or exported instead of drawn. The points are those of the window, or of
// the list into which it is copied.
#pragma once
#include "graphics/device_table.h"

struct float_arc_z;
struct stroke_text_entry;
struct text;

class item_taker {
public:
    virtual void color(int color) = 0;
    virtual void text_color(int color) = 0;
    virtual void draw_mode(int mode) = 0;
    virtual void line_style(int slot) = 0;
    virtual void line_width(double width) = 0;
    virtual void disp_mode(int mode) = 0;
    virtual void wire_color(const ::color *element) = 0; // null: as reset_wire_color
    virtual void reset_wire_color() = 0;
    virtual void view_matrix(const double *matrix) = 0; // null for the identity

    virtual void line(const float *from, const float *to) = 0;
    virtual void lines(const float_point *starts, const float_point *ends, int count) = 0;
    virtual void polylines(const float_point *points, const int *counts, int polyline_count) = 0;
    virtual void move(const float *point) = 0;
    virtual void draw(const float *point) = 0; // a line from the last point

    virtual void box(const float *a, const float *b) = 0;
    virtual void filled_box(const float *a, const float *b) = 0;
    virtual void cleared_box(const float *a, const float *b) = 0;
    virtual void filled_triangle(const float *a, const float *b, const float *c) = 0;
    virtual void filled_polygon(const float_point *corners, int count, int fill_color, int edge_color) = 0;
    virtual void filled_circle(const float *center, double radius, double least_pixel_radius) = 0;
    virtual void clipping(const float *a, const float *b) = 0;
    virtual void clipping_end() = 0;

    virtual void arc(const float_arc &arc) = 0;
    virtual void arc_in_space(const float_arc_z &arc) = 0;
    virtual void ellipse(const double *radii, const double *place, int center_mark) = 0;
    virtual void star(const float *center) = 0;

    virtual void horizontal_text(const float *position, const wchar_t *characters) = 0;
    virtual void vertical_text(const float *position, const wchar_t *characters) = 0;
    virtual void text_entity(const text &record, const stroke_text_entry &layout) = 0;

    // What keeps its size when the window zooms.
    virtual void zoom_mode(int mode) = 0;
    virtual void reference_point(const float *point) = 0;
    virtual void mark(const float *center, int type, double pixels) = 0;
    virtual void text_at_mark(const float *point, const wchar_t *characters) = 0;
};

item_taker &recording_taker(); // writes them into the list that is recorded
item_taker &drawing_taker();   // draws them with the calls that once have drawn them
item_taker &exporting_taker(); // hands them to the export functions of an application
