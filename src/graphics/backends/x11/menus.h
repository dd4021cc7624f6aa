// Screen menus in X windows of their own.
#pragma once
#include "graphics/backends/x_device.h"
#include "graphics/menus.h"

// Sizes of menus in world units, and of the frame around a window in pixels: above and below, left and right.
void x11_set_default_menu_cons(const menu_constants &constants);
int x11_get_default_menu_cons(int hook, double *constants);
void x11_set_win_cons(int vertical, int horizontal);
