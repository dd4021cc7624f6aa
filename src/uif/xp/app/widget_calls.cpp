#include "uif/xp/app/widget_calls.h"

#include "uif/xp/app/errors.h"
#include "uif/xp_app.h"
#include "uif/xp_controls.h"
#include "uif/xp_windows.h"

#include <Xm/VendorS.h>

#include <algorithm>

int XpRealize(Widget widget) {
    XtRealizeWidget(widget);
    return 1;
}

int XpManage(Widget widget) {
    XtManageChild(widget);
    return 1;
}

int XpUnmanage(Widget widget) {
    XtUnmanageChild(widget);
    return 1;
}

int XpDestroy(Widget widget) {
    XtDestroyWidget(widget);
    return 1;
}

int XpPopdown(Widget shell) {
    XtPopdown(shell);
    return 1;
}

int XpAddGrab(Widget widget, int exclusive, int spring_loaded) {
    XtAddGrab(widget, exclusive != 0, spring_loaded != 0);
    return 1;
}

int XpRemoveGrab(Widget widget) {
    XtRemoveGrab(widget);
    return 1;
}

static int restack(Widget widget, int mode) {
    XtWidgetGeometry wanted{};
    wanted.request_mode = CWStackMode;
    wanted.stack_mode = mode;
    const XtGeometryResult result = XtMakeGeometryRequest(widget, &wanted, nullptr);
    return result == XtGeometryYes || result == XtGeometryDone;
}

int XpRaise(Widget widget) {
    return restack(widget, Above);
}
int XpLower(Widget widget) {
    return restack(widget, Below);
}

Window XpGetWindow(Widget widget) {
    return widget ? XtWindow(widget) : 0;
}

int XpBeep() {
    Display *display = XpGetDisplay();
    if (!display) return 0;
    XBell(display, 0);
    return 1;
}

int XpGetScreenSize(int *width, int *height) {
    Screen *screen = XtScreen(XpGetShellId());
    if (width) *width = WidthOfScreen(screen);
    if (height) *height = HeightOfScreen(screen);
    return 1;
}

int XpGetClientAreaSize(int *width, int *height) {
    Widget view = XtParent(XpGetMainClientArea());
    const int shadows = 2 * xp_get<Dimension>(view, XmNshadowThickness);
    if (width) *width = xp_get<Dimension>(view, XmNwidth) - shadows;
    if (height) *height = xp_get<Dimension>(view, XmNheight) - shadows;
    return 1;
}

int XpColumnsToPixels(int n) {
    return 9 * n;
}
int XpRowsToPixels(int n) {
    return 15 * n;
}

void XpUnifyComponents(Widget *widgets, int n) {
    Dimension widest = 0;
    for (int i = 0; i < n; i++)
        widest = std::max(widest, xp_get<Dimension>(widgets[i], XmNwidth));
    for (int i = 0; i < n; i++)
        xp_set(widgets[i], {{XmNwidth, widest}});
}

Window Xp_get_outer_window(Display *display, Window window) {
    xp_error_shield shield(display);
    for (;;) {
        Window root, parent, *children = nullptr;
        unsigned count;
        if (!XQueryTree(display, window, &root, &parent, &children, &count)) return window;
        if (children) XFree(children);
        if (parent == root || parent == 0) return window;
        window = parent;
    }
}

void Xpgetouterwindowdims(Widget widget, unsigned short *width, unsigned short *height) {
    Display *display = XtDisplay(widget);
    xp_error_shield shield(display);
    XWindowAttributes outer;
    if (!XGetWindowAttributes(display, Xp_get_outer_window(display, XtWindow(widget)), &outer)) return;
    *width = static_cast<unsigned short>(outer.width);
    *height = static_cast<unsigned short>(outer.height);
}

int XpKeyboardFocusPolicy(Widget widget) {
    while (widget && !XtIsSubclass(widget, vendorShellWidgetClass))
        widget = XtParent(widget);
    return widget ? xp_get<unsigned char>(widget, XmNkeyboardFocusPolicy) : 0;
}

bool xp_holds_focus(Widget widget) {
    Widget focus = XmGetFocusWidget(widget);
    while (focus && focus != widget)
        focus = XtParent(focus);
    return focus != nullptr;
}

xp_box xp_box_on_screen(Widget widget) {
    Position x, y;
    XtTranslateCoords(widget, 0, 0, &x, &y);
    return {x, y, xp_get<Dimension>(widget, XmNwidth), xp_get<Dimension>(widget, XmNheight)};
}

bool xp_is_over(Widget widget, int x_root, int y_root) {
    const xp_box box = xp_box_on_screen(widget);
    return x_root >= box.x && x_root < box.x + box.width && y_root >= box.y && y_root < box.y + box.height;
}

void XpDrawShadowBox(Display *display, Drawable drawable, int x, int y, int width, int height, int thickness, GC top,
                     GC bottom) {
    const int right = x + width - 1, low = y + height - 1;
    for (int i = 0; i < thickness; i++) {
        XDrawLine(display, drawable, top, x, y + i, right - i, y + i);
        XDrawLine(display, drawable, bottom, right - i, low, right - i, y + i + 1);
        XDrawLine(display, drawable, top, x + i, low - i, x + i, y + thickness);
        XDrawLine(display, drawable, bottom, x + i + 1, low - i, right - thickness, low - i);
    }
}
