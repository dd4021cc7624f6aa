/*
 * Tests formatting in the manner of printf, where the type of each argument is known and checked
 * against the format. Numbers are compared with the C library over many flags and sizes, while
 * texts, paths and wide strings have rules of their own. An unsound format fails as a whole and
 * writes nothing. Further tests cover length limits, arguments that overlap the destination, and
 * output that cannot be written.
 */
#include "base/formatter.h"

#include "base/diagnostics.h"
#include "support/captured_output.h"
#include "support/language_setting.h"

#include <cmath>
#include <limits>

namespace {

// Null becomes a text that no format gives.
template <class... Arguments> std::string formatted(const std::string &fmt, const Arguments &...args) {
    // With a null destination the result lies in the formatter's own storage, so it is copied into
    // a string before another call can replace it.
    const char *text = kov_sprintf(nullptr, fmt.c_str(), args...);
    return text ? text : "<failed>";
}

template <class Value> std::string formatted_by_library(const std::string &fmt, Value value) {
    // The longest result comes from 1e300 with %f: 301 digits, a point and six decimals, plus sign
    // and brackets, well within 1000.
    char text[1000];
    std::snprintf(text, sizeof text, fmt.c_str(), value);
    return text;
}

template <class Value>
void expect_as_in_library(const char *conversion, const std::string &library_conversion, Value value) {
    for (const char *flags : {"", "-", "+", " ", "#", "0", "+0", "-#", "#0", " 0"})
        for (const char *size : {"", "1", "12", ".0", ".3", "12.5", "3.12"}) {
            const std::string start = std::string("[%") + flags + size;
            ASSERT_EQ(formatted(start + conversion + "]", value),
                      formatted_by_library(start + library_conversion + "]", value))
                << start << conversion;
        }
}

} // namespace

TEST(Formatter, PutsTextsTogether) {
    EXPECT_EQ(formatted("%d%%", 7), "7%");
    EXPECT_EQ(formatted("%s has %d %ws", "box", 3, L"items"), "box has 3 items");
    const unsigned char property[] = "a property"; // of a window
    // Either conversion takes narrow and wide text alike, since the argument's type decides how it
    // is read.
    EXPECT_EQ(formatted("%s, %ws, %s, %ws", L"wide", "narrow", property, property),
              "wide, narrow, a property, a property");
    EXPECT_EQ(formatted("%pf", L"a\\b|c"), "a/b/c");
    // The zero flag pads strings with blanks, so "z" in a width of 5 gets four of them.
    EXPECT_EQ(formatted("[%5s|%-5s|%.2s|%05s|%0s]", "a", "b", "cut", "z", "w"), "[    a|b    |cu|    z|w]");
    EXPECT_EQ(formatted("[%c%3c%-3c]", 'a', 'b', 'c'), "[a  bc  ]");
    // The conversion ends at its letter: "%d" becomes 2 and "ocuments" is plain text.
    EXPECT_EQ(formatted("%documents", 2), "2ocuments");
    EXPECT_EQ(formatted("%4.4.2f", 2.345), "2.35"); // a message's own precision behind the usual one
    EXPECT_EQ(formatted("%s %ws", static_cast<const char *>(nullptr), static_cast<const wchar_t *>(nullptr)),
              "(null) (null)");
    EXPECT_EQ(formatted(""), "");
}

TEST(Formatter, WritesNumbersAsTheLibraryDoes) {
    for (const char *letter : {"d", "i", "u", "x", "X", "o"}) {
        for (int value : {0, 1, 8, -1, 255, std::numeric_limits<int>::max(), std::numeric_limits<int>::min()})
            expect_as_in_library(letter, letter, value);
        for (long value : {0L, -1L, std::numeric_limits<long>::max(), std::numeric_limits<long>::min()})
            expect_as_in_library(letter, std::string("l") + letter, value);
    }
    // Among the values, 0.5 and 2.5 lie halfway between whole numbers at precision 0, and 99.9996
    // at precision 3 carries over to 100.000.
    for (const char *letter : {"f", "e", "E", "g", "G"})
        for (double value :
             {0.0, 0.5, 2.5, -1.0, 0.1, 99.9996, 123456789.0, -1e-5, 1e300, 1.0 / 3, HUGE_VAL, -HUGE_VAL})
            expect_as_in_library(letter, letter, value);
}

