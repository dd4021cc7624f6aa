// What happens in a drawing area: the call data of reason::graphics_input, and of reason::graphics_event, which tells
// of X events in windows that no widget owns. Valid while the callbacks run.
#pragma once
#include "uif/xp_types.h"

namespace graphics_kind {
enum : int {
    expose = 1,
    resize = 2,
    focus = 4,
    button_press = 8,
    button_release = 16,
    key_press = 32,
    key_release = 64,
    drag = 128,
    motion = 256,
    x_event = 261, // the only kind of reason::graphics_event
};
}

struct uif_gwindow_cb_data {
    int kind = 0;
    int detail = 0;     // the button: 1, 2 or 4
    int key = 0;        // the character that it gives, in Latin-1; of others, such as arrows, the number in X (XK_Up)
    float x = 0, y = 0; // of the pointer, in pixels of the area
    int state = 0;      // 8 for Shift, 16 for Control, 32 for Lock
    float width = 0, height = 0;
    // Of reason::graphics_event only:
    XEvent *event = nullptr;
    wchar_t *trail_text = nullptr;    // a callback leaves here what the trail shall say; released after the callbacks
    wchar_t *replayed_text = nullptr; // what the trail says when it is replayed
};
