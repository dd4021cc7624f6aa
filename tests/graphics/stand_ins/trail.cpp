// Stands in for whoever brings the calls of graphics/trail.h.
#include "graphics/trail.h"

[[gnu::weak]] int trl_open_output() {
    return 0;
}
[[gnu::weak]] int trl_enable_output(int) {
    return 0;
}
[[gnu::weak]] void trl_put(const char *) {}
[[gnu::weak]] void trl_putw(const wchar_t *) {}
[[gnu::weak]] void trl_comment(const char *) {}
[[gnu::weak]] void trl_comment_ws(const wchar_t *) {}
[[gnu::weak]] void kov_put_trail(double *, const char *, int) {}
[[gnu::weak]] int trl_open_input(const wchar_t *) {
    return 0;
}
[[gnu::weak]] int trl_close_input() {
    return 0;
}
[[gnu::weak]] wchar_t *trl_getw(trail_line &) {
    return nullptr;
}
[[gnu::weak]] char *trl_get(narrow_trail_line &) {
    return nullptr;
}
[[gnu::weak]] wchar_t *trl_look_ws(trail_line &) {
    return nullptr;
}
[[gnu::weak]] char *trl_look(narrow_trail_line &) {
    return nullptr;
}
[[gnu::weak]] int trl_input_line_number() {
    return 0;
}
[[gnu::weak]] void trl_put_text(const wchar_t *) {}
[[gnu::weak]] wchar_t *trl_get_text(wchar_t *, int) {
    return nullptr;
}
[[gnu::weak]] int put_trl_vzo_edit(KovFile *) {
    return 0;
}
[[gnu::weak]] int get_trl_vzo_edit(KovFile *) {
    return 0;
}
[[gnu::weak]] void trail_error(int) {}
[[gnu::weak]] void init_trl_sp_functions() {}
[[gnu::weak]] int execute_trl_comment_action() {
    return 1;
}
[[gnu::weak]] int trl_stop() {
    return 1;
}
[[gnu::weak]] int get_train_input_graphic_mode() {
    return 0;
}
[[gnu::weak]] int train_set_typefile_params(int, const wchar_t *const *) {
    return 0;
}
