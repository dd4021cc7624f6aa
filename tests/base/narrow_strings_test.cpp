#include "base/narrow_strings.h"

#include "base/memory_blocks.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

TEST(NarrowStrings, CaseBlindComparisonFoldsAsciiLettersOnly) {
    const struct {
        const char *a, *b;
        int difference;
    } cases[] = {{"Volume", "vOLUME", 0}, {"a", "B", -1}, {"ab", "A", 'B'}, {"a_", "aB", '_' - 'B'}, {"", "", 0}};
    for (const auto &[a, b, difference] : cases)
        EXPECT_EQ(u_strcmp(a, b), difference) << a << " and " << b;
    EXPECT_NE(u_strcmp("\xe4", "\xc4"), 0);
    EXPECT_GT(u_strcmp("\xe4", "z"), 0) << "bytes order as in strcmp";
    EXPECT_EQ(upper_strncmp("page 1", "PAGE 2", 5), 0);
    EXPECT_EQ(upper_strncmp("page", "page 2", 9), -' ');
}

TEST(NarrowStrings, CaseIsChangedInPlace) {
    char text[] = "Mixed 1 Case";
    EXPECT_EQ(kov_cnvrt_to_upper(text, text), text + std::strlen(text));
    EXPECT_STREQ(text, "MIXED 1 CASE");
    EXPECT_STREQ(convert_to_lower(text, text), "mixed 1 case");
}

TEST(NarrowStrings, FindsSubstrings) {
    EXPECT_EQ(searchstr("banana", "nan"), 2);
    EXPECT_EQ(searchstr("banana", ""), 0);
    EXPECT_EQ(searchstr("banana", "nab"), -1);
}

TEST(NarrowStrings, StripsWhiteSpaceAndWhatFollowsTheFirstLine) {
    char lines[] = "\t\n  first line  \nsecond", blank[] = " \t ", carriage[] = "a\nb\n";
    EXPECT_STREQ(s_strip(lines), "first line");
    EXPECT_STREQ(s_strip(blank), "");
    strip_cr(carriage);
    EXPECT_STREQ(carriage, "a");
}

TEST(NarrowStrings, PadsWithBlanksUpToTheSize) {
    char text[7] = "abc", full[7] = "abcdef", empty[7] = "";
    EXPECT_EQ(blankpad(text, sizeof text), 1);
    EXPECT_STREQ(text, "abc   ");
    EXPECT_EQ(blankpad(full, 6), 0);
    EXPECT_STREQ(full, "abcdef");
    EXPECT_EQ(blankpad(empty, sizeof empty), 0);
    EXPECT_STREQ(empty, "");
}

TEST(NarrowStrings, DropsControlCharactersButNoLetters) {
    char text[40];
    EXPECT_STREQ(trunc_ctrl_chars("a\x01 b\t\x1b[\x7f"
                                  "c\n K\xc3\xa4se",
                                  text),
                 "a b\t[c\n K\xc3\xa4se");
}

TEST(NarrowStrings, CopiesWithinALimitOrNotAtAll) {
    char text[11] = "old";
    EXPECT_EQ(strcpy_limit("0123456789", 10, text), 1);
    EXPECT_STREQ(text, "");
    EXPECT_EQ(strcpy_limit("0123456789", 11, text), 0);
    EXPECT_STREQ(text, "0123456789");
    EXPECT_EQ(strcpy_limit("a", 0, text), 1);
    EXPECT_STREQ(text, "0123456789") << "there was no room to store anything";
}

TEST(NarrowStrings, JoinsWithoutTerminators) {
    char text[] = "........", *end = text;
    EXPECT_EQ(quick_strcat(&end, "ab"), text);
    EXPECT_EQ(quick_strcat(&end, "cd"), text + 2);
    EXPECT_STREQ(text, "abcd....");
}

TEST(NarrowStrings, FormatsIntoNewBlocksAndBehindText) {
    const std::string long_text(20000, 'x');
    char *made = mkstring("%s:%d", long_text.c_str(), 7);
    EXPECT_EQ(made, long_text + ":7");
    relmem(&made);

    char *empty = mkstring("%q", 7);
    EXPECT_STREQ(empty, "") << "the conversion does not exist";
    relmem(&empty);

    char text[12] = "row";
    EXPECT_STREQ(strcatv(text, " %d of %s", 7, text), "row 7 of ro") << "cut at the end of the array";
}

TEST(NarrowStrings, FindsStringsInArrays) {
    const char *const names[] = {"one", nullptr, "Two", "two"};
    EXPECT_EQ(is_str_in_str_array(names, 4, "two", 1), 3);
    EXPECT_EQ(is_str_in_str_array(names, 4, "TWO", 0), 2);
    EXPECT_EQ(is_str_in_str_array(names, 4, "TWO", 1), -1);
    EXPECT_EQ(is_str_in_str_array(names, 4, nullptr, 1), -1);
}
