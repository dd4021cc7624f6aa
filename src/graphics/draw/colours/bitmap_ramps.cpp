/*
 * Lays out the ramps of a shaded picture's colours and ties them to logical colours, device pixels
 * and RGB values. The ranges sit in the drawing's growable array bitmap_colors:
 * create_bitmap_color_info assigns them one behind the other from ramp_start, and the two forming
 * functions read them to fill their tables, so ramps must be made first. Where ramps run past the
 * picture's map, setup_shading_viewport_colors reduces the viewport's colours and
 * restore_viewport_shading_colors puts them back.
 */
#include "graphics/draw/colours/bitmap_ramps.h"

#include "base/growable_array.h"
#include "graphics/colours.h"
#include "graphics/draw/colours/colour_arrays.h"
#include "graphics/draw/colours/map_entries.h"
#include "graphics/draw/colours/rainbow.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/draw/colours/viewport_colours.h"
#include "graphics/toolkit.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int ramp_start = base_color_count;
constexpr int limit_without_graphics = 14;

// The span looks straight into the drawing's array, so it may dangle once init_bitmap_colors
// resizes that. Without a drawing it is empty, and loops over it do nothing.
std::span<bitmap_color> colors_of(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? xar_elements(drawing->bitmap_colors) : std::span<bitmap_color>{};
}

// Colours may share a ramp, so the last entry needn't have the highest index. With no colours the
// result is ramp_start - 1, which makes ramp_start the next free index.
int last_index_of(window_ref *window) {
    int last = ramp_start - 1;
    for (const bitmap_color &entry : colors_of(window))
        last = std::max(last, entry.last);
    return last;
}

bool has_wireframe(window_ref *window) {
    return drawing_window(window)->bitmap.has_wireframe == 1;
}

// The entries of the wireframe colours in the window's current viewport.
struct wire_pair {
    int draw, dim;
};
std::vector<wire_pair> wire_pairs_of(window_ref *window) {
    std::vector<wire_pair> pairs;
    color **const colors = get_vp_color_arr(get_window_current_viewport(window), get_wireframe_color_info());
    if (!colors) return pairs;
    for (const color &shown : xar_elements(*colors)) {
        wire_pair &pair = pairs.emplace_back();
        get_colormap_draw_index(shown.color_id, &pair.draw, &pair.dim);
    }
    return pairs;
}

// Where a picture's ramp and that of the colour map have different lengths, one is spread over the other.
int entry_along(const bitmap_color &ramp, int index, int first, int last) {
    // With a ramp of 10 to 19 and a range of 100 to 103, index 10 gives 100, index 13 gives 100 +
    // 3 * 3 / 9 = 101 and index 19 gives 103. A ramp of one entry would divide by zero, so it
    // takes the last of the range.
    return ramp.last > ramp.first ? first + (index - ramp.first) * (last - first) / (ramp.last - ramp.first) : last;
}

void fill_ramp(const bitmap_color &ramp, vector *map) {
    // Only the end is cut to the map, not the steps, so a ramp that runs over it stops short of
    // its full colour: from 250 to 259 there are 9 steps, and entry 255, the last one written,
    // gets 5 / 9.
    const int end = std::min(ramp.last + 1, picture_map_size), steps = ramp.last - ramp.first;
    if (end <= ramp.first) return;
    // A rainbow is fitted to the part inside the map, not to the whole ramp.
    if (is_rainbow_color(&ramp.shown)) {
        fill_rainbow_ramp(get_rainbow_length(end - ramp.first), map + ramp.first);
        return;
    }
    for (int i = ramp.first; i < end; i++)
        scalar_x_rgb(steps > 0 ? static_cast<double>(i - ramp.first) / steps : 1, &ramp.shown, map[i]);
}

} // namespace

int get_bitmap_ramp_start_index() {
    return ramp_start;
}

// With null entries the array only gets its size, and the caller has to fill in each colour, as
// create_bitmap_color_info does.
int init_bitmap_colors(window_ref *window, const bitmap_color *entries, int count) {
    graph_window *const drawing = drawing_window(window);
    if (!drawing || count < 0) return 0;
    xar_alloc_or_resize(&drawing->bitmap_colors, count, 2);
    if (entries) std::copy_n(entries, count, drawing->bitmap_colors);
    return 1;
}

int get_bitmap_color_info(window_ref *window, int i, color **out, int *first, int *last) {
    const std::span<bitmap_color> colors = colors_of(window);
    if (i < 0 || i >= std::ssize(colors)) return 0;
    if (out) *out = &colors[i].shown;
    if (first) *first = colors[i].first;
    if (last) *last = colors[i].last;
    return 1;
}

int set_bitmap_color_info(window_ref *window, int i, const color *shown, int first, int last) {
    const std::span<bitmap_color> colors = colors_of(window);
    if (i < 0 || i >= std::ssize(colors)) return 0;
    if (shown) colors[i].shown = *shown;
    if (first >= 0) colors[i].first = first;
    if (last >= 0) colors[i].last = last;
    return 1;
}

int get_bitmap_color_limit() {
    return get_bitmap_color_limit_(get_current_window_ptr(), get_default_color_ramp_size(), get_ramp_size());
}

// The device writes its answer into limit. -1 remains when it writes none and also stands for a
// window without a drawing, so clamp the result before counting with it.
int get_bitmap_color_limit_(window_ref *window, int first_length, int length) {
    graph_window *const drawing = drawing_window(window);
    if (!drawing) return -1;
    if (!get_graphics_type()) return limit_without_graphics;
    const busy_device busy(drawing);
    int limit = -1;
    drawing->functions.color_ramp_data(drawing, ramp_start, first_length, length, &limit);
    return limit;
}

