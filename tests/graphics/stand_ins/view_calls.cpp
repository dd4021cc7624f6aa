// Stands in for whoever brings the calls of graphics/view_calls.h.
#include "graphics/view_calls.h"
#include "math/matrix4.h"
#include "math/vectors.h"

#include <algorithm>

// Answers view, viewport and matrix calls as if there were one unmoved view and no viewports.
// Pushing, popping, zooming and panning do nothing, so the view matrix getters all return this one
// identity and the overall scales are 1. The pan, zoom and pixel getters differ: they return live
// pointers into the graph_window that drawing_window finds. The identity is writable and shared,
// so a caller who writes through any of those getters changes the answer of all of them.
static matrix4 identity{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

// Nothing is stacked, so a push needs no matching pop here; the null result must not be taken for
// a window.
[[gnu::weak]] window_ref *push_view_matrix4_(window_ref *, const double *) {
    return nullptr;
}
[[gnu::weak]] window_ref *push_and_multiply_view_matrix4_(window_ref *, const double *) {
    return nullptr;
}
[[gnu::weak]] window_ref *pop_view_matrix4_(window_ref *) {
    return nullptr;
}
[[gnu::weak]] window_ref *replace_view_matrix4_(window_ref *, const double *) {
    return nullptr;
}
[[gnu::weak]] void push_view_matrix4(const double *) {}
[[gnu::weak]] void push_and_multiply_view_matrix4(const double *) {}
[[gnu::weak]] void pop_view_matrix4() {}
[[gnu::weak]] void replace_view_matrix4(const double *) {}
// The window is ignored, so two windows give the same pointer.
[[gnu::weak]] double *get_view_matrix(window_ref *) {
    return identity;
}
[[gnu::weak]] double *get_view_matrix4() {
    return identity;
}
// The identity is its own inverse, which is why the same array can serve here and in
// get_view_matrix.
[[gnu::weak]] double *get_inv_view_matrix4_(graph_window *) {
    return identity;
}
[[gnu::weak]] double *get_inv_view_matrix4() {
    return identity;
}
[[gnu::weak]] window_ref *save_matrix_stacks(window_ref *) {
    return nullptr;
}
[[gnu::weak]] window_ref *restore_matrix_stacks(window_ref *) {
    return nullptr;
}
// Neither window is touched; 0 is the result, not a scale to divide by.
[[gnu::weak]] double update_window_matrix_stacks(graph_window *, const graph_window *) {
    return 0;
}
[[gnu::weak]] graph_window *reset_window_stack_matrices(graph_window *) {
    return nullptr;
}
[[gnu::weak]] window_ref *update_window_zoom_params(window_ref *) {
    return nullptr;
}
// Returns the window's own array and not a copy, so writes through it change the window and the
// pointer lasts only as long as the window does. Null comes back when there is no drawing window.
// The getters below follow the same rule for their own arrays.
[[gnu::weak]] double *get_window_pan_zoom(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->pan_zoom : nullptr;
}
[[gnu::weak]] double *get_window_inv_pan_zoom(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->inverse_pan_zoom : nullptr;
}
[[gnu::weak]] double *get_pixel_matrix(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->pixel : nullptr;
}
// Reads a stored matrix and computes no inverse, so whoever changes the pixel matrix must also set
// inverse_pixel to keep the pair matched.
[[gnu::weak]] double *get_inv_pixel_matrix(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->inverse_pixel : nullptr;
}
[[gnu::weak]] double *get_pzpixel_matrix(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->pan_zoom_pixel : nullptr;
}
[[gnu::weak]] double *get_inv_pzpixel_matrix(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->inverse_pan_zoom_pixel : nullptr;
}
// Gives both matrices of the pair in one call. Unlike the single getters it does not test the
// drawing window, so window must lead to one, and both output pointers must be valid.
[[gnu::weak]] graph_window *get_pzpixel_matrices_ptrs(window_ref *window, double **matrix, double **inverse) {
    graph_window *const drawing = drawing_window(window);
    *matrix = drawing->pan_zoom_pixel;
    *inverse = drawing->inverse_pan_zoom_pixel;
    return drawing;
}
[[gnu::weak]] double get_pzpixel_scale(window_ref *window) {
    // A null window gives -1, which no real scale should equal; the test comes first because the
    // field is read straight through the drawing window.
    return window ? drawing_window(window)->pan_zoom_pixel_scale : -1;
}
[[gnu::weak]] double *get_combined_matrix(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->combined : nullptr;
}
// A scale of 1 fits the identity returned by the view matrix getters; a replacement for one side
// should keep the two in agreement.
[[gnu::weak]] double get_overall_vw_scale(window_ref *) {
    return 1;
}
[[gnu::weak]] double get_overall_view_scale(const double *) {
    return 1;
}
[[gnu::weak]] double get_window_zoom_scale_(window_ref *) {
    return 1;
}
// Does not follow pan_zoom_pixel_scale, so it says 1 even when get_pzpixel_scale says something
// else.
[[gnu::weak]] double get_window_zoom_scale() {
    return 1;
}
[[gnu::weak]] void get_overall_view_matrix(matrix4 out) {
    copy_matrix4(nullptr, out);
}
[[gnu::weak]] void get_window_view_matrix(window_ref *, matrix4 out) {
    copy_matrix4(nullptr, out);
}
[[gnu::weak]] int kov_get_cur_window_matrix(matrix4 out) {
    copy_matrix4(nullptr, out);
    return 0;
}
[[gnu::weak]] void set_drawing_matrices(matrix4 matrix, matrix4 inverse, const double *lower, const double *upper,
                                        const double *device_lower, const double *device_upper) {
    // Only x and y of the four corners are used. With corners (0, 0) and (1000, 750) and device
    // corners (0, 0) and (500, 375), this call receives 0, 0, 1000, 750 and then 0, 0, 500, 375.
    set_matrix2(matrix, lower[0], lower[1], upper[0], upper[1], device_lower[0], device_lower[1], device_upper[0],
                device_upper[1]);
    // The inverse is not computed from matrix: the same call runs with the two rectangles
    // exchanged, so both calls must be changed together or the matrices stop undoing each other.
    set_matrix2(inverse, device_lower[0], device_lower[1], device_upper[0], device_upper[1], lower[0], lower[1],
                upper[0], upper[1]);
}
[[gnu::weak]] int window_zoom(double) {
    return 0;
}
[[gnu::weak]] int window_zoom_out() {
    return 0;
}
// The pointer argument is neither read nor written.
[[gnu::weak]] int window_zoom_in(int *) {
    return 0;
}
[[gnu::weak]] int window_zoom_in_(int *, const outline) {
    return 0;
}
// Returns null instead of the array passed in, so the result cannot be chained.
[[gnu::weak]] double *window_pan(double *) {
    return nullptr;
}
[[gnu::weak]] int *window_pan_center(int *) {
    return nullptr;
}
[[gnu::weak]] void window_reset_pz_matrix() {}
[[gnu::weak]] window_ref *reset_window_matrix(window_ref *) {
    return nullptr;
}
[[gnu::weak]] void reset_pz_previous_matrix(window_ref *) {}
[[gnu::weak]] int pz_pan_center(int) {
    return 0;
}
[[gnu::weak]] int pz_zoom_in(int) {
    return 0;
}
// The pz_ calls report 0 and leave the window's pan_zoom array as it was.
[[gnu::weak]] int pz_zoom_out() {
    return 0;
}
[[gnu::weak]] int pz_reset() {
    return 0;
}
[[gnu::weak]] int pz_zoom_previous(int) {
    return 0;
}
// Adds nothing and reports 0; get_first_viewport stays null afterwards.
[[gnu::weak]] int add_viewport(window_ref *, const viewport_contents &) {
    return 0;
}
[[gnu::weak]] int add_sub_viewport(window_ref *, viewport *, const viewport_contents &) {
    return 0;
}
[[gnu::weak]] int load_viewport(const viewport_contents &) {
    return 0;
}
[[gnu::weak]] int delete_viewport(window_ref *, viewport *) {
    return 0;
}
[[gnu::weak]] int delete_viewport_of_view(view *) {
    return 0;
}
[[gnu::weak]] void delete_viewport_list_(viewport *) {}
[[gnu::weak]] window_ref *restart_window_viewports(window_ref *) {
    return nullptr;
}
[[gnu::weak]] viewport *get_first_viewport(window_ref *) {
    return nullptr;
}
[[gnu::weak]] viewport *get_window_current_viewport(window_ref *) {
    return nullptr;
}
// The return value is out itself and therefore not null; whether there is a viewport shows in
// *out, which is cleared. Callers must pass a valid out.
[[gnu::weak]] viewport **get_current_viewport(viewport **out) {
    *out = nullptr;
    return out;
}
// The id is 0 even though no viewport exists, so it is no proof of one; set_current_viewport_id
// does not change it.
[[gnu::weak]] int get_current_viewport_id() {
    return 0;
}
[[gnu::weak]] int set_current_viewport_id(int) {
    return 0;
}
// Null stands for no previous view as well as for no viewport, so there is nothing to hand back
// later.
[[gnu::weak]] view *set_current_viewport(view *) {
    return nullptr;
}
[[gnu::weak]] view *set_current_viewport_only(view *) {
    return nullptr;
}
[[gnu::weak]] int set_window_and_viewport(view *, int) {
    return 0;
}
[[gnu::weak]] int is_viewport_valid(view *) {
    return 0;
}
[[gnu::weak]] int get_viewport_id(const double *) {
    // -1 means that the point lies in no viewport, as opposed to the 0 of get_current_viewport_id.
    return -1;
}
[[gnu::weak]] viewport *get_viewport_address(int, int) {
    return nullptr;
}
[[gnu::weak]] viewport *get_viewport_from_view(const view *) {
    return nullptr;
}
// Returns the very pointer it was given, with the coordinates unchanged, so the result aliases the
// argument.
[[gnu::weak]] double *convert_to_vprt(double *point) {
    return point;
}
// Viewport and database coordinates coincide here, so the point is copied as it is. The result is
// out, which makes the call usable inside an expression, and out must be a writable vector.
[[gnu::weak]] const double *convert_to_database(const vector point, vector out) {
    copy_vector(point, out);
    return out;
}
// The setting is dropped, and get_retain_display_memory stays 0.
[[gnu::weak]] int set_retain_display_memory(int) {
    return 0;
}
[[gnu::weak]] int get_retain_display_memory() {
    return 0;
}
// No view is created, so callers must test for null; free_view accordingly has nothing to release.
[[gnu::weak]] view *make_view(const wchar_t *) {
    return nullptr;
}
[[gnu::weak]] void free_view(view *) {}
// Either output may be null when the caller does not want it. Those given are cleared before the
// -1, so neither is left with an old value.
[[gnu::weak]] int get_current_view_and_object(view **shown, std::intptr_t *object) {
    if (shown) *shown = nullptr;
    if (object) *object = 0;
    return -1;
}
[[gnu::weak]] void get_current_view(matrix4 out) {
    copy_matrix4(nullptr, out);
}
[[gnu::weak]] void set_sketcher_view(const matrix4) {}
// Stays 0 after set_sketching(1), since that call keeps nothing.
[[gnu::weak]] int sketching() {
    return 0;
}
[[gnu::weak]] int set_sketching(int) {
    return 0;
}
[[gnu::weak]] int is_kovwindow_view(const view *) {
    return 0;
}
// The view is cleared along with the 0, so a caller who ignores the return value still finds null.
[[gnu::weak]] int kovwindow_editview(window_ref *, view **out) {
    *out = nullptr;
    return 0;
}
[[gnu::weak]] view *kovwindow_get_view(window_ref *) {
    return nullptr;
}
[[gnu::weak]] int kov_window_view_data(view *, view *, int, int) {
    return 0;
}
// Every outline counts as inside, so callers that skip what is outside will skip nothing.
[[gnu::weak]] int outline_within_window(const double *) {
    return 1;
}
[[gnu::weak]] void set_default_view_params(const view_box *, const view_box *) {}
// Leaves both boxes untouched, even after set_default_view_params; the caller must initialise
// them.
[[gnu::weak]] void get_default_view_params(view_box *, view_box *) {}
[[gnu::weak]] const double *get_scr_midpnt() {
    // Half of the 1000 by 843.75 that getxyres reports, with a third coordinate of 0. If that size
    // changes, this point must change with it.
    static const vector middle{500, 421.875};
    return middle;
}
[[gnu::weak]] int set_view_application(view *, int) {
    return 0;
}
[[gnu::weak]] int add_view_application(view *, int) {
    return 0;
}
[[gnu::weak]] view *remove_view_application(view *, int) {
    return nullptr;
}
// No applications are kept, so this is 0 even after set_view_application or add_view_application.
[[gnu::weak]] int get_view_application(const view *) {
    return 0;
}
[[gnu::weak]] view *invalidate_view_applications(view *) {
    return nullptr;
}
[[gnu::weak]] int is_view_attribute(const view *, int) {
    return 0;
}
// The attribute is not stored, and is_view_attribute still answers 0 afterwards. The _low calls
// likewise leave the caller's words as they are.
[[gnu::weak]] int add_view_attribute(view *, int) {
    return 0;
}
[[gnu::weak]] int del_view_attribute(view *, int) {
    return 0;
}
[[gnu::weak]] int any_view_attribute_set(const view *) {
    return 0;
}
[[gnu::weak]] int any_view_attr_in_view(const view *, const unsigned *) {
    return 0;
}
[[gnu::weak]] int add_view_attribute_low(unsigned *, int) {
    return 0;
}
[[gnu::weak]] int del_view_attribute_low(unsigned *, int) {
    return 0;
}
[[gnu::weak]] int is_view_attribute_low(const unsigned *, int) {
    return 0;
}
[[gnu::weak]] void clear_all_view_attributes(view *) {}
[[gnu::weak]] void clear_all_view_attributes_low(unsigned *) {}
[[gnu::weak]] void set_all_view_attr_low(unsigned *) {}
[[gnu::weak]] int del_view_attribute_list(view *, const int *, int) {
    return 0;
}
[[gnu::weak]] view *add_view_attr_rec_to_view(view *, const unsigned *) {
    return nullptr;
}
// The output array is not filled and the result is null, so neither may be read as an
// intersection.
[[gnu::weak]] const unsigned *intersect_view_attr_w_list(const unsigned *, const int *, int, unsigned *) {
    return nullptr;
}
// Writes nothing into the backup, which is harmless here only because restore_view_attribute does
// not read it.
[[gnu::weak]] const view *backup_view_attribute(const view *, unsigned *) {
    return nullptr;
}
[[gnu::weak]] view *restore_view_attribute(view *, const unsigned *) {
    return nullptr;
}
[[gnu::weak]] const double *set_hardware_outline(const outline, const matrix4) {
    return nullptr;
}
[[gnu::weak]] void get_hard_outline(outline out) {
    // An outline is filled as six doubles, so all of them are 0 and the box has no size; this
    // agrees with the radius and centre below.
    std::fill_n(out, 6, 0.0);
}
[[gnu::weak]] double get_hard_outline_radius() {
    return 0;
}
[[gnu::weak]] void get_hard_outline_center(vector out) {
    out[0] = out[1] = out[2] = 0;
}
[[gnu::weak]] int load_hardware_data(window_ref *, load_function, const double *, const double *) {
    return 0;
}
[[gnu::weak]] int load_hardware_matrix(window_ref *, load_function, const double *, const double *) {
    return 0;
}
// Clears the outline before returning 0, so the caller gets a box of no size rather than old
// numbers.
[[gnu::weak]] int get_window_model_outline(window_ref *, outline out) {
    std::fill_n(out, 6, 0.0);
    return 0;
}
// The array is left as the caller passed it.
[[gnu::weak]] int set_get_appl_model_volume(int, double *) {
    return 0;
}
