/*
 * Hands colours to a device's colour map through the function table of a window. A ramp or a
 * wireframe pair first asks the current window whether changes are allowed, then scales the colour
 * for each entry and defines it. Entries go to the base window's drawing and to set_rgb_of as
 * well.
 */
#include "graphics/draw/colours/map_entries.h"

#include "graphics/colours.h"
#include "graphics/draw/colours/rainbow.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

#include <algorithm>

namespace {

constexpr double dimmed = 0.6;

// Without a window the answer is 0, which the ramp and wireframe calls read as "no changes
// allowed". The busy_device lives until the device's function has returned.
template <auto slot, class... A> int call_device(graph_window *window, const A &...arguments) {
    if (!window) return 0;
    const busy_device busy(window);
    return (window->functions.*slot)(window, arguments...);
}

void define_part(int index, double factor, const color *shown) {
    double rgb[3];
    scalar_x_rgb(factor, shown, rgb);
    define_colormap_entry(index, rgb);
}

} // namespace

int get_free_colormap_indices(int *list) {
    return call_device<&graph_fns::get_free_colormap_indices>(get_current_window_address(), list);
}

int colormap_changes_allowed() {
    return call_device<&graph_fns::colormap_changes_allowed>(get_current_window_address());
}

int define_colormap_entry(int index, const double *rgb) {
    set_rgb_of(index, rgb);
    call_device<&graph_fns::define_colormap_entry>(drawing_window(get_base_window_ptr()), index, rgb);
    return 0;
}

int define_mat_entry(int first, int length, const color *material, int id) {
    call_device<&graph_fns::define_mat_entry>(get_current_window_address(), first, length, material, id);
    return 0;
}

int def_color_ramp(const color *shown, int start, int count, int id) {
    if (!colormap_changes_allowed()) return -1;
    if (is_rainbow_color(shown)) {
        def_rainbow_ramp(start, count);
    } else {
        // Five entries get the factors 0, 0.25, 0.5, 0.75 and 1. A single one gets 0, which is
        // black, since count - 1 can't be a divisor then.
        for (int i = 0; i < count; i++)
            define_part(start + i, count > 1 ? static_cast<double>(i) / (count - 1) : 0, shown);
    }
    return define_mat_entry(start, count, shown, id);
}

int def_wireframe_color(const color *shown, int first, int last) {
    if (!colormap_changes_allowed()) return -1;
    define_part(last, 1, shown);
    // Written second, so the dimmed colour stays where both indices are the same.
    define_part(first, dimmed, shown);
    return 0;
}

int scalar_x_rgb(double factor, const color *from, double *rgb) {
    factor = std::clamp(factor, 0.0, 1.0);
    rgb[0] = factor * from->red;
    rgb[1] = factor * from->green;
    rgb[2] = factor * from->blue;
    return 1;
}
