#include "graphics/sampling.h"

#include "base/system_info.h"
#include "graphics/commands.h"
#include "graphics/device_table.h"
#include "graphics/draw/tools/crosshair.h"
#include "graphics/draw/tools/grid.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/input.h"
#include "graphics/messages.h"
#include "graphics/trail.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/outlines.h"
#include "math/vectors.h"

#include <optional>
#include <utility>

namespace {

constexpr int all_buttons = pick_code::buttons;

sample_function loop_user_pick, sample_user_pick;
int window_was_cleared, thermo_tools_reset;
int dynamic_window = -1;
vector dynamic_point;

bool lies_in(int button, int mask) {
    return button != 0 && (button & ~mask) == 0;
}

bool has_command() {
    return what_is_next_command()[0] != 0;
}

// Not any more when somebody has deleted the window, which leaves that of the messages.
bool can_pick() {
    return !kovexit_() && kov_get_current_window() >= 0;
}

void refuse_commands(int before) {
    if (how_many_command_on_stack() <= before) return;
    msg_put("Pick inside the window");
    while (how_many_command_on_stack() > before)
        kovmenu_clear_top_command();
}

// A command that comes while the user should pick: run, left to the caller, or refused, and so is what it leaves when
// it runs. Nothing when sampling goes on.
std::optional<int> handle_command(bool event_mode) {
    const kept_attributes kept;
    const int before = how_many_command_on_stack() - 1;
    bool has_run = false;
    while (how_many_command_on_stack() > before && kovmenu_immediate())
        has_run = true;
    if (!event_mode) refuse_commands(before);
    if (!has_run && !event_mode) return std::nullopt;
    return has_command() ? command_waits : no_command_left;
}

// The colour, width and mode of the feedback, as long as the user picks.
class feedback_attributes {
public:
    feedback_attributes(bool inverts, const sample_loop_options &options) {
        if (inverts) draw_mode(draw_modes::invert);
        invalidate_gc_attributes();
        set_color(options.color);
        kov_set_line_width(options.line_width);
    }

private:
    kept_attributes kept;
};

class sampling {
public:
    sampling(const vector base, vector anchor, vector sample, int *button, const sample_loop_calls &calls,
             const sample_loop_options &options)
        : base(base), anchor(anchor), sample(sample), button(button), calls(calls), options(options),
          other_buttons(all_buttons & ~options.accepting_buttons & ~options.aborting_buttons) {}

    ~sampling() { under_way = outer; }
    sampling(const sampling &) = delete;

    int run() {
        *button = 0;
        window_was_cleared = 0;
        {
            std::optional<feedback_attributes> attributes;
            if (calls.feedback || calls.on_drag) attributes.emplace(calls.feedback != nullptr, options);
            while (!stopped && !has_ended())
                take_sample();
        }
        if (stopped && calls.on_drag && !command_result) *button = options.accepting_buttons;
        if (lies_in(*button, options.accepting_buttons) && calls.on_accept) {
            set_crosshair(0);
            result = calls.on_accept(base, sample, 1);
            set_crosshair(1);
        }
        if (lies_in(*button, options.aborting_buttons) && calls.on_abort) result = calls.on_abort(base, sample, 1);
        return command_result ? command_result : result;
    }

    static bool draws_in(const graph_window *window) { return under_way && under_way->shown_in == window; }
    static bool shows_feedback_in(const graph_window *window) {
        return draws_in(window) && under_way->calls.feedback && !under_way->held && !window_was_cleared &&
               !under_way->has_ended() && (!under_way->is_first || under_way->options.erase_first);
    }
    static void show_feedback_again() {
        const feedback_attributes attributes(true, under_way->options);
        set_line_type(under_way->line_style);
        under_way->calls.feedback(under_way->base, under_way->anchor, 1);
        window_was_cleared = 0;
    }

private:
    static inline const sampling *under_way;
    const sampling *const outer = std::exchange(under_way, this);
    graph_window *shown_in = get_current_window_address(); // the user may have gone on to another window
    const int line_style = get_line_style();
    const double *base;
    double *anchor, *sample;
    int *button;
    const sample_loop_calls &calls;
    const sample_loop_options &options;
    int other_buttons;
    int held = 0, result = 0, command_result = 0;
    bool is_first = true, stopped = false;

