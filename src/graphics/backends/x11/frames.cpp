#include "graphics/backends/x11/frames.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/backends/x11/display.h"
#include "graphics/backends/x11/windows.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include <X11/Xatom.h>

namespace {

constexpr char class_name[] = "Kovrian";

// As they were asked for last, for whatever window.
struct {
    int states[4] = {0, 1, 1, 1}; // by part: 1 on, -1 off
    long motif_bits = 126;
} decorations;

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

// Beside the panels: some window managers move whatever would cover one.
XPoint probe_place() {
    const screen_area area = x_work_area();
    return {static_cast<short>(area.x + 100), static_cast<short>(area.y + 100)};
}

Window make_probe(Display *display, Window root, unsigned long black) {
    const auto [x, y] = probe_place();
    const Window probe = XCreateSimpleWindow(display, root, x, y, 100, 100, 0, black, black);
    XStoreName(display, probe, class_name);
    char name[] = "Kovrian";
    XClassHint hint = {name, name};
    XSetClassHint(display, probe, &hint);
    XSizeHints size = {};
    size.flags = USPosition | USSize;
    size.x = x;
    size.y = y;
    size.width = size.height = 100;
    XSetNormalHints(display, probe, &size);
    XSelectInput(display, probe, ExposureMask | StructureNotifyMask);
    XMapWindow(display, probe);
    XClearArea(display, probe, 0, 0, 10, 10, True);
    return probe;
}

// Xlib keeps the atoms that the hints of all windows need, and would ask for them one by one.
void fetch_atoms(Display *display) {
    char delete_window[] = "WM_DELETE_WINDOW", protocols[] = "WM_PROTOCOLS", motif[] = "_MOTIF_WM_HINTS";
    char *names[] = {delete_window, protocols, motif};
    Atom atoms[std::size(names)];
    XInternAtoms(display, names, std::size(names), True, atoms);
}

// The frame is the outermost window around the probe, but not one that is as wide as the screen.
bool find_frame(Display *display, Window probe, int root_width, XWindowAttributes *frame) {
    Window window = parent_of(display, probe);
    if (!window || !XGetWindowAttributes(display, window, frame)) return false;
    while ((window = parent_of(display, window))) {
        XWindowAttributes next;
        if (!XGetWindowAttributes(display, window, &next) || next.width == root_width) break;
        *frame = next;
    }
    return true;
}

wm_decoration decoration_of(const XWindowAttributes &frame, const XWindowAttributes &probe) {
    const int border = std::max((frame.width - probe.width) / 2, 0);
    const int header = std::max(frame.height - probe.height - border, 0);
    wm_decoration decoration = {.header = header, .footer = border, .left = border, .right = border};
    if (const auto [x, y] = probe_place(); frame.x != x || frame.y != y) {
        decoration.x_offset = border < 3 ? 2 * border : border;
        decoration.y_offset = header;
    }
    return decoration;
}

void trace(const XWindowAttributes &frame, const XWindowAttributes &probe, const wm_decoration &found) {
    constexpr char place[] = " x=%d, y=%d, width=%d, height=%d, border_width=%d\n";
    kov_printf("\n FRAME (Parent XWindowAttributes):\n");
    kov_printf(place, frame.x, frame.y, frame.width, frame.height, frame.border_width);
    kov_printf(" CANVAS (Child XWindowAttributes):\n");
    kov_printf(place, probe.x, probe.y, probe.width, probe.height, probe.border_width);
    kov_printf(" Kovrian decor stucture:\n");
    kov_printf(" left/right %d %d\n header %d footer %d\n xoff %d yoff %d\n", found.left, found.right, found.header,
               found.footer, found.x_offset, found.y_offset);
}

} // namespace

int x11_set_wm_decoration(wm_decoration *decoration, int screen, unsigned long root) {
    constexpr int no_frame = -1;
    *decoration = {};
    if (get_run_mode() == without_window_manager) return without_window_manager;
    Display *const display = x_get_curr_display();
    const Window probe = make_probe(display, root, BlackPixel(display, screen));
    fetch_atoms(display); // while the window manager makes a frame
    XEvent event;
    x_wait_for_event(display, probe, ExposureMask, &event);
    XWindowAttributes outer, inner;
    const bool has_frame = find_frame(display, probe, DisplayWidth(display, screen), &outer) &&
                           XGetWindowAttributes(display, probe, &inner);
    if (has_frame) *decoration = decoration_of(outer, inner);
    decoration->measured = true;
    if (has_frame && get_run_mode() == trace_window_places) trace(outer, inner, *decoration);
    XDestroyWindow(display, probe);
    XSync(display, False);
    while (XCheckWindowEvent(display, probe, ExposureMask | StructureNotifyMask, &event)) {
    }
    return has_frame ? 0 : no_frame;
}

// Hints.

static bool has_controls(int resource_class) {
    return resource_class == graphics_class || resource_class == text_tool_class;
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
    // Made when it is missing: a window manager that starts later would end the program to close the window.
    Atom protocol = XInternAtom(display, "WM_DELETE_WINDOW", False);
    XSetWMProtocols(display, info->window, &protocol, 1);
    XSizeHints size = {};
    size.flags = USPosition | USSize;
    size.x = x_work_area().x + info->x;
    size.y = x_work_area().y + info->y;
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

static int write_open_look(Display *display, Window window, int part, bool on) {
    constexpr const char *names[] = {nullptr, "_OL_DECOR_ALL", "_OL_DECOR_CLOSE", "_OL_DECOR_HEADER"};
    const Atom property = existing_atom(display, on ? "_OL_DECOR_ADD" : "_OL_DECOR_DEL");
    const Atom value = existing_atom(display, names[part]);
    if (!property || !value) return 0;
    const unsigned long values[] = {value};
    XChangeProperty(display, window, property, XA_ATOM, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char *>(values), 1);
    return 1;
}

static void write_motif(Display *display, Window window, Atom property, int part, bool on, bool applies) {
    constexpr long bits_of_part[] = {0, 126, 0x70, 8};
    long &bits = decorations.motif_bits;
    bits = on ? bits | bits_of_part[part] : bits & ~bits_of_part[part];
    constexpr long decorations_are_given = 2;
    const long hints[] = {decorations_are_given, 0, bits, 0};
    if (applies)
        XChangeProperty(display, window, property, property, 32, PropModeReplace,
                        reinterpret_cast<const unsigned char *>(hints), std::size(hints));
}

int x_set_window_decoration(Window window, int part, int applies) {
    const int group = std::abs(part), state = part < 0 ? -1 : 1;
    if (group < all_of_frame || group > frame_header) return 0;
    if (std::exchange(decorations.states[group], state) == state) return 1;
    Display *const display = x_get_curr_display();
    const Atom motif = existing_atom(display, "_MOTIF_WM_HINTS");
    if (!motif) return write_open_look(display, window, group, state > 0);
    write_motif(display, window, motif, group, state > 0, applies);
    return 1;
}

void x_restore_window_decoration(Window window) {
    for (const int part : {all_of_frame, frame_controls, frame_header})
        x_set_window_decoration(window, part, 0);
}
