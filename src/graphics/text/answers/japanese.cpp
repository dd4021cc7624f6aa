/*
 * Lets the user type a line in one of several input modes, convert parts of it, and hands it out
 * character by character. get_one_foreign_char serves what is waiting; when nothing is, it asks
 * the application's hook for a line and then falls back on gets_kanji. That runs either the loop
 * of the input method or a japanese_line, which takes keys one at a time, gathers them in its
 * input and moves them to its output once accepted. The functions for the rows of the conversion
 * window show each step.
 */
#include "graphics/text/answers/japanese.h"

#include "base/formatter.h"
#include "base/scanner.h"
#include "base/text_conversions.h"
#include "files/messages/keyed_format.h"
#include "graphics/draw_primitives.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/text/answers/scopes.h"
#include "graphics/text/messages/text_writing.h"

#include <algorithm>
#include <cwchar>
#include <iterator>
#include <string>
#include <utility>

namespace {

enum conversion_type { by_toolkit = 1, by_input_method = 2, by_application = 3 };
enum input_mode { hiragana = 1, katakana = 2, full_size_roman = 3 }; // 0 is ASCII
enum row { status_row, input_row, output_row };
enum text_kind { plain = 12, highlighted = 21 };

constexpr double text_lift = 0.1;
constexpr int background_color = 3;

// The first four stand in the order of the input modes, so that a mode is also the number of its
// message; the enum below goes on from 4.
constexpr const char *messages[] = {
    " Input mode :  ASCII",
    " Input mode :  HIRAGANA",
    " Input mode :  KATAKANA",
    " Input mode :  FULL SIZE ROMAN",
    " Press ^E to enable conversion.",
    " First dictionary entry. Press same button for choices.",
    " Press <0> to return to original text.",
    " WARNING : Kanji input is disable (jserver_init failed).",
};
enum message { usual_message = 4, first_entry_message, choices_message, no_method_message };

int window_is_allowed;
// Kept outside the line, so the next line begins in the mode that the last one ended with.
int current_mode = hiragana;

std::wstring message_text(int message) {
    wchar_t text[162] = L"";
    smsg_put_buffer(text, std::size(text), messages[message]);
    return text;
}

struct window_size {
    double width, row_height;
};
// Measured afresh at each call. The three rows share the height of the window equally.
window_size measure() {
    vector lower = {}, upper = {};
    get_window_outline(get_conversion_window_ptr(), lower, upper);
    return {upper[0] - lower[0], (upper[1] - lower[1]) / 3};
}
// In a window 3 units high the rows have their texts at 0.1, 1.1 and 2.1. Whoever clears or fills
// a row takes text_lift off again to reach its lower edge.
double place_of(row which) {
    return text_lift + static_cast<int>(which) * measure().row_height;
}
double conversion_text_place() {
    return 0.4 * measure().width;
}

std::wstring conversion_text() {
    return message_text(get_conversion_window_ptr()->drawing->input_method < 0 ? no_method_message : usual_message);
}

void draw_in(int color, double x, double y, const wchar_t *text) {
    window_ref *const window = get_conversion_window_ptr();
    const text_writing writing(window);
    set_text_color_(window, color);
    const vector place = {x, y, 0};
    horwchar_(window, place, text, measure().row_height);
}

// The user types a line, key by key, and converts parts of it.
class japanese_line {
public:
    std::wstring read();

private:
    bool process(int key); // false at the end of the line
    void change_mode(int mode);
    void convert();
    bool accept_input();
    void add(int key);
    void delete_character();
    void show_input(text_kind kind) const { kanji_dsply_text(kind, 0, place_of(input_row), input.c_str()); }

    // Lets the back end change the input.
    template <class Change> int change_input(Change change) {
        // The back end works on a buffer of fixed size, and the string is then rebuilt from it,
        // since the length may have changed.
        wchar_t text[longest_japanese_line + 1];
        cut_text<wchar_t>(text, input);
        const int result = change(text);
        input.assign(text, wcsnlen(text, longest_japanese_line));
        return result;
    }

