/*
 * Checks a list of bookmarks and the text file it is kept in. The list belongs to the program and
 * not to an object, so the fixture empties it by loading an empty file. Its helpers add, fetch and
 * list records through the public calls, and the tests then compare records or the exact text of
 * the file. In that file each line begins with a letter for its field, and a T line begins a new
 * bookmark.
 */
#include "browser/bookmarks/bookmarks.h"

#include "../documentation.h"
#include "support/language_setting.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

// Begins without bookmarks, in a directory for their files.
class Bookmarks : public testing::Test {
protected:
    // The directory member is constructed before this body runs, so the file lands in it although
    // the member is declared last.
    Bookmarks() {
        write_file("none.bmk", "");
        bookmark_load_file("none.bmk");
    }

    // Adding only takes up the current place; the record counts as filled once it is given a title
    // and stored.
    static int add(const wchar_t *title, const std::wstring &text = L"") {
        const int index = bookmark_add(0);
        bookmark record;
        bookmark_get_data(index, record);
        record.entry.text = title;
        record.text = text;
        bookmark_mod(index, record);
        return index;
    }

    static bookmark row(int index) {
        bookmark record;
        EXPECT_TRUE(bookmark_get_data(index, record)) << index;
        return record;
    }

    // The list can have null entries, which are left out here.
    static std::vector<std::wstring> titles() {
        std::vector<std::wstring> titles;
        for (const wchar_t *title : bookmark_get_title_list())
            if (title) titles.push_back(title);
        return titles;
    }

    const temporary_directory directory;
};

TEST_F(Bookmarks, BeginAtThePlaceThatIsShown) {
    const documentation docs{{"a.vol", "title Guide\nwidth 501\n"}};
    make_volume_list();
    load_new_volume_data("./a.vol");
    const int index = bookmark_add(1234);
    // The first coordinate is half the width of the volume, 501 / 2 = 250; the second is the value
    // passed in.
    EXPECT_EQ(row(index), (bookmark{L"Guide", L"", {L"", 250, 1234, 0, 0}, get_cur_lang(), "kov_v"}));
}

// A record without a title does not hold its index, so the next add gets 1 again, with the new
// position. Once nothing filled is left, saving returns 0.
TEST_F(Bookmarks, OneThatWasNeverFilledIsNone) {
    add(L"first");
    EXPECT_EQ(bookmark_add(0), 1);
    EXPECT_EQ(bookmark_add(5), 1);
    EXPECT_EQ(row(1).entry.y, 5);
    EXPECT_THAT(titles(), ElementsAre(L"first"));
    bookmark_del(0);
    EXPECT_EQ(bookmark_add(0), 0);
    EXPECT_EQ(bookmark_save_file("a.bmk"), 0);
}

// Asking clears the mark, so a second question gets no. Storing an identical record does not set
// it, but a failed save does, which keeps the unsaved changes from being forgotten.
TEST_F(Bookmarks, ChangesAreAskedAboutOnce) {
    EXPECT_FALSE(bookmark_changed());
    add(L"first");
    EXPECT_TRUE(bookmark_changed());
    EXPECT_FALSE(bookmark_changed());
    EXPECT_EQ(bookmark_mod(0, row(0)), 0);
    EXPECT_FALSE(bookmark_changed());
    EXPECT_FALSE(bookmark_save_file("missing/a.bmk"));
    EXPECT_TRUE(bookmark_changed());
    EXPECT_TRUE(bookmark_save_file("a.bmk"));
    EXPECT_FALSE(bookmark_changed());
    EXPECT_TRUE(bookmark_del(0));
    EXPECT_FALSE(bookmark_del(0));
    EXPECT_TRUE(bookmark_changed());
}

TEST_F(Bookmarks, OfTwoWithOneTitleTheLaterIsFound) {
    add(L"same", L"first");
    add(L"same", L"second");
    add(L"other");
    bookmark record;
    EXPECT_EQ(bookmark_get_data_from_title(L"same", record), 1);
    EXPECT_EQ(record.text, L"second");
    EXPECT_EQ(bookmark_get_data_from_title(L"none", record), -1);
}

