// A dialog in a window of its own.
#pragma once
#include "uif/xp/app/motif.h"
#include "uif/xp_windows.h"

// The user data of the popup's "main_layout" form.
struct xp_popup {
    std::string name;
    Widget shell = nullptr;
    Widget layout = nullptr; // stands for the popup
    bool blocking = true;
    xp_popup *next = nullptr; // the popup below this one on the blocking stack
    uif_component *component = nullptr;
    Widget focus_widget = nullptr;
    bool focus_done = false; // this and the next begin anew whenever the popup is shown
    bool reparented = false;
    std::string position = "+0+0"; // as Xt's geometry
    Cursor cursor = 0;
    bool has_cancel = false;
};
