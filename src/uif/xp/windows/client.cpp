#include "uif/xp/windows/client.h"

#include "uif/application.h"
#include "uif/attribute_values.h"
#include "uif/callbacks.h"
#include "uif/class_data.h"
#include "uif/components.h"
#include "uif/warning.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/center.h"
#include "uif/xp/windows/frame.h"
#include "uif/xp/windows/icon.h"
#include "uif/xp/windows/window_menu.h"
#include "uif/xp/windows/window_stack.h"
#include "uif/xp_app.h"
#include "uif/xp_classes.h"

#include <Xm/Form.h>

#include <span>

static xp_client *client_of(Widget work_area) {
    return xp_user_data<xp_client>(work_area);
}

uif_client_data *XpGetClientUserData(Widget work_area) {
    const xp_client *client = client_of(work_area);
    return client ? class_data_of<uif_client_data>(client->component) : nullptr;
}

// --- states ---

bool xp_client_is_decorated(const xp_client *client) {
    return !(client->hints.flags & window_hint::decorated) || client->hints.decorated;
}

bool xp_client_is_iconified(const xp_client *client) {
    switch (client->state) {
    case window_state::iconified:
    case window_state::iconified_from_maximised:
    case window_state::iconified_from_hint:
    case window_state::iconified_from_tiled:
        return true;
    default:
        return false;
    }
}

bool xp_client_is_maximised(const xp_client *client) {
    return client->state == window_state::maximised || client->state == window_state::maximised_by_hint;
}

bool xp_client_fills_view(const xp_client *client) {
    return xp_client_is_maximised(client) || client->state == window_state::iconified_from_maximised ||
           client->state == window_state::iconified_from_hint;
}

// --- creation ---

static void maximise_button(Widget, XtPointer data, XtPointer) {
    auto *client = static_cast<xp_client *>(data);
    XpRaiseTopShell();
    client->state == window_state::maximised ? XpClientRestore(client) : XpClientMaximize(client);
    XpWmRaise(client);
}

static void minimise_button(Widget, XtPointer data, XtPointer) {
    auto *client = static_cast<xp_client *>(data);
    XpRaiseTopShell();
    XpWmRaise(client);
    XpClientIconify(client);
}

void xp_client_focus_callback(Widget, XtPointer data, XtPointer) {
    auto *client = static_cast<xp_client *>(data);
    xp_client_area *area = xp_main_client_area();
    if (area && area->is_changing)
        area->got_focus = client;
    else
        xp_tell_focus(client);
}

// The application may close the window, and with it the component, while it is told.
void xp_tell_focus(xp_client *client) {
    uif_component *component = client->component;
    if (client->name.empty() || XpGetBlockingComponent()) return;
    if (trail_mode()) {
        _uif_set_clientstack_focus(component);
        return;
    }
    const std::string name = client->name;
    _uif_client_activate(component);
    const bool still_there = DbFindComponent(component_db::instances, name.c_str()) == component;
    if (still_there && _uif_get_last_app_device() == component) XpWmSetCurrentClient(client, 0);
}

static void free_client(Widget, XtPointer client, XtPointer) {
    delete static_cast<xp_client *>(client);
}

Widget XpCreateClient(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    auto *client = new xp_client;
    client->name = name;
    client->component = component;
    class_data_of<uif_client_data>(component)->xp_client = client;

    Widget inner =
        xp_create_client_frame(client, parent ? parent : XpGetMainClientArea(), _uif_client_windowtitle(component),
                               XpExtractFontList(attribute::label_font, attributes, n));
    XtAddCallback(client->frame, XmNdestroyCallback, free_client, client);
    XtAddCallback(client->form, XmNfocusCallback, xp_client_focus_callback, client);
    XtAddCallback(client->decor.maximise, XmNactivateCallback, maximise_button, client);
    XtAddCallback(client->decor.minimise, XmNactivateCallback, minimise_button, client);
    XpWmSetupPulldownMenu(client, client->decor.menu);

    xp_arguments look{{XmNuserData, client}, {XmNshadowThickness, 0}, {XmNmarginWidth, 0}, {XmNmarginHeight, 0}};
    Widget work_area = look.add_window_colors(component).create(XmCreateForm, inner, "inner");
    XpAddDummyCenterWidget(work_area);
    XtManageChild(work_area);
    return work_area;
}

int XpDestroyClient(Widget work_area) {
    xp_client *client = client_of(work_area);
    if (!client) return 0;
    XpWmUnmanage(client);
    if (XpWmIsFocus(client)) xp_main_client_area()->current = nullptr; // a hidden window can have been made current
    XtRemoveAllCallbacks(client->form, XmNfocusCallback);
    if (client->icon) XpDestroyIconClient(client->icon);
    client->icon = nullptr;
    XtDestroyWidget(client->frame);
    return 1;
}

// --- attributes ---

static void show_titles(xp_client *client) {
    if (const wchar_t *title = _uif_client_windowtitle(client->component)) xp_set_client_title(client, title);
    if (client->icon) XpModifyClientIcontitle(client);
}

