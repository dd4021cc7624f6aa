// Windows that XGL draws: their record, and what the files of this room share. Each function begins with smi_. In the
// run mode trace_xgl, functions print their names.
//
// X11 makes the window, and goes on to serve its events, frame and title; XGL draws into it.
#pragma once
#include "graphics/backends/x_device.h"
#include "graphics/backends/xgl/layer/xgl.h"

#include <array>

struct block_vertex;
struct color;
struct light_entry;
struct strip_vertex;

// What the device of a window is good for. Devices are known by their names; variables of the environment stand in for
// the others, and for all of them while SMI_DEV_OVERRIDE is set.
struct smi_device_caps {
    int degammas_background, degammas_materials;
    int lacks_facet_normals;
    int batches_strips;
    int smooths_lines;
    int transparency, blended_transparency;
    int lifts_edges_in_vdc; // and not in the viewport
};

struct smi_material {
    xgl_color color; // with indexed colours, the brightest one of its ramp
    float ambient, diffuse, specular, power;
    xgl_color specular_color;
    float transparency;
    int threshold;
};

enum shading_type {
    shaded_by_nothing = 0, // wireframes
    shaded_by_normals = 1,
    shaded_by_normals_on_both_sides = 2,
    shaded_by_facets = 3,
    shaded_by_facets_on_both_sides = 4,
    shaded_by_own_colors = 5,
};

enum shade_pass { pass_of_all, pass_of_opaque, pass_of_transparent };

// The view as it was sent. A 2D drawing on top has one of its own for a while.
struct smi_view {
    xgl_box vdc_window, clip_window; // the second one is cut by the section plane
    int has_perspective, z_clipping;
};

struct smi_window_info : window_info {
    xgl_object *raster = nullptr, *context = nullptr, *line_pattern = nullptr, *memory = nullptr;
    xgl_object *view_transform = nullptr, *model_transform = nullptr; // the context's
    smi_device_caps caps{};

    // View.
    double aspect = 0; // height divided by width
    smi_view view{}, view_below{};
    int is_pushed = 0; // a 2D drawing is on top
    xgl_box viewport{};
    double deepest = 0, near_fraction = 0; // the near plane of the viewport is this part of the deepest z
    int section_plane = 0;
    double section_fraction = 0;
    double depth_cue = -1; // -1: none
    int depth_cue_wanted = 0, depth_cue_applied = 0, is_spinning = 0;
    int edge_overlay = 0;

    // Frames.
    int flushes = 1; // after each primitive
    int new_frame_action = 0, hidden_surfaces = 0;
    int is_double_buffered = 0, buffers = 1;
    int frame_is_open = 0;
    int buffers_end_with_frame = 0; // there are two for this frame alone: no model turns

    // What was sent last; -1 is nothing.
    int current_color = -1, draw_mode = -1;
    double line_width = -1;
    int line_is_patterned = 0;
    int smoothing = 0;
    int arc_was_drawn = 0;

    // Shading.
    int shading = shaded_by_normals, shading_sent = shaded_by_nothing;
    int two_sided = 0, two_sided_wanted = 0; // the second holds for all surfaces, whatever single ones ask for
    int color_shaded = 0;
    int batch_form = -1; // whether the strips of the batch are shaded by their own colours; -1 before the first one
    std::array<xgl_object *, xgl_max_lights> lights{};
    std::array<int, xgl_max_lights> light_switches{};
    int lights_on = 0, lights_changed = 0, light_state = 0;
    double model_center[3] = {}, model_size = 0;
    std::vector<smi_material> materials;
    int front_material = -1, back_material = -1;
    int transparency = 0;
    int pass = pass_of_all;
    float transparency_applied = 0, transparency_override = -1;
    int threshold = 100; // what is above is left out, if it is below 100
    int skips = 0;       // nothing is drawn in this material

    bool has_threshold() const { return threshold < 100; }
};

