#include "files/search/newest_files.h"

#include "base/pointer_lists.h"
#include "files/search/search_components.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

using testing::IsEmpty;
using testing::UnorderedElementsAre;

static std::vector<std::wstring> newest(std::initializer_list<int> types, const wchar_t *list) {
    int count = -1;
    wchar_t **files = kov_search_find_files(types.begin(), static_cast<int>(types.size()), list, &count);
    const std::vector<std::wstring> all(xar_elements(files).begin(), xar_elements(files).end());
    EXPECT_EQ(count, static_cast<int>(all.size()));
    xar_pblock_free(&files);
    return all;
}

TEST(NewestFiles, TheHighestVersionOfAllDirectoriesCounts) {
    const temporary_directory here{"one/a.prt.2",  "two/a.prt.5", "two/a.prt.4", "one/b.prt",  "two/b.prt",
                                   "one/c.asm.07", "one/d.txt",   "two/d.asm.1", "one/d.asm.1"};
    constexpr int part = 2, assembly = 1;
    kov_search_component_set(L"FIRST_DIR", L"one");
    kov_search_component_set(L"SECOND_DIR", L"two");
    EXPECT_THAT(newest({part}, L"FIRST_DIR,NO_SUCH_DIR,SECOND_DIR"),
                UnorderedElementsAre(L"two/a.prt.5", L"one/b.prt"));
    EXPECT_THAT(newest({part, assembly}, L"SECOND_DIR,FIRST_DIR"),
                UnorderedElementsAre(L"two/a.prt.5", L"two/b.prt", L"one/c.asm.07", L"two/d.asm.1"));
    EXPECT_THAT(newest({33}, L"FIRST_DIR"), IsEmpty());
    EXPECT_THAT(newest({part}, L"NO_SUCH_DIR"), IsEmpty());
}
