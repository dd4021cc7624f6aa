/*
 * Reads and writes configuration files against a small table of options and compares messages,
 * results and applied values exactly. The fixture registers the table, and read() writes a file,
 * executes it, leaves the code in result and returns what was printed. The options call apply(),
 * which notes keyword, value and code in applied, so a test can tell a refused line from one that
 * took effect. Declarations, written values and the parser for other readers are checked on their
 * own.
 */
#include "graphics/toolkit/config_files.h"

#include "base/diagnostics.h"
#include "files/search/installation.h"
#include "graphics/toolkit/config_writers.h"
#include "graphics/toolkit/option_tables.h"
#include "support/captured_output.h"
#include "support/environment_setting.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <random>
#include <sstream>
#include <string>
#include <vector>

using testing::ElementsAre;

namespace {

// Global because apply() is a plain function pointer in the table; the constructor clears it for
// each test.
std::vector<std::wstring> applied;

int apply(int code, const wchar_t *value, const wchar_t *keyword) {
    applied.push_back(std::wstring(keyword) + L" " + value + L" " + std::to_wstring(code));
    return 0;
}

// Selects the row whose code is 1 as the current one, so SPEED is written as FAST.
int current_code() {
    return 1;
}
const wchar_t *current_text() {
    return L"/a /b";
}
const char *const *offered_words() {
    static const char *const words[] = {"red", "green", nullptr};
    return words;
}

// Rows with the same keyword are its possible values, and an only_help row describes the keyword
// itself. Rows with 0 before the braces, like secret, appear neither in written values nor in
// declarations. The empty row ends the table.
const option_row options[] = {
    {"speed", "slow", 0, apply, 1, {.code = current_code}},
    {"speed", "fast", 1, apply, 1, {.code = current_code}, "as fast as it goes"},
    {"speed", only_help, 0, nullptr, 1, {}, "how fast to go"},
    {"path", free_value, 7, apply, 1, {.text = current_text}, "where to look"},
    {"colour", free_value_with_words, 0, apply, 1, {.words = offered_words}},
    {"secret", "yes", 1, apply, 0, {.code = current_code}},
    {"terminal_command", free_value, 0, apply, 0},
    {},
};

class ConfigFiles : public testing::Test {
protected:
    ConfigFiles() {
        applied.clear();
        set_config_table_array(table, options);
    }
    ~ConfigFiles() override { free_config_table(table); }

    std::string read(const std::string &text, int report = 1) {
        write_file("a.kov", text);
        return printed_by([&] { result = exe_configfile(table, L"a.kov", report); });
    }

