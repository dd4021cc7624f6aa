// Stands in for whoever brings the calls of graphics/messages.h.
#include "graphics/messages.h"
#include "base/formatter.h"
#include "base/plain_output.h"
#include "files/messages/keyed_format.h"

#include <cwchar>

[[gnu::weak]] int msg_put_(const char *key, format_args args) { // as the message window does without graphics
    wchar_t text[256];
    if (!smsg_put_buffer_(text, 256, key, args)) return -1;
    kov_printf("%ws \n", text);
    return 0;
}
[[gnu::weak]] int hlp_msg_put_(const char *, format_args) {
    return 0;
}
[[gnu::weak]] void msg_display_ws(const wchar_t *, int) {}
[[gnu::weak]] void msg_putwstr(const wchar_t *, int, int) {}
[[gnu::weak]] void redisplay_previous_message() {}
[[gnu::weak]] void erprompt() {}
[[gnu::weak]] void msg_clear() {}
[[gnu::weak]] int disable_msg_put(int value) {
    return value;
}
[[gnu::weak]] int enable_msg_put(int value) {
    return value;
}
[[gnu::weak]] int msg_get_(msg_value, msg_answer, const msg_bounds &, int, const char *, format_args) {
    return 1;
}
[[gnu::weak]] int get_yes_no_(char default_answer, const char *, format_args) {
    return default_answer != 0;
}
[[gnu::weak]] int kov_get_name(int, const wchar_t *, const wchar_t *, wchar_t *out) {
    *out = 0;
    return 156;
}
[[gnu::weak]] void get_pattern(const wchar_t **name, const wchar_t **extension, const wchar_t **directory) {
    for (const wchar_t **part : {name, extension, directory})
        if (part) *part = L"";
}
[[gnu::weak]] int wstring_numeric(const wchar_t *text) {
    return std::wcsspn(text, L"-0123456789") == std::wcslen(text);
}
[[gnu::weak]] int text_gets(wchar_t *out, int length, int, int) {
    if (length) *out = 0;
    return 0;
}
[[gnu::weak]] trl_kbd_input set_trl_kbd_input(trl_kbd_input) {
    return {};
}
[[gnu::weak]] int get_one_graphic_char() {
    return 13;
}
[[gnu::weak]] int empty_keyboard_buffer() {
    return 0;
}
[[gnu::weak]] int is_special_key(int key) {
    return key >= 512 && key <= 514;
}
[[gnu::weak]] int set_escape_mode_enabled(int) {
    return 0;
}
[[gnu::weak]] int set_brake_route(int value) {
    return value;
}
[[gnu::weak]] int get_brake_route() {
    return 0;
}
[[gnu::weak]] int toggle_input_palette(int) {
    return 0;
}
[[gnu::weak]] int window_is_palette(int) {
    return 0;
}
[[gnu::weak]] int bell_able() {
    return 0;
}
[[gnu::weak]] void ring_terminal_bell(int) {}
[[gnu::weak]] void bell_set() {}
[[gnu::weak]] int set_bell_flag(int) {
    return 0;
}
[[gnu::weak]] int get_bell_flag() {
    return 0;
}
[[gnu::weak]] void initialize_message_window() {}
[[gnu::weak]] void display_message_history() {}
[[gnu::weak]] void display_message_and_help_window() {}
[[gnu::weak]] const wchar_t *get_cur_msg_line(int *has_colours) {
    if (has_colours) *has_colours = 0;
    return L"";
}
[[gnu::weak]] const wchar_t *get_visible_msg_hist_line(int, int *) {
    return nullptr;
}
[[gnu::weak]] int msg_get_column_offset() {
    return 0;
}
[[gnu::weak]] int msg_prompt_scroll_status() {
    return 1;
}
[[gnu::weak]] int display_msg_scroll_bar(window_ref *) {
    return 1;
}
[[gnu::weak]] int refresh_msg_scroll_bar(window_ref *, window_ref *) {
    return 0;
}
[[gnu::weak]] int set_allow_conversion_window(int on) {
    return on;
}
[[gnu::weak]] int allow_conversion_window() {
    return 0;
}
[[gnu::weak]] int kanji_update_msg_line() {
    return -1;
}
[[gnu::weak]] void kanji_dsply_text(int, double, double, const wchar_t *) {}
[[gnu::weak]] void kanji_clear_block(double, double) {}
[[gnu::weak]] const char *get_generic_language_font(int, int) {
    return "";
}
