// Stands in for whoever brings the calls of graphics/displaylist/recorder.h.
#include "graphics/displaylist/recorder.h"

#include <utility>

// Keeps track of which display list is current, without recording anything into it.
// set_current_disp_list, the getter and the save and restore pair all work on this one pointer,
// which starts out null. The list is borrowed: nothing here creates or frees it.
static disp_list *current;

[[gnu::weak]] disp_list *set_current_disp_list(disp_list *list) {
    // Hands back the previous list, so a caller can put it back later with a second call.
    return std::exchange(current, list);
}
[[gnu::weak]] disp_list *get_current_disp_list() {
    return current;
}
[[gnu::weak]] graph_window *get_dl_recording_window() {
    return nullptr;
}
[[gnu::weak]] void recording_dl_set() {}
[[gnu::weak]] void recording_dl_unset() {
    // A list in state dl_played_nested keeps that state. The list also stays current afterwards,
    // so ending a recording does not clear the pointer.
    if (current && current->state != dl_played_nested) current->state = dl_complete;
}
[[gnu::weak]] void update_disp_list_append_status() {}
[[gnu::weak]] int disp_list_pause_record_(disp_list *) {
    return dl_complete;
}
[[gnu::weak]] void disp_list_resume_record_(disp_list *, int) {}
[[gnu::weak]] int disp_list_stop_record() {
    return -2;
}
[[gnu::weak]] void save_dl_graphics_context(dl_graphics_context *saved) {
    // Only the list field is written; whatever else the context holds is left as the caller had
    // it.
    saved->list = current;
}
[[gnu::weak]] void restore_dl_graphics_context(const dl_graphics_context *saved) {
    // Takes the pointer as saved, null included, so the context must have been through
    // save_dl_graphics_context first.
    current = saved->list;
}
[[gnu::weak]] int get_use_display_list_flag() {
    return 1;
}
[[gnu::weak]] disp_list *kov_dl_set_vprt_recording_dl(disp_list *) {
    return nullptr;
}
[[gnu::weak]] int set_3d_disp_list_creation(int) {
    return 0;
}
[[gnu::weak]] int set_sorted_recording(int) {
    return 0;
}
[[gnu::weak]] int set_disp_list_text_type(int) {
    return 0;
}
[[gnu::weak]] int set_dl_record_text_size(int) {
    return 0;
}
[[gnu::weak]] void setup_entity_dl() {}
[[gnu::weak]] void dl_record_multi_lines() {}
