/*
 * Builds the scrolled area that holds the client windows and fits it to whether one of them is
 * maximised. Creation hangs a record on the user data of the area's form, and later calls fetch it
 * from there, so they do nothing useful before the main area exists. The stack in that record
 * decides the layout: with a maximised window the scroll bars go and the anchor takes their room.
 * The anchor is fitted again when the scrolled window is mapped or resized and when the scroll
 * bars are updated, so a change of the stack or of a window's state needs a call of the latter.
 */
#include "uif/xp/windows/client_area.h"

#include "uif/appearance.h"
#include "uif/xp/app/arguments.h"

#include <Xm/Form.h>
#include <Xm/ScrollBar.h>
#include <Xm/ScrolledW.h>

#include <algorithm>

xp_client_area *xp_main_client_area() {
    return xp_user_data<xp_client_area>(XpGetMainClientArea());
}

// --- the anchor ---

static bool has_maximised_window(const xp_client_area *area) {
    return std::ranges::any_of(area->stack, xp_client_is_maximised);
}

// The breadth is the width of the vertical bar or the height of the horizontal one. A bar of 15
// with a highlight of 2 and a spacing of 4 takes 15 + 2 * 2 + 4 = 23 pixels.
static int room_for(const xp_client_area *area, Widget scroll_bar, const char *breadth) {
    return xp_get<Dimension>(scroll_bar, breadth) + 2 * xp_get<Dimension>(scroll_bar, XmNhighlightThickness) +
           xp_get<Dimension>(area->scrolled_window, XmNspacing);
}

// The anchor is as large as the view, and while a window is maximised as the view without scroll bars. Beside one
// scroll bar, a larger one would bring the other too.
static void fit_anchor(const xp_client_area *area) {
    // The shadow lies on both sides: a width of 800 with a shadow of 1 leaves 798, and 775 beside
    // a bar that takes 23.
    const int shadows = 2 * xp_get<Dimension>(area->scrolled_window, XmNshadowThickness);
    int width = xp_get<Dimension>(area->scrolled_window, XmNwidth) - shadows;
    int height = xp_get<Dimension>(area->scrolled_window, XmNheight) - shadows;
    if (!has_maximised_window(area)) {
        width -= room_for(area, area->vscroll, XmNwidth);
        height -= room_for(area, area->hscroll, XmNheight);
    }
    // A tiny window could make the difference zero or negative, and an X window must be at least
    // one pixel wide and high.
    xp_set(area->anchor, {{XmNwidth, std::max(1, width)}, {XmNheight, std::max(1, height)}});
}

// --- creation ---

namespace {
xp_arguments on_background(int color) {
    xp_arguments arguments;
    arguments.add_colors(-1, color);
    return arguments;
}

// With automatic scrolling Motif itself makes the two scroll bars and a clip window around the
// form. The rest of the code counts on that when it takes the form's parent for the view.
Widget create_scrolled_window(Widget parent, int background) {
    Widget window = on_background(background)
                        .add(XmNleftAttachment, XmATTACH_FORM)
                        .add(XmNtopAttachment, XmATTACH_FORM)
                        .add(XmNrightAttachment, XmATTACH_FORM)
                        .add(XmNbottomAttachment, XmATTACH_FORM)
                        .add(XmNscrollingPolicy, XmAUTOMATIC)
                        .add(XmNscrolledWindowMarginWidth, 0)
                        .add(XmNscrolledWindowMarginHeight, 0)
                        .create(XmCreateScrolledWindow, parent, "uifscrollarea");
    XtManageChild(window);
    return window;
}

// Managed but not mapped: the form lays it out, so windows can be attached to it, yet it never
// shows. It starts at one pixel until fit_anchor gives it its size.
Widget create_anchor(Widget area, const char *name, int background) {
    Widget anchor = on_background(background)
                        .add(XmNwidth, 1)
                        .add(XmNheight, 1)
                        .add(XmNresizePolicy, XmRESIZE_NONE)
                        .add(XmNmappedWhenManaged, False)
                        .add(XmNnavigationType, XmNONE)
                        .add(XmNleftAttachment, XmATTACH_FORM)
                        .add(XmNtopAttachment, XmATTACH_FORM)
                        .create(XmCreateForm, area, name);
    XtManageChild(anchor);
    return anchor;
}

void follow_view_size(Widget, XtPointer area, XEvent *event, Boolean *) {
    if (event->type == MapNotify || event->type == ConfigureNotify) fit_anchor(static_cast<xp_client_area *>(area));
}

// The foreground is the one that Motif finds to go with the background.
void set_colors(xp_client_area *area, Widget form) {
    // The parent is the clip window. It gets the same background, so that a part of the view that
    // the form does not cover looks no different.
    area->background = xp_get<Pixel>(form, XmNbackground);
    XmGetColors(XtScreen(form), xp_get<Colormap>(form, XmNcolormap), area->background, &area->foreground, nullptr,
                nullptr, nullptr);
    xp_set(form, {{XmNforeground, area->foreground}});
    xp_set(XtParent(form), {{XmNbackground, area->background}});
}
} // namespace

