/*
 * Defines system colours at once when the colours have started, and until then keeps them in
 * waiting. set_init_user_defined_sys_col works off that list and sets has_started, which switches
 * set_user_defined_sys_color over. Later changes just set needs_refresh, so that several of them
 * cost one redraw in refresh_if_user_def_sys_color.
 */
#include "graphics/draw/colours/system_colours.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/colours.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

namespace {

constexpr std::size_t most_waiting = 20;
constexpr int traces_system_colors = -1956; // a run mode

struct redefined_color {
    int index;
    std::array<double, 3> rgb;
};
std::vector<redefined_color> waiting;
bool has_started, needs_refresh;

int define(const redefined_color &redefined) {
    const auto [red, green, blue] = redefined.rgb;
    return kovgr_set_system_color_map(redefined.index, red, green, blue);
}

void wait_for_start(const redefined_color &redefined) {
    // A second definition of an index replaces the first in place, even when the list is full. A
    // new index beyond the twentieth is dropped.
    const auto known = std::ranges::find(waiting, redefined.index, &redefined_color::index);
    if (known != waiting.end())
        *known = redefined;
    else if (waiting.size() < most_waiting)
        waiting.push_back(redefined);
    else if (!user_run_mode())
        kov_printf("WARNING:increase arrays in set_user_defined_sys_color");
}

// While it stands, colours that are defined are the system's.
struct system_color_mark {
    // The destructor sets 0, not the former value, so marks must not be nested.
    system_color_mark() { set_qel_system_color(1); }
    ~system_color_mark() { set_qel_system_color(0); }
};

} // namespace

int set_user_defined_sys_color(int index, const double *rgb) {
    const redefined_color redefined = {index, {rgb[0], rgb[1], rgb[2]}};
    if (has_started) {
        define(redefined);
        needs_refresh = true;
    } else {
        wait_for_start(redefined);
    }
    return has_started;
}

int set_init_user_defined_sys_col() {
    for (const redefined_color &redefined : waiting)
        if (!define(redefined)) kov_printf("ERROR: user defined system color is not set. \n");
    if (!waiting.empty()) kov_all_refresh_window();
    has_started = true;
    // Emptying the list makes a second call define nothing and answer 0.
    return static_cast<int>(std::exchange(waiting, {}).size());
}

int kovgr_set_system_color_map(int index, double red, double green, double blue) {
    const system_color_mark mark;
    if (get_run_mode() == traces_system_colors)
        kov_printf("kovgr_set_system_color_map :%d %f %f %f \n", index, red, green, blue);
    return kovgr_set_color_map(index, red, green, blue);
}

int refresh_if_user_def_sys_color(int value) {
    // The flag is cleared before the redraw, so a change made during it is kept for the next call.
    if (std::exchange(needs_refresh, false)) kov_all_refresh_window();
    return value;
}
