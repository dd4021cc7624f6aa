/*
 * Holds the red, green and blue parts of the logical colours for the whole process, and passes
 * questions about device entries to the function table of a window. An index thus has two sides
 * that are kept apart: its parts in the table here and its device entry in the window. set_rgb_of
 * changes the first, set_map_of the second, and copy_map_of both.
 */
#include "graphics/toolkit/colour_table.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/colours.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

using rgb_color = std::array<double, 3>;
rgb_color table[logical_color_count];
int device_map[logical_color_count]; // the index map that all colour maps of the X11 back end share
int system_color_word;

// Indexes 11, 13 and 14 have no row here; set_aliased_colors gives them the device entries of 8
// and 0.
constexpr predefined_color basic_colors[] = {
    {0, {1, 1, 0}},           {1, {1, 0, 0}},          {2, {1, 1, 1}},          {3, {0, 0, 0.54}},
    {4, {0.4, 0.4, 0.4}},     {5, {0, 0, 1}},          {6, {0.71, 0.71, 0.71}}, {8, {1, 0, 1}},
    {9, {0, 1, 1}},           {10, {0, 1, 0}},         {12, {1, 0.67, 0}},      {15, {0.7, 0.7, 0.8}},
    {16, {0.35, 0.35, 0.55}}, {17, {0.28, 0.5, 0.73}}, {7, {1, 1, 1}},
};

bool is_index(int index) {
    return index >= 0 && index < logical_color_count;
}

bool is_part(double value) {
    return value >= 0 && value <= 1;
}

} // namespace

int map_of(int index) {
    graph_window *const window = get_current_window_address();
    return window ? window->functions.map_of(window, index) : 0;
}

int set_map_of(int index, int entry) {
    graph_window *const window = get_current_window_address();
    return window ? window->functions.set_map_of(window, index, entry) : 0;
}

void copy_map_of(int from, int to) {
    set_map_of(to, map_of(from));
    rgb_color rgb;
    if (get_rgb_of(from, rgb.data())) set_rgb_of(to, rgb.data());
}

int init_color_map(int first, int count, const int *entries) {
    if (count < 0) return 0;
    for (int i = 0; i < count; i++)
        set_map_of(first + i, entries[i]);
    return count;
}

void set_qel_colormap(const int *entries) {
    init_color_map(0, logical_color_count, entries);
}

// Copies the entries as they are now, so colours 0 and 8 have to be mapped first, and a later
// change to them doesn't carry over.
void set_aliased_colors() {
    set_map_of(11, map_of(8));
    set_map_of(13, map_of(0));
    set_map_of(14, map_of(0));
}

int is_test_color(int entry) {
    return entry == map_of(color_white);
}
int is_background(int entry) {
    return entry == map_of(color_background);
}

// When the index is no true colour and there is no current window, nothing is stored in rgb, and
// the answer is 0 all the same. Callers have to fill in a default first, as kovgr_get_color_map
// does with white.
int inqire_colormap_entry(int index, double *rgb) {
    if (is_true_color(index)) {
        true_color_to_rgb(index, nullptr, rgb);
    } else if (graph_window *const window = get_current_window_address()) {
        const busy_device busy(window);
        window->functions.inqire_colormap_entry(window, index, rgb);
    }
    return 0;
}

void reset_default_colormap() {
    graph_window *const window = drawing_window(get_base_window_ptr());
    if (!window) return;
    const busy_device busy(window);
    window->functions.reset_default_colormap(window);
}

int kovgr_get_color_map(int index, double *red, double *green, double *blue) {
    rgb_color rgb = {1, 1, 1};
    if (index >= 0) inqire_colormap_entry(index, rgb.data());
    *red = rgb[0];
    *green = rgb[1];
    *blue = rgb[2];
    return index >= 0;
}

// Index -1 resets the colour map and ignores the parts. Parts out of range are refused, not
// clamped: a red of 1.2 answers 0 and changes nothing.
int kovgr_set_color_map(int index, double red, double green, double blue) {
    if (index == -1) {
        reset_default_colormap();
        return 1;
    }
    if (index < 0 || !is_part(red) || !is_part(green) || !is_part(blue)) return 0;
    define_colormap_entry(index, rgb_color{red, green, blue}.data());
    return 1;
}

// Parts that differ by no more than 1e-9 count as equal, so rounding isn't taken for a change. The
// answer is also 0 when there is nothing to compare: no window, no standard entry, or an index
// outside the table.
int color_has_been_redefined(int index) {
    graph_window *const window = get_current_window_address();
    rgb_color standard, current;
    if (!window || !window->functions.inq_deflt_colormap_entry(window, index, standard.data())) return 0;
    if (!get_rgb_of(index, current.data())) return 0;
    return !std::equal(standard.begin(), standard.end(), current.begin(),
                       [](double a, double b) { return std::abs(a - b) <= 1e-9; });
}

void kov_get_gray_range(int *first, int *last) {
    const int id = color_mgr_find_color(get_default_color(), get_shading_color_info(), nullptr);
    *first = *last = 0;
    if (id >= 0) get_intensity_range(id, first, last);
}

int get_rgb_of(int index, double *rgb) {
    if (!is_index(index)) return 0;
    std::ranges::copy(table[index], rgb);
    return 1;
}

int set_rgb_of(int index, const double *rgb) {
    if (!is_index(index)) return 0;
    std::copy(rgb, rgb + 3, table[index].begin());
    return 1;
}

int true_color_of(int index) {
    return is_index(index) ? rgb_to_true_color(-1, table[index].data()) : true_color_flag;
}

void get_ref_color_of(int index, double *rgb) {
    const color *const standard = get_default_color();
    // The default goes in first, and get_rgb_of overwrites it when the index is in the table; the
    // other way round, the default would always win.
    std::ranges::copy(rgb_color{standard->red, standard->green, standard->blue}, rgb);
    get_rgb_of(index, rgb);
}

const predefined_color *get_predef_basic_colors_table() {
    return basic_colors;
}

void init_basic_colors() {
    for (const predefined_color &color : basic_colors)
        set_rgb_of(color.index, color.rgb);
}

// The lowest byte is red: 255 gives the bytes 255, 0, 0 and, with the basic colours set, finds
// index 1. The tolerance of 0.01 is about two and a half steps of 1/255, so a byte of 138 (0.541)
// matches a part of 0.54. The first match wins: white is 2, though 7 starts with the same parts.
int kov_get_index_from_rgb(int packed) {
    const int bytes[] = {packed & 255, packed >> 8 & 255, packed >> 16 & 255};
    const auto same = [](double part, int byte) { return std::abs(part - byte / 255.0) <= 0.01; };
    for (int index = 0; index < logical_color_count; index++)
        if (std::ranges::equal(table[index], bytes, same)) return index;
    if (!user_run_mode())
        kov_printf("kov_get_index_from_rgb: Could not find color %d %d %d\n", bytes[0], bytes[1], bytes[2]);
    return -1;
}

// Hands out the shared array itself, so what one caller writes there shows up for the others.
void x_create_qel_color_map(int **map, int *size) {
    *map = device_map;
    *size = logical_color_count;
}

int set_qel_system_color(int value) {
    return system_color_word = value;
}
int is_system_color() {
    return system_color_word;
}
