#include "graphics/input.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

int kov_get_mouse_info(mouse_info *info) {
    graph_window *const window = get_current_window_address();
    const busy_device busy(window);
    return window->functions.get_mouse_info(window, info);
}

int kov_set_mouse(const mouse_info *target) {
    if (target->id < 0) return 0;
    graph_window *const window = get_current_window_address();
    const busy_device busy(window);
    return window->functions.set_mouse(window, target);
}
