// Stands in for whoever brings the calls of graphics/tools.h.
#include "graphics/tools.h"
#include "graphics/toolkit.h"

// Weak fallbacks for buttons, palette, stop sign and progress display, as if none of these were on
// the screen. Lookups and window getters give null, picks and checks report 0 or thermo_elsewhere,
// and display calls return at once. Nothing is stored between calls.
[[gnu::weak]] int set_allow_confirm_window(int on) {
    // Echoes the flag without keeping it.
    return on;
}
// The strip is not filled in and the descriptions are not read, so find_button gives null even for
// a button described here.
[[gnu::weak]] int init_buttons(int, button_strip *, window_ref *, double, double, double,
                               std::span<const button_description>) {
    return 0;
}
[[gnu::weak]] button *find_button(button_strip *, const wchar_t *) {
    return nullptr;
}
[[gnu::weak]] int set_button(button_strip *, button *) {
    return 0;
}
[[gnu::weak]] void display_buttons(button_strip *) {}
[[gnu::weak]] int pick_in_button(button_strip *, const vector) {
    return 0;
}
[[gnu::weak]] void remove_buttons(button_strip *) {}
[[gnu::weak]] int delete_stop_sign() {
    // Reports 1 although no sign exists, unlike most calls here, which answer 0.
    return 1;
}
[[gnu::weak]] int stop_action() {
    return 0;
}
[[gnu::weak]] const wchar_t *select_string_from_window(window_ref *, double, double) {
    return nullptr;
}
[[gnu::weak]] int confirm_window_update(window_ref *, const vector) {
    return 0;
}
[[gnu::weak]] int update_palette_display(window_ref *, const vector) {
    return 0;
}
[[gnu::weak]] kov_window *create_palette_window(const wchar_t *) {
    return nullptr;
}
[[gnu::weak]] int release_palette_window(window_ref *) {
    return 0;
}
[[gnu::weak]] void clear_stop_sign_trail_counters() {}
[[gnu::weak]] thermo_status *get_thermo_status() {
    // Null here means there is no status record, so callers must test before reading any field
    // through it.
    return nullptr;
}
[[gnu::weak]] kov_window *get_thermo_win() {
    return nullptr;
}
[[gnu::weak]] int pop_thermo_window() {
    return 0;
}
// The event is neither read nor changed.
[[gnu::weak]] int check_for_thermo(input_event *, int) {
    return 0;
}
[[gnu::weak]] int check_thermo_trail_pick(thermo_status *, vector) {
    // Every pick lands outside the display, and the point is left as it was passed.
    return thermo_elsewhere;
}
[[gnu::weak]] void display_thermo_title(thermo_status *, int, int, int) {}
[[gnu::weak]] void thermo_arrow(thermo_status *, int, double) {}
[[gnu::weak]] void update_thermos(std::span<const fired_action>) {}
[[gnu::weak]] void reset_all_thermos() {}
[[gnu::weak]] int window_is_palette(int) {
    return 0;
}
