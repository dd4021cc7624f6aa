#include "files/by_name/directories.h"

#include "support/ordinary_user.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <sys/stat.h>

using testing::ElementsAre;

TEST(Directories, TheCurrentOneIsNamedAndChanged) {
    temporary_directory dir{"sub/a"};
    wchar_t name[256];
    EXPECT_TRUE(dir_change(L"sub"));
    EXPECT_TRUE(dir_get(name));
    EXPECT_EQ(std::filesystem::path(name), dir.path / "sub/");
    EXPECT_FALSE(dir_change(L"a"));
    EXPECT_FALSE(dir_change(L"absent"));
    wchar_t narrow[5];
    EXPECT_FALSE(dir_get(narrow));
}

TEST(Directories, Tests) {
    temporary_directory dir{"sub/a", "sub/below/"};
    EXPECT_TRUE(kov_is_local_directory(L"sub/", L"below"));
    EXPECT_FALSE(kov_is_local_directory(L"sub/", L"a"));
    EXPECT_TRUE(dir_valid(L"sub"));
    EXPECT_FALSE(dir_valid(L"b"));
}

TEST(Directories, WriteAccessIsTriedOut) {
    temporary_directory dir{"a"};
    const ordinary_user user;
    std::filesystem::create_directory("closed");
    chmod("closed", 0555);
    EXPECT_TRUE(dir_has_write_access(nullptr));
    EXPECT_TRUE(dir_has_write_access(L"./"));
    EXPECT_FALSE(dir_has_write_access(L"closed"));
    EXPECT_FALSE(dir_has_write_access(L"a"));
    EXPECT_THAT(names_in(), ElementsAre("a", "closed/"));
}

TEST(Directories, PathsAreConvertedUnlessTheyAreThere) {
    temporary_directory dir{"sub/a.txt"};
    const struct {
        const wchar_t *path;
        int answer;
        std::wstring result;
    } cases[] = {
        {L"", 1, L""}, {L"sub", 1, L"sub"}, {L"[.sub]a.txt", 1, L"sub/a.txt"}, {L"[.sub]b.txt", 0, L"sub/b.txt"}};
    for (const auto &[path, answer, converted] : cases) {
        wchar_t result[100];
        EXPECT_EQ(os_convert_path(path, result), answer);
        EXPECT_EQ(result, converted);
    }
}

TEST(Directories, NewOnesAreLikeTheirParents) {
    temporary_directory dir;
    const ordinary_user user;
    std::filesystem::create_directories("open");
    std::filesystem::create_directories("closed");
    chmod("open", 0770);
    chmod("closed", 0550);
    EXPECT_EQ(make_dir(L"open/a//", false), 1);
    EXPECT_EQ(mode_of("open/a"), 0770u);
    EXPECT_EQ(make_dir(L"open/a", false), 0);
    EXPECT_EQ(make_dir(L"closed/a", false), 0);
    EXPECT_EQ(make_dir(L"closed/a", true), 1);
    EXPECT_EQ(mode_of("closed/a"), 0550u);
    EXPECT_EQ(mode_of("closed"), 0550u);
    EXPECT_EQ(make_dir(L"absent/a", true), 0);
    EXPECT_EQ(make_dir(L"b", false), 1);
}

TEST(Directories, OnlyNamedOnesAreDeleted) {
    temporary_directory dir{"a/b/c", "d/e", "$TEST_TOP/x"};
    setenv("TEST_TOP", "a", 1);
    EXPECT_TRUE(delete_directory("$TEST_TOP", 0));
    EXPECT_EQ(read_file("a/b/c"), "a/b/c");
    unsetenv("TEST_TOP");
    EXPECT_TRUE(delete_directory("a", 0));
    EXPECT_TRUE(delete_directory_ws(L"d/", 0));
    EXPECT_FALSE(delete_directory("a", 1));
    EXPECT_FALSE(delete_directory_ws(nullptr, 1));
    EXPECT_TRUE(names_in().empty());
}

TEST(Directories, PermissionBitsAreAddedAndTakenAway) {
    temporary_directory dir{"a"};
    chmod("a", 0640);
    EXPECT_EQ(kov_chg_perm_mode("a", 0022, true) & ALLPERMS, 0640);
    EXPECT_EQ(mode_of("a"), 0662u);
    const int old_mode = kov_chg_perm_mode("a", 0600, false);
    EXPECT_EQ(mode_of("a"), 0062u);
    EXPECT_NE(kov_chg_perm_mode_("a", old_mode, false, false), 0);
    EXPECT_EQ(mode_of("a"), 0662u);
    EXPECT_EQ(kov_chg_perm_mode("b", 0022, true), 0);
}
