/*
 * Builds volume lists from small documentation trees and checks which files get in, in what order
 * and under which title. The usual path is to write files, call make_volume_list() and then ask by
 * index, title or path, since the questions are answered from the list made last. The edition
 * number tells whether that list was made anew. Titles are compared as wide strings and file names
 * as narrow ones.
 */
#include "browser/documents/volume_list.h"

#include "../documentation.h"
#include "support/language_setting.h"

#include <gmock/gmock.h>

#include <filesystem>

using testing::ElementsAre;
using testing::EndsWith;

static std::vector<std::wstring> titles() {
    std::vector<std::wstring> titles;
    for (int volume = 0; volume < get_vols_max(); volume++)
        titles.push_back(get_vols_title(volume));
    return titles;
}

TEST(VolumeList, IsInTheOrderOfTheTitles) {
    // The fourth file has no title and the fifth belongs to another product, so 3 volumes remain.
    // The title in the third is found behind a header line, and its upper-case name with a version
    // is accepted.
    const documentation docs{{"VOLUMES/kov_v/usascii/1.vol", "title beta\n"},
                             {"VOLUMES/kov_v/usascii/2.vol", "title Alpha\n"},
                             {"VOLUMES/kov_v/usascii/3.VOL;1", "#Lumidex 1 1\ntitle alpha\n"},
                             {"VOLUMES/kov_v/usascii/4.vol", "width 500\n"},
                             {"VOLUMES/other_v/usascii/5.vol", "title gamma\n"}};
    EXPECT_EQ(make_volume_list(), 3);
    EXPECT_THAT(titles(), ElementsAre(L"Alpha", L"alpha", L"beta"));
    EXPECT_EQ(get_vols_num(L"beta"), 2);
    EXPECT_EQ(get_vols_num(L"Beta"), -1);
    EXPECT_EQ(get_vols_num_path(get_vols_file_name(1)), 1);
    // Valid indexes are 0 to 2 here; one past the end and one before the start both give an empty
    // title.
    EXPECT_EQ(get_vols_title(3), L"");
    EXPECT_EQ(get_vols_title(-1), L"");

    set_current_product("other_v");
    make_volume_list();
    EXPECT_THAT(titles(), ElementsAre(L"gamma"));
}

TEST(VolumeList, OfTwoFilesWithOneNameOrOneTitleTheFirstCounts) {
    // one.vol and ONE.VOL;1 count as the same name, because case and version are ignored, so
    // Hidden stays out. two.vol has a name of its own but repeats the title First. Once one.vol is
    // gone, both of the others appear.
    const documentation docs{{"one.vol", "title First\n"},
                             {"VOLUMES/kov_v/usascii/ONE.VOL;1", "title Hidden\n"},
                             {"VOLUMES/kov_v/usascii/two.vol", "title First\n"}};
    // If this directory counted as a volume file, it would hide the product's two.vol and the
    // title First would be missing at the end.
    std::filesystem::create_directory("two.vol"); // which is no file
    make_volume_list();
    EXPECT_THAT(titles(), ElementsAre(L"First"));
    EXPECT_EQ(get_vols_file_name(0), "./one.vol");
    std::filesystem::remove("one.vol");
    regenerate_volume_list();
    make_volume_list();
    EXPECT_THAT(titles(), ElementsAre(L"First", L"Hidden"));
}

