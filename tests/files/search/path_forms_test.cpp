#include "files/search/path_forms.h"

#include "base/text_conversions.h"
#include "files/search/installation.h"
#include "support/expect_in_child.h"
#include "support/ordinary_user.h"
#include "support/temporary_directory.h"

namespace {

// "(none)" when there is no such directory.
std::wstring full_spec_of(const wchar_t *directory) {
    wchar_t result[256];
    return kov_get_full_directory_spec(directory, result) ? result : L"(none)";
}

} // namespace

TEST(PathForms, TheGeneralFormHasNoDelimiterAtItsEnd) {
    const wchar_t *const cases[][2] = {
        {L"/usr/a/", L"/usr/a"}, {L"usr/a", L"usr/a"}, {L"/", L"/"}, {L"//", L"/"}, {L"", L""}};
    for (const auto &[directory, general] : cases) {
        wchar_t result[256];
        EXPECT_EQ(get_general_path_format(directory, result), 1);
        EXPECT_STREQ(result, general);
    }
}

TEST(PathForms, TheSystemFormHasOneDelimiterBetweenItsParts) {
    const struct {
        const wchar_t *base, *relative, *system;
    } cases[] = {
        {L"usr/a", L"b", L"/usr/a/b"}, {L"/usr/a/", L"/b", L"/usr/a/b"}, {L"/", L"b/", L"/b/"}, {L"a", L"", L"/a"},
        {nullptr, L"b", L"/b"},        {L"/a/", nullptr, L"/a/"},        {L"", L"", L""},
    };
    for (const auto &[base, relative, system] : cases) {
        wchar_t result[256];
        EXPECT_EQ(get_system_path_format(base, relative, result), 1);
        EXPECT_STREQ(result, system);
    }
    wchar_t result[256] = L"as it was";
    EXPECT_EQ(get_system_path_format(std::wstring(200, L'a').c_str(), std::wstring(60, L'b').c_str(), result), 0);
    EXPECT_STREQ(result, L"");
}

TEST(PathForms, InstalledDirectoriesBeginWithTheInstallation) {
    expect_in_child([] {
        set_system_dir("/opt/kovr/");
        wchar_t result[256];
        get_system_path_to_directory("/text/usascii", result);
        EXPECT_STREQ(result, L"/opt/kovr/text/usascii");
    });
}

TEST(PathForms, FullDirectoriesExistAndCanBeEntered) {
    const temporary_directory here{"sub/file", "my docs/"};
    const std::wstring top = to_wide(here.path.c_str()) + L"/";
    std::filesystem::create_symlink("sub", "link");
    EXPECT_EQ(full_spec_of(nullptr), top);
    EXPECT_EQ(full_spec_of(L"  "), top);
    EXPECT_EQ(full_spec_of(L"sub"), top + L"sub/");
    EXPECT_EQ(full_spec_of(L"link"), top + L"sub/");
    EXPECT_EQ(full_spec_of(L"my docs/"), top + L"my docs/");
    EXPECT_EQ(full_spec_of((top + L"link").c_str()), top + L"link/");
    EXPECT_EQ(full_spec_of(L"/"), L"/");
    EXPECT_EQ(full_spec_of(L"sub/file"), L"(none)");
    EXPECT_EQ(full_spec_of(L"nowhere"), L"(none)");
    EXPECT_EQ(full_spec_of(L"no-such-host.invalid:/usr"), L"(none)");
    EXPECT_EQ(full_spec_of(std::wstring(300, L'x').c_str()), L"(none)");
    EXPECT_TRUE(kov_get_full_directory_spec(L"sub", nullptr));
    EXPECT_EQ(std::filesystem::current_path(), here.path);
}

TEST(PathForms, ClosedDirectoriesAreRefused) {
    const temporary_directory here{"closed/"};
    std::filesystem::permissions("closed", std::filesystem::perms::none);
    const ordinary_user user;
    EXPECT_EQ(full_spec_of(L"closed"), L"(none)");
}

TEST(PathForms, ADelimiterIsOnlyAddedWhereThereIsRoom) {
    wchar_t directory[6] = L"/a";
    check_dir_delim(directory);
    EXPECT_STREQ(directory, L"/a/");
    check_dir_delim(directory);
    EXPECT_STREQ(directory, L"/a/");
    wchar_t full[3] = L"/a", empty[3] = L"";
    check_dir_delim(full);
    EXPECT_STREQ(full, L"/a");
    check_dir_delim(empty);
    EXPECT_STREQ(empty, L""); // not the root
}

TEST(PathForms, OnlyTheFileNameIsFolded) {
    wchar_t result[256];
    EXPECT_EQ(lower_filespec(L"/Usr/Model/Part1.PRT.3", result), 1);
    EXPECT_STREQ(result, L"/Usr/Model/part1.prt.3");
}
