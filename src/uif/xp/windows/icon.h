// The icon of a client window: an image with the title under it, in a grid along the top of the client area.
#pragma once
#include "uif/xp/windows/client.h"

struct xp_icon_slot {
    int used;
    int x, y; // of the title
    int width, height;
};

// The user data of its forms, its title button and its image.
struct xp_icon {
    Widget title_frame; // its offsets are the icon's place
    Widget title_form;
    Widget title_button;
    Widget image_frame; // hangs on the title frame
    Widget image_form;
    Widget image_label;
    Widget icon_menu;
    struct xp_client *client;
    unsigned short title_width, title_height;
    unsigned short image_width, image_height;
    int x, y;
    int image_x, image_y; // from the title frame
    int pressed;
    int press_x, press_y;
    int moved;
    int slot; // -1 for none
    char *name;
    uif_component *component;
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

int XpIconAddArrangement(xp_icon *icon, xp_icon_slot **slots); // the slot that it gets
void XpIconRemoveArrangement(xp_icon *icon, xp_icon_slot **slots);
void XpIconUpdateArrangement(xp_client **stack, xp_client **iconified, xp_icon_slot **slots);
