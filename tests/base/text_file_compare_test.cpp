/*
 * Compares pairs of small text files and checks the verdict, the printed summary and the report
 * left in dbgfile.dat. Comparisons of readable files go through compare_texts, which writes both
 * texts into a temporary directory, runs the function it was given and collects all three results.
 * A verdict of 0 means alike, 1 different and 9 unreadable. The last tests call the string search
 * and the word reader directly; the reader is driven in a loop, each call starting at the position
 * the previous one returned.
 */
#include "base/text_file_compare.h"

#include "support/captured_output.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

// A case that gives {} gets these defaults, so it still allows a difference of 0.001.
struct tolerance {
    double absolute = 0.001, relative = 0.001;
};

struct comparison {
    int result;
    std::string printed, report;
};

// Compare is a template parameter so that the comparison in order and the search in any order can
// both be passed; they take the same two names, two flags and two tolerances.
template <class Compare>
comparison compare_texts(Compare compare, const std::string &first, const std::string &second, bool blanks = false,
                         bool mixed = false, tolerance allowed = {}) {
    // Declared first so that it outlives the reading of the report; the names used below are
    // relative.
    const temporary_directory here;
    write_file("a", first);
    write_file("b", second);
    comparison seen;
    // The verdict is assigned inside the callback, because printed_by hands back the captured
    // output instead of the call's result.
    seen.printed =
        printed_by([&] { seen.result = compare("a", "b", blanks, mixed, allowed.absolute, allowed.relative); });
    seen.report = read_file("dbgfile.dat");
    return seen;
}

} // namespace

// Both tolerances must hold: 1000.0 and 1001.0 differ by 1, within the absolute 5, but by about
// 0.001 of their size, beyond the relative 0.0001. Whole numbers are compared exactly unless mixed
// is set, which is why 100 and 101 differ even with {2, 1}. 9007199254740993 is 2^53 + 1, which a
// double cannot hold, so comparing through doubles would wrongly find it equal to its neighbour.
TEST(TextFileCompare, NumbersAgreeWithinTolerances) {
    const struct {
        const char *first, *second;
        bool mixed;
        tolerance allowed;
        int result;
    } cases[] = {
        {"1.000", "1.0001", false, {0.001, 0.001}, 0},
        {"1.000", "1.0001", false, {0.00001, 0.001}, 1},
        {"1000.0", "1001.0", false, {5, 0.0001}, 1}, // close enough, but not for numbers of this size
        {"1.50", "1.5", false, {0, 0}, 0},
        {"1.5D3", "1500.0", false, {}, 0},
        {"1.5e3", "1.5E+03", false, {}, 0},
        {"1.0e-400", "0.0", false, {}, 0},
        {"1.0e400", "1.0e401", false, {}, 1},
        {"7", "7.0", false, {}, 1},
        {"7", "7.0", true, {}, 0},
        {"100", "101", false, {2, 1}, 1},
        {"100", "101", true, {2, 1}, 0},
        {"007", "7", false, {}, 0},
        {"9007199254740993", "9007199254740992", false, {}, 1},
        {"99999999999999999999", "99999999999999999998", false, {}, 1},
        {"1.2.3", "1.2.4", false, {}, 1},
        {"--5", "--7", false, {}, 1},
        {"zero", "0", true, {}, 1},
        {"1.5-2.5", "1.5 -2.5", false, {}, 0}, // numbers written together
    };
    for (const auto &[first, second, mixed, allowed, result] : cases)
        EXPECT_EQ(compare_texts(dbg_comp_two_files, first, second, false, mixed, allowed).result, result)
            << first << " and " << second;
}

// Without the blanks flag, brackets, commas, repeated spaces and the carriage return count for
// nothing. A star stands for a word or a part of one, a lone & for a whole line, and lines that
// are empty or begin with ! are skipped.
TEST(TextFileCompare, WordsAndLinesMayBePatterns) {
    const struct {
        const char *first, *second;
        bool blanks;
        int result;
    } cases[] = {
        {"point (1, 2)\n", "point 1 2\r\n", false, 0},
        {"point  1", "point 1", true, 1},
        {"date: *", "date: 12", false, 0},
        {"file_*.txt", "file_12.txt", false, 0},
        {"file_*.txt", "file_12.doc", false, 1},
        {" & \n", "what ever 1\n", false, 0},
        {"! a remark\n\n1\n  ! another\n2", "1\n2\n", false, 0},
    };
    for (const auto &[first, second, blanks, result] : cases)
        EXPECT_EQ(compare_texts(dbg_comp_two_files, first, second, blanks).result, result)
            << first << " and " << second;
}

