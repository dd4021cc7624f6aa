#include "browser/text/search_pattern.h"

#include <gtest/gtest.h>

#include <string>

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
