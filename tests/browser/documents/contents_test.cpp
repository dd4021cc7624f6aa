/*
 * Loads small volumes with contents files and checks the headings, lines and rectangles that come
 * out. A volume is made current first, then check_load_contents fills the table of
 * volume_contents, in which hash_hit looks up places. read_hot_lines fills it straight from a
 * file, while search_contents takes a volume by its title and hands matches to callbacks.
 */
#include "browser/documents/contents.h"

#include "../documentation.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

static const std::string guide = "title Guide\nheight 800\ncontent_d toc\nindex_d ix\ncontent a.con\n"
                                 "page toc-1 0 a\npage toc-2 0 a\npage 1-1 0 a\npage ix-1 0 a\n";
static const std::string guide_contents = "#Lumidex 1 3\n"
                                          "T 1 0 0 9 9 lost\n"
                                          "P 1 68 124 420 18 Getting Started\n"
                                          "x another line\n"
                                          "T 1 86 148 420 18 1-1\n"
                                          "P 2 68 20 420 18\n"
                                          "P 2 68 20 420 18 Files\n"
                                          "T 2 86 40 420 18 Open-File\n";

TEST(Contents, AreRectanglesUnderTheirHeadings) {
    const documentation docs{{"a.vol", guide}, {"a.con", guide_contents}};
    load_new_volume_data("./a.vol");
    int first, last;
    ASSERT_TRUE(get_volume_contents_pages(&first, &last));
    EXPECT_EQ(first, 0);
    EXPECT_EQ(last, 1);
    EXPECT_FALSE(get_volume_index_pages(&first, &last));
    // The T line before the first heading, the x line and the heading without text are left out,
    // so two headings and two lines remain.
    EXPECT_EQ(check_load_contents(), 4);

    hit_key_node *heading;
    hit_item *line;
    // Pages lie below each other: page 2 starts at 800, so the last line, with y 40 and height 18,
    // reaches from 822 to 840. Texts in the table are in lower case.
    ASSERT_TRUE(hash_hit(volume_contents().table, 100, 800 + 30, &heading, &line));
    EXPECT_EQ(heading->key->text, L"files");
    EXPECT_EQ(line->entry->text, L"open-file");
    EXPECT_EQ(heading->items->entry, heading->key);
}

TEST(Contents, BelongToOneVolumeOnly) {
    const documentation docs{{"a.vol", guide}, {"a.con", guide_contents}, {"b.vol", "title B\npage 1 0 a\n"}};
    load_new_volume_data("./a.vol");
    EXPECT_GT(check_load_contents(), 0);
    load_new_volume_data("./b.vol");
    EXPECT_EQ(check_load_contents(), 0);
    hit_key_node *heading;
    hit_item *line;
    // With a.vol this place was inside Getting Started, which reaches from 106 to 124.
    EXPECT_FALSE(hash_hit(volume_contents().table, 100, 120, &heading, &line));
}

TEST(Contents, EndAtAWrongLineAndAtTheLimit) {
    const documentation docs{};
    write_file("a.con", "P 1 2 3 4 5 Heading\nT 1 2 3 4 5 1\nT 1 2 3 wrong 5 1\nT 1 2 3 4 5 1\n");
    // The wrong number ends the reading, so the good line behind it is not counted.
    EXPECT_EQ(read_hot_lines(volume_contents(), "a.con"), 2);
    EXPECT_TRUE(volume_contents().is_cut);
    write_file("a.con", "T 1 2 3 wrong 5 1\nP 1 2 3 4 5 Heading\n");
    EXPECT_EQ(read_hot_lines(volume_contents(), "a.con"), 0);
    std::string lines = "P 1 2 3 4 5 Heading\n";
    for (int i = 1; i < 5000; i++)
        lines += "T 1 2 3 4 5 1\n";
    // One heading and 4999 lines make 5000 entries, the most that is read; exactly that many is
    // not yet cut.
    write_file("a.con", lines);
    EXPECT_EQ(read_hot_lines(volume_contents(), "a.con"), 5000);
    EXPECT_FALSE(volume_contents().is_cut);
    write_file("a.con", lines + "T 1 2 3 4 5 1\n");
    EXPECT_EQ(read_hot_lines(volume_contents(), "a.con"), 5000);
    EXPECT_TRUE(volume_contents().is_cut);
    write_file("a.con", "#Lumidex 1 4\n" + lines);
    EXPECT_EQ(read_hot_lines(volume_contents(), "a.con"), 0);
}

TEST(Contents, AreSearchedInVolumesThatAreNotCurrent) {
    const documentation docs{{"a.vol", guide}, {"a.con", guide_contents}};
    make_volume_list();
    std::vector<std::wstring> found;
    heading_search search;
    search.matches = [](const std::wstring &heading) { return heading.starts_with(L"Getting"); };
    search.found = [&](const std::wstring &heading, const std::wstring &line) {
        found.push_back(heading + L": " + line);
        return true;
    };
    search.go_on = [] { return true; };
    EXPECT_TRUE(search_contents(L"Guide", search));
    EXPECT_THAT(found, ElementsAre(L"Getting Started: 1-1"));
    // A volume without an index and an unknown title still count as a finished search; false comes
    // when found asks to stop.
    EXPECT_TRUE(search_index(L"Guide", search));
    EXPECT_TRUE(search_contents(L"Unknown", search));
    search.found = [](const std::wstring &, const std::wstring &) { return false; };
    EXPECT_FALSE(search_contents(L"Guide", search));
}
