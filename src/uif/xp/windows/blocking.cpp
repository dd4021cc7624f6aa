#include "uif/xp/windows/blocking.h"

#include "uif/application.h"
#include "uif/warning.h"
#include "uif/xp/app/errors.h"
#include "uif/xp/app/events.h"
#include "uif/xp/app/widget_calls.h"
#include "uif/xp/windows/window_menu.h"
#include "uif/xp_app.h"
#include "uif/xp_controls.h"
#include "uif/xp_drawing.h"

#include <Xm/VendorS.h>

#include <algorithm>
#include <ranges>

static std::vector<xp_popup *> blocking_stack; // the topmost last
static std::vector<xp_popup *> popup_list;     // those that block nothing, in the order in which they were shown

// While a popup has the grab, Xt drops the events of all other windows. Motif's dialogs add grabs of their own when
// they show and go, and Xt takes away with a grab all that came after it: so ours is off meanwhile.
namespace {
class grab_pause {
public:
    grab_pause() {
        if (Widget top = XpGetBlockingWidget()) XpRemoveGrab(top);
    }
    ~grab_pause() {
        if (Widget top = XpGetBlockingWidget()) XpAddGrab(top, True, True);
    }
    grab_pause(const grab_pause &) = delete;
    grab_pause &operator=(const grab_pause &) = delete;
};
} // namespace

Widget XpGetBlockingWidget() {
    return blocking_stack.empty() ? nullptr : blocking_stack.back()->shell;
}

uif_component *XpGetBlockingComponent() {
    return blocking_stack.empty() ? nullptr : blocking_stack.back()->component;
}

static bool is_open(const xp_popup *popup) {
    return std::ranges::count(popup->blocking ? blocking_stack : popup_list, popup) > 0;
}

// Null when another program has the focus.
static Widget focused_shell() {
    Display *display = XpGetDisplay();
    Window window;
    int revert_to;
    XGetInputFocus(display, &window, &revert_to);
    Widget widget = XtWindowToWidget(display, window);
    while (widget && !XtIsShell(widget))
        widget = XtParent(widget);
    return widget;
}

void xp_take_focus_from_blocked() {
    Widget blocker = XpGetBlockingWidget(), focused = blocker ? focused_shell() : nullptr;
    const bool is_window = focused && XtIsSubclass(focused, vendorShellWidgetClass); // and no menu
    if (!is_window || focused == blocker) return;
    const xp_error_shield hidden_blocker(XtDisplay(blocker));
    // Window managers such as i3 pass the focus on with the time of the last event that they have seen. With a later
    // one here, X would refuse them that when the blocker closes, and the keys would go to whatever is under the mouse.
    const Time now = XtLastTimestampProcessed(XtDisplay(blocker));
    XSetInputFocus(XtDisplay(blocker), XtWindow(blocker), RevertToPointerRoot, now);
}

// --- what stands above what ---

// The window manager keeps a popup above the window that it is transient for, and many a one gives it the focus only
// when that one has it.
static Widget owner_of(const xp_popup *popup) {
    Widget owner = xp_get<Widget>(popup->shell, XmNtransientFor);
    return owner ? owner : XpGetShellId();
}

static void stand_on(const xp_popup *popup, Widget below) {
    xp_set(popup->shell, {{XmNtransientFor, below}});
}

// A popup that is only out of sight keeps its focus and its place.
static void hide(const xp_popup *popup) {
    Widget shell = popup->shell;
    if (XtIsRealized(shell)) XWithdrawWindow(XtDisplay(shell), XtWindow(shell), XScreenNumberOfScreen(XtScreen(shell)));
}

static void show(const xp_popup *popup) {
    XtManageChild(XtParent(popup->layout)); // which it is, unless it was opened while the application was hidden
    XMapWindow(XtDisplay(popup->shell), XtWindow(popup->shell));
}

// --- one popup ---

void xp_raise_popup(const xp_popup *popup) {
    if (is_open(popup) && _uif_is_mapped() && XtIsRealized(popup->shell))
        XMapRaised(XtDisplay(popup->shell), XtWindow(popup->shell));
}

// Nothing happens to one that shows, or is about to.
static void bring_back(const xp_popup *popup) {
    for (const auto *popups : {&popup_list, &blocking_stack}) {
        const auto owner = std::ranges::find(*popups, owner_of(popup), &xp_popup::shell);
        if (owner != popups->end()) bring_back(*owner);
    }
    XWindowAttributes now;
    if (popup->reparented && XGetWindowAttributes(XtDisplay(popup->shell), XtWindow(popup->shell), &now) &&
        now.map_state != IsViewable)
        xp_raise_popup(popup);
}

void XpBringBackBlocker() {
    if (!blocking_stack.empty()) bring_back(blocking_stack.back());
}

void xp_open_popup(xp_popup *popup) {
    if (is_open(popup)) return xp_raise_popup(popup);
    xp_close_menus();
    const grab_pause pause;
    popup->focus_done = popup->reparented = false;
    if (popup->blocking) {
        Widget focused = focused_shell(), below = focused ? focused : XpGetShellId();
        stand_on(popup, blocking_stack.empty() ? below : XpGetBlockingWidget());
        XtManageChild(XtParent(popup->layout));
        blocking_stack.push_back(popup);
    } else {
        if (_uif_is_mapped()) XtManageChild(XtParent(popup->layout));
        popup_list.push_back(popup);
    }
}

void xp_close_popup(xp_popup *popup) {
    std::vector<xp_popup *> &open = popup->blocking ? blocking_stack : popup_list;
    if (!is_open(popup)) {
        if (popup->blocking) uif_warning(warning_type::warning, "Lost popup from blocking list.");
        return;
    }
    // Window managers take away with a window those above it: so these go first, and come back above what is left.
    const std::vector<xp_popup *> above(std::ranges::find(blocking_stack, popup->shell, owner_of),
                                        blocking_stack.end());
    for (const xp_popup *other : std::views::reverse(above))
        hide(other);
    {
        const grab_pause pause;
        XtUnmanageChild(XtParent(popup->layout));
        std::erase(open, popup);
    }
    if (above.empty()) {
        XpRaiseCurrentBlocker(nullptr);
        return;
    }
    stand_on(above.front(), owner_of(popup));
    for (const xp_popup *other : above)
        show(other);
}

void xp_forget_popup(xp_popup *popup) {
    if (is_open(popup)) xp_close_popup(popup);
}

// --- all popups ---

int XpSetPopupCursor(int shape) {
    const Cursor cursor = XpGetCursor(shape);
    if (!cursor) return 0;
    for (const auto *popups : {&blocking_stack, &popup_list}) {
        for (xp_popup *popup : *popups) {
            const Window window = XtWindow(popup->shell);
            if (popup->cursor == cursor || !window) continue;
            XDefineCursor(XpGetDisplay(), window, cursor);
            popup->cursor = cursor;
        }
    }
    return 1;
}

int XpMapPopups(int mapped) {
    const grab_pause pause;
    std::vector<const xp_popup *> popups(popup_list.begin(), popup_list.end());
    popups.insert(popups.end(), blocking_stack.begin(), blocking_stack.end());
    if (!mapped) std::ranges::reverse(popups);
    for (const xp_popup *popup : popups)
        mapped ? show(popup) : hide(popup);
    return 1;
}

int XpRaisePopups(int raise) {
    for (const xp_popup *popup : blocking_stack)
        raise ? XpRaise(popup->shell) : XpLower(popup->shell);
    return 1;
}
