// Stands in for whoever brings the calls of graphics/toolkit.h.
#include "graphics/toolkit.h"

#include <cwchar>

// Answers for a plain display with no hardware help: shading, spin, depth cue, highlighting and
// hidden line calls report 0 and change nothing. Two values are really kept, the graphics type and
// the current command, each written by its own setter and read by its getter. Hooks are accepted
// but not stored, so none is called from here. Colour lookups give black, and colour indices map
// to themselves.
static int type_in_use, current_command;

[[gnu::weak]] int graph_init(int graphics_type) {
    // Echoes the type without storing it; get_graphics_type changes only after set_graphics_type.
    return graphics_type;
}
[[gnu::weak]] int get_graphics_type() {
    return type_in_use;
}
[[gnu::weak]] int set_graphics_type(int type) {
    // Returns the new value, not the one it replaces, so a caller who wants to restore the type
    // must read it first. set_current_cmd works the same way.
    return type_in_use = type;
}
[[gnu::weak]] const char *get_any_graphics_string_from_id(int) {
    return nullptr;
}
// This size is taller than the one from get_wc_xyres, 843.75 against 750 for the same width of
// 1000, so the two are not interchangeable.
[[gnu::weak]] void getxyres(double *x, double *y) {
    *x = 1000;
    *y = 843.75;
}
// The size is dropped: get_wc_xyres goes on answering 1000 by 750.
[[gnu::weak]] void set_wc_xyres(double, double) {}
[[gnu::weak]] void get_wc_xyres(double *x, double *y) {
    *x = 1000;
    *y = 750;
}
[[gnu::weak]] int set_hardware_shading(int) {
    return 0;
}
[[gnu::weak]] int get_software_shading() {
    return 0;
}
[[gnu::weak]] int get_depthcue_status() {
    return 0;
}
[[gnu::weak]] int set_depthcue_status(int) {
    return 0;
}
[[gnu::weak]] int set_hardware_wireframe_status(int) {
    return 0;
}
[[gnu::weak]] int hardware_viewing_transf() {
    return 0;
}
[[gnu::weak]] int set_hardware_spin_status(int) {
    return 0;
}
[[gnu::weak]] int get_hardware_spin_status() {
    return 0;
}
[[gnu::weak]] double set_msg_height(double lines) {
    // The height is echoed but not kept, so get_msg_height still says 1 after any call.
    return lines;
}
[[gnu::weak]] double get_msg_height() {
    return 1;
}
[[gnu::weak]] int can_use_trans_override() {
    return 0;
}
[[gnu::weak]] int restore_window_2d(window_ref *) {
    return 0;
}
[[gnu::weak]] int restore_window_3d(window_ref *) {
    return 0;
}
[[gnu::weak]] int reset_window(window_ref *) {
    return 0;
}
[[gnu::weak]] int update_window(window_ref *) {
    return 0;
}
[[gnu::weak]] int get_hlr_display() {
    return 0;
}
[[gnu::weak]] int set_hlr_display(int) {
    return 0;
}
[[gnu::weak]] int turn_hilite_on(int) {
    return 0;
}
[[gnu::weak]] int turn_hilite_off(int) {
    return 0;
}
[[gnu::weak]] int get_hilite_mode() {
    return 0;
}
[[gnu::weak]] int kovdev_notify(const char *, const char *, hook_function) {
    return 0;
}
[[gnu::weak]] int kovdev_bind(const char *, hook_function) {
    return 0;
}
[[gnu::weak]] hook_function *kovdev_notify_func_ptr(const char *, const char *) {
    // There is no slot to point at, so callers must test for null before reading a hook through
    // the result.
    return nullptr;
}
[[gnu::weak]] int kov_on_entity_display(int, hook_function) {
    return 0;
}
[[gnu::weak]] int kov_on_entity_display_end(int, hook_function) {
    return 0;
}
// Clears the output although nothing is registered, so the caller can test the function pointer
// without setting it beforehand.
[[gnu::weak]] int get_user_display_func(int, int, hook_function **out) {
    *out = nullptr;
    return 0;
}
[[gnu::weak]] int get_user_drawing_mode(int flags) {
    // Only the bit 0x10 matters: flags of 0x12 give 3, while 0x0f gives 2.
    return flags & 0x10 ? 3 : 2;
}
[[gnu::weak]] void save_user_set_param(int[2]) {}
[[gnu::weak]] void restore_user_set_param(const int[2]) {}
[[gnu::weak]] int map_of(int index) {
    return index;
}
[[gnu::weak]] int set_map_of(int, int) {
    return 0;
}
// Returns 1 for every index, with black in all three components, so rgb needs room for three
// doubles. set_rgb_of does not alter this answer.
[[gnu::weak]] int get_rgb_of(int, double *rgb) {
    rgb[0] = rgb[1] = rgb[2] = 0;
    return 1;
}
[[gnu::weak]] int set_rgb_of(int, const double *) {
    return 0;
}
[[gnu::weak]] int inqire_colormap_entry(int, double *rgb) {
    rgb[0] = rgb[1] = rgb[2] = 0;
    return 1;
}
[[gnu::weak]] void copy_map_of(int, int) {}
[[gnu::weak]] int init_color_map(int, int, const int *) {
    return 0;
}
[[gnu::weak]] void set_aliased_colors() {}
[[gnu::weak]] const predefined_color *get_predef_basic_colors_table() {
    return nullptr;
}
[[gnu::weak]] void init_basic_colors() {}
[[gnu::weak]] void reset_default_colormap() {}
[[gnu::weak]] int is_background(int entry) {
    // Entry 3 alone counts as background, whatever its colour; get_rgb_of gives black for all the
    // others too.
    return entry == 3;
}
[[gnu::weak]] int true_color_of(int index) {
    return index;
}
[[gnu::weak]] int color_has_been_redefined(int) {
    return 0;
}
[[gnu::weak]] int kov_get_index_from_rgb(int) {
    // The answer is -1 for every colour, which cannot be used as an index.
    return -1;
}
[[gnu::weak]] int kovgr_set_color_map(int, double, double, double) {
    return 0;
}
// The three outputs stay unwritten, unlike in get_rgb_of, so the caller must not rely on them
// after this 0.
[[gnu::weak]] int kovgr_get_color_map(int, double *, double *, double *) {
    return 0;
}
[[gnu::weak]] void x_create_qel_color_map(int **map, int *size) {
    // The table starts out all zero and is shared: what one caller writes the next one sees. It
    // belongs to this function, so callers must not free it.
    static int entries[3000];
    *map = entries;
    *size = 3000;
}
[[gnu::weak]] int set_qel_system_color(int) {
    return 0;
}
[[gnu::weak]] int is_system_color() {
    return 0;
}
[[gnu::weak]] int ptt_generate(image *) {
    return 0;
}
[[gnu::weak]] int init_colors_for_picture(int) {
    return 0;
}
[[gnu::weak]] void release_picture_colors() {}
[[gnu::weak]] int bitmap_color_processing() {
    return 0;
}
[[gnu::weak]] int force_bitmap_color_processing(int) {
    return 0;
}
[[gnu::weak]] int get_current_cmd() {
    return current_command;
}
[[gnu::weak]] int set_current_cmd(int command) {
    return current_command = command;
}