TEST(VolumeList, IsMadeAnewWithTheDocumentation) {
    const documentation docs{{"docs/a.vol", "title A\n"}, {"docs/a.ref", "file@open!A!1\n"}};
    const environment_setting root("KOV_DOCS", "docs");
    make_volume_list();
    // The rows build on each other: each writes one file and leaves those of earlier rows in
    // place. The first and last rows change no title but must still raise the edition.
    const struct {
        const char *file, *text;
        std::vector<std::wstring> titles;
    } changes[] = {
        {"docs/b.vol", "", {L"A"}}, // which is only being written
        {"docs/b.vol", "title B\n", {L"A", L"B"}},
        {"docs/a.vol", "title Alpha\n", {L"Alpha", L"B"}},
        {"docs/a.ref", "file@open!Alpha!17\n", {L"Alpha", L"B"}},
    };
    for (const auto &[file, text, expected] : changes) {
        write_file(file, text);
        // Taken after the write but before the list is made, so the first call must raise the
        // edition and the second, with nothing changed, must leave it at before + 1.
        const int before = get_volume_list_edition();
        make_volume_list();
        EXPECT_EQ(titles(), expected) << file << text;
        EXPECT_NE(get_volume_list_edition(), before) << file << text;
        make_volume_list();
        EXPECT_EQ(get_volume_list_edition(), before + 1) << file << text;
    }

    // An older edition takes the place of both volumes.
    std::filesystem::create_directory("older");
    write_file("older/c.vol", "title C\n");
    std::filesystem::last_write_time("older/c.vol", {});
    // The directory's time is set last, because creating c.vol in it would change it again.
    std::filesystem::last_write_time("older", {});
    std::filesystem::remove_all("docs");
    make_volume_list();
    EXPECT_THAT(titles(), ElementsAre(L"Alpha", L"B")) << "messages name what has vanished";
    std::filesystem::rename("older", "docs");
    make_volume_list();
    EXPECT_THAT(titles(), ElementsAre(L"C"));
}

TEST(VolumeList, TakesVersionsButNoBackupCopies) {
    // The swap file has the same title as pump.vol, so the titles alone could not tell which was
    // taken; the file name of index 1 does.
    const documentation docs{{"GUIDE.VOL;1", "title Guide\n"},     {"guide.vol~", "title Old guide\n"},
                             {".pump.vol.swp", "title Pump\n"},    {"pump.vol", "title Pump\n"},
                             {"pump.vol.bak", "title Old pump\n"}, {"valve.vol.12", "title Valve\n"},
                             {"valve.volume", "title Valves\n"},   {"12", "title Number\n"}};
    make_volume_list();
    EXPECT_THAT(titles(), ElementsAre(L"Guide", L"Pump", L"Valve"));
    EXPECT_EQ(get_vols_file_name(1), "./pump.vol");
}

TEST(VolumeList, AnOldTitleIsReadableInEveryLocale) {
    for (const char *locale : {"C", "C.UTF-8"}) {
        const language_setting language(locale);
        // The two bytes are Latin-1 and not valid UTF-8, yet must become U+00F6 and U+00DF under
        // both locales.
        const documentation docs{{"a.vol", "title Gr\xF6\xDF!\n"}};
        make_volume_list();
        EXPECT_THAT(titles(), ElementsAre(L"Gr\u00F6\u00DF!")) << locale;
    }
}

TEST(VolumeList, SaysWhenThereAreTooManyVolumes) {
    const documentation docs{};
    for (int i = 0; i < 60; i++) {
        // Starting at 100 gives every name three digits, so the order of the titles is that of the
        // numbers and index 50 is Volume 150.
        const std::string name = std::to_string(100 + i);
        write_file((name + ".vol").c_str(), "title Volume " + name);
        regenerate_volume_list();
        EXPECT_EQ(make_volume_list(), std::min(i + 1, most_volumes));
        EXPECT_EQ(is_volume_list_cut(), i >= most_volumes);
    }
    EXPECT_EQ(get_vols_title(50), L"Volume 150");
}

TEST(VolumeList, KnowsTheFilesOfAVolume) {
    // index_d must not be mistaken for index, though it comes first. The reference file is found
    // by the part of the name before the first dot, guide, in either case.
    const documentation docs{{"VOLUMES/kov_v/usascii/guide.v2.vol", "title Guide\nindex_d ix\nindex guide/guide.idx\n"},
                             {"VOLUMES/kov_v/usascii/GUIDE.REF", ""}};
    make_volume_list();
    EXPECT_EQ(get_vols_index(0), "guide/guide.idx");
    EXPECT_EQ(get_vols_contents(0), "");
    EXPECT_EQ(get_vols_psfile(7), "");
    EXPECT_THAT(get_vols_reference(0), EndsWith("/VOLUMES/kov_v/usascii/GUIDE.REF"));
    EXPECT_EQ(get_vols_reference(1), "");
}
