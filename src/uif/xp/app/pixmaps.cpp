// Pictures drawn off the screen: by the application with one pen, and those of buttons.
#include "uif/xp/app/errors.h"
#include "uif/xp_app.h"
#include "uif/xp_drawing.h"

#include <algorithm>
#include <vector>

namespace {
std::vector<Pixel> palette;

GC create_pen() {
    GC gc = XCreateGC(XpGetDisplay(), XpGetShellWindow(), 0, nullptr);
    XSetGraphicsExposures(XpGetDisplay(), gc, False); // else each copy answers with an event
    return gc;
}

GC pen() {
    static GC gc = create_pen();
    return gc;
}

Pixel allocate(const int rgb[3]) {
    Screen *screen = XtScreen(XpGetShellId());
    const auto all = [&](int percent) { return std::all_of(rgb, rgb + 3, [=](int part) { return part == percent; }); };
    if (all(0)) return BlackPixelOfScreen(screen);
    if (all(100)) return WhitePixelOfScreen(screen);

    const auto scaled = [](int percent) { return static_cast<unsigned short>(percent * 65535 / 100); };
    XColor color{};
    color.red = scaled(rgb[0]);
    color.green = scaled(rgb[1]);
    color.blue = scaled(rgb[2]);
    color.flags = DoRed | DoGreen | DoBlue;
    const bool allocated = XAllocColor(XpGetDisplay(), xp_get<Colormap>(XpGetShellId(), XmNcolormap), &color);
    return allocated ? color.pixel : BlackPixelOfScreen(screen);
}
} // namespace

int XpSetupColors(int n, const int rgb[][3]) {
    palette.clear();
    for (int i = 0; i < n; i++)
        palette.push_back(allocate(rgb[i]));
    return n;
}

int XpSetupDrawing(int color, int mode) {
    // The planes in which the first and the last colour differ: turning them over turns one into the other.
    const Pixel difference = palette.empty() ? 0 : palette.front() ^ palette.back();
    const bool copies = mode != pen_mode::swap && mode != pen_mode::clear;

    XGCValues values{};
    values.function = copies ? GXcopy : mode == pen_mode::swap ? GXxor : GXcopyInverted;
    values.plane_mask = copies ? AllPlanes : difference;
    values.foreground = AllPlanes;
    if (copies && color >= 0 && color < static_cast<int>(palette.size())) values.foreground = palette[color];
    XChangeGC(XpGetDisplay(), pen(), GCFunction | GCPlaneMask | GCForeground | GCBackground, &values);
    return 1;
}

static bool is_there(Display *display, Drawable drawable) {
    Window root;
    int x, y;
    unsigned width, height, border, depth;
    return XGetGeometry(display, drawable, &root, &x, &y, &width, &height, &border, &depth);
}

Pixmap XpCreatePixmap(int width, int height) {
    constexpr int largest_side = 32767; // of anything that X draws
    if (width < 1 || height < 1 || width > largest_side || height > largest_side) return 0;
    Display *display = XpGetDisplay();
    const xp_error_shield shield(display); // the display may have no room for it
    const Pixmap pixmap = XCreatePixmap(display, XpGetShellWindow(), static_cast<unsigned>(width),
                                        static_cast<unsigned>(height), xp_get<int>(XpGetShellId(), XmNdepth));
    return is_there(display, pixmap) ? pixmap : 0;
}

int XpDestroyPixmap(Pixmap pixmap) {
    if (pixmap) XFreePixmap(XpGetDisplay(), pixmap);
    return pixmap != 0;
}

int XpPixmapLine(Drawable drawable, int x1, int y1, int x2, int y2) {
    XDrawLine(XpGetDisplay(), drawable, pen(), x1, y1, x2, y2);
    return 1;
}

int XpPixmapPoints(Drawable drawable, int n, const xp_point *points) {
    if (n < 1) return 0;
    std::vector<XPoint> all;
    for (int i = 0; i < n; i++)
        all.push_back({points[i].x, points[i].y});
    XDrawPoints(XpGetDisplay(), drawable, pen(), all.data(), n, CoordModeOrigin);
    return 1;
}

int XpPixmapRect(Drawable drawable, int left, int top, int right, int bottom) {
    for (int *edge : {&left, &top, &right, &bottom})
        *edge = std::clamp(*edge, -32768, 32767); // X counts in 16 bits
    if (right > left && bottom > top)
        XFillRectangle(XpGetDisplay(), drawable, pen(), left, top, static_cast<unsigned>(right - left),
                       static_cast<unsigned>(bottom - top));
    return 1;
}

int XpPixmapClear(Drawable drawable) {
    return XpPixmapRect(drawable, 0, 0, 1024, 1024);
}

int XpPixmapCopy(Drawable source, int x, int y, int width, int height, Drawable destination, int to_x, int to_y) {
    XCopyArea(XpGetDisplay(), source, destination, pen(), x, y, static_cast<unsigned>(width),
              static_cast<unsigned>(height), to_x, to_y);
    return 1;
}

Pixmap XpLoadLabelPixmap(Widget widget, const xp_bitmap *bitmap) {
    if (!bitmap || bitmap->width <= 0 || bitmap->height <= 0) return 0;
    Display *display = XtDisplay(widget);
    const auto width = static_cast<unsigned>(bitmap->width), height = static_cast<unsigned>(bitmap->height);
    const Pixmap pixmap = XCreatePixmap(display, RootWindowOfScreen(XtScreen(widget)), width, height,
                                        static_cast<unsigned>(xp_get<int>(widget, XmNdepth)));
    GC gc = XCreateGC(display, pixmap, 0, nullptr);
    XSetForeground(display, gc, xp_get<Pixel>(widget, XmNbackground));
    XFillRectangle(display, pixmap, gc, 0, 0, width, height);

    std::vector<XPoint> dots;
    for (int y = 0; y < bitmap->height; y++) {
        for (int x = 0; x < bitmap->width; x++) {
            if (bitmap->pixels[x + y * bitmap->row_bytes])
                dots.push_back({static_cast<short>(x), static_cast<short>(y)});
        }
    }
    XSetForeground(display, gc, xp_get<Pixel>(widget, XmNforeground));
    XDrawPoints(display, pixmap, gc, dots.data(), static_cast<int>(dots.size()), CoordModeOrigin);
    XFreeGC(display, gc);
    return pixmap;
}
