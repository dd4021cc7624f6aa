/*
 * Walks, deletes and copies small trees that hold links, pipes and protected directories. The walk
 * hands each entry to a callback, whose answer can end it, and reports a directory once before and
 * once after its contents. The tests of whole trees then look at what is left on disk, because a
 * failed or misled operation must neither touch files outside the tree nor leave half a copy.
 */
#include "files/system/tree_walk.h"

#include "files/system/whole_trees.h"
#include "support/ordinary_user.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <fcntl.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

std::vector<std::string> visited(const char *path) {
    std::vector<std::string> names;
    const auto note = [&names](const tree_entry &entry) {
        // A leading "-" marks the second visit to a directory, so that one list shows both
        // moments.
        names.push_back((entry.moment == tree_moment::after_directory ? "-" : "") + entry.path);
        return 0;
    };
    EXPECT_EQ(walk_tree(path, tree_rights::as_they_are, note), 0);
    return names;
}

} // namespace

TEST(TreeWalk, MeetsDirectoriesBeforeAndAfterTheirContents) {
    temporary_directory dir{"t/sub/a", "outside/b"};
    std::filesystem::create_symlink("../../outside", "t/sub/link");
    // The link is reported but not entered, so outside/b is missing here. The order of siblings
    // depends on the file system, hence the unordered comparison.
    EXPECT_THAT(visited("t/"), UnorderedElementsAre("t", "t/sub", "t/sub/a", "t/sub/link", "-t/sub", "-t"));
    // A slash after a link would normally make the system follow it; the walk drops the slash and
    // meets the link itself.
    EXPECT_THAT(visited("t/sub/link/"), ElementsAre("t/sub/link"));
    EXPECT_EQ(walk_tree("nothing", tree_rights::lent, [](const tree_entry &) { return 0; }), -1);
    // The first answer other than 0 stops the walk and becomes its result.
    EXPECT_EQ(walk_tree("t", tree_rights::lent, [](const tree_entry &entry) { return entry.path == "t/sub" ? 7 : 0; }),
              7);
}

TEST(TreeWalk, RightsAreOnlyLent) {
    temporary_directory dir;
    // The superuser can read a directory of mode 0, which would make the first count below
    // succeed.
    const ordinary_user user;
    std::filesystem::create_directories("t/closed");
    write_file("t/closed/a", "");
    chmod("t/closed", 0);
    const auto count = [](tree_rights rights) {
        int entries = 0;
        const int answer = walk_tree("t", rights, [&entries](const tree_entry &) { return entries++, 0; });
        return answer == 0 ? entries : answer;
    };
    EXPECT_EQ(count(tree_rights::as_they_are), -1);
    // Five calls: t and t/closed before their contents, the file a, then t/closed and t again
    // afterwards.
    EXPECT_EQ(count(tree_rights::lent), 5);
    EXPECT_EQ(mode_of("t/closed"), 0u);
}

// A directory that gives way to a link during the walk must not lead it out of the tree.
TEST(WholeTrees, DeletingNeverFollowsLinks) {
    temporary_directory dir{"t/a/x", "t/b/y", "outside/precious"};
    std::filesystem::create_directory_symlink("../outside", "t/link");
    bool has_swapped = false;
    const auto swap = [&has_swapped](const tree_entry &entry) {
        // The swap happens between the report of a directory and its opening, the moment at which
        // a walk that goes by path would enter the link. It is done once, to the first directory
        // below t.
        if (entry.moment == tree_moment::before_directory && entry.path != "t" && !has_swapped) {
            std::filesystem::rename(entry.path, "aside");
            std::filesystem::create_directory_symlink("../outside", entry.path);
            has_swapped = true;
        }
        // Getting outside would end the walk with 1, so the -1 expected below also shows that the
        // file was never reached.
        return entry.path.ends_with("precious") ? 1 : 0;
    };
    EXPECT_EQ(walk_tree("t", tree_rights::lent, swap), -1);
    EXPECT_TRUE(has_swapped);

    EXPECT_TRUE(delete_tree("t", tree_rights::lent));
    EXPECT_FALSE(std::filesystem::exists("t"));
    EXPECT_EQ(read_file("outside/precious"), "outside/precious");
}

TEST(WholeTrees, ACopyIsLikeTheOriginal) {
    temporary_directory dir{"t/sub/a", "t/empty/"};
    std::filesystem::create_symlink("nowhere", "t/link");
    mkfifo("t/pipe", 0600);
    chmod("t/sub/a", 0400);
    // A directory without write permission can't be filled by an ordinary user, so a copy has to
    // set this mode after the contents are in place.
    chmod("t/sub", 0555);
    const timespec times[] = {{1000, 0}, {2000, 5}};
    // The second element is the time of modification. Creating an entry in a directory changes
    // that time, so it too must be copied after the contents.
    utimensat(AT_FDCWD, "t/sub", times, 0);

    ASSERT_TRUE(copy_tree("t", "copy"));
    EXPECT_EQ(names_in("copy"), names_in("t"));
    EXPECT_EQ(read_file("copy/sub/a"), "t/sub/a");
    EXPECT_EQ(std::filesystem::read_symlink("copy/link"), "nowhere");
    EXPECT_TRUE(std::filesystem::is_fifo("copy/pipe"));
    EXPECT_EQ(mode_of("copy/sub/a"), 0400u);
    EXPECT_EQ(mode_of("copy/sub"), 0555u);
    struct stat status;
    ASSERT_EQ(stat("copy/sub", &status), 0);
    EXPECT_EQ(status.st_mtim.tv_sec, 2000);
}

TEST(WholeTrees, NothingStaysOfAHalfCopy) {
    temporary_directory dir{"t/sub/a", "t/x", "taken/b"};
    EXPECT_FALSE(copy_tree("t", "taken"));
    // A target inside the source would become part of what is being copied. The list below shows
    // that t/sub/inside isn't left behind either.
    EXPECT_FALSE(copy_tree("t", "t/sub/inside"));
    EXPECT_THAT(names_in(), ElementsAre("t/", "t/sub/", "t/sub/a", "t/x", "taken/", "taken/b"));
    EXPECT_FALSE(copy_tree("nothing", "copy"));
    EXPECT_FALSE(std::filesystem::exists("copy"));
}
