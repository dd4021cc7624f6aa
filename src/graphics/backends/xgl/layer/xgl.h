// XGL draws with Xlib what Xlib doesn't know: points in space, hidden surfaces, lights and materials. Programs work
// with objects and their attributes:
//
//     xgl_object *const context = xgl_object_create(state, xgl_kind::context, nullptr, {{xgl_device, raster}});
//     xgl_object_set(context, {{xgl_line_color, red}, {xgl_line_width, 2.0}});
//     xgl_multipolyline(context, 1, &points);
//     xgl_context_post(context, 0);
//
// Points pass the context's model transform, which leads to the space of the lights, and its view transform. There y
// points up, and the largest z is the nearest. The VDC window of that space is shown in the DC viewport of the raster,
// whose pixels have y down, and where the smaller z is nearer.
//
// A raster has either indexed colours or RGB ones, and so have all colours of its contexts.
#pragma once
#include <array>
#include <cstdint>
#include <initializer_list>
#include <variant>
#include <vector>

struct _XDisplay;
struct xgl_object;

enum class xgl_kind { context = 2, memory_raster = 3, window_raster = 4, transform = 7, line_pattern = 11 };

enum xgl_attribute {
    // Of the state.
    xgl_version = 205, // const char *

    // Of colour maps. A ramp has the colours of a material, from dark to bright.
    xgl_x_colormap = 301, // int
    xgl_map_size = 305,   // int
    xgl_ramp_count = 308, // int
    xgl_ramps = 309,      // std::vector<xgl_ramp>

    // Of rasters. Nobody can set the second and the third, nor the pixels.
    xgl_max_coordinates = 403, // std::array<double, 3>
    xgl_color_type = 409,      // int: xgl_indexed or xgl_rgb
    xgl_color_map = 410,       // xgl_object *
    xgl_depth = 501,           // int
    xgl_width = 502,           // int
    xgl_height = 503,          // int
    xgl_pixel_mapping = 604,   // std::vector<std::uint32_t>: the pixels of indexed colours
    xgl_buffers_requested = 610,
    xgl_buffers_allocated = 611,
    xgl_draw_buffer = 612,
    xgl_display_buffer = 613,
    xgl_memory_pixels = 701, // std::uint32_t *: 0x00BBGGRR, the bottom row first

    // Of line patterns.
    xgl_segment_count = 1203,
    xgl_segments = 1204,       // std::vector<float>: pixels that are drawn and left out in turn
    xgl_pattern_offset = 1205, // double

    // Of lights.
    xgl_light_type = 1401,          // an xgl_light
    xgl_light_color = 1402,         // xgl_color; with indexed colours, the first number is the intensity
    xgl_light_direction = 1403,     // std::array<float, 3>: in which the light travels
    xgl_light_position = 1404,      // std::array<double, 3>
    xgl_light_attenuation_1 = 1405, // double: what is left is 1 / (1 + 2 * distance)
    xgl_light_attenuation_2 = 1406, // double
    xgl_light_half_angle = 1407,    // double, in right angles
    xgl_light_exponent = 1408,      // double

    // Of contexts: the view.
    xgl_device = 2501,          // xgl_object *
    xgl_model_transform = 2601, // xgl_object *, as the next one; both belong to the context
    xgl_view_transform = 2603,
    xgl_clip_bounds = 2604, // xgl_box
    xgl_vdc_window = 2605,  // xgl_box
    xgl_dc_viewport = 2606, // xgl_box
    xgl_clip_planes = 2607, // int: xgl_clip_sides, xgl_clip_near, xgl_clip_far

    // Frames.
    xgl_background_color = 2620, // xgl_color
    xgl_new_frame_action = 2625, // int: an xgl_action
    xgl_hidden_surfaces = 2626,  // int: 1 with a z-buffer

    // Everything that is drawn.
    xgl_depth_cue_mode = 2613,   // int: xgl_depth_cue_on, or 0
    xgl_depth_cue_color = 2614,  // xgl_color
    xgl_depth_cue_planes = 2615, // std::array<double, 2>: the z of the nearer and the farther plane
    xgl_depth_cue_scales = 2616, // std::array<double, 2>: the shares that drawn colours keep there
    xgl_plane_mask = 2618,       // int
    xgl_raster_operation = 2619, // int: xgl_invert or xgl_copy

