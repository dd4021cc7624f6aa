// Stands in for whoever brings the calls of graphics/back_end.h.
#include "graphics/back_end.h"

// A weak definition gives way when the program links one of the same name that is not weak. The
// null table goes with a count of 0, so there are no rows to walk.
[[gnu::weak]] int x11_get_func_table(const func_table **rows) {
    *rows = nullptr;
    return 0;
}
[[gnu::weak]] int smi_get_func_table(const func_table **rows) {
    *rows = nullptr;
    return 0;
}
[[gnu::weak]] int set_config_rejection_radius(const wchar_t *) {
    return 0;
}
[[gnu::weak]] int set_rejection_thermo(int) {
    return 0;
}
// Hands back the wish itself, as if it had been granted.
[[gnu::weak]] int kov_set_input_devices_allowed(int allowed) {
    return allowed;
}
// Fills all four outputs, with a square of 30 at the origin, so the size is never zero.
[[gnu::weak]] void get_kovclock_geometry(int *x, int *y, int *width, int *height) {
    *x = *y = 0;
    *width = *height = 30;
}
// Answers 0 and leaves both outputs unwritten.
[[gnu::weak]] int x11_next_exposure(exposed_kind *, int *) {
    return 0;
}
[[gnu::weak]] void handle_first_notify_CB() {}
[[gnu::weak]] int get_bitmap_offset() {
    return 0;
}
[[gnu::weak]] double get_rejection_radius() {
    return 0;
}
// Every outline counts as visible, whatever the matrix and the depths.
[[gnu::weak]] int shading_is_visible(window_ref *, const outline, const matrix4, double, double) {
    return 1;
}
[[gnu::weak]] int softshade_load_hardware_matrix(graph_window *, const double *, const double *, double, double, double,
                                                 double, double, double) {
    return 0;
}
[[gnu::weak]] int x11_using_x_for_opengl_xor() {
    return 0;
}
