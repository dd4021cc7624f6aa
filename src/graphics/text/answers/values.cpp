#include "graphics/text/answers/values.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_codec.h"
#include "base/wide_strings.h"
#include "graphics/named_functions.h"
#include "graphics/text/answers/lines.h"
#include "graphics/text/answers/number_text.h"
#include "graphics/text/answers/scopes.h"
#include "graphics/text/messages/output.h"
#include "graphics/text/messages/window.h"
#include "math/scalars.h"

#include <climits>
#include <cmath>
#include <cwchar>
#include <exception>
#include <string>

namespace {

constexpr int value_read = 0, nothing_typed = 1, escaped = -1;
constexpr int ends_at_empty_messages = 776678470; // the run mode

bool is_reading;

// The line of help belongs to the question, and goes with it when an error does away with both.
class question {
public:
    question() { is_reading = true; }
    ~question() {
        is_reading = false;
        if (std::uncaught_exceptions() > exceptions) msg_clear();
    }
    question(const question &) = delete;

private:
    int exceptions = std::uncaught_exceptions();
    without_item_help no_help;
    raised_conversion_window conversion;
};

// What is wrong with an expression.
enum parse_code { parsed = 0, has_variables = 4, parse_error = 11, bad_operand = 92, no_number = 1 };

int parse_number(const wchar_t *word, double *value) {
    if (bound::parse_lf) return bound::parse_lf(word, value);
    if (!ct_wsisfloat(word)) return no_number;
    *value = std::wcstod(word, nullptr);
    return std::isfinite(*value) ? parsed : no_number;
}

// 0 with a word that isn't empty.
int read_word(std::wstring *word, int echo) {
    wchar_t line[longest_answer];
    if (text_gets(line, longest_answer, 1, echo) == answer_escaped) return escaped;
    *word = extract_string(line);
    if (!word->empty()) return value_read;
    forget_digits();
    return nothing_typed;
}

bool take_integer(const std::wstring &word, const msg_bounds &bounds, int *out) {
    if (!string_is_integer(word.c_str())) return false;
    const bool has_range = bounds.kind == msg_bounds::whole_range;
    const int least = has_range ? bounds.least : INT_MIN, most = has_range ? bounds.most : INT_MAX;
    const long long value = std::wcstoll(word.c_str(), nullptr, 10); // the nearest one when there are too many digits
    if (value < least || value > most) return false;
    *out = static_cast<int>(value);
    return true;
}

int read_integer(int *out, const msg_bounds &bounds, int echo) {
    const std::wstring asked = last_message_text();
    const bool has_range = bounds.kind == msg_bounds::whole_range;
    std::wstring word;
    for (int code; (code = read_word(&word, echo)) != nothing_typed;) {
        if (code == escaped) {
            if (has_range) *out = bounds.least;
            return escaped;
        }
        if (take_integer(word, bounds, out)) {
            count_digits(word.c_str());
            return value_read;
        }
        if (has_range)
            msg_put("re enter dec, with range", asked.c_str(), bounds.least, bounds.most);
        else
            msg_put("re enter dec, no range", asked.c_str());
    }
    return nothing_typed;
}

// Moves a bound that would be shown rounded inwards, so that nobody types what is then refused.
double shown_bound(double bound, double inwards) {
    const double scaled = std::fabs(bound) * 10000;
    return scaled - std::floor(scaled) > 0.05 ? bound + inwards : bound;
}

void ask_real_again(int code, const wchar_t *asked, const msg_bounds &bounds) {
    const double lowest = bounds.lowest, highest = bounds.highest;
    if (code == has_variables)
        msg_put("Can't use variables here, please re-enter : ");
    else if (code == parse_error)
        msg_put("Parse error, please reenter : ");
    else if (code == bad_operand)
        msg_put("Bad input to function or operation, please re-enter : ");
    else if (bounds.kind != msg_bounds::real_range)
        msg_put("re enter double, no range", asked);
    else if (lowest < 1e-4 || highest < 1e-4 || lowest > 10000 || highest > 10000)
        msg_put("re enter double, with range (e format)", asked, lowest, highest);
    else
        msg_put("re enter double, with range", asked, shown_bound(lowest, 5e-5), shown_bound(highest, -5e-5));
}

// The value of an expression is shown behind it.
void note_real(const std::wstring &word, double value, int echo) {
    constexpr int behind_the_line = 81;
    if (ct_wsisfloat(word.c_str())) return count_digits(word.c_str());
    wchar_t text[400];
    kov_wsprintf(text, " = %3.2f", value);
    if (echo) append_msg_input(text, behind_the_line);
}

int read_real(double *out, const msg_bounds &bounds, int echo) {
    const std::wstring asked = last_message_text();
    const bool has_range = bounds.kind == msg_bounds::real_range;
    std::wstring word;
    for (int code; (code = read_word(&word, echo)) != nothing_typed;) {
        if (code == escaped) {
            if (has_range) *out = bounds.lowest;
            return escaped;
        }
        double value = 0;
        code = parse_number(word.c_str(), &value);
        if (code == parsed && (!has_range || floating_within_range(value, bounds.lowest, bounds.highest))) {
            *out = value;
            note_real(word, value, echo);
            return value_read;
        }
        ask_real_again(code, asked.c_str(), bounds);
    }
    return nothing_typed;
}

int read_text(msg_value kind, wchar_t *out, const msg_bounds &bounds, int echo) {
    if (bounds.kind != msg_bounds::length || bounds.most < 1) {
        if (user_run_mode()) {
            msg_put("Program error: cannot read user input.");
        } else {
            kov_printf("Zero-length string passed to msg_read. Tsk tsk.\n");
            crash();
        }
        return nothing_typed;
    }
    wchar_t line[longest_answer];
    if (text_gets(line, std::min(bounds.most, longest_answer), 1, echo) == answer_escaped) return escaped;
    const bool is_word = kind == msg_word || kind == msg_upper_word;
    const wchar_t *const text = is_word ? extract_string(line) : line;
    if (!*text) return nothing_typed;
    if (kind == msg_upper_word || kind == msg_upper_line)
        wcnvrt_to_upper(text, out);
    else
        std::wcscpy(out, text);
    return value_read;
}

int read_value(msg_value kind, const msg_answer &out, const msg_bounds &bounds, int echo) {
    switch (kind) {
    case msg_integer:
        return read_integer(out.whole, bounds, echo);
    case msg_real:
        return read_real(out.real, bounds, echo);
    case msg_word:
    case msg_upper_word:
    case msg_line:
    case msg_upper_line:
        return read_text(kind, out.text, bounds, echo);
    }
    kov_printf(" msg_read : bad type %d\n", kind);
    if (!user_run_mode()) crash();
    return nothing_typed;
}

} // namespace

void show_question(const char *key, format_args args) {
    if (key && *key) {
        msg_put_(key, args);
        return;
    }
    if (user_run_mode()) return;
    kov_printf("msg_get(): message string is empty or null\n");
    if (get_run_mode() == ends_at_empty_messages) crash();
}

int msg_read(msg_value kind, msg_answer out, const msg_bounds &bounds, int echo) {
    const question open_question;
    const int answer = read_value(kind, out, bounds, echo);
    erprompt();
    return answer;
}

int kovr_is_in_msg_read_() {
    return is_reading;
}

int msg_get_(msg_value kind, msg_answer out, const msg_bounds &bounds, int echo, const char *key, format_args args) {
    show_question(key, args);
    return msg_read(kind, out, bounds, echo);
}