    std::wstring input, output;
    // is_converted means that the input came out of a conversion, so the next letter accepts it
    // first. offers_choices means that the next conversion is to ask for the choices.
    bool is_converted = false, offers_choices = false;
};

// Only accepted text is returned: when a negative key ends the loop, what still stands in the
// input is dropped. Without a back end that reads keys the line is empty.
std::wstring japanese_line::read() {
    kanji_disp_msg_line(current_mode);
    bound::dep_clean_input();
    while (bound::dep_nihongo_input) {
        const int key = bound::dep_nihongo_input(current_mode);
        if (key < 0 || !process(key)) break;
    }
    return output;
}

bool japanese_line::process(int key) {
    switch (key) {
    case 0:
    case 65532:
        return true;
    case 5:
    case 5001:
    case 13:
        // When the input doesn't fit into the output, it isn't accepted and the line goes on, so
        // the user can shorten it.
        return !accept_input();
    case 8:
    case 127:
        delete_character();
        return true;
    case 11:
        change_mode(current_mode == hiragana ? katakana : hiragana);
        return true;
    case 18:
    case 5004:
        change_mode(full_size_roman);
        return true;
    case 5002:
        change_mode(hiragana);
        return true;
    case 5003:
        change_mode(katakana);
        return true;
    case 23:
    case 65313:
        convert();
        return true;
    case 24:
    case 65314:
        // Accepts as the end of the line does, but typing goes on with an empty input.
        accept_input();
        bound::dep_clean_input();
        return true;
    default:
        add(key);
        return true;
    }
}

void japanese_line::change_mode(int mode) {
    current_mode = mode;
    // What was already typed and not accepted is passed on too, so it can follow the new mode.
    change_input([mode](wchar_t *text) { return bound::dep_modify_input(mode, text); });
    show_input(highlighted);
    kanji_disp_msg_line(mode);
}

void japanese_line::convert() {
    kanji_dsply_text(plain, conversion_text_place(), place_of(status_row),
                     message_text(offers_choices ? choices_message : first_entry_message).c_str());
    const int result = change_input(
        [this](wchar_t *text) { return bound::dep_hira_to_kanj(offers_choices, text, place_of(input_row)); });
    is_converted = result != -1;
    show_input(is_converted ? plain : highlighted);
    bound::dep_clean_input();
    // The first conversion takes the first entry and sets this to true, the second one asks for
    // choices and sets it back. A failed conversion, -1, also clears it, so the next try begins
    // with the first entry.
    offers_choices = is_converted && !offers_choices;
}

// Makes the input part of the output, where there is room for it.
bool japanese_line::accept_input() {
    // Input and output together may fill the line exactly. Beyond that nothing is moved, and both
    // stay as they were.
    if (input.size() + output.size() > longest_japanese_line) {
        ring_terminal_bell(1);
        return false;
    }
    output += std::exchange(input, {});
    is_converted = offers_choices = false;
    kanji_clear_block(0, place_of(input_row));
    kanji_dsply_text(plain, 0, place_of(output_row), output.c_str());
    return true;
}

void japanese_line::add(int key) {
    const wchar_t letter = letter_of_key(key);
    const bool is_half_width_katakana = key >= 161 && key <= 223;
    // The order counts: a key that yields no letter must not accept converted input. A valid
    // letter does so first, and is dropped if there is no room for that.
    if (!letter || is_half_width_katakana || (is_converted && !accept_input())) return;
    if (input.size() == longest_japanese_line) return ring_terminal_bell(1);
    input += letter;
    show_input(highlighted);
}

void japanese_line::delete_character() {
    if (input.empty()) return;
    input.pop_back();
    show_input(highlighted);
}

// What was typed and not yet handed out.
std::wstring waiting;

bool read_line_of_application(wchar_t (&line)[longest_japanese_line + 1]) {
    const hook_function hook = kovdev_notify_func("foreign_input_method", "begin");
    if (!hook) return false;
    reinterpret_cast<int (*)(wchar_t *, int, int)>(reinterpret_cast<any_function>(hook))(line, by_application,
                                                                                         longest_japanese_line + 1);
    // The range includes the closing null, which therefore moves up with the rest: "a\nb" becomes
    // "ab", properly ended.
    std::remove(line, line + std::wcslen(line) + 1, L'\n');
    return true;
}

} // namespace

int set_allow_conversion_window(int on) {
    return window_is_allowed = on;
}
int allow_conversion_window() {
    return window_is_allowed;
}

int is_alt_input_char(int key) {
    return key == 5 || key == 5001;
}

int initialize_conversion_window() {
    kov_window *const window = get_conversion_window_ptr();
    if (!window) return 0;
    // 0 is not tried yet, 1 works and -1 has failed. Being kept with the window, the server is
    // started once for it, and a failure isn't tried again.
    int &method = window->drawing->input_method;
    if (method == 0) {
        vector lower = {}, upper = {};
        get_window_outline(window, lower, upper);
        method = bound::dep_jserver_init(lower, upper) == -1 ? -1 : 1;
    }
    return method > 0;
}

