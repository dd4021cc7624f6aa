// The records of graphics windows: the table of the 33 ids, and the list in which all windows stand.
#pragma once
#include "graphics/windows.h"

constexpr int most_windows = 33;
constexpr int ordinary_windows = 11;      // ids 0 to 10; sub-windows and special windows have the others
constexpr double no_near_clip = 1 / 1e-9; // nothing is clipped

int allocate_window_ptrs_array(int value); // once; a second call ends the program
int reset_window_ptrs(int value);
graph_window *set_first_window(graph_window *window);

// A new window with one viewport and an identity on its matrix stack, last in the list.
graph_window *add_new_window_to_list(int id);

// Frees a window that is in no bundle any more, after those that are related to it.
int delete_window_from_list(graph_window *window);

// The first free id from first to last, or -1.
int free_window_id(int first, int last);
