// A list with its label.
#pragma once
#include "uif/xp/app/motif.h"
#include "uif/xp_controls.h"

// The user data of the form and of Motif's list.
struct xp_list {
    Widget form;
    Widget label; // null for none
    Widget list;
    Widget cr_button; // a double click presses it
    int add_mode;     // in which a typed letter only moves the keyboard's place
    ListData *data;
};
