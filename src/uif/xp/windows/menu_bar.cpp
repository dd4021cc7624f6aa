// The menu bar of the main window, its menus, and the cascade buttons that open them.
#include "uif/application.h"
#include "uif/callbacks.h"
#include "uif/component_life.h"
#include "uif/components.h"
#include "uif/menus.h"
#include "uif/warning.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp_app.h"
#include "uif/xp_classes.h"
#include "uif/xp_menus.h"
#include "uif/xp_windows.h"

#include <X11/IntrinsicP.h>
#include <Xm/CascadeB.h>
#include <Xm/RowColumn.h>

#include <span>
#include <utility>

// --- the menu bar ---

Widget XpGetMenuBar() {
    return XpMainGetMenuBar();
}

// Every cascade button has it until its own menu is linked: without any, Motif shows it as a button.
static Widget dummy_menu() {
    static Widget menu;
    if (!menu && XpGetMenuBar()) menu = XmCreatePulldownMenu(XpGetMenuBar(), const_cast<char *>("dummy"), nullptr, 0);
    return menu;
}

Widget XpCreateMenuBar(Widget, const char *, uif_component *component, uif_attr *attributes, int n) {
    Widget bar = XpGetMenuBar();
    if (!bar) return nullptr;
    uif_xlate_attrs_to_args(component, attributes, n).add(XmNuserData, component->class_data).set(bar);
    return bar;
}

int XpDestroyMenuBar(Widget bar) {
    xp_set(bar, {{XmNuserData, static_cast<void *>(nullptr)}});
    return 0;
}

void *XpGetMenuBarData(Widget bar) {
    return xp_user_data<void>(bar);
}

static std::vector<Widget> cascades_of(Widget bar) {
    const auto *data = static_cast<uif_menubar_data *>(XpGetMenuBarData(bar));
    std::vector<Widget> cascades;
    for (const uif_component *child : children_of(data ? data->menu_bar : nullptr)) {
        if (child->class_id == component_class::cascade_button && widget_of(child))
            cascades.push_back(widget_of(child));
    }
    return cascades;
}

int XpMenuBarManage(Widget bar) {
    std::vector<Widget> cascades = cascades_of(bar);
    XtManageChildren(cascades.data(), static_cast<Cardinal>(cascades.size()));
    XtManageChild(bar);
    return !cascades.empty();
}

// The bar stays for the next menu bar. If it went, the client windows would jump, and one whose title is pressed would
// follow the pointer.
int XpMenuBarUnmanage(Widget bar) {
    std::vector<Widget> cascades = cascades_of(bar);
    XtUnmanageChildren(cascades.data(), static_cast<Cardinal>(cascades.size()));
    return !cascades.empty();
}

int XpMenuElementVisible(uif_component *component, int visible) {
    return visible == 1 ? uif_id_manage_component(component) : uif_id_unmanage_component(component);
}

// --- menus ---

Widget XpCreateMenu(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    if (!parent) return nullptr;
    xp_arguments look = uif_xlate_attrs_to_args(component, attributes, n);
    look.add_font(XmNdefaultFontList, attribute::menu_font, attributes, n).add_input_colors(component);
    return look.create(XmCreatePulldownMenu, XtParent(parent), name);
}

int XpModifyMenu(uif_component *component, Widget menu, uif_attr *attributes, int n) {
    for (uif_attr &attribute : std::span(attributes, static_cast<std::size_t>(n))) {
        if (attribute.id == attribute::visible)
            uif_warning(warning_type::warning, "menu: cannot make invisible");
        else
            Xp_standard_modify(component, menu, &attribute, 1);
    }
    return 1;
}

// --- cascade buttons ---

static bool hides_menu_bar; // while a menu opens

int XpSetDebugMenus(int flag) {
    return std::exchange(hides_menu_bar, flag != 0);
}

static void show_menu_bar(bool shown) {
    Display *display = XpGetDisplay();
    const auto set = shown ? XMapWindow : XUnmapWindow;
    set(display, XtWindow(XpGetMenuBar()));
    XFlush(display);
}

static void report_opening(Widget, XtPointer component, XtPointer) {
    const bool hidden = hides_menu_bar;
    if (hidden) show_menu_bar(false);
    uif_id_callback(static_cast<uif_component *>(component), reason::activate);
    if (hidden) show_menu_bar(true);
}

Widget XpCreateCascadeButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    xp_arguments look = uif_xlate_attrs_to_args(component, attributes, n);
    look.add_font(XmNfontList, attribute::user_font, attributes, n).add_input_colors(component);
    for (const uif_attr &attribute : std::span(attributes, static_cast<std::size_t>(n))) {
        if (attribute.id == attribute::visible && !attribute.value)
            look.add(XmNwidth, 1).add(XmNheight, 1).add(XmNrecomputeSize, False).add_loaded_font();
    }
    Widget cascade = look.create(XmCreateCascadeButton, parent, name);
    XtManageChild(cascade);
    XtAddCallback(cascade, XmNcascadingCallback, report_opening, component);
    xp_set(cascade, {{XmNsubMenuId, dummy_menu()}});
    return cascade;
}

void XpLinkCascadeToMenu(uif_component *menu, Widget cascade) {
    if (widget_of(menu) && cascade) xp_set(cascade, {{XmNsubMenuId, widget_of(menu)}});
}

// --- menus that a replay opens ---

// Menus of one bar share a shell, so only the wanted one may be mapped in it.
static void open_menu(Widget cascade) {
    XmAnyCallbackStruct opening{XmCR_CASCADING, nullptr};
    XtCallCallbacks(cascade, XmNcascadingCallback, &opening);
    Widget menu = xp_get<Widget>(cascade, XmNsubMenuId);
    if (!menu || _uif_get_iconic()) return;

    const bool in_bar = xp_get<unsigned char>(XtParent(cascade), XmNrowColumnType) == XmMENU_BAR;
    const int below = in_bar ? xp_get<Dimension>(cascade, XmNheight) : 0;
    const int beside = in_bar ? 0 : xp_get<Dimension>(cascade, XmNwidth);
    Position x, y;
    XtTranslateCoords(cascade, static_cast<Position>(beside), static_cast<Position>(below), &x, &y);

    Widget shell = XtParent(menu);
    XtRealizeWidget(shell);
    XtRealizeWidget(menu);
    XtConfigureWidget(shell, x, y, xp_get<Dimension>(menu, XmNwidth), xp_get<Dimension>(menu, XmNheight), 0);
    XtPopup(shell, XtGrabNone);
    XMapRaised(XtDisplay(menu), XtWindow(menu));
}

static void close_menu(Widget cascade) {
    Widget menu = xp_get<Widget>(cascade, XmNsubMenuId);
    if (!menu || _uif_get_iconic() || !XtIsRealized(menu)) return;
    XtPopdown(XtParent(menu));
    XUnmapWindow(XtDisplay(menu), XtWindow(menu));
}

int XpModifyCascadeButton(uif_component *component, Widget cascade, uif_attr *attributes, int n) {
    for (const uif_attr &attribute : std::span(attributes, static_cast<std::size_t>(n))) {
        if (attribute.id == attribute::activate_now) attribute.value ? open_menu(cascade) : close_menu(cascade);
    }
    return Xp_standard_modify(component, cascade, attributes, n);
}
