/*
 * Checks drawing by comparing the pixels of windows, inside the program that owns them, since it
 * has to handle its own events meanwhile. looks_as_drawn_anew takes a picture, has the window and
 * all windows in it drawn again, and takes another; looks_like compares two components.
 */
#include "uif/screen/widgets/drawing_check.h"

#include "uif/component_values.h"
#include "uif/components/postponed_work.h"
#include "uif/xp.h"
#include "uif/xp/app/motif.h"

#include <string>

static XWindowAttributes attributes_of(Window window) {
    XWindowAttributes attributes;
    XGetWindowAttributes(XpGetDisplay(), window, &attributes);
    return attributes;
}

void wait_until_drawn(const uif_component *component) {
    do_postponed_work();
    Display *const display = XpGetDisplay();
    while (attributes_of(XtWindow(widget_of(component))).map_state != IsViewable)
        XpProcessUserEvent();
    // XSync returns when the server has carried out all requests, so the exposures they cause are
    // in the queue by then. Handling one may draw and cause more, hence the sync after each; False
    // keeps the waiting events.
    for (XSync(display, False); XPending(display); XSync(display, False))
        XpProcessUserEvent();
}

// The window has to be viewable, or XGetImage fails. The picture includes the windows inside it.
static std::string picture_of(Window window) {
    const XWindowAttributes size = attributes_of(window);
    XImage *const image = XGetImage(XpGetDisplay(), window, 0, 0, size.width, size.height, AllPlanes, ZPixmap);
    const std::string pixels(image->data, static_cast<std::size_t>(image->bytes_per_line) * image->height);
    XDestroyImage(image);
    return pixels;
}

static void draw_anew(Window window) {
    Window root, parent, *children = nullptr;
    unsigned count = 0;
    XQueryTree(XpGetDisplay(), window, &root, &parent, &children, &count);
    // Zero width and height reach to the edges, and True asks for exposure events. The windows
    // inside are not cleared with it, so each needs its own call.
    XClearArea(XpGetDisplay(), window, 0, 0, 0, 0, True);
    for (unsigned i = 0; i < count; i++)
        draw_anew(children[i]);
    if (children) XFree(children);
}

bool looks_as_drawn_anew(const uif_component *component) {
    const Window shown = XtWindow(widget_of(component));
    wait_until_drawn(component);
    const std::string before = picture_of(shown);
    draw_anew(shown);
    wait_until_drawn(component);
    return before == picture_of(shown);
}

bool looks_like(const uif_component *component, const uif_component *other) {
    wait_until_drawn(component);
    wait_until_drawn(other);
    return picture_of(XtWindow(widget_of(component))) == picture_of(XtWindow(widget_of(other)));
}
