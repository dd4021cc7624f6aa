/*
 * Creates files with numbered names in a temporary directory and asks for the highest version, the
 * next free one or the whole list. Most tests go through two helpers that reduce a query to plain
 * numbers. The rest check that a chosen version is written back into the record, that long names
 * work, and that files made between two queries are noticed, even if directory listings are kept.
 */
#include "files/vzo/versions.h"

#include "base/growable_array.h"
#include "base/text_codec.h"
#include "files/vzo/directory_listing.h"
#include "support/file_records.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

// The version, or below 0 the status code.
int version_of(const char *name, int mode) {
    const KovFile file = file_record(name);
    int version = 0;
    const int code = vzo_get_file_vers(&file, mode, &version);
    // A result of 0 stands for a file that exists without a version number.
    return code ? -code : version;
}

// Copies the numbers before the array is freed, and checks that the returned count agrees with its
// length.
std::vector<int> versions_of(const char *name) {
    const KovFile file = file_record(name);
    int *versions = nullptr;
    const int count = vzo_get_versions(&file, &versions);
    const std::vector<int> all(xar_elements(versions).begin(), xar_elements(versions).end());
    EXPECT_EQ(count, static_cast<int>(all.size()));
    xar_free(&versions);
    return all;
}

} // namespace

TEST(Versions, HighestAndNext) {
    temporary_directory dir{"a.prt.3",   "A.PRT.5",    "b.txt.3",        "B.TXT.5",     "c.igs.2",
                            "C.IGS.4",   "plain.prt",  "plain.txt",      "both.txt",    "both.txt.1",
                            "odd.prt.x", "odd.prt.07", "last.prt.32767", "my file.txt", "sub/d.prt.9"};
    // A file without a number counts as version 1 if it is a part, so plain.prt is followed by 2,
    // while plain.txt can't have a next version. The endings "x" and "07" are no versions, so
    // odd.prt is not found and starts at 1. After 32767 there is no further number, and a missing
    // directory is an error in both modes.
    const struct {
        const char *name;
        int highest, next;
    } files[] = {
        {"a.prt", 3, 4}, // parts are written in lower case
        {"b.txt", 5, 6},
        {"c.igs", 4, 5},
        {"plain.prt", 0, 2},
        {"plain.txt", 0, -VZO_E_NOT_ALLOWED},
        {"both.txt", 1, 2},
        {"odd.prt", -VZO_E_NOT_FOUND, 1},
        {"last.prt", 32767, -VZO_E_NOT_ALLOWED},
        {"my file.txt", 0, -VZO_E_NOT_ALLOWED},
        {"sub/d.prt", 9, 10},
        {"sub/a.prt", -VZO_E_NOT_FOUND, 1},
        {"nowhere/a.prt", -VZO_E_NO_ACCESS, -VZO_E_NO_ACCESS},
    };
    for (const auto &[name, highest, next] : files) {
        EXPECT_EQ(version_of(name, vzo_highest_version), highest) << name;
        EXPECT_EQ(version_of(name, vzo_new_version), next) << name;
    }
    // The number comes from the name itself: there is no a.prt.8 on disk.
    EXPECT_EQ(version_of("a.prt.8", vzo_own_version), 8);
    EXPECT_EQ(version_of("a.prt", vzo_every_version), -VZO_E_INVALID_INPUT);
}

TEST(Versions, AreListedInTheOrderOfTheDirectory) {
    temporary_directory dir{"a.prt", "a.prt.12", "a.prt.2", "A.PRT.7", "B.TXT.5", "b.txt.x", "a.prt.2.txt"};
    // The file system decides in which order entries are read, so only the set is compared. The
    // plain a.prt is listed as 0, and a.prt.2.txt is not a version of it.
    EXPECT_THAT(versions_of("a.prt"), UnorderedElementsAre(0, 2, 12));
    EXPECT_THAT(versions_of("b.txt"), ElementsAre(5));
    EXPECT_THAT(versions_of("c.txt"), IsEmpty());
    EXPECT_EQ(vzo_get_versions(nullptr, nullptr), -1);
}

