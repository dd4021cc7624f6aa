// Who has the mouse or the keyboard of the whole display for itself: the widget on which a button is down, and a list
// or an editor that is open. When it is locked, hidden, destroyed or blocked meanwhile, what the user does to end this
// never reaches it, and it is ended from here.
#pragma once
#include "uif/xp/app/motif.h"

#include <functional>

// What is called before and after each event of the user.
void xp_begin_event(const XEvent &event);
void xp_end_event(const XEvent &event);

// For the callbacks of scroll bars that go on by themselves while the button is down: looks after them whether the
// scroll bar can still be used.
void xp_check_held_input();

// Lists and editors that take the mouse say so, and how they are closed. There is one at a time, and it belongs to a
// widget that is used up to then.
void xp_note_opened(Widget owner, const std::function<void()> &close);
void xp_note_closed();
void xp_close_opened(); // whichever it is
