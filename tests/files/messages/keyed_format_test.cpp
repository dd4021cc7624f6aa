/*
 * Checks the formatter behind the keyed messages, first with texts passed to msg_fmt directly and
 * then with texts looked up in a catalogue. Arguments are named by their position from 0, so a
 * text may use them in another order than its key does. The last test needs a child process
 * because it loads a catalogue and changes the run mode.
 */
#include "files/messages/keyed_format.h"

#include "base/diagnostics.h"
#include "base/text_codec.h"
#include "files/messages/colour_escapes.h"
#include "files/messages/keyed_catalogue.h"
#include "files/search/search_components.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

namespace {

template <class... Arguments> std::string formatted(const wchar_t *text, const Arguments &...args) {
    wchar_t result[100] = L"";
    return msg_fmt(result, 100, text, args...) == 0 ? str_ret(result) : "(failed)";
}

} // namespace

TEST(KeyedFormat, NumbersTakeTheFormThatShowsThem) {
    // Without options %f shows four decimals, but it turns to the exponent form where these would
    // mislead: 0.00001234 would appear as 0.0000. The number is argument 1, and the 0 before it
    // only fills its place.
    const struct {
        const wchar_t *text;
        double number;
        const char *result;
    } cases[] = {
        {L"%1(6.2)f", 3.14159, "  3.14"},    {L"%1f", 0.00001234, "1.2340e-05"},
        {L"%1f", 12.5, "12.5000"},           {L"%1f", 20000.5, "20000.5000"},
        {L"%1f", 20000.12345, "2.0000e+04"}, {L"%1f", 3e17, "3.0000e+17"},
        {L"%1e", 12.5, "1.2500e+01"},        {L"%1g", 12.5, "12.5"},
    };
    for (const auto &row : cases)
        EXPECT_EQ(formatted(row.text, 0, &row.number), row.result);
}

TEST(KeyedFormat, TextsMustFitTheirArguments) {
    const int count = 3;
    EXPECT_EQ(formatted(L"%1w: %0(3)d%% of %2s", &count, L"a.txt", "all"), "a.txt:   3% of all");
    const std::string complaints = printed_by([&] {
        // Among these are a missing number, type or closing bracket, an argument 1 that wasn't
        // passed, and types that an int doesn't fit. Each has to fail rather than print something.
        for (const wchar_t *text : {L"%", L"%d", L"%0", L"%0y", L"%0(3", L"%1d", L"%0s", L"%0w", L"%0f"})
            EXPECT_EQ(formatted(text, &count), "(failed)");
    });
    EXPECT_TRUE(complaints.starts_with(" msg_format : non digit after % \n"));
}

TEST(KeyedFormat, ColoursBecomeEscapes) {
    wchar_t result[40];
    // The %Q at the start leaves nothing behind, %3q becomes the character 3 with the digit 3, and
    // the later %Q the same character with the digit 2.
    EXPECT_EQ(msg_fmt(result, 40, L"%Qa %3qb %Q%0w", L"c"), 0);
    // The literal is split because a hexadecimal escape takes in all hexadecimal digits that
    // follow, here "3b".
    EXPECT_STREQ(result, L"a \x03"
                         L"3b \x03"
                         L"2c");
    EXPECT_EQ(formatted(L"a %3qb"), "a %3qb");
    EXPECT_TRUE(sring_has_escape_seq(result));
    wchar_t plain[40];
    EXPECT_STREQ(clean_string_from_escape_seq(result, plain), L"a b c");
    EXPECT_FALSE(sring_has_escape_seq(plain));
    // A tab, the wide space U+3000 and a line end each become one plain blank.
    wchar_t line[] = L"a\tb\x3000"
                     L"c\nd";
    EXPECT_STREQ(get_rid_of_special_characters(line), L"a b c");
}

TEST(KeyedFormat, MessagesAreFoundByTheirKey) {
    const temporary_directory directory;
    write_file("index.ndx", "a.txt\n");
    write_file("a.txt", "File %s: %d lines\n%1d lines\\nin %0W\n\nTitle\nThe title\n\nFound\n%0S is here\n");
    expect_in_child([] {
        kov_search_cmplx_component_set(L"CURRENT_DIR", L"", search_current_directory, nullptr);
        // The index is found without its extension.
        msg_init(L"index");
        wchar_t buffer[30];
        EXPECT_EQ(smsg_put(buffer, "file %s: %d lines", L"title", 12), buffer);
        // %0W looks its argument up as a key as well, so "title" appears as "The title". The \n
        // stays two characters here, whereas fmsg_put below turns it into a line end.
        EXPECT_STREQ(buffer, L"12 lines\\nin The title");
        // The size 6 includes the terminator, so five characters remain.
        EXPECT_STREQ(smsg_put_buffer(buffer, 6, "File %s: %d lines", L"x", 12), L"12 li");
        EXPECT_STREQ(smsg_put_buffer(buffer, 30, "Not there: %0d", 12), L"Not there: 12");
        EXPECT_EQ(printed_by([] { fmsg_put(stdout, "File %s: %d lines", L"x", 12); }), "12 lines\nin x");
        EXPECT_EQ(smsg_put(buffer, nullptr), nullptr);
        set_run_mode(1); // alters both texts
        EXPECT_STREQ(smsg_put(buffer, "Found", "title"), L"thE titlE  iS herE ");
    });
}
