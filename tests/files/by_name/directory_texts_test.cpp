#include "files/by_name/directory_texts.h"

#include <gmock/gmock.h>

#include <cstring>
#include <string>

TEST(DirectoryTexts, AreCutAtTheirLastLevel) {
    const struct {
        const char *directory, *head, *tail;
        const wchar_t *parent;
        int has_parent;
    } cases[] = {
        {"/usr/lib/", "/usr", "lib", L"/usr", 1},
        {"/usr", "/", "usr", L"/", 1},
        {"/", "/", "", L"/", 1},
        {"a/b", "a", "b", L"a", 1},
        {"lib", "", "lib", L"", 0},
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(row.directory);
        char head[20], tail[20], directory[20];
        wchar_t parent[20];
        extract_head_from_dir(row.directory, head);
        extract_tail_from_dir(std::strcpy(directory, row.directory), tail);
        EXPECT_EQ(extract_parent_from_dir(std::wstring(directory, directory + std::strlen(directory)).c_str(), parent),
                  row.has_parent);
        EXPECT_STREQ(head, row.head);
        EXPECT_STREQ(tail, row.tail);
        EXPECT_STREQ(parent, row.parent);
    }
}

TEST(DirectoryTexts, ARelativePathLeadsFromTheBaseToAPathBelowIt) {
    const struct {
        const char *base, *path;
        int is_below;
        const char *relative;
    } cases[] = {
        {"/usr", "/usr//lib/x", 1, "lib/x"},
        {"/usr/", "/usr/lib", 1, "lib"},
        {"/usr", "/usr", 1, ""},
        {"/usr", "/usrx", 0, "-"},
        {"/", "/usr", 1, "usr"},
        {"", "/usr", 1, "/usr"},
        {"/usr", "", 0, "-"},
        {"/usr", nullptr, 0, "-"},
    };
    for (const auto &row : cases) {
        char relative[20] = "-";
        EXPECT_EQ(extract_relative_path(row.base, row.path, relative), row.is_below);
        EXPECT_STREQ(relative, row.relative);
    }
}

TEST(DirectoryTexts, AreJoinedWithOneDelimiter) {
    char path[20];
    const auto joined = [&](auto join, const char *first, const char *second) {
        return join(first, second, path) ? path : "none";
    };
    EXPECT_STREQ(joined(kov_cat_dirs, " /usr/ ", "/lib "), "/usr/lib");
    EXPECT_STREQ(joined(kov_cat_dirs, "/usr", nullptr), "/usr");
    EXPECT_STREQ(joined(kov_cat_dirs, "", "lib/"), "lib/");
    EXPECT_STREQ(joined(kov_cat_dirs, nullptr, "lib"), "none");
    EXPECT_STREQ(joined(kov_cat_path, "/usr", "a"), "/usr/a");
    EXPECT_STREQ(joined(kov_cat_path, "/", "a"), "/a");
    EXPECT_STREQ(joined(kov_cat_path, "", "a"), "a");
    char text[] = "host:path";
    EXPECT_STREQ(after_char(text, ':'), "path");
    EXPECT_STREQ(text, "host");
    EXPECT_STREQ(after_char(text, ':'), "");
}