// The UTF-8 locale is needed for the letters outside ASCII. The lengths 100 and 130 lie around the
// 65 characters a line of the file holds: 130 is exactly two full pieces, where an end is easily
// misjudged. The last text has lines that look like a comment and a title of the file format.
TEST_F(Bookmarks, TextsComeBackFromTheFile) {
    const language_setting language("C.UTF-8");
    const std::wstring long_line(100, L'x'), two_pieces(130, L'y');
    const std::wstring texts[] = {
        L"",       L"one line", L"two\nlines",       L"an empty line\n\nbetween", L"\nbefore",
        long_line, two_pieces,  two_pieces + L"\nz", L"Gr\u00F6\u00DFe \u20AC",   L"# no comment\nT no title"};
    for (const std::wstring &text : texts)
        add(L"title", text);
    ASSERT_TRUE(bookmark_save_file("a.bmk"));
    ASSERT_TRUE(bookmark_load_file("a.bmk"));
    for (int index = 0; const std::wstring &text : texts)
        EXPECT_EQ(row(index++).text, text);
}

// Of the 70 characters 65 go into the N line and the other 5 into a C line, which comes after L
// and P. The line break in the title becomes a space, as a title has just one line.
TEST_F(Bookmarks, TheLastPieceOfATextStandsBehindTheProduct) {
    add(L"Opening\nfiles", std::wstring(70, L'x'));
    bookmark record = row(0);
    record.entry = {L"Opening\nfiles", 72, 850, 300, 40};
    record.volume_title = L"User Guide";
    record.language = "usascii";
    record.product = "kov_v";
    bookmark_mod(0, record);
    bookmark_save_file("a.bmk");
    EXPECT_EQ(read_file("a.bmk"), "#Lumidex 1 4\nT Opening files\nB 72 850 300 40\nV User Guide\nN " +
                                      std::string(65, 'x') + "\nL usascii\nP kov_v\nC xxxxx\n");
}

// Position and volume carry over from the bookmark before, while text, language and product go
// back to their defaults. A T alone begins a bookmark with an empty title.
TEST_F(Bookmarks, WhatALineDoesNotSayIsAsBefore) {
    write_file("a.bmk", "T one\nB 1 2 3 4\nV Guide\nL french\nP abc_v\nN text\nT two\nT\nV Other\n");
    EXPECT_TRUE(bookmark_load_file("a.bmk"));
    EXPECT_EQ(row(0), (bookmark{L"Guide", L"text", {L"one", 1, 2, 3, 4}, "french", "abc_v"}));
    EXPECT_EQ(row(1), (bookmark{L"Guide", L"", {L"two", 1, 2, 3, 4}, "USASCII", "kov_v"}));
    EXPECT_EQ(row(2), (bookmark{L"Other", L"", {L"", 1, 2, 3, 4}, "USASCII", "kov_v"}));
}

TEST_F(Bookmarks, MayBePartedByEmptyLinesInAnotherEditor) {
    // Has a byte order mark, carriage returns and a line with just a space, none of which may end
    // up in a title or text.
    write_file("a.bmk", "\xEF\xBB\xBF#Lumidex 1 4\r\nT one\r\n\r\nT two\r\nN text\r\n \r\nT three\r\n");
    EXPECT_TRUE(bookmark_load_file("a.bmk"));
    EXPECT_THAT(titles(), ElementsAre(L"one", L"two", L"three"));
    EXPECT_EQ(row(1).text, L"text");
}

// The unknown line X makes the first file fail. With an empty list the bookmark read before it is
// kept; with a filled list nothing is replaced. The second file is refused though its lines are in
// order, as its heading says 3 where saved files say 4.
TEST_F(Bookmarks, AFileThatCannotBeReadTakesNothingAway) {
    const std::string damaged = "T one\nB 1 2 3 4\nV Guide\nX\nT two\n";
    write_file("damaged.bmk", damaged);
    write_file("other.bmk", "#Lumidex 1 3\nT one\n");
    EXPECT_FALSE(bookmark_load_file("damaged.bmk"));
    EXPECT_THAT(titles(), ElementsAre(L"one")) << "where there is nothing to lose, what could be read is taken";
    add(L"mine");
    EXPECT_TRUE(bookmark_changed());
    for (const char *file : {"damaged.bmk", "other.bmk", "missing.bmk", "."}) {
        EXPECT_FALSE(bookmark_load_file(file)) << file;
        EXPECT_THAT(titles(), ElementsAre(L"one", L"mine"));
        // The question clears the mark, so a yes in each round means that the failed load has set
        // it again.
        EXPECT_TRUE(bookmark_changed()) << "they are still not saved";
    }
}

// A longer title or text is accepted and shortened without an error.
TEST_F(Bookmarks, TooLongTextsAreCut) {
    add(std::wstring(300, L't').c_str(), std::wstring(300, L'x'));
    EXPECT_EQ(row(0).entry.text.size(), 199u);
    EXPECT_EQ(row(0).text.size(), 256u);
}
