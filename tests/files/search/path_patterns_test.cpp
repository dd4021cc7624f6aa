#include "files/search/path_patterns.h"

#include "support/temporary_directory.h"

TEST(PathPatterns, EachLevelStandsForOneDirectory) {
    const temporary_directory here{"project1/lib/x", "project2/", "other/lib/", "other/life", "other/sub/"};
    const std::wstring top = here.path.wstring() + L"/";
    const struct {
        std::wstring path;
        int count;
        std::wstring found;
    } cases[] = {
        {L"oth*/li?", 1, top + L"other/lib/"},
        {top + L"*1/./lib/../*", 1, top + L"project1/lib/"},
        {L"other/lib", 1, top + L"other/lib/"},
        {L"pro*/lib", 2, L""},
        {L"x*", 0, L""},
        {L"other/life", 0, L""},
        {L"/..", 0, L""},
        {L"/", 1, L"/"},
    };
    for (const auto &[path, count, found] : cases) {
        wchar_t result[256];
        std::wcscpy(result, path.c_str());
        EXPECT_EQ(match_path(result), count);
        EXPECT_EQ(result, count == 1 ? found : path);
    }
}
