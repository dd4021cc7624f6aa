#include "files/search/search_matches.h"

#include "base/function_registry.h"
#include "base/pointer_lists.h"
#include "base/text_conversions.h"
#include "files/search/family_members.h"
#include "files/search/search_components.h"
#include "files/search/search_directories.h"
#include "files/system/io.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

#include <fstream>
#include <gmock/gmock.h>
#include <random>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

using match_function = wchar_t **(*)(const wchar_t *, const wchar_t *, int *, int);

std::vector<std::wstring> found(match_function search, const wchar_t *place, const wchar_t *name,
                                bool first_only = false) {
    int count = -1;
    wchar_t **matches = search(place, name, &count, first_only);
    const std::vector<std::wstring> all(xar_elements(matches).begin(), xar_elements(matches).end());
    EXPECT_EQ(count, static_cast<int>(all.size()));
    EXPECT_EQ(matches == nullptr, all.empty());
    xar_pblock_free(&matches);
    return all;
}

} // namespace

TEST(SearchMatches, APatternFindsEveryVersionOfEveryFile) {
    const temporary_directory here{"one/a.prt.1", "one/a.prt.2", "one/B.PRT", "one/c.asm", "two/a.prt.9"};
    kov_search_component_set(L"FIRST_DIR", L"one");
    kov_search_component_set(L"SECOND_DIR", L"two");
    EXPECT_THAT(found(kov_search_find_matches, L"FIRST_DIR,SECOND_DIR", L"*.prt*"),
                UnorderedElementsAre(L"one/a.prt.1", L"one/a.prt.2", L"one/B.PRT", L"two/a.prt.9"));
    EXPECT_THAT(found(kov_search_find_matches, L"FIRST_DIR,SECOND_DIR", L"a*.9", true), ElementsAre(L"two/a.prt.9"));
    EXPECT_EQ(found(kov_search_find_matches, L"FIRST_DIR,SECOND_DIR", L"*.prt*", true).size(), 1u);
    EXPECT_THAT(found(kov_search_dir_matches, L"nowhere", L"*"), IsEmpty());
}

TEST(SearchMatches, ANameFindsOneFileInEachDirectory) {
    const temporary_directory here{"one/a.prt.1", "one/a.prt.2", "two/a.prt"};
    kov_search_component_set(L"FIRST_DIR", L"one");
    kov_search_component_set(L"SECOND_DIR", L"two");
    EXPECT_THAT(found(kov_search_find_matches, L"FIRST_DIR,SECOND_DIR", L"a.prt"),
                ElementsAre(L"one/a.prt.2", L"two/a.prt"));
    EXPECT_THAT(found(kov_search_find_matches, L"FIRST_DIR,SECOND_DIR", L"a.prt.1"),
                ElementsAre(L"one/a.prt.1", L"two/a.prt"));
}

// The names of a directory tell that it lacks a file, so nothing that they are compared with may be too strict.
TEST(SearchMatches, WhatAFullNameStandsForIsFoundInItsDirectory) {
    constexpr std::wstring_view pieces[] = {L"a", L"B", L"1", L"02", L".", L".", L"txt", L"PRT", L"-", L" "};
    std::mt19937 random(1);
    const auto random_name = [&] {
        std::wstring name;
        for (unsigned length = 1 + random() % 5; length > 0; length--)
            name += pieces[random() % std::size(pieces)];
        return name;
    };
    int found_names = 0;
    for (int round = 0; round < 100; round++) {
        const temporary_directory here{"one/other"};
        for (int k = 0; k < 20; k++)
            std::ofstream("one/" + to_narrow(random_name().c_str()));
        for (int k = 0; k < 100; k++) {
            const std::wstring name = random_name();
            wide_path expected;
            const bool is_there =
                find_version((L"one/" + name).c_str(), expected) && is_regular(to_narrow(expected).c_str());
            const std::vector<std::wstring> matches = found(kov_search_dir_matches, L"one", name.c_str());
            EXPECT_EQ(matches, is_there ? std::vector<std::wstring>{expected} : std::vector<std::wstring>{})
                << to_narrow(name.c_str());
            found_names += is_there;
        }
    }
    EXPECT_GT(found_names, 100);
}