int XpModifyClient(uif_component *component, Widget work_area, uif_attr *attributes, int n) {
    xp_client *client = client_of(work_area);
    if (!client) return 0;
    for (uif_attr &attribute : std::span(attributes, static_cast<std::size_t>(n))) {
        switch (attribute.id) {
        case attribute::title:
        case attribute::icon_title:
            show_titles(client);
            break;
        case attribute::visible:
            uif_warning(warning_type::warning, "client: cannot make invisible");
            break;
        case attribute::return_widget:
            if (Widget widget = attr_value<Widget>(attribute); widget && XtIsRectObj(widget))
                client->focus_widget = widget;
            break;
        case attribute::x:
            client->now.x = attr_value<int>(attribute);
            break;
        case attribute::y:
            client->now.y = attr_value<int>(attribute);
            break;
        case attribute::make_current:
            XpWmSetCurrentClient(client, 1);
            break;
        case attribute::raise:
            if (XtIsManaged(client->frame)) XpWmRaise(client);
            break;
        case attribute::deiconify:
            XpClientDeIconify(client);
            break;
        case attribute::size_hint: {
            const int *words = attr_value<const int *>(attribute);
            client->hints = {words[0], words[1], words[2]};
            break;
        }
        default:
            Xp_standard_modify(component, work_area, &attribute, 1);
        }
    }
    return 1;
}

// --- showing and hiding ---

void set_frame_cursors(xp_client *client) {
    for (const xp_frame_handle &handle : xp_frame_handles) {
        if (const Window window = XtWindow(client->decor.*handle.widget))
            XDefineCursor(XpGetDisplay(), window, XpGetCursor(handle.cursor));
    }
}

int XpManageClient(Widget work_area) {
    xp_client *client = client_of(work_area);
    if (!client) return 0;
    show_titles(client);
    Widget inner = XtParent(work_area);
    if (!xp_client_is_decorated(client))
        xp_set(inner, {{XmNtopOffset, 0}, {XmNleftOffset, 0}, {XmNbottomOffset, 0}, {XmNrightOffset, 0}});
    if (client->hints.flags & window_hint::maximised && client->hints.maximised && !XpWmFindClient(client)) {
        XpWmMaximize(client);
        client->state = window_state::maximised_by_hint;
    }
    XpWmManage(client);
    xp_set(inner, {{XmNresizable, False}}); // its components can't change the size of the window any more
    set_frame_cursors(client);
    return 1;
}

int XpUnmanageClient(Widget work_area) {
    xp_client *client = client_of(work_area);
    if (!client) return 0;
    XpWmUnmanage(client);
    xp_set(XtParent(work_area), {{XmNresizable, True}});
    return 1;
}

// --- what its buttons and menus do ---

xp_geometry xp_client_geometry(const xp_client *client) {
    return {xp_get<int>(client->frame, XmNleftOffset), xp_get<int>(client->frame, XmNtopOffset),
            xp_get<Dimension>(client->frame, XmNwidth), xp_get<Dimension>(client->frame, XmNheight)};
}

void get_client_size(xp_client *client) {
    client->now = client->drag = client->normal = xp_client_geometry(client);
}

int XpClientResetAttach(xp_client *client) {
    xp_set(client->frame, {{XmNleftAttachment, XmATTACH_FORM},
                           {XmNtopAttachment, XmATTACH_FORM},
                           {XmNrightAttachment, XmATTACH_NONE},
                           {XmNbottomAttachment, XmATTACH_NONE}});
    return 1;
}

int XpClientResetSizeAndPosition(xp_client *client) {
    const xp_geometry &to = client->normal;
    xp_place(client->frame, to.x, to.y, to.width, to.height);
    client->now = client->drag = to;
    return 1;
}

void xp_give_normal_size(xp_client *client) {
    client->normal.width > 0 ? XpClientResetSizeAndPosition(client) : XpClientResetAttach(client);
}

int XpClientExit(xp_client *client) {
    const std::string name = client->name; // the client may go meanwhile
    return uif_callback(name.c_str(), "cancel", reason::activate);
}

int XpClientMaximize(xp_client *client) {
    if (xp_client_is_maximised(client)) return 0;
    if (client->state != window_state::tiled) get_client_size(client);
    xp_change_windows([=] { XpWmMaximize(client); });
    return 1;
}

int XpClientRestore(xp_client *client) {
    if (client->normal.width <= 0 || client->normal.height <= 0) return 0;
    xp_change_windows([=] {
        XpClientResetSizeAndPosition(client);
        if (xp_client_is_maximised(client)) XpWmUnmaximize(client);
    });
    return 1;
}

int XpClientIconify(xp_client *client) {
    if (!xp_client_is_maximised(client) && client->state != window_state::tiled) get_client_size(client);
    return XpWmIconify(client);
}

int XpClientDeIconify(xp_client *client) {
    return XpWmDeIconify(client);
}

int XpClientDeIconifyAndMax(xp_client *client) {
    if (!xp_client_is_iconified(client)) return 0;
    if (client->state != window_state::iconified_from_hint) client->state = window_state::iconified_from_maximised;
    return XpWmDeIconify(client);
}
