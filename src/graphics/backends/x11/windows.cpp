/*
 * Creates, maps and deletes the X windows of graphics windows and menus, whose window_info records
 * carry connection, size, title and resources from call to call. Creation fills the record first,
 * and make_x_window turns it into an X window. One that stands alone is then waited for, so that
 * later requests come after the window manager's own. Lookups go through the same records, menus
 * by slot and graphics windows by id. A deletion leaves the X number in a short list, whose late
 * events are dropped until the number is used again.
 */
#include "graphics/backends/x11/windows.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/language.h"
#include "base/text_conversions.h"
#include "graphics/back_end.h"
#include "graphics/backends/shading.h"
#include "graphics/backends/x11/devices.h"
#include "graphics/backends/x11/display.h"
#include "graphics/backends/x11/events.h"
#include "graphics/backends/x11/frames.h"
#include "graphics/backends/x11/server/fonts.h"
#include "graphics/backends/x11/server/server.h"
#include "graphics/backends/x11/server/texts.h"
#include "graphics/colours.h"
#include "graphics/tools.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cstring>
#include <cwchar>
#include <thread>

#include <poll.h>

namespace {

constexpr long stand_alone_events = KeyPressMask | KeyReleaseMask | ButtonPressMask | ButtonReleaseMask |
                                    EnterWindowMask | LeaveWindowMask | PointerMotionMask | ExposureMask |
                                    StructureNotifyMask;
constexpr long framed_events = ExposureMask; // the frame gets the others
constexpr long inner_events =
    KeyPressMask | KeyReleaseMask | ButtonPressMask | ButtonReleaseMask | ExposureMask | StructureNotifyMask;

// Windows that were deleted a while ago: events for them may still be on their way.
struct deleted_window {
    Display *display;
    Window window;
};
// The newest stands first; an entry with window 0 is empty.
std::array<deleted_window, 4> deleted;

// Takes matching events out of the queue without waiting for more. Events of other windows and
// other kinds stay in their order.
void drop_events(Display *display, Window window, long mask) {
    XEvent event;
    while (XCheckWindowEvent(display, window, mask, &event)) {
    }
}

// A fifth deletion pushes the oldest window out of the list. Each deletion also clears the queue
// for the windows before it, which catches events that came after their own turn.
void remember_deleted(Display *display, Window window) {
    std::shift_right(deleted.begin(), deleted.end(), 1);
    deleted[0] = {display, window};
    for (const deleted_window &old : deleted)
        if (old.window) drop_events(old.display, old.window, stand_alone_events);
}
// The X server may give out a number again. If it stayed in the list, the next deletion would
// throw away the events of the new window.
void forget_deleted(Window window) { // a new window may have the number of an old one
    for (deleted_window &old : deleted)
        if (old.window == window) old = {};
}

// A screen without backing store gives 0 in any case. Otherwise the servers in the list keep
// contents only for graphics_class, unless the caller always asks: on an HP server a text window
// gets 0, and a window inside it gets 1.
int keeps_contents(bool always_asks, int resource_class) {
    constexpr int careful[] = {server::hp,         server::ibm,         server::tek,
                               server::mitsubishi, server::datageneral, server::age};
    const bool is_careful = std::find(std::begin(careful), std::end(careful), x_server_type()) != std::end(careful);
    if (!XDoesBackingStore(x_get_current_screen())) return 0;
    return always_asks || !is_careful || resource_class == graphics_class;
}

// What differs between windows that stand alone, windows in a frame and windows inside others. The
// rest comes from the record.
struct new_window {
    unsigned long parent;
    int x, y, border_width, border_color;
    long events;
};
// Needs the display, the size and the resources in the record. The visual may differ from the
// parent's, and then X demands a colour map and a border pixel of the window's own, so both are
// always given.
void make_x_window(window_info *info, const new_window &wanted) {
    const resource_set *const set = info->resources;
    XSetWindowAttributes attributes = {};
    attributes.background_pixel = x_get_cache_color_index(set, color_background);
    attributes.border_pixel = x_get_cache_color_index(set, wanted.border_color);
    attributes.backing_store = info->backing_store ? Always : NotUseful;
    attributes.event_mask = wanted.events;
    attributes.colormap = set->colors->standard.colormap;
    // X refuses a window without width or height, so an empty one becomes one pixel wide or high.
    info->window = XCreateWindow(info->display, wanted.parent, wanted.x, wanted.y, std::max(info->width, 1),
                                 std::max(info->height, 1), wanted.border_width, set->visual->depth, InputOutput,
                                 set->visual->visual,
                                 CWBackPixel | CWBorderPixel | CWBackingStore | CWEventMask | CWColormap, &attributes);
    info->event_mask = info->full_event_mask = wanted.events;
    info->exposed = {};
    forget_deleted(info->window);
}

void define_cursor(const window_info &info) {
    XDefineCursor(info.display, info.window, x_get_cursor(info.resource_class));
}

// Window managers show a window when they get round to it, then give it the focus, and raise what has the focus. Only
// what is asked of them after that puts another window in front. They answer in turn, and each gives a window that
// isn't shown the size that it asks for. The second answer comes after what the focus has brought about.
void wait_for_window_manager(Display *display) {
    XSetWindowAttributes attributes = {};
    attributes.event_mask = StructureNotifyMask;
    // Never mapped, so the user doesn't see it. As it doesn't bypass the window manager, its
    // requests for a new size go there first.
    const Window asking = XCreateWindow(display, RootWindowOfScreen(x_get_current_screen()), 0, 0, 1, 1, 0, 0,
                                        InputOnly, nullptr, CWEventMask, &attributes);
    // The window starts with size 1, so both 2 and 3 are real changes, and each brings an event.
    // When the first answer doesn't come within its second, the other isn't asked for.
    for (const unsigned size : {2, 3}) {
        XEvent answer;
        XResizeWindow(display, asking, size, size);
        if (!x_wait_for_event(display, asking, StructureNotifyMask, &answer)) break;
    }
    // Without this its own destruction would put one more event into the queue, for a window that
    // nobody knows.
    XSelectInput(display, asking, 0);
    XDestroyWindow(display, asking);
}

void map(window_info *info) {
    XMapWindow(info->display, info->window);
    // The last argument asks for an exposure event for this corner as well as clearing it.
    XClearArea(info->display, info->window, 0, 0, 10, 10, True);
    XFlush(info->display);
    define_cursor(*info);
}

// Nothing was drawn in a new window yet.
void drop_first_events(const window_info &info) {
    // The server has handled all requests after this, so the events that they caused are in the
    // queue and can be dropped. False keeps the queue; keys and buttons stay in it.
    XSync(info.display, False);
    drop_events(info.display, info.window, ExposureMask | StructureNotifyMask);
}

void store_unicode_name(const window_info *info, const char *property, const wchar_t *name) {
    const std::string utf8 = to_narrow(name);
    // With format 8 the length counts bytes, not characters: a letter that takes two bytes in
    // UTF-8 counts twice.
    XChangeProperty(info->display, info->window, XInternAtom(info->display, property, False),
                    XInternAtom(info->display, "UTF8_STRING", False), 8, PropModeReplace,
                    reinterpret_cast<const unsigned char *>(utf8.data()), static_cast<int>(utf8.size()));
}

// Window managers of today prefer the names in Unicode. Old ones read only the others, and many draw nothing but Latin
// letters.
void store_title(const window_info *info, const wchar_t *title, const wchar_t *icon_title) {
    XStoreName(info->display, info->window, x_latin_text(title).c_str());
    XSetIconName(info->display, info->window, x_latin_text(icon_title).c_str());
    if (!language_is_unicode()) return;
    store_unicode_name(info, "_NET_WM_NAME", title);
    store_unicode_name(info, "_NET_WM_ICON_NAME", icon_title);
}

// The record comes from the window's own table of functions, so a back end can supply a derived
// one. A record that is there already is used again.
window_info *device_of(graph_window *window) {
    if (!window->device) window->device = window->functions.allocate_window_info(window);
    window->has_device_window = 1;
    return window->device;
}

window_canvas canvas_of(const double *values) {
    return {values[0], values[1], values[2], values[3], values[4], values[5]};
}

// A null window stands for the menu of a slot.
window_info *record_of(graph_window *window, int menu) {
    window_info *const info = window ? window->device : xwn_get_menu_vd_id(menu);
    return info && info->window ? info : nullptr;
}

// Window managers show a window again where its hints say, but the user may have moved and resized it.
void hint_at_present_place(const window_info &info) {
    XWindowAttributes inner, outer;
    if (!XGetWindowAttributes(info.display, info.window, &inner) ||
        !XGetWindowAttributes(info.display, x11_get_outer_window(info.display, info.window), &outer))
        return;
    XSizeHints hints = {};
    hints.flags = USPosition | USSize;
    hints.x = outer.x;
    hints.y = outer.y;
    hints.width = inner.width;
    hints.height = inner.height;
    XSetNormalHints(info.display, info.window, &hints);
}

// Passes over a missing record or window, and answers 0 in any case. The flush sends the request
// at once instead of leaving it in Xlib's buffer.
template <int (*request)(Display *, Window)> int ask_for(window_info *info) {
    if (!info || !info->window) return 0;
    request(info->display, info->window);
    XFlush(info->display);
    return 0;
}

} // namespace

