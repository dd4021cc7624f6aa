#include "browser/text/search_pattern.h"

#include <gtest/gtest.h>

#include <random>
#include <string>
#include <utility>

namespace {

// The characters that match, in brackets where they stand in the text; "-" without a match, "bad" for a bad pattern.
std::wstring found(const wchar_t *pattern, std::wstring text, bool is_case_exact = false) {
    const search_pattern wanted(pattern, is_case_exact);
    const text_match match = wanted.find(text);
    if (wanted.is_bad()) return match ? L"matches" : L"bad";
    if (!match) return L"-";
    text.insert(match.last + 1, L">");
    return text.insert(match.first, L"<");
}

} // namespace

TEST(SearchPattern, FindsWhatItDescribes) {
    const struct {
        const wchar_t *pattern, *text, *expected;
    } cases[] = {
        {L"abc", L"xxabcxx", L"xx<abc>xx"},
        {L"ABC", L"xxabc", L"xx<abc>"},
        {L"\u00C9", L"\u00E9", L"-"},
        {L"a", L"a", L"<a>"},
        {L"a?c", L"abc ac", L"<abc> ac"},
        {L"a*c", L"abbbcc", L"<abbbc>c"},
        {L"a**c", L"abbbcc", L"<abbbc>c"},
        {L"a*b*c", L"xa b b cc", L"x<a b b c>c"},
        {L"*", L"abc", L"<a>bc"},
        {L"*c", L"abc", L"<abc>"},
        {L"ab*", L"ab", L"-"},
        {L"ab*", L"abc", L"<ab>c"},
        {L"a*bc", L"abab", L"-"},
        {L"abc$", L"xxabc", L"xx<abc>"},
        {L"abc$", L"abcx", L"-"},
        {L"a$", L"aba", L"ab<a>"},
        {L"^abc", L"abcabc", L"<abc>abc"},
        {L"^abc", L"xabc", L"-"},
        {L"^abc$", L"abcabc", L"-"},
        {L"[a-b]", L"x-", L"x<->"},
        {L"[a-c]", L"xb", L"x<b>"},
        {L"[a-c]", L"-", L"-"},
        {L"[]-]x", L"]x", L"<]x>"},
        {L"[^a-c]x", L"bx dx", L"bx <dx>"},
        {L"a\\|b", L"a|b", L"<a|b>"},
        {L"\\*\\?\\[", L"*?[", L"<*?[>"},
        {L"x|bc", L"abc", L"a<bc>"},
        {L"b|a", L"ab", L"<a>b"},
        {L"a|", L"bc", L"-"},
        {L"^$", L"bc", L"-"},
        {L"?", L"", L"-"},
        {L"a\\", L"a\\", L"<a\\>"},
        {L"[abc", L"abc", L"bad"},
        {L"x|[^", L"x", L"bad"},
    };
    for (const auto &test : cases)
        EXPECT_EQ(found(test.pattern, test.text), test.expected)
            << std::string(test.pattern, test.pattern + wcslen(test.pattern));
    EXPECT_EQ(found(L"ABC", L"xxabc ABC", true), L"xxabc <ABC>");
}

// The search looks for one character of the pattern and starts from there. Trying everything finds the same.
TEST(SearchPattern, FindsWhatTryingEverythingFinds) {
    const auto match_from = [](auto &self, std::wstring_view text, std::size_t place,
                               std::wstring_view pattern) -> int {
        if (pattern.empty()) return static_cast<int>(place) - 1;
        if (place == text.size()) return -1;
        const std::wstring_view rest = pattern.substr(1);
        if (pattern[0] != L'*')
            return pattern[0] == L'?' || pattern[0] == text[place] ? self(self, text, place + 1, rest) : -1;
        for (; place < text.size(); place++)
            if (const int last = self(self, text, place, rest); last >= 0) return last;
        return -1;
    };
    std::mt19937 dice(1);
    const auto random_text = [&dice](std::wstring_view letters, std::size_t most) {
        std::wstring text(1 + dice() % most, L' ');
        for (wchar_t &character : text)
            character = letters[dice() % letters.size()];
        return text;
    };
    for (int k = 0; k < 20000; k++) {
        const std::wstring pattern = random_text(L"abc?*", 5), text = random_text(L"abc", 12);
        if (pattern.find_first_not_of(L'*') == pattern.npos) continue;
        text_match expected;
        for (std::size_t first = 0; first < text.size() && !expected; first++)
            if (const int last = match_from(match_from, text, first, pattern); last >= 0)
                expected = {static_cast<int>(first), last};
        const text_match found = search_pattern(pattern, true).find(text);
        ASSERT_EQ(std::pair(found.first, found.last), std::pair(expected.first, expected.last)) << k;
        const text_match in_ascii = search_pattern(pattern, false).find(std::string(text.begin(), text.end()));
        ASSERT_EQ(std::pair(in_ascii.first, in_ascii.last), std::pair(expected.first, expected.last)) << k;
    }
}

// Trying every length of every star would take longer than anybody lives.
TEST(SearchPattern, ManyStarsTakeNoTime) {
    const std::wstring text(2000, L'a');
    EXPECT_FALSE(search_pattern(L"a*a*a*a*a*a*a*a*a*a*a*a*b", true).find(text));
    EXPECT_FALSE(search_pattern(L"a*a*a*a*a*a*a*a*a*a*a*a*b$", true).find(text));
}

TEST(SearchPattern, CodesHoldThePlace) {
    EXPECT_EQ(search_main(L"xxabcxx", L"abc", 0), 2 + 1024 * 4);
    EXPECT_EQ(search_main(L"xxabc", L"ABC", 1), 0);
    EXPECT_EQ(search_main(L"abc", L"[abc", 1), -1);
    const int first_character = search_main(L"abc", L"a", 1);
    EXPECT_GT(first_character, 0);
    EXPECT_EQ(match_start(first_character), 0);
    EXPECT_EQ(match_end(first_character), 0);
}
