/*
 * Lists, makes, renames, copies and removes real files and directories below a temporary
 * directory. After most changes the complete set of names is compared, so that losses elsewhere
 * would show as well. Several calls take a last argument that lets them change permissions while
 * they work, and these are tested as an ordinary user. Refused replacements must leave both source
 * and target untouched.
 */
#include "files/vzu/vzu_directories.h"

#include "base/pointer_lists.h"
#include "base/string_lists.h"
#include "files/vzu/vzu_permissions.h"
#include "support/ordinary_user.h"
#include "support/temporary_directory.h"

#include <gtest/gtest.h>

using names = std::vector<std::string>;

TEST(VzuDirectories, NamesAreListedByPattern) {
    const temporary_directory directory{"a.txt", "b.txt", "c.dat"};
    char **found = nullptr;
    EXPECT_EQ(vzu_expand_pattern(".", "*.txt", &found), vzu_success);
    // The order of a directory listing is not fixed, so it is sorted before the comparison.
    xtext_sort(found);
    EXPECT_EQ(names(found, found + xar_count_func(&found)), (names{"a.txt", "b.txt"}));
    xar_pblock_free(&found);
    EXPECT_EQ(vzu_expand_pattern(".", nullptr, &found), vzu_success);
    EXPECT_EQ(xar_count_func(&found), 3);
    xar_pblock_free(&found);
    // The pointer is null after a failure, so there is no list to free.
    EXPECT_EQ(vzu_expand_pattern("missing", "", &found), vzu_not_found);
    EXPECT_EQ(found, nullptr);
}

TEST(VzuDirectories, MissingParentsAreMadeToo) {
    const temporary_directory directory{"file"};
    // The second argument asks for missing parents. Without it, "a/b/c" fails because "a" is not
    // there.
    EXPECT_EQ(vzu_mkdir_ext("a/b/c", 0, 0), vzu_not_found);
    EXPECT_EQ(vzu_mkdir_ext("a/b|c/", 1, 0), vzu_success);
    // A directory that already exists is a success, but a file in its place is not, whether at the
    // end of the path or on the way.
    EXPECT_EQ(vzu_mkdir_ext("a/b/c", 1, 0), vzu_success);
    EXPECT_EQ(vzu_mkdir_ext("file", 1, 0), vzu_not_a_directory);
    EXPECT_EQ(vzu_mkdir_ext("file/x", 1, 0), vzu_not_a_directory);
    EXPECT_EQ(names_in(), (names{"a/", "a/b/", "a/b/c/", "file"}));
}

TEST(VzuDirectories, ATreeIsRemovedButNothingOutsideOfIt) {
    const temporary_directory directory{"tree/sub/a.txt", "tree/b.txt", "outside/c.txt"};
    std::filesystem::create_symlink("../outside", "tree/link");
    std::filesystem::create_symlink("outside", "link");
    // Without the second argument a directory that still has entries is refused. With it the tree
    // goes, and a tree that is already gone is a success too.
    EXPECT_NE(vzu_rmdir_ext("tree", 0, 0), vzu_success);
    EXPECT_EQ(vzu_rmdir_ext("tree", 1, 0), vzu_success);
    EXPECT_EQ(vzu_rmdir_ext("tree", 1, 0), vzu_success);
    // A link to a directory is not followed, or the content of "outside" would be deleted through
    // it.
    EXPECT_EQ(vzu_rmdir_ext("link", 1, 0), vzu_not_a_directory);
    EXPECT_EQ(vzu_rmdir_ext("outside/c.txt", 1, 0), vzu_not_a_directory);
    EXPECT_NE(vzu_rmdir_ext(std::string(300, 'x').c_str(), 1, 0), vzu_success); // says nothing about that path
    EXPECT_EQ(vzu_rmfile_ext("link", 0), vzu_success);
    EXPECT_EQ(vzu_rmfile_ext("link", 0), vzu_success);
    EXPECT_EQ(names_in(), (names{"outside/", "outside/c.txt"}));
}

TEST(VzuDirectories, NothingIsLostWhenSomethingIsReplaced) {
    const temporary_directory directory{"new/a.txt", "old/b.txt", "old/sub/c.txt", "file"};
    const names before = names_in();
    EXPECT_EQ(vzu_rename("new", "old"), vzu_exists);
    EXPECT_EQ(vzu_rename_ext("missing", "old", 0, 0), vzu_not_found);
    // Both names mean the same directory. Deleting the target to make room would delete the source
    // with it.
    EXPECT_EQ(vzu_rename_ext("old", "./old", 0, 0), vzu_success);
    // A directory can't move into itself, nor can it replace its own parent, which would have to
    // be deleted first together with the source.
    EXPECT_NE(vzu_rename_ext("old", "old/sub/x", 0, 0), vzu_success);
    EXPECT_NE(vzu_rename_ext("old/sub", "old", 0, 0), vzu_success);
    EXPECT_EQ(names_in(), before);
    // The target is replaced and not merged: b.txt and sub are gone, and only a.txt from "new" is
    // left.
    EXPECT_EQ(vzu_rename_ext("new", "old", 0, 0), vzu_success);
    EXPECT_EQ(names_in(), (names{"file", "old/", "old/a.txt"}));
    // Now a file replaces a directory. The missing slash in the list of names shows that "old" has
    // become a file.
    EXPECT_EQ(vzu_rename_ext("file", "old", 0, 0), vzu_success);
    EXPECT_EQ(names_in(), names{"old"});
}

