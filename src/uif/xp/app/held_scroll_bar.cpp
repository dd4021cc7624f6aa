#include "uif/xp/app/held_scroll_bar.h"

#include "uif/xp/app/widget_link.h"
#include "uif/xp_app.h"
#include "uif/xp_windows.h"

#include <Xm/ScrollBar.h>

static struct {
    bool is_held = false;
    xp_widget_link bar; // null when it has been destroyed
} held;

static void hold(Widget bar) {
    held.is_held = bar != nullptr;
    held.bar = bar;
}

static bool gets_release(Widget bar) {
    if (xp_is_going(bar) || !XtIsSensitive(bar)) return false;
    Widget blocker = XpGetBlockingWidget(), around = bar;
    for (; !XtIsShell(around); around = XtParent(around))
        if (!XtIsManaged(around) || !xp_get<Boolean>(around, XmNmappedWhenManaged)) return false;
    return !blocker || around == blocker;
}

static void release(Widget bar, Time now) {
    XEvent event{};
    event.xbutton.type = ButtonRelease;
    event.xbutton.display = XtDisplay(bar);
    event.xbutton.window = XtWindow(bar);
    event.xbutton.time = now;
    XtCallActionProc(bar, "Release", &event, nullptr, 0);
}

static void free_keyboard() {
    if (!held.is_held || (held.bar && gets_release(held.bar))) return;
    const Time now = XtLastTimestampProcessed(XpGetDisplay());
    Widget bar = held.bar;
    hold(nullptr);
    if (bar && !xp_is_going(bar))
        release(bar, now);
    else
        XtUngrabKeyboard(XpGetShellId(), now); // Xt goes on to keep it for the widget that is gone
}

void xp_note_press(const XEvent &event) {
    if (event.type != ButtonPress) return;
    Widget pressed = XtWindowToWidget(event.xany.display, event.xany.window);
    hold(pressed && XtIsSubclass(pressed, xmScrollBarWidgetClass) ? pressed : nullptr);
}

void xp_note_release(const XEvent &event) {
    free_keyboard();
    if (event.type == ButtonRelease) hold(nullptr);
}

void xp_check_held_scroll_bar() {
    const auto check = [](XtPointer, XtIntervalId *) { free_keyboard(); };
    if (held.is_held) XtAppAddTimeOut(XpgetAppContext(), 0, check, nullptr);
}
