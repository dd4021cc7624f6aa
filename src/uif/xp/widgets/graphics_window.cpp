// The area in which an application draws, and what the user does there.
#include "uif/application.h"
#include "uif/attribute_values.h"
#include "uif/class_operations.h"
#include "uif/components.h"
#include "uif/components/component_watch.h"
#include "uif/xp/app/actions.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp_classes.h"
#include "uif/xp_controls.h"

#include <X11/keysym.h>
#include <Xm/DrawingA.h>

#include <algorithm>
#include <span>
#include <vector>

// Shown, but not yet drawn by the application.
static std::vector<Widget> undrawn;

// Counts the windows whose first expose is still awaited: XpGWindowManage adds one, and its
// expose, unmanaging or destruction takes it off.
int get_gwindow_ignore() {
    return static_cast<int>(undrawn.size());
}

static void forget_undrawn(Widget window, XtPointer, XtPointer) {
    std::erase(undrawn, window);
}

// --- what happens in the area ---

static void resized(Widget window, XtPointer component, XEvent *event, Boolean *) {
    _uifGWindowResizeCB(static_cast<uif_component *>(component), xp_get<Dimension>(window, XmNwidth),
                        xp_get<Dimension>(window, XmNheight), event);
}

// The application draws the whole area, so the last of the parts that have to be drawn counts.
static void exposed(Widget window, XtPointer component, XEvent *event, Boolean *) {
    if (event->xexpose.count > 0) return;
    // Before the call, so the window no longer counts as undrawn while the application draws.
    std::erase(undrawn, window);
    _uifGWindowExposeCB(static_cast<uif_component *>(component), event, event->xexpose.window);
}

namespace {
struct user_input {
    int kind, button = 0, key = 0;
};

// The event is a copy because XLookupString takes one that isn't const. A small a gives 97,
// Control with it gives 1, and a key without a character, such as F1, gives its keysym. The
// unsigned char keeps letters above 127 from turning negative.
int key_of(XKeyEvent event) {
    char letter;
    KeySym symbol;
    const bool is_letter = XLookupString(&event, &letter, 1, &symbol, nullptr) == 1;
    return is_letter ? static_cast<unsigned char>(letter) : static_cast<int>(symbol);
}

int pressed_button(unsigned button) {
    // Buttons 1, 2 and 3 become 1, 2 and 4; others, the wheel among them, become 0.
    return button >= Button1 && button <= Button3 ? 1 << (button - Button1) : 0;
}

int held_button(unsigned state) {
    // The same values as in pressed_button, but for one button: with the first and third held, the
    // third wins and the result is 4.
    return state & Button3Mask ? 4 : state & Button2Mask ? 2 : state & Button1Mask ? 1 : 0;
}

user_input input_of(const XEvent &event) {
    switch (event.type) {
    case KeyPress:
        return {.kind = graphics_kind::key_press, .key = key_of(event.xkey)};
    case KeyRelease:
        return {.kind = graphics_kind::key_release, .key = key_of(event.xkey)};
    case ButtonPress:
        return {graphics_kind::button_press, pressed_button(event.xbutton.button)};
    case ButtonRelease:
        return {graphics_kind::button_release, pressed_button(event.xbutton.button)};
    // Of the events that used is registered for, motion is left. A held button makes it a drag.
    default:
        const int held = held_button(event.xmotion.state);
        return {held ? graphics_kind::drag : graphics_kind::motion, held};
    }
}

int modifiers_of(unsigned state) {
    // These bits lie above those of the buttons: Shift with Control gives 24.
    return (state & ShiftMask ? 8 : 0) + (state & ControlMask ? 16 : 0) + (state & LockMask ? 32 : 0);
}
} // namespace

// --- scrolling ---

static bool is_wheel(const XEvent &event) {
    return (event.type == ButtonPress || event.type == ButtonRelease) &&
           (event.xbutton.button == Button4 || event.xbutton.button == Button5);
}

static bool is_scroll_key(XEvent &event) {
    if (event.type != KeyPress && event.type != KeyRelease) return false;
    // Index 0 is the key without Shift, so Shift doesn't change the answer.
    const KeySym key = XLookupKeysym(&event.xkey, 0);
    return key == XK_Prior || key == XK_Next || key == XK_Up || key == XK_Down || key == XK_Home || key == XK_End;
}

static Widget scrollbar_beside(const uif_component *area) {
    if (area->parent)
        for (const uif_component *sibling : children_of(area->parent))
            if (sibling->class_id == component_class::scrollbar && sibling->gdata) return sibling->gdata->widget;
    return nullptr;
}

