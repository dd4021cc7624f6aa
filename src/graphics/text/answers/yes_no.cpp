#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/system_info.h"
#include "base/wide_strings.h"
#include "files/messages/keyed_catalogue.h"
#include "graphics/messages.h"
#include "graphics/text/answers/lines.h"
#include "graphics/text/answers/values.h"
#include "graphics/trail.h"

#include <algorithm>
#include <string>

namespace {

struct answer_words {
    std::wstring yes, no;
    std::size_t compared; // the characters that tell them apart
};

std::wstring translated(const wchar_t *key, const wchar_t *fallback) {
    const wchar_t *const found = msg_find_ws(key, 0);
    std::wstring word = found && *found ? found : fallback;
    std::ranges::transform(word, word.begin(), wuppercase);
    return word;
}

const answer_words words_of_trails = {L"YES", L"NO", 1};

answer_words get_words() {
    if (get_input_mode() == input_modes::trail) return words_of_trails;
    answer_words words = {translated(L"QEL ANSWER YES", L"YES"), translated(L"QEL ANSWER NO", L"NO"), 1};
    words.compared = std::ranges::mismatch(words.yes, words.no).in1 - words.yes.begin() + 1;
    return words;
}

class unrecorded {
public:
    unrecorded() : before(trl_enable_output(0)) {}
    ~unrecorded() { trl_enable_output(before); }
    unrecorded(const unrecorded &) = delete;

private:
    int before;
};

enum class reply { empty, yes, no, other };

reply understand(const wchar_t *answer, const answer_words &words) {
    const std::wstring_view typed = std::wstring_view(answer).substr(0, words.compared);
    if (typed.empty()) return reply::empty;
    if (typed == std::wstring_view(words.yes).substr(0, words.compared)) return reply::yes;
    if (typed == std::wstring_view(words.no).substr(0, words.compared)) return reply::no;
    return reply::other;
}

void record(reply given, const wchar_t *answer) {
    switch (given) {
    case reply::empty:
        return trl_put("\n");
    case reply::yes:
        return trl_put("YES!\n");
    case reply::no:
        return trl_put("NO!\n");
    case reply::other: // which may be a word for yes or no in a trail
        return trl_put_text(understand(answer, words_of_trails) == reply::other ? answer : L"?");
    }
}

// Once all input has ended, no other answer will come than the one for that.
reply ask(const answer_words &words, reply at_end, const char *key, format_args args) {
    wchar_t answer[16] = L"";
    show_question(key, args);
    {
        const unrecorded reading;
        msg_read(msg_upper_word, answer, 16);
    }
    reply given = understand(answer, words);
    if ((given == reply::empty || given == reply::other) && answers_have_ended()) given = at_end;
    record(given, answer);
    if (get_input_mode() == input_modes::trail && *answer == L'#' && is_unattended_run()) {
        kov_printf("get_yes_no ():get uncorrect answer in run_mode = %d.\n", get_run_mode());
        crash();
    }
    return given;
}

} // namespace

int get_yes_no_(char default_answer, const char *key, format_args args) {
    const answer_words words = get_words();
    const char wanted = uppercase(default_answer);
    const reply by_default = wanted == 'Y' ? reply::yes : wanted == 'N' ? reply::no : reply::empty;
    const bool has_default = by_default != reply::empty;
    const wchar_t *const default_word = by_default == reply::yes ? words.yes.c_str() : words.no.c_str();
    const reply at_end = has_default ? reply::empty : reply::no;
    const char *const again = has_default ? "Please answer %0s or %1s [%2s]:" : "Please answer %0s or %1s:";
    reply given = ask(words, at_end, key, args);
    while (given == reply::other || (given == reply::empty && !has_default))
        given = ask(words, at_end, again, {words.yes.c_str(), words.no.c_str(), default_word});
    if (!has_default) return given == reply::yes;
    return given == reply::empty || given == by_default;
}