bool x_wait_for_event(Display *display, Window window, long mask, XEvent *event) {
    using clock = std::chrono::steady_clock;
    // A steady clock, so that setting the time of day neither shortens nor lengthens the wait.
    const auto end = clock::now() + std::chrono::seconds(1);
    // A check that finds nothing also flushes the output buffer, so a request made just before
    // does reach the server.
    while (!XCheckWindowEvent(display, window, mask, event)) {
        const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - clock::now()).count();
        if (left <= 0) return false;
        pollfd connection = {ConnectionNumber(display), POLLIN, 0};
        // Returns early when anything arrives, which may be for another window, so the loop checks
        // again. A pause lasts 100 milliseconds at most; with 30 left it lasts 30. Its result
        // doesn't matter, since the clock ends the loop.
        poll(&connection, 1, static_cast<int>(std::min<long>(left, 100)));
    }
    return true;
}

// Records.

window_info *xwn_get_menu_vd_id(int slot) {
    // The records live as long as the program and start out empty, with window 0.
    static window_info menus[most_menu_windows];
    return slot >= 0 && slot < most_menu_windows ? &menus[slot] : nullptr;
}
window_info *xwn_get_vd_id(int id) {
    return is_window_id_valid(id) ? get_window_address(id)->device : nullptr;
}

