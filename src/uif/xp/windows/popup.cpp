#include "uif/xp/windows/popup.h"

#include "uif/attribute_values.h"
#include "uif/callbacks.h"
#include "uif/components.h"
#include "uif/warning.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/center.h"
#include "uif/xp/app/replaceable_text.h"
#include "uif/xp/windows/blocking.h"
#include "uif/xp/windows/popup_buttons.h"
#include "uif/xp/windows/position.h"
#include "uif/xp_app.h"
#include "uif/xp_classes.h"
#include "uif/xp_controls.h"

#include <Xm/DialogS.h>
#include <Xm/Form.h>
#include <Xm/MwmUtil.h>

#include <algorithm>
#include <span>

static xp_popup *popup_of(Widget layout) {
    return layout ? xp_user_data<xp_popup>(XtParent(layout)) : nullptr;
}

// --- focus ---

static void give_focus(const xp_popup *popup) {
    if (!popup->focus_widget) return;
    XmProcessTraversal(popup->focus_widget, XmTRAVERSE_CURRENT);
    xp_offer_replacement(popup->focus_widget);
}

// The window manager gives a window the focus when it likes, so it is placed when both have happened: the window has
// its frame, or shows without one, and the focus has arrived.
static void take_frame(Widget, XtPointer data, XEvent *event, Boolean *) {
    auto *popup = static_cast<xp_popup *>(data);
    if ((event->type != ReparentNotify && event->type != MapNotify) || popup->reparented) return;
    popup->reparented = true;
    xp_publish_names(popup->shell);
    give_focus(popup);
}

// A menu that closes gives the focus back to its window, and X may then refuse the popup the focus that the window
// manager gives it: the request is older. Only a visible window can have the focus.
static void become_visible(Widget, XtPointer, XEvent *, Boolean *) {
    xp_take_focus_from_blocked();
}

static void take_focus(Widget, XtPointer data, XtPointer) {
    auto *popup = static_cast<xp_popup *>(data);
    if (popup->reparented && !popup->focus_done) {
        popup->focus_done = true;
        give_focus(popup);
    }
    const std::string name = popup->name;
    uif_callback(name.c_str(), name.c_str(), reason::activate);
}

// --- window manager ---

// A question that is left without an answer is cancelled. Where Cancel was hidden, OK is the way out, unless there is
// another answer beside it.
static uif_component *closing_button(const xp_popup *popup) {
    const auto button = [&](const char *name) { return uif_id_get_component(popup->component, name); };
    if (!popup->closing_button.empty()) return button(popup->closing_button.c_str());
    if (!popup->has_cancel && popup->blocking) return button("ok");
    uif_component *cancel = button("cancel");
    const uif_component *apply = button("apply");
    return cancel && !cancel->visible && !(apply && apply->visible) ? button("ok") : cancel;
}

// Closes the popup as if the user had pressed its button.
static void close_window(Widget, XtPointer data, XtPointer) {
    const auto *popup = static_cast<xp_popup *>(data);
    uif_component *blocker = XpGetBlockingComponent();
    if (blocker && blocker != popup->component) return;
    uif_component *button = closing_button(popup);
    if (button && button->sensitive && button->visible) uif_id_callback(button, reason::activate);
}

// A window manager of the OPEN LOOK kind leaves out its close button when it is told in time.
static void remove_close_button(Widget shell, XtPointer, XEvent *event, Boolean *) {
    if (event->type != CreateNotify) return;
    XtRemoveEventHandler(shell, SubstructureNotifyMask, False, remove_close_button, nullptr);
    Display *display = XtDisplay(shell);
    const Atom property = XInternAtom(display, "_OL_DECOR_DEL", True);
    if (!property) return;
    Atom close = XInternAtom(display, "_OL_DECOR_CLOSE", False);
    XChangeProperty(display, XtWindow(shell), property, XA_ATOM, 32, PropModeAppend,
                    reinterpret_cast<unsigned char *>(&close), 1);
}

