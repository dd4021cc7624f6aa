// Stands in for whoever brings the calls of graphics/input.h.
#include "graphics/input.h"

#include "base/growable_array.h"
#include "base/system_info.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

#include <utility>

// Null until set_viewing_window is called. It is only stored, never freed.
static window_ref *viewing_window;

[[gnu::weak]] int ag_id_from_name(const char *) {
    return -1;
}
// Null goes with the -1 of ag_id_from_name, as no group exists to be found.
[[gnu::weak]] action_group *get_ag_from_id_(window_ref *, int) {
    return nullptr;
}
[[gnu::weak]] int get_ag_list_size() {
    return -1;
}
[[gnu::weak]] int add_to_action_group(const char *, std::initializer_list<int>) {
    return -1;
}
[[gnu::weak]] int which_thermo(int) {
    return -3;
}
[[gnu::weak]] void remove_thermo_actions() {}
// The callback is not stored, so execute_callbacks has nothing to run and answers 0.
[[gnu::weak]] int register_callback(action_callback, std::intptr_t, std::initializer_list<int>) {
    return 0;
}
[[gnu::weak]] int process_event(input_event *, int) {
    return 0;
}
[[gnu::weak]] int event_in_action_group(int, const input_event *, fired_action *, int) {
    return 0;
}
[[gnu::weak]] void actions_to_callback(std::span<const fired_action>) {}
[[gnu::weak]] void actions_to_trl() {}
[[gnu::weak]] int execute_callbacks() {
    return 0;
}
[[gnu::weak]] void delete_all_action_groups(action_group_list *) {}
[[gnu::weak]] void delete_all_callbacks(callback_list *) {}
// The choice is dropped, and using_new_device_code keeps answering 0.
[[gnu::weak]] int set_using_new_device_code(int) {
    return 0;
}
[[gnu::weak]] int using_new_device_code() {
    return 0;
}
[[gnu::weak]] double _3DInputSensitivity() {
    return 1;
}
[[gnu::weak]] void set_current_mouse_info(const vector) {}
[[gnu::weak]] void set_saved_scale(double) {}
// The pick starts out cleared with no window, so every field has a value on both ways out.
[[gnu::weak]] int mousexy(graphic_pick *pick, int *drag, int) {
    *pick = {};
    pick->window = -1;
    if (drag) *drag = 0;
    // Input mode 0 answers with a pick at once and reads no input. The point then stays at the
    // zeros set above.
    if (get_input_mode() == 0) return input_command::pick;
    // Starts as null for the call to fill, and is freed here because the actions are not used.
    fired_action *fired = nullptr;
    get_non_graphic_input(pick->point, &pick->button, &fired);
    xar_free(&fired);
    // Asked only after the input was read, so that the command can reflect it.
    return get_current_cmd();
}
[[gnu::weak]] int get_buttons_pointers(window_input *) {
    return 0;
}
// Fills the caller's record straight from the device of the current window and passes on the
// device's answer.
[[gnu::weak]] int kov_get_all_inputs(window_input *input) {
    graph_window *const window = get_current_window_address();
    // The device call needs places for these two, but the record has none, so what arrives in them
    // is not passed on.
    resize_record *resized = nullptr;
    input_event event = {};
    return window->functions.get_buttons_pointers(window, &input->window, input->point, &input->picked,
                                                  &input->inside_window, &input->button, &input->held, &input->keys,
                                                  &input->menu_item, &resized, &event);
}
[[gnu::weak]] int trail_record_mouse_motions(int) {
    return 0;
}
[[gnu::weak]] void initialize_mousexy() {}
[[gnu::weak]] void terminate_mousexy() {}
[[gnu::weak]] int do_window_mouse_callback(int, const vector, int, int, int *) {
    return 0;
}
[[gnu::weak]] window_ref *get_viewing_window() {
    return viewing_window;
}
// Returns the new window and not the one before, so a caller who wants to restore it must first
// ask get_viewing_window.
[[gnu::weak]] window_ref *set_viewing_window(window_ref *window) {
    return viewing_window = window;
}
// Every pair of windows is allowed, null ones included.
[[gnu::weak]] int input_allowed_in_window(window_ref *, window_ref *) {
    return 1;
}
[[gnu::weak]] int get_multiple_windows() {
    return 0;
}
[[gnu::weak]] int set_multiple_windows(int) {
    return 0;
}
// Stores the setting in the drawing window and returns the old one for restoring. Without a
// drawing window nothing is stored and the answer is 0.
[[gnu::weak]] int set_flush_disable(window_ref *window, int on) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? std::exchange(drawing->flush_disabled, on) : 0;
}
// Works like set_flush_disable, on a field of its own.
[[gnu::weak]] int set_position_display_(window_ref *window, int on) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? std::exchange(drawing->position_display, on) : 0;
}
// At the end of the input the mode becomes the one named below, 2. As that is not 0, mousexy then
// goes on to read real input.
[[gnu::weak]] void process_eof() {
    set_input_mode(switch_return_input_mode());
}
[[gnu::weak]] int switch_return_input_mode() {
    return 2;
}
