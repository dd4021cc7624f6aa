/*
 * Reads directories in two ways: entry by entry through an open record, and as a whole through a
 * scan with flags and filters. The helpers turn the resulting records into names that can be
 * compared. Several tests change a directory while it is being read or after it was read, because
 * an open reader must keep the names it began with while a new one must see the present state.
 */
#include "files/vzo/directory_listing.h"

#include "files/vzo/file_io.h"
#include "files/vzo/versions.h"
#include "support/captured_output.h"
#include "support/file_records.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::UnorderedElementsAre;

namespace {

// Reads on from the place that the record has reached and leaves it open; closing is up to the
// caller. Any code other than 0 ends the loop, so the end and an error look alike here.
std::vector<std::string> read_names(KovFile *dir) {
    std::vector<std::string> names;
    KovFile entry;
    while (vzo_read_dir(dir, &entry) == 0)
        names.push_back(full_name_of(entry));
    return names;
}

// Scans and returns the names in the order of the records, so that sorted scans can be compared
// element by element. The count starts at -1, which makes the loop do nothing if a failed scan
// leaves it unset.
std::vector<std::string> scanned(const KovFile &dir, int flags, const vzo_scan_filter *filter = nullptr) {
    int count = -1;
    KovFile **records = nullptr;
    EXPECT_EQ(vzo_scandir(&dir, flags, filter, &count, &records), 0);
    std::vector<std::string> names;
    for (int k = 0; k < count; k++)
        names.push_back(full_name_of(*records[k]));
    return names;
}

} // namespace

TEST(DirectoryListing, EntriesNameTheFiles) {
    // Spaces, "$" and brackets mean something to a shell or a pattern, but must come through as
    // plain characters of a name.
    temporary_directory dir{"s/part1.prt.3", "s/my file.txt", "s/$HOME", "s/[a]", "s/sub/", "s/.x"};
    write_file(("s/" + std::string(250, 'x')).c_str(), "");
    KovFile listed = file_record("s/");
    ASSERT_EQ(vzo_open_dir(&listed), 0);
    // A record that is open already is refused, and the refusal leaves the first reading intact,
    // as the next check shows.
    EXPECT_EQ(vzo_open_dir(&listed), VZO_E_CANT_OPEN);
    EXPECT_THAT(read_names(&listed), UnorderedElementsAre("s/part1.prt.3", "s/my file.txt", "s/$HOME", "s/[a]", "s/sub",
                                                          "s/.x", "s/" + std::string(250, 'x')));
    KovFile entry;
    // The helper has already met the end; asking again gives the same answer. Only after closing
    // does the code change to VZO_E_INACTIVE.
    EXPECT_EQ(vzo_read_dir(&listed, &entry), VZO_E_QUIT);
    EXPECT_EQ(vzo_close(&listed), 0);
    EXPECT_EQ(vzo_read_dir(&listed, &entry), VZO_E_INACTIVE);
}

TEST(DirectoryListing, RefusesWhatIsNoDirectoryHere) {
    temporary_directory dir{"a"};
    KovFile file = file_record("a"), absent = file_record("b/"), remote = file_record("some.where.invalid:/tmp/");
    // The record names a file, so it is refused before the question of whether a directory exists;
    // "b/" has the right form and fails with another code.
    EXPECT_EQ(vzo_open_dir(&file), VZO_E_NOT_VALID);
    EXPECT_EQ(vzo_open_dir(&absent), VZO_E_ERROR);
    EXPECT_EQ(vzo_open_dir(&remote), VZO_E_CANT_OPEN);
    EXPECT_EQ(vzo_open_dir(nullptr), VZO_E_NOT_VALID);
}

