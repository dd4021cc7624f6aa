// Stands in for whoever brings the calls of graphics/display_lists.h.
#include "graphics/display_lists.h"

// Items are dropped, so there is nothing to play back later.
[[gnu::weak]] void kov_dl_record_item(window_ref *, dl_item_kind, const void *, const void *, const void *,
                                      const void *) {}
[[gnu::weak]] int appending_disp_list() {
    return 0;
}
// The -2 is meant to be handed to disp_list_resume_record, which ignores it here. Pairs of pause
// and resume therefore change nothing.
[[gnu::weak]] int disp_list_pause_record() {
    return -2;
}
[[gnu::weak]] void disp_list_resume_record(int) {}
// Agrees with appending_disp_list, which is 0 too, so there is no mode to bring back afterwards.
[[gnu::weak]] int suspend_append_mode() {
    return 0;
}
[[gnu::weak]] void resume_append_mode(int) {}
[[gnu::weak]] int creating_3d_display_list() {
    return 0;
}
// Stays 0, so code that asks is told that no list is being played.
[[gnu::weak]] std::intptr_t disp_list_playback_mode() {
    return 0;
}
// Answers 1 whatever was put, and does not store the flag.
[[gnu::weak]] int put_use_display_list_flag(int) {
    return 1;
}
[[gnu::weak]] int set_disp_list_output_device(int) {
    return 0;
}
[[gnu::weak]] int get_dl_intf_mode() {
    return 0;
}
[[gnu::weak]] void kov_dl_initialize() {}
[[gnu::weak]] void update_dl_recording_matrix(window_ref *, const matrix4) {}
[[gnu::weak]] void kov_dl_release_dls(view *) {}
[[gnu::weak]] void kov_dl_appl_invalidate(int, view *) {}
[[gnu::weak]] void init_shared_dl_info(view *) {}
[[gnu::weak]] void check_shared_dl_info(const view *) {}
// Frees nothing, in step with init_shared_dl_info, which makes nothing.
[[gnu::weak]] int delete_shared_dl_info(view *) {
    return 0;
}
[[gnu::weak]] void new_window_share_dls(graph_window *, viewport *) {}
[[gnu::weak]] void kov_dl_giveup_references(graph_window *, view *) {}
[[gnu::weak]] void disp_list_clean_window(window_ref *) {}
[[gnu::weak]] void invalidate_class_disp_list() {}
