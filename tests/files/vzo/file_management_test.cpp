/*
 * Checks the calls that ask about, rename, delete, copy and move files against real files on disk.
 * A temporary_directory comes first in a test, because the relative names of the records, and the
 * lookup that tells a directory such as "sub" from a file, depend on it. Its files hold their own
 * names as contents, so reading one back shows which file a copy came from. Results are then
 * judged by the returned code, by the names left on disk and by the name the record holds
 * afterwards, since several calls rewrite the record they are given.
 */
#include "files/vzo/file_management.h"

#include "files/vzo/file_io.h"
#include "files/vzo/path_arithmetic.h"
#include "support/file_records.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <fcntl.h>
#include <sys/stat.h>

using testing::ElementsAre;
using testing::IsEmpty;

// The modification time of a directory changes when an entry is created or removed in it, so an
// access check that tried a probe file would show up here even if it cleaned up. The existing
// write.acc names must survive as well.
TEST(FileManagement, AskingADirectoryLeavesNoTrace) {
    const temporary_directory here = {"sub/write.acc", "sub/write.acc.937", "locked/"};
    // utimensat takes the access time first and the modification time second, so st_mtim must
    // still read 2000 s and 7 ns. The times are set after the entries exist, since creating those
    // would change them.
    const timespec old[2] = {{1000, 5}, {2000, 7}};
    utimensat(AT_FDCWD, "sub", old, 0);
    const KovFile sub = file_record("sub"), file = file_record("sub/write.acc"), missing = file_record("none/");
    EXPECT_EQ(vzo_access(&sub, W_OK), 1);
    EXPECT_THAT(names_in("sub"), ElementsAre("write.acc", "write.acc.937"));
    struct stat status;
    stat("sub", &status);
    EXPECT_EQ(status.st_mtim.tv_sec, 2000);
    EXPECT_EQ(status.st_mtim.tv_nsec, 7);

    EXPECT_EQ(vzo_access(&file, R_OK), 1);
    // The trailing slash makes this a record of a directory that does not exist. It gives 0 just
    // as a null record does, so 0 does not tell a caller why access failed.
    EXPECT_EQ(vzo_access(&missing, W_OK), 0);
    EXPECT_EQ(vzo_access(&missing, F_OK), 0);
    EXPECT_EQ(vzo_access(nullptr, F_OK), 0);
}

TEST(FileManagement, TellsAboutFiles) {
    const temporary_directory here = {"a.txt"};
    // 86400 seconds after the epoch is 2 January 1970 in UTC, hence the day 2 expected below.
    const timespec times[2] = {{0, 0}, {86400, 0}};
    utimensat(AT_FDCWD, "a.txt", times, 0);
    const KovFile file = file_record("a.txt"), missing = file_record("b.txt");
    std::int64_t size;
    int mode;
    ptime modified;
    EXPECT_EQ(vzo_get_file_size(&file, &size), 0);
    // The contents are the name "a.txt", which is five bytes.
    EXPECT_EQ(size, 5);
    EXPECT_EQ(vzo_chmod(&file, 0640), 0);
    EXPECT_EQ(vzo_get_mode(&file, &mode), 0);
    // The mask leaves the permission bits, so other bits in the mode do not disturb the
    // comparison.
    EXPECT_EQ(mode & 0777, 0640);
    EXPECT_EQ(vzo_get_file_time(&file, nullptr, &modified, nullptr), 0);
    EXPECT_EQ(modified.day, 2);

    char uid[16], gid[16], small[2];
    EXPECT_EQ(vzo_get_owners(&file, uid, gid, nullptr), 0);
    EXPECT_EQ(uid, std::to_string(getuid()));
    // Giving a file the owners it already has needs no privileges, so this works for an ordinary
    // user.
    EXPECT_EQ(vzo_chown(&file, uid, gid), 0);
    EXPECT_EQ(vzo_chown(&file, "", gid), VZO_E_INVALID_INPUT);
    // Two characters hold one letter and the terminating null. A text that does not fit is an
    // error and is not cut.
    EXPECT_EQ(vzo_get_owners(&file, nullptr, nullptr, small), VZO_E_INVALID_NAME);

    // The path is that of the local a.txt, but the host is another one. A call that ignored the
    // host would report the wrong size, or take all permissions from the local file.
    const KovFile namesake = file_record("no-such-host.invalid:" + here.path.string() + "/a.txt");
    EXPECT_EQ(vzo_get_file_size(&namesake, &size), VZO_E_NOT_ALLOWED) << "the file here is another one";
    EXPECT_EQ(vzo_chmod(&namesake, 0), VZO_E_NOT_ALLOWED);

    // The code for a missing file depends on the call: asking for the size gives VZO_E_NO_ACCESS,
    // the other two give VZO_E_ERROR.
    EXPECT_EQ(vzo_get_file_size(&missing, &size), VZO_E_NO_ACCESS);
    EXPECT_EQ(vzo_get_file_time(&missing, nullptr, &modified, nullptr), VZO_E_ERROR);
    EXPECT_EQ(vzo_chmod(&missing, 0640), VZO_E_ERROR);
}

