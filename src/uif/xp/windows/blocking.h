// The popups that show. Those that block the rest of the application form a stack, of which only the topmost gets any
// input.
#pragma once
#include "uif/xp/windows/popup.h"

// Show and hide a popup, and see to it that the right one has the input.
void xp_open_popup(xp_popup *popup);
void xp_close_popup(xp_popup *popup);
void xp_raise_popup(const xp_popup *popup); // also from its icon
void xp_forget_popup(xp_popup *popup);      // it is about to be destroyed, open or not

// Gives the topmost blocker the focus that a window below it has, but none that other programs or menus have.
void xp_take_focus_from_blocked();
