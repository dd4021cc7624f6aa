// Small services around any widget or window.
#pragma once
#include "uif/xp/app/motif.h"

int XpPopdown(Widget shell);
int XpAddGrab(Widget widget, int exclusive, int spring_loaded);
int XpRemoveGrab(Widget widget);

int XpColumnsToPixels(int n);
int XpRowsToPixels(int n);
void XpUnifyComponents(Widget *widgets, int n); // makes them all as wide as the widest

// The window that the desktop's window manager put around a window, and its size. The size stays untouched when the
// window is gone.
Window Xp_get_outer_window(Display *display, Window window);
void Xpgetouterwindowdims(Widget widget, unsigned short *width, unsigned short *height);

int XpKeyboardFocusPolicy(Widget widget);
bool xp_holds_focus(Widget widget); // it or something in it

// Where a widget is on the screen, and whether a place on the screen is in it.
struct xp_box {
    int x, y, width, height;
};
xp_box xp_box_on_screen(Widget widget);
bool xp_is_over(Widget widget, int x_root, int y_root);

// A raised box, or with the two exchanged a sunken one.
void XpDrawShadowBox(Display *display, Drawable drawable, int x, int y, int width, int height, int thickness, GC top,
                     GC bottom);
