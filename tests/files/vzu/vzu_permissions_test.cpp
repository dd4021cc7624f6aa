/*
 * Reads and changes permission bits of real files and compares the resulting modes. Single files
 * get or lose a kind of access for one class of users, while a whole tree is changed by a callback
 * that edits the mode of each entry. Links are followed when a status is read, but not when a tree
 * is walked.
 */
#include "files/vzu/vzu_permissions.h"

#include "support/ordinary_user.h"
#include "support/temporary_directory.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <sys/stat.h>

namespace {

// Clears the rights of group and others in the mode it is given, and counts its calls through the
// untyped pointer that the walk passes on.
void take_away_others_rights(void *count, const char *, const vzu_stat_info *, int *mode) {
    ++*static_cast<int *>(count);
    *mode &= ~077;
}

} // namespace

TEST(VzuPermissions, TheStatusTellsWhatTheCallerMayDo) {
    const temporary_directory directory{"a.txt"};
    chmod("a.txt", 0640);
    vzu_stat_info status;
    EXPECT_EQ(vzu_stat("a.txt", &status), vzu_success);
    EXPECT_EQ(status.user_class, vzu_owner);
    EXPECT_TRUE(status.is_readable && status.is_writable && !status.is_executable && !status.is_directory);
    EXPECT_EQ(status.size, 5);
    std::filesystem::create_symlink("a.txt", "link");
    std::filesystem::create_symlink("missing", "lost");
    // The link itself is examined here, so one without a target counts too. Reading a status
    // follows the link and finds nothing for "lost".
    EXPECT_TRUE(vzu_is_link("link") && vzu_is_link("lost") && !vzu_is_link("a.txt"));
    EXPECT_TRUE(vzu_is_readable("link"));
    EXPECT_EQ(vzu_stat("lost", nullptr), vzu_not_found);
    EXPECT_TRUE(vzu_is_dir("."));
}

TEST(VzuPermissions, KindsAreAddedAndTakenAway) {
    const temporary_directory directory{"a.txt"};
    chmod("a.txt", 0640);
    EXPECT_EQ(vzu_add_perm_on_disk("a.txt", vzu_to_write, vzu_owner), vzu_no_change);
    // Listing needs both reading and passing through, so others get 4 + 1 and 0640 becomes 0645.
    // Taking away passing alone leaves 0644.
    EXPECT_EQ(vzu_add_perm_on_disk("a.txt", vzu_to_list, vzu_others), vzu_success);
    EXPECT_EQ(mode_of("a.txt"), 0645u);
    EXPECT_EQ(vzu_del_perm_on_disk("a.txt", vzu_to_pass, vzu_others), vzu_success);
    EXPECT_EQ(vzu_del_perm_on_disk("a.txt", vzu_to_pass, vzu_others), vzu_no_change);
    EXPECT_EQ(mode_of("a.txt"), 0644u);
    // An unknown kind gives no bits at all.
    EXPECT_EQ(vzu_change_perm_bits(8, vzu_owner), 0);
    // The root directory belongs to the superuser, so an ordinary user can't change its mode.
    const ordinary_user user;
    EXPECT_EQ(vzu_add_perm_on_disk("/", vzu_to_write, vzu_others), vzu_not_owner);
}

TEST(VzuPermissions, AWholeTreeIsChangedButNothingOutsideOfIt) {
    const temporary_directory directory{"tree/sub/a.txt", "tree/b.txt", "outside/c.txt"};
    std::filesystem::create_symlink("../outside", "tree/link");
    std::filesystem::create_symlink("../../outside/c.txt", "tree/sub/link");
    // The owner has no rights here, yet a.txt below must be reached. Afterwards 0055 without the
    // bits of 077 is 0.
    chmod("tree/sub", 0055);
    int count = 0;
    EXPECT_EQ(vzu_chmod_ext("tree", take_away_others_rights, &count), vzu_success);
    // The two directories and two files of the tree; the links are left out.
    EXPECT_EQ(count, 4);
    EXPECT_EQ(mode_of("tree"), 0700u);
    EXPECT_EQ(mode_of("tree/sub"), 0u);
    // Opened again so that the mode of a.txt can be read.
    chmod("tree/sub", 0700);
    EXPECT_EQ(mode_of("tree/sub/a.txt"), 0600u);
    EXPECT_EQ(mode_of("outside"), 0755u);
    EXPECT_EQ(mode_of("outside/c.txt"), 0644u);
    EXPECT_EQ(vzu_chmod_ext("missing", take_away_others_rights, &count), vzu_not_found);
}
