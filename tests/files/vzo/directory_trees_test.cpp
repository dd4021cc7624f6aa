/*
 * Makes, deletes and moves directories through file records and then compares the codes and the
 * names left on disk. Two helpers wrap the calls so that a test can pass plain names. Moves are
 * tried within one file system, where a rename is enough, and to another, where the tree has to be
 * copied and the original deleted. Failures matter as much as successes: a refused operation has
 * to leave the tree whole.
 */
#include "files/vzo/directory_trees.h"

#include "files/vzo/directory_listing.h"
#include "files/vzo/file_io.h"
#include "support/file_records.h"
#include "support/ordinary_user.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <sys/stat.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A directory of its own on another file system than that of temporary_directory; its name is empty when there is none.
class other_file_system {
public:
    // Compares device numbers with the current directory, so the temporary directory has to be
    // made first. If both are on the same device or mkdtemp fails, the path stays empty and the
    // test is skipped.
    other_file_system() {
        struct stat here, there;
        char name[] = "/dev/shm/test.XXXXXX";
        if (stat(".", &here) == 0 && stat("/dev/shm", &there) == 0 && here.st_dev != there.st_dev && mkdtemp(name))
            path = name;
    }
    ~other_file_system() {
        // An empty path means that no directory was made, so there is nothing to remove.
        if (!path.empty()) remove_tree(path);
    }
    std::string path;
};

int delete_directory_of(const char *name, bool recursive, bool force) {
    const KovFile dir = file_record(name);
    return vzo_delete_dir(&dir, recursive, force);
}

// The records live only for the call; a test that needs their state after a move has to call
// vzo_move_dir itself.
int move(const std::string &from, const std::string &to) {
    KovFile source = file_record(from), target = file_record(to);
    return vzo_move_dir(&source, &target);
}

} // namespace

TEST(DirectoryTrees, AreMadeWithTheirParents) {
    temporary_directory dir{"file"};
    // The cases build on one another: a/b/c/ is made by the first and already exists for the
    // second. A name without a final slash isn't taken for a directory, and a file can't serve as
    // a parent.
    const struct {
        const char *name;
        int code;
    } cases[] = {
        {"a/b/c/", VZO_E_NO_ERROR}, {"a/b/c/", VZO_E_EXIST},       {"a/b/../d/", VZO_E_NO_ERROR},
        {"file/x/", VZO_E_ERROR},   {"file", VZO_E_INVALID_INPUT}, {"some.where.invalid:/tmp/x/", VZO_E_NOT_ALLOWED},
    };
    for (const auto &[name, code] : cases) {
        const KovFile made = file_record(name);
        EXPECT_EQ(vzo_make_dir(&made), code) << name;
    }
    EXPECT_THAT(names_in(), ElementsAre("a/", "a/b/", "a/b/c/", "a/d/", "file"));
}

TEST(DirectoryTrees, ArePermittedToBeMadeOnlyWhereItIsAllowed) {
    temporary_directory dir;
    // The superuser could write into a directory of mode 0555, and the refusal below would not
    // come.
    const ordinary_user user;
    std::filesystem::create_directory("closed");
    chmod("closed", 0555);
    const KovFile made = file_record("closed/x/");
    EXPECT_EQ(vzo_make_dir(&made), VZO_E_NO_ACCESS);
}

TEST(DirectoryTrees, AreDeletedWithoutWhatTheirLinksLeadTo) {
    temporary_directory dir{"t/sub/PAGE1.PRT", "t/my file", "outside/precious", "empty/"};
    std::filesystem::create_directory_symlink("../outside", "t/link");
    std::filesystem::create_directory_symlink("outside", "link");
    // Without the recursive flag only an empty directory goes.
    EXPECT_EQ(delete_directory_of("t/", false, false), VZO_E_ERROR);
    EXPECT_EQ(delete_directory_of("empty/", false, false), 0);
    EXPECT_EQ(delete_directory_of("t/", true, false), 0);
    // Even with a final slash and both flags, the link itself is removed and its target stays.
    EXPECT_EQ(delete_directory_of("link/", true, true), 0);
    // The tree is already gone, and force doesn't turn that into a success.
    EXPECT_EQ(delete_directory_of("t/", true, true), VZO_E_NO_ACCESS);
    EXPECT_EQ(delete_directory_of("some.where.invalid:/tmp/", true, true), VZO_E_NOT_ALLOWED);
    EXPECT_THAT(names_in(), ElementsAre("outside/", "outside/precious"));
}

