/*
 * Switches the cursors of the main window and the popups together between busy and normal, and
 * keeps one flag that tells whether callbacks ran.
 */
#include "uif/busy.h"

#include "uif/calls.h"
#include "uif/xp.h"

namespace {

// Most programs never ask whether callbacks ran.
struct {
    bool registered;
    int value;
} callbacks_ran;

void show_cursor(int shape) {
    XpSetMainCursor(shape);
    XpSetPopupCursor(shape);
}

} // namespace

void uif_freeze() {
    show_cursor(cursor_shape::busy);
    // Sends the new cursor out before the long work starts.
    uif_flush();
}

void uif_thaw(int drop_input) {
    if (drop_input) XpClearEventQueue();
    show_cursor(cursor_shape::normal);
}

void _uif_beep() {
    XpBeep();
}

int uif_register_action_flag() {
    callbacks_ran.registered = true;
    return 0;
}

// Reading leaves the flag set until it is cleared; before registration both operations are
// refused.
int uif_manage_action_flag(int operation, int index) {
    if (!callbacks_ran.registered || index != 0) return uif_refused;
    if (operation == action_flag::read) return callbacks_ran.value;
    if (operation != action_flag::clear) return uif_refused;
    callbacks_ran.value = 0;
    return 0;
}

void _uif_set_action_flags() {
    if (callbacks_ran.registered) callbacks_ran.value = 1;
}

int uif_can_use_japanese() {
    return 1;
}
