#include "uif/xp/windows/window_menu.h"

#include "uif/instances.h"
#include "uif/texts.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/held_input.h"
#include "uif/xp/windows/icon.h"
#include "uif/xp/windows/window_stack.h"
#include "uif/xp_app.h"
#include "uif/xp_menus.h"

#include <Xm/CascadeB.h>
#include <Xm/PushB.h>
#include <Xm/RowColumn.h>
#include <Xm/Separator.h>

// --- what the entries do ---

namespace {
int lower_one_of_several(xp_client *client) {
    return xp_main_client_area()->stack.size() >= 2 ? XpWmLower(client) : 0;
}

int raise_lowest(xp_client *) {
    const std::vector<xp_client *> &stack = xp_main_client_area()->stack;
    return stack.size() >= 2 ? XpWmRaise(stack.front()) : 0;
}

using window_action = int (*)(xp_client *);

struct menu_entry {
    const wchar_t *text;
    window_action from_window; // null for a separator
    window_action from_icon;
    const char *key;
};
constexpr menu_entry entries[] = {
    {L"Restore", XpClientRestore, XpClientDeIconify, nullptr},
    {L"Minimize", XpClientIconify, nullptr, nullptr},
    {L"Maximize", XpClientMaximize, XpClientDeIconifyAndMax, nullptr},
    {L"Lower", lower_one_of_several, lower_one_of_several, nullptr},
    {},
    {L"Close", XpClientExit, XpClientExit, nullptr},
    {},
    {L"Next", lower_one_of_several, lower_one_of_several, "^F6"},
    {L"Prev", raise_lowest, raise_lowest, "Shift ^F6"},
};

// Windows that are shown without a frame have no menu either.
void run_on_current(window_action action) {
    const xp_client_area *area = xp_main_client_area();
    if (area && area->current && xp_client_is_decorated(area->current)) action(area->current);
}

void choose_for_window(Widget, XtPointer entry, XtPointer) {
    run_on_current(static_cast<const menu_entry *>(entry)->from_window);
}

void choose_for_icon(Widget button, XtPointer entry, XtPointer) {
    static_cast<const menu_entry *>(entry)->from_icon(xp_user_data<xp_icon>(button)->client);
}

// --- menus ---

Widget create_entry(Widget menu, const menu_entry &entry, void *user_data) {
    const xp_client_area *area = xp_main_client_area();
    xp_arguments look{{XmNuserData, user_data}};
    look.add_string(XmNlabelString, uif_xlate_wstr(entry.text));
    if (area && area->menu_font) look.add(XmNfontList, area->menu_font);
    Widget button = look.create(XmCreatePushButton, menu, xp_narrow(entry.text).c_str());
    if (entry.key && XpGetMenuBar()) XpSetAccelaratorText(button, entry.key);
    XtManageChild(button);
    return button;
}

void create_separator(Widget menu) {
    xp_arguments look;
    XtManageChild(look.create(XmCreateSeparator, menu, "sep"));
}

void fill_menu(Widget menu, bool of_icon, void *user_data) {
    for (const menu_entry &entry : entries) {
        if (!entry.text) {
            create_separator(menu);
            continue;
        }
        Widget button = create_entry(menu, entry, user_data);
        if (of_icon && !entry.from_icon) xp_set(button, {{XmNsensitive, False}});
        XtAddCallback(button, XmNactivateCallback, of_icon ? choose_for_icon : choose_for_window,
                      const_cast<menu_entry *>(&entry));
    }
}

// --- the keys that go from window to window ---

// Motif knows keys only by the entries of menus, so there is a menu that never shows.
void create_cycle_keys(Widget menu_bar) {
    static const struct {
        const char *name, *accelerator;
        window_action action;
    } keys[] = {
        {"next", "Ctrl <Key>F6", lower_one_of_several},
        {"previous", "Ctrl Shift <Key>F6", raise_lowest},
    };
    Widget menu = XmCreatePulldownMenu(menu_bar, const_cast<char *>("wm_popup"), nullptr, 0);
    for (const auto &key : keys) {
        xp_arguments look{{XmNaccelerator, key.accelerator}};
        Widget button = look.add_loaded_font().create(XmCreatePushButton, menu, key.name);
        const auto press = [](Widget, XtPointer action, XtPointer) {
            run_on_current(*static_cast<const window_action *>(action));
        };
        XtAddCallback(button, XmNactivateCallback, press, const_cast<window_action *>(&key.action));
        XtManageChild(button);
    }
    xp_arguments cascade{{XmNsubMenuId, menu}, {XmNmappedWhenManaged, False}, {XmNrecomputeSize, False}, {XmNwidth, 1},
                         {XmNheight, 1},       {XmNtraversalOn, False}};
    XtManageChild(cascade.add_loaded_font().create(XmCreateCascadeButton, menu_bar, "wm_popup_c"));
}

// --- the button in the frame ---

void raise_before_menu(Widget, XtPointer client, XtPointer) {
    XpWmRaise(static_cast<xp_client *>(client));
}

void close_window(void *data, unsigned long *) {
    auto *client = static_cast<xp_client *>(data);
    if (!XpWmFindClient(client)) return;
    xp_close_menu(XtParent(client->decor.menu));
    XpClientExit(client);
}

// Motif opens the menu at the first click, and still has to work off the second one: a menu that closes before that
// keeps the mouse.
void close_at_double_click(Widget, XtPointer client, XEvent *event, Boolean *) {
    static Time last_release;
    if (event->type != ButtonRelease || event->xbutton.button != Button1) return;
    const bool is_second = last_release && xp_is_double_click(last_release, event->xbutton.time);
    last_release = is_second ? 0 : event->xbutton.time;
    if (is_second) XpAddTimeout(close_window, client, 0);
}
} // namespace

