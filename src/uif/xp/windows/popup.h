// A dialog in a window of its own.
#pragma once
#include "uif/xp/app/motif.h"
#include "uif/xp_windows.h"

// The user data of the popup's "main_layout" form.
struct xp_popup {
    char *name;
    Widget shell;
    Widget layout; // stands for the popup
    int blocking;
    xp_popup *next; // the popup below this one on the blocking stack
    uif_component *component;
    Widget focus_widget;
    int focus_done; // this and the next begin at 0 whenever the popup is shown
    int reparented;
    char *position; // as Xt's geometry
    Cursor cursor;
    int has_cancel;
};
