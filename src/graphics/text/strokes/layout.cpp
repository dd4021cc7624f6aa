/*
 * Works out where a text lies: measure adds up the advances and extents of its characters, and
 * lay_out_text turns the sums into points along the two directions of the parameters. Text
 * entities come in through check_set_stroke_text_params, which picks the parameters and finds the
 * record's entry in the list of the current text window. It lays the text out anew only when the
 * key differs, and otherwise shifts the old layout to the new position. The current window
 * therefore has to be set, and to have its list, before texts are laid out for it.
 */
#include "graphics/text/strokes/layout.h"

#include "geometry/entity.h"
#include "graphics/text/strokes/parameters.h"
#include "graphics/windows.h"
#include "math/vectors.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <string_view>
#include <unordered_map>

// Layout

namespace {

// The largest of what the characters of a text need above or below the baseline, in model units.
struct extreme {
    double value = 0, length = 0;
    int units = 0;
    bool is_set = false;

    // Candidates compete by weight, so codesets with different grids can be compared, while the
    // length is kept for the winner. The first one is taken even when it is 0. With a weight of
    // 0.5, 4 units after 3 raise the value from 1.5 to 2.
    void take(int candidate, double weight, double unit_height) {
        if (is_set && candidate * weight <= value + 1e-9) return;
        value = candidate * weight;
        length = candidate * unit_height;
        units = candidate;
        is_set = true;
    }
};

struct text_extents {
    double advance = 0, spacing = 0; // along the baseline, and how much of it comes after the last character
    extreme bottom, top, top_margin;
    double cap = 0;
};

} // namespace

// A text without characters leaves all extents 0. The spacing ends up as that of the last
// character, which lay_out_text takes off the end of the baseline.
static text_extents measure(const wchar_t *codes, const stroke_params &parameters, bool deepest) {
    text_extents extents;
    text_characters characters(parameters, codes);
    for (placed_character character; characters.next(&character);) {
        const font_metrics &metrics = character.codeset->characters->metrics;
        const stroke_table &table = character.codeset->table;
        const int cap = metrics.cell_height - metrics.baseline - metrics.top_margin;
        const double weight = static_cast<double>(cap) / metrics.nominal_height * table.unit_height;
        // The first character alone gives the cap height, so this must come before bottom takes
        // its first candidate.
        if (!extents.bottom.is_set) extents.cap = cap * table.unit_height;

        extents.bottom.take(metrics.baseline, weight, table.unit_height);
        extents.top_margin.take(metrics.top_margin, weight, table.unit_height);
        // Bottom has taken this character already, so its units are the weightiest baseline up to
        // here. A cell of 20 with a baseline of 4 reaches 16 above it, but 14 with deepest when a
        // baseline of 6 has won before.
        const int below = deepest ? extents.bottom.units : metrics.baseline;
        extents.top.take(metrics.cell_height - below, weight, table.unit_height);
        extents.advance += character.advance * table.unit_width;
        extents.spacing = metrics.char_spacing * table.unit_width;
    }
    return extents;
}

static void move_along(const vector from, const double *direction, double length, vector out) {
    put_3d_vector(from[0] + direction[0] * length, from[1] + direction[1] * length, from[2], out);
}

// The box of a slanted text leans with it. It becomes the rectangle around it, which stands on the baseline.
static void straighten(const stroke_params &parameters, double height, vector corners[4]) {
    const double across[2] = {-parameters.along[1], parameters.along[0]};
    const double lean = parameters.up[0] * parameters.along[0] + parameters.up[1] * parameters.along[1];
    // In a forward lean the lower left and the upper right corner are the outermost and stay. With
    // a height of 10, the corners (0,0), (20,0), (25,10), (5,10) become (0,0), (25,0), (25,10),
    // (0,10). In the other case the remaining two stay.
    if (lean > 0) {
        move_along(corners[0], across, height, corners[3]);
        move_along(corners[2], across, -height, corners[1]);
    } else {
        move_along(corners[3], across, -height, corners[0]);
        move_along(corners[1], across, height, corners[2]);
    }
}

