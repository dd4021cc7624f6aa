#include "uif/xp/windows/window_stack.h"

#include "uif/component_values.h"
#include "uif/xp/app/actions.h"
#include "uif/xp/app/replaceable_text.h"
#include "uif/xp/app/widget_calls.h"
#include "uif/xp/windows/decorations.h"
#include "uif/xp/windows/frame.h"
#include "uif/xp/windows/icon.h"
#include "uif/xp/windows/window_menu.h"
#include "uif/xp_controls.h"

#include <Xm/ScrollBar.h>
#include <Xm/ScrolledW.h>
#include <algorithm>
#include <cstdio>
#include <ranges>
#include <utility>

void xp_set_window_state(xp_client *client, int state) {
    client->state = state;
    xp_update_window_menu(client);
    xp_update_scroll_bars();
}

// Of the window or of its icon, whichever shows.
static Widget frame_of(const xp_client *client) {
    return xp_client_is_iconified(client) ? XtParent(client->icon) : client->frame;
}

static Widget focused_frame(const xp_client_area *area) {
    for (const xp_client *client : area->stack)
        if (Widget frame = frame_of(client); xp_holds_focus(frame)) return frame;
    return nullptr;
}

// Motif takes the focus from what is hidden, or out of view for a moment, and gives it to whatever comes first.
void xp_change_windows(const std::function<void()> &change) {
    xp_client_area *area = xp_main_client_area();
    if (!area || area->is_changing) return change();
    area->is_changing = true;
    Widget before = focused_frame(area);
    const bool had_focus = area->current && before == frame_of(area->current);
    change();
    if (had_focus && area->current && !xp_holds_focus(frame_of(area->current))) XpWmSetFocus(area->current);
    area->is_changing = false;
    const xp_client *focused = std::exchange(area->got_focus, nullptr);
    if (area->current && focused == area->current && before != frame_of(area->current)) xp_tell_focus(area->current);
}

// --- stacking ---

int XpWmFindClient(const void *client) {
    const xp_client_area *area = xp_main_client_area();
    return area && std::ranges::count(area->stack, client) > 0;
}

xp_client *XpWmGetTopFrame() {
    const xp_client_area *area = xp_main_client_area();
    return area && !area->stack.empty() ? area->stack.back() : nullptr;
}

uif_component *XpGetTopClient() {
    const xp_client *top = XpWmGetTopFrame();
    return top ? top->component : nullptr;
}

int PrintClientStack() {
    const xp_client_area *area = xp_main_client_area();
    if (!area) return 0;
    std::fputs("\nCLIENT WINDOW STACK:\n", stderr);
    for (const xp_client *client : area->stack)
        std::fprintf(stderr, " %s\n", client->name.c_str());
    return static_cast<int>(area->stack.size());
}

int XpWmRaise(xp_client *client) {
    if (!XpWmFindClient(client)) return 0;
    std::vector<xp_client *> &stack = xp_main_client_area()->stack;
    std::rotate(std::ranges::find(stack, client), std::ranges::find(stack, client) + 1, stack.end());
    xp_client_is_iconified(client) ? XpRaiseIconClient(client->icon) : XpRaise(client->frame);
    XpWmSetCurrentClient(client, 1); // which the application hears, and may close the window
    return 1;
}

int XpWmLower(xp_client *client) {
    if (!XpWmFindClient(client)) return 0;
    std::vector<xp_client *> &stack = xp_main_client_area()->stack;
    const auto found = std::ranges::find(stack, client);
    std::rotate(stack.begin(), found, found + 1);
    xp_client_is_iconified(client) ? XpLowerIconClient(client->icon) : XpLower(client->frame);
    XpWmSetCurrentClient(stack.back(), 1);
    return 1;
}

// --- the current window and its focus ---

int XpWmIsFocus(const xp_client *client) {
    const xp_client_area *area = xp_main_client_area();
    return area && client && area->current == client;
}

static bool can_have_focus(Widget widget) {
    if (!widget || !XtIsSensitive(widget)) return false;
    Widget window = XtIsWidget(widget) ? widget : XtParent(widget);
    return xp_get<Boolean>(window, XmNmappedWhenManaged);
}

// Motif gives the focus to nothing that is out of view.
static bool focus_on(Widget widget, Widget frame) {
    if (XmProcessTraversal(widget, XmTRAVERSE_CURRENT)) return true;
    XmScrollVisible(xp_main_client_area()->scrolled_window, frame, 0, 0);
    return XmProcessTraversal(widget, XmTRAVERSE_CURRENT);
}

