// A dialog in a window of its own.
#pragma once
#include "uif/xp/app/motif.h"
#include "uif/xp/app/widget_link.h"
#include "uif/xp_windows.h"

#include <vector>

// A standard button, and the invisible widget on which it hangs.
struct xp_popup_button {
    Widget button = nullptr, anchor = nullptr;
};

// The user data of the popup's "main_layout" form.
struct xp_popup {
    std::string name;
    Widget shell = nullptr;
    Widget layout = nullptr; // stands for the popup
    bool blocking = true;
    uif_component *component = nullptr;
    xp_widget_link focus_widget;
    bool focus_done = false; // this and the next begin anew whenever the popup is shown
    bool reparented = false;
    std::string position = "+0+0"; // as Xt's geometry
    Cursor cursor = 0;
    bool has_cancel = false;
    std::string closing_button;           // which the frame presses; empty for the usual one
    std::vector<xp_popup_button> buttons; // all four, whether they show or not
};
