// The titles of windows: what they show, with stars around that of the current one.
#pragma once
#include "graphics/window_calls.h"

constexpr int title_room = 256;

void form_window_name(wchar_t *out, int type, const wchar_t *name, window_ref *window); // title_room characters
kov_window *kov_mark_current_window(kov_window *previous, graph_window *previous_drawing, window_ref *entered);
