#include "graphics/toolkit/windows/matrix_stack.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/display_lists.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"
#include "math/vectors.h"

#include <algorithm>

namespace {

constexpr int last_entry = 9;

// Kept for applications that save the stacks of the current window around their own drawing.
stack_function save_function, restore_function;

[[noreturn]] void stop(const char *message) {
    kov_printf("%s\n", message);
    crash();
    std::abort();
}

view_stack_entry &top_of(graph_window *window) {
    return window->matrices.entries[window->matrices.top];
}

// Drawing pushes the same matrix again and again, so the address is compared first.
bool is_on_top(graph_window *window, const double *matrix) {
    if (window->matrices.top < 0) return false;
    const view_stack_entry &top = top_of(window);
    if (!matrix) return top.is_identity;
    return matrix == top.matrix || std::equal(matrix, matrix + 16, top.matrix);
}

const double *device_matrix(graph_window *window) {
    const kov_window *const bundle = kov_window_from_drawing_window(window);
    return bundle && bundle->zoom_mode == zoom_mode::ignored ? window->pixel : window->pan_zoom_pixel;
}

void push(graph_window *window, const double *matrix) {
    if (window->matrices.top == last_entry) stop("Push matrix: stack overflow.");
    if (is_on_top(window, matrix)) {
        top_of(window).push_count++;
        return;
    }
    view_stack_entry &entry = window->matrices.entries[window->matrices.top + 1];
    // The matrix may stand in an entry that was popped: it is copied first.
    copy_matrix4(matrix, entry.matrix);
    copy_matrix4(nullptr, entry.inverse);
    if (matrix) inv_matrix4(entry.matrix, entry.inverse);
    entry.push_count = 1;
    entry.is_identity = !matrix;
    window->matrices.top++;
    update_combined_matrix(window);
}

// More than the matrix at the bottom, which stays.
bool has_pushed_matrix(const graph_window *window) {
    const view_matrix_stack &stack = window->matrices;
    return stack.top > 0 || (stack.top == 0 && stack.entries[0].push_count > 1);
}

} // namespace

double scale_of(const double *matrix) {
    return matrix ? get_matrix4_scale(matrix) : 1;
}

void update_combined_matrix(graph_window *window) {
    const double *const top = top_of(window).matrix;
    matrix4_x_matrix4(top, device_matrix(window), window->combined);
    window->combined_scale = get_matrix4_scale(window->combined);
    window->is_mirrored = vol(window->combined, window->combined + 4, window->combined + 8) < 0;
}

window_ref *push_view_matrix4_(window_ref *window, const double *matrix) {
    push(drawing_window(window), matrix);
    update_dl_recording_matrix(window, matrix);
    return window;
}

window_ref *push_and_multiply_view_matrix4_(window_ref *window, const double *matrix) {
    graph_window *const drawing = drawing_window(window);
    if (drawing->matrices.top < 0) {
        push_view_matrix4_(window, matrix);
    } else if (!matrix) {
        top_of(drawing).push_count++;
    } else {
        matrix4 product;
        const view_stack_entry &below = top_of(drawing);
        matrix4_x_matrix4(matrix, below.is_identity ? view_below_parts(drawing) : below.matrix, product);
        push_view_matrix4_(window, product);
    }
    return drawing;
}

window_ref *pop_view_matrix4_(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    if (!has_pushed_matrix(drawing)) stop("Pop Matrix: stack underflow.");
    view_stack_entry &popped = top_of(drawing);
    if (popped.push_count > 1) {
        popped.push_count--;
    } else {
        std::ranges::fill(popped.matrix, 0);
        drawing->matrices.top--;
        update_combined_matrix(drawing);
    }
    update_dl_recording_matrix(window, top_of(drawing).matrix);
    return window;
}

void pop_view_matrix_if_there(window_ref *window) {
    if (is_window_valid(window) && has_pushed_matrix(drawing_window(window))) pop_view_matrix4_(window);
}

input_in_view::input_in_view(window_ref *window) : window(drawing_window(window)) {
    push_view_matrix4_(this->window, nullptr);
}
// Related windows take over each other's matrices when they are entered, so the one in which the user works now is
// entered again.
input_in_view::~input_in_view() {
    if (!is_window_valid(window)) return;
    graph_window *const current = get_current_window_address();
    enter_window_low(window);
    pop_view_matrix_if_there(window);
    enter_window_low(current);
}

window_ref *replace_view_matrix4_(window_ref *window, const double *matrix) {
    graph_window *const drawing = drawing_window(window);
    if (drawing->matrices.top < 0) stop("Replace View Matrix: stack is empty.");
    if (top_of(drawing).push_count > 1) {
        top_of(drawing).push_count--;
        return push_view_matrix4_(window, matrix);
    }
    drawing->matrices.top--;
    push(drawing, matrix);
    update_combined_matrix(drawing); // the push may only have counted
    update_dl_recording_matrix(window, top_of(drawing).matrix);
    return window;
}

void push_view_matrix4(const double *matrix) {
    push_view_matrix4_(get_current_window_ptr(), matrix);
}
void push_and_multiply_view_matrix4(const double *matrix) {
    push_and_multiply_view_matrix4_(get_current_window_ptr(), matrix);
}
void pop_view_matrix4() {
    pop_view_matrix4_(get_current_window_ptr());
}
void replace_view_matrix4(const double *matrix) {
    replace_view_matrix4_(get_current_window_ptr(), matrix);
}

double *get_view_matrix(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    if (drawing->matrices.top < 0) stop("Get_view_matrix: Empty stack.");
    return top_of(drawing).matrix;
}
double *get_view_matrix4() {
    return get_view_matrix(get_current_window_ptr());
}
double *get_inv_view_matrix4_(graph_window *window) {
    if (window->matrices.top < 0) stop("Get_inv_view_matrix: Empty stack.");
    return top_of(window).inverse;
}
double *get_inv_view_matrix4() {
    return get_inv_view_matrix4_(get_current_window_address());
}

view_matrix_stack *get_matrstack(window_ref *window) {
    return &drawing_window(window)->matrices;
}

graph_window *reset_window_stack_matrices(graph_window *window) {
    window->matrices.top = -1;
    push_view_matrix4_(window, nullptr);
    return window;
}

window_ref *save_matrix_stacks(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    drawing->saved_matrices = drawing->matrices;
    return window;
}

window_ref *restore_matrix_stacks(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    drawing->matrices = drawing->saved_matrices;
    const double *const top = top_of(drawing).matrix;
    matrix4_x_matrix4(top, drawing->pan_zoom_pixel, drawing->combined);
    drawing->combined_scale = get_matrix4_scale(drawing->combined);
    update_dl_recording_matrix(window, top);
    return window;
}

double update_window_matrix_stacks(graph_window *window, const graph_window *source) {
    window->matrices = source->matrices;
    window->saved_matrices = source->saved_matrices;
    matrix4_x_matrix4(top_of(window).matrix, device_matrix(window), window->combined);
    window->is_mirrored = source->is_mirrored;
    return window->combined_scale = get_matrix4_scale(window->combined);
}

int init_view_matrix_stacks() {
    load_save_mat_func(save_matrix_stacks, restore_matrix_stacks);
    return 1;
}

stack_function load_save_mat_func(stack_function save, stack_function restore) {
    save_function = save;
    restore_function = restore;
    return save;
}