TEST(DirectoryTrees, ProtectedOnesAreDeletedByForceOnly) {
    temporary_directory dir;
    const ordinary_user user;
    std::filesystem::create_directories("t/closed");
    for (const char *name : {"t/a", "t/closed/b"})
        write_file(name, "");
    chmod("t/closed/b", 0444);
    // Removing b takes write permission on the directory that holds it, so it is this mode that
    // protects the file.
    chmod("t/closed", 0555);
    EXPECT_EQ(delete_directory_of("t/", true, false), VZO_E_NO_ACCESS);
    // The file a could have been deleted, yet it is still there: the refusal comes before the
    // first deletion.
    EXPECT_THAT(names_in("t"), ElementsAre("a", "closed/", "closed/b"));
    EXPECT_EQ(delete_directory_of("t/", true, true), 0);
    EXPECT_THAT(names_in(), IsEmpty());
}

TEST(DirectoryTrees, MoveToANameOrIntoADirectory) {
    temporary_directory dir{"a/x", "b/y", "into/"};
    EXPECT_EQ(move("a/", "c/"), 0);
    // The target exists, so b moves into it and keeps its name; c/ above didn't exist and became
    // the new name.
    EXPECT_EQ(move("b/", "into/"), 0);
    EXPECT_EQ(move("b/", "d/"), VZO_E_NOT_FOUND);
    EXPECT_EQ(move("c/", "c/"), VZO_E_ERROR);
    std::filesystem::create_directories("into/c");
    // The place inside the target, into/c, is taken. It isn't merged or replaced even though it is
    // empty, and the source stays.
    EXPECT_EQ(move("c/", "into/"), VZO_E_EXIST);
    EXPECT_THAT(names_in(), ElementsAre("c/", "c/x", "into/", "into/b/", "into/b/y", "into/c/"));
}

TEST(DirectoryTrees, TheCurrentOneCanGoToo) {
    temporary_directory dir{"a/b/"};
    std::filesystem::current_path("a/b");
    // The process stays in the directory while its path changes from a/b to c, so "./" in the next
    // call means c.
    EXPECT_EQ(move("./", "../../c/"), 0);
    EXPECT_EQ(delete_directory_of("./", false, false), 0);
    // The current directory has been deleted, so a relative path would lead nowhere; the listing
    // starts from the full path.
    EXPECT_THAT(names_in(dir.path), ElementsAre("a/"));
}

TEST(DirectoryTrees, AnOpenOneStaysOpenUnderItsNewName) {
    temporary_directory dir{"a/x"};
    KovFile from = file_record("a/"), to = file_record("b/"), entry;
    ASSERT_EQ(vzo_open_dir(&from), 0);
    // The open state passes from the source record to the target record. Reading goes on through
    // the latter, and the entries carry the new path; only that record is closed.
    ASSERT_EQ(vzo_move_dir(&from, &to), 0);
    EXPECT_EQ(from.is_open, 0);
    ASSERT_EQ(vzo_read_dir(&to, &entry), 0);
    EXPECT_EQ(full_name_of(entry), "b/x");
    EXPECT_EQ(vzo_close(&to), 0);
}

TEST(DirectoryTrees, MoveToAnotherFileSystem) {
    temporary_directory dir{"t/a", "t/sub/b", "outside/precious"};
    const other_file_system other;
    if (other.path.empty()) GTEST_SKIP() << "there is no other file system";
    std::filesystem::create_directory_symlink("../outside", "t/link");
    // The read-only directory has to be filled in the copy and emptied in the original, both of
    // which need write permission for a while.
    chmod("t/sub", 0555);
    EXPECT_EQ(move("t/", other.path + "/"), 0);
    EXPECT_THAT(names_in(), ElementsAre("outside/", "outside/precious"));
    // "t/link" without a slash shows that the link was copied as a link and not as the directory
    // it leads to.
    EXPECT_THAT(names_in(other.path), ElementsAre("t/", "t/a", "t/link", "t/sub/", "t/sub/b"));
    EXPECT_EQ(read_file((other.path + "/t/sub/b").c_str()), "t/sub/b");
}

// What can't be deleted afterwards is not even copied.
TEST(DirectoryTrees, AFailedMoveLeavesEverything) {
    temporary_directory dir;
    const ordinary_user user;
    const other_file_system other;
    if (other.path.empty()) GTEST_SKIP() << "there is no other file system";
    std::filesystem::create_directories("closed/t");
    write_file("closed/t/a", "a");
    // The tree can still be read and copied, but its entry can't be taken out of its parent, so
    // the move could never be completed.
    chmod("closed", 0555);
    EXPECT_EQ(move("closed/t/", other.path + "/t/"), VZO_E_NO_ACCESS);
    EXPECT_THAT(names_in(), ElementsAre("closed/", "closed/t/", "closed/t/a"));
    EXPECT_THAT(names_in(other.path), IsEmpty());
}
