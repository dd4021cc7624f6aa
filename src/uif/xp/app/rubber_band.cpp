#include "uif/xp/app/rubber_band.h"

#include "uif/warning.h"
#include "uif/xp/app/widget_calls.h"
#include "uif/xp_windows.h"

#include <vector>

// The outline is drawn into a window without a background of its own, which lies over the whole client area and what is
// free beside it: so it runs over client windows too. Drawn a second time, it vanishes.
static struct {
    Window overlay;
    GC gc;
    bool in_drag;
    std::vector<XPoint> points;
} band;

static void create_overlay(Widget area) {
    Display *display = XtDisplay(area);
    XSetWindowAttributes attributes{};
    attributes.background_pixmap = None;
    band.overlay = XCreateWindow(display, XtWindow(XtParent(area)), 0, 0, 1, 1, 0, CopyFromParent, CopyFromParent,
                                 CopyFromParent, CWBackPixmap, &attributes);

    const Pixel background = xp_get<Pixel>(area, XmNbackground);
    XGCValues values{};
    values.function = GXxor;
    values.foreground = xp_get<Pixel>(area, XmNforeground) ^ background;
    values.background = background;
    band.gc = XCreateGC(display, XtWindow(area), GCFunction | GCForeground | GCBackground, &values);
}

static void begin_drag(Widget area) {
    if (!band.overlay) create_overlay(area);
    const xp_box area_box = xp_box_on_screen(area), view = xp_box_on_screen(XtParent(area));
    const int x = area_box.x - view.x, y = area_box.y - view.y; // 0 or less, as far as the area is scrolled
    XMoveResizeWindow(XtDisplay(area), band.overlay, x, y, static_cast<unsigned>(view.width - x),
                      static_cast<unsigned>(view.height - y));
    XMapRaised(XtDisplay(area), band.overlay);
    band.in_drag = true;
}

static void draw(Display *display) {
    XDrawLines(display, band.overlay, band.gc, band.points.data(), static_cast<int>(band.points.size()),
               CoordModeOrigin);
}

int XpDrawClientRbPoly(const XPoint *points, int n) {
    Widget area = XpGetMainClientArea();
    if (!band.in_drag) {
        begin_drag(area);
    } else if (static_cast<std::size_t>(n) != band.points.size()) {
        uif_warning(warning_type::error, "XpDrawClientRbPoly: Number of points in rb polygon has changed");
        return 0;
    } else {
        draw(XtDisplay(area));
    }
    band.points.assign(points, points + n);
    draw(XtDisplay(area));
    XFlush(XtDisplay(area));
    return 1;
}

int XpDrawClientRbBox(int x, int y, int width, int height) {
    const auto corner = [](int x, int y) { return XPoint{static_cast<short>(x), static_cast<short>(y)}; };
    const XPoint outline[] = {corner(x, y), corner(x + width, y), corner(x + width, y + height), corner(x, y + height),
                              corner(x, y)};
    return XpDrawClientRbPoly(outline, 5);
}

int XpEndClientRb() {
    if (!band.in_drag) return 1;
    band.in_drag = false;
    band.points.clear();
    XUnmapWindow(XtDisplay(XpGetMainClientArea()), band.overlay);
    return 1;
}

int XpClientInDrag() {
    return band.in_drag;
}
