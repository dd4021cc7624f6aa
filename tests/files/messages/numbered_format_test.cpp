/*
 * Checks how numbered messages are formatted, which takes two passes with the arguments set up
 * between them. The first pass reads the text and learns which arguments it wants, the setup
 * compares these with what was passed, and the second pass writes the result. The helper gives
 * each stage its own answer on failure, so a test can tell where a text was refused. The last test
 * takes the same path through ws_mstg_put, with texts from a catalogue.
 */
#include "files/messages/numbered_format.h"

#include "base/text_codec.h"
#include "message_files.h"
#include "support/captured_output.h"

#include <cmath>

namespace {

// Formats a text without a catalogue.
template <class... Arguments> std::string formatted(const wchar_t *text, const Arguments &...args) {
    if (msgt_firstpass_fmt(text, 1) < 0) return "(malformed)";
    if (!mstg_setup_arg_list({message_arg(args)...})) return "(wrong arguments)";
    const wchar_t *result = mstg_secondpass_fmt(text);
    return result ? str_ret(result) : "(failed)";
}

} // namespace

TEST(NumberedFormat, ArgumentsAreNamedByNumber) {
    EXPECT_EQ(formatted(L"%1s has %0d items", 3, "box"), "box has 3 items");
    EXPECT_EQ(formatted(L"%0ws, %0s", L"twice"), "twice, twice");
    EXPECT_EQ(formatted(L"50%%"), "50%");
    // \t, \n and a doubled backslash are replaced, while the unknown \q stays as it was written.
    EXPECT_EQ(formatted(L"\\tA\\qB\\n\\\\"), "\tA\\qB\n\\");
    EXPECT_EQ(formatted(L"%0U %1wU %2D", "a.txt", L"b.txt", "/usr"), "a.txt b.txt /usr");
    const int number = 7;
    const double size = 0.5;
    // Numbers may also be passed by pointer, with the same result as by value.
    EXPECT_EQ(formatted(L"%0(03)d %1g", &number, &size), "007 0.5");
}

TEST(NumberedFormat, OptionsReplaceTheUsualForm) {
    // Options take the place of the usual four decimals: (-12) sets only a width, so C's six
    // decimals return. The bar after some texts makes the blanks of left alignment visible. A
    // blank within the options or a width of 1001 is refused in the first pass.
    const struct {
        const wchar_t *text;
        const char *result;
    } cases[] = {
        {L"%0f", "2.5000"},
        {L"%0(8.1)f", "     2.5"},
        {L"%0(.2)f", "2.50"},
        {L"%0(-12)f|", "2.500000    |"},
        {L"%0(+)f", "+2.5000"},
        {L"%0e", "2.5000e+00"},
        {L"%0g", "2.5"},
        {L"%0(-10.3l)f|", "2.500     |"},
        {L"%0(12 )f", "(malformed)"},
        {L"%0(1001)f", "(malformed)"},
    };
    for (const auto &row : cases)
        EXPECT_EQ(formatted(row.text, 2.5), row.result);
}

TEST(NumberedFormat, WidthAndPrecisionCountCharacters) {
    for (const wchar_t *text : {L"[%0(3)s]", L"[%0(3.1)s]", L"[%0(-3.1)s]"}) {
        // The letter takes two bytes in UTF-8 but counts as one character, so width 3 adds two
        // blanks. Counting bytes would add one, and precision 1 would cut the letter in half.
        const char *const result = std::wcschr(text, L'-') ? "[\u00e4  ]" : "[  \u00e4]";
        const bool is_cut = std::wcschr(text, L'.');
        EXPECT_EQ(formatted(text, is_cut ? "\u00e4bc" : "\u00e4"), result);
        EXPECT_EQ(formatted(text, is_cut ? L"\u00e4bc" : L"\u00e4"), result);
    }
}

TEST(NumberedFormat, TextAndArgumentsMustFit) {
    // The last two name one argument with two types and a number too large for an int.
    for (const wchar_t *text : {L"%", L"%d", L"%0", L"%0(", L"%0(3", L"%0y", L"%0wd", L"%0d %0s", L"%99999999999d"})
        EXPECT_EQ(formatted(text, 1), "(malformed)");
    EXPECT_EQ(formatted(L"%1s", 1, "x"), "(wrong arguments)"); // what becomes of 0?
    EXPECT_EQ(formatted(L"%0d"), "(wrong arguments)");
    // The first pass doesn't know the arguments' types and the setup lets them through, so a wrong
    // type shows only in the second pass.
    EXPECT_EQ(formatted(L"%0s", 1), "(failed)");
    EXPECT_EQ(formatted(L"%0d", "text"), "(failed)");
    EXPECT_EQ(formatted(L"%0P", 1), "(failed)");
    // A null text counts as empty and is still padded to its width.
    EXPECT_EQ(formatted(L"[%0(4)ws]", static_cast<const wchar_t *>(nullptr)), "[    ]");
}

TEST(NumberedFormat, RecordsAreNamedInFull) {
    const temporary_directory directory;
    KovFile record;
    vzo_put_name(&record, "a");
    vzo_put_extension(&record, "txt");
    EXPECT_EQ(formatted(L"%0P", &record), (directory / "a.txt").string());
}

TEST(NumberedFormat, MessagesComeFromTheCatalogue) {
    const temporary_directory directory;
    write_file("a.msg", message_file("1 9", "#define A 1 /* %1ws: %0t */\n#define B 2 /* no\npage */\n"
                                            "#define C 3 /* %0d */\n#define D 4 /* 50% */\n"));
    write_file("mstg.ndx", "a.msg 1 9\n");
    expect_in_child([] {
        use_messages_here();
        // %0t puts in the text of the message whose number is passed, here message 2.
        EXPECT_STREQ(ws_mstg_put(nullptr, 1, 2, L"a.vol"), L"a.vol: no\npage");
        EXPECT_STREQ(ws_mstg_put(nullptr, 1, 3, L"a.vol"), L"a.vol: "); // a message with arguments can't be put in
        // The inner result is an argument of the outer call, which therefore must not overwrite it
        // before it has been used.
        EXPECT_STREQ(ws_mstg_put(nullptr, 1, 2, ws_mstg_put(nullptr, 2)), L"no\npage: no\npage");
        wchar_t small[6];
        EXPECT_EQ(ws_mstg_put(small, 3, 1234567), small);
        // The size is taken from the array: five digits and the terminator fit.
        EXPECT_STREQ(small, L"12345");
        // Message 4 has a lone percent sign and message 5 doesn't exist; both give null.
        EXPECT_EQ(ws_mstg_put(small, 4), nullptr);
        EXPECT_EQ(ws_mstg_put(small, 5), nullptr);
    });
}