// The only difference stands behind 1000 letters, so a reader that cut or split the line early
// could miss it.
TEST(TextFileCompare, LongLinesAreReadWhole) {
    const std::string start(1000, 'x');
    EXPECT_EQ(compare_texts(dbg_comp_two_files, start + " 1\n", start + " 1\n").result, 0);
    EXPECT_EQ(compare_texts(dbg_comp_two_files, start + " 1\n", start + " 2\n").result, 1);
}

TEST(TextFileCompare, ReportsDifferences) {
    const comparison seen =
        compare_texts(dbg_comp_two_files, "! remark\na 1 b\nsame\n", "a 2 b\nsame and more\nlast\n");
    EXPECT_EQ(seen.result, 1);
    EXPECT_EQ(seen.report, "\n\n\n      ***** Tolerance Compare File *****\n"
                           "\n  File_1: a     File_2: b\n"
                           "\nLine: 2    Differ: 1   2"
                           "\nLine: 3    Differ:     and more"
                           "\n\n\n      **********************************\n"
                           "     !!! Line Counts Are Different !!!\n"
                           "     File_1 : 2    File_2 = 3\n"
                           "     Total num of diff lines: 2\n");
    EXPECT_EQ(seen.printed, "\n   File_1 is: a\n   File_2 is: b\n"
                            "     !!! Line Counts Are Different !!!\n"
                            "     File_1 : 2    File_2 = 3\n"
                            "     Total num of diff lines: 2\n");

    EXPECT_THAT(compare_texts(dbg_comp_two_files, "1", "1\n2").report, HasSubstr("\n     File_1: a     File_2: b\n"));
    EXPECT_EQ(compare_texts(dbg_comp_two_files, "1", "1").report, "");
    // With the blanks flag set, the run of spaces itself is the difference, and the report gives
    // its length on each side.
    EXPECT_THAT(compare_texts(dbg_comp_two_files, "a  1", "a 1", true).report,
                HasSubstr("Differ:  2 blanks     1 blanks "));
}

TEST(TextFileCompare, SearchAcceptsLinesInAnyOrder) {
    EXPECT_EQ(compare_texts(dbg_comp_two_files_search, "1.0\n2.0\n3.0\n", "3.0\n1.0\n2.0001\n").result, 0);
    const comparison seen = compare_texts(dbg_comp_two_files_search, "x\nlost\n", "new\nx\n");
    EXPECT_EQ(seen.result, 1);
    EXPECT_THAT(seen.report, HasSubstr("\nLine: 2    Differ: <   lost\nLine: 1    Differ: >   new\n"));
}

TEST(TextFileCompare, NamesWhatItCannotRead) {
    const temporary_directory here;
    write_file("a", "line 7\n");
    // The directory "." can be opened on Linux but not read, so it fails at a later step than the
    // missing file does.
    for (const char *unreadable : {"missing", "."}) {
        int result = 0;
        const std::string error =
            reported_by([&] { printed_by([&] { result = dbg_comp_two_files("a", unreadable, 0, 0, 0, 0); }); });
        EXPECT_EQ(result, 9);
        EXPECT_THAT(error, HasSubstr("Can't read " + std::string(unreadable) + ": "));
    }
    EXPECT_EQ(find_string_in_file("a", "line  7", 0, 0, 0, 0), 1);
    EXPECT_EQ(find_string_in_file("a", "line 8", 0, 0, 0, 0), 0);
}

// A number may follow another without a separator, since its sign starts a new word: "-.5" has 0
// separators before it. The exponent comes back in one form, 1.5D3 as 1.5e+3, while the d in
// node2d3 stays a letter because the word did not begin as a number. At the end of the line the
// kind is dbg_no_word and the word is empty, but the closing bracket is still counted.
TEST(TextFileCompare, ReadsWords) {
    const char line[] = "  F(1.5D3-.5,node2d3)\n";
    const struct {
        const char *text;
        int kind, separators;
    } words[] = {{"F", dbg_text, 2},
                 {"1.5e+3", dbg_real, 1},
                 {"-.5", dbg_real, 0},
                 {"node2d3", dbg_text, 1},
                 {"", dbg_no_word, 1}};
    int at = 0;
    for (const auto &expected : words) {
        char word[300];
        int kind, separators;
        at = dbg_next_word_on_line(line, at, &kind, word, &separators);
        EXPECT_STREQ(word, expected.text);
        EXPECT_EQ(kind, expected.kind) << word;
        EXPECT_EQ(separators, expected.separators) << word;
    }
}
