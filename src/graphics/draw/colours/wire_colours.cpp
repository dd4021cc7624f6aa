#include "graphics/draw/colours/wire_colours.h"

#include "graphics/colours.h"
#include "graphics/display_lists.h"
#include "graphics/draw/colours/colour_arrays.h"
#include "graphics/draw/colours/colour_mode.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

#include <utility>

namespace {

struct map_entry {
    int device_entry;
    double rgb[3];
};

bool is_on;
int draw_index = color_geometry, dim_index = color_hidden; // in use
map_entry saved_geometry, saved_hidden;

struct {
    int line_style = -1, color = -1;
} saved_context;

map_entry entry_of(int index) {
    map_entry entry{map_of(index), {}};
    get_rgb_of(index, entry.rgb);
    return entry;
}
void restore(int index, const map_entry &entry) {
    set_map_of(index, entry.device_entry);
    set_rgb_of(index, entry.rgb);
}

// The device has looked up the indices already.
void send_color_again() {
    invalidate_color();
    invalidate_disp_mode();
    if (const int current = get_color(); current >= 0) set_color(current);
}

bool may_change() {
    return wire_colors_on() && !disp_list_playback_mode();
}

} // namespace

int wire_colors_on() {
    return in_color_mode() && !get_shade_flag();
}

void get_wire_color_indices(const color *element, int *draw, int *dim) {
    const color_info *const info = get_wireframe_color_info();
    get_colormap_draw_index(is_fake_color(element) ? -1 : find_rgb_color_id(element, info, nullptr), draw, dim);
}
void get_wire_real_kov_index(int *draw, int *dim) {
    *draw = draw_index;
    *dim = dim_index;
}

const color *set_wire_color(const color *element) {
    return may_change() ? set_wire_color_(element) : nullptr;
}
void reset_wire_color() {
    if (may_change()) reset_wire_color_();
}

const color *set_wire_color_(const color *element) {
    const color *const shown = is_fake_color(element) ? nullptr : element;
    if (std::exchange(is_on, true)) return shown;
    kov_dl_record_item(get_current_window_address(), dl_set_wire_color, shown ? shown : get_fake_color());
    get_wire_color_indices(shown, &draw_index, &dim_index);
    saved_geometry = entry_of(color_geometry);
    saved_hidden = entry_of(color_hidden);
    copy_map_of(draw_index, color_geometry);
    copy_map_of(dim_index, color_hidden);
    send_color_again();
    return shown;
}

void reset_wire_color_() {
    if (!std::exchange(is_on, false)) return;
    kov_dl_record_item(get_current_window_address(), dl_reset_wire_color);
    restore(color_geometry, saved_geometry);
    restore(color_hidden, saved_hidden);
    draw_index = color_geometry;
    dim_index = color_hidden;
    send_color_again();
}

void set_wire_context(const wire_context *context, int hidden) {
    constexpr int shows_hidden_lines_dimmed = 1;
    set_wire_color(context->element);
    saved_context = {get_line_type(), get_color()};
    if (context->color_word >= 0) set_color(context->color_word);
    if (context->line_style >= 0)
        set_line_type(context->line_style);
    else if (hidden && get_hlr_display() == shows_hidden_lines_dimmed)
        set_line_type(DOTFONT);
}

void reset_wire_context() {
    reset_wire_color();
    const auto [line_style, color] = std::exchange(saved_context, {});
    if (color >= 0) set_color(color);
    if (line_style >= 0) set_line_type(line_style);
}
