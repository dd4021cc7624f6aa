/*
 * Sets and reads the colour, font, width and display mode of entities, and translates between
 * these and the styles of a fixed table. The set_gen_info functions write the stored form; the
 * set_entity functions call them after checking that the entity has a style, and return the former
 * value. Styles are found by key with a search through the table, and by look through an index
 * built at compile time. line_priority_compare ranks lines by the priorities of the table first
 * and by their other properties after that. Nothing is kept between calls; current settings come
 * from the display services.
 */
#include "geometry/records/entity_style.h"
#include "geometry/records/display_services.h"
#include "geometry/records/entity_types.h"

#include "base/diagnostics.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <limits>

namespace {

constexpr int true_color_bit = 0x20000000;
constexpr int font_drawn_last = 5;
constexpr int unset = -1;

// The row of key 0 must stay the last one, because it ends the search by key and serves for all
// that isn't found. Of two rows with the same key the first is found, of two with the same look
// the last.
constexpr line_style_row style_map[] = {
    {10, 0, 9, 0, 2},    {9, 0, 10, 0, 1},    {1, 0, 2, 0, 1},    {16, 0, 13, 0, 0},   {2, 1, -1, -1, -1},
    {17, 2, -1, -1, -1}, {5, 0, 2, 3, -2},    {7, 0, 2, 2, -3},   {11, 0, 2, 4, -4},   {3, 0, 0, 2, -5},
    {12, 0, 0, 5, -6},   {13, 0, 0, 6, -7},   {8, 0, 6, 2, -8},   {4, 0, 0, 0, -9},    {6, 0, 4, 3, -10},
    {20, 0, 2, 8, -11},  {21, 0, 2, 10, -12}, {22, 0, 2, 9, -13}, {18, 0, 1, 0, -999}, {19, 0, 5, 0, -999},
    {0, 0, 2, 0, -999},
};
constexpr int default_priority = -999;
constexpr int font_count = 30, color_count = 28;

// An unknown key gives the row of key 0, so the result can be used as an index without a check.
constexpr int row_of_key(int key) {
    int row = 0;
    while (style_map[row].key != key && style_map[row].key != 0) // the row of key 0 is the last one
        ++row;
    return row;
}
constexpr int other_row = row_of_key(0);
static_assert(other_row == std::size(style_map) - 1);

// One more than the highest mode in the table, so that modes can be used as indexes; with the
// modes 0 to 2 it is 3.
constexpr int mode_count = std::ranges::max(style_map, {}, &line_style_row::display_mode).display_mode + 1;

// The rows of the map by what they look like. The display mode decides, and where it is 0 the font and the colour.
struct style_index {
    int by_mode[mode_count];
    int by_look[font_count][color_count];
};
// As this is evaluated by the compiler, a row whose font or colour doesn't fit the arrays is a
// compile error; such a row needs a larger font_count or color_count.
constexpr style_index rows = [] {
    style_index index = {};
    std::ranges::fill(index.by_mode, other_row);
    for (auto &colors : index.by_look)
        std::ranges::fill(colors, other_row);
    for (int row = 0; row < other_row; ++row) {
        const line_style_row &style = style_map[row];
        (style.display_mode > 0 ? index.by_mode[style.display_mode] : index.by_look[style.font][style.color]) = row;
    }
    return index;
}();

// Reports a mode that there is no style for, under the name of a function.
int row_of_look(int mode, int font, int color, const char *function) {
    if (mode >= mode_count) {
        dbg_err_crash(function, "disp mode %d too big!", mode);
        return other_row;
    }
    // Modes below 0 are treated like 0 and go on to the font and the colour.
    if (mode > 0) return rows.by_mode[mode];
    // Unset values are -1 and true colours are far above the range, so both end at the row of key
    // 0.
    const bool known = font >= 0 && font < font_count && color >= 0 && color < color_count;
    return known ? rows.by_look[font][color] : other_row;
}

// Cuts off the fraction: 2.9 gives 2, and 0.7 gives 0. The limit is needed because converting a
// double that doesn't fit into an int is undefined.
int whole_width(double width) {
    constexpr int most = std::numeric_limits<int>::max();
    if (width <= 0) return 0;
    return width < most ? static_cast<int>(width) : most;
}

bool is_true_color(int color) {
    // The sign is tested as well because a negative number such as -1 has this bit set too.
    return color > 0 && color & true_color_bit;
}

template <class T> int order_of(T a, T b) {
    return (a > b) - (a < b);
}

// The table has no true colours, so they take the priority of the default colour;
// line_priority_compare tells them apart later.
int priority_of(const line_look &line) {
    return line_priority(line.font, is_true_color(line.color) ? default_entity_color : line.color, line.mode);
}

// True colours come before others, and dark ones before light ones.
int compare_true_colors(int a, int b) {
    if (is_true_color(a) != is_true_color(b)) return is_true_color(a) ? -1 : 1;
    vector rgb_a, rgb_b;
    const auto read = get_display_services().true_color_rgb;
    // Here a and b are both true colours or both not, so testing one is enough. Colours that can't
    // be read count as equal.
    if (!is_true_color(a) || !read(a, rgb_a) || !read(b, rgb_b)) return 0;
    const double light_a = dot(rgb_a, rgb_a), light_b = dot(rgb_b, rgb_b);
    return floating_equal(light_a, light_b) ? 0 : order_of(light_a, light_b);
}

} // namespace

