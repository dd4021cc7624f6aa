// The drawing primitives: lines, filled shapes, curves, marks and texts in model coordinates. Each is recorded into the
// display list of its window, and drawn on the device after zoom invariance, clipping and transformation. In interface
// mode it goes to the export functions of an application instead.
//
// Calls without a window draw into the current one; those with one never take null. What lies outside the window, and
// what is too small to be seen, is dropped silently.
// The sources stand in draw/.
#pragma once
#include "geometry/entity.h"
#include "graphics/device_table.h"

struct window_ref;

// --- lines; lines.cpp ---

void putlin(window_ref *window, const vector from, const vector to);
void put_polyline(window_ref *window, const vector *points, int count);
void put_multi_polyline(const vector *points, const int *counts, int polyline_count);
void put_multi_polyline_(window_ref *window, const vector *points, const int *counts, int polyline_count);
void put_multi_line(const vector *starts, const vector *ends, int count);
void put_multi_line_(window_ref *window, const vector *starts, const vector *ends, int count);

// --- a line point by point; buffered_polyline.cpp ---
// Between g_start and g_flush the points are gathered and drawn as one polyline.
void g_start();
void g_move(const vector point);
void g_draw(const vector point);
void g_flush();

// --- lines in pixels; window_services.cpp ---
// Polylines whose points are device pixels already, with the box around all of them: minima, then maxima.
void put_array_lin_dir_(window_ref *window, const float_point *points, const int *counts, int polyline_count,
                        const float box[6]);

// --- boxes and filled shapes; filled_shapes.cpp, markers.cpp ---
// Filled shapes bring their colour, and leave the current one as it was. A polygon has at most 100 points: 26, and
// nothing is drawn, for more.
void draw_box(window_ref *window, const vector a, const vector b);
void clear_block(window_ref *window, const vector lower_left, const vector upper_right); // window coordinates
void draw_filled_box(window_ref *window, const vector a, const vector b, int color);
int draw_filled_poly(window_ref *window, const vector *points, int count, int fill_color, int edge_color);
void draw_filled_triangle(window_ref *window, const vector a, const vector b, const vector c, int color);

// What clipping has left of a polygon: any number of points.
void draw_clipped_poly(window_ref *window, const vector *points, int count, int fill_color, int edge_color);

// In the current colour, and at least so large.
void draw_filled_circle(window_ref *window, const vector center, double radius, double least_pixel_radius);
void show_filled_circle(const vector center, double radius);
void put_filled_poly(const vector *points, int count);
void clear_polygon(const vector *points, int count); // in the background's colour
void draw_poly(const vector *points, int count);     // its outline

// --- curves; arcs.cpp, ellipses.cpp, markers.cpp ---
// An arc is a circle, or a qel_arc by its type. Not all curves need a mark at their centre.
namespace center_mark {
constexpr int none = 0;
constexpr int added = 1;
constexpr int alone = 2; // without the curve, when this is seen from the front
} // namespace center_mark
void putarc(window_ref *window, const circle *arc, int mark);
void putcirc(window_ref *window, const vector center, double radius, int mark);
void showarcz(const arc_z *arc);
void draw_ellipse(const conic *ellipse, int mark);
int get_arc_cosmetic(); // whether the display of entities may mark the centres of arcs

// --- marks; marks.cpp, markers.cpp ---
// Those of a zoom-invariant type have their size in pixels.
enum zi_type { zi_plus = 2, zi_cross = 3, zi_disc = 4, zi_text = 5 };
void draw_zi_primitive(window_ref *window, const vector point, int type, double size, const wchar_t *text);
void putstar(window_ref *window, const vector center, const vector axes[3], double size);
void put_dtm_point(const vector point, double size); // as the user wants to see datum points

// --- texts of the device's font; text.cpp, text_sizes.cpp ---
// From the start of the baseline. The height matters to the export alone.
void horwchar(const vector point, const wchar_t *text, double height);
void horwchar_(window_ref *window, const vector point, const wchar_t *text, double height);
void horwchar_in_box(window_ref *window, const vector point, const wchar_t *text, double height);
void write_text_(window_ref *window, const vector point, const wchar_t *text);
void kov_write_text_using_font(window_ref *window, const vector point, const wchar_t *text, int font);
void indep_horwchar(graph_window *window, const float_point position, const wchar_t *text); // at a pixel
void indep_verchar(graph_window *window, const float_point position, const wchar_t *text);
void indep_write_text(graph_window *window, const float_point position, const wchar_t *text); // isn't recorded

// The size of a text in model units.
void get_text_outline(window_ref *window, const wchar_t *text, double *width, double *height);
void get_text_outline_(window_ref *window, const wchar_t *text, double *width, double *height);
void get_text_outline_for_font(window_ref *window, int font, const wchar_t *text, double *width, double *height);

// --- what keeps its size when the window zooms; zoom_invariance.cpp ---
// With the value 1 (zoom_mode in windows.h) every point keeps its distance in pixels from the reference point; null for
// none. Both belong to the current bundle.
int kov_set_invariance(int value);
int kov_get_invariance();
void kov_set_invariance_ref_point(const vector point);

// --- who draws; user_calls.cpp ---
// 1 while a program that uses the toolkit draws, and not the toolkit itself.
int in_user_graphic_display();

// --- arcs as devices and display lists have them; float_arc.cpp ---
// It runs from the start to the end direction, counter-clockwise about its normal. The angles are those that it covers
// as it is seen from the front, counter-clockwise from the x axis: where the normal points away, they begin at the end
// direction. Of a tilted arc they only tell how far it runs. Equal angles mean a full circle.
struct float_arc {
    float radius;
    float_point center;
    float start_angle, end_angle;
    float_point start_direction, end_direction; // of unit length, from the centre to the ends
    float_point normal;
};
double sweep_of(const float_arc &arc); // how far it runs, which is more than 0

// The same arc where a matrix puts it, be that turned, mirrored or tilted. Stretched or in perspective it is none any
// more.
float_arc placed_arc(const float_arc &arc, const matrix4 matrix);
bool stays_arc(const float_arc &arc, const matrix4 matrix);

// The same by a matrix with this scale that doesn't turn the arc; 1 for mirrored when it reverses orientation.
void graph_arc_x_matrix4(const float_arc *arc, float_arc *out, const matrix4 matrix, double scale, int mirrored);

// --- between doubles and floats; float_conversions.cpp ---
// What is at most 1e-5 becomes 0; a null matrix is the identity.
void matrix4_double_float(const matrix4 matrix, float out[16]);
void matrix4_float_double(const float matrix[16], matrix4 out);
void point_double_float(const vector point, float_point out);
