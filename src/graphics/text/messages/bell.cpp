/*
 * Decides whether the bell may ring and rings it in the current window. bell_able needs both
 * switches on and interactive input; ring_terminal_bell doesn't look at them itself, so a caller
 * that wants to respect them asks bell_able first.
 */
#include "base/formatter.h"
#include "base/system_info.h"
#include "graphics/device_shims.h"
#include "graphics/messages.h"
#include "graphics/text/messages/application_calls.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

#include <utility>

static int flag = 1;
static bool enabled = true;

int bell_able() {
    return enabled && flag && get_input_mode() == input_modes::interactive;
}

void ring_terminal_bell(int times) {
    if (times < 1) {
        kov_printf("ring_terminal_bell:  error - # iterations <= 0\n");
        return;
    }
    graph_window *const window = get_current_window_address();
    if (!window) return;
    const busy_device busy(window);
    device_shim<&graph_fns::ring_bell>(window, times);
}

void bell_set() {
    set_bell_flag(1);
}
void bell_unset() {
    set_bell_flag(0);
}
// Answers the former value, so that a caller can put it back later.
int set_bell_flag(int on) {
    return std::exchange(flag, on);
}
int get_bell_flag() {
    return flag;
}

void bell_enable() {
    enabled = true;
}
void bell_disable() {
    enabled = false;
}
