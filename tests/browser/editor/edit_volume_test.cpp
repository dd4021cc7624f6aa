/*
 * Takes a volume file through the editor's structure and back to disk, comparing the written text
 * byte by byte. The result is then read by the browser's own reader, so both sides must agree on
 * the format. The last test checks that a directory can be added to a volume list already made.
 */
#include "browser/editor/edit_volume.h"

#include "../documentation.h"

TEST(EditedVolume, IsWrittenAsTheReaderTakesIt) {
    const documentation docs{{"a.ps", ""}, {"a.con", ""}, {"a.idx", ""}};
    // The literal is split before the e, which would otherwise be read as another digit of the
    // hexadecimal escape.
    const std::string lines = "title Gr\xF6\xDF"
                              "e\nlength 2\nwidth 500\nheight 900\nindex_d ix\ncontent_d toc\npsfile a.ps\n"
                              "pspage 500 900 -20 -30\ncontent a.con\nindex a.idx\nf_offset 720\n"
                              "page none 0 p0.img\npage IX-1 7 P1.img\n";
    // The added lines must not come back: the title and pspage are replaced by later ones, and the
    // header and hyper lines are not written.
    write_file("a.vol", "#Lumidex 1 1\nhyper a.hyp\ntitle Old\npspage 612 792 -20 -30\n" + lines);
    edit_volume volume;
    ASSERT_TRUE(edit_volume_read(volume, "a.vol"));
    ASSERT_TRUE(edit_volume_write("b.vol", volume));
    EXPECT_EQ(read_file("b.vol"), lines);

    ASSERT_TRUE(read_volume_data("./b.vol", ""));
    EXPECT_EQ(get_volume_title(), L"Gr\u00F6\u00DFe");
    EXPECT_EQ(get_volume_max_page(), 2);
    EXPECT_EQ(get_volume_page_name(1), "P1.img");
}

TEST(EditedVolume, ANewOneHasItsDefaults) {
    const temporary_directory dir;
    edit_volume volume;
    volume.title = "New";
    // The length comes from the number of pages, and pspage repeats the default width and height.
    volume.psfile = "a.ps";
    volume.pages = {{"none", 0, "a.img"}};
    EXPECT_TRUE(edit_volume_write("a.vol", volume));
    EXPECT_EQ(read_file("a.vol"), "title New\nlength 1\nwidth 500\nheight 1000\npsfile a.ps\npspage 500 1000 0 0\n"
                                  "f_offset 720\npage none 0 a.img\n");
    EXPECT_FALSE(edit_volume_write("missing/a.vol", volume));
}

TEST(EditedVolume, IsRefusedWhenItWouldLoseAPage) {
    const temporary_directory dir;
    edit_volume volume;
    // The second page has no offset.
    write_file("a.vol", "title A\npage 1 0 a.img\npage 2 b.img\n");
    EXPECT_FALSE(edit_volume_read(volume, "a.vol"));
    EXPECT_FALSE(edit_volume_read(volume, "missing.vol"));
}

TEST(EditedVolume, IsInTheVolumeListOnceItWasSaved) {
    const documentation docs{{"VOLUMES/kov_v/usascii/a.vol", "title A\n"}, {"elsewhere/b.vol", "title B\n"}};
    EXPECT_EQ(make_volume_list(), 1);
    add_volume_directory("elsewhere");
    EXPECT_EQ(get_vols_num(L"B"), 1);
}
