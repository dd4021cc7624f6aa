/*
 * Runs the drawing areas and keeps a record of each one's size, X window and event mask. A first
 * size is worked out from the screen or client area before the widget exists. Later sizes come
 * from modify requests and from resize events, and inquiries are answered from the record alone.
 * The input, resize, focus and expose handlers bring the record up to date where needed and then
 * go through one function, which adds the present size and calls the application.
 */
#include "uif/classes/simple/graphics_component.h"

#include "uif/application.h"
#include "uif/attribute_values.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/classes/class_record.h"
#include "uif/components.h"
#include "uif/xp_classes.h"
#include "uif/xp_controls.h"
#include "uif/xp_windows.h"

constexpr int default_share = 75; // percent of the width of the screen or client area

// Zero and negative values count as not given, and the search goes on past them to a later
// positive one of the same id.
static int positive_or(std::span<const uif_attr> attributes, int id, int otherwise) {
    for (const uif_attr &given : attributes)
        if (given.id == id && attr_value<int>(given) > 0) return attr_value<int>(given);
    return otherwise;
}

// A share of the screen, or of the client area for components of client windows, and of the same shape.
static void set_first_size(gwindow_data *area, const uif_component *component, std::span<const uif_attr> attributes) {
    // A component without a top window is measured against the screen.
    const bool in_client = component->top_window && component->top_window->class_id == component_class::client;
    int width = 0, height = 0;
    if (in_client)
        XpGetClientAreaSize(&width, &height);
    else
        XpGetScreenSize(&width, &height);
    // Without a width there is nothing to scale, and the aspect below would divide by zero. The
    // record then keeps its initial 100 by 100.
    if (width < 1) return;
    // The aspect is the height in percent of the width, rounded down. A screen of 1920 by 1080
    // gives 108000 / 1920 = 56. With the default share the width becomes 75 * 1920 / 100 = 1440,
    // and the height 1440 * 56 / 100 = 806.4, stored as 806.
    const int aspect = positive_or(attributes, attribute::aspect_ratio, height * 100 / width);
    const double scaled = positive_or(attributes, attribute::screen_size, default_share) * width / 100.0;
    area->width = scaled;
    area->height = scaled * aspect / 100;
}

Widget _uifGWindowCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    auto *area = new_class_data<gwindow_data>(component);
    // Needed before the widget is made, as XpCreateGWindow takes its size from the record.
    set_first_size(area, component, std::span(attributes, n));
    const Widget widget = XpCreateGWindow(parent, name, component, area->width, area->height);
    if (widget) XpGWindowModify(component, widget, attributes, n);
    return widget;
}

int _uifGWindowModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    auto *area = class_data_of<gwindow_data>(component);
    if (!area) return 0;
    // Starting from the present size means that a list with just a width leaves the height alone.
    // The size is only collected in the loop, so that one resize serves both, while the event mask
    // and reuse are stored at once.
    int width = area->width, height = area->height;
    for (const uif_attr &given : std::span(attributes, n)) {
        const int number = attr_value<int>(given);
        switch (given.id) {
        case attribute::width:
            width = number;
            break;
        case attribute::height:
            height = number;
            break;
        case attribute::event_mask:
            area->event_mask = number;
            break;
        case attribute::popup_reuse:
            area->reuse = number;
            break;
        }
    }
    // The X side is not touched when the size stays the same, for instance when just the event
    // mask was changed.
    if (width == area->width && height == area->height) return 1;
    XpGWindowSetSize(widget, widget_of(component->top_window), width, height);
    // What stands around the area may give it another size, such as a wider row of buttons.
    uif_attr given_size[] = {attr(attribute::width, &area->width), attr(attribute::height, &area->height)};
    // The requested numbers are not stored. The inquiry writes the size that came about into the
    // record through the two pointers above.
    return Xp_standard_inquire(component, widget, given_size, std::size(given_size));
}

int _uifGWindowInquire(uif_component *component, Widget, uif_attr *attributes, int n) {
    const auto *area = class_data_of<gwindow_data>(component);
    if (!area) return 0;
    // Attributes other than width and height are passed over without an answer, and the result is
    // still 1.
    for (const uif_attr &asked : std::span(attributes, n)) {
        if (asked.id == attribute::width) attr_answer<int>(asked, area->width);
        if (asked.id == attribute::height) attr_answer<int>(asked, area->height);
    }
    return 1;
}

int _uifGWindowManage(Widget widget, uif_component *) {
    return XpGWindowManage(widget);
}

int _uifGWindowUnmanage(Widget widget, uif_component *) {
    return XpGWindowUnmanage(widget);
}

int _uifGWindowDestroy(Widget widget, uif_component *component) {
    const int result = XpGWindowDestroy(widget);
    // Does nothing for an area that is no graphics frame. For one that is, it keeps the list of
    // frames from pointing to a component that is going away.
    forget_graphics_frame(component);
    delete_class_data<gwindow_data>(component);
    return result;
}

// The event is taken by value so that the size can be filled in here. Without a record the
// application isn't called. The component is handed back either way.
static uif_component *report(uif_component *component, uif_gwindow_cb_data event) {
    const auto *area = class_data_of<gwindow_data>(component);
    if (!area) return component;
    event.width = area->width;
    event.height = area->height;
    uif_id_callback(component, reason::graphics_input, &event);
    return component;
}

uif_component *_uifGWindowInputCB(uif_component *component, int kind, int detail, int key, int x, int y, int state,
                                  XEvent *) {
    uif_gwindow_cb_data event{};
    event.kind = kind;
    event.detail = detail;
    event.key = key;
    event.x = x;
    event.y = y;
    event.state = state;
    return report(component, event);
}

uif_component *_uifGWindowResizeCB(uif_component *component, int width, int height, XEvent *) {
    // The record is changed before the report, so that the callback already sees the new size.
    if (auto *area = class_data_of<gwindow_data>(component)) {
        area->width = width;
        area->height = height;
    }
    return report(component, {.kind = graphics_kind::resize});
}

uif_component *_uifGWindowFocusCB(uif_component *component) {
    // In trail mode the change of focus is not reported to the application at all.
    return trail_mode() ? component : report(component, {.kind = graphics_kind::focus});
}

uif_component *_uifGWindowExposeCB(uif_component *component, XEvent *, Window window) {
    // Stored before the callback runs, so that drawing code which looks up the window gets the one
    // just exposed.
    if (auto *area = class_data_of<gwindow_data>(component)) area->window = window;
    return report(component, {.kind = graphics_kind::expose});
}
