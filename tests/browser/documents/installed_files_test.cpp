/*
 * Lays out small installations in a temporary directory and checks which file each search finds.
 * The resource and message searches use the directory of set_system_dir and give an open file with
 * its path. The full help functions use KOV_DIRECTORY and give a path, which is empty when there
 * is nothing.
 */
#include "browser/documents/installed_files.h"

#include "files/search/installation.h"
#include "support/environment_setting.h"
#include "support/temporary_directory.h"

#include <memory>

using open_file = std::unique_ptr<std::FILE, int (*)(std::FILE *)>;

TEST(InstalledFiles, AreFoundInTheCurrentDirectoryFirst) {
    const temporary_directory dir{"installed/text/usascii/resource/lmx_srch.res", "installed/text/mstg.ndx",
                                  "installed/text/usascii/messages/lumidex.msg", "lumidex.msg"};
    set_system_dir((dir / "installed").c_str());
    wchar_t path[256];
    // The unique_ptr closes the file and leaves the null of a failed search alone.
    const open_file resource(lmx_resource_search(L"LMX_SRCH", L".res", path, 0, 0, path), std::fclose);
    ASSERT_NE(resource, nullptr);
    EXPECT_EQ(path, (dir / "installed/text/usascii/resource/lmx_srch.res").wstring());
    const open_file index(lmx_message_search(L"mstg.ndx", path), std::fclose);
    ASSERT_NE(index, nullptr);
    EXPECT_EQ(path, (dir / "installed/text/mstg.ndx").wstring());
    // This file is in both places, and the one in the current directory wins.
    const open_file messages(lmx_message_search(L"lumidex.msg", path), std::fclose);
    ASSERT_NE(messages, nullptr);
    EXPECT_STREQ(path, L"./lumidex.msg");
    EXPECT_EQ(lmx_message_search(L"missing.msg", nullptr), nullptr);
}

TEST(InstalledFiles, FullHelpTextsNeedTheirList) {
    const temporary_directory dir{"a/fullhelp/usascii/hlpfiles.txt", "b/FULLHELP/USASCII/export.hlp"};
    {
        const environment_setting installation("KOV_DIRECTORY", (dir / "a").c_str());
        EXPECT_EQ(get_fullhelp_list_file(), dir / "a/fullhelp/usascii/hlpfiles.txt");
    }
    {
        const environment_setting installation("KOV_DIRECTORY", (dir / "b").c_str());
        EXPECT_EQ(get_fullhelp_dir(), dir / "b/FULLHELP/USASCII");
        // The directory is found in upper case, but without hlpfiles.txt there is no list.
        EXPECT_EQ(get_fullhelp_list_file(), "");
    }
    const environment_setting installation("KOV_DIRECTORY", nullptr);
    EXPECT_EQ(get_fullhelp_dir(), "");
}

TEST(InstalledFiles, PlatformsHaveNames) {
    EXPECT_STREQ(lmx_platform_name_by_id(19), "SUN4_SOL");
    // An id without a name gives an empty string, not null.
    EXPECT_STREQ(lmx_platform_name_by_id(1), "");
}