    bool has_ended() const {
        if (!can_pick()) return true;
        return lies_in(*button, options.accepting_buttons) || lies_in(*button, options.aborting_buttons);
    }

    void take_sample() {
        const int taken =
            kov_sample_xy_(sample, button, calls.on_drag ? &held : nullptr, options.snap, calls.on_command != nullptr);
        if (!can_pick()) return erase_feedback(false);
        if (loop_user_pick) loop_user_pick(sample, button);
        const bool dragging = held != 0;
        if (calls.on_drag && !dragging) stopped = true;
        if (taken != sample_taken && calls.on_command) {
            if (taken == no_command_left) return;
            int value = 0;
            command_result = calls.on_command(&value);
            if (!command_result) return;
            *button = options.aborting_buttons;
            stopped = true;
        }
        erase_feedback(dragging);
        if (stopped && command_result) return;
        if (calls.on_sample) result = calls.on_sample(base, anchor, sample, button, dragging);
        if (!dragging) show_sample();
        if (dragging && !is_first && calls.on_drag && !equal_points(sample, anchor))
            result = calls.on_drag(base, anchor, sample, held);
        if (!dragging || is_first) copy_vector(sample, anchor);
        is_first = false;
    }

    static bool equal_points(const vector a, const vector b) { return a[0] == b[0] && a[1] == b[1] && a[2] == b[2]; }

    void erase_feedback(bool dragging) {
        const bool is_shown = (!is_first || options.erase_first) && is_window_valid(shown_in);
        graph_window *const current = get_current_window_address();
        if (!std::exchange(window_was_cleared, 0) && is_shown && !dragging && calls.feedback) {
            enter_window(shown_in);
            result = calls.feedback(base, anchor, 0);
            enter_window(current);
        }
        shown_in = current;
    }

    void show_sample() {
        if (*button == 0) {
            if (calls.feedback) result = calls.feedback(base, sample, 1);
        } else if (other_buttons && (*button & other_buttons) == other_buttons) {
            if (calls.on_button)
                result = calls.on_button(base, anchor, sample, 1);
            else if (calls.feedback)
                result = calls.feedback(base, sample, 1);
        }
    }
};

int draw_box_to(const vector base, const vector point, int) {
    draw_box(get_current_window_ptr(), base, point);
    return 0;
}

} // namespace

void forget_feedback(graph_window *cleared) {
    cleared->crosshair.shown = 0;
    cleared->drafting.shows_reference_mark = 0;
    if (sampling::draws_in(cleared)) window_was_cleared = 1;
}

feedback_put_back::feedback_put_back(graph_window *window)
    : window(window), has_crosshair(window->crosshair.shown), has_reference_mark(window->drafting.shows_reference_mark),
      has_rubber_band(sampling::shows_feedback_in(window)) {}
feedback_put_back::~feedback_put_back() {
    if (!is_window_valid(window)) return;
    if (has_reference_mark) show_reference_mark_again(window);
    if (has_crosshair) {
        window->crosshair.shown = 0;
        set_crosshair_(window, 1);
    }
    if (has_rubber_band && sampling::draws_in(window)) sampling::show_feedback_again();
}

sample_function set_sample_loop_user_pick(sample_function function) {
    return std::exchange(loop_user_pick, function);
}
sample_function set_samplexy_user_pick(sample_function function) {
    return std::exchange(sample_user_pick, function);
}
int set_asynchronous_window_clear(int on) {
    return window_was_cleared = on;
}

