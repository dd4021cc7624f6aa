// What the rest of this room does to the current window and to those with a task of their own.
#pragma once
#include "graphics/window_calls.h"

graph_window *get_base_window_address(); // itself: its bundle may show another window, which the user works in
void forget_current_window();
bool is_special_window(const kov_window *bundle);
void forget_special_window(const kov_window *bundle); // it goes: none of the tasks is its any more
void forget_selected(const graph_window *window);     // it goes: no selection ends in it
int is_selection_open();                              // between store_window_select and its counterpart
int set_group_window_select(int value);
int get_group_window_select();
