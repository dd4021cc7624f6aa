// Stands in for whoever brings the calls of graphics/menus.h.
#include "graphics/menus.h"

[[gnu::weak]] int kovmenu_is_plchldr(int) {
    return 0;
}
[[gnu::weak]] int pop_menu_immediate() {
    return -1;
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
[[gnu::weak]] int set_button_name_in_help(int) {
    return 0;
}
[[gnu::weak]] int put_button_name_in_help() {
    return 0;
}
[[gnu::weak]] void set_enter_item_func(void (*)(const menu_row &item)) {}
[[gnu::weak]] void set_exit_item_func(void (*)()) {}
[[gnu::weak]] void set_right_button_func(void (*)(const menu_row &item)) {}
[[gnu::weak]] void set_mgr_smsg_func(wchar_t *(*)(wide_destination out, int size, const char *key, format_args args)) {}
