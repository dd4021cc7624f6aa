// How menus reach the screen: through the device of the current window.
#pragma once
#include "graphics/commands.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

inline bool menus_have_device() {
    return get_graphics_type() && get_current_window_address();
}

// Calls a function of the device; 0 without graphics.
template <auto slot, class... A> int call_menu_device(A... arguments) {
    if (!menus_have_device()) return 0;
    graph_window *const window = get_current_window_address();
    const busy_device busy(window);
    return (window->functions.*slot)(window, arguments...);
}

// While one of these stands, the pointer changes no row.
class ignored_interrupts {
public:
    ignored_interrupts() : previous(get_ignore_interrupts()) { set_ignore_interrupts(1); }
    ~ignored_interrupts() { set_ignore_interrupts(previous); }
    ignored_interrupts(const ignored_interrupts &) = delete;

private:
    int previous;
};
