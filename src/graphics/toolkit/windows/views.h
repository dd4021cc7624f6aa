// Views: what the calls on windows and viewports need of them.
#pragma once
#include "graphics/view_calls.h"

void initialize_scr_midpnt(const vector lower, const vector upper);

// The matrix that fits a box into an outline, centred, without changing its proportions.
void calc_view_transform(const view_box &box, const outline area, matrix4 out);

void get_kov_window_view_name(const graph_window *window, wchar_t *out); // 33 characters
int kov_window_swap_view_data(view *from, view *to);
