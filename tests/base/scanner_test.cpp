#include "base/scanner.h"

#include "support/captured_output.h"
#include "support/language_setting.h"

#include <cmath>
#include <cstring>

TEST(Scanner, StoresWhatItReads) {
    int count = 0;
    wchar_t word[20];
    EXPECT_EQ(kov_sscanf("12 abc", "%d %ws", &count, word), 2);
    EXPECT_EQ(count, 12);
    EXPECT_STREQ(word, L"abc");

    char name[20], rest[20], letter = 0;
    double size = 0;
    float share = 0;
    int used = 0;
    EXPECT_EQ(kov_sscanf("<part-7> 2.5mm 50% x!", "<%[^>]> %lf%s %f%% %c%n", name, &size, rest, &share, &letter, &used),
              5);
    EXPECT_STREQ(name, "part-7");
    EXPECT_EQ(size, 2.5);
    EXPECT_STREQ(rest, "mm");
    EXPECT_EQ(share, 50.0f);
    EXPECT_EQ(letter, 'x');
    EXPECT_EQ(used, 20);

    int code = 0;
    EXPECT_EQ(kov_sscanf("1, 2, 3", "%*d, %*d, %d", &code), 1);
    EXPECT_EQ(code, 3);
}

TEST(Scanner, ReadsIntegersOfEveryBase) {
    const struct {
        const char *text, *fmt;
        int value;
    } cases[] = {
        {"-12", "%d", -12},
        {"+12", "%d", 12},
        {"010", "%d", 10},
        {"010", "%i", 8},
        {"0x1F", "%i", 31},
        {"1f", "%x", 31},
        {"0x1F", "%X", 31},
        {"17", "%o", 15},
        {"1234", "%2d", 12},
        {"0xg", "%i", 0},
        {"-1", "%u", -1},
        {"ffffffff", "%x", -1},
        {"99999999999", "%d", 2147483647},
        {"-99999999999999999999", "%d", -2147483647 - 1},
    };
    for (const auto &[text, fmt, expected] : cases) {
        int value = 77;
        EXPECT_EQ(kov_sscanf(text, fmt, &value), 1) << text;
        EXPECT_EQ(value, expected) << text << " by " << fmt;
    }
    short narrow[] = {0, 5};
    EXPECT_EQ(kov_sscanf("70000", "%d", &narrow[0]), 1);
    EXPECT_EQ(narrow[0], 32767);
    EXPECT_EQ(narrow[1], 5);
    unsigned char red = 0;
    unsigned size = 0;
    EXPECT_EQ(kov_sscanf("200 3000000000", "%d %i", &red, &size), 2);
    EXPECT_EQ(red, 200);
    EXPECT_EQ(size, 3000000000);
}

TEST(Scanner, ReadsRealNumbers) {
    const struct {
        const char *text;
        double value;
    } cases[] = {{"2.5", 2.5}, {"+.5", 0.5}, {"-1e3", -1000}, {"5.", 5}, {"1e999", HUGE_VAL}, {"-1e-999", 0}};
    for (const auto &[text, expected] : cases) {
        double value = 77;
        EXPECT_EQ(kov_sscanf(text, "%lf", &value), 1) << text;
        EXPECT_EQ(value, expected) << text;
    }
}

TEST(Scanner, StopsWhereTheTextDiffers) {
    int a = 0, b = 0;
    EXPECT_EQ(kov_sscanf("1 x", "%d %d", &a, &b), 1);
    EXPECT_EQ(kov_sscanf("x", "%d", &a), 0);
    EXPECT_EQ(kov_sscanf("- 1", "%d", &a), 0);
    EXPECT_EQ(kov_sscanf("+-1", "%f", &a), 0);
    EXPECT_EQ(kov_sscanf(" ", "%d", &a), -1);
    EXPECT_EQ(kov_sscanf("5", "%d %d", &a, &b), 1);
}

// Whoever reads a file line by line takes -1 for its end.
TEST(Scanner, BlankLineIsNoEndOfInputForWhatSkipsNoBlanks) {
    char word[10];
    int number;
    EXPECT_EQ(kov_sscanf("\n", "size %d", &number), 0);
    EXPECT_EQ(kov_sscanf("\n", "%[a-z]", word), 0);
    EXPECT_EQ(kov_sscanf("\n", "%s", word), -1);
    EXPECT_EQ(kov_sscanf("", "%[a-z]", word), -1);
}

TEST(Scanner, TextsNeverOverrunTheirArrays) {
    const language_setting setting("C.UTF-8");
    char name[5];
    wchar_t wide[3];
    int number = 0;
    EXPECT_EQ(kov_sscanf("abc\xE2\x82\xAC"
                         "def \xE2\x82\xAC\xE2\x82\xAC\xE2\x82\xAC 7",
                         "%s %ws %d", name, wide, &number),
              3);
    EXPECT_STREQ(name, "abc");
    EXPECT_STREQ(wide, L"\u20AC\u20AC");
    EXPECT_EQ(number, 7);

    wchar_t rest[3];
    EXPECT_EQ(kov_sscanf("\xE2\x82\xAC\xE2\x82\xAC", "%4ws%ws", wide, rest), 2); // the width is in bytes
    EXPECT_STREQ(wide, L"\u20AC");
    EXPECT_STREQ(rest, L"\u20AC");

    char letters[3] = "--";
    EXPECT_EQ(kov_sscanf("abcdef", "%4c%s", letters, name), 2);
    EXPECT_EQ(std::memcmp(letters, "abc", 3), 0);
    EXPECT_STREQ(name, "ef");
}

TEST(Scanner, WordMayBeReadIntoItsOwnText) {
    char line[] = "  word rest";
    EXPECT_EQ(kov_sscanf(line, "%s", line), 1);
    EXPECT_STREQ(line, "word");
}

TEST(Scanner, UnsoundFormatsStoreNothing) {
    int number = 77;
    char text[5] = "text";
    for (const char *fmt : {"%d %p", "%d %hd", "%d %[a-", "%d %", "%d %d", "%d %ws", "%d %s %s"})
        EXPECT_EQ(kov_sscanf("1 2 3", fmt, &number, text), 0) << fmt;
    EXPECT_EQ(number, 77);

    const std::string long_format(501, ' ');
    EXPECT_EQ(printed_by([&] { EXPECT_EQ(kov_sscanf("1", long_format.c_str()), 0); }),
              "kov_scanf   format too long \n");

    std::string many;
    for (int i = 0; i < 21; i++)
        many += "%*d ";
    EXPECT_EQ(printed_by([&] { kov_sscanf("1", many.c_str()); }), "Too many arguments to be processed by kov_scanf\n");
}

TEST(Scanner, EachCallTakesALine) {
    std::FILE *file = std::tmpfile();
    std::fputs("1 2\n3\n", file);
    std::rewind(file);
    int number = 0;
    EXPECT_EQ(kov_fscanf(file, "%d", &number), 1);
    EXPECT_EQ(kov_fscanf(file, "%d", &number), 1);
    EXPECT_EQ(number, 3);
    EXPECT_EQ(kov_fscanf(file, "%d", &number), -1);
    std::fclose(file);
    EXPECT_EQ(kov_wsscanf(L"0x10 rest", "%i", &number), 1);
    EXPECT_EQ(number, 16);
}
