#include "graphics/text/answers/keys.h"

#include "base/text_codec.h"
#include "graphics/commands.h"
#include "graphics/device_shims.h"
#include "graphics/input.h"
#include "graphics/messages.h"
#include "graphics/text/messages/window.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"

#include <algorithm>
#include <string>
#include <utility>

namespace {

struct {
    int escapes;       // the escape key ends questions,
    int mouse_escapes; // the right button is that key
    int brake_route;
    bool palette_allowed = true;
    int palette_window = -1; // its id: the user may close it
} settings;

std::wstring typed;    // what the last look at the devices has brought, and nobody has taken
bool in_foreign_input; // characters come from an input method
bool waits_for_key;

// Nothing may scroll or speak while a key is waited for.
class quiet_window {
public:
    quiet_window() : scrolled(msg_prompt_scroll_status()), waited(std::exchange(waits_for_key, true)) {
        disable_msg_put(0);
        disable_prompt_line_scroll(0);
    }
    ~quiet_window() {
        waits_for_key = waited;
        enable_msg_put(0);
        if (scrolled) enable_prompt_line_scroll(0);
    }
    quiet_window(const quiet_window &) = delete;

private:
    int scrolled;
    bool waited;
};

int take_typed() {
    if (typed.empty()) return 0;
    const int key = typed.front();
    typed.erase(0, 1);
    return key;
}

bool has_input_method() {
    return get_conversion_window_ptr() || kovdev_notify_func("foreign_input_method", "begin");
}

// A prefix only matters before arrows and the two codes that texts can hold. Other keys with a prefix are commands to
// the reader itself. 0 when the caller gets none of it.
int take_behind_prefix(int prefix) {
    const int next = typed.empty() ? 0 : typed.front();
    if (next == key_code::control_a || next == key_code::control_b || is_arrow_key(next)) return prefix;
    if (has_input_method() && is_alt_input_char(next))
        in_foreign_input = true;
    else if (next == key_code::palette)
        toggle_input_palette(0);
    typed.clear();
    return 0;
}

int take_key() {
    const int key = take_typed();
    if (!is_special_key(key)) return key;
    const int next = typed.empty() ? 0 : typed.front();
    if (key == key_code::shift_prefix && next && !is_arrow_key(next) && !is_special_key(next)) return take_typed();
    return take_behind_prefix(key);
}

int take_foreign_key() {
    const int key = key_of_letter(static_cast<wchar_t>(get_one_foreign_char()));
    if (key && key != key_code::enter) return key;
    in_foreign_input = false;
    return 0;
}

// The tool windows follow the pointer, and what is picked in them is typed.
void look_at_tools(const window_input &input) {
    if (!is_window_id_valid(input.window)) return;
    graph_window *const window = get_window_address(input.window);
    vector point;
    point2_x_matrix4(get_inv_pzpixel_matrix(window), input.point, point);
    confirm_window_update(window, point);
    update_palette_display(window, point);
    if (!input.picked || input.button != pick_code::left) return;
    if (const wchar_t *const picked = select_string_from_window(window, point[0], point[1])) typed = picked;
}

int look_for_key() {
    if (in_foreign_input) return take_foreign_key();
    window_input input = {};
    input.window = -1;
    kov_get_all_inputs(&input);
    if (input.picked && input.button == pick_code::right && settings.mouse_escapes) return key_code::escape;
    if (input.keys && *input.keys)
        typed = input.keys;
    else
        look_at_tools(input);
    return take_key();
}

bool palette_is_open() {
    return settings.palette_window >= 0 && window_is_palette(settings.palette_window);
}

// In the order of their codes, but for the blank and the closing brace.
std::wstring palette_symbols() {
    std::wstring symbols = L"!\" ";
    for (wchar_t code = L'#'; code <= L'~'; code++)
        if (code != L'}') symbols += code == L'|' ? L"}|" : std::wstring(1, code);
    return symbols;
}

} // namespace

int get_one_graphic_char() {
    if (process_buffered_kbd_data()) return key_of_letter(static_cast<wchar_t>(get_buffered_kbd_char()));
    if (const int key = take_key()) return key;
    const quiet_window quiet;
    for (;;)
        if (const int key = look_for_key()) return key;
}

bool is_key_awaited() {
    return waits_for_key;
}

int empty_keyboard_buffer() {
    typed.clear();
    if (graph_window *const window = get_current_window_address())
        device_shim<&graph_fns::empty_keyboard_buffer>(window);
    return empty_kanji_buffer();
}

int is_special_key(int key) {
    return key >= key_code::control_prefix && key <= key_code::third_prefix;
}
int is_arrow_key(int key) {
    return key >= key_code::up && key <= key_code::right;
}
int is_text_key(int key) {
    return letter_of_key(key) && key != '\n'; // which comes when several lines are pasted
}

// Unicode letters from 256 on have this mark; Japanese and Russian ones have their code set.
static constexpr int letter_mark = 0x1000000, first_marked_letter = 256;

int key_of_letter(wchar_t letter) {
    const bool is_unmistakable = letter < first_marked_letter || (letter & codec_code_set_bits);
    return is_unmistakable ? letter : letter | letter_mark;
}
wchar_t letter_of_key(int key) {
    if (key < 0) return 0;
    const bool has_letter = key < first_marked_letter || (key & (codec_code_set_bits | letter_mark));
    return has_letter ? key & ~letter_mark : 0;
}
std::wstring keys_of_text(std::wstring_view text) {
    std::wstring keys(text.size(), L'\0');
    std::ranges::transform(text, keys.begin(), key_of_letter);
    return keys;
}

int get_escape_mode_enabled() {
    return settings.escapes;
}
int set_escape_mode_enabled(int on) {
    return std::exchange(settings.escapes, on);
}
int get_mouse_escape_enabled() {
    return settings.mouse_escapes;
}
int set_mouse_escape_enabled(int on) {
    return std::exchange(settings.mouse_escapes, on);
}
int set_escape_modes(int bits) {
    const int key = set_escape_mode_enabled(bits & 1), mouse = set_mouse_escape_enabled(bits >> 1 & 1);
    return (key ? 1 : 0) | (mouse ? 2 : 0);
}

int get_brake_route() {
    return settings.brake_route;
}
int set_brake_route(int value) {
    return settings.brake_route = value;
}

int toggle_input_palette(int value) {
    if (value) return -1;
    if (palette_is_open()) {
        release_palette_window(get_window_address(std::exchange(settings.palette_window, -1)));
        return 0;
    }
    settings.palette_window = get_window_id(create_palette_window(palette_symbols().c_str()));
    return settings.palette_window >= 0;
}

int set_input_palette(int value, int on) {
    if (value) return -1;
    if (!settings.palette_allowed || palette_is_open() == (on != 0)) return 0;
    toggle_input_palette(0);
    return 1;
}

int config_set_default_palette(int on) {
    if (!on && palette_is_open()) toggle_input_palette(0);
    return std::exchange(settings.palette_allowed, on != 0);
}
