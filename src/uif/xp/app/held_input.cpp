#include "uif/xp/app/held_input.h"

#include "uif/application.h"
#include "uif/xp/app/rubber_band.h"
#include "uif/xp/app/widget_link.h"
#include "uif/xp_app.h"
#include "uif/xp_windows.h"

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

// Motif's scroll bars take the keyboard with the press, and give it back with the release.
static void release_scroll_bar(Widget bar) {
    const Time now = XtLastTimestampProcessed(XpGetDisplay());
    if (!bar || xp_is_going(bar)) {
        XtUngrabKeyboard(XpGetShellId(), now); // Xt goes on to keep it for the widget that is gone
        return;
    }
    XEvent event{};
    event.xbutton.type = ButtonRelease;
    event.xbutton.display = XtDisplay(bar);
    event.xbutton.window = XtWindow(bar);
    event.xbutton.time = now;
    XtCallActionProc(bar, "Release", &event, nullptr, 0);
}

static void end_press() {
    Widget widget = held.widget;
    const bool is_scroll_bar = held.is_scroll_bar;
    hold(nullptr);
    XpEndClientRb(); // which would lie over all windows
    if (is_scroll_bar) release_scroll_bar(widget);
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
