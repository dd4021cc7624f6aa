// Viewports, views, and the matrices between a model and the pixels of a window.
// The sources stand in toolkit/windows/.
#pragma once
#include "graphics/views.h"
#include "graphics/windows.h"

// --- the stack of view matrices of a window; matrix_stack.cpp ---
// A null matrix is the identity. Every push wants its pop, on all ways out; ten entries are there, and one more ends
// the program. Without a window: of the current one.

window_ref *push_view_matrix4_(window_ref *window, const double *matrix);
window_ref *push_and_multiply_view_matrix4_(window_ref *window, const double *matrix); // matrix first, then the top
window_ref *pop_view_matrix4_(window_ref *window);
window_ref *replace_view_matrix4_(window_ref *window, const double *matrix);
void push_view_matrix4(const double *matrix);
void push_and_multiply_view_matrix4(const double *matrix);
void pop_view_matrix4();
void replace_view_matrix4(const double *matrix);
double *get_view_matrix(window_ref *window); // the top
double *get_view_matrix4();
double *get_inv_view_matrix4_(graph_window *window);
double *get_inv_view_matrix4();
window_ref *save_matrix_stacks(window_ref *window);
window_ref *restore_matrix_stacks(window_ref *window);
double update_window_matrix_stacks(graph_window *window, const graph_window *source);
graph_window *reset_window_stack_matrices(graph_window *window);

// A push that ends with its block.
class pushed_view_matrix {
public:
    pushed_view_matrix(window_ref *window, const double *matrix) : window(window) {
        push_view_matrix4_(window, matrix);
    }
    ~pushed_view_matrix() { pop_view_matrix4_(window); }
    pushed_view_matrix(const pushed_view_matrix &) = delete;

private:
    window_ref *window;
};

// The identity on top of a window's stack while the user picks or gives commands. These may make its bundle draw in
// another window, or delete it.
class input_in_view {
public:
    explicit input_in_view(window_ref *window);
    ~input_in_view();
    input_in_view(const input_in_view &) = delete;

private:
    graph_window *window;
};

// --- the matrices of a window, and their scales; pan_zoom.cpp ---
// Null for null.

window_ref *update_window_zoom_params(window_ref *window); // after pan and zoom or the size have changed
double *get_window_pan_zoom(window_ref *window);
double *get_window_inv_pan_zoom(window_ref *window);
double *get_pixel_matrix(window_ref *window);
double *get_inv_pixel_matrix(window_ref *window);
double *get_pzpixel_matrix(window_ref *window);
double *get_inv_pzpixel_matrix(window_ref *window);
graph_window *get_pzpixel_matrices_ptrs(window_ref *window, double **matrix, double **inverse);
double get_pzpixel_scale(window_ref *window); // -1 for null
double *get_combined_matrix(window_ref *window);
double get_overall_vw_scale(window_ref *window);     // from the model to the view as it is zoomed
double get_overall_view_scale(const double *matrix); // its scale times the zoom of the current window
double get_window_zoom_scale_(window_ref *window);
double get_window_zoom_scale();
int kov_get_cur_window_matrix(matrix4 out);

// The matrices that map the first rectangle of two corners onto the second, and back.
void set_drawing_matrices(matrix4 matrix, matrix4 inverse, const double *lower, const double *upper,
                          const double *device_lower, const double *device_upper);

// --- pan and zoom of the current window; pan_zoom.cpp ---
// The window_ calls only change its matrix: update_window_zoom_params, clear_window and refresh_window show it.
// window_pan_center and the pz_ calls are for menus with the items "Zoom In" and "Pan", which they push as commands;
// the pz_ calls also redraw, by what the application has bound as "pz_redraw".

int window_zoom(double factor); // 0 when it would become too small
int window_zoom_out();
int window_zoom_in(int *changed);
int window_zoom_in_(int *changed, const outline area);
double *window_pan(double *point); // the point comes to the middle
int *window_pan_center(int *changed);
void window_reset_pz_matrix();
window_ref *reset_window_matrix(window_ref *window);
void reset_pz_previous_matrix(window_ref *window);
int pz_pan_center(int value);
int pz_zoom_in(int value);
int pz_zoom_out();
int pz_reset();
int pz_zoom_previous(int value);

// --- viewports of a window; viewports.cpp ---
// One of them is current: the view matrix of its view is on top of the window's stack.

