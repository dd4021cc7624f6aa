/*
 * Finds files whose names on disk may differ in case or carry a version suffix, lists directories
 * by pattern and compares names. An empty path or list means that nothing was found.
 * find_file_in_dir remembers a spelling between calls, so their order can matter.
 */
#include "browser/documents/paths.h"

#include "support/temporary_directory.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(DocumentationPaths, FilesAreFoundInEverySpelling) {
    const temporary_directory dir{"lower.vol", "UPPER.VOL", "Mixed.Vol", "DISC.VOL;1", "disc2.vol;1", "SUB/PAGE.IMG"};
    const struct {
        const char *name, *path;
    } cases[] = {
        {"LOWER.VOL", "./lower.vol"},
        {"upper.vol", "./UPPER.VOL"},
        {"Mixed.Vol", "./Mixed.Vol"},
        {"mixed.vol", ""},
        {"disc.vol", "./DISC.VOL;1"},
        {"DISC2.VOL", "./disc2.vol;1"},
        {"sub/page.img", "./SUB/PAGE.IMG"},
        {"missing.vol", ""},
        {"", ""},
    };
    // mixed.vol does not find Mixed.Vol: a name is tried as given, in lower and in upper case, not
    // compared without case.
    for (const auto &[name, path] : cases)
        EXPECT_EQ(find_file_in_dir(".", name), path) << name;
    EXPECT_EQ(locate_file(".", "sub", "page.img"), "./SUB/PAGE.IMG");
    EXPECT_EQ(locate_file(".", "other", "page.img"), "");
}

TEST(DocumentationPaths, TheSpellingThatWasFoundLastIsTriedFirst) {
    const temporary_directory dir{"DISC.VOL;1", "both.vol", "BOTH.VOL;1"};
    find_file_in_dir(".", "both.vol");
    EXPECT_EQ(find_file_in_dir(".", "disc.vol"), "./DISC.VOL;1");
    // both.vol exists as asked, but the call before found upper case with a suffix, and that is
    // tried first.
    EXPECT_EQ(find_file_in_dir(".", "both.vol"), "./BOTH.VOL;1");
}

TEST(DocumentationPaths, OnlyTheNamesOfEntriesAreComparedWithAPattern) {
    const temporary_directory dir{"my_volumes.1/a.vol", "my_volumes.1/B.VOL;1", "my_volumes.1/notes.txt"};
    EXPECT_THAT(list_files_in_dir("my_volumes.1", "*.Vol"), ElementsAre("my_volumes.1/B.VOL;1", "my_volumes.1/a.vol"));
    // _v occurs in the name of the directory, not in those of its entries.
    EXPECT_EQ(list_files_in_dir("my_volumes.1", "_v").size(), 0u);
    EXPECT_EQ(list_files_in_dir("my_volumes.1", "").size(), 3u);
    EXPECT_EQ(list_files_in_dir("missing", "").size(), 0u);
}

TEST(DocumentationPaths, DirectoryCaseAndVersionSuffixDoNotMakeAnotherFile) {
    EXPECT_EQ(file_cmp("/a/VOLUME.VOL;1", "b/volume.vol"), 0);
    EXPECT_NE(file_cmp("/a/volume.vol", "/a/volume.ref"), 0);
}
