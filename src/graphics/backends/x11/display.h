// The connection to the X server, and how the toolkit's world of 33 by 28 units lies on its screen.
#pragma once
#include "graphics/backends/x_device.h"

#include <string_view>

// The display that is open already, whatever the name, else a new one; null, with a message, when that fails. Without a
// name it is the one set before, or that of the environment. Inside the user-interface framework it is the framework's.
Display *x_open_display(const char *name);
int x_close_display(); // closes it unless it is lent; 0 when there is none

bool x_is_local_name(std::string_view display_name); // "host:0.0": on this host

// What is current, for whoever brings a display of his own. Each answers its argument.
Display *x_set_curr_display(Display *display);
Screen *x_set_current_screen(Screen *screen);
int x_set_current_screen_number(int number);
const char *x_set_display_name(const char *name);

// The part of the screen in which windows and menus are placed, in pixels; their records count from its corner. Panels
// have the rest, as far as the window manager tells. It stays the same while the display is open; before, it is empty.
struct screen_area {
    int x, y, width, height;
};
screen_area x_work_area();

void x11_set_factors(double x, double y, double z);
int x11_is_in_screen(graph_window *window, double x, double y); // world units
