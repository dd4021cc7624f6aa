#include "graphics/input/window_input.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/function_registry.h"
#include "base/scanner.h"
#include "base/string_twins.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "graphics/back_end.h"
#include "graphics/commands.h"
#include "graphics/device_path.h"
#include "graphics/device_shims.h"
#include "graphics/feedback.h"
#include "graphics/input.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <utility>

namespace {

constexpr unsigned all_windows = 0xffff;

struct {
    window_ref *viewing = nullptr;
    unsigned taking_input = 0; // a bit for each window
    int multiple = 0;
    int raises = 1;
    int return_mode = input_modes::standard_input;
    keyboard_hook keyboard = nullptr;
    int keyboard_allowed = 0;
    struct {
        int mode, version;
    } suspended{};
} windows;

graph_window *window_of(int id) {
    return is_window_id_valid(id) ? get_window_address(id) : get_current_window_address();
}

struct window_size {
    double width, height;
};
window_size size_of(graph_window *window) {
    vector lower = {}, upper = {1, 1, 0};
    get_window_outline(window, lower, upper);
    return {upper[0] - lower[0], upper[1] - lower[1]};
}

void take_typed_text(window_input *input) {
    constexpr wchar_t palette_keys[] = {512, 16, 0};
    bound::reset_spin_info(window_of(input->window));
    if (std::wcscmp(input->keys, palette_keys) == 0) {
        toggle_input_palette(0);
        return;
    }
    process_keyboard_function(input->keys);
    if (windows.keyboard && windows.keyboard_allowed) windows.keyboard(input->keys, *input);
}

} // namespace

// One input of a device.

void initialize_mousexy() {
    graph_window *const window = get_current_window_address();
    if (!window || !*window->graphics_type) return;
    window->functions.initialize_mousexy(window);
    window->functions.enable_motion_events(window);
}
void terminate_mousexy() {
    graph_window *const window = get_current_window_address();
    if (!window || !*window->graphics_type) return;
    window->functions.disable_motion_events(window);
    window->functions.terminate_mousexy(window);
}

namespace {

// Motion events come only while somebody looks for them.
class looking_for_input {
public:
    looking_for_input() { initialize_mousexy(); }
    ~looking_for_input() { terminate_mousexy(); }
    looking_for_input(const looking_for_input &) = delete;
};

int ask_device(window_input *input, input_event *event) {
    graph_window *const window = window_of(input->window);
    *event = {.kind = event_none, .modifiers = 0, .window = input->window, .mouse = {}};
    if (!window) return 0;
    resize_record *resize = nullptr;
    input->keys = nullptr;
    input->picked = input->inside_window = input->button = input->held = 0;
    const looking_for_input looking;
    const int answer = window->functions.get_buttons_pointers(window, &input->window, input->point, &input->picked,
                                                              &input->inside_window, &input->button, &input->held,
                                                              &input->keys, &input->menu_item, &resize, event);
    if (resize) resize_window(resize);
    event->window = input->window;
    return answer;
}

} // namespace

int kov_get_all_inputs(window_input *input) {
    for (;;) {
        input_event event;
        const int answer = ask_device(input, &event);
        if (input->keys && txttool_dispatch_event(input->window, input->keys)) continue;
        const int used = process_event(&event, 0);
        if (used == action_ends_wait) return 1;
        if (used > 0) continue;
        if (!using_new_device_code()) input->button &= ~pick_code::control;
        return answer;
    }
}

int get_buttons_pointers(window_input *input) {
    if (process_next_buffered_command()) return 0;
    int answer = kov_get_all_inputs(input);
    if (input->keys && *input->keys) take_typed_text(input);
    if (!is_window_id_valid(input->window)) return answer;
    if (window_is_palette(input->window)) return 0;
    graph_window *const window = get_window_address(input->window);
    const window_size size = size_of(window);
    vector fraction;
    map_point(window->inverse_pan_zoom_pixel, input->point, fraction);
    fraction[0] /= size.width;
    fraction[1] /= size.height;
    do_window_mouse_callback(input->window, fraction, input->button, input->held, &answer);
    return answer;
}

int do_window_mouse_callback(int window_id, const vector point, int button, int held, int *result) {
    graph_window *const window = get_window_address(window_id);
    kov_window *const bundle = kov_window_from_drawing_window(window);
    if (!bundle || !bundle->mouse.function) return 0;
    if (button) {
        char line[128];
        std::snprintf(line, sizeof line, "** %f %f %d %d %d\n", point[0], point[1], window_id, button, held);
        trl_put(line);
    }
    const window_size size = size_of(window);
    const vector place = {point[0] * size.width, point[1] * size.height, point[2]};
    if (bundle->mouse.function(bundle, place, button, held, bundle->mouse.data) == 1) *result = 0;
    return 1;
}

// Where a point is.