// --- creation ---

// Motif would place every popup above the main window, but the user looks at the window that it belongs to.
static void center_above_owner(Widget layout, XtPointer, XtPointer) {
    Widget shell = XtParent(layout), owner = xp_get<Widget>(shell, XmNtransientFor);
    if (!owner) return;
    const auto begin = [](int owner_begin, int owner_size, int size, int screen_size) {
        return std::clamp(owner_begin + (owner_size - size) / 2, 0, std::max(0, screen_size - size));
    };
    int screen_width, screen_height;
    XpGetScreenSize(&screen_width, &screen_height);
    Position x, y;
    XtTranslateCoords(owner, 0, 0, &x, &y);
    xp_set(
        layout,
        {{XmNx, begin(x, xp_get<Dimension>(owner, XmNwidth), xp_get<Dimension>(layout, XmNwidth), screen_width)},
         {XmNy, begin(y, xp_get<Dimension>(owner, XmNheight), xp_get<Dimension>(layout, XmNheight), screen_height)}});
}

static void read_attributes(xp_popup *popup, std::span<const uif_attr> attributes) {
    int width, height;
    XpGetScreenSize(&width, &height);
    for (const uif_attr &attribute : attributes) {
        if (attribute.id == attribute::blocking) popup->blocking = attr_value<int>(attribute) != 2;
        if (attribute.id == attribute::cancel_button) popup->has_cancel = true;
        if (attribute.id == attribute::position) xp_read_position(attribute, width, height, &popup->position);
    }
}

static Widget create_shell(xp_popup *popup, Widget parent, std::span<const uif_attr> attributes) {
    xp_arguments look{{XmNdeleteResponse, XmDO_NOTHING},
                      {XmNkeyboardFocusPolicy, XpGetFocusPolicy() ? XmPOINTER : XmEXPLICIT},
                      {XmNallowShellResize, True}};
    if (!popup->blocking)
        look.add(XtNgeometry, popup->position.c_str())
            .add(XmNtransient, False)
            .add(XmNmwmFunctions, MWM_FUNC_ALL | MWM_FUNC_MINIMIZE | MWM_FUNC_MAXIMIZE);
    for (const uif_attr &attribute : attributes) {
        if (attribute.id == attribute::title) look.add_text(XmNtitle, attr_value<const wchar_t *>(attribute));
    }
    look.add_window_colors(popup->component);
    return XtCreatePopupShell(popup->name.c_str(), xmDialogShellWidgetClass, parent, look.list(), look.count());
}

static Widget create_main_layout(xp_popup *popup) {
    xp_arguments look{{XmNuserData, popup}, {XmNdialogStyle, XmDIALOG_MODELESS}, {XmNdefaultPosition, False}};
    look.add_window_colors(popup->component);
    Widget layout = look.create(XmCreateForm, popup->shell, "main_layout");
    XtAddCallback(layout, XmNfocusCallback, take_focus, popup);
    if (popup->blocking) XtAddCallback(layout, XmNmapCallback, center_above_owner, nullptr);
    XtAddEventHandler(popup->shell, StructureNotifyMask, False, take_frame, popup);
    if (popup->blocking) XtAddEventHandler(popup->shell, VisibilityChangeMask, False, become_visible, nullptr);
    return layout;
}

static Widget create_inner_layout(xp_popup *popup, Widget main_layout, Widget button_row) {
    xp_arguments look{{XmNleftAttachment, XmATTACH_FORM},
                      {XmNtopAttachment, XmATTACH_FORM},
                      {XmNrightAttachment, XmATTACH_FORM},
                      {XmNbottomAttachment, XmATTACH_FORM},
                      {XmNnavigationType, XmNONE}};
    if (button_row) look.add(XmNbottomAttachment, XmATTACH_WIDGET).add(XmNbottomWidget, button_row);
    look.add_offsets(2).add_window_colors(popup->component);
    Widget layout = look.create(XmCreateForm, main_layout, "inner_layout");
    XpAddDummyCenterWidget(layout);
    return layout;
}

