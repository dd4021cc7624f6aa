// Moving and resizing a client window with the mouse.
#pragma once
#include "uif/xp/windows/client.h"

// The event handler of the title and the handles, for presses, releases and moves of the mouse.
void xp_drag_frame(Widget pressed, XtPointer client, XEvent *event, Boolean *go_on);

// What becomes of a window when the mouse has moved so far. It stays large enough to be used, and stops at the upper
// and left edge of the client area. A limit of 0 is none.
xp_geometry xp_move_target(const xp_geometry &from, int dx, int dy);
xp_geometry xp_resize_target(const xp_geometry &from, int handle, int dx, int dy, xp_size limit);
