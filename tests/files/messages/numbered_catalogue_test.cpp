/*
 * Covers the catalogue that finds messages by number, from its index and its text or compiled
 * files to the text shown. The index only declares which tags a file holds; a file is read when
 * one of its tags is first asked for, so that is also when most of its errors are reported. Tests
 * that need a catalogue run it in a child process, as banks and settings are shared by the whole
 * process. Warnings appear only while warnings_of has raised the debug level.
 */
#include "files/messages/numbered_catalogue.h"

#include "base/function_registry.h"
#include "base/memory_blocks.h"
#include "base/wide_strings.h"
#include "files/messages/bilingual_text.h"
#include "files/messages/numbered_text_files.h"
#include "message_files.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"

#include <bit>
#include <cstring>

namespace {

std::string text_of(int tag) {
    const wchar_t *text = mstg_lookup_tag(tag);
    return text ? std::string(text, text + std::wcslen(text)) : "(none)";
}

// The level is raised just for this work, so warnings from the preparations before it don't get
// into the result.
template <class Work> std::string warnings_of(Work work) {
    mstg_set_debug_level(1);
    const std::string warnings = reported_by(work);
    mstg_set_debug_level(0);
    return warnings;
}

// Writes 7 as 00 00 00 07 in big-endian order and as 07 00 00 00 in little-endian order.
std::string words(std::endian order, std::initializer_list<std::uint32_t> list) {
    std::string bytes;
    for (const std::uint32_t word : list)
        for (int i = 0; i < 4; i++)
            bytes += static_cast<char>(word >> 8 * (order == std::endian::big ? 3 - i : i));
    return bytes;
}

// A compiled file with message 7, "ab", in a table of two slots.
std::string compiled_file(std::endian order, std::uint32_t offset) {
    char header[80];
    std::snprintf(header, sizeof header, "#msgcmp ~%-10d%-10d%-10d%-10d%-10d%19s~", 0, 1, 9, 2, 3, "");
    const std::uint32_t none = static_cast<std::uint32_t>(-1);
    // A lookup starts at the slot given by the hash, so message 7 has to stand there and the empty
    // slot, with tag -1, takes the other place.
    const bool is_second = msg_hash(7, 2) == 1;
    return header + (is_second ? words(order, {none, 0, 7, offset}) : words(order, {7, offset, none, 0})) +
           words(order, {'a', 'b', 0});
}

} // namespace

