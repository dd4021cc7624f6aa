#include "uif/xp/app/events.h"

#include "base/language.h"
#include "uif/application.h"
#include "uif/class_operations.h"
#include "uif/components/postponed_work.h"
#include "uif/xp/app/errors.h"
#include "uif/xp/app/held_input.h"
#include "uif/xp/app/key_filters.h"
#include "uif/xp/app/rubber_band.h"
#include "uif/xp/app/widget_calls.h"
#include "uif/xp_app.h"
#include "uif/xp_controls.h"
#include "uif/xp_drawing.h"
#include "uif/xp_windows.h"

#include <X11/XKBlib.h>
#include <X11/keysym.h>
#include <Xm/DialogS.h>
#include <Xm/MenuShell.h>
#include <Xm/MwmUtil.h>
#include <Xm/PushB.h>
#include <Xm/ToggleB.h>
#include <Xm/VendorS.h>

#include <algorithm>
#include <bitset>
#include <cstring>
#include <memory>
#include <optional>
#include <string>
#include <utility>

namespace {
XEvent *current_event;

std::optional<xp_keyboard> keyboard_as_read;
const xp_keyboard &keyboard() {
    if (!keyboard_as_read) keyboard_as_read = xp_read_keyboard(XpGetDisplay());
    return *keyboard_as_read;
}

// Where Motif waits for short-cuts and for the key of the menu bar: right below the shell.
Window menu_key_window() {
    Widget widget = XpGetMainWindow();
    while (widget && XtParent(widget) != XpGetShellId())
        widget = XtParent(widget);
    return XpGetWindow(widget);
}

// Motif's key for the menu bar. It goes to the shell, whose widget has the focus, and names the main window.
void press_menu_key(const XKeyEvent &alt) {
    XEvent event{};
    event.xkey = alt;
    event.xkey.keycode = XKeysymToKeycode(alt.display, XK_F10);
    event.xkey.state = 0;
    event.xkey.window = menu_key_window();
    event.type = KeyPress;
    XSendEvent(alt.display, XpGetShellWindow(), True, KeyPressMask, &event);
    event.type = KeyRelease;
    XSendEvent(alt.display, XpGetShellWindow(), True, KeyReleaseMask, &event);
}

bool menu_key_armed; // Alt is down, and nothing else has happened since

// A key that is held repeats itself: X lets it go and presses it again at the same moment.
bool is_repeated(const XKeyEvent &release) {
    XSync(release.display, False); // then both have arrived
    if (XEventsQueued(release.display, QueuedAlready) == 0) return false;
    XEvent next;
    XPeekEvent(release.display, &next);
    return next.type == KeyPress && next.xkey.keycode == release.keycode && next.xkey.time == release.time;
}

std::bitset<256> held_with_alt; // the codes of keys that went down while Alt was

// Motif opens a menu when its letter is let go, and many people let go Alt first. So the letter keeps the Alt of its
// press until it really comes up, and Motif hears of Alt at no other release.
void keep_alt(XKeyEvent &event) {
    static unsigned repeated; // the code whose next press is none
    const unsigned code = event.keycode & 0xff, alt = keyboard().alt;
    if (event.type == KeyPress && std::exchange(repeated, 0) != code) held_with_alt[code] = event.state & alt;
    if (!held_with_alt[code]) return;
    event.state |= alt;
    if (event.type == KeyRelease && is_repeated(event)) {
        repeated = code;
        event.state &= ~alt;
    }
}

void filter_key(XKeyEvent &event) {
    keep_alt(event);
    const bool japanese = get_language() == language_japanese;
    const KeySym key = XkbKeycodeToKeysym(event.display, static_cast<KeyCode>(event.keycode), 0, 0);
    if (!japanese && !XpClientInDrag() && xp_alt_to_menu_key(event.type, key, menu_key_armed)) press_menu_key(event);

    const Window main = XpGetBlockingWidget() ? 0 : menu_key_window();
    xp_filter_key(event, keyboard(), {XpServerType(event.display), japanese, main});
}

// Window managers also give the focus to windows that are blocked: when they are clicked, when they come back, and when
// a popup above them has gone, which may be while the manager holds the keys that closed it.
void pass_focus_on(const XFocusChangeEvent &event) {
    Widget blocker = XpGetBlockingWidget(), focused = XtWindowToWidget(event.display, event.window);
    if (!blocker || !focused || focused == blocker || event.mode == NotifyGrab || event.mode == NotifyUngrab ||
        !XtIsSubclass(focused, vendorShellWidgetClass))
        return;
    const xp_error_shield hidden_blocker(event.display); // which can't have the focus, and may be hidden at any moment
    XSetInputFocus(event.display, XtWindow(blocker), RevertToPointerRoot, CurrentTime);
}

void xp_filter_user_event(XEvent &event) {
    switch (event.type) {
    case KeyPress:
    case KeyRelease:
        filter_key(event.xkey);
        break;
    case ButtonPress:
        menu_key_armed = false;
        XpRaiseCurrentBlocker(&event.xbutton.window);
        XpBringBackBlocker();
        break;
    case FocusIn:
        pass_focus_on(event.xfocus);
        break;
    case FocusOut:
        menu_key_armed = false;
        if (event.xfocus.mode == NotifyNormal || event.xfocus.mode == NotifyWhileGrabbed) held_with_alt.reset();
        break;
    case MappingNotify:
        keyboard_as_read.reset();
        break;
    }
}
} // namespace

