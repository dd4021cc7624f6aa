// The window manager of the client area: which windows show, which one is on top, which one is current, and which are
// icons or maximised. Calls answer 0 when they had no effect.
#pragma once
#include "uif/xp/windows/client_area.h"

#include <functional>

// Whatever moves, shows or hides windows does so in here: the current one keeps the focus, and the application hears of
// it when all is done.
void xp_change_windows(const std::function<void()> &change);

int XpWmManage(xp_client *client);
int XpWmUnmanage(xp_client *client);
int XpWmMaximize(xp_client *client);
int XpWmUnmaximize(xp_client *client); // leaves the frame where it is
int XpWmIconify(xp_client *client);
int XpWmDeIconify(xp_client *client);
void xp_set_window_state(xp_client *client, int state); // and what menus and scroll bars show of it
int XpWmRaise(xp_client *client);
int XpWmLower(xp_client *client);

// The current window has the keyboard focus and a frame in active colours. Null for none.
int XpWmSetCurrentClient(xp_client *client, int set_focus);
int XpWmSetFocus(xp_client *client);
int XpWmIsFocus(const xp_client *client); // is it the current one

int XpWmFindClient(const void *client); // is it in the stack; any address may be asked for
xp_client *XpWmGetTopFrame();
int PrintClientStack(); // on standard error; answers how many there are
