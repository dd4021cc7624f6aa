#include "base/japanese_codes.h"

#include "base/text_codec.h"
#include "support/language_setting.h"

#include <gtest/gtest.h>

#include <cstring>

TEST(JapaneseCodes, PackedFormsGoBothWays) {
    const struct {
        const char *bytes;
        unsigned packed;
        wchar_t wide;
    } cases[] = {
        {"a", 'a', L'a'},
        {"\xB0\xA1", 0xB0A1, 0x30001821},
        {"\x8E\xB1", 0x00B1, 0x10000031},
        {"\x8F\xB0\xA1", 0xB021, 0x20001821},
    };
    for (const auto &[bytes, packed, wide] : cases) {
        const int length = static_cast<int>(std::strlen(bytes));
        unsigned short code;
        EXPECT_EQ(euc_mb2wc(&code, bytes, length), length);
        EXPECT_EQ(code, packed);
        EXPECT_EQ(euc_mb2wc(&code, bytes, length - 1), 0);

        char back[4] = "";
        EXPECT_EQ(euc_wc2mb(back, packed), length);
        EXPECT_STREQ(back, bytes);

        wchar_t character = wide;
        EXPECT_EQ(wc32towc16(&character), 1);
        EXPECT_EQ(character, static_cast<wchar_t>(packed));
        EXPECT_EQ(wc16towc32(&character), 1);
        EXPECT_EQ(character, wide);
    }
}

TEST(JapaneseCodes, CharacterCutByTheTerminatorGivesItsLastByte) {
    unsigned short code;
    EXPECT_EQ(euc_mb2wc(&code, "\xB0", 2), 1);
    EXPECT_EQ(code, 0xB0);
    EXPECT_EQ(euc_mb2wc(&code, "\x8F\xB0", 3), 2);
    EXPECT_EQ(code, 0xB0);
}

TEST(JapaneseCodes, ShiftJisGoesBothWays) {
    unsigned char first = 0x30, second = 0x21;
    jis2sjis(&first, &second);
    EXPECT_EQ(first, 0x88);
    EXPECT_EQ(second, 0x9F);

    for (int code = 0x2121; code <= 0x7E7E; code++) {
        if ((code & 0xFF) < 0x21 || (code & 0xFF) > 0x7E) continue;
        first = static_cast<unsigned char>(code >> 8);
        second = static_cast<unsigned char>(code);
        jis2sjis(&first, &second);
        sjis2jis(&first, &second);
        ASSERT_EQ(first << 8 | second, code);
    }
}

TEST(JapaneseCodes, HexadecimalFormIsForJapaneseOnly) {
    wchar_t character;
    char text[5];
    {
        const language_setting setting("ja");
        EXPECT_EQ(hexjistowc(&character, "3021"), 1);
        EXPECT_EQ(character, 0x30001821);
        EXPECT_EQ(wctohexjis(text, &character), 1);
        EXPECT_STREQ(text, "3021");
        EXPECT_EQ(hexjistowc(&character, "0041"), 1);
        EXPECT_EQ(character, L'A');
        EXPECT_EQ(wctohexjis(text, &character), 1);
        EXPECT_STREQ(text, "0041");
        EXPECT_EQ(hexjistowc(&character, "3"), 0);
        EXPECT_EQ(character, 0);
    }
    const language_setting setting("C");
    EXPECT_EQ(hexjistowc(&character, "3021"), 0);
    EXPECT_EQ(wctohexjis(text, &character), 0);
    EXPECT_STREQ(text, "0000");
}
