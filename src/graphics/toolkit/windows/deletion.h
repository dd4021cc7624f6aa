// Emptying and deleting windows, as the rest of this room needs it.
#pragma once
#include "graphics/window_calls.h"

graph_window *set_window_class_attributes(window_ref *window, window_ref *parent, int flags, int with_parent);
void delete_related_windows(graph_window *window);
void release_class_data(graph_window *window); // viewports, texts and pictures

window_ref *exit_window(window_ref *window);
int rid_edit_window();
int kov_window_delete(window_ref *bundle); // all its windows; 52 for a single one