    // Lines and texts.
    xgl_line_color = 2637,
    xgl_line_style = 2641,   // int: 1 with a pattern
    xgl_line_pattern = 2642, // xgl_object *
    xgl_line_width = 2644,   // double
    xgl_text_color = 2742,
    xgl_smoothing = 2634, // int, as the next one; kept, without an effect
    xgl_smoothing_filter = 2635,

    // Surfaces. What comes in pairs is for front faces and for back faces.
    xgl_front_color = 2654,
    xgl_back_color = 2678,
    xgl_interior = 2655,     // int: xgl_filled or xgl_outlined
    xgl_front_source = 2659, // int: xgl_colors_of_points when they bring any
    xgl_back_source = 2682,
    xgl_face_culling = 2674,   // int: xgl_drop_back_faces, or 0
    xgl_two_sided = 2675,      // int: 1 when back faces have their own attributes
    xgl_front_lighting = 2685, // int: an xgl_lighting
    xgl_back_lighting = 2686,
    xgl_front_ambient = 2687, // doubles, as all coefficients
    xgl_back_ambient = 2688,
    xgl_front_diffuse = 2689,
    xgl_back_diffuse = 2690,
    xgl_front_specular = 2691,
    xgl_back_specular = 2692,
    xgl_front_specular_color = 2693,
    xgl_back_specular_color = 2694,
    xgl_front_specular_power = 2695,
    xgl_back_specular_power = 2696,
    xgl_front_transparency = 2683,
    xgl_back_transparency = 2684,
    xgl_transparency_method = 2707, // int: xgl_leave_out_pixels or xgl_mix_colors

    // Lights.
    xgl_light_count = 2518,
    xgl_lights = 2519,         // std::array<xgl_object *, 8>
    xgl_light_switches = 2708, // std::array<int, 8>
};

constexpr int xgl_indexed = 0, xgl_rgb = 2;
constexpr int xgl_clip_sides = 15, xgl_clip_near = 16, xgl_clip_far = 32;
constexpr int xgl_invert = 6, xgl_copy = 12;
constexpr int xgl_depth_cue_on = 2;
constexpr int xgl_filled = 0, xgl_outlined = 4;
constexpr int xgl_colors_of_points = 2;
constexpr int xgl_drop_back_faces = 2;
constexpr int xgl_leave_out_pixels = 1, xgl_mix_colors = 2;
constexpr int xgl_max_lights = 8;

enum xgl_action { xgl_vretrace = 1, xgl_clear = 2, xgl_clear_depths = 4, xgl_switch_buffer = 8 };
enum xgl_light { xgl_ambient_light, xgl_directional_light, xgl_point_light, xgl_spot_light };
enum xgl_lighting { xgl_lit_never = 0, xgl_unlit = 1, xgl_lit_per_facet = 2, xgl_lit_per_vertex = 3 };

union xgl_color {
    float rgb[3]; // from 0 to 1
    int index;
};
struct xgl_ramp {
    int offset, length;
};
using xgl_box = std::array<double, 6>; // x, y and z, each from the least to the greatest

using xgl_value =
    std::variant<int, double, xgl_color, xgl_box, std::array<double, 2>, std::array<double, 3>, std::array<float, 3>,
                 xgl_object *, std::array<xgl_object *, xgl_max_lights>, std::array<int, xgl_max_lights>,
                 std::vector<float>, std::vector<std::uint32_t>, std::vector<xgl_ramp>, std::uint32_t *, const char *>;
struct xgl_setting {
    xgl_attribute attribute;
    xgl_value value;
};
using xgl_settings = std::initializer_list<xgl_setting>;

// A window of X, and what its device can do.
struct xgl_window {
    _XDisplay *display;
    int screen;
    unsigned long window;
};
struct xgl_inquiry {
    const char *name;
    int has_dga;          // draws beside the server
    unsigned color_types; // with the top bit: indexed colours
    int buffers;
    int has_hardware_depths;
};
constexpr unsigned xgl_has_indexed_colors = 0x80000000;

// --- objects and matrices; objects.cpp, rasters.cpp ---
// The state, from which all else is made; null when there is no XGL. It stays to the end of the process.
xgl_object *xgl_open(int options);
const xgl_inquiry *xgl_inquire(xgl_object *state, const xgl_window &window);

