/*
 * Takes a message from its key to the window: the text is looked up, formatted and given to
 * msg_putwstr, which notes it as the prompt, measures it and has it replace the current message or
 * push that one into the history, before display_messages draws. The last key and the note that an
 * answer was read steer this choice. Help goes the same way but leaves the noted state alone.
 */
#include "graphics/text/messages/output.h"

#include "base/formatter.h"
#include "base/text_codec.h"
#include "files/messages/colour_escapes.h"
#include "files/messages/keyed_catalogue.h"
#include "files/messages/keyed_format.h"
#include "graphics/draw_primitives.h"
#include "graphics/messages.h"
#include "graphics/text/messages/window.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/window_calls.h"

#include <cwchar>
#include <string>
#include <utility>

namespace {

constexpr int longest_message = 256, longest_help = 768; // with the 0 at the end

struct {
    bool is_off;
    bool answer_read; // since the last message
    std::string last_key;
    std::wstring last_text, prompt;
    double prompt_width;
} output;

// Answers -1 when the key has no text, otherwise what msg_fmt_ answers; the callers take anything
// but 0 as a failure.
template <std::size_t room> int format_message(wchar_t (&out)[room], const char *key, format_args args) {
    wchar_t wide_key[longest_message];
    const wchar_t *const text = msg_find_ws(strtows(wide_key, key), 1);
    return text ? msg_fmt_(out, room, text, args) : -1;
}

void announce() {
    if (bell_able()) ring_terminal_bell(1);
}

} // namespace

int msg_put_(const char *key, format_args args) {
    if (output.is_off) return 0;
    wchar_t text[longest_message];
    if (format_message(text, key, args) != 0) return -1;
    stop_action();
    // The same key twice in a row replaces the message, so that a repeated one doesn't fill the
    // history.
    msg_display_ws(text, output.last_key == key);
    announce();
    // The window needs the colour sequences, the trail gets the text without them; so they are
    // removed after the display.
    if (std::wcschr(text, color_escape)) clean_string_from_escape_seq(text, text);
    trl_comment_ws(text);
    output.last_key = key;
    return 0;
}

int hlp_msg_put_(const char *key, format_args args) {
    wchar_t text[longest_help];
    if (format_message(text, key, args) != 0) return -1;
    msg_putwstr(text, 1, 0);
    return 0;
}

void msg_display_ws(const wchar_t *text, int replace) {
    output.last_text = text;
    msg_putwstr(text, 0, replace);
}

void msg_putwstr(const wchar_t *text, int mode, int replace) {
    const bool is_help = mode == 1;
    // An open question holds the line of the current message, so other messages are dropped here
    // before they change the prompt or the history.
    if (!is_help && has_open_question()) return;
    if (!is_help) output.prompt = text;
    if (!get_graphics_type()) {
        kov_printf("%ws \n", text);
        return;
    }
    if (!is_help) {
        double height;
        get_text_outline(get_message_window_ptr(), text, &output.prompt_width, &height);
        // The exchange also clears the note, so an answer makes just one message a new one.
        if (std::exchange(output.answer_read, false)) replace = 0;
        if (replace)
            replace = replace_msg(text);
        else
            append_msg(text);
    }
    display_messages(text, mode, replace);
}

void redisplay_previous_message() {
    stop_action();
    msg_putwstr(output.last_text.c_str(), 0, 1);
    announce();
}

int disable_msg_put(int value) {
    output.is_off = true;
    return value;
}
int enable_msg_put(int value) {
    output.is_off = false;
    return value;
}

const wchar_t *last_message_text() {
    return output.last_text.c_str();
}
const wchar_t *prompt_text() {
    return output.prompt.c_str();
}
int prompt_length() {
    return static_cast<int>(output.prompt.size());
}
double get_bnd_box_size() {
    return output.prompt_width;
}

void set_answer_read() {
    output.answer_read = true;
}
int disable_replace_next_msg() {
    output.last_key.clear();
    return 1;
}
