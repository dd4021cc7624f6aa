/*
 * Reads volume files into the one current volume and checks what can then be asked of it: titles,
 * page numbers, ranges and coordinates. Because that volume is shared by the whole program, a test
 * must read or reset it before asking. read_volume_data() drops the old volume when reading fails,
 * while load_new_volume_data() reuses a volume that is unchanged and keeps the old one on failure.
 * Later tests rely on that difference to see when files are read again.
 */
#include "browser/documents/volume.h"

#include "../documentation.h"

#include <gmock/gmock.h>

using testing::EndsWith;
using testing::HasSubstr;

// A volume file whose lines are these.
static int read_lines(const std::string &lines) {
    // The path is relative, so the caller needs a documentation object alive to hold the file. A
    // second call overwrites the first file.
    write_file("a.vol", lines);
    return read_volume_data("./a.vol", "usascii");
}

TEST(Volume, IsWhatItsFileSays) {
    const documentation docs{{"a.ps", ""}, {"a.con", ""}, {"A.IDX", ""}, {"a.hyp", ""}};
    // Of two f_offset lines the later one counts, and the unknown word is skipped. Page
    // identifiers become lower case while image names keep theirs. The page called none gets its
    // position, 2, as its identifier.
    EXPECT_TRUE(read_lines("#Lumidex 1 1\ntitle User Guide\nwidth 100\nheight 1000\nlength 4\nindex_d IX\n"
                           "content_d TOC\npsfile a.ps\npspage 100 200 1 2\ncontent a.con\nindex a.idx\nhyper a.hyp\n"
                           "f_offset 5\nf_offset 7\nunknown word\n"
                           "page TOC-1 0 P0.img\npage 1-1 3 p1.img\npage none 4 p2.img\npage ix-1 5 p3.img\n"));
    EXPECT_TRUE(is_volume_current());
    EXPECT_EQ(get_volume_title(), L"User Guide");
    EXPECT_EQ(get_volume_file_name(), "./a.vol");
    EXPECT_EQ(get_volume_directory(), "./");
    EXPECT_EQ(get_volume_language(), "usascii");
    EXPECT_EQ(get_volume_product(), "kov_v");
    EXPECT_EQ(get_volume_width(), 100);
    EXPECT_EQ(get_volume_height(), 1000);
    EXPECT_EQ(get_volume_psfile(), "a.ps");
    EXPECT_EQ(get_volume_contents(), "a.con");
    EXPECT_EQ(get_volume_index(), "a.idx");
    EXPECT_EQ(get_volume_hyper(), "a.hyp");
    EXPECT_EQ(get_volume_first_offset(), 7);
    EXPECT_EQ(get_volume_max_page(), 4);
    EXPECT_EQ(get_volume_page_id(0), L"toc-1");
    EXPECT_EQ(get_volume_page_id(2), L"2");
    EXPECT_EQ(get_volume_page_name(0), "P0.img");
    EXPECT_EQ(get_volume_x_offset(3), 5);
    EXPECT_EQ(get_volume_page_range(contents_page).last, 0);
    EXPECT_EQ(get_volume_page_range(index_page).first, 3);
    // The width of 100 equals the PostScript width, so the scale is 1 and only the offset of 1 and
    // the reversed direction show: the result is 48.
    EXPECT_EQ(volume_transform_x(50), 100 - 1 - 1 - 50);
}

TEST(Volume, AWrongLineRefusesTheFileAndIsNamed) {
    const documentation docs{};
    std::string too_many;
    for (int i = 0; i <= 100; i++)
        too_many += "page none 0 a.img\n";
    const struct {
        std::string lines;
        const char *error;
    } cases[] = {
        {"width 99", "line 1 - Invalid volume width 99"},
        {"# comment\n\nwidth 100\nheight 1001", "line 2 - Invalid volume height 1001"},
        {"width wide", "line 1 - Invalid volume width 0"},
        {"length 0", "line 1 - Invalid volume length 0"},
        {"page 1 0 a.img\nlength 5", "line 2 - Volume length already set"},
        {"length 1\npage 1 0 a.img\npage 2 0 a.img", "line 3 - Volume max page exceeded 1"},
        {too_many, "line 101 - Volume max page exceeded 100"},
        {"title", "line 1 - Invalid volume title"},
        {"page", "line 1 - No page identifier string"},
        {"page 1", "line 1 - No page offset string 1"},
        {"page 1 a.img", "line 1 - No page offset string 1 a.img"},
        {"page 1 0", "line 1 - No page image file 1 0"},
        {"psfile missing.ps", "Unable to find file missing.ps in directory ./"},
        {"index missing.idx", "Unable to locate file missing.idx in directory ./"},
        {"hyper missing.hyp", "line 1 - Cannot read volume file"},
        {"index_d", "line 1 - Cannot read volume file"},
        {"pspage 1 2 3", "line 1 - Cannot read volume file"},
        {"#Lumidex 1 3", "a.vol - Cannot open volume file"},
    };
    for (const auto &[lines, error] : cases) {
        // A sound volume is read first, so that the last expectation shows the failure dropping
        // it, not merely that none was there.
        EXPECT_TRUE(read_lines("title Sound\n"));
        EXPECT_FALSE(read_lines(lines)) << lines;
        EXPECT_THAT(get_volume_error(), HasSubstr(error));
        EXPECT_FALSE(is_volume_current());
    }
}

