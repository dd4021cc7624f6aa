#include "browser/text/text_case.h"

#include <gtest/gtest.h>

#include <cwchar>

TEST(TextCase, CopiesFoldOnlyPlainLetters) {
    char name[16] = "PLAN_\xC9.Img";
    EXPECT_EQ(str_to_lower(name, name), name + 10);
    EXPECT_STREQ(name, "plan_\xC9.img");
    EXPECT_STREQ(strn_to_upper(name, "plan.img", 5), "PLAN");
    wchar_t title[16];
    EXPECT_STREQ(wstrn_to_lower(title, L"\u00C9TUDE", 16), L"\u00C9tude");
    EXPECT_STREQ(wstrn_to_lower(title, L"Long title", 5), L"long");
}

TEST(TextCase, ComparisonsIgnoreCaseAndMissingTexts) {
    EXPECT_EQ(strcmp_u("Plan.IMG", "plan.img"), 0);
    EXPECT_LT(strcmp_u("plan", "PLANE"), 0);
    EXPECT_GT(wstrcmp_u(L"b", L"A"), 0);
    EXPECT_EQ(strcmp_u(nullptr, "a"), -1);
    EXPECT_EQ(strstr_u("/docs/GUIDE.VOL;1", ".vol"), 1);
    EXPECT_EQ(strstr_u("guide.ref", ".vol"), 0);
    EXPECT_EQ(strstr_u(nullptr, ".vol"), 0);
}

TEST(TextCase, TextsOfDifferentLengthChangePlaces) {
    char a[8] = "short", b[8] = "longer";
    EXPECT_STREQ(strswp(a, b), "longer");
    EXPECT_STREQ(b, "short");
}

TEST(TextCase, FieldsAreFilledFromBothSides) {
    char field[11];
    EXPECT_STREQ(pad_field(field, 11, "left", "end"), "end");
    EXPECT_STREQ(field, "left   end");
    pad_field(field, 11, "a long text", "end");
    EXPECT_STREQ(field, "a long end");
    pad_field(field, 11, "left", "much longer than that");
    EXPECT_STREQ(field, "much longe");
}
