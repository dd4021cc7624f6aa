#include "base/name_patterns.h"

#include <gtest/gtest.h>

#include <string>

namespace {

std::wstring widened(const std::string &text) {
    return {text.begin(), text.end()};
}

class wild_card_mode {
public:
    wild_card_mode() { enable_wild_card(); }
    ~wild_card_mode() { disable_wild_card(); }
};

} // namespace

TEST(NamePatterns, GlobMatchesNarrowAndWideNamesAlike) {
    const struct {
        const char *pattern, *name;
        int dotflag, matches;
    } cases[] = {
        {"", "", 0, 1},
        {"", "a", 0, 0},
        {"*", "", 0, 1},
        {"?", "", 0, 0},
        {"*.c", ".x.c", 1, 0},
        {"*.c", ".x.c", 0, 1},
        {"?x", ".x", 1, 0},
        {".*", ".x", 1, 1},
        {"a*?", "a.", 1, 1},
        {"a?c", "abc", 0, 1},
        {"*?b?*", "xbx", 0, 1},
        {"*?b?*", "bx", 0, 0},
        {"a*b*c", "a-bb-c-c", 0, 1},
        {"a*b*c", "a-c-b", 0, 0},
        {"\\*a", "*a", 0, 1},
        {"\\*a", "xa", 0, 0},
        {"*\\?", "a?", 0, 1},
        {"a\\", "a", 0, 0},
        {"[!a-c]x", "dx", 0, 1},
        {"[!a-c]x", "bx", 0, 0},
        {"[a-cx-z]", "y", 0, 1},
        {"[\\]-a]", "]", 0, 1},
        {"[a-]", "-", 0, 1},
        {"[abc", "a", 0, 0},
        {"*[ab]c", "xbbc", 0, 1},
        {"[!a]", "", 0, 0},
        {"file{1,2}.txt", "file2.txt", 0, 1},
        {"file{1,2}.txt", "file3.txt", 0, 0},
        {"*{a,b}", "xb", 0, 1},
        {"{a,ab}c", "abc", 0, 0}, // the first alternative that fits is final
        {"{ab,a}c", "ac", 0, 1},
        {"{a,b", "a", 0, 0},
        {"*{abc,b}*cd", "abcd", 0, 1}, // the later start of the alternatives ends earlier
    };
    for (const auto &[pattern, name, dotflag, matches] : cases) {
        SCOPED_TRACE(std::string(pattern) + " on " + name);
        EXPECT_EQ(kov_glob_match_ascii(pattern, name, dotflag), matches);
        EXPECT_EQ(kov_glob_match(widened(pattern).c_str(), widened(name).c_str(), dotflag), matches);
    }
    EXPECT_EQ(kov_glob_match(L"{\x0161}", L"a", 0), 0) << "alternatives are compared whole, not by their lower byte";
}

TEST(NamePatterns, ManyStarsTakeNoLongTime) {
    std::string pattern;
    for (int k = 0; k < 200; k++)
        pattern += "*{a,aa}";
    EXPECT_EQ(kov_glob_match_ascii((pattern + "b").c_str(), std::string(5000, 'a').c_str(), 0), 0);
}

TEST(NamePatterns, KnowsPatterns) {
    EXPECT_EQ(kov_is_glob_pattern(L"a[bc]"), 1);
    EXPECT_EQ(kov_is_glob_pattern(L"a\\*\\"), 0);
    EXPECT_EQ(kov_is_glob_pattern(L"a\\\\*"), 1);
    EXPECT_EQ(string_is_pattern("a?"), 1);
    EXPECT_EQ(filter_has_wildcards("a[b]"), 0);
}

TEST(NamePatterns, SimplePatternsHaveNoClasses) {
    EXPECT_EQ(string_match("a[b].txt", "*[b].t?t"), 1);
    EXPECT_EQ(string_match("ab.txt", "a[b].txt"), 0);
    EXPECT_EQ(string_match(".x", "*"), 1);
    EXPECT_EQ(match_user_filter(nullptr, "a"), 1);
    EXPECT_EQ(match_user_filter("b", "a"), 0);
}

TEST(NamePatterns, FindsTheFirstInvalidCharacter) {
    const struct {
        const wchar_t *name;
        int index, index_with_wild_cards;
    } cases[] = {
        {L"abc-d", 5, 5},
        {L"-abc", 0, 0},
        {L"ab.c", 2, 2},
        {L"", 0, 0},
        {L"\x30001821\x30001822_1", 4, 4}, // letters of another code set
        {L"a*?$", 1, 4},
        {L"part<a>", 4, 7},
        {L"part<a>b", 4, 6},
        {L"part<a", 4, 5},
        {L"part<a.b>", 4, 6},
        {L"part<<a>", 4, 5},
        {L"part>", 4, 4},
        {L"<a>", 0, 0},
    };
    for (const auto &[name, index, index_with_wild_cards] : cases) {
        EXPECT_EQ(invalid_name_idx(name), index) << testing::PrintToString(name);
        const wild_card_mode on;
        EXPECT_EQ(invalid_name_idx(name), index_with_wild_cards) << testing::PrintToString(name);
    }
    EXPECT_EQ(invalid_string(L"ab.c"), 1);
    EXPECT_EQ(invalid_string(L"abc"), 0);
    EXPECT_EQ(is_valid_char('*'), 0);
}

TEST(NamePatterns, RenamesByExample) {
    const struct {
        const wchar_t *pattern, *name_template, *source, *result; // null: the source does not fit
    } cases[] = {
        {L"*.old", L"*.new", L"doc.old", L"doc.new"},
        {L"*.old", L"*_*", L"doc.old", nullptr},
        {L"*.old", L"*.new", L"a.old.old", L"a.old.new"}, // the last piece stands at the end
        {L"*.old", L"*.new", L"cost$.old", L"cost$.new"},
        {L"*.old", L"*.new", L"doc.older", nullptr},
        {L"a*-*", L"*+*", L"abc-d-e", L"bc+d-e"},
        {L"a*", L"*", L"ba", nullptr},
        {L"*aa*a", L"*1*", L"aaa", L"1"},
        {L"*aa*aa", L"*1*", L"aaa", nullptr}, // the pieces don't overlap
        {L"doc", L"text", L"doc", L"text"},
        {L"doc", L"text", L"docs", nullptr},
    };
    for (const auto &[pattern, name_template, source, result] : cases) {
        SCOPED_TRACE(testing::PrintToString(pattern) + " on " + testing::PrintToString(source));
        wchar_t out[20] = L"as it was";
        EXPECT_EQ(template_string_convert(pattern, name_template, source, out), result != nullptr);
        EXPECT_STREQ(out, result ? result : L"as it was");
    }
    wchar_t small[5];
    EXPECT_EQ(template_string_convert(L"*", L"*.new", L"a", small), 0) << "a cut name would be another file";
}
