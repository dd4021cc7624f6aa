// Stands in for whoever brings the calls of graphics/feedback.h.
#include "graphics/feedback.h"

[[gnu::weak]] void update_window_grid_status(window_ref *) {}
// The point could be changed through the array, but stays where it was.
[[gnu::weak]] void snap_to_ruler(window_ref *, vector, int, int) {}
[[gnu::weak]] void set_ruler_user_world_scale(double) {}
[[gnu::weak]] void init_crosshair(int) {}
[[gnu::weak]] void set_crosshair_(window_ref *, int) {}
[[gnu::weak]] void set_crosshair_angle_(window_ref *, double) {}
[[gnu::weak]] void draw_mouse_crosshair_(window_ref *, const double *) {}
[[gnu::weak]] void init_draft_data(int) {}
[[gnu::weak]] void bind_draft_convert_functions() {}
// Reports 0 and leaves the outline unwritten.
[[gnu::weak]] int kov_getbox(const vector, outline) {
    return 0;
}
// The function passed in is not kept, and null says that there was none before it.
[[gnu::weak]] sample_function set_sample_loop_user_pick(sample_function) {
    return nullptr;
}
[[gnu::weak]] sample_function set_samplexy_user_pick(sample_function) {
    return nullptr;
}
// A window of -1 stands for none, as in mousexy.
[[gnu::weak]] void get_dynamic_application_window(int *window, vector sample) {
    *window = -1;
    // Cleared as well, so the caller never reads an unset point.
    sample[0] = sample[1] = sample[2] = 0;
}
[[gnu::weak]] void set_flag_reset_thermo_tools() {}
