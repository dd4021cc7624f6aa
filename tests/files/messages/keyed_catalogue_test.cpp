/*
 * Runs the catalogue that finds messages by a key text, from loading its files to looking up,
 * reporting and dumping them. Most tests write their files into a temporary directory and then
 * hand the work to a child process, which reads the index with msg_init before it looks anything
 * up. The catalogue therefore ends with the child, but settings made in the parent before that are
 * inherited and have to be put back there.
 */
#include "files/messages/keyed_catalogue.h"

#include "base/diagnostics.h"
#include "base/language.h"
#include "files/search/search_components.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

#include <cstring>

namespace {

// An entry is a key line, a text line and perhaps a translation. A blank line ends it, even one
// that holds spaces, as after "Open the file".
constexpr const char *texts = "# Messages\n"
                              "File %1s not found.\nThere is no file %1s.\n\n"
                              "Open the file\nOpen the file\n  \n"
                              "Close\nClose it\nFermer\n"
                              "Print\nPrint it\n";

// Each test has a catalogue of its own, from files in the current directory.
template <class Work> void expect_with_catalogue(const std::string &index, Work work) {
    write_file("index.ndx", index);
    expect_in_child([&] {
        set_language(language_usascii);
        // The settings come first because msg_init already reads the index and the files named in
        // it.
        kov_search_cmplx_component_set(L"CURRENT_DIR", L"", search_current_directory, nullptr);
        msg_init(L"index.ndx");
        work();
    });
}

std::string text_of(const char *key) {
    const char *text = msg_find(key);
    return text ? text : "(none)";
}

// Writes the highest byte first, so 3 becomes 00 00 00 03.
std::string big_endian(std::initializer_list<std::uint32_t> words) {
    std::string bytes;
    for (const std::uint32_t word : words)
        for (int shift = 24; shift >= 0; shift -= 8)
            bytes += static_cast<char>(word >> shift);
    return bytes;
}

// The message "ab" with the text "c".
std::string compiled_file(std::uint32_t text) {
    char header[93];
    std::snprintf(header, sizeof header, "#compiled %-20d%-20d%-20d%-22d", 2, 5, 12, 7);
    // The characters "ab", 0, "c", 0 have the offsets 0 to 4. The key starts at 0 and the text at
    // 3, so 5 as the text's offset points just behind them.
    return header + big_endian({'a', 'b', 0, 'c', 0, 0, text, 3});
}

} // namespace

TEST(KeyedCatalogue, KeysAreComparedByTheirLettersAndDigits) {
    const temporary_directory directory;
    write_file("a.txt", texts);
    expect_with_catalogue("a.txt\n", [] {
        // Case, blanks and punctuation don't count, nor does the number of an argument, so %2s
        // matches %1s. Its type does count, which is why %1w below finds nothing.
        EXPECT_EQ(text_of("file %2s NOT FOUND"), "There is no file %1s.");
        EXPECT_EQ(text_of("File %1w not found."), "(none)");
        EXPECT_EQ(text_of("File not found."), "(none)");
        EXPECT_EQ(text_of(""), "(none)");
        // Adding a file twice is harmless and told apart from a file that doesn't exist.
        EXPECT_EQ(msg_addfile(L"a.txt", 0), msg_file_known);
        EXPECT_EQ(msg_addfile(L"b.txt", 0), msg_file_not_found);
    });
}

TEST(KeyedCatalogue, TheThirdLineOfAnEntryIsItsTranslation) {
    const temporary_directory directory;
    write_file("a.txt", texts);
    expect_with_catalogue("a.txt\n", [] { EXPECT_EQ(text_of("Close"), "Fermer"); });
    // Set in the parent, so the next child starts with it. Without translations the second line is
    // shown even where there is a third.
    set_translate_msg(0);
    expect_with_catalogue("a.txt\n", [] {
        EXPECT_EQ(text_of("Close"), "Close it");
        EXPECT_EQ(text_of("Print"), "Print it");
    });
    // Later tests in this process expect translations again.
    set_translate_msg(1);
}

TEST(KeyedCatalogue, MayHaveBeenSavedByAnotherEditor) {
    const temporary_directory directory;
    // The UTF-8 byte order mark. If it were kept, it would become part of the first line, here the
    // comment and in the index the file name.
    std::string saved = "\xEF\xBB\xBF";
    for (const char *text = texts; *text; text++)
        saved += *text == '\n' ? "\r\n" : std::string(1, *text);
    write_file("a.txt", saved);
    expect_with_catalogue("\xEF\xBB\xBF"
                          "a.txt\r\n",
                          [] {
                              EXPECT_EQ(text_of("File %1s not found."), "There is no file %1s.");
                              EXPECT_EQ(text_of("Open the file"), "Open the file");
                              EXPECT_EQ(text_of("Close"), "Fermer");
                          });
}

TEST(KeyedCatalogue, ThousandsOfMessagesAreFoundAgain) {
    const temporary_directory directory;
    std::string many;
    for (int n = 0; n < 5000; n++)
        many += "Key " + std::to_string(n) + "\nText " + std::to_string(n) + "\n\n";
    write_file("a.txt", many);
    // The index has no line end here, and its last line counts all the same.
    expect_with_catalogue("a.txt", [] {
        // The keys were written as "Key 42" and are asked for as "key42", which is the same key.
        for (int n = 0; n < 5000; n++)
            ASSERT_EQ(text_of(("key" + std::to_string(n)).c_str()), "Text " + std::to_string(n));
    });
}

