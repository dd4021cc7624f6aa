/*
 * Asks for the type of a file system, tells directories from files, detects NaN and builds paths
 * from the variables KOVDIR and MC, comparing the codes and the text that come back.
 */
#include "files/system/system_info.h"

#include "support/environment_setting.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <limits>
#include <string>

TEST(SystemInfo, ADiskOfThisMachineCountsAsUfs) {
    kov_sysinfo info;
    EXPECT_EQ(kov_get_sysinfo("/proc", &info), 0);
    EXPECT_STREQ(info.type_name, "ufs");
    EXPECT_EQ(kov_get_sysinfo("/no such file", &info), -1);
    // A null path has a code of its own, 92, apart from the -1 for a path that doesn't exist.
    EXPECT_EQ(kov_get_sysinfo(nullptr, &info), 92);
}

TEST(SystemInfo, DirectoriesAreToldFromFiles) {
    temporary_directory dir{"sub/a"};
    EXPECT_EQ(get_file_stat(L"sub"), 1);
    EXPECT_EQ(get_file_stat("sub/a"), 2);
    EXPECT_EQ(get_file_stat(L"b"), -1);
    EXPECT_TRUE(kov_is_directory("sub/"));
    EXPECT_FALSE(kov_is_directory(L"sub/a"));
}

TEST(SystemInfo, OnlyNanIsNan) {
    EXPECT_TRUE(kov_is_nan(std::numeric_limits<double>::quiet_NaN()));
    EXPECT_FALSE(kov_is_nan(std::numeric_limits<double>::infinity()));
}

TEST(SystemInfo, ThePathsOfRodiNeedTheirVariables) {
    char path[300];
    const environment_setting directory("KOVDIR", "/opt/kov");
    {
        // Without MC the bin path still succeeds, while the other call fails and must leave an
        // empty string instead of the path written before.
        const environment_setting nothing("MC", nullptr);
        EXPECT_EQ(rodi_get_bin_path(path), 1);
        EXPECT_STREQ(path, "/opt/kov/bin");
        EXPECT_EQ(rodi_get_gener_exec_path(path), 0);
        EXPECT_STREQ(path, "");
    }
    const environment_setting machine("MC", "sun4");
    EXPECT_EQ(rodi_get_gener_exec_path(path), 1);
    EXPECT_STREQ(path, "/opt/kov/sun4/obj");
    EXPECT_EQ(rodi_get_campost_db_path(path), 1);
    EXPECT_STREQ(path, "/opt/kov/sun4");
    // The 247 characters and the 9 of "/sun4/obj" make 256, which is refused although the array
    // has room for 300.
    const environment_setting deep("KOVDIR", std::string(247, 'x').c_str());
    EXPECT_EQ(rodi_get_gener_exec_path(path), 0);
}