gen_info *set_gen_info_color(gen_info *info, int color) {
    // Stored one higher, so that a cleared record means no colour: -1 is stored as 0, colour 0 as
    // 1 and colour 5 as 6. Numbers below -1 count as unset.
    info->color = std::max(color, unset) + 1;
    return info;
}
gen_info *set_gen_info_font(gen_info *info, int font) {
    // Fonts up to 19 are stored one higher like colours, larger ones as negative numbers: 19
    // becomes 20, 20 becomes -1 and 25 becomes -6.
    info->font = font > 19 ? 19 - font : std::max(font, unset) + 1;
    return info;
}
gen_info *set_gen_info_width(gen_info *info, double width) {
    info->width = width;
    return info;
}
gen_info *set_gen_info_disp_mode(gen_info *info, int mode) {
    info->display_mode = mode;
    return info;
}

// Without a style nothing is stored, and the current colour is returned in place of a former one.
int set_entity_color(entity *e, int color) {
    if (!entity_has_style(e)) return get_display_services().current_color();
    const int before = info_color(e->gen_info);
    set_gen_info_color(&e->gen_info, color);
    return before;
}
int set_entity_font(entity *e, int font) {
    if (!entity_has_style(e)) return get_display_services().current_line_style();
    const int before = info_font(e->gen_info);
    set_gen_info_font(&e->gen_info, font);
    return before;
}
int set_entity_width(entity *e, double width) {
    if (!entity_has_style(e)) return 0;
    // The former width loses its fraction here, so setting the result again doesn't always restore
    // it.
    const int before = whole_width(e->gen_info.width);
    set_gen_info_width(&e->gen_info, width);
    return before;
}
int set_entity_disp_mode(entity *e, int mode) {
    // The -1 is distinct from every former mode, since negative ones are returned as 0.
    if (!entity_has_style(e)) return -1;
    const int before = std::max(e->gen_info.display_mode, 0);
    set_gen_info_disp_mode(&e->gen_info, mode);
    return before;
}
void set_entity_color_check(entity *e, int color) {
    // Only an unset colour, stored as 0, is replaced; one that was chosen stays.
    if (entity_has_style(e) && e->gen_info.color < 1) set_gen_info_color(&e->gen_info, color);
}