int gets_kanji(wchar_t (&line)[longest_japanese_line + 1], int conversion_type) {
    *line = 0;
    if (!initialize_conversion_window()) return -1;
    const entered_window entered(get_conversion_window_ptr());
    if (conversion_type == by_input_method)
        bound::dep_jdaemon(line, message_text(current_mode).c_str(), conversion_text().c_str(), place_of(input_row),
                           place_of(output_row));
    else
        cut_text<wchar_t>(line, japanese_line().read());
    kanji_update_msg_line();
    kanji_clear_block(0, place_of(output_row));
    return 0;
}

// Answers 0 when no line could be had. Otherwise a carriage return follows the line, so even an
// empty one yields a character, and a new line is asked for only after that was handed out.
int get_one_foreign_char() {
    if (waiting.empty()) {
        wchar_t line[longest_japanese_line + 1] = L"";
        if (!read_line_of_application(line)) {
            const int type = bound::dep_get_conversion_type();
            if ((type != by_toolkit && type != by_input_method) || gets_kanji(line, type) != 0) return 0;
        }
        waiting = std::wstring(line) + L'\r';
    }
    const wchar_t next = waiting.front();
    waiting.erase(0, 1);
    return next;
}

int empty_kanji_buffer() {
    waiting.clear();
    return 0;
}

// The rows of the window

int kanji_update_msg_line() {
    if (!get_conversion_window_ptr() || !bound::dep_get_conversion_type()) return -1;
    kanji_clear_block(0, place_of(status_row));
    draw_in(0, 0, place_of(status_row), message_text(0).c_str());
    draw_in(0, conversion_text_place(), place_of(status_row), conversion_text().c_str());
    return 0;
}

int kanji_disp_msg_line(int mode) {
    // The mode is checked because it numbers the message.
    if (!get_conversion_window_ptr() || mode < 0 || mode > full_size_roman) return -1;
    kanji_dsply_text(plain, 0, place_of(status_row), message_text(mode).c_str());
    return 0;
}

void kanji_dsply_text(int kind, double x, double y, const wchar_t *text) {
    kov_window *const window = get_conversion_window_ptr();
    if (!window) return;
    // Clears from x to the right edge only, so text further left in the row stays. That is how a
    // message about conversion can stand beside the input mode.
    kanji_clear_block(x, y);
    if (kind != highlighted) return draw_in(0, x, y, text);
    double width, height;
    get_text_outline(window, text, &width, &height);
    // The box is as wide as the text and as high as the row; the text is then drawn on it in the
    // background colour.
    const vector lower = {x, y - text_lift, 0}, upper = {x + width, y - text_lift + measure().row_height, 0};
    draw_filled_box(window, lower, upper, 0);
    draw_in(background_color, x, y, text);
}

void kanji_clear_block(double x, double y) {
    if (!get_conversion_window_ptr()) return;
    const vector lower = {x, y - text_lift, 0}, upper = {measure().width, y - text_lift + measure().row_height, 0};
    clear_block(get_conversion_window_ptr(), lower, upper);
}

// Pages of up to nine. The same key that converts turns to the next one.
const wchar_t *kanji_get_choices(int count, const kanji_candidate *candidates, int *choice) {
    constexpr int on_page = 9, most_pages = 21;
    // The answer points here, so it holds until the next choice is made.
    static kanji_candidate chosen;
    if (count <= 1 || !bound::dep_nihongo_input) return nullptr;
    // Candidates count from 1. With 20 of them the pages begin at 1, 10 and 19, and the last shows
    // 20 - 19 + 1 = 2. After the last page the answer is null.
    for (int first = 1; first <= std::min(count, most_pages * on_page); first += on_page) {
        const int shown = std::min(on_page, count - first + 1);
        std::wstring line;
        for (int i = 0; i < shown; i++)
            line.append(candidates[first + i]) += L' ';
        kanji_dsply_text(plain, 0, place_of(input_row), line.c_str());
        for (int key = 0; key != 23 && key != 65313;) {
            key = bound::dep_nihongo_input(0);
            if (key == '0' || key < 0) return nullptr;
            if (key < '1' || key >= '1' + shown) continue;
            // On the page that begins at 10, key 3 picks candidate 12. Its text has to hold a
            // number, which goes to choice, and a word, which is the answer; if either can't be
            // read, the answer is null.
            return kov_wsscanf(candidates[first + key - '1'], "%d %ws", choice, chosen) == 2 ? chosen : nullptr;
        }
    }
    return nullptr;
}
