// What is switched while the user is asked, and comes back however the question ends.
#pragma once
#include "graphics/menus.h"
#include "graphics/messages.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/window_calls.h"

class without_item_help {
public:
    without_item_help() {
        get_hlp_status(&set, &enabled);
        hlp_disable();
    }
    ~without_item_help() { set_hlp_status(set, enabled); }
    without_item_help(const without_item_help &) = delete;

private:
    int set, enabled;
};

class without_busy_clock {
public:
    without_busy_clock() : ran(end_alarm()) {}
    ~without_busy_clock() {
        if (ran) start_alarm();
    }
    without_busy_clock(const without_busy_clock &) = delete;

private:
    int ran;
};

class entered_window {
public:
    explicit entered_window(window_ref *window) : before(get_current_window_ptr()) { enter_window(window); }
    ~entered_window() {
        if (before && is_window_valid(before)) enter_window(before);
    }
    entered_window(const entered_window &) = delete;

private:
    kov_window *before;
};

// A setting that has another value meanwhile.
template <int (*get)(), int (*set)(int)> class switched_setting {
public:
    explicit switched_setting(int value) : before(get()) { set(value); }
    ~switched_setting() { set(before); }
    switched_setting(const switched_setting &) = delete;

private:
    int before;
};

// The window for Japanese is on top while there is something to type.
class raised_conversion_window {
public:
    raised_conversion_window() {
        if (!get_conversion_window_ptr()) return;
        pop_window(get_conversion_window_ptr(), 0);
        kanji_update_msg_line();
    }
    ~raised_conversion_window() {
        if (get_conversion_window_ptr()) push_window(get_conversion_window_ptr());
    }
    raised_conversion_window(const raised_conversion_window &) = delete;
};
