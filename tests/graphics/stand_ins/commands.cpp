// Stands in for whoever brings the calls of graphics/commands.h.
#include "graphics/commands.h"

#include <cstdio>
#include <string>
#include <vector>

static std::vector<std::string> commands;
static std::string last_user_command;
static int exit_flag, ignores_interrupts;

[[gnu::weak]] int push_command_on_stack(const char *command, int remember) {
    commands.push_back(command);
    if (remember) last_user_command = command;
    return 1;
}
[[gnu::weak]] int pop_command_from_stack(char (&command)[256]) {
    if (commands.empty()) return 0;
    std::snprintf(command, sizeof command, "%s", commands.back().c_str());
    commands.pop_back();
    return 1;
}
[[gnu::weak]] int kovmenu_clear_top_command() {
    if (commands.empty()) return 0;
    commands.pop_back();
    return 1;
}
[[gnu::weak]] int how_many_command_on_stack() {
    return static_cast<int>(commands.size()) - 1;
}
[[gnu::weak]] const char *what_is_next_command() {
    return commands.empty() ? "" : commands.back().c_str();
}
[[gnu::weak]] const wchar_t *what_is_next_full_command() {
    static std::wstring wide;
    const std::string next = what_is_next_command();
    wide.assign(next.begin(), next.end());
    return wide.c_str();
}
[[gnu::weak]] int kovmenu_set_item(const char *, const char *) {
    return 0;
}
[[gnu::weak]] int kovmenu_reset_item(const char *, const char *) {
    return 0;
}
[[gnu::weak]] int push_kbd_command_sequence(const wchar_t *) {
    return 1;
}
[[gnu::weak]] int proc_kbd_cmd_stack_overflow(int value) {
    return value;
}
[[gnu::weak]] const char *get_last_user_command() {
    return last_user_command.c_str();
}
[[gnu::weak]] const wchar_t *get_last_user_command_ws() {
    static std::wstring wide;
    wide.assign(last_user_command.begin(), last_user_command.end());
    return wide.c_str();
}
[[gnu::weak]] int kovmenu_push_command(const char *item) {
    return push_command_on_stack(item, 0);
}
[[gnu::weak]] int kovmenu_action(const char *) {
    return 0;
}
[[gnu::weak]] int kovmenu_immediate() {
    return 0;
}
[[gnu::weak]] int process_async_command(int) {
    return 1;
}
[[gnu::weak]] void set_get_command_func(int (*)(int *state)) {}
[[gnu::weak]] int kovmenu_exit_action_up2(std::intptr_t, std::intptr_t value, std::intptr_t, std::intptr_t,
                                          std::intptr_t, std::intptr_t) {
    return static_cast<int>(value);
}
[[gnu::weak]] int kovmenu_no_exit(int value) {
    commands.clear();
    return value;
}
[[gnu::weak]] int kovexit_() {
    return exit_flag;
}
[[gnu::weak]] int set_kov_exit_flag(int on) {
    return exit_flag = on;
}
[[gnu::weak]] int kovmenu_get_pick(double *, int *, int) {
    return 0;
}
[[gnu::weak]] void enter_menu_item(const menu_row &) {}
[[gnu::weak]] void exit_menu_item(const menu_row &) {}
[[gnu::weak]] int click_item(const menu_row &, int) {
    return 0;
}
[[gnu::weak]] int click_left_button(const menu_row &, int *answer) {
    *answer = -10;
    return 1;
}
[[gnu::weak]] int click_right_button(const menu_row &) {
    return 0;
}
[[gnu::weak]] int click_mid_button() {
    return 1;
}
[[gnu::weak]] void set_key_buffer(int) {}
[[gnu::weak]] int set_ignore_interrupts(int on) {
    return ignores_interrupts = on;
}
[[gnu::weak]] int get_ignore_interrupts() {
    return ignores_interrupts;
}
[[gnu::weak]] int is_immediate_menu_mode() {
    return 0;
}
[[gnu::weak]] int is_2nd_imm_menu_mode() {
    return 0;
}
[[gnu::weak]] int is_allow_2nd_imm_mode() {
    return 0;
}
[[gnu::weak]] int locate_string_in_menu(const wchar_t *, int, int, int, int *) {
    return 0;
}
[[gnu::weak]] int process_keyboard_function(const wchar_t *) {
    return 0;
}
[[gnu::weak]] int reset_select_kbd_data(int value) {
    return value;
}
[[gnu::weak]] int map_cmds_to_keys(const wchar_t *, const wchar_t *) {
    return 0;
}
[[gnu::weak]] int set_kbd_cmd_abbreviation(int on) {
    return on;
}
[[gnu::weak]] int process_next_buffered_command() {
    return 0;
}
[[gnu::weak]] int process_buffered_kbd_data() {
    return 0;
}
[[gnu::weak]] int get_buffered_kbd_char() {
    return 0;
}
[[gnu::weak]] int kovmenu_select_inquire_files(const file_question &, file_name **files) {
    *files = nullptr;
    return 0;
}