void XpWmSetupPulldownMenu(xp_client *client, Widget cascade) {
    static bool have_keys;
    if (!have_keys && XpGetMenuBar()) {
        create_cycle_keys(XpGetMenuBar());
        have_keys = true;
    }
    Widget menu = XmCreatePulldownMenu(XtParent(cascade), const_cast<char *>("wm_menu"), nullptr, 0);
    fill_menu(menu, false, nullptr);
    client->restore_entry = XtNameToWidget(menu, "Restore");
    client->maximize_entry = XtNameToWidget(menu, "Maximize");
    xp_update_window_menu(client);
    _uif_gdata_init_hidden_button(client->component, "cancel", XtNameToWidget(menu, "Close"));

    xp_set(cascade, {{XmNsubMenuId, menu}});
    XtAddCallback(cascade, XmNcascadingCallback, raise_before_menu, client);
    XtAddEventHandler(cascade, ButtonReleaseMask, False, close_at_double_click, client);
}

void xp_update_window_menu(xp_client *client) {
    XtSetSensitive(client->restore_entry, client->state == window_state::maximised);
    XtSetSensitive(client->maximize_entry, !xp_client_is_maximised(client));
}

Widget XpWmSetupIconPopupMenu(xp_icon *icon, Widget title_button) {
    if (!icon || !title_button) return nullptr;
    xp_arguments look{{XmNmenuAccelerator, "Alt<Key>minus"}, {XmNmenuPost, "<Button3>"}};
    Widget menu = look.create(XmCreatePopupMenu, title_button, "wm_menu");
    fill_menu(menu, true, icon);
    return menu;
}

void xp_close_menus() {
    xp_close_opened();
    xp_close_menu(XpGetMenuBar());
    const xp_client_area *area = xp_main_client_area();
    if (!area) return;
    for (xp_client *client : area->stack) {
        xp_close_menu(XtParent(client->decor.menu));
        if (client->icon) XpIconClientUnpostMenu(xp_user_data<xp_icon>(client->icon));
    }
}
