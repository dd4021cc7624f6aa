/*
 * Checks functions on wide strings: comparison with narrow text, case folding, trimming,
 * searching, replacing, bounded copying and formatting. Several may work in place, with the same
 * array as source and target. Where a size is given it includes the end mark, and the tests use
 * arrays just big enough to show where the text is cut. The functions report failure in different
 * ways, so the tables pin down the result of each.
 */
#include "base/wide_strings.h"

#include "base/memory_blocks.h"
#include "base/text_codec.h"

#include <gtest/gtest.h>

#include <cwchar>
#include <string>

TEST(WideStrings, ComparesWithNarrowTextOfAnyLength) {
    // Long enough to overrun a small fixed buffer in the conversion.
    const std::string same(400, 'a');
    const std::wstring wide(400, L'a');
    EXPECT_EQ(wstrcmp_s(wide.c_str(), same.c_str()), 0);
    EXPECT_LT(wstrcmp_s(wide.c_str(), (same + "b").c_str()), 0);
    EXPECT_EQ(wstrncmp_s(wide.c_str(), (same + "b").c_str(), 400), 0);
    EXPECT_EQ(wu_strcmp_s(L"Volume", "vOLUME"), 0);
    EXPECT_NE(wstrcmp_s(L"Volume", "vOLUME"), 0);

    const char accented[] = "caf\xc3\xa9";
    EXPECT_EQ(wstrcmp_s(wstr_ret(accented), accented), 0);
}

// The accented letter stays as it is both ways; only the ASCII letters change. The two pages first
// differ at the sixth character, so a limit of 5 finds them equal.
TEST(WideStrings, FoldsCase) {
    wchar_t text[] = L"Mixed \x00e4 1";
    EXPECT_STREQ(wcnvrt_to_upper(text, text), L"MIXED \x00e4 1");
    EXPECT_STREQ(wcnvrt_to_lower(text, text), L"mixed \x00e4 1");
    EXPECT_EQ(wu_strcmp(L"PAGE", L"page"), 0);
    EXPECT_EQ(wu_strncmp(L"page 1", L"PAGE 2", 5), 0);
    EXPECT_EQ(wu_strncmp(L"page 1", L"PAGE 2", 6), -1);
}

TEST(WideStrings, AppendsNarrowTextWithinTheArray) {
    wchar_t text[8] = L"page ";
    // "page " takes five of the eight places and the end mark one, so just "12" is added.
    EXPECT_STREQ(wstrcat_s(text, "1234"), L"page 12");
}

// wstrip_cr drops the last newline and what follows it, not all of them. For blankstr a null
// pointer is blank, but a newline is not.
TEST(WideStrings, TrimsWhiteSpace) {
    wchar_t both[] = L" \t word two \n", empty[] = L"", blank[] = L" \n", last[] = L"a\nb\nc";
    EXPECT_STREQ(extract_string(both), L"word two");
    EXPECT_STREQ(remove_trailing_whitespace(empty), L"");
    EXPECT_STREQ(remove_trailing_whitespace(blank), L"");
    wstrip_cr(last);
    EXPECT_STREQ(last, L"a\nb");
    EXPECT_EQ(blankstr(nullptr), 1);
    EXPECT_EQ(blankstr(L" \t"), 1);
    EXPECT_EQ(blankstr(L" \n"), 0);
}

// The quotes need not match, nor need both be there. White space behind a closing quote goes with
// it, but without such a quote it stays: "it's " is unchanged. Only one quote goes at each end, so
// doubled ones leave one behind.
TEST(WideStrings, StripsOneQuoteAtEachEnd) {
    const struct {
        const wchar_t *text, *stripped;
    } cases[] = {{L"\"a b\"", L"a b"}, {L"'a b\" \t", L"a b"}, {L"a b", L"a b"},
                 {L"\"a b", L"a b"},   {L"a b' ", L"a b"},     {L"\"\"a\"\"", L"\"a\""},
                 {L"\"", L""},         {L"\" ", L" "},         {L"it's ", L"it's "}};
    for (const auto &[text, stripped] : cases) {
        wchar_t out[20];
        EXPECT_STREQ(strip_quotes(text, out), stripped);
    }
    // An empty text writes nothing at all, not even an end mark.
    wchar_t untouched[] = L"old";
    EXPECT_STREQ(strip_quotes(L"", untouched), L"old");
}

// For a missing part searchwstr gives -1 and kov_index -2; for an empty part they give 0 and -1.
// ws_index answers 1 or 0 and also accepts a part cut off by the end of the text: "banana" ends in
// "na", which begins "nas".
TEST(WideStrings, FindsSubstrings) {
    const struct {
        const wchar_t *text, *sub;
        int searchwstr, kov_index, ws_index;
    } cases[] = {
        {L"banana", L"nan", 2, 2, 1}, {L"banana", L"nn", -1, -2, 0},
        {L"banana", L"", 0, -1, 1},   {L"banana", L"nas", -1, -2, 1}, // the end of the text begins it
        {L"", L"a", -1, -2, 0},
    };
    for (const auto &[text, sub, search_result, index_result, cut_result] : cases) {
        SCOPED_TRACE(std::string(text, text + std::wcslen(text)) + " / " + std::string(sub, sub + std::wcslen(sub)));
        EXPECT_EQ(searchwstr(text, sub), search_result);
        EXPECT_EQ(kov_index(text, sub), index_result);
        EXPECT_EQ(ws_index(text, sub), cut_result);
    }
}

