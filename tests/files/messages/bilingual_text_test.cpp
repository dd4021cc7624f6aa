/*
 * Checks how a text with a bar is split in two, first with the side named in the call and then
 * with the side taken from a setting shared by the process. A part comes back as a block that the
 * caller owns and frees.
 */
#include "files/messages/bilingual_text.h"

#include "base/memory_blocks.h"

#include <gtest/gtest.h>

#include <string>

static std::wstring side_of(const wchar_t *text, int side) {
    wchar_t *part = kov_get_after_bar_low(text, side);
    // A null part becomes "(none)", so that a missing side differs from an empty one: after the
    // bar "Open" has no part, but "a|" has an empty one.
    const std::wstring copy = part ? part : L"(none)";
    relmem(&part);
    return copy;
}

TEST(BilingualText, TheLastBarDivides) {
    const struct {
        const wchar_t *text, *before, *after, *only_after;
    } cases[] = {
        {L"Open|\x00D6"
         L"ffnen",
         L"Open",
         L"\x00D6"
         L"ffnen",
         L"\x00D6"
         L"ffnen"},
        {L"Open", L"Open", L"Open", L"(none)"},
        {L"A\\|B|  C", L"A|B", L"C", L"C"},
        {L"A\\nB\\", L"A\\nB\\", L"A\\nB\\", L"(none)"},
        {L"stop|' it\\'s \\over ' or not", L"stop", L" it's \\over ", L" it's \\over "},
        {L"a|", L"a", L"", L""},
    };
    for (const auto &row : cases) {
        EXPECT_EQ(side_of(row.text, before_bar), row.before);
        EXPECT_EQ(side_of(row.text, after_bar), row.after);
        EXPECT_EQ(side_of(row.text, only_after_bar), row.only_after);
        EXPECT_EQ(side_of(row.text, whole_text), row.text);
    }
    EXPECT_EQ(kov_get_after_bar_low(nullptr, whole_text), nullptr);
}

TEST(BilingualText, ThePreferenceChoosesTheSide) {
    wchar_t *usual = kov_get_after_bar(L"Open|Ouvrir");
    EXPECT_STREQ(usual, L"Ouvrir");
    kov_set_vbar_pref(before_bar);
    wchar_t *english = kov_get_after_bar(L"Open|Ouvrir");
    EXPECT_STREQ(english, L"Open");
    // Puts back the side that the first call used, as the setting outlives this test.
    kov_set_vbar_pref(after_bar);
    relmem(&usual);
    relmem(&english);
}
