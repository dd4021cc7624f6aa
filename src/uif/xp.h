// The widget layer: all that the framework does on the screen. It opens the display, owns the one main window, runs a
// window manager for the client windows inside it, and makes each component a small tree of Motif widgets.
//
// These headers need no X header. Calls answer 1 for success and 0 for failure or when there was nothing to do;
// accessors answer null or 0 as long as there is nothing.
#pragma once
#include "uif/xp_app.h"      // start-up, events, the application's shell, replay in steps
#include "uif/xp_classes.h"  // the operations of component classes that the widget layer does itself
#include "uif/xp_controls.h" // what the component classes call to make and change their widgets
#include "uif/xp_drawing.h"  // colours, fonts, cursors, pixmaps
#include "uif/xp_menus.h"    // the menu bar, menus, short-cuts, the Window menu
#include "uif/xp_windows.h"  // the main window, popups, client windows, tool bars
