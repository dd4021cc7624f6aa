// Stands in for whoever brings the calls of graphics/menus.h.
#include "graphics/menus.h"

[[gnu::weak]] int kovmenu_is_plchldr(int) {
    return 0;
}
[[gnu::weak]] int display_one_menu(int) {
    return 0;
}
[[gnu::weak]] int display_menu_items(int) {
    return 0;
}
[[gnu::weak]] int refresh_menu(int, int) {
    return 0;
}
[[gnu::weak]] int pop_menu_immediate() {
    return -1;
}
[[gnu::weak]] int refresh_window(window_ref *, int) {
    return 0;
}
[[gnu::weak]] int refresh_window_(window_ref *, int, int) {
    return 0;
}
[[gnu::weak]] int set_refresh_func(refresh_kind, int (*)(const refresh_target &target)) {
    return 0;
}
[[gnu::weak]] int async_redraw() {
    return 0;
}
[[gnu::weak]] int total_software_refresh() {
    return 0;
}
[[gnu::weak]] void set_total_software_refresh() {}
[[gnu::weak]] void get_menu_stand_column_start(double *x, double *rows) {
    *x = 30;
    *rows = 27.72;
}
[[gnu::weak]] void set_menu_stand_column_start(double, double) {}
[[gnu::weak]] void set_horiz_menu_right_x_coord(double) {}
[[gnu::weak]] void set_top_menu_y_coord(double) {}
[[gnu::weak]] int top_menu_used() {
    return 0;
}
[[gnu::weak]] double get_top_menu_total_height(double *item_height) {
    if (item_height) *item_height = get_default_menu_cons().item_height;
    return 0;
}
[[gnu::weak]] double round_to_mult(double value, double factor) {
    return static_cast<int>(value * factor + 0.49999) / factor;
}
[[gnu::weak]] menu_constants get_default_menu_cons() {
    return {3, 0.62, 0.1371, 0.1, 0.5};
}
[[gnu::weak]] int set_menu_width(int characters) {
    return characters;
}
[[gnu::weak]] int config_set_init_menu_width() {
    return 0;
}
[[gnu::weak]] int set_config_menuitem_font(const wchar_t *) {
    return 0;
}
[[gnu::weak]] int get_config_menuitem_font_name(int, char *) {
    return 0;
}
[[gnu::weak]] int custom_font_installed() {
    return 0;
}
[[gnu::weak]] int set_button_display_mode(int) {
    return 0;
}
[[gnu::weak]] int button_display_mode() {
    return 0;
}
[[gnu::weak]] int menu_horis_dir_hint(int direction) {
    return direction;
}
[[gnu::weak]] int set_user_menus_cascading(int direction) {
    return direction;
}
[[gnu::weak]] int set_config_cascading_level(const wchar_t *) {
    return 0;
}
[[gnu::weak]] int set_main_header_menu(int on) {
    return on;
}
[[gnu::weak]] int set_header_menu_left_aligned(int on) {
    return on;
}
[[gnu::weak]] int set_button_name_in_help(int) {
    return 0;
}
[[gnu::weak]] int put_button_name_in_help() {
    return 0;
}
[[gnu::weak]] void enter_item_kov(const menu_row &) {}
[[gnu::weak]] void hlp_full(const menu_row &) {}
[[gnu::weak]] void hlp_set() {}
[[gnu::weak]] void hlp_unset() {}
[[gnu::weak]] void hlp_enable() {}
[[gnu::weak]] void hlp_disable() {}
[[gnu::weak]] void get_hlp_status(int *set, int *enabled) {
    *set = *enabled = 0;
}
[[gnu::weak]] void set_hlp_status(int, int) {}
[[gnu::weak]] void set_enter_item_func(void (*)(const menu_row &item)) {}
[[gnu::weak]] void set_exit_item_func(void (*)()) {}
[[gnu::weak]] void set_right_button_func(void (*)(const menu_row &item)) {}
[[gnu::weak]] void set_mgr_smsg_func(wchar_t *(*)(wide_destination out, int size, const char *key, format_args args)) {}
