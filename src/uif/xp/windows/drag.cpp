/*
 * Turns presses, moves and releases of the mouse on a client's title or handles into a new
 * geometry for that client. A press stores the start geometry and the pointer's place in the
 * client, a move computes client->normal and draws it as a rubber band, and a release applies it.
 * Targets are computed from the stored start, not from the last move, so clamped steps don't add
 * up.
 */
#include "uif/xp/windows/drag.h"

#include "uif/xp/app/rubber_band.h"
#include "uif/xp/windows/window_stack.h"
#include "uif/xp_app.h"

#include <algorithm>
#include <climits>

// --- targets ---

xp_geometry xp_move_target(const xp_geometry &from, int dx, int dy) {
    return {std::max(0, from.x + dx), std::max(0, from.y + dy), from.width, from.height};
}

namespace {
struct extent {
    int begin, length;
};

struct length_range {
    int least, most;
    int clamp(int length) const { return std::clamp(length, least, most); }
};

// The far end stays fixed, also when the length is clamped. From {100, 200}, by = 180 leaves a
// length of 20, which a least length of 70 raises, so the result is {230, 70}.
extent move_begin(extent from, int by, const length_range &range) {
    const int end = from.begin + from.length;
    const int length = range.clamp(end - std::max(0, from.begin + by));
    return {end - length, length};
}

extent move_end(extent from, int by, const length_range &range) {
    return {from.begin, range.clamp(from.length + by)};
}

// A window that is already larger than the limit keeps its size: a limit of 600 with 800 now gives
// 800.
int most(int limit, int now) {
    return limit ? std::max(limit, now) : INT_MAX;
}
} // namespace

// Handles count from 1 by rows of three, so the remainder by 3 gives the column: 6 moves the right
// side alone, 1 moves the left side and the top.
xp_geometry xp_resize_target(const xp_geometry &from, int handle, int dx, int dy, xp_size limit) {
    const length_range widths{70, most(limit.width, from.width)}, heights{50, most(limit.height, from.height)};
    extent across{from.x, from.width}, down{from.y, from.height};
    if (handle % 3 == 1) across = move_begin(across, dx, widths);
    if (handle % 3 == 0) across = move_end(across, dx, widths);
    if (handle <= 3) down = move_begin(down, dy, heights);
    if (handle >= 7) down = move_end(down, dy, heights);
    return {across.begin, down.begin, across.length, down.length};
}

// --- the mouse ---

static int handle_number(const xp_client *client, Widget pressed) {
    for (const xp_frame_handle &handle : xp_frame_handles) {
        if (client->decor.*handle.widget == pressed) return handle.number;
    }
    // The title is not in the table, and drag() takes 0 as a move of the whole window.
    return 0;
}

static void press(xp_client *client, const XButtonEvent &event) {
    XpRaiseTopShell();
    XpWmRaise(client);
    XpWmSetCurrentClient(client, 0);
    client->drag = xp_client_geometry(client);
    client->pressed = true;
    client->moved = false;
    client->press_x = event.x;
    client->press_y = event.y;
}

static void drag(xp_client *client, int handle, int x, int y) {
    const int dx = x - client->press_x, dy = y - client->press_y;
    // Once moved is set this test is skipped, so the window can be dragged back to where it
    // started.
    if (!client->moved && xp_is_still(dx, dy)) return;
    client->moved = true;
    if (handle == 0) {
        client->normal = xp_move_target(client->drag, dx, dy);
        return;
    }
    unsigned short width, height;
    XpGetSizeLimits(&width, &height);
    client->normal = xp_resize_target(client->drag, handle, dx, dy, {width, height});
}

static void release(xp_client *client) {
    if (client->moved) {
        XpClientRestore(client);
        XpEndClientRb();
    }
    client->pressed = client->moved = false;
}

void xp_drag_frame(Widget pressed, XtPointer data, XEvent *event, Boolean *) {
    auto *client = static_cast<xp_client *>(data);
    constexpr unsigned wheel = 4; // and above
    // A motion event has no button, so the type is tested first.
    if (event->type != MotionNotify && event->xbutton.button >= wheel) return;
    if (event->type == ButtonPress) press(client, event->xbutton);
    if (!client->pressed) return;

    const int handle = handle_number(client, pressed);
    if (event->type == MotionNotify) {
        drag(client, handle, event->xmotion.x, event->xmotion.y);
        const xp_geometry &to = client->normal;
        if (client->moved) XpDrawClientRbBox(to.x, to.y, to.width, to.height);
    } else if (event->type == ButtonRelease) {
        drag(client, handle, event->xbutton.x, event->xbutton.y);
        release(client);
    }
}
