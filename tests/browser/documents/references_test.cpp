/*
 * Looks up references such as file@open in the .ref files beside the volumes and in the list of
 * full help texts. make_volume_list has to come before the lookups in volumes, and again after a
 * change of product. find_volume_reference gives the title and page that a line names,
 * find_reference a volume number and page from the table, and find_fullhelp_reference the path of
 * a text. Case does not matter in what is asked for.
 */
#include "browser/documents/references.h"

#include "../documentation.h"

#include <gmock/gmock.h>

using testing::EndsWith;

TEST(References, LeadToAPageOfAVolumeInTheList) {
    const documentation docs{{"VOLUMES/kov_v/usascii/a.vol", "title A\n"},
                             {"VOLUMES/kov_v/usascii/a.ref", "#Lumidex 1 0\n"
                                                             "file@open!Unknown!9\n"
                                                             "no reference\n"
                                                             "file@save!1-7\n"
                                                             "File@Open!User Guide!1-1\n"
                                                             "file@open!User Guide!1-2\n"},
                             {"VOLUMES/kov_v/usascii/b.vol", "title User Guide\n"},
                             {"VOLUMES/kov_v/usascii/b.ref", "file@close!A!1-3"}};
    make_volume_list();
    std::wstring title, page;
    // The line with Unknown comes first but names no volume of the list, so it is passed over; of
    // the two for User Guide the first wins.
    EXPECT_TRUE(find_volume_reference(L"FILE", L"open", title, page));
    EXPECT_EQ(title, L"User Guide");
    EXPECT_EQ(page, L"1-1");
    EXPECT_TRUE(find_volume_reference(L"file", L"close", title, page));
    EXPECT_EQ(title, L"A");
    // file@save names a page but no title, which this search needs.
    EXPECT_FALSE(find_volume_reference(L"file", L"save", title, page));
    EXPECT_FALSE(find_volume_reference(L"", L"", title, page));

    // The table takes the volume in whose list the reference stands.
    const reference_target *target = find_reference(L"file@OPEN");
    ASSERT_NE(target, nullptr);
    EXPECT_EQ(target->volume, 0);
    // Here the first line counts even with an unknown title, so the page is 9.
    EXPECT_EQ(target->page_id, L"9");
    ASSERT_NE(find_reference(L"file@save"), nullptr);
    EXPECT_EQ(find_reference(L"file@save")->page_id, L"1-7");
    EXPECT_EQ(find_reference(L"file@close")->volume, 1);
    EXPECT_EQ(find_reference(L""), nullptr);
    EXPECT_EQ(find_reference(L"no reference"), nullptr);
}

TEST(References, AreThoseOfTheCurrentProduct) {
    const documentation docs{{"VOLUMES/kov_v/usascii/a.vol", "title A\n"},
                             {"VOLUMES/kov_v/usascii/a.ref", "file@open!A!1\n"},
                             {"VOLUMES/other_v/usascii/b.vol", "title B\n"},
                             {"VOLUMES/other_v/usascii/b.ref", "file@close!B!1\n"}};
    make_volume_list();
    EXPECT_NE(find_reference(L"file@open"), nullptr);
    set_current_product("other_v");
    make_volume_list();
    EXPECT_EQ(find_reference(L"file@open"), nullptr);
    EXPECT_NE(find_reference(L"file@close"), nullptr);
}

TEST(References, WithoutAPageThereMayBeAFullHelpText) {
    const documentation docs{{"hlpfiles.txt", "File@Open first\nfile@open  open_help\nfile@save missing\nfile@new\n"},
                             {"fullhelp/usascii/open_help.hlp", "text"}};
    const environment_setting installation("KOV_DIRECTORY", ".");
    std::string path;
    // There is no first.hlp, so the line with first is passed over and open_help is taken.
    EXPECT_TRUE(find_fullhelp_reference(L"FILE", L"Open", path));
    EXPECT_THAT(path, EndsWith("/open_help.hlp"));
    // missing has no text, file@new names none, and file@close is not in the list.
    EXPECT_FALSE(find_fullhelp_reference(L"file", L"save", path));
    EXPECT_FALSE(find_fullhelp_reference(L"file", L"new", path));
    EXPECT_FALSE(find_fullhelp_reference(L"file", L"close", path));
}