static void free_popup(Widget, XtPointer popup, XtPointer) {
    delete static_cast<xp_popup *>(popup);
}

Widget XpCreatePopup(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    const std::span all(attributes, static_cast<std::size_t>(n));
    auto *popup = new xp_popup;
    popup->name = name;
    popup->component = component;
    read_attributes(popup, all);
    popup->shell = create_shell(popup, parent ? parent : XpGetShellId(), all);
    XtAddCallback(popup->shell, XmNdestroyCallback, free_popup, popup);
    xp_add_close_callback(popup->shell, close_window, popup);
    if (!popup->blocking) XtAddEventHandler(popup->shell, SubstructureNotifyMask, False, remove_close_button, nullptr);

    Widget main_layout = create_main_layout(popup);
    Widget button_row = xp_create_popup_buttons(popup, main_layout, attributes, n);
    popup->layout = create_inner_layout(popup, main_layout, XtIsManaged(button_row) ? button_row : nullptr);
    XtManageChild(popup->layout);
    return popup->layout;
}

int XpDestroyPopup(Widget layout) {
    xp_popup *popup = popup_of(layout);
    if (!popup) return 0;
    xp_forget_popup(popup);
    XtRemoveAllCallbacks(XtParent(layout), XmNfocusCallback);
    XtDestroyWidget(popup->shell);
    return 1;
}

// --- use ---

int XpManagePopup(Widget layout) {
    xp_popup *popup = popup_of(layout);
    if (!popup) return 1;
    xp_lay_out_popup_buttons(popup);
    xp_open_popup(popup);
    return 1;
}

int XpUnmanagePopup(Widget layout) {
    if (xp_popup *popup = popup_of(layout)) xp_close_popup(popup);
    return 1;
}

int XpModifyPopup(uif_component *component, Widget layout, uif_attr *attributes, int n) {
    xp_popup *popup = popup_of(layout);
    if (!popup) return 0;
    int result = 1;
    for (uif_attr &attribute : std::span(attributes, static_cast<std::size_t>(n))) {
        switch (attribute.id) {
        case attribute::title:
            xp_set(popup->shell, {{XmNtitle, xp_narrow(attr_value<const wchar_t *>(attribute)).c_str()}});
            xp_publish_names(popup->shell);
            break;
        case attribute::x:
        case attribute::y: // the shell goes where the layout in it wants to be
            xp_set(XtParent(layout), {{attribute.id == attribute::x ? XmNx : XmNy, attr_value<int>(attribute)}});
            break;
        case attribute::visible:
            uif_warning(warning_type::warning, "Popup: cannot make invisible");
            result = 0;
            break;
        case attribute::return_widget:
            if (Widget widget = attr_value<Widget>(attribute); widget && XtIsRectObj(widget))
                popup->focus_widget = widget;
            break;
        case attribute::closing_button:
            popup->closing_button = attr_value<const char *>(attribute);
            break;
        case attribute::make_current:
            give_focus(popup);
            break;
        case attribute::raise:
            xp_raise_popup(popup);
            break;
        default:
            result &= Xp_standard_modify(component, layout, &attribute, 1);
        }
    }
    return result;
}

int XpInquirePopup(uif_component *component, Widget layout, uif_attr *attributes, int n) {
    const xp_popup *popup = popup_of(layout);
    if (!popup) return 0;
    int result = 1;
    for (uif_attr &inquiry : std::span(attributes, static_cast<std::size_t>(n))) {
        if (inquiry.id == attribute::shell_window)
            attr_answer<Window>(inquiry, XtWindow(popup->shell));
        else
            result &= Xp_standard_inquire(component, layout, &inquiry, 1);
    }
    return result;
}
