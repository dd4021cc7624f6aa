// What is done with whole graphics windows: finding, making, occupying, entering, resizing and deleting them. A call
// that takes a window_ref works on the drawing window of a bundle; where null is allowed, the comment says what it
// gives.
//
// The sources stand in toolkit/windows/.
#pragma once
#include "graphics/windows.h"

// What a user has selected; here only its window matters.
struct selection_record {
    int window_id;
};

// --- finding windows; records.cpp, bundles.cpp ---
// Ids run from 0 to 32. The highest is get_number_windows(), -1 without windows, but for sub-windows and open texts.
// The user can close any window but the base one: keep its id, and ask is_window_id_valid before each use.

int get_max_num_of_windows();
int max_unreserved_window_num();
int get_number_windows();
int set_number_windows(int highest);
int is_window_id_valid(int id);
int is_window_valid(window_ref *window);  // 0 for null
graph_window *get_window_address(int id); // an id without a window ends the program, also in the next one
kov_window *get_window_ptr(int id);
int get_window_id(window_ref *window); // -1 for null
graph_window *get_first_window();
kov_window *get_first_kov_window_ptr();
kov_window *get_next_window_ptr(window_ref *window);            // the next bundle
kov_window *kov_window_from_drawing_window(window_ref *window); // its bundle; null for null
int is_graphics_window(window_ref *window);                     // kind 0 or 1

// --- the current window; current.cpp ---
// All calls without a window work on it.

kov_window *get_current_window_ptr(); // null before the first window is entered, as the next one
graph_window *get_current_window_address();
int kov_get_current_window();             // its id, -1 for the message window
int get_cur_window_type();                // what it shows, -1 without a window
int enter_window(window_ref *window);     // 1 when the current window changed
int enter_window_low(window_ref *window); // the same, without marking it in its title

// Saves the current window in *window, and enters it again. Up to nine such pairs may stand in each other.
void store_window_select(graph_window **window);
void restore_window_select(graph_window **window);
void restore_window_select_low(graph_window **window, int always); // not always: only without several windows in use

selection_record *parse_window_select(selection_record *selection, window_ref *window);
int parse_get_window_select(window_ref *window);
int is_select_window_valid(const selection_record *selection);
kov_window *selection_window(const selection_record *selection); // null for null
int enter_select_window(const selection_record *selection);

// --- windows with a task of their own; current.cpp ---
// Null while they don't exist; the ids are then -1.

kov_window *get_base_window_ptr();
window_ref *set_base_window_ptr(window_ref *window);
int is_base_window_ptr(window_ref *window);
int base_window_exists();
int enter_base_window();
kov_window *get_message_window_ptr(); // the help window, too
kov_window *get_help_window_ptr();
window_ref *set_message_window_ptr(window_ref *window);
int get_message_window();
int get_help_window();
kov_window *get_conversion_window_ptr();
window_ref *set_conversion_window_ptr(window_ref *window);
int get_conversion_window();
kov_window *get_thermo_tool_window();
window_ref *set_thermo_tool_window(window_ref *window);
kov_window *get_txt_tool_window();
window_ref *set_txt_tool_window(window_ref *window);
kov_window *get_stop_win_ptr();
window_ref *set_stop_sign_window(window_ref *window);
kov_window *get_color_display_window();
window_ref *set_color_display_window(window_ref *window);
kov_window *get_color_tool_window();
window_ref *set_color_tool_window(window_ref *window);

// --- making windows; creation.cpp, sizes.cpp ---

namespace window_kind { // those that are more than a size and a place
constexpr int messages = 2;
constexpr int palette = 3;
constexpr int question = 4;
constexpr int conversion = 7;
constexpr int not_entered = 8; // thermometers
constexpr int text_tool = 10;
constexpr int sub_window = 12;
constexpr int graph = 14;
constexpr int color_range = 15;
} // namespace window_kind

// Making windows. The title is looked up in the message catalogue. The new window is the current one, unless its kind
// is not_entered. The place is width, height, x and y, mostly in characters; null for the kind's own. Windows of the
// kinds 0 and 1, which show drawings, and those of messages have places of their own whatever it says. A message window
// comes from kov_create_window, which also lays out its lines. It covers the lower part of the base window: raise that
// one afterwards, and only the newest lines remain in sight.

kov_window *create_window(const char *title, int kind, const double *place); // null when the screen has no room for it
int kov_create_window(const char *title, int kind, const double *place);     // its id, or -1
graph_window *create_sub_window(int parent_id, const double *place);         // place in the parent's world units
int set_create_train_text_window(int value); // the next window takes an id from 11 upwards
int kovwind_map_all_unmapped(int value);     // makes those real that were created without graphics
int create_window_canvas(window_info *info, unsigned long parent, int map, int wait);
int indep_size_estimate(graph_window *window, int kind, window_canvas *canvas);

// The frame that a window manager puts around windows, in pixels.
struct wm_decoration {
    int header = 0, footer = 0, left = 0, right = 0;
    int x_offset = 0, y_offset = 0; // by how much it shifts a window from where it was to stand
    bool measured = false;          // without it, the sizes are unknown
};
wm_decoration *get_wm_decoration();
int Initialize_Utility_decor(int (*probe)(wm_decoration *, int screen, unsigned long root), int screen,
                             unsigned long root);
int Initialize_screen_area(int height, int width);

// --- what a window shows; bundles.cpp ---
// An object of a type, by its name. Windows that show the same one belong into one bundle, and merge_kov_window_bundles
// puts them there, two bundles at a time. A pointer to the other bundle is then no longer valid, so keep the answer, or
// graph_windows.

