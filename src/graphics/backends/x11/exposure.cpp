// Windows that the server doesn't keep draw again what was uncovered, and only that.
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/back_end.h"
#include "graphics/backends/x11/events.h"
#include "graphics/backends/x11/windows.h"
#include "graphics/display_lists.h"
#include "graphics/draw_context.h"
#include "graphics/feedback.h"
#include "graphics/menus.h"
#include "graphics/window_calls.h"

#include <utility>

namespace {

void drop_exposures(Display *display, Window window) {
    XEvent event;
    while (XCheckWindowEvent(display, window, ExposureMask, &event)) {
    }
}

void drop_exposures_of_frame(Display *display, Window frame) {
    XEvent event;
    while (XCheckWindowEvent(display, frame, ExposureMask, &event)) {
        const XExposeEvent &part = event.xexpose;
        if (get_run_mode() == trace_exposures)
            kov_printf("Refresh ext_canvas, x= %d, y= %d, w= %d, h=%d \n", part.x, part.y, part.width, part.height);
    }
}

// The box around all that was uncovered.
XRectangle take_exposures(Display *display, Window window) {
    constexpr int most_events = 256;
    const bool takes_first = get_run_mode() == plain_exposures || get_run_mode() == traced_plain_exposures;
    const Region region = XCreateRegion();
    XEvent event;
    for (int i = 0; i < most_events && XCheckWindowEvent(display, window, ExposureMask, &event); ++i) {
        const XExposeEvent &exposed = event.xexpose;
        XRectangle part = {static_cast<short>(exposed.x), static_cast<short>(exposed.y),
                           static_cast<unsigned short>(exposed.width), static_cast<unsigned short>(exposed.height)};
        if (i == 0 || !takes_first) XUnionRectWithRegion(&part, region, region);
    }
    XRectangle box;
    XClipBox(region, &box);
    XDestroyRegion(region);
    return box;
}

// Drawing is cut to the box until the end of this object; then it goes on as it was interrupted. The window may be gone
// by then, but its pens stay.
class clipped_to_exposure {
public:
    clipped_to_exposure(int id, const XRectangle &box)
        : id(id), info(xwn_get_vd_id(id)), display(info->display), pens(*info->resources->gcs) {
        for (const auto &[role, copy] : saved)
            XCopyGC(display, pens[role], attributes, pens[copy]);
        XRectangle rectangle = info->exposed = box;
        for (const auto &[role, copy] : saved)
            XSetClipRectangles(display, pens[role], 0, 0, &rectangle, 1, Unsorted);
    }
    ~clipped_to_exposure() {
        if (xwn_get_vd_id(id) == info) info->exposed = {};
        for (const auto &[role, copy] : saved) {
            XSetClipMask(display, pens[role], 0);
            XCopyGC(display, pens[copy], attributes, pens[role]);
        }
    }
    clipped_to_exposure(const clipped_to_exposure &) = delete;

private:
    static constexpr std::pair<gc_role, gc_role> saved[] = {{gc_drawing, gc_saved_drawing}, {gc_fill, gc_saved_fill}};
    static constexpr unsigned long attributes =
        GCFunction | GCForeground | GCBackground | GCLineWidth | GCLineStyle | GCFillStyle;

    const int id;
    window_info *const info;
    Display *const display;
    const gc_set &pens;
};

void redraw(graph_window *window, window_info *info) {
    constexpr int is_window = 2;
    const XRectangle box = take_exposures(info->display, info->window);
    if (!box.width || !box.height) return;
    if (get_run_mode() == trace_exposures) kov_printf("Refresh canvas event_count:%d\n", 1);
    if (get_run_mode() == traced_plain_exposures) kov_printf("Refresh canvas clip_count:%d\n", 1);
    const not_recorded redrawn;
    const kept_attributes interrupted; // perhaps in the middle of a tool that inverts its lines
    const clipped_to_exposure clipped(window->id, box);
    draw_mode(draw_modes::copy);
    const feedback_put_back feedback(window);
    window->functions.refresh_window(window, is_window);
}

} // namespace

void x_exposure_handler(Window exposed) {
    int index, kind;
    Display *const display = x_get_curr_display();
    if (!x11_get_window_and_type(exposed, &index, &kind)) return drop_exposures(display, exposed);
    if (kind == menu_owner) {
        drop_exposures(display, exposed);
        refresh_menu(index, 0);
        return;
    }
    window_info *const info = xwn_get_vd_id(index);
    if (exposed == info->window) return redraw(get_window_address(index), info);
    drop_exposures_of_frame(display, exposed);
    get_window_address(index)->functions.refresh_window(get_window_address(index), kind);
}

int x11_next_exposure(exposed_kind *kind, int *id) {
    const auto is_for_toolkit = [](Display *, XEvent *event, XPointer) -> Bool {
        int index, owner;
        return event->type == Expose && x11_get_window_and_type(event->xany.window, &index, &owner);
    };
    XEvent event;
    int owner;
    Display *const display = x_get_curr_display();
    if (!display || !XCheckIfEvent(display, &event, is_for_toolkit, nullptr)) return 0;
    drop_exposures(display, event.xany.window); // the whole window is redrawn
    x11_get_window_and_type(event.xany.window, id, &owner);
    if (owner != menu_owner) x_look_for_resize(*id);
    *kind = owner == menu_owner ? exposed_kind::menu : exposed_kind::window;
    return 1;
}