// Menus are searched first, and the first match wins. Window 0 is kept out of both loops, because
// records without an X window hold 0 as well. Without an owner, index and kind keep their old
// values.
int x11_get_window_and_type(Window window, int *index, int *kind) {
    for (int slot = 0; window && slot < most_menu_windows; ++slot)
        if (xwn_get_menu_vd_id(slot)->window == window) {
            *index = slot;
            return *kind = menu_owner;
        }
    for (int id = 0; window && id < get_max_num_of_windows(); ++id) { // windows inside others have higher ids
        const window_info *const info = xwn_get_vd_id(id);
        if (!info || (info->window != window && info->ext_window != window)) continue;
        *index = id;
        return *kind = window_owner;
    }
    return no_owner;
}

softshade_info *softshade_of(const graph_window *window) {
    return window->device ? window->device->softshade : nullptr;
}

// The focus may also be on no window, or on one of another program; neither has an owner here, and
// nothing changes. The same goes for windows that the window manager looks after. Otherwise the
// focus goes to whatever window is under the pointer.
void x_release_own_focus(Display *display) {
    Window focus;
    int revert, index, kind;
    XGetInputFocus(display, &focus, &revert);
    if (!x11_get_window_and_type(focus, &index, &kind)) return;
    const window_info *const info = kind == menu_owner ? xwn_get_menu_vd_id(index) : xwn_get_vd_id(index);
    if (!info->override_redirect) return;
    XSetInputFocus(display, PointerRoot, RevertToPointerRoot, CurrentTime);
    XFlush(display);
}

// Kinds without a case of their own share the graphics class and its resources.
int resource_class_of(int kind) {
    switch (kind) {
    case window_kind::messages:
        return text_class;
    case window_kind::palette:
        return palette_class;
    case window_kind::question:
        return question_class;
    case window_kind::conversion:
        return conversion_class;
    case window_kind::not_entered:
        return thermometer_class;
    case 9:
        return kind_9_class;
    case window_kind::text_tool:
        return text_tool_class;
    case window_kind::graph:
        return graph_class;
    default:
        return graphics_class;
    }
}

