// The scrolled area of the main window in which the client windows stand, and the window manager that keeps them: who
// is on top, who is current, who is an icon.
#pragma once
#include "uif/xp/windows/icon.h"

// The user data of the client area's form. There is one.
struct xp_client_area {
    Widget scrolled_window = nullptr;
    Widget anchor = nullptr; // invisible, as large as what can be seen of the area; maximised windows hang on it
    int icon_box_width = 4, icon_box_height = 4;
    Widget hscroll = nullptr, vscroll = nullptr; // unmanaged while a window is maximised
    Pixel foreground = 0, background = 0;
    XmFontList user_font = nullptr, menu_font = nullptr;
    std::vector<xp_client *> stack;     // the managed windows, the topmost last
    std::vector<xp_client *> iconified; // in the order in which they became icons
    std::vector<xp_icon_slot> icon_slots;
    xp_client *current = nullptr;
};
xp_client_area *xp_main_client_area(); // null until there is a main window

Widget XpCreateClientArea(Widget parent, const char *name, XmFontList user_fonts, XmFontList menu_fonts);
int XpSetupIconBox(Widget client_area);
int XpWmSetIconBoxSize(int width, int height);

int XpWmManage(xp_client *client);
int XpWmUnmanage(xp_client *client);
int XpWmMaximize(xp_client *client);
int XpWmUnmaximize(xp_client *client);
int XpWmIconify(xp_client *client);
int XpWmDeIconify(xp_client *client);
int XpWmRaise(xp_client *client); // 0 when it isn't in the stack
int XpWmLower(xp_client *client);

int XpWmSetCurrentClient(xp_client *client, int set_focus); // null for none
int XpWmSetFocus(xp_client *client);
int XpWmFindClient(const void *client); // is it in the stack; any address may be asked for
int XpWmIsFocus(const xp_client *client);
xp_client *XpWmGetTopFrame();
int PrintClientStack();