// Objects. Only window rasters need a window. Whoever makes one destroys it, contexts before their raster.
xgl_object *xgl_object_create(xgl_object *state, xgl_kind kind, const xgl_window *window, xgl_settings settings);
void xgl_object_destroy(xgl_object *object);
void xgl_object_set(xgl_object *object, xgl_settings settings);
const xgl_value &xgl_object_value(const xgl_object *object, xgl_attribute attribute);
template <class T> const T &xgl_object_value_of(const xgl_object *object, xgl_attribute attribute) {
    return std::get<T>(xgl_object_value(object, attribute));
}
template <class T> void xgl_object_get(const xgl_object *object, xgl_attribute attribute, T *out) {
    if (const T *const value = std::get_if<T>(&xgl_object_value(object, attribute))) *out = *value;
}

// Matrices are in rows, for points written as rows.
void xgl_transform_write(xgl_object *transform, const float matrix[16]);
void xgl_transform_identity(xgl_object *transform);
void xgl_transform_multiply(xgl_object *out, const xgl_object *first, const xgl_object *second);

// Keeps attributes until the pop; of transforms their matrices.
void xgl_context_push(xgl_object *context, std::initializer_list<xgl_attribute> attributes);
void xgl_context_pop(xgl_object *context);

// --- frames; rasters.cpp ---
// What is drawn is only sure to be seen after a post; wait 1 comes back when it is.
void xgl_context_new_frame(xgl_object *context);
void xgl_context_post(xgl_object *context, int wait);
void xgl_window_raster_resize(xgl_object *raster); // to the size that the window has now

// Where X draws into the buffer that is drawn in: the window, or a pixmap in its place.
unsigned long xgl_window_raster_drawable(const xgl_object *raster);

// A part of a memory raster, to a place in the window. Both count from the bottom.
struct xgl_rectangle {
    int x, y, width, height;
};
void xgl_context_copy_raster(xgl_object *context, const xgl_object *memory, const xgl_rectangle &part, int x, int y);

// Points.
enum class xgl_point_type { plain = 7, normal = 23, color = 39, color_normal = 55 };
struct xgl_point {
    float position[3];
};
struct xgl_normal_point {
    float position[3], normal[3];
};
struct xgl_color_point {
    float position[3];
    xgl_color color;
};
struct xgl_color_normal_point {
    float position[3];
    xgl_color color;
    float normal[3];
};
struct xgl_point_list {
    xgl_point_type type;
    const void *box; // none
    int count;
    int data_count; // further words behind each point, which only surfaces may have; nobody reads them
    const void *points;
};
struct xgl_facet_list {
    int type; // 2: with normals
    int count;
    const float (*normals)[3];
};

// --- lines, curves and areas; vectors.cpp ---
// Points with colours bring that of the line that ends there.
void xgl_multipolyline(xgl_object *context, int count, const xgl_point_list *lists);
void xgl_multimarker(xgl_object *context, const xgl_point_list &points);

// Curves and areas, filled or outlined. The directions are those of the plane that they lie in, x, y and z. Filled
// areas end before their right and their lower edge, so that neighbours don't overlap; upright rectangles have all of
// their edge, as lines around them.
using xgl_directions = float[3][3];
struct xgl_arc {
    float center[3], radius, start, end; // in radians, counterclockwise
};
struct xgl_ellipse {
    float center[3], axes[2], turn, start, end; // axes from end to end; the second may run down
};
struct xgl_flat_rectangle {
    float corner[3], width, height;
};
void xgl_multiarc(xgl_object *context, const xgl_arc &arc, const xgl_directions &directions);
void xgl_multicircle(xgl_object *context, const float center[3], float radius, const xgl_directions &directions);
void xgl_multi_elliptical_arc(xgl_object *context, const xgl_ellipse &arc, const xgl_directions &directions);
void xgl_multirectangle(xgl_object *context, const xgl_flat_rectangle &rectangle, const xgl_directions &directions);

// --- surfaces; surfaces.cpp, vectors.cpp ---
// A face is a front face when its normal points to the eye: that of the facet, or else the mean one of its points.
// Without either it is when its points run clockwise on the screen.
void xgl_multi_simple_polygon(xgl_object *context, const xgl_facet_list *facets, const xgl_point_list &points);
void xgl_polygon(xgl_object *context, const float normal[3], const xgl_point_list &boundary);
void xgl_triangle_strip(xgl_object *context, const xgl_facet_list *facets, const xgl_point_list &points);

void xgl_stroke_text(xgl_object *context, const wchar_t *text, const float position[3]);
