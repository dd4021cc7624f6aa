#include "files/system/file_replacement.h"

#include "files/system/io.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

static bool write_new(const char *name, bool finish) {
    file_replacement file(name);
    const bool success = file.fd >= 0 && write_all(file.fd, "new", 3);
    close(file.fd);
    return success && (!finish || file.finish());
}

TEST(FileReplacement, TheOldFileStaysUntilTheNewOneIsComplete) {
    const temporary_directory here = {"a"};
    EXPECT_TRUE(write_new("a", false));
    EXPECT_EQ(read_file("a"), "a");
    EXPECT_TRUE(write_new("a", true));
    EXPECT_EQ(read_file("a"), "new");
    EXPECT_TRUE(write_new("b", true));
    EXPECT_TRUE(write_new("c", false));
    EXPECT_THAT(names_in(), ElementsAre("a", "b"));
}

TEST(FileReplacement, ANewFileTakesNoOthersName) {
    const temporary_directory here = {"a.2"};
    file_replacement file("a.1");
    close(file.fd);
    EXPECT_FALSE(file.finish_new("a.2"));
    EXPECT_EQ(errno, EEXIST);
    EXPECT_TRUE(file.finish_new("a.3"));
    EXPECT_EQ(read_file("a.2"), "a.2");
    EXPECT_THAT(names_in(), ElementsAre("a.2", "a.3"));
}

TEST(FileReplacement, PermissionsAndLinksStay) {
    const temporary_directory here = {"sub/a"};
    using std::filesystem::perms;
    std::filesystem::permissions("sub/a", perms::owner_all);
    std::filesystem::create_symlink("sub/a", "link");
    EXPECT_TRUE(write_new("link", true));
    EXPECT_TRUE(std::filesystem::is_symlink("link"));
    EXPECT_EQ(read_file("sub/a"), "new");
    EXPECT_EQ(std::filesystem::status("sub/a").permissions(), perms::owner_all);
}

TEST(FileReplacement, DevicesAreWrittenThemselves) {
    EXPECT_TRUE(write_new("/dev/null", true));
    EXPECT_TRUE(std::filesystem::is_character_file("/dev/null"));
}

TEST(FileReplacement, WhatCannotBeWrittenIsReported) {
    const temporary_directory here = {"sub/"};
    EXPECT_FALSE(write_new("sub", true));
    EXPECT_FALSE(write_new("missing/a", true));
    EXPECT_THAT(names_in(), ElementsAre("sub/"));
}
