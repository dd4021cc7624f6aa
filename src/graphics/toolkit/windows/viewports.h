// Lists of viewports, as the calls on windows need them.
#pragma once
#include "graphics/view_calls.h"

// Related windows have the viewports of their parent, and its edit view. Sub-windows have a parent, too, but viewports
// of their own.
graph_window *owner_of_viewports(graph_window *window);

bool has_viewport(const graph_window *window, const viewport *which); // which may be freed

void set_default_outline(outline out); // the whole screen

// Gives a viewport its area (null: the whole screen), and its view the matrix into it.
void compute_vprt_outline(viewport *which, const double *area);

viewport **get_first_viewport_ptr(window_ref *window);
void set_first_viewport(window_ref *window, viewport *first);
graph_window *swap_viewport_list(window_ref *window, viewport *first, viewport **old);
viewport *unlink_viewport(viewport *which);
viewport *append_viewport(viewport *which);
int resume_viewport_list(int value); // 102 when the current window has that list already
view *set_current_viewport_low(view *shown, int with_stack);
void check_set_current_viewport(view *shown, int value); // nothing unless the current window shows the view
void check_set_current_viewport_only(view *shown, int value);
int window_is_reset();
int window_is_reset_(window_ref *window);
int no_non_format_viewports();
