// The commands of the Window menu that arrange what stands in the client area.
#include "uif/xp/windows/arrangement.h"
#include "uif/xp/windows/icon.h"
#include "uif/xp/windows/window_stack.h"

void XpWmArrangeIcons() {
    xp_client_area *area = xp_main_client_area();
    if (!area) return;
    XpSetupIconBox(XpGetMainClientArea());
    XpIconUpdateArrangement(area->stack, area->iconified, area->icon_slots);
    for (const xp_client *client : area->iconified) {
        auto *icon = xp_user_data<xp_icon>(client->icon);
        XpIconClientSetPosition(icon, area->icon_slots[icon->slot].x, area->icon_slots[icon->slot].y);
    }
}

// Those that are open, the topmost last.
static std::vector<xp_client *> open_windows(const xp_client_area *area) {
    std::vector<xp_client *> windows;
    for (xp_client *client : area->stack) {
        if (!xp_client_is_iconified(client)) windows.push_back(client);
    }
    return windows;
}

static void cascade(const xp_client_area *area) {
    XpWmArrangeIcons();

    const std::vector<xp_client *> windows = open_windows(area);
    std::vector<xp_size> sizes;
    for (xp_client *client : windows) {
        if (client->state != window_state::normal) xp_give_normal_size(client);
        xp_set_window_state(client, window_state::normal);
        get_client_size(client);
        sizes.push_back({client->now.width, client->now.height});
    }
    const std::vector<xp_spot> places = xp_cascade(sizes, xp_view_size(), area->icon_box_height);
    for (std::size_t i = 0; i < windows.size(); i++) {
        windows[i]->normal.x = places[i].x;
        windows[i]->normal.y = places[i].y;
        XpClientResetSizeAndPosition(windows[i]);
    }
    if (!windows.empty()) XpWmSetCurrentClient(windows.back(), 1);
}

static void tile(const xp_client_area *area) {
    XpWmArrangeIcons();

    const std::vector<xp_client *> windows = open_windows(area);
    const std::vector<xp_geometry> places =
        xp_tile(static_cast<int>(windows.size()), xp_view_size(), area->icon_box_height);
    for (std::size_t i = 0; i < windows.size(); i++) {
        xp_client *client = windows[i];
        if (client->state == window_state::normal) get_client_size(client);
        client->now = places[i];
        xp_place(client->frame, places[i].x, places[i].y, places[i].width, places[i].height);
        xp_set_window_state(client, window_state::tiled);
    }
}

static void arrange(void (*arrange_all)(const xp_client_area *)) {
    const xp_client_area *area = xp_main_client_area();
    if (area && !area->stack.empty()) xp_change_windows([&] { arrange_all(area); });
}

void XpWmCascadeClients() {
    arrange(cascade);
}
void XpWmTileClients() {
    arrange(tile);
}
