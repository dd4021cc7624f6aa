// The menus of client windows and their icons.
#pragma once
#include "uif/xp/windows/client.h"

struct xp_icon;

void XpWmSetupPulldownMenu(xp_client *client, Widget cascade);
Widget XpWmSetupIconPopupMenu(xp_icon *icon, Widget title_button);

void xp_update_window_menu(xp_client *client); // offers Maximize and Restore where they have an effect

void xp_close_menus(); // whichever is open in the main window: an open menu keeps the mouse and the keyboard
