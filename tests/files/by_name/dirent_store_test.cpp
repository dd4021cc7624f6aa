#include "files/by_name/dirent_store.h"

#include "base/growable_array.h"
#include "support/captured_output.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <cstring>
#include <cwchar>

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

int by_name(const kov_dirent *a, const kov_dirent *b) {
    return std::strcmp(a->name, b->name);
}

int matches_mask(const wchar_t *directory, const wchar_t *name, const wchar_t *mask, int version) {
    EXPECT_STREQ(directory, L"s");
    EXPECT_EQ(version, 3);
    return std::wcsstr(name, mask) != nullptr;
}

std::vector<std::string> names_of(kov_dirent **entries) {
    std::vector<std::string> names;
    for (const kov_dirent *entry : xar_elements(entries)) {
        names.push_back(entry->name);
        EXPECT_EQ(entry->length, names.back().size());
    }
    return names;
}

} // namespace

TEST(DirentStore, ListsFiltersAndSorts) {
    temporary_directory dir{"s/c", "s/b/", "s/a.txt.7", "s/PAGE1.PRT", "empty/"};
    kov_dirent **entries = nullptr;
    EXPECT_EQ(kov_scandir(L"s", &entries, nullptr, by_name, nullptr, 0), 4);
    EXPECT_THAT(names_of(entries), ElementsAre("PAGE1.PRT", "a.txt.7", "b", "c"));
    EXPECT_EQ(kov_scandir(L"s", &entries, matches_mask, nullptr, L".", 3), 2);
    EXPECT_THAT(names_of(entries), UnorderedElementsAre("PAGE1.PRT", "a.txt.7"));
    EXPECT_EQ(kov_scandir(L"empty/", &entries, nullptr, by_name, nullptr, 0), 0);
    EXPECT_EQ(kov_scandir(L"absent", &entries, nullptr, nullptr, nullptr, 0), -1);
    EXPECT_EQ(xar_count_func(&entries), 0);
    EXPECT_EQ(kov_scandir(L"s", nullptr, nullptr, nullptr, nullptr, 0), -1);
}

TEST(DirentStore, EntriesAreAddedToTheListing) {
    temporary_directory dir{"b"};
    kov_dirent **entries = nullptr;
    ASSERT_EQ(kov_scandir(L"./", &entries, nullptr, nullptr, nullptr, 0), 1);
    kov_dirent_append(&entries, true, create_kov_dirent("c/"));
    kov_dirent_append(&entries, false, create_kov_dirent_w(L".."));
    kov_dirent_insert(&entries, 1, create_kov_dirent("a"));
    EXPECT_THAT(names_of(entries), ElementsAre("..", "a", "b", "c"));
    wchar_t name[10];
    EXPECT_STREQ(copy_dirent_name(name, entries[0]), L"..");
    EXPECT_EQ(create_kov_dirent(std::string(256, 'x').c_str()), nullptr);
    EXPECT_EQ(free_kov_dirent(5), 5);
}

TEST(DirentStore, AFullStoreStartsAgain) {
    const std::string name(73, 'x');
    int stored = 0;
    const std::string printed = printed_by([&] {
        while (create_kov_dirent(name.c_str()))
            stored++;
    });
    EXPECT_EQ(printed, "allocate_kov_dirent:Directory too large !\n");
    EXPECT_GT(stored, 50000);
    kov_dirent record = {3, "abc"};
    kov_dirent *entry = allocate_kov_dirent(&record);
    ASSERT_NE(entry, nullptr);
    EXPECT_STREQ(entry->name, "abc");
    reset_dirent_store();
}