TEST(NumberedCatalogue, MoreFilesThanItCanHoldAreRefused) {
    expect_in_child([] {
        int tag = 1;
        // Stops at the first tag that is refused. The call is then repeated below with warnings
        // on, since this loop runs without them.
        while (mstg_add_bank(tag, tag, L"a.msg", mstg_unread_file))
            tag++;
        EXPECT_GT(tag, 150'000);
        EXPECT_EQ(warnings_of([tag] { mstg_add_bank(tag, tag, L"a.msg", mstg_unread_file); }),
                  "MSTG: too many message files: a.msg\n");
    });
}

TEST(NumberedCatalogue, FilesAreLoadedWhenTheirTagsAreAskedFor) {
    const temporary_directory directory;
    write_file("a.msg", message_file("1 9", "#define A 3 /* \"first\" */\n\n#define B 4 /*two\nlines*/\n"
                                            "#define A2 3 /* again */\n#define C 5 /* Open | Ouvrir */\n"));
    write_file("b.msg", message_file("10 19", "#define D 10 /* ten */\n"));
    write_file("huge.msg", message_file("20 29", "#define E 20 /* never read */\n"));
    // Makes the file 1 TiB long. Looking up tag 20 must give up on it instead of trying to read it
    // into memory.
    std::filesystem::resize_file("huge.msg", 1ull << 40);
    // A file without a range in the index, like b.msg, gets it from its own first line. Empty
    // lines are passed over.
    expect_with_messages("b.msg\n\na.msg 1 9\nhuge.msg 20 29\n", [] {
        EXPECT_EQ(text_of(10), "ten");
        // The highest byte of a tag doesn't take part in the lookup. Tag 3 is also defined twice
        // in the file, and the first text stays.
        EXPECT_EQ(text_of(3 | 0x7F000000), "first");
        EXPECT_EQ(text_of(4), "two\\nlines");
        EXPECT_EQ(text_of(5), "Ouvrir");
        // Tags outside the files' ranges, unused tags within them and the tag of the oversized
        // file all give the same answer.
        for (const int absent : {0, 1, 9, 11, 20, largest_message_tag})
            EXPECT_EQ(text_of(absent), "(none)");
    });
}

TEST(NumberedCatalogue, WhatIsWrongIsReportedAndLeftOut) {
    const temporary_directory directory;
    write_file("outside.msg", message_file("20 29", "#define A 30 /* x */\n"));
    write_file("range.msg", message_file("40 49", "#define A 40 /* x */\n"));
    write_file("unmarked.msg", "/*MESSAGE_INCLUDE 50 59 */\n#define A 50 /* x */\n");
    write_file("partly.msg",
               message_file("60 69", "#define A 60 /* good */\n#undef A /* x */\n#define B 99999999 /* x */\n"
                                     "#define 61 /* x */\n#define C 60 /* twice */\n"));
    write_file("other.msg", "something else");
    const std::string index = "a.msg 1 19\nb.msg 19 25\noutside.msg 20 29\nrange.msg 30 39\nunmarked.msg 50 59\n"
                              "partly.msg 60 69\nother.msg\nc.msg 5\n";
    // expect_with_messages has already started the catalogue, so this second start is the one that
    // is reported.
    expect_with_messages(
        "", [&] { EXPECT_EQ(warnings_of([] { mstg_runtime_init(); }), "MSTG: database re-initialised\n"); });
    write_file("mstg.ndx", index);
    expect_in_child([] {
        use_messages_here();
        // b.msg shares tag 19 with a.msg, other.msg has no range in the index or in itself, and
        // c.msg has only one of two numbers. The rest is accepted, even a.msg, which doesn't
        // exist.
        EXPECT_EQ(warnings_of([] { mstg_runtime_init(); }), "MSTG: overlapping or malformed message file: b.msg\n"
                                                            "MSTG: Unable to validate message file other.msg\n"
                                                            "MSTG: invalid message file declaration: c.msg 5\n");
        EXPECT_EQ(warnings_of([] { mstg_lookup_tag_check(1); }),
                  "MSTG: Failed to load message file a.msg\nMSTG: message tag 1 not found\n");
        // The failed load isn't tried again, so now only the tag is reported.
        EXPECT_EQ(warnings_of([] { mstg_lookup_tag_check(2); }), "MSTG: message tag 2 not found\n");
        // With b.msg refused, tag 20 belongs to outside.msg. Its message 30 lies beyond 29, and
        // that makes the whole file fail.
        EXPECT_EQ(warnings_of([] { mstg_lookup_tag(20); }), "MSTG: Message range not as declared in file outside.msg\n"
                                                            "MSTG: Failed to load message file outside.msg\n");
        EXPECT_EQ(warnings_of([] { mstg_lookup_tag(30); }),
                  "MSTG: Message range for file range.msg declared wrongly: 30-39 vs 40-49\n"
                  "MSTG: Failed to load message file range.msg\n");
        EXPECT_EQ(warnings_of([] { mstg_lookup_tag(50); }), "MSTG: Failed to load message file unmarked.msg\n");
        // Here the faulty lines are left out one by one and the good message survives. Of two
        // messages with tag 60 the first one counts.
        EXPECT_EQ(warnings_of([] { EXPECT_EQ(text_of(60), "good"); }),
                  "MSTG: Error parsing line #undef A \n"
                  "MSTG: Message tag 99999999 out of range in file partly.msg\n"
                  "MSTG: Error parsing line #define 61 \n"
                  "MSTG: message 60 duplicated in message file partly.msg\n");
    });
}

TEST(NumberedCatalogue, ATranslationIsShownInItsLanguage) {
    const temporary_directory directory;
    write_file("a.msg", message_file("1 9", "#define A 1 /* Open | Ouvrir */\n#define B 2 /* Close */\n"));
    expect_with_messages("a.msg 1 9\n", [] {
        set_language(language_french);
        // Asking for tag 1 loads the whole file, so the warning is about message 2, which has no
        // bar. Its only text is then shown as it is.
        EXPECT_EQ(warnings_of([] { EXPECT_EQ(text_of(1), "Ouvrir"); }), "MSTG: Translation missing for: Close\n");
        EXPECT_EQ(text_of(2), "Close");
    });
    expect_with_messages("a.msg 1 9\n", [] {
        kov_set_vbar_pref(before_bar);
        // The blank before the bar is kept, while the one after it is dropped, as "Ouvrir" above
        // shows.
        EXPECT_EQ(text_of(1), "Open ");
    });
}

TEST(NumberedCatalogue, CompiledFilesAreReadInEitherByteOrder) {
    const temporary_directory directory;
    for (const std::endian order : {std::endian::big, std::endian::little}) {
        write_file("a.msg", compiled_file(order, 0));
        expect_with_messages("a.msg\n", [] {
            EXPECT_EQ(text_of(7), "ab");
            EXPECT_EQ(text_of(8), "(none)");
        });
    }
    // Offset 3 lies just behind the three characters. In the other file the 79 bytes of the header
    // leave only 11 of the 28 bytes that should follow.
    for (const std::string &damaged :
         {compiled_file(std::endian::big, 3), compiled_file(std::endian::big, 0).substr(0, 90)}) {
        write_file("a.msg", damaged);
        expect_with_messages("a.msg\n", [] { EXPECT_EQ(text_of(7), "(none)"); });
    }
}

TEST(NumberedCatalogue, TheHashWrapsAroundAsItDoesInFiles) {
    // A plain remainder of 40000 by 100 would be 0. The value has to stay as it is, because
    // compiled files hold their slots in the order it gives.
    EXPECT_EQ(msg_hash(40000, 100), 28);
    // An empty table gives 0 instead of a division by zero.
    EXPECT_EQ(msg_hash(5, 0), 0);
    for (const int tag : {0, 1, 77777, largest_message_tag})
        for (const int size : {1, 7, 1000}) {
            // The result is used as a slot number, so it may be neither negative nor as large as
            // the table.
            EXPECT_GE(msg_hash(tag, size), 0);
            EXPECT_LT(msg_hash(tag, size), size);
        }
}

TEST(NumberedCatalogue, TheApplicationMayFindFilesItself) {
    const temporary_directory directory;
    write_file("stored", message_file("1 9", "#define A 1 /* found */\n"));
    expect_with_messages("elsewhere.msg 1 9\n", [] {
        // The function is registered by name and asked for the file; null means that it has none.
        // The plus sign turns the lambda into the plain function pointer that is registered.
        kov_bind(
            message_search_name, +[](const wchar_t *name, wchar_t *) {
                return std::wcscmp(name, L"elsewhere.msg") == 0 ? std::fopen("stored", "r") : nullptr;
            });
        EXPECT_EQ(text_of(1), "found");
    });
}

TEST(NumberedCatalogue, LinesAndCommentsAreReadAsTheSettingsSay) {
    const temporary_directory directory;
    // Holds an empty line, a line whose backslash is followed by blanks, one that ends in two
    // backslashes, and one with a comment.
    write_file("text", "\none \\ \t\ntwo \\\\\nthree /* four */\n");
    const auto lines = [] {
        std::FILE *stream = std::fopen("text", "r");
        std::string all;
        while (const wchar_t *line = mstg_fgetws(stream))
            all += "[" + std::string(line, line + std::wcslen(line)) + "]";
        std::fclose(stream);
        return all;
    };
    EXPECT_EQ(lines(), "[one \\ \t][two \\\\][three /* four */]");
    mstg_set_include_escape(1);
    // A single backslash now joins the next line even with blanks behind it, and both it and the
    // blanks after it vanish. Two backslashes are an escaped one and join nothing.
    EXPECT_EQ(lines(), "[one two \\\\][three /* four */]");
    mstg_set_include_escape(0);

    for (const bool keeps : {true, false}) {
        mstg_set_keep_delim_pref(keeps);
        // This has to be an array that can be written to, because the line is cut off where the
        // comment starts; " five" is lost with it. The comment itself is a block of its own, freed
        // below.
        wchar_t line[] = L"three /* four */ five";
        wchar_t *comment = mstg_extract_comment(line);
        EXPECT_STREQ(comment, keeps ? L"/* four */" : L"four");
        EXPECT_STREQ(line, L"three ");
        relmem(&comment);
    }
}