static bool focus_on_title(const xp_client *client) {
    xp_set(client->title, {{XmNtraversalOn, True}});
    return focus_on(client->title, client->frame);
}

static bool focus_on_icon(const xp_client *client) {
    const auto *icon = xp_user_data<xp_icon>(client->icon);
    return icon && focus_on(icon->title_button, icon->title_frame);
}

static bool focus_on_window(xp_client *client) {
    if (!can_have_focus(client->focus_widget)) client->focus_widget = client->title;
    if (client->focus_widget == client->title) return focus_on_title(client);

    xp_set(client->title, {{XmNtraversalOn, False}});
    if (!focus_on(client->focus_widget, client->frame)) return xp_client_is_decorated(client) && focus_on_title(client);
    xp_offer_replacement(client->focus_widget);
    return true;
}

int XpWmSetFocus(xp_client *client) {
    bool is_set = false;
    xp_change_windows(
        [&] { is_set = xp_client_is_iconified(client) ? focus_on_icon(client) : focus_on_window(client); });
    return is_set;
}

static void set_active(xp_client *client, bool is_active) {
    xp_set(client->frame, {{XmNtraversalOn, is_active}});
    xp_wm_paint_decoration(client, is_active);
}

int XpWmSetCurrentClient(xp_client *client, int set_focus) {
    xp_client_area *area = xp_main_client_area();
    if (!area || (!client && !area->current)) return 0;
    xp_change_windows([&] {
        // The one before loses the focus last: else Motif would look for another place for it.
        xp_client *before = std::exchange(area->current, client);
        if (client) set_active(client, true);
        if (client && set_focus) XpWmSetFocus(client);
        if (before != client && XpWmFindClient(before)) set_active(before, false);
        if (!set_focus) area->got_focus = nullptr; // whoever says so has told the application
    });
    return 1;
}

void XpWmResetFocusOn(Widget, XEvent *, String *parameters, Cardinal *count) {
    const xp_client_area *area = xp_main_client_area();
    if (area && area->current) xp_wm_paint_decoration(area->current, *count > 0 && parameters[0][0] == 'I');
}

// --- showing and hiding ---

// Only its real size decides where a new window goes, so it shows after that.
static void show_frame(xp_client *client) {
    static xp_new_windows new_windows;
    if (xp_client_is_maximised(client)) {
        XtManageChild(client->frame);
        XtManageChild(client->form);
        return;
    }
    XtSetMappedWhenManaged(client->frame, False);
    XtManageChild(client->frame);
    XtManageChild(client->form);
    const xp_geometry natural = xp_client_geometry(client);
    const int least_width = xp_client_is_decorated(client) ? xp_client_frame_sizes().least_width() : 0;
    const xp_size size{std::max(natural.width, least_width), natural.height};
    xp_geometry &now = client->now;
    if (now.x == -1 && now.y == -1) {
        const xp_spot place = new_windows.place(size, xp_view_size());
        now.x = place.x;
        now.y = place.y;
    }
    xp_place(client->frame, now.x, now.y, size.width, size.height);
    XtSetMappedWhenManaged(client->frame, True);
}

int XpWmManage(xp_client *client) {
    xp_client_area *area = xp_main_client_area();
    if (!area) return 0;
    if (xp_client_is_iconified(client)) return XpWmDeIconify(client);
    if (XtIsManaged(client->frame)) return 1;

    area->stack.push_back(client);
    xp_set_window_state(client, xp_client_is_maximised(client) ? client->state : window_state::normal);
    xp_change_windows([&] {
        show_frame(client);
        XpRaise(client->frame);
        XpWmSetCurrentClient(client, 1);
    });
    return 1;
}

// Motif forgets a size that is set while the frame isn't managed.
static void give_normal_size_unseen(xp_client *client) {
    XtSetMappedWhenManaged(client->frame, False);
    XtManageChild(client->frame);
    xp_give_normal_size(client);
    XtUnmanageChild(client->frame);
    XtSetMappedWhenManaged(client->frame, True);
}

static void remove_icon(xp_client_area *area, xp_client *client) {
    std::erase(area->iconified, client);
    if (client->icon) XpUnmanageIconClient(client->icon);
}