TEST(SearchMatches, EmptyDirectoriesStandForTheCurrentOne) {
    const temporary_directory here{"a.txt.3"};
    kov_search_component_set(L"EMPTY_DIR", L"");
    EXPECT_THAT(found(kov_search_component_matches, L"EMPTY_DIR", L"a.txt"), ElementsAre(L"a.txt.3"));
    EXPECT_THAT(found(kov_search_component_matches, L"EMPTY_DIR", L"*"), ElementsAre(L"a.txt.3"));
}

TEST(SearchMatches, EachKindOfComponentHasItsWay) {
    const temporary_directory here{"one/a.txt", "two/a.txt"};
    const std::wstring top = here.path.wstring() + L"/";
    const narrow_path both[] = {"one", "two", ""};
    wchar_t nested[] = L"FIRST_DIR,LIST_DIRS,OTHER_LIST", other[] = L"LIST_DIRS"; // lists that hold each other
    kov_search_component_set(L"FIRST_DIR", L"one");
    kov_search_init_srch_array(L"ARRAY_DIRS", both);
    kov_search_cmplx_component_set(L"LIST_DIRS", L"", search_nested_list, nested);
    kov_search_cmplx_component_set(L"OTHER_LIST", L"", search_nested_list, other);
    kov_search_cmplx_component_set(L"NO_DIR", L"one", search_nothing, nullptr);
    kov_search_cmplx_component_set(L"ODD_DIR", L"one", 3, nullptr);
    EXPECT_THAT(found(kov_search_component_matches, L"ARRAY_DIRS", L"a.txt"),
                ElementsAre(top + L"one/a.txt", top + L"two/a.txt"));
    EXPECT_THAT(found(kov_search_component_matches, L"ARRAY_DIRS", L"a.txt", true), ElementsAre(top + L"one/a.txt"));
    EXPECT_THAT(found(kov_search_component_matches, L"LIST_DIRS", L"a.txt"), ElementsAre(L"one/a.txt"));
    EXPECT_THAT(found(kov_search_component_matches, L"NO_DIR", L"a.txt"), IsEmpty());
    EXPECT_EQ(printed_by([] { found(kov_search_component_matches, L"ODD_DIR", L"a.txt"); }),
              "kov_search_component_matches: bad component flag.\n");
}

TEST(SearchMatches, HooksKnowTheBaselineAndFamilies) {
    const temporary_directory here{"one/screw.prt.3", "one/bolt.asm"};
    expect_in_child([] {
        kov_search_component_set(L"FIRST_DIR", L"one");
        kov_search_cmplx_component_set(L"BASE_DIR", L"", search_project_baseline, nullptr);
        EXPECT_THAT(found(kov_search_component_matches, L"BASE_DIR", L"a.prt"), IsEmpty());
        kov_bind<baseline_finder>("proj_search_baseline", [](const wchar_t *name, wchar_t(*path)[256]) {
            std::wcscpy(*path, (std::wstring(L"/base/") + name).c_str());
            return std::intptr_t{1};
        });
        kov_bind<family_finder>("find_file_fam_name",
                                [](const wchar_t *, const wchar_t *name, wchar_t(*family)[256], int type) {
                                    if (type == part_type && std::wcscmp(name, L"bolt") == 0)
                                        std::wcscpy(*family, L"screw");
                                    return std::intptr_t{0};
                                });
        EXPECT_THAT(found(kov_search_component_matches, L"BASE_DIR", L"a.prt"), ElementsAre(L"/base/a.prt"));
        EXPECT_THAT(found(kov_search_find_matches, L"FIRST_DIR", L"bolt.prt"), ElementsAre(L"one/bolt<screw>.prt.3"));
        EXPECT_THAT(found(kov_search_find_matches, L"FIRST_DIR", L"bolt.asm"), ElementsAre(L"one/bolt.asm"));
        EXPECT_THAT(found(kov_search_find_matches, L"FIRST_DIR", L"nut.prt"), IsEmpty());
    });
}