// Neither no nor no/such exists, so the answer must come from the closest parent that does, here
// the temporary directory. This lets a caller ask before it creates the directories.
TEST(FileManagement, FreeSpaceIsThatOfTheNearestDirectory) {
    const temporary_directory here;
    const KovFile file = file_record("no/such/a.txt"), remote = file_record("no-such-host.invalid:/a.txt");
    std::int64_t bytes = 0, blocks, size;
    EXPECT_EQ(vzo_get_avail_space(&file, &bytes), 0);
    EXPECT_GT(bytes, 0);
    EXPECT_EQ(vzo_get_avail_blocks(&file, &blocks, &size), 0);
    EXPECT_GT(blocks * size, 0);
    EXPECT_EQ(vzo_get_avail_space(&remote, &bytes), VZO_E_NOT_ALLOWED);
    // The earlier call left a positive count in bytes. A refused call overwrites it with -1, so an
    // old answer cannot pass for a new one.
    EXPECT_EQ(bytes, -1);
    EXPECT_EQ(vzo_get_avail_space(nullptr, &bytes), VZO_E_NOT_VALID);
}

// All cases start from the same four files and a record of a.prt.2. The own version keeps its
// number and becomes b.prt.2; the highest is a.prt.7, whatever the record says; a new version goes
// one above the highest b.prt, so 4 leads to 5; every version moves 1, 2 and 7 with their numbers.
// The extension is kept, as the new name "b" has none.
TEST(FileManagement, RenamesTheVersionsAskedFor) {
    const struct {
        int mode;
        const char *renamed, *record;
    } cases[] = {
        {vzo_own_version, "a.prt.1 a.prt.7 b.prt.2 b.prt.4", "b.prt.2"},
        {vzo_highest_version, "a.prt.1 a.prt.2 b.prt.4 b.prt.7", "b.prt.7"},
        {vzo_new_version, "a.prt.1 a.prt.7 b.prt.4 b.prt.5", "b.prt.5"},
        {vzo_every_version, "b.prt.1 b.prt.2 b.prt.4 b.prt.7", "b.prt.2"},
    };
    for (const auto &[mode, renamed, record] : cases) {
        // Built anew in each round, because the rename of the round before has changed the files.
        const temporary_directory here = {"a.prt.1", "a.prt.2", "a.prt.7", "b.prt.4"};
        KovFile file = file_record("a.prt.2");
        EXPECT_EQ(vzo_rename_file(&file, "b", mode), 0);
        std::string names;
        for (const std::string &name : names_in())
            names += (names.empty() ? "" : " ") + name;
        EXPECT_EQ(names, renamed) << "mode " << mode;
        // The record follows the file it stands for. After renaming every version it still has
        // version 2, the one it named before.
        EXPECT_EQ(full_name_of(file), record);
    }
}