namespace object_type { // those that are shown most; kovmenu_type_string has words for all of them
constexpr int assembly = 1, part = 2, drawing = 4, section = 7, layout = 19;
} // namespace object_type

kov_window *occupy_window(window_ref *window, int type, const wchar_t *name);
window_ref *occupy_all_windows(window_ref *window, int type, const wchar_t *name);
kov_window *merge_kov_window_bundles(); // the first two that show the same object; null without such
void vacate_window(window_ref *window);
int taken_window(window_ref *window);                    // 1 for null
kov_window *which_window(int type, const wchar_t *name); // null when none shows it
graph_window *kov_get_window_name_and_type(window_ref *window, wchar_t *name, int *type);

// For each window of a bundle: calls the function with the bundle and six words, while that window is the drawing
// window. All but the last one also enter it.

std::intptr_t kov_window_operation(kov_window *bundle, window_function function,
                                   const std::intptr_t words[6]); // to the first answer that isn't 0
std::intptr_t kov_window_select_entry(kov_window *bundle, window_function function, const std::intptr_t words[6]);
std::intptr_t **kov_window_full_operation(kov_window *bundle, window_function function, const std::intptr_t words[6]);
int kov_window_simple_operation(kov_window *bundle, window_function function, const std::intptr_t words[6]);

// --- titles; titles.cpp, bundles.cpp, record_access.cpp ---
// A window without a device does nothing, as in the next group.

void kov_put_title(window_ref *window, const wchar_t *title);
int kov_window_put_title(window_ref *bundle, const wchar_t *title); // of all its windows; 52 for a single window
void set_user_vis_win_name(graph_window *window, const wchar_t *name);
const wchar_t *get_user_vis_win_name(const graph_window *window);

// --- mapping, clearing, refreshing; operations.cpp ---
// pop_window raises a window inside its frame. Where that is one of the user-interface framework, the call for it is
// uif_raise_window(drawing_window(window)->frame->top_window->name).

void map_window(window_ref *window);
void unmap_window(window_ref *window);
window_ref *pop_window(window_ref *window, int with_tools); // with_tools: menus and tool windows come along
window_ref *push_window(window_ref *window);
window_ref *clear_window_(window_ref *window);
void clear_window_only(window_ref *window);
void clear_window();
int kov_all_refresh_window();
int kov_refresh_kovr(); // redraws what the X server has uncovered
std::int64_t get_window_timestamp(window_ref *window);
window_ref *update_window_timestamp(window_ref *window);
int is_complex_window(window_ref *window);

// --- icons and sizes; iconify.cpp, resize.cpp ---

int iconify_kov(window_ref *window); // null or the base window: the whole application
int uniconify_kov(int id);           // -1: the whole application
int set_global_iconify_kov(int value);
int get_global_iconify_kov();
int resize_window(const resize_record *request);

// --- pixels and the world; operations.cpp, pan_zoom.cpp, record_access.cpp, ../back_end_binding.cpp ---
// Corners are vectors.

window_canvas *get_window_canvas(window_ref *window); // null for null, as the outlines
window_ref *window_position(window_ref *window, double *x, double *y, double *width, double *height);
int get_window_outline(window_ref *window, double *lower, double *upper); // in world units; 1 for null
double *get_pixel_outline(window_ref *window);
double *retrieve_pixel_outline(window_ref *window);
double *get_zoomed_window_outline(window_ref *window);
double get_this_window_scale(window_ref *window); // against the base window
window_ref *set_hardware_clipping_(window_ref *window, const vector lower, const vector upper); // points of the model
window_ref *reset_hardware_clipping_(window_ref *window);

// --- emptying and deleting; deletion.cpp ---
// The base window is emptied in place of being deleted; the message window stays.

window_ref *kov_exit_window(window_ref *window);
int kov_rid_edit_window(window_ref *window); // 0 when there was nothing to delete
int delete_window_(window_ref *window);

// As the user closes windows: 1 when it is left to a menu item, "Exit" for the base window and "Quit Window" for the
// current one. Menus need them: without "Exit", closing the base window ends the program and asks nobody.
int abort_edit_window(window_ref *window);

// The same for the button of a frame. It only rings the bell while the user is asked something. 1 when there are keys,
// which close the window.
int delete_application_window(window_ref *window, wchar_t (&keys)[2]);
int cleanup_related_children(window_ref *window);
int windows_related_by_class(window_ref *a, window_ref *b, int mask); // window_class

// --- what stands in a window's record; record_access.cpp ---
// For rooms that get a bundle.

text_params *get_text_params(window_ref *window);
window_bitmap *get_window_att_bitmap(window_ref *window);
graph_fns *get_graph_fn_ptr(window_ref *window);
graph_fns *save_graph_fn_ptr(window_ref *window); // a copy, which the next one puts back and frees
window_ref *restore_graph_fn_ptr(window_ref *window, graph_fns *saved);
int graphics_interrupted(window_ref *window); // null: the current window
int set_graphics_interrupted(window_ref *window, int value);
int reset_graphics_interrupted(window_ref *window);
int set_win_immediate_pick_func(graph_window *window,
                                int (*function)(graph_window *, const double *point, int first, int second));
int pick_immediate_proc(graph_window *window, const double *pixel, int first, int second);

// --- what applications attach to a bundle; bundles.cpp ---

int kov_add_window_data(kov_window *bundle, const window_data *data); // 26 when it has data already
int kov_delete_window_data(kov_window *bundle);                       // 4 when it has none
kov_window *kov_execute_window_data(kov_window *bundle, int event);
mouse_callback *kov_set_mouse_callback(kov_window *bundle, decltype(mouse_callback::function) function,
                                       std::intptr_t data); // the previous one, for the next call
void kov_reset_mouse_callback(kov_window *bundle, mouse_callback *saved);
