// The main loop. In each round a running macro does its next operation, or else a trail its next event, or else the
// user: these three never mix.
#include "uif/application.h"
#include "uif/busy.h"
#include "uif/callbacks.h"
#include "uif/commands.h"
#include "uif/component_life.h"
#include "uif/trail.h"
#include "uif/warning.h"
#include "uif/xp_app.h"

#include <cstdlib>
#include <cstring>
#include <utility>

// Both start as 0, with no replay and no stepping. Stepping is on only at 1.
static struct { int trail, step; } mode;

int uif_trail_mode() {
    return mode.trail;
}

int uif_set_trail_mode(int wanted) {
    if (wanted == 0) XpEndTrailMode(0);
    return std::exchange(mode.trail, wanted);
}

int uif_set_step_mode(int wanted) {
    if (wanted != 1) XpRemoveStepBox();
    return std::exchange(mode.step, wanted);
}

int uif_trail_version() {
    const char *const version = std::getenv("UIF_TRAIL_VERSION");
    if (!version) return uif_refused;
    // Only the exact text "2" chooses version 2; another value that is set gives 3.
    return std::strcmp(version, "2") == 0 ? 2 : 3;
}

int uif_play_trail_file(const wchar_t *name) {
    return mode.trail ? 4 : uif_set_trail_file(name, uif_application_name(), uif_trail_version());
}

static void ignore_user(const char *complaint) {
    constexpr int many = 1000;
    // The user's events are dropped in either case; their number is reported only from 1001 on.
    const int events = XpIgnoreEvents();
    if (events > many) uif_warning(warning_type::message, complaint, events);
}

static void do_macro_operation() {
    _uif_do_macro_operation();
    ignore_user("Processed %d events after doing macro event.");
}

static void ask_for_step() {
    // Other choices leave the step mode on, so the next event asks again. The interactive choice
    // also ends the replay, though the event asked about hasn't been done.
    switch (XpWaitForStepEvent()) {
    case step_choice::go_on:
        uif_set_step_mode(0);
        break;
    case step_choice::interactive:
        uif_set_step_mode(0);
        mode.trail = 0;
    }
}

static void do_trail_event() {
    if (mode.step == 1)
        ask_for_step();
    else
        ignore_user("Processed %d events before doing trail event.");
    // The mode is looked at again, since ask_for_step may just have ended the replay; the event is
    // then left out and the next round goes to the user.
    if (mode.trail) uif_do_trail_event();
}

void uif_main_loop() {
    if (!is_uif_application()) uif_warning(warning_type::trace, "Error initializing application");
    if (!XpGetDisplay()) std::exit(2); // nothing would ever happen
    // Both lists are worked off once, before a macro, a trail or the user gets a turn.
    _uif_process_navigate_list();
    uif_process_create_list();
    uif_thaw(1);
    for (;;) {
        if (_uif_is_macro_running())
            do_macro_operation();
        else if (mode.trail)
            do_trail_event();
        else
            XpProcessUserEvent();
    }
}