TEST(FileManagement, AFileThatIsNotRenamedKeepsItsName) {
    const temporary_directory here = {"a.prt.1"};
    KovFile file = file_record("a.prt.1"), missing = file_record("c.prt.1");
    // A blank, or a length of 32 characters, makes the name unfit for this file, and nothing is
    // renamed.
    EXPECT_EQ(vzo_rename_file(&file, "b c", vzo_own_version), VZO_E_INVALID_NAME);
    EXPECT_EQ(vzo_rename_file(&file, std::string(32, 'x').c_str(), vzo_own_version), VZO_E_INVALID_NAME);
    EXPECT_EQ(vzo_rename_file(&file, "b", 4), VZO_E_INVALID_INPUT);
    // A missing own version gives VZO_E_ERROR, while the modes that have to pick among the
    // versions present give VZO_E_NOT_FOUND when there are none.
    EXPECT_EQ(vzo_rename_file(&missing, "a", vzo_own_version), VZO_E_ERROR);
    EXPECT_EQ(vzo_rename_file(&missing, "a", vzo_highest_version), VZO_E_NOT_FOUND);
    EXPECT_EQ(vzo_rename_file(&missing, "a", vzo_every_version), VZO_E_NOT_FOUND);
    // The record changes with a successful rename; after these failures it must still name
    // c.prt.1.
    EXPECT_EQ(full_name_of(missing), "c.prt.1");
    EXPECT_EQ(read_file("a.prt.1"), "a.prt.1");
}

TEST(FileManagement, DeletesTheVersionsAskedFor) {
    const temporary_directory here = {"a.prt", "a.prt.1", "a.prt.2", "a.prt.7", "b.prt.1"};
    KovFile file = file_record("a.prt.1");
    EXPECT_EQ(vzo_delete_file(&file, vzo_own_version), 0);
    // Deleting leaves the record as it was, so it still names a.prt.1, which is now gone.
    EXPECT_EQ(vzo_delete_file(&file, vzo_own_version), VZO_E_ERROR);
    // Picks a.prt.7 by looking at the files, although the record says version 1.
    EXPECT_EQ(vzo_delete_file(&file, vzo_highest_version), 0);
    EXPECT_THAT(names_in(), ElementsAre("a.prt", "a.prt.2", "b.prt.1"));
    // The file without a version counts as one of the versions, so a.prt goes together with
    // a.prt.2, while b.prt.1 stays.
    EXPECT_EQ(vzo_delete_file(&file, vzo_every_version), 0);
    EXPECT_THAT(names_in(), ElementsAre("b.prt.1"));
    EXPECT_EQ(vzo_delete_file(&file, vzo_highest_version), VZO_E_NOT_FOUND);
    // A new version does not exist yet, so there is nothing this mode could delete.
    EXPECT_EQ(vzo_delete_file(&file, vzo_new_version), VZO_E_INVALID_INPUT);

    KovFile open = file_record("b.prt.1"), directory = file_record(".");
    ASSERT_EQ(vzo_fopen(&open, vzo_own_version, "r"), 0);
    // An open record has to be closed before its file can be deleted.
    EXPECT_EQ(vzo_delete_file(&open, vzo_own_version), VZO_E_NOT_ALLOWED);
    EXPECT_EQ(vzo_close(&open), 0);
    EXPECT_EQ(vzo_delete_file(&directory, vzo_own_version), VZO_E_NOT_VALID);
}

TEST(FileManagement, FilesAreFoundInAnyCase) {
    // The three spellings of a.txt count as versions of one file: the highest is A.txt.3, although
    // its extension is written differently from that of versions 1 and 2.
    const temporary_directory here = {"A.TXT.1", "A.TXT.2", "A.txt.3", "B.TXT.5"};
    KovFile a = file_record("a.txt"), b = file_record("b.txt"), copy = file_record("copy.txt");
    EXPECT_EQ(vzo_copy_file(&b, vzo_highest_version, &copy, vzo_own_version), 0);
    EXPECT_EQ(read_file("copy.txt"), "B.TXT.5");
    EXPECT_EQ(vzo_rename_file(&b, "c", vzo_highest_version), 0);
    EXPECT_EQ(vzo_delete_file(&a, vzo_highest_version), 0);
    // The renamed file is c.TXT.5: the new name is taken as given, while extension and version
    // keep their spelling from the disk.
    EXPECT_THAT(names_in(), ElementsAre("A.TXT.1", "A.TXT.2", "c.TXT.5", "copy.txt"));
    EXPECT_EQ(vzo_delete_file(&a, vzo_every_version), 0);
    EXPECT_THAT(names_in(), ElementsAre("c.TXT.5", "copy.txt"));
}