int create_bitmap_color_info(const color *colors, int count) {
    window_ref *const window = get_current_window_ptr();
    if (!colors || count < 1 || !init_bitmap_colors(window, nullptr, count)) return 0;
    const int length = std::max(get_ramp_size(), 1);
    const int first_length = is_default_color(&colors[0]) ? std::max(get_default_color_ramp_size(), 1) : length;
    // The first colour gets a ramp even when the limit is -1 or 0. With lengths of 20 and 10, it
    // takes ramp_start to ramp_start + 19, and the second colour the 10 entries behind that.
    const int limit = std::clamp(get_bitmap_color_limit_(window, first_length, length), 1, count);
    int next = ramp_start;
    for (int i = 0; i < limit; i++) {
        const int end = next + (i == 0 ? first_length : length);
        set_bitmap_color_info(window, i, &colors[i], next, end - 1);
        next = end;
    }
    // Colours beyond the limit borrow the range of the nearest colour that has its own. Where no
    // distance is a number, nearest is -1 and colour 0 lends its range.
    for (int i = limit; i < count; i++) {
        int nearest;
        min_color_dist(colors, limit, &colors[i], &nearest);
        const bitmap_color &shared = colors_of(window)[std::max(nearest, 0)];
        set_bitmap_color_info(window, i, &colors[i], shared.first, shared.last);
    }
    return 1;
}

int get_bitmap_intensity_range(int id, int *first, int *last, color **found) {
    window_ref *const window = get_current_window_ptr();
    const std::span<bitmap_color> colors = colors_of(window);
    const auto match = std::ranges::find(colors, id, [](const bitmap_color &entry) { return entry.shown.color_id; });
    const bool is_known = match != colors.end();
    // An unknown id still yields the ramp of colour 0, though the answer is 0. Without any colours
    // the outputs stay unwritten.
    get_bitmap_color_info(window, is_known ? static_cast<int>(match - colors.begin()) : 0, found, first, last);
    return is_known;
}

// Here table leads from a picture's index to the device's pixel. It needs logical_color_count
// entries; indices beyond that are skipped.
void form_bitmap_color_trans(window_ref *window, int (*pixel_of)(graph_window *window, int index), int *table) {
    graph_window *const drawing = drawing_window(window);
    const auto translate = [=](int index, int logical) {
        if (index < logical_color_count) table[index] = pixel_of(drawing, logical);
    };
    for (int i = 0; i < ramp_start; i++)
        translate(i, i);
    for (const bitmap_color &entry : colors_of(window)) {
        int first, last;
        get_intensity_range(entry.shown.color_id, &first, &last);
        for (int i = entry.first; i <= entry.last; i++)
            translate(i, entry_along(entry, i, first, last));
    }
    if (!has_wireframe(window)) return;
    // Wireframe colours keep their logical indices here and come last, so they win over a ramp
    // entry with the same index.
    for (const auto [draw, dim] : wire_pairs_of(window)) {
        translate(draw, draw);
        translate(dim, dim);
    }
}

// Here table leads from a logical index to the picture's own, and 0 remains for logical colours
// that got no entry.
int form_bitmap_colors_rgb(window_ref *window, vector *rgb, int *table) {
    constexpr int last_pair = 252;
    std::fill(rgb[0], rgb[picture_map_size], 0.0);
    std::fill_n(table, logical_color_count, 0);
    for (int i = 0; i < ramp_start; i++) {
        get_rgb_of(i, rgb[i]);
        table[i] = i;
    }
    for (const bitmap_color &entry : colors_of(window))
        fill_ramp(entry, rgb);
    int next = std::min(last_index_of(window) + 1, picture_map_size);
    if (!has_wireframe(window) || next > last_pair + 1) return next;
    for (const auto [draw, dim] : wire_pairs_of(window)) {
        // A pair may start at 253 at the latest. If one starts at 251, it takes 251 and 252, the
        // next takes 253 and 254, and is_last ends the loop with 255 as the answer.
        const bool is_last = next >= last_pair;
        for (const int logical : {draw, dim}) {
            get_rgb_of(logical, rgb[next]);
            table[logical] = next++;
        }
        if (is_last) break;
    }
    return next;
}

// The window must be the current one, because create_bitmap_color_info rebuilds the ramps of that.
int setup_shading_viewport_colors(window_ref *window, color **saved) {
    *saved = nullptr;
    if (last_index_of(window) < picture_map_size) return 0;
    color *kept = nullptr;
    int fitting = 0;
    for (const bitmap_color &entry : colors_of(window)) {
        xar_alloc_or_append(&kept, 1, 5, &entry.shown);
        // Ramps that end at 99, 199 and 299 make this 2, so compress_colors keeps two of three
        // colours: the first and the one farthest from it.
        fitting += entry.last < picture_map_size;
    }
    get_viewport_colors(saved, get_shading_color_info());
    const int count = compress_colors(&kept, std::max(fitting, 1));
    set_viewport_colors(kept, get_shading_color_info());
    create_bitmap_color_info(kept, count);
    xar_free(&kept);
    return 1;
}

// The value passes through unchanged, so the call can wrap a result on its way out.
int restore_viewport_shading_colors(int value, color **saved) {
    if (!*saved) return value;
    set_viewport_colors(*saved, get_shading_color_info());
    // Both calls before the release read the saved array, so it has to be freed last.
    if (bitmap_color_processing()) create_bitmap_color_info(*saved, xar_count_func(saved));
    xar_free(saved);
    return value;
}