int XpWmUnmanage(xp_client *client) {
    xp_client_area *area = xp_main_client_area();
    if (!area || !XpWmFindClient(client)) {
        client->state = window_state::unmanaged;
        return 0;
    }
    xp_change_windows([&] {
        if (area->current == client) area->current = nullptr;
        std::erase(area->stack, client);
        remove_icon(area, client);
        if (client->icon) XpIconRemoveArrangement(xp_user_data<xp_icon>(client->icon), area->icon_slots);
        XtUnmanageChild(client->frame);
        if (xp_client_fills_view(client)) give_normal_size_unseen(client);
        xp_set_window_state(client, window_state::unmanaged);

        if (area->current) return; // another window went
        area->stack.empty() ? XpMainSetFocus() : XpWmRaise(area->stack.back());
    });
    return 1;
}

// --- maximised windows and icons ---

int XpWmMaximize(xp_client *client) {
    const xp_client_area *area = xp_main_client_area();
    if (!area) return 0;
    xp_set_window_state(client, window_state::maximised);
    xp_set(client->frame, {{XmNleftAttachment, XmATTACH_FORM},
                           {XmNleftOffset, 0},
                           {XmNtopAttachment, XmATTACH_FORM},
                           {XmNtopOffset, 0},
                           {XmNrightAttachment, XmATTACH_OPPOSITE_WIDGET},
                           {XmNrightWidget, area->anchor},
                           {XmNrightOffset, 0},
                           {XmNbottomAttachment, XmATTACH_OPPOSITE_WIDGET},
                           {XmNbottomWidget, area->anchor},
                           {XmNbottomOffset, 0}});
    return 1;
}

int XpWmUnmaximize(xp_client *client) {
    if (!xp_main_client_area()) return 0;
    xp_set_window_state(client, window_state::normal);
    return 1;
}

namespace {
// What a window is while it is an icon, and what it was before and is again afterwards.
struct icon_state {
    int open, iconified;
};
constexpr icon_state icon_states[] = {
    {window_state::normal, window_state::iconified},
    {window_state::maximised, window_state::iconified_from_maximised},
    {window_state::maximised_by_hint, window_state::iconified_from_hint},
    {window_state::tiled, window_state::iconified_from_tiled},
};
} // namespace

int XpWmIconifiedClients() {
    const xp_client_area *area = xp_main_client_area();
    return area ? static_cast<int>(area->iconified.size()) : 0;
}

int XpWmIconify(xp_client *client) {
    xp_client_area *area = xp_main_client_area();
    const auto states = std::ranges::find(icon_states, client->state, &icon_state::open);
    if (!area || !XpWmFindClient(client) || states == std::end(icon_states)) return 0;

    if (!client->icon) client->icon = XpCreateIconClient(nullptr, client);
    xp_change_windows([&] {
        XtUnmanageChild(client->frame);
        XpManageIconClient(client->icon);
        auto *icon = xp_user_data<xp_icon>(client->icon);
        if (icon->slot == -1) icon->slot = XpIconAddArrangement(icon, area->icon_slots);
        area->iconified.push_back(client);
        XpIconClientSetPosition(icon, area->icon_slots[icon->slot].x, area->icon_slots[icon->slot].y);
        for (const xp_client *iconified : std::views::reverse(area->iconified))
            XpLowerIconClient(iconified->icon);

        xp_set_window_state(client, states->iconified);
        XpWmSetCurrentClient(client, 1);
    });
    return 1;
}

int XpWmDeIconify(xp_client *client) {
    xp_client_area *area = xp_main_client_area();
    const auto states = std::ranges::find(icon_states, client->state, &icon_state::iconified);
    if (!area || states == std::end(icon_states)) return 0;

    if (states->open == window_state::maximised) XpWmMaximize(client);
    xp_set_window_state(client, states->open);
    xp_change_windows([&] {
        XtManageChild(client->frame);
        remove_icon(area, client);
        XpWmRaise(client);
    });
    return 1;
}

// --- the action of all components that take a click ---

void GrabClientFocus(Widget widget, XEvent *, String *, Cardinal *) {
    for (Widget around = widget; around; around = XtParent(around)) {
        void *user_data = xp_user_data<void>(around);
        if (!XpWmFindClient(user_data)) continue;
        auto *client = static_cast<xp_client *>(user_data);
        if (XpWmIsFocus(client)) continue;

        client->focus_widget = widget;
        if (!client->component) continue;
        modify_attribute(client->component, attribute::make_current, 1);
        xp_keep_text(); // a click puts the cursor into it
        _uif_client_activate(client->component);
        return;
    }
    if (XtIsSubclass(widget, xmScrollBarWidgetClass)) XmProcessTraversal(widget, XmTRAVERSE_CURRENT);
}
