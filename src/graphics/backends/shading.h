// The software shader, which draws the triangles of applications (shaded_solids.h) for X11 into the window's picture in
// memory (window_bitmap) and puts that on the screen. No X header is needed.
//
// The sources stand in softshade/.
#pragma once
#include "graphics/shaded_solids.h"
#include "graphics/windows.h"

#include <vector>

struct light_entry;

// A corner on its way into the picture in memory, in pixels with y down. The larger z is nearer.
struct softshade_vertex {
    float x, y, z;
    float shade; // a colour index of the picture, with its fraction
    float w;     // weight in perspective; w and depth are the rasteriser's
    int depth;
    int edge; // the colour index of the edge to the next corner; 0 or less for none
};

// The lights of a window as the shader computes with them.
struct softshade_light {
    int kind; // a light_kind
    int on;
    double intensity;
    vector place; // the direction to a directional light, or the position of a point light
};
constexpr int softshade_light_count = 8;

struct color_ramp {
    int length, base;
};

// A vertex of the current block or strip that has been transformed already.
struct cached_vertex {
    float x, y, z, shade;
    int stamp; // of the block or strip that it belongs to
};

// The shader's settings of one window.
struct softshade_info {
    double ambient = 0.1, diffuse = 0.4, specular = 0.6, exponent_factor = 0.2;
    color_ramp front{}, back{};
    int material = 0;
    int facet_normals = 0; // 1: triangles have one normal each
    int vertex_colors = 0; // 1: vertices bring their own shade
    int two_sided = 0;     // 1: back faces are drawn, too
    int section_plane = 0; // 1 while there is one
    int transparency = 0;  // 1: materials may be transparent
    int specular_light = 0;
    softshade_light lights[softshade_light_count]{};
    float transparency_override = -1; // from 0 to 1, or negative for none
    std::vector<cached_vertex> cache; // by vertex number
};

// --- the settings of a window; ../x11/windows.cpp, lighting.cpp ---
// Of a window: null without a device record, and for windows inside another one.
softshade_info *softshade_of(const graph_window *window);

// For the device record, which owns it. A deleted one is null.
void softshade_init_info(softshade_info **info);
void softshade_delete_info(softshade_info **info);

// --- device functions; run.cpp, lighting.cpp ---
// The device functions that shade (device_slots.def). A window's own lines and colours go into the picture while it is
// being shaded.

int softshade_shade_color_process(graph_window *window, int on);
int softshade_shade_facet_process(graph_window *window, int on);
int softshade_shade_2sided_process(graph_window *window, int on);
int softshade_set_trans_override(graph_window *window, double value);
int softshade_define_mat_entry(graph_window *window, int first, int length, const color *colour, int material);
int softshade_clear_zbuffer(graph_window *window, int flag);
int softshade_init_window(graph_window *window, const double *view, const double *local, double bottom, double top,
                          double left, double right, double near_z, double far_z);
int softshade_initialize_hardware(graph_window *window);
int softshade_load_hardware_matrix(graph_window *window, const double *view, const double *local, double bottom,
                                   double top, double left, double right, double near_z, double far_z);
int softshade_set_current_dl_xform(graph_window *window, const double *view, const double *local, double bottom,
                                   double top, double left, double right, double near_z, double far_z);
int render_triangle(graph_window *window, const softshade_vertex *vertices, int front, int perspective);
int softshade_reset_window(graph_window *window);
int softshade_set_cur_material(graph_window *window, const int *pair);
int softshade_update_window(graph_window *window);
int softshade_write_strip(graph_window *window, int count, strip_vertex **vertices, int *converted);
int softshade_write_strip_edge(graph_window *window, int count, const strip_vertex *vertices, const int *colours);
int softshade_write_triangle_block(graph_window *window, int count, const triangle_record *triangles, void **vertices,
                                   int two_sided);
int softshade_color_ramp_data(graph_window *window, int start, int first_length, int length, int *count);
int softshade_has_clip_plane(graph_window *window);
int softshade_set_clip_plane(graph_window *window, int plane, double position, const double *direction);
int softshade_has_mono_lights(graph_window *window);
int softshade_start_rendering(graph_window *window, int shaded);
int softshade_finish_rendering(graph_window *window);

int softshade_putlin(graph_window *window, const float_point a, const float_point b);
int softshade_put_multi_line(graph_window *window, const float_point *starts1, const float_point *ends1,
                             const float_point *starts2, const float_point *ends2, int count1, int count2);
int softshade_put_multi_polyline(graph_window *window, const float_point *points, const int *counts, int n);
int softshade_set_color(graph_window *window, int colour);
int softshade_set_disp_mode(graph_window *window, int mode);

// --- the shader's part of a device table; device_functions.cpp ---
// Solids, and lines into the picture. The last function makes the whole table, for a back end that draws everything
// through the shader; it answers 1.
void add_shader(graph_fns *table);
void add_raster_lines(graph_fns *table);
int post_get_graph_funcs(graph_fns *table);

// --- what the shader offers by name; lighting.cpp ---
// named_functions.h has the names.

int softshade_show_lights();
int softshade_has_directional_light();
int softshade_has_point_light();
int softshade_has_spot_light();
int softshade_number_lights();
int softshade_has_light_dynamics(graph_window *window);
int softshade_has_color_dynamics(graph_window *window);
int softshade_define_light_entry(graph_window *window, const light_entry *light, int index, int mode);

// --- switches of the process; options.cpp ---
// For all back ends, beside those in back_end.h.

int get_show_shaded_edges(); // over shaded faces
int set_show_shaded_edges(int on);

// Whether applications keep the triangles that they made for shading. Devices that shade themselves always want them.
// The setter answers what held before; switched off, it has those that are kept freed.
int is_triangles_saved();
int set_save_trng_flag(int on);

// What the maker of strips asks. The setters answer their argument.
int get_make_long_strips();
int set_make_long_strips(int on);
int get_make_dg_strips(); // always 1, whatever is set
int set_make_dg_strips(int on);
int get_scan_graphics_allow(); // always 1

// --- what the shader asks of X11; ../x11/drawing.cpp ---

int x11_clear_window(graph_window *window);
