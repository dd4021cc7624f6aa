// What the toolkit asks of the back ends themselves. All else goes through the device table of a window
// (device_table.h) or the functions that the chosen back end offers by name (named_functions.h). No X header is needed.
//
// The sources stand in backends/.
#pragma once
#include "graphics/named_functions.h"
#include "math/math_types.h"

#include <type_traits>

struct graph_window;
struct window_ref;

// A function that a back end offers by name.
struct func_table {
    template <class F>
    func_table(const named_function<F> &named, std::type_identity_t<F> *function)
        : name(named.name), function(as_bound_function(function)) {}

    const char *name; // begins with "dep_"
    bound_function function;
};

// --- the functions of a back end; x11/back_end.cpp, xgl/back_end.cpp ---
// The functions of a back end, and how many there are. Where XGL can't be used, smi_get_func_table says so, makes X11
// the graphics type and gives its functions.
int x11_get_func_table(const func_table **rows);
int smi_get_func_table(const func_table **rows);

// --- options; x11/resources.cpp, x11/colours/colour_maps.cpp, softshade/options.cpp, x11/devices.cpp ---
// They are set before the display is opened. The two with a text answer 0, or 100 for a text without a number that
// makes sense.
int x11_set_visual(int visual_class);            // 0 whatever suits, 5 TrueColor; answers it
int x_pseudocolor_mapsize(const wchar_t *value); // colours that may be allocated, 40 to 256
int set_config_rejection_radius(const wchar_t *value);
int set_rejection_thermo(int on);
int kov_set_input_devices_allowed(int allowed); // dials and 3D mice

// --- the display; x11/display.cpp, x11/server/server.cpp, x11/menus.cpp ---

const char *x_get_display_name();
int is_bad_japanese_server();                                        // 1 where menu titles can only be plain texts
void get_kovclock_geometry(int *x, int *y, int *width, int *height); // of the busy clock, in pixels

// --- colours; x11/colours/colour_entries.cpp, x11/colours/colour_cache.cpp ---

const char *x_get_visual_id_str(unsigned long visual_id); // valid until the next call
int pack_rgb(const double *rgb);                          // 0x00RRGGBB

// --- what has happened; x11/exposure.cpp, x11/notifications.cpp ---
// Takes the next exposure that waits: 1 with what has to be redrawn, the slot of a menu or the id of a window; 0 when
// none waits.
enum class exposed_kind { menu = 1, window = 2 };
int x11_next_exposure(exposed_kind *kind, int *id);

// Handles one notification that other programs or signal handlers left, or waits 10 ms when there is none.
void handle_first_notify_CB();

// --- shading in software; softshade/options.cpp, softshade/run.cpp, softshade/raster.cpp ---
// shading_is_visible tells whether a box of the model is large enough on the screen, under a matrix with this scale.
// The last function takes what the slot load_hardware_matrix takes.
int get_bitmap_offset(); // by how many rows its picture is shifted
double get_rejection_radius();
int shading_is_visible(window_ref *window, const outline box, const matrix4 to_device, double scale, double radius);
int softshade_load_hardware_matrix(graph_window *window, const double *view, const double *local, double bottom,
                                   double top, double left, double right, double near_z, double far_z);

// Frees the picture into which a window was shaded, when the window goes.
void softshade_release_raster(graph_window *window);

// --- lines that are inverted; x11/back_end.cpp ---
// Whether X draws the lines that are inverted while another renderer draws the rest. The view is then not left to the
// hardware.
int x11_using_x_for_opengl_xor();
