#include "graphics/trail/training_checks.h"

#include "base/scanner.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "graphics/commands.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/feedback.h"
#include "graphics/input.h"
#include "graphics/trail/reading.h"
#include "graphics/trail/training.h"
#include "graphics/trail/training_text.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/trail.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/outlines.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int usual_limit = 5;

// Of the application: takes note of the box in which the user is to pick.
constexpr named_function<int(double *box, int, int, int, int, int)> add_associated_object{"add_associated_object"};
constexpr named_function<int(double *box, int)> delete_associated_object{"delete_associated_object"};
constexpr int box_object = 44;

struct answer_check {
    std::wstring incorrect, success, limit; // empty for the usual texts
    int most = usual_limit;
    int attempts = 0;
};

enum class running_check { none, pick, text };

struct {
    running_check running = running_check::none;
    answer_check check;
    int input_mode = 0, trail_output = 1; // as they were before
    std::wstring expected_text;
    int required_buttons = 0;
    int window = -1; // that of the box
    outline outer{}, inner{};
    int box_color = 3;
    int graphic_input = 0;
} state;

// The words of an action.
class check_words {
public:
    check_words(int count, const wchar_t *const *words) : count(count), words(words) {}

    template <class Value> bool number(const char *format, Value *value) {
        if (at >= count || kov_wsscanf(words[at], format, value) != 1) return false;
        at++;
        return true;
    }
    char letter() {
        if (at >= count || !words[at][0] || words[at][1]) return 'N';
        return static_cast<char>(words[at++][0]);
    }
    std::wstring answer() { // up to the first message
        std::wstring text;
        for (; at < count && words[at][0] != L'`'; at++)
            text += (text.empty() ? L"" : L" ") + std::wstring(words[at]);
        return text;
    }
    answer_check check() {
        answer_check read;
        for (std::wstring *text : {&read.incorrect, &read.success, &read.limit})
            *text = message();
        number("%d", &read.most);
        if (read.most <= 0) read.most = usual_limit;
        return read;
    }

private:
    std::wstring message() {
        if (at >= count || (wu_strcmp_s(words[at], "`ignore") && wu_strcmp_s(words[at], "`text"))) return {};
        const bool is_text = !wu_strcmp_s(words[at++], "`text");
        int block;
        return is_text && number("%d", &block) ? train_get_text_block_line(block) : std::wstring();
    }

    int count, at = 1;
    const wchar_t *const *words;
};

void say(const std::wstring &text, const char *usual) {
    if (text.empty())
        train_msg_put(usual);
    else
        train_msg_display_ws(text.c_str(), 0);
}
void say_incorrect() {
    say(state.check.incorrect, "That is incorrect, please try again.");
}
void say_success(const std::wstring &text) {
    say(text, "You have successfully completed this operation.");
}
void say_limit() {
    say(state.check.limit, "Attempt limit reached; continuing.");
}

bool is_exit(const std::wstring &command) {
    return command == L"exit" || command == L"EXIT";
}

// The trail waits while the user answers.
void begin(running_check kind, answer_check check) {
    state.running = kind;
    state.check = std::move(check);
    state.input_mode = get_input_mode();
    state.trail_output = trl_enable_output(0);
    set_input_mode(live_input_mode());
}
void end() {
    state.running = running_check::none;
    state.check = {};
    trl_enable_output(state.trail_output);
    set_input_mode(state.input_mode);
}

// Picks.

void set_user_pick(int (*function)(double *pick, int *event)) {
    set_get_pick_user_pick(function);
    set_proc_async_user_pick(function);
    set_samplexy_user_pick(function);
    set_sample_loop_user_pick(function);
}

void make_box(outline box, double x, double y, double half) {
    const vector lower = {x - half, y - half, -1}, upper = {x + half, y + half, 1};
    std::copy(lower, lower + 3, box);
    std::copy(upper, upper + 3, box + 3);
}

void display_train_box() {
    constexpr int inner_color = 3;
    if (!is_window_id_valid(state.window) || !get_graphics_type()) return;
    window_ref *const window = get_window_address(state.window);
    const pushed_view_matrix no_view(window, nullptr);
    const int mode = draw_mode(draw_modes::copy);
    draw_filled_box(window, state.outer, state.outer + 3, state.box_color);
    draw_filled_box(window, state.inner, state.inner + 3, inner_color);
    draw_mode(mode);
}

int redraw_train_box(const refresh_target &target) {
    if (state.running == running_check::pick && get_window_id(target.window) == state.window) display_train_box();
    return 0;
}

void end_pick_check() {
    delete_associated_object(state.outer, box_object);
    state.box_color = 3;
    display_train_box();
    set_user_pick(nullptr);
    end();
    if (get_current_window_ptr()) enter_window(get_current_window_ptr());
}

// False for "exit", which goes its way.
bool drop_picked_command() {
    if (is_exit(what_is_next_full_command())) return false;
    kovmenu_clear_top_command();
    set_current_cmd(input_command::pick);
    return true;
}

int handle_trl_user_pick(double *point, int *event) {
    if (!event) return 0; // an item that runs during the wait
    const int command = get_current_cmd();
    const bool is_command = command != input_command::pick && command != input_command::waiting;
    if (!*event && !is_command) return 0;
    if (is_command && !drop_picked_command()) return 0;
    const int button = std::exchange(*event, 0);
    answer_check &check = state.check;
    check.attempts++;
    const vector flat = {point[0], point[1], 0};
    const bool is_inside = !is_command && !out_of_box(flat, state.outer);
    const bool is_right = is_inside && button & state.required_buttons;
    if (!is_right && check.attempts < check.most) {
        say_incorrect();
        return 1;
    }
    if (is_inside)
        say_success(is_right ? check.success : L"");
    else
        say_limit();
    end_pick_check();
    return 1;
}