TEST(Formatter, KeepsTheWidthOfIntegers) {
    // An int gives 8 hexadecimal digits and a long 16; the short is widened to int first and so
    // gives 8.
    EXPECT_EQ(formatted("%x %lx %X", -1, -1L, static_cast<short>(-1)), "ffffffff ffffffffffffffff FFFFFFFF");
    // The letter l is ignored in favour of the argument: the int prints as -1 and the long keeps
    // all its digits without it.
    EXPECT_EQ(formatted("%ld %d", -1, 1L << 40), "-1 1099511627776");
    EXPECT_EQ(formatted("0x%x", reinterpret_cast<const void *>(0x123456789abc)), "0x123456789abc");
    EXPECT_EQ(formatted("%D %LX %S %LF", 5, 255, "text", 0.5), "5 FF text 0.500000");
}

TEST(Formatter, TinyNumbersAreZero) {
    // 1e-31 is taken as zero and loses its minus sign too, whereas 1e-29 is still written as a
    // number.
    EXPECT_EQ(formatted("%.2f %.2f %g %e", 1e-31, -1e-31, -1e-31, 1e-29), "0.00 0.00 0 1.000000e-29");
}

TEST(Formatter, WideStringsAreCutBetweenCharacters) {
    const language_setting setting("ja");
    const wchar_t *text = L"\x30001821\x30001822\x30001823";
    EXPECT_EQ(formatted("%ws", text), "\xB0\xA1\xB0\xA2\xB0\xA3");
    // Precision counts bytes and each character here takes two. Three bytes hold one whole
    // character, and a precision of 1 still gives the first one whole.
    EXPECT_EQ(formatted("%.3ws", text), "\xB0\xA1");
    EXPECT_EQ(formatted("%.1ws", text), "\xB0\xA1");
    // Four bytes make two characters, which leaves one blank to fill the width of 5.
    EXPECT_EQ(formatted("[%5.4ws|%-5.4ws]", text, text), "[ \xB0\xA1\xB0\xA2|\xB0\xA1\xB0\xA2 ]");
}

TEST(Formatter, LiteralTextMayHoldAnyBytes) {
    const language_setting setting("C");
    // The expected text is written in two pieces because a hexadecimal escape would take the
    // following 5 as one more digit.
    EXPECT_EQ(formatted("\xFC%d caf\xE9", 5), "\xFC"
                                              "5 caf\xE9");
}

TEST(Formatter, PathsGetTheSystemsSeparators) {
    // The width applies to the finished path: "d/e" gets twelve blanks in front to make 15.
    EXPECT_EQ(formatted("%pf and %15pd.", "a\\b|c", "d|e"), "a/b/c and             d/e.");

    dbg_set_allow_print(1);
    // A path of 256 characters is too long and leaves nothing between the brackets, with a report
    // on standard error; the same path less one character passes.
    const std::string long_path(256, 'x');
    EXPECT_NE(reported_by([&] { EXPECT_EQ(formatted("<%pf>", long_path.c_str()), "<>"); }).find("WSTRCOPY_X"),
              std::string::npos);
    dbg_set_allow_print(0);
    EXPECT_EQ(formatted("%pf", long_path.substr(1).c_str()), long_path.substr(1));
}

