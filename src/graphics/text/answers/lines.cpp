#include "graphics/text/answers/lines.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "graphics/draw_primitives.h"
#include "graphics/messages.h"
#include "graphics/text/answers/keys.h"
#include "graphics/text/answers/line_editor.h"
#include "graphics/text/answers/scopes.h"
#include "graphics/text/messages/output.h"
#include "graphics/text/messages/text_writing.h"
#include "graphics/text/messages/window.h"
#include "graphics/trail.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <utility>

namespace {

constexpr int stops_at_each_pick = 1111; // the run mode
constexpr int input_color = 1;
constexpr char escape_line[] = "<ESC>  \n"; // in the trail, behind the answer

trl_kbd_input trail_hook;

struct typed_line {
    std::wstring text;
    bool escaped = false;
};

using escape_key = switched_setting<get_escape_mode_enabled, set_escape_mode_enabled>;
using brake_route = switched_setting<get_brake_route, set_brake_route>;

bool has_message_window() {
    return get_graphics_type() && get_message_window_ptr();
}

typed_line type_on_message_line(const std::wstring &text, int echo) {
    typed_line line = {text};
    const brake_route none(0);
    vector start;
    set_prompt_input_echo_point(start);
    start[0] = 0;
    line.escaped = graphics_edit_string(get_message_window_ptr(), start, line.text, longest_answer, prompt_text(),
                                        echo) == answer_escaped;
    if (line.escaped) line.text.clear();
    return line;
}

typed_line read_standard_input(int echo) {
    std::fflush(stdout);
    if (!echo) {
        wchar_t text[longest_answer];
        kov_getws_no_echo(text);
        return {text, !*text && std::feof(stdin)};
    }
    char *bytes = nullptr;
    std::size_t room = 0;
    const bool has_line = getline(&bytes, &room, stdin) >= 0;
    typed_line line = {has_line ? to_wide(bytes) : L"", !has_line};
    std::free(bytes);
    line.text.resize(std::min(line.text.find_first_of(L"\r\n"), line.text.size()));
    return line;
}

typed_line read_line(const std::wstring &text, int echo);

// At the end of the trail the user goes on.
typed_line read_trail(const std::wstring &old_text, int echo) {
    wchar_t text[longest_answer];
    if (!trl_get_text(text, longest_answer)) {
        process_eof();
        if (get_input_mode() == input_modes::trail) return {L"", true};
        const escape_key is_off(0);
        return read_line(old_text, echo);
    }
    if (has_message_window()) {
        vector place;
        horwchar_(get_message_window_ptr(), set_prompt_input_echo_point(place), text, get_msg_height());
    }
    typed_line line = {text};
    narrow_trail_line next;
    if (trl_look(next) && std::strcmp(next, escape_line) == 0) {
        trl_get(next);
        line.escaped = true;
    }
    return line;
}

typed_line read_line(const std::wstring &text, int echo) {
    const int mode = get_input_mode();
    if (mode == input_modes::trail) return read_trail(text, echo);
    if (mode == input_modes::standard_input || !has_message_window()) return read_standard_input(echo);
    return type_on_message_line(text, echo);
}

void store_cut(const std::wstring &text, wchar_t *out, int length) {
    const std::size_t room = std::clamp(std::abs(length), 1, longest_answer);
    cut_text<wchar_t>({out, room}, text);
}

// The input stands out from its question, and the clock of long computations rests.
typed_line wait_for_line(const std::wstring &text, int echo) {
    const without_busy_clock no_clock;
    const text_writing writing(get_message_window_ptr());
    set_text_color_(get_message_window_ptr(), input_color);
    return read_line(text, echo);
}

// Each delete character takes the one before it along.
void apply_deletes(std::wstring &text) {
    std::wstring left;
    for (const wchar_t character : text)
        if (character != key_code::del && character != key_code::backspace)
            left += character;
        else if (!left.empty())
            left.pop_back();
    text = left;
}

void write_to_trail(const typed_line &line, int echo) {
    if (echo)
        trl_put_text(line.text.c_str());
    else
        trl_put((std::string(line.text.size() + 1, '*') + "\n").c_str());
    if (line.escaped) trl_put(escape_line);
}

void check_length(int length) {
    constexpr int least = 2, most = 256;
    if (user_run_mode() || (length >= least && length <= most)) return;
    kov_printf("msg_get(): len not in range %d\n", length);
    crash();
}

int finish(typed_line &line, wchar_t *out, int length, int echo) {
    if (echo) append_msg_input(line.escaped ? L"<ESC>" : line.text.c_str(), prompt_length());
    store_cut(line.text, out, length);
    line.text = out;
    write_to_trail(line, echo);
    return line.escaped ? answer_escaped : 0;
}

int take_line(wchar_t *out, int length, int erase, int echo) {
    set_answer_read();
    check_length(length);
    if (get_run_mode() == stops_at_each_pick && get_brake_route()) {
        store_cut(type_on_message_line(L"", echo).text, out, length);
        set_brake_route(0);
        return 0;
    }
    typed_line line = wait_for_line(L"", echo);
    if (erase) apply_deletes(line.text);
    return finish(line, out, length, echo);
}

} // namespace

int text_gets(wchar_t *out, int length, int erase, int echo) {
    if (!get_train_input_graphic_mode()) execute_trl_comment_action();
    return trail_hook ? trail_hook(take_line, out, length, 1, echo) : take_line(out, length, erase, echo);
}

trl_kbd_input set_trl_kbd_input(trl_kbd_input hook) {
    return std::exchange(trail_hook, hook);
}

int msg_edit(wchar_t *text, int length) {
    const raised_conversion_window conversion;
    const escape_key is_on(1);
    typed_line line = wait_for_line(text, 1);
    return finish(line, text, length, 1);
}

bool answers_have_ended() {
    const int mode = get_input_mode();
    const bool from_window = mode != input_modes::standard_input && has_message_window();
    return mode != input_modes::trail && !from_window && std::feof(stdin);
}