// Each reader goes on where it was, whatever others do in the same directory, and sees the names that it began with.
TEST(DirectoryListing, ARecordThatNamesSomethingElseNowIsStillClosed) {
    temporary_directory dir{"a.txt"};
    KovFile directory = file_record("./");
    EXPECT_EQ(vzo_open_dir(&directory), 0);
    // The entry is written over the directory's own record, which names a.txt from now on but is
    // still open as a directory. Reading lines from it has to fail, and closing it has to work.
    EXPECT_EQ(vzo_read_dir(&directory, &directory), 0);
    char line[10];
    EXPECT_EQ(vzo_fgets(&directory, sizeof line, nullptr, line), VZO_E_ERROR);
    EXPECT_EQ(vzo_close(&directory), 0);
}

TEST(DirectoryListing, ReadersDoNotDisturbEachOther) {
    temporary_directory dir{"s/a.prt.1", "s/b.prt.1", "s/c.prt.1"};
    KovFile first = file_record("s/"), second = first, entry;
    const KovFile part = file_record("s/a.prt");
    ASSERT_EQ(vzo_open_dir(&first), 0);
    int entries = 0, version;
    while (vzo_read_dir(&first, &entry) == 0) {
        // The new file appears after the first reader began, so that reader still ends after three
        // entries.
        write_file(("s/new" + std::to_string(entries++)).c_str(), "");
        // Looking up a version needs the same directory and must not move the first reader.
        EXPECT_EQ(vzo_get_file_vers(&part, vzo_highest_version, &version), 0);
        ASSERT_EQ(vzo_open_dir(&second), 0);
        // The counter was raised when the file was written, so in the first round the second
        // reader finds 3 + 1 = 4 names.
        EXPECT_EQ(read_names(&second).size(), 3u + entries);
        vzo_close(&second);
    }
    EXPECT_EQ(entries, 3);
    vzo_close(&first);
}

TEST(DirectoryListing, MoreDirectoriesThanAreKept) {
    temporary_directory dir;
    KovFile open = file_record("./"), other;
    write_file("a", "");
    ASSERT_EQ(vzo_open_dir(&open), 0);
    // Both rounds visit the same 200 directories. In the second one d0 holds the files "0" and
    // "1", so two names are expected; a listing remembered from the first round would show one.
    for (int round = 0; round < 2; round++)
        for (int k = 0; k < 200; k++) {
            const std::string name = "d" + std::to_string(k) + "/";
            std::filesystem::create_directory(name);
            write_file((name + std::to_string(round)).c_str(), "");
            other = file_record(name);
            ASSERT_EQ(vzo_open_dir(&other), 0);
            EXPECT_EQ(read_names(&other).size(), round + 1u);
            vzo_close(&other);
        }
    // Opened when the directory held only a, this reader has outlasted 400 other openings and
    // doesn't show the directories made since.
    EXPECT_THAT(read_names(&open), ElementsAre("a"));
    vzo_close(&open);
}

TEST(DirectoryListing, AnotherDirectoryOfTheSameNameIsNoticed) {
    temporary_directory dir{"s/a", "t/b"};
    EXPECT_THAT(scanned(file_record("s/"), vzo_scan_files), ElementsAre("s/a"));
    std::filesystem::rename("s", "u");
    std::filesystem::rename("t", "s");
    // The path is the same as in the first scan, but the directory behind it is the former t. An
    // answer remembered by path alone would still be s/a.
    EXPECT_THAT(scanned(file_record("s/"), vzo_scan_files), ElementsAre("s/b"));
}

TEST(DirectoryScan, SortsFilesBeforeDirectories) {
    temporary_directory dir{"b.prt.10", "b.prt.9", "a.txt", "A.txt", "aa/", "c/", "my file.txt.2", "x:y$z"};
    const KovFile here = file_record("./");
    // Files come before directories, and versions are ordered as numbers: 9 before 10, which a
    // comparison of characters would reverse.
    EXPECT_THAT(scanned(here, vzo_scan_files | vzo_scan_directories | vzo_scan_sorted),
                ElementsAre("A.txt", "a.txt", "b.prt.9", "b.prt.10", "my file.txt.2", "x:y$z", "aa/", "c/"));
    EXPECT_THAT(scanned(here, vzo_scan_directories | vzo_scan_sorted), ElementsAre("aa/", "c/"));
    EXPECT_THAT(printed_by([&] { scanned(here, vzo_scan_directories | vzo_scan_print); }),
                HasSubstr("\nA list of 2 entries from vzo_scandir():\n----------------------------------------\n"));
}