struct viewport_contents {
    std::intptr_t caller_word = -1;
    const double *area = nullptr; // an outline; null: the whole window
    std::intptr_t value = 0;
    const wchar_t *name = nullptr;
    int kind = viewport_kind::own_view;
    view *shown = nullptr;
};
int add_viewport(window_ref *window, const viewport_contents &contents = {}); // its id
int add_sub_viewport(window_ref *window, viewport *parent, const viewport_contents &contents);
int load_viewport(const viewport_contents &contents);     // into the first viewport of the current window; no area
int delete_viewport(window_ref *window, viewport *which); // 4 when it is none of the window's
int delete_viewport_of_view(view *which);
void delete_viewport_list_(viewport *first);
window_ref *restart_window_viewports(window_ref *window);
viewport *get_first_viewport(window_ref *window);
viewport *get_window_current_viewport(window_ref *window); // null for null
viewport **get_current_viewport(viewport **out);
int get_current_viewport_id();
int set_current_viewport_id(int id);
view *set_current_viewport(view *shown);
view *set_current_viewport_only(view *shown);             // without the stack
int set_window_and_viewport(view *shown, int with_stack); // 4 when no window of the bundle shows it
int is_viewport_valid(view *shown);
int get_viewport_id(const double *point); // -1 when it is in none
viewport *get_viewport_address(int window_id, int viewport_id);
viewport *get_viewport_from_view(const view *shown);
double *convert_to_vprt(double *point);
void move_into_viewport(window_ref *window, double *point); // from its coordinates to those of the viewport there
const double *convert_to_database(const vector point, vector out);
int set_retain_display_memory(int value);
int get_retain_display_memory();

// --- views; views.cpp ---

view *make_view(const wchar_t *name);                                 // null: a name of its own
void free_view(view *which);                                          // with its display lists
int get_current_view_and_object(view **shown, std::intptr_t *object); // either may be null; -1 without a viewport
void get_current_view(matrix4 out);
void get_overall_view_matrix(matrix4 out); // from the model to the current window's view
void get_window_view_matrix(window_ref *window, matrix4 out);
void set_sketcher_view(const matrix4 matrix);
int sketching();
int set_sketching(int value);
int is_kovwindow_view(const view *which);
int kovwindow_editview(window_ref *window, view **out); // 1 when it was made now
view *kovwindow_get_view(window_ref *window);
int kov_window_view_data(view *shown, view *stored, int direction, int own);
int outline_within_window(const outline box); // 0 when it is surely out of view
void set_default_view_params(const view_box *first, const view_box *second);
void get_default_view_params(view_box *first, view_box *second); // either may be null, here and there
const double *get_scr_midpnt();
int set_view_application(view *which, int application);
int add_view_application(view *which, int application);
view *remove_view_application(view *which, int application);
int get_view_application(const view *which);
view *invalidate_view_applications(view *which);

// --- numbered attributes of a view; view_attributes.cpp ---
// They run from 1 to 128; display lists keep there which of them are valid. The calls that end in _low work on four
// words.

int is_view_attribute(const view *which, int n);
int add_view_attribute(view *which, int n);
int del_view_attribute(view *which, int n);
int any_view_attribute_set(const view *which);
int any_view_attr_in_view(const view *which, const unsigned *set);
int add_view_attribute_low(unsigned *set, int n);
int del_view_attribute_low(unsigned *set, int n);
int is_view_attribute_low(const unsigned *set, int n);
void clear_all_view_attributes(view *which);
void clear_all_view_attributes_low(unsigned *set);
void set_all_view_attr_low(unsigned *set);
int del_view_attribute_list(view *which, const int *list, int count);
view *add_view_attr_rec_to_view(view *which, const unsigned *set);
const unsigned *intersect_view_attr_w_list(const unsigned *set, const int *list, int count, unsigned *result);
const view *backup_view_attribute(const view *which, unsigned *set);
view *restore_view_attribute(view *which, const unsigned *set);

// --- what a device that transforms by itself is told of a view; hardware_view.cpp ---
// The box of the model as it is seen, and the matrices.

using load_function = int (*)(graph_window *, const double *view, const double *local, double bottom, double top,
                              double left, double right, double near_z, double far_z);
const double *set_hardware_outline(const outline model, const matrix4 matrix);
void get_hard_outline(outline out);
double get_hard_outline_radius();
void get_hard_outline_center(vector out);
int load_hardware_data(window_ref *window, load_function load, const double *view, const double *extra);
int load_hardware_matrix(window_ref *window, load_function load, const double *view, const double *extra);
int load_shader_data(window_ref *window, load_function load, const double *view); // the device clips as before
int get_window_model_outline(window_ref *window, outline out);                    // 0 and zeros when nothing is known
int set_get_appl_model_volume(int set, double *box);
