// A list with its label.
#pragma once
#include "uif/xp/app/motif.h"
#include "uif/xp_controls.h"

// The user data of the form and of Motif's list.
struct xp_list {
    Widget form = nullptr;
    Widget label = nullptr; // null for none
    Widget list = nullptr;
    Widget cr_button = nullptr; // a double click presses it
    bool add_mode = false;      // in which a typed letter only moves the keyboard's place
    ListData *data = nullptr;
};
