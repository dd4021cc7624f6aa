// Stands in for whoever brings the calls of graphics/toolkit.h.
#include "graphics/toolkit.h"

#include <cwchar>

static int type_in_use, current_command;

[[gnu::weak]] int kov_tool_initialize(int) {
    return 0;
}
[[gnu::weak]] int toolkit_load_env(int) {
    return 0;
}
[[gnu::weak]] int kov_tool_terminate() {
    return 0;
}
[[gnu::weak]] int set_init_by_kov(int) {
    return 0;
}
[[gnu::weak]] int get_kov_init_status() {
    return 0;
}
[[gnu::weak]] int set_kov_init_status(int) {
    return 0;
}
[[gnu::weak]] int get_init_config() {
    return 0;
}
[[gnu::weak]] int exit_kov_exec_kov() {
    return 0;
}
[[gnu::weak]] int kov_run(void (*work)(void *), void *data) {
    work(data);
    return 0;
}
[[gnu::weak]] int graph_init(int graphics_type) {
    return graphics_type;
}
[[gnu::weak]] int get_graphics_type() {
    return type_in_use;
}
[[gnu::weak]] int set_graphics_type(int type) {
    return type_in_use = type;
}
[[gnu::weak]] const char *get_any_graphics_string_from_id(int) {
    return nullptr;
}
[[gnu::weak]] void getxyres(double *x, double *y) {
    *x = 1000;
    *y = 843.75;
}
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
[[gnu::weak]] int get_interface_mode() {
    return 0;
}
[[gnu::weak]] int put_interface_mode(int) {
    return 0;
}
[[gnu::weak]] void save_interface_mode() {}
[[gnu::weak]] void restore_interface_mode() {}
[[gnu::weak]] int get_orig_intf_mode() {
    return 0;
}
[[gnu::weak]] void put_char_params(double, double, double) {}
[[gnu::weak]] double get_char_height() {
    return 10;
}
[[gnu::weak]] double get_char_pitch() {
    return 8;
}
[[gnu::weak]] double get_char_pitch_(window_ref *) {
    return 8;
}
[[gnu::weak]] double get_string_pitch(const wchar_t *) {
    return 8;
}
[[gnu::weak]] double kov_windows_factor() {
    return 1;
}
[[gnu::weak]] double set_kov_windows_factor(double factor) {
    return factor;
}
[[gnu::weak]] double get_text_hgt_factor() {
    return 56;
}
[[gnu::weak]] int get_shade_flag() {
    return 0;
}
[[gnu::weak]] int set_shade_flag(int) {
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
[[gnu::weak]] int get_retrieve_display_flag() {
    return 0;
}
[[gnu::weak]] int set_retrieve_display_flag(int) {
    return 0;
}
[[gnu::weak]] int get_allow_picture_flag() {
    return 0;
}
[[gnu::weak]] int get_kovr_machine_type() {
    return 19;
}
[[gnu::weak]] int get_config_term_cmd(wchar_t *) {
    return 0;
}
[[gnu::weak]] int get_default_dec_places() {
    return 0;
}
[[gnu::weak]] int get_meas_sig_figures() {
    return 0;
}
[[gnu::weak]] int can_use_dialogs() {
    return 0;
}
[[gnu::weak]] int can_use_open_file_dialog() {
    return 0;
}
[[gnu::weak]] int odui_uses_dialogs() {
    return 0;
}
[[gnu::weak]] int get_num(const wchar_t *text, double *out) {
    *out = std::wcstod(text, nullptr);
    return *text != 0;
}
[[gnu::weak]] int handle_notify_CB(const char *) {
    return 0;
}
[[gnu::weak]] void rev_set_callback(const char *, int (*)(std::intptr_t, std::intptr_t, std::intptr_t),
                                    const std::intptr_t[3]) {}
[[gnu::weak]] int kovdev_notify(const char *, const char *, hook_function) {
    return 0;
}
[[gnu::weak]] int kovdev_bind(const char *, hook_function) {
    return 0;
}
[[gnu::weak]] hook_function *kovdev_notify_func_ptr(const char *, const char *) {
    return nullptr;
}
[[gnu::weak]] int kov_on_entity_display(int, hook_function) {
    return 0;
}
[[gnu::weak]] int kov_on_entity_display_end(int, hook_function) {
    return 0;
}
[[gnu::weak]] int get_user_display_func(int, int, hook_function **out) {
    *out = nullptr;
    return 0;
}
[[gnu::weak]] int get_user_drawing_mode(int flags) {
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
    return entry == 3;
}
[[gnu::weak]] int true_color_of(int index) {
    return index;
}
[[gnu::weak]] int color_has_been_redefined(int) {
    return 0;
}
[[gnu::weak]] int kov_get_index_from_rgb(int) {
    return -1;
}
[[gnu::weak]] int kovgr_set_color_map(int, double, double, double) {
    return 0;
}
[[gnu::weak]] int kovgr_get_color_map(int, double *, double *, double *) {
    return 0;
}
[[gnu::weak]] void x_create_qel_color_map(int **map, int *size) {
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
[[gnu::weak]] int get_event(double *, int *, int, int *, int) {
    return 0;
}
[[gnu::weak]] int get_non_graphic_input(double *, int *, fired_action **) {
    return 0;
}
[[gnu::weak]] int seek_command(int *) {
    return 0;
}
[[gnu::weak]] int kov_get_pick(double *, int *, int, int) {
    return 0;
}
[[gnu::weak]] int kovmenu_select_pick(double *, double *, int *, int) {
    return 0;
}
[[gnu::weak]] int decode_trail_data(double *, double *, char, int *) {
    return 0;
}
[[gnu::weak]] int push_trail_command_string(const char *, int *) {
    return 0;
}
[[gnu::weak]] int execute_trail(int) {
    return 0;
}
[[gnu::weak]] int execute_trail_low(int, const wchar_t *) {
    return 0;
}
[[gnu::weak]] int executing_train_file() {
    return 0;
}
[[gnu::weak]] int cleanup_train_input_mode() {
    return 0;
}
[[gnu::weak]] int get_trail_single_step() {
    return 0;
}
[[gnu::weak]] void exec_delay() {}
[[gnu::weak]] void set_trl_ignore_flag() {}
[[gnu::weak]] void unset_trl_ignore_flag() {}
[[gnu::weak]] int start_alarm() {
    return 0;
}
[[gnu::weak]] int end_alarm() {
    return 0;
}
[[gnu::weak]] int stop_kovclock() {
    return 0;
}
