#include "base/host_services.h"

#include <gtest/gtest.h>

TEST(HostServices, PathSeparatorsTurnToTheAskedSystem) {
    char path[] = "a\\b|c/d", dos[] = "a\\b|c/d", untouched[] = "a\\b|c/d";
    EXPECT_STREQ(vzu_path_to_os(path, unix_paths), "a/b/c/d");
    EXPECT_STREQ(vzu_path_to_os(dos, dos_paths), "a\\b\\c\\d");
    EXPECT_STREQ(vzu_path_to_os(untouched, 7), "a\\b|c/d");
}