int XpNumLockMask() {
    return static_cast<int>(keyboard().num_lock);
}
int XpAltMask() {
    return static_cast<int>(keyboard().alt);
}
int XpMetaMask() {
    return static_cast<int>(keyboard().meta);
}

// --- double clicks on buttons ---

namespace {
struct {
    std::string place; // the names of the widget and of all that it stands in; empty for none
    Time time;
    int x, y; // on the screen
} last_click;

// A button is still the same when its callback has made the window anew.
std::string place_of(Widget widget) {
    std::string names;
    for (; widget; widget = XtParent(widget))
        names += '/' + std::string(XtName(widget));
    return names;
}

// Entries of menus don't count: they come up to be clicked.
bool is_button(Widget widget) {
    if (!widget || (!XmIsPushButton(widget) && !XmIsToggleButton(widget))) return false;
    while (!XtIsShell(widget))
        widget = XtParent(widget);
    return !XmIsMenuShell(widget);
}

// Was the last click on this button, or beside it on the ground where it stands?
bool was_aimed_at(const std::string &button) {
    return !last_click.place.empty() && button.ends_with(last_click.place);
}

bool is_second_click(const XButtonEvent &click) {
    return xp_is_double_click(last_click.time, click.time) &&
           xp_is_still(click.x_root - last_click.x, click.y_root - last_click.y);
}

// Whoever double-clicks a button means that button, and not the one that the first click has put into its place.
bool is_left_over(const XEvent &event) {
    static bool drops_release;
    const XButtonEvent &click = event.xbutton;
    if ((event.type != ButtonPress && event.type != ButtonRelease) || click.button != Button1) return false;
    if (event.type == ButtonRelease) return std::exchange(drops_release, false);
    Widget widget = XtWindowToWidget(click.display, click.window);
    if (widget && !xp_is_over(widget, click.x_root, click.y_root)) { // it only closes an open list, which has the mouse
        last_click = {};
        return drops_release = false;
    }
    const std::string place = place_of(widget);
    drops_release = is_button(widget) && !was_aimed_at(place) && is_second_click(click);
    if (!drops_release) last_click = {place, click.time, click.x_root, click.y_root};
    return drops_release;
}
} // namespace

