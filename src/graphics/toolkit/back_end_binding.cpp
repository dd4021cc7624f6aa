/*
 * Connects the toolkit to one of its graphics back ends and keeps settings of the device for the
 * whole process. graph_init asks the chosen back end for its table of functions and binds them by
 * name. Until then, fill_graph_fns_w_dummy can give a table a harmless function in every slot. The
 * remaining calls keep flags for shading, spin, lights and depth cueing, or measure windows.
 */
#include "graphics/toolkit/back_end_binding.h"

#include "base/formatter.h"
#include "graphics/back_end.h"
#include "graphics/device_table.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/no_graphics.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <strings.h>
#include <utility>

namespace {

struct graphics_name {
    const char *name;
    int type;
};

// Wider than the next table: these names serve messages about types that can't be used here, while
// a name from outside is looked up in the next one.
constexpr graphics_name known_graphics[] = {
    {"X_WINDOWS", graphics_types::x_windows},
    {"GL", 2},
    {"STARBASE", 1},
    {"PEX", 6},
    {"XGL", graphics_types::xgl},
    {"SUN WINDOWS", 4},
    {"OPENGL", 7},
    {"NO_GRAPHICS", graphics_types::none},
    {"WIN32_GDI", 9},
    {"GPX", 11},
};

// The first one is the default.
constexpr graphics_name available_graphics[] = {
    {"XGL", graphics_types::xgl},
    {"X_WINDOWS", graphics_types::x_windows},
    {"NO_GRAPHICS", graphics_types::none},
};

int priority, hardware_shading, hardware_spin, hardware_status, depth_cueing;
int light_is_on[4] = {1, 0, 0, 0};
double message_height;

// Negative when the back end isn't there.
int functions_of(int graphics_type, const func_table **rows) {
    switch (graphics_type) {
    case graphics_types::none:
        return no_get_func_table(rows);
    case graphics_types::xgl:
        return smi_get_func_table(rows);
    case graphics_types::x_windows:
        return x11_get_func_table(rows);
    default:
        return -1;
    }
}

} // namespace

// A type without a back end ends the program, so a caller who gets an answer has the functions
// bound.
int graph_init(int graphics_type) {
    const func_table *rows;
    const int count = functions_of(graphics_type, &rows);
    if (count < 0) {
        kov_printf("Graphics type '%s' is not available with current window environment.\n",
                   get_any_graphics_string_from_id(graphics_type));
        std::exit(-1);
    }
    for (const func_table &row : std::span(rows, count))
        kov_bind(row.name, row.function);
    return graphics_type;
}

// Upper and lower case don't matter. For an unknown name the answer is -1 and not the default
// type, which get_default_graphics_type has.
int is_available_graphics(const char *name) {
    for (const graphics_name &row : available_graphics)
        if (strcasecmp(row.name, name) == 0) return row.type;
    kov_printf("Graphics type '%s' is not supported on this platform; using default.\n", name);
    return -1;
}

const char *get_any_graphics_string_from_id(int type) {
    const auto found = std::ranges::find(known_graphics, type, &graphics_name::type);
    return found == std::end(known_graphics) ? nullptr : found->name;
}

int get_default_graphics_type() {
    return available_graphics[0].type;
}

void fill_graph_fns_w_dummy(graph_fns *table) {
// The list of slots is included with a macro that turns each entry into one assignment, so a slot
// added there is filled here as well.
#define DEVICE_SLOT(number, result, name, ...) table->name = graph_dummy;
#include "graphics/device_slots.def"
#undef DEVICE_SLOT
}

int get_graphics_priority() {
    return priority;
}
int set_graphics_priority(int value) {
    return priority = value;
}

// Answers the new value, unlike the setters for spin, wireframe and depth cueing, which answer the
// old one so that it can be restored.
int set_hardware_shading(int value) {
    return hardware_shading = value;
}
int get_software_shading() {
    return !hardware_shading;
}

int set_hardware_spin_status(int value) {
    return std::exchange(hardware_spin, value);
}
int get_hardware_spin_status() {
    return hardware_spin;
}

int set_hardware_wireframe_status(int value) {
    return std::exchange(hardware_status, value);
}
int *get_hardware_status_ptr() {
    return &hardware_status;
}
int hardware_viewing_transf() {
    return get_graphics_type() ? hardware_status : 0;
}

int set_depthcue_status(int value) {
    return std::exchange(depth_cueing, value);
}
int get_depthcue_status() {
    return depth_cueing;
}

int set_light_status(int code) {
    if (code < 6 || code > 13) return 0;
    // Codes 6 to 9 switch lights 0 to 3 on, and 10 to 13 switch them off: 12 gives (12 - 6) % 4 =
    // 2, off. The answer is the light's former state.
    return std::exchange(light_is_on[(code - 6) % 4], code < 10);
}

double set_msg_height(double lines) {
    return message_height = lines;
}
double get_msg_height() {
    return message_height;
}

double get_this_window_scale(window_ref *window) {
    static double base_width = -1; // in pixels
    // The base width is found once and then kept, even when it is an estimate from the current
    // window. Without either window the answer is 1 and nothing is kept, so a later call tries
    // again. A window 600 pixels wide beside a base of 1200 gives 0.5.
    if (base_width < 0) {
        if (window_canvas *const base = get_window_canvas(get_base_window_ptr())) {
            base_width = base->width;
        } else if (graph_window *const current = get_current_window_address()) {
            window_canvas estimate = {};
            indep_size_estimate(current, 0, &estimate);
            base_width = estimate.width;
        } else {
            return 1;
        }
    }
    return get_window_canvas(window)->width / base_width;
}

// Both arrays need room for three numbers. Without a canvas the answer is 1, with lower set to
// zeros and upper left as it was.
int get_window_outline(window_ref *window, double *lower, double *upper) {
    std::fill(lower, lower + 3, 0.0);
    const window_canvas *const canvas = get_window_canvas(window);
    if (!canvas) return 1;
    upper[0] = canvas->world_width;
    upper[1] = canvas->world_height;
    upper[2] = 0;
    return 0;
}
