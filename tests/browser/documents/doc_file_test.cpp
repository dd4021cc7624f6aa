/*
 * Opens documentation files, reads them line by line, looks for keywords and saves them. An open
 * file gives lines until null tells the end, and is_damaged tells whether other data than text
 * caused it. get_keyword_string and save_doc_file take a path and need no open file.
 */
#include "browser/documents/doc_file.h"

#include "support/temporary_directory.h"

#include <csignal>
#include <sys/resource.h>

TEST(DocumentationFiles, AHeaderOfAnotherKindRefusesTheFile) {
    const temporary_directory dir;
    const struct {
        const char *first_line;
        bool is_accepted;
    } cases[] = {
        {"#Lumidex 1 3", true},   {"#Lumidex 2 3", true},  {"#Lumidex 1 1", false}, {"#Lumidex 0 3", false},
        {"#Lumidex -1 3", false}, {"P 1 2 3 4 5 A", true}, {"# a comment", true},   {"#Lumidex", true},
    };
    // The second number has to be 3, the kind of contents, and the first at least 1; a first line
    // that is no full header is accepted.
    for (const auto &[first_line, is_accepted] : cases) {
        write_file("a.con", std::string(first_line) + "\nbody");
        EXPECT_EQ(doc_file_open("a.con", doc_file_contents) != nullptr, is_accepted) << first_line;
    }
    EXPECT_EQ(doc_file_open("missing.con", doc_file_contents), nullptr);
    // On Linux fopen can open a directory for reading, so it has to be refused separately.
    EXPECT_EQ(doc_fopen("."), nullptr);
}

TEST(DocumentationFiles, LinesComeWithoutTheirEndsAndWithoutComments) {
    const temporary_directory dir;
    write_file("a.txt", "#Lumidex 1 1\none\r\n\n#two\nthree");
    const doc_file_holder file = doc_file_open("a.txt", doc_file_volume);
    EXPECT_STREQ(doc_next_line(*file), L"one");
    EXPECT_STREQ(doc_next_line(*file), L"");
    EXPECT_STREQ(doc_next_line(*file), L"three");
    EXPECT_EQ(doc_next_line(*file), nullptr);
}

TEST(DocumentationFiles, TheEndOfAnEndlessLineIsNoLineOfItsOwn) {
    const temporary_directory dir;
    // At most 1023 characters of a line are kept. Of 5000 the other 3977 are dropped, and at 1023
    // the line end left over must not become an empty line.
    for (const int length : {1022, 1023, 1024, 5000}) {
        write_file("a.txt", std::string(length, 'x') + "\nnext\n");
        const doc_file_holder file = doc_fopen("a.txt");
        EXPECT_EQ(std::wstring(doc_get_line(*file)).size(), std::min(length, 1023));
        EXPECT_STREQ(doc_get_line(*file), L"next") << length;
    }
}

TEST(DocumentationFiles, OtherDataThanTextEndsThem) {
    const temporary_directory dir;
    // The length of 14 keeps what follows the zero inside the literal; without it the string would
    // end after two.
    write_file("a.vol", std::string("one\ntwo\0three\n", 14) + std::string(5000, '\0') + "\ntitle A\n");
    const doc_file_holder file = doc_fopen("a.vol");
    EXPECT_STREQ(doc_next_line(*file), L"one");
    EXPECT_FALSE(file->is_damaged);
    EXPECT_STREQ(doc_next_line(*file), L"two");
    EXPECT_EQ(doc_next_line(*file), nullptr);
    EXPECT_TRUE(file->is_damaged);
    std::wstring title;
    EXPECT_FALSE(get_keyword_string("a.vol", "title", title));
}

TEST(DocumentationFiles, AKeywordStandsBeforeItsValue) {
    const temporary_directory dir;
    write_file("a.vol", "#title Comment\n\nTitle No\ntitle   The User Guide\ntitle Second\nempty\n");
    std::wstring value;
    EXPECT_TRUE(get_keyword_string("a.vol", "title", value));
    // A comment or a keyword in other case does not count, the blanks before the value are dropped
    // and the first match wins.
    EXPECT_EQ(value, L"The User Guide");
    EXPECT_TRUE(get_keyword_string("a.vol", "empty", value));
    EXPECT_EQ(value, L"");
    EXPECT_FALSE(get_keyword_string("a.vol", "index", value));
    EXPECT_FALSE(get_keyword_string("missing.vol", "title", value));
}

TEST(DocumentationFiles, AFileThatCannotBeWrittenKeepsItsContents) {
    const temporary_directory dir;
    write_file("a.bmk", "old");
    const rlimit none = {}; // stands for a full disk
    // The limit holds for the child process only. SIGXFSZ would kill it at the first write; when
    // ignored, the write fails instead, and exit code 0 is the false of save_doc_file.
    EXPECT_EXIT(
        {
            std::signal(SIGXFSZ, SIG_IGN);
            setrlimit(RLIMIT_FSIZE, &none);
            std::_Exit(save_doc_file("a.bmk", "new"));
        },
        testing::ExitedWithCode(0), "");
    EXPECT_EQ(read_file("a.bmk"), "old");
    EXPECT_TRUE(save_doc_file("a.bmk", "new"));
    EXPECT_EQ(read_file("a.bmk"), "new");
    EXPECT_FALSE(save_doc_file("missing/a.bmk", "new"));
}
