/*
 * Types prepared key codes through the Japanese line input and compares the line that comes out.
 * The fixture binds four small functions to the names through which the input method is called:
 * one hands out the codes in keys, another converts. type fills keys and then reads characters
 * until the line ends or nothing comes. The queue and the numbers beside it are shared by the
 * whole file, because functions without captures have no other place for their state.
 */
#include "base/function_registry.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit_windows.h"

#include <algorithm>
#include <deque>
#include <string>

namespace {

std::deque<int> keys;
int method_opens, choices_offered;

// An empty queue gives -1, which ends the reading, so keys that run out cannot leave type waiting.
int next_key(int) {
    if (keys.empty()) return -1;
    const int key = keys.front();
    keys.pop_front();
    return key;
}

// Converts to capitals, and offers numbers after that.
int convert(int choose, wchar_t *text, double) {
    // A refusal leaves the text as it was typed: '?', the convert key, 'a' and 13 give "?a|".
    if (*text == L'?') return -1;
    if (!choose) {
        std::transform(text, text + std::wcslen(text), text, [](wchar_t c) { return c - L'a' + L'A'; });
        return 0;
    }
    kanji_candidate candidates[21];
    for (int i = 1; i <= 20; i++)
        std::swprintf(candidates[i], std::size(candidates[i]), L"%d <%d>", i, i);
    // Candidate 3 is written as "3 <3>", and "<3>" is what arrives in the line. A null pointer
    // means that no choice was made, and the capitals from the first conversion stay.
    const wchar_t *const chosen = kanji_get_choices(20, candidates, &choices_offered);
    if (chosen) std::wcscpy(text, chosen);
    return 0;
}

} // namespace

class JapaneseInput : public ToolkitWindows {
protected:
    JapaneseInput() {
        bound::dep_get_conversion_type.rebind(+[]() { return 1; });
        bound::dep_jserver_init.rebind(+[](const double *, const double *) { return method_opens; });
        bound::dep_nihongo_input.rebind(next_key);
        bound::dep_hira_to_kanj.rebind(convert);
        method_opens = 0;
    }
    // The bindings and the half-typed text outlive the object, so both are removed here for the
    // next test.
    ~JapaneseInput() override {
        empty_kanji_buffer();
        for (const char *name :
             {"dep_get_conversion_type", "dep_jserver_init", "dep_nihongo_input", "dep_hira_to_kanj"})
            kov_rebind(name, nullptr);
    }

    // The line that these keys give, with 13 behind it as "|".
    static std::wstring type(const std::deque<int> &pressed) {
        keys = pressed;
        std::wstring line;
        for (int next = 0; next != 13;) {
            next = get_one_foreign_char();
            if (!next) return line;
            line += next == 13 ? L'|' : static_cast<wchar_t>(next);
        }
        return line;
    }
};

TEST_F(JapaneseInput, NeedsItsWindowAndAnInputMethod) {
    EXPECT_EQ(type({'a', 13}), L"");
    EXPECT_EQ(kanji_update_msg_line(), -1);
    method_opens = -1;
    make_window(window_kind::conversion);
    EXPECT_EQ(type({'a', 13}), L"");
    EXPECT_EQ(kanji_update_msg_line(), 0);
}

TEST_F(JapaneseInput, LinesAreConvertedPartByPart) {
    make_window(window_kind::conversion);
    // Twenty candidates fill two pages of nine and leave 19 and 20 on the third. The page key and
    // the convert key both turn a page, so key 2 there means 20, and key 3 chooses nothing.
    constexpr int convert_key = 23, accept = 24, page = 65313;
    const struct {
        std::deque<int> pressed;
        const wchar_t *line;
    } cases[] = {
        {{'a', 'b', 13}, L"ab|"},
        {{13}, L"|"},
        {{'a', 'b', 8, 161, 223, 'c', 13}, L"ac|"}, // no half-width katakana
        {{'a', 'b', convert_key, 'c', 13}, L"ABc|"},
        {{'a', accept, 'b', convert_key, 5}, L"aB|"},
        {{'?', convert_key, 'a', 13}, L"?a|"},
        {{'a', convert_key, convert_key, '3', 13}, L"<3>|"},
        {{'a', convert_key, convert_key, page, convert_key, '3', '2', 13}, L"<20>|"}, // two are on the last page
        {{'a', convert_key, convert_key, page, page, page, 13}, L"A|"},
        {{'a', convert_key, convert_key, '0', 13}, L"A|"},
    };
    for (const auto &[pressed, line] : cases)
        EXPECT_EQ(type(pressed), line);
}

TEST_F(JapaneseInput, ALineHasAHundredCharacters) {
    make_window(window_kind::conversion);
    // The 101st a is dropped. After the refused 13, key 8 takes the b away and the second 13 ends
    // the line.
    std::deque<int> pressed(101, 'a');
    pressed.push_back(24); // accepts them
    pressed.push_back('b');
    pressed.push_back(13); // there is no room for this one
    pressed.push_back(8);
    pressed.push_back(13);
    EXPECT_EQ(type(pressed), std::wstring(100, L'a') + L"|");
}

TEST_F(JapaneseInput, ApplicationsMayReadTheLine) {
    const auto read = +[](wchar_t *line, int, int) { return std::wcscpy(line, L"a\nb") != nullptr; };
    kovdev_notify("foreign_input_method", "begin", as_bound_function(read));
    EXPECT_EQ(type({}), L"ab|");
    kovdev_notify("foreign_input_method", "begin", nullptr);
    EXPECT_EQ(type({}), L"");
}
