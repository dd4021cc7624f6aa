// Screen menus in X windows of their own.
#pragma once
#include "graphics/backends/x_device.h"
#include "graphics/menus.h"

// Sizes of menus in world units, and of the frame around a window in pixels: above it, and beside it. The back end
// offers the menu sizes by name with some room for the shadows of buttons; here they are as they were set.
menu_constants x11_menu_constants();
void x11_set_default_menu_cons(const menu_constants &constants);
void x11_set_win_cons(int above, int beside);
