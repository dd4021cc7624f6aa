// A screen menu with Confirm and Cancel.
#pragma once
#include "graphics/menus.h"

// 1 for Confirm, 0 for Cancel. The title cancels; in the exclusive form it shows the message again in place of that,
// and forgets the commands that wait.
int kovmenu_confirm();
int kovmenu_confirm_exclusive(const char *message);
int kovmenu_confirm_low(menu_action title_action, std::intptr_t data);
