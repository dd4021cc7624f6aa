/*
 * Lays out, draws and picks scroll bars. init_msg_scroll_bar makes or reuses a bar's window and
 * works out the boxes of its parts, from which both the drawing and the picking functions read. A
 * pick is led from the bar's window to its parent and becomes a step or a fraction for the bar's
 * function. The pick itself doesn't move the bubble: whoever owns the lines scrolls them and then
 * gives the new place to display_msg_bubble.
 */
#include "graphics/text/messages/scroll_bars.h"

#include "base/memory_blocks.h"
#include "graphics/draw_primitives.h"
#include "graphics/messages.h"
#include "graphics/text/messages/text_writing.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double bar_width = 1000; // of the bar's window, in its own units
constexpr int line_color = 0, background_color = 3;

bool is_vertical(const msg_scroll_bar &bar) {
    return bar.kind == scroll_bar_kind::vertical;
}
int axis_along(const msg_scroll_bar &bar) {
    return is_vertical(bar) ? 1 : 0;
}

// The part of the bar between two places along it.
msg_scroll_bar::box part_of_bar(const msg_scroll_bar &bar, double from, double to, double thickness) {
    // Axis 0 is x and 1 is y, so 1 - along is the other one. Across the bar, the box begins at 0.
    const int along = axis_along(bar), across = 1 - along;
    msg_scroll_bar::box box = {};
    box.lower_left[along] = from;
    box.upper_right[along] = to;
    box.upper_right[across] = thickness;
    return box;
}

void lay_out(msg_scroll_bar &bar, double width, double height) {
    // The bar's window counts as 1000 units wide whatever its size, and its height follows in
    // proportion. A vertical bar of 2 by 20 is thus 10000 long and 1000 thick: the arrows take 0
    // to 1000 and 9000 to 10000, half the bubble is 8000 * 0.015 = 120, and its middle moves from
    // 1120 to 8880.
    const double scaled_height = bar_width * height / width;
    const double length = is_vertical(bar) ? scaled_height : bar_width;
    const double thickness = is_vertical(bar) ? bar_width : scaled_height;
    bar.near_arrow = part_of_bar(bar, 0, thickness, thickness);
    bar.far_arrow = part_of_bar(bar, length - thickness, length, thickness);
    bar.trough = part_of_bar(bar, thickness, length - thickness, thickness);
    bar.bubble_half_length = (length - 2 * thickness) * 0.015;
    bar.start = thickness + bar.bubble_half_length;
    bar.end = length - thickness - bar.bubble_half_length;
    // No place from 0 to 1 is near -1, so the next call of display_msg_bubble draws in any case.
    bar.last_position = -1;
}

// The arrow at the far end has its x turned over, the one at the near end its y.
void draw_arrow(const msg_scroll_bar &bar, const msg_scroll_bar::box &box, bool far_end) {
    constexpr double vertical_arrow[3][2] = {{-0.5, -0.4}, {0, 0.5}, {0.5, -0.4}};
    constexpr double horizontal_arrow[3][2] = {{0.4, 0.5}, {-0.4, 0}, {0.4, -0.5}};
    const auto &shape = is_vertical(bar) ? vertical_arrow : horizontal_arrow;
    const double *const low = box.lower_left, *const high = box.upper_right;
    // The shapes reach at most 0.5 from the middle, and the unit is half the shorter side: in a
    // box of 1000 by 1000, an arrow's corners lie at most 250 from the middle along either axis.
    const double unit = std::min(high[0] - low[0], high[1] - low[1]) / 2;
    vector corners[3] = {};
    for (int i = 0; i < 3; i++) {
        corners[i][0] = (low[0] + high[0]) / 2 + unit * (far_end ? -shape[i][0] : shape[i][0]);
        corners[i][1] = (low[1] + high[1]) / 2 + unit * (far_end ? shape[i][1] : -shape[i][1]);
    }
    draw_filled_poly(bar.window, corners, 3, line_color, line_color);
}

// The sides of the trough next to the arrows.
void draw_trough_ends(const msg_scroll_bar &bar) {
    const int along = axis_along(bar);
    const double *const low = bar.trough.lower_left, *const high = bar.trough.upper_right;
    const int color = set_color_(bar.window, line_color);
    for (const double place : {low[along], high[along]}) {
        // The ends start as opposite corners of the trough. Giving both the same place along the
        // bar leaves a line straight across it.
        vector from = {low[0], low[1], 0}, to = {high[0], high[1], 0};
        from[along] = to[along] = place;
        putlin(bar.window, from, to);
    }
    set_color_(bar.window, color);
}

void draw_bar(msg_scroll_bar &bar) {
    clear_window_(bar.window);
    const tool_drawing drawing(bar.window);
    draw_arrow(bar, bar.far_arrow, true);
    draw_arrow(bar, bar.near_arrow, false);
    // Clearing the window has wiped the bubble as well. Its place is kept aside and -1 set, or
    // display_msg_bubble would take it as standing there already. A bar that hasn't been drawn yet
    // starts at 0.
    const double place = std::max(bar.last_position, 0.0);
    bar.last_position = -1;
    display_msg_bubble(&bar, place);
}

