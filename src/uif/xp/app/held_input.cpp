#include "uif/xp/app/held_input.h"

#include "uif/application.h"
#include "uif/xp/app/rubber_band.h"
#include "uif/xp/app/widget_link.h"
#include "uif/xp_app.h"
#include "uif/xp_windows.h"

#include <Xm/List.h>
#include <Xm/ScrollBar.h>

#include <utility>

static bool is_usable(Widget widget) {
    if (!widget || xp_is_going(widget) || !XtIsSensitive(widget)) return false;
    Widget around = widget;
    for (; !XtIsShell(around); around = XtParent(around))
        if (!XtIsManaged(around) || !xp_get<Boolean>(around, XmNmappedWhenManaged)) return false;
    // A popup that blocks the others also shows while the application is hidden.
    Widget blocker = XpGetBlockingWidget();
    return blocker ? around == blocker : _uif_is_mapped();
}

// --- the widget on which a button is down ---

static struct {
    bool is_held = false;
    bool is_scroll_bar;
    xp_widget_link widget; // null when it has been destroyed
} held;

static void hold(Widget widget) {
    held.is_held = widget != nullptr;
    held.is_scroll_bar = widget && XtIsSubclass(widget, xmScrollBarWidgetClass);
    held.widget = widget;
}

static void release(Widget widget, const char *action) {
    XEvent event{};
    event.xbutton.type = ButtonRelease;
    event.xbutton.display = XtDisplay(widget);
    event.xbutton.window = XtWindow(widget);
    event.xbutton.time = XtLastTimestampProcessed(XtDisplay(widget));
    XtCallActionProc(widget, action, &event, nullptr, 0);
}

// Motif's scroll bars take the keyboard with the press, and give it back with the release.
static void release_scroll_bar(Widget bar) {
    if (bar && !xp_is_going(bar)) return release(bar, "Release");
    // Xt goes on to keep it for the widget that is gone.
    XtUngrabKeyboard(XpGetShellId(), XtLastTimestampProcessed(XpGetDisplay()));
}

// A list that selects while the button is down would go on to follow the mouse. Others select with the release.
static void release_list(Widget list) {
    if (!list || xp_is_going(list) || !XtIsSubclass(list, xmListWidgetClass)) return;
    if (!xp_get<Boolean>(list, XmNautomaticSelection)) return;
    release(list, "ListEndSelect");
    const int *const selected = xp_get<int *>(list, XmNselectedPositions);
    if (selected) XmListSetKbdItemPos(list, *selected); // where the keys go on
}

static void end_press() {
    Widget widget = held.widget;
    const bool is_scroll_bar = held.is_scroll_bar;
    hold(nullptr);
    XpEndClientRb(); // which would lie over all windows
    is_scroll_bar ? release_scroll_bar(widget) : release_list(widget);
}

static void end_lost_press() {
    if (held.is_held && !is_usable(held.widget)) end_press();
}

static bool is_last_release(const XButtonEvent &event) {
    constexpr unsigned all = Button1Mask | Button2Mask | Button3Mask | Button4Mask | Button5Mask;
    const unsigned released = Button1Mask << (event.button - Button1);
    return !(event.state & all & ~released);
}

static Widget receiver_of(const XEvent &event) {
    return XtWindowToWidget(event.xany.display, event.xany.window);
}

// --- what is open ---

static struct {
    std::function<void()> close;
    xp_widget_link owner;
} opened;

void xp_note_opened(Widget owner, const std::function<void()> &close) {
    opened.close = close;
    opened.owner = owner;
}

void xp_note_closed() {
    xp_note_opened(nullptr, nullptr);
}

void xp_close_opened() {
    const std::function<void()> close = opened.owner ? opened.close : nullptr;
    xp_note_closed();
    if (close) close();
}

// --- events ---

static void end_what_is_lost() {
    end_lost_press();
    if (opened.close && !is_usable(opened.owner)) xp_close_opened();
}

void xp_begin_event(const XEvent &event) {
    end_what_is_lost();
    if (event.type == ButtonPress) hold(receiver_of(event));
}

void xp_end_event(const XEvent &event) {
    end_what_is_lost();
    if (event.type != ButtonRelease) return;
    if (held.is_held && receiver_of(event) != held.widget) end_press(); // a menu has opened, and got it
    if (!is_last_release(event.xbutton)) return;
    XpEndClientRb();
    hold(nullptr);
}

void xp_check_held_input() {
    const auto check = [](XtPointer, XtIntervalId *) { end_lost_press(); };
    if (held.is_held) XtAppAddTimeOut(XpgetAppContext(), 0, check, nullptr);
}
