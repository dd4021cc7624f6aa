#include "files/search/search_components.h"

#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "support/leaks.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

using testing::IsEmpty;

namespace {

std::vector<std::wstring> directories_of(const wchar_t *name) {
    wide_path *directories;
    get_search_array(name, &directories);
    return {xar_elements(directories).begin(), xar_elements(directories).end()};
}

void make_empty_array(const wchar_t *name) {
    const expected_leaks of_the_array_before;
    const narrow_path none[] = {""};
    kov_search_init_srch_array(name, none);
}

} // namespace

TEST(SearchComponents, NamesIgnoreCase) {
    kov_search_component_set(L"test_dir", L"/a");
    EXPECT_STREQ(kov_search_get_path(L"TEST_Dir"), L"/a");
    EXPECT_EQ(kov_search_get_path(L"TEST_DIR_2"), nullptr);
    kov_search_component_set(L"TEST_DIR", L"");
    EXPECT_EQ(kov_search_get_path(L"test_dir"), nullptr);
}

// Everybody keeps the text that kov_search_get_path gives.
TEST(SearchComponents, KeepTheirPlaceWhileOthersAreAdded) {
    kov_search_component_set(L"KEPT_DIR", L"/kept");
    const wchar_t *path = kov_search_get_path(L"KEPT_DIR");
    for (int k = 0; k < 2000; k++)
        kov_search_component_set((L"OTHER_" + std::to_wstring(k)).c_str(), L"/other");
    EXPECT_EQ(kov_search_get_path(L"KEPT_DIR"), path);
    EXPECT_STREQ(path, L"/kept");
}

TEST(SearchComponents, NamesAndDirectoriesThatAreTooLongAreRefused) {
    EXPECT_EQ(kov_search_component_set(std::wstring(32, L'N').c_str(), L"/a"), nullptr);
    EXPECT_NE(kov_search_component_set(std::wstring(31, L'N').c_str(), std::wstring(300, L'd').c_str()), nullptr);
    EXPECT_EQ(kov_search_get_path(std::wstring(31, L'N').c_str()), nullptr);
}

TEST(SearchComponents, TheCurrentDirectoryIsReadAtEachUse) {
    const temporary_directory here{"sub/"};
    kov_search_cmplx_component_set(L"TEST_CWD", L"", search_current_directory, nullptr);
    const std::wstring top = to_wide(here.path.c_str()) + L"/";
    EXPECT_EQ(kov_search_get_path(L"TEST_CWD"), top);
    std::filesystem::current_path("sub");
    EXPECT_EQ(kov_search_get_path(L"TEST_CWD"), top + L"sub/");
}

TEST(SearchComponents, ArraysTakeTheDirectoriesThatExist) {
    const temporary_directory here{"a/", "b c/", "b/", "c,d/", "file"};
    const std::wstring top = to_wide(here.path.c_str()) + L"/";
    const struct {
        const wchar_t *text;
        std::vector<std::wstring> added;
    } cases[] = {
        {L"a;b c", {top + L"a/", top + L"b c/"}},
        {L"a, b, nowhere", {top + L"a/", top + L"b/"}},
        {L"a  b file", {top + L"a/", top + L"b/"}},
        {L"c,d", {top + L"c,d/"}},
        {L"b c", {top + L"b c/"}},
        {L" ; ", {}},
        {L"", {}},
    };
    for (const auto &[text, added] : cases) {
        make_empty_array(L"TEST_ARRAY");
        add_to_search_path_array(L"TEST_ARRAY", text);
        EXPECT_EQ(directories_of(L"TEST_ARRAY"), added);
    }
}

// An installation may have a blank in its name, and "my" may be there as well.
TEST(SearchComponents, ADirectoryIsNeverTakenForItsNeighbour) {
    const temporary_directory here{"my/", "my system/text/", "text/"};
    const narrow_path given[] = {"my system/text", "my system/nowhere", "text,my", "text;my", ""};
    kov_search_init_srch_array(L"TEST_INSTALLATION", given);
    EXPECT_EQ(directories_of(L"TEST_INSTALLATION"), std::vector{to_wide(here.path.c_str()) + L"/my system/text/"});
}

TEST(SearchComponents, ArraysAreReplacedAndReleased) {
    const expected_leaks of_the_replaced_one;
    const temporary_directory here{"a/"};
    const narrow_path given[] = {"a", "nowhere", ""};
    wide_path *entries;
    kov_search_init_srch_array(L"TEST_PATHS", given);
    EXPECT_EQ(get_search_array(L"TEST_PATHS", &entries), 1);
    EXPECT_TRUE(is_search_array_path(L"TEST_PATHS", (std::wstring(entries[0]) + L"x.txt").c_str()));
    EXPECT_FALSE(is_search_array_path(L"TEST_PATHS", to_wide(here.path.c_str()).c_str()));

    path_array other = {nullptr, -1};
    EXPECT_EQ(free_search_array(L"TEST_PATHS"), 1);
    EXPECT_THAT(directories_of(L"TEST_PATHS"), IsEmpty());
    EXPECT_EQ(put_search_array(L"TEST_PATHS", &other), 1);
    add_to_search_path_array(L"TEST_PATHS", L"a");
    EXPECT_EQ(other.count, 1);
    EXPECT_EQ(free_search_array(L"TEST_PATHS"), 1);
    EXPECT_EQ(put_search_array(L"TEST_PATHS", nullptr), 1);

    kov_search_component_set(L"TEST_PLAIN", L"/a");
    EXPECT_EQ(get_search_array(L"TEST_UNKNOWN", &entries), -4);
    EXPECT_EQ(get_search_array(L"TEST_PLAIN", &entries), -3);
    EXPECT_EQ(get_search_array(L"TEST_PATHS", &entries), -2);
    EXPECT_EQ(entries, nullptr);
    EXPECT_EQ(put_search_array(L"TEST_PLAIN", &other), 0);
    EXPECT_EQ(free_search_array(L"TEST_UNKNOWN"), 0);
}

TEST(SearchComponents, MoreDirectoriesThanAnArrayHoldsAreLeftOut) {
    const temporary_directory here{"a/"};
    make_empty_array(L"TEST_FULL");
    std::wstring text;
    for (int k = 0; k < 1300; k++)
        text += L"a;";
    add_to_search_path_array(L"TEST_FULL", text.c_str());
    EXPECT_EQ(directories_of(L"TEST_FULL").size(), 1199u);
}