TEST(Formatter, UnsoundFormatsFailWhole) {
    // The only argument is the int 5, so these fail for an unknown or unfinished conversion, a
    // letter that does not suit an int, or a second conversion without an argument.
    for (const char *fmt : {"%p", "%n", "%hd", "%lld", "%lg", "%*d", "%1$d", "%!d", "% %",   "%",
                            "%5", "%.", "%l",  "%z",   "%s",  "%ws", "%pf",  "%f",  "%d %d", "%d %s"})
        EXPECT_EQ(formatted(fmt, 5), "<failed>") << fmt;
    EXPECT_EQ(formatted("%d", "text"), "<failed>");
    EXPECT_EQ(formatted("%d", 0.5), "<failed>");

    // The format is checked before anything is written, so even the leading "after " does not
    // reach the destination.
    char untouched[] = "before";
    EXPECT_EQ(kov_sprintf(untouched, "after %n", 5), nullptr);
    EXPECT_STREQ(untouched, "before");
    wchar_t wide[] = L"before";
    EXPECT_EQ(kov_wsprintf(wide, "%n", 5), 0);
    EXPECT_STREQ(wide, L"before");
    EXPECT_EQ(printed_by([] { EXPECT_EQ(kov_printf("%d%p", 5, 5), 0); }), "");
}

TEST(Formatter, TakesFormatsOfFiveHundredCharacters) {
    // 500 characters is the largest length accepted; the one added below makes 501.
    std::string fmt(500, 'x');
    EXPECT_EQ(formatted(fmt), fmt);
    fmt += 'x';
    EXPECT_EQ(printed_by([&] { EXPECT_EQ(formatted(fmt), "<failed>"); }), "kov_sprintf   format too long \n");
}

TEST(Formatter, LargeWidthsAndTextsHaveTheirRoom) {
    // Width and precision stop at 1000000. The number 0.1 has "0." in front of its decimals, hence
    // the two more on the next line.
    EXPECT_EQ(formatted("%99999999999999999999d", 5).size(), 1000000u);
    EXPECT_EQ(formatted("%.99999999999999999999f", 0.1).size(), 1000002u);
    EXPECT_EQ(formatted("%.99999999999999999999s", "all"), "all");
    const std::string large(3000000, 'x');
    // 3000000 letters and 1000 euro signs of three bytes each make 3003000 bytes.
    EXPECT_EQ(formatted("%s%ws", large.c_str(), std::wstring(1000, L'\x20AC').c_str()).size(), 3003000u);
}

TEST(Formatter, ArgumentsMayLieInTheResultOrTheDestination) {
    const char *first = kov_sprintf(nullptr, "%d", 1);
    // first points into the storage that this call fills again, so the arguments have to be read
    // before the old result goes.
    EXPECT_STREQ(kov_sprintf(nullptr, "%s, %s", first, first), "1, 1");
    char text[20] = "one";
    kov_sprintf(text, "%s, %s", text, "two");
    EXPECT_STREQ(text, "one, two");
}

TEST(Formatter, ArraysAreNeverOverrun) {
    const language_setting setting("C.UTF-8");
    char text[6];
    // The whole text needs 8 bytes and the array has room for 5 and the terminator. "ab" and one
    // euro sign fill them exactly, and the second sign is dropped whole.
    EXPECT_STREQ(kov_sprintf(text, "%s", "ab\xE2\x82\xAC\xE2\x82\xAC"), "ab\xE2\x82\xAC");
    wchar_t wide[4];
    EXPECT_EQ(kov_wsprintf(wide, "%s!", "\xE2\x82\xAC"), 2);
    // Three characters fit beside the terminator, and the result counts those written, not the
    // five wanted.
    EXPECT_EQ(kov_wsprintf(wide, "%d", 12345), 3);
    EXPECT_STREQ(wide, L"123");
}

TEST(Formatter, PrintingCountsTheBytes) {
    EXPECT_EQ(printed_by([] { EXPECT_EQ(kov_printf("%d apples\n", 12), 10); }), "12 apples\n");
    std::FILE *full = std::fopen("/dev/full", "w");
    ASSERT_TRUE(full);
    // Without a buffer the write fails within the call itself; otherwise the error would only
    // appear when the buffer is emptied.
    std::setbuf(full, nullptr);
    EXPECT_EQ(kov_fprintf(full, "%d", 12), 0);
    EXPECT_EQ(kov_fputs("text", full), -1);
    std::fclose(full);
}