TEST(VzuDirectories, ADirectoryThatCantBeDeletedWholeIsNotReplaced) {
    const temporary_directory directory;
    // The superuser is not held back by permission bits, so the refusals below can only be seen as
    // an ordinary user.
    const ordinary_user user;
    for (const char *path : {"new/", "old/a/", "old/protected/"})
        ASSERT_EQ(vzu_mkdir_ext(path, 1, 0), vzu_success);
    write_file("old/protected/b.txt", "b");
    // Without the right to write in this directory, b.txt can't be removed from it. The refusal
    // must come before "old/a" or anything else is deleted.
    chmod("old/protected", 0555);
    const names before = names_in();
    EXPECT_EQ(vzu_rename_ext("new", "old", 0, 0), vzu_access_denied);
    EXPECT_EQ(names_in(), before);
    // With the last argument set, the missing right is added and the replacement goes through.
    EXPECT_EQ(vzu_rename_ext("new", "old", 0, 1), vzu_success);
    EXPECT_EQ(names_in(), names{"old/"});
}

TEST(VzuDirectories, ADirectoryWithFilesOfOthersIsNotReplaced) {
    if (geteuid() != 0) GTEST_SKIP() << "only the superuser can leave somebody else's files";
    // Made before the change of user, so that the files belong to the superuser.
    const temporary_directory directory = {"new/a.txt", "old/shared/theirs.txt"};
    chmod("old", 0777);
    // In a directory with the sticky bit, a file can be deleted only by its owner, the owner of
    // the directory or the superuser. Changing permissions doesn't help, since that takes
    // ownership as well.
    chmod("old/shared", 01777);
    const names before = names_in();
    const ordinary_user user;
    EXPECT_EQ(vzu_rename_ext("new", "old", 0, 1), vzu_not_owner);
    EXPECT_EQ(names_in(), before);
}

TEST(VzuDirectories, PermissionsAreFixedForTheTimeOfACall) {
    const temporary_directory directory;
    const ordinary_user user;
    ASSERT_EQ(vzu_mkdir_ext("closed/sub", 1, 0), vzu_success);
    write_file("closed/sub/a.txt", "a");
    write_file("secret", "text");
    chmod("secret", 0);
    // The inner directory comes first, because it can't be reached any more once "closed" has no
    // rights.
    chmod("closed/sub", 0);
    chmod("closed", 0);

    EXPECT_EQ(vzu_mkdir_ext("closed/new", 0, 0), vzu_access_denied);
    EXPECT_EQ(vzu_mkdir_ext("closed/new", 0, 1), vzu_success);
    EXPECT_EQ(vzu_rmdir_ext("closed/sub", 1, 0), vzu_access_denied);
    EXPECT_EQ(vzu_rmdir_ext("closed/sub", 1, 1), vzu_success);
    // The rights that were added for the calls have been taken away again.
    EXPECT_EQ(mode_of("closed"), 0u);
    // Lets the names be listed further down, but still nothing be written.
    chmod("closed", 0500);
    EXPECT_EQ(vzu_copy_ext("secret", "closed/copy", 0), vzu_access_denied);
    EXPECT_EQ(vzu_copy_ext("secret", "closed/copy", 1), vzu_success);
    EXPECT_EQ(mode_of("secret"), 0u);
    EXPECT_EQ(mode_of("closed"), 0500u);
    EXPECT_EQ(names_in("closed"), (names{"copy", "new/"}));
    // The copy has the mode of its source, so it must be opened up before its text can be read.
    EXPECT_EQ(mode_of("closed/copy"), 0u);
    chmod("closed/copy", 0600);
    EXPECT_EQ(read_file("closed/copy"), "text");
}

TEST(VzuDirectories, LinksAndTimesAreRead) {
    const temporary_directory directory{"a.txt"};
    std::filesystem::create_symlink("sub/a.txt", "link");
    char target[300];
    EXPECT_EQ(vzu_readlink("link", target), vzu_success);
    // The target comes with neutral separators, and it need not exist.
    EXPECT_STREQ(target, "sub|a.txt");
    EXPECT_EQ(vzu_readlink("a.txt", target), vzu_bad_argument);
    EXPECT_EQ(vzu_utime("a.txt", 1'000'000'000), vzu_success);
    vzu_stat_info status;
    vzu_stat("a.txt", &status);
    EXPECT_EQ(status.modification_time, 1'000'000'000);
}