// The result points to the first replacement in the target, or is null if there was none. An empty
// token replaces nothing, but the text is still copied.
TEST(WideStrings, ReplacesTokens) {
    wchar_t text[30] = L"a.b.c";
    EXPECT_EQ(wstrtok_replace(text, text, L".", L"::"), text + 1);
    EXPECT_STREQ(text, L"a::b.c");
    EXPECT_EQ(wstrtok_replace_all(text, L"xaxa", L"a", L"aa"), text + 1) << "a replacement is not searched again";
    EXPECT_STREQ(text, L"xaaxaa");
    EXPECT_EQ(wstrtok_replace_all(text, L"xaxa", L"", L"b"), nullptr);
    EXPECT_STREQ(text, L"xaxa");

    wchar_t small[4];
    // The full result would be "aBBaBB"; the array holds three characters and the end mark.
    EXPECT_EQ(wstrtok_replace_all(small, L"abab", L"b", L"BB"), small + 1);
    EXPECT_STREQ(small, L"aBB");
}

TEST(WideStrings, ReplacesCharacters) {
    wchar_t text[] = L"a/b/c";
    char ascii[10];
    EXPECT_STREQ(ws_sub_wc(text, text, L'/', L'\\'), L"a\\b\\c");
    // A null source empties the target and returns null.
    EXPECT_EQ(ws_sub_wc(nullptr, text, L'/', L'\\'), nullptr);
    EXPECT_STREQ(text, L"");
    // The character above 16 bits becomes one question mark, not several, while \x7f still counts
    // as ASCII.
    EXPECT_STREQ(replace_non_ascii_chars(ascii, L"K\x00e4se\x30001821\x7f", '?'), "K?se?\x7f");
}

// Four characters and the end mark fill the limit of 5. With one more character nothing is copied
// and the target is emptied, so no cut text is left behind.
TEST(WideStrings, CopiesAndConvertsWithinALimitOrNotAtAll) {
    wchar_t wide[5];
    char narrow[5];
    EXPECT_EQ(wstrcpy_limit(L"12345", 5, wide), 1);
    EXPECT_STREQ(wide, L"");
    EXPECT_EQ(strtows_limit("1234", 5, wide), 0);
    EXPECT_STREQ(wide, L"1234");
    EXPECT_EQ(strtows_limit("12345", 5, wide), 1);
    EXPECT_STREQ(wide, L"");
    EXPECT_EQ(wstrtos_limit(L"1234", 5, narrow), 0);
    EXPECT_STREQ(narrow, "1234");
    EXPECT_EQ(wstrtos_limit(L"12345", 5, narrow), 1);
    EXPECT_STREQ(narrow, "");
}

// Unlike the copies above, this keeps what fits. A limit of 4, below the length already there,
// even shortens the text to three characters.
TEST(WideStrings, AppendsAsMuchAsFits) {
    wchar_t text[8] = L"123";
    EXPECT_EQ(wstrcat_limit(text, L"45", 6), 0);
    EXPECT_STREQ(text, L"12345");
    EXPECT_EQ(wstrcat_limit(text, L"6789", 8), 1);
    EXPECT_STREQ(text, L"1234567");
    EXPECT_EQ(wstrcat_limit(text, L"8", 4), 1);
    EXPECT_STREQ(text, L"123");
}

// %s takes narrow text and %ws wide. The caller owns the block and gives it back with relmem.
TEST(WideStrings, FormatsIntoNewBlocks) {
    const std::string long_text(9000, 'x');
    wchar_t *made = mkwstring("%s%ws", long_text.c_str(), L"!");
    EXPECT_EQ(made, std::wstring(9000, L'x') + L"!");
    relmem(&made);
}

// The last argument asks for exact case. Null entries are passed over in a search and equal each
// other in a comparison. A start behind the last entry finds nothing.
TEST(WideStrings, SearchesArrays) {
    const wchar_t *const names[] = {L"one", nullptr, L"Two pages", L"two"}, *const others[] = {L"one", nullptr, L"U"};
    EXPECT_EQ(is_wstring_in_wstring_array(names, 4, L"TWO", 0), 3);
    EXPECT_EQ(is_wstring_in_wstring_array(names, 4, L"TWO", 1), -1);
    EXPECT_EQ(search_wstring_in_wstring_array(names, 4, 0, L"PAGE", 0), 2);
    EXPECT_EQ(search_wstring_in_wstring_array(names, 4, 0, L"PAGE", 1), -1);
    EXPECT_EQ(search_wstring_in_wstring_array(names, 4, 3, L"PAGE", 0), -1);
    EXPECT_EQ(search_wstring_in_wstring_array(names, 4, 5, L"two", 0), -1);
    EXPECT_EQ(compare_wstring_arrays(names, others, 2), 0);
    EXPECT_LT(compare_wstring_arrays(names, others, 3), 0);
}