// The result borrows the codes and the parameters, so both must outlive it. The tables of the
// parameters have to be built, since all lengths come from their units.
stroke_text_entry lay_out_text(const wchar_t *codes, const vector origin, stroke_params *parameters, bool deepest) {
    const double *along = parameters->along, *up = parameters->up;
    const text_extents extents = measure(codes, *parameters, deepest);
    stroke_text_entry layout{};
    layout.codes = codes;
    layout.parameters = parameters;
    copy_vector(origin, layout.origin);
    move_along(origin, along, extents.advance, layout.end);
    copy_vector(origin, layout.baseline[0]);
    move_along(layout.end, along, -extents.spacing, layout.baseline[1]);

    vector *corners = layout.corners;
    move_along(layout.baseline[0], up, -extents.bottom.length, corners[0]);
    move_along(layout.baseline[1], up, -extents.bottom.length, corners[1]);
    move_along(layout.baseline[1], up, extents.top.length, corners[2]);
    move_along(layout.baseline[0], up, extents.top.length, corners[3]);
    // Taken from the corners while they still lean; after straighten the top line would no longer
    // lie over the slanted characters.
    move_along(corners[3], up, -extents.top_margin.length, layout.top_line[0]);
    move_along(corners[2], up, -extents.top_margin.length, layout.top_line[1]);

    // Slanting moves points along the baseline, so heights across it stay what they are.
    layout.cap_height = extents.cap;
    layout.box_height = extents.bottom.length + extents.top.length;
    if (parameters->style.slant_angle != 0) straighten(*parameters, layout.box_height, corners);
    std::copy_n(&corners[0][0], 12, &layout.background[0][0]);
    return layout;
}

bool is_out_of_window(const stroke_text_entry &layout) {
    const graph_window *window = current_text_window().window;
    if (!window || layout.parameters->style.interface_mode) return false;
    for (int axis = 0; axis < 2; ++axis) {
        const double low = window->zoomed_outline[axis], high = window->zoomed_outline[axis + 3];
        // All four corners must be beyond the same side. A turned text that passes a corner of the
        // window outside can thus still count as visible, but one that crosses the window is not
        // dropped.
        const auto all = [&](auto is_out) { return std::ranges::all_of(layout.corners, is_out); };
        if (all([=](const vector &p) { return p[axis] < low; }) || all([=](const vector &p) { return p[axis] > high; }))
            return true;
    }
    return false;
}

int get_stroke_text_underline(const stroke_text_entry &layout, vector start, vector end) {
    const vector *baseline = layout.baseline;
    const double x = baseline[1][0] - baseline[0][0], y = baseline[1][1] - baseline[0][1], length = std::hypot(x, y);
    if (length < 1e-9) {
        put_3d_vector(0, 0, 0, start);
        put_3d_vector(0, 0, 0, end);
        return math_degenerate;
    }
    const stroke_window &window = current_text_window();
    double distance = 0.8;
    // For texts that keep their size the distance follows the zoom: 0.8 becomes 0.4 at zoom 2, and
    // 1.2 on the device when the scale is 3.
    if (window.keeps_size) {
        distance /= window.zoom_scale;
        if (!layout.parameters->style.interface_mode) distance *= window.scale;
    }
    // The baseline's direction turned clockwise by a quarter: a text running along (1,0) has its
    // line towards (0,-1).
    const double below[2] = {y / length, -x / length};
    move_along(baseline[0], below, distance, start);
    move_along(baseline[1], below, distance, end);
    start[2] = end[2] = 0;
    return math_success;
}

// Kept layouts

constexpr std::size_t most_kept_layouts = 1000;

struct text_ref_list {
    std::unordered_map<const text *, stroke_text_entry> layouts;
};

void release_text_ref_list(text_ref_list *list) {
    const graph_window *window = current_text_window().window;
    if (list && window && window->text_references == list) set_current_text_window({}); // it is about to go
    delete list;
}
void make_text_ref_list(graph_window *window) {
    if (!window->text_references) window->text_references = new text_ref_list;
}

