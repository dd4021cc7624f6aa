// Graphics windows. Two records stand for them: a graph_window is one window on the screen, a kov_window is a bundle of
// those that show the same object, and names one of them as its drawing window. Applications hold bundles. Calls that
// take a window_ref take either, and work on the drawing window of a bundle.
#pragma once
#include "geometry/entity.h"
#include "graphics/device_table.h"
#include "graphics/window_parts.h"
#include "math/math_types.h"

#include <cstddef>
#include <cstdint>

struct action_group_list;
struct bitmap_color;
struct callback_list;
struct kov_window;
struct palette_entry;
struct text_ref_list;
struct uif_component;
struct view;
struct viewport;

struct window_ref {
    std::uintptr_t tag; // 1 in a bundle, 0 in a window
};

// What the drawing code pushes to map its coordinates into the window's. Pushes of the matrix on top are only counted.
struct view_stack_entry {
    int push_count;
    bool is_identity; // pushed without a matrix
    matrix4 matrix, inverse;
};
struct view_matrix_stack {
    int top; // -1 when empty
    view_stack_entry entries[10];
};

// Where a window stands and what it shows: its size in world units, its place and size in pixels. The world stays as
// the window was made, whatever the user does to its size: get_zoomed_window_outline tells what is seen.
struct window_canvas {
    double world_width, world_height;
    double x, y;
    double width, height;
};

struct window_text {
    int key;
    text data;
};

struct window_properties {
    int first, second;
    double third;
};

namespace window_class {
constexpr int base = 1;
constexpr int plain = 2;   // has viewports of its own
constexpr int related = 4; // shares the viewports of its parent
constexpr int no_viewports = 16;
constexpr int shares_lists = 32; // shares the display lists of its parent
} // namespace window_class

// Where drawing goes.
namespace output_bits {
constexpr int records = 1; // into the display list
constexpr int draws = 2;   // on the device
} // namespace output_bits

enum class creation_state {
    is_new,
    waits_for_device,  // made without graphics; kovwind_map_all_unmapped makes it real
    waits_for_refresh, // stands on the device
};

struct graph_window : window_ref {
    graph_window *next; // in the list of all windows
    int id;             // 0 to 32
    int parent_id;      // its own id without a parent
    int class_flags;    // window_class
    int kind;           // as given to create_window; 0 and 1 are graphics windows
    int is_main_window;
    creation_state creation;
    bool is_being_deleted; // what is told of it may ask for the same
    int (*create)(graph_window *);
    int (*refresh)(graph_window *);

    // What it shows. Type 0: nothing, the window is free.
    int occupant_type;
    wchar_t occupant_name[33]; // in capitals
    wchar_t title[256];
    wchar_t *user_visible_name; // or null
    std::intptr_t related_word;
    view *edit_view;
    viewport *first_viewport; // shared with the parent in related windows
    viewport *current_viewport;
    int current_viewport_id;

    // Its geometry. Points of the model pass the view matrix on top of the stack, the pan/zoom matrix and the pixel
    // matrix; the combined matrix is all three, or leaves out pan and zoom when the bundle asks for it.
    window_canvas canvas;
    outline zoomed_outline; // the part of the world that is seen
    outline pixel_outline;
    matrix4 pan_zoom, inverse_pan_zoom, previous_pan_zoom;
    matrix4 pixel, inverse_pixel;
    matrix4 pan_zoom_pixel, inverse_pan_zoom_pixel;
    matrix4 combined;
    double combined_scale;
    double pan_zoom_pixel_scale;
    int is_mirrored; // the combined matrix reverses orientation
    view_matrix_stack matrices, saved_matrices;

    // Its device.
    graph_fns functions; // its own copy of the back end's table
    int *graphics_type;  // the words of the process
    int *hardware_status;
    int *busy;             // 1 during device calls
    window_info *device;   // the back end's record
    int has_device_window; // 1 for a window that X11 draws although the back end is another
    int output;            // output_bits
    int flush_disabled;
    int graphics_interrupted;
    uif_component *frame;       // of the user-interface framework, or null
    unsigned long frame_window; // the X window in it
    void *device_block;

    // What drawing needs.
    crosshair_data crosshair;
    drafting_data drafting;
    int drafting_on, free_drafting_on;
    ruler *grid;
    text_params text_parameters;
    text_ref_list *text_references; // texts that are laid out already
    window_text *text_array;
    float line_style_scale;
    int light_count;
    light_entry *lights;
    int z_clipping;
    double near_clip; // 1/1e-9 where nothing is clipped
    int clips;        // 1 while clipping is on
    int position_display;

    // Pictures and shading.
    window_bitmap bitmap;
    int bitmap_color_words[2];
    bitmap_color *bitmap_colors; // growable array
    void *shade_data;
    int device_matrix_is_set;
    kovimage *picture;
    int state_words[3];

    // What tools and applications keep in it.
    msg_scroll_bar *scroll_bar;
    msg_scroll_bar *horizontal_scroll_bar; // of a message window only
    int scroll_word;
    int input_method; // of the Japanese conversion window: 1 when it was opened, -1 when it can't be, 0 before
    palette_entry *palette;
    palette_entry *highlighted_palette_entry;
    int (*immediate_pick)(graph_window *, const double *point, int first, int second);
    window_properties *properties;
    void *fem_mesh_data;
    int inherited_words[3];
    void *display_data;
    int update_word;        // other than 0: its display lists can't be shared
    std::int64_t timestamp; // in seconds
};

using window_function = std::intptr_t (*)(kov_window *, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t,
                                          std::intptr_t, std::intptr_t);

// What an application attaches to a bundle; event is 1 for a call, 2 for the last one.
struct window_data {
    int (*callback)(kov_window *, std::intptr_t object, int event, const std::intptr_t *words);
    std::intptr_t words[6];
};

// What an application wants to do with picks and moves in a window: 1 when it has used one up. The point is in world
// units, and held is the button that is down while the mouse moves. Trails have only the calls with a button: a replay
// doesn't repeat moves.
struct mouse_callback {
    int (*function)(kov_window *, const double *point, int button, int held, std::intptr_t data);
    std::intptr_t data;
};

// How the combined matrix treats pan and zoom.
namespace zoom_mode {
constexpr int normal = 0;
constexpr int converts_points = 1; // drawing that keeps its size
constexpr int ignored = 3;         // the pixel matrix alone
} // namespace zoom_mode

struct kov_window : window_ref {
    graph_window *drawing;
    graph_window **members; // growable array
    kov_window *next;
    int zoom_mode;
    vector reference_point; // of drawing that keeps its size; 1/1e-9 in all coordinates for none
    double *model_volume;   // an outline, or null
    std::intptr_t data_object;
    window_data *data;
    mouse_callback mouse;
    callback_list *callbacks; // of graphic input
    action_group_list *action_groups;
    int input_words[2];
};

inline bool is_bundle(const window_ref *window) {
    return window && window->tag == 1;
}
inline graph_window *drawing_window(window_ref *window) {
    return is_bundle(window) ? static_cast<kov_window *>(window)->drawing : static_cast<graph_window *>(window);
}
