/*
 * Decides whether a window is drawn in colour, from its type, the device's colours and two
 * switches shared by all windows. in_color_mode joins these tests. The setters answer the former
 * value, so a caller can put it back.
 */
#include "graphics/draw/colours/colour_mode.h"

#include "base/system_info.h"
#include "graphics/colours.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/window_calls.h"

#include <utility>

static int are_off, only_in_base_window;

int color_environment() {
    switch (get_cur_window_type()) {
    case 1:
    case 2:
    case 37:
        return 1;
    case 116:
        return bound::is_current_markup_3d();
    default:
        return 0;
    }
}

int in_color_mode() {
    return color_environment() && !colors_off() && colors_allowed_in_window(get_current_window_ptr());
}

int colors_off() {
    return no_hardware_colors() || are_off;
}
int set_colors_off(int off) {
    return std::exchange(are_off, off);
}
int set_color_defaults() {
    return set_colors_off(0);
}

// Only the switch brings up the message; a device without colours is reported silently, and in
// input mode 1 not at all.
int check_colors_off() {
    constexpr int replays_trail = 1;
    if (are_off) {
        msg_put("turn on colors");
        return 1;
    }
    return get_input_mode() != replays_trail && no_hardware_colors();
}

int no_hardware_colors() {
    return color_mgr_color_number() <= 1 && color_mgr_color_number_(get_wireframe_color_info()) < 1;
}
int allow_color_shading() {
    return color_mgr_color_number() > 0;
}

int colors_allowed_in_window(window_ref *window) {
    // Drawings are compared, not references, so two references to one drawing count as the same
    // window.
    return !only_in_base_window || drawing_window(window) == drawing_window(get_base_window_ptr());
}
int colors_in_base_window_only() {
    return only_in_base_window;
}
int set_colors_in_base_window_only(int on) {
    return std::exchange(only_in_base_window, on);
}