void copy_ent_disp_info(gen_info *destination, const gen_info *source) {
    copy_ent_disp_info_elem(destination, source, disp_info_all);
}
// The display mode is copied whatever the elements say. A null source resets the chosen elements
// and the mode to 0.
void copy_ent_disp_info_elem(gen_info *destination, const gen_info *source, int elements) {
    const gen_info info = source ? *source : gen_info{};
    if (elements & disp_info_font) destination->font = info.font;
    if (elements & disp_info_color) destination->color = info.color;
    if (elements & disp_info_width) destination->width = info.width;
    destination->display_mode = info.display_mode;
}
// Widths must match exactly here, while line_priority_compare allows for rounding.
int same_ent_disp_info(const gen_info *a, const gen_info *b) {
    return a->font == b->font && a->color == b->color && a->width == b->width && a->display_mode == b->display_mode;
}

int get_font_entry_id(int font) {
    return std::abs(font) + 20;
}

int get_style_map_count() {
    return std::size(style_map);
}
int get_style_params(int key, line_style_row *style) {
    const int row = row_of_key(key);
    *style = style_map[row];
    return row;
}
// Returns 0 for a row outside the table and leaves the output alone, unlike get_style_params,
// which falls back to the row of key 0.
int get_style_params_from_index(int row, line_style_row *style) {
    if (row < 0 || row >= get_style_map_count()) return 0;
    *style = style_map[row];
    return 1;
}
int get_style_font(int key) {
    return style_map[row_of_key(key)].font;
}
int get_style_color(int key) {
    return style_map[row_of_key(key)].color;
}
void get_style_gen_info(int key, gen_info *info) {
    const line_style_row &style = style_map[row_of_key(key)];
    set_gen_info_disp_mode(info, style.display_mode);
    set_gen_info_color(info, style.color);
    set_gen_info_font(info, style.font);
    // The table has no widths, so the current one is taken.
    set_gen_info_width(info, get_display_services().current_line_width());
}

int get_style_from_setting(int font, int color) {
    int key;
    get_style_from_setting_low(0, font, color, &key, nullptr);
    return key;
}
void get_style_from_setting_low(int mode, int font, int color, int *key, int *row) {
    const int found = row_of_look(mode, font, color, "get_style_from_settings_low");
    *key = style_map[found].key;
    if (row) *row = found;
}

// A result of 0 means either no style or a look that the table doesn't have.
int get_entity_style(const entity *e) {
    if (!entity_has_style(e)) return 0;
    const int mode = e->gen_info.display_mode;
    if (mode == 1 || mode == 2) return hidden_style;
    return get_style_from_setting(info_font(e->gen_info), info_color(e->gen_info));
}
int set_entity_style(entity *e, int style) {
    if (!entity_has_style(e)) return 1;
    // Must be read before the setters below change the look.
    const int before = get_entity_style(e);
    const bool hidden = style == hidden_style;
    // True becomes mode 1. Any other style sets the mode to 0, without which get_entity_style
    // would still call a formerly hidden entity hidden.
    set_entity_disp_mode(e, hidden);
    set_entity_color(e, hidden ? unset : get_style_color(style));
    set_entity_font(e, hidden ? unset : get_style_font(style));
    return before;
}

int get_def_line_priority() {
    return default_priority;
}
int line_priority(int font, int color, int mode) {
    return style_map[row_of_look(mode, font, color, "line_priority")].priority;
}

// The first difference decides, and its sign is the result. The numbers of the mode, the colour
// and the font come last and only separate lines that are equal in priority, width, true colour
// and order.
int line_priority_compare(const line_look &a, const line_look &b) {
    if (const int order = order_of(priority_of(a), priority_of(b))) return order;
    if (!floating_equal(a.width, b.width)) return order_of(a.width, b.width);
    if (const int order = compare_true_colors(a.color, b.color)) return order;
    if (const int order = order_of(a.order, b.order)) return order;
    if (const int order = order_of(a.mode, b.mode)) return order;
    if (const int order = order_of(a.color, b.color)) return order;
    if (const int order = order_of(a.font, b.font)) return order;
    return a.font == font_drawn_last;
}
