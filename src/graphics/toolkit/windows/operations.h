// Operations on windows by their id.
#pragma once
#include "graphics/window_calls.h"

int kov_clear_window(int id); // -1 for the current window, here and below; 0 for an id that isn't valid
int kov_refresh_window(int id);
int kov_set_current_window(int id);
int pop_color_display_window();
int set_viewing_window_base_window();
window_ref *pop_base_window(int with_tools);
int base_window_is_taken();
void get_base_window_text_outline(const wchar_t *text, double *width, double *height);