TEST(Versions, RecordsTakeTheNameOnDisk) {
    temporary_directory dir{"A.TXT.5", "B.txt.2", "b.txt.2", "C.IGS.4", "my file.txt"};
    // An existing file passes its own spelling to the record, a new one keeps the spelling asked
    // for: A.TXT.5 is found, but a.txt.6 is made. If both spellings have the same version, as
    // B.txt.2 and b.txt.2 do, the exact one wins.
    const struct {
        const char *name;
        int mode;
        std::string found;
    } cases[] = {
        {"a.txt", vzo_highest_version, "A.TXT.5"},           {"a.txt", vzo_new_version, "a.txt.6"},
        {"b.txt", vzo_highest_version, "b.txt.2"},           {"c.igs", vzo_highest_version, "C.IGS.4"},
        {"MY File.txt", vzo_highest_version, "my file.txt"},
    };
    for (const auto &[name, mode, found] : cases) {
        KovFile file = file_record(name);
        EXPECT_EQ(choose_version(&file, mode), 0) << name;
        EXPECT_EQ(full_name_of(file), found);
    }
    KovFile missing = file_record("d.txt.3");
    EXPECT_EQ(choose_version(&missing, vzo_highest_version), VZO_E_NOT_FOUND);
    EXPECT_EQ(full_name_of(missing), "d.txt.3");
}

TEST(Versions, LongNamesHaveThemToo) {
    // Versions are compared as numbers, since as text ".9" would come after ".10".
    const std::string name(200, 'x'), ninth = name + ".9", tenth = name + ".10";
    temporary_directory dir{ninth.c_str(), tenth.c_str()};
    EXPECT_EQ(version_of(name.c_str(), vzo_highest_version), 10);
    EXPECT_EQ(version_of(name.c_str(), vzo_new_version), 11);
}

// The first file that is asked for is looked up in another way than all further ones.
TEST(Versions, LookingUpOneFileDoesNotDisturbAnother) {
    // A trailing number can be a version or part of a longer name. For "a" the file a.2024 is
    // version 2024, but a.2024.1 belongs to "a.2024". The name ".7" is a whole file name and no
    // version 7 of nothing.
    temporary_directory dir{"a.2024", "a.2024.1", "a.7", "b.2", "b.2.3", ".7"};
    const struct {
        const char *name;
        int highest;
    } files[] = {{"a", 2024}, {"b", 2}, {".7", 0}, {"a", 2024}, {"c", -VZO_E_NOT_FOUND}};
    for (const auto &[name, highest] : files)
        EXPECT_EQ(version_of(name, vzo_highest_version), highest) << name;
}

TEST(Versions, NewOnesAreSeenAtOnce) {
    temporary_directory dir;
    // The files follow each other so quickly that the time stamp of the directory may not change
    // between two of them, yet each must count in the very next query.
    for (int version = 1; version <= 50; version++) {
        ASSERT_EQ(version_of("a.prt", vzo_new_version), version);
        write_file(("a.prt." + std::to_string(version)).c_str(), "x");
        ASSERT_EQ(version_of("a.prt", vzo_highest_version), version);
    }
}

// A trusted listing may be old. That must not make anybody write over a file.
TEST(Versions, TrustInListingsEndsWhereFilesAreMade) {
    temporary_directory dir{"a.prt.1"};
    EXPECT_EQ(version_of("a.prt", vzo_highest_version), 1);
    // The query before this has read the directory while only version 1 was there. With the
    // setting on, the highest version stays 1 after a.prt.7 is written, but the new version is 8
    // and not 2. The old setting is put back before the last query.
    const int trust = vzo_set_dir_cache(1);
    write_file("a.prt.7", "x");
    EXPECT_EQ(version_of("a.prt", vzo_highest_version), 1);
    EXPECT_EQ(version_of("a.prt", vzo_new_version), 8);
    vzo_set_dir_cache(trust);
    EXPECT_EQ(version_of("a.prt", vzo_highest_version), 7);
}