int mousexy_adjust(graph_window *window, double *point, int snap, wide_destination text) {
    constexpr int aligns = 1;
    if (window->drafting_on || (snap && grid_snap_needed(window->id))) snap_to_ruler(window, point, snap, aligns);
    vector shown;
    copy_vector(point, shown);
    if (sketching()) point_x_matrix4(get_inv_view_matrix4_(window), shown, shown);
    if (!window->position_display) return 0;
    if (window->drafting_on && bound::draft_convert_point)
        bound::draft_convert_point(window, shown, text);
    else
        kov_wsprintf(text, "x = %-15.5f y = %-15.5f", shown[0], shown[1]);
    return 1;
}

int set_position_display_(window_ref *window, int on) {
    graph_window *const drawing = drawing_window(window);
    return drawing ? std::exchange(drawing->position_display, on) : 0;
}

// Windows that take input.

window_ref *set_viewing_window(window_ref *window) {
    return std::exchange(windows.viewing, drawing_window(window));
}

// A replayed change of the window stands in the trail.
window_ref *get_viewing_window() {
    constexpr wchar_t change[] = L"#CHANGE_WINDOW";
    constexpr int length = std::size(change) - 1;
    trail_line next;
    if (get_input_mode() != input_modes::trail || !trl_look_ws(next) || wu_strncmp(next, change, length) != 0)
        return windows.viewing;
    trl_getw(next);
    int id = -1;
    kov_wsscanf(next + length, " %d", &id);
    return windows.viewing = is_window_id_valid(id) ? get_window_address(id) : nullptr;
}

static bool has_bit(int id) {
    return id >= 0 && id < 32;
}
int set_input_window(int id, int on) {
    if (!has_bit(id)) return 0;
    const unsigned bit = 1u << id;
    windows.taking_input = on ? windows.taking_input | bit : windows.taking_input & ~bit;
    return 1;
}
int input_window(int id) {
    return has_bit(id) && windows.taking_input >> id & 1;
}
unsigned set_input_window_set(unsigned ids) {
    return std::exchange(windows.taking_input, ids);
}
int input_allowed_in_window(window_ref *window, window_ref *current) {
    constexpr int related_classes = window_class::related | window_class::shares_lists;
    return input_window(get_window_id(window)) || windows_related_by_class(window, current, related_classes);
}
bool can_work_in(window_ref *window, window_ref *current) {
    const int kind = drawing_window(window)->kind;
    return kind != window_kind::text_tool && kind != window_kind::messages && input_allowed_in_window(window, current);
}

int get_multiple_windows() {
    return windows.multiple;
}
int set_multiple_windows(int on) {
    windows.taking_input = on ? all_windows : 0;
    return std::exchange(windows.multiple, on);
}
int set_auto_window_pop(int on) {
    return std::exchange(windows.raises, on);
}
int get_auto_window_pop() {
    return windows.raises;
}

void set_appl_kbd_process(keyboard_hook hook) {
    windows.keyboard = hook;
}
int allow_appl_kbd_process(int on) {
    return std::exchange(windows.keyboard_allowed, on);
}
int appl_kbd_process_allowed() {
    return windows.keyboard_allowed;
}

// Flushing.

int set_flush_disable(window_ref *ref, int on) {
    graph_window *const window = drawing_window(ref);
    if (!window) return 0;
    const int mode = get_run_mode();
    const bool flushes_always = mode == 22 || mode == 23 || mode == 2245;
    if (!*window->graphics_type || flushes_always || window->flush_disabled == on) return window->flush_disabled;
    const busy_device busy(window);
    window->functions.set_flush_disable(window, on);
    return std::exchange(window->flush_disabled, on);
}

int clear_overlay_planes_(window_ref *window, int type, int a, int b, int c) {
    return device_shim<&graph_fns::clear_overlay_planes>(window, type, a, b, c);
}
int clear_overlay_planes(int type, int a, int b, int c) {
    return clear_overlay_planes_(get_current_window_address(), type, a, b, c);
}

// Where input comes from.

int switch_return_input_mode() {
    const bool is_buffered = get_input_mode() == input_modes::buffered;
    return std::exchange(windows.return_mode, is_buffered ? input_modes::buffered : input_modes::standard_input);
}

void process_eof() {
    const int mode = get_run_mode();
    if (mode == integration_run || mode == second_integration_run) {
        kov_printf("process_eof():bad finish for INTEGRATION run mode.\n");
        crash();
    }
    set_input_mode(get_graphics_type() ? input_modes::interactive : switch_return_input_mode());
    if (executing_train_file()) cleanup_train_input_mode();
    set_current_cmd(input_command::pick);
    trl_set_input_version(0);
}

int live_input_mode() {
    return get_graphics_type() ? input_modes::interactive : input_modes::standard_input;
}
int suspend_proc_input() {
    windows.suspended = {get_input_mode(), trl_input_version()};
    set_input_mode(live_input_mode());
    return trl_set_input_version(0);
}
int resume_proc_input() {
    set_input_mode(windows.suspended.mode);
    return trl_set_input_version(windows.suspended.version);
}