// The first mode picks the version to read, the second the version to write. For a target
// sub/a.prt whose highest version is 3, vzo_new_version writes 4 and vzo_highest_version
// overwrites 3; without any version yet, a new one is 1. A target that is a directory takes name
// and extension from the source, and with vzo_own_version its number too.
TEST(FileManagement, CopiesToVersionsAndIntoDirectories) {
    const struct {
        const char *from;
        int from_mode;
        const char *to;
        int to_mode;
        const char *copy, *contents;
    } cases[] = {
        {"a.prt.1", vzo_own_version, "new.prt.9", vzo_own_version, "new.prt.9", "a.prt.1"},
        {"a.prt.1", vzo_highest_version, "new.prt", vzo_new_version, "new.prt.1", "a.prt.3"},
        {"a.prt.1", vzo_own_version, "sub/a.prt", vzo_highest_version, "sub/a.prt.3", "a.prt.1"},
        {"a.prt.1", vzo_own_version, "sub", vzo_new_version, "sub/a.prt.4", "a.prt.1"},
        {"a.prt.1", vzo_own_version, "sub", vzo_highest_version, "sub/a.prt.3", "a.prt.1"},
        {"a.prt.1", vzo_own_version, "sub", vzo_own_version, "sub/a.prt.1", "a.prt.1"},
    };
    for (const auto &[from, from_mode, to, to_mode, copy, contents] : cases) {
        const temporary_directory here = {"a.prt.1", "a.prt.3", "sub/a.prt.3"};
        // A file about to be overwritten is not counted, so that one more name is right in both
        // cases. Writing sub/a.prt.3 gives 4 - 1 = 3 names before and 4 after; writing new.prt.9
        // gives 4 before and 5 after.
        const std::size_t old_count = names_in().size() - std::filesystem::exists(copy);
        KovFile source = file_record(from), target = file_record(to);
        EXPECT_EQ(vzo_copy_file(&source, from_mode, &target, to_mode), 0) << to;
        // The target record ends up naming the copy, even if it named a directory before.
        EXPECT_EQ(full_name_of(target), copy);
        EXPECT_EQ(read_file(copy), contents) << copy;
        EXPECT_EQ(names_in().size(), old_count + 1) << "only the copy is new";
    }
}

TEST(FileManagement, ACopyThatFailsChangesNothing) {
    const temporary_directory here = {"a.txt", "sub/"};
    KovFile file = file_record("a.txt"), same = file_record("sub/../a.txt"), missing = file_record("b.txt"),
            sub = file_record("sub"), nowhere = file_record("none/a.txt");
    // Both records lead to one file by different paths. Opening it for writing would empty it
    // before it was read, so the contents are checked too.
    EXPECT_EQ(vzo_copy_file(&file, vzo_own_version, &same, vzo_own_version), VZO_E_EXIST);
    EXPECT_EQ(read_file("a.txt"), "a.txt");
    EXPECT_EQ(vzo_copy_file(&missing, vzo_own_version, &sub, vzo_own_version), VZO_E_NOT_FOUND);
    EXPECT_EQ(vzo_copy_file(&missing, vzo_highest_version, &sub, vzo_own_version), VZO_E_NOT_FOUND);
    // Overwriting the highest version needs one to be there; this mode does not create the first.
    EXPECT_EQ(vzo_copy_file(&file, vzo_own_version, &missing, vzo_highest_version), VZO_E_NOT_FOUND);
    // The directory none is not created for the sake of the copy.
    EXPECT_EQ(vzo_copy_file(&file, vzo_own_version, &nowhere, vzo_own_version), VZO_E_ERROR);
    EXPECT_EQ(vzo_copy_file(&sub, vzo_own_version, &missing, vzo_own_version), VZO_E_NOT_VALID);
    EXPECT_EQ(vzo_copy_file(&file, vzo_new_version, &missing, vzo_own_version), VZO_E_NOT_VALID);
    // Failed copies must not have turned the target record into that of a file.
    EXPECT_EQ(vzo_get_obj_type(&sub), vzo_directory);

    ASSERT_EQ(vzo_fopen(&file, vzo_own_version, "r"), 0);
    // An open record is refused on either side, as source and as target.
    EXPECT_EQ(vzo_copy_file(&file, vzo_own_version, &missing, vzo_own_version), VZO_E_NOT_ALLOWED);
    EXPECT_EQ(vzo_copy_file(&missing, vzo_own_version, &file, vzo_own_version), VZO_E_NOT_ALLOWED);
    EXPECT_EQ(vzo_close(&file), 0);
    EXPECT_THAT(names_in(), ElementsAre("a.txt", "sub/"));
}

