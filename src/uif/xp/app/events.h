// The events of the display between the queue and the widgets.
#pragma once
#include "uif/xp/app/motif.h"

#include <functional>
#include <vector>

// Works off what is pending, and waits for more until done says so. Of what the user does, only that counts which goes
// to one of the windows; the rest is dropped. Answers the number of events.
int xp_take_events(const std::vector<Window> &windows, const std::function<bool()> &done);

// Brings the blocking popup back above the window that was clicked (null for any), where the window manager leaves it
// below: on Sun's servers, unless Motif's own runs there. 0 when there is nothing to do.
int XpRaiseCurrentBlocker(const Window *clicked);
bool xp_clicks_cover_popups(int server_type, bool motif_window_manager);

// --- application.cpp ---

Atom xp_notify_atom(); // the type of the texts that XpNotify sends
