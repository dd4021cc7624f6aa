// Colours and modes of drawing. A colour goes to the context only when it isn't the one sent last.
//
// Indexed colours are inverted through one plane: the background's entry with that plane gets the colour of what is
// drawn, and drawing flips the plane between the two.
#include "graphics/colours.h"
#include "base/formatter.h"
#include "graphics/backends/x11/colours/colour_cache.h"
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/xgl/device_functions.h"
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"

#include <algorithm>
#include <cmath>

namespace {

// What holds in all windows. Each hears of a new mode when it is drawn into (smi_begin_drawing).
struct {
    int mode = draw_modes::copy;
    bool dims = false;
} pen;

// Ramps of XGL have their indices side by side, but a server grants cells wherever it has some left. So the free cells
// have the first indices, in the order in which the toolkit takes them. Pixels are numbers of cells.
struct index_table {
    std::vector<std::uint32_t> pixels; // by index
    std::array<int, 256> indices;      // by pixel

    index_table() {
        indices.fill(-1);
        const resource_set *const set = x_xwin_choose_resources(graphics_class);
        std::vector<int> cells(x11_get_free_colormap(set, nullptr));
        x11_get_free_colormap(set, cells.data());
        for (int pixel = 0; pixel < static_cast<int>(indices.size()); ++pixel)
            cells.push_back(pixel);
        for (const int pixel : cells) {
            if (indices[pixel] >= 0) continue;
            indices[pixel] = static_cast<int>(pixels.size());
            pixels.push_back(pixel);
        }
    }
};
const index_table &indexed_colors() {
    static const index_table table;
    return table;
}

// Which plane is flipped to invert indexed colours: 0 for none.
int plane_of_inversion(const smi_window_info &info) {
    return info.draw_mode == draw_modes::invert && !smi_has_rgb() ? x_get_xor_plane() : 0;
}

bool is_word(int color) {
    return color > 0 && is_true_color(color);
}
int entry_of(const smi_window_info &info, int color) { // true colours have none of their own
    return x_get_map_of(info.resources, is_word(color) ? int{color_geometry} : color);
}
xgl_color color_of_word(int word) {
    const auto part = [word](int shift) { return static_cast<float>(word >> shift & 0xFF) / 255; };
    return {{part(16), part(8), part(0)}};
}

// The entry that is shown where a colour is drawn inverted on the background.
void set_xor_color(const smi_window_info &info, int color) {
    const int shown = x_get_map_of(info.resources, color_background) ^ plane_of_inversion(info);
    double rgb[3];
    x_get_color_of_index(info.resources, entry_of(info, color), rgb);
    x_set_color_of_index(info.resources, shown, rgb);
    x_store_color_of_index(info.display, info.resources, shown, rgb);
}

} // namespace

const std::vector<std::uint32_t> &smi_pixels_of_indices() {
    return indexed_colors().pixels;
}
int smi_index_of_pixel(int pixel) {
    return indexed_colors().indices[pixel & 0xFF];
}

// Devices that brighten what they show get a darker background.
xgl_color smi_color_of_entry(const smi_window_info &info, int entry) {
    if (!smi_has_rgb()) return {.index = smi_index_of_pixel(entry)};
    double rgb[3];
    x_get_color_of_index(info.resources, entry, rgb);
    xgl_color color = {{static_cast<float>(rgb[0]), static_cast<float>(rgb[1]), static_cast<float>(rgb[2])}};
    if (info.caps.degammas_background && entry == x_get_map_of(info.resources, color_background))
        smi_degamma_bg_color(color.rgb);
    return color;
}
xgl_color smi_background(const smi_window_info &info) {
    return smi_color_of_entry(info, x_get_map_of(info.resources, color_background));
}

// Drawing.

void smi_begin_drawing(smi_window_info &info) {
    smi_flush_batch();
    if (info.draw_mode == pen.mode) return;
    info.draw_mode = pen.mode;
    info.current_color = -1; // the same index may now be another colour
    const int plane = plane_of_inversion(info);
    xgl_object_set(info.context, {{xgl_plane_mask, plane ? plane : -1},
                                  {xgl_raster_operation, pen.mode == draw_modes::invert ? xgl_invert : xgl_copy}});
}

// Colours.

bool smi_take_color(smi_window_info &info, int color) {
    const int entry = entry_of(info, color), wanted = is_word(color) ? color : entry;
    if (wanted == info.current_color) return false;
    info.current_color = wanted;
    xgl_object_set(info.context, {{xgl_line_color, is_word(color) && smi_has_rgb()
                                                       ? color_of_word(color)
                                                       : smi_color_of_entry(info, entry ^ plane_of_inversion(info))}});
    return true;
}

