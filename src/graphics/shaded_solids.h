// How an application draws shaded solids: triangles that the lights of a window shine on, and that hide each other.
//
// The materials, once, with the window current. From then on the color_id of each is its number:
//
//     set_shading_colors(&colors);     // a growable array
//
// A still picture. view maps the model into units of the window, where z points to the user; box is that of the whole
// model; vertices are those of a block, as void **.
//
//     enter_window_low(window);
//     gfn_start_render(window, 1);
//     set_hardware_outline(box, view);
//     load_hardware_data(window, get_graph_fn_ptr(window)->init_window, view, nullptr);
//     const int sides[] = {front_material, back_material};
//     gfn_set_cur_material(window, sides);
//     gfn_write_triangle_block(window, triangle_count, triangles, vertices, 0);
//     gfn_set_edge_overlay(window, 1); // lifts the edges off the faces
//     gfn_write_edge_block(window, edge_count, edges, vertices);
//     gfn_set_edge_overlay(window, 0);
//     gfn_finish_render(window);
//
// A part that stands elsewhere in the model, after the first one:
//
//     matrix4_x_matrix4(place, view, part_view);
//     load_hardware_matrix(window, get_graph_fn_ptr(window)->load_hardware_matrix, part_view, place);
//
// A model that turns: between these two, each picture has initialize_hardware(window) in place of gfn_start_render, and
// gfn_reset_window(window) in place of gfn_finish_render. XGL empties the window in both: draw the first picture at
// once, and a still one afterwards.
//
//     init_dynamic_graphics(window, 8, nullptr);
//     reset_dynamic_graphics(window, 8);
//
// Wires among the solids are edges of strips, for only these turn with the model. Each piece of a wire:
//
//     const strip_vertex piece[] = {start, end, end};
//     const int colors[] = {color_white, edge_color::none, edge_color::none};
//     gfn_write_strip_edges(window, 3, piece, colors);
//
// A section, between set_hardware_outline and load_hardware_data: what is nearer to the user than z, in the view, is
// cut away. X11 leaves wires whole. Position 0 ends it.
//
//     const double position = 0.5 - z * get_pzpixel_scale(window) / (2 * get_hard_outline_radius());
//     const vector sight = {0, 0, 1};
//     gfn_set_clip_plane(window, 0, position, sight);
//
// Perspective: the eye is at z = 0, before the middle of the window, and looks along -z; view makes w = -z / distance.
// Before a picture starts:
//
//     get_current_view_and_object(&shown, nullptr);
//     copy_matrix4(view, shown->view_matrix);
//     shown->offset_x = width / 2;           // of the window, in its units: canvas.world_width
//     shown->offset_y = height / 2;
//     set_window_near_clip_plane(window, 0); // cuts what reaches behind the eye
//     set_window_z_clipping(window, 1);      // and 0 after the picture, or flat drawings vanish
#pragma once
#include "base/chunked_array.h"
#include "graphics/clip.h"
#include "graphics/colours.h"
#include "graphics/device_shims.h"
#include "graphics/toolkit.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

// Colours of edges are logical ones from 1 on, or these; true colours are none.
namespace edge_color {
constexpr int none = -1;      // the edge isn't drawn
constexpr int brightest = -2; // that of the material in full light; for all edges of a material, or for none
} // namespace edge_color

// Blocks: vertices in a chunked array, and triangles that number them, clockwise as they are seen from outside. X11
// takes the edges from the triangles, XGL from records of their own: who wants edges gives both.
struct block_vertex {
    float position[3];
    float normal[3];
    float shade; // the colour, where vertices bring their own
};
struct triangle_record {
    int vertices[3];
    int edge_colors[3]; // of the edges from vertex 0 to 1, 1 to 2 and 2 to 0
    float normal[3];    // for gfn_shade_facet_process
};
struct edge_record {
    int vertices[3];
    int colors[3]; // as in a triangle
    int words[3];  // nobody reads them
};

// Strips: each vertex makes a triangle with the two before it, and the first three run counter-clockwise. They stand in
// a growable array that is kept from picture to picture, with a number that begins as 0: gfn_write_strip may replace
// both. gfn_write_strip_edges takes the vertices as they were, and the colours of the edges counter-clockwise around
// each triangle: from vertex 0 to 1, 1 to 2 and 2 to 0, then of the two that each further vertex brings, which are
// those from 1 to 3 and 3 to 2, from 3 to 4 and 4 to 2, and so on.
struct strip_vertex {
    float position[3];
    float normal[3];
    float shade;
    int word; // 0 in a kept strip's first vertex: it isn't complete (backends/triangle_data.h)
};

// --- models that turn; toolkit/windows/device_calls.cpp ---

// Without a window or without graphics they do nothing; all answer 0.
int initialize_hardware(window_ref *window);
int reset_hardware(window_ref *window);

// Dynamic graphics: the model turns while the user drags it. With flag 8 the hardware does it.
int init_dynamic_graphics(window_ref *window, int flags, const view *shown);
int dynamic_update_window(window_ref *window);
int reset_hardware_graphics(window_ref *window, int flags);
int disable_hardware_graphics(window_ref *window, int flags);
int reset_dynamic_graphics(window_ref *window, int flags); // the two above
