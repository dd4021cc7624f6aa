// What the calls on a window's matrices share.
#pragma once
#include "graphics/windows.h"

// The combined matrix and what is derived from it, after the top of the stack or the pan/zoom matrix has changed.
void update_combined_matrix(graph_window *window);

// A pop behind functions of applications, which may have emptied or deleted the window meanwhile.
void pop_view_matrix_if_there(window_ref *window);

double scale_of(const double *matrix); // 1 for null

using stack_function = window_ref *(*)(window_ref *);
int init_view_matrix_stacks();
stack_function load_save_mat_func(stack_function save, stack_function restore);

view_matrix_stack *get_matrstack(window_ref *window);
