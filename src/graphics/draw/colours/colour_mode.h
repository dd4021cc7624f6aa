// Whether the current window draws in the colours of the model: the device must have them, the user must want them, and
// the window must show something that has colours.
#pragma once
struct window_ref;

int in_color_mode();
int color_environment(); // what the window shows has colours
int colors_allowed_in_window(window_ref *window);
int colors_in_base_window_only();
int no_hardware_colors();
int allow_color_shading();
int check_colors_off(); // as colors_off, and tells the user how to get colours
