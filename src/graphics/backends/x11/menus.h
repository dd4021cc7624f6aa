// Screen menus in X windows of their own.
#pragma once
#include "graphics/backends/x_device.h"
#include "graphics/menus.h"

// Sizes of menus in world units, and of the frame around a window in pixels: above it, and beside it. The back end
// offers the menu sizes by name with some room for the shadows of buttons; here they are as they were set.
menu_constants x11_menu_constants();
void x11_set_default_menu_cons(const menu_constants &constants);
void x_fit_menu_rows_to_font(); // once it is loaded
void x11_set_win_cons(int above, int beside);

int x11_get_default_menu_cons(int hook, double *constants);
int x11_set_menu_width(int width, int characters);

// The rows of a menu, in pixels of its window.
struct menu_item_outline {
    bool is_defined = false;
    int x = 0, y = 0, width = 0, height = 0;
};
constexpr int most_menu_rows = 22;
menu_item_outline x11_menu_item_outline(const menu_row &item); // not defined for a row that there is not
