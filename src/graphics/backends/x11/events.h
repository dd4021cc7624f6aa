// Reads what the X server tells, and finds out what it comes to.
#pragma once
#include "graphics/backends/x_device.h"
#include "graphics/input.h"

struct x_input {
    enum kind {
        notified = 0,
        entered = 1, // or resized
        left = 3,
        pressed = 5,
        moved = 7,
        typed = 9,
        released = 13,
        asked_to_close = 14,
        pasted = 17,
        dialog_told = 19,
        device_moved = 20,
    };
    int result = notified;
    Window window = 0;
    int x = 0, y = 0; // in the window
    int button = 0;   // a pick_code, with the control key
    int key = 0;      // a key code of keys.h
    unsigned modifiers = 0;
    input_event event{};
};
void xwn_xin(x_input *input); // waits for the next one that means something

// The size of a window that the user has changed since the last call; null without one.
resize_record *x_take_resize();

// For who takes exposures out of the queue, by which new sizes are found.
void x_look_for_resize(int id);

// While they are off, new sizes of graphics windows wait. Answers the setting before.
int set_graphics_interrupts(int on);
int xwn_load_pre_event_func(int on); // whether notifications are looked for while nothing happens; answers 1

// What a key event types, and what a button is; 0 for nothing.
int x_key_of(XKeyEvent *event, KeySym *keysym);
int x_button_of(const XButtonEvent &event);

bool XPendingWithDelay(Display *display); // whether there is an event now, or in the next 20 ms

// Where the header menu's frame is raised, other menus follow.
void x11_enable_header_border_events(Window header);
Window x11_get_outer_window(Display *display, Window window);

// Fetches an event. Frameworks that have the connection bring a function of their own.
int x_next_event(XEvent *event);