    const temporary_directory directory;
    // Allocated before the constructor body runs, which needs it to attach the options.
    const int table = allocate_new_config_table();
    int result = -1;
};

TEST_F(ConfigFiles, ReportWhatIsWrongWithEachLine) {
    const struct {
        std::string line, message;
    } cases[] = {
        {"speed warp", "ERROR - a.kov, linenum 1 : Invalid value 'WARP' for keyword 'SPEED'.\n"},
        {"speed #keywordhelp", "ERROR - a.kov, linenum 1 : Invalid value '#KEYWORDHELP' for keyword 'SPEED'.\n"},
        {"speed", "ERROR - a.kov, linenum 1 : No value for keyword 'SPEED'.\n"},
        {"path  ", "ERROR - a.kov, linenum 1 : No value for keyword 'PATH'.\n"},
        {"sp\aeed fast", "ERROR - a.kov, linenum 1 :  Keyword 'SP.EED' is not valid.\n"},
        {std::string(32, 'k') + " fast", "ERROR - a.kov, line 1 :  No space between values.\n"},
        {"path " + std::string(76, 'x'), "ERROR - line 1 :  Line is too long.\n"},
        {"path " + std::string(700, 'x'), "ERROR - line 1 :  Line is too long.\n"},
    };
    for (const auto &[line, message] : cases) {
        // The good line after the bad one must still take effect, although the result stays 100.
        EXPECT_EQ(read(line + "\nspeed fast\n"), message);
        EXPECT_EQ(result, 100);
        EXPECT_THAT(applied, ElementsAre(L"SPEED fast 1")) << line;
        applied.clear();
        // Without reporting, the same mistake prints nothing.
        EXPECT_EQ(read(line, 0), "");
    }
}

TEST_F(ConfigFiles, TakeValuesAsTheyAreWritten) {
    // Keywords ignore case but values keep theirs. A quote or backslash is dropped only at the
    // start, so 'A b' loses its first quote and keeps the last.
    EXPECT_EQ(read("  ! a comment\n!speed\n\n"
                   "SPEED   Fast   \n"
                   "path 'A b'\n"
                   "\"path \\c\n"
                   "path " +
                   std::string(75, 'x')),
              "");
    EXPECT_EQ(result, 0);
    EXPECT_THAT(applied,
                ElementsAre(L"SPEED Fast 1", L"PATH A b' 7", L"PATH c 7", L"PATH " + std::wstring(75, 'x') + L" 7"));
    EXPECT_EQ(exe_configfile(table, L"missing.kov", 1), 4);
    EXPECT_EQ(exe_configfile(10, L"a.kov", 1), 4);
}

TEST_F(ConfigFiles, OfSomebodyElseStartNoProgram) {
    write_file("a.kov", "");
    // The file exists before its owner changes, and read() then only replaces its contents, so it
    // still belongs to somebody else.
    if (chown("a.kov", 12345, -1) != 0) GTEST_SKIP() << "only the superuser can give files away";
    expect_in_child([this] {
        set_system_dir("/nowhere");
        EXPECT_THAT(read("terminal_command ./theirs\nspeed fast\n"), testing::HasSubstr("names a program"));
        EXPECT_THAT(applied, ElementsAre(L"SPEED fast 1"));
        // A refused program gives a message but does not count as an error, and the lines after it
        // are used.
        EXPECT_EQ(result, 0);
    });
}

TEST_F(ConfigFiles, SurviveAnyContents) {
    std::mt19937 random(3);
    const std::string good = "speed fast\npath 'a b'\n! comment\nsecret yes\n\"colour red\n";
    for (int i = 0; i < 300; i++) {
        std::string text = good + good;
        for (int changes = 0; changes < 8; changes++)
            text[random() % text.size()] = static_cast<char>(random());
        const std::string messages = read(text);
        EXPECT_EQ(result == 100, messages.find("ERROR") != std::string::npos) << text;
    }
}

TEST_F(ConfigFiles, AreWrittenWithTheCurrentValues) {
    // COLOUR is left out because it offers words but has no current value.
    ASSERT_EQ(make_config_kov(table, L"values.kov", nullptr), 0);
    EXPECT_EQ(read_file("values.kov"), "PATH                                /a /b\n"
                                       "SPEED                               FAST\n");
    // The filter is asked with the keyword in capitals, and nonzero keeps it.
    const auto only_path = [](const wchar_t *keyword, const wchar_t *) { return int{*keyword == L'P'}; };
    make_config_kov(table, L"values.kov", only_path);
    EXPECT_EQ(read_file("values.kov"), "PATH                                /a /b\n");
    EXPECT_EQ(make_config_kov(table, L"no/such/values.kov", nullptr), -1);
    EXPECT_EQ(make_config_kov(9, L"values.kov", nullptr), -1);
}

TEST_F(ConfigFiles, AreDeclaredForOtherPrograms) {
    ASSERT_EQ(make_config_db(table, L"config.cdb", "cad", "w"), 0);
    // Keywords come sorted, not in the order of the table. Fixed values are in capitals, offered
    // words stay as they are, and a free value becomes ( -Fs ).
    EXPECT_EQ(read_file("config.cdb"), "# ASCII\n"
                                       "# DECLARATION_FILE 0 cad\n"
                                       "#\n"
                                       "COLOUR  ( -Aw )\n"
                                       "{\n"
                                       "   red\n"
                                       "   green\n"
                                       "}\n"
                                       "PATH  ( -Aw ) -h where to look\n"
                                       "{\n"
                                       "        ( -Fs )\n"
                                       "}\n"
                                       "SPEED  ( -Aw ) -h how fast to go\n"
                                       "{\n"
                                       "   SLOW\n"
                                       "   FAST -h as fast as it goes\n"
                                       "}\n");
}

TEST_F(ConfigFiles, OfOtherReadersHaveTheirKeywordsChecked) {
    const char *const keywords[] = {"title", "size", nullptr};
    wchar_t keyword[81], value[81];
    int index = -1;
    const auto parse = [&](const wchar_t *line) {
        return parse_keyword(nullptr, line, 12, L"a.lst", value, keyword, keywords, &index);
    };
    // The keyword is found without regard to case and index gets its position in the list. Inner
    // spaces of the value stay while the outer ones go.
    EXPECT_EQ(parse(L" Size  10 x 20 "), 0);
    EXPECT_EQ(index, 1);
    EXPECT_STREQ(value, L"10 x 20");
    // Comments and blank lines return 4, which tells them from a setting (0) and a mistake (100).
    EXPECT_EQ(parse(L"!size 3"), 4);
    EXPECT_EQ(parse(L"  "), 4);
    EXPECT_EQ(printed_by([&] { EXPECT_EQ(parse(L"weight 3"), 100); }),
              "ERROR - a.lst, line 12:\nKeyword  'weight' is not valid.\n");
    EXPECT_EQ(printed_by([&] { EXPECT_EQ(parse(L"size"), 100); }),
              "ERROR - a.lst, line 12:\nNo space between values.\n");
}

} // namespace
