// The application on its display: start-up, the events, the shell around the main window, and what recording and
// replay need of them.
#pragma once
#include "uif/xp_types.h"

// --- start and shell; xp/app/application.cpp ---

// Opens the display and makes the shell, not yet on the screen. Takes the options that Xt knows out of the arguments.
// 0 when the display can't be opened.
int XpInitialize(int *argc, char **argv, const char *application_class, const char *title);

// Puts the shell on the screen once the main window stands in it; the second call shows or hides it as _uif_is_mapped
// says, and answers that.
int XpRealizeTopShell();
int XpMapTopShell();
void XpRaiseTopShell();
void XpFocusTopShell();    // when it shows; a new window gets the focus from the window manager
int XpIsShellReparented(); // has a window manager put its frame around it

Display *XpGetDisplay();
XtAppContext XpgetAppContext();
Widget XpGetShellId();
Window XpGetShellWindow();
int XpGetFocusPolicy(); // 0 explicit, 1 the focus follows the pointer

// The largest window that this server can show; 0 when it has no limit of its own. Either address may be null.
int XpGetSizeLimits(unsigned short *max_width, unsigned short *max_height);
void XpSetDecPxgWorkaround();

// --- events; xp/app/events.cpp ---

// Waits for one event and works it off, with the timers that expire meanwhile.
void XpProcessUserEvent();

// Drops what the user does, and works off everything else that is pending, until each graphics window that was shown
// has also been drawn. Answers the number of events.
int XpIgnoreEvents();

// Drops the clicks that are waiting.
int XpClearEventQueue();

// For work that Return has begun: drops it where the keys that are waiting begin with it. Whoever presses it again, for
// nothing seems to happen, means the same work; what others type ahead stays.
void XpDropRepeatedReturn();

// For the callback of a button that has done its work, or means something else from now on: it doesn't take the second
// click of a double click.
void XpEndDoubleClick();

// The event whose callbacks are running; null outside of them, as in a timer.
XEvent *XpGetCurrentEvent();

void xpflush();

using xp_timeout_fn = void (*)(void *data, unsigned long *timer);
int XpAddTimeout(xp_timeout_fn function, void *data, unsigned long milliseconds);

// The modifier bits that these keys have on this keyboard, 0 for none.
int XpNumLockMask();
int XpMetaMask();
int XpAltMask();

// Sends the application a text of up to 20 bytes, which arrives in its turn among the events of the display. The second
// call waits for the next such text and works it off; 0 when none came in time.
int XpNotify(const char *text);
int XpGetNotifyEvent(unsigned long milliseconds = 60'000);

// Gives the keyboard focus back to the pointer after a replay; answers its argument.
int XpEndTrailMode(int value);

// --- replay in steps; xp/app/step_dialog.cpp ---

// Asks in a dialog what a replay that goes step by step should do next.
namespace step_choice {
enum : int { step = 1, go_on = 2, interactive = 3 };
}
int XpWaitForStepEvent();
int XpRemoveStepBox();

// --- xp/app/widget_calls.cpp ---

int XpBeep();