int set_dynamic_application_window(window_ref *window, const vector point) {
    dynamic_window = get_window_id(window);
    if (point) copy_vector(point, dynamic_point);
    return dynamic_window;
}
void get_dynamic_application_window(int *window, vector sample) {
    *window = dynamic_window;
    copy_vector(dynamic_point, sample);
}
void set_flag_reset_thermo_tools() {
    thermo_tools_reset = 1;
}
int get_flag_reset_thermo_tools() {
    return std::exchange(thermo_tools_reset, 0);
}

int kov_sample_xy_(vector sample, int *button, int *held, int snap, int event_mode) {
    while (can_pick()) {
        const int window = get_window_id(get_current_window_ptr()); // what runs during the wait may change it
        graphic_pick pick = {};
        const bool uses_others = dynamic_window >= 0 || sample_user_pick;
        const int answer = mousexy(&pick, held, snap, uses_others ? picked_windows::all : picked_windows::current);
        copy_vector(pick.point, sample);
        *button = pick.button;
        if (answer == input_command::pick && (pick.window == window || pick.button & pick_code::device_keys))
            return sample_taken;
        if (dynamic_window >= 0 && pick.window != dynamic_window) {
            copy_vector(dynamic_point, sample);
            set_flag_reset_thermo_tools();
            *button = pick_code::right;
            return sample_taken;
        }
        if (sample_user_pick) {
            sample_user_pick(sample, button);
            continue;
        }
        if (answer == input_command::pick || !has_command()) continue;
        if (const std::optional<int> handled = handle_command(event_mode)) return *handled;
    }
    *button = 0; // a pick elsewhere may have ended it
    return no_command_left;
}

int kov_sample_xy(vector sample, int *button, int snap) {
    return kov_sample_xy_(sample, button, nullptr, snap, 0) != sample_taken;
}
int kov_sample_event(vector sample, int *button, int snap) {
    return kov_sample_xy_(sample, button, nullptr, snap, 1) == sample_taken;
}

int sample_loop(const vector base, vector anchor, vector sample, int *button, const sample_loop_calls &calls,
                const sample_loop_options &options) {
    if (!options.accepting_buttons || !options.aborting_buttons) return *button = 0; // no button could end it
    return sampling(base, anchor, sample, button, calls, options).run();
}

int sample_loop_full_trail(const vector base, vector anchor, vector sample, int *button, const sample_loop_calls &calls,
                           const sample_loop_options &options) {
    const int recorded = trail_record_mouse_motions(1);
    const int result = sample_loop(base, anchor, sample, button, calls, options);
    trail_record_mouse_motions(recorded);
    return result;
}

void get_box_outline(outline box, const vector a, const vector b) {
    const vector corners[] = {{a[0], a[1], 0}, {b[0], b[1], 0}};
    calc_poly_outline(2, corners, box);
}

int kov_pick_box(const vector corner, outline box, double *first, double *second, const sample_loop_calls &calls,
                 int color) {
    vector base;
    if (corner) {
        copy_vector(corner, base);
    } else {
        const input_in_view identity(get_current_window_ptr());
        if (!kov_get_pick(base, nullptr, 1, 0)) return 0;
    }
    const input_in_view identity(get_current_window_ptr()); // the pick may have changed it
    const int commands = how_many_command_on_stack();
    vector anchor, sample;
    copy_vector(base, anchor);
    copy_vector(base, sample);
    int button;
    sample_loop(base, anchor, sample, &button, calls, {.color = color});
    while (how_many_command_on_stack() > commands)
        kovmenu_clear_top_command();
    if (!button) return 0;
    if (button == pick_code::middle && !trl_vers_is_less(32)) return -1;
    get_box_outline(box, base, sample);
    if (first && second) {
        copy_vector(base, first);
        copy_vector(sample, second);
    }
    return 1;
}

int kov_getbox(const vector corner, outline box) {
    int result;
    do
        result = kov_pick_box(corner, box, nullptr, nullptr, {.feedback = draw_box_to}, 2);
    while (result == -1);
    return result;
}
