// The icon of a client window: an image with the title under it, in a grid along the top of the client area.
#pragma once
#include "uif/xp/windows/arrangement.h"
#include "uif/xp/windows/client.h"

// The user data of its forms, its title button and its image.
struct xp_icon {
    Widget title_frame = nullptr; // its offsets are the icon's place
    Widget title_form = nullptr;
    Widget title_button = nullptr;
    Widget image_frame = nullptr; // hangs on the title frame
    Widget image_form = nullptr;
    Widget image_button = nullptr;
    Widget icon_menu = nullptr;
    xp_client *client = nullptr;
    xp_geometry title; // in the client area
    xp_geometry image; // its place counts from the title
    bool pressed = false;
    int press_x = -1, press_y = -1;
    bool moved = false;
    int slot = -1; // -1 for none
    std::string name;
    uif_component *component = nullptr;
};

// The title form stands for the icon.
Widget XpCreateIconClient(Widget parent, xp_client *client);
int XpManageIconClient(Widget title_form);
int XpUnmanageIconClient(Widget title_form);
int XpRaiseIconClient(Widget title_form);
int XpLowerIconClient(Widget title_form);
int XpDestroyIconClient(Widget title_form);

int XpModifyClientIcontitle(xp_client *client);
void XpIconClientSetPosition(xp_icon *icon, int x, int y);
void get_icon_size(xp_icon *icon);
int XpIconClientExit(xp_icon *icon);
int XpIconClientMaximize(xp_icon *icon);
void XpIconClientPostMenu(Widget widget, xp_icon *icon, XEvent *event);
void XpIconClientUnpostMenu(xp_icon *icon);

int XpIconAddArrangement(xp_icon *icon, std::vector<xp_icon_slot> &slots); // the slot that it gets
void XpIconRemoveArrangement(xp_icon *icon, std::vector<xp_icon_slot> &slots);
void XpIconUpdateArrangement(const std::vector<xp_client *> &stack, const std::vector<xp_client *> &iconified,
                             std::vector<xp_icon_slot> &slots);