TEST(Volume, WithoutOneEveryQuestionHasAnAnswer) {
    // Earlier tests in the same process may have left a volume behind.
    reset_current_volume();
    EXPECT_EQ(get_volume_title(), L"");
    EXPECT_EQ(get_volume_directory(), "");
    EXPECT_EQ(get_volume_max_page(), -1);
    EXPECT_EQ(get_volume_page_id(0), L"");
    EXPECT_EQ(get_volume_page_num(L"1"), -1);
    EXPECT_EQ(set_volume_cur_page(0), -1);
    EXPECT_EQ(volume_transform_x(17), 17);
}

TEST(Volume, PagesAreFoundByIdByRomanNumberAndByPosition) {
    const documentation docs{};
    // A name is tried as a whole identifier first, so 3 finds page 2 although position 3 exists.
    // Next to that, iv finds toc-iv and V finds ix-v by the part behind the prefix. No identifier
    // is 4, so it is taken as a position; 5 is past the last one.
    read_lines("length 20\npage toc-iv 0 a\npage 1-1 0 a\npage 3 0 a\npage Ix-V 0 a\npage p5 0 a\n");
    const struct {
        const wchar_t *name;
        int page;
    } cases[] = {
        {L"TOC-IV", 0}, {L"iv", 0},    {L"V", 3},   {L"1-1", 1}, {L"3", 2},  {L"4", 4},
        {L"5", -1},     {L"12-a", -1}, {L"-1", -1}, {L"", -1},   {L"x", -1}, {L"99999999999", -1},
    };
    for (const auto &[name, page] : cases)
        EXPECT_EQ(get_volume_page_num(name), page) << testing::PrintToString(name);
}

TEST(Volume, ThePageTurnsOnlyToPagesThatAreThere) {
    const documentation docs{};
    read_lines("page 1 0 a\npage 2 0 a\n");
    EXPECT_EQ(set_volume_cur_page(1), 0);
    EXPECT_EQ(set_volume_cur_page(2), -1);
    EXPECT_EQ(set_volume_cur_page(-1), -1);
    // Both refused turns, one past the end and one before the start, have left the page where it
    // was.
    EXPECT_EQ(get_volume_cur_page(), 1);
}

TEST(Volume, PostScriptCoordinatesBecomePixels) {
    const documentation docs{};
    read_lines("width 500\nheight 1000\n");
    // The results fit a page of 612 by 792 with offsets of -20 and -30. For x = 0 that is 500 - 1
    // + 20 = 519; 612 scales to the full 500 and leaves 19. For y = 792 it is 1000 - 1 + 30 - 1000
    // = 29.
    EXPECT_EQ(volume_transform_x(0), 519);
    EXPECT_EQ(volume_transform_x(612), 19);
    EXPECT_EQ(volume_transform_y(792), 29);
    // A page size of zero cannot be divided by, so coordinates come back unchanged.
    read_lines("pspage 0 0 0 0\n");
    EXPECT_EQ(volume_transform_y(792), 792);
}

TEST(Volume, WithoutAnIndexPrefixEveryPageIsAnIndexPage) {
    const documentation docs{};
    read_lines("content_d toc\npage toc-1 0 a\npage 1 0 a\n");
    EXPECT_EQ(get_volume_page_range(index_page).last, 1);
    // Even toc-1 has gone to the index range, which leaves the contents range empty.
    EXPECT_EQ(get_volume_page_range(contents_page).first, -1);
}

