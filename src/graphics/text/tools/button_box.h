// The face of a button with its shadow, as the tools draw it into their windows.
#pragma once
#include "math/math_types.h"

struct window_ref;

struct box_colors {
    int face = 6, shadow = 4, light = 2; // light comes from the upper left
};
void draw_button_box(window_ref *window, const vector lower_left, const vector upper_right,
                     const box_colors &colors = {});

// Whether a point lies between two corners, and not on an edge.
bool is_inside_box(const vector lower_left, const vector upper_right, const vector point);
