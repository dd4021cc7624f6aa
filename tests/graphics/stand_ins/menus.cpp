// Stands in for whoever brings the calls of graphics/menus.h.
#include "graphics/menus.h"

[[gnu::weak]] int number_of_menus() {
    return 0;
}
[[gnu::weak]] int number_active_menus() {
    return -1;
}
[[gnu::weak]] int index_of_active_menu(int) {
    return -1;
}
[[gnu::weak]] int find_menu_(const wchar_t *) {
    return -1;
}
[[gnu::weak]] int find_active_of_menu_num(int) {
    return -1;
}
[[gnu::weak]] int is_menu_mapped(int) {
    return 0;
}
[[gnu::weak]] int kovmenu_is_plchldr(int) {
    return 0;
}
[[gnu::weak]] int find_trunc_item_in_menu_num(int, const wchar_t *) {
    return -1;
}
[[gnu::weak]] int find_menu_of_item_in_cmd_path(const wchar_t *, int *) {
    return -1;
}
[[gnu::weak]] int find_menu_in_command_path(int, int *, int *) {
    return -1;
}
[[gnu::weak]] const wchar_t *s_m_item_text_ws(int, int) {
    return L"";
}
[[gnu::weak]] int accessible_of_menu_item(int, int) {
    return 0;
}
[[gnu::weak]] int priority_of_menu_item(int, int) {
    return -1;
}
[[gnu::weak]] unsigned get_qel_menu_type(int) {
    return 0xb0;
}
[[gnu::weak]] int is_frame_menu_type(unsigned type) {
    const unsigned kind = type & 15;
    return kind != 3 && kind < 5;
}
[[gnu::weak]] int is_header_menu_type(unsigned type) {
    return (type & 15) == 4;
}
[[gnu::weak]] int is_banner_menu_type(unsigned type) {
    return (type & 0x30) == 0x30;
}
[[gnu::weak]] int menu_requires_background(unsigned) {
    return 0;
}
[[gnu::weak]] int kovmenu_create(const char *, const char *) {
    return -1;
}
[[gnu::weak]] int kovmenu_on_button(const char *, const char *, menu_action, std::intptr_t, std::intptr_t) {
    return 0;
}
[[gnu::weak]] int kovmenu_set_item_visible(const char *, const char *, int) {
    return 0;
}
[[gnu::weak]] int kovmenu_make_item_inaccessible(const char *, const char *) {
    return 0;
}
[[gnu::weak]] int kovmenu_make(int, const char *) {
    return -1;
}
[[gnu::weak]] int delete_menu(int) {
    return 0;
}
[[gnu::weak]] int kovmenu_add_user_item(const char *, const char *, const wchar_t *, const wchar_t *) {
    return 0;
}
[[gnu::weak]] int kovmenu_exec_user_item(const char *, const char *, const wchar_t *, const wchar_t *) {
    return 0;
}
[[gnu::weak]] int kovmenu_delete_item(const char *, const char *) {
    return 0;
}
[[gnu::weak]] int kovmenu_set_item_sticky(const char *, const char *, int) {
    return 0;
}
[[gnu::weak]] int kovmenu_set_default_item(const char *, const char *) {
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
[[gnu::weak]] void initialize_menu_items() {}
[[gnu::weak]] void initialize_menu_position(double) {}
[[gnu::weak]] double get_menu_position(int, int) {
    return 0;
}
[[gnu::weak]] void set_menu_position(int, int, double) {}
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
[[gnu::weak]] const wchar_t *kovmenu_type_string(int, int) {
    return L"????";
}
[[gnu::weak]] const char *type_ascii_string(int) {
    return "????";
}
[[gnu::weak]] wchar_t *cleanstr(wchar_t *text) {
    for (; *text; ++text)
        if (*text == L'#') *text = L' ';
    return text;
}