TEST(Volume, IsReadOnceAndWhoKeepsSomethingOfItIsToldWhenItGoes) {
    // The counter and the hook are static so that the hook never refers to a counter that is gone.
    static int times_gone;
    static const volume_reset_hook hook([] { times_gone++; });
    const documentation docs{{"a.vol", "title A\n"}, {"b.vol", "title B\n"}};
    make_volume_list();
    // Set back just before the loads, so that only their resets are counted. The second load of
    // a.vol finds it current and adds none.
    times_gone = 0;
    EXPECT_EQ(load_new_volume_data("./a.vol"), 1);
    EXPECT_EQ(load_new_volume_data("./a.vol"), 1);
    EXPECT_EQ(times_gone, 1);
    EXPECT_EQ(get_volume_language(), get_cur_lang());
    EXPECT_EQ(load_new_volume_data("./b.vol"), 1);
    EXPECT_EQ(times_gone, 2);
    EXPECT_EQ(load_new_volume_data("./missing.vol"), 0);
    EXPECT_EQ(get_volume_title(), L"B");
    EXPECT_EQ(read_volume_data("./missing.vol", ""), 0);
    EXPECT_FALSE(is_volume_current());
}

TEST(Volume, IsReadAgainWhenAnyOfItsFilesHasBeenMadeAnew) {
    const documentation docs{{"a.vol", "title A\ncontent a.con\npage 1 0 p1.img\npage 2 0 p2.img\n"}, {"a.con", ""}};
    // The current page serves as the mark: a fresh read puts it back to 0, a reused volume keeps
    // it at 1. This works only while the volume has a second page to turn to, which is why the
    // later title B has two as well.
    const auto is_read_again = [] {
        set_volume_cur_page(1);
        EXPECT_TRUE(load_new_volume_data("./a.vol"));
        EXPECT_FALSE(has_volume_changed());
        return get_volume_cur_page() == 0;
    };
    EXPECT_TRUE(is_read_again()) << "for the first time";
    EXPECT_FALSE(is_read_again());
    write_file("a.con", "P 1 1 1 1 1 Pressure\n");
    EXPECT_TRUE(is_read_again());
    write_file("p2.img", "as the last one");
    EXPECT_TRUE(is_read_again());

    std::filesystem::rename("a.vol", "away.vol");
    EXPECT_FALSE(is_read_again()) << "there is nothing to read";
    // The wrong file is reported by one failed load; after that the same load succeeds with the
    // old volume, until the file changes again.
    write_file("a.vol", "title B\nwidth wide\n");
    EXPECT_FALSE(load_new_volume_data("./a.vol"));
    EXPECT_FALSE(is_read_again()) << "whoever goes on reading has been told";
    write_file("a.vol", "");
    EXPECT_FALSE(is_read_again()) << "it is only being written";
    EXPECT_EQ(get_volume_title(), L"A");
    write_file("a.vol", "title B\npage 1 0 p1.img\npage 2 0 p2.img\n");
    std::filesystem::last_write_time("a.vol", {}); // as a package installs it
    EXPECT_TRUE(is_read_again());
    EXPECT_EQ(get_volume_title(), L"B");
}

TEST(Volume, CanBeReadAgainWhileAnotherProductIsTheCurrentOne) {
    const documentation docs{{"a.vol", "title A\n"}, {"b.vol", "title B\n"}};
    EXPECT_TRUE(read_volume_data("./a.vol", "french"));
    // The source holds what is needed to repeat the reading, including the product, so kov_v comes
    // back although other_v is current by then.
    const volume_source source = get_volume_source();
    set_current_product("other_v");
    EXPECT_TRUE(read_volume_data("./b.vol", "usascii"));
    EXPECT_TRUE(read_volume_again(source));
    EXPECT_EQ(get_volume_title(), L"A");
    EXPECT_EQ(get_volume_language(), "french");
    EXPECT_EQ(get_volume_product(), "kov_v");
    EXPECT_FALSE(read_volume_again({"./missing.vol", "", ""}));
    EXPECT_EQ(get_volume_title(), L"A");
}

TEST(Volume, MayHaveThousandsOfPages) {
    const documentation docs{};
    // The length line is needed, since the default limit is 100 pages.
    std::string lines = "length 20000\n";
    for (int i = 0; i < 20000; i++)
        lines += "page chapter-" + std::to_string(i) + " 0 guide/p" + std::to_string(i) + ".img\n";
    EXPECT_TRUE(read_lines(lines));
    EXPECT_EQ(get_volume_max_page(), 20000);
    EXPECT_EQ(get_volume_page_num(L"chapter-19999"), 19999);
    EXPECT_THAT(get_volume_page_name(19999), EndsWith("/p19999.img"));
}
