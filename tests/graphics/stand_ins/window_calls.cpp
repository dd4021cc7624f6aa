// Stands in for whoever brings the calls of graphics/window_calls.h.
#include "graphics/window_calls.h"

// Models a program with at most one window, the one entered last. enter_window is the only place
// that sets this pointer; the getters for ids, addresses and the current window read it, and until
// the first entry they give null or -1. Pixel, canvas, text and function table calls go to the
// window passed in, not to the current one. Creating, occupying, mapping, titling and deleting
// windows do nothing. Windows are borrowed from the caller, who must keep the entered one alive
// while it is current.
static graph_window *current;
// The single kov_window handed out for every window. Its contents follow the last entry, so a
// pointer to it does not go on describing the window it was fetched for.
static kov_window bundle;

[[gnu::weak]] int get_max_num_of_windows() {
    return 33;
}
[[gnu::weak]] int max_unreserved_window_num() {
    // Lower than the 33 of get_max_num_of_windows, so 5 of the window numbers lie beyond this
    // limit.
    return 28;
}
[[gnu::weak]] int get_number_windows() {
    // Gives the id of the current window, not a count: with window 3 entered the answer is 3, and
    // with none it is -1.
    return current ? current->id : -1;
}
[[gnu::weak]] int set_number_windows(int) {
    return 0;
}
[[gnu::weak]] int is_window_id_valid(int id) {
    // Only the id of the current window is valid; one that was entered earlier and then left is
    // not.
    return current && current->id == id;
}
[[gnu::weak]] int is_window_valid(window_ref *window) {
    // Compares drawing windows, so a bundle and the plain window inside it both count as valid
    // while that window is current.
    return window && drawing_window(window) == current;
}
// The id is ignored: any number gives the current window, or null before the first entry.
[[gnu::weak]] graph_window *get_window_address(int) {
    return current;
}
[[gnu::weak]] kov_window *get_window_ptr(int) {
    // Never null, even before a window is entered, unlike get_current_window_ptr. The id plays no
    // part.
    return &bundle;
}
[[gnu::weak]] int get_window_id(window_ref *window) {
    // Takes a null window and gives -1, but a window that is not null must have a drawing window,
    // since its id is read directly.
    return window ? drawing_window(window)->id : -1;
}
[[gnu::weak]] graph_window *get_first_window() {
    // The current window is the whole list of drawing windows, while the walk over kov_windows
    // below is empty from its start.
    return current;
}
[[gnu::weak]] kov_window *get_first_kov_window_ptr() {
    return nullptr;
}
[[gnu::weak]] kov_window *get_next_window_ptr(window_ref *) {
    return nullptr;
}
[[gnu::weak]] kov_window *kov_window_from_drawing_window(window_ref *window) {
    // Any window that is not null gives the shared bundle, even if it is not the current one, so
    // the result may describe another window.
    return window ? &bundle : nullptr;
}
[[gnu::weak]] int is_graphics_window(window_ref *window) {
    // Kinds below 2 count as graphics windows: kind 1 gives 1 and kind 2 gives 0. A null window
    // gives 0.
    return window && drawing_window(window)->kind < 2;
}
[[gnu::weak]] int is_complex_window(window_ref *) {
    return 0;
}
[[gnu::weak]] int windows_related_by_class(window_ref *, window_ref *, int) {
    return 0;
}
[[gnu::weak]] kov_window *get_current_window_ptr() {
    // Null until something is entered, because the bundle has no meaning before that.
    return current ? &bundle : nullptr;
}
[[gnu::weak]] graph_window *get_current_window_address() {
    return current;
}
[[gnu::weak]] int kov_get_current_window() {
    return current ? current->id : -1;
}
[[gnu::weak]] int get_cur_window_type() {
    // The type is read afresh at each call, so a change in the window's occupant shows at once.
    return current ? current->occupant_type : -1;
}
// Makes a window current and returns 1 if that changed the drawing window, 0 if it was current
// already. It accepts either a bundle or a plain drawing window.
[[gnu::weak]] int enter_window(window_ref *window) {
    // Must be worked out before current is overwritten below, or the result would be 0 every time.
    const bool changed = drawing_window(window) != current;
    // A bundle is copied whole, so later changes to the caller's own bundle do not show here. A
    // plain window brings no such fields, and those from the previous entry stay in place.
    if (is_bundle(window)) bundle = *static_cast<kov_window *>(window);
    // Set by hand because a plain drawing window has no tag to copy.
    bundle.tag = 1;
    // Both pointers change together, which keeps get_current_window_ptr and
    // get_current_window_address in agreement.
    bundle.drawing = current = drawing_window(window);
    return changed;
}
[[gnu::weak]] int enter_window_low(window_ref *window) {
    return enter_window(window);
}
// Saves the current window for restore_window_select, and the saved value is null if none was
// entered. The holder is a plain pointer, so the window must outlive it.
[[gnu::weak]] void store_window_select(graph_window **window) {
    *window = current;
}
[[gnu::weak]] void restore_window_select(graph_window **window) {
    // A null holder means nothing was current when it was saved; the window entered since then
    // stays current, since there is no way here to go back to none. The bundle is not restored in
    // full either: only its tag and drawing pointer are set.
    if (*window) enter_window(*window);
}
[[gnu::weak]] void restore_window_select_low(graph_window **window, int) {
    // Same effect as restore_window_select; the second argument is not used.
    if (*window) enter_window(*window);
}
[[gnu::weak]] int is_select_window_valid(const selection_record *) {
    return 0;
}
[[gnu::weak]] kov_window *selection_window(const selection_record *) {
    return nullptr;
}
[[gnu::weak]] int enter_select_window(const selection_record *) {
    return 0;
}
// Stays null whatever set_base_window_ptr is given. The message, help, conversion and tool window
// getters below treat their setters alike.
[[gnu::weak]] kov_window *get_base_window_ptr() {
    return nullptr;
}
[[gnu::weak]] window_ref *set_base_window_ptr(window_ref *) {
    return nullptr;
}
[[gnu::weak]] int is_base_window_ptr(window_ref *) {
    return 0;
}
[[gnu::weak]] int base_window_exists() {
    return 0;
}
[[gnu::weak]] int enter_base_window() {
    return 0;
}
[[gnu::weak]] kov_window *get_message_window_ptr() {
    return nullptr;
}
[[gnu::weak]] kov_window *get_help_window_ptr() {
    return nullptr;
}
[[gnu::weak]] window_ref *set_message_window_ptr(window_ref *) {
    return nullptr;
}
// -1 is the id that goes with the null from get_message_window_ptr, just as get_window_id gives -1
// for no window.
[[gnu::weak]] int get_message_window() {
    return -1;
}
[[gnu::weak]] int get_help_window() {
    return -1;
}
[[gnu::weak]] kov_window *get_conversion_window_ptr() {
    return nullptr;
}
[[gnu::weak]] window_ref *set_conversion_window_ptr(window_ref *) {
    return nullptr;
}
[[gnu::weak]] int get_conversion_window() {
    return -1;
}
[[gnu::weak]] kov_window *get_thermo_tool_window() {
    return nullptr;
}
[[gnu::weak]] window_ref *set_thermo_tool_window(window_ref *) {
    return nullptr;
}
[[gnu::weak]] kov_window *get_txt_tool_window() {
    return nullptr;
}
[[gnu::weak]] window_ref *set_txt_tool_window(window_ref *) {
    return nullptr;
}
[[gnu::weak]] kov_window *get_stop_win_ptr() {
    return nullptr;
}
[[gnu::weak]] window_ref *set_stop_sign_window(window_ref *) {
    return nullptr;
}
[[gnu::weak]] kov_window *get_color_display_window() {
    return nullptr;
}
[[gnu::weak]] window_ref *set_color_display_window(window_ref *) {
    return nullptr;
}
[[gnu::weak]] kov_window *get_color_tool_window() {
    return nullptr;
}
[[gnu::weak]] window_ref *set_color_tool_window(window_ref *) {
    return nullptr;
}
// No window is made, so callers must test for null; kov_create_window reports the same outcome as
// -1.
[[gnu::weak]] kov_window *create_window(const char *, int, const double *) {
    return nullptr;
}
[[gnu::weak]] int kov_create_window(const char *, int, const double *) {
    return -1;
}
[[gnu::weak]] graph_window *create_sub_window(int, const double *) {
    return nullptr;
}
[[gnu::weak]] int set_create_train_text_window(int) {
    return 0;
}
[[gnu::weak]] int kovwind_map_all_unmapped(int) {
    return 0;
}
[[gnu::weak]] int create_window_canvas(window_info *, unsigned long, int, int) {
    return 0;
}
// The canvas is not filled in, so it must not be read as an estimate.
[[gnu::weak]] int indep_size_estimate(graph_window *, int, window_canvas *) {
    return 0;
}
[[gnu::weak]] wm_decoration *get_wm_decoration() {
    // One static record shared by all callers; it must not be freed, and changes to it last.
    static wm_decoration none;
    return &none;
}
// The function passed in is not called.
[[gnu::weak]] int Initialize_Utility_decor(int (*)(wm_decoration *, int screen, unsigned long root), int,
                                           unsigned long) {
    return 0;
}
[[gnu::weak]] int Initialize_screen_area(int, int) {
    return 0;
}
[[gnu::weak]] kov_window *occupy_window(window_ref *, int, const wchar_t *) {
    return nullptr;
}
[[gnu::weak]] window_ref *occupy_all_windows(window_ref *, int, const wchar_t *) {
    return nullptr;
}
[[gnu::weak]] void vacate_window(window_ref *) {}
[[gnu::weak]] int taken_window(window_ref *) {
    return 0;
}
[[gnu::weak]] kov_window *which_window(int, const wchar_t *) {
    return nullptr;
}
// Neither the name buffer nor the type is written, so the caller must not read them after the
// null.
[[gnu::weak]] graph_window *kov_get_window_name_and_type(window_ref *, wchar_t *, int *) {
    return nullptr;
}
// The value is 0 for every operation, and the six arguments are not looked at.
[[gnu::weak]] std::intptr_t kov_window_operation(kov_window *, window_function, const std::intptr_t[6]) {
    return {};
}
[[gnu::weak]] std::intptr_t kov_window_select_entry(kov_window *, window_function, const std::intptr_t[6]) {
    return {};
}
[[gnu::weak]] std::intptr_t **kov_window_full_operation(kov_window *, window_function, const std::intptr_t[6]) {
    return nullptr;
}
[[gnu::weak]] int kov_window_simple_operation(kov_window *, window_function, const std::intptr_t[6]) {
    return 0;
}
[[gnu::weak]] void kov_put_title(window_ref *, const wchar_t *) {}
[[gnu::weak]] int kov_window_put_title(window_ref *, const wchar_t *) {
    return 0;
}
[[gnu::weak]] void set_user_vis_win_name(graph_window *, const wchar_t *) {}
// Null even after set_user_vis_win_name, so callers need a name of their own to fall back on.
[[gnu::weak]] const wchar_t *get_user_vis_win_name(const graph_window *) {
    return nullptr;
}
[[gnu::weak]] void map_window(window_ref *) {}
[[gnu::weak]] void unmap_window(window_ref *) {}
[[gnu::weak]] window_ref *pop_window(window_ref *, int) {
    return nullptr;
}
// Null does not name a window that was on top before; the order of windows is not tracked.
[[gnu::weak]] window_ref *push_window(window_ref *) {
    return nullptr;
}
[[gnu::weak]] int iconify_kov(window_ref *) {
    return 0;
}
[[gnu::weak]] int uniconify_kov(int) {
    return 0;
}
[[gnu::weak]] int set_global_iconify_kov(int) {
    return 0;
}
[[gnu::weak]] int get_global_iconify_kov() {
    return 0;
}
[[gnu::weak]] window_ref *clear_window_(window_ref *) {
    return nullptr;
}
// Clears neither the screen nor any field of the window.
[[gnu::weak]] void clear_window_only(window_ref *) {}
[[gnu::weak]] void clear_window() {}
[[gnu::weak]] int kov_all_refresh_window() {
    return 0;
}
[[gnu::weak]] int kov_refresh_kovr() {
    return 0;
}
// Stays 0 after update_window_timestamp, so comparing two stamps shows no change.
[[gnu::weak]] std::int64_t get_window_timestamp(window_ref *) {
    return {};
}
[[gnu::weak]] window_ref *update_window_timestamp(window_ref *) {
    return nullptr;
}
[[gnu::weak]] int resize_window(const resize_record *) {
    return 0;
}
// Points into the drawing window itself, so get_window_outline sees any size written through it.
// Null when there is no drawing window.
[[gnu::weak]] window_canvas *get_window_canvas(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? &drawing->canvas : nullptr;
}
// The four outputs are not written; get_window_outline is the call that gives a size.
[[gnu::weak]] window_ref *window_position(window_ref *, double *, double *, double *, double *) {
    return nullptr;
}
[[gnu::weak]] int get_window_outline(window_ref *window, double *lower, double *upper) {
    // Done before the test, so these four are set for a null window as well; upper[0] and upper[1]
    // are not, and must not be read after a result of 1.
    lower[0] = lower[1] = lower[2] = upper[2] = 0;
    if (!window) return 1;
    // The lower corner is the origin, so the upper corner equals the size: a canvas 1000 wide and
    // 750 high gives (1000, 750, 0).
    upper[0] = drawing_window(window)->canvas.world_width;
    upper[1] = drawing_window(window)->canvas.world_height;
    return 0;
}
[[gnu::weak]] double *get_pixel_outline(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->pixel_outline : nullptr;
}
[[gnu::weak]] double *retrieve_pixel_outline(window_ref *window) {
    // Gives the same array as get_pixel_outline and recomputes nothing.
    graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->pixel_outline : nullptr;
}
[[gnu::weak]] double *get_zoomed_window_outline(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    // The stored outline is returned as it is; whoever changes the zoom must update it.
    return drawing ? drawing->zoomed_outline : nullptr;
}
[[gnu::weak]] double get_this_window_scale(window_ref *) {
    return 1;
}
// No clipping takes place, so drawing outside the two corners is not held back.
[[gnu::weak]] window_ref *set_hardware_clipping_(window_ref *, const vector, const vector) {
    return nullptr;
}
[[gnu::weak]] window_ref *reset_hardware_clipping_(window_ref *) {
    return nullptr;
}
[[gnu::weak]] window_ref *kov_exit_window(window_ref *) {
    return nullptr;
}
[[gnu::weak]] int kov_rid_edit_window(window_ref *) {
    return 0;
}
// The window is not freed and stays current if it was, so its owner still has to release it.
[[gnu::weak]] int delete_window_(window_ref *) {
    return 0;
}
[[gnu::weak]] int abort_edit_window(window_ref *) {
    return 0;
}
// The two integers are left unwritten.
[[gnu::weak]] int delete_application_window(window_ref *, int[2]) {
    return 0;
}
[[gnu::weak]] int cleanup_related_children(window_ref *) {
    return 0;
}
// A live pointer into the window, null when there is no drawing window; get_window_att_bitmap
// behaves the same way.
[[gnu::weak]] text_params *get_text_params(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? &drawing->text_parameters : nullptr;
}
[[gnu::weak]] window_bitmap *get_window_att_bitmap(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? &drawing->bitmap : nullptr;
}
[[gnu::weak]] graph_fns *get_graph_fn_ptr(window_ref *window) {
    // Points at the table in use, so writing through it changes the window's functions at once.
    // There is no test, so the window must have a drawing window.
    return &drawing_window(window)->functions;
}
[[gnu::weak]] graph_fns *save_graph_fn_ptr(window_ref *window) {
    // Makes a copy on the heap that later changes to the window do not reach. The caller owns it
    // and must pass it to restore_graph_fn_ptr, or it is lost.
    return new graph_fns(drawing_window(window)->functions);
}
[[gnu::weak]] window_ref *restore_graph_fn_ptr(window_ref *window, graph_fns *saved) {
    // The table is copied back by value, so the window does not depend on saved after the delete.
    drawing_window(window)->functions = *saved;
    // Ends the life of the copy: each saved table can be restored once, must come from
    // save_graph_fn_ptr, and must not be used afterwards.
    delete saved;
    return window;
}
// Stays 0 even after set_graphics_interrupted, so a drawing loop that polls it runs to its end.
[[gnu::weak]] int graphics_interrupted(window_ref *) {
    return 0;
}
[[gnu::weak]] int set_graphics_interrupted(window_ref *, int) {
    return 0;
}
[[gnu::weak]] int reset_graphics_interrupted(window_ref *) {
    return 0;
}
// The function is not kept, and pick_immediate_proc answers 0 without calling it.
[[gnu::weak]] int set_win_immediate_pick_func(graph_window *,
                                              int (*)(graph_window *, const double *point, int first, int second)) {
    return 0;
}
[[gnu::weak]] int pick_immediate_proc(graph_window *, const double *, int, int) {
    return 0;
}
// The data is not attached, so kov_execute_window_data has nothing to run and gives null.
[[gnu::weak]] int kov_add_window_data(kov_window *, const window_data *) {
    return 0;
}
[[gnu::weak]] int kov_delete_window_data(kov_window *) {
    return 0;
}
[[gnu::weak]] kov_window *kov_execute_window_data(kov_window *, int) {
    return nullptr;
}
// Null stands for no earlier callback; it can go straight into kov_reset_mouse_callback, which
// ignores its arguments.
[[gnu::weak]] mouse_callback *kov_set_mouse_callback(kov_window *, decltype(mouse_callback::function), std::intptr_t) {
    return nullptr;
}
[[gnu::weak]] void kov_reset_mouse_callback(kov_window *, mouse_callback *) {}
