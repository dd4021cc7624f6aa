// The Spaceball, through the library that serves all 3D mice.
#pragma once
#include "graphics/backends/x_device.h"

struct spaceball_event {
    enum { moved = 1, pressed = 2 };
    int kind;
    double axes[6]; // three ways to move, three to turn
    int button;     // from 1
};

int SPW_InputCheckForSpaceball(Display *display, Window window);           // 1 when there is one
int SPW_InputIsSpaceballEvent(const XEvent *event, spaceball_event *told); // 0 for other events
int SPW_Rezero(Display *display);                                          // where it is now counts as its rest
int SPW_Beep(Display *display, const char *sound);