// Texts.

// The trail knows the answer, too, when the lesson was recorded with it.
void take_recorded_answer(const std::wstring &expected, wchar_t *out, int length) {
    trail_line next;
    if (trl_look_ws(next) && expected + L"\n" == next) trl_get_text(out, length);
    trl_put_text(out);
}

int handle_trl_user_input(line_reader reader, wchar_t *out, int length, int erase, int echo) {
    answer_check &check = state.check;
    const std::wstring question = get_cur_msg_line(nullptr);
    for (;;) {
        if (const int status = reader(out, length, erase, echo)) return status; // escaped: the question ends
        const bool is_right = state.expected_text == out;
        if (!is_right && ++check.attempts < check.most) {
            if (check.incorrect.empty())
                train_msg_put("That is incorrect, please try again: ");
            else
                kov_train_typearray({check.incorrect}, training_display::write);
            msg_display_ws(question.c_str(), 0);
            continue;
        }
        is_right ? say_success(check.success) : say_limit();
        const std::wstring expected = state.expected_text;
        set_trl_kbd_input(nullptr);
        end();
        if (echo) take_recorded_answer(expected, out, length);
        return 0;
    }
}

} // namespace

int trl_user_pick(int count, const wchar_t *const *words) {
    check_words read(count, words);
    double x = 0, y = 0;
    if (read.number("%lf", &x)) read.number("%lf", &y);
    const char letter = read.letter();
    answer_check check = read.check();
    state.required_buttons = 0;
    decode_trail_data(&x, &y, letter, &state.required_buttons);

    begin(running_check::pick, std::move(check));
    set_user_pick(handle_trl_user_pick);
    set_in_user_pick();
    state.window = kov_get_current_window();
    const bool is_base_window = state.window == 0;
    make_box(state.outer, x, y, is_base_window ? 7 : 14);
    make_box(state.inner, x, y, is_base_window ? 4.5 : 7);
    add_associated_object(state.outer, box_object, 0, 0, 1, 0);
    state.box_color = 1;
    set_refresh_func(refresh_lesson, redraw_train_box);
    display_train_box();
    return -1;
}

int trl_user_menu_pick(int count, const wchar_t *const *words) {
    check_words read(count, words);
    std::wstring expected = read.answer();
    if (expected.starts_with(L'#')) expected.erase(0, 1);
    answer_check check = read.check();
    int item;
    if (find_menu_of_command(expected.c_str(), &item) < 0) {
        msg_put("WARNING: cannot find item %0s.", to_narrow(expected.c_str()).c_str());
        return train_close_process(0);
    }
    state.check = std::move(check);
    const live_input input;
    for (;; state.check.attempts++) {
        std::wstring command;
        int key = 0;
        const training_input answer = train_get_input_menu(&command, &key);
        if (answer != training_input::menu) {
            if (answer == training_input::none || user_leaves_lesson()) {
                disarm_step_stop();
                return train_close_process(0);
            }
            train_msg_put("Please try again");
        } else if (is_exit(command)) {
            continue;
        } else if (!wu_strcmp(command.c_str(), expected.c_str())) {
            say_success(state.check.success);
            break;
        } else if (state.check.attempts >= state.check.most) {
            say_limit();
            break;
        } else {
            say_incorrect();
        }
    }
    state.check = {};
    return 1;
}

int trl_user_input(int count, const wchar_t *const *words) {
    check_words read(count, words);
    state.expected_text = read.answer();
    begin(running_check::text, read.check());
    set_trl_kbd_input(handle_trl_user_input);
    return -1;
}

void end_training_checks() {
    if (state.running == running_check::pick) end_pick_check();
    if (state.running != running_check::text) return;
    set_trl_kbd_input(nullptr);
    end();
}

// Live input.

graphic_training_input::graphic_training_input(bool on) : before(state.graphic_input) {
    state.graphic_input = on;
}
graphic_training_input::~graphic_training_input() {
    state.graphic_input = before;
}
int get_train_input_graphic_mode() {
    return state.graphic_input;
}

training_input train_get_input_inform(int *key, std::wstring *command) {
    const int mode = get_input_mode();
    set_input_mode(input_modes::interactive);
    training_input found = training_input::none;
    while (found == training_input::none && !kovexit_() && get_graphics_type()) {
        window_input input{};
        input.window = -1;
        kov_get_all_inputs(&input);
        if (get_current_cmd() == input_command::typed && how_many_command_on_stack() >= 0) {
            *command = what_is_next_full_command();
            if (state.graphic_input && !is_exit(*command)) kovmenu_clear_top_command();
            found = training_input::menu;
        } else if (input.keys && *input.keys) {
            *key = *input.keys;
            found = training_input::key;
        } else if (input.picked && input.button) {
            found = training_input::button;
        }
    }
    set_input_mode(mode);
    return found;
}

training_input train_get_input_menu(std::wstring *command, int *key) {
    const graphic_training_input graphic;
    const int before = get_current_cmd();
    training_input found;
    do {
        set_current_cmd(input_command::waiting);
        found = train_get_input_inform(key, command);
    } while (found == training_input::button || (found == training_input::key && *key != 'e'));
    msg_clear(); // the help for the picked item
    set_current_cmd(before);
    return found;
}

int train_get_input_char() {
    const int before = get_current_cmd();
    int key = no_training_key;
    std::wstring command;
    training_input found;
    do {
        set_current_cmd(input_command::waiting);
        found = train_get_input_inform(&key, &command);
    } while (found == training_input::button || found == training_input::menu);
    set_current_cmd(before);
    return key;
}
