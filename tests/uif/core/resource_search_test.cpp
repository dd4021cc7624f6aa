#include "base/function_registry.h"
#include "base/text_conversions.h"
#include "files/search/search_components.h"
#include "support/environment_setting.h"
#include "support/expect_in_child.h"
#include "uif/core/framework_files.h"
#include "uif/text_files.h"

namespace fs = std::filesystem;

namespace {

class ResourceSearch : public framework_files {
protected:
    ResourceSearch() {
        for (const char *folder : {"here", "one", "two", "text/usascii/resource"})
            fs::create_directories(folder);
        fs::current_path("here");
    }

    // The path of the file, as it is under the test's directory.
    std::string find(const wchar_t *name) {
        wchar_t path[1024] = L"";
        std::FILE *file = uif_search_fopen(uif_search_list, name, L".res", "r", -1, path);
        if (!file) return "(none)";
        std::fclose(file);
        return fs::relative(path, directory.path);
    }

    const expected_leaks of_replaced_arrays;
};

} // namespace

TEST_F(ResourceSearch, TheUsersDirectoriesGoBeforeTheInstalledOnes) {
    const environment_setting user("UIF_USER_DIR",
                                   ((directory / "one").string() + "," + (directory / "two").string()).c_str());
    set_system_dir(directory.path.c_str());
    uif_search_path_init();
    write_file("../text/usascii/resource/found.res", "");
    EXPECT_EQ(find(L"found"), "text/usascii/resource/found.res");
    write_file("../two/found.res", "");
    EXPECT_EQ(find(L"found"), "two/found.res");
    write_file("found.res.1", "");
    write_file("found.res.12", "");
    EXPECT_EQ(find(L"found"), "here/found.res.12");
}

// Whoever looks after an application need not be root.
TEST_F(ResourceSearch, FilesOfTheSiteMayStartPrograms) {
    const environment_setting user("UIF_USER_DIR", (directory / "two").c_str()); // the application's is one
    set_system_dir("/nowhere");
    uif_search_path_init();
    kov_search_component_set(L"UIF_USER_APP_RESOURCE", to_wide((directory / "one").c_str()).c_str());
    for (const auto &[path, is_good] : {std::pair{"../one/a.res", true}, {"../two/a.res", true}, {"a.res", false}}) {
        write_file(path, "");
        if (chown(path, 12345, -1) != 0) GTEST_SKIP() << "only the superuser can give files away";
        std::FILE *file = std::fopen(path, "r");
        EXPECT_EQ(uif_may_start_programs(file), is_good) << path;
        std::fclose(file);
    }
}

static std::FILE *open_own_file(const wchar_t *name, const wchar_t *, wchar_t *, const char *mode, int,
                                wchar_t *full_path) {
    if (std::wcscmp(name, L"elsewhere") != 0) return nullptr;
    std::wcscpy(full_path, L"../one/own");
    return std::fopen("../one/own", mode);
}

TEST_F(ResourceSearch, TheApplicationMayHaveFilesElsewhere) {
    write_file("../one/own", "");
    EXPECT_EQ(find(L"elsewhere"), "(none)");
    expect_in_child([&] {
        kov_bind(uif_search_function_name, open_own_file);
        EXPECT_EQ(find(L"elsewhere"), "one/own");
        EXPECT_EQ(find(L"nowhere"), "(none)");
    });
}
