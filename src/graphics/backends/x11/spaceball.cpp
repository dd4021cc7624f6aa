/*
 * Finds a Spaceball through libspnav and translates its events, which arrive as X client messages.
 * SPW_InputCheckForSpaceball opens the connection that the events need. Each motion is kept in
 * last, so that SPW_Rezero can make it the rest from which later motions are counted.
 */
#include "graphics/backends/x11/spaceball.h"

#include <algorithm>
#include <iterator>

#include <spnav.h>

namespace {

double rest[6], last[6];

// Asked on a connection of its own, which must be closed before X gets one.
bool is_spaceball_connected() {
    constexpr int spaceballs[] = {SPNAV_DEV_SB2003, SPNAV_DEV_SB3003, SPNAV_DEV_SB4000, SPNAV_DEV_SM5000,
                                  SPNAV_DEV_SB5000};
    if (spnav_open() < 0) return false;
    const int type = spnav_dev_type();
    spnav_close();
    return std::ranges::find(spaceballs, type) != std::end(spaceballs);
}

} // namespace

int SPW_InputCheckForSpaceball(Display *display, Window window) {
    return is_spaceball_connected() && spnav_x11_open(display, window) == 0;
}

int SPW_InputIsSpaceballEvent(const XEvent *event, spaceball_event *told) {
    spnav_event read;
    if (event->type != ClientMessage || !spnav_x11_event(event, &read)) return 0;
    *told = {};
    if (read.type == SPNAV_EVENT_BUTTON) {
        // Letting go of a button has kind 0, but still counts as an event of the Spaceball.
        told->kind = read.button.press ? spaceball_event::pressed : 0;
        // The library counts buttons from 0.
        told->button = read.button.bnum + 1;
        return 1;
    }
    const int values[] = {read.motion.x, read.motion.y, read.motion.z, read.motion.rx, read.motion.ry, read.motion.rz};
    std::copy(std::begin(values), std::end(values), last);
    told->kind = spaceball_event::moved;
    // The axes are told relative to the rest: 120 with a rest of 20 gives 100.
    std::transform(last, last + 6, rest, told->axes, std::minus<>());
    return 1;
}

int SPW_Rezero(Display *) {
    std::copy(std::begin(last), std::end(last), rest);
    return 0;
}

int SPW_Beep(Display *display, const char *) {
    constexpr int loudness = 50;
    return XBell(display, loudness);
}