inline smi_window_info &smi_info(const graph_window *window) {
    return *static_cast<smi_window_info *>(window->device);
}
inline bool smi_has_context(const graph_window *window) {
    return window->device && !window->has_device_window;
}

// --- the back end; back_end.cpp ---

bool smi_traces();
void smi_trace(const char *function);

// The device, as it was asked at the start.
const xgl_inquiry *smi_get_inq_info();
xgl_object *smi_sys_state(); // null without XGL
bool smi_has_rgb();
int xgl_is_available(Display **display, int *screen, Window *root); // outputs may be null

// --- frames; frames.cpp ---

void smi_post(const smi_window_info &info); // ends a primitive
void smi_set_action(smi_window_info &info, int action);
void smi_new_frame(const smi_window_info &info); // behind all that was drawn, in the background's present colour
void smi_new_frame_with(const smi_window_info &info, int action); // instead of the action that is set
int smi_window_exposure(graph_window *window, int kind);
void smi_double_buffering_on(smi_window_info &info);
void smi_double_buffering_off(smi_window_info &info);
void smi_switch_buffer(const smi_window_info &info); // shows the other one, whatever new frames do
void smi_initialize_hardware_for_wireframe(graph_window *window);

// While it lives, the functions of X11 draw into an XGL window, over what was drawn before and into the same buffer.
class smi_drawing_by_x11 {
public:
    explicit smi_drawing_by_x11(graph_window *window);
    ~smi_drawing_by_x11();
    smi_drawing_by_x11(const smi_drawing_by_x11 &) = delete;

private:
    smi_window_info &info;
    const Window own;
};

// Everything that draws calls it first, also what brings its own colours: strips that wait are drawn, and the window
// hears of a new mode of drawing. The source is colours.cpp.
void smi_begin_drawing(smi_window_info &info);

// --- view; view.cpp ---

void smi_fit_viewport(smi_window_info &info);      // to the window's size
void smi_show_whole_window(smi_window_info &info); // in its own coordinates, without a model
void smi_reset_perspective(smi_window_info &info);
void smi_end_depth_cue(smi_window_info &info);

// --- colours; colours.cpp, materials.cpp ---

xgl_color smi_color_of_entry(const smi_window_info &info, int entry); // of the device's colours
xgl_color smi_background(const smi_window_info &info);
const std::vector<std::uint32_t> &smi_pixels_of_indices(); // of XGL, where colours are indexed
int smi_index_of_pixel(int pixel);
void smi_degamma_bg_color(float rgb[3]);
void smi_degamma_matl_intensity(float *value);

// --- shading; shading.cpp, lights.cpp ---

void smi_setup_shdctx(smi_window_info &info);
void smi_setup_wirctx(smi_window_info &info);
void smi_set_shd_surf_type(smi_window_info &info, int two_sided);
void smi_initialize_lights(smi_window_info &info);

// --- offered by name; lights.cpp, materials.cpp, colours.cpp ---

int smi_define_light_entry(graph_window *window, const light_entry *light, int number, int mode);
int smi_load_model_dimensions(graph_window *window, const double *center, double size);
int smi_set_transparency(graph_window *window, int on);
int smi_set_threshold(graph_window *window, int percent);
int smi_set_line_smooth(graph_window *window, int on);

// --- triangles and their edges; strips.cpp, edges.cpp, primitives.cpp ---
// Strips wait in a batch where the device is quicker with few long ones. All that follows flushes it first.
void smi_flush_batch();
void smi_free_buffers();
int smi_write_strip_batched(graph_window *window, int count, strip_vertex **vertices, int *converted);
int smi_write_strip_batched_smi_fmt(graph_window *window, int count, strip_vertex **vertices, int *converted);
using block_corners = std::array<const block_vertex *, 3>;
bool smi_find_corners(void **vertices, const int (&numbers)[3], block_corners *corners); // false when one is missing
int smi_display_edges(graph_window *window, int count, const strip_vertex *vertices);    // in the current colour
void smi_draw_arc_marker(smi_window_info &info); // before the first line behind an arc
