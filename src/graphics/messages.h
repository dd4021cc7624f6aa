// The message window: a line of help at the bottom, above it the current message with what the user types, above that
// the messages before. Messages are found in the catalogue by their English text. Without graphics they go to standard
// output, and answers come from standard input.
//
// The sources stand in text/.
#pragma once
#include "base/format_args.h"
#include "files/messages/message_arguments.h"
#include "math/math_types.h"

#include <cstddef>
#include <string>
#include <string_view>

struct window_ref;

// --- messages; messages/output.cpp, messages/window.cpp ---
// Shows a message and writes it to the trail; a message that is repeated replaces itself. 0, or -1 when the catalogue
// lacks it or the arguments don't fit.
int msg_put_(const char *key, format_args args);
template <class... Arguments> int msg_put(const char *key, const Arguments &...args) {
    return msg_put_(key, {message_arg(args)...});
}

// The same for the line of help, without a trail.
int hlp_msg_put_(const char *key, format_args args);
template <class... Arguments> int hlp_msg_put(const char *key, const Arguments &...args) {
    return hlp_msg_put_(key, {message_arg(args)...});
}

// Texts that are in no catalogue. With mode 1 the text is help; with replace it takes the place of the message.
void msg_display_ws(const wchar_t *text, int replace);
void msg_putwstr(const wchar_t *text, int mode, int replace);
void redisplay_previous_message();

void erprompt();                // wipes the prompt, which moves to the messages before
void msg_clear();               // the line of help
int disable_msg_put(int value); // until enable_msg_put nothing is shown; both answer their argument
int enable_msg_put(int value);

// --- questions to the user; answers/values.cpp, answers/yes_no.cpp, answers/names.cpp, answers/lines.cpp ---
// The kinds are numbers as the user knows them, words without the blanks around them, and whole lines; both kinds of
// text also in capitals.
enum msg_value { msg_integer = 1, msg_real = 2, msg_word = 3, msg_upper_word = 6, msg_line = 7, msg_upper_line = 8 };

// What an answer must keep to: the range of a number, or how many characters there is room for, the 0 included.
struct msg_bounds {
    enum bounds_kind { none, whole_range, real_range, length } kind = none;
    int least = 0, most = 0; // the length is in `most`
    double lowest = 0, highest = 0;

    msg_bounds(std::nullptr_t = nullptr) {}
    msg_bounds(int characters) : kind(length), most(characters) {}
    msg_bounds(const int (&range)[2]) : kind(whole_range), least(range[0]), most(range[1]) {}
    msg_bounds(const double (&range)[2]) : kind(real_range), lowest(range[0]), highest(range[1]) {}
};

// Where an answer goes, by its kind: an integer, a real number or a wide text.
struct msg_answer {
    int *whole = nullptr;
    double *real = nullptr;
    wchar_t *text = nullptr;

    msg_answer(int *out) : whole(out) {}
    msg_answer(double *out) : real(out) {}
    msg_answer(wchar_t *out) : text(out) {}
};

// Asks with a message, again and again until the answer fits. 0; 1 for an empty answer, which leaves `out` alone; -1
// when the user escaped: set_escape_mode_enabled turns that key on. An empty or null key asks nothing and only reads.
int msg_get_(msg_value kind, msg_answer out, const msg_bounds &bounds, int echo, const char *key, format_args args);
template <class... Arguments>
int msg_get(msg_value kind, msg_answer out, const msg_bounds &bounds, const char *key, const Arguments &...args) {
    return msg_get_(kind, out, bounds, 1, key, {message_arg(args)...});
}
template <class... Arguments> // for passwords
int msg_get_no_echo(msg_value kind, msg_answer out, const msg_bounds &bounds, const char *key,
                    const Arguments &...args) {
    return msg_get_(kind, out, bounds, 0, key, {message_arg(args)...});
}

// The default is 'y', 'n' or 0 for none, which asks until there is an answer: 1 yes, 0 no. With a default, 1 means the
// default, whichever it is, and 0 the other answer.
int get_yes_no_(char default_answer, const char *key, format_args args);
template <class... Arguments> int get_yes_no(char default_answer, const char *key, const Arguments &...args) {
    return get_yes_no_(default_answer, key, {message_arg(args)...});
}

