// Stands in for whoever brings the calls of graphics/messages.h.
#include "graphics/messages.h"

#include <cwchar>

// Weak fallbacks for message line and foreign text calls, in a state where no conversion window is
// allowed. The setter echoes its argument without storing it, so allow_conversion_window stays 0
// whatever was set, and the drawing calls do nothing.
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
[[gnu::weak]] int get_one_foreign_char() {
    return 0;
}
[[gnu::weak]] int empty_kanji_buffer() {
    return 0;
}
[[gnu::weak]] int is_alt_input_char(int key) {
    // Exactly two key codes count, 5 and 5001; every other key gives 0.
    return key == 5 || key == 5001;
}