// A key, or the frame's button, may have done the same: then the last click was another matter.
void XpEndDoubleClick() {
    if (current_event && current_event->type == ButtonRelease) last_click.place.clear();
}

// --- one event after the other ---

XEvent *XpGetCurrentEvent() {
    return current_event;
}

void XpProcessUserEvent() {
    do_postponed_work();
    XEvent event;
    XtAppNextEvent(XpgetAppContext(), &event);
    xp_filter_user_event(event);
    if (is_left_over(event)) {
        XAllowEvents(event.xany.display, SyncPointer, CurrentTime); // an open menu stops the mouse at each click
        return;
    }

    struct current { // a callback may work off further events
        XEvent *outer;
        ~current() { current_event = outer; }
    } scope{std::exchange(current_event, &event)};
    xp_begin_event(event);
    if (!XtDispatchEvent(&event)) _uif_gframe_dispatch_event(event.xany.window, &event);
    xp_end_event(event);
}

// --- timers ---

// A timer may close a window while one of Motif's functions works with it. Xt keeps widgets that long only when it
// dispatches an event, so each timer runs as the work of an event of its own.
namespace {
struct timer {
    xp_timeout_fn function;
    void *data;
};
timer *due;

void run_due_timer(Widget, XtPointer, XEvent *, Boolean *) {
    unsigned long id = 0;
    if (const timer *now = std::exchange(due, nullptr)) now->function(now->data, &id);
}

void expire(XtPointer data, XtIntervalId *) {
    const std::unique_ptr<timer> expired(static_cast<timer *>(data));
    due = expired.get();
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.display = XpGetDisplay();
    event.xclient.window = XpGetShellWindow();
    XtAddEventHandler(XpGetShellId(), NoEventMask, True, run_due_timer, nullptr); // once, however often it is added
    XtDispatchEvent(&event);
    run_due_timer(nullptr, nullptr, nullptr, nullptr); // without a window the shell gets no events
}
} // namespace

int XpAddTimeout(xp_timeout_fn function, void *data, unsigned long milliseconds) {
    XtAppAddTimeOut(XpgetAppContext(), milliseconds, expire, new timer{function, data});
    return 1;
}

void xpflush() {
    if (Display *display = XpGetDisplay()) XFlush(display);
}

int XpClearEventQueue() {
    Display *display = XpGetDisplay();
    constexpr long clicks = ButtonPressMask | ButtonReleaseMask;
    XEvent event;
    std::optional<XEvent> release; // of a button that is down now
    bool pressed = false;
    while (XCheckMaskEvent(display, clicks, &event)) {
        pressed |= event.type == ButtonPress;
        if (!pressed) release = event;
    }
    if (release) XPutBackEvent(display, &*release);
    return 1;
}

void XpDropRepeatedReturn() {
    Display *display = XpGetDisplay();
    XEvent event;
    while (XCheckMaskEvent(display, KeyPressMask | KeyReleaseMask, &event)) {
        if (XkbKeycodeToKeysym(display, static_cast<KeyCode>(event.xkey.keycode), 0, 0) == XK_Return) continue;
        XPutBackEvent(display, &event);
        return;
    }
}

// --- events without the user ---

namespace {
// Ends the wait for an event after a time: the queue gets one that nobody takes.
class deadline {
public:
    explicit deadline(unsigned long milliseconds)
        : timer(XtAppAddTimeOut(XpgetAppContext(), milliseconds, expire, this)) {}
    ~deadline() {
        if (!over) XtRemoveTimeOut(timer);
    }
    deadline(const deadline &) = delete;
    deadline &operator=(const deadline &) = delete;
    bool is_over() const { return over; }

private:
    static void expire(XtPointer self, XtIntervalId *) {
        static_cast<deadline *>(self)->over = true;
        XEvent nothing{};
        nothing.type = ClientMessage;
        nothing.xclient.display = XpGetDisplay();
        XPutBackEvent(XpGetDisplay(), &nothing);
    }
    XtIntervalId timer;
    bool over = false;
};

bool is_notify(const XEvent &event) {
    return event.type == ClientMessage && event.xclient.message_type && event.xclient.message_type == xp_notify_atom();
}

// What the windows need to be drawn, at their place and in their frame.
bool shows_windows(const XEvent &event) {
    switch (event.type) {
    case Expose:
    case CreateNotify:
    case MapNotify:
    case ReparentNotify:
    case ConfigureNotify:
    case MappingNotify:
        return true;
    default:
        return false;
    }
}
} // namespace

