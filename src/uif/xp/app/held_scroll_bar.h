// The scroll bar on which a mouse button is down. Motif's takes the keyboard of the whole display with the press, and
// gives it back with the release. When it is locked, hidden, destroyed or blocked meanwhile, the release never comes.
#pragma once
#include "uif/xp/app/motif.h"

// What is called before and after each event of the user.
void xp_note_press(const XEvent &event);
void xp_note_release(const XEvent &event);

// For the callbacks of scroll bars that go on by themselves while the button is down: looks after them whether the
// scroll bar can still be used.
void xp_check_held_scroll_bar();