int smi_set_color(graph_window *window, int color) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    smi_begin_drawing(info);
    if (color < 0) return 0; // that of before the first one
    const bool is_other = smi_take_color(info, color);
    if (plane_of_inversion(info)) set_xor_color(info, color);
    if (is_other || plane_of_inversion(info)) info.front_material = -1;
    return 0;
}
int smi_set_text_color(graph_window *, int) { // each text brings its own
    smi_trace(__func__);
    return 0;
}

int smi_set_disp_mode(graph_window *, int mode) {
    constexpr int dims = 1, shades = 2;
    smi_trace(__func__);
    pen.dims = mode == dims || mode == shades;
    return 0;
}
void smi_take_line_color(graph_window *window) {
    smi_set_color(window, pen.dims ? int{color_hidden} : get_color());
}

// X11 draws the texts, and knows what changes while things are erased.
int smi_draw_mode(graph_window *window, int mode) {
    smi_trace(__func__);
    smi_flush_batch(); // of the mode before
    pen.mode = mode;
    return x11_draw_mode(window, mode);
}

// Widths, patterns and smoothness.

static void set_line_width(smi_window_info &info, double width) {
    if (width == info.line_width) return;
    info.line_width = std::max(width, 1.0);
    xgl_object_set(info.context, {{xgl_line_width, double{static_cast<float>(info.line_width)}}});
}

static void set_line_style(smi_window_info &info, const linestyle *style) {
    constexpr int most_dashes = 16;
    info.line_is_patterned = style->definition == on_off_dashes || style->definition == alternating_dashes;
    if (style->definition == solid_line) {
        xgl_object_set(info.context, {{xgl_line_style, 0}});
        return;
    }
    std::vector<float> segments(std::clamp(style->dash_count, 0, most_dashes));
    std::transform(style->dashes, style->dashes + segments.size(), segments.begin(), [](double length) {
        const bool is_short = std::fabs(length) < 1e6;
        return std::max(static_cast<float>(static_cast<signed char>(is_short ? std::lround(length) : 0)), 1.0F);
    });
    xgl_object_set(info.line_pattern, {{xgl_segment_count, static_cast<int>(segments.size())},
                                       {xgl_segments, segments},
                                       {xgl_pattern_offset, double{static_cast<float>(style->dash_offset)}}});
    xgl_object_set(info.context, {{xgl_line_pattern, info.line_pattern}, {xgl_line_style, info.line_is_patterned}});
}

int smi_set_gc_value(graph_window *window, int kind, const linestyle *style, const line_width_record *width) {
    constexpr int style_changes = 2, width_changes = 3;
    smi_trace(__func__);
    smi_flush_batch();
    if (kind == style_changes && style) set_line_style(smi_info(window), style);
    if (kind == width_changes && width) set_line_width(smi_info(window), width->width);
    return 0;
}

int smi_set_line_smooth(graph_window *window, int on) {
    smi_trace(__func__);
    if (!smi_has_context(window)) return 0;
    smi_window_info &info = smi_info(window);
    info.smoothing = on == 1 ? 2 : 0;
    xgl_object_set(info.context, {{xgl_smoothing, info.smoothing}, {xgl_smoothing_filter, on == 1 ? 3 : 1}});
    return 0;
}

// The colour map.

int smi_inqire_colormap_entry(graph_window *window, int index, double *rgb) {
    smi_trace(__func__);
    const resource_set *const set = window->device->resources;
    return x_get_color_of_index(set, x_get_map_of(set, index), rgb);
}

static void define_entry(resource_set *set, int index, const double *rgb) {
    const int entry = x_get_map_of(set, index);
    x_set_color_of_index(set, entry, rgb);
    x_store_color_of_index(x_get_curr_display(), set, entry, rgb);
}

int smi_define_colormap_entry(graph_window *window, int index, const double *rgb) {
    smi_trace(__func__);
    resource_set *const own = x_xwin_choose_resources(graphics_class);
    resource_set *const other = x_xwin_choose_resources(menu_class);
    if (smi_traces())
        kov_printf("smi_define_colormap_entry, kov_index is %d smi_ind is %d \n", index, x_get_map_of(own, index));
    define_entry(own, index, rgb);
    if (smi_has_rgb() && other != own && index < base_color_count) define_entry(other, index, rgb);
    if (smi_has_context(window)) smi_info(window).current_color = -1; // it may have been this one
    return 0;
}

int smi_get_free_colormap_indices(graph_window *, int *list) {
    smi_trace(__func__);
    return x11_get_free_colormap(x_xwin_choose_resources(graphics_class), list);
}