// The entries stay in the map, so pointers to them remain good. A key of 0 matches none that
// layout_key makes, which forces a new layout.
void invalidate_stroked_text() {
    const graph_window *window = current_text_window().window;
    if (!window) return;
    for (auto &[record, layout] : window->text_references->layouts)
        layout.key = 0;
}

// Tells a text and everything that its layout depends on, but for its position. Never 0.
static int layout_key(const text *record, const stroke_params &parameters) {
    const text_style &style = parameters.style;
    std::uint64_t key = std::hash<std::wstring_view>()(record->text);
    const auto add = [&key](std::uint64_t word) { key = (std::rotl(key, 23) ^ word) * 0x9E3779B97F4A7C15; };
    for (const double value : {style.height, style.width_factor, style.rotation_angle, style.slant_angle})
        add(std::bit_cast<std::uint64_t>(value));
    // The shifts keep the parts apart: slot 3, mirrored, in interface mode gives 768 + 16 + 2 =
    // 786. keeps_size is left out, because such texts never get a key.
    add(static_cast<std::uint64_t>(style.slot) << 8 | style.mirrored << 4 | (style.interface_mode != 0) << 1);
    // Characters that the font lacks come from this slot, so another default font can change the
    // advances.
    add(parameters.substitute_slot);
    add(record->flags & text_top_line_deepest);
    return static_cast<int>(key >> 32) | 1;
}

static void move_layout(stroke_text_entry *layout, const vector to) {
    vector way;
    vsub3(to, layout->origin, way);
    // The origin is left alone here too, so tiny moves add up against it until they count.
    if (std::hypot(way[0], way[1], way[2]) <= 1e-9) return;
    const auto move = [&way](vector point) { vadd(point, way, point); };
    move(layout->origin);
    move(layout->end);
    for (vector *points : {layout->corners, layout->background})
        for (int i = 0; i < 4; ++i)
            move(points[i]);
    for (vector *points : {layout->baseline, layout->top_line})
        for (int i = 0; i < 2; ++i)
            move(points[i]);
}

static stroke_text_entry *locate_create_stroke_text_entry(const text *record) {
    static stroke_text_entry not_kept;
    graph_window *window = current_text_window().window;
    if (window) {
        auto &layouts = window->text_references->layouts;
        if (const auto known = layouts.find(record); known != layouts.end()) return &known->second;
        // References to elements of an unordered_map survive its growth, so entries handed out
        // earlier stay valid. Beyond the limit, texts share the static entry, which holds only
        // until the next such call.
        if (layouts.size() < most_kept_layouts) return &layouts[record];
    }
    not_kept.key = 0;
    return &not_kept;
}

stroke_text_entry *check_set_stroke_text_params(text *record, int interface_mode, int may_mirror) {
    stroke_text_entry *layout = locate_create_stroke_text_entry(record);
    stroke_params *parameters = choose_stroke_params(record, interface_mode, may_mirror);
    // The size of these texts in model units depends on the zoom, which the key doesn't hold, so
    // they are laid out every time.
    const int key = parameters->style.keeps_size ? 0 : layout_key(record, *parameters);
    if (key && layout->key == key) {
        // The parameter sets are shared between texts, and this text may have got the other one
        // since its last layout.
        layout->parameters = parameters;
        move_layout(layout, record->position);
    } else {
        *layout = lay_out_text(record->text, record->position, parameters, record->flags & text_top_line_deepest);
        layout->key = key;
    }
    // These come last because a new layout overwrites the whole entry. Culling is decided even for
    // a kept layout, as the window's outline may have changed.
    layout->thickness = record->thickness;
    layout->check = 1;
    layout->culled = is_out_of_window(*layout);
    return layout;
}

// Sizes

double get_string_length(const wchar_t *characters) {
    // With the origin at zero, the distance to the end is the length, the spacing after the last
    // character included.
    constexpr vector origin{};
    const stroke_text_entry layout = lay_out_text(characters, origin, &default_stroke_params(), false);
    return std::hypot(layout.end[0], layout.end[1]);
}
double get_string_height() {
    return default_stroke_params().string_height;
}
double get_stroke_char_pitch() {
    return default_stroke_params().pitch;
}
double get_stroke_char_spacing() {
    return 0;
}
