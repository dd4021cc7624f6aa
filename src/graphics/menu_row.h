// An item as it stands on the screen: its row in the menu of a slot (menus.h).
#pragma once

struct menu_row {
    int row; // -1 for none
    int slot;
};