int xp_take_events(const std::vector<Window> &windows, const std::function<bool()> &done) {
    do_postponed_work();
    int taken = 0;
    while (XtAppPending(XpgetAppContext()) & XtIMXEvent || !done()) {
        XEvent event;
        XtAppNextEvent(XpgetAppContext(), &event);
        taken++;
        if (shows_windows(event) || is_notify(event) || std::ranges::count(windows, event.xany.window))
            XtDispatchEvent(&event);
    }
    return taken;
}

int XpIgnoreEvents() {
    // A window that others cover is never drawn. It is waited for once.
    static int never_drawn;
    never_drawn = std::min(never_drawn, get_gwindow_ignore());
    const bool visible = _uif_is_mapped() && !_uif_get_iconic();
    if (!visible || get_gwindow_ignore() == never_drawn) return xp_take_events({}, [] { return true; });

    deadline second(1000);
    const int taken = xp_take_events({}, [&] { return second.is_over() || get_gwindow_ignore() <= never_drawn; });
    never_drawn = get_gwindow_ignore();
    return taken;
}

int XpNotify(const char *text) {
    if (!xp_notify_atom()) return 0;
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.display = XpGetDisplay();
    event.xclient.window = XpGetShellWindow();
    event.xclient.message_type = xp_notify_atom();
    event.xclient.format = 8;
    std::strncpy(event.xclient.data.b, text, sizeof event.xclient.data.b);
    XSendEvent(XpGetDisplay(), XpGetShellWindow(), True, NoEventMask, &event);
    XFlush(XpGetDisplay());
    return 1;
}

int XpGetNotifyEvent(unsigned long milliseconds) {
    do_postponed_work();
    deadline end(milliseconds);
    while (!end.is_over()) {
        XEvent event;
        XtAppNextEvent(XpgetAppContext(), &event);
        const bool arrived = is_notify(event);
        if (arrived || (shows_windows(event) && event.type != MapNotify)) XtDispatchEvent(&event);
        if (arrived) return 1;
    }
    return 0;
}

int XpEndTrailMode(int value) {
    Display *display = XpGetDisplay();
    Window focus;
    int revert_to;
    XGetInputFocus(display, &focus, &revert_to);
    if (focus > PointerRoot && XtWindowToWidget(display, focus))
        XSetInputFocus(display, PointerRoot, revert_to, CurrentTime);
    return value;
}

// --- clicks beside a blocking popup ---

bool xp_clicks_cover_popups(int server_type, bool motif_window_manager) {
    return server_type == server::sun && !motif_window_manager;
}

static bool is_in_dialog(Window window) {
    Widget widget = XtWindowToWidget(XpGetDisplay(), window);
    while (widget && !XtIsSubclass(widget, xmDialogShellWidgetClass))
        widget = XtParent(widget);
    return widget != nullptr;
}

int XpRaiseCurrentBlocker(const Window *clicked) {
    Widget blocker = XpGetBlockingWidget();
    if (!blocker) return 0;
    static const bool covers = xp_clicks_cover_popups(XpServerType(XpGetDisplay()), XmIsMotifWMRunning(XpGetShellId()));
    if (!covers) return 0;
    if (clicked && (!XtWindowToWidget(XpGetDisplay(), *clicked) || is_in_dialog(*clicked))) return 0;
    XpRaise(blocker);
    return 1;
}