// What comes of a question that the user has escaped: by the key only where it is enabled, by the end of all input
// anywhere.
constexpr int answer_escaped = 156;

// What comes of a question for the name of a file. An empty line is given, too; the cancel word and patterns are none.
namespace name_answer {
constexpr int none = 0, given = 1;
}

// A name_answer or answer_escaped. Names with wildcards only count as patterns when there is a cancel word. get_pattern
// hands out the parts of the last pattern; addresses may be null, what they get is valid until the next question.
int kov_get_name(int longest, const wchar_t *cancel_word, const wchar_t *prompt_argument, wchar_t *out);
void get_pattern(const wchar_t **name, const wchar_t **extension, const wchar_t **directory);
int wstring_numeric(const wchar_t *text); // also for an empty one

// Reads one line for whoever answers in the user's place: 0 or answer_escaped. A hook that is set gets every
// question; set_trl_kbd_input answers the hook before.
using line_reader = int (*)(wchar_t *out, int length, int erase, int echo);
using trl_kbd_input = int (*)(line_reader reader, wchar_t *out, int length, int erase, int echo);
int text_gets(wchar_t *out, int length, int erase, int echo);
trl_kbd_input set_trl_kbd_input(trl_kbd_input hook);

// --- keys; answers/keys.cpp, tools/palette.cpp ---
// get_one_graphic_char waits for the next one. Its code is that of the letter it types, or from 256 to 514 where it
// types none; other letters with such codes, and those behind them, are marked as keys.
int get_one_graphic_char();
int key_of_letter(wchar_t letter);
wchar_t letter_of_key(int key); // 0 without one
std::wstring keys_of_text(std::wstring_view text);
int empty_keyboard_buffer();
int is_special_key(int key);         // one that stands before another: 512 to 514
int set_escape_mode_enabled(int on); // whether the escape key ends a question; answers the setting before
int set_brake_route(int value);
int get_brake_route();
int toggle_input_palette(int value);
int window_is_palette(int window_id);

// --- the bell; messages/bell.cpp ---
// The bell rings for messages and refused keys while the user is at work and wants it; callers ask bell_able first.
int bell_able();
void ring_terminal_bell(int times);
void bell_set();
int set_bell_flag(int on); // answers the flag before
int get_bell_flag();

// --- the window itself; messages/window.cpp, messages/scroll_bars.cpp ---
// It is laid out anew whenever it was made or changed its size. Row 0 of the messages before stands just above the
// current one. What the two calls with a flag answer is valid until the next message; the flag tells whether the line
// changes its colours.
void initialize_message_window();
void display_message_history();
void display_message_and_help_window();
const wchar_t *get_cur_msg_line(int *has_colours);
const wchar_t *get_visible_msg_hist_line(int row, int *has_colours); // null beyond the last one
int msg_get_column_offset();    // how many characters the lines are shifted to the left,
int msg_prompt_scroll_status(); // 1 when the current one is, too

int display_msg_scroll_bar(window_ref *window);
int refresh_msg_scroll_bar(window_ref *window, window_ref *bar_window); // 0 when it is none of the window's bars

// --- Japanese, and further languages; answers/japanese.cpp, answers/generic_language.cpp ---
// Japanese is typed in a window of its own. Its texts stand in rows; kind 21 is highlighted, 12 plain.
int set_allow_conversion_window(int on); // answers its argument
int allow_conversion_window();
int kanji_update_msg_line(); // -1 without such a window
void kanji_dsply_text(int kind, double x, double y, const wchar_t *text);
void kanji_clear_block(double x, double y);

// Lets the user choose from entries 1 to count, each a number and a text: the text, valid until the next call, or null.
using kanji_candidate = wchar_t[257];
const wchar_t *kanji_get_choices(int count, const kanji_candidate *candidates, int *choice);

// Its lines come character by character, each line with 13 behind it; 0 when nothing can be typed there.
int get_one_foreign_char();
int empty_kanji_buffer();
int is_alt_input_char(int key); // the keys that begin such input

// The fonts that the configuration names for further languages: 3 rows of 4 names, empty where there is none. Of the
// kinds of texts, 0 is the directory of stroke fonts, and 1 to 12 are those names.
const char *get_generic_language_font(int row, int column);
void set_generic_lang_config(int kind, const wchar_t *text);
