// Stands in for whoever brings the calls of graphics/colours.h.
#include "graphics/colours.h"
#include "base/growable_array.h"

#include <cmath>

// Serves as the default colour and as the source for color_copy when it gets none.
static const color white{1, 1, 1, 0.9, 0.9, 0.8, 0.5, 0, 0, 90};

// Points to a static object, so the caller may keep the pointer but must not free it.
[[gnu::weak]] const color *get_default_color() {
    return &white;
}
// A null source copies white. A null target copies nothing and gives 0, otherwise the answer is 1.
[[gnu::weak]] int color_copy(color *to, const color *from) {
    if (to) *to = from ? *from : white;
    return to != nullptr;
}
// Straight distance between red, green and blue alone. White to black is the root of 3, about
// 1.73, and the other fields do not count.
[[gnu::weak]] double color_dist(const color *a, const color *b) {
    return std::hypot(a->red - b->red, a->green - b->green, a->blue - b->blue);
}
// The sign is tested first because a negative word such as -1 has all its bits set and would seem
// to carry the flag.
[[gnu::weak]] int is_true_color(int word) {
    return word > 0 && word & true_color_flag;
}
// Gives the bare flag, so every colour turns into the same word.
[[gnu::weak]] int rgb_to_true_color(int, const double *) {
    return true_color_flag;
}
// Writes black and leaves the integer output alone, whatever the word was.
[[gnu::weak]] int true_color_to_rgb(int, int *, double *rgb) {
    rgb[0] = rgb[1] = rgb[2] = 0;
    return 0;
}
[[gnu::weak]] int true_color_explode(int, int *, int *, int *) {
    return 0;
}
[[gnu::weak]] double encoded_color_dist(int, int) {
    return 0;
}
[[gnu::weak]] int kov_color_from_true_color(int) {
    return 2;
}
// Negative, so no number is handed out for a new colour.
[[gnu::weak]] int create_user_defined_color(int) {
    return -1;
}
[[gnu::weak]] void initialize_kov_colors() {}
[[gnu::weak]] int set_user_defined_sys_color(int, const double *) {
    return 0;
}
[[gnu::weak]] int kovgr_set_system_color_map(int, double, double, double) {
    return 0;
}
[[gnu::weak]] int get_free_colormap_indices(int *) {
    return 0;
}
[[gnu::weak]] int colormap_changes_allowed() {
    return 1;
}
[[gnu::weak]] int define_colormap_entry(int, const double *) {
    return 0;
}
[[gnu::weak]] int define_mat_entry(int, int, const color *, int) {
    return 0;
}
// Together with the size of 200 below, the region covers 50 to 249.
[[gnu::weak]] int shade_region_start() {
    return 50;
}
[[gnu::weak]] int shade_region_size() {
    return 200;
}
// The current size stays 0 even after set_ramp_size, which keeps nothing. The default size below
// is a separate 20.
[[gnu::weak]] int get_ramp_size() {
    return 0;
}
[[gnu::weak]] int set_ramp_size(int) {
    return 0;
}
[[gnu::weak]] int get_default_color_ramp_size() {
    return 20;
}
[[gnu::weak]] int set_default_color_ramp_size(int) {
    return 0;
}
// Null is what register_material then passes on when it registers a colour.
[[gnu::weak]] color_info *get_shading_color_info() {
    return nullptr;
}
[[gnu::weak]] color_info *get_wireframe_color_info() {
    return nullptr;
}
// Nothing is ever found, and the distance is not written, so a caller must look at the answer
// first.
[[gnu::weak]] int color_mgr_find_color(const color *, const color_info *, double *) {
    return -1;
}
// First and last are equal, which makes a range of one, though the answer is 0.
[[gnu::weak]] int get_intensity_range(int, int *first, int *last) {
    *first = *last = 1;
    return 0;
}
[[gnu::weak]] int colors_off() {
    return 0;
}
[[gnu::weak]] int set_colors_off(int) {
    return 0;
}
[[gnu::weak]] int set_color_defaults() {
    return 0;
}
[[gnu::weak]] int set_colors_in_base_window_only(int) {
    return 0;
}
// Merges nothing and answers with the number of colours already in the array.
[[gnu::weak]] int compress_colors(color **colors, int) {
    return xar_count_func(colors);
}
[[gnu::weak]] int set_viewport_colors(color *, color_info *) {
    return 0;
}
[[gnu::weak]] int set_viewport_colors_(viewport *, color *, color_info *) {
    return 0;
}
// The -1 comes with the array pointer untouched, so the caller's own starting value remains.
[[gnu::weak]] int get_viewport_colors(color **, const color_info *) {
    return -1;
}
[[gnu::weak]] int find_rgb_color_id(const color *, const color_info *, double *) {
    return -1;
}
[[gnu::weak]] void release_viewport_colors_(viewport *) {}
[[gnu::weak]] void set_wire_color(const color *) {}
[[gnu::weak]] void set_wire_color_(const color *) {}
[[gnu::weak]] void reset_wire_color() {}
[[gnu::weak]] void reset_wire_color_() {}
// Gives two different slots, so drawn and dimmed lines can be told apart.
[[gnu::weak]] void get_wire_real_kov_index(int *draw, int *dim) {
    *draw = color_geometry;
    *dim = color_hidden;
}
[[gnu::weak]] int get_bitmap_ramp_start_index() {
    return 18;
}
[[gnu::weak]] int init_bitmap_colors(window_ref *, const bitmap_color *, int) {
    return 1;
}
// With this 0 register_material ends in -1, even when the colour itself got a number.
[[gnu::weak]] int create_bitmap_color_info(const color *, int) {
    return 0;
}
[[gnu::weak]] int get_bitmap_color_limit() {
    return 14;
}
[[gnu::weak]] int get_bitmap_color_limit_(window_ref *, int, int) {
    return 14;
}
// None of the three outputs is written.
[[gnu::weak]] int get_bitmap_intensity_range(int, int *, int *, color **) {
    return 0;
}
[[gnu::weak]] void form_bitmap_color_trans(window_ref *, int (*)(graph_window *window, int index), int *) {}
[[gnu::weak]] void initialize_kov_lights(window_ref *) {}
[[gnu::weak]] void copy_parent_lights(window_ref *, window_ref *) {}