// Creating.

int x_create_window_(window_info *info, unsigned long parent, int map_it, int wait) {
    info->resources = x_xwin_choose_resources(info->resource_class);
    make_x_window(info, {.parent = parent,
                         .x = wait ? x_work_area().x + info->x : 0,
                         .y = wait ? x_work_area().y + info->y : 0,
                         .border_width = 0,
                         .border_color = color_background,
                         .events = wait ? stand_alone_events : framed_events});
    // Title and hints are set before mapping, because window managers read them when the window is
    // first mapped.
    if (*info->title) store_title(info, info->title, info->title);
    x_set_wm_hints(info);
    x_attach_input_devices(info->display, info->window);
    map_it ? map(info) : define_cursor(*info);
    // Only after the wait is the window on the screen, as a rule, and its first events can be
    // found and dropped.
    if (map_it && wait) {
        wait_for_window_manager(info->display);
        drop_first_events(*info);
    }
    x_restore_window_decoration(info->window);
    return 0;
}
int x_create_window(window_info *info) {
    return x_create_window_(info, RootWindowOfScreen(x_get_current_screen()), 1, 1);
}

unsigned long x11_get_parent_window(graph_window *window) {
    return window->frame_window ? window->frame_window : RootWindowOfScreen(x_get_current_screen());
}

// Whether the window stands alone depends on its frame_window, not on the parent passed in, so the
// two have to agree.
int x11_create_window_(graph_window *window, const wchar_t *title, int kind, const double *canvas, Display *display,
                       Window parent, int map_it) {
    window_info *const info = device_of(window);
    softshade_init_info(&info->softshade);
    info->resource_class = resource_class_of(kind);
    info->display = display;
    const wm_decoration &frame = *get_wm_decoration();
    const auto [world_width, world_height, x, y, width, height] = canvas_of(canvas);
    // Adding 0.5 rounds to the nearest pixel: 99.6 gives 100. For y, -5 with an offset of 2 gives
    // -2.5, is cut to -2 and then raised to 0, so the window doesn't start above the work area.
    info->width = static_cast<int>(width + 0.5);
    info->height = static_cast<int>(height + 0.5);
    info->x = static_cast<int>(x + 0.5 + frame.x_offset);
    info->y = std::max(static_cast<int>(y + 0.5 + frame.y_offset), 0);
    if (get_run_mode() == trace_window_places)
        kov_printf(" xoff=%d, yoff=%d, width=%d, height=%d\n Frame: ", info->x, info->y, info->width, info->height);
    info->backing_store = keeps_contents(false, info->resource_class);
    // Copies 149 characters at most. The last element is never written and stays 0 from the
    // record's start, so a longer title is cut but still ends. Without a title the record keeps
    // the one it has.
    if (title) std::wcsncpy(info->title, title, std::size(info->title) - 1);
    const bool stands_alone = !window->frame_window;
    x_create_window_(info, parent, map_it, stands_alone);
    // Events that arrive for the frame now lead back to this window in x11_get_window_and_type.
    if (!stands_alone) info->ext_window = window->frame_window; // which gets its events
    info->font = x_get_window_font_id(title_font, 0);
    return 0;
}
int x11_create_window(graph_window *window, int, const wchar_t *title, int kind, const double *canvas) {
    return x11_create_window_(window, title, kind, canvas, x_get_curr_display(), x11_get_parent_window(window), 1);
}

// The new window takes the resource class of its parent, and so draws with the same resources. Its
// place counts from the parent's corner, without the work area or the offsets of a frame. Answers
// -1 when the parent has no record.
int x11_create_sub_window(graph_window *window, int parent_id) {
    const window_info *const parent = xwn_get_vd_id(parent_id);
    if (!parent) return -1;
    window_info *const info = device_of(window);
    info->resource_class = parent->resource_class;
    info->resources = x_xwin_choose_resources(info->resource_class);
    info->display = x_get_curr_display();
    // Fractions are cut off here, so 99.6 gives 99.
    info->width = static_cast<int>(window->canvas.width);
    info->height = static_cast<int>(window->canvas.height);
    info->x = static_cast<int>(window->canvas.x);
    info->y = std::max(static_cast<int>(window->canvas.y), 0);
    info->backing_store = keeps_contents(true, info->resource_class);
    make_x_window(info, {.parent = parent->window,
                         .x = info->x,
                         .y = info->y,
                         .border_width = 1,
                         .border_color = color_letter,
                         .events = inner_events});
    x_set_wm_hints(info);
    map(info);
    // No window manager takes part in a window inside another, so there is nothing to wait for
    // first. In a frame the first events stay in the queue.
    if (!window->frame_window) drop_first_events(*info);
    x_restore_window_decoration(info->window);
    info->font = x_get_window_font_id(title_font, 0);
    return 0;
}

