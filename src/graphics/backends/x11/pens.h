// What graphics contexts draw with: colours, modes, widths and dashes. All windows of a resource set share them.
#pragma once
#include "graphics/backends/x_device.h"

void x_set_gc_color(const window_info &info, int color, GC gc); // an index or a true colour

// Where lines are inverted, the corners of polylines would be left out.
bool x_inverts();
int x_line_definition(); // one of line_definition

int x_set_line_width(Display *display, GC gc, const line_width_record *width);
int x_set_line_style(Display *display, GC gc, const linestyle *style);

// Fills in another colour, also while lines are inverted, and puts back the one before.
class x_other_color {
public:
    x_other_color(const window_info &info, int color, GC gc);
    ~x_other_color();
    x_other_color(const x_other_color &) = delete;

private:
    const window_info &info;
    GC gc;
    XGCValues before;
    int color_before;
};

inline void x_flush(const graph_window *window) {
    if (!window->flush_disabled) XFlush(window->device->display);
}