Widget XpCreateClientArea(Widget parent, const char *name, XmFontList user_fonts, XmFontList menu_fonts) {
    int foreground, background;
    _uif_color_res_type(attribute::work_area_color, &foreground, &background);

    auto *area = new xp_client_area; // lives as long as the application
    area->scrolled_window = create_scrolled_window(parent, background);
    Widget form = on_background(background)
                      .add(XmNuserData, area)
                      .add(XmNnavigationType, XmNONE)
                      .create(XmCreateForm, area->scrolled_window, name);
    XtUninstallTranslations(XtParent(form)); // they take End and the page keys from the texts and lists in the windows
    area->anchor = create_anchor(form, name, background);
    area->hscroll = xp_get<Widget>(area->scrolled_window, XmNhorizontalScrollBar);
    area->vscroll = xp_get<Widget>(area->scrolled_window, XmNverticalScrollBar);
    area->user_font = user_fonts;
    area->menu_font = menu_fonts;
    set_colors(area, form);
    // fit_anchor reads the anchor and both scroll bars from the record, so they are filled in
    // before the handler is added.
    XtAddEventHandler(area->scrolled_window, StructureNotifyMask, False, follow_view_size, area);
    return form;
}

// --- sizes ---

xp_size xp_view_size() {
    // Measures the clip window, which leaves out the scroll bars, so the result changes when they
    // come or go. There must be a main area already.
    Widget view = XtParent(XpGetMainClientArea());
    return {xp_get<Dimension>(view, XmNwidth), xp_get<Dimension>(view, XmNheight)};
}

int XpSetupIconBox(Widget client_area) {
    auto *area = xp_user_data<xp_client_area>(client_area);
    if (!area) return 0;
    area->icon_box_width = area->icon_box_height = 4;
    return 1;
}

// Keeps the numbers as they are given and moves no icon; 0 means that there is no main area yet.
int XpWmSetIconBoxSize(int width, int height) {
    xp_client_area *area = xp_main_client_area();
    if (!area) return 0;
    area->icon_box_width = width;
    area->icon_box_height = height;
    return 1;
}

// The call sets the four values together, so the other three are read first and handed back. The
// final True runs the bar's callbacks, which move the form; without them the bar would stand at 0
// and the form stay scrolled.
static void to_begin(Widget scroll_bar) {
    int value, slider_size, increment, page_increment;
    XmScrollBarGetValues(scroll_bar, &value, &slider_size, &increment, &page_increment);
    XmScrollBarSetValues(scroll_bar, 0, slider_size, increment, page_increment, True);
}

void xp_update_scroll_bars() {
    xp_client_area *area = xp_main_client_area();
    if (!area) return;
    const bool needed = !has_maximised_window(area);
    for (Widget bar : {area->hscroll, area->vscroll}) {
        if (needed == static_cast<bool>(XtIsManaged(bar))) continue;
        // Once the bar is gone the user cannot scroll back, so the area returns to its beginning
        // first.
        if (!needed) to_begin(bar);
        needed ? XtManageChild(bar) : XtUnmanageChild(bar);
    }
    // Also needed when no bar has changed, and it comes last so that the anchor follows the final
    // state.
    fit_anchor(area);
}
