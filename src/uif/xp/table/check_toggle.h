// A toggle button for the current cell of a table, when that is a check cell. It shows the state that the cell has, or
// while the mouse is down on it, the one that the cell would get.
#pragma once
#include "uif/xp/table/table.h"

struct check_toggle {
    xp_table *table;
    std::function<void(int choice)> chosen;  // by the user, with the mouse or a key; it may be the one that shows
    std::function<void(bool accepted)> left; // with Return, or with Escape

    Widget widget = nullptr;
    std::wstring labels[2]{};
    int choice = 0; // that shows
    bool is_pressed = false;
};

// The widget, which isn't managed, carries the toggle in XmNuserData and takes it along when it goes.
void xp_create_check_toggle(check_toggle *toggle, Widget parent);
void xp_show_check(check_toggle *toggle, int choice);

// The option of a cell for which a key stands, -1 for none. When several begin alike, it's the next one.
int xp_option_of_key(xp_table *table, cell_place cell, const XEvent &event);