TEST(KeyedCatalogue, CompiledFilesAreChecked) {
    const temporary_directory directory;
    write_file("a.cmp", compiled_file(3));
    // Offset 5 is the first one outside the five characters.
    write_file("b.cmp", compiled_file(5));
    // The header takes 92 bytes, so 18 bytes of words remain and the file breaks off within the
    // fifth word.
    write_file("c.cmp", compiled_file(3).substr(0, 110));
    expect_with_catalogue("a.cmp\n", [] {
        EXPECT_EQ(text_of("ab"), "c");
        // Both files have to be refused as a whole; printed_by keeps the complaints out of the
        // test's output.
        for (const wchar_t *damaged : {L"b.cmp", L"c.cmp"})
            printed_by([&] { EXPECT_EQ(msg_addfile(damaged, 0), msg_file_unreadable); });
    });
}

TEST(KeyedCatalogue, DuplicatesAreReportedWhenTheyMatter) {
    const temporary_directory directory;
    write_file("a.txt", texts);
    write_file("b.txt", "\n\nOPEN the file!\nsomething else\n");
    expect_with_catalogue("a.txt\n", [] {
        // In the usual mode a duplicate is dropped without a word, and the text that came first
        // stays.
        EXPECT_EQ(printed_by([] { msg_addfile(L"b.txt", 0); }), "");
        EXPECT_EQ(text_of("Open the file"), "Open the file");
    });
    expect_with_catalogue("a.txt\n", [] {
        set_run_mode(5);
        EXPECT_EQ(printed_by([] { msg_addfile(L"b.txt", 0); }), "Duplicate message: 'OPEN the file!'\n");
        EXPECT_NE(read_file("msgerror.txt").find("on line 3 in file b.txt"), std::string::npos);
    });
    expect_with_catalogue("a.txt\n", [] {
        // With this setting a duplicate ends the program with code 2 instead of being passed over.
        set_msg_kov_user(1);
        EXPECT_EXIT(
            {
                print_on_standard_error();
                msg_addfile(L"b.txt", 0);
            },
            testing::ExitedWithCode(2), "Duplicate message in file b.txt\n  OPEN the file!\n");
    });
}

TEST(KeyedCatalogue, AKeyWithoutATextStopsTheStart) {
    const temporary_directory directory;
    write_file("a.txt", "Open\n\nClose\nClose\n");
    write_file("index.ndx", "a.txt\n");
    kov_search_cmplx_component_set(L"CURRENT_DIR", L"", search_current_directory, nullptr);
    const auto start = [](const wchar_t *index) {
        // This runs in the process that EXPECT_EXIT starts, so the failed start leaves no
        // catalogue behind in the test itself.
        print_on_standard_error();
        msg_init(index);
    };
    EXPECT_EXIT(start(L"index.ndx"), testing::ExitedWithCode(2),
                "Missing message, after key string on line 1 in file a.txt\n  Open\n"
                "Errors are in the file: msgerror.txt\n");
    EXPECT_EXIT(start(L"none.ndx"), testing::ExitedWithCode(2), "Cannot initialize message system.\n");
}

TEST(KeyedCatalogue, TestRunsReportAndAlterMessages) {
    const temporary_directory directory;
    write_file("a.txt", texts);
    expect_with_catalogue("a.txt\n", [] {
        set_run_mode(pig_latin_messages);
        // Leading consonants move to the end before "ay", as in "the" to "ethay", while a word
        // that starts with a vowel gets "may". A blank follows each word.
        EXPECT_EQ(text_of("Open the file"), "Openmay ethay ilefay ");
        set_run_mode(1);
        // Mode 1 makes the first letter of a word small and the last one large.
        EXPECT_EQ(text_of("Open the file"), "opeN thE filE ");
        EXPECT_EQ(printed_by([] { msg_find_ws(L"Unknown", 1); }),
                  "Message not found : Unknown\nPlease include the previous message in some file.\n");
        set_run_mode(0);
        EXPECT_EQ(printed_by([] { msg_find_ws(L"Unknown", 1); }), "");
    });
}

TEST(KeyedCatalogue, TheTableCanBeLookedAt) {
    const temporary_directory directory;
    // The file has 8 lines up to "Third", and the 13 line ends bring it to 21. The size of the
    // table, and with it the slots expected below, depends on that number.
    write_file("a.txt", "Ab %1s\nFirst\n\nab\nSecond\n\nB\nThird\n" + std::string(13, '\n'));
    expect_with_catalogue("a.txt\n", [] {
        EXPECT_EQ(dumphash(), 28); // for 21 lines
        // "Ab %1s" and "ab" both hash to 24 but are different keys, so the second one moves on to
        // slot 25.
        EXPECT_EQ(read_file("hshtbl.dat"), "Hash table size:  28\n"
                                           "Hash Table Entry: 0  Hash (0)\n  Ref: B\n  For: Third\n"
                                           "Hash Table Entry: 24  Hash (24)\n  Ref: Ab %1s\n  For: First\n"
                                           "Hash Table Entry: 25  Hash (24)\n  **BANG** Collision resolution\n"
                                           "  Ref: ab\n  For: Second\nTotal number of entries: 3\n");
    });
}
