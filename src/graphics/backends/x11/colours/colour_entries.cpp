/*
 * Defines, reads and resets the logical colours of a window, and gives colour data as text to
 * other programs. An index goes through the index map to a slot, where the colour cache takes or
 * supplies the colour; defining one also writes the server's cell for PseudoColor and GrayScale.
 * The map calls and the text calls use the resources of a fixed class instead of a window's.
 */
#include "graphics/backends/x11/colours/colour_entries.h"

#include "graphics/back_end.h"
#include "graphics/backends/x11/colours/colour_maps.h"
#include "graphics/colours.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

// The classes whose colours are asked for without a window.
constexpr int shared_class = 0, offered_class = 1;

// Where colours have cells, slot and pixel are the same number, so the slot can be passed on as
// the pixel to store. The result is that of the store: 0 where pixels hold the colour, though the
// cache has taken it by then.
int x11_define_colormap_entry(graph_window *window, int index, const double *rgb) {
    const window_info &device = *window->device;
    resource_set *const set = device.resources;
    const int slot = x_get_map_of(set, index);
    int packed, pixel;
    const bool has_cell = x_get_color_cache(set, slot, &packed, &pixel) && pixel >= 0;
    if (!has_cell && !set->has_true_pixels()) return 0; // another program's
    x_set_color_of_index(set, slot, rgb);
    return x_store_color_of_index(device.display, set, slot, rgb);
}

int x11_inqire_colormap_entry(graph_window *window, int index, double *rgb) {
    const resource_set *const set = window->device->resources;
    return x_get_color_of_index(set, x_get_map_of(set, index), rgb);
}

int x11_inq_deflt_colormap_entry(graph_window *, int index, double *rgb) {
    std::fill_n(rgb, 3, 0.0);
    for (const predefined_color &color : x_basic_colors()) {
        // The table isn't sorted by index, so each entry must be compared: in the table for tests,
        // 7 comes after 10.
        if (color.index != index) continue;
        std::copy_n(color.rgb, 3, rgb);
        return 1;
    }
    return 0;
}

// Calls through the window's function table, and passes over indexes that have no default.
int x11_reset_default_colormap(graph_window *window) {
    const graph_fns &device = window->functions;
    for (int index = 0; index < base_color_count; ++index) {
        double rgb[3];
        if (device.inq_deflt_colormap_entry(window, index, rgb)) device.define_colormap_entry(window, index, rgb);
    }
    return 0;
}

// With a null list only the count is returned, so a caller can ask for it first and then bring
// room for that many. Free colours are counted by slot where pixels hold the colour, but by
// logical index where colours have cells; hence the map in the second case.
int x11_get_free_colormap(const resource_set *set, int *list) {
    const int start = set->colors->free_start, count = set->colors->free_count;
    for (int i = 0; list && i < count; ++i)
        list[i] = set->has_true_pixels() ? start + i : x_get_map_of(set, start + i);
    return count;
}
int x11_get_free_colormap_indices(graph_window *window, int *list) {
    return x11_get_free_colormap(window->device->resources, list);
}

int x11_colormap_changes_allowed(graph_window *) {
    return 1;
}

int x11_map_of(graph_window *, int index) {
    return x_get_map_of(x_xwin_choose_resources(shared_class), index);
}
int x11_set_map_of(graph_window *, int index, int entry) {
    x_set_map_of(x_xwin_choose_resources(shared_class), index, entry);
    return 0;
}

// With a depth of 8, low and high of 16 and a step of 4, the count is (256 - 32) / 4 + 1 = 57. The
// step must not be 0.
int x_color_ramp_data(graph_window *window, int low, int high, int step, int *count) {
    *count = ((1 << window->device->resources->visual->depth) - low - high) / step + 1;
    if (*count <= 0) *count = -1;
    return 0;
}

// --- for programs that the toolkit starts ---

static void store_number(long number, char *buffer, int length, int *needed) {
    // Holds any 64-bit number: 20 characters with the sign, and the terminator. The size needed
    // counts the terminator, too, so 42 needs 3.
    char text[24];
    *needed = std::snprintf(text, sizeof text, "%ld", number) + 1;
    if (buffer) std::memcpy(buffer, text, std::min(length, *needed));
}

unsigned long x11_get_colormap_info(char *buffer, int length, int *needed) {
    const resource_set &set = *x_xwin_choose_resources(offered_class);
    store_number(static_cast<long>(set.colors->standard.colormap), buffer, length, needed);
    return set.visual->visualid;
}
int x11_get_color_info(int index, char *buffer, int length, int *needed) {
    const int pixel = x_get_cache_color_index(x_xwin_choose_resources(offered_class), index);
    store_number(pixel, buffer, length, needed);
    return 1;
}

// The text stands in one static buffer that the next call overwrites, so whoever wants to keep it
// must copy it.
const char *x_get_visual_id_str(unsigned long visual_id) {
    static char text[24];
    std::snprintf(text, sizeof text, "%lu", visual_id);
    return text;
}
