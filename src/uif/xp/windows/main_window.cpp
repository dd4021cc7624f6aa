#include "uif/xp/windows/main_window.h"

#include "uif/appearance.h"
#include "uif/attribute_values.h"
#include "uif/callbacks.h"
#include "uif/warning.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/windows/client_area.h"
#include "uif/xp/windows/position.h"
#include "uif/xp/windows/window_menu.h"
#include "uif/xp_app.h"
#include "uif/xp_classes.h"

#include <Xm/Form.h>
#include <Xm/MainW.h>
#include <Xm/PanedW.h>
#include <Xm/RowColumn.h>
#include <Xm/SashP.h>

#include <algorithm>
#include <limits>
#include <span>

static xp_main_window window;

Widget XpGetMainWindow() {
    return window.main_area;
}
Widget XpGetMainClientArea() {
    return window.client_area;
}
Widget XpMainGetMenuBar() {
    return window.menu_bar;
}

Widget XpMainGetToolholder(int side) {
    switch (side) {
    case attribute::attach_left_to_form:
        return window.left_tools;
    case attribute::attach_right_to_form:
        return window.right_tools;
    case attribute::attach_bottom_to_form:
        return window.bottom_tools;
    default:
        return window.top_tools;
    }
}

int XpMainSetFocus() {
    XmProcessTraversal(window.message_list, XmTRAVERSE_CURRENT);
    return 1;
}

// --- creation ---

namespace {
enum class part { foreground_too, background_only };

xp_arguments in_colors_of(int resource, part parts) {
    int foreground, background;
    _uif_color_res_type(resource, &foreground, &background);
    xp_arguments look;
    look.add_colors(parts == part::foreground_too ? foreground : -1, background);
    return look;
}

struct message_settings {
    int lines = 8;
    bool sash = true;
};

message_settings read_message_settings(std::span<const uif_attr> attributes) {
    message_settings settings;
    for (const uif_attr &attribute : attributes) {
        if (attribute.id == attribute::messages_off) settings.lines = 0;
        if (attribute.id == attribute::visible_item_count && settings.lines)
            settings.lines = attr_value<int>(attribute);
        if (attribute.id == attribute::message_sash_off) settings.sash = false;
    }
    settings.sash &= settings.lines > 0;
    return settings;
}

// Xt keeps the text.
void set_shell_geometry(Widget shell, const uif_attr *attributes, int n) {
    static std::string geometry;
    int width, height;
    XpGetScreenSize(&width, &height);
    geometry = xp_shell_geometry(attributes, n, width, height);
    xp_set(shell, {{XtNgeometry, geometry.c_str()}});
}

Widget create_paned(Widget parent, bool sash) {
    xp_arguments look = in_colors_of(attribute::message_color, part::background_only);
    look.add(XmNmarginWidth, 0).add(XmNmarginHeight, 0);
    if (!sash) look.add(XmNseparatorOn, False).add(XmNspacing, 0);
    Widget paned = look.create(XmCreatePanedWindow, parent, "mwform");
    XtManageChild(paned);
    return paned;
}

Widget create_menu_bar() {
    Widget bar = in_colors_of(attribute::menu_color, part::foreground_too)
                     .create(XmCreateMenuBar, window.main_area, "uif_menubar");
    XtManageChild(bar);
    return bar;
}

Widget create_tool_holder(std::initializer_list<const char *> sides) {
    xp_arguments look = in_colors_of(attribute::tool_bar_color, part::foreground_too);
    for (const char *side : sides)
        look.add(side, XmATTACH_FORM);
    return look.create(XmCreateForm, window.client_form, "uif_toolbar");
}

void create_client_form(uif_attr *attributes, int n) {
    window.client_form = in_colors_of(attribute::work_area_color, part::background_only)
                             .create(XmCreateForm, window.main_area, "clientarea");
    window.client_area =
        XpCreateClientArea(window.client_form, "clientarea", XpExtractFontList(attribute::user_font, attributes, n),
                           XpExtractFontList(attribute::menu_font, attributes, n));
    window.top_tools = create_tool_holder({XmNtopAttachment, XmNleftAttachment, XmNrightAttachment});
    window.bottom_tools = create_tool_holder({XmNbottomAttachment, XmNleftAttachment, XmNrightAttachment});
    window.left_tools = create_tool_holder({XmNleftAttachment, XmNtopAttachment, XmNbottomAttachment});
    window.right_tools = create_tool_holder({XmNrightAttachment, XmNtopAttachment, XmNbottomAttachment});
    XtManageChild(window.client_area);
    XtManageChild(window.client_form);
}

void close_application(Widget, XtPointer component, XtPointer) {
    if (!XpGetBlockingComponent()) uif_id_callback(static_cast<uif_component *>(component), reason::activate);
}

// The last sash of a paned window is the one between its panes.
void set_up_sash(bool shown) {
    const auto &children = reinterpret_cast<CompositeWidget>(window.paned)->composite;
    Widget sash = nullptr;
    for (Widget child : std::span(children.children, children.num_children)) {
        if (XmIsSash(child)) sash = child;
    }
    if (!sash) return;
    if (!shown) {
        XtSetMappedWhenManaged(sash, False);
        return;
    }
    xp_set(sash, {{XmNtraversalOn, False},
                  {XmNbackground, xp_get<Pixel>(window.paned, XmNbackground)},
                  {XmNtopShadowColor, xp_get<Pixel>(window.paned, XmNtopShadowColor)},
                  {XmNbottomShadowColor, xp_get<Pixel>(window.paned, XmNbottomShadowColor)}});
}
} // namespace

Widget XpCreateMainWindow(Widget parent, const char *, uif_component *component, uif_attr *attributes, int n) {
    xp_arguments look = uif_xlate_attrs_to_args(component, attributes, n);
    if (!parent) parent = XpGetShellId();
    set_shell_geometry(parent, attributes, n);
    const message_settings messages = read_message_settings(std::span(attributes, static_cast<std::size_t>(n)));

    window.paned = create_paned(parent, messages.sash);
    int foreground, background;
    _uif_color_res_type(attribute::work_area_color, &foreground, &background);
    look.add_colors(-1, background).add(XmNheight, 400);
    look.add(XmNpaneMinimum, 100); // in a small window, the messages give way
    look.add(XmNpaneMaximum, std::numeric_limits<Position>::max());
    window.main_area = look.create(XmCreateMainWindow, window.paned, "main_area");
    window.menu_bar = create_menu_bar();
    create_client_form(attributes, n);
    XpCreateMessage(window.paned, "messages", messages.lines, &window, attributes, n);
    xp_set(window.main_area,
           {{XmNworkWindow, window.client_form}, {XmNmenuBar, window.menu_bar}, {XmNshowSeparator, False}});
    XtManageChild(window.main_area);

    xp_add_close_callback(XpGetShellId(), close_application, component);
    set_up_sash(messages.sash);
    return window.main_area;
}

// --- changes ---

int XpModifyMainWindow(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    for (uif_attr &attribute : std::span(attributes, static_cast<std::size_t>(n))) {
        switch (attribute.id) {
        case attribute::label:
            XpMessagePut(window.message_list, attr_value<const wchar_t *>(attribute));
            break;
        case attribute::help_text:
            XpHelpMsgPut(window.message_label, attr_value<const wchar_t *>(attribute));
            break;
        case attribute::visible:
            uif_warning(warning_type::error, "Main: cannot hide main window");
            break;
        case attribute::sensitive:
            if (!attribute.value) xp_close_menus();
            [[fallthrough]];
        default:
            Xp_standard_modify(component, widget, &attribute, 1);
        }
    }
    return 1;
}
