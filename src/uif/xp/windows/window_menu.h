// The menus of client windows and their icons, and the look of their frames.
#pragma once
#include "uif/xp/windows/client_area.h"

void XpWmSetupPulldownMenu(xp_client *client, Widget cascade);
Widget XpWmSetupIconPopupMenu(xp_icon *icon, Widget title_button);
void XpIconClientPostMenu(Widget widget, xp_icon *icon, XEvent *event);
void XpIconClientUnpostMenu(xp_icon *icon);

// The pictures on the frame's buttons: menu, minimise and maximise of an inactive window, then of an active one.
int XpWmSetupDecorPixmaps(xp_client *client, int width, int height);
Pixmap GetDecorPixmap(int index);
void xp_wm_paint_decoration(xp_client *client, int active);
