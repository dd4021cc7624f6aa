// The scrolled area of the main window in which the client windows and their icons stand.
#pragma once
#include "uif/xp/windows/arrangement.h"
#include "uif/xp/windows/client.h"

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

    // While windows come and go, Motif gives the focus to others on its way. The application hears of it afterwards.
    bool is_changing = false;
    const xp_client *got_focus = nullptr; // the last one meanwhile
};
xp_client_area *xp_main_client_area(); // null until there is a main window

Widget XpCreateClientArea(Widget parent, const char *name, XmFontList user_fonts, XmFontList menu_fonts);
xp_size xp_view_size(); // what can be seen of the area

int XpSetupIconBox(Widget client_area);
int XpWmSetIconBoxSize(int width, int height);

// Maximised windows fill what can be seen, so the scroll bars are gone while there is one.
void xp_update_scroll_bars();