// What scrolls goes to the scroll bar beside the area, which answers as if it had the focus. A turn of the wheel is a
// few lines. False when there is nothing to scroll.
static bool scrolls(uif_component *area, const XEvent &event) {
    constexpr int lines_of_wheel = 12;
    XEvent forwarded = event;
    if (!is_wheel(event) && !is_scroll_key(forwarded)) return false;
    const Widget scrollbar = scrollbar_beside(area);
    // With no scroll bar the event goes on to the application as ordinary input, where a turn of
    // the wheel arrives as button 0. One that isn't realized has no window to forward to.
    if (!scrollbar || !XtIsRealized(scrollbar)) return false;
    if (event.type == KeyRelease || event.type == ButtonRelease) return true; // like the press, not for the area
    // The copy names the scroll bar's window, so that it passes for an event of the bar itself.
    forwarded.xany.window = XtWindow(scrollbar);
    if (!is_wheel(event)) {
        XtDispatchEventToWidget(scrollbar, &forwarded);
        return true;
    }
    // Motif's action moves by one increment, so this is made twelve times as large for the call:
    // with an increment of 1 the bar moves by 12. It is put back unless a callback of the action
    // destroyed the bar.
    const int increment = xp_get<int>(scrollbar, XmNincrement);
    xp_set(scrollbar, {{XmNincrement, increment * lines_of_wheel}});
    // To Motif's increment actions 0 means up or down, and 1 would mean left or right. It is an
    // array because a String points to characters that aren't const.
    char along_it[] = "0";
    String parameters[] = {along_it};
    XtCallActionProc(scrollbar, event.xbutton.button == Button4 ? "IncrementUpOrLeft" : "IncrementDownOrRight",
                     &forwarded, parameters, 1);
    if (!xp_is_going(scrollbar)) xp_set(scrollbar, {{XmNincrement, increment}});
    return true;
}

static void used(Widget window, XtPointer component, XEvent *event, Boolean *) {
    if (uif_trail_mode()) return;
    // Before the focus is touched, so turning the wheel over the area leaves the focus where it
    // is.
    if (scrolls(static_cast<uif_component *>(component), *event)) return;
    if (event->type == ButtonPress) {
        const component_watch area(static_cast<uif_component *>(component));
        GrabClientFocus(window, nullptr, nullptr, nullptr);
        XmProcessTraversal(window, XmTRAVERSE_CURRENT);
        if (!area) return; // the application, told of this, has closed the window
    }
    const auto [kind, button, key] = input_of(*event);
    // Keys, buttons and motions have their place and state in common.
    const XKeyEvent &place = event->xkey;
    _uifGWindowInputCB(static_cast<uif_component *>(component), kind, button, key, place.x, place.y,
                       modifiers_of(place.state), event);
}

// --- the widget ---

Widget XpCreateGWindow(Widget parent, const char *name, uif_component *component, int width, int height) {
    Widget window = xp_arguments({{XmNuserData, component},
                                  {XmNwidth, width},
                                  {XmNheight, height},
                                  {XmNnavigationType, XmTAB_GROUP},
                                  {XmNtraversalOn, True}})
                        .create(XmCreateDrawingArea, parent, name);
    constexpr EventMask input =
        KeyPressMask | KeyReleaseMask | ButtonPressMask | ButtonReleaseMask | PointerMotionMask | ButtonMotionMask;
    // StructureNotifyMask also brings moves and mapping, so resized reads the size from the widget
    // and not from the event.
    XtAddEventHandler(window, StructureNotifyMask, False, resized, component);
    XtAddEventHandler(window, ExposureMask, False, exposed, component);
    XtAddEventHandler(window, input, False, used, component);
    XtAddCallback(window, XmNdestroyCallback, forget_undrawn, nullptr);
    return window;
}

int XpGWindowModify(uif_component *component, Widget window, uif_attr *attributes, int n) {
    return Xp_standard_modify(component, window, attributes, n);
}

int XpGWindowManage(Widget window) {
    // Entered before it is managed, as the expose that takes it off comes later, and just once, so
    // that managing it again doesn't count double.
    if (!std::ranges::count(undrawn, window)) undrawn.push_back(window);
    return XpManage(window);
}

int XpGWindowUnmanage(Widget window) {
    // A hidden window may get no expose, and would stay in the count.
    std::erase(undrawn, window);
    return XpUnmanage(window);
}

// It goes with its window.
int XpGWindowDestroy(Widget) {
    return 1;
}

Widget XpGWindowSetSize(Widget window, Widget top, int width, int height) {
    // The parent of top is made resizable just for this change. When top is null or not managed,
    // the size is simply set.
    const bool shown = top && XtIsManaged(top);
    if (shown) xp_set(XtParent(top), {{XmNresizable, True}});
    xp_set(window, {{XmNwidth, width}, {XmNheight, height}});
    if (shown) xp_set(XtParent(top), {{XmNresizable, False}});
    return window;
}

uif_component *XpGWindowUserData(Widget window) {
    return xp_user_data<uif_component>(window);
}
