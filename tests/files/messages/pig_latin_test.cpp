/*
 * Runs sample messages through ws_to_piglatin_ws. With flag 0 ordinary words become pig Latin;
 * with flag 1 they turn small except for a capital last letter. Placeholders such as %1w and
 * numbers pass through unchanged.
 */
#include "files/messages/pig_latin.h"

#include <gtest/gtest.h>

TEST(PigLatin, WordsAreAlteredVisibly) {
    const struct {
        const wchar_t *text, *altered, *marked;
    } cases[] = {
        {L"Open the file", L"Openmay ethay ilefay ", L"opeN thE filE "},
        {L"Stop! It is %1w, see page 12.", L"Opstay! Itmay ismay %1w, eesay agepay 12. ",
         L"stoP! iT iS %1w, seE pagE 12. "},
        {L"SAVE ALL", L"AVESAY ALLMAY ", L"savE alL "},
        {L"yes", L"YES", L"YES"},
        {L"QEL ANSWER NO", L"NO", L"NO"},
        {L"by x-y", L"byay x-y ", L"bY x-Y "},
        {L"", L"", L""},
    };
    for (const auto &row : cases) {
        wchar_t result[100];
        ws_to_piglatin_ws(result, row.text, 0);
        EXPECT_STREQ(result, row.altered);
        ws_to_piglatin_ws(result, row.text, 1);
        EXPECT_STREQ(result, row.marked);
    }
}

TEST(PigLatin, TheLetterBehindVowelsCanBeChosen) {
    wchar_t result[20];
    EXPECT_EQ(set_pig_vowel('x'), 26);
    // Taken although it is a capital, and it comes out small: all becomes allway.
    EXPECT_EQ(set_pig_vowel('W'), 0);
    ws_to_piglatin_ws(result, L"all", 0);
    EXPECT_STREQ(result, L"allway ");
    // The letter lasts from call to call, so the m that Openmay needs goes back.
    set_pig_vowel('m');
}
