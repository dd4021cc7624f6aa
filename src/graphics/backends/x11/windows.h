// The X windows of the toolkit: made, titled, mapped, raised and deleted. x_device.h has what XGL needs, too.
#pragma once
#include "graphics/backends/x_device.h"

// Makes the X window of a record that is filled already; a menu's stands on the root window. It waits until it is
// there, but not for ever.
int x_create_window(window_info *info);
int x_create_window_(window_info *info, unsigned long parent, int map, int wait);
void x_delete_window(Display *display, Window window);
void x_put_title(window_info *info); // inside the window

// The next event of these kinds, or none after a second: some windows never get any.
bool x_wait_for_event(Display *display, Window window, long mask, XEvent *event);

// Menus have records of this kind as well, and there are so many of them.
constexpr int most_menu_windows = 30;
window_info *xwn_get_menu_vd_id(int slot);
int resource_class_of(int kind); // of a window

// Whose window it is: the number of a menu with kind 1, or of a graphics window with kind 2. 0 for none.
enum x_owner { no_owner = 0, menu_owner = 1, window_owner = 2 };
int x11_get_window_and_type(Window window, int *index, int *kind);

// When the window with the keyboard's focus bypasses the window manager, nobody else could take the focus from it.
void x_release_own_focus(Display *display);

// Draws again what was uncovered.
void x_exposure_handler(Window window);