TEST(FileManagement, AMovedFileStaysOpen) {
    const temporary_directory here = {"a.txt", "sub/"};
    KovFile file = file_record("a.txt"), sub = file_record("sub");
    ASSERT_EQ(vzo_fopen(&file, vzo_own_version, "r"), 0);
    // The open stream goes over to the target record along with the file. From here on sub is the
    // one to read from and to close, and file counts as closed.
    EXPECT_EQ(vzo_move_file(&file, &sub), 0);
    EXPECT_THAT(names_in(), ElementsAre("sub/", "sub/a.txt"));
    EXPECT_FALSE(vzo_file_is_open(&file));
    char line[16];
    EXPECT_EQ(vzo_fgets(&sub, sizeof line, nullptr, line), 0);
    EXPECT_STREQ(line, "a.txt");
    EXPECT_EQ(vzo_close(&sub), 0);
    // The old record still names a.txt, which is no longer there.
    EXPECT_EQ(vzo_move_file(&file, &sub), VZO_E_NOT_FOUND);
}

// /dev/shm is a file system of its own, to which nothing can be renamed.
TEST(FileManagement, MovesToAnotherFileSystem) {
    const temporary_directory here = {"a.txt"};
    // The process number keeps test runs at the same time from meeting in this shared directory.
    const std::string name = "/dev/shm/test" + std::to_string(getpid()) + ".txt";
    KovFile file = file_record("a.txt"), target = file_record(name);
    // A move between file systems has to create a new file, so the permissions do not come along
    // by themselves.
    chmod("a.txt", 0600);
    if (vzo_move_file(&file, &target) != 0) GTEST_SKIP() << "no such file system here";
    EXPECT_EQ(mode_of(name.c_str()), 0600);
    EXPECT_EQ(read_file(name.c_str()), "a.txt");
    EXPECT_THAT(names_in(), IsEmpty());
    // The file lies outside the temporary directory and has to be removed by hand.
    unlink(name.c_str());
}

// A program of ours stands in for scp and writes down what it is told.
TEST(FileManagement, OtherHostsAreReachedThroughScp) {
    const temporary_directory here = {"it's $5:0.txt"};
    // Writes its arguments to told, one to a line, and exits with the number found in the file
    // status, so the test can choose between success and failure.
    write_file("scp", "#!/bin/sh\nfor word; do echo \"$word\"; done > told\necho noise\nexit $(cat status)\n");
    chmod("scp", 0755);
    write_file("status", "0");
    const std::string path = std::getenv("PATH");
    // The first directory in PATH wins, so this script is found before a real scp.
    setenv("PATH", (here.path.string() + ":" + path).c_str(), 1);

    KovFile file = file_record("it's $5:0.txt"), remote = file_record("no-such-host.invalid:/u/x.txt");
    EXPECT_EQ(vzo_copy_file(&file, vzo_own_version, &remote, vzo_own_version), 0);
    // The quote, blank and dollar sign arrive unchanged as one argument. The leading ./ matters
    // because scp takes what stands before a colon for a host unless a slash comes first; -- ends
    // the options, and -B keeps scp from asking for a password.
    EXPECT_EQ(read_file("told"), "-B\n-q\n--\n./it's $5:0.txt\nno-such-host.invalid:/u/x.txt\n");
    EXPECT_EQ(vzo_copy_file(&file, vzo_own_version, &remote, vzo_new_version), VZO_E_NOT_ALLOWED);
    write_file("status", "1");
    EXPECT_EQ(vzo_copy_file(&remote, vzo_own_version, &file, vzo_own_version), VZO_E_ERROR);
    EXPECT_EQ(vzo_move_file(&file, &remote), VZO_E_ERROR);
    // The source may be deleted after the copy has succeeded, not before.
    EXPECT_EQ(read_file("it's $5:0.txt"), "it's $5:0.txt") << "a failed move keeps the file";
    // The environment belongs to the whole process, so later tests would otherwise find the
    // script's directory in PATH.
    setenv("PATH", path.c_str(), 1);
}