// The window owns the record until x11_delete_window deletes it.
window_info *x11_allocate_window_info(graph_window *) {
    return new window_info;
}

// Deleting.

void x_delete_window(Display *display, Window window) {
    XUnmapWindow(display, window);
    XDestroyWindow(display, window);
    // Brings in the events that the destruction itself causes, so that remember_deleted finds them
    // in the queue.
    XSync(display, False);
    remember_deleted(display, window);
}

// Answers -1 when there is no X window. The X window goes first, then the shading data, and the
// record last, since the steps before still read it. Pointers to the record are invalid
// afterwards; lookups by id then give null.
int x11_delete_window(graph_window *window) {
    constexpr int no_window = -1;
    window_info *const info = window ? window->device : nullptr;
    if (!info || !info->window) return no_window;
    x_delete_window(info->display, info->window);
    softshade_delete_info(&info->softshade);
    softshade_release_raster(window);
    // The destructor is virtual, so a derived record is deleted as a whole.
    delete info;
    window->device = nullptr;
    return 0;
}

// Titles.

int x11_put_title(graph_window *window, const wchar_t *title, const wchar_t *icon_title) {
    const window_info *const info = record_of(window, 0);
    if (!info) return 0;
    store_title(info, title, icon_title);
    XFlush(info->display);
    return 0;
}

void x_put_title(window_info *info) {
    const font_row fonts = x_get_all_cs_fonts(title_font);
    // The earlier state is kept and put back at the end, so a caller that was busy already stays
    // so.
    const int busy = set_graphics_busy(1);
    int width, height;
    x_get_text_outline(fonts, info->title, &width, &height);
    // Half the height of the first font, or 0 without one: an ascent of 10 and a descent of 3 give
    // 6, and the title is drawn at y 11. Across, a title 100 pixels wide in a window of 400 starts
    // at 150; one wider than the window starts left of its edge.
    const int line = fonts[0] ? (fonts[0]->max_bounds.ascent + fonts[0]->max_bounds.descent) / 2 : 0;
    x_draw_string(info->display, info->window, info->gc(gc_fill), fonts, (info->width - width) / 2, line + 5,
                  info->title);
    XFlush(info->display);
    set_graphics_busy(busy);
}

// Mapping and stacking.

int x11_map_window(graph_window *window, int menu) {
    window_info *const info = record_of(window, menu);
    ask_for<XMapWindow>(info);
    // A window that isn't inside another is its own parent. Those, and menus, go through the
    // window manager and need the wait; for others it would only cost time.
    const bool is_inside_another = window && (window->frame_window || window->parent_id != window->id);
    if (info && !is_inside_another) wait_for_window_manager(info->display);
    return 0;
}
int x11_unmap_window(graph_window *window, int menu) {
    window_info *const info = record_of(window, menu);
    // The focus is given up while the window is still there, and the place is read before
    // unmapping, while the outer window still shows where the user put it. Menus get no hints.
    if (info) x_release_own_focus(info->display);
    if (window && info) hint_at_present_place(*info);
    return ask_for<XUnmapWindow>(info);
}
// The window itself must not be null, but it may be without a record or an X window; then nothing
// happens.
int x11_pop_window(graph_window *window) {
    return ask_for<XRaiseWindow>(window->device);
}
int x11_push_window(graph_window *window) {
    return ask_for<XLowerWindow>(window->device);
}

int x11_assign_help_window(graph_window *) {
    return -1;
}
// Only the record takes on the size of the canvas, with fractions cut off; no request goes to the
// server from here.
int x11_resize_window(graph_window *window) {
    if (!window->device) return 0;
    window->device->width = static_cast<int>(window->canvas.width);
    window->device->height = static_cast<int>(window->canvas.height);
    return 0;
}
