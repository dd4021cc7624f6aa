#include "browser/text/search_pattern.h"

#include "browser/text/text_case.h"

#include <gtest/gtest.h>

#include <cwchar>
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
        {L"file*open$", L"file: open, reopen", L"<file: open, reopen>"},
        {L"^a*b$", L"abcb", L"<abcb>"},
        {L"ab*$", L"abc", L"<abc>"},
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

namespace {

struct pattern_piece {
    const wchar_t *pattern, *accepted; // which of the characters in random texts; null for a star
};
constexpr wchar_t random_characters[] = L"abBc-*|";
constexpr pattern_piece pieces[] = {
    {L"a", L"a"},       {L"b", L"b"},       {L"c", L"c"},    {L"-", L"-"},         {L"?", random_characters},
    {L"[a-c]", L"abc"}, {L"[a-b]", L"ab-"}, {L"[]-]", L"-"}, {L"[^a]", L"bBc-*|"}, {L"[^a-c]", L"B-*|"},
    {L"[*?]", L"*"},    {L"\\*", L"*"},     {L"\\|", L"|"},  {L"*", nullptr},      {L"*", nullptr},
};

// One alternative, matched by trying everything.
struct slow_pattern {
    std::vector<pattern_piece> wanted;
    bool begins_text, ends_text;

    int match_from(std::wstring_view text, std::size_t place, std::size_t piece) const {
        if (piece == wanted.size()) return ends_text && place < text.size() ? -1 : static_cast<int>(place) - 1;
        if (place == text.size()) return -1;
        if (const wchar_t *const accepted = wanted[piece].accepted)
            return std::wcschr(accepted, text[place]) ? match_from(text, place + 1, piece + 1) : -1;
        int last = -1;
        for (; place <= text.size() && last < 0; place++)
            last = match_from(text, place, piece + 1);
        return last;
    }
    text_match find(std::wstring_view text) const {
        text_match found;
        const int starts = begins_text ? 1 : static_cast<int>(text.size());
        for (int first = 0; first < starts && (!found || ends_text); first++)
            if (const int last = match_from(text, first, 0); last >= 0) found = {first, last};
        return found;
    }
    std::wstring text() const {
        std::wstring text = begins_text ? L"^" : L"";
        for (const pattern_piece &piece : wanted)
            text += piece.pattern;
        return text + (ends_text ? L"$" : L"");
    }
};

} // namespace

TEST(SearchPattern, FindsWhatTryingEverythingFinds) {
    std::mt19937 dice(1);
    const auto random_pattern = [&dice] {
        slow_pattern pattern{{}, dice() % 4 == 0, dice() % 3 == 0};
        for (std::size_t count = 1 + dice() % 5; count > 0; count--)
            pattern.wanted.push_back(pieces[dice() % std::size(pieces)]);
        if (!pattern.wanted[0].accepted) pattern.wanted.push_back(pieces[0]); // stars alone are one character
        return pattern;
    };
    for (int k = 0; k < 30000; k++) {
        std::wstring text(1 + dice() % 12, L' ');
        for (wchar_t &character : text)
            character = random_characters[dice() % (std::size(random_characters) - 1)];
        const bool is_case_exact = dice() % 2;
        const std::wstring folded = is_case_exact ? text : in_lower_case(text);
        const slow_pattern first = random_pattern(), second = random_pattern();
        text_match expected = first.find(folded);
        if (const text_match other = second.find(folded); other && (!expected || other.first < expected.first))
            expected = other;

        const search_pattern pattern(first.text() + L"|" + second.text(), is_case_exact);
        const text_match found = pattern.find(text), in_ascii = pattern.find(std::string(text.begin(), text.end()));
        const std::wstring shown = first.text() + L"|" + second.text() + L" in " + text;
        ASSERT_EQ(std::pair(found.first, found.last), std::pair(expected.first, expected.last))
            << std::string(shown.begin(), shown.end());
        ASSERT_EQ(std::pair(in_ascii.first, in_ascii.last), std::pair(found.first, found.last));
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
