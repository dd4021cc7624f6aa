// Tool bars at the sides of the main window. The client area makes room for those that show, and the ones at the left
// and right stand between those at the top and bottom.
#include "uif/xp/app/arguments.h"
#include "uif/xp/windows/client_area.h"
#include "uif/xp_windows.h"

#include <Xm/RowColumn.h>

#include <utility>

Widget XpToolbarCreate(const char *name, uif_component *component, int side) {
    const bool at_right = side == attribute::attach_right_to_form, at_bottom = side == attribute::attach_bottom_to_form;
    const bool upright = at_right || side == attribute::attach_left_to_form;
    return xp_arguments({{XmNorientation, upright ? XmVERTICAL : XmHORIZONTAL},
                         {at_right ? XmNrightAttachment : XmNleftAttachment, XmATTACH_FORM},
                         {at_bottom ? XmNbottomAttachment : XmNtopAttachment, XmATTACH_FORM},
                         {XmNmarginWidth, 0},
                         {XmNmarginHeight, 0},
                         {XmNspacing, 0},
                         {XmNuserData, component}})
        .add_window_colors(component)
        .create(XmCreateRowColumn, XpMainGetToolholder(side), name);
}

static void make_room(int side, int width, int height) {
    Widget clients = xp_main_client_area()->scrolled_window;
    switch (side) {
    case attribute::attach_left_to_form:
        xp_set(clients, {{XmNleftOffset, width}});
        return;
    case attribute::attach_right_to_form:
        xp_set(clients, {{XmNrightOffset, width}});
        return;
    }
    const char *offset = side == attribute::attach_bottom_to_form ? XmNbottomOffset : XmNtopOffset;
    for (Widget beside : {clients, XpMainGetToolholder(attribute::attach_left_to_form),
                          XpMainGetToolholder(attribute::attach_right_to_form)})
        xp_set(beside, {{offset, height}});
}

int XpShowToolbar(Widget toolbar, int side) {
    Widget holder = XpMainGetToolholder(side);
    Widget shown = xp_user_data<_WidgetRec>(holder);
    if (shown) return shown == toolbar;
    xp_set(holder, {{XmNuserData, toolbar}});
    XtManageChild(holder); // first: it grows only for what it gets while it shows
    XtManageChild(toolbar);
    make_room(side, xp_get<Dimension>(toolbar, XmNwidth), xp_get<Dimension>(toolbar, XmNheight));
    return 1;
}

int XpHideToolbar(Widget toolbar, int side) {
    Widget holder = XpMainGetToolholder(side);
    if (xp_user_data<_WidgetRec>(holder) != toolbar) return 0;
    xp_set(holder, {{XmNuserData, 0}});
    make_room(side, 0, 0);
    XtUnmanageChild(toolbar);
    XtUnmanageChild(holder);
    return 1;
}

uif_component *XpToolbarGetData(Widget toolbar) {
    return xp_user_data<uif_component>(toolbar);
}

// --- buttons that show whether something is on ---

int XpToolbarGetColors(Widget widget, Pixel *background, Pixel *pressed) {
    *background = xp_get<Pixel>(widget, XmNbackground);
    *pressed = xp_shades_of(widget, *background).pressed;
    return 1;
}

int XpToolbarSetColor(Widget button, Pixel color, int pressed) {
    xp_shades shades = xp_shades_of(button, color);
    if (pressed) std::swap(shades.top_shadow, shades.bottom_shadow);
    xp_set(
        button,
        {{XmNbackground, color}, {XmNtopShadowColor, shades.top_shadow}, {XmNbottomShadowColor, shades.bottom_shadow}});
    return 1;
}
