#include "graphics/backends/x11/frames.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/backends/x11/windows.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include <X11/Xatom.h>

namespace {

constexpr int trace_frames = -245; // a run mode
constexpr char class_name[] = "Kovrian";

struct {
    bool has_motif_hints = false, has_openlook = false;
    frame_shift shift{};
    int states[4] = {0, 1, 1, 1}; // by part: 1 on, -1 off, as it was asked for last
    long decorations = 126;
} manager;

Atom existing_atom(Display *display, const char *name) {
    return XInternAtom(display, name, True);
}

Window parent_of(Display *display, Window window) {
    Window root, parent, *children = nullptr;
    unsigned count;
    if (!XQueryTree(display, window, &root, &parent, &children, &count)) return 0;
    if (children) XFree(children);
    return parent == root ? 0 : parent;
}

Window make_probe(Display *display, Window root, unsigned long black) {
    const Window probe = XCreateSimpleWindow(display, root, 100, 100, 100, 100, 0, black, black);
    XStoreName(display, probe, class_name);
    char name[] = "Kovrian";
    XClassHint hint = {name, name};
    XSetClassHint(display, probe, &hint);
    XSizeHints size = {};
    size.flags = USPosition | USSize;
    size.x = size.y = size.width = size.height = 100;
    XSetNormalHints(display, probe, &size);
    XSelectInput(display, probe, ExposureMask | StructureNotifyMask);
    XMapWindow(display, probe);
    XClearArea(display, probe, 0, 0, 10, 10, True);
    return probe;
}

// The frame is the outermost window around the probe, but not one that is as wide as the screen.
bool measure_frame(Display *display, Window probe, int root_width, wm_decoration *decoration) {
    Window frame = parent_of(display, probe);
    if (!frame) return false;
    XWindowAttributes outer, inner;
    XGetWindowAttributes(display, frame, &outer);
    XGetWindowAttributes(display, probe, &inner);
    for (Window next; (next = parent_of(display, frame));) {
        XWindowAttributes attributes;
        if (!XGetWindowAttributes(display, next, &attributes) || attributes.width == root_width) break;
        frame = next;
        outer = attributes;
    }
    const int border = std::max((outer.width - inner.width) / 2, 0);
    const int header = std::max(outer.height - inner.height - border, 0);
    *decoration = {.header = header, .footer = border, .left = border, .right = border};
    manager.shift = {};
    if (outer.x != 100 || outer.y != 100) manager.shift = {border < 3 ? 2 * border : border, header};
    if (get_run_mode() == trace_frames)
        kov_printf(" left/right %d %d\n header %d footer %d\n xoff %d yoff %d\n", border, border, header, border,
                   manager.shift.x, manager.shift.y);
    return true;
}

} // namespace

int x11_set_wm_decoration(wm_decoration *decoration, int screen, unsigned long root) {
    constexpr int no_frame = -1;
    *decoration = {};
    if (get_run_mode() == without_window_manager) return without_window_manager;
    Display *const display = x_get_curr_display();
    manager.has_motif_hints = existing_atom(display, "_MOTIF_WM_HINTS");
    manager.has_openlook = existing_atom(display, "_OL_DECOR_DEL");
    const Window probe = make_probe(display, root, BlackPixel(display, screen));
    XEvent event;
    x_wait_for_event(display, probe, ExposureMask, &event);
    const bool measured = measure_frame(display, probe, DisplayWidth(display, screen), decoration);
    XDestroyWindow(display, probe);
    XSync(display, False);
    while (XCheckWindowEvent(display, probe, ExposureMask | StructureNotifyMask, &event)) {
    }
    return measured ? 0 : no_frame;
}

frame_shift x_frame_shift() {
    return manager.shift;
}
bool x_watches_headers() {
    return get_run_mode() != without_window_manager;
}

// Hints.

static bool has_controls(int resource_class) {
    constexpr int without[] = {1, 3, 4, 5, 7, 8, 9, 10};
    return std::find(std::begin(without), std::end(without), resource_class) == std::end(without);
}

int x_set_wm_hints(window_info *info) {
    Display *const display = info->display;
    char name[] = "Kovrian";
    XClassHint class_hint = {name, name};
    XSetClassHint(display, info->window, &class_hint);
    XWMHints hints = {};
    hints.flags = InputHint;
    hints.input = True;
    XSetWMHints(display, info->window, &hints);
    if (Atom protocol = existing_atom(display, "WM_DELETE_WINDOW"))
        XSetWMProtocols(display, info->window, &protocol, 1);
    XSizeHints size = {};
    size.flags = USPosition | USSize;
    size.x = info->x;
    size.y = info->y;
    size.width = info->width;
    size.height = info->height;
    XSetNormalHints(display, info->window, &size);

    info->override_redirect = get_run_mode() == without_window_manager;
    XSetWindowAttributes attributes = {};
    attributes.override_redirect = info->override_redirect;
    attributes.event_mask = info->event_mask;
    XChangeWindowAttributes(display, info->window, CWOverrideRedirect | CWEventMask, &attributes);

    if (info->resource_class == menu_class) {
        x_set_window_decoration(info->window, -frame_controls, 0);
        x_set_window_decoration(info->window, -frame_header, 1);
    } else if (!has_controls(info->resource_class)) {
        x_set_window_decoration(info->window, frame_header, 0);
        x_set_window_decoration(info->window, -frame_controls, 1);
    } else {
        x_restore_window_decoration(info->window);
    }
    return 1;
}

static int write_openlook(Display *display, Window window, int part, bool on) {
    constexpr const char *names[] = {nullptr, "_OL_DECOR_ALL", "_OL_DECOR_CLOSE", "_OL_DECOR_HEADER"};
    const Atom property = existing_atom(display, on ? "_OL_DECOR_ADD" : "_OL_DECOR_DEL");
    const Atom value = existing_atom(display, names[part]);
    if (!property || !value) return 0;
    const unsigned long values[] = {value};
    XChangeProperty(display, window, property, XA_ATOM, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char *>(values), 1);
    return 1;
}

static int write_motif(Display *display, Window window, int part, bool on, bool applies) {
    constexpr long bits_of_part[] = {0, 126, 0x70, 8};
    const Atom property = existing_atom(display, "_MOTIF_WM_HINTS");
    if (!property) return 0;
    manager.decorations = on ? manager.decorations | bits_of_part[part] : manager.decorations & ~bits_of_part[part];
    constexpr long decorations_are_given = 2;
    const long hints[] = {decorations_are_given, 0, manager.decorations, 0};
    if (applies)
        XChangeProperty(display, window, property, property, 32, PropModeReplace,
                        reinterpret_cast<const unsigned char *>(hints), std::size(hints));
    return 1;
}

int x_set_window_decoration(Window window, int part, int applies) {
    const int group = std::abs(part), state = part < 0 ? -1 : 1;
    if (group < all_of_frame || group > frame_header) return 0;
    if (std::exchange(manager.states[group], state) == state) return 1;
    Display *const display = x_get_curr_display();
    if (manager.has_motif_hints) return write_motif(display, window, group, state > 0, applies);
    return manager.has_openlook ? write_openlook(display, window, group, state > 0) : 0;
}

void x_restore_window_decoration(Window window) {
    for (const int part : {all_of_frame, frame_controls, frame_header})
        x_set_window_decoration(window, part, 0);
}
