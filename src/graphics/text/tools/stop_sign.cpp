#include "graphics/text/tools/stop_sign.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/scanner.h"
#include "base/system_info.h"
#include "graphics/device_shims.h"
#include "graphics/draw_primitives.h"
#include "graphics/text/answers/scopes.h"
#include "graphics/text/messages/text_writing.h"
#include "graphics/trail.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numbers>
#include <string_view>
#include <utility>

namespace {

constexpr int highest_caller = 100;
constexpr char trail_start[] = "@ stop sign picked";

struct {
    int picked = 0; // the button, until the next poll
    int (*callback)(int button) = nullptr;
    std::array<int, highest_caller + 1> polls = {}; // since the last line of the trail
    std::map<std::string_view, int> owners;         // and how often each has polled
    bool is_hit = false;
} stop;

int note_pick(graph_window *, const double *, int button, int pressed) {
    if (pressed) stop.picked = button;
    return 0;
}

// In the window's own units, of which it has 1000 each way.
void draw_octagon(window_ref *window) {
    constexpr double middle = 500, radius = 400;
    const double half_side = radius * std::tan(std::numbers::pi / 8);
    const double near[] = {middle - radius, middle - half_side}, far[] = {middle + half_side, middle + radius};
    const vector corners[] = {{far[0], near[0]}, {far[1], near[1]}, {far[1], far[0]},   {far[0], far[1]},
                              {near[1], far[1]}, {near[0], far[0]}, {near[0], near[1]}, {near[1], near[0]}};
    const double width = kov_set_line_width(0);
    draw_filled_poly(window, corners, static_cast<int>(std::size(corners)), 1, 2);
    kov_set_line_width(width);
}

int draw_stop_sign(graph_window *window) {
    const tool_drawing drawing(window);
    draw_octagon(window);
    set_text_color_(window, 2);
    const vector start = {100, 400, 0};
    horwchar_(window, start, L"STOP", 0);
    return 1;
}

int take_pick() {
    if (!stop_sign_exists()) return 0;
    int button = std::exchange(stop.picked, 0);
    if (!button) device_shim<&graph_fns::check_button_event>(get_stop_win_ptr(), &button);
    return button;
}

bool was_picked_in_trail(int caller) {
    narrow_trail_line line;
    if (!trl_input_version() || !trl_look(line) || !std::string_view(line).starts_with(trail_start)) return false;
    int recorded_caller, polls;
    if (kov_sscanf(line + std::size(trail_start) - 1, "%d %d", &recorded_caller, &polls) != 2) return false;
    if (recorded_caller != caller || polls != stop.polls[caller]) return false;
    trl_get(line);
    return true;
}

void write_pick(int caller) {
    trl_put(kov_sprintf(nullptr, "%s %d %d\n", trail_start, caller, stop.polls[caller]));
}

} // namespace

kov_window *create_stop_sign() {
    if (stop_sign_exists()) return get_stop_win_ptr();
    kov_window *const messages = get_message_window_ptr();
    if (!get_graphics_type() || !messages) return nullptr;
    stop.picked = 0;
    const switched_setting<get_graphics_busy, set_graphics_busy> busy(1);
    const entered_window user_window(get_current_window_ptr()); // whose title stays marked while the sign is made
    const double size = 2 * get_msg_height();
    vector lower, upper;
    get_window_outline(messages, lower, upper);
    const double place[] = {size, size, upper[0] - lower[0] - size, 0};
    graph_window *const window = create_sub_window(get_message_window(), place);
    if (!window) return nullptr;
    set_stop_sign_window(window);
    set_win_immediate_pick_func(window, note_pick);
    window->refresh = draw_stop_sign;
    draw_stop_sign(window);
    return get_stop_win_ptr();
}

int delete_stop_sign() {
    stop.callback = nullptr;
    stop.picked = 0;
    if (stop_sign_exists()) delete_window_(get_stop_win_ptr());
    return 1;
}

int stop_sign_exists() {
    return get_stop_win_ptr() != nullptr;
}

int check_stop_event_low(int caller) {
    if (caller < 0 || caller > highest_caller) {
        if (!user_run_mode()) kov_printf("check_stop_event_low: invalid caller_id %d\n", caller);
        caller = 0;
    }
    stop.polls[caller]++;
    int button = take_pick();
    if (!button && was_picked_in_trail(caller)) button = 1;
    if (button) write_pick(caller);
    return button;
}
int check_stop_event() {
    return check_stop_event_low(0);
}
int stop_sign_picked() {
    return stop_sign_picked_trail(0);
}
int stop_sign_picked_trail(int caller) {
    return check_stop_event_low(caller) != 0;
}
int stop_sign_picked_trl(const char *, int *polls) {
    ++*polls;
    return stop_sign_picked();
}

void kov_on_stop_event(int (*callback)(int button)) {
    stop.callback = callback;
}

int stop_action() {
    if (!stop_sign_exists() || !stop.callback) return 0;
    const int button = check_stop_event();
    if (button) stop.callback(button);
    return button != 0;
}

void clear_stop_sign_trail_counters() {
    stop.polls.fill(0);
}

int setup_check_stop_sign(const char *owner) {
    if (!stop.owners.try_emplace(owner, 0).second) return 0;
    create_stop_sign();
    return 1;
}

int check_stop_sign_hit(const char *owner) {
    const auto found = stop.owners.find(owner);
    if (found == stop.owners.end()) return 0;
    if (stop.is_hit) return 1;
    create_stop_sign();
    if (!stop_sign_picked_trl(owner, &found->second)) return 0;
    stop.is_hit = true;
    trl_close_input();
    return 1;
}

void reset_check_stop_sign() {
    stop.is_hit = false;
}

void remove_check_stop_sign(const char *owner) {
    if (!stop.owners.erase(owner)) {
        dbg_err_crash("remove_check_stop_sign", "%s hasn't got one !", owner);
        return;
    }
    if (!stop.owners.empty()) return;
    reset_check_stop_sign();
    delete_stop_sign();
}

void debug_stop_signs() {
    int number = 0;
    for (const auto &[owner, polls] : stop.owners)
        kov_printf("STOP #%d : Put up by %s. Counter : %d.\n", number++, owner.data(), polls);
}