bool holds(const msg_scroll_bar::box &box, const vector point) {
    return point[0] >= box.lower_left[0] && point[0] <= box.upper_right[0] && point[1] >= box.lower_left[1] &&
           point[1] <= box.upper_right[1];
}

bool is_shown(const msg_scroll_bar *bar) {
    return bar && bar->window;
}

int msg_scroll_pick(graph_window *bar_window, const double *point, int kind, int pressed) {
    // The bars are recorded in the parent of the picked window, so its id is checked before its
    // address is fetched.
    if (kind != 1 || !pressed || !is_window_id_valid(bar_window->parent_id)) return 0;
    graph_window *const window = get_window_address(bar_window->parent_id);
    for (const msg_scroll_bar *bar : {window->scroll_bar, window->horizontal_scroll_bar})
        if (bar && bar->window == bar_window) return msg_scrollbar_pick(window, bar, point);
    return 0;
}

} // namespace

msg_scroll_bar *init_msg_scroll_bar(graph_window *window, const vector lower_left, const vector upper_right, char kind,
                                    scroll_bar_function picked) {
    const double width = upper_right[0] - lower_left[0], height = upper_right[1] - lower_left[1];
    if (!(width > 0 && height > 0)) return nullptr;
    // A reference to the pointer in the window, so that a new record is stored there at once.
    msg_scroll_bar *&bar = kind == scroll_bar_kind::vertical ? window->scroll_bar : window->horizontal_scroll_bar;
    if (!is_shown(bar)) {
        const double place[] = {width, height, lower_left[0], lower_left[1]};
        // The window that was current is entered again after the bar's window is made, so that the
        // caller goes on drawing where it was.
        kov_window *const current = get_current_window_ptr();
        graph_window *const bar_window = create_sub_window(window->id, place);
        if (!bar_window) return nullptr;
        if (current) enter_window(current);
        if (!bar) bar = getmem_records<msg_scroll_bar>(1);
        bar->window = bar_window;
        set_win_immediate_pick_func(bar_window, msg_scroll_pick);
    }
    bar->kind = kind;
    bar->picked = picked;
    // A bar that was there already is laid out anew, too, from the box given now.
    lay_out(*bar, width, height);
    return bar;
}

int display_msg_bubble(msg_scroll_bar *bar, double place) {
    if (!is_shown(bar)) return 0;
    if (place >= 0 && std::fabs(place - bar->last_position) <= 1e-9) return 1;
    const tool_drawing drawing(bar->window);
    bar->last_position = std::clamp(place, 0.0, 1.0);
    // Filling the trough removes the old bubble but also covers the lines at its ends, which are
    // therefore drawn after it.
    draw_filled_box(bar->window, bar->trough.lower_left, bar->trough.upper_right, background_color);
    draw_trough_ends(*bar);
    // In the bar of 10000 units, place 0.5 gives 1120 + 0.5 * 7760 = 5000, and the bubble reaches
    // from 4880 to 5120. At 0 and 1 it touches the arrows.
    const double middle = bar->start + bar->last_position * (bar->end - bar->start);
    const double thickness = bar->trough.upper_right[1 - axis_along(*bar)];
    const msg_scroll_bar::box bubble =
        part_of_bar(*bar, middle - bar->bubble_half_length, middle + bar->bubble_half_length, thickness);
    draw_filled_box(bar->window, bubble.lower_left, bubble.upper_right, line_color);
    return 1;
}

int msg_scrollbar_pick(graph_window *window, const msg_scroll_bar *bar, const vector point) {
    constexpr int forward = 1, backward = -1;
    // The bar's function gets either a step or a fraction, the other pointer being null. Both
    // point to locals, so it mustn't keep them.
    if (holds(bar->far_arrow, point)) return bar->picked(window, &forward, nullptr);
    if (holds(bar->near_arrow, point)) return bar->picked(window, &backward, nullptr);
    if (!holds(bar->trough, point)) return 0;
    // The reverse of the bubble's formula: 3060 in the same bar gives 1940 / 7760 = 0.25. Points
    // closer to an arrow than half a bubble lie outside 0 to 1 and are clamped.
    const double fraction = std::clamp((point[axis_along(*bar)] - bar->start) / (bar->end - bar->start), 0.0, 1.0);
    return bar->picked(window, nullptr, &fraction);
}

int display_msg_scroll_bar(window_ref *ref) {
    const graph_window *const window = drawing_window(ref);
    int shown = 0;
    for (msg_scroll_bar *bar : {window->scroll_bar, window->horizontal_scroll_bar}) {
        if (!is_shown(bar)) continue;
        draw_bar(*bar);
        shown = 1;
    }
    return shown;
}

int refresh_msg_scroll_bar(window_ref *ref, window_ref *bar_window) {
    const graph_window *const window = drawing_window(ref);
    for (msg_scroll_bar *bar : {window->scroll_bar, window->horizontal_scroll_bar}) {
        // Just the bar whose window is named is drawn; 0 tells the caller that the window is no
        // shown bar of this one.
        if (!is_shown(bar) || bar->window != drawing_window(bar_window)) continue;
        draw_bar(*bar);
        return 1;
    }
    return 0;
}