TEST(DirectoryScan, FiltersByPatternAndVersion) {
    temporary_directory dir{"a.prt.1", "a.prt.3", "a.prt.2", "b.PRT.1", "c.asm.1", "d.txt", "sub.prt/"};
    const char patterns[][vzo_pattern_room] = {"*.PRT", "d*"};
    // One flag belongs to each pattern. With a 1 for "*.PRT" the file b.PRT.1, whose extension is
    // in capitals, drops out, while d.txt still passes through the second pattern.
    const int any[] = {0, 0}, objects_only[] = {1, 0};
    // The version counts only for vzo_own_version: 2 picks a.prt.2, and 0 picks d.txt, which has
    // no number. The unknown rule 7 gives an empty list and no error. The directory sub.prt fits
    // the first pattern but is absent because only files are asked for.
    const struct {
        const int *flags;
        int rule, version;
        std::vector<std::string> names;
    } cases[] = {
        {any, vzo_highest_version, 0, {"a.prt.3", "b.prt.1", "d.txt"}},
        {any, vzo_every_version, 0, {"a.prt.1", "a.prt.2", "a.prt.3", "b.prt.1", "d.txt"}},
        {any, vzo_own_version, 2, {"a.prt.2"}},
        {any, vzo_own_version, 0, {"d.txt"}},
        {objects_only, vzo_highest_version, 0, {"a.prt.3", "d.txt"}},
        {any, 7, 0, {}},
    };
    for (const auto &[flags, rule, version, names] : cases) {
        const vzo_scan_filter filter = {patterns, flags, 2, rule, version};
        EXPECT_EQ(scanned(file_record("./"), vzo_scan_files | vzo_scan_sorted, &filter), names) << rule;
    }
}

TEST(DirectoryScan, PatternsIgnoreCase) {
    temporary_directory dir{"B.TXT", "c.txt", "d.Txt.3", "e.log"};
    const char patterns[][2][vzo_pattern_room] = {{"*.txt"}, {"*.TXT"}, {"*.Txt"}};
    for (const auto &pattern : patterns) {
        // Without flags, the case of neither the pattern nor the file name matters, and the names
        // come back spelled as on disk.
        const vzo_scan_filter filter = {pattern, nullptr, 1, vzo_every_version, 0};
        EXPECT_THAT(scanned(file_record("./"), vzo_scan_files | vzo_scan_sorted, &filter),
                    ElementsAre("B.TXT", "c.txt", "d.Txt.3"));
    }
}

TEST(DirectoryScan, GoesDownFromItsOwnRecords) {
    temporary_directory dir{"a/b/c"};
    const KovFile here = file_record("./");
    int count;
    KovFile **records;
    ASSERT_EQ(vzo_scandir(&here, vzo_scan_directories, nullptr, &count, &records), 0);
    // The starting record comes from the first scan, and the same variables receive the new
    // result. Afterwards records[0] stands for a/b/, no longer for a/.
    ASSERT_EQ(vzo_scandir(records[0], vzo_scan_directories, nullptr, &count, &records), 0);
    ASSERT_EQ(count, 1);
    EXPECT_THAT(scanned(*records[0], vzo_scan_files), ElementsAre("a/b/c"));
    // The count is required; without it the call is refused before anything is scanned.
    EXPECT_EQ(vzo_scandir(&here, 0, nullptr, nullptr, &records), VZO_E_INVALID_INPUT);
    const KovFile absent = file_record("x/");
    EXPECT_EQ(vzo_scandir(&absent, 0, nullptr, &count, &records), VZO_E_CANT_OPEN);
}
